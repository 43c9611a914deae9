// In which order each pass of the separable filter adds its products. It depends on the element type, the channels, the
// number of taps, the place in the row and, in a column pass, on the ring row that holds the topmost row. All this is
// part of the results.
//
// A kernel is a function that tells, for one row, which runs of elements share an order. A pass has three kernels: for
// 3 taps, for 5, and for any other number.
#pragma once

#include <algorithm>
#include <cstdint>

namespace ryxcv {

enum class Order {
  Exact,  // the exact sum of integers, rounded once

  // Three products.
  Three,  // (p0 + p1) + p2
  OuterFirst,

  // Five products.
  Paired,
  Crossed,
  Rotated,
  Head,

  // Any number of products.
  Ascending,  // ((0 + p0) + p1) + …
  FourLanes,
  EightLanes,
  SixteenLanes,
  GroupsOfFour,
  ThirdChannelFolded,  // the third channel in folded blocks of four, the others in GroupsOfFour

  // Down the ring, whatever row stands at its start.
  Descending,    // from the last ring row up to the first
  FoldedBlocks,  // from the topmost row to the last ring row, then from the first one on, both in folded blocks of
                 // eight
};

// A run of elements that begins where the one before it ends.
struct Run {
  int end;
  Order order;
};
struct Runs {
  Run run[5];
};

struct RowShape {
  int width;  // in pixels; for a column pass in elements
  int taps;
  int first;  // the ring row that holds the topmost row
};
using Kernel = Runs(RowShape);

struct Pass {
  Kernel *three, *five, *general;

