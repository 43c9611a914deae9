// First derivatives of one-channel images under 3x3 and 5x5 masks, and the sizes of their work buffers.
//
// The names say along which edges a filter runs: the vertical filters compare columns, the horizontal ones rows. Mind
// the signs. On pixels that grow by 1 from each column to the next, under a 3x3 mask:
//
//   DerivSobelVertBorder       -8    left minus right
//   DerivSobelNegVertBorder     8    right minus left
//   DerivScharrVertBorder      32    right minus left
//
// All horizontal filters take the rows below minus those above. Results of bytes are exact.
//
// Floats may be filtered in place, with equal steps. Bytes may not. Steps are not compared with the width.
#pragma once

#include <cstdint>

#include "ryxcv/types.h"

namespace ryxcv {

template <class Src, class Dst>
using DerivativeFilter = Status(const Src* pSrc, int srcStep, Dst* pDst, int dstStep, int width, int height,
                                MaskSize mask, BorderType border, Src borderValue, std::uint8_t* pBuffer);

// Scharr filters have no 5x5 mask.
DerivativeFilter<std::uint8_t, std::int16_t> DerivSobelVertBorder_8u16s, DerivSobelHorizBorder_8u16s,
    DerivSobelNegVertBorder_8u16s, DerivScharrVertBorder_8u16s, DerivScharrHorizBorder_8u16s;
DerivativeFilter<float, float> DerivSobelVertBorder_32f, DerivSobelHorizBorder_32f, DerivSobelNegVertBorder_32f,
    DerivScharrVertBorder_32f, DerivScharrHorizBorder_32f;

// The answer does not depend on the filter: one buffer serves all filters of the same types and mask.
using DerivativeSizeQuery = Status(int width, int height, MaskSize mask, DataType srcType, DataType dstType,
                                   int channels, int* pSize);
DerivativeSizeQuery DerivFilterGetBufferSize, DerivSobelHorizGetBufferSize, DerivSobelNegVertGetBufferSize,
    DerivScharrGetBufferSize;

// Every derivative by its code, without tests of the arguments. The Prewitt filters (sums of three differences), the
// differences from the upper left and the upper right neighbour and the second derivatives have no filter of their own
// yet. Kinds without a 5x5 mask ignore the mask.
enum DerivativeKind {
  DerivSobelVert,
  DerivSobelHoriz,
  DerivScharrVert,
  DerivScharrHoriz,
  DerivPrewittVert,
  DerivPrewittHoriz,
  DerivDiagUpLeft,
  DerivDiagUpRight,
  DerivSobelSecondVert,
  DerivSobelSecondHoriz,
  DerivSobelNegVert
};
void DerivFilterBorder_8u16s(const std::uint8_t* pSrc, int srcStep, std::int16_t* pDst, int dstStep, int width,
                             int height, MaskSize mask, BorderType border, std::uint8_t borderValue,
                             std::uint8_t* pBuffer, DerivativeKind kind);
void DerivFilterBorder_32f(const float* pSrc, int srcStep, float* pDst, int dstStep, int width, int height,
                           MaskSize mask, BorderType border, float borderValue, std::uint8_t* pBuffer,
                           DerivativeKind kind);

}  // namespace ryxcv
