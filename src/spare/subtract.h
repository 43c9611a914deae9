// The difference of two images: what the second has more than the first, multiplied by 2^-scaleFactor, rounded to even,
// and saturated. A scaleFactor of 1 makes 0 2 2 of the differences 1 3 5.
#pragma once

#include <algorithm>
#include <cstdint>

#include "core/check.h"
#include "core/map.h"
#include "core/memory.h"

namespace ryxcv {

// Steps are taken as they are. The result may replace either image. ErrNullPtr, ErrSize.
inline Status SubtractImage8uSfs(const std::uint8_t* pSrc1, int src1Step, const std::uint8_t* pSrc2, int src2Step,
                                 std::uint8_t* pDst, int dstStep, ImageSize roiSize, int scaleFactor) {
  if (AnyNull(pSrc1, pSrc2, pDst)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  // From here on, every difference vanishes or saturates.
  const int scale = std::clamp(scaleFactor, -8, 9);
  const int up = std::max(-scale, 0), down = std::max(scale, 0);
  const int almostHalf = down == 0 ? 0 : (1 << (down - 1)) - 1;
  for (std::ptrdiff_t y = 0; y < roiSize.height; ++y)
    Map(AddBytes(pSrc1, y * src1Step), AddBytes(pSrc2, y * src2Step), AddBytes(pDst, y * dstStep), roiSize.width,
        [=](int a, int b) {
          const int difference = std::max(b - a, 0);
          const int odd = down == 0 ? 0 : (difference >> down) & 1;
          return static_cast<std::uint8_t>(std::min(((difference << up) + almostHalf + odd) >> down, 255));
        });
  return StatusOk;
}

}  // namespace ryxcv
