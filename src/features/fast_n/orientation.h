// Which way a corner points: the bin of the angle of the sum of all ring points, each weighted by its difference to the
// pixel.
#pragma once

#include <cmath>
#include <cstddef>
#include <cstdint>

#include "features/fast_n/spec.h"

namespace ryxcv {

class Orientation {
 public:
  Orientation(const FastNSpec& spec, const std::ptrdiff_t* offsets)
      : points_(FindRing(spec.radius)->points),
        bins_(spec.orientationBins),
        nineOfSixteen_(spec.IsNineOfSixteen()),
        binsPerRadian_(nineOfSixteen_ ? spec.Table()[2 * points_] : spec.orientationBins * 0.15915494f),
        offsets_(offsets) {
    if (nineOfSixteen_) return;
    for (int i = 0; i < points_; ++i) {
      const double angle = RingAngle(points_, i);
      sines_[i] = std::sin(angle);
      cosines_[i] = std::cos(angle);
    }
  }

  int Bin(const std::uint8_t* pixel) const {
    // Not atan2f, whose results differ from one C library to the next.
    const Direction to = nineOfSixteen_ ? SumOfSixteen(pixel) : Sum(pixel);
    float angle = static_cast<float>(std::atan2(double{to.cosine}, double{to.sine}));
    if (angle < 0) angle = nineOfSixteen_ ? angle + 6.2831855f : static_cast<float>(angle + 6.283185307179586);
    const int bin = static_cast<int>(angle * binsPerRadian_);
    return bin < bins_ ? bin : 0;  // just below a full turn, rounding can give the number of bins
  }

 private:
  struct Direction {
    float sine, cosine;
  };

  int Difference(const std::uint8_t* pixel, int i) const { return pixel[offsets_[i]] - pixel[0]; }

  Direction Sum(const std::uint8_t* pixel) const {
    Direction sum = {0, 0};
    for (int i = 0; i < points_; ++i) {
      const int difference = Difference(pixel, i);
      sum.sine += static_cast<float>(difference * sines_[i]);
      sum.cosine += static_cast<float>(difference * cosines_[i]);
    }
    return sum;
  }

  // Differences that share a weight are added as integers.
  Direction SumOfSixteen(const std::uint8_t* pixel) const {
    int d[16];
    for (int i = 0; i < 16; ++i) d[i] = Difference(pixel, i);
    const auto weighted = [](float w0, int d0, float w1, int d1, float w2, int d2, int whole) {
      return ((static_cast<float>(whole) + w0 * static_cast<float>(d0)) + w1 * static_cast<float>(d1)) +
             w2 * static_cast<float>(d2);
    };
    constexpr float kLow = 0.38268343f, kMiddle = 0.70710677f, kHigh = 0.9238795f;
    return {weighted(kLow, d[1] + d[7] - d[9] - d[15], kMiddle, d[2] + d[6] - d[10] - d[14], kHigh,
                     d[3] + d[5] - d[11] - d[13], d[4] - d[12]) +
                0.00001f,
            weighted(kHigh, d[1] - d[7] - d[9] + d[15], kMiddle, d[2] - d[6] - d[10] + d[14], kLow,
                     d[3] - d[5] - d[11] + d[13], d[0] - d[8])};
  }

  int points_, bins_;
  bool nineOfSixteen_;
  float binsPerRadian_;
  const std::ptrdiff_t* offsets_;
  double sines_[kMostRingPoints], cosines_[kMostRingPoints];
};

}  // namespace ryxcv
