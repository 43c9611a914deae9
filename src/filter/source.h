// The region that a filter reads, and what stands around it.
#pragma once

#include <algorithm>
#include <cstddef>
#include <type_traits>

#include "core/memory.h"
#include "filter/bordered_row.h"
#include "ryxcv/types.h"

namespace ryxcv {

template <class T>
struct Source {
  const T* pixels;
  std::ptrdiff_t step;  // in bytes
  ImageSize size;
  int channels;
  Border border;
  const T* borderPixel;

  // The row that stands at `y`, which may lie outside the region; null for a constant row. Unlike a reflected pixel in
  // its row, a reflected row never leaves the region again, even if the other side lies in memory.
  const T* Row(std::ptrdiff_t y) const {
    const bool inMemory = y < 0 ? border.above : y >= size.height && border.below;
    const std::ptrdiff_t row = inMemory ? y : BorderIndex(y, size.height, border.kind, false, false);
    return row == kBorderConstant ? nullptr : AddBytes(pixels, row * step);
  }

  // Serves the filtering of a row by `taps` taps. write(values, begin, end) makes the elements begin … end-1 of the
  // result, from left to right; the first tap of element e meets values[e].
  //
  // `extended` is scratch memory for the row with its border. Element e of the result may overwrite its elements up to
  // e.
  template <class Value, class Write>
  void ForWindows(const T* pixelsOfRow, int taps, Value* extended, Write write) const {
    const BorderedRow<T> row = {pixelsOfRow, size.width, channels, border, borderPixel};
    const std::ptrdiff_t before = (taps - 1) / 2, after = taps / 2, width = size.width;
    if constexpr (std::is_same_v<T, float>) {
      // Windows that lie in memory need no copy.
      const std::ptrdiff_t begin = border.left ? 0 : before, end = border.right ? width : width - after;
      if (begin < end) {
        if (0 < begin) {
          row.Copy(-before, begin + after, extended);
          write(extended, 0, begin * channels);
        }
        write(pixelsOfRow - before * channels, begin * channels, end * channels);
        if (end < width) {
          row.Copy(end - before, width + after, extended + end * channels);
          write(extended, end * channels, width * channels);
        }
        return;
      }
    }
    row.Copy(-before, width + after, extended);
    write(extended, 0, width * channels);
  }
};

}  // namespace ryxcv
