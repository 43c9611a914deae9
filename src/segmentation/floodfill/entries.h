// Tells from the pixels of an image where a region may enter them: these functions prepare one row of a Region's bytes.
#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>

#include "core/map.h"
#include "core/memory.h"
#include "ryxcv/types.h"
#include "segmentation/region.h"

namespace ryxcv {

// Whether f(channel) holds for all channels. Evaluates all of them, so that a loop over pixels needs no branches.
template <Layout kLayout, class F>
bool AllChannels(F f) {
  bool all = true;
  for (int c = 0; c < Stored(kLayout); ++c) all &= f(c);
  return all;
}

// Pixels from low to high may be entered from anywhere, others never.
template <Layout kLayout, class T>
void OpenInterval(const T* pixels, int width, Channels<T, kLayout> low, Channels<T, kLayout> high,
                  std::uint8_t* entries) {
#pragma GCC ivdep
  for (std::ptrdiff_t x = 0; x < width; ++x) {
    const bool open = AllChannels<kLayout>([&](int c) {
      const T value = pixels[x * Stored(kLayout) + c];
      const bool reachesLow = low[c] <= value, reachesHigh = value <= high[c];
      return reachesLow && reachesHigh;
    });
    entries[x] = open ? Region::FromAnywhere : 0;
  }
}

// How far `to` lies above `from`. Equal infinities lie 0 apart: the difference, which is not a number, is masked, since
// GCC does not vectorise a choice here.
inline float Rise(float from, float to) { return std::bit_cast<float>(std::bit_cast<int>(to - from) & -(to != from)); }

// The bit of one neighbour, for a run of pixels.
template <Layout kLayout, class T, class Joins>
void OpenStep(const T* neighbours, const T* pixels, int count, Joins joins, std::uint8_t from, std::uint8_t* entries) {
#pragma GCC ivdep
  for (std::ptrdiff_t x = 0; x < count; ++x) {
    const std::ptrdiff_t i = x * Stored(kLayout);
    entries[x] |= AllChannels<kLayout>([&](int c) { return joins(neighbours[i + c], pixels[i + c], c); }) ? from : 0;
  }
}

// A pixel may be entered from those of its neighbours that `from` names, where joins(neighbour, pixel, channel) holds
// for their elements. Sets only their bits; the others stay.
template <Layout kLayout, class T, class Joins>
void OpenSteps(const T* image, std::ptrdiff_t step, ImageSize size, int y, int from, Joins joins,
               std::uint8_t* entries) {
  const auto open = [&](int dx, int dy, std::uint8_t bit) {
    if ((from & bit) == 0 || y + dy < 0 || y + dy >= size.height) return;
    const int first = std::max(-dx, 0), end = size.width - std::max(dx, 0);
    const T* const pixels = AddBytes(image, y * step) + first * Stored(kLayout);
    const T* const neighbours = AddBytes(pixels, dy * step) + dx * Stored(kLayout);
    OpenStep<kLayout>(neighbours, pixels, end - first, joins, bit, entries + first);
  };
  open(-1, 0, Region::FromLeft);
  open(1, 0, Region::FromRight);
  open(0, -1, Region::FromAbove);
  open(0, 1, Region::FromBelow);
  open(-1, -1, Region::FromAboveLeft);
  open(1, -1, Region::FromAboveRight);
  open(-1, 1, Region::FromBelowLeft);
  open(1, 1, Region::FromBelowRight);
}

}  // namespace ryxcv
