// The pixels that a filter meets whose outputs are every second pixel of a row. They are copied to two rows in turn, so
// that the loops for whole rows run on them as they are. Three taps on the row a b c d e, mirrored:
//
//   even   b b d d    taps 0 and 2, one apart
//   odd    a c e      tap 1
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstring>

#include "border/bordered_row.h"
#include "border/source.h"
#include "core/lanes.h"

namespace ryxcv {

// `rows[i] + e` is where tap i finds its element for element e of the result.
template <class T>
struct EverySecond {
  const T *even, *odd;
  std::ptrdiff_t distance;  // of neighbouring pixels, in elements
  const T* operator[](int i) const { return (i % 2 == 0 ? even : odd) + i / 2 * distance; }
};

// The same without a copy, for floats of one channel. Taps 2m and 2m+1 share their loads, which reach one element too
// far.
struct EverySecondFloat {
  const float* pair;
  int second;  // which of each pair: 0 or 1
  EverySecondFloat operator+(std::ptrdiff_t x) const { return {pair + 2 * x, second}; }
  float operator[](std::ptrdiff_t x) const { return pair[2 * x + second]; }
};
inline EightFloats LoadEight(EverySecondFloat p) {
  const auto four = [=](const float* f) {
    const __m128 low = _mm_loadu_ps(f), high = _mm_loadu_ps(f + 4);
    return p.second ? _mm_shuffle_ps(low, high, 0xDD) : _mm_shuffle_ps(low, high, 0x88);
  };
  return {four(p.pair), four(p.pair + 8)};
}
struct EverySecondInPlace {
  const float* row;
  EverySecondFloat operator[](int i) const { return {row + i / 2 * 2, i % 2}; }
};

// Copies pairs of pixels: the first of each pair to one row, the second to the other.
template <int kChannels, class T>
void CopyPairs(const T* from, std::ptrdiff_t pairs, T* first, T* second) {
  std::ptrdiff_t i = 0;
  if constexpr (kChannels == 3) {
    // A pixel is moved with the element behind it, which is then overwritten.
    using PixelAndNext = T[4];
    for (; i + 1 < pairs; ++i) {
      std::memcpy(first + 3 * i, from + 6 * i, sizeof(PixelAndNext));
      std::memcpy(second + 3 * i, from + 6 * i + 3, sizeof(PixelAndNext));
    }
  }
#pragma GCC ivdep
  for (; i < pairs; ++i)
    for (int c = 0; c < kChannels; ++c) {
      first[i * kChannels + c] = from[2 * i * kChannels + c];
      second[i * kChannels + c] = from[(2 * i + 1) * kChannels + c];
    }
}

// Room for the copies of a row whose taps reach `radius` pixels to each side, in elements. The row with its border
// fits, too.
template <int kChannels>
constexpr std::ptrdiff_t RoomForEverySecond(std::ptrdiff_t width, std::ptrdiff_t radius) {
  return 2 * (width / 2 + radius + 1) * kChannels;
}

template <int kChannels, class T>
EverySecond<T> CopyEverySecond(const Source<T>& source, const T* pixels, std::ptrdiff_t radius, T* copies) {
  const BorderedRow<T> row = {pixels, source.size.width, kChannels, source.border, source.borderPixel};
  T* const even = copies;
  T* const odd = copies + RoomForEverySecond<kChannels>(row.width, radius) / 2;
  const auto copySingly = [&](std::ptrdiff_t begin, std::ptrdiff_t end) {
    for (std::ptrdiff_t x = begin; x < end; ++x)
      row.Copy(x, x + 1, ((x + radius) % 2 == 0 ? even : odd) + (x + radius) / 2 * kChannels);
  };
  const std::ptrdiff_t first = radius % 2, pairs = (row.width - first) / 2;
  const std::ptrdiff_t start = (first + radius) / 2 * kChannels;
  copySingly(-radius, first);
  CopyPairs<kChannels>(pixels + first * kChannels, pairs, even + start, odd + start);
  copySingly(first + 2 * pairs, row.width + radius);
  return {even, odd, kChannels};
}

}  // namespace ryxcv
