// Removes the distortion of a lens from a picture. Each block of a row takes three steps:
//
//   places    where its pixels lie in the source
//   corners   the four source pixels around each place; this is the only step that can't run in vectors
//   results   their means, weighted by how near they are
//
// All arithmetic of these steps rounds toward zero, not only the conversions.
#include "ryxcv/undistort.h"

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <limits>
#include <type_traits>

#include "core/check.h"
#include "core/memory.h"
#include "core/plane.h"
#include "core/processor.h"
#include "motion/lens.h"

namespace ryxcv {
namespace {

constexpr int kBlock = 128;

struct Places {
  std::int32_t isInside[kBlock];  // whether all four pixels around it exist
  std::int32_t column[kBlock], row[kBlock];
  float right[kBlock], below[kBlock];  // how far it lies beyond that pixel
};

template <class Row>
void FindPlaces(const Row& position, std::uint32_t first, ImageSize size, Places& places) {
  const float endX = static_cast<float>(size.width - 1), endY = static_cast<float>(size.height - 1);
#pragma GCC ivdep
  for (int i = 0; i < kBlock; ++i) {
    // Beyond the end of the longest rows, this wraps.
    const LensPosition at = position(static_cast<float>(static_cast<std::int32_t>(first + i)));
    // Bits instead of a condition, which would keep this loop out of vectors.
    const auto allBits = [](bool holds) { return holds ? -1 : 0; };
    const std::int32_t isInside = allBits(0 <= at.x) & allBits(at.x < endX) & allBits(0 <= at.y) & allBits(at.y < endY);
    const float x = std::bit_cast<float>(std::bit_cast<std::int32_t>(at.x) & isInside);
    const float y = std::bit_cast<float>(std::bit_cast<std::int32_t>(at.y) & isInside);
    places.isInside[i] = isInside;
    places.column[i] = static_cast<std::int32_t>(x);
    places.row[i] = static_cast<std::int32_t>(y);
    places.right[i] = x - static_cast<float>(places.column[i]);
    places.below[i] = y - static_cast<float>(places.row[i]);
  }
}

// A pixel with its right neighbour, and the two below. They are moved in words of four bytes; the next step takes the
// elements from these in vectors. No word reaches beyond the neighbour: two pixels r g b become r g b r and b r g b.
template <class T, int kChannels>
struct Corners {
  static constexpr int kBytes = 2 * kChannels * sizeof(T), kWords = (kBytes + 3) / 4;
  static constexpr int Offset(int word) { return std::max(std::min(4 * word, kBytes - 4), 0); }

  std::uint32_t words[2][kWords][kBlock];

  void Take(const T* source, std::ptrdiff_t step, const Places& places, int count) {
    for (int i = 0; i < count; ++i) {
      if (!places.isInside[i]) continue;
      const T* const pixel = AddBytes(source, places.row[i] * step) + std::ptrdiff_t{places.column[i]} * kChannels;
      for (int row = 0; row < 2; ++row)
        for (int word = 0; word < kWords; ++word) {
          std::conditional_t<kBytes == 2, std::uint16_t, std::uint32_t> bytes;
          std::memcpy(&bytes, AddBytes(pixel, row * step + Offset(word)), sizeof(bytes));
          words[row][word][i] = bytes;
        }
    }
  }

