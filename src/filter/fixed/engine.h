// The loop under all filters with a fixed mask.
//
// A filter names a row pass, which turns each source row into a filtered row, and a column pass, which turns the
// filtered rows around an output row into that row. Filtered rows live in a ring of as many rows as the mask has, so
// each source row is filtered once and all work stays in the fastest cache. A 3x3 filter of rows 0 1 2 …, replicated:
//
//   filter 0 and 1    combine 0 0 1 → output 0
//   filter 2          combine 0 1 2 → output 1
//   filter 3 over 0   combine 1 2 3 → output 2
#pragma once

#include <smmintrin.h>

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <cstring>

#include "border/border_index.h"
#include "core/cache.h"
#include "core/memory.h"
#include "filter/fixed/columns.h"
#include "filter/fixed/row.h"

namespace ryxcv {

// A filter, put together from its element types, its column pass and one or two row passes.
template <class Src, class Work, class Dst, class Column, class... Row>
class FixedFilter {
 public:
  // Flattened: a call for each row would drive the constants of the column pass out of the registers.
  [[gnu::flatten]] static void Run(const Src* src, int srcStep, Dst* dst, int dstStep, ImageSize size,
                                   BorderType borderType, Src value, std::uint8_t* buffer) {
    const bool stream = sizeof(Dst) > 1 && ExceedsCache(std::int64_t{size.width} * size.height * 2 * sizeof(Dst));
    const Border border(borderType);
    const RowEnds<Src> ends(size.width, border, value);
    RowEnds<Src> endsInside = ends;
    if (ends.last == Order::MirroredEnd && size.height > 1) endsInside.last = Order::Wide;

    // With 16 elements to spare, the rows of wide images don't all compete for the same places of the cache.
    const std::ptrdiff_t length = (std::ptrdiff_t{size.width} + 31) & ~std::ptrdiff_t{15};
    Work* const ring = reinterpret_cast<Work*>(AlignUp(buffer, 32));
    const auto filtered = [=](std::ptrdiff_t y) { return ring + (y + kTaps) % kTaps * kPasses * length; };

    // A row of constants is not filtered but multiplied by the sum of the weights.
    Work* const constant = ring + kTaps * kPasses * length;
    if (border.kind == BorderKind::Constant) {
      Work* row = constant;
      ((std::fill_n(row, size.width, static_cast<Work>(Row::total * value)), row += length), ...);
    }

    std::ptrdiff_t next = border.above ? -kRadius : 0;  // the next row to filter
    const std::ptrdiff_t end = std::ptrdiff_t{size.height} + (border.below ? kRadius : 0);
    for (std::ptrdiff_t y = 0; y < size.height; ++y) {
      for (; next < end && next <= y + kRadius; ++next)
        FixedRow(AddBytes(src, next * srcStep), filtered(next), length, size.width,
                 0 <= next && next < size.height ? endsInside : ends, Row()...);
      Window window;
      for (int i = 0; i < kTaps; ++i) {
        const std::ptrdiff_t row = BorderIndex(y + i - kRadius, size.height, border.kind, border.above, border.below);
        window[i] = row == kBorderConstant ? constant : filtered(row);
      }
      Dst* const out = AddBytes(dst, y * dstStep);
      CombineRow(Column(), {y, size.height, size.width, AddressAsInteger(out) % 16 == 0},
                 [&](int first, int last, auto column) { Combine(window, length, column, out, first, last, stream); });
    }
    if (stream) _mm_sfence();  // other threads see the result before what the caller writes next
  }

 private:
  static constexpr int kRadius = std::max({Row::radius...});
  static constexpr int kTaps = 2 * kRadius + 1;
  static constexpr int kPasses = sizeof...(Row);
  using Window = std::array<const Work*, kTaps>;  // the filtered rows around an output row

  // With `stream`, whole vectors are stored past the cache if their addresses allow it.
  template <class ColumnPass>
  static void Combine(Window rows, std::ptrdiff_t length, ColumnPass column, Dst* out, int first, int last,
                      bool stream) {
    const auto compute = [=](auto load) {
      const auto pass = [=](int p) { return [=](int i) { return load(rows[i + kRadius] + p * length); }; };
      if constexpr (kPasses == 1)
        return column(pass(0));
      else
        return column(pass(0), pass(1));
    };
    if constexpr (sizeof(Dst) == sizeof(Work)) {
      using Vector [[gnu::vector_size(16)]] = Dst;
      constexpr int lanes = 16 / sizeof(Dst);
      if (stream && AddressAsInteger(out + first) % 16 == 0)
        for (; first + lanes <= last; first += lanes) {
          const Vector results = compute([=](const Work* row) {
            Vector elements;
            std::memcpy(&elements, row + first, sizeof(elements));
            return elements;
          });
          _mm_stream_si128(reinterpret_cast<__m128i*>(out + first), reinterpret_cast<__m128i>(results));
        }
    }
#pragma GCC ivdep
    for (int x = first; x < last; ++x) out[x] = static_cast<Dst>(compute([=](const Work* row) { return row[x]; }));
  }
};

}  // namespace ryxcv
