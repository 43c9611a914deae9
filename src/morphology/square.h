// Integers under 3x3 pixels. Four rows of the source make two of the result. The extremes of the columns stay in
// registers, and those of the neighbours come from shifting two vectors:
//
//   a b c d   e f g h    extremes of the columns
//   b c d e              moved by one pixel
//   c d e f              moved by two
#pragma once

#include <tmmintrin.h>

#include <algorithm>
#include <cstddef>

#include "morphology/fold.h"
#include "morphology/surroundings.h"

namespace ryxcv {

// The elements of two rows.
template <class Extreme, class T, std::size_t bytes>
struct ElementPair {
  Elements<T, bytes> first, second;

  [[gnu::always_inline]] void FoldWith(ElementPair next) {
    first.FoldWith(Extreme(), next.first);
    second.FoldWith(Extreme(), next.second);
  }
};

// `distance` bytes further on than in `low`, which `high` continues.
template <int distance, class T>
Elements<T, 16> Moved(Elements<T, 16> low, Elements<T, 16> high) {
  using Vector = decltype(low.vector);
  low.vector = reinterpret_cast<Vector>(
      _mm_alignr_epi8(reinterpret_cast<__m128i>(high.vector), reinterpret_cast<__m128i>(low.vector), distance));
  return low;
}

// Two rows of the result need a vector and a pixel more on each side.
template <class Extreme, class T, int channels>
void SquarePair(const Surroundings<T>& around, std::ptrdiff_t y, T* first, T* second) {
  constexpr std::ptrdiff_t lanes = 16 / sizeof(T);
  constexpr int pixelBytes = channels * sizeof(T);
  const std::ptrdiff_t before = around.ElementsBefore(), length = around.source.size.width * channels;
  const T *const row0 = around.RowInMemory(y - 1) + before, *const row1 = around.RowInMemory(y) + before,
                 *const row2 = around.RowInMemory(y + 1) + before, *const row3 = around.RowInMemory(y + 2) + before;

  // The extremes of the columns from element x on, for both rows.
  const auto columns = [=]<std::size_t bytes>(std::ptrdiff_t x, std::integral_constant<std::size_t, bytes>)
      __attribute__((always_inline)) {
    using Part = Elements<T, bytes>;
    Part shared(row1 + x);
    shared.FoldWith(Extreme(), Part(row2 + x));
    ElementPair<Extreme, T, bytes> pair = {shared, shared};
    pair.FoldWith({Part(row0 + x), Part(row3 + x)});
    return pair;
  };
  const auto store = [=](auto pair, std::ptrdiff_t x) __attribute__((always_inline)) {
    pair.first.Store(first + x);
    pair.second.Store(second + x);
  };
  const std::integral_constant<std::size_t, sizeof(T)> one;
  const std::integral_constant<std::size_t, 16> vector;

  // A pixel at an end has only two columns of its own. The third repeats one of them, or is constant.
  const auto atEnd = [=](std::ptrdiff_t own, std::ptrdiff_t neighbour) {
    for (int channel = 0; channel < channels; ++channel) {
      auto pair = columns(own + channel, one);
      pair.FoldWith(columns(neighbour + channel, one));
      if (around.source.border.kind == BorderKind::Constant) {
        const Elements<T, sizeof(T)> constant(around.source.borderPixel + channel);
        pair.FoldWith({constant, constant});
      }
      store(pair, own + channel);
    }
  };
  const bool leftEnd = !around.source.border.left, rightEnd = !around.source.border.right;
  if (leftEnd) atEnd(0, channels);
  if (rightEnd) atEnd(length - channels, length - 2 * channels);

  std::ptrdiff_t x = leftEnd ? channels : 0;
  const std::ptrdiff_t end = rightEnd ? length - channels : length;
  auto here = columns(x - channels, vector);
  for (; x + 2 * lanes <= end + 2 * channels; x += lanes) {
    const auto next = columns(x - channels + lanes, vector);
    auto pair = here;
    pair.FoldWith({Moved<pixelBytes>(here.first, next.first), Moved<pixelBytes>(here.second, next.second)});
    pair.FoldWith({Moved<2 * pixelBytes>(here.first, next.first), Moved<2 * pixelBytes>(here.second, next.second)});
    store(pair, x);
    here = next;
  }
  // What is left, up to two vectors. The last one ends with the row.
  for (; x < end; x += lanes) {
    x = std::min(x, end - lanes);
    auto pair = columns(x - channels, vector);
    pair.FoldWith(columns(x, vector));
    pair.FoldWith(columns(x + channels, vector));
    store(pair, x);
  }
}

// Whether there are two rows, and a vector of pixels with two neighbours each.
template <class T>
bool FitsSquare3x3(const Source<T>& source) {
  return source.size.height >= 2 && (std::ptrdiff_t{source.size.width} - 2) * source.channels * sizeof(T) >= 16;
}

template <class Extreme, class T>
void Square3x3(const Surroundings<T>& around, T* dst, std::ptrdiff_t dstStep) {
  const int channels = around.source.channels;
  const auto makePair = channels == 1   ? SquarePair<Extreme, T, 1>
                        : channels == 3 ? SquarePair<Extreme, T, 3>
                                        : SquarePair<Extreme, T, 4>;
  const std::ptrdiff_t last = around.source.size.height - 2;
  // An odd row at the end is made together with the one before it, which is made again.
  for (std::ptrdiff_t y = 0; y <= last + 1; y += 2) {
    T* const first = AddBytes(dst, std::min(y, last) * dstStep);
    makePair(around, std::min(y, last), first, AddBytes(first, dstStep));
  }
}

}  // namespace ryxcv
