// Lengths and angles of vectors (x[i], y[i]).
//
// ErrNullPtr for a null pointer, ErrSize for len < 1. Results may overwrite one of the operands.
#pragma once

#include <cstdint>

#include "ryxcv/types.h"

namespace ryxcv {

// sqrt(x² + y²) times 2^-scaleFactor, rounded to even and saturated.
Status Magnitude16sSfs(const std::int16_t* pX, const std::int16_t* pY, std::int16_t* pDst, int len, int scaleFactor);
Status Magnitude32f(const float* pX, const float* pY, float* pDst, int len);

// atan2(y, x) in radians. The last bits are those of the polynomials here, not of atan2f: (1, 1) gives 0x3F490FDA.
// Whatever rounding, flushing or traps the caller has set, the results are the same, and the settings and flags of the
// processor are left as they were.
Status ArrayAtan2_32f(const float* pY, const float* pX, float* pDst, int len);

// The same with an error of about one in 2^24, and with one of about one in 2^12. Nothing calls them yet.
Status Atan2High32f(const float* pY, const float* pX, float* pDst, int len);
Status Atan2Low32f(const float* pY, const float* pX, float* pDst, int len);

}  // namespace ryxcv
