// Copies a piece of a row together with what stands beside the row, so that a filter can run over its ends.
#pragma once

#include <algorithm>
#include <cstddef>

#include "border/border_index.h"
#include "core/lanes.h"

namespace ryxcv {

// A row of pixels and its two sides.
template <class T>
struct BorderedRow {
  const T* pixels;
  std::ptrdiff_t width;
  int channels;
  Border border;
  const T* borderPixel;

  // Copies the pixels begin … end-1, which may lie outside the row, and returns the end of the copy. The row
  // a b c d, mirrored, from -2 to 3 gives c b a b c.
  template <class Value>
  [[gnu::noinline]] Value* Copy(std::ptrdiff_t begin, std::ptrdiff_t end, Value* copy) const {
    const auto outside = [&](std::ptrdiff_t x) {
      const std::ptrdiff_t from = BorderIndex(x, width, border.kind, border.left, border.right);
      copy = std::copy_n(from == kBorderConstant ? borderPixel : pixels + from * channels, channels, copy);
    };
    const std::ptrdiff_t first = border.left ? begin : std::clamp<std::ptrdiff_t>(0, begin, end);
    const std::ptrdiff_t behind = border.right ? end : std::clamp(width, first, end);
    for (std::ptrdiff_t x = begin; x < first; ++x) outside(x);
    copy = CopyElements(pixels + first * channels, (behind - first) * channels, copy);
    for (std::ptrdiff_t x = behind; x < end; ++x) outside(x);
    return copy;
  }
};

}  // namespace ryxcv
