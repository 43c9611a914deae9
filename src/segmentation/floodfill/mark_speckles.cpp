// Overwrites small regions of similar values.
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

// A region may start on any pixel that isn't marked yet. The bit for that is one that it never enters by, since it
// grows across sides only.
constexpr std::uint8_t kStart = Region::FromAboveLeft;

// Whether two elements differ by no more than `most`, which is not negative.
template <class T>
bool Near(T a, T b, T most) {
  if constexpr (std::is_integral_v<T>) {
    using Difference = std::make_unsigned_t<T>;
    return static_cast<Difference>(std::max(a, b) - std::min(a, b)) <= static_cast<Difference>(most);
  } else {
    return std::fabs(Rise(a, b)) <= most;
  }
}

template <class T>
Status MarkSpeckles(T* pSrcDst, int srcDstStep, ImageSize roiSize, T speckleVal, int maxSpeckleSize, T maxDiff,
                    NormCode norm, std::uint8_t* pBuffer) {
  if (AnyNull(pSrcDst, pBuffer)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  if (norm != NormCodeL1) return ErrNormType;
  if (!FitsInt(SpecklesBytes(roiSize))) return ErrSizeTooLarge;

  Region region(roiSize, false, pBuffer);
  const auto row = [&](int y) { return AddBytes(pSrcDst, std::ptrdiff_t{y} * srcDstStep); };
  for (int y = 0; y < roiSize.height; ++y) {
    std::uint8_t* const entries = region.Entries(y);
    Map(row(y), entries, roiSize.width, [=](T value) { return value != speckleVal ? kStart : 0; });
    if (maxDiff < 0) continue;
    OpenSteps<Layout::C1>(
        pSrcDst, srcDstStep, roiSize, y, false,
        [=](T from, T to, int) { return Near(from, to, maxDiff) && to != speckleVal; }, entries);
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
