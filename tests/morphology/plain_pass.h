// Dilations and erosions by their definition, one element at a time.
#pragma once

#include <algorithm>
#include <limits>
#include <vector>

#include "border/border_index.h"
#include "support/image.h"

struct Mask {
  ImageSize size;
  std::vector<std::uint8_t> elements;

  // Where the elements lie, seen from the pixel under the anchor.
  std::vector<ImagePoint> Offsets() const {
    std::vector<ImagePoint> offsets;
    for (int i = 0; i < size.width * size.height; ++i)
      if (elements[i] != 0)
        offsets.push_back({i % size.width - (size.width - 1) / 2, i / size.width - (size.height - 1) / 2});
    return offsets;
  }
};

// A region of an image that starts at (left, top), and what stands around it.
template <class T>
struct PlainSource {
  const Image<T>& image;
  int left, top;
  BorderType borderType;
  const T* borderValue;  // one for each channel
};

template <class T>
void PlainPass(bool erodes, const PlainSource<T>& source, const std::vector<ImagePoint>& mask, Image<T>& result) {
  using Limits = std::numeric_limits<T>;
  const T identity = erodes ? Limits::max() : Limits::lowest();
  const bool isDefault = (source.borderType & 0xF) == BorderDefault;
  const ryxcv::Border border(isDefault ? source.borderType + BorderConstant - BorderDefault : source.borderType);
  Fill(result, [&](int x, int y, int channel) {
    if (mask.empty()) return source.image(source.left + x, source.top + y, channel);
    T extreme = identity;
    for (const ImagePoint& element : mask) {
      const auto column = ryxcv::BorderIndex(x + element.x, result.width(), border.kind, border.left, border.right);
      const auto row = ryxcv::BorderIndex(y + element.y, result.height(), border.kind, border.above, border.below);
      const T pixel = column != ryxcv::kBorderConstant && row != ryxcv::kBorderConstant
                          ? source.image(source.left + column, source.top + row, channel)
                      : isDefault ? identity
                                  : source.borderValue[channel];
      extreme = erodes ? std::min(extreme, pixel) : std::max(extreme, pixel);
    }
    return extreme;
  });
}
