// Standard deviations under a rectangle that moves over an image: the root of the mean square less the squared mean.
// Both means come from the corners of the rectangle in an integral image. The exports differ in the order and the
// precision of their arithmetic; each has a function that gives its variance.
#include <algorithm>
#include <cmath>

#include "core/check.h"
#include "core/memory.h"
#include "core/root.h"
#include "core/select.h"
#include "haar/corners.h"
#include "haar/terms.h"
#include "ryxcv/integral.h"

namespace ryxcv {
namespace {

// The elements at the corners of a rectangle.
template <class Element>
struct AtCorners {
  Wrapping<Element> a, b, c, d;
};
using Ints = AtCorners<std::int32_t>;
using Floats = AtCorners<float>;
using Doubles = AtCorners<double>;

// The sum over an upright rectangle. Integers have the same in any order, so theirs serves tilted ones, too.
template <class Element>
Wrapping<Element> UprightSum(AtCorners<Element> at) {
  return (at.d - at.c) + (at.a - at.b);
}
float Mean(Ints sums, float pixels) { return static_cast<float>(static_cast<std::int32_t>(UprightSum(sums))) / pixels; }
// Squares are never negative, so their sum has all 32 bits.
float MeanSquare(Ints squares, float pixels) { return static_cast<float>(UprightSum(squares)) / pixels; }
template <class Element>
double TiltedMean(AtCorners<Element> sums, double pixels) {
  return (((double{sums.d} - sums.c) + sums.a) - sums.b) / pixels;
}

// What stands for a negative variance, which rounding can make. A NaN stays.
template <class Real>
Real AtLeastZero(Real variance) {
  return variance < 0 ? 0 : variance;
}

float Variance_32f(Floats sums, Doubles squares, std::int64_t pixels) {
  const double perPixel = 1 / double{static_cast<float>(pixels)};
  const double mean = UprightSum(sums) * perPixel;
  return ClampBelow(static_cast<float>(UprightSum(squares) * perPixel - mean * mean), 0.0f);  // a NaN becomes 0
}

// The elements at the corners grow with the image, beyond what floats tell apart. Only their sum becomes one.
float Variance_32s32f(Ints sums, Doubles squares, std::int64_t pixels) {
  const float count = static_cast<float>(pixels), mean = Mean(sums, count);
  return AtLeastZero(static_cast<float>(UprightSum(squares)) / count - mean * mean);
}

float Variance_32s(Ints sums, Ints squares, std::int64_t pixels) {
  const float count = static_cast<float>(pixels), mean = Mean(sums, count);
  return AtLeastZero(MeanSquare(squares, count) - mean * mean);
}

double TiltedVariance_32f(Floats sums, Doubles squares, std::int64_t pixels) {
  const double count = static_cast<double>(pixels), mean = TiltedMean(sums, count);
  return AtLeastZero(TiltedMean(squares, count) - mean * mean);
}

double TiltedVariance_32s32f(Ints sums, Doubles squares, std::int64_t pixels) {
  const float count = static_cast<float>(pixels);
  const double mean = Mean(sums, count);
  return AtLeastZero(TiltedMean(squares, count) - mean * mean);
}

double TiltedVariance_32s(Ints sums, Ints squares, std::int64_t pixels) {
  const float count = static_cast<float>(pixels);
  const double mean = Mean(sums, count);
  return AtLeastZero(MeanSquare(squares, count) - mean * mean);
}

// The deviation as an element of the result. Real is the type in which the root is taken.
template <class Real>
void StoreRoot(float variance, double, float* out) {
  *out = std::sqrt(variance);
}
template <class Real>
void StoreRoot(float variance, double scale, std::int32_t* out) {
  const double halfUp = std::sqrt(Real{variance}) * scale + 0.5;
  *out = static_cast<std::int32_t>(std::min<double>(halfUp, INT32_MAX));
}

// The rows in which the corners lie for one row of positions.
template <class Element>
struct CornerRows {
  const Wrapping<Element>*a, *b, *c, *d;

