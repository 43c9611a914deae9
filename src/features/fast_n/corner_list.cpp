// Turns the images that detection has written into a list of corners.
#include "core/check.h"
#include "features/fast_n/spec.h"
#include "features/marked.h"

using namespace ryxcv;

// Walks the corner image row by row and writes a record for each marked pixel, with positions
// relative to the region. The spec tells how to read a corner byte and whether scores exist, so it
// must match the one used in detection. Fields without data become -1.
Status RYXCV_CALL ryxiFastN2DToVec_8u(const std::uint8_t* pCorner, int cornerStep, const std::uint8_t* pScore,
                                      int scoreStep, FastNCornerRecord* pDst, ImageSize roiSize, int maxLen,
                                      int* pNumCorner, const std::uint8_t* pSpec) {
  if (AnyNull(pCorner, pDst, pNumCorner, pSpec)) return ErrNullPtr;
  if (IsEmpty(roiSize) || maxLen < 0) return ErrSize;
  const FastNSpec* spec;
  if (const Status status = FindFastNSpec(pSpec, &spec)) return status;
  if (const Status status = CheckFastNOptions(spec->options, spec->orientationBins)) return status;
  const bool hasOrientation = (spec->options & FastNOrientation) != 0, hasScores = (spec->options & FastNScore) != 0;
  // A null pScore is allowed without scores, which only the spec can tell.
  if (hasScores && AnyNull(pScore)) return ErrNullPtr;

  const float degreesPerBin = hasOrientation ? 360 / static_cast<float>(spec->orientationBins) : 0;
  int count = 0;
  for (int y = 0; y < roiSize.height; ++y) {
    const std::uint8_t* const corners = AddBytes(pCorner, std::ptrdiff_t{y} * cornerStep);
    const std::uint8_t* const scores = hasScores ? AddBytes(pScore, std::ptrdiff_t{y} * scoreStep) : nullptr;
    ForMarked(corners, roiSize.width, [&](std::ptrdiff_t x) {
      // With 16 bins, byte 0x85 gives bin 5, 112.5 degrees and 1 from its top bit.
      const int bin = corners[x] & 63;
      if (count < maxLen)
        *pDst++ = {static_cast<std::int32_t>(x),
                   y,
                   corners[x] >> 7,
                   hasOrientation ? bin : -1,
                   hasOrientation ? static_cast<float>(bin) * degreesPerBin : -1,
                   hasScores ? static_cast<float>(scores[x]) : -1};
      // Counting goes on when the list is full, so the result may exceed maxLen.
      if (count < INT32_MAX) ++count;
    });
  }
  *pNumCorner = count;
  return StatusOk;
}
