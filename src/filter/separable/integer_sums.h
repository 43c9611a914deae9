// Exact sums of 16-bit values times 16-bit taps, for eight outputs at a time. Where no sum leaves the range in which
// floats are exact, they stand in for float sums of any order.
#pragma once

#include <smmintrin.h>

#include <cstdint>
#include <cstring>

#include "filter/separable/window.h"

namespace ryxcv {

struct EightIntegers {
  __m128i low, high;
};

// Taps i and i+1 in each lane.
inline __m128i TapPair(const std::int16_t* taps, int i) {
  std::int32_t pair;
  std::memcpy(&pair, taps + i, sizeof(pair));
  return _mm_set1_epi32(pair);
}

// Calls store(sum, element) for every element of a row, with eight sums or with one. Sums wrap at 32 bits.
template <class Store>
void ForIntegerSums(const Window<std::int16_t>& window, int length, Store store) {
  WithTapCount(window.count, [&](auto count) {
    const auto [values, stride, taps, ignored, first] = window;
    const auto load = [=](int i, int e) {
      return _mm_loadu_si128(reinterpret_cast<const __m128i*>(values + i * stride + e));
    };
    int e = 0;
    for (; e + 8 <= length; e += 8) {
      __m128i low = _mm_setzero_si128(), high = low;
      const auto add = [&](__m128i a, __m128i b, __m128i pair) {
        low = _mm_add_epi32(low, _mm_madd_epi16(_mm_unpacklo_epi16(a, b), pair));
        high = _mm_add_epi32(high, _mm_madd_epi16(_mm_unpackhi_epi16(a, b), pair));
      };
      for (int i = 0; i + 1 < count; i += 2) add(load(i, e), load(i + 1, e), TapPair(taps, i));
      if (count % 2 != 0) add(load(count - 1, e), _mm_setzero_si128(), _mm_set1_epi16(taps[count - 1]));
      store(EightIntegers{low, high}, e);
    }
    for (; e < length; ++e) {
      std::uint32_t sum = 0;
      for (int i = 0; i < count; ++i) sum += static_cast<std::uint32_t>(values[i * stride + e] * taps[i]);
      store(static_cast<std::int32_t>(sum), e);
    }
  });
}

// The sum of the taps' magnitudes: no output is larger than that times the largest value.
inline std::int64_t SumOfMagnitudes(const std::int16_t* taps, int count) {
  std::int64_t sum = 0;
  for (int i = 0; i < count; ++i) sum += taps[i] < 0 ? -taps[i] : taps[i];
  return sum;
}

inline constexpr std::int64_t kLargestExactFloat = 1 << 24;

}  // namespace ryxcv
