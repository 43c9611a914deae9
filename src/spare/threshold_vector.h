// Kernels that replace the elements of a vector beyond a threshold by a value. Elements that are equal to the threshold
// stay. The kernels check nothing. Source and destination are the same or do not overlap.
//
//   (src, dst, n, threshold, value)                             GT: above, LT: below
//   (src, dst, n, thresholdLT, valueLT, thresholdGT, valueGT)   LTGT: the lower pair first
//   (srcDst, n, …)                                              kernels that end in _I
#pragma once

#include <cstdint>

#include "core/map.h"
#include "core/select.h"

namespace ryxcv {

template <class T>
void ReplaceVectorAbove(const T* src, T* dst, int n, T threshold, T value) {
  Map(src, dst, n, [=](T x) { return Above(x, threshold) ? value : x; });
}
inline constexpr auto ThresholdToValueGTKernel_16s = ReplaceVectorAbove<std::int16_t>;
inline constexpr auto ThresholdToValueGTKernel_32f = ReplaceVectorAbove<float>;
inline constexpr auto ThresholdToValueGTKernel_64f = ReplaceVectorAbove<double>;
inline constexpr auto ThresholdToValueGTKernel_64f_I = InPlace<ThresholdToValueGTKernel_64f>::Run;

template <class T>
void ReplaceVectorBelow(const T* src, T* dst, int n, T threshold, T value) {
  Map(src, dst, n, [=](T x) { return Below(x, threshold) ? value : x; });
}
inline constexpr auto ThresholdToValueLTKernel_16s = ReplaceVectorBelow<std::int16_t>;
inline constexpr auto ThresholdToValueLTKernel_32f = ReplaceVectorBelow<float>;
inline constexpr auto ThresholdToValueLTKernel_64f = ReplaceVectorBelow<double>;
inline constexpr auto ThresholdToValueLTKernel_64f_I = InPlace<ThresholdToValueLTKernel_64f>::Run;

template <class T>
void ReplaceVectorOutside(const T* src, T* dst, int n, T thresholdLT, T valueLT, T thresholdGT, T valueGT) {
  Map(src, dst, n, [=](T x) { return ReplaceOutside(x, thresholdLT, valueLT, thresholdGT, valueGT); });
}
inline constexpr auto ThresholdToValueLTGTKernel_16s = ReplaceVectorOutside<std::int16_t>;
inline constexpr auto ThresholdToValueLTGTKernel_32s = ReplaceVectorOutside<std::int32_t>;
inline constexpr auto ThresholdToValueLTGTKernel_32f = ReplaceVectorOutside<float>;
inline constexpr auto ThresholdToValueLTGTKernel_64f = ReplaceVectorOutside<double>;
inline constexpr auto ThresholdToValueLTGTKernel_16s_I = InPlace<ThresholdToValueLTGTKernel_16s>::Run;
inline constexpr auto ThresholdToValueLTGTKernel_32s_I = InPlace<ThresholdToValueLTGTKernel_32s>::Run;
inline constexpr auto ThresholdToValueLTGTKernel_32f_I = InPlace<ThresholdToValueLTGTKernel_32f>::Run;
inline constexpr auto ThresholdToValueLTGTKernel_64f_I = InPlace<ThresholdToValueLTGTKernel_64f>::Run;

}  // namespace ryxcv
