// Exact sums of 8- and 16-bit elements and of their squares, over regions of any size.
//
//   const auto [a, b] = ExactSums(region, [](__m128i x, __m128i y) { return TwoTerms{x, y}; });
//   return a.sum + b.squares;
//
// What the caller doesn't use, as b.sum, isn't computed: the compiler removes it.
#pragma once

#include <smmintrin.h>

#include <cstddef>
#include <cstdint>

#include "statistics/pixels.h"

namespace ryxcv {

// More than 2^32 squares of 16-bit elements can take more than 64 bits. No 32-bit program holds so many.
#ifdef __SIZEOF_INT128__
using SumOfSquares = unsigned __int128;
#else
using SumOfSquares = std::uint64_t;
#endif

struct ExactSum {
  std::uint64_t sum;
  SumOfSquares squares;
};

// Two 64-bit numbers, added up.
inline std::uint64_t SumOfHalves(__m128i x) {
  std::uint64_t halves[2];
  _mm_storeu_si128(reinterpret_cast<__m128i*>(halves), x);
  return halves[0] + halves[1];
}

// Four 32-bit numbers as two of 64 bits, each the sum of two neighbours.
inline __m128i WidenPairs(__m128i x) {
  return _mm_add_epi64(_mm_srli_epi64(x, 32), _mm_and_si128(x, _mm_set1_epi64x(0xFFFFFFFF)));
}

// Adds up vectors of elements. Its lanes are good for kLongestPart pixels; then, Widen must empty them.
inline constexpr std::ptrdiff_t kLongestPart = 1 << 18;
template <class T>
class Accumulator;

template <>
class Accumulator<std::uint8_t> {
 public:
  void Add(__m128i x) {
    const __m128i zero = {}, low = _mm_unpacklo_epi8(x, zero), high = _mm_unpackhi_epi8(x, zero);
    sum_ = _mm_add_epi64(sum_, _mm_sad_epu8(x, zero));
    squares32_ = _mm_add_epi32(squares32_, _mm_add_epi32(_mm_madd_epi16(low, low), _mm_madd_epi16(high, high)));
  }
  void Widen() {
    squares_ = _mm_add_epi64(squares_, WidenPairs(squares32_));
    squares32_ = _mm_setzero_si128();
  }
  ExactSum Total() const { return {SumOfHalves(sum_), SumOfHalves(squares_)}; }

 private:
  __m128i sum_ = {}, squares_ = {}, squares32_ = {};
};

// Multiplications are signed. So they take x - 2^15, and Total() puts right what that changes:
// the sum of x² is that of (x - 2^15)² + 2^16 x - 2^30.
template <>
class Accumulator<std::uint16_t> {
 public:
  void Add(__m128i x) {
    const __m128i shifted = _mm_xor_si128(x, _mm_set1_epi16(INT16_MIN));
    sum32_ = _mm_add_epi32(sum32_, _mm_madd_epi16(shifted, _mm_set1_epi16(1)));
    squares64_ = _mm_add_epi64(squares64_, WidenPairs(_mm_madd_epi16(shifted, shifted)));
    elements_ += 8;
  }
  void Widen() {
    std::int32_t lanes[4];
    _mm_storeu_si128(reinterpret_cast<__m128i*>(lanes), sum32_);
    for (const std::int64_t lane : lanes) sum_ += lane;
    sum32_ = _mm_setzero_si128();
    squares_ += SumOfHalves(squares64_);
    squares64_ = _mm_setzero_si128();
  }
  ExactSum Total() const {
    const std::uint64_t sum = sum_ + (elements_ << 15);
    return {sum, squares_ + (SumOfSquares{sum} << 16) - (SumOfSquares{elements_} << 30)};
  }

 private:
  __m128i sum32_ = {}, squares64_ = {};
  std::uint64_t sum_ = 0, elements_ = 0;
  SumOfSquares squares_ = 0;
};

// The sums of one or two terms over the selected pixels. terms(a), or terms(a, b) for two images, returns TwoTerms.
struct TwoTerms {
  __m128i first, second = {};
};
struct TwoExactSums {
  ExactSum first, second;
};
template <class T, int kStored, bool kMasked, int kImages, class Terms>
[[gnu::always_inline]] inline TwoExactSums ExactSums(const PixelRegion<T, kStored, kMasked, kImages>& region,
                                                     Terms terms) {
  Accumulator<T> first, second;
  for (std::ptrdiff_t y = 0; y < region.size.height; ++y)
    for (std::ptrdiff_t x = 0; x < region.size.width; x += kLongestPart) {
      region.Row(y).Part(x, kLongestPart).ForVectors([&](int, auto selected, auto... pixels) {
        const TwoTerms term = terms(pixels...);
        first.Add(Keep(term.first, selected));
        second.Add(Keep(term.second, selected));
      });
      first.Widen();
      second.Widen();
    }
  return {first.Total(), second.Total()};
}

// The number of selected pixels.
template <class T, int kStored, bool kMasked>
std::int64_t CountPixels(const PixelRegion<T, kStored, kMasked>& region) {
  if constexpr (!kMasked) return std::int64_t{region.size.width} * region.size.height;
  const PixelRegion<std::uint8_t, 1, true> mask = {
      {region.mask}, {region.maskStep}, region.mask, region.maskStep, region.size};
  return ExactSums(mask, [](__m128i) { return TwoTerms{_mm_set1_epi8(1)}; }).first.sum;
}

}  // namespace ryxcv
