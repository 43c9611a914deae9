// The exported dilations and erosions.
#include "morphology/flat.h"

using namespace ryxcv;

// A function of one channel takes the border value itself, the others one for each channel.
#define FLAT_BORDER(name, op, T, channels, Value, pBorderValue)                                                      \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize roiSize, BorderType borderType, \
                         Value borderValue, const MorphologyBorderSpec* pSpec, std::uint8_t* pBuffer) {              \
    return MorphBorder<op, T, channels>(pSrc, srcStep, pDst, dstStep, roiSize, borderType, pBorderValue, pSpec,      \
                                        pBuffer);                                                                    \
  }
// The border value is a pointer here even for one channel, so it can be null. Morph_L then reports
// that only after the sizes, the steps and the border word, but before them for several channels.
#define FLAT_L(name, op, T, channels)                                                                                 \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize roiSize, BorderType borderType,  \
                         const T* pBorderValue, const MorphSpecL* pSpec, std::uint8_t* pBuffer) {                     \
    return Morph_L<op, T, channels>(pSrc, srcStep, pDst, dstStep, roiSize, borderType, pBorderValue, pSpec, pBuffer); \
  }
// The value is passed by itself and its address handed on, so MorphBorder never finds it null in
// these functions. Each use defines four functions: both operations, without and with _L.
#define FLAT_C1(type, T)                                                               \
  FLAT_BORDER(ryxiDilateBorder_##type##_C1R, MorphOp::Dilation, T, 1, T, &borderValue) \
  FLAT_BORDER(ryxiErodeBorder_##type##_C1R, MorphOp::Erosion, T, 1, T, &borderValue)   \
  FLAT_L(ryxiDilate_##type##_C1R_L, MorphOp::Dilation, T, 1)                           \
  FLAT_L(ryxiErode_##type##_C1R_L, MorphOp::Erosion, T, 1)
// `channels` goes into the name as well as into the template argument, so it has to be a plain
// number.
#define FLAT(type, T, channels)                                                                                \
  FLAT_BORDER(ryxiDilateBorder_##type##_C##channels##R, MorphOp::Dilation, T, channels, const T*, borderValue) \
  FLAT_BORDER(ryxiErodeBorder_##type##_C##channels##R, MorphOp::Erosion, T, channels, const T*, borderValue)   \
  FLAT_L(ryxiDilate_##type##_C##channels##R_L, MorphOp::Dilation, T, channels)                                 \
  FLAT_L(ryxiErode_##type##_C##channels##R_L, MorphOp::Erosion, T, channels)
// The element type also decides about work in place: 16-bit signed elements refuse it for both
// operations, 16-bit unsigned ones only for erosions.
FLAT_C1(8u, std::uint8_t)
FLAT_C1(16u, std::uint16_t)
FLAT_C1(16s, std::int16_t)
FLAT_C1(32f, float)
FLAT(8u, std::uint8_t, 3)
FLAT(8u, std::uint8_t, 4)
FLAT(32f, float, 3)
FLAT(32f, float, 4)
