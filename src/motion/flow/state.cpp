// How much memory the optical flow takes, and the record at its start.
#include "motion/flow/state.h"

#include "core/check.h"
#include "features/derivative/derivative.h"

namespace ryxcv {
namespace {

bool SizesAccepted(int winSize, ImageSize roiSize) { return winSize >= 1 && !IsEmpty(roiSize); }

// The tracking needs less. The numbers are kept, since callers may have stored them.
struct SizeFormula {
  // The window area takes perWindowPixel bytes for each of (winSize + 3)² pixels, the level area
  // perLevelPixel bytes for each of (width + 5) x (height + 5). The derivative buffer counts
  // derivativeBuffers times, and fixed is added once.
  int perWindowPixel, perLevelPixel, derivativeBuffers, fixed;
  DataType levelType, derivativeType;
};
constexpr SizeFormula kBytes = {40, 4, 2, 90, DataType8u, DataType16s};
// Words ask for the same float derivative buffer as floats do, so these two rows differ only in
// perLevelPixel.
constexpr SizeFormula kWords = {48, 12, 4, 84, DataType32f, DataType32f};
constexpr SizeFormula kFloats = {48, 8, 4, 84, DataType32f, DataType32f};

template <DataType kType>
Status Init(OpticalFlowPyrLKState** ppState, ImageSize roiSize, int winSize, int hint, std::uint8_t* pStateBuf) {
  // Sizes are tested before pointers, so a call that is wrong in both ways gets ErrSize.
  if (!SizesAccepted(winSize, roiSize)) return ErrSize;
  if (AnyNull(ppState, pStateBuf)) return ErrNullPtr;
  // The state lies at the start of the caller's buffer and owns nothing: the buffer must live as
  // long as the state is used. As the record is packed, it can be written at any address. The work
  // area behind it is not touched here.
  auto* const state = reinterpret_cast<OpticalFlowPyrLKState*>(pStateBuf);
  *state = {roiSize.width, roiSize.height, 1, kType, hint, winSize};
  *ppState = state;
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// The unnamed parameter, a hint, has no influence on the size. Tracking relies on that: it calls
// this again with 0 and the recorded sizes to learn how much work area follows the record, so both
// calls must give the same number.
Status RYXCV_CALL ryxiOpticalFlowPyrLKGetSize(int winSize, ImageSize roiSize, DataType dataType, int, int* pStateSize) {
  if (!SizesAccepted(winSize, roiSize)) return ErrSize;
  if (dataType != DataType8u && dataType != DataType16u && dataType != DataType32f) return ErrDataType;
  if (AnyNull(pStateSize)) return ErrNullPtr;

  const SizeFormula formula = dataType == DataType8u ? kBytes : dataType == DataType16u ? kWords : kFloats;
  const ByteCount side = ByteCount(winSize) + 3, width = ByteCount(roiSize.width) + 5;
  // For bytes, a window of 10 and a region of 95 x 75, this is 13 * 13 * 40 + 100 * 80 * 4 =
  // 38760.
  const ByteCount areas =
      side * side * formula.perWindowPixel + width * (ByteCount(roiSize.height) + 5) * formula.perLevelPixel;
  int checked = 0, buffer = 0;  // what is checked are sizes that the next query, in ints, could not take
  if (const Status status = StoreSize(areas, &checked)) return status;
  if (const Status status = DerivScharrGetBufferSize(roiSize.width + 5, roiSize.height + 5, MaskSize3x3,
                                                     formula.levelType, formula.derivativeType, 1, &buffer))
    return status;
  // Results so far went to locals, so the returns above leave *pStateSize as it was.
  return StoreSize(areas + ByteCount(buffer) * formula.derivativeBuffers + formula.fixed, pStateSize);
}

// The three entry points differ only in the data type they record. Tracking compares it with its
// own pixel type and returns ErrContextMismatch if they differ.
Status RYXCV_CALL ryxiOpticalFlowPyrLKInit_8u_C1R(OpticalFlowPyrLKState** ppState, ImageSize roiSize, int winSize,
                                                  int hint, std::uint8_t* pStateBuf) {
  return Init<DataType8u>(ppState, roiSize, winSize, hint, pStateBuf);
}
Status RYXCV_CALL ryxiOpticalFlowPyrLKInit_16u_C1R(OpticalFlowPyrLKState** ppState, ImageSize roiSize, int winSize,
                                                   int hint, std::uint8_t* pStateBuf) {
  return Init<DataType16u>(ppState, roiSize, winSize, hint, pStateBuf);
}
Status RYXCV_CALL ryxiOpticalFlowPyrLKInit_32f_C1R(OpticalFlowPyrLKState** ppState, ImageSize roiSize, int winSize,
                                                   int hint, std::uint8_t* pStateBuf) {
  return Init<DataType32f>(ppState, roiSize, winSize, hint, pStateBuf);
}
