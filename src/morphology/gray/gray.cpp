// Dilation and erosion with weights.
//
// All weights are applied to a block of neighbouring pixels before the next one, so that the running extremes stay in
// registers.
#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "border/bordered_row.h"
#include "border/source.h"
#include "core/check.h"
#include "core/memory.h"
#include "core/plane.h"
#include "morphology/driver.h"
#include "ryxcv/morph_gray.h"

// The weights follow, row by row: a ByteWeight or a FloatWeight for each.
struct MorphGrayState {
  ImageSize maskSize;
  // For the result at (x, y), the weight at (column, row) of the mask meets the pixel at (x +
  // column - anchor.x, y + row - anchor.y).
  ImagePoint anchor;
  // DilateErode refuses a region wider or higher than this, while smaller ones may use the same
  // state.
  ImageSize largestRoi;
};

namespace ryxcv {
namespace {

struct FloatWeight {
  float added;

  FloatWeight(float weight) : added(weight) {}
  float operator()(float pixel) const { return pixel + added; }
};

// A pixel plus a weight, held in 0 … 255, in the arithmetic of bytes: the pixel is held where the sum fits, and then
// `added` wraps. With a weight of 3, pixels are held in 0 … 252.
struct ByteWeight {
  // The spare byte makes this as large as a FloatWeight, since GetSize counts four bytes for a
  // weight of either kind.
  std::uint8_t low, high, added, unused = 0;

