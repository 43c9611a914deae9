// Means and standard deviations: the sum of the pixels and that of their squares, from one pass.
//
// Integers are added exactly, floats in lanes. Which order a float image gets depends on its size and on where its rows
// start. Where the deviation is small beside the mean, the difference of the two sums tells little about it. Then, a
// second pass over floats adds the squared distances from the mean.
#include <algorithm>
#include <cmath>

#include "ryxcv/statistics.h"
#include "statistics/exact_sums.h"
#include "statistics/lane_sums.h"

namespace ryxcv {
namespace {

template <class T, int kStored, bool kMasked>
ExactSum AddUp(const PixelRegion<T, kStored, kMasked>& region) {
  return ExactSums(region, [](__m128i x) { return TwoTerms{x}; }).first;
}

double Quotient(double sum, std::int64_t count) { return sum / static_cast<double>(count); }

// A double rounds sums beyond 2^53. There the whole part is taken first, so that equal pixels have no deviation.
template <class Exact>
double Quotient(Exact sum, std::int64_t count) {
  if (sum <= std::uint64_t{1} << 53) return Quotient(static_cast<double>(sum), count);
  return static_cast<double>(sum / count) + Quotient(static_cast<double>(sum % count), count);
}

// --- Floats ---

struct Moments {
  double sum, squares;
};
Moments operator+(Moments a, Moments b) { return {a.sum + b.sum, a.squares + b.squares}; }

void HandOver(TwoLanes lanes, Moments& moments) {
  moments.sum += FoldLanes(lanes.first);
  moments.squares += FoldLanes(lanes.second);
}

// The terms of row y.
template <int kStored, bool kMasked>
auto MomentTerms(const PixelRegion<float, kStored, kMasked>& region) {
  return [&region](std::ptrdiff_t y) { return RowTerms{region.Row(y), [](__m128 x) { return TwoLanes{x, x * x}; }}; };
}

// Lanes for each row. The first `head` pixels are added one by one.
template <int kStored, bool kMasked>
Moments AddRows(const PixelRegion<float, kStored, kMasked>& region, std::ptrdiff_t head, int block) {
  const std::ptrdiff_t width = region.size.width, first = std::min(head, width);
  Moments moments = {0, 0};
  ForEachRow(
      region.size.height, MomentTerms(region),
      [=](const auto& row) {
        const auto lanes = AddBand(decltype(row(0)){}, 0, first, 4, 0, row);
        return AddBand(lanes, first, width, block, 0, row);
      },
      [&moments](TwoLanes lanes) { HandOver(lanes, moments); });
  return moments;
}

// Lanes for the whole image. It is walked in bands of two rows; a last row that is left alone is added in blocks of
// four.
template <int kStored>
Moments AddImage(const PixelRegion<float, kStored, false>& region, int block) {
  const std::ptrdiff_t width = region.size.width, height = region.size.height;
  const auto terms = MomentTerms(region);
  TwoLanes lanes;
  std::ptrdiff_t y = 0;
  for (; y + 2 <= height; y += 2) lanes = AddBand(lanes, 0, width, block, 0, terms(y), terms(y + 1));
  if (y < height) lanes = AddBand(lanes, 0, width, 4, 0, terms(y));
  Moments moments = {0, 0};
  HandOver(lanes, moments);
  return moments;
}

// Lanes for each band of two rows.
struct BandOrder {
  int block;
  int head = 0;             // so many pixels are added one by one before the blocks
  int single = 0;           // the lane for pixels that are added one by one
  bool lowerFirst = false;  // in blocks
};
template <int kStored>
Moments AddBands(const PixelRegion<float, kStored, false>& region, BandOrder order) {
  const std::ptrdiff_t width = region.size.width, height = region.size.height;
  const auto terms = MomentTerms(region);
  const auto add = [=](const auto& upper, const auto& lower) {
    auto lanes = AddBand(decltype(upper(0)){}, 0, order.head, 4, order.single, upper, lower);
    if (!order.lowerFirst) return AddBand(lanes, order.head, width, order.block, order.single, upper, lower);
    const std::ptrdiff_t whole = width / order.block * order.block;
    lanes = AddBand(lanes, 0, whole, order.block, order.single, lower, upper);
    return AddBand(lanes, whole, width, order.block, order.single, upper, lower);
  };
  Moments moments = {0, 0};
  std::ptrdiff_t y = 0;
  for (; y + 4 <= height; y += 4) {
    const auto lanes = add(SideBySide{terms(y), terms(y + 2)}, SideBySide{terms(y + 1), terms(y + 3)});
    HandOver(lanes.first, moments);
    HandOver(lanes.second, moments);
  }
  if (y + 2 <= height) {
    HandOver(add(terms(y), terms(y + 1)), moments);
    y += 2;
  }
  if (y < height) {
    const TwoLanes lanes = AddBand(TwoLanes{}, 0, order.head, 4, order.single, terms(y));
    HandOver(AddBand(lanes, order.head, width, 4, order.single, terms(y)), moments);
  }
  return moments;
}

Moments AddStrip(const PixelRegion<float, 1, false>& region) {
  const std::int64_t count = CountPixels(region);
  const std::uintptr_t address = AddressAsInteger(region.images[0]);
  // Rows of less than four pixels have no blocks: all go to one lane, which must not take too many.
  if (count <= 5000 || (region.size.width < 4 && count <= 100000)) return AddImage(region, 8);
  if (count < 100000 && address % 4 == 0 && region.steps[0] % 16 == 0) return AddRows(region, -address / 4 % 4, 4);
  return AddBands(region, {.block = 8});
}

Moments AddStrip(const PixelRegion<float, 3, false>& region) {
  if (CountPixels(region) < 5000) return AddImage(region, 4);
  if (AddressAsInteger(region.images[0]) % 16 != 0 || region.steps[0] % 16 != 0)
    return AddBands(region, {.block = 4, .lowerFirst = true});
  return AddBands(region, {.block = 8, .head = region.coi == 2, .single = region.coi == 3 ? 0 : 2});
}

template <int kStored>
Moments AddStrip(const PixelRegion<float, kStored, true>& region) {
  return AddRows(region, 0, 8);
}

template <int kStored, bool kMasked>
Moments AddUp(const PixelRegion<float, kStored, kMasked>& region) {
  Moments moments = {0, 0};
  ForStrips(region, [&](const auto& strip) { moments = moments + AddStrip(strip); });
  return moments;
}

// The squared distance from the mean.
struct SquaredDistance {
  __m128 mean;
  __m128 operator()(__m128 x) const { return (x - mean) * (x - mean); }
};

// Two rows of three channels, each in its own set of lanes. Where rows are aligned, lanes are turned by two.
template <class Terms>
void AddDistancesOfBand(const PixelRegion<float, 3, false>& region, std::ptrdiff_t y, Terms terms, TwoLanes& lanes) {
  const bool turned = AddressAsInteger(region.images[0] + region.coi - 1) % 16 == 0 && region.steps[0] % 16 == 0;
  if (y + 1 < region.size.height) {
    lanes = AddBand(lanes, 0, region.size.width, 4, turned ? 2 : 0, SideBySide{terms(y), terms(y + 1)});
    return;
  }
  // Not so in a last row that is left alone.
  const auto turn = [](__m128 x) { return _mm_shuffle_ps(x, x, _MM_SHUFFLE(1, 0, 3, 2)); };
  if (turned) lanes = {turn(lanes.first), turn(lanes.second)};
  lanes.first = AddBand(lanes.first, 0, region.size.width, 4, 0, terms(y));
}

// A lane that holds this many squared distances may round the next one by a thirty-second.
constexpr std::int64_t kDistanceLimit = 1 << 19;

// The sum of the squared distances of all selected pixels, in two sets of lanes. They are handed over at the end of the
// image, or of each row or band where one of them would take too many pixels.
template <int kStored, bool kMasked>
double AddDistances(const PixelRegion<float, kStored, kMasked>& region, SquaredDistance distance) {
  constexpr int kRows = kStored == 3 && !kMasked ? 2 : 1;
  const std::int64_t width = region.size.width, height = region.size.height;
  const auto terms = [&](std::ptrdiff_t y) { return RowTerms{region.Row(y), distance, kMasked && kStored == 3}; };
  std::int64_t busiestLane = height * (width / 8 + width % 8);
  if (kRows == 2) busiestLane = (height + 1) / 2 * (width / 4 + width % 4);
  if (kMasked) busiestLane = height * (width / 8 * 2 + width % 8);

  TwoLanes lanes;
  double sum = 0;
  for (std::ptrdiff_t y = 0; y < height; y += kRows) {
    if constexpr (kRows == 2) {
      AddDistancesOfBand(region, y, terms, lanes);
    } else {
      const std::ptrdiff_t x = kMasked ? 0 : AddHalves(lanes.first, lanes.second, width, terms(y));
      lanes.first = AddBand(lanes.first, x, width, 8, 0, terms(y));
    }
    if (busiestLane > kDistanceLimit || y + kRows >= height) {
      sum += FoldLanes(lanes.first + lanes.second);
      lanes = {};
    }
  }
  return sum;
}

template <class T, int kStored, bool kMasked>
Status MeanStdDev(const PixelRegion<T, kStored, kMasked>& region, double* pMean, double* pStdDev) {
  if (const Status status = region.Check(sizeof(T) == 2)) return status;
  const std::int64_t count = CountPixels(region);
  double mean = 0, deviation = 0;
  if (count > 0) {
    const auto moments = AddUp(region);
    mean = Quotient(moments.sum, count);
    deviation = std::sqrt(std::fabs(Quotient(moments.squares, count) - mean * mean));
    if constexpr (sizeof(T) == 4)
      if (0.05 * mean * mean > deviation * deviation) {
        const SquaredDistance distance = {_mm_set1_ps(static_cast<float>(mean))};
        double sum = 0;
        ForStrips(region, [&](const auto& strip) { sum += AddDistances(strip, distance); });
        deviation = std::sqrt(Quotient(sum, count));
      }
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
MEAN_STDDEV_C1R(ryxiMean_StdDev_16u_C1R, std::uint16_t)
MEAN_STDDEV_C1R(ryxiMean_StdDev_32f_C1R, float)
MEAN_STDDEV_C3CR(ryxiMean_StdDev_8u_C3CR, std::uint8_t)
MEAN_STDDEV_C3CR(ryxiMean_StdDev_16u_C3CR, std::uint16_t)
MEAN_STDDEV_C3CR(ryxiMean_StdDev_32f_C3CR, float)
MEAN_STDDEV_C1MR(ryxiMean_StdDev_8u_C1MR, std::uint8_t)
MEAN_STDDEV_C1MR(ryxiMean_StdDev_16u_C1MR, std::uint16_t)
MEAN_STDDEV_C1MR(ryxiMean_StdDev_32f_C1MR, float)
MEAN_STDDEV_C3CMR(ryxiMean_StdDev_8u_C3CMR, std::uint8_t)
MEAN_STDDEV_C3CMR(ryxiMean_StdDev_16u_C3CMR, std::uint16_t)
MEAN_STDDEV_C3CMR(ryxiMean_StdDev_32f_C3CMR, float)
