// Reads the pixels that a statistic takes: neighbouring ones, 16 bytes at a time, together with the lanes that count.
//
// Five floats of which the mask selects all but the second and the last arrive as one vector, and the rest of the row
// as a padded copy:
//
//   pixels      a  b  c  d      e  0  0  0
//   selected    1  0  1  1      0  0  0  0
//
// So no kernel knows masks, channels of interest or the ends of rows. Nothing outside the rows is read.
#pragma once

#include <smmintrin.h>

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>

#include "core/check.h"
#include "core/memory.h"
#include "ryxcv/types.h"

namespace ryxcv {

// All ones in the lanes of the pixels whose mask byte is not 0, and zeros in the others. T is the type of the pixels;
// reads one byte for each lane.
template <class T>
__m128i Selected(const std::uint8_t* mask) {
  if constexpr (sizeof(T) == 1) {
    return ~_mm_cmpeq_epi8(_mm_loadu_si128(reinterpret_cast<const __m128i*>(mask)), _mm_setzero_si128());
  } else if constexpr (sizeof(T) == 2) {
    const __m128i bytes = _mm_loadl_epi64(reinterpret_cast<const __m128i*>(mask));
    return _mm_cmpgt_epi16(_mm_cvtepu8_epi16(bytes), _mm_setzero_si128());
  } else {
    std::int32_t bytes;
    std::memcpy(&bytes, mask, sizeof(bytes));
    return _mm_cmpgt_epi32(_mm_cvtepu8_epi32(_mm_cvtsi32_si128(bytes)), _mm_setzero_si128());
  }
}

// Stands for a vector of ones where there is no mask, at no cost.
struct AllSelected {};

// x in the selected lanes, 0 in the others.
inline __m128i Keep(__m128i x, __m128i selected) { return x & selected; }
inline __m128 Keep(__m128 x, __m128i selected) { return _mm_and_ps(x, _mm_castsi128_ps(selected)); }
template <class V>
V Keep(V x, AllSelected) {
  return x;
}

// x in the selected lanes, `other` in the others.
inline __m128i Choose(__m128i selected, __m128i x, __m128i other) { return _mm_blendv_epi8(other, x, selected); }
inline __m128 Choose(__m128i selected, __m128 x, __m128 other) {
  return _mm_blendv_ps(other, x, _mm_castsi128_ps(selected));
}
template <class V>
V Choose(AllSelected, V x, V) {
  return x;
}

// Loads 16 bytes of neighbouring pixels: of the only channel, or of one of three (0, 1 or 2).
template <class T, int kStored>
struct Channel {
  static_assert(kStored == 1);
  constexpr explicit Channel(int) {}
  __m128i Load(const T* pixels) const { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(pixels)); }
};
template <class T>
struct Channel<T, 3> {
  // For each third of 48 bytes: which of its bytes go where. 0x80 stands for none.
  alignas(16) std::uint8_t order[3][16] = {};

  constexpr explicit Channel(int index) {
    constexpr int kBytes = sizeof(T);
    for (int i = 0; i < 16; ++i) {
      const int from = (i / kBytes * 3 + index) * kBytes + i % kBytes;
      for (int third = 0; third < 3; ++third) order[third][i] = from / 16 == third ? from % 16 : 0x80;
    }
  }
  __m128i Load(const T* pixels) const {
    const auto third = [&](int i) {
      return _mm_shuffle_epi8(_mm_loadu_si128(reinterpret_cast<const __m128i*>(pixels) + i),
                              _mm_load_si128(reinterpret_cast<const __m128i*>(order[i])));
    };
    return third(0) | third(1) | third(2);
  }
};
template <class T, int kStored>
inline constexpr Channel<T, kStored> kChannels[3] = {Channel<T, kStored>(0), Channel<T, kStored>(1),
                                                     Channel<T, kStored>(2)};

// One row of one or two images. kStored is 1, or 3 where a channel of interest is taken.
template <class T, int kStored, bool kMasked, int kImages>
struct PixelRow {
  static constexpr int kLanes = 16 / sizeof(T);

  const Channel<T, kStored>& channel;
  const T* images[kImages];
  const std::uint8_t* mask;
  std::ptrdiff_t width;

