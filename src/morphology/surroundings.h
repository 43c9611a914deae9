// A region together with the pixels around it that a mask reaches.
#pragma once

#include <algorithm>
#include <cstddef>

#include "border/bordered_row.h"
#include "border/source.h"
#include "morphology/structuring_element.h"

namespace ryxcv {

template <class T>
struct Surroundings {
  const Source<T>& source;
  std::ptrdiff_t left, above, right, below;  // how many pixels are needed beyond each side

  Surroundings(const Source<T>& region, const MorphologyBorderSpec& spec)
      : source(region), left(spec.anchorX), above(spec.anchorY), right(spec.anchorX), below(spec.anchorY) {
    const Border& border = source.border;
    // Where nothing is reflected, only pixels under the mask are read. The empty row and column of even sides are not.
    if ((left == 0 || (border.left && border.right)) && (above == 0 || (border.above && border.below))) {
      left = spec.left;
      above = spec.above;
      right = spec.right;
      below = spec.below;
    }
  }

  // The elements of a row and of what stands beside it.
  std::ptrdiff_t RowLength() const { return (left + source.size.width + right) * source.channels; }

  // Fills such a row with the constant, if one can be met above or below the region.
  void FillConstantRow(T* row) const {
    const Border& border = source.border;
    if (border.kind != BorderKind::Constant || (above == 0 && below == 0) || (border.above && border.below)) return;
    for (T* const end = row + RowLength(); row < end;) row = std::copy_n(source.borderPixel, source.channels, row);
  }

  // Any row of pixels that stand above one another in the region.
  BorderedRow<T> Bordered(const T* pixels) const {
    return {pixels, source.size.width, source.channels, source.border, source.borderPixel};
  }
};

}  // namespace ryxcv
