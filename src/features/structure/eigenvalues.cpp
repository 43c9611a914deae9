// The eigenvalues of the structure matrix: what they are made of, their argument checks, and the sizes of their work
// buffers.
//
//   | xx xy |    the means of the products of both derivatives over the window of a pixel
//   | xy yy |
#include <algorithm>
#include <cfloat>
#include <cmath>
#include <type_traits>

#include "core/check.h"
#include "core/memory.h"
#include "core/plane.h"
#include "features/derivative/derivative.h"
#include "features/structure/products.h"
#include "ryxcv/corners.h"
#include "ryxcv/filter_fixed.h"

namespace ryxcv {
namespace {

struct EigenArguments {
  ImageSize size;
  EigenKernelType kernType;
  int apertureSize, avgWindow;
  BorderType border;
  bool inPlace;

  // Makes up for the weights of the derivative filter, and for the range of bytes. Floats are scaled alike.
  float scale() const {
    const float sobel = 1.0f / static_cast<float>(255 << (2 * apertureSize - 2));
    return kernType == EigenKernelScharr ? sobel * 0.6125f : sobel;
  }
};

void Derive(const std::uint8_t* src, int srcStep, std::int16_t* dst, int dstStep, ImageSize size, MaskSize mask,
            BorderType border, std::uint8_t borderValue, std::uint8_t* buffer, DerivativeKind kind) {
  DerivFilterBorder_8u16s(src, srcStep, dst, dstStep, size.width, size.height, mask, border, borderValue, buffer, kind);
}
void Derive(const float* src, int srcStep, float* dst, int dstStep, ImageSize size, MaskSize mask, BorderType border,
            float borderValue, std::uint8_t* buffer, DerivativeKind kind) {
  DerivFilterBorder_32f(src, srcStep, dst, dstStep, size.width, size.height, mask, border, borderValue, buffer, kind);
}

// Calls row(y, means) for each row of the image. All steps run on a band of rows at a time, so that its planes stay in
// the cache. That changes no result as long as bands have an even number of rows and the last one has four or more,
// since means are made for pairs of rows. Images narrower than a derivative filter stay whole: at their sides, floats
// are added in another order. So do images that the results replace, since later bands would read these.
template <class Src, class Row>
void ForMeans(const Src* pSrc, int srcStep, const EigenArguments& call, Src borderValue, std::uint8_t* pBuffer,
              Row row) {
  using Derivative = std::conditional_t<sizeof(Src) == 1, std::int16_t, float>;
  constexpr int kRows = 32;
  constexpr DerivativeKind kKinds[][2] = {
      {DerivSobelVert, DerivSobelHoriz}, {DerivScharrVert, DerivScharrHoriz}, {DerivSobelNegVert, DerivSobelHoriz}};
  const int width = call.size.width, height = call.size.height, reach = call.avgWindow / 2;
  const std::ptrdiff_t length = (std::ptrdiff_t{width} + 15) / 16 * 16;
  const int step = static_cast<int>(length * sizeof(float)),
            derivativeStep = static_cast<int>(length * sizeof(Derivative));
  // Only the derivatives may look beside the region.
  const BorderType meansBorder = (call.border & 0xF) == 0 ? BorderMirror : call.border & 0xF;

  for (int y = 0, rows; y < height; y += rows) {
    rows = height - y < kRows + 4 || width < 4 || call.inPlace ? height - y : kRows;
    const int first = std::max(y - reach, 0), end = std::min(y + rows + reach, height), count = end - first;
    auto* const gx = reinterpret_cast<Derivative*>(AlignUp(pBuffer, 32));
    Derivative* const gy = gx + count * length;
    float* const xx = reinterpret_cast<float*>(gy + count * length);
    float *const xy = xx + count * length, *const yy = xy + count * length, *const work = yy + count * length;

    const auto sides = [=](BorderType border, int from, int to) {
      return border | (from > 0 ? BorderInMemTop : 0) | (to < height ? BorderInMemBottom : 0);
    };
    const auto derive = [&](Derivative* result, DerivativeKind kind) {
      Derive(AddBytes(pSrc, std::ptrdiff_t{first} * srcStep), srcStep, result, derivativeStep, {width, count},
             call.apertureSize * 11, sides(call.border, first, end), borderValue, pBuffer, kind);
    };
    derive(gx, kKinds[call.kernType][0]);
    derive(gy, kKinds[call.kernType][1]);
    for (std::ptrdiff_t i = 0; i < count; ++i)
      StructureProducts(gx + i * length, gy + i * length, xx + i * length, xy + i * length, yy + i * length, width);

    // Each plane of means takes the place of what is no longer needed.
    float* const free = xx - count * length;
    const auto average = [&](const float* products, float* means) {
      ryxiFilterLowpassBorder_32f_C1R(products + (y - first) * length, step, means, step, {width, rows},
                                      call.avgWindow * 11, sides(meansBorder, y, y + rows), borderValue,
                                      reinterpret_cast<std::uint8_t*>(work));
    };
    average(xx, free);
    average(xy, xx);
    average(yy, xy);
    for (std::ptrdiff_t i = 0; i < rows; ++i) row(y + i, MeansRow{free + i * length, xx + i * length, xy + i * length});
  }
}

// The smaller eigenvalue.
struct MinEigenValue {
  static constexpr int kResults = 1;

