// Filters a row whose windows reach over its ends.
#pragma once

#include <cstddef>
#include <type_traits>

#include "border/bordered_row.h"
#include "border/source.h"

namespace ryxcv {

// Serves the filtering of one row of a source by `taps` taps. write(values, begin, end) makes the elements begin …
// end-1 of the result, from left to right; the first tap of element e meets values[e].
//
// `extended` is scratch memory for the row with its border. Element e of the result may overwrite its elements up to e.
template <class T, class Value, class Write>
void ForExtendedRow(const Source<T>& source, const T* pixelsOfRow, int taps, Value* extended, Write write) {
  const int channels = source.channels;
  const Border& border = source.border;
  const BorderedRow<T> row = {pixelsOfRow, source.size.width, channels, border, source.borderPixel};
  const std::ptrdiff_t before = (taps - 1) / 2, after = taps / 2, width = source.size.width;
  if constexpr (std::is_same_v<T, float>) {
    // Windows that lie in memory need no copy.
    const std::ptrdiff_t begin = border.left ? 0 : before, end = border.right ? width : width - after;
    if (begin < end) {
      if (0 < begin) {
        row.Copy(-before, begin + after, extended);
        write(extended, 0, begin * channels);
      }
      write(pixelsOfRow - before * channels, begin * channels, end * channels);
      if (end < width) {
        row.Copy(end - before, width + after, extended + end * channels);
        write(extended, end * channels, width * channels);
      }
      return;
    }
  }
  row.Copy(-before, width + after, extended);
  write(extended, 0, width * channels);
}

}  // namespace ryxcv
