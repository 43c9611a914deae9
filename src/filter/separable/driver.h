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
// What a ring row holds, and how it is filtered, is up to the passes: FloatPasses or IntegerPasses.
#pragma once

#include <cstddef>
#include <cstdint>

#include "border/border_index.h"
#include "ryxcv/types.h"

namespace ryxcv {

// The region to filter, and what stands around it.
template <class T>
struct Source {
  const T* pixels;
  std::ptrdiff_t step;  // in bytes
  ImageSize size;
  int channels;
  Border border;
  const T* borderPixel;

  // The row that stands at `y`, which may lie outside the region; null for a constant row.
  const T* Row(std::ptrdiff_t y) const {
    const bool inMemory = y < 0 ? border.above : y >= size.height && border.below;
    const std::ptrdiff_t row = inMemory ? y : BorderIndex(y, size.height, border.kind, false, false);
    if (row == kBorderConstant) return nullptr;
    return reinterpret_cast<const T*>(reinterpret_cast<const std::uint8_t*>(pixels) + row * step);
  }

  // The row's elements from `before` pixels left of it to `after` pixels right of it.
  template <class Value>
  void Extend(const T* row, int before, int after, Value* extended) const {
    const int begin = border.left ? -before : 0, end = size.width + (border.right ? after : 0);
    Value* const pixel0 = extended + static_cast<std::ptrdiff_t>(before) * channels;
    for (std::ptrdiff_t i = begin * channels; i < end * channels; ++i) pixel0[i] = row[i];

    const auto make = [&](std::ptrdiff_t x) {
      const std::ptrdiff_t from = BorderIndex(x, size.width, border.kind, border.left, border.right);
      const T* const pixel = from == kBorderConstant ? borderPixel : row + from * channels;
      for (int c = 0; c < channels; ++c) pixel0[x * channels + c] = pixel[c];
    };
    for (int x = -before; x < begin; ++x) make(x);
    for (int x = end; x < size.width + after; ++x) make(x);
  }
};

template <class Src, class Dst, class Passes>
void FilterThroughRing(const Source<Src>& source, int kernelHeight, const Passes& passes, Dst* dst, int dstStep) {
  const int anchor = (kernelHeight - 1) / 2;
  std::ptrdiff_t entering = -anchor;
  int ringRow = 0;
  for (std::ptrdiff_t y = 0; y < source.size.height; ++y) {
    for (; entering < y - anchor + kernelHeight; ++entering) {
      if (const Src* const row = source.Row(entering)) {
        passes.FilterRow(row, ringRow);
      } else {
        passes.FillConstantRow(ringRow);
      }
      ringRow = ringRow + 1 < kernelHeight ? ringRow + 1 : 0;
    }
    // The ring is full, so the row to be replaced next is the topmost one.
    passes.FilterColumns(ringRow, reinterpret_cast<Dst*>(reinterpret_cast<std::uint8_t*>(dst) + y * dstStep));
  }
}

}  // namespace ryxcv
