// The exported reconstructions, and the size of their work buffer.
#include "core/check.h"
#include "core/plane.h"
#include "morphology/reconstruct/passes.h"
#include "ryxcv/morph_reconstruct.h"

namespace ryxcv {
namespace {

// The marker is both input and result: the passes change it in place, and the mask is only read.
template <class Op, class T>
Status Reconstruct(const T* pMask, int maskStep, T* pMarker, int markerStep, ImageSize roiSize, std::uint8_t* pBuffer,
                   NormCode norm) {
  if (AnyNull(pBuffer)) return ErrNullPtr;
  if (const Status status = CheckPlanes(roiSize, Plane{pMask, maskStep}, Plane{pMarker, markerStep})) return status;
  if (norm != NormCodeInf && norm != NormCodeL1) return ErrBadArg;

  // The buffer holds one row of T from the first multiple of 16 bytes on, then a mark for each
  // row. Marks are bytes, so they can follow a row of any length. Up to 15 bytes are lost in
  // front.
  T* const row = reinterpret_cast<T*>(AlignUp(pBuffer, 16));
  // NormCodeInf lets values spread to all eight neighbours, NormCodeL1 only to the four that share
  // a side.
  const bool diagonal = norm == NormCodeInf;
  Reconstruction<Op, T>(pMask, maskStep, pMarker, markerStep, roiSize, diagonal, row,
                        reinterpret_cast<std::uint8_t*>(row + roiSize.width))
      .Run();
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// Callers may have stored these sizes, so they are kept: one row and a byte for each row would do.
Status RYXCV_CALL ryxiMorphReconstructGetBufferSize(ImageSize roiSize, DataType dataType, int numChannels,
                                                    int* pBufferSize) {
  if (AnyNull(pBufferSize)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  const ByteCount width = roiSize.width, height = roiSize.height;
  ByteCount bytes = 0;
  switch (dataType) {
    case DataType8u:
      // For 100x50 pixels this is 400 + 50 + 161 = 611 bytes, of which Reconstruct uses at most 15
      // + 100 + 50 = 165.
      bytes = width * 4 + height + 161;
      break;
    case DataType16u:
      bytes = (width * 4 + height) * 2 + 322;
      break;
    case DataType32f:
      bytes = width * 16 + height + 164;
      break;
    case DataType64f:
      bytes = width * 32 + height + 168;
      break;
    default:
      return ErrDataType;
  }
  // The data type is judged first, so an unknown type with three channels gives ErrDataType.
  if (numChannels != 1) return ErrChannels;
  return StoreSize(bytes, pBufferSize);
}

// Dilation and erosion differ only in the Op they name; T follows from the pointers. A type added
// here also needs a case in the size function above, with room for its row, the marks and the
// alignment.
#define RECONSTRUCT(type, T)                                                                                           \
  Status RYXCV_CALL ryxiMorphReconstructDilate_##type##_C1IR(const T* pMask, int maskStep, T* pMarker, int markerStep, \
                                                             ImageSize roiSize, uint8_t* pBuffer, NormCode norm) {     \
    return Reconstruct<ReconstructDilate>(pMask, maskStep, pMarker, markerStep, roiSize, pBuffer, norm);               \
  }                                                                                                                    \
  Status RYXCV_CALL ryxiMorphReconstructErode_##type##_C1IR(const T* pMask, int maskStep, T* pMarker, int markerStep,  \
                                                            ImageSize roiSize, uint8_t* pBuffer, NormCode norm) {      \
    return Reconstruct<ReconstructErode>(pMask, maskStep, pMarker, markerStep, roiSize, pBuffer, norm);                \
  }
RECONSTRUCT(8u, uint8_t)
RECONSTRUCT(16u, uint16_t)
RECONSTRUCT(32f, float)
RECONSTRUCT(64f, double)
