// The loop under all filters with a fixed mask.
//
// A filter names a row pass, which turns each source row into a filtered row, and a column pass, which turns the
// filtered rows around an output row into that row. Two output rows are computed at a time, since they share most
// filtered rows. A 3x3 filter of seven rows, replicated:
//
//   filter 0 1 2    combine 0 0 1 and 0 1 2    outputs 0 and 1
//   filter 3 4      combine 1 2 3 and 2 3 4    outputs 2 and 3
//   filter 5        combine 3 4 5              output 4
//   filter 6        combine 4 5 6 and 5 6 6    outputs 5 and 6: the last two rows are always a pair
#pragma once

#include <cstddef>
#include <cstdint>

#include "core/cache.h"
#include "core/memory.h"
#include "filter/fixed/columns.h"
#include "filter/fixed/filtered_rows.h"

namespace ryxcv {

// A filter, put together from its element types, its column pass and one or two row passes.
template <class Src, class Work, class Dst, class Column, class... Row>
struct FixedFilter {
  // Flattened: a call for each row would drive the constants of the column pass out of the registers.
  [[gnu::flatten]] static void Run(const Src* src, int srcStep, Dst* dst, int dstStep, ImageSize size,
                                   BorderType borderType, Src value, std::uint8_t* buffer) {
    const bool stream = sizeof(Dst) > 1 && ExceedsCache(std::int64_t{size.width} * size.height * 2 * sizeof(Dst));
    FilteredRows<Src, Work, Row...> rows(src, srcStep, size, borderType, value, buffer);
    for (std::ptrdiff_t y = 0; y < size.height;) {
      const std::ptrdiff_t left = size.height - y;
      const bool alone = left == 1 || left == 3;
      const auto window = rows.Around(y, alone ? 1 : 2);
      Dst* const out = AddBytes(dst, y * dstStep);
      Dst* const second = AddBytes(out, dstStep);
      CombineRows(Column(), {alone, size.width, AddressAsInteger(out) % 16 == 0, AddressAsInteger(second) % 16 == 0},
                  [&](int first, int end, auto column, auto secondColumn) {
                    if (stream) {
                      window.Stream(column, 0, out, first, end);
                      if (!alone) window.Stream(secondColumn, 1, second, first, end);
                    } else if (alone) {
                      window.Fill(column, 0, out, first, end);
                    } else {
                      window.FillBoth(column, secondColumn, out, second, first, end);
                    }
                  });
      y += alone ? 1 : 2;
    }
    if (stream) _mm_sfence();  // other threads see the result before what the caller writes next
  }
};

}  // namespace ryxcv
