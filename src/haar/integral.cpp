// The exported functions that build integral images: their argument checks, and the loop over the rows.
#include "ryxcv/integral.h"

#include "core/check.h"
#include "haar/tilted_row.h"
#include "haar/upright_row.h"

namespace ryxcv {
namespace {

using PixelSums = UprightRow<Pixels>;
using SquareSums = UprightRow<Squares>;

// An image to build, and how its rows are made.
template <class Row, class Element>
struct Result {
  // The first margin row, not the row of the first pixel.
  Element* elements;
  int step;
  // The value that the margin rows are filled with.
  Element start;

  // Has to run before the first MakeRow: Row::Make is not handed `start` and can find it only in
  // the rows filled here.
  void FillStartRows(std::size_t columns) const {
    // Fills `columns` elements of a row and leaves the bytes between them and the next step alone.
    for (std::ptrdiff_t y = 0; y < Row::kMargin; ++y)
      FillRun<sizeof(Element)>(&start, AddBytes(elements, y * step), columns * sizeof(Element));
  }
  template <class Src>
  void MakeRow(const Src* src, std::ptrdiff_t width, std::ptrdiff_t y) const {
    // `y` counts source rows. With a margin of 1, source row 0 goes to row 1 of the result. Make
    // gets the step as well, by which it can reach neighbouring rows.
    Row::Make(src, width, AddBytes(elements, (y + Row::kMargin) * step), step);
  }
};

// Row and Element are deduced from the results, so one pass over the source can build one image or
// several of different types.
template <class Src, class... Row, class... Element>
Status Build(const Src* pSrc, int srcStep, ImageSize size, const Result<Row, Element>&... results) {
  // Nothing is written until all checks have passed. Their order decides which error is reported
  // when several apply: a null pointer comes before an empty size, and that before a bad step.
  if (AnyNull(pSrc, results.elements...)) return ErrNullPtr;
  if (IsEmpty(size)) return ErrSize;
  // In 64 bits, so that adding the margin to a width of INT32_MAX does not overflow.
  const std::int64_t width = size.width;
  // A result is wider than its source by the margin: with a margin of 1, 100 pixels need 101
  // elements, or 404 bytes as floats.
  if (StepTooShort(srcStep, width, sizeof(Src)) ||
      (StepTooShort(results.step, width + Row::kMargin, sizeof(Element)) || ...))
    return ErrStep;
  if (StepSplitsElement(srcStep, sizeof(Src)) || (StepSplitsElement(results.step, sizeof(Element)) || ...))
    return ErrStepMultiple;

  (results.FillStartRows(static_cast<std::size_t>(width) + Row::kMargin), ...);
  // The results take turns row by row, so a source row is used for all of them before the next is
  // read.
  for (std::ptrdiff_t y = 0; y < size.height; ++y) (results.MakeRow(AddBytes(pSrc, y * srcStep), size.width, y), ...);
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// Has no parameter for the start value, so the margin is 0.
Status RYXCV_CALL ryxiIntegral_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, ImageSize roiSize) {
  return Build(pSrc, srcStep, roiSize, Result<PixelSums, float>{pDst, dstStep, 0});
}

// The braces fill Result in the order of its fields: address, step, start.
#define INTEGRAL(name, Element, Row)                                                                      \
  Status RYXCV_CALL name(const uint8_t* pSrc, int srcStep, Element* pDst, int dstStep, ImageSize roiSize, \
                         Element val) {                                                                   \
    return Build(pSrc, srcStep, roiSize, Result<Row, Element>{pDst, dstStep, val});                       \
  }
// Sums and squares have their own step and start value, but share the source and its size.
#define SQR_INTEGRAL(name, Element, Row, SqrElement, SqrRow)                                                          \
  Status RYXCV_CALL name(const uint8_t* pSrc, int srcStep, Element* pDst, int dstStep, SqrElement* pSqr, int sqrStep, \
                         ImageSize roiSize, Element val, SqrElement valSqr) {                                         \
    return Build(pSrc, srcStep, roiSize, Result<Row, Element>{pDst, dstStep, val},                                    \
                 Result<SqrRow, SqrElement>{pSqr, sqrStep, valSqr});                                                  \
  }

// PixelSums serves float and int32_t alike, as the element type comes from Result.
INTEGRAL(ryxiIntegral_8u32f_C1R, float, PixelSums)
INTEGRAL(ryxiIntegral_8u32s_C1R, int32_t, PixelSums)
SQR_INTEGRAL(ryxiSqrIntegral_8u32f64f_C1R, float, PixelSums, double, SquareSums)
SQR_INTEGRAL(ryxiSqrIntegral_8u32s64f_C1R, int32_t, PixelSums, double, SquareSums)
SQR_INTEGRAL(ryxiSqrIntegral_8u32s_C1R, int32_t, PixelSums, int32_t, SquareSums)

using TiltedSums = TiltedRow<Pixels, AnyOrder>;
using TiltedSqr32f64f = TiltedRow<Squares, PairFirst, UpperLast>;
using TiltedSqr32s64f = TiltedRow<Squares, PairFirst>;
using TiltedSqr32s = TiltedRow<Squares, AnyOrder>;

// The same macros serve tilted images: the row type brings its own margin, which Build uses for
// the checks and the fill. Both double exports have a square row type of their own, so one alias
// cannot stand in for the other.
INTEGRAL(ryxiTiltedIntegral_8u32f_C1R, float, TiltedSums)
INTEGRAL(ryxiTiltedIntegral_8u32s_C1R, int32_t, TiltedSums)
SQR_INTEGRAL(ryxiTiltedSqrIntegral_8u32f64f_C1R, float, TiltedSums, double, TiltedSqr32f64f)
SQR_INTEGRAL(ryxiTiltedSqrIntegral_8u32s64f_C1R, int32_t, TiltedSums, double, TiltedSqr32s64f)
SQR_INTEGRAL(ryxiTiltedSqrIntegral_8u32s_C1R, int32_t, TiltedSums, int32_t, TiltedSqr32s)