  float At(int corner, int channel, int i) const {
    const int byte = (corner % 2 * kChannels + channel) * sizeof(T), word = byte / 4;
    const std::uint32_t bytes = words[corner / 2][word][i] >> 8 * (byte - Offset(word));
    if constexpr (std::is_same_v<T, float>)
      return std::bit_cast<float>(bytes);
    else
      return static_cast<float>(static_cast<std::int32_t>(bytes & std::numeric_limits<T>::max()));
  }
};

// Integers add by columns, floats by rows, and some of them one by one.
template <class T, bool kOneByOne>
T Join(const float (&p)[4]) {
  if constexpr (std::is_integral_v<T>)
    return static_cast<T>(static_cast<std::int32_t>(((p[0] + p[2]) + (p[1] + p[3])) + 0.5f));
  else
    return kOneByOne ? ((p[0] + p[1]) + p[2]) + p[3] : (p[0] + p[1]) + (p[2] + p[3]);
}

template <bool kOneByOne, class T, int kChannels>
void MakeResults(const Corners<T, kChannels>& corners, const Places& places, T (&results)[kChannels][kBlock], int begin,
                 int end) {
#pragma GCC ivdep
  for (int i = begin; i < end; ++i) {
    const float right = places.right[i], below = places.below[i], left = 1 - right, above = 1 - below;
    const float weights[4] = {left * above, right * above, left * below, right * below};
#pragma GCC unroll 3
    for (int c = 0; c < kChannels; ++c) {
      float weighted[4];
      for (int k = 0; k < 4; ++k) weighted[k] = corners.At(k, c, i) * weights[k];
      results[c][i] = Join<T, kOneByOne>(weighted);
    }
  }
}

// Not inlined, as the compiler could move arithmetic out of the scope of the rounding mode.
template <class T, int kChannels, LensOrder kOrder>
[[gnu::noinline]] void UndistortRows(const T* src, std::ptrdiff_t srcStep, T* dst, std::ptrdiff_t dstStep,
                                     ImageSize size, const RadialLens& lens) {
  Places places;
  Corners<T, kChannels> corners = {};
  T results[kChannels][kBlock];
  // With a buffer, the pixels behind the last four of a row are summed one by one.
  const bool oneByOneAtEnd = std::is_same_v<T, float> && kChannels == 3 && kOrder == LensOrder::BufferedFloats;
  const int fours = oneByOneAtEnd ? size.width / 4 * 4 : size.width;

  for (std::ptrdiff_t y = 0; y < size.height; ++y) {
    const RadialRow<kOrder> position(lens, static_cast<float>(y));
    T* const row = AddBytes(dst, y * dstStep);
    for (int first = 0, count; first < size.width; first += count) {
      count = std::min(size.width - first, kBlock);
      const int inFours = std::min(fours - first, count);
      FindPlaces(position, first, size, places);
      corners.Take(src, srcStep, places, count);
      MakeResults<false>(corners, places, results, 0, inFours);
      MakeResults<true>(corners, places, results, inFours, count);

      T* const out = row + std::ptrdiff_t{first} * kChannels;
      for (int i = 0; i < count; ++i)
        if (places.isInside[i])
          for (int c = 0; c < kChannels; ++c) out[i * kChannels + c] = results[c][i];
    }
  }
}

template <class T, int kChannels, LensOrder kBuffered>
Status Undistort(const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize roiSize, float fx, float fy, float cx,
                 float cy, float k1, float k2, const std::uint8_t* pBuffer) {
  const Plane<const T, kChannels> source = {pSrc, srcStep};
  const Plane<T, kChannels> result = {pDst, dstStep};
  if (const Status status = CheckPlanes(roiSize, source, result)) return status;
  if (fx == 0 || fy == 0) return ErrBadArg;

  const RadialLens lens(fx, fy, cx, cy, k1, k2);
  const MxcsrScope towardZero(kMxcsrRounding, kMxcsrRounding);
  const auto undistort =
      pBuffer == nullptr ? UndistortRows<T, kChannels, LensOrder::Direct> : UndistortRows<T, kChannels, kBuffered>;
  undistort(pSrc, srcStep, pDst, dstStep, roiSize, lens);
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// The buffer only chooses the order of the operations. Its size is kept, since callers may have stored it.
Status RYXCV_CALL ryxiUndistortGetSize(ImageSize roiSize, int* pBufferSize) {
  if (AnyNull(pBufferSize)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  return StoreSize(RoundUp(ByteCount(roiSize.width), 4) * 24 + 32, pBufferSize);
}

#define UNDISTORT(form, T, channels, buffered)                                                                        \
  Status RYXCV_CALL ryxiUndistortRadial_##form(const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize roiSize,   \
                                               float fx, float fy, float cx, float cy, float k1, float k2,            \
                                               uint8_t* pBuffer) {                                                    \
    return Undistort<T, channels, LensOrder::buffered>(pSrc, srcStep, pDst, dstStep, roiSize, fx, fy, cx, cy, k1, k2, \
                                                       pBuffer);                                                      \
  }
UNDISTORT(8u_C1R, uint8_t, 1, Buffered)
UNDISTORT(8u_C3R, uint8_t, 3, Buffered)
UNDISTORT(16u_C1R, uint16_t, 1, Buffered)
UNDISTORT(16u_C3R, uint16_t, 3, Buffered)
UNDISTORT(32f_C1R, float, 1, BufferedFloats)
UNDISTORT(32f_C3R, float, 3, BufferedFloats)
