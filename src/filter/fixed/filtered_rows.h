// The results of the row passes: a ring of a few filtered rows in the caller's work buffer. Each source row is filtered
// once, when an output row first needs it. What stands above and below the image is a row of the ring, too, or a row of
// constants.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "border/border_index.h"
#include "core/memory.h"
#include "filter/fixed/rows_around.h"
#include "filter/fixed_row.h"
#include "filter/row_ring.h"

namespace ryxcv {

template <class Src, class Work, class... Row>
class FilteredRows {
 public:
  static constexpr int kRadius = std::max({Row::kRadius...});
  static constexpr int kPasses = sizeof...(Row);

  FilteredRows(const Src* src, int srcStep, ImageSize size, BorderType borderType, Src value, std::uint8_t* buffer)
      : src_(src),
        srcStep_(srcStep),
        size_(size),
        border_(borderType),
        ends_(size.width, border_, value),
        endsInside_(ends_),
        length_((std::ptrdiff_t{size.width} + 31) & ~std::ptrdiff_t{15}),
        constant_(reinterpret_cast<Work*>(AlignUp(buffer, 32))),
        ring_(constant_ + kPasses * length_, kPasses * length_, 2 * kRadius + 2, border_.above ? -kRadius : 0,
              std::ptrdiff_t{size.height} + (border_.below ? kRadius : 0)) {
    // Only the row of a one-row image, and rows in memory above and below, have a mirrored end.
    if (ends_.last == Order::MirroredEnd && size.height > 1) endsInside_.last = Order::Wide;
    // Constants are not filtered but multiplied by the sum of the weights.
    if (border_.kind == BorderKind::Constant) {
      Work* row = constant_;
      ((std::fill_n(row, size.width, static_cast<Work>(Row::kTotal * value)), row += length_), ...);
    }
  }

  // The filtered rows around the output rows y … y+count-1, where count is 1 or 2. Call it for ascending rows.
  RowsAround<Work, kRadius, kPasses> Around(std::ptrdiff_t y, int count) {
    ring_.MakeUpTo(y + count - 1 + kRadius, [this](std::ptrdiff_t row, Work* out) { FilterRow(row, out); });
    RowsAround<Work, kRadius, kPasses> window = {{}, length_};
    for (int i = 0; i < 2 * kRadius + count; ++i) {
      const std::ptrdiff_t row = BorderIndex(y + i - kRadius, size_.height, border_.kind, border_.above, border_.below);
      window.rows[i] = row == kBorderConstant ? constant_ : ring_[row];
    }
    return window;
  }

 private:
  void FilterRow(std::ptrdiff_t y, Work* out) const {
    FixedRow(AddBytes(src_, y * srcStep_), out, length_, size_.width, 0 <= y && y < size_.height ? endsInside_ : ends_,
             Row()...);
  }

  const Src* const src_;
  const std::ptrdiff_t srcStep_;
  const ImageSize size_;
  const Border border_;
  const RowEnds<Src> ends_;
  RowEnds<Src> endsInside_;      // of the image's own rows
  const std::ptrdiff_t length_;  // has room to spare, so that rows of wide images don't compete for places in the cache
  Work* const constant_;
  RowRing<Work> ring_;
};

}  // namespace ryxcv
