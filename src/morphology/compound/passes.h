// The passes of an operation, and the image between them, for images of elements and for images of bits.
#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "border/border_index.h"
#include "core/memory.h"
#include "morphology/bits/bit_pass.h"
#include "morphology/compound/difference.h"
#include "morphology/compound/plan.h"
#include "morphology/driver.h"

namespace ryxcv {

// An image of elements, as a BitPlane is one of bits.
template <class T>
struct ElementPlane {
  using Mask = MorphologyBorderSpec;
  // The pixel at (0, 0) of this plane, which needn't be the start of an allocation: after At it
  // may lie inside a larger image or before the region.
  T* first;
  int step;  // in bytes
  int channels;

  // Both coordinates may be negative, as when OpenOrClose steps back to the pixels beside a
  // region. With three channels of floats and a step of 64, At(2, 1) lies 64 + 2 * 3 * 4 = 88
  // bytes on.
  ElementPlane At(std::ptrdiff_t x, std::ptrdiff_t y) const {
    return {AddBytes(first, y * step) + x * channels, step, channels};
  }
};

// A border of the default kind is resolved here for each pass by itself: MorphSource fills in the
// constant that suits kOp. So both passes of an opening can be given the same kind.
template <MorphOp kOp, class From, class T>
void MorphPass(ElementPlane<From> source, ElementPlane<T> result, ImageSize roiSize, BorderType borderType,
               const T* pBorderValue, const MorphologyBorderSpec& mask, std::uint8_t* pBuffer) {
  MorphBorderDriver<kOp, T>(
      MorphSource<kOp, T>(source.first, source.step, roiSize, source.channels, borderType, pBorderValue), result.first,
      result.step, mask, pBuffer);
}

// An image like `image` in the buffer. The work memory of the passes lies behind it.
template <class T>
ElementPlane<T> PlaneInBuffer(ElementPlane<T> image, int width, bool packed, std::uint8_t* pBuffer) {
  const int rowBytes = width * image.channels * static_cast<int>(sizeof(T));
  // Ten pixels of three floats take 120 bytes: that is the step if packed, otherwise it is rounded
  // up to 128.
  return {reinterpret_cast<T*>(pBuffer), packed ? rowBytes : (rowBytes + 31) / 32 * 32, image.channels};
}
inline BitPlane<std::uint8_t> PlaneInBuffer(BitPlane<std::uint8_t>, int width, bool, std::uint8_t* pBuffer) {
  // Rows of bits start at bit 0 of a byte and are never padded further: ten pixels take two bytes.
  return {pBuffer, (width + 7) / 8, 0};
}

// Which of the two images the other one is subtracted from. The difference takes the place of the result.
enum class Minuend { Source, Result };

// Writes over the result row by row, which SubtractRow allows for either operand.
template <Minuend kMinuend, class From, class T>
void Subtract(ElementPlane<From> source, ElementPlane<T> result, ImageSize roiSize, bool clamped) {
  for (std::ptrdiff_t y = 0; y < roiSize.height; ++y) {
    const T* const from = source.At(0, y).first;
    T* const to = result.At(0, y).first;
    const T *a = kMinuend == Minuend::Source ? from : to, *b = kMinuend == Minuend::Source ? to : from;
    // Channels don't matter to a difference, so a row is one run of elements. The width is widened
    // first to keep the product out of int.
    const std::ptrdiff_t n = std::ptrdiff_t{roiSize.width} * result.channels;
    clamped ? SubtractRow<true>(a, b, to, n) : SubtractRow<false>(a, b, to, n);
  }
}
template <Minuend kMinuend, class From>
void Subtract(BitPlane<From> source, BitPlane<std::uint8_t> result, ImageSize roiSize, bool) {
  for (std::ptrdiff_t y = 0; y < roiSize.height; ++y)
    MapBits(source.At(0, y).bytes, source.first, result.At(0, y).bytes, result.first, roiSize.width,
            [](auto from, auto to) { return kMinuend == Minuend::Source ? from & ~to : to & ~from; });
}

template <MorphOp kFirst, class SourcePlane, class ResultPlane, class Value>
void OpenOrClose(SourcePlane source, ResultPlane result, ImageSize roiSize, const Plan& plan, const Value* pBorderValue,
                 const typename ResultPlane::Mask& firstMask, const typename ResultPlane::Mask& secondMask,
                 std::uint8_t* pBuffer) {
  const Border border(plan.second);
  // The image between the passes grows by the second mask's reach on each side that the plan's
  // second word puts in memory. A 3x3 mask anchored at its centre turns a region of 10x8 into
  // 12x10 if all four do. Without _L that word names no sides, and the size stays the same.
  const int left = border.left ? secondMask.anchorX : 0, above = border.above ? secondMask.anchorY : 0;
  const int right = border.right ? secondMask.maskWidth - 1 - secondMask.anchorX : 0;
  const int below = border.below ? secondMask.maskHeight - 1 - secondMask.anchorY : 0;
  const ImageSize size = {left + roiSize.width + right, above + roiSize.height + below};

  const ResultPlane between = PlaneInBuffer(result, size.width, plan.packed, pBuffer);
  std::uint8_t* const work = pBuffer + std::ptrdiff_t{between.step} * size.height;
  // The first pass starts as far outside the region as the image has grown, so those source pixels
  // must be readable.
  MorphPass<kFirst>(source.At(-left, -above), between, size, plan.first, pBorderValue, firstMask, work);
  // Skips the margin again, which this pass then reads as its surroundings. The first pass is
  // done, so its work memory can be used once more.
  MorphPass<Opposite(kFirst)>(between.At(left, above), result, roiSize, plan.second, pBorderValue, secondMask, work);
}

template <class SourcePlane, class ResultPlane, class Value>
void MorphGradient(SourcePlane source, ResultPlane result, ImageSize roiSize, BorderType borderType,
                   const Value* pBorderValue, const typename ResultPlane::Mask& dilationMask,
                   const typename ResultPlane::Mask& erosionMask, bool clamped, std::uint8_t* pBuffer) {
  const ResultPlane eroded = PlaneInBuffer(result, roiSize.width, false, pBuffer);
  std::uint8_t* const work = pBuffer + std::ptrdiff_t{eroded.step} * roiSize.height;
  // The dilation comes last: the border value may lie in the result.
  MorphPass<MorphOp::Erosion>(source, eroded, roiSize, borderType, pBorderValue, erosionMask, work);
  MorphPass<MorphOp::Dilation>(source, result, roiSize, borderType, pBorderValue, dilationMask, work);
  // The result holds the dilation by now: 9 there and 2 in the erosion leave 7.
  Subtract<Minuend::Result>(eroded, result, roiSize, clamped);
}

}  // namespace ryxcv
