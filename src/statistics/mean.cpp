// Means of the pixels that a mask selects. Integers are added exactly.
#include "ryxcv/statistics.h"
#include "statistics/exact_sums.h"
#include "statistics/lane_sums.h"

namespace ryxcv {
namespace {

template <class T, int kStored>
double SumOf(const PixelRegion<T, kStored, true>& region) {
  return ExactSums(region, [](__m128i x) { return TwoTerms{x}; }).first.sum;
}

// The lanes run on from row to row and are handed over at every 240th step. A step is a block of eight pixels, or the
// start of a row. The pixels behind the last block of a row are a sum of their own.
double SumOf(const PixelRegion<float, 1, true>& region) {
  double even = 0, odd = 0;
  __m128 lanes = {};
  const auto handOver = [&] {
    float lane[4];
    _mm_storeu_ps(lane, lanes);
    even = even + lane[0] + lane[2];
    odd = odd + lane[1] + lane[3];
    lanes = _mm_setzero_ps();
  };
  int steps = 0;
  const auto step = [&] {
    if (++steps < 240) return;
    handOver();
    steps = 0;
  };
  for (std::ptrdiff_t y = 0; y < region.size.height; ++y) {
    const RowTerms row = {region.Row(y), [](__m128 x) { return x; }};
    step();
    std::ptrdiff_t x = 0;
    for (; x + 8 <= region.size.width; x += 8) {
      lanes = lanes + row(x) + row(x + 4);
      step();
    }
    even += _mm_cvtss_f32(AddBand(__m128{}, x, region.size.width, 8, 0, row));
  }
  handOver();
  return even + odd;
}

double SumOf(const PixelRegion<float, 3, true>& region) {
  double sum = 0;
  for (std::ptrdiff_t y = 0; y < region.size.height; ++y) {
    const auto row = region.Row(y);
    for (std::ptrdiff_t x = 0; x < row.width; ++x)
      sum += row.mask[x] != 0 ? row.images[0][3 * x + row.channel.index] : 0;
  }
  return sum;
}

template <class T, int kStored>
Status Mean(const PixelRegion<T, kStored, true>& region, double* pMean) {
  if (AnyNull(pMean)) return ErrNullPtr;
  if (const Status status = region.Check(sizeof(T) == 2)) return status;
  const std::int64_t count = CountPixels(region);
  *pMean = count == 0 ? 0 : SumOf(region) / static_cast<double>(count);
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

#define MEAN_C1MR(name, T)                                                                                       \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, const std::uint8_t* pMask, int maskStep, ImageSize roiSize, \
                         double* pMean) {                                                                        \
    return Mean<T, 1>({{pSrc}, {srcStep}, pMask, maskStep, roiSize}, pMean);                                     \
  }
#define MEAN_C3CMR(name, T)                                                                                      \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, const std::uint8_t* pMask, int maskStep, ImageSize roiSize, \
                         int coi, double* pMean) {                                                               \
    return Mean<T, 3>({{pSrc}, {srcStep}, pMask, maskStep, roiSize, coi}, pMean);                                \
  }
MEAN_C1MR(ryxiMean_8u_C1MR, std::uint8_t)
MEAN_C1MR(ryxiMean_16u_C1MR, std::uint16_t)
MEAN_C1MR(ryxiMean_32f_C1MR, float)
MEAN_C3CMR(ryxiMean_8u_C3CMR, std::uint8_t)
MEAN_C3CMR(ryxiMean_16u_C3CMR, std::uint16_t)
MEAN_C3CMR(ryxiMean_32f_C3CMR, float)
