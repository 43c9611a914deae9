// Drives a separable filter over an image. Each source row is filtered once, along the row, into a ring of as many rows
// as the column kernel has taps; each result row is a weighted sum down the ring.
//
// With three column taps, row 0 stands in ring row 1, behind the row above it:
//
//   ring row   result row 0   result row 1   result row 2
//          0   -1             2 <- entered   2
//          1    0             0              3 <- entered
//          2    1             1              1
//
// What a ring row holds is up to the passes: floats or integers.
#pragma once

#include "border/source.h"
#include "core/memory.h"

namespace ryxcv {

// The row that stands at `y`; null for a constant row. Unlike a reflected pixel in its row, a reflected row never
// leaves the region again, even if the other side lies in memory.
template <class Src>
const Src* RowAt(const Source<Src>& source, std::ptrdiff_t y) {
  const Border& border = source.border;
  const bool inMemory = y < 0 ? border.above : y >= source.size.height && border.below;
  const std::ptrdiff_t row = inMemory ? y : BorderIndex(y, source.size.height, border.kind, false, false);
  return row == kBorderConstant ? nullptr : AddBytes(source.pixels, row * source.step);
}

template <class Src, class RowPass, class ColumnPass, class Dst>
void FilterThroughRing(const Source<Src>& source, int kernelHeight, const RowPass& rowPass,
                       const ColumnPass& columnPass, Dst* dst, int dstStep) {
  const int anchor = (kernelHeight - 1) / 2;
  std::ptrdiff_t entering = -anchor;
  int ringRow = 0;
  for (std::ptrdiff_t y = 0; y < source.size.height; ++y) {
    for (; entering < y - anchor + kernelHeight; ++entering) {
      if (const Src* const row = RowAt(source, entering)) {
        rowPass.FilterRow(row, ringRow);
      } else {
        rowPass.FillConstantRow(ringRow);
      }
      ringRow = ringRow + 1 < kernelHeight ? ringRow + 1 : 0;
    }
    // The ring is full, so the row to be replaced next is the topmost one.
    columnPass.FilterColumns(ringRow, AddBytes(dst, y * dstStep));
  }
}

}  // namespace ryxcv
