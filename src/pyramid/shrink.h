// Takes the next coarser level from the smoothed rows of an image: every second pixel of every second row, or, at other
// rates, what lies between the pixels around each position. At rate 1.5:
//
//   smoothed   0 1 2 3 4 5 6
//   result     0  |  3  |  6    | is between 1 and 2, 4 and 5
#pragma once

#include <cstddef>

#include "core/convert_kernels.h"
#include "pyramid/layer.h"
#include "pyramid/smooth.h"

namespace ryxcv {

// What lies at `fraction` between a and b. V is float or __m128.
template <class T, class V, class Fraction>
V Between(V a, V b, Fraction fraction) {
  if constexpr (std::is_same_v<T, float>) return b * fraction + a * (1 - fraction);
  return TowardZero((b * fraction + 0.5f) + a * (1 - fraction));
}

// Where the outputs of a row or a column lie: `fraction` behind pixel `index`.
struct Position {
  std::int32_t index;
  float fraction;

  Position(std::ptrdiff_t i, float rate)
      : index(static_cast<std::int32_t>(static_cast<float>(i) * rate)),
        fraction(static_cast<float>(i) * rate - static_cast<float>(index)) {}
};

// Shrinks a row of `width` pixels to `count`, in place. Output i lies `fractions[i]` behind a pixel, and that one
// `steps[i]` pixels behind the one of the output before.
template <class T, int kChannels>
void ShrinkRow(float* row, int width, const std::uint8_t* steps, const float* fractions, int count) {
  const float *a = row, *const last = row + (std::ptrdiff_t{width} - 1) * kChannels;
  int i = 0;
  // The last output may have no pixel behind it. All others do.
  for (; kChannels == 1 && i + 4 < count; i += 4) {
    const float *const b = a + steps[i], *const c = b + steps[i + 1], *const d = c + steps[i + 2];
    a = d + steps[i + 3];
    const auto pairs = [](const float* first, const float* second) {
      return _mm_loadh_pi(_mm_loadl_pi(__m128{}, reinterpret_cast<const __m64*>(first)),
                          reinterpret_cast<const __m64*>(second));
    };
    const __m128 low = pairs(b, c), high = pairs(d, a);
    _mm_storeu_ps(row + i, Between<T>(_mm_shuffle_ps(low, high, 0x88), _mm_shuffle_ps(low, high, 0xDD),
                                      _mm_loadu_ps(fractions + i)));
  }
  for (; i < count; ++i) {
    a += steps[i] * kChannels;
    for (int c = 0; c < kChannels; ++c)
      row[i * kChannels + c] = a == last ? a[c] : Between<T>(a[c], a[c + kChannels], fractions[i]);
  }
}

template <class T, int kChannels, int kTaps, bool kSmall>
Status Halve(const LayerCall<T>& call) {
  Scratch scratch = call.WorkArea();
  SmoothedRows<T, kChannels, kTaps, kSmall, true> rows(call.source, call.Kernel(), call.state.kernelSize, scratch);
  if (!scratch.Fits()) return ErrSize;
  rows.Start();
  for (std::ptrdiff_t y = 0; y < call.dstSize.height; ++y) rows.Make(2 * y, call.Row(y));
  return StatusOk;
}

template <class T, int kChannels, int kTaps, bool kSmall>
Status Interpolate(const LayerCall<T>& call) {
  const float rate = call.state.rate;
  const int width = call.dstSize.width, height = call.source.size.height;
  const std::ptrdiff_t length = std::ptrdiff_t{width} * kChannels;
  Scratch scratch = call.WorkArea();
  SmoothedRows<T, kChannels, kTaps, kSmall, false> rows(call.source, call.Kernel(), call.state.kernelSize, scratch);
  std::uint8_t* const steps = scratch.Take<std::uint8_t>(width);
  float* const fractions = scratch.Take<float>(width);
  BorderedRing<float> shrunk(rows.Length(), 2, height, scratch);
  if (!scratch.Fits()) return ErrSize;
  rows.Start();
  for (int i = 0, before = 0; i < width; ++i) {
    const Position at(i, rate);
    steps[i] = static_cast<std::uint8_t>(at.index - before);
    fractions[i] = at.fraction;
    before = at.index;
  }

  const auto shrinkRow = [&](std::ptrdiff_t y, float* out) {
    rows.Make(y, out);
    ShrinkRow<T, kChannels>(out, call.source.size.width, steps, fractions, width);
  };
  for (std::ptrdiff_t y = 0; y < call.dstSize.height; ++y) {
    const Position at(y, rate);
    shrunk.SkipTo(at.index);
    shrunk.MakeUpTo(at.index + 1, shrinkRow);
    const float* const between[] = {shrunk[at.index], shrunk[at.index + 1]};
    const bool last = at.index + 1 == height;
    WriteOutputs<Rounding::Truncate>(between, call.Row(y), 0, length, [=](auto element) {
      const auto finish = [](auto value) { return std::is_same_v<T, float> ? value : value * 0.125f + 0.5f; };
      if (last) return Lanewise(finish, element(0));
      return Lanewise([=](auto a, auto b) { return finish(Between<T>(a, b, at.fraction)); }, element(0), element(1));
    });
  }
  return StatusOk;
}

// Whether the next level is every second pixel. At rates next to 2 that holds for most images.
template <class T>
bool Halves(const LayerCall<T>& call) {
  const ImageSize size = call.source.size;
  return 1.99998 <= call.state.rate && call.state.rate <= 2.00002 && call.dstSize.width == (size.width + 1) / 2 &&
         call.dstSize.height == (size.height + 1) / 2;
}

// Smooths an image and takes the next level from it.
template <class T, int kChannels, int kTaps, bool kSmall = false>
Status Smooth(const LayerCall<T>& call) {
  return Halves(call) ? Halve<T, kChannels, kTaps, kSmall>(call) : Interpolate<T, kChannels, kTaps, kSmall>(call);
}

}  // namespace ryxcv
