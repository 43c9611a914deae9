// Lengths sqrt(x² + y²), multiplied by 2^-scaleFactor, rounded to even, and saturated: (3, 4) gives 5, or 2 with
// scaleFactor 1.
//
// The kernel checks nothing. Source and destination are the same or do not overlap.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "core/map.h"
#include "core/root.h"

namespace ryxcv {

// The length, rounded and saturated. A float can't tell on which side of a half a root like 32235.49999 lies, so it
// only gives the whole part. One more is nearer where the square exceeds (root + 1/2)², that is root² + root.
inline std::int16_t RoundedMagnitude(std::int32_t x, std::int32_t y) {
  constexpr std::uint32_t kSaturated = 1 << 30;
  const std::uint32_t sum = static_cast<std::uint32_t>(x * x) + static_cast<std::uint32_t>(y * y);
  const std::int32_t square = std::min(sum, kSaturated);
  const std::int32_t root = static_cast<std::int32_t>(std::sqrt(static_cast<float>(square)));
  return static_cast<std::int16_t>(std::min(root + (square - root > root * root), 32767));
}

inline void MagnitudeKernel_16s_Sfs(const std::int16_t* x, const std::int16_t* y, std::int16_t* dst, int n,
                                    int scaleFactor) {
  if (scaleFactor == 0)
    Map(x, y, dst, n, RoundedMagnitude);
  else
    Map(x, y, dst, n, [scale = RootScale(scaleFactor)](double a, double b) {
      return ScaledRoot<std::int16_t>(a * a + b * b, scale);
    });
}

}  // namespace ryxcv
