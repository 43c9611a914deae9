// The region that an operation reads, and what stands around it.
#pragma once

#include <algorithm>
#include <cstddef>

#include "border/border_index.h"
#include "core/memory.h"

namespace ryxcv {

template <class T>
struct Source {
  const T* pixels;
  std::ptrdiff_t step;  // in bytes
  ImageSize size;
  int channels;
  Border border;
  T borderPixel[4] = {};  // a copy, since the caller's may lie in the result

  Source(const T* pSrc, std::ptrdiff_t srcStep, ImageSize roiSize, int channelCount, Border borderRule)
      : pixels(pSrc), step(srcStep), size(roiSize), channels(channelCount), border(borderRule) {}
  // `pBorderValue` is read only where the border is constant.
  Source(const T* pSrc, std::ptrdiff_t srcStep, ImageSize roiSize, int channelCount, Border borderRule,
         const T* pBorderValue)
      : Source(pSrc, srcStep, roiSize, channelCount, borderRule) {
    if (border.kind == BorderKind::Constant) std::copy_n(pBorderValue, channels, borderPixel);
  }

  // The row that stands at `y`, which may lie outside the region; null for a constant row. A reflected row may lie
  // beyond the region's other side, if that side is in memory.
  const T* Row(std::ptrdiff_t y) const {
    const std::ptrdiff_t row = BorderIndex(y, size.height, border.kind, border.above, border.below);
    return row == kBorderConstant ? nullptr : AddBytes(pixels, row * step);
  }
};

}  // namespace ryxcv
