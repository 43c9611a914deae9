// Replaces each pixel of a one-channel image of floats by the mean of the window around it. Windows with an even side
// reach one pixel further to the right or down than to the left or up.
//
// Works in place if pSrc equals pDst; dstStep then holds for both. The mask may be larger than the region. pBorderValue
// is read for a constant border only. Steps are not compared with the width.
#pragma once

#include <cstdint>

#include "ryxcv/types.h"

namespace ryxcv {

Status BoxFilterBorder_32f(const float* pSrc, int srcStep, float* pDst, int dstStep, int roiWidth, int roiHeight,
                           int maskWidth, int maskHeight, BorderType border, const float* pBorderValue,
                           std::uint8_t* pBuffer);

// For BoxFilterBorder_32f, ask with DataType32f and one channel. With BorderInMem, the filter only needs maskHeight
// rows of roiWidth floats, from the first multiple of 16 bytes in the buffer on.
Status BoxFilterBorderGetBufferSize(int roiWidth, int roiHeight, int maskWidth, int maskHeight, DataType dataType,
                                    int numChannels, int* pBufferSize);

}  // namespace ryxcv
