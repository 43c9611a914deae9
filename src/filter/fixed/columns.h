// The column passes: what each makes of an element of the output row and the filtered rows above and below it.
//
// r(-2) … r(2) are the elements in the filtered rows, r(0) in the row of the output. A filter with two row passes takes
// the elements of both, r and s.
//
// Most filters compute a whole row in one way. Where floats are added in several orders, CombineRow says which order
// holds where.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "filter/fixed/row_sets.h"

namespace ryxcv {

using FixedColumnDiff3_16s = Weights<-1, 0, 1>;
using FixedColumnDiff5_16s = Weights<-1, -2, 0, 2, 1>;
using FixedColumnSecondDiff5_16s = Weights<1, 0, -2, 0, 1>;

struct FixedColumnLaplacian3_16s {
  template <class Row>
  auto operator()(Row neighbours, Row centre) const {
    return 2 * (neighbours(-1) + neighbours(1)) - centre(0);
  }
};

// The 5x5 Laplacian: the vertical second difference of the smoothed rows, and to it, smoothed vertically, the
// horizontal second differences.
struct FixedColumnBinomial5Add_16s {
  template <class Row>
  auto operator()(Row smooth, Row secondDiff) const {
    return FixedColumnSecondDiff5_16s()(smooth) + Weights<1, 4, 6, 4, 1>()(secondDiff);
  }
};

// A ninth of the sum, rounded to nearest: exact for all sums of nine bytes.
struct FixedColumnMean3_16s8u {
  template <class Row>
  std::uint32_t operator()(Row r) const {
    return static_cast<std::uint16_t>(r(-1) + r(0) + r(1) + 5) * 7280u >> 16;
  }
};

// A 25th of the sum, rounded down. 2621 is a little less than 65536 / 25, so whole numbers come out one too low.
struct FixedColumnMean5_16s8u {
  template <class Row>
  std::uint32_t operator()(Row r) const {
    return static_cast<std::uint16_t>(r(-2) + r(-1) + r(0) + r(1) + r(2)) * 2621u >> 16;
  }
};

struct FixedColumnDiff3_32f {
  template <class Row>
  auto operator()(Row r) const {
    return r(1) - r(-1);
  }
};

struct FixedColumnDiff5_32f {
  template <class Row>
  auto operator()(Row r) const {
    return (r(2) - r(-2)) + 2.0f * (r(1) - r(-1));
  }
};

struct FixedColumnLaplacian3_32f {
  template <class Row>
  auto operator()(Row neighbours, Row centre) const {
    return 2.0f * (neighbours(-1) + neighbours(1)) - centre(0);
  }
};

struct FixedColumnMean3_32f {
  template <class Row>
  auto operator()(Row r) const {
    return ((r(-1) + r(0)) + r(1)) * (1 / 9.0f);
  }
};

struct FixedColumnSecondDiff5_32f {
  template <class Row>
  auto operator()(Row r) const {
    return (r(-2) + r(2)) - 2.0f * r(0);
  }
};

struct FixedColumnBinomial5Add_32f {};  // see CombineRow
struct FixedColumnMean5_32f {};

// The row that is being computed.
struct OutputRow {
  std::ptrdiff_t y;
  int height, width;
  bool aligned;  // whether it starts at a multiple of 16 bytes
};

// Computes a row. `fill(first, end, column)` fills the columns first … end-1 with what `column` returns.
template <class Column, class Fill>
void CombineRow(Column column, OutputRow row, Fill fill) {
  fill(0, row.width, column);
}

// Whole vectors of an aligned row are added in another order than the rest.
template <class Fill>
void CombineRow(FixedColumnBinomial5Add_32f, OutputRow row, Fill fill) {
  const int blocks = row.aligned ? row.width & ~3 : 0;
  fill(0, blocks, [](auto smooth, auto s) {
    return FixedColumnSecondDiff5_32f()(smooth) + ((s(-2) + s(2)) + (6.0f * s(0) + 4.0f * (s(-1) + s(1))));
  });
  fill(blocks, row.width, [](auto smooth, auto s) {
    return FixedColumnSecondDiff5_32f()(smooth) + (((6.0f * s(0) + s(-2)) + 4.0f * (s(-1) + s(1))) + s(2));
  });
}

inline constexpr float kTwentyFifth = 1 / 25.0f;

// Rows are added in pairs that share four filtered rows: from the top on, and the last two rows by themselves. That may
// leave a row alone before the last two: 0 1 | 2 3 | 4 | 5 6
template <class Fill>
void CombineRow(FixedColumnMean5_32f, OutputRow row, Fill fill) {
  const std::ptrdiff_t lastTwo = std::max(row.height - 2, 0);
  const bool atEnd = row.y >= lastTwo;
  const bool second = (atEnd ? row.y - lastTwo : row.y) % 2 != 0;
  const bool alone = !second && row.y + 1 == (atEnd ? row.height : lastTwo);

  const int blocks = row.width & ~3;
  if (second) {
    fill(0, blocks, [](auto r) { return (r(2) + ((r(-2) + r(-1)) + (r(0) + r(1)))) * kTwentyFifth; });
    fill(blocks, row.width, [](auto r) { return ((((r(2) + r(-2)) + r(-1)) + r(0)) + r(1)) * kTwentyFifth; });
  } else {
    if (alone)
      fill(0, blocks, [](auto r) { return ((r(1) + r(2)) + ((r(-1) + r(0)) + r(-2))) * kTwentyFifth; });
    else
      fill(0, blocks, [](auto r) { return (r(-2) + ((r(-1) + r(0)) + (r(1) + r(2)))) * kTwentyFifth; });
    fill(blocks, row.width, [](auto r) { return ((((r(-2) + r(-1)) + r(0)) + r(1)) + r(2)) * kTwentyFifth; });
  }
}

}  // namespace ryxcv
