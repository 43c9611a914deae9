// Kernels that hold the elements of a vector, or their magnitudes, on one side of a level. They check nothing. Source
// and destination are the same or do not overlap; kernels that end in _I take one vector.
#pragma once

#include <cmath>
#include <cstdint>
#include <type_traits>

#include "core/map.h"
#include "core/select.h"

namespace ryxcv {

template <class T>
void ClampVectorAbove(const T* src, T* dst, int n, T level) {
  Map(src, dst, n, [level](T x) { return ClampAbove(x, level); });
}
template <class T>
void ClampVectorBelow(const T* src, T* dst, int n, T level) {
  Map(src, dst, n, [level](T x) { return ClampBelow(x, level); });
}

// Lower the elements above the level where `greater` is set, else raise those below it. A NaN becomes the level.
template <class T>
void ClampToLevel(T level, const T* src, T* dst, int n, bool greater) {
  greater ? ClampVectorAbove(src, dst, n, level) : ClampVectorBelow(src, dst, n, level);
}
// For floats, only 1 sets `greater`.
inline void ClampToLevelKernel_32f(float level, const float* src, float* dst, int n, int greater) {
  ClampToLevel(level, src, dst, n, greater == 1);
}
inline void ClampToLevelKernel_32f_I(float level, float* srcDst, int n, int greater) {
  ClampToLevel(level, srcDst, srcDst, n, greater == 1);
}
inline void ClampToLevelKernel_64f(double level, const double* src, double* dst, int n, int greater) {
  ClampToLevel(level, src, dst, n, greater != 0);
}
inline void ClampToLevelKernel_64f_I(double level, double* srcDst, int n, int greater) {
  ClampToLevel(level, srcDst, srcDst, n, greater != 0);
}
inline void ClampToLevelKernel_16s(std::int16_t level, const std::int16_t* src, std::int16_t* dst, int n, int greater) {
  ClampToLevel(level, src, dst, n, greater != 0);
}

// (src, dst, n, level)
inline constexpr auto ClampAboveKernel_32s = ClampVectorAbove<std::int32_t>;
inline constexpr auto ClampBelowKernel_32s = ClampVectorBelow<std::int32_t>;
inline constexpr auto ClampAboveKernel_32s_I = InPlace<ClampAboveKernel_32s>::Run;
inline constexpr auto ClampBelowKernel_32s_I = InPlace<ClampBelowKernel_32s>::Run;

// --- Magnitudes. The level is not negative; the kernels for floats take a pointer to it. ---

template <class T>
using LevelArgument = std::conditional_t<std::is_integral_v<T>, T, const T*>;
template <class T>
T Level(LevelArgument<T> argument) {
  if constexpr (std::is_integral_v<T>)
    return argument;
  else
    return *argument;
}

// Into -level … level. With a level of 0 every element becomes +0, hence 0 - level.
template <class T>
void LowerMagnitudes(const T* src, T* dst, int n, LevelArgument<T> level) {
  const T high = Level<T>(level), low = static_cast<T>(0 - high);
  Map(src, dst, n, [=](T x) { return ClampBelow(ClampAbove(x, high), low); });
}
inline constexpr auto MagnitudeToLevelGTKernel_16s = LowerMagnitudes<std::int16_t>;
inline constexpr auto MagnitudeToLevelGTKernel_32s = LowerMagnitudes<std::int32_t>;
inline constexpr auto MagnitudeToLevelGTKernel_32f = LowerMagnitudes<float>;
inline constexpr auto MagnitudeToLevelGTKernel_64f = LowerMagnitudes<double>;

// Out of -level … level, each element on its own side of 0: with a level of 2, -0.0 becomes -2 and 0.0 becomes 2.
template <class T>
void RaiseMagnitudes(const T* src, T* dst, int n, LevelArgument<T> level) {
  const T high = Level<T>(level), low = static_cast<T>(-high);
  Map(src, dst, n, [=](T x) {
    bool negative;
    if constexpr (std::is_integral_v<T>)
      negative = x < 0;
    else
      negative = std::signbit(x);
    return negative ? ClampAbove(x, low) : ClampBelow(x, high);
  });
}
inline constexpr auto MagnitudeToLevelLTKernel_16s = RaiseMagnitudes<std::int16_t>;
inline constexpr auto MagnitudeToLevelLTKernel_32s = RaiseMagnitudes<std::int32_t>;
inline constexpr auto MagnitudeToLevelLTKernel_32f = RaiseMagnitudes<float>;
inline constexpr auto MagnitudeToLevelLTKernel_64f = RaiseMagnitudes<double>;

}  // namespace ryxcv
