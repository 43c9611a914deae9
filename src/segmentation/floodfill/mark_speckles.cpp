// Overwrites small regions of similar values. In textures, most of them are single pixels: only larger ones are grown.
#include <algorithm>
#include <cmath>
#include <type_traits>

#include "core/check.h"
#include "core/memory.h"
#include "ryxcv/segmentation.h"
#include "segmentation/buffer_sizes.h"
#include "segmentation/floodfill/entries.h"
#include "segmentation/region.h"

namespace ryxcv {
namespace {

// Whether two elements differ by no more than `most`.
template <class T>
bool Near(T a, T b, T most) {
  if constexpr (std::is_integral_v<T>) {
    using Difference = std::make_unsigned_t<T>;
    return most >= 0 && static_cast<Difference>(std::max(a, b) - std::min(a, b)) <= static_cast<Difference>(most);
  } else {
    return std::fabs(Rise(a, b)) <= most;
  }
}

// Near pixels can enter each other, but only the one on the right or below has looked. Once the row below has, too,
// this completes the entries of a row, and marks the pixels that have none. Behind each row stands the next one, whose
// first pixel has nobody on its left.
template <class T>
void MarkLonePixels(T* pixels, int width, T speckle, std::uint8_t* entries, const std::uint8_t* below) {
#pragma GCC ivdep
  for (std::ptrdiff_t x = 0; x < width; ++x) {
    const std::uint8_t found = (entries[x + 1] & Region::FromLeft) | (below[x] & Region::FromAbove);
    const std::uint8_t open = entries[x] | found << 1;  // FromRight, FromBelow
    const T value = pixels[x];
    pixels[x] = open != 0 || value == speckle ? value : speckle;
    entries[x] = open * (value != speckle);
  }
}

template <class T>
Status MarkSpeckles(T* pSrcDst, int srcDstStep, ImageSize roiSize, T speckleVal, int maxSpeckleSize, T maxDiff,
                    NormCode norm, std::uint8_t* pBuffer) {
  if (AnyNull(pSrcDst, pBuffer)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  if (norm != NormCodeL1) return ErrNormType;
  if (!FitsInt(SpecklesBytes(roiSize))) return ErrSizeTooLarge;
  if (maxSpeckleSize < 1) return StatusOk;

  Region region(roiSize, false, pBuffer);
  const auto row = [&](int y) { return AddBytes(pSrcDst, std::ptrdiff_t{y} * srcDstStep); };
  const auto near = [=](T a, T b, int) { return Near(a, b, maxDiff); };
  for (int y = 0; y <= roiSize.height; ++y) {  // the row behind the last has no entries
    std::uint8_t* const entries = region.Entries(y);
    MemZero(entries, roiSize.width);
    if (y < roiSize.height)
      OpenSteps<Layout::C1>(pSrcDst, srcDstStep, roiSize, y, Region::FromLeft | Region::FromAbove, near, entries);
    if (y > 0) MarkLonePixels(row(y - 1), roiSize.width, speckleVal, region.Entries(y - 1), entries);
  }
  region.GrowEach([&] {
    std::int64_t pixels = 0;
    region.ForEachRun([&](int, int left, int right) { pixels += right - left + 1; });
    if (pixels > maxSpeckleSize) return;
    region.ForEachRun([&](int y, int left, int right) {
      FillRun<sizeof(T)>(&speckleVal, row(y) + left, (right - left + 1) * sizeof(T));
    });
  });
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiMarkSpecklesGetBufferSize(ImageSize roiSize, DataType dataType, int numChannels, int* pSize) {
  if (AnyNull(pSize)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  if (dataType != DataType8u && dataType != DataType16u && dataType != DataType16s && dataType != DataType32f)
    return ErrDataType;
  if (numChannels != 1) return ErrChannels;
  return StoreSize(SpecklesBytes(roiSize), pSize);
}

#define MARK_SPECKLES(name, T)                                                                                       \
  Status RYXCV_CALL name(T* pSrcDst, int srcDstStep, ImageSize roiSize, T speckleVal, int maxSpeckleSize, T maxDiff, \
                         NormCode norm, std::uint8_t* pBuffer) {                                                     \
    return MarkSpeckles(pSrcDst, srcDstStep, roiSize, speckleVal, maxSpeckleSize, maxDiff, norm, pBuffer);           \
  }
MARK_SPECKLES(ryxiMarkSpeckles_8u_C1IR, std::uint8_t)
MARK_SPECKLES(ryxiMarkSpeckles_16u_C1IR, std::uint16_t)
MARK_SPECKLES(ryxiMarkSpeckles_16s_C1IR, std::int16_t)
MARK_SPECKLES(ryxiMarkSpeckles_32f_C1IR, float)
