// The loops over the columns: from the filtered rows around an output row to that row.
#pragma once

#include <smmintrin.h>

#include <array>
#include <cstddef>
#include <cstring>

#include "core/memory.h"

namespace ryxcv {

// The filtered rows around two neighbouring output rows, from the top. Each holds the results of one or two row passes,
// `length` elements apart.
template <class Work, int kRadius, int kPasses>
struct RowsAround {
  std::array<const Work*, 2 * kRadius + 2> rows;
  std::ptrdiff_t length;

  // What a column pass makes of the elements around output row 0 or 1, where load(p) reads from a filtered row.
  template <class Column, class Load>
  auto Apply(Column column, int row, Load load) const {
    const auto pass = [=, *this](int p) {
      return [=, *this](int i) { return load(rows[row + kRadius + i] + p * length); };
    };
    if constexpr (kPasses == 1)
      return column(pass(0));
    else
      return column(pass(0), pass(1));
  }

  // Computes the columns first … end-1 of one output row.
  template <class Column, class Dst>
  void Fill(Column column, int row, Dst* out, int first, int end) const {
#pragma GCC ivdep
    for (int x = first; x < end; ++x)
      out[x] = static_cast<Dst>(Apply(column, row, [=](const Work* p) { return p[x]; }));
  }

  // Computes them of both output rows, which share most elements.
  template <class Column, class SecondColumn, class Dst>
  void FillBoth(Column column, SecondColumn secondColumn, Dst* out, Dst* second, int first, int end) const {
#pragma GCC ivdep
    for (int x = first; x < end; ++x) {
      const auto load = [=](const Work* p) { return p[x]; };
      const Dst results[] = {static_cast<Dst>(Apply(column, 0, load)), static_cast<Dst>(Apply(secondColumn, 1, load))};
      out[x] = results[0];
      second[x] = results[1];
    }
  }

  // Like Fill, but stores past the cache what makes up whole aligned vectors.
  template <class Column, class Dst>
  void Stream(Column column, int row, Dst* out, int first, int end) const {
    if constexpr (sizeof(Dst) == sizeof(Work)) {
      using Vector [[gnu::vector_size(16)]] = Dst;
      constexpr int kLanes = 16 / sizeof(Dst);
      if (AddressAsInteger(out + first) % 16 == 0)
        for (; first + kLanes <= end; first += kLanes) {
          const Vector results = Apply(column, row, [=](const Work* p) {
            Vector elements;
            std::memcpy(&elements, p + first, sizeof(elements));
            return elements;
          });
          _mm_stream_si128(reinterpret_cast<__m128i*>(out + first), reinterpret_cast<__m128i>(results));
        }
    }
    Fill(column, row, out, first, end);
  }
};

}  // namespace ryxcv
