// Makes one gradient of three: a norm of the channels of each pixel.
#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>

#include "core/check.h"
#include "core/convert.h"
#include "core/memory.h"
#include "core/plane.h"
#include "core/root.h"
#include "ryxcv/edges.h"

namespace ryxcv {
namespace {

// dst[x] = norm(channel 0, channel 1, channel 2 of pixel x)
template <class T, class Result, class Norm>
void ReduceRow(const T* src, Result* dst, std::ptrdiff_t width, Norm norm) {
#pragma GCC ivdep
  // Channels are interleaved, so pixel x starts at src[3 * x]. For whole results the cast drops
  // any fraction, so a norm that needs rounding must round by itself.
  for (std::ptrdiff_t x = 0; x < width; ++x)
    dst[x] = static_cast<Result>(norm(src[3 * x], src[3 * x + 1], src[3 * x + 2]));
}

template <class T>
void ColorToGrayMax(const T* src, T* dst, std::ptrdiff_t width) {
  ReduceRow(src, dst, width, [](T a, T b, T c) { return std::max(std::max(a, b), c); });
}
constexpr auto ColorToGrayMax_8u = ColorToGrayMax<std::uint8_t>;
constexpr auto ColorToGrayMax_16u = ColorToGrayMax<std::uint16_t>;

// A third of the sum as a product and a shift. It is exact for bytes.
template <class T, std::uint32_t kFactor, int kShift>
void ColorToGrayMean(const T* src, T* dst, std::ptrdiff_t width) {
  // With 32-bit parameters the product cannot overflow: the largest sum of 16-bit channels,
  // 196605, times 5461 is about 1.07e9. Adding half of 1 << kShift rounds to the nearest. The
  // bytes 1, 0, 1 give (2 * 1365 + 2048) >> 12 = 4778 >> 12 = 1, where a plain division would give
  // 0.
  ReduceRow(src, dst, width, [](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
    return ((a + b + c) * kFactor + (1u << (kShift - 1))) >> kShift;
  });
}
constexpr auto ColorToGrayMean_8u = ColorToGrayMean<std::uint8_t, 1365, 12>;
constexpr auto ColorToGrayMean_16u = ColorToGrayMean<std::uint16_t, 5461, 14>;

// The sum of the squares is exact in Sum. It is rounded once, as a float.
template <class T, class Sum, Status (*kConvert)(const float*, T*, int, int, int)>
void ColorToGrayRms(const T* src, T* dst, std::ptrdiff_t width) {
  // The roots are made in pieces that fit an array on the stack, so the width of a row does not
  // matter. A width of 600 gives pieces of 256, 256 and 88.
  constexpr std::ptrdiff_t kChunk = 256;
  float means[kChunk];
  for (std::ptrdiff_t x = 0; x < width; x += kChunk) {
    const int n = static_cast<int>(std::min(width - x, kChunk));
    ReduceRow(src + 3 * x, means, n, [](Sum a, Sum b, Sum c) { return static_cast<float>(a * a + b * b + c * c) / 3; });
    SqrtKernel_32f(means, means, n);
    kConvert(means, dst + x, n, 1, 0);
  }
}
// Three squares of bytes add up to 195075 at most, which fits an int32. Those of 16-bit channels
// reach about 1.29e10, too much for 32 bits, so their sum is a double.
constexpr auto ColorToGrayRms_8u = ColorToGrayRms<std::uint8_t, std::int32_t, ConvertRound_32f8u>;
constexpr auto ColorToGrayRms_16u = ColorToGrayRms<std::uint16_t, double, ConvertRound_32f16u>;

// The larger magnitude. A NaN counts only in the first channel.
void ColorToGrayMaxAbs_32f(const float* src, float* dst, std::ptrdiff_t width) {
  // If b is a NaN, the comparison fails and a stays. So (1, NaN, 2) gives 2, but (NaN, 1, 2) gives
  // NaN.
  const auto larger = [](float a, float b) { return b > a ? b : a; };
  ReduceRow(src, dst, width,
            [=](float a, float b, float c) { return larger(larger(std::fabs(a), std::fabs(b)), std::fabs(c)); });
}
// Unlike the L1 norm of whole numbers, this is the sum itself and not a third of it: (-1, 2, -3)
// gives 6.
void ColorToGraySumAbs_32f(const float* src, float* dst, std::ptrdiff_t width) {
  ReduceRow(src, dst, width, [](float a, float b, float c) { return (std::fabs(a) + std::fabs(b)) + std::fabs(c); });
}
void ColorToGrayRms_32f(const float* src, float* dst, std::ptrdiff_t width) {
  ReduceRow(src, dst, width, [](float a, float b, float c) { return std::sqrt(((a * a + b * b) + c * c) / 3); });
}

template <class T>
using Reduce = void(const T* src, T* dst, std::ptrdiff_t width);

template <class T>
Status ColorToGray(const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize roiSize, NormCode norm, Reduce<T>* inf,
                   Reduce<T>* l1, Reduce<T>* l2) {
  const Plane<const T, 3> source = {pSrc, srcStep};
  const Plane<T> result = {pDst, dstStep};
  if (const Status status = CheckPlanes(roiSize, source, result)) return status;
  // This test has to come before the choice below, which takes whatever is neither Inf nor L1 for
  // L2.
  if (norm != NormCodeInf && norm != NormCodeL1 && norm != NormCodeL2) return ErrBadArg;

  Reduce<T>* const reduce = norm == NormCodeInf ? inf : norm == NormCodeL1 ? l1 : l2;
  for (std::ptrdiff_t y = 0; y < roiSize.height; ++y) reduce(source.Row(y), result.Row(y), roiSize.width);
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// The pixel (10, 20, 60) becomes 60 with NormCodeInf, 30 with NormCodeL1, and with NormCodeL2 the
// root of 4100 / 3, about 37.
Status RYXCV_CALL ryxiGradientColorToGray_8u_C3C1R(const std::uint8_t* pSrc, int srcStep, std::uint8_t* pDst,
                                                   int dstStep, ImageSize roiSize, NormCode norm) {
  return ColorToGray(pSrc, srcStep, pDst, dstStep, roiSize, norm, ColorToGrayMax_8u, ColorToGrayMean_8u,
                     ColorToGrayRms_8u);
}
Status RYXCV_CALL ryxiGradientColorToGray_16u_C3C1R(const std::uint16_t* pSrc, int srcStep, std::uint16_t* pDst,
                                                    int dstStep, ImageSize roiSize, NormCode norm) {
  return ColorToGray(pSrc, srcStep, pDst, dstStep, roiSize, norm, ColorToGrayMax_16u, ColorToGrayMean_16u,
                     ColorToGrayRms_16u);
}
// Channels may be negative here. The pixel (-10, 20, 60) becomes 60 with NormCodeInf, 90 with
// NormCodeL1 and about 37 with NormCodeL2.
Status RYXCV_CALL ryxiGradientColorToGray_32f_C3C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                    ImageSize roiSize, NormCode norm) {
  return ColorToGray(pSrc, srcStep, pDst, dstStep, roiSize, norm, ColorToGrayMaxAbs_32f, ColorToGraySumAbs_32f,
                     ColorToGrayRms_32f);
}
