// Rows of floats as integers: multiplied by 2^-scaleFactor, rounded, and saturated. With scaleFactor 1, a 5 becomes 2.5
// and then, by roundMode:
//
//   0  toward zero                2
//   1  to nearest, ties to even   2
//   2  ties away from zero        3     (and any other roundMode)
//
// Results don't depend on the caller's rounding mode. A NaN becomes 0, but 255 in mode 2 to 8u. ErrNullPtr, ErrSize.
#pragma once

#include <cstdint>

#include "ryxcv/types.h"

namespace ryxcv {

Status ConvertRound_32f8u(const float* src, std::uint8_t* dst, int n, int roundMode, int scaleFactor);
Status ConvertRound_32f16u(const float* src, std::uint16_t* dst, int n, int roundMode, int scaleFactor);

}  // namespace ryxcv
