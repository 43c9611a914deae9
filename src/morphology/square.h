// Integers under 3x3 pixels. Four rows of the source make two of the result. The extremes of the columns stay in
// registers, and those of neighbouring columns come from shifting two vectors:
//
//   a b c d   e f g h    extremes of the columns
//   b c d e              those one pixel further on
//   c d e f              those two pixels further on
#pragma once

#include <tmmintrin.h>

#include <algorithm>
#include <cstddef>

#include "core/memory.h"
#include "morphology/fold.h"
#include "morphology/surroundings.h"

namespace ryxcv {

template <class Extreme, class T, int channels>
struct SquareRows {
  const T* rows[4];  // each from the region's first pixel on
  T *result, *secondResult;

  // Elements for both rows of the result.
  template <std::size_t bytes>
  struct Pair {
    Elements<T, bytes> first, second;

    void FoldWith(Pair next) {
      first.FoldWith(Extreme(), next.first);
      second.FoldWith(Extreme(), next.second);
    }
  };

  // The extremes of the columns from element x on.
  template <std::size_t bytes>
  Pair<bytes> Columns(std::ptrdiff_t x) const {
    using Part = Elements<T, bytes>;
    Part shared(rows[1] + x);
    shared.FoldWith(Extreme(), Part(rows[2] + x));
    Pair<bytes> columns = {shared, shared};
    columns.FoldWith({Part(rows[0] + x), Part(rows[3] + x)});
    return columns;
  }

  template <std::size_t bytes>
  void Store(Pair<bytes> extremes, std::ptrdiff_t x) const {
    extremes.first.Store(result + x);
    extremes.second.Store(secondResult + x);
  }

  // A pixel at an end has only two columns of its own. The third repeats one of them, or is the constant, if any.
  void WriteEnd(std::ptrdiff_t own, std::ptrdiff_t neighbour, const T* constant) const {
    for (int channel = 0; channel < channels; ++channel) {
      auto extremes = Columns<sizeof(T)>(own + channel);
      extremes.FoldWith(Columns<sizeof(T)>(neighbour + channel));
      if (constant != nullptr) {
        const Elements<T, sizeof(T)> value(constant + channel);
        extremes.FoldWith({value, value});
      }
      Store(extremes, own + channel);
    }
  }

  // Writes the elements begin … end-1, which have neighbours on both sides. There is at least a vector of them.
  void WriteInside(std::ptrdiff_t begin, std::ptrdiff_t end) const {
    constexpr std::ptrdiff_t lanes = 16 / sizeof(T);
    std::ptrdiff_t x = begin;
    auto columns = Columns<16>(x - channels);
    for (; x + 2 * lanes <= end + 2 * channels; x += lanes) {
      const auto next = Columns<16>(x - channels + lanes);
      auto extremes = columns;
      extremes.FoldWith({Moved<1>(columns.first, next.first), Moved<1>(columns.second, next.second)});
      extremes.FoldWith({Moved<2>(columns.first, next.first), Moved<2>(columns.second, next.second)});
      Store(extremes, x);
      columns = next;
    }
    // The last vectors end with the row.
    for (; x < end; x += lanes) {
      x = std::min(x, end - lanes);
      auto extremes = Columns<16>(x - channels);
      extremes.FoldWith(Columns<16>(x));
      extremes.FoldWith(Columns<16>(x + channels));
      Store(extremes, x);
    }
  }

  template <int pixels>
  static Elements<T, 16> Moved(Elements<T, 16> elements, Elements<T, 16> next) {
    const auto moved = _mm_alignr_epi8(reinterpret_cast<__m128i>(next.vector),
                                       reinterpret_cast<__m128i>(elements.vector), pixels * channels * sizeof(T));
    elements.vector = reinterpret_cast<decltype(elements.vector)>(moved);
    return elements;
  }
};

template <class Extreme, int channels, class T>
[[gnu::flatten]] void Square3x3(const Surroundings<T>& around, T* dst, std::ptrdiff_t dstStep) {
  const Source<T>& source = around.source;
  const Border& border = source.border;
  const std::ptrdiff_t length = source.size.width * std::ptrdiff_t{channels}, before = around.ElementsBefore();
  const T* const constant = border.kind == BorderKind::Constant ? source.borderPixel : nullptr;
  const std::ptrdiff_t last = source.size.height - 2;
  for (std::ptrdiff_t next = 0; next <= last + 1; next += 2) {
    // An odd row at the end is made together with the one before it, which is made again.
    const std::ptrdiff_t y = std::min(next, last);
    const auto row = [&](std::ptrdiff_t i) { return around.RowInMemory(i) + before; };
    T* const result = AddBytes(dst, y * dstStep);
    const SquareRows<Extreme, T, channels> rows = {
        {row(y - 1), row(y), row(y + 1), row(y + 2)}, result, AddBytes(result, dstStep)};
    rows.WriteInside(border.left ? 0 : channels, border.right ? length : length - channels);
    if (!border.left) rows.WriteEnd(0, channels, constant);
    if (!border.right) rows.WriteEnd(length - channels, length - 2 * channels, constant);
  }
}

// Whether there are two rows, and a vector of pixels with two neighbours each.
template <class T>
bool FitsSquare3x3(const Source<T>& source) {
  constexpr std::ptrdiff_t lanes = 16 / sizeof(T);
  return source.size.height >= 2 && (std::ptrdiff_t{source.size.width} - 2) * source.channels >= lanes;
}

}  // namespace ryxcv
