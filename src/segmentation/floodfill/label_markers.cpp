// Numbers the connected components of a marker image.
#include <limits>

#include "core/check.h"
#include "core/memory.h"
#include "core/plane.h"
#include "ryxcv/segmentation.h"
#include "segmentation/buffer_sizes.h"
#include "segmentation/floodfill/entries.h"
#include "segmentation/region.h"

namespace ryxcv {
namespace {

// Background pixels of the result are left as they are. They are 0 already.
template <class T, class Label>
Status LabelMarkers(const T* markers, int markerStep, Label* labels, int labelStep, ImageSize size, int minLabel,
                    int maxLabel, NormCode norm, int* pNumber, std::uint8_t* buffer) {
  if (minLabel < 1 || maxLabel >= std::int64_t{std::numeric_limits<Label>::max()} || minLabel > maxLabel)
    return ErrBadArg;
  if (norm != NormCodeInf && norm != NormCodeL1) return ErrBadArg;
  if (!FitsInt(FillBytes(size))) return ErrSizeTooLarge;

  Region region(size, norm == NormCodeInf, buffer);
  const Channels<T, Layout::C1> lowest(1), highest(std::numeric_limits<T>::max());
  for (std::ptrdiff_t y = 0; y < size.height; ++y) {
    OpenInterval<Layout::C1>(AddBytes(markers, y * markerStep), size.width, lowest, highest, region.Entries(y));
    if constexpr (!std::is_same_v<T, Label>) MemZero(AddBytes(labels, y * labelStep), size.width * sizeof(Label));
  }
  int number = 0;
  Label label = static_cast<Label>(minLabel);
  region.GrowEach([&] {
    region.ForEachRun([&](int y, int left, int right) {
      FillRun<sizeof(Label)>(&label, AddBytes(labels, std::ptrdiff_t{y} * labelStep) + left,
                             (right - left + 1) * sizeof(Label));
    });
    ++number;
    label = label == maxLabel ? static_cast<Label>(minLabel) : label + 1;
  });
  *pNumber = number;
  return StatusOk;
}

template <class T>
Status LabelInPlace(T* pMarker, int markerStep, ImageSize roiSize, int minLabel, int maxLabel, NormCode norm,
                    int* pNumber, std::uint8_t* pBuffer) {
  if (AnyNull(pBuffer, pNumber)) return ErrNullPtr;
  if (const Status status = CheckPlanes(roiSize, Plane{pMarker, markerStep})) return status;
  return LabelMarkers(pMarker, markerStep, pMarker, markerStep, roiSize, minLabel, maxLabel, norm, pNumber, pBuffer);
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiLabelMarkersGetBufferSize_8u_C1R(ImageSize roiSize, int* pSize) {
  return AnswerSize(roiSize, pSize, FillBytes);
}
Status RYXCV_CALL ryxiLabelMarkersGetBufferSize_16u_C1R(ImageSize roiSize, int* pSize) {
  return AnswerSize(roiSize, pSize, FillBytes);
}
Status RYXCV_CALL ryxiLabelMarkersGetBufferSize_8u32s_C1R(ImageSize roiSize, int* pSize) {
  return AnswerSize(roiSize, pSize, FillBytes);
}

Status RYXCV_CALL ryxiLabelMarkers_8u_C1IR(std::uint8_t* pMarker, int markerStep, ImageSize roiSize, int minLabel,
                                           int maxLabel, NormCode norm, int* pNumber, std::uint8_t* pBuffer) {
  return LabelInPlace(pMarker, markerStep, roiSize, minLabel, maxLabel, norm, pNumber, pBuffer);
}
Status RYXCV_CALL ryxiLabelMarkers_16u_C1IR(std::uint16_t* pMarker, int markerStep, ImageSize roiSize, int minLabel,
                                            int maxLabel, NormCode norm, int* pNumber, std::uint8_t* pBuffer) {
  return LabelInPlace(pMarker, markerStep, roiSize, minLabel, maxLabel, norm, pNumber, pBuffer);
}
Status RYXCV_CALL ryxiLabelMarkers_8u32s_C1R(const std::uint8_t* pSrc, int srcStep, std::int32_t* pDst, int dstStep,
                                             ImageSize roiSize, int minLabel, int maxLabel, NormCode norm, int* pNumber,
                                             std::uint8_t* pBuffer) {
  if (AnyNull(pBuffer, pNumber)) return ErrNullPtr;
  if (const Status status = CheckPlanes(roiSize, Plane{pSrc, srcStep}, Plane{pDst, dstStep})) return status;
  return LabelMarkers(pSrc, srcStep, pDst, dstStep, roiSize, minLabel, maxLabel, norm, pNumber, pBuffer);
}