  constexpr Kernel* ForTaps(int taps) const { return taps == 3 ? three : taps == 5 ? five : general; }
};

inline constexpr int kRowEnd = INT32_MAX;
constexpr Runs All(Order order) { return {{{kRowEnd, order}}}; }
constexpr int Whole(int count, int block) { return std::max(count, 0) / block * block; }

constexpr Runs AllAscending(RowShape) { return All(Order::Ascending); }

// Rows of 16s elements.

constexpr Runs SeparableRowKernel3_16s_C1(RowShape) { return All(Order::Three); }
constexpr Runs SeparableRowKernel5_16s_C1(RowShape row) {
  return {{{std::max(2, row.width - 2), Order::Paired}, {kRowEnd, Order::Crossed}}};
}
constexpr Runs SeparableRowKernelGeneral_16s_C1(RowShape) { return All(Order::EightLanes); }
inline constexpr Pass SeparableRowPass_16s_C1 = {SeparableRowKernel3_16s_C1, SeparableRowKernel5_16s_C1,
                                                 SeparableRowKernelGeneral_16s_C1};

constexpr Runs SeparableRowKernel3_16s_C3(RowShape) {
  return {{{2, Order::Three}, {3, Order::OuterFirst}, {kRowEnd, Order::Three}}};
}
constexpr Runs SeparableRowKernel5_16s_C3(RowShape row) {
  if (row.width == 1) return All(Order::Crossed);
  const int body = std::max(0, 3 * row.width - 12);
  return {{{4, Order::Head},
           {6, Order::Crossed},
           {6 + Whole(body, 8), Order::Paired},
           {6 + body, Order::Crossed},
           {kRowEnd, Order::Paired}}};
}
constexpr Runs SeparableRowKernelGeneral_16s_C3(RowShape row) {
  const int left = std::min((row.taps - 1) / 2, row.width), body = row.width - row.taps + 1;
  return {{{3 * Whole(left, 8), Order::SixteenLanes},
           {3 * left, Order::GroupsOfFour},
           {3 * (left + Whole(body, 8)), Order::SixteenLanes},
           {kRowEnd, Order::GroupsOfFour}}};
}
inline constexpr Pass SeparableRowPass_16s_C3 = {SeparableRowKernel3_16s_C3, SeparableRowKernel5_16s_C3,
                                                 SeparableRowKernelGeneral_16s_C3};

inline constexpr Pass SeparableRowPass_16s_C4 = {AllAscending, AllAscending, AllAscending};

// Rows of 8u elements.

constexpr Runs SeparableRowKernel3_8u_C1(RowShape) { return All(Order::Exact); }
constexpr Runs SeparableRowKernel5_8u_C1(RowShape) { return All(Order::Exact); }
constexpr Runs SeparableRowKernelGeneral_8u_C1(RowShape) { return All(Order::EightLanes); }
inline constexpr Pass SeparableRowPass_8u_C1 = {SeparableRowKernel3_8u_C1, SeparableRowKernel5_8u_C1,
                                                SeparableRowKernelGeneral_8u_C1};

constexpr Runs SeparableRowKernel3_8u_C3(RowShape) { return All(Order::Exact); }
constexpr Runs SeparableRowKernel5_8u_C3(RowShape) { return All(Order::Exact); }
constexpr Runs SeparableRowKernelGeneral_8u_C3(RowShape) { return All(Order::GroupsOfFour); }
inline constexpr Pass SeparableRowPass_8u_C3 = {SeparableRowKernel3_8u_C3, SeparableRowKernel5_8u_C3,
                                                SeparableRowKernelGeneral_8u_C3};

constexpr Runs SeparableRowKernel3_8u_C4(RowShape) { return All(Order::Exact); }
constexpr Runs SeparableRowKernel5_8u_C4(RowShape) { return All(Order::Exact); }
constexpr Runs SeparableRowKernelGeneral_8u_C4(RowShape) { return All(Order::Ascending); }
inline constexpr Pass SeparableRowPass_8u_C4 = {SeparableRowKernel3_8u_C4, SeparableRowKernel5_8u_C4,
                                                SeparableRowKernelGeneral_8u_C4};

// Rows of 16u elements.

constexpr Runs SeparableRowKernel3_16u_C1(RowShape) { return All(Order::Three); }
constexpr Runs SeparableRowKernel5_16u_C1(RowShape row) {
  if (row.width == 1) return All(Order::Crossed);
  return {{{2, Order::Head}, {2 + Whole(row.width - 4, 4), Order::Paired}, {kRowEnd, Order::Crossed}}};
}
constexpr Runs SeparableRowKernelGeneral_16u_C1(RowShape) { return All(Order::EightLanes); }
inline constexpr Pass SeparableRowPass_16u_C1 = {SeparableRowKernel3_16u_C1, SeparableRowKernel5_16u_C1,
                                                 SeparableRowKernelGeneral_16u_C1};

constexpr Runs SeparableRowKernel3_16u_C3(RowShape) { return All(Order::Three); }
constexpr Runs SeparableRowKernel5_16u_C3(RowShape) { return All(Order::Paired); }
constexpr Runs SeparableRowKernelGeneral_16u_C3(RowShape) { return All(Order::ThirdChannelFolded); }
inline constexpr Pass SeparableRowPass_16u_C3 = {SeparableRowKernel3_16u_C3, SeparableRowKernel5_16u_C3,
                                                 SeparableRowKernelGeneral_16u_C3};

inline constexpr Pass SeparableRowPass_16u_C4 = {AllAscending, AllAscending, AllAscending};

// Rows of 32f elements.

constexpr Runs SeparableRowKernel3_32f_C1(RowShape) { return All(Order::Three); }
constexpr Runs SeparableRowKernel5_32f_C1(RowShape row) {
  if (row.width == 1) return All(Order::Rotated);
  const int body = std::max(0, row.width - 4);
  return {
      {{2, Order::Head}, {2 + Whole(body, 4), Order::Paired}, {2 + body, Order::Rotated}, {kRowEnd, Order::Crossed}}};
}
constexpr Runs SeparableRowKernelGeneral_32f_C1(RowShape) { return All(Order::FourLanes); }
inline constexpr Pass SeparableRowPass_32f_C1 = {SeparableRowKernel3_32f_C1, SeparableRowKernel5_32f_C1,
                                                 SeparableRowKernelGeneral_32f_C1};

constexpr Runs SeparableRowKernel3_32f_C3(RowShape) { return All(Order::Three); }
constexpr Runs SeparableRowKernel5_32f_C3(RowShape) { return All(Order::Paired); }
constexpr Runs SeparableRowKernelGeneral_32f_C3(RowShape) { return All(Order::ThirdChannelFolded); }
inline constexpr Pass SeparableRowPass_32f_C3 = {SeparableRowKernel3_32f_C3, SeparableRowKernel5_32f_C3,
                                                 SeparableRowKernelGeneral_32f_C3};

inline constexpr Pass SeparableRowPass_32f_C4 = {AllAscending, AllAscending, AllAscending};

// Columns, by the type of the result.

constexpr Runs SeparableColumnKernel3_16s(RowShape) { return All(Order::Descending); }
constexpr Runs SeparableColumnKernel5_16s(RowShape) { return All(Order::Descending); }
constexpr Runs SeparableColumnKernelGeneral_16s(RowShape) { return All(Order::FoldedBlocks); }
inline constexpr Pass SeparableColumnPass_16s = {SeparableColumnKernel3_16s, SeparableColumnKernel5_16s,
                                                 SeparableColumnKernelGeneral_16s};

constexpr Runs SeparableColumnKernel3_8u(RowShape) { return All(Order::Descending); }
constexpr Runs SeparableColumnKernel5_8u(RowShape) { return All(Order::Descending); }
constexpr Runs SeparableColumnKernelGeneral_8u(RowShape) { return All(Order::FoldedBlocks); }
inline constexpr Pass SeparableColumnPass_8u = {SeparableColumnKernel3_8u, SeparableColumnKernel5_8u,
                                                SeparableColumnKernelGeneral_8u};

constexpr Runs AscendingInBlocksOfEight(RowShape row, Order rest) {
  return {{{Whole(row.width, 8), Order::Ascending}, {kRowEnd, rest}}};
}
constexpr Runs SeparableColumnKernel3_16u(RowShape row) {
  return row.first == 0 ? AscendingInBlocksOfEight(row, Order::Descending) : All(Order::Ascending);
}
constexpr Runs SeparableColumnKernel5_16u(RowShape row) {
  if (row.first == 1) return All(Order::Paired);
  return row.first == 0 ? AscendingInBlocksOfEight(row, Order::Descending) : All(Order::Ascending);
}
constexpr Runs SeparableColumnKernelGeneral_16u(RowShape row) {
  return AscendingInBlocksOfEight(row, Order::FoldedBlocks);
}
inline constexpr Pass SeparableColumnPass_16u = {SeparableColumnKernel3_16u, SeparableColumnKernel5_16u,
                                                 SeparableColumnKernelGeneral_16u};

constexpr Runs SeparableColumnKernel3_32f(RowShape row) {
  return All(row.first == 0 ? Order::Descending : Order::Ascending);
}
constexpr Runs SeparableColumnKernel5_32f(RowShape row) {
  return All(row.first == 0 ? Order::Descending : row.first == 1 ? Order::Crossed : Order::Ascending);
}
constexpr Runs SeparableColumnKernelGeneral_32f(RowShape) { return All(Order::FoldedBlocks); }
inline constexpr Pass SeparableColumnPass_32f = {SeparableColumnKernel3_32f, SeparableColumnKernel5_32f,
                                                 SeparableColumnKernelGeneral_32f};

}  // namespace ryxcv
