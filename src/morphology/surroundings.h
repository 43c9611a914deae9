// A region together with the pixels around it that a mask reaches, and the work memory for them.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "border/bordered_row.h"
#include "border/margins.h"
#include "border/source.h"
#include "core/memory.h"
#include "filter/row_ring.h"
#include "morphology/structuring_element.h"

namespace ryxcv {

template <class T>
class Surroundings {
 public:
  const Source<T>& source;
  const MorphologyBorderSpec& mask;
  std::ptrdiff_t left, above, right, below;  // how many pixels are needed beyond each side
  T* work;                                   // free memory

  Surroundings(const Source<T>& region, const MorphologyBorderSpec& spec, T* memory)
      : source(region),
        mask(spec),
        left(Reach(spec.left, spec.right, region.size.width, region.border.right)),
        above(Reach(spec.above, spec.below, region.size.height, region.border.below)),
        right(Reach(spec.right, spec.left, region.size.width, region.border.left)),
        below(Reach(spec.below, spec.above, region.size.height, region.border.above)),
        work(memory),
        constantRow_(memory) {
    const Border& border = source.border;
    const bool rowsInMemory = spec.anchorY == 0 || (border.above && border.below);
    if (border.kind == BorderKind::Constant && !rowsInMemory)
      for (const T* const end = work + RowLength(); work < end;)
        work = std::copy_n(source.borderPixel, source.channels, work);
  }

  // The elements of a row and of what stands beside it.
  std::ptrdiff_t RowLength() const { return (left + source.size.width + right) * source.channels; }

  // Makes a row with what stands beside it. `y` lies in the region or in memory.
  void CopyRow(std::ptrdiff_t y, T* copy) const {
    const BorderedRow<T> row = {AddBytes(source.pixels, y * source.step), source.size.width, source.channels,
                                source.border, source.borderPixel};
    row.Copy(-left, source.size.width + right, copy);
  }

  // A ring for rows that are made from those of the source, and the one that stands at `y`.
  RowRing<T> Ring(T* slots, std::ptrdiff_t length, std::ptrdiff_t rows) const {
    return {slots, length, static_cast<int>(rows), source.border.above ? -above : 0,
            source.size.height + (source.border.below ? below : 0)};
  }
  const T* Row(const RowRing<T>& ring, std::ptrdiff_t y) const {
    const Border& border = source.border;
    const std::ptrdiff_t row = BorderIndex(y, source.size.height, border.kind, border.above, border.below);
    return row == kBorderConstant ? constantRow_ : ring[row];
  }

  // What of each row is in memory: `ElementsBefore` the region's first pixel, and `ElementsInMemory` in all.
  std::ptrdiff_t ElementsBefore() const { return source.border.left ? left * source.channels : 0; }
  std::ptrdiff_t ElementsInMemory() const {
    return ElementsBefore() + (source.size.width + (source.border.right ? right : 0)) * source.channels;
  }
  const T* RowInMemory(std::ptrdiff_t y) const {
    const T* const row = source.Row(y);
    return row != nullptr ? row - ElementsBefore() : constantRow_;
  }
  // Makes what is not in memory beside a row of the region.
  void MakeSides(T* row) const {
    source.channels == 1 ? MakeSidesOf<1>(row) : source.channels == 3 ? MakeSidesOf<3>(row) : MakeSidesOf<4>(row);
  }

 private:
  // Only pixels under the mask are read, so a side needs as many as its elements reach. A reflection at the opposite
  // side of a small region can reach beyond this one.
  std::ptrdiff_t Reach(std::ptrdiff_t elements, std::ptrdiff_t opposite, std::ptrdiff_t extent,
                       bool oppositeInMemory) const {
    const bool reflects = source.border.kind == BorderKind::Mirror && !oppositeInMemory;
    return reflects ? std::max(elements, opposite - (extent - 1)) : elements;
  }

  template <int kChannels>
  void MakeSidesOf(T* row) const {
    constexpr int kPixelBytes = kChannels * sizeof(T);
    const Border& border = source.border;
    // A side in memory only makes the row longer.
    auto* const first = reinterpret_cast<std::uint8_t*>(row - ElementsBefore());
    const std::ptrdiff_t width = ElementsInMemory() / kChannels;
    if (!border.left) MakeMargin<kPixelBytes>(first, width, -left, 0, border.kind, source.borderPixel);
    if (!border.right) MakeMargin<kPixelBytes>(first, width, width, width + right, border.kind, source.borderPixel);
  }

  const T* constantRow_;
};

}  // namespace ryxcv
