// Integers under a mask with few different columns, such as a rectangle or a disc.
//
// Each vertical run of the mask is folded down the columns, once for all places where it stands in the mask. Then these
// rows of extremes are folded along. Under a disc of 1 5 5 5 1 elements:
//
//   a b c d e f …    extremes of three rows; the result at x takes those at x - 2, x - 1, x + 1 and x + 2
//   A B C D E F …    extremes of five rows; it takes the one at x
//
// What stands beside a row repeats whole columns, so it can be made once the columns are folded.
#pragma once

#include <algorithm>
#include <cstddef>

#include "core/memory.h"
#include "morphology/fold.h"
#include "morphology/surroundings.h"

namespace ryxcv {

// Adds `count` neighbouring pixels for each of the fold's n pixels. The row begins with the first one's neighbours.
// While they are many, it is widened: its pixels come to stand for 3 pixels each, then for 9, 27, …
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

  // The extremes of run i, for one of two rows of the result.
  const auto extremes = [&](std::ptrdiff_t i, int second) { return around.work + (2 * i + second) * length; };

  const auto foldDown = [&](std::ptrdiff_t i, std::ptrdiff_t y, bool both) {
    const std::ptrdiff_t top = y - mask.anchorY + mask.Runs()[i].top, end = top + mask.Runs()[i].rows;
    T* const first = extremes(i, 0) + around.left * channels;
    T* const second = extremes(i, 1) + around.left * channels;
    const std::ptrdiff_t before = around.ElementsBefore();
    RowFold<Extreme, T> fold(first - before, around.ElementsInMemory());
    for (std::ptrdiff_t row = top + both; row < end; ++row) fold.Add(around.RowInMemory(row));
    if (both) fold.Split(around.RowInMemory(top), around.RowInMemory(end), second - before);
    fold.Finish();
    around.MakeSides(first);
    if (both) around.MakeSides(second);
  };

  const auto foldAlong = [&](int second, T* result) {
    RowFold<Extreme, T> fold(result, width * channels);
    const std::int32_t* column = mask.Columns();
    for (std::ptrdiff_t i = 0; i < mask.runs; ++i) {
      // From the extremes under the mask's first column on.
      T* const row = extremes(i, second) + (around.left - mask.anchorX) * channels;
      const std::int32_t* const end = mask.Columns() + mask.Runs()[i].columnsEnd;
      if (end[-1] - *column == end - column - 1)
        AddNeighbours(row + *column * channels, channels, end - column, width, fold);
      else
        std::for_each(column, end, [&](std::int32_t x) { fold.Add(row + x * channels); });
      column = end;
    }
    fold.Finish();
  };

  // Two rows of the result share most rows of the source, so they are made together. Not so under a mask of one row,
  // for which there also is less memory.
  const int together = mask.maskHeight > 1 ? 2 : 1;
  for (std::ptrdiff_t y = 0; y < height; y += together) {
    const bool both = together == 2 && y + 1 < height;
    for (std::ptrdiff_t i = 0; i < mask.runs; ++i) foldDown(i, y, both);
    for (int second = 0; second <= both; ++second) foldAlong(second, AddBytes(dst, (y + second) * dstStep));
  }
}

}  // namespace ryxcv
