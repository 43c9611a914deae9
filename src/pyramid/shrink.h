// Takes the next coarser level from the smoothed rows of an image: every second pixel of every second row, or, at other
// rates, what lies between the pixels around each position. At rate 1.5:
//
//   smoothed   0 1 2 3 4 5 6
//   result     0  |  3  |  6    | is between 1 and 2, 4 and 5
#pragma once

#include <cstddef>

#include "core/map.h"
#include "pyramid/smooth.h"

namespace ryxcv {

template <class T>
struct LayerDownCall {
  Source<T> source;
  T* dst;
  std::ptrdiff_t dstStep;
  ImageSize dstSize;
  PyramidLayerDownState& state;
  bool halve;  // whether the result is every second pixel

  T* Row(std::ptrdiff_t y) const { return AddBytes(dst, y * dstStep); }
};

// Where output i lies: at `fraction` between the pixels `index` and index + 1.
struct Position {
  std::int32_t index;
  float fraction;

  Position(std::ptrdiff_t i, float rate)
      : index(static_cast<std::int32_t>(static_cast<float>(i) * rate)),
        fraction(static_cast<float>(i) * rate - static_cast<float>(index)) {}
};

template <class T>
float Between(float a, float b, float fraction) {
  if constexpr (std::is_same_v<T, float>) return b * fraction + a * (1 - fraction);
  return std::trunc((b * fraction + 0.5f) + a * (1 - fraction));
}

template <class T, int kChannels, int kTaps, bool kSmall>
Status Halve(const LayerDownCall<T>& call) {
  using Tap = PyramidTap<T>;
  Scratch scratch = call.state.template WorkArea<Tap>();
  SmoothedRows<T, kChannels, kTaps, kSmall, true> rows(call.source, call.state.template Kernel<Tap>(),
                                                       call.state.kernelSize, scratch);
  if (!scratch.Fits()) return ErrSize;
  rows.Start();
  for (std::ptrdiff_t y = 0; y < call.dstSize.height; ++y) rows.Make(2 * y, call.Row(y));
  return StatusOk;
}

template <class T, int kChannels, int kTaps, bool kSmall>
Status Interpolate(const LayerDownCall<T>& call) {
  using Tap = PyramidTap<T>;
  const float rate = call.state.rate;
  const int width = call.dstSize.width, height = call.source.size.height;
  const std::ptrdiff_t length = std::ptrdiff_t{width} * kChannels;
  Scratch scratch = call.state.template WorkArea<Tap>();
  SmoothedRows<T, kChannels, kTaps, kSmall, false> rows(call.source, call.state.template Kernel<Tap>(),
                                                        call.state.kernelSize, scratch);
  float* const smoothed = scratch.Take<float>(rows.Length());
  Position* const positions = scratch.Take<Position>(width);
  MirroredRing<float> shrunk(length, 2, height, scratch);
  if (!scratch.Fits()) return ErrSize;
  rows.Start();
  for (int i = 0; i < width; ++i) positions[i] = Position(i, rate);

  const auto shrinkRow = [&](std::ptrdiff_t y, float* out) {
    rows.Make(y, smoothed);
    for (int i = 0; i < width; ++i) {
      const Position at = positions[i];
      const float* const a = smoothed + std::ptrdiff_t{at.index} * kChannels;
      const bool inside = at.index + 1 < call.source.size.width;
      for (int c = 0; c < kChannels; ++c) *out++ = inside ? Between<T>(a[c], a[c + kChannels], at.fraction) : a[c];
    }
  };
  for (std::ptrdiff_t y = 0; y < call.dstSize.height; ++y) {
    const Position at(y, rate);
    shrunk.SkipTo(at.index);
    shrunk.MakeUpTo(at.index + 1, shrinkRow);
    const float *const a = shrunk[at.index], *const b = shrunk[at.index + 1];
    const auto finish = [](float value) {
      if constexpr (std::is_same_v<T, float>) return value;
      return ToElement<T, Rounding::Truncate>(value * 0.125f + 0.5f);
    };
    if (at.index + 1 < height)
      Map(a, b, call.Row(y), length, [=](float x, float z) { return finish(Between<T>(x, z, at.fraction)); });
    else
      Map(a, call.Row(y), length, finish);
  }
  return StatusOk;
}

// Smooths an image and takes the next level from it.
template <class T, int kChannels, int kTaps, bool kSmall = false>
Status Smooth(const LayerDownCall<T>& call) {
  return call.halve ? Halve<T, kChannels, kTaps, kSmall>(call) : Interpolate<T, kChannels, kTaps, kSmall>(call);
}
template <class T, int kChannels>
inline constexpr auto SmoothSmall = Smooth<T, kChannels, kAnySize, true>;

}  // namespace ryxcv
