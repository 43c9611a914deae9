// The exported functions that run a classifier stage: their argument checks, and the walk over the mask.
#include <algorithm>
#include <cstring>

#include "core/plane.h"
#include "haar/stage.h"

namespace ryxcv {
namespace {

// Candidates come in blocks of one or four positions. Returns how many of them are left.
template <class Lanes, class Number, class... Arguments>
int Judge(std::uint8_t* mask, Number threshold, const Arguments&... arguments) {
  // The type of `sums` decides how many positions are judged: 16 bytes of a four-byte Number make
  // four, 4 bytes make one. The sums are copied to an array so that both cases share the loop
  // below.
  const auto sums = StageSum<Lanes>(arguments...);
  constexpr int kPositions = sizeof(sums) / sizeof(Number);
  Number sum[kPositions];
  std::memcpy(sum, &sums, sizeof(sums));
  int left = 0;
  for (int i = 0; i < kPositions; ++i) {
    // A sum equal to the threshold passes, and so does a NaN, since the comparison is then false.
    // A survivor keeps the mask value it had, be it 1 or 255. A position that was 0 already stays
    // 0 whatever its sum, so a block of four may hold rejected positions without reviving or
    // counting them.
    mask[i] = threshold > sum[i] ? 0 : mask[i];
    left += mask[i] != 0;
  }
  return left;
}

// The plain functions read pSrc for all features: they pass it for pTilt, too.
template <class Element, class Number>
Status Apply(bool mixed, const Element* pSrc, int srcStep, const Element* pTilt, int tiltStep, const Number* pNorm,
             int normStep, std::uint8_t* pMask, int maskStep, ImageSize size, int* pPositive, Number threshold,
             const HaarClassifierState* pState, int scaleFactor = 0) {
  // These two are no planes, so they are tested apart from CheckPlanes, and before the state is
  // read below.
  if (AnyNull(pPositive, pState)) return ErrNullPtr;
  if (const Status status = CheckPlanes(size, Plane{pSrc, srcStep}, Plane{pTilt, tiltStep}, Plane{pNorm, normStep},
                                        Plane{pMask, maskStep}))
    return status;
  // Sums can be scaled up but not down: 0 and negative factors pass.
  if (scaleFactor > 0) return ErrBadArg;
  // Init stores the end of its records here, which lies behind a header of 52 bytes, so a state it
  // has filled never has 0.
  if (!mixed && pState->scratch == 0) return ErrNullPtr;

  // A factor of -3 gives a shift of 3, and -100 gives 64. The bound also keeps INT32_MIN from
  // being negated, which would overflow.
  const int shift = -std::max(scaleFactor, -64);
  // Steps count bytes, strides count elements: a step of 640 is a stride of 160 for four-byte
  // elements. The cast keeps the division signed.
  const std::ptrdiff_t stride = srcStep / std::ptrdiff_t{sizeof(Element)};
  const std::ptrdiff_t tiltStride = tiltStep / std::ptrdiff_t{sizeof(Element)};
  // A tilted integral image has one row and one column more in front.
  if (mixed) pTilt += tiltStride + 1;
  // Wider than the caller's int where pointers have 64 bits, so a huge mask cannot overflow the
  // count. It is cut to INT32_MAX when stored.
  std::ptrdiff_t positive = 0;
  for (std::ptrdiff_t y = 0; y < size.height; ++y) {
    std::uint8_t* const mask = pMask + y * maskStep;
    // `lanes` is passed for its type alone. The mask is read and written in place, so the next
    // stage called with it starts from the survivors of this one.
    const auto judge = [&](auto lanes, std::ptrdiff_t x) {
      // The upright origin comes first, the tilted one second. pNorm moves down by bytes and then
      // right by elements, hence AddBytes around the row offset only.
      const Origin<Element> origins[] = {{pSrc + y * stride + x, stride}, {pTilt + y * tiltStride + x, tiltStride}};
      return Judge<decltype(lanes)>(mask + x, threshold, pState, origins, AddBytes(pNorm, y * normStep) + x, shift);
    };
    // Declared outside the loop, since the single positions go on where the blocks stop: a width
    // of 10 gives blocks at 0 and 4, then 8 and 9 alone.
    std::ptrdiff_t x = 0;
    for (; x + 4 <= size.width; x += 4) {
      // Few are left after the first stages.
      while (x + 20 <= size.width && (LoadAs<std::uint64_t>(mask + x) | LoadAs<std::uint64_t>(mask + x + 8)) == 0)
        x += 16;
      // The skip above asks for 20 positions though it passes 16, so four are still in the row
      // here. With an empty mask 40 wide, x goes from 0 to 16 to 32 and stops, as 52 is more than
      // 40.
      if (LoadAs<std::uint32_t>(mask + x) != 0) positive += judge(Four{}, x);
    }
    // At most three positions are left, too few for a load of four mask bytes within the row.
    for (; x < size.width; ++x)
      if (mask[x] != 0) positive += judge(One{}, x);
  }
  *pPositive = static_cast<int>(std::min<std::ptrdiff_t>(positive, INT32_MAX));
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// Norms and threshold are floats for both element types, so the sums are compared as floats. The
// scale factor keeps its default of 0, which means no shift.
#define APPLY(name, Element)                                                                                           \
  Status RYXCV_CALL name(const Element* pSrc, int srcStep, const float* pNorm, int normStep, uint8_t* pMask,           \
                         int maskStep, ImageSize roiSize, int* pPositive, float threshold,                             \
                         const HaarClassifierState* pState) {                                                          \
    return Apply(false, pSrc, srcStep, pSrc, srcStep, pNorm, normStep, pMask, maskStep, roiSize, pPositive, threshold, \
                 pState);                                                                                              \
  }
APPLY(ryxiApplyHaarClassifier_32f_C1R, float)
APPLY(ryxiApplyHaarClassifier_32s32f_C1R, int32_t)

#define APPLY_MIXED(name, Element)                                                                                 \
  Status RYXCV_CALL name(const Element* pSrc, int srcStep, const Element* pTilt, int tiltStep, const float* pNorm, \
                         int normStep, uint8_t* pMask, int maskStep, ImageSize roiSize, int* pPositive,            \
                         float threshold, const HaarClassifierState* pState) {                                     \
    return Apply(true, pSrc, srcStep, pTilt, tiltStep, pNorm, normStep, pMask, maskStep, roiSize, pPositive,       \
                 threshold, pState);                                                                               \
  }
APPLY_MIXED(ryxiApplyMixedHaarClassifier_32f_C1R, float)
APPLY_MIXED(ryxiApplyMixedHaarClassifier_32s32f_C1R, int32_t)

Status RYXCV_CALL ryxiApplyHaarClassifier_32s_C1RSfs(const int32_t* pSrc, int srcStep, const int32_t* pNorm,
                                                     int normStep, uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                     int* pPositive, int32_t threshold,
                                                     const HaarClassifierState* pState, int scaleFactor) {
  // Number is int32_t here, so norms, sums and threshold are integers, and the caller's scale
  // factor takes effect.
  return Apply(false, pSrc, srcStep, pSrc, srcStep, pNorm, normStep, pMask, maskStep, roiSize, pPositive, threshold,
               pState, scaleFactor);
}
Status RYXCV_CALL ryxiApplyMixedHaarClassifier_32s_C1RSfs(const int32_t* pSrc, int srcStep, const int32_t* pTilt,
                                                          int tiltStep, const int32_t* pNorm, int normStep,
                                                          uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                          int* pPositive, int32_t threshold,
                                                          const HaarClassifierState* pState, int scaleFactor) {
  return Apply(true, pSrc, srcStep, pTilt, tiltStep, pNorm, normStep, pMask, maskStep, roiSize, pPositive, threshold,
               pState, scaleFactor);
}
