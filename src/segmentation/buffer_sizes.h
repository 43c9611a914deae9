// The bytes of the work buffers. The functions need less; the numbers are kept, since callers may have stored them.
#pragma once

#include "core/check.h"

namespace ryxcv {

constexpr ByteCount FillBytes(ImageSize size) { return ByteCount(6) * size.width * size.height + 32; }

constexpr ByteCount GradientFillBytes(ImageSize size) {
  return (ByteCount(size.width) + 2) * (ByteCount(size.height) + 2) + ByteCount(16) * size.width * size.height + 64;
}

constexpr ByteCount SpecklesBytes(ImageSize size) { return ByteCount(13) * size.width * size.height + 64; }

// The larger of what the floods by level and by distance need.
template <class Label>
constexpr ByteCount WatershedBytes(ImageSize size) {
  const ByteCount width = size.width, height = size.height;
  const ByteCount byLevel = width * height * 12 + (width + 2) * (height + 2) * sizeof(Label) + 36;
  const ByteCount byDistance = RoundUp(width * ByteCount(sizeof(Label)), 32) * (height * 6 + 2) + height + 66;
  return byLevel.value() > byDistance.value() ? byLevel : byDistance;
}

constexpr ByteCount FloatWatershedBytes(ImageSize size) {
  return RoundUp(ByteCount(size.width), 4) * 9 * size.height + size.height + 66;
}

constexpr ByteCount GradientSegmentBytes(ImageSize size) { return ByteCount(13) * size.width * size.height + 103; }

inline Status AnswerSize(ImageSize size, int* pSize, ByteCount (*bytes)(ImageSize)) {
  if (AnyNull(pSize)) return ErrNullPtr;
  if (IsEmpty(size)) return ErrSize;
  return StoreSize(bytes(size), pSize);
}

}  // namespace ryxcv
