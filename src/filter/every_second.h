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

namespace ryxcv {

// `rows[i] + e` is where tap i finds its element for element e of the result.
template <class T>
struct EverySecond {
  const T *even, *odd;
  std::ptrdiff_t distance;  // of neighbouring pixels, in elements
  const T* operator[](int i) const { return (i % 2 == 0 ? even : odd) + i / 2 * distance; }
};

// Copies the pixels from -radius to width+radius-1. Each copy has room for half of them, rounded up.
template <int kChannels, class T>
void CopyInTurn(const BorderedRow<T>& row, std::ptrdiff_t radius, T* even, T* odd) {
  const std::ptrdiff_t first = radius % 2, pairs = (row.width - first) / 2;
  const auto copyOutside = [&](std::ptrdiff_t begin, std::ptrdiff_t end) {
    for (std::ptrdiff_t x = begin; x < end; ++x)
      row.Copy(x, x + 1, ((x + radius) % 2 == 0 ? even : odd) + (x + radius) / 2 * kChannels);
  };
  copyOutside(-radius, first);
  const T* const from = row.pixels + first * kChannels;
  T* const toEven = even + (first + radius) / 2 * kChannels;
  T* const toOdd = odd + (first + radius) / 2 * kChannels;
#pragma GCC ivdep
  for (std::ptrdiff_t i = 0; i < pairs; ++i)
    for (int c = 0; c < kChannels; ++c) {
      toEven[i * kChannels + c] = from[2 * i * kChannels + c];
      toOdd[i * kChannels + c] = from[(2 * i + 1) * kChannels + c];
    }
  copyOutside(first + 2 * pairs, row.width + radius);
}

}  // namespace ryxcv
