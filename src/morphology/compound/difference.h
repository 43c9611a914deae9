// Differences of two images, held in the range of their elements: in bytes, 10 - 200 is 0.
#pragma once

#include <smmintrin.h>

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "core/map.h"
#include "core/saturate.h"
#include "core/select.h"

namespace ryxcv {

template <class T>
constexpr T Difference(T a, T b) {
  if constexpr (std::is_same_v<T, float>)
    return a - b;
  else if constexpr (std::is_unsigned_v<T>)
    return static_cast<T>(std::max(a, b) - b);
  else
    return Saturate<T>(a - b);
}

// dst = a - b. With `clamped`, negative differences and NaNs become 0. The destination may be one of the two rows.
template <bool kClamped, class T>
void SubtractRow(const T* a, const T* b, T* dst, std::ptrdiff_t n) {
  std::ptrdiff_t i = 0;
  if constexpr (std::is_same_v<T, std::int16_t>) {
    const auto load = [](const T* p) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(p)); };
    for (; i + 8 <= n; i += 8) {
      const __m128i difference = _mm_subs_epi16(load(a + i), load(b + i));
      _mm_storeu_si128(reinterpret_cast<__m128i*>(dst + i),
                       kClamped ? _mm_max_epi16(difference, _mm_setzero_si128()) : difference);
    }
  }
  Map(a + i, b + i, dst + i, n - i, [](T x, T y) {
    const T difference = Difference(x, y);
    return kClamped ? ClampBelow(difference, T{}) : difference;
  });
}

}  // namespace ryxcv
