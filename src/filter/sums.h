// Orders of addition. Floats round after each addition, so the order in which a filter adds its products is part of its
// result: 2^24 + 1 + 1 is 2^24 from the left and 2^24 + 2 from the right.
//
// An order is a constant that takes the products of an output and returns their sum. It is called, or passed on:
//
//   const float sum = kPaired(products);
//   WriteSums(rows, taps, result, 0, length, kPaired);
//
// p(i) is the i-th product p_i, and p.size() their number. They are floats, or vectors for several outputs at once:
// both give the same bits. Orders that several filters share stand here; an order of a single filter stands with it.
#pragma once

#include <algorithm>

namespace ryxcv {

// The largest multiple of `block` up to `count`; 0 for a negative count.
constexpr int Whole(int count, int block) { return std::max(count, 0) / block * block; }

// The products of an output, or of eight: tap i times what it meets.
template <class Element, class Taps>
struct Products {
  Element element;
  Taps taps;
  constexpr int size() const { return taps.size(); }
  auto operator()(int i) const { return element(i) * taps[i]; }
};

// A sum without products yet. It is +0: a sum that starts there is never -0.
template <class Products>
auto Zero(const Products& p) {
  return decltype(p(0)){};
}

// Adds p_first, p_(first+1) … p_(end-1) to a sum.
template <class V, class Products>
V AddAscending(V sum, int first, int end, Products p) {
  for (int i = first; i < end; ++i) sum = sum + p(i);
  return sum;
}

// Adds p_(end-1), p_(end-2) … p_first to a sum.
template <class V, class Products>
V AddDescending(V sum, int first, int end, Products p) {
  for (int i = end - 1; i >= first; --i) sum = sum + p(i);
  return sum;
}

// N products, a power of two: the upper half is added onto the lower half until one is left. Four give
// (p_0 + p_2) + (p_1 + p_3).
template <int N, class Products>
auto Folded(Products p) {
  if constexpr (N == 1) {
    return p(0);
  } else {
    return Folded<N / 2>([&](int i) { return p(i) + p(i + N / 2); });
  }
}

// Adds p_first … p_(end-1), whole blocks of N, to a sum in N running sums, of which number l takes p_(first+l),
// p_(first+l+N) … The first one starts at `sum`. They are folded.
template <int N, class V, class Products>
V AddLanes(V sum, int first, int end, Products p) {
  return Folded<N>([&](int lane) {
    V lanes = lane == 0 ? sum : V{};
    for (int i = first + lane; i < end; i += N) lanes = lanes + p(i);
    return lanes;
  });
}

// Adds p_first … p_(end-1) to a sum in blocks of N, each folded by itself. The products behind the last whole block
// follow from the highest down.
template <int N, class V, class Products>
V AddFoldedBlocks(V sum, int first, int end, Products p) {
  for (; first + N <= end; first += N) sum = sum + Folded<N>([&](int i) { return p(first + i); });
  return AddDescending(sum, first, end, p);
}

// Adds the products in groups of N to a sum of 0. addGroup(sum, group) adds group(0) … group(N-1). The products behind
// the last whole group follow one by one.
template <int N, class Products, class AddGroup>
auto AddGroups(Products p, AddGroup addGroup) {
  const int whole = p.size() / N * N;
  auto sum = Zero(p);
  for (int i = 0; i < whole; i += N) sum = addGroup(sum, [&](int k) { return p(i + k); });
  return AddAscending(sum, whole, p.size(), p);
}

// ---- Three products.

inline constexpr auto kOuterFirst = [](auto p) { return (p(0) + p(2)) + p(1); };

// ---- Five products.

inline constexpr auto kPaired = [](auto p) { return ((p(0) + p(1)) + (p(2) + p(3))) + p(4); };
inline constexpr auto kCrossed = [](auto p) { return ((p(0) + p(2)) + (p(1) + p(3))) + p(4); };
inline constexpr auto kRotated = [](auto p) { return ((p(1) + p(3)) + (p(2) + p(4))) + p(0); };
inline constexpr auto kHead = [](auto p) { return (p(0) + (p(1) + p(2))) + (p(3) + p(4)); };
inline constexpr auto kSplit = [](auto p) { return ((p(0) + p(1)) + p(4)) + (p(2) + p(3)); };
inline constexpr auto kInnerPairLast = [](auto p) { return ((p(0) + p(3)) + p(4)) + (p(1) + p(2)); };

// ---- Any number of products.

inline constexpr auto kAscending = [](auto p) { return AddAscending(p(0), 1, p.size(), p); };
inline constexpr auto kAscendingFromZero = [](auto p) { return AddAscending(Zero(p), 0, p.size(), p); };
inline constexpr auto kDescendingFromZero = [](auto p) { return AddDescending(Zero(p), 0, p.size(), p); };

// In N lanes. The products behind the last whole block of N follow one by one.
template <int N>
inline constexpr auto kLanes = [](auto p) {
  const int whole = p.size() / N * N;
  return AddAscending(AddLanes<N>(Zero(p), 0, whole, p), whole, p.size(), p);
};

// Whole blocks of eight from p_first on are added in N lanes, the products before and behind them one by one. Without
// such a block no empty lanes are added: they would turn the -0 of a caller who flushes denormals to zero into +0.
template <int N, class Products>
auto LanesFrom(int first, Products p) {
  const int last = p.size() - (p.size() - first) % 8;
  auto sum = AddAscending(Zero(p), 0, first, p);
  if (first < last) sum = AddLanes<N>(sum, first, last, p);
  return AddAscending(sum, last, p.size(), p);
}

inline constexpr auto kByThrees = [](auto p) {
  return AddGroups<3>(p, [](auto sum, auto q) { return (sum + q(0)) + (q(1) + q(2)); });
};

// Groups of six, each added up by itself. The last one to six products follow one by one.
inline constexpr auto kBySixes = [](auto p) {
  auto sum = Zero(p);
  int i = 0;
  for (; i + 6 < p.size(); i += 6) sum = sum + AddAscending(p(i), i + 1, i + 6, p);
  return AddAscending(sum, i, p.size(), p);
};

// Groups of four, the inner two of each added first. The products behind the last whole group follow from the highest
// down.
inline constexpr auto kGroupsOfFour = [](auto p) {
  auto sum = Zero(p);
  int i = 0;
  for (; i + 4 <= p.size(); i += 4) sum = ((sum + p(i)) + (p(i + 1) + p(i + 2))) + p(i + 3);
  return AddDescending(sum, i, p.size(), p);
};

}  // namespace ryxcv
