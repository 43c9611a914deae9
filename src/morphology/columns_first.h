// Integers under a mask with few different columns, such as a rectangle or a disc.
//
// Each vertical run of the mask is folded down the columns, once for all places where it stands in the mask. Then the
// rows of extremes are folded along. Under a disc of 1 5 5 5 1 elements:
//
//   a b c d e f …    extremes of three rows; the result at x takes those at x - 2, x - 1, x + 1 and x + 2,
//   A B C D E F …    extremes of five rows; it takes the one at x
//
// What stands beside a row repeats whole columns, so it can be made once the columns are folded.
#pragma once

#include <cstddef>

#include "morphology/fold.h"
#include "morphology/surroundings.h"

namespace ryxcv {

// Folds `count` neighbouring pixels, from the row's first on, for n pixels of the result. Until few are left to fold,
// the row is widened: its pixels come to stand for 3 pixels each, then for 9, 27, …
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
void ColumnsFirst(const Surroundings<T>& around, T* dst, std::ptrdiff_t dstStep) {
  const MorphologyBorderSpec& mask = around.mask;
  const std::ptrdiff_t width = around.source.size.width, height = around.source.size.height;
  const std::ptrdiff_t channels = around.source.channels, length = around.RowLength();
  const std::ptrdiff_t before = around.ElementsBefore(), inMemory = around.ElementsInMemory();
  const MorphRun* const runsEnd = mask.Runs() + mask.runs;

  // Two rows of the result are made at a time, since they share most rows of the source. Under a mask of one row they
  // share none, and there is memory for one only.
  const int together = mask.maskHeight > 1 ? 2 : 1;
  for (std::ptrdiff_t y = 0; y < height; y += together) {
    const bool pair = together == 2 && y + 1 < height;

    T* extremes = around.work + around.left * channels;
    for (const MorphRun* run = mask.Runs(); run < runsEnd; ++run, extremes += 2 * length) {
      const std::ptrdiff_t top = y - mask.anchorY + run->top, end = top + run->rows;
      T* const second = extremes + length;
      RowFold<Extreme, T> fold(extremes - before, inMemory);
      for (std::ptrdiff_t row = top + pair; row < end; ++row) fold.Add(around.RowInMemory(row));
      if (pair) fold.Split(around.RowInMemory(top), around.RowInMemory(end), second - before);
      fold.Finish();
      around.MakeSides(extremes);
      if (pair) around.MakeSides(second);
    }

    for (int i = 0; i <= pair; ++i) {
      RowFold<Extreme, T> fold(AddBytes(dst, (y + i) * dstStep), width * channels);
      // The extremes that stand under the mask's first column, for the first pixel of the result.
      T* first = around.work + i * length + (around.left - mask.anchorX) * channels;
      const std::int32_t* column = mask.Columns();
      for (const MorphRun* run = mask.Runs(); run < runsEnd; ++run, first += 2 * length) {
        const std::int32_t* const end = mask.Columns() + run->columnsEnd;
        if (end[-1] - *column == end - column - 1)
          AddNeighbours(first + *column * channels, channels, end - column, width, fold);
        else
          std::for_each(column, end, [&](std::int32_t x) { fold.Add(first + x * channels); });
        column = end;
      }
      fold.Finish();
    }
  }
}

}  // namespace ryxcv
