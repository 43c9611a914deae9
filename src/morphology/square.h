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

template <class Extreme, class T, int kChannels>
struct SquareRows {
  const T* rows[4];  // each from the region's first pixel on
  T *result, *secondResult;

  // Elements for both rows of the result.
  template <std::size_t kBytes>
  struct Pair {
    Elements<T, kBytes> first, second;

    void FoldWith(Pair next) {
      first.FoldWith(Extreme(), next.first);
      second.FoldWith(Extreme(), next.second);
    }
  };

  // The extremes of the columns from element x on.
  template <std::size_t kBytes>
  Pair<kBytes> Columns(std::ptrdiff_t x) const {
    using Part = Elements<T, kBytes>;
    Part shared(rows[1] + x);
    shared.FoldWith(Extreme(), Part(rows[2] + x));
    Pair<kBytes> columns = {shared, shared};
    columns.FoldWith({Part(rows[0] + x), Part(rows[3] + x)});
    return columns;
  }

  template <std::size_t kBytes>
  void Store(Pair<kBytes> extremes, std::ptrdiff_t x) const {
    extremes.first.Store(result + x);
    extremes.second.Store(secondResult + x);
  }

  // A pixel at an end has only two columns of its own. The third repeats one of them, or is the constant, if any.
  void WriteEnd(std::ptrdiff_t own, std::ptrdiff_t neighbour, const T* constant) const {
    for (int channel = 0; channel < kChannels; ++channel) {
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
    constexpr std::ptrdiff_t kLanes = 16 / sizeof(T);
    std::ptrdiff_t x = begin;
    auto columns = Columns<16>(x - kChannels);
    for (; x + 2 * kLanes <= end + 2 * kChannels; x += kLanes) {
      const auto next = Columns<16>(x - kChannels + kLanes);
      auto extremes = columns;
      extremes.FoldWith({Moved<1>(columns.first, next.first), Moved<1>(columns.second, next.second)});
      extremes.FoldWith({Moved<2>(columns.first, next.first), Moved<2>(columns.second, next.second)});
      Store(extremes, x);
      columns = next;
    }
    // The last vectors end with the row.
    for (; x < end; x += kLanes) {
      x = std::min(x, end - kLanes);
      auto extremes = Columns<16>(x - kChannels);
      extremes.FoldWith(Columns<16>(x));
      extremes.FoldWith(Columns<16>(x + kChannels));
      Store(extremes, x);
    }
  }

  template <int kPixels>
  static Elements<T, 16> Moved(Elements<T, 16> elements, Elements<T, 16> next) {
    const auto moved = _mm_alignr_epi8(reinterpret_cast<__m128i>(next.vector),
                                       reinterpret_cast<__m128i>(elements.vector), kPixels * kChannels * sizeof(T));
    elements.vector = reinterpret_cast<decltype(elements.vector)>(moved);
    return elements;
  }
};

template <class Extreme, int kChannels, class T>
[[gnu::flatten]] void Square3x3(const Surroundings<T>& around, T* dst, std::ptrdiff_t dstStep) {
  const Source<T>& source = around.source;
  const Border& border = source.border;
  const std::ptrdiff_t length = source.size.width * std::ptrdiff_t{kChannels}, before = around.ElementsBefore();
  const T* const constant = border.kind == BorderKind::Constant ? source.borderPixel : nullptr;
  const std::ptrdiff_t last = source.size.height - 2;
  for (std::ptrdiff_t next = 0; next <= last + 1; next += 2) {
    // An odd row at the end is made together with the one before it, which is made again.
    const std::ptrdiff_t y = std::min(next, last);
    const auto row = [&](std::ptrdiff_t i) { return around.RowInMemory(i) + before; };
    T* const result = AddBytes(dst, y * dstStep);
    const SquareRows<Extreme, T, kChannels> rows = {
        {row(y - 1), row(y), row(y + 1), row(y + 2)}, result, AddBytes(result, dstStep)};
    rows.WriteInside(border.left ? 0 : kChannels, border.right ? length : length - kChannels);
    if (!border.left) rows.WriteEnd(0, kChannels, constant);
    if (!border.right) rows.WriteEnd(length - kChannels, length - 2 * kChannels, constant);
  }
}

// Whether there are two rows, and a vector of pixels with two neighbours each.
template <class T>
bool FitsSquare3x3(const Source<T>& source) {
  constexpr std::ptrdiff_t kLanes = 16 / sizeof(T);
  return source.size.height >= 2 && (std::ptrdiff_t{source.size.width} - 2) * source.channels >= kLanes;
}

}  // namespace ryxcv
