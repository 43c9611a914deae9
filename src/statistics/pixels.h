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
#include "core/plane.h"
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

// The element in all lanes.
template <class T>
__m128i Repeat(T element) {
  if constexpr (sizeof(T) == 1) return _mm_set1_epi8(element);
  if constexpr (sizeof(T) == 2) return _mm_set1_epi16(element);
  if constexpr (sizeof(T) == 4) return _mm_castps_si128(_mm_set1_ps(element));
}

// Loads 16 bytes of neighbouring pixels: of the only channel, or of one of three (0, 1 or 2).
template <class T, int kStored>
struct Channel {
  static_assert(kStored == 1);
  static constexpr int index = 0;
  constexpr explicit Channel(int) {}
  __m128i Load(const T* pixels) const { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(pixels)); }
};
template <class T>
struct Channel<T, 3> {
  int index;
  // For each third of 48 bytes: which of its bytes go where. 0x80 stands for none.
  alignas(16) std::uint8_t order[3][16] = {};

  constexpr explicit Channel(int channel) : index(channel) {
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

// A kernel can keep so many results that don't wait for one another.
inline constexpr int kResults = 4;

// One row of one or two images. kStored is 1, or 3 where a channel of interest is taken.
template <class T, int kStored, bool kMasked, int kImages>
struct PixelRow {
  static constexpr int kLanes = 16 / sizeof(T);

  const Channel<T, kStored>& channel;
  const T* images[kImages];
  const std::uint8_t* mask;
  std::ptrdiff_t width;

  // Calls take(i, selected, a) or take(i, selected, a, b) for all vectors of the row. `selected` is a vector or
  // AllSelected. i tells which of the kernel's results comes next: 0, 1, 2, 3, 0, 1 …, and 0 for all behind the last
  // group of four.
  template <class Take>
  void ForVectors(Take take) const {
    std::ptrdiff_t x = 0;
    for (; x + 4 * kLanes <= width; x += 4 * kLanes) {
      At(x, Numbered<0>(take));
      At(x + kLanes, Numbered<1>(take));
      At(x + 2 * kLanes, Numbered<2>(take));
      At(x + 3 * kLanes, Numbered<3>(take));
    }
    for (; x + kLanes <= width; x += kLanes) At(x, Numbered<0>(take));
    if (x < width) Rest(x, Numbered<0>(take));
  }

  // Returns take(selected, a) or take(selected, a, b) for the vector that starts at pixel x. All its pixels belong to
  // the row.
  template <class Take>
  auto At(std::ptrdiff_t x, const Take& take) const {
    const auto load = [&](int image) { return channel.Load(images[image] + x * kStored); };
    if constexpr (kMasked)
      return Give(Selected<T>(mask + x), load, take);
    else
      return Give(AllSelected(), load, take);
  }

  // The same for the pixels from x to the end of the row, where they are too few for a vector. Zeros follow them.
  template <class Take>
  auto Rest(std::ptrdiff_t x, const Take& take) const {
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
    return rest.At(0, take);
  }

  // Returns take(selected, a) or take(selected, a, b) with pixel x in all lanes.
  template <class Take>
  auto One(std::ptrdiff_t x, const Take& take) const {
    const auto load = [&](int image) { return Repeat(images[image][x * kStored + channel.index]); };
    if constexpr (kMasked)
      return Give(_mm_set1_epi32(-(mask[x] != 0)), load, take);
    else
      return Give(AllSelected(), load, take);
  }

  // At most `longest` pixels from x on.
  PixelRow Part(std::ptrdiff_t x, std::ptrdiff_t longest) const {
    PixelRow part = {channel, {}, kMasked ? mask + x : nullptr, std::min(width - x, longest)};
    for (int i = 0; i < kImages; ++i) part.images[i] = images[i] + x * kStored;
    return part;
  }

 private:
  template <int kNumber, class Take>
  static auto Numbered(Take& take) {
    return [&take](auto selected, auto... pixels) { take(kNumber, selected, pixels...); };
  }

  template <class Lanes, class Load, class Take>
  static auto Give(Lanes selected, const Load& load, const Take& take) {
    if constexpr (kImages == 1)
      return take(selected, load(0));
    else
      return take(selected, load(0), load(1));
  }
};

// What is answered for the steps of all images where those of the sources are tested first: that one splits an element
// then comes before too short a step elsewhere.
constexpr Status SourcesFirst(Status sources, Status all) {
  return all == ErrStep && sources == ErrStepMultiple ? sources : all;
}

// The region that a statistic reads: its arguments, and its rows.
template <class T, int kStored, bool kMasked, int kImages = 1>
struct PixelRegion {
  const T* images[kImages];
  int steps[kImages];
  const std::uint8_t* mask;
  int maskStep;
  ImageSize size;
  int coi = 1;

  [[gnu::noinline]] Status Check(bool sourcesFirst = false) const {
    const auto check = [this](auto... more) {
      const auto image = [this](int i) { return Plane<const T, kStored>{images[i], steps[i]}; };
      return CheckPlanes(size, image(0), image(kImages - 1), more...);
    };
    const Status sources = check(), all = kMasked ? check(Plane{mask, maskStep}) : sources;
    const Status status = sourcesFirst ? SourcesFirst(sources, all) : all;
    if (status != StatusOk) return status;
    return coi < 1 || coi > 3 ? ErrChannelOfInterest : StatusOk;
  }

  // At most `widest` columns from x on.
  PixelRegion Part(std::ptrdiff_t x, std::ptrdiff_t widest) const {
    PixelRegion part = *this;
    for (const T*& image : part.images) image += x * kStored;
    if (kMasked) part.mask += x;
    part.size.width = static_cast<int>(std::min(size.width - x, widest));
    return part;
  }

  PixelRow<T, kStored, kMasked, kImages> Row(std::ptrdiff_t y) const {
    PixelRow<T, kStored, kMasked, kImages> row = {kChannels<T, kStored>[coi - 1], {}, nullptr, size.width};
    for (int i = 0; i < kImages; ++i) row.images[i] = AddBytes(images[i], y * steps[i]);
    if (kMasked) row.mask = mask + y * maskStep;
    return row;
  }
};

}  // namespace ryxcv
