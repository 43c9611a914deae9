// The exported dilations and erosions of images of bits.
#include "morphology/bits/bit_pass.h"
#include "morphology/flat.h"

namespace ryxcv {
namespace {

// Tests the arguments in a fixed order and returns at the first failure, so that with several bad
// ones the earliest test decides the status. MorphPass relies on these tests.
template <MorphOp kOp, class Spec>
Status DilateErode(BitPlane<const std::uint8_t> source, BitPlane<std::uint8_t> result, ImageSize roiSize,
                   BorderType borderType, const std::uint8_t* pBorderValue, const Spec* pSpec, std::uint8_t* pBuffer) {
  if (AnyNull(source.bytes, result.bytes, pSpec, pBuffer)) return ErrNullPtr;
  if (source.first < 0 || result.first < 0 || IsEmpty(roiSize)) return ErrSize;
  // Nine pixels need a step of at least (9 + 7) / 8 = 2 bytes. A negative step fails here too.
  if (StepTooShort(source, roiSize.width) || StepTooShort(result, roiSize.width)) return ErrStep;
  if (!BitBorderAccepted(borderType)) return ErrBorder;
  const bool lacksValue = LacksBorderValue(borderType, pBorderValue);
  // The order differs by operation: with equal image pointers and no border value, erosion returns
  // ErrNullPtr, but dilation ErrInPlace.
  if (kOp == MorphOp::Erosion && lacksValue) return ErrNullPtr;
  if (source.bytes == result.bytes) return ErrInPlace;
  if (lacksValue) return ErrNullPtr;
  // At(0, 0) moves whole bytes of the offset into the pointer: 19 becomes 2 bytes and first = 3.
  MorphPass<kOp>(source.At(0, 0), result.At(0, 0), roiSize, borderType, pBorderValue, *pSpec, pBuffer);
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// `pBorderValue` is an expression: &borderValue where the value is passed itself, so never null,
// or the caller's own pointer.
#define DILATE_ERODE(name, op, Value, pBorderValue, Spec)                                                          \
  Status RYXCV_CALL name(const std::uint8_t* pSrc, int srcStep, int srcBitOffset, std::uint8_t* pDst, int dstStep, \
                         int dstBitOffset, ImageSize roiSize, BorderType borderType, Value borderValue,            \
                         const Spec* pSpec, std::uint8_t* pBuffer) {                                               \
    return DilateErode<op>({pSrc, srcStep, srcBitOffset}, {pDst, dstStep, dstBitOffset}, roiSize, borderType,      \
                           pBorderValue, pSpec, pBuffer);                                                          \
  }
DILATE_ERODE(ryxiDilateBorder_1u_C1R, MorphOp::Dilation, std::uint8_t, &borderValue, MorphBinaryState)
DILATE_ERODE(ryxiErodeBorder_1u_C1R, MorphOp::Erosion, std::uint8_t, &borderValue, MorphBinaryState)
DILATE_ERODE(ryxiDilate_1u_C1R_L, MorphOp::Dilation, const std::uint8_t*, borderValue, MorphSpecL)
DILATE_ERODE(ryxiErode_1u_C1R_L, MorphOp::Erosion, const std::uint8_t*, borderValue, MorphSpecL)