  ByteWeight(std::int32_t weight) {
    // Weights beyond these limits would change nothing: at 255 each pixel is held at 0 and gives
    // 255, at -255 each is held at 255 and gives 0.
    weight = std::clamp(weight, -255, 255);
    low = static_cast<std::uint8_t>(std::max(-weight, 0));
    high = static_cast<std::uint8_t>(255 - std::max(weight, 0));
    // A negative weight wraps. -3 is stored as 253 with a low of 3, so pixel 10 gives 263, which
    // the cast in operator() cuts to 7, and pixel 1 is held at 3 and gives 0.
    added = static_cast<std::uint8_t>(weight);
  }
  std::uint8_t operator()(std::uint8_t pixel) const {
    return static_cast<std::uint8_t>(std::min(std::max(pixel, low), high) + added);
  }
};

// Anything but float gets a ByteWeight, so another pixel type would need a choice of its own here.
template <class T>
using WeightOf = std::conditional_t<std::is_same_v<T, float>, FloatWeight, ByteWeight>;
static_assert(sizeof(FloatWeight) == 4 && sizeof(ByteWeight) == 4);

Status GetSize(ImageSize roiSize, const void* pMask, ImageSize maskSize, int* pSize) {
  if (pMask == nullptr || pSize == nullptr) return ErrNullPtr;
  if (IsEmpty(roiSize) || IsEmpty(maskSize)) return ErrSize;
  // The weights themselves do not matter for the size. A 3x3 mask takes 4 * 9 + 28 = 64 bytes.
  return StoreSize(ByteCount(4) * maskSize.width * maskSize.height + 28, pSize);
}

template <class T, class Number>
Status Init(MorphGrayState* pState, ImageSize roiSize, const Number* pMask, ImageSize maskSize, ImagePoint anchor) {
  if (AnyNull(pMask, pState)) return ErrNullPtr;
  if (IsEmpty(roiSize) || IsEmpty(maskSize)) return ErrSize;
  if (anchor.x < 0 || anchor.x >= maskSize.width || anchor.y < 0 || anchor.y >= maskSize.height) return ErrAnchor;
  *pState = {maskSize, anchor, roiSize};
  // Each Number becomes a weight through the implicit constructors above. FoldWeights expects the
  // weights at this same place, right behind the state.
  std::copy_n(pMask, std::ptrdiff_t{maskSize.width} * maskSize.height, reinterpret_cast<WeightOf<T>*>(pState + 1));
  return StatusOk;
}

// The results of a block that starts at (x, y).
template <class Extreme, class T, std::ptrdiff_t kBlock>
void FoldWeights(const Source<T>& source, const MorphGrayState& state, std::ptrdiff_t x, std::ptrdiff_t y,
                 T (&results)[kBlock]) {
  const std::ptrdiff_t width = source.size.width, columns = state.maskSize.width;
  const auto* weight = reinterpret_cast<const WeightOf<T>*>(&state + 1);
  std::fill_n(results, kBlock, Extreme::template kIdentity<T>);
  for (std::ptrdiff_t row = 0; row < state.maskSize.height; ++row) {
    // The row can lie above or below the region by as much as the mask reaches over it, so Row has
    // to answer for the border as well.
    const T* const pixels = source.Row(y + row - state.anchor.y);
    // Where weights lie beside the region, they are applied to a copy of what stands there, as many as it has room for.
    for (std::ptrdiff_t column = 0; column < columns;) {
      const std::ptrdiff_t first = x + column - state.anchor.x;
      const T* from = pixels + first;
      std::ptrdiff_t count = columns - column;
      // At most kBlock weights share a copy, and they look at count + kBlock - 1 pixels, which is
      // less than 2 * kBlock.
      T copy[2 * kBlock];
      // The weights left in this row look at pixels first to first + count + kBlock - 2. With 200
      // bytes in a row, a block at 72 and three columns anchored at 1, that is 71 to 200, one too
      // far. A row shorter than a block always takes this way.
      if (first < 0 || first + count + kBlock - 1 > width) {
        count = std::min(count, kBlock);
        BorderedRow<T>{pixels, width, 1, source.border, nullptr}.Copy(first, first + count + kBlock - 1, copy);
        from = copy;
      }
      // This has to come before the loop below, which counts `count` down to zero. `weight` is not
      // set back for a new row, as the weights follow each other without gaps.
      column += count;
      for (; count > 0; --count, ++from, ++weight)
        for (std::ptrdiff_t i = 0; i < kBlock; ++i) results[i] = Extreme()(results[i], (*weight)(from[i]));
    }
  }
}

// Both operations add the weights and neither mirrors the mask; they differ only in the extreme
// that they keep.
template <MorphOp kOp, class T>
Status DilateErode(const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize roiSize, BorderType borderType,
                   const MorphGrayState* pState) {
  if (AnyNull(pState)) return ErrNullPtr;
  if (const Status status = CheckPlanes(roiSize, Plane{pSrc, srcStep}, Plane{pDst, dstStep})) return status;
  if (borderType != BorderReplicate) return ErrBadArg;
  if (roiSize.width > pState->largestRoi.width || roiSize.height > pState->largestRoi.height) return ErrSize;
  // Results are written while later ones still need the source pixels around them, so the planes
  // cannot be the same.
  if (pSrc == pDst) return ErrInPlace;

  const Source<T> source = {pSrc, srcStep, roiSize, 1, Border(borderType)};
  constexpr std::ptrdiff_t kBlock = 128 / sizeof(T);
  // With 200 bytes in a row, blocks start at 0 and 72, and pixels 72 to 127 are worked out twice
  // with the same result. A row shorter than a block has one block, at 0.
  const std::ptrdiff_t width = roiSize.width, last = std::max<std::ptrdiff_t>(width - kBlock, 0);
  for (std::ptrdiff_t y = 0; y < roiSize.height; ++y)
    for (std::ptrdiff_t x = 0; x < width; x += kBlock) {
      // The last block ends with the row.
      const std::ptrdiff_t first = std::min(x, last);
      T results[kBlock];
      FoldWeights<ExtremeOf<kOp>>(source, *pState, first, y, results);
      // A block is always computed whole, but in a short row only `width` results are real pixels,
      // and only these are written.
      std::copy_n(results, std::min(width, kBlock), AddBytes(pDst, y * dstStep) + first);
    }
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// Number is the type of the caller's weights, which for bytes is wider than the pixels and signed.
// Init is told T, since its arguments do not reveal it.
#define GRAY(type, T, Number)                                                                                        \
  Status RYXCV_CALL ryxiMorphGrayGetSize_##type(ImageSize roiSize, const Number* pMask, ImageSize maskSize,          \
                                                int* pSize) {                                                        \
    return GetSize(roiSize, pMask, maskSize, pSize);                                                                 \
  }                                                                                                                  \
  Status RYXCV_CALL ryxiMorphGrayInit_##type(MorphGrayState* pState, ImageSize roiSize, const Number* pMask,         \
                                             ImageSize maskSize, ImagePoint anchor) {                                \
    return Init<T>(pState, roiSize, pMask, maskSize, anchor);                                                        \
  }                                                                                                                  \
  Status RYXCV_CALL ryxiGrayDilateBorder_##type(const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize roiSize, \
                                                BorderType borderType, const MorphGrayState* pState) {               \
    return DilateErode<MorphOp::Dilation>(pSrc, srcStep, pDst, dstStep, roiSize, borderType, pState);                \
  }                                                                                                                  \
  Status RYXCV_CALL ryxiGrayErodeBorder_##type(const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize roiSize,  \
                                               BorderType borderType, const MorphGrayState* pState) {                \
    return DilateErode<MorphOp::Erosion>(pSrc, srcStep, pDst, dstStep, roiSize, borderType, pState);                 \
  }
GRAY(8u_C1R, std::uint8_t, std::int32_t)
GRAY(32f_C1R, float, float)
