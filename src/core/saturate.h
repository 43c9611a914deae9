// Whole numbers in the lanes of a vector, stored as elements of a narrower type.
#pragma once

#include <smmintrin.h>

#include <cstdint>
#include <cstring>
#include <type_traits>

namespace ryxcv {

// Stores four ints to p[0] … p[3], saturated to T's range.
template <class T>
void StoreSaturated(__m128i whole, T* p) {
  if constexpr (sizeof(T) == 4) {
    _mm_storeu_si128(reinterpret_cast<__m128i*>(p), whole);
  } else if constexpr (sizeof(T) == 2) {
    _mm_storel_epi64(reinterpret_cast<__m128i*>(p),
                     std::is_signed_v<T> ? _mm_packs_epi32(whole, whole) : _mm_packus_epi32(whole, whole));
  } else {
    const __m128i words = _mm_packs_epi32(whole, whole);
    const int bytes =
        _mm_cvtsi128_si32(std::is_signed_v<T> ? _mm_packs_epi16(words, words) : _mm_packus_epi16(words, words));
    std::memcpy(p, &bytes, sizeof(bytes));
  }
}

}  // namespace ryxcv
