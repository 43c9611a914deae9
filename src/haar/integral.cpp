// The exported functions that build integral images: their argument checks, and the loop over the rows.
#include "ryxcv/integral.h"

#include "core/check.h"
#include "haar/tilted_row.h"
#include "haar/upright_row.h"

namespace ryxcv {
namespace {

using PixelSums = Upright<Pixels>;
using SquareSums = Upright<Squares>;

// An image to build, whose rows are made by Rows.
template <class Rows, class Element>
struct Result {
  Element* elements;
  int step;
  Element start;

  void FillStartRows(std::size_t columns) const {
    for (std::ptrdiff_t y = 0; y < Rows::kMargin; ++y)
      FillRun<sizeof(Element)>(&start, AddBytes(elements, y * step), columns * sizeof(Element));
  }
  template <class Src>
  void MakeRow(const Src* src, std::ptrdiff_t width, std::ptrdiff_t y) const {
    Rows::MakeRow(src, width, AddBytes(elements, (y + Rows::kMargin) * step), step);
  }
};

template <class Src, class... Rows, class... Element>
Status Build(const Src* pSrc, int srcStep, ImageSize size, const Result<Rows, Element>&... results) {
  if (AnyNull(pSrc, results.elements...)) return ErrNullPtr;
  if (IsEmpty(size)) return ErrSize;
  const std::int64_t width = size.width;
  if (StepTooShort(srcStep, width, sizeof(Src)) ||
      (StepTooShort(results.step, width + Rows::kMargin, sizeof(Element)) || ...))
    return ErrStep;
  if (StepSplitsElement(srcStep, sizeof(Src)) || (StepSplitsElement(results.step, sizeof(Element)) || ...))
    return ErrStepMultiple;

  (results.FillStartRows(static_cast<std::size_t>(width) + Rows::kMargin), ...);
  for (std::ptrdiff_t y = 0; y < size.height; ++y) (results.MakeRow(AddBytes(pSrc, y * srcStep), size.width, y), ...);
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiIntegral_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, ImageSize roiSize) {
  return Build(pSrc, srcStep, roiSize, Result<PixelSums, float>{pDst, dstStep, 0});
}

#define INTEGRAL(name, Element, Rows)                                                                     \
  Status RYXCV_CALL name(const uint8_t* pSrc, int srcStep, Element* pDst, int dstStep, ImageSize roiSize, \
                         Element val) {                                                                   \
    return Build(pSrc, srcStep, roiSize, Result<Rows, Element>{pDst, dstStep, val});                      \
  }
#define SQR_INTEGRAL(name, Element, Rows, SqrElement, SqrRows)                                                        \
  Status RYXCV_CALL name(const uint8_t* pSrc, int srcStep, Element* pDst, int dstStep, SqrElement* pSqr, int sqrStep, \
                         ImageSize roiSize, Element val, SqrElement valSqr) {                                         \
    return Build(pSrc, srcStep, roiSize, Result<Rows, Element>{pDst, dstStep, val},                                   \
                 Result<SqrRows, SqrElement>{pSqr, sqrStep, valSqr});                                                 \
  }

INTEGRAL(ryxiIntegral_8u32f_C1R, float, PixelSums)
INTEGRAL(ryxiIntegral_8u32s_C1R, int32_t, PixelSums)
SQR_INTEGRAL(ryxiSqrIntegral_8u32f64f_C1R, float, PixelSums, double, SquareSums)
SQR_INTEGRAL(ryxiSqrIntegral_8u32s64f_C1R, int32_t, PixelSums, double, SquareSums)
SQR_INTEGRAL(ryxiSqrIntegral_8u32s_C1R, int32_t, PixelSums, int32_t, SquareSums)

// The functions that write 32f images differ in their orders of addition.
using Tilted32f = Tilted<Pixels, PairLast>;
using TiltedWithSqr32f = Tilted<Pixels, PixelsLast, UpperLast>;
using Tilted32s = Tilted<Pixels, AnyOrder>;
using TiltedSqr32f64f = Tilted<Squares, PairFirst, UpperLast>;
using TiltedSqr32s64f = Tilted<Squares, PairFirst>;
using TiltedSqr32s = Tilted<Squares, AnyOrder>;

INTEGRAL(ryxiTiltedIntegral_8u32f_C1R, float, Tilted32f)
INTEGRAL(ryxiTiltedIntegral_8u32s_C1R, int32_t, Tilted32s)
SQR_INTEGRAL(ryxiTiltedSqrIntegral_8u32f64f_C1R, float, TiltedWithSqr32f, double, TiltedSqr32f64f)
SQR_INTEGRAL(ryxiTiltedSqrIntegral_8u32s64f_C1R, int32_t, Tilted32s, double, TiltedSqr32s64f)
SQR_INTEGRAL(ryxiTiltedSqrIntegral_8u32s_C1R, int32_t, Tilted32s, int32_t, TiltedSqr32s)
