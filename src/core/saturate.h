// Whole numbers as elements of an image. Each becomes the nearest number that the element type has.
#pragma once

#include <smmintrin.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <limits>
#include <type_traits>

namespace ryxcv {

// Saturate<std::uint8_t>(300) is 255. Floats stay as they are.
template <class T, class Value>
constexpr T Saturate(Value value) {
  if constexpr (std::is_floating_point_v<T>)
    return value;
  else
    return static_cast<T>(std::clamp<Value>(value, std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
}

// Eight whole numbers. For 8-bit T they fill the lower half.
template <class T>
__m128i Pack(__m128i low, __m128i high) {
  if constexpr (sizeof(T) == 2) {
    return std::is_signed_v<T> ? _mm_packs_epi32(low, high) : _mm_packus_epi32(low, high);
  } else {
    const __m128i words = _mm_packs_epi32(low, high);
    return std::is_signed_v<T> ? _mm_packs_epi16(words, words) : _mm_packus_epi16(words, words);
  }
}

// Stored from p[0] on.
template <class T>
void StoreFour(__m128i whole, T* p) {
  if constexpr (sizeof(T) == 4) {
    _mm_storeu_si128(reinterpret_cast<__m128i*>(p), whole);
  } else if constexpr (sizeof(T) == 2) {
    _mm_storel_epi64(reinterpret_cast<__m128i*>(p), Pack<T>(whole, whole));
  } else {
    const int bytes = _mm_cvtsi128_si32(Pack<T>(whole, whole));
    std::memcpy(p, &bytes, sizeof(bytes));
  }
}
template <class T>
void StoreEight(__m128i low, __m128i high, T* p) {
  if constexpr (sizeof(T) == 2) {
    _mm_storeu_si128(reinterpret_cast<__m128i*>(p), Pack<T>(low, high));
  } else {
    _mm_storel_epi64(reinterpret_cast<__m128i*>(p), Pack<T>(low, high));
  }
}

}  // namespace ryxcv