  // Calls take(i, selected, a) or take(i, selected, a, b) for all vectors of the row. `selected` is a vector or
  // AllSelected. i is 0, 1, 0, 1 …, so that a kernel can keep two results that don't wait for each other.
  template <class Take>
  void ForVectors(Take take) const {
    std::ptrdiff_t x = 0;
    for (; x + 2 * kLanes <= width; x += 2 * kLanes) {
      At(x, 0, take);
      At(x + kLanes, 1, take);
    }
    if (x + kLanes <= width) {
      At(x, 0, take);
      x += kLanes;
    }
    if (x < width) Rest(x, take);
  }

  // At most `longest` pixels from x on.
  PixelRow Part(std::ptrdiff_t x, std::ptrdiff_t longest) const {
    PixelRow part = {channel, {}, mask + x, std::min(width - x, longest)};
    for (int i = 0; i < kImages; ++i) part.images[i] = images[i] + x * kStored;
    return part;
  }

  // The same for the vector that starts at pixel x. All its pixels belong to the row.
  template <class Take>
  void At(std::ptrdiff_t x, int i, Take& take) const {
    if constexpr (kMasked)
      Give(x, i, Selected<T>(mask + x), take);
    else
      Give(x, i, AllSelected(), take);
  }

 private:
  template <class Lanes, class Take>
  void Give(std::ptrdiff_t x, int i, Lanes selected, Take& take) const {
    if constexpr (kImages == 1)
      take(i, selected, channel.Load(images[0] + x * kStored));
    else
      take(i, selected, channel.Load(images[0] + x * kStored), channel.Load(images[1] + x * kStored));
  }

  // The pixels from x on, too few for a vector.
  template <class Take>
  void Rest(std::ptrdiff_t x, Take& take) const {
    const std::ptrdiff_t count = width - x;
    T copies[kImages][kLanes * kStored] = {};
    std::uint8_t selected[kLanes] = {};
    PixelRow<T, kStored, true, kImages> rest = {channel, {}, selected, kLanes};
    for (int image = 0; image < kImages; ++image) {
      std::memcpy(copies[image], images[image] + x * kStored, count * kStored * sizeof(T));
      rest.images[image] = copies[image];
    }
    if constexpr (kMasked)
      std::memcpy(selected, mask + x, count);
    else
      std::memset(selected, 1, count);
    rest.At(0, 0, take);
  }
};

// Which of two wrong steps is answered: a mask step that is too short, or a source step that splits an element.
enum class FirstStep { Mask, Source };

// The region that a statistic reads: its arguments, and its rows.
template <class T, int kStored, bool kMasked, int kImages = 1>
struct PixelRegion {
  const T* images[kImages];
  int steps[kImages];
  const std::uint8_t* mask;
  int maskStep;
  ImageSize size;
  int coi = 1;

  Status Check(FirstStep first = FirstStep::Mask) const {
    const auto any = [this](auto wrong) { return std::any_of(steps, steps + kImages, wrong); };
    if (std::any_of(images, images + kImages, [](const T* image) { return image == nullptr; })) return ErrNullPtr;
    if (kMasked && mask == nullptr) return ErrNullPtr;
    if (IsEmpty(size)) return ErrSize;
    if (any([this](int step) { return StepTooShort(step, size.width, kStored * sizeof(T)); })) return ErrStep;
    const bool maskTooShort = kMasked && StepTooShort(maskStep, size.width, 1);
    if (first == FirstStep::Mask && maskTooShort) return ErrStep;
    if (any([](int step) { return StepSplitsElement(step, sizeof(T)); })) return ErrStepMultiple;
    if (maskTooShort) return ErrStep;
    return coi < 1 || coi > 3 ? ErrChannelOfInterest : StatusOk;
  }

  std::int64_t PixelCount() const { return std::int64_t{size.width} * size.height; }

  PixelRow<T, kStored, kMasked, kImages> Row(std::ptrdiff_t y) const {
    PixelRow<T, kStored, kMasked, kImages> row = {kChannels<T, kStored>[coi - 1], {}, nullptr, size.width};
    for (int i = 0; i < kImages; ++i) row.images[i] = AddBytes(images[i], y * steps[i]);
    if (kMasked) row.mask = mask + y * maskStep;
    return row;
  }
};

}  // namespace ryxcv
