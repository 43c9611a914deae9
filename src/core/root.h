// Square roots, correctly rounded.
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

#include "core/map.h"

namespace ryxcv {

// Returns nonzero if an element was below 0. Neither -0 nor a NaN is.
template <class Real>
int SqrtKernel(const Real* src, Real* dst, int n) {
  int negative = 0;
  Map(src, dst, n, [&negative](Real x) {
    negative |= x < 0;
    return std::sqrt(x);
  });
  return negative;
}

inline int SqrtKernel_32f(const float* src, float* dst, int n) { return SqrtKernel(src, dst, n); }
inline int SqrtKernel_64f(const double* src, double* dst, int n) { return SqrtKernel(src, dst, n); }

// 2^-scaleFactor. Beyond 64, the root of every integer vanishes or saturates anyway.
inline double RootScale(int scaleFactor) { return std::ldexp(1.0, -std::clamp(scaleFactor, -64, 64)); }

// The root of a whole number that a double holds exactly, scaled, rounded to even and saturated. For 32-bit sums this
// is the exact result: their roots are never so near to a tie that the rounding to double hides on which side they lie.
template <class T>
T ScaledRoot(double square, double scale) {
  constexpr double highest = std::numeric_limits<T>::max();
  const double root = std::sqrt(square) * scale;
  return static_cast<T>(__builtin_roundeven(root < highest ? root : highest));
}

}  // namespace ryxcv
