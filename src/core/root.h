// Square roots of vectors. The kernels check nothing. Source and destination are the same or do not overlap.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

#include "core/map.h"

namespace ryxcv {

// Correctly rounded. Returns nonzero if an element was below 0, which neither -0 nor a NaN is.
template <class Real>
int SqrtVector(const Real* src, Real* dst, int n) {
  int negative = 0;
  Map(src, dst, n, [&negative](Real x) {
    negative |= x < 0;
    return std::sqrt(x);
  });
  return negative;
}
inline constexpr auto SqrtKernel_32f = SqrtVector<float>;
inline constexpr auto SqrtKernel_64f = SqrtVector<double>;

// 2^-scaleFactor. Beyond 64, the root of every whole number vanishes or saturates anyway.
inline double RootScale(int scaleFactor) { return std::ldexp(1.0, -std::clamp(scaleFactor, -64, 64)); }

// Rounded to even, and saturated.
template <class T>
T RoundToElement(double x) {
  constexpr double kLow = std::numeric_limits<T>::min(), kHigh = std::numeric_limits<T>::max();
  return static_cast<T>(__builtin_roundeven(x < kLow ? kLow : x < kHigh ? x : kHigh));
}

// The scaled root of a whole number. Up to 2^32 the result is exact: no root but an exact tie is so near to a tie that
// rounding it to a double hides on which side it lies.
template <class T>
T ScaledRoot(double square, double scale) {
  return RoundToElement<T>(std::sqrt(square) * scale);
}

// Elements times 2^-scaleFactor. A negative element gives 0. Returns nonzero if there was one.
template <class Source, class Result>
int SqrtScaled(const Source* src, Result* dst, int n, int scaleFactor) {
  int negative = 0;
  Map(src, dst, n, [&negative, scale = RootScale(scaleFactor)](Source x) {
    negative |= x < 0;
    return ScaledRoot<Result>(std::max<Source>(x, 0), scale);
  });
  return negative;
}
inline constexpr auto SqrtKernel_16s_Sfs = SqrtScaled<std::int16_t, std::int16_t>;
inline constexpr auto SqrtKernel_16u_Sfs = SqrtScaled<std::uint16_t, std::uint16_t>;
inline constexpr auto SqrtKernel_32s16s_Sfs = SqrtScaled<std::int32_t, std::int16_t>;

}  // namespace ryxcv
