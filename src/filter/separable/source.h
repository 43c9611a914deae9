// The region that a separable filter reads, and what stands around it.
#pragma once

#include <algorithm>
#include <cstddef>
#include <type_traits>

#include "border/border_index.h"
#include "core/memory.h"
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

  // The row that stands at `y`, which may lie outside the region; null for a constant row.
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
  void ForWindows(const T* row, int taps, Value* extended, Write write) const {
    const std::ptrdiff_t before = (taps - 1) / 2, after = taps / 2, width = size.width;
    if constexpr (std::is_same_v<T, float>) {
      // Windows that lie in memory need no copy.
      const std::ptrdiff_t begin = border.left ? 0 : before, end = border.right ? width : width - after;
      if (begin < end) {
        if (0 < begin) {
          Copy(row, -before, begin + after, extended + before * channels);
          write(extended, 0, begin * channels);
        }
        write(row - before * channels, begin * channels, end * channels);
        if (end < width) {
          Copy(row, end - before, width + after, extended + before * channels);
          write(extended, end * channels, width * channels);
        }
        return;
      }
    }
    Copy(row, -before, width + after, extended + before * channels);
    write(extended, 0, width * channels);
  }

 private:
  // Copies pixels begin … end-1 of a row, with those outside by the border rule, to where pixel 0 stands at `copy`.
  template <class Value>
  [[gnu::noinline]] void Copy(const T* row, std::ptrdiff_t begin, std::ptrdiff_t end, Value* copy) const {
    const auto outside = [&](std::ptrdiff_t x) {
      const std::ptrdiff_t from = BorderIndex(x, size.width, border.kind, border.left, border.right);
      const T* const pixel = from == kBorderConstant ? borderPixel : row + from * channels;
      for (int c = 0; c < channels; ++c) copy[x * channels + c] = pixel[c];
    };
    const std::ptrdiff_t first = border.left ? begin : std::max<std::ptrdiff_t>(begin, 0);
    const std::ptrdiff_t behind = border.right ? end : std::min<std::ptrdiff_t>(end, size.width);
    for (std::ptrdiff_t x = begin; x < first; ++x) outside(x);
    std::copy(row + first * channels, row + behind * channels, copy + first * channels);
    for (std::ptrdiff_t x = behind; x < end; ++x) outside(x);
  }
};

}  // namespace ryxcv
