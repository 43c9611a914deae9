// The argument tests that the exported functions share. An export reads as the list of its tests, in the order in which
// they are answered, and then its work:
//
//   if (AnyNull(pSrc, pDst, pBuffer)) return ErrNullPtr;
//   if (IsEmpty(roiSize)) return ErrSize;
//   if (StepTooShort(srcStep, roiSize.width, 3 * sizeof(float))) return ErrStep;
//   if (StepSplitsElement(srcStep, sizeof(float))) return ErrStepMultiple;
//   if (!BorderAccepted(borderType)) return ErrBorder;
//
// Sizes are computed as a ByteCount, which never wraps, and leave through StoreSize.
#pragma once

#include <cstddef>
#include <cstdint>

#include "ryxcv/types.h"

namespace ryxcv {

template <class... Pointer>
constexpr bool AnyNull(const Pointer*... pointers) {
  return ((pointers == nullptr) || ...);
}

constexpr bool IsEmpty(ImageSize size) { return size.width < 1 || size.height < 1; }

// Whether a step (in bytes) is shorter than a row of `width` pixels.
constexpr bool StepTooShort(int step, std::int64_t width, std::size_t pixelBytes) {
  return step < width * static_cast<std::int64_t>(pixelBytes);
}

constexpr bool StepSplitsElement(int step, std::size_t elementBytes) {
  return step % static_cast<int>(elementBytes) != 0;
}

// The border words that most filters take: replicate, mirror or constant with any in-memory flags, or BorderInMem.
constexpr bool BorderAccepted(BorderType border) {
  if (static_cast<std::uint32_t>(border) > 0xFF) return false;
  const int kind = border & 0xF;
  return border == BorderInMem || kind == BorderReplicate || kind == BorderMirror || kind == BorderConstant;
}

// A number of bytes that sticks at its largest value where a sum or a product would wrap. Operands are not negative.
class ByteCount {
 public:
  constexpr ByteCount(std::uint64_t bytes) : bytes_(bytes) {}

  constexpr std::uint64_t value() const { return bytes_; }

  friend constexpr ByteCount operator+(ByteCount a, ByteCount b) {
    std::uint64_t sum = 0;
    return __builtin_add_overflow(a.bytes_, b.bytes_, &sum) ? ByteCount(UINT64_MAX) : ByteCount(sum);
  }
  friend constexpr ByteCount operator*(ByteCount a, ByteCount b) {
    std::uint64_t product = 0;
    return __builtin_mul_overflow(a.bytes_, b.bytes_, &product) ? ByteCount(UINT64_MAX) : ByteCount(product);
  }
  friend constexpr ByteCount Larger(ByteCount a, ByteCount b) { return a.bytes_ < b.bytes_ ? b : a; }
  // Up to the next multiple of `unit`, a power of two.
  friend constexpr ByteCount RoundUp(ByteCount a, std::uint64_t unit) { return (a + (unit - 1)).bytes_ & ~(unit - 1); }

 private:
  std::uint64_t bytes_;
};

constexpr bool FitsInt(ByteCount bytes) { return bytes.value() <= INT32_MAX; }

// Answers a size query. A size that an int cannot hold is refused and nothing is written.
inline Status StoreSize(ByteCount bytes, int* pSize) {
  if (!FitsInt(bytes)) return ErrSizeTooLarge;
  *pSize = static_cast<int>(bytes.value());
  return StatusOk;
}

// The same for a query with two answers: both are written, or none.
inline Status StoreSize(ByteCount first, int* pFirst, ByteCount second, int* pSecond) {
  int checked = 0;
  if (const Status status = StoreSize(first, &checked)) return status;
  if (const Status status = StoreSize(second, pSecond)) return status;
  *pFirst = checked;
  return StatusOk;
}

}  // namespace ryxcv
