// In which order each pass of the separable filter adds its products. It depends on the element type, the channels, the
// number of taps, the place in the row and, in a column pass, on the ring row that holds the topmost row. All this is
// part of the results.
//
// A kernel is a function that tells, for one row, which runs of elements share an order. A pass has three kernels: for
// 3 taps, for 5, and for any other number.
#pragma once

#include <algorithm>

#include "filter/runs.h"

namespace ryxcv {

enum class RowOrder {
  Exact,  // the exact sum of integers, rounded once

  // Three taps.
  Three,  // (p0 + p1) + p2
  OuterFirst,

  // Five taps.
  Paired,
  Crossed,
  Rotated,
  Head,

  // Any number of taps.
  Ascending,  // ((0 + p0) + p1) + …
  FourLanes,
  EightLanes,
  SixteenLanes,
  GroupsOfFour,
  ThirdChannelFolded,  // the third channel in folded blocks of four, the others in GroupsOfFour
};

enum class ColumnOrder {
  Ascending,   // from the topmost row down: ((0 + p0) + p1) + …
  PairedFive,  // likewise from the topmost row down
  CrossedFive,
  LastToFirst,   // from the last ring row to the first, whatever stands there
  FoldedBlocks,  // in folded blocks of eight: the topmost row to the last ring row, then the first ring row on
};

using RowRuns = Runs<RowOrder>;
using ColumnRuns = Runs<ColumnOrder>;

struct RowShape {
  int width;  // in pixels; for a column pass in elements
  int taps;
  int first;  // for a column pass: the ring row that holds the topmost row
};

// The orders of a pass: for 3 taps, for 5, and for any other number.
template <class Order>
struct Orders {
  using Kernel = Runs<Order>(RowShape);
  Kernel *three, *five, *general;

