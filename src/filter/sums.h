// Orders of addition. Floats round after each addition, so the order in which a filter adds its products is part of its
// result: 2^24 + 1 + 1 is 2^24 from the left and 2^24 + 2 from the right. Orders that several filters share
// stand here; an order of a single filter stands with it.
//
// `product(i)` returns the i-th product p_i. V is float, or a vector for several outputs at once: both give the same
// bits. V{} is +0: a sum that starts there is never -0.
//
//   const float sum = Paired<float>([&](int i) { return taps[i] * row[x + i]; });
#pragma once

#include <xmmintrin.h>

namespace ryxcv {

// Adds p_first, p_(first+1) … p_(end-1) to a sum.
template <class V, class Product>
V AddAscending(V sum, int first, int end, Product product) {
  for (int i = first; i < end; ++i) sum = sum + product(i);
  return sum;
}

// Adds p_(end-1), p_(end-2) … p_first to a sum.
template <class V, class Product>
V AddDescending(V sum, int first, int end, Product product) {
  for (int i = end - 1; i >= first; --i) sum = sum + product(i);
  return sum;
}

// Three products.
template <class V, class Product>
V OuterFirst(Product product) {
  return (product(0) + product(2)) + product(1);
}

// Five products.
template <class V, class Product>
V Paired(Product product) {
  return ((product(0) + product(1)) + (product(2) + product(3))) + product(4);
}
template <class V, class Product>
V Crossed(Product product) {
  return ((product(0) + product(2)) + (product(1) + product(3))) + product(4);
}
template <class V, class Product>
V Rotated(Product product) {
  return ((product(1) + product(3)) + (product(2) + product(4))) + product(0);
}
template <class V, class Product>
V Head(Product product) {
  return (product(0) + (product(1) + product(2))) + (product(3) + product(4));
}

template <class V, class Product>
V Split(Product product) {
  return ((product(0) + product(1)) + product(4)) + (product(2) + product(3));
}
template <class V, class Product>
V InnerPairLast(Product product) {
  return ((product(0) + product(3)) + product(4)) + (product(1) + product(2));
}

// N products, a power of two: the upper half is added onto the lower half until one is left. Four give
// (p_0 + p_2) + (p_1 + p_3).
template <class V, int N, class Product>
V Folded(Product product) {
  if constexpr (N == 1) {
    return product(0);
  } else {
    return Folded<V, N / 2>([&](int i) { return product(i) + product(i + N / 2); });
  }
}

// Adds p_first … p_(end-1), whole blocks of N, to a sum in N running sums, of which number l takes p_(first+l),
// p_(first+l+N) … The first one starts at `sum`. They are folded.
template <class V, int N, class Product>
V AddLanes(V sum, int first, int end, Product product) {
  return Folded<V, N>([&](int lane) {
    V lanes = lane == 0 ? sum : V{};
    for (int i = first + lane; i < end; i += N) lanes = lanes + product(i);
    return lanes;
  });
}

// Lanes from p_0 on. The products behind the last whole block of N follow one by one.
template <class V, int N, class Product>
V Lanes(int count, Product product) {
  const int whole = count / N * N;
  return AddAscending(AddLanes<V, N>({}, 0, whole, product), whole, count, product);
}

// Whole blocks of eight from p_first on are added in N lanes, the products before and behind them one by one. Without
// such a block no empty lanes are added: they would turn the -0 of a caller who flushes denormals to zero into +0.
template <class V, int N, class Product>
V LanesFrom(int first, int count, Product product) {
  const int last = count - (count - first) % 8;
  V sum = AddAscending(V{}, 0, first, product);
  if (first < last) sum = AddLanes<V, N>(sum, first, last, product);
  return AddAscending(sum, last, count, product);
}

// Adds p_first … p_(end-1) to a sum in blocks of N, each folded by itself. The products behind the last whole block
// follow from the highest down.
template <class V, int N, class Product>
V AddFoldedBlocks(V sum, int first, int end, Product product) {
  for (; first + N <= end; first += N) sum = sum + Folded<V, N>([&](int i) { return product(first + i); });
  return AddDescending(sum, first, end, product);
}

// Adds the products in groups of N to a sum of 0. addGroup(sum, p) adds p(0) … p(N-1). The products behind the last
// whole group follow one by one.
template <class V, int N, class Product, class AddGroup>
V AddGroups(int count, Product product, AddGroup addGroup) {
  const int whole = count / N * N;
  V sum = {};
  for (int i = 0; i < whole; i += N) sum = addGroup(sum, [&](int k) { return product(i + k); });
  return AddAscending(sum, whole, count, product);
}

template <class V, class Product>
V ByThrees(int count, Product product) {
  return AddGroups<V, 3>(count, product, [](V sum, auto p) { return (sum + p(0)) + (p(1) + p(2)); });
}

// Groups of six, each added up by itself. The last one to six products follow one by one.
template <class V, class Product>
V BySixes(int count, Product product) {
  V sum = {};
  int i = 0;
  for (; i + 6 < count; i += 6) sum = sum + AddAscending(product(i), i + 1, i + 6, product);
  return AddAscending(sum, i, count, product);
}

// Groups of four, the inner two of each added first. The products behind the last whole group follow from the highest
// down.
template <class V, class Product>
V GroupsOfFour(int count, Product product) {
  V sum = {};
  int i = 0;
  for (; i + 4 <= count; i += 4) sum = ((sum + product(i)) + (product(i + 1) + product(i + 2))) + product(i + 3);
  return AddDescending(sum, i, count, product);
}

}  // namespace ryxcv
