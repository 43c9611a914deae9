// Integers under a mask with few different columns, such as a rectangle or a disc.
//
// Each vertical run of the mask is folded down the columns, once for all places where it stands in the mask. Then its
// row of extremes is folded along. Under a disc of 1 5 5 5 1 elements:
//
//   three rows   a b c d e f      a at x - 2, x - 1, x + 1, x + 2
//   five rows    A B C D E F      A at x
//
// The pixels beside a row repeat whole columns, so they can be made when the columns have been folded. Two rows of the
// result are made at a time, since they share most of their rows.
#pragma once

#include <algorithm>
#include <cstddef>

#include "morphology/fold.h"
#include "morphology/surroundings.h"

namespace ryxcv {

// Adds the extremes of `count` neighbouring pixels, from the row's first on, for n pixels. The row is widened for that,
// until few taps are left: one that stands for 3 pixels, then for 9, 27, …
template <class Extreme, class T>
void AddNeighbours(T* row, std::ptrdiff_t channels, std::ptrdiff_t count, std::ptrdiff_t n, RowFold<Extreme, T>& fold) {
  std::ptrdiff_t span = 1;
  for (; count > 7 * span; span *= 3) {
    RowFold<Extreme, T> wider(row, (n + count - 3 * span) * channels);
    for (int i = 0; i < 3; ++i) wider.Add(row + i * span * channels);
    wider.Finish();
  }
  for (std::ptrdiff_t i = 0; i < count - span; i += span) fold.Add(row + i * channels);
  fold.Add(row + (count - span) * channels);
}

template <class Extreme, class T>
void ColumnsFirst(const Surroundings<T>& around, const MorphologyBorderSpec& spec, T* dst, std::ptrdiff_t dstStep,
                  T* work) {
  const Source<T>& source = around.source;
  const Border& border = source.border;
  const std::ptrdiff_t width = source.size.width, height = source.size.height, channels = source.channels;
  const std::ptrdiff_t length = around.RowLength();
  // What of a row is in memory, from its first pixel on.
  const std::ptrdiff_t before = border.left ? around.left * channels : 0;
  const std::ptrdiff_t inMemory = before + (width + (border.right ? around.right : 0)) * channels;

  T* const constant = work;
  T* const extremes = around.MakeConstantRow(constant);
  const auto row = [&](std::ptrdiff_t y) {
    const T* const pixels = source.Row(y);
    return pixels != nullptr ? pixels - before : constant;
  };

  // Under a mask of one row, two rows have nothing in common, and the work memory holds only one.
  const int together = spec.maskHeight > 1 ? 2 : 1;

  for (std::ptrdiff_t y = 0; y < height; y += together) {
    const bool pair = together == 2 && y + 1 < height;
    T* first = extremes + around.left * channels;
    for (const MorphRun* run = spec.Runs(); run < spec.Runs() + spec.runs; ++run, first += 2 * length) {
      T* const second = first + length;
      RowFold<Extreme, T> fold(first - before, inMemory);
      const std::ptrdiff_t top = y - spec.anchorY + run->top;
      for (std::ptrdiff_t i = pair; i < run->rows; ++i) fold.Add(row(top + i));
      pair ? fold.FinishPair(row(top), row(top + run->rows), second - before) : fold.Finish();
      around.MakeSides(first);
      if (pair) around.MakeSides(second);
    }
    for (int i = 0; i <= pair; ++i) {
      RowFold<Extreme, T> fold(AddBytes(dst, (y + i) * dstStep), width * channels);
      T* sides = extremes + i * length + (around.left - spec.anchorX) * channels;
      const std::int32_t* column = spec.Columns();
      for (const MorphRun* run = spec.Runs(); run < spec.Runs() + spec.runs; ++run, sides += 2 * length) {
        const std::int32_t* const end = spec.Columns() + run->columnsEnd;
        if (end[-1] - column[0] == end - column - 1)
          AddNeighbours(sides + column[0] * channels, channels, end - column, width, fold);
        else
          for (; column < end; ++column) fold.Add(sides + *column * channels);
        column = end;
      }
      fold.Finish();
    }
  }
}

}  // namespace ryxcv
