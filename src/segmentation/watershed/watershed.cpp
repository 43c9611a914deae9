// The exported watersheds: their argument checks, and the floods that they choose.
#include <type_traits>

#include "core/check.h"
#include "core/plane.h"
#include "core/scratch.h"
#include "ryxcv/segmentation.h"
#include "segmentation/buffer_sizes.h"
#include "segmentation/watershed/boundaries.h"
#include "segmentation/watershed/distance_flood.h"
#include "segmentation/watershed/float_flood.h"
#include "segmentation/watershed/queue_flood.h"

namespace ryxcv {
namespace {

// Three floods share this body. The checks run first, so a failed one returns its status before
// any flood has touched the markers, which are both seeds and result. `bytes` has to be the
// function that the matching GetBufferSize export answers with, or the size check here and the
// buffer of the caller would disagree.
template <class Source, class Label>
Status SegmentWatershed(const Source* pSrc, int srcStep, Label* pMarker, int markerStep, ImageSize roiSize,
                        NormCode norm, SegmentFlags flag, std::uint8_t* pBuffer, ByteCount (*bytes)(ImageSize)) {
  constexpr bool kFloats = std::is_same_v<Source, float>;
  if (AnyNull(pBuffer)) return ErrNullPtr;
  if (const Status status = CheckPlanes(roiSize, Plane{pSrc, srcStep}, Plane{pMarker, markerStep})) return status;
  // The queue wins if both methods are set. Float sources then get ErrMode even with
  // SegmentDistance beside it, since a LevelQueue is indexed by levels 0 to 255.
  const bool queue = (flag & SegmentQueue) != 0;
  if (queue && kFloats) return ErrMode;
  if (!queue && (flag & SegmentDistance) == 0) return ErrBadArg;
  // The range test leans on the order of the NormCode values. QueueFlood takes every norm but L1
  // as 8 neighbours, so the later norms are refused for it here.
  if (norm < NormCodeInf || norm > NormCodeEikonal || (queue && norm > NormCodeL1)) return ErrBadArg;
  if (!FitsInt(bytes(roiSize))) return ErrSizeTooLarge;

  const Scratch scratch(pBuffer);
  // Must be decided at compile time: QueueFlood takes 8-bit sources only, so its call would not
  // compile for floats.
  if constexpr (kFloats) {
    FloatFlood(pSrc, srcStep, pMarker, markerStep, roiSize, norm, flag, scratch);
  } else if (queue) {
    QueueFlood(pSrc, srcStep, pMarker, markerStep, roiSize, norm, flag, scratch);
  } else {
    // DistanceFlood isn't given the flags, so lines are drawn in a second pass over its finished
    // labels. The other two floods receive the flags themselves.
    const std::int32_t* const costs = DistanceFlood(pSrc, srcStep, pMarker, markerStep, roiSize, norm, scratch);
    // Costs lie in rows of roiSize.width without gaps: in an image 5 wide, x = 2, y = 3 is entry
    // 17.
    const auto cost = [=](ImagePoint p) { return costs[std::ptrdiff_t{p.y} * roiSize.width + p.x]; };
    // SegmentBorder4 decides if both line flags are set. The comparison is strict, so for equal
    // costs it is false in either order.
    if ((flag & (SegmentBorder4 | SegmentBorder8)) != 0)
      MarkSegmentBorders(pMarker, markerStep, roiSize, (flag & SegmentBorder4) != 0,
                         [=](ImagePoint a, ImagePoint b) { return cost(a) > cost(b); });
  }
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiSegmentWatershedGetBufferSize_8u_C1R(ImageSize roiSize, int* pSize) {
  return AnswerSize(roiSize, pSize, WatershedBytes<std::uint8_t>);
}
// The label type picks the size, as the source is 8-bit here too.
Status RYXCV_CALL ryxiSegmentWatershedGetBufferSize_8u16u_C1R(ImageSize roiSize, int* pSize) {
  return AnswerSize(roiSize, pSize, WatershedBytes<std::uint16_t>);
}
Status RYXCV_CALL ryxiSegmentWatershedGetBufferSize_32f16u_C1R(ImageSize roiSize, int* pSize) {
  return AnswerSize(roiSize, pSize, FloatWatershedBytes);
}

// Lines from the queue flood have the largest label, 255 here and 65535 for 16-bit markers.
Status RYXCV_CALL ryxiSegmentWatershed_8u_C1IR(const std::uint8_t* pSrc, int srcStep, std::uint8_t* pMarker,
                                               int markerStep, ImageSize roiSize, NormCode norm, SegmentFlags flag,
                                               std::uint8_t* pBuffer) {
  return SegmentWatershed(pSrc, srcStep, pMarker, markerStep, roiSize, norm, flag, pBuffer,
                          WatershedBytes<std::uint8_t>);
}
Status RYXCV_CALL ryxiSegmentWatershed_8u16u_C1IR(const std::uint8_t* pSrc, int srcStep, std::uint16_t* pMarker,
                                                  int markerStep, ImageSize roiSize, NormCode norm, SegmentFlags flag,
                                                  std::uint8_t* pBuffer) {
  return SegmentWatershed(pSrc, srcStep, pMarker, markerStep, roiSize, norm, flag, pBuffer,
                          WatershedBytes<std::uint16_t>);
}
Status RYXCV_CALL ryxiSegmentWatershed_32f16u_C1IR(const float* pSrc, int srcStep, std::uint16_t* pMarker,
                                                   int markerStep, ImageSize roiSize, NormCode norm, SegmentFlags flag,
                                                   std::uint8_t* pBuffer) {
  return SegmentWatershed(pSrc, srcStep, pMarker, markerStep, roiSize, norm, flag, pBuffer, FloatWatershedBytes);
}
