// Sizes and builds the record of a FAST-N detector.
#include "features/fast_n/spec.h"

#include <cmath>

#include "core/check.h"

namespace ryxcv {
namespace {

// When several settings are wrong, this order decides which error is returned: image, then
// options, then ring. Success also means that FindRing(radius) is not null, which both callers
// rely on.
Status CheckSettings(int radius, int n, int orientationBins, int options, DataType dataType, int channels) {
  if (const Status status = CheckFastNImage(dataType, channels)) return status;
  if (const Status status = CheckFastNOptions(options, orientationBins)) return status;
  return CheckFastNRing(radius, n);
}

// Reads spec.orientationBins, so the record must be filled in first. Writes 2 * points + 1 floats.
void FillTable(FastNSpec& spec, int points) {
  float* const table = spec.Table();
  for (int i = 0; i < points; ++i) {
    const double angle = RingAngle(points, i);
    table[i] = static_cast<float>(std::sin(angle));
    table[points + i] = static_cast<float>(std::cos(angle));
  }
  // The factor is 1 / (2 pi), so 36 bins give about 5.73 per radian.
  table[2 * points] = static_cast<float>(spec.orientationBins * 0.15915494309189535);
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiFastNGetSize(ImageSize srcSize, int radius, int n, int orientationBins, int options,
                                   DataType dataType, int nChannels, int* pSpecSize) {
  if (AnyNull(pSpecSize)) return ErrNullPtr;
  if (IsEmpty(srcSize)) return ErrSize;
  // Must precede the use of FindRing's result, which is null for an unknown radius. Radius 3 has
  // 16 points and so needs 8 * 16 + 64 = 192 bytes, with or without orientation.
  if (const Status status = CheckSettings(radius, n, orientationBins, options, dataType, nChannels)) return status;
  *pSpecSize = 8 * FindRing(radius)->points + 64;
  return StatusOk;
}

Status RYXCV_CALL ryxiFastNInit(ImageSize srcSize, int radius, int n, int orientationBins, int options, float threshold,
                                DataType dataType, int nChannels, std::uint8_t* pSpec) {
  if (AnyNull(pSpec)) return ErrNullPtr;
  if (IsEmpty(srcSize)) return ErrSize;
  // A NaN passes this test and is dealt with below.
  if (threshold < 0) return ErrThreshold;
  if (const Status status = CheckSettings(radius, n, orientationBins, options, dataType, nChannels)) return status;

  // Starting from pSpec + 1 keeps the first byte free for the distance, which is 1 to 8.
  FastNSpec& spec = *reinterpret_cast<FastNSpec*>(AlignUp(pSpec + 1, 8));
  *pSpec = static_cast<std::uint8_t>(reinterpret_cast<std::uint8_t*>(&spec) - pSpec);
  // A threshold that no int holds is one that no difference exceeds. So is a NaN.
  const int intThreshold = threshold < 0x1p31f ? static_cast<int>(threshold) : INT32_MAX;
  spec = {kFastNKind, dataType, nChannels, srcSize, radius, n, orientationBins, options, threshold, intThreshold};
  // Without this option the table stays unwritten.
  if ((options & FastNOrientation) != 0) FillTable(spec, FindRing(radius)->points);
  return StatusOk;
}

// Callers may have stored this number, so it is kept, although less is needed.
Status RYXCV_CALL ryxiFastNGetBufferSize(const std::uint8_t* pSpec, ImageSize roiSize, int* pBufferSize) {
  if (AnyNull(pSpec, pBufferSize)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  // The height has no influence: a width of 640 gives 640 * 6 + 636 = 4476 bytes.
  return StoreSize(ByteCount(roiSize.width) * 6 + 636, pBufferSize);
}