  constexpr Runs<Order> For(RowShape row) const {
    return (row.taps == 3 ? three : row.taps == 5 ? five : general)(row);
  }
};
using RowOrders = Orders<RowOrder>;
using ColumnOrders = Orders<ColumnOrder>;

// A kernel with one order for all elements.
template <auto kOrder>
constexpr Runs<decltype(kOrder)> Everywhere(RowShape) {
  return All(kOrder);
}

// Rows of 16s elements.

constexpr RowRuns SeparableRowKernel5_16s_C1(RowShape row) {
  return {{{std::max(2, row.width - 2), RowOrder::Paired}, {kRowEnd, RowOrder::Crossed}}};
}
inline constexpr RowOrders SeparableRowPass_16s_C1 = {Everywhere<RowOrder::Three>, SeparableRowKernel5_16s_C1,
                                                      Everywhere<RowOrder::EightLanes>};

constexpr RowRuns SeparableRowKernel3_16s_C3(RowShape) {
  return {{{2, RowOrder::Three}, {3, RowOrder::OuterFirst}, {kRowEnd, RowOrder::Three}}};
}
constexpr RowRuns SeparableRowKernel5_16s_C3(RowShape row) {
  if (row.width == 1) return All(RowOrder::Crossed);
  const int body = std::max(0, 3 * row.width - 12);
  return {{{4, RowOrder::Head},
           {6, RowOrder::Crossed},
           {6 + Whole(body, 8), RowOrder::Paired},
           {6 + body, RowOrder::Crossed},
           {kRowEnd, RowOrder::Paired}}};
}
constexpr RowRuns SeparableRowKernelGeneral_16s_C3(RowShape row) {
  const int left = std::min((row.taps - 1) / 2, row.width), body = row.width - row.taps + 1;
  return {{{3 * Whole(left, 8), RowOrder::SixteenLanes},
           {3 * left, RowOrder::GroupsOfFour},
           {3 * (left + Whole(body, 8)), RowOrder::SixteenLanes},
           {kRowEnd, RowOrder::GroupsOfFour}}};
}
inline constexpr RowOrders SeparableRowPass_16s_C3 = {SeparableRowKernel3_16s_C3, SeparableRowKernel5_16s_C3,
                                                      SeparableRowKernelGeneral_16s_C3};

inline constexpr RowOrders SeparableRowPass_16s_C4 = {Everywhere<RowOrder::Ascending>, Everywhere<RowOrder::Ascending>,
                                                      Everywhere<RowOrder::Ascending>};

// Rows of 8u elements.

inline constexpr RowOrders SeparableRowPass_8u_C1 = {Everywhere<RowOrder::Exact>, Everywhere<RowOrder::Exact>,
                                                     Everywhere<RowOrder::EightLanes>};

inline constexpr RowOrders SeparableRowPass_8u_C3 = {Everywhere<RowOrder::Exact>, Everywhere<RowOrder::Exact>,
                                                     Everywhere<RowOrder::GroupsOfFour>};

inline constexpr RowOrders SeparableRowPass_8u_C4 = {Everywhere<RowOrder::Exact>, Everywhere<RowOrder::Exact>,
                                                     Everywhere<RowOrder::Ascending>};

// Rows of 16u elements.

constexpr RowRuns SeparableRowKernel5_16u_C1(RowShape row) {
  if (row.width == 1) return All(RowOrder::Crossed);
  return {{{2, RowOrder::Head}, {2 + Whole(row.width - 4, 4), RowOrder::Paired}, {kRowEnd, RowOrder::Crossed}}};
}
inline constexpr RowOrders SeparableRowPass_16u_C1 = {Everywhere<RowOrder::Three>, SeparableRowKernel5_16u_C1,
                                                      Everywhere<RowOrder::EightLanes>};

inline constexpr RowOrders SeparableRowPass_16u_C3 = {Everywhere<RowOrder::Three>, Everywhere<RowOrder::Paired>,
                                                      Everywhere<RowOrder::ThirdChannelFolded>};

inline constexpr RowOrders SeparableRowPass_16u_C4 = {Everywhere<RowOrder::Ascending>, Everywhere<RowOrder::Ascending>,
                                                      Everywhere<RowOrder::Ascending>};

// Rows of 32f elements.

constexpr RowRuns SeparableRowKernel5_32f_C1(RowShape row) {
  if (row.width == 1) return All(RowOrder::Rotated);
  const int body = std::max(0, row.width - 4);
  return {{{2, RowOrder::Head},
           {2 + Whole(body, 4), RowOrder::Paired},
           {2 + body, RowOrder::Rotated},
           {kRowEnd, RowOrder::Crossed}}};
}
inline constexpr RowOrders SeparableRowPass_32f_C1 = {Everywhere<RowOrder::Three>, SeparableRowKernel5_32f_C1,
                                                      Everywhere<RowOrder::FourLanes>};

inline constexpr RowOrders SeparableRowPass_32f_C3 = {Everywhere<RowOrder::Three>, Everywhere<RowOrder::Paired>,
                                                      Everywhere<RowOrder::ThirdChannelFolded>};

inline constexpr RowOrders SeparableRowPass_32f_C4 = {Everywhere<RowOrder::Ascending>, Everywhere<RowOrder::Ascending>,
                                                      Everywhere<RowOrder::Ascending>};

// Columns, by the type of the result.

inline constexpr ColumnOrders SeparableColumnPass_16s = {
    Everywhere<ColumnOrder::LastToFirst>, Everywhere<ColumnOrder::LastToFirst>, Everywhere<ColumnOrder::FoldedBlocks>};

inline constexpr ColumnOrders SeparableColumnPass_8u = {
    Everywhere<ColumnOrder::LastToFirst>, Everywhere<ColumnOrder::LastToFirst>, Everywhere<ColumnOrder::FoldedBlocks>};

constexpr ColumnRuns AscendingInBlocksOfEight(RowShape row, ColumnOrder rest) {
  return {{{Whole(row.width, 8), ColumnOrder::Ascending}, {kRowEnd, rest}}};
}
constexpr ColumnRuns SeparableColumnKernel3_16u(RowShape row) {
  return row.first == 0 ? AscendingInBlocksOfEight(row, ColumnOrder::LastToFirst) : All(ColumnOrder::Ascending);
}
constexpr ColumnRuns SeparableColumnKernel5_16u(RowShape row) {
  if (row.first == 1) return All(ColumnOrder::PairedFive);
  return row.first == 0 ? AscendingInBlocksOfEight(row, ColumnOrder::LastToFirst) : All(ColumnOrder::Ascending);
}
constexpr ColumnRuns SeparableColumnKernelGeneral_16u(RowShape row) {
  return AscendingInBlocksOfEight(row, ColumnOrder::FoldedBlocks);
}
inline constexpr ColumnOrders SeparableColumnPass_16u = {SeparableColumnKernel3_16u, SeparableColumnKernel5_16u,
                                                         SeparableColumnKernelGeneral_16u};

constexpr ColumnRuns SeparableColumnKernel3_32f(RowShape row) {
  return All(row.first == 0 ? ColumnOrder::LastToFirst : ColumnOrder::Ascending);
}
constexpr ColumnRuns SeparableColumnKernel5_32f(RowShape row) {
  return All(row.first == 0   ? ColumnOrder::LastToFirst
             : row.first == 1 ? ColumnOrder::CrossedFive
                              : ColumnOrder::Ascending);
}
inline constexpr ColumnOrders SeparableColumnPass_32f = {SeparableColumnKernel3_32f, SeparableColumnKernel5_32f,
                                                         Everywhere<ColumnOrder::FoldedBlocks>};

}  // namespace ryxcv
