// Lengths of two-component values: sqrt(x² + y²), of two vectors or of one of complex elements. With a scaleFactor they
// are multiplied by 2^-scaleFactor, rounded to even, and saturated: (3, 4) gives 5, or 2 with scaleFactor 1.
//
// The kernels check nothing. Source and destination are the same or do not overlap.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "core/complex.h"
#include "core/map.h"
#include "core/root.h"

namespace ryxcv {

// The length, rounded and saturated. A float can't tell on which side of a half a root like 32235.49999 lies, so it
// only gives the whole part. One more is nearer where the square exceeds (root + 1/2)², that is root² + root.
inline std::int16_t RoundedMagnitude(std::int32_t x, std::int32_t y) {
  constexpr std::uint32_t kSaturated = 1 << 30;
  const std::uint32_t sum = static_cast<std::uint32_t>(x * x) + static_cast<std::uint32_t>(y * y);
  const std::int32_t square = std::min(sum, kSaturated);
  const std::int32_t root = static_cast<std::int32_t>(std::sqrt(static_cast<float>(square)));
  return static_cast<std::int16_t>(std::min(root + (square - root > root * root), 32767));
}

inline void MagnitudeKernel_16s_Sfs(const std::int16_t* x, const std::int16_t* y, std::int16_t* dst, int n,
                                    int scaleFactor) {
  if (scaleFactor == 0)
    Map(x, y, dst, n, RoundedMagnitude);
  else
    Map(x, y, dst, n, [scale = RootScale(scaleFactor)](double a, double b) {
      return ScaledRoot<std::int16_t>(a * a + b * b, scale);
    });
}

template <class T>
void MagnitudeScaled(const Complex<T>* src, T* dst, int n, int scaleFactor) {
  Map(src, dst, n,
      [scale = RootScale(scaleFactor)](Complex<T> z) { return ScaledRoot<T>(SquaredMagnitude(z), scale); });
}
inline constexpr auto MagnitudeKernel_16sc16s_Sfs = MagnitudeScaled<std::int16_t>;
inline constexpr auto MagnitudeKernel_32sc32s_Sfs = MagnitudeScaled<std::int32_t>;

template <class T>
void MagnitudeToFloat(const Complex<T>* src, float* dst, int n) {
  Map(src, dst, n, [](Complex<T> z) { return static_cast<float>(std::sqrt(SquaredMagnitude(z))); });
}
inline constexpr auto MagnitudeKernel_16sc32f = MagnitudeToFloat<std::int16_t>;
inline constexpr auto MagnitudeKernel_32fc32f = MagnitudeToFloat<float>;

}  // namespace ryxcv
