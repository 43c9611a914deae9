// The exported edge detectors: their argument checks, the derivatives that they feed to the core, and the sizes of
// their work buffers.
#include "core/check.h"
#include "core/plane.h"
#include "features/canny/canny_edges.h"
#include "features/derivative/derivative.h"
#include "ryxcv/edges.h"

namespace ryxcv {
namespace {

// ---- Edges from given derivatives.

template <class Magnitude, class T>
void FindEdges(const T* pDx, int dxStep, const T* pDy, int dyStep, std::uint8_t* pDst, int dstStep, ImageSize size,
               int low, int high, std::uint8_t* pBuffer) {
  // The object works in the caller's buffer, so pBuffer has to stay untouched by others until
  // Finish has written the result.
  CannyEdges edges(size, low, high, pBuffer);
  // Rows go in from top to bottom, each exactly once. The wide type of y keeps the product with a
  // step from overflowing an int in large images.
  for (std::ptrdiff_t y = 0; y < size.height; ++y)
    edges.AddRow(AddBytes(pDx, y * dxStep), AddBytes(pDy, y * dyStep), Magnitude(), SectorByTangent());
  edges.Finish(pDst, dstStep);
}

// `includesLow` tells whether magnitudes that equal the low threshold count.
template <class T>
Status Canny(const T* pDx, int dxStep, const T* pDy, int dyStep, std::uint8_t* pDst, int dstStep, ImageSize size,
             float lowThresh, float highThresh, NormFlag norm, bool includesLow, std::uint8_t* pBuffer) {
  if (AnyNull(pBuffer)) return ErrNullPtr;
  if (const Status status = CheckPlanes(size, Plane{pDx, dxStep}, Plane{pDy, dyStep}, Plane{pDst, dstStep}))
    return status;
  // Equal thresholds are accepted. Refusing negative ones also matters further down, where
  // squaring keeps the order of two thresholds only if neither is negative.
  if (lowThresh < 0 || lowThresh > highThresh) return ErrBadArg;
  if (norm != NormFlagL1 && norm != NormFlagL2) return ErrNormType;
  // The empty argument only carries a type: it turns the norm, known at run time, into the
  // template parameter of FindEdges.
  const auto find = [=]<class Magnitude>(Magnitude, float low, float high) {
    // The bool counts as 0 or 1. A low rank of 100 is passed on as 99 if magnitudes equal to the
    // threshold count, and the high rank is never lowered.
    FindEdges<Magnitude>(pDx, dxStep, pDy, dyStep, pDst, dstStep, size, ThresholdRank<Magnitude, T>(low) - includesLow,
                         ThresholdRank<Magnitude, T>(high), pBuffer);
  };
  // The second norm compares squares and so needs no root; its thresholds are squared to match, 50
  // and 100 becoming 2500 and 10000.
  if (norm == NormFlagL1)
    find(AbsoluteSum(), lowThresh, highThresh);
  else
    find(SquaredLength(), lowThresh * lowThresh, highThresh * highThresh);
  return StatusOk;
}

// ---- Edges of an image.

constexpr bool IsMask(MaskSize mask) { return mask == MaskSize3x3 || mask == MaskSize5x5; }

// The derivatives of some rows at a time pass through the memory where the core later traces the edges.
template <class Magnitude>
void FindEdgesOf(const std::uint8_t* pSrc, int srcStep, std::uint8_t* pDst, int dstStep, ImageSize size,
                 DerivFilterType filterType, MaskSize mask, BorderType borderType, std::uint8_t borderValue,
                 float lowThresh, float highThresh, std::uint8_t* pBuffer) {
  constexpr int kRows = 16;
  const bool sobel = filterType == DerivFilterSobel;
  CannyEdges edges(size, ThresholdRank<Magnitude, std::int16_t>(lowThresh),
                   ThresholdRank<Magnitude, std::int16_t>(highThresh), pBuffer);
  // Holds one block at a time: all rows of dx, then all rows of dy, without gaps between rows.
  // Each block overwrites the one before.
  auto* const dx = static_cast<std::int16_t*>(edges.Spare());
  const int step = size.width * static_cast<int>(sizeof(*dx));
  for (int y = 0, rows; y < size.height; y += rows) {
    const int left = size.height - y;
    // Whatever is left is taken whole if it is under 18 rows, so a block that isn't the last
    // leaves at least two rows below it. A height of 40 gives blocks of 16, 16 and 8 rows; a
    // height of 33 gives 16 and 17, not a last block of one row.
    rows = left < kRows + 2 ? left : kRows;  // a mask reaches two rows further
    // Only the outer edges of the image get a made border. Where blocks meet, the filter is told
    // to read the real neighbouring rows, so the split doesn't show in the derivatives.
    const BorderType border = borderType | (y > 0 ? BorderInMemTop : 0) | (rows < left ? BorderInMemBottom : 0);
    // Depends on rows, so dy starts elsewhere when the last block has another height.
    std::int16_t* const dy = dx + std::ptrdiff_t{size.width} * rows;
    const auto derive = [&](std::int16_t* result, DerivativeKind kind) {
      DerivFilterBorder_8u16s(AddBytes(pSrc, std::ptrdiff_t{y} * srcStep), srcStep, result, step, size.width, rows,
                              mask, border, borderValue, pBuffer, kind);
    };
    derive(dx, sobel ? DerivSobelNegVert : DerivScharrVert);
    derive(dy, sobel ? DerivSobelHoriz : DerivScharrHoriz);
    for (int i = 0; i < rows; ++i) {
      const std::ptrdiff_t row = std::ptrdiff_t{size.width} * i;
      // The height of the whole image decides, not that of the block, so all rows of an image find
      // their sectors the same way.
      if (size.height <= 3)
        edges.AddRow(dx + row, dy + row, Magnitude(), SectorByAngle());
      else
        edges.AddRow(dx + row, dy + row, Magnitude(), SectorByTangent());
    }
  }
  // Must follow the last AddRow, since tracing reuses the memory that held the derivatives.
  edges.Finish(pDst, dstStep);
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiCannyGetSize(ImageSize roiSize, int* pBufferSize) {
  if (AnyNull(pBufferSize)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  // One long side is enough for the larger cells. With 640 x 480 pixels, the size is 642 * 482 * 5
  // + 640 * 16 + 160 = 1557620 bytes.
  const int cellBytes = roiSize.width < 65533 && roiSize.height < 65533 ? 5 : 9;
  const ByteCount width = roiSize.width, height = roiSize.height;
  return StoreSize((width + 2) * (height + 2) * cellBytes + width * 16 + 160, pBufferSize);
}
Status RYXCV_CALL ryxiCannyGetSize_L(ImageSize roiSize, int* pBufferSize) {
  return ryxiCannyGetSize(roiSize, pBufferSize);
}

// Without _L, a detector takes sums of absolute derivatives.
#define CANNY_DETECTOR(name, T, includesLow)                                                                       \
  Status RYXCV_CALL name(const T* pDx, int dxStep, const T* pDy, int dyStep, std::uint8_t* pDst, int dstStep,      \
                         ImageSize roiSize, float lowThresh, float highThresh, std::uint8_t* pBuffer) {            \
    return Canny(pDx, dxStep, pDy, dyStep, pDst, dstStep, roiSize, lowThresh, highThresh, NormFlagL1, includesLow, \
                 pBuffer);                                                                                         \
  }                                                                                                                \
  Status RYXCV_CALL name##_L(const T* pDx, int dxStep, const T* pDy, int dyStep, std::uint8_t* pDst, int dstStep,  \
                             ImageSize roiSize, float lowThresh, float highThresh, NormFlag norm,                  \
                             std::uint8_t* pBuffer) {                                                              \
    return Canny(pDx, dxStep, pDy, dyStep, pDst, dstStep, roiSize, lowThresh, highThresh, norm, false, pBuffer);   \
  }
// The last argument reaches only the variants without _L. For floats, a magnitude equal to the low
// threshold therefore counts in ryxiCanny_32f8u_C1R but not in its _L variant, even with the same
// norm.
CANNY_DETECTOR(ryxiCanny_16s8u_C1R, std::int16_t, false)
CANNY_DETECTOR(ryxiCanny_32f8u_C1R, float, true)

// The numbers are kept, since callers may have stored them.
Status RYXCV_CALL ryxiCannyBorderGetSize(ImageSize roiSize, DerivFilterType, MaskSize mask, DataType,
                                         int* pBufferSize) {
  if (AnyNull(pBufferSize)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  if (!IsMask(mask)) return ErrMaskSize;
  const int taps = mask == MaskSize3x3 ? 3 : 5;
  const ByteCount width = ByteCount(roiSize.width) + (taps - 1), height = ByteCount(roiSize.height) + (taps - 1);
  const ByteCount map = RoundUp(width * height, 32);
  // An image narrower or lower than the mask, such as two rows under a 3x3 mask, needs room for a
  // second area as large as the map.
  const ByteCount copy = std::min(roiSize.width, roiSize.height) < taps ? map : 0;
  return StoreSize(map + RoundUp(width * 16, 32) + RoundUp(width * height * 4, 32) + 64 + copy, pBufferSize);
}

Status RYXCV_CALL ryxiCannyBorder_8u_C1R(const std::uint8_t* pSrc, int srcStep, std::uint8_t* pDst, int dstStep,
                                         ImageSize roiSize, DerivFilterType filterType, MaskSize mask,
                                         BorderType borderType, std::uint8_t borderValue, float lowThresh,
                                         float highThresh, NormFlag norm, std::uint8_t* pBuffer) {
  // This comes before the null checks, so a wrong mask is reported even if pointers are null too.
  // Scharr exists here for 3x3 only.
  if (!IsMask(mask) || (filterType == DerivFilterScharr && mask == MaskSize5x5)) return ErrMaskSize;
  if (AnyNull(pSrc, pDst, pBuffer)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  if (filterType != DerivFilterSobel && filterType != DerivFilterScharr) return ErrBadArg;
  // An unknown norm gives ErrBadArg here, whereas the detectors that take derivatives return
  // ErrNormType.
  if (norm != NormFlagL1 && norm != NormFlagL2) return ErrBadArg;
  if (lowThresh < 0 || lowThresh > highThresh) return ErrBadArg;
  // The low four bits hold the kind of border. Masking them off finds a mirror border even when
  // in-memory flags are set beside it.
  if (!BorderAccepted(borderType) || (borderType & 0xF) == BorderMirror) return ErrBorder;
  // Length takes the thresholds as they are, unlike SquaredLength above, so nothing is squared on
  // this path.
  const auto find = norm == NormFlagL1 ? FindEdgesOf<AbsoluteSum> : FindEdgesOf<Length>;
  find(pSrc, srcStep, pDst, dstStep, roiSize, filterType, mask, borderType, borderValue, lowThresh, highThresh,
       pBuffer);
  return StatusOk;
}
