// The tracking of points through two pyramids, from the coarsest level to the finest.
//
// Small levels are differentiated as a whole, and all points are followed on one before the next. On the larger levels
// each window gets derivatives of its own, and one point after the other is followed down to level 0. Points that
// are tracked in place go this second way on all levels: a guess that is stored between two would overwrite its point.
#include <algorithm>
#include <cmath>

#include "core/check.h"
#include "core/scratch.h"
#include "motion/flow/follow.h"
#include "motion/flow/state.h"
#include "ryxcv/pyramid.h"

namespace ryxcv {
namespace {

template <class T>
constexpr DataType kDataType = sizeof(T) == 1   ? DataType8u
                               : sizeof(T) == 2 ? DataType16u
                                                : DataType32f;

template <class T>
Status CheckLevels(const PyramidRecord& first, const PyramidRecord& second, int maxLev) {
  if (maxLev > first.topLevel || maxLev > second.topLevel) return ErrBadArg;
  for (int i = 0; i <= maxLev; ++i) {
    const ImageSize size = first.pSizes[i], other = second.pSizes[i];
    if (other.width < size.width || other.height < size.height) return ErrSize;
    for (const PyramidRecord* pyramid : {&first, &second}) {
      if (AnyNull(pyramid->pImages[i])) return ErrNullPtr;
      if (StepTooShort(pyramid->pSteps[i], size.width, sizeof(T))) return ErrStep;
      if (StepSplitsElement(pyramid->pSteps[i], sizeof(T))) return ErrStepMultiple;
    }
  }
  return StatusOk;
}

// The arrays of a call: one element for each point.
struct Points {
  const ImagePoint32f* pPrev;
  ImagePoint32f* pNext;
  std::int8_t* pStatus;
  float* pError;
  int count;
};

template <class T>
struct Tracker {
  using Pixel = WindowPixel<T>;

  const PyramidRecord &first, &second;
  const Points& points;
  const FlowLimits& limits;
  const FlowWindows<Pixel>& windows;

  FlowLevel<T> Level(int i, const Derivatives<Pixel>& derivatives) const {
    return {static_cast<const T*>(first.pImages[i]),
            static_cast<const T*>(second.pImages[i]),
            first.pSteps[i],
            second.pSteps[i],
            first.pSizes[i],
            first.pScales[i],
            derivatives};
  }

  // Follows point i on a level. The status tells the level, or the one above it where the point is lost.
  bool FollowOn(int number, const FlowLevel<T>& level, int i, ImagePoint32f& guess, Part& part) const {
    Outcome outcome = Follow(level, points.pPrev[i] * level.scale, guess, limits, windows, part);
    // A place that is not a number is outside. On coarser levels, the next one finds that.
    if (number == 0 && std::isunordered(guess.x, guess.y)) outcome = Outcome::Outside;
    const bool found = outcome == Outcome::Found;
    points.pStatus[i] = static_cast<std::int8_t>(found ? number : number + 1);
    if (!found) points.pError[i] = 0;
    if (outcome == Outcome::Outside) points.pNext[i] = guess / level.scale;
    return found;
  }
  void StoreError(int i, const Part& part) const {
    points.pError[i] = static_cast<float>(MeanDifference(windows, part) * (sizeof(T) == 1 ? 0.0078125 : 1));
  }

  void FollowAllOn(int number, const Derivatives<Pixel>& derivatives) const {
    const FlowLevel<T> level = Level(number, derivatives);
    for (int i = 0; i < points.count; ++i) {
      if (points.pStatus[i] != number + 1) continue;
      ImagePoint32f guess = points.pNext[i] * level.scale;
      Part part;
      if (!FollowOn(number, level, i, guess, part)) continue;
      points.pNext[i] = guess / level.scale;
      StoreError(i, part);
    }
  }

  void FollowEachDownFrom(int coarsest) const {
    const double rate = coarsest > 0 ? 1 / first.pScales[1] : 1;
    for (int i = 0; i < points.count; ++i) {
      if (points.pStatus[i] != coarsest + 1) continue;
      ImagePoint32f guess = points.pNext[i] * first.pScales[coarsest];
      Part part;
      int number = coarsest;
      while (FollowOn(number, Level(number, {}), i, guess, part) && number > 0) {
        guess = guess * rate;
        --number;
      }
      if (points.pStatus[i] != 0) continue;
      points.pNext[i] = guess;
      StoreError(i, part);
    }
  }
};

template <class T>
Status Track(const PyramidRecord* pPyr1, const PyramidRecord* pPyr2, const Points& points, int winSize, int maxLev,
             const FlowLimits& limits, OpticalFlowPyrLKState* pState) {
  if (AnyNull(pPyr1, pPyr2, pState) || AnyNull(points.pPrev, points.pNext, points.pStatus, points.pError))
    return ErrNullPtr;
  if (points.count < 1 || winSize < 1 || winSize != pState->winSize) return ErrSize;
  if (maxLev < 0 || limits.maxIter < 1 || limits.threshold < 0) return ErrBadArg;
  if (pState->dataType != kDataType<T>) return ErrContextMismatch;
  if (maxLev + 1 > INT8_MAX) return ErrBadArg;  // a status could not tell them
  if (const Status status = CheckLevels<T>(*pPyr1, *pPyr2, maxLev)) return status;

  const ImageSize bound = {pState->roiWidth, pState->roiHeight};
  int stateSize = 0;
  if (const Status status = ryxiOpticalFlowPyrLKGetSize(winSize, bound, pState->dataType, 0, &stateSize)) return status;
  Scratch scratch(pState + 1, stateSize - sizeof(*pState));
  const FlowWindows<WindowPixel<T>> windows(winSize, scratch);
  const LevelAreas<T> areas(bound, scratch);
  if (!scratch.Fits()) return ErrSize;

  const Tracker<T> tracker = {*pPyr1, *pPyr2, points, limits, windows};
  std::fill_n(points.pStatus, points.count, static_cast<std::int8_t>(maxLev + 1));
  int level = maxLev;
  for (; level >= 0 && points.pPrev != points.pNext; --level) {
    const ImageSize size = pPyr1->pSizes[level];
    if (size.width >= bound.width || size.height >= bound.height) break;
    DeriveLevel(static_cast<const T*>(pPyr1->pImages[level]), pPyr1->pSteps[level], size, areas);
    tracker.FollowAllOn(level, areas.derivatives);
  }
  if (level >= 0) tracker.FollowEachDownFrom(level);
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

#define TRACK(name, T)                                                                                               \
  Status RYXCV_CALL name(const PyramidRecord* pPyr1, const PyramidRecord* pPyr2, const ImagePoint32f* pPrev,         \
                         ImagePoint32f* pNext, int8_t* pStatus, float* pError, int numFeat, int winSize, int maxLev, \
                         int maxIter, float threshold, OpticalFlowPyrLKState* pState) {                              \
    return Track<T>(pPyr1, pPyr2, {pPrev, pNext, pStatus, pError, numFeat}, winSize, maxLev, {maxIter, threshold},   \
                    pState);                                                                                         \
  }
TRACK(ryxiOpticalFlowPyrLK_8u_C1R, std::uint8_t)
TRACK(ryxiOpticalFlowPyrLK_16u_C1R, std::uint16_t)
TRACK(ryxiOpticalFlowPyrLK_32f_C1R, float)
