// Image loops that replace the elements beyond a threshold: by a value, or by the threshold itself ("to level").
//
// One-channel kernels take a threshold and a value, the others a pointer to one for each channel. Elements that are
// equal to the threshold stay. `greater` nonzero replaces the elements above it, zero those below. AC4 kernels leave
// the fourth channel of the destination as it is. Source and destination are the same image or do not overlap.
#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "core/select.h"

namespace ryxcv {

enum class Layout { C1, C3, C4, AC4 };
constexpr int Stored(Layout layout) { return layout == Layout::C1 ? 1 : layout == Layout::C3 ? 3 : 4; }
constexpr int Processed(Layout layout) { return layout == Layout::C1 ? 1 : layout == Layout::C4 ? 4 : 3; }

// One T for each processed channel, copied from the caller's argument.
template <class T, Layout layout>
using ChannelArgument = std::conditional_t<layout == Layout::C1, T, const T*>;
template <class T, Layout layout>
struct Channels {
  T values[Processed(layout)];

  explicit Channels(ChannelArgument<T, layout> argument) {
    if constexpr (layout == Layout::C1)
      values[0] = argument;
    else
      for (int c = 0; c < Processed(layout); ++c) values[c] = argument[c];
  }
  T operator[](int channel) const { return values[channel]; }
};

// dst = rule(src, channel) for every processed element.
template <Layout layout, class T, class Rule>
void MapImage(const T* src, std::ptrdiff_t srcStep, T* dst, std::ptrdiff_t dstStep, int width, int height, Rule rule) {
  for (int y = 0; y < height; ++y) {
    const T* const from = reinterpret_cast<const T*>(reinterpret_cast<const std::uint8_t*>(src) + y * srcStep);
    T* const to = reinterpret_cast<T*>(reinterpret_cast<std::uint8_t*>(dst) + y * dstStep);
#pragma GCC ivdep
    for (std::ptrdiff_t x = 0; x < width; ++x)
      for (int c = 0; c < Processed(layout); ++c) to[x * Stored(layout) + c] = rule(from[x * Stored(layout) + c], c);
  }
}

template <class T, Layout layout>
void ThresholdToValue(const T* src, int srcStep, T* dst, int dstStep, int width, int height,
                      ChannelArgument<T, layout> threshold, ChannelArgument<T, layout> value, int greater) {
  const Channels<T, layout> t(threshold), v(value);
  if (greater != 0)
    MapImage<layout>(src, srcStep, dst, dstStep, width, height, [=](T x, int c) { return Above(x, t[c]) ? v[c] : x; });
  else
    MapImage<layout>(src, srcStep, dst, dstStep, width, height, [=](T x, int c) { return Below(x, t[c]) ? v[c] : x; });
}

inline constexpr auto ThresholdToValueKernel_8u = ThresholdToValue<std::uint8_t, Layout::C1>;

inline constexpr auto ThresholdToValueKernel_16u = ThresholdToValue<std::uint16_t, Layout::C1>;

}  // namespace ryxcv
