// Finds local extrema. The largest and the smallest of each three neighbouring pixels are made once for a row; a
// pixel's neighbourhood is then made of three of these, or of one and the pixels above and below.
#include <algorithm>
#include <cfloat>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "core/check.h"
#include "core/extreme.h"
#include "core/memory.h"
#include "core/scratch.h"
#include "features/marked.h"
#include "filter/row_ring.h"
#include "ryxcv/corners.h"

namespace ryxcv {
namespace {

// out[j] = pick(in[j], in[j + 1], in[j + 2]) for n - 2 elements. Two neighbouring results share the middle pair.
template <class T, class Pick>
void RowExtremes3(const T* in, T* out, std::ptrdiff_t n, Pick pick) {
  std::ptrdiff_t j = 0;
#pragma GCC ivdep
  for (; j + 3 < n; j += 2) {
    const T middle = pick(in[j + 1], in[j + 2]);
    out[j] = pick(in[j], middle);
    out[j + 1] = pick(in[j + 3], middle);
  }
  if (j + 2 < n) out[j] = pick(in[j], pick(in[j + 1], in[j + 2]));
}
template <class T>
void RowMax3(const T* in, T* out, std::ptrdiff_t n) {
  RowExtremes3(in, out, n, Largest());
}
template <class T>
void RowMin3(const T* in, T* out, std::ptrdiff_t n) {
  RowExtremes3(in, out, n, Smallest());
}

// Whether a pixel is the extremum of its neighbourhood on its own side of 0. Floats are equal where the smallest normal
// one lies between them.
bool IsPeak(float pixel, float threshold, float largest, float smallest) {
  const int isExtreme = std::fabs(pixel - (pixel > 0 ? largest : smallest)) <= FLT_MIN;
  return isExtreme & (std::fabs(pixel) > threshold);  // not &&, which GCC does not vectorise for floats
}
// The magnitude of -2^31 is itself, which exceeds nothing.
bool IsPeak(std::int32_t pixel, std::int32_t threshold, std::int32_t largest, std::int32_t smallest) {
  const std::uint32_t bits = pixel;
  const bool isExtreme = pixel == (pixel > 0 ? largest : smallest);
  return isExtreme && static_cast<std::int32_t>(pixel < 0 ? 0 - bits : bits) > threshold;
}

ByteCount BufferSize(int width) { return (ByteCount(width) + 5).value() / 4 * 4 * 32 + 32; }

Status GetBufferSize(int roiWidth, int* pBufferSize) {
  if (AnyNull(pBufferSize)) return ErrNullPtr;
  if (roiWidth < 1) return ErrSize;
  return StoreSize(BufferSize(roiWidth), pBufferSize);
}

template <class T>
Status FindPeaks(const T* pSrc, int srcStep, ImageSize roiSize, T threshold, ImagePoint* pPeak, int maxPeakCount,
                 int* pPeakCount, NormCode norm, int borderWidth, std::uint8_t* pBuffer) {
  if (AnyNull(pSrc, pPeak, pPeakCount, pBuffer)) return ErrNullPtr;
  if (IsEmpty(roiSize) || maxPeakCount < 1 || borderWidth < 1) return ErrSize;
  if (borderWidth > roiSize.width / 2 || borderWidth > roiSize.height / 2) return ErrSize;
  if (StepTooShort(srcStep, roiSize.width, sizeof(T))) return ErrStep;
  if (StepSplitsElement(srcStep, sizeof(T))) return ErrStepMultiple;
  if (norm != NormCodeInf && norm != NormCodeL1) return ErrBadArg;

  if (!FitsInt(BufferSize(roiSize.width))) return ErrSizeTooLarge;

  const std::ptrdiff_t width = roiSize.width - 2 * std::ptrdiff_t{borderWidth}, bottom = roiSize.height - borderWidth;
  Scratch scratch(pBuffer);
  // A row of the ring holds the largest and then the smallest of three pixels.
  RowRing<T> rows(scratch.Take<T>(6 * width), 2 * width, 3, borderWidth - 1, roiSize.height);
  std::uint8_t* const isPeak = scratch.Take<std::uint8_t>(width);

  *pPeakCount = 0;
  const auto pixels = [&](std::ptrdiff_t y) { return AddBytes(pSrc, y * srcStep) + borderWidth; };
  for (std::ptrdiff_t y = borderWidth; y < bottom; ++y) {
    rows.MakeUpTo(y + 1, [&](std::ptrdiff_t row, T* extremes) {
      RowMax3(pixels(row) - 1, extremes, width + 2);
      RowMin3(pixels(row) - 1, extremes + width, width + 2);
    });
    const T *const row = pixels(y), *const above = pixels(y - 1), *const below = pixels(y + 1);
    const T *const extremes = rows[y], *const extremesAbove = rows[y - 1], *const extremesBelow = rows[y + 1];
    const auto test = [=](std::ptrdiff_t x, T highAbove, T high, T highBelow, T lowAbove, T low, T lowBelow) {
      isPeak[x] = IsPeak(row[x], threshold, Largest()(highBelow, Largest()(highAbove, high)),
                         Smallest()(lowBelow, Smallest()(lowAbove, low)));
    };
    if (norm == NormCodeInf) {
#pragma GCC ivdep
      for (std::ptrdiff_t x = 0; x < width; ++x)
        test(x, extremesAbove[x], extremes[x], extremesBelow[x], extremesAbove[width + x], extremes[width + x],
             extremesBelow[width + x]);
    } else {
#pragma GCC ivdep
      for (std::ptrdiff_t x = 0; x < width; ++x)
        test(x, above[x], extremes[x], below[x], above[x], extremes[width + x], below[x]);
    }
    ForMarked(isPeak, width, [&](std::ptrdiff_t x) {
      if (*pPeakCount < maxPeakCount)
        pPeak[(*pPeakCount)++] = {static_cast<std::int32_t>(borderWidth + x), static_cast<std::int32_t>(y)};
    });
    if (*pPeakCount == maxPeakCount) break;
  }
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiFindPeaks3x3GetBufferSize_32f_C1R(int roiWidth, int* pBufferSize) {
  return GetBufferSize(roiWidth, pBufferSize);
}
Status RYXCV_CALL ryxiFindPeaks3x3GetBufferSize_32s_C1R(int roiWidth, int* pBufferSize) {
  return GetBufferSize(roiWidth, pBufferSize);
}

Status RYXCV_CALL ryxiFindPeaks3x3_32f_C1R(const float* pSrc, int srcStep, ImageSize roiSize, float threshold,
                                           ImagePoint* pPeak, int maxPeakCount, int* pPeakCount, NormCode norm,
                                           int borderWidth, std::uint8_t* pBuffer) {
  return FindPeaks(pSrc, srcStep, roiSize, threshold, pPeak, maxPeakCount, pPeakCount, norm, borderWidth, pBuffer);
}
Status RYXCV_CALL ryxiFindPeaks3x3_32s_C1R(const std::int32_t* pSrc, int srcStep, ImageSize roiSize,
                                           std::int32_t threshold, ImagePoint* pPeak, int maxPeakCount, int* pPeakCount,
                                           NormCode norm, int borderWidth, std::uint8_t* pBuffer) {
  return FindPeaks(pSrc, srcStep, roiSize, threshold, pPeak, maxPeakCount, pPeakCount, norm, borderWidth, pBuffer);
}
