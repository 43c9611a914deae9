// Makes the pixels beside a row.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

#include "border/border_index.h"
#include "core/memory.h"

namespace ryxcv {

// Makes the pixels begin … end-1 beside a row of `width` pixels that starts at `row`; all of them lie on one side. The
// row a b c d, mirrored, gets c b for -2 and -1. `constant` is the pixel of a constant border.
template <int kPixelBytes>
void MakeMargin(std::uint8_t* row, std::ptrdiff_t width, std::ptrdiff_t begin, std::ptrdiff_t end, BorderKind kind,
                const void* constant) {
  const auto pixel = [row](std::ptrdiff_t x) { return row + x * kPixelBytes; };
  if (kind == BorderKind::Mirror) {
    for (; begin < end; ++begin)
      std::memcpy(pixel(begin), pixel(BorderIndex(begin, width, kind, false, false)), kPixelBytes);
  } else {
    const void* const repeated = kind == BorderKind::Constant ? constant : pixel(begin < 0 ? 0 : width - 1);
    FillRun<kPixelBytes>(repeated, pixel(begin), std::size_t{kPixelBytes} * (end - begin));
  }
}

}  // namespace ryxcv
