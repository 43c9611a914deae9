// The size queries and Init functions of operations that take two passes.
#include "morphology/two_pass.h"

#include "core/check.h"
#include "morphology/binary_state.h"
#include "morphology/sizes.h"
#include "morphology/structuring_element.h"

namespace ryxcv {
namespace {

// `passSize` has room for the record of a pass.
template <class Pass>
void BuildTwoPasses(void (*buildPass)(const std::uint8_t*, ImageSize, bool, Pass*), ByteCount passSize,
                    const std::uint8_t* pMask, ImageSize maskSize, MorphTwoPassState* pState) {
  // The header is 12 bytes, so with a passSize of 100 the first record fills bytes 12 to 111 and
  // the turned one begins at byte 112.
  const auto turnedPass = static_cast<std::uint32_t>(sizeof(MorphTwoPassState) + passSize.value());
  *pState = {turnedPass, turnedPass, 0};
  // The header has to be written before this, since SecondPass finds its place through secondPass.
  // The accessors return const references because later users just read the records; here they are
  // still being filled.
  buildPass(pMask, maskSize, false, const_cast<Pass*>(&pState->FirstPass<Pass>()));
  buildPass(pMask, maskSize, true, const_cast<Pass*>(&pState->SecondPass<Pass>()));
}

// Works out the sizes for one pass and lets TwoPassStateSize and TwoPassBufferSize turn them into
// those for both. Null pointers are reported before empty sizes, and on either error neither
// output is written.
template <DataType kDataType, int kChannels>
Status GetSize(ImageSize roiSize, ImageSize maskSize, int* pSpecSize, int* pBufferSize) {
  if (AnyNull(pSpecSize, pBufferSize)) return ErrNullPtr;
  if (IsEmpty(roiSize) || IsEmpty(maskSize)) return ErrSize;
  constexpr bool kIsBits = kDataType == DataType1u;
  // Init must choose the same size function for the same data type. It derives the place of the
  // second record from that size, and the caller has allocated what is reported here.
  const ByteCount passSize = kIsBits ? MorphBinaryStateSize(maskSize) : MorphologyBorderSpecSize(maskSize);
  const ByteCount passBufferSize = kIsBits ? MorphBinarySizes(roiSize.width, maskSize)
                                           : MorphologyBorderBufferSize(roiSize, maskSize, kDataType, kChannels);
  return StoreSize(TwoPassStateSize(maskSize, passSize), pSpecSize,
                   TwoPassBufferSize(Enlarged(roiSize, maskSize), kDataType, kChannels, passBufferSize), pBufferSize);
}

// The region and the buffer are tested, but not used.
template <DataType kDataType>
Status Init(ImageSize roiSize, const std::uint8_t* pMask, ImageSize maskSize, MorphTwoPassState* pState,
            const std::uint8_t* pBuffer) {
  // A null buffer is refused too, although nothing is written to it, so a caller has to allocate
  // it before this call.
  if (AnyNull(pMask, pState, pBuffer)) return ErrNullPtr;
  if (IsEmpty(roiSize) || IsEmpty(maskSize)) return ErrSize;
  // The builder decides the type of both records. Whoever reads them through FirstPass and
  // SecondPass must name that same type, as the state does not store which one it is.
  if constexpr (kDataType == DataType1u)
    BuildTwoPasses(BuildMorphBinaryState, MorphBinaryStateSize(maskSize), pMask, maskSize, pState);
  else
    BuildTwoPasses(AnalyzeMorphMask, MorphologyBorderSpecSize(maskSize), pMask, maskSize, pState);
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// The channels matter to the size query alone. Init distinguishes just bits from all other types,
// so 8u_C1R and 32f_C4R build the same state from the same mask, yet may need buffers of different
// sizes.
#define TWO_PASSES(form, dataType, channels)                                                                  \
  Status RYXCV_CALL ryxiMorphAdvGetSize_##form(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,         \
                                               int* pBufferSize) {                                            \
    return GetSize<dataType, channels>(roiSize, maskSize, pSpecSize, pBufferSize);                            \
  }                                                                                                           \
  Status RYXCV_CALL ryxiMorphAdvInit_##form(ImageSize roiSize, const std::uint8_t* pMask, ImageSize maskSize, \
                                            MorphTwoPassState* pState, std::uint8_t* pBuffer) {               \
    return Init<dataType>(roiSize, pMask, maskSize, pState, pBuffer);                                         \
  }
TWO_PASSES(1u_C1R, DataType1u, 1)
TWO_PASSES(8u_C1R, DataType8u, 1)
TWO_PASSES(8u_C3R, DataType8u, 3)
TWO_PASSES(8u_C4R, DataType8u, 4)
TWO_PASSES(16u_C1R, DataType16u, 1)
TWO_PASSES(16s_C1R, DataType16s, 1)
TWO_PASSES(32f_C1R, DataType32f, 1)
TWO_PASSES(32f_C3R, DataType32f, 3)
TWO_PASSES(32f_C4R, DataType32f, 4)

Status RYXCV_CALL ryxiMorphGetSpecSize_L(ImageSize roiSize, ImageSize maskSize, DataType dataType, int numChannels,
                                         int* pSpecSize) {
  if (AnyNull(pSpecSize)) return ErrNullPtr;
  if (const Status status = CheckSizes_L(roiSize, maskSize, dataType, numChannels)) return status;
  // ryxiMorphInit_L spaces its records by MorphSpecSize_L of a 1 x 1 region and the mask as given.
  // The size found here must not fall below that one, or the second record would run past the
  // memory of the caller.
  const ByteCount passSize = MorphSpecSize_L(Enlarged(roiSize, maskSize, 2), OddSides(maskSize));
  return StoreSize(TwoPassStateSize(maskSize, passSize), pSpecSize);
}

Status RYXCV_CALL ryxiMorphGetBufferSize_L(ImageSize roiSize, ImageSize maskSize, DataType dataType, int numChannels,
                                           int* pBufferSize) {
  if (AnyNull(pBufferSize)) return ErrNullPtr;
  if (const Status status = CheckSizes_L(roiSize, maskSize, dataType, numChannels)) return status;
  // A larger region can take less: its border is then made strip by strip.
  ByteCount passSize = 0;
  // Takes the largest need among the region itself and the region enlarged once and twice. If
  // these were 900, 1200 and 1000 bytes, 1200 would be kept; asking for the last alone would give
  // too little.
  for (int times = 0; times <= 2; ++times)
    passSize = Larger(passSize, MorphBufferSize_L(Enlarged(roiSize, maskSize, times), maskSize, dataType, numChannels));
  return StoreSize(TwoPassBufferSize(Enlarged(roiSize, maskSize, 2), dataType, numChannels, passSize), pBufferSize);
}

// The region, the data type and the channels are checked, but the records are built from the mask
// alone.
Status RYXCV_CALL ryxiMorphInit_L(ImageSize roiSize, const std::uint8_t* pMask, ImageSize maskSize, DataType dataType,
                                  int numChannels, MorphTwoPassState* pState) {
  if (AnyNull(pMask, pState)) return ErrNullPtr;
  if (const Status status = CheckSizes_L(roiSize, maskSize, dataType, numChannels)) return status;
  BuildTwoPasses(BuildMorphSpecL, MorphSpecSize_L({1, 1}, maskSize), pMask, maskSize, pState);
  return StatusOk;
}

// Chooses the mask of the second pass and whether clamping is left out. Call it after an Init
// function: that sets turnedPass, which is read here, and resets both choices.
Status RYXCV_CALL ryxiMorphSetMode(int mode, MorphTwoPassState* pState) {
  if (AnyNull(pState)) return ErrNullPtr;
  // An unknown bit is refused before anything is changed, so the state keeps its former mode.
  if ((mode & ~(MorphModeSameMask | MorphModeNoClamp)) != 0) return ErrMode;
  // With MorphModeSameMask the second pass uses the first record, which starts right behind the
  // header. The turned record stays where it is, and turnedPass remembers its place, so a later
  // call without that bit brings it back. Both fields are set anew by every successful call: modes
  // do not add up, and 0 restores what Init had set.
  pState->secondPass = mode & MorphModeSameMask ? sizeof(MorphTwoPassState) : pState->turnedPass;
  pState->noClamp = (mode & MorphModeNoClamp) != 0;
  return StatusOk;
}
// Both families of functions share the same header, and the mode touches nothing behind it, so the
// type of the records does not matter.
Status RYXCV_CALL ryxiMorphSetMode_L(int mode, MorphTwoPassState* pState) { return ryxiMorphSetMode(mode, pState); }
