// The size queries and Init functions of flat morphology.
#include "core/check.h"
#include "morphology/binary_state.h"
#include "morphology/sizes.h"
#include "morphology/structuring_element.h"

namespace ryxcv {
namespace {

// An empty mask has to be refused before the size formulas see it: OddSides would turn a side of 0
// into 1 and give a plausible size.
bool AnyEmpty(ImageSize roiSize, ImageSize maskSize) { return IsEmpty(roiSize) || IsEmpty(maskSize); }

template <DataType kDataType, int kChannels>
Status GetSize(ImageSize roiSize, ImageSize maskSize, int* pSpecSize, int* pBufferSize) {
  // Pointers come before sizes, so a call that is wrong in both gets ErrNullPtr. On either error
  // nothing is stored.
  if (AnyNull(pSpecSize, pBufferSize)) return ErrNullPtr;
  if (AnyEmpty(roiSize, maskSize)) return ErrSize;
  // Only the buffer depends on the region, type and channels. A 4x2 mask counts as 5x3, so its
  // record takes (5 * 5 + 4) * 3 + 96 = 183 bytes. For 10x10 bytes of one channel and a 3x3 mask,
  // the buffer is 64 for the strip, 144 for the ring and 64 more, 272 in all.
  return StoreSize(MorphologyBorderSpecSize(maskSize), pSpecSize,
                   MorphologyBorderBufferSize(roiSize, maskSize, kDataType, kChannels), pBufferSize);
}

// The region and the buffer are tested, but not used.
Status Init(ImageSize roiSize, const std::uint8_t* pMask, ImageSize maskSize, MorphologyBorderSpec* pSpec,
            const std::uint8_t* pBuffer) {
  if (AnyNull(pMask, pSpec, pBuffer)) return ErrNullPtr;
  if (AnyEmpty(roiSize, maskSize)) return ErrSize;
  // The mask, its runs and their columns are written behind the struct, so pSpec must have all the
  // bytes that GetSize reports for this maskSize. The mask is copied, with its elements in their
  // given order.
  AnalyzeMorphMask(pMask, maskSize, false, pSpec);
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// The type and the channels reach GetSize alone. Init is the same for each form, so equal masks
// give equal records.
#define SPECIFICATION(form, dataType, channels)                                                                       \
  Status RYXCV_CALL ryxiMorphologyBorderGetSize_##form(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,         \
                                                       int* pBufferSize) {                                            \
    return GetSize<dataType, channels>(roiSize, maskSize, pSpecSize, pBufferSize);                                    \
  }                                                                                                                   \
  Status RYXCV_CALL ryxiMorphologyBorderInit_##form(ImageSize roiSize, const std::uint8_t* pMask, ImageSize maskSize, \
                                                    MorphologyBorderSpec* pSpec, std::uint8_t* pBuffer) {             \
    return Init(roiSize, pMask, maskSize, pSpec, pBuffer);                                                            \
  }
SPECIFICATION(8u_C1R, DataType8u, 1)
SPECIFICATION(8u_C3R, DataType8u, 3)
SPECIFICATION(8u_C4R, DataType8u, 4)
SPECIFICATION(16u_C1R, DataType16u, 1)
SPECIFICATION(16s_C1R, DataType16s, 1)
SPECIFICATION(32f_C1R, DataType32f, 1)
SPECIFICATION(32f_C3R, DataType32f, 3)
SPECIFICATION(32f_C4R, DataType32f, 4)

Status RYXCV_CALL ryxiMorphologyBorderGetSize_1u_C1R(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,
                                                     int* pBufferSize) {
  if (AnyNull(pSpecSize, pBufferSize)) return ErrNullPtr;
  if (AnyEmpty(roiSize, maskSize)) return ErrSize;
  // Here even sides stay: a 4x2 mask takes 16 * 3 + 96 = 144 bytes. The buffer grows with the
  // region's width, but not with its height.
  return StoreSize(MorphBinaryStateSize(maskSize), pSpecSize, MorphBinarySizes(roiSize.width, maskSize), pBufferSize);
}
Status RYXCV_CALL ryxiMorphologyBorderInit_1u_C1R(ImageSize roiSize, const std::uint8_t* pMask, ImageSize maskSize,
                                                  MorphBinaryState* pState, std::uint8_t* pBuffer) {
  if (AnyNull(pMask, pState, pBuffer)) return ErrNullPtr;
  if (AnyEmpty(roiSize, maskSize)) return ErrSize;
  // The buffer must not be null, although the building gets neither it nor the region.
  BuildMorphBinaryState(pMask, maskSize, false, pState);
  return StatusOk;
}

// Dilation and erosion share their records for all types.

Status RYXCV_CALL ryxiErodeGetSpecSize_L(ImageSize roiSize, ImageSize maskSize, int* pSpecSize) {
  if (AnyNull(pSpecSize)) return ErrNullPtr;
  if (AnyEmpty(roiSize, maskSize)) return ErrSize;
  // No type is asked for, because the record holds both the form for bits and the one for all
  // other types.
  return StoreSize(MorphSpecSize_L(roiSize, maskSize), pSpecSize);
}
Status RYXCV_CALL ryxiErodeGetBufferSize_L(ImageSize roiSize, ImageSize maskSize, DataType dataType, int numChannels,
                                           int* pBufferSize) {
  if (AnyNull(pBufferSize)) return ErrNullPtr;
  // ElementBytes counts one byte for a type it does not know, so unknown types must be stopped
  // before the size is computed. StatusOk is zero and passes on.
  if (const Status status = CheckSizes_L(roiSize, maskSize, dataType, numChannels)) return status;
  // This is the larger of the two needs, even when the type is known to be bits or not.
  return StoreSize(MorphBufferSize_L(roiSize, maskSize, dataType, numChannels), pBufferSize);
}
Status RYXCV_CALL ryxiErodeInit_L(ImageSize roiSize, const std::uint8_t* pMask, ImageSize maskSize, MorphSpecL* pSpec) {
  if (AnyNull(pMask, pSpec)) return ErrNullPtr;
  if (AnyEmpty(roiSize, maskSize)) return ErrSize;
  // Writes the two offsets first, then both records at them. MorphSpecL later converts to
  // whichever one a function takes.
  BuildMorphSpecL(pMask, maskSize, false, pSpec);
  return StatusOk;
}

Status RYXCV_CALL ryxiDilateGetSpecSize_L(ImageSize roiSize, ImageSize maskSize, int* pSpecSize) {
  return ryxiErodeGetSpecSize_L(roiSize, maskSize, pSpecSize);
}
Status RYXCV_CALL ryxiDilateGetBufferSize_L(ImageSize roiSize, ImageSize maskSize, DataType dataType, int numChannels,
                                            int* pBufferSize) {
  return ryxiErodeGetBufferSize_L(roiSize, maskSize, dataType, numChannels, pBufferSize);
}
Status RYXCV_CALL ryxiDilateInit_L(ImageSize roiSize, const std::uint8_t* pMask, ImageSize maskSize,
                                   MorphSpecL* pSpec) {
  // The mask is not turned for dilation here either, so this record equals the one for erosion.
  return ryxiErodeInit_L(roiSize, pMask, maskSize, pSpec);
}
