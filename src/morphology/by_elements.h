// Folds the elements of the mask one by one: for any mask and any type.
#pragma once

#include <algorithm>
#include <cstddef>
#include <type_traits>

#include "morphology/fold.h"
#include "morphology/surroundings.h"

namespace ryxcv {

template <class Extreme, class T>
void ByElements(const Surroundings<T>& around, T* dst, std::ptrdiff_t dstStep) {
  const MorphologyBorderSpec& mask = around.mask;
  const std::ptrdiff_t channels = around.source.channels, length = around.source.size.width * channels;
  RowRing<T> ring = around.Ring(around.work, around.RowLength(), mask.maskHeight);
  for (std::ptrdiff_t y = 0; y < around.source.size.height; ++y) {
    ring.MakeUpTo(y + mask.anchorY, [&](std::ptrdiff_t row, T* copy) { around.CopyRow(row, copy); });
    T* const result = AddBytes(dst, y * dstStep);
    RowFold<Extreme, T> fold(result, length);
    if constexpr (std::is_floating_point_v<T>) {
      // The fold begins with the largest or smallest number, which takes the place of infinities.
      std::fill_n(result, length, Extreme::template kIdentity<T>);
      fold.Add(result);
    }
    const std::uint8_t* element = mask.Mask();
    for (std::ptrdiff_t row = 0; row < mask.maskHeight; ++row) {
      const T* under = around.Row(ring, y + row - mask.anchorY) + (around.left - mask.anchorX) * channels;
      for (std::ptrdiff_t column = 0; column < mask.maskWidth; ++column, under += channels)
        if (*element++ != 0) fold.Add(under);
    }
    fold.Finish();
  }
}

}  // namespace ryxcv
