// Sums over the part of the windows that lies in both images.
//
// AddProducts of whole numbers are exact, and so are their sums. Floats are added in two lanes of doubles.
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

// Eight words or four floats, with zeros where the mask has no bits.
inline __m128i LoadMasked(const std::int16_t* p, const std::int16_t* mask) {
  return _mm_and_si128(LoadWords(p), LoadWords(mask));
}
inline __m128 LoadMasked(const float* p, const float* mask) { return _mm_and_ps(LoadLanes(p), LoadLanes(mask)); }

// Two of four numbers onto the other two.
inline __m128d AddHalves(__m128i x) { return _mm_cvtepi32_pd(x) + _mm_cvtepi32_pd(_mm_unpackhi_epi64(x, x)); }
inline __m128d AddHalves(__m128 x) { return _mm_cvtps_pd(x) + _mm_cvtps_pd(_mm_movehl_ps(x, x)); }

// How much larger a is.
inline __m128i Excess(__m128i a, __m128i b) { return _mm_sub_epi16(a, b); }
inline __m128 Excess(__m128 a, __m128 b) { return a - b; }

// The products of a and b in two sums. No pair of them leaves the range of an int.
inline __m128d AddProducts(__m128i a, __m128i b) { return AddHalves(_mm_madd_epi16(a, b)); }
inline __m128d AddProducts(__m128 a, __m128 b) {
  return _mm_cvtps_pd(a) * _mm_cvtps_pd(b) + _mm_cvtps_pd(_mm_movehl_ps(a, a)) * _mm_cvtps_pd(_mm_movehl_ps(b, b));
}
// The same with products that are rounded to floats.
inline __m128d AddRounded(__m128i a, __m128i b) { return AddProducts(a, b); }
inline __m128d AddRounded(__m128 a, __m128 b) { return AddHalves(a * b); }

// Sets the mask for the columns of a part.
template <class Pixel>
void SelectColumns(const FlowWindows<Pixel>& windows, const Part& part) {
  std::memset(windows.mask, 0, windows.step);
  std::memset(windows.mask + part.first.x, 0xFF, (part.last.x - part.first.x + 1) * sizeof(Pixel));
}

// Adds up `count` numbers. add(load, sums) is called for each vector of the part: load(window) is that of a window.
template <int count, class Pixel, class Add>
std::array<double, count> SumUp(const FlowWindows<Pixel>& windows, const Part& part, Add add) {
  __m128d sums[count] = {};
  for (std::ptrdiff_t y = part.first.y; y <= part.last.y; ++y)
    for (std::ptrdiff_t x = 0; x < windows.size; x += 16 / sizeof(Pixel))
      add([&](const Pixel* window) { return LoadMasked(AddBytes(window, y * windows.step) + x, windows.mask + x); },
          sums);
  std::array<double, count> result;
  for (int i = 0; i < count; ++i) result[i] = sums[i][0] + sums[i][1];
  return result;
}

// The squares and the product of the derivatives.
template <class Pixel>
std::array<double, 3> SumGradients(const FlowWindows<Pixel>& windows, const Part& part) {
  return SumUp<3>(windows, part, [=, d = windows.derivatives](auto load, __m128d* sums) {
    const auto dx = load(d.dx), dy = load(d.dy);
    sums[0] += AddRounded(dx, dx);
    sums[1] += AddRounded(dx, dy);
    sums[2] += AddRounded(dy, dy);
  });
}

// The differences of the images times the derivatives.
template <class Pixel>
std::array<double, 2> SumDifferences(const FlowWindows<Pixel>& windows, const Part& part) {
  return SumUp<2>(windows, part, [&, d = windows.derivatives](auto load, __m128d* sums) {
    const auto excess = Excess(load(windows.first), load(windows.second));
    sums[0] += AddProducts(excess, load(d.dx));
    sums[1] += AddProducts(excess, load(d.dy));
  });
}

// The root of their mean square.
template <class Pixel>
double MeanDifference(const FlowWindows<Pixel>& windows, const Part& part) {
  const auto [squares] = SumUp<1>(windows, part, [&](auto load, __m128d* sums) {
    const auto excess = Excess(load(windows.first), load(windows.second));
    sums[0] += AddProducts(excess, excess);
  });
  return std::sqrt(squares / part.PixelCount());
}

}  // namespace ryxcv
