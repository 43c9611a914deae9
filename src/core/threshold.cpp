/*
 * Replaces the elements above a threshold by a value in one-channel images of 8 or 16 bits. Both
 * public functions pass their arguments to ReplaceAbove, which tests them and runs the kernel.
 */
#include "core/threshold.h"

#include "core/check.h"
#include "core/threshold_kernels.h"

namespace ryxcv {
namespace {

template <class T>
Status ReplaceAbove(const T* src, int srcStep, T* dst, int dstStep, ImageSize size, T threshold, T value) {
  // The order of the tests decides the answer: a null pointer with an empty size gives ErrNullPtr.
  if (AnyNull(src, dst)) return ErrNullPtr;
  if (IsEmpty(size)) return ErrSize;
  if (srcStep < 1 || dstStep < 1) return ErrStep;
  // The last argument, 1, selects Above: with threshold 100, 100 stays and 101 is replaced.
  ThresholdToValue<T, Layout::C1>(src, srcStep, dst, dstStep, size.width, size.height, threshold, value, 1);
  return StatusOk;
}

}  // namespace

Status ThresholdToValue_8u(const std::uint8_t* src, int srcStep, std::uint8_t* dst, int dstStep, ImageSize size,
                           std::uint8_t threshold, std::uint8_t value) {
  return ReplaceAbove(src, srcStep, dst, dstStep, size, threshold, value);
}
Status ThresholdToValue_16u(const std::uint16_t* src, int srcStep, std::uint16_t* dst, int dstStep, ImageSize size,
                            std::uint16_t threshold, std::uint16_t value) {
  return ReplaceAbove(src, srcStep, dst, dstStep, size, threshold, value);
}

}  // namespace ryxcv
