/*
 * Checks the arguments of two functions, for bytes and for 16-bit words, in one shared template
 * and then runs the one-channel kernel that replaces elements above the threshold.
 */
#include "spare/threshold.h"

#include "core/check.h"
#include "spare/threshold_image.h"

namespace ryxcv {
namespace {

template <class T>
Status Threshold(const T* src, int srcStep, T* dst, int dstStep, ImageSize size, T threshold, T value) {
  // The first check that fails decides the status: a null pointer together with an empty size
  // gives ErrNullPtr. Nothing is written before all three have passed.
  if (AnyNull(src, dst)) return ErrNullPtr;
  if (IsEmpty(size)) return ErrSize;
  if (srcStep < 1 || dstStep < 1) return ErrStep;
  // With Layout::C1 the threshold and the value are passed as plain numbers.
  ReplaceAbove<T, Layout::C1>(src, srcStep, dst, dstStep, size.width, size.height, threshold, value);
  return StatusOk;
}

}  // namespace

Status ThresholdToValue_8u(const std::uint8_t* src, int srcStep, std::uint8_t* dst, int dstStep, ImageSize size,
                           std::uint8_t threshold, std::uint8_t value) {
  return Threshold(src, srcStep, dst, dstStep, size, threshold, value);
}
Status ThresholdToValue_16u(const std::uint16_t* src, int srcStep, std::uint16_t* dst, int dstStep, ImageSize size,
                            std::uint16_t threshold, std::uint16_t value) {
  return Threshold(src, srcStep, dst, dstStep, size, threshold, value);
}

}  // namespace ryxcv
