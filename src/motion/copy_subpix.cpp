// Copies of windows that lie between the pixels of an image.
#include "ryxcv/copy_subpix.h"

#include <cmath>

#include "core/check.h"
#include "motion/window.h"

namespace ryxcv {
namespace {

// What an offset adds to the next whole number below it; 0 for an infinite one.
float Fraction(float offset) {
  const float fraction = offset - std::floor(offset);
  return fraction > 0 ? fraction : 0;
}

template <class S, class D>
Status CheckSteps(int srcStep, int srcWidth, int dstStep, int dstWidth) {
  if (StepTooShort(srcStep, srcWidth, sizeof(S)) || StepTooShort(dstStep, dstWidth, sizeof(D))) return ErrStep;
  if (StepSplitsElement(srcStep, sizeof(S)) || StepSplitsElement(dstStep, sizeof(D))) return ErrStepMultiple;
  return StatusOk;
}

template <class S, class D>
Status Copy(const S* pSrc, int srcStep, D* pDst, int dstStep, ImageSize roiSize, float dx, float dy,
            int scaleFactor = 0) {
  if (AnyNull(pSrc, pDst)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  if (const Status status = CheckSteps<S, D>(srcStep, roiSize.width, dstStep, roiSize.width)) return status;
  SampleWindow(pSrc, srcStep, pDst, dstStep, roiSize.width, roiSize.height, Fraction(dx), Fraction(dy), scaleFactor);
  return StatusOk;
}

template <class S, class D>
Status CopyIntersect(const S* pSrc, int srcStep, ImageSize srcRoiSize, D* pDst, int dstStep, ImageSize dstRoiSize,
                     ImagePoint32f point, ImagePoint* pMin, ImagePoint* pMax, int scaleFactor = 0) {
  if (AnyNull(pSrc, pDst) || AnyNull(pMin, pMax)) return ErrNullPtr;
  if (IsEmpty(srcRoiSize) || IsEmpty(dstRoiSize)) return ErrSize;
  if (const Status status = CheckSteps<S, D>(srcStep, srcRoiSize.width, dstStep, dstRoiSize.width)) return status;
  const WindowAxis x(point.x, dstRoiSize.width, srcRoiSize.width), y(point.y, dstRoiSize.height, srcRoiSize.height);
  *pMin = {x.first, y.first};
  *pMax = {x.last, y.last};
  CopyWithEdges(pSrc, srcStep, srcRoiSize, pDst, dstStep, dstRoiSize, x, y, scaleFactor);
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

#define COPY_SUBPIX(types, S, D)                                                                                      \
  Status RYXCV_CALL ryxiCopySubpix_##types##_C1R(const S* pSrc, int srcStep, D* pDst, int dstStep, ImageSize roiSize, \
                                                 float dx, float dy) {                                                \
    return Copy(pSrc, srcStep, pDst, dstStep, roiSize, dx, dy);                                                       \
  }                                                                                                                   \
  Status RYXCV_CALL ryxiCopySubpixIntersect_##types##_C1R(const S* pSrc, int srcStep, ImageSize srcRoiSize, D* pDst,  \
                                                          int dstStep, ImageSize dstRoiSize, ImagePoint32f point,     \
                                                          ImagePoint* pMin, ImagePoint* pMax) {                       \
    return CopyIntersect(pSrc, srcStep, srcRoiSize, pDst, dstStep, dstRoiSize, point, pMin, pMax);                    \
  }
COPY_SUBPIX(8u, std::uint8_t, std::uint8_t)
COPY_SUBPIX(8u32f, std::uint8_t, float)
COPY_SUBPIX(16u, std::uint16_t, std::uint16_t)
COPY_SUBPIX(16u32f, std::uint16_t, float)
COPY_SUBPIX(32f, float, float)

Status RYXCV_CALL ryxiCopySubpix_8u16u_C1R_Sfs(const std::uint8_t* pSrc, int srcStep, std::uint16_t* pDst, int dstStep,
                                               ImageSize roiSize, float dx, float dy, int scaleFactor) {
  return Copy(pSrc, srcStep, pDst, dstStep, roiSize, dx, dy, scaleFactor);
}
Status RYXCV_CALL ryxiCopySubpixIntersect_8u16u_C1R_Sfs(const std::uint8_t* pSrc, int srcStep, ImageSize srcRoiSize,
                                                        std::uint16_t* pDst, int dstStep, ImageSize dstRoiSize,
                                                        ImagePoint32f point, ImagePoint* pMin, ImagePoint* pMax,
                                                        int scaleFactor) {
  return CopyIntersect(pSrc, srcStep, srcRoiSize, pDst, dstStep, dstRoiSize, point, pMin, pMax, scaleFactor);
}
