// Images as floats, and images times a constant. The products may overwrite their source.
//
// ErrNullPtr, ErrSize. Steps are taken as they are; ConvertImage16u32f refuses those below 1 (ErrStep).
#pragma once

#include <cstdint>

#include "core/check.h"
#include "core/map.h"
#include "core/root.h"
#include "core/saturate.h"

namespace ryxcv {

inline Status ConvertImage16u32f(const std::uint16_t* pSrc, int srcStep, float* pDst, int dstStep, int width,
                                 int height) {
  if (AnyNull(pSrc, pDst)) return ErrNullPtr;
  if (IsEmpty({width, height})) return ErrSize;
  if (srcStep < 1 || dstStep < 1) return ErrStep;
  MapImage<Layout::C1>(pSrc, srcStep, pDst, dstStep, width, height,
                       [](std::uint16_t x, int) { return static_cast<float>(x); });
  return StatusOk;
}

inline Status MulConstImage32f(const float* pSrc, int srcStep, float value, float* pDst, int dstStep, int width,
                               int height) {
  if (AnyNull(pSrc, pDst)) return ErrNullPtr;
  if (IsEmpty({width, height})) return ErrSize;
  MapImage<Layout::C1>(pSrc, srcStep, pDst, dstStep, width, height, [=](float x, int) { return x * value; });
  return StatusOk;
}

// Products times 2^-scaleFactor, rounded to even and saturated.
inline Status MulConstImage16sSfs(const std::int16_t* pSrc, int srcStep, std::int16_t value, std::int16_t* pDst,
                                  int dstStep, int width, int height, int scaleFactor) {
  if (AnyNull(pSrc, pDst)) return ErrNullPtr;
  if (IsEmpty({width, height})) return ErrSize;
  const auto multiply = [&](auto round) {
    MapImage<Layout::C1>(pSrc, srcStep, pDst, dstStep, width, height,
                         [=](std::int16_t x, int) { return round(x * value); });
  };
  if (scaleFactor == 0)  // fast, since no product has to be rounded
    multiply(Saturate<std::int16_t, int>);
  else
    multiply([scale = RootScale(scaleFactor)](int product) { return RoundToElement<std::int16_t>(product * scale); });
  return StatusOk;
}

}  // namespace ryxcv
