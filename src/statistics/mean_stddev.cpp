// Means and standard deviations.
#include <cmath>

#include "ryxcv/statistics.h"
#include "statistics/exact_sums.h"

namespace ryxcv {
namespace {

struct Moments {
  std::int64_t count;
  double sum, squares;
};

template <class T, int kStored, bool kMasked>
Moments AddUp(const PixelRegion<T, kStored, kMasked>& region) {
  const __m128i one = sizeof(T) == 1 ? _mm_set1_epi8(1) : _mm_set1_epi16(1);
  const auto [values, ones] = ExactSums(region, [one](__m128i x) { return TwoTerms{x, one}; });
  return {kMasked ? static_cast<std::int64_t>(ones.sum) : region.PixelCount(), static_cast<double>(values.sum),
          static_cast<double>(values.squares)};
}

template <class T, int kStored, bool kMasked>
Status MeanStdDev(const PixelRegion<T, kStored, kMasked>& region, double* pMean, double* pStdDev) {
  if (const Status status = region.Check(sizeof(T) == 2 ? FirstStep::Source : FirstStep::Mask)) return status;
  const Moments moments = AddUp(region);
  const double count = moments.count;
  double mean = 0, deviation = 0;
  if (moments.count > 0) {
    mean = moments.sum / count;
    deviation = std::sqrt(std::fabs(moments.squares / count - mean * mean));
  }
  if (pMean != nullptr) *pMean = mean;
  if (pStdDev != nullptr) *pStdDev = deviation;
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

#define MEAN_STDDEV_C1R(name, T)                                                                          \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, ImageSize roiSize, double* pMean, double* pStdDev) { \
    return MeanStdDev<T, 1, false>({{pSrc}, {srcStep}, nullptr, 0, roiSize}, pMean, pStdDev);             \
  }
#define MEAN_STDDEV_C3CR(name, T)                                                                                  \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, ImageSize roiSize, int coi, double* pMean, double* pStdDev) { \
    return MeanStdDev<T, 3, false>({{pSrc}, {srcStep}, nullptr, 0, roiSize, coi}, pMean, pStdDev);                 \
  }
#define MEAN_STDDEV_C1MR(name, T)                                                                                \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, const std::uint8_t* pMask, int maskStep, ImageSize roiSize, \
                         double* pMean, double* pStdDev) {                                                       \
    return MeanStdDev<T, 1, true>({{pSrc}, {srcStep}, pMask, maskStep, roiSize}, pMean, pStdDev);                \
  }
#define MEAN_STDDEV_C3CMR(name, T)                                                                               \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, const std::uint8_t* pMask, int maskStep, ImageSize roiSize, \
                         int coi, double* pMean, double* pStdDev) {                                              \
    return MeanStdDev<T, 3, true>({{pSrc}, {srcStep}, pMask, maskStep, roiSize, coi}, pMean, pStdDev);           \
  }
MEAN_STDDEV_C1R(ryxiMean_StdDev_8u_C1R, std::uint8_t)
MEAN_STDDEV_C3CR(ryxiMean_StdDev_8u_C3CR, std::uint8_t)
MEAN_STDDEV_C1MR(ryxiMean_StdDev_8u_C1MR, std::uint8_t)
MEAN_STDDEV_C3CMR(ryxiMean_StdDev_8u_C3CMR, std::uint8_t)
MEAN_STDDEV_C1R(ryxiMean_StdDev_16u_C1R, std::uint16_t)
MEAN_STDDEV_C3CR(ryxiMean_StdDev_16u_C3CR, std::uint16_t)
MEAN_STDDEV_C1MR(ryxiMean_StdDev_16u_C1MR, std::uint16_t)
MEAN_STDDEV_C3CMR(ryxiMean_StdDev_16u_C3CMR, std::uint16_t)
