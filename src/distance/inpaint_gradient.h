// Gradients for inpainting: those of the image, which follow from the pixels that are known so far, and those of the
// distances.
//
// Bytes 10 20 40 in a row, for the middle pixel:
//
//                                  all known   the last unknown
//   signed (InpaintMarching)          60             10
//   absolute (InpaintIsophote)        30             20
#pragma once

#include <smmintrin.h>

#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "ryxcv/inpaint.h"

namespace ryxcv {

// For each channel of a pixel.
struct Gradient {
  std::int16_t x, y;
};

// The gradient of p along one axis, between the pixels a and b. Without either of them it is 0.
template <InpaintMethod kMethod>
int AxisGradient(int a, int p, int b, bool aKnown, bool bKnown) {
  const int before = aKnown ? p - a : 0, after = bKnown ? b - p : 0;
  const bool both = aKnown && bKnown;
  if constexpr (kMethod == InpaintMarching)
    return (before + after) * (both ? 2 : 1);
  else
    return (std::abs(before) + std::abs(after)) * (both ? 1 : 2);
}

// The gradient of the distances along one axis, times 4096. `at` is the place in a row or column of n distances that
// are `stride` elements apart. It keeps the low 16 bits.
inline std::int16_t InpaintDistanceGradient_32f(const float* p, std::ptrdiff_t stride, int at, int n) {
  const bool hasBefore = at > 0, hasAfter = at < n - 1;
  const float difference = (hasAfter ? p[stride] : *p) - (hasBefore ? p[-stride] : *p);
  return static_cast<std::int16_t>(_mm_cvttss_si32(_mm_set_ss(difference * (hasBefore && hasAfter ? 2048 : 4096))));
}

}  // namespace ryxcv
