// The derivatives: what each makes of the rows around a row of its results.
//
// Each is a stage down the columns and a stage along the rows. Both stages are written for floats, which round after
// each operation; with bytes they give the same exact sums in any order.
#pragma once

#include <algorithm>
#include <cstdint>
#include <type_traits>

#include "features/derivative/window_rows.h"
#include "filter/stages.h"

namespace ryxcv {

enum class Pass {
  ColumnsFirst,
  RowsFirst,  // in place
  MadeEdge    // rows first, with stages that add in an order of their own
};

// Computes `count` results, at most kWindowColumns. rows[0] points to the pixel under the first one, rows[-1] to the
// one above it.
template <class Src, class Dst>
using DerivativeRow = void(const Src* const* rows, Dst* out, int count, Pass pass);

template <class Row, class Column>
struct Derivative {
  static constexpr int kRadius = std::max(Row::kRadius, Column::kRadius);

  template <class Src, class Dst>
  static void Fill(const Src* const* rows, Dst* out, int count, Pass pass) {
    if (pass == Pass::ColumnsFirst) {
      Dst sums[kWindowColumns + 2 * kRadius];
#pragma GCC ivdep
      for (int x = 0; x < count + 2 * kRadius; ++x)
        sums[x] = static_cast<Dst>(Column()([=](int j) { return rows[j][x - kRadius]; }, Order::Wide));
#pragma GCC ivdep
      for (int x = 0; x < count; ++x)
        out[x] = static_cast<Dst>(Row()([=, &sums](int i) { return sums[x + kRadius + i]; }, Order::Wide));
    } else {
      const Order order = pass == Pass::MadeEdge ? Order::MadeEdge : Order::Wide;
#pragma GCC ivdep
      for (int x = 0; x < count; ++x)
        out[x] = static_cast<Dst>(
            Column()([=](int j) { return Row()([=](int i) { return rows[j][x + i]; }, order); }, order));
    }
  }
};

// The pixel minus its neighbour in the row above: the left one for side -1, the right one for 1.
template <int kSide>
struct DiagonalDifference {
  template <class Src, class Dst>
  static void Fill(const Src* const* rows, Dst* out, int count, Pass) {
#pragma GCC ivdep
    for (int x = 0; x < count; ++x) out[x] = static_cast<Dst>(rows[0][x] - rows[-1][x + kSide]);
  }
};

// Down a column, the edges add the middle pixel first.
struct SmoothColumn3 {
  static constexpr int kRadius = 1;
  template <class Pixel>
  auto operator()(Pixel p, Order order) const {
    return order == Order::MadeEdge ? (2 * p(0) + p(-1)) + p(1) : FixedRowSmooth3_32f()(p, order);
  }
};

using SobelVert3x3 = Derivative<FixedRowDiff3_32f, SmoothColumn3>;
using SobelVert5x5 = Derivative<FixedRowDiff5_32f, FixedRowSmooth5_32f>;
using SobelHoriz3x3 = Derivative<FixedRowSmooth3_32f, FixedRowCentralDiff3_32f>;
using SobelHoriz5x5 = Derivative<FixedRowSmooth5_32f, FixedRowCentralDiff5_32f>;
using SobelNegVert3x3 = Derivative<FixedRowCentralDiff3_32f, SmoothColumn3>;
using SobelNegVert5x5 = Derivative<FixedRowCentralDiff5_32f, FixedRowSmooth5_32f>;
using ScharrVert3x3 = Derivative<FixedRowCentralDiff3_32f, FixedRowScharr3_32f>;
using ScharrHoriz3x3 = Derivative<FixedRowScharr3_32f, FixedRowCentralDiff3_32f>;

// No caller asks for these yet.
using PrewittVert3x3 = Derivative<FixedRowDiff3_32f, FixedRowSum3_32f>;
using PrewittHoriz3x3 = Derivative<FixedRowSum3_32f, FixedRowCentralDiff3_32f>;
using SobelSecondVert3x3 = Derivative<FixedRowSecondDiff3_32f, FixedRowSmooth3_32f>;
using SobelSecondVert5x5 = Derivative<FixedRowSecondDiff5_32f, FixedRowSmooth5_32f>;
using SobelSecondHoriz3x3 = Derivative<FixedRowSmooth3_32f, FixedRowSecondDiff3_32f>;
using SobelSecondHoriz5x5 = Derivative<FixedRowSmooth5_32f, FixedRowSecondDiff5_32f>;

}  // namespace ryxcv