  CornerRows(const Element* image, std::ptrdiff_t step, std::ptrdiff_t y, const Corners& corners) {
    const auto row = [=](ImagePoint corner) {
      return reinterpret_cast<const Wrapping<Element>*>(AddBytes(image, (y + corner.y) * step)) + corner.x;
    };
    a = row(corners.a), b = row(corners.b), c = row(corners.c), d = row(corners.d);
  }
  AtCorners<Element> operator[](std::ptrdiff_t x) const { return {a[x], b[x], c[x], d[x]}; }
};

// One row of positions.
template <auto kVariance, class Real, class Sum, class Sqr, class Out>
void StdDevRow(const CornerRows<Sum>& sums, const CornerRows<Sqr>& squares, std::int64_t pixels, double scale,
               std::ptrdiff_t width, Out* out) {
  using Variance = decltype(kVariance(sums[0], squares[0], pixels));
  if constexpr (std::is_same_v<Variance, Out>) {
#pragma GCC ivdep
    for (std::ptrdiff_t x = 0; x < width; ++x) StoreRoot<Real>(kVariance(sums[x], squares[x], pixels), scale, out + x);
  } else {
    // Where types change on the way, compilers leave a single loop scalar.
    constexpr std::ptrdiff_t kBlock = 32;
    Variance variances[kBlock];
    for (std::ptrdiff_t x = 0; x < width; x += kBlock) {
      const std::ptrdiff_t n = std::min(width - x, kBlock);
      for (std::ptrdiff_t i = 0; i < n; ++i) variances[i] = kVariance(sums[x + i], squares[x + i], pixels);
      for (std::ptrdiff_t i = 0; i < n; ++i) StoreRoot<Real>(static_cast<float>(variances[i]), scale, out + x + i);
    }
  }
}

template <bool kTilted, auto kVariance, class Real = float, class Sum, class Sqr, class Out>
Status StdDev(const Sum* pSrc, int srcStep, const Sqr* pSqr, int sqrStep, Out* pDst, int dstStep, ImageSize size,
              ImageRect rect, int scaleFactor = 0) {
  const std::int64_t width = rect.width, height = rect.height;
  const std::int64_t rowLength = width + size.width + rect.x + (kTilted ? height + rect.y - 1 : 0);
  if (AnyNull(pSrc, pDst, pSqr)) return ErrNullPtr;
  if (IsEmpty(size)) return ErrSize;
  if (StepTooShort(srcStep, rowLength, sizeof(Sum)) || StepTooShort(dstStep, size.width, sizeof(Out)) ||
      StepTooShort(sqrStep, rowLength, sizeof(Sqr)))
    return ErrStep;
  if (StepSplitsElement(srcStep, sizeof(Sum)) || StepSplitsElement(dstStep, sizeof(Out)) ||
      StepSplitsElement(sqrStep, sizeof(Sqr)))
    return ErrStepMultiple;
  if (rect.x < 0 || rect.y < 0 || rect.width < 1 || rect.height < 1) return ErrSize;

  const Corners corners =
      kTilted ? TiltedCorners({rect.x - rect.y, rect.x + rect.y, rect.width, rect.height}) : UprightCorners(rect);
  const std::int64_t pixels = width * height * (kTilted ? 2 : 1);
  const double scale = RootScale(scaleFactor);
  for (std::ptrdiff_t y = 0; y < size.height; ++y) {
    const CornerRows<Sum> sums(pSrc, srcStep, y, corners);
    const CornerRows<Sqr> squares(pSqr, sqrStep, y, corners);
    StdDevRow<kVariance, Real>(sums, squares, pixels, scale, size.width, AddBytes(pDst, y * dstStep));
  }
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

#define STD_DEV(name, Sum, Sqr, ...)                                                                           \
  Status RYXCV_CALL name(const Sum* pSrc, int srcStep, const Sqr* pSqr, int sqrStep, float* pDst, int dstStep, \
                         ImageSize roiSize, ImageRect rect) {                                                  \
    return StdDev<__VA_ARGS__>(pSrc, srcStep, pSqr, sqrStep, pDst, dstStep, roiSize, rect);                    \
  }
STD_DEV(ryxiRectStdDev_32f_C1R, float, double, false, Variance_32f)
STD_DEV(ryxiRectStdDev_32s32f_C1R, int32_t, double, false, Variance_32s32f)
STD_DEV(ryxiTiltedRectStdDev_32f_C1R, float, double, true, TiltedVariance_32f)
STD_DEV(ryxiTiltedRectStdDev_32s32f_C1R, int32_t, double, true, TiltedVariance_32s32f)

#define STD_DEV_SFS(name, tilted, variance, Real)                                                                   \
  Status RYXCV_CALL name(const int32_t* pSrc, int srcStep, const int32_t* pSqr, int sqrStep, int32_t* pDst,         \
                         int dstStep, ImageSize roiSize, ImageRect rect, int scaleFactor) {                         \
    return StdDev<tilted, variance, Real>(pSrc, srcStep, pSqr, sqrStep, pDst, dstStep, roiSize, rect, scaleFactor); \
  }
STD_DEV_SFS(ryxiRectStdDev_32s_C1RSfs, false, Variance_32s, double)
STD_DEV_SFS(ryxiTiltedRectStdDev_32s_C1RSfs, true, TiltedVariance_32s, float)
