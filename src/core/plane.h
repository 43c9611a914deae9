// An image in memory, and the tests that most functions begin with:
//
//   if (const Status status = CheckPlanes(roiSize, Plane{pSrc, srcStep}, Plane{pDst, dstStep})) return status;
//
// Functions that answer in another order have their tests written out.
#pragma once

#include <cstddef>

#include "core/check.h"
#include "core/memory.h"
#include "ryxcv/types.h"

namespace ryxcv {

// An image: its first element, and the bytes from one row to the next.
template <class T, int kChannels = 1>
struct Plane {
  static constexpr std::size_t kPixelBytes = kChannels * sizeof(T);

  T* elements;
  int step;

  T* Row(std::ptrdiff_t y) const { return AddBytes(elements, y * step); }
};
template <class T>
Plane(T*, int) -> Plane<T>;

template <class... T, int... kChannels>
Status CheckPlanes(ImageSize size, const Plane<T, kChannels>&... planes) {
  if (AnyNull(planes.elements...)) return ErrNullPtr;
  if (IsEmpty(size)) return ErrSize;
  if ((StepTooShort(planes.step, size.width, planes.kPixelBytes) || ...)) return ErrStep;
  if ((StepSplitsElement(planes.step, sizeof(T)) || ...)) return ErrStepMultiple;
  return StatusOk;
}

}  // namespace ryxcv
