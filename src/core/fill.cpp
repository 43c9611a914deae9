/*
 * Tests the arguments, then fills a region row by row with FillRun, which gets the address of the
 * caller's value as its pixel.
 */
#include "core/fill.h"

#include "core/check.h"
#include "core/memory.h"

namespace ryxcv {
namespace {

template <std::size_t kPixelBytes>
Status FillImage(const void* pixel, void* dst, std::ptrdiff_t step, ImageSize size) {
  if (AnyNull(dst)) return ErrNullPtr;
  if (IsEmpty(size)) return ErrSize;
  // The product is a size_t: 1200000000 pixels of 2 bytes make 2400000000, more than an int holds.
  const std::size_t rowBytes = size.width * kPixelBytes;
  for (int y = 0; y < size.height; ++y) FillRun<kPixelBytes>(pixel, AddBytes(dst, y * step), rowBytes);
  return StatusOk;
}

}  // namespace

Status FillImage_8u(std::uint8_t value, void* dst, int dstStep, ImageSize size) {
  return FillImage<1>(&value, dst, dstStep, size);
}
Status FillImage_16s(std::uint16_t bits, void* dst, int dstStep, ImageSize size) {
  return FillImage<2>(&bits, dst, dstStep, size);
}

}  // namespace ryxcv
