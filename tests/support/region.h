// The pixels that a bordered filter reads, looked up one at a time by the one border rule.
#pragma once

#include <cstddef>

#include "border/border_index.h"
#include "image.h"

// A region of an image, together with what stands around it.
template <class T>
struct Region {
  const Image<T>& image;
  int left, top;
  ImageSize size;
  ryxcv::Border border;
  T value;

  std::ptrdiff_t Row(int y) const {
    return ryxcv::BorderIndex(y, size.height, border.kind, border.above, border.below);
  }
  T Pixel(int x, std::ptrdiff_t row) const {
    const std::ptrdiff_t column = ryxcv::BorderIndex(x, size.width, border.kind, border.left, border.right);
    return row == ryxcv::kBorderConstant || column == ryxcv::kBorderConstant ? value : image(left + column, top + row);
  }
};
