// Kernels that replace the elements of an image beyond a threshold: by a value, or by the threshold itself ("to
// level"). Elements that are equal to the threshold stay. The kernels check nothing.
//
//   ThresholdToValueKernel_8u_C3(src, srcStep, dst, dstStep, width, height, thresholds, values, greater);
//
// One-channel kernels take a threshold and a value, the others a pointer to one for each processed channel. `greater`
// not 0 replaces the elements above the threshold, 0 those below it. Two-sided kernels (GTLT) take the upper threshold
// and value first.
#pragma once

#include <cstdint>

#include "core/map.h"
#include "core/select.h"

namespace ryxcv {

// --- To a value, above or below ---

template <class T, Layout kLayout>
void ReplaceAbove(const T* src, int srcStep, T* dst, int dstStep, int width, int height,
                  ChannelArgument<T, kLayout> threshold, ChannelArgument<T, kLayout> value) {
  // The lambda holds its own copies of t and v and looks both up by the channel number c, so each
  // channel has its own pair. With thresholds 10, 20, 30 an element of 25 is replaced by v[1] in
  // channel 1 but stays in channel 2. The test sees the source element, so a value that is itself
  // above the threshold does no harm.
  const Channels<T, kLayout> t(threshold), v(value);
  MapImage<kLayout>(src, srcStep, dst, dstStep, width, height, [=](T x, int c) { return Above(x, t[c]) ? v[c] : x; });
}
template <class T, Layout kLayout>
void ReplaceBelow(const T* src, int srcStep, T* dst, int dstStep, int width, int height,
                  ChannelArgument<T, kLayout> threshold, ChannelArgument<T, kLayout> value) {
  // The mirror of ReplaceAbove, with the same parameter list. Replace relies on that: it picks one
  // of the two at run time.
  const Channels<T, kLayout> t(threshold), v(value);
  MapImage<kLayout>(src, srcStep, dst, dstStep, width, height, [=](T x, int c) { return Below(x, t[c]) ? v[c] : x; });
}
template <class T, Layout kLayout>
void Replace(const T* src, int srcStep, T* dst, int dstStep, int width, int height,
             ChannelArgument<T, kLayout> threshold, ChannelArgument<T, kLayout> value, int greater) {
  // The direction is chosen once for the whole image, not for each element. Both instances have
  // the same function type, so the conditional gives one pointer; a parameter added to just one of
  // them would no longer compile here. A negative `greater` also means above.
  const auto replace = greater != 0 ? ReplaceAbove<T, kLayout> : ReplaceBelow<T, kLayout>;
  replace(src, srcStep, dst, dstStep, width, height, threshold, value);
}

// These constants are pointers to instances whose element type and layout are fixed. Callers could
// not leave the layout to be deduced, as it appears only inside ChannelArgument.
inline constexpr auto ThresholdToValueKernel_8u = Replace<std::uint8_t, Layout::C1>;
inline constexpr auto ThresholdToValueKernel_8u_C3 = Replace<std::uint8_t, Layout::C3>;
inline constexpr auto ThresholdToValueKernel_8u_AC4 = Replace<std::uint8_t, Layout::AC4>;
// The C4 kernels are bound straight to one direction, so they have no `greater` at the end, unlike
// their neighbours that go through Replace.
inline constexpr auto ThresholdToValueGTKernel_8u_C4 = ReplaceAbove<std::uint8_t, Layout::C4>;
inline constexpr auto ThresholdToValueLTKernel_8u_C4 = ReplaceBelow<std::uint8_t, Layout::C4>;

inline constexpr auto ThresholdToValueKernel_16u = Replace<std::uint16_t, Layout::C1>;
inline constexpr auto ThresholdToValueKernel_16u_C3 = Replace<std::uint16_t, Layout::C3>;
inline constexpr auto ThresholdToValueKernel_16u_AC4 = Replace<std::uint16_t, Layout::AC4>;
inline constexpr auto ThresholdToValueGTKernel_16u_C4 = ReplaceAbove<std::uint16_t, Layout::C4>;
inline constexpr auto ThresholdToValueLTKernel_16u_C4 = ReplaceBelow<std::uint16_t, Layout::C4>;

// Words are compared as signed numbers: with a threshold of -100 and `greater` 0, -101 is replaced
// and -100 stays.
inline constexpr auto ThresholdToValueKernel_16s = Replace<std::int16_t, Layout::C1>;
inline constexpr auto ThresholdToValueKernel_16s_C3 = Replace<std::int16_t, Layout::C3>;
inline constexpr auto ThresholdToValueKernel_16s_AC4 = Replace<std::int16_t, Layout::AC4>;
inline constexpr auto ThresholdToValueGTKernel_16s_C4 = ReplaceAbove<std::int16_t, Layout::C4>;
inline constexpr auto ThresholdToValueLTKernel_16s_C4 = ReplaceBelow<std::int16_t, Layout::C4>;

inline constexpr auto ThresholdToValueKernel_32f = Replace<float, Layout::C1>;
inline constexpr auto ThresholdToValueKernel_32f_C3 = Replace<float, Layout::C3>;
inline constexpr auto ThresholdToValueKernel_32f_AC4 = Replace<float, Layout::AC4>;
inline constexpr auto ThresholdToValueGTKernel_32f_C4 = ReplaceAbove<float, Layout::C4>;
inline constexpr auto ThresholdToValueLTKernel_32f_C4 = ReplaceBelow<float, Layout::C4>;

// --- To a value on each side ---

template <class T, Layout kLayout>
void ReplaceBoth(const T* src, int srcStep, T* dst, int dstStep, int width, int height,
                 ChannelArgument<T, kLayout> thresholdGT, ChannelArgument<T, kLayout> valueGT,
                 ChannelArgument<T, kLayout> thresholdLT, ChannelArgument<T, kLayout> valueLT) {
  // Both sides are handled in one pass over the image. The upper pair comes first in this
  // parameter list, but ReplaceOutside takes the lower pair first, hence the changed order in the
  // call. With 200 and 255 above, 50 and 0 below, 220 becomes 255, 30 becomes 0, and 50 and 200
  // stay.
  const Channels<T, kLayout> tGT(thresholdGT), vGT(valueGT), tLT(thresholdLT), vLT(valueLT);
  MapImage<kLayout>(src, srcStep, dst, dstStep, width, height,
                    [=](T x, int c) { return ReplaceOutside(x, tLT[c], vLT[c], tGT[c], vGT[c]); });
}

// The LTGT kernels for vectors in threshold_vector.h take the lower pair first. Thresholds and
// values have the same type, so arguments in the wrong order still compile.
inline constexpr auto ThresholdToValueGTLTKernel_8u_C1 = ReplaceBoth<std::uint8_t, Layout::C1>;
inline constexpr auto ThresholdToValueGTLTKernel_8u_C3 = ReplaceBoth<std::uint8_t, Layout::C3>;
inline constexpr auto ThresholdToValueGTLTKernel_8u_AC4 = ReplaceBoth<std::uint8_t, Layout::AC4>;
inline constexpr auto ThresholdToValueGTLTKernel_16u_C1 = ReplaceBoth<std::uint16_t, Layout::C1>;
inline constexpr auto ThresholdToValueGTLTKernel_16u_C3 = ReplaceBoth<std::uint16_t, Layout::C3>;
inline constexpr auto ThresholdToValueGTLTKernel_16u_AC4 = ReplaceBoth<std::uint16_t, Layout::AC4>;
inline constexpr auto ThresholdToValueGTLTKernel_16s_C1 = ReplaceBoth<std::int16_t, Layout::C1>;
inline constexpr auto ThresholdToValueGTLTKernel_16s_C3 = ReplaceBoth<std::int16_t, Layout::C3>;
inline constexpr auto ThresholdToValueGTLTKernel_16s_AC4 = ReplaceBoth<std::int16_t, Layout::AC4>;
inline constexpr auto ThresholdToValueGTLTKernel_32f_C1 = ReplaceBoth<float, Layout::C1>;
inline constexpr auto ThresholdToValueGTLTKernel_32f_C3 = ReplaceBoth<float, Layout::C3>;
inline constexpr auto ThresholdToValueGTLTKernel_32f_AC4 = ReplaceBoth<float, Layout::AC4>;

// --- To the threshold itself ---

template <class T, Layout kLayout>
void Limit(const T* src, int srcStep, T* dst, int dstStep, int width, int height, ChannelArgument<T, kLayout> threshold,
           int greater) {
  // There is no value argument, as the threshold is also what gets written. For a threshold of
  // 100, a `greater` of 1 turns 130 into 100 and keeps 70; a `greater` of 0 turns 70 into 100 and
  // keeps 130.
  const Channels<T, kLayout> t(threshold);
  // The two lambdas have different types, so each branch needs its own call of MapImage. The test
  // stays outside the loop over the elements.
  if (greater != 0)
    MapImage<kLayout>(src, srcStep, dst, dstStep, width, height, [=](T x, int c) { return ClampAbove(x, t[c]); });
  else
    MapImage<kLayout>(src, srcStep, dst, dstStep, width, height, [=](T x, int c) { return ClampBelow(x, t[c]); });
}

// For these three, `greater` goes to Limit unchanged, so 2 means above.
inline constexpr auto ThresholdToLevelKernel_16u = Limit<std::uint16_t, Layout::C1>;
inline constexpr auto ThresholdToLevelKernel_16u_C3 = Limit<std::uint16_t, Layout::C3>;
inline constexpr auto ThresholdToLevelKernel_32f_AC4 = Limit<float, Layout::AC4>;
// Of `greater`, only bit 0 counts here.
inline void ThresholdToLevelKernel_16u_AC4(const std::uint16_t* src, int srcStep, std::uint16_t* dst, int dstStep,
                                           int width, int height, const std::uint16_t* threshold, int greater) {
  // The mask makes even numbers mean below: 2 gives 0 and so raises the low elements, while 3 and
  // -1 give 1 and lower the high ones. A plain constant like those before it could not do this,
  // which is why this kernel is a function.
  Limit<std::uint16_t, Layout::AC4>(src, srcStep, dst, dstStep, width, height, threshold, greater & 1);
}

}  // namespace ryxcv
