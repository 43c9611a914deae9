// The results of the row passes: a ring of a few filtered rows in the caller's work buffer. Each source row is filtered
// once, when an output row first needs it. What stands above and below the image is a row of the ring, too, or a row of
// constants.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "border/border_index.h"
#include "core/memory.h"
#include "filter/fixed/row.h"
#include "filter/fixed/window.h"

namespace ryxcv {

template <class Src, class Work, class... Row>
class FilteredRows {
 public:
  static constexpr int kRadius = std::max({Row::radius...});
  static constexpr int kPasses = sizeof...(Row);

  FilteredRows(const Src* src, int srcStep, ImageSize size, BorderType borderType, Src value, std::uint8_t* buffer)
      : src_(src),
        srcStep_(srcStep),
        size_(size),
        border_(borderType),
        ends_(size.width, border_, value),
        endsInside_(ends_),
        length_((std::ptrdiff_t{size.width} + 31) & ~std::ptrdiff_t{15}),
        ring_(reinterpret_cast<Work*>(AlignUp(buffer, 32))),
        constant_(ring_ + kSlots * kPasses * length_),
        next_(border_.above ? -kRadius : 0),
        end_(std::ptrdiff_t{size.height} + (border_.below ? kRadius : 0)) {
    // Only the row of a one-row image, and rows in memory above and below, have a mirrored end.
    if (ends_.last == Order::MirroredEnd && size.height > 1) endsInside_.last = Order::Wide;
    // Constants are not filtered but multiplied by the sum of the weights.
    if (border_.kind == BorderKind::Constant) {
      Work* row = constant_;
      ((std::fill_n(row, size.width, static_cast<Work>(Row::total * value)), row += length_), ...);
    }
  }

  // The filtered rows around the output rows y … y+count-1, where count is 1 or 2. Call it for ascending rows.
  RowWindow<Work, kRadius, kPasses> Around(std::ptrdiff_t y, int count) {
    for (; next_ < end_ && next_ < y + count + kRadius; ++next_)
      FixedRow(AddBytes(src_, next_ * srcStep_), Slot(next_), length_, size_.width,
               0 <= next_ && next_ < size_.height ? endsInside_ : ends_, Row()...);
    RowWindow<Work, kRadius, kPasses> window = {{}, length_};
    for (int i = 0; i < 2 * kRadius + count; ++i) {
      const std::ptrdiff_t row = BorderIndex(y + i - kRadius, size_.height, border_.kind, border_.above, border_.below);
      window.rows[i] = row == kBorderConstant ? constant_ : Slot(row);
    }
    return window;
  }

 private:
  static constexpr int kSlots = 2 * kRadius + 2;
  Work* Slot(std::ptrdiff_t y) const { return ring_ + (y + kSlots) % kSlots * kPasses * length_; }

  const Src* const src_;
  const std::ptrdiff_t srcStep_;
  const ImageSize size_;
  const Border border_;
  const RowEnds<Src> ends_;
  RowEnds<Src> endsInside_;      // of the image's own rows
  const std::ptrdiff_t length_;  // has room to spare, so that rows of wide images don't compete for places in the cache
  Work* const ring_;
  Work* const constant_;
  std::ptrdiff_t next_;  // the next row to filter
  const std::ptrdiff_t end_;
};

}  // namespace ryxcv
