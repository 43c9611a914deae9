// Finds the few bytes of a row that are not 0.
#pragma once

#include <emmintrin.h>

#include <cstddef>
#include <cstdint>

#include "core/load.h"

namespace ryxcv {

// Calls use(x) for each of them, from left to right. Sixteen zeros are passed over at once.
template <class Use>
void ForMarked(const std::uint8_t* row, std::ptrdiff_t n, Use use) {
  std::ptrdiff_t x = 0;
  for (; x + 16 <= n; x += 16) {
    const __m128i zeros = _mm_cmpeq_epi8(LoadAs<__m128i>(row + x), _mm_setzero_si128());
    for (int marked = _mm_movemask_epi8(zeros) ^ 0xFFFF; marked != 0; marked &= marked - 1)
      use(x + __builtin_ctz(marked));
  }
  for (; x < n; ++x)
    if (row[x] != 0) use(x);
}

}  // namespace ryxcv
