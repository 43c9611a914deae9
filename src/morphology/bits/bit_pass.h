// Dilates and erodes images of bits.
//
// Each source row is copied once, with what stands beside it, into a ring with a row for each row of the mask. A row of
// the result joins rows of the ring, each moved by the column of an element. Dilation by an element on the pixel and
// one to its right:
//
//   pixels        . . 1 1 .
//   moved by 1    . 1 1 . .
//   joined        . 1 1 1 .
//
// A full rectangle takes fewer steps: rows enter the ring as joined along the width of the mask.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <type_traits>

#include "border/border_index.h"
#include "core/memory.h"
#include "filter/row_ring.h"
#include "morphology/binary_state.h"
#include "morphology/bits/map_bits.h"
#include "morphology/driver.h"

namespace ryxcv {

// An image of bits. `first` is the place of its first pixel behind `bytes`.
template <class Byte>
struct BitPlane {
  using Mask = MorphBinaryState;
  static constexpr int channels = 1;
  Byte* bytes;
  std::ptrdiff_t step, first;

  // The image from another pixel on. It starts with the byte that holds it, so that places in long rows do not wrap.
  BitPlane At(std::ptrdiff_t x, std::ptrdiff_t y) const {
    return {AddBytes(bytes, y * step + ((first + x) >> 3)), step, (first + x) & 7};
  }
};

// The place of the first pixel takes no part: rows may share bytes, but not pixels.
template <class Byte>
bool StepTooShort(BitPlane<Byte> plane, int width) {
  return plane.step < (std::int64_t{width} + 7) / 8;
}

// Images of bits have no mirrored borders.
constexpr bool BitBorderAccepted(BorderType borderType) {
  const int kind = borderType & 0xF;
  return static_cast<std::uint32_t>(borderType) <= 0xFFF &&
         (borderType == BorderInMem || kind == BorderReplicate || kind == BorderDefault || kind == BorderConstant);
}

// The source row at `y` with what stands beside it, from `left` pixels before it to `right` pixels behind it.
inline void CopyBitRow(const Source<std::uint8_t>& source, std::ptrdiff_t first, std::ptrdiff_t y, std::ptrdiff_t left,
                       std::ptrdiff_t right, std::uint8_t* copy) {
  const auto fill = [&](std::ptrdiff_t begin, std::ptrdiff_t end, bool value) {
    FillBits(value, copy, left + begin, end - begin);
  };
  const std::ptrdiff_t width = source.size.width;
  const std::uint8_t* const row = source.Row(y);
  if (row == nullptr) return fill(-left, width + right, *source.borderPixel != 0);

  const Border& border = source.border;
  const std::ptrdiff_t begin = border.left ? -left : 0, end = border.right ? width + right : width;
  CopyBits(row, first + begin, copy, left + begin, end - begin);
  const auto beside = [&](std::ptrdiff_t x) {
    return border.kind == BorderKind::Constant ? *source.borderPixel != 0
                                               : (BitWords<std::uint8_t>(row, first + x, 1)[0] & 1) != 0;
  };
  if (begin > -left) fill(-left, begin, beside(0));
  if (end < width + right) fill(end, width + right, beside(width - 1));
}

// The arguments are good. `pBuffer` has the size that the queries tell for the region and the mask.
template <MorphOp kOp, class Byte>
void MorphPass(BitPlane<Byte> from, BitPlane<std::uint8_t> to, ImageSize roiSize, BorderType borderType,
               const std::uint8_t* pBorderValue, const MorphBinaryState& mask, std::uint8_t* pBuffer) {
  const std::ptrdiff_t width = roiSize.width, height = roiSize.height;
  if (mask.CopiesSource()) {
    for (std::ptrdiff_t y = 0; y < height; ++y)
      CopyBits(from.At(0, y).bytes, from.first, to.At(0, y).bytes, to.first, width);
    return;
  }

  const auto source = MorphSource<kOp, std::uint8_t>(from.bytes, from.step, roiSize, 1, borderType, pBorderValue);
  const std::ptrdiff_t right = mask.maskWidth - 1 - mask.anchorX, below = mask.maskHeight - 1 - mask.anchorY;
  // Rows are joined in whole words, and there is room for what these words meet behind the row.
  const std::ptrdiff_t whole = (width + 63) / 64 * 64, rowBytes = (whole + mask.maskWidth + 63) / 8 + 1;
  const auto join = [](const std::uint8_t* row, std::ptrdiff_t column, std::uint8_t* joined, std::ptrdiff_t n) {
    MapBits(row, column, joined, 0, n, std::conditional_t<kOp == MorphOp::Dilation, std::bit_or<>, std::bit_and<>>());
  };
  RowRing<std::uint8_t> ring(pBuffer + rowBytes, rowBytes, mask.maskHeight, -mask.anchorY, height + below);

  for (std::ptrdiff_t y = 0; y < height; ++y) {
    ring.MakeUpTo(y + below, [&](std::ptrdiff_t at, std::uint8_t* row) {
      CopyBitRow(source, from.first, at, mask.anchorX, right, row);
      if (!mask.IsRectangle()) return;
      for (std::ptrdiff_t columns = 1, more; columns < mask.maskWidth; columns += more) {
        more = std::min(columns, mask.maskWidth - columns);
        join(row, more, row, (width + mask.maskWidth - columns - more + 63) / 64 * 64);
      }
    });
    std::uint8_t* const joined = pBuffer;
    MemSet8(kOp == MorphOp::Dilation ? 0 : 0xFF, joined, whole / 8);
    const std::uint8_t* element = mask.Mask();
    for (std::ptrdiff_t row = y - mask.anchorY; row <= y + below; ++row)
      for (std::ptrdiff_t column = 0; column < mask.maskWidth; ++column)
        if (*element++ != 0 && (column == 0 || !mask.IsRectangle())) join(ring[row], column, joined, whole);
    CopyBits(joined, 0, to.At(0, y).bytes, to.first, width);
  }
}

}  // namespace ryxcv
