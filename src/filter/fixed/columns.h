// The column passes: what each makes of an element of the output row and the filtered rows above and below it.
//
// r(-2) … r(2) are the elements in the filtered rows, r(0) in the row of the output. A filter with two row passes takes
// the elements of both, r and s.
//
// Most filters compute a whole row in one way. Where floats are added in several orders, CombineRows says which order
// holds where.
#pragma once

#include <cstdint>

#include "filter/stages.h"

namespace ryxcv {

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

// A 25th of the sum, rounded down. 2621 is a little less than 65536 / 25, so most whole numbers come out one too low.
struct FixedColumnMean5_16s8u {
  template <class Row>
  std::uint32_t operator()(Row r) const {
    return static_cast<std::uint16_t>(r(-2) + r(-1) + r(0) + r(1) + r(2)) * 2621u >> 16;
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

struct FixedColumnBinomial5Add_32f {};  // see CombineRows
struct FixedColumnMean5_32f {};

// Two neighbouring output rows, or one that is alone.
struct OutputRows {
  bool alone;
  int width;
  bool aligned, secondAligned;  // whether they start at multiples of 16 bytes
};

// Computes the rows. `fill(first, end, column, second)` fills the columns first … end-1 of the first row with what
// `column` returns, and those of the second row, if there is one, with what `second` returns.
template <class Column, class Fill>
void CombineRows(Column column, OutputRows rows, Fill fill) {
  fill(0, rows.width, column, column);
}

// Whole vectors of an aligned row are added in another order than the rest.
template <class Fill>
void CombineRows(FixedColumnBinomial5Add_32f, OutputRows rows, Fill fill) {
  const auto inVector = [](auto smooth, auto s) {
    return FixedColumnSecondDiff5_32f()(smooth) + ((s(-2) + s(2)) + (6.0f * s(0) + 4.0f * (s(-1) + s(1))));
  };
  const auto single = [](auto smooth, auto s) {
    return FixedColumnSecondDiff5_32f()(smooth) + (((6.0f * s(0) + s(-2)) + 4.0f * (s(-1) + s(1))) + s(2));
  };
  const int vectors = rows.width & ~3;
  if (rows.aligned)
    rows.secondAligned ? fill(0, vectors, inVector, inVector) : fill(0, vectors, inVector, single);
  else
    rows.secondAligned ? fill(0, vectors, single, inVector) : fill(0, vectors, single, single);
  fill(vectors, rows.width, single, single);
}

inline constexpr float kTwentyFifth = 1 / 25.0f;

// Two rows share the sum of the four filtered rows that both need.
template <class Fill>
void CombineRows(FixedColumnMean5_32f, OutputRows rows, Fill fill) {
  const auto first = [](auto r) { return (r(-2) + ((r(-1) + r(0)) + (r(1) + r(2)))) * kTwentyFifth; };
  const auto second = [](auto r) { return (((r(-2) + r(-1)) + (r(0) + r(1))) + r(2)) * kTwentyFifth; };
  const auto alone = [](auto r) { return ((r(1) + r(2)) + ((r(-1) + r(0)) + r(-2))) * kTwentyFifth; };
  const int vectors = rows.width & ~3;
  rows.alone ? fill(0, vectors, alone, alone) : fill(0, vectors, first, second);

  const auto firstSingle = [](auto r) { return ((((r(-2) + r(-1)) + r(0)) + r(1)) + r(2)) * kTwentyFifth; };
  const auto secondSingle = [](auto r) { return ((((r(2) + r(-2)) + r(-1)) + r(0)) + r(1)) * kTwentyFifth; };
  fill(vectors, rows.width, firstSingle, secondSingle);
}

}  // namespace ryxcv
