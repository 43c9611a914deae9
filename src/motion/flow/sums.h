// Sums over the part of the windows that lies in both images.
//
// Words are multiplied and added exactly. Floats are added in two lanes of doubles.
#pragma once

#include <smmintrin.h>

#include <array>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <cstring>

#include "core/lanes.h"
#include "filter/integer_sums.h"
#include "motion/flow/windows.h"

namespace ryxcv {

// 32 bytes of a row.
struct SixteenWords {
  __m128i low, high;
};
inline SixteenWords LoadPixels(const std::int16_t* p) { return {LoadWords(p), LoadWords(p + 8)}; }
inline EightFloats LoadPixels(const float* p) { return LoadEight(p); }

inline SixteenWords operator-(SixteenWords a, SixteenWords b) {
  return {_mm_sub_epi16(a.low, b.low), _mm_sub_epi16(a.high, b.high)};
}

// Zeros where the mask has no bits.
inline SixteenWords operator&(SixteenWords a, SixteenWords mask) {
  return {_mm_and_si128(a.low, mask.low), _mm_and_si128(a.high, mask.high)};
}
inline EightFloats operator&(EightFloats a, EightFloats mask) {
  return {_mm_and_ps(a.low, mask.low), _mm_and_ps(a.high, mask.high)};
}

// The sum of all products in two lanes, of 64-bit integers or doubles. An int holds four products of a derivative,
// which is at most 16320, and a difference, which is at most 32640.
inline __m128i AddInFours(SixteenWords a, SixteenWords b) {
  return _mm_add_epi32(_mm_madd_epi16(a.low, b.low), _mm_madd_epi16(a.high, b.high));
}
inline __m128i AddProducts(SixteenWords a, SixteenWords b) {
  const __m128i sums = AddInFours(a, b);
  return _mm_add_epi64(_mm_cvtepi32_epi64(sums), _mm_cvtepi32_epi64(_mm_unpackhi_epi64(sums, sums)));
}
inline __m128d AddProducts(EightFloats a, EightFloats b) {
  const auto high = [](__m128 x) { return _mm_cvtps_pd(_mm_movehl_ps(x, x)); };
  return (_mm_cvtps_pd(a.low) * _mm_cvtps_pd(b.low) + high(a.low) * high(b.low)) +
         (_mm_cvtps_pd(a.high) * _mm_cvtps_pd(b.high) + high(a.high) * high(b.high));
}

// The same with products that are rounded to floats.
inline __m128i AddRounded(SixteenWords a, SixteenWords b) { return AddProducts(a, b); }
inline __m128d AddRounded(EightFloats a, EightFloats b) {
  const __m128 low = a.low * b.low, high = a.high * b.high;
  return (_mm_cvtps_pd(low) + _mm_cvtps_pd(_mm_movehl_ps(low, low))) +
         (_mm_cvtps_pd(high) + _mm_cvtps_pd(_mm_movehl_ps(high, high)));
}

// Four squared differences need the sign bit, too.
inline __m128i AddSquares(SixteenWords a) {
  const __m128i sums = AddInFours(a, a);
  return _mm_add_epi64(_mm_cvtepu32_epi64(sums), _mm_cvtepu32_epi64(_mm_unpackhi_epi64(sums, sums)));
}
inline __m128d AddSquares(EightFloats a) { return AddProducts(a, a); }

// Sets the mask for the columns of a part.
template <class Pixel>
void SelectColumns(const FlowWindows<Pixel>& windows, const Part& part) {
  std::memset(windows.mask, 0, windows.step);
  std::memset(windows.mask + part.first.x, 0xFF, (part.last.x - part.first.x + 1) * sizeof(Pixel));
}

// Adds up `count` numbers. add(load, mask, sums) is called for each 32 bytes of the part: load(window) are those of a
// window.
template <int kCount, class Pixel, class Add>
std::array<double, kCount> SumUp(const FlowWindows<Pixel>& windows, const Part& part, Add add) {
  using Loaded = decltype(LoadPixels(windows.mask));
  decltype(AddProducts(Loaded(), Loaded())) sums[kCount] = {};
  for (std::ptrdiff_t y = part.first.y; y <= part.last.y; ++y)
    for (std::ptrdiff_t x = 0; x < windows.size; x += sizeof(Loaded) / sizeof(Pixel))
      add([&](const Pixel* window) { return LoadPixels(AddBytes(window, y * windows.step) + x); },
          LoadPixels(windows.mask + x), sums);
  std::array<double, kCount> result;
  for (int i = 0; i < kCount; ++i) result[i] = static_cast<double>(sums[i][0] + sums[i][1]);
  return result;
}

// The squares and the product of the derivatives.
template <class Pixel>
std::array<double, 3> SumGradients(const FlowWindows<Pixel>& windows, const Part& part) {
  return SumUp<3>(windows, part, [d = windows.derivatives](auto load, auto mask, auto* sums) {
    const auto dx = load(d.dx) & mask, dy = load(d.dy) & mask;
    sums[0] += AddRounded(dx, dx);
    sums[1] += AddRounded(dx, dy);
    sums[2] += AddRounded(dy, dy);
  });
}

// The differences of the images times the derivatives.
template <class Pixel>
std::array<double, 2> SumDifferences(const FlowWindows<Pixel>& windows, const Part& part) {
  return SumUp<2>(windows, part, [=](auto load, auto mask, auto* sums) {
    const auto difference = (load(windows.first) - load(windows.second)) & mask;
    sums[0] += AddProducts(difference, load(windows.derivatives.dx) & mask);
    sums[1] += AddProducts(difference, load(windows.derivatives.dy) & mask);
  });
}

// The root of their mean square.
template <class Pixel>
double MeanDifference(const FlowWindows<Pixel>& windows, const Part& part) {
  const auto [squares] = SumUp<1>(windows, part, [=](auto load, auto mask, auto* sums) {
    const auto difference = (load(windows.first) - load(windows.second)) & mask;
    sums[0] += AddSquares(difference);
  });
  return std::sqrt(squares / part.PixelCount());
}

}  // namespace ryxcv
