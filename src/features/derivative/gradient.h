// Gradients of one-channel images: both first derivatives, and on request their magnitude and angle.
//
//   GradientSobel    gx = left minus right    gy = below minus above
//   GradientScharr   gx = right minus left    gy = below minus above
//   CentralDiff      gx = right minus left    gy = above minus below
//
// The magnitude is |gx| + |gy| for NormFlagL1 and the root of gx² + gy² for NormFlagL2, rounded where the source is
// bytes. The angle is atan2(gy, gx) in radians.
#pragma once

#include <cstdint>

#include "ryxcv/types.h"

namespace ryxcv {

// An output that is not wanted is null, and its step is then ignored. Steps are not compared with the width. The images
// do not overlap. GradientScharr has no 5x5 mask.
template <class Src, class Dst>
using GradientFilter = Status(const Src* pSrc, int srcStep, Dst* pGx, int gxStep, Dst* pGy, int gyStep, Dst* pMag,
                              int magStep, float* pAngle, int angleStep, int width, int height, MaskSize maskSize,
                              NormFlag normFlag, BorderType borderType, Src borderValue, std::uint8_t* pBuffer);

GradientFilter<std::uint8_t, std::int16_t> GradientSobel_8u16s, GradientScharr_8u16s;
GradientFilter<float, float> GradientSobel_32f, GradientScharr_32f;

Status GradientGetBufferSize(int width, int height, MaskSize maskSize, DataType dataType, int channels, int* pSize);

// The differences of the direct neighbours. Nothing is tested, and no buffer is needed. Regions may have a single row
// or column.
template <class Src, class Dst>
using CentralDiffGradient = void(const Src* pSrc, int srcStep, Dst* pGx, int gxStep, Dst* pGy, int gyStep, int width,
                                 int height, BorderType borderType, Src borderValue);

CentralDiffGradient<std::uint8_t, std::int16_t> CentralDiffGradient8u16s;
CentralDiffGradient<float, float> CentralDiffGradient32f;

}  // namespace ryxcv
