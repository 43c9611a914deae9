/*
 * Computes the sizes a finer pyramid level may have, and the one coarser size that belongs to a
 * given size. UpRange holds the rule and CoarserSize inverts it by search, so both directions
 * agree. The exported functions check pointers, size and rate before they write a result.
 */
#include "pyramid/level_sizes.h"

#include <algorithm>

#include "core/check.h"
#include "ryxcv/pyramid.h"

namespace ryxcv {
namespace {

// In single precision: 10 · 1.3f is 13, though 1.3f is a little less than 1.3.
std::int64_t Times(std::int64_t size, float rate) { return static_cast<std::int64_t>(static_cast<float>(size) * rate); }

int CoarserSize(int size, float rate) {
  // Size 5 at rate 1.5 is estimated as 3, whose range is only 4, so the search moves on to 4, with
  // 5 to 6. Sizes must be at least 1, where the descent ends.
  int coarser = std::max(static_cast<int>(static_cast<float>(size) / rate + 0.5f), 1);
  // The estimate can miss by a few.
  while (size < UpRange(coarser, rate).min) --coarser;
  while (size > UpRange(coarser, rate).max) ++coarser;
  return coarser;
}

int ToWidth(std::int64_t size) { return static_cast<int>(std::min<std::int64_t>(size, INT32_MAX)); }

Status GetUpSizes(ImageSize size, ImageSize* pMin, ImageSize* pMax, float rate) {
  if (AnyNull(pMin, pMax)) return ErrNullPtr;
  if (IsEmpty(size)) return ErrSize;
  if (!RateAccepted(rate)) return ErrBadArg;
  const SizeRange width = UpRange(size.width, rate), height = UpRange(size.height, rate);
  *pMin = {ToWidth(width.min), ToWidth(height.min)};
  *pMax = {ToWidth(width.max), ToWidth(height.max)};
  return StatusOk;
}

Status GetDownSize(ImageSize size, ImageSize* pCoarser, float rate) {
  if (AnyNull(pCoarser)) return ErrNullPtr;
  if (IsEmpty(size)) return ErrSize;
  if (!RateAccepted(rate)) return ErrBadArg;
  *pCoarser = DownSize(size, rate);
  return StatusOk;
}

}  // namespace

SizeRange UpRange(int size, float rate) {
  const std::int64_t n = size;
  // The minimum is one more than the maximum for n - 1, which leaves no gap or overlap. The n + 1
  // keeps finer levels larger even at rates near 1: size 10 at 1.01 gives just 11.
  return {n == 1 ? 1 : std::max(n + 1, Times(n - 1, rate) + 1), std::max(n + 1, Times(n, rate))};
}

ImageSize DownSize(ImageSize size, float rate) {
  return {CoarserSize(size.width, rate), CoarserSize(size.height, rate)};
}

}  // namespace ryxcv

#define UP_SIZES(name)                                                                                 \
  Status RYXCV_CALL name(ImageSize srcRoi, ImageSize* pDstRoiMin, ImageSize* pDstRoiMax, float rate) { \
    return ryxcv::GetUpSizes(srcRoi, pDstRoiMin, pDstRoiMax, rate);                                    \
  }
#define DOWN_SIZE(name)                                                      \
  Status RYXCV_CALL name(ImageSize srcRoi, ImageSize* pDstRoi, float rate) { \
    return ryxcv::GetDownSize(srcRoi, pDstRoi, rate);                        \
  }
UP_SIZES(ryxiGetPyramidUpROI)
UP_SIZES(ryxiGetPyramidUpROI_L)
DOWN_SIZE(ryxiGetPyramidDownROI)
DOWN_SIZE(ryxiGetPyramidDownROI_L)