  static void FillRow(MeansRow means, float* out, const EigenArguments& call) {
    const float factor = call.scale() * 0.5f;
    const int width = call.size.width;
#pragma GCC ivdep
    for (int x = 0; x < width; ++x) {
      const float xx = means.xx[x], xy = means.xy[x], yy = means.yy[x];
      out[x] = ((xx + yy) - std::sqrt((xx - yy) * (xx - yy) + (xy * xy) * 4)) * factor;
    }
  }
};

// Both eigenvalues, the larger one first, and the unit vectors that belong to them.
struct EigenValuesAndVectors {
  static constexpr int kResults = 6;

  static void FillRow(MeansRow means, float* out, const EigenArguments& call) {
    const float scale = call.scale(), sign = call.kernType == EigenKernelScharr ? 1 : -1;
    for (int x = 0; x < call.size.width; ++x, out += kResults)
      Decompose(means.xx[x] * scale, means.xy[x] * scale, means.yy[x] * scale, sign, out);
  }

 private:
  static void Decompose(float xx, float xy, float yy, float sign, float* out) {
    std::fill_n(out, kResults, 0.0f);
    const float negligible = std::max(xx, yy) * 0.001f;
    if (negligible > std::min(xx, yy) || negligible > yy * xx - xy * xy) return;  // one direction prevails

    const float difference = std::sqrt((4 * xy) * xy + (xx - yy) * (xx - yy));
    out[0] = (xx + yy + difference) * 0.5f;
    out[1] = (xx + yy - difference) * 0.5f;
    if (negligible > std::fabs(xy)) {
      out[xx > yy ? 2 : 3] = 1;
      out[xx > yy ? 5 : 4] = 1;
      return;
    }
    for (int i = 0; i < 2; ++i) {
      const float x = xy * sign, y = out[i] - xx;
      const float inverse = 1 / std::max(FLT_EPSILON, std::sqrt(y * y + x * x));
      out[2 + 2 * i] = x * inverse;
      out[3 + 2 * i] = y * inverse;
    }
  }
};

template <class Measure, class Src>
Status MeasureEigenValues(const Src* pSrc, int srcStep, float* pDst, int dstStep, ImageSize roiSize,
                          EigenKernelType kernType, int apertureSize, int avgWindow, BorderType borderType,
                          Src borderValue, std::uint8_t* pBuffer) {
  if (AnyNull(pBuffer)) return ErrNullPtr;
  const Plane<float, Measure::kResults> result = {pDst, dstStep};
  if (const Status status = CheckPlanes(roiSize, Plane{pSrc, srcStep}, result)) return status;
  if (kernType != EigenKernelSobel && kernType != EigenKernelScharr && kernType != EigenKernelSobelNeg)
    return ErrBadArg;
  if (apertureSize != 3 && (apertureSize != 5 || kernType == EigenKernelScharr)) return ErrSize;
  if (avgWindow != 3 && avgWindow != 5) return ErrSize;
  if (!BorderAccepted(borderType)) return ErrBorder;

  const bool inPlace = static_cast<const void*>(pSrc) == pDst;
  const EigenArguments call = {roiSize, kernType, apertureSize, avgWindow, borderType, inPlace};
  ForMeans(pSrc, srcStep, call, borderValue, pBuffer,
           [=](std::ptrdiff_t y, MeansRow means) { Measure::FillRow(means, result.Row(y), call); });
  return StatusOk;
}

// The numbers are kept, since callers may have stored them; they exceed what is needed.
Status EigenBufferSize(ImageSize roiSize, int apertureSize, int avgWindow, DataType srcType, int* pBufferSize) {
  if (AnyNull(pBufferSize)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  if ((apertureSize != 3 && apertureSize != 5) || (avgWindow != 3 && avgWindow != 5)) return ErrSize;
  const bool fromBytes = srcType == DataType8u;
  int derivatives = 0, means = 0;
  if (const Status status = DerivFilterGetBufferSize(roiSize.width, roiSize.height, apertureSize * 11, srcType,
                                                     fromBytes ? DataType16s : DataType32f, 1, &derivatives))
    return status;
  if (const Status status = ryxiFilterLowpassGetBufferSize_32f_C1R(roiSize, avgWindow * 11, &means)) return status;
  const ByteCount planes = RoundUp(ByteCount(roiSize.width), 16) * roiSize.height * (fromBytes ? 16 : 20);
  return StoreSize(planes + std::max(derivatives, means) + 224, pBufferSize);
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// Each measure with a choice of borders, and without one.
#define EIGEN_MEASURE(name, types, Src, Measure)                                                                       \
  Status RYXCV_CALL name##Border_##types(const Src* pSrc, int srcStep, float* pDst, int dstStep, ImageSize roiSize,    \
                                         EigenKernelType kernType, int apertureSize, int avgWindow,                    \
                                         BorderType borderType, Src borderValue, std::uint8_t* pBuffer) {              \
    return MeasureEigenValues<Measure>(pSrc, srcStep, pDst, dstStep, roiSize, kernType, apertureSize, avgWindow,       \
                                       borderType, borderValue, pBuffer);                                              \
  }                                                                                                                    \
  Status RYXCV_CALL name##_##types(const Src* pSrc, int srcStep, float* pDst, int dstStep, ImageSize roiSize,          \
                                   EigenKernelType kernType, int apertureSize, int avgWindow, std::uint8_t* pBuffer) { \
    return MeasureEigenValues<Measure>(pSrc, srcStep, pDst, dstStep, roiSize, kernType, apertureSize, avgWindow,       \
                                       BorderReplicate, Src{0}, pBuffer);                                              \
  }
EIGEN_MEASURE(ryxiMinEigenVal, 32f_C1R, float, MinEigenValue)
EIGEN_MEASURE(ryxiMinEigenVal, 8u32f_C1R, std::uint8_t, MinEigenValue)
EIGEN_MEASURE(ryxiEigenValsVecs, 32f_C1R, float, EigenValuesAndVectors)
EIGEN_MEASURE(ryxiEigenValsVecs, 8u32f_C1R, std::uint8_t, EigenValuesAndVectors)

#define EIGEN_SIZE_QUERY(name, srcType)                                                          \
  Status RYXCV_CALL name(ImageSize roiSize, int apertureSize, int avgWindow, int* pBufferSize) { \
    return EigenBufferSize(roiSize, apertureSize, avgWindow, srcType, pBufferSize);              \
  }
EIGEN_SIZE_QUERY(ryxiMinEigenValGetBufferSize_32f_C1R, DataType32f)
EIGEN_SIZE_QUERY(ryxiMinEigenValGetBufferSize_8u32f_C1R, DataType8u)
EIGEN_SIZE_QUERY(ryxiEigenValsVecsGetBufferSize_32f_C1R, DataType32f)
EIGEN_SIZE_QUERY(ryxiEigenValsVecsGetBufferSize_8u32f_C1R, DataType8u)
