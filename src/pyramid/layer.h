// One call of a layer operation: the image that it reads, the one that it writes, and the state.
#pragma once

#include <cstddef>

#include "border/source.h"
#include "core/check.h"
#include "core/memory.h"
#include "pyramid/level_sizes.h"
#include "pyramid/state.h"

namespace ryxcv {

template <class T>
struct LayerCall {
  Source<T> source;
  T* dst;
  std::ptrdiff_t dstStep;
  ImageSize dstSize;
  LayerState& state;

  const PyramidTap<T>* Kernel() const { return state.Kernel<PyramidTap<T>>(); }
  Scratch WorkArea() const { return state.WorkArea<PyramidTap<T>>(); }
  T* Row(std::ptrdiff_t y) const { return AddBytes(dst, y * dstStep); }
};

// The tests that both operations begin with, then run(call). The caller tests the size of the result.
template <int kChannels, class T, class Run>
Status CheckLayers(const T* pSrc, int srcStep, ImageSize srcRoi, T* pDst, int dstStep, ImageSize dstRoi,
                   LayerState* pState, Run run) {
  if (AnyNull(pSrc, pDst, pState)) return ErrNullPtr;
  if (IsEmpty(srcRoi)) return ErrSize;
  constexpr std::size_t kPixelBytes = kChannels * sizeof(T);
  if (StepTooShort(srcStep, srcRoi.width, kPixelBytes) || StepTooShort(dstStep, dstRoi.width, kPixelBytes))
    return ErrStep;
  if (StepSplitsElement(srcStep, sizeof(T)) || StepSplitsElement(dstStep, sizeof(T))) return ErrStepMultiple;
  if (!RateAccepted(pState->rate)) return ErrBadArg;
  return run(LayerCall<T>{{pSrc, srcStep, srcRoi, kChannels, Border(BorderMirror)}, pDst, dstStep, dstRoi, *pState});
}

}  // namespace ryxcv
