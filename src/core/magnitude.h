// Lengths of two-component vectors: sqrt(x² + y²), multiplied by 2^-scaleFactor where there is one.
#pragma once

#include <cstdint>

#include "core/map.h"
#include "core/root.h"

namespace ryxcv {

// Exact, rounded to even, and saturated: (3, 4) gives 5, or 2 with scaleFactor 1.
inline void MagnitudeKernel_16s_Sfs(const std::int16_t* x, const std::int16_t* y, std::int16_t* dst, int n,
                                    int scaleFactor) {
  Map(x, y, dst, n,
      [scale = RootScale(scaleFactor)](double a, double b) { return ScaledRoot<std::int16_t>(a * a + b * b, scale); });
}

}  // namespace ryxcv
