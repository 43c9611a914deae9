// Folds the elements of the mask one by one: for any mask and any type.
#pragma once

#include <algorithm>
#include <cstddef>
#include <type_traits>

#include "filter/row_ring.h"
#include "morphology/fold.h"
#include "morphology/surroundings.h"

namespace ryxcv {

// Source rows are copied into a ring, together with what stands beside them.
template <class Extreme, class T>
void ByElements(const Surroundings<T>& around, const MorphologyBorderSpec& spec, T* dst, std::ptrdiff_t dstStep,
                T* work) {
  const Source<T>& source = around.source;
  const std::ptrdiff_t width = source.size.width, height = source.size.height, channels = source.channels;
  const std::ptrdiff_t length = around.RowLength();
  const Border& border = source.border;
  const int held = spec.maskHeight;
  RowRing<T> ring(work, length, held, border.above ? -around.above : 0, height + (border.below ? around.below : 0));
  T* const constant = work + held * length;
  T* const identities = constant + length;
  around.FillConstantRow(constant);
  if constexpr (std::is_floating_point_v<T>) std::fill_n(identities, width * channels, Extreme::template identity<T>);

  for (std::ptrdiff_t y = 0; y < height; ++y) {
    ring.MakeUpTo(y + around.below, [&](std::ptrdiff_t row, T* copy) {
      around.Bordered(AddBytes(source.pixels, row * source.step)).Copy(-around.left, width + around.right, copy);
    });
    RowFold<Extreme, T> fold(AddBytes(dst, y * dstStep), width * channels);
    if constexpr (std::is_floating_point_v<T>) fold.Add(identities);
    spec.ForElements([&](std::ptrdiff_t row, std::ptrdiff_t column) {
      const std::ptrdiff_t from = BorderIndex(y + row - spec.anchorY, height, border.kind, border.above, border.below);
      const T* const bordered = from == kBorderConstant ? constant : ring[from];
      fold.Add(bordered + (column - spec.anchorX + around.left) * channels);
    });
    fold.Finish();
  }
}

}  // namespace ryxcv
