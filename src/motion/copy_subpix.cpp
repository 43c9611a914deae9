// Copies of windows that lie between the pixels of an image.
#include "ryxcv/copy_subpix.h"

#include <cmath>

#include "core/plane.h"
#include "motion/window.h"

namespace ryxcv {
namespace {

// What an offset adds to the next whole number below it; 0 for an infinite one. Not inlined: for an offset of 0 the
// compiler would compute the weights itself, and not round them as the caller has set it.
[[gnu::noinline]] float Fraction(float offset) {
  // Rounds down, not toward zero: 1.75 and -0.25 both give 0.75. A tiny negative offset such as
  // -1e-10 gives 1 when rounding to nearest, and then all the weight falls on the next pixel.
  const float fraction = offset - std::floor(offset);
  // Infinity minus infinity is NaN, which fails this comparison and so becomes 0. An offset that
  // is itself NaN takes the same way.
  return fraction > 0 ? fraction : 0;
}

// The whole part of an offset is dropped: 2.25 samples the same pixels as 0.25, so the caller
// moves pSrc by whole pixels. The source must be readable for one column and one row beyond
// roiSize, even when both fractions are 0.
template <class S, class D>
Status Copy(const S* pSrc, int srcStep, D* pDst, int dstStep, ImageSize roiSize, float dx, float dy,
            int scaleFactor = 0) {
  if (const Status status = CheckPlanes(roiSize, Plane{pSrc, srcStep}, Plane{pDst, dstStep})) return status;
  SampleWindow(pSrc, srcStep, pDst, dstStep, roiSize.width, roiSize.height, Fraction(dx), Fraction(dy), scaleFactor);
  return StatusOk;
}

// Unlike Copy, this knows the size of the source, so the window may reach over its edges. The
// point keeps its whole part here and says where the window lies.
template <class S, class D>
Status CopyIntersect(const S* pSrc, int srcStep, ImageSize srcRoiSize, D* pDst, int dstStep, ImageSize dstRoiSize,
                     ImagePoint32f point, ImagePoint* pMin, ImagePoint* pMax, int scaleFactor = 0) {
  if (AnyNull(pSrc, pDst) || AnyNull(pMin, pMax)) return ErrNullPtr;
  if (IsEmpty(srcRoiSize) || IsEmpty(dstRoiSize)) return ErrSize;
  // Null pointers, sizes, short steps and uneven steps are tested in this order, and the first
  // failure decides the status. pMin and pMax are untouched until all tests have passed.
  if (StepTooShort(srcStep, srcRoiSize.width, sizeof(S)) || StepTooShort(dstStep, dstRoiSize.width, sizeof(D)))
    return ErrStep;
  if (StepSplitsElement(srcStep, sizeof(S)) || StepSplitsElement(dstStep, sizeof(D))) return ErrStepMultiple;
  // Columns and rows are worked out independently. The last positions are inclusive: a window 5
  // pixels wide that lies wholly inside the image reports 0 and 4.
  const WindowAxis x(point.x, dstRoiSize.width, srcRoiSize.width), y(point.y, dstRoiSize.height, srcRoiSize.height);
  *pMin = {x.first, y.first};
  *pMax = {x.last, y.last};
  CopyWithEdges(pSrc, srcStep, srcRoiSize, pDst, dstStep, dstRoiSize, x, y, scaleFactor);
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// These forms leave scaleFactor at 0. The pair of types also picks the arithmetic: bytes to bytes
// are blended in fixed point, the other pairs as floats.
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
  // Results are multiplied by 2^-scaleFactor: at -7 a flat area of 10 becomes 1280. Factors
  // outside -13 to 17 act like the nearer of these limits.
  return Copy(pSrc, srcStep, pDst, dstStep, roiSize, dx, dy, scaleFactor);
}
Status RYXCV_CALL ryxiCopySubpixIntersect_8u16u_C1R_Sfs(const std::uint8_t* pSrc, int srcStep, ImageSize srcRoiSize,
                                                        std::uint16_t* pDst, int dstStep, ImageSize dstRoiSize,
                                                        ImagePoint32f point, ImagePoint* pMin, ImagePoint* pMax,
                                                        int scaleFactor) {
  return CopyIntersect(pSrc, srcStep, srcRoiSize, pDst, dstStep, dstRoiSize, point, pMin, pMax, scaleFactor);
}
