// The windows in which a point is followed: of the first image, with a margin of one pixel from which its derivatives
// are taken, of the second image, and the derivatives.
//
// Only the part of a window that lies in both images is filled. The rest still holds what earlier points left there.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "core/check.h"
#include "core/memory.h"
#include "core/scratch.h"
#include "motion/flow/derive.h"
#include "ryxcv/types.h"

namespace ryxcv {

// The columns first.x … last.x of the rows first.y … last.y.
struct Part {
  ImagePoint first, last;

  bool IsEmpty() const { return first.x > last.x || first.y > last.y; }
  bool operator==(const Part& b) const {
    return first.x == b.first.x && first.y == b.first.y && last.x == b.last.x && last.y == b.last.y;
  }
  std::int64_t PixelCount() const { return std::int64_t{last.x - first.x + 1} * (last.y - first.y + 1); }
};
inline Part Common(const Part& a, const Part& b) {
  return {{std::max(a.first.x, b.first.x), std::max(a.first.y, b.first.y)},
          {std::min(a.last.x, b.last.x), std::min(a.last.y, b.last.y)}};
}

// Pixel is std::int16_t or float.
template <class Pixel>
struct FlowWindows {
  int size;             // each window has size x size pixels
  std::ptrdiff_t step;  // room for 32 bytes at a time
  Pixel *margin, *first, *second;
  Derivatives<Pixel> derivatives;
  Pixel* mask;  // a row: all bits are set in the columns that count, none in the others

  FlowWindows(int winSize, Scratch& scratch) : size(winSize) {
    step = static_cast<std::ptrdiff_t>(RoundUp(ByteCount(size) * sizeof(Pixel), 32).value()) + 32;
    const std::int64_t row = step / sizeof(Pixel);
    margin = scratch.Take<Pixel>(row * (std::int64_t{size} + 2));
    first = AddBytes(margin, step) + 1;
    second = scratch.Take<Pixel>(row * size);
    derivatives = {scratch.Take<Pixel>(row * size), scratch.Take<Pixel>(row * size), step};
    mask = scratch.Take<Pixel>(row);
  }
};

}  // namespace ryxcv
