// Dilations and erosions by their definition, one element at a time.
#pragma once

#include <algorithm>
#include <limits>
#include <type_traits>
#include <vector>

#include "border/border_index.h"
#include "core/memory.h"
#include "support/image.h"

struct Mask {
  ImageSize size;
  std::vector<std::uint8_t> elements;
  bool turned = false;  // by 180 degrees

  // The elements as they are laid on the image: with odd sides, the centre on the pixel.
  bool At(int column, int row) const {
    if (turned) column = Width() - 1 - column, row = Height() - 1 - row;
    column -= size.width % 2 == 0;
    row -= size.height % 2 == 0;
    return 0 <= column && 0 <= row && elements[row * size.width + column] != 0;
  }
  int Width() const { return size.width | 1; }
  int Height() const { return size.height | 1; }
  bool IsFull() const {
    return size.width % 2 == 1 && size.height % 2 == 1 &&
           std::all_of(elements.begin(), elements.end(), [](int element) { return element != 0; });
  }
  bool CopiesSource() const {
    return elements.size() == 1 ||
           std::all_of(elements.begin(), elements.end(), [](int element) { return element == 0; });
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
T Extreme(bool erodes, T a, T b) {
  return (erodes ? a < b : a > b) ? a : b;
}

// The extreme of floats under a full rectangle around (x, y). Where NaNs or zeros of both signs meet, it depends on the
// order of the comparisons. pixel(column, row) is what stands under an element of the mask.
template <class Pixel>
float ExtremeInRectangle(bool erodes, const Mask& mask, ryxcv::Border border, const Image<float>& result, int x, int y,
                         int channel, Pixel pixel) {
  const int width = mask.Width(), height = mask.Height();
  const bool several = width < result.width() && height < result.height();
  if (width != 3 || height != 3) {
    int top = 0, end = result.height();  // the band of rows that holds this one
    if (several && !border.above) (y < height / 2 ? end : top) = height / 2;
    if (several && !border.below && end == result.height()) (y < end - height / 2 ? end : top) = end - height / 2;
    // The rows stand in a ring, in which the band's first window began at the first place.
    float extreme = 0;
    for (int i = 0; i < height; ++i) {
      const int row = ((i - (y - top)) % height + height) % height;
      float along = pixel(0, row);
      for (int column = 1; column < width; ++column) along = Extreme(erodes, along, pixel(column, row));
      extreme = i == 0 ? along : Extreme(erodes, extreme, along);
    }
    return extreme;
  }
  const auto down = [&](int column) {
    return Extreme(erodes, Extreme(erodes, pixel(column, 0), pixel(column, 1)), pixel(column, 2));
  };
  // The row, or the first or last pixel of a row between others, is cut into vectors that start at multiples of 16.
  const bool between = several && (border.above || y > 0) && (border.below || y < result.height() - 1);
  int first = 0, last = result.width();
  if (between && !border.left) (x == 0 ? last : first) = 1;
  if (between && !border.right && last == result.width()) (x == last - 1 ? first : last) = last - 1;
  const int elements = (last - first) * result.channels(), element = (x - first) * result.channels() + channel;
  const auto address = ryxcv::AddressAsInteger(result.row(y)) + sizeof(float) * first * result.channels();
  const int before = std::min(elements, static_cast<int>((4 - address % 16 / sizeof(float)) % 4));
  const bool inVector = before <= element && element < before + (elements - before) / 4 * 4;
  return inVector ? Extreme(erodes, down(2), Extreme(erodes, down(1), down(0)))
                  : Extreme(erodes, Extreme(erodes, down(0), down(1)), down(2));
}

// For floats, the rows of `result` start where those of the library do, modulo 16 bytes.
template <class T>
void PlainPass(bool erodes, const PlainSource<T>& source, const Mask& mask, Image<T>& result) {
  using Limits = std::numeric_limits<T>;
  const T identity = erodes ? Limits::max() : Limits::lowest();
  const bool isDefault = (source.borderType & 0xF) == BorderDefault;
  const ryxcv::Border border(isDefault ? source.borderType + BorderConstant - BorderDefault : source.borderType);
  Fill(result, [&](int x, int y, int channel) {
    if (mask.CopiesSource()) return source.image(source.left + x, source.top + y, channel);
    const auto pixel = [&](int column, int row) {
      const auto fromX =
          ryxcv::BorderIndex(x + column - mask.Width() / 2, result.width(), border.kind, border.left, border.right);
      const auto fromY =
          ryxcv::BorderIndex(y + row - mask.Height() / 2, result.height(), border.kind, border.above, border.below);
      return fromX != ryxcv::kBorderConstant && fromY != ryxcv::kBorderConstant
                 ? source.image(source.left + fromX, source.top + fromY, channel)
             : isDefault ? identity
                         : source.borderValue[channel];
    };
    if constexpr (std::is_same_v<T, float>)
      if (mask.IsFull()) return ExtremeInRectangle(erodes, mask, border, result, x, y, channel, pixel);
    T extreme = identity;
    for (int row = 0; row < mask.Height(); ++row)
      for (int column = 0; column < mask.Width(); ++column)
        if (mask.At(column, row)) extreme = Extreme(erodes, extreme, pixel(column, row));
    return extreme;
  });
}
