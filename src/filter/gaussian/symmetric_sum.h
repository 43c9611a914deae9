// The arithmetic of both passes of the Gaussian filter. An output is the sum of an odd number of taps; those at the
// same distance from the middle share a weight and are added first:
//
//   taps a b c d e, half kernel g0 g1 g2:   ((a+e)*g0 + (b+d)*g1) + c*g2
//
// Across a row the taps are neighbouring pixels; down a column they are the rows of a ring.
#pragma once

#include <cstddef>
#include <cstdint>

#include "core/memory.h"
#include "filter/lanes.h"
#include "filter/sums.h"

namespace ryxcv {

// Tap i of output x is tap(i)[x]. The taps lie `stride` floats apart and wrap from the last place to the first.
struct Taps {
  const float* places;
  std::ptrdiff_t stride;
  int count;
  int first = 0;  // the place of tap 0

  const float* operator()(int i) const { return places + stride * (first + i < count ? first + i : first + i - count); }
};

// Seven taps are added in two orders: from the outside to the middle in whole groups of elements, which start at a
// 16-byte boundary, and pairwise in the elements before and behind them.
struct Groups {
  int begin, end;

  Groups(const void* row, int count, int groupSize) : begin(count), end(count) {
    const int misalignment = static_cast<int>(AddressAsInteger(row) % 16);
    const int lead = misalignment == 0 ? 0 : (16 - misalignment) / 4;
    if (misalignment % 4 != 0 || count < lead + groupSize) return;
    begin = lead;
    end = count - (count - lead) % groupSize;
  }
};

// Sixteen neighbouring floats.
struct Block {
  __m128 a, b, c, d;
};
inline Block operator+(Block x, Block y) { return {x.a + y.a, x.b + y.b, x.c + y.c, x.d + y.d}; }

inline float Times(float x, float factor) { return x * factor; }
inline __m128 Times(__m128 x, float factor) { return x * _mm_set1_ps(factor); }
inline Block Times(Block x, float factor) {
  return {Times(x.a, factor), Times(x.b, factor), Times(x.c, factor), Times(x.d, factor)};
}

inline void Load(const float* p, float& x) { x = *p; }
inline void Load(const float* p, __m128& x) { x = LoadLanes(p); }
inline void Load(const float* p, Block& x) {
  x = {LoadLanes(p), LoadLanes(p + 4), LoadLanes(p + 8), LoadLanes(p + 12)};
}

template <class T>
void Store(float x, T* p) {
  *p = ToElement<T, Rounding::Nearest>(x);
}
template <class T>
void Store(__m128 x, T* p) {
  StoreLanes<T, Rounding::Nearest>(x, p);
}
template <class T>
void Store(Block x, T* p) {
  Store(x.a, p), Store(x.b, p + 4), Store(x.c, p + 8), Store(x.d, p + 12);
}

// The sum for one output, or for 4 or 16 neighbours at once. K is the number of taps, or 0 where it is known only at
// run time.
template <int K, class V>
V SymmetricSum(const Taps& taps, const float* half, int x) {
  const int radius = (K == 0 ? taps.count : K) / 2;
  const auto product = [&](int i) {
    V sum;
    Load(taps(i) + x, sum);
    if (i < radius) {
      V partner;
      Load(taps(2 * radius - i) + x, partner);
      sum = sum + partner;
    }
    return Times(sum, half[i]);
  };
  return AddAscending<V>(product(0), 1, radius + 1, product);
}

inline float PairwiseSum7(const Taps& taps, const float* half, int x) {
  const auto product = [&](int i) { return (i < 3 ? taps(i)[x] + taps(6 - i)[x] : taps(3)[x]) * half[i]; };
  return (product(0) + product(1)) + (product(2) + product(3));
}

// Sums for a row of `count` outputs.
template <int K, class T>
void SymmetricSumRow(Taps taps, const float* half, T* out, int count, Groups groups) {
  int x = 0;
  if constexpr (K == 7) {
    for (; x < groups.begin; ++x) Store(PairwiseSum7(taps, half, x), out + x);
  } else {
    groups.end = count;
  }
  for (; x + 16 <= groups.end; x += 16) Store(SymmetricSum<K, Block>(taps, half, x), out + x);
  for (; x + 4 <= groups.end; x += 4) Store(SymmetricSum<K, __m128>(taps, half, x), out + x);
  for (; x < groups.end; ++x) Store(SymmetricSum<K, float>(taps, half, x), out + x);
  if constexpr (K == 7)
    for (; x < count; ++x) Store(PairwiseSum7(taps, half, x), out + x);
}

template <class T>
using SymmetricSumFunction = void (*)(Taps, const float* half, T* out, int count, Groups);

// The function for a number of taps.
template <class T>
SymmetricSumFunction<T> SymmetricSumFor(int taps) {
  switch (taps) {
    case 3:
      return SymmetricSumRow<3, T>;
    case 5:
      return SymmetricSumRow<5, T>;
    case 7:
      return SymmetricSumRow<7, T>;
    default:
      return SymmetricSumRow<0, T>;
  }
}

}  // namespace ryxcv
