// Float sums, added in the order that the pass prescribes.
#pragma once

#include "filter/separable/orders.h"
#include "filter/separable/spec.h"
#include "filter/separable/weighted_rows.h"
#include "filter/sums.h"
#include "filter/write_outputs.h"

namespace ryxcv {

using FloatRows = WeightedRows<float, float>;
template <int N>
using FewFloatRows = FewWeightedRows<float, float, N>;

// Where the sums of a run of elements go. In a row pass this may be the row itself.
template <class T>
struct Output {
  T* row;
  int begin, end;
  float scale;  // 8u and 16s results are multiplied by it
};

template <class T, class Rows, class Order>
[[gnu::noinline, gnu::flatten]] void WriteSums(const Rows rows, const Output<T> out, Order order) {
  WriteOutputs<Rounding::Truncate>(rows, out.row, out.begin, out.end, [=, &rows](auto element) {
    const auto sum = order(Products{element, rows.taps});
    if constexpr (std::is_same_v<TapFor<T>, float>) {
      return sum;
    } else {
      return sum * out.scale;
    }
  });
}

// The same from row `start` on, with the counts in the template's list as constants.
template <int... kFew, class T, class Order>
void WriteSums(const FloatRows& rows, int start, const Output<T>& out, Order order) {
  Unrolled<kFew...>(rows, start, [&](const auto& weighted) { WriteSums(weighted, out, order); });
}

// The third channel of three takes its own value. `element` counts from the start of the row.
inline float Merge(float others, float third, std::ptrdiff_t element) { return element % 3 == 2 ? third : others; }
inline EightFloats Merge(EightFloats others, EightFloats third, std::ptrdiff_t element) {
  static constexpr std::int32_t kThird[10] = {0, 0, -1, 0, 0, -1, 0, 0, -1, 0};
  const auto* const mask = reinterpret_cast<const float*>(kThird + element % 3);
  return {_mm_blendv_ps(others.low, third.low, _mm_loadu_ps(mask)),
          _mm_blendv_ps(others.high, third.high, _mm_loadu_ps(mask + 4))};
}

inline void WriteRun(const FloatRows& rows, RowOrder order, const Output<float>& out) {
  const auto three = [&](auto sum) { WriteSums(FewFloatRows<3>(rows, 0), out, sum); };
  const auto five = [&](auto sum) { WriteSums(FewFloatRows<5>(rows, 0), out, sum); };
  const auto any = [&](auto sum) { WriteSums<7, 9>(rows, 0, out, sum); };
  switch (order) {
    case RowOrder::Exact:
      return;  // FloatRowPass sums up integers
    case RowOrder::Three:
      return three(kAscending);
    case RowOrder::OuterFirst:
      return three(kOuterFirst);
    case RowOrder::Paired:
      return five(kPaired);
    case RowOrder::Crossed:
      return five(kCrossed);
    case RowOrder::Rotated:
      return five(kRotated);
    case RowOrder::Head:
      return five(kHead);
    case RowOrder::Ascending:
      return WriteSums<3, 5, 7, 9>(rows, 0, out, kAscendingFromZero);
    case RowOrder::FourLanes:
      return any(kLanes<4>);
    case RowOrder::EightLanes:
      return any(kLanes<8>);
    case RowOrder::SixteenLanes:
      return any(kLanes<16>);
    case RowOrder::GroupsOfFour:
      return any(kGroupsOfFour);
    case RowOrder::ThirdChannelFolded:
      return any(
          [](auto p) { return Merge(kGroupsOfFour(p), AddFoldedBlocks<4>(Zero(p), 0, p.size(), p), p.element.x); });
  }
}

template <class T>
void WriteRun(const FloatRows& rows, ColumnOrder order, const Output<T>& out) {
  const int first = rows.first, count = rows.taps.size();
  switch (order) {
    case ColumnOrder::Ascending:
      return Unrolled<3, 5, 7, 9>(rows, first, [&](const auto& weighted) {
        if constexpr (std::is_same_v<decltype(weighted), const FloatRows&>) {
          WriteSums(weighted, out,
                    [=](auto p) { return AddAscending(AddAscending(Zero(p), first, p.size(), p), 0, first, p); });
        } else {
          WriteSums(weighted, out, kAscendingFromZero);  // these begin with the topmost row
        }
      });
    case ColumnOrder::PairedFive:
      return WriteSums(FewFloatRows<5>(rows, first), out, kPaired);
    case ColumnOrder::CrossedFive:
      return WriteSums(FewFloatRows<5>(rows, first), out, kCrossed);
    case ColumnOrder::LastToFirst:
      return WriteSums<3, 5, 7, 9>(rows, 0, out, kDescendingFromZero);
    case ColumnOrder::FoldedBlocks:
      // Without a whole block this is the order from the last to the first.
      if (first < 8 && count - first < 8) return WriteRun(rows, ColumnOrder::LastToFirst, out);
      // Here nine rows make one block and a single row: the topmost one if it is the last in the ring, else the lowest.
      if (count == 9 && first == 8) {
        return WriteSums(FewFloatRows<9>(rows, first), out,
                         [](auto p) { return AddFoldedBlocks<8>(Zero(p) + p(0), 1, 9, p); });
      }
      if (count == 9) {
        return WriteSums(FewFloatRows<9>(rows, first), out,
                         [](auto p) { return AddFoldedBlocks<8>(Zero(p), 0, 9, p); });
      }
      return WriteSums(rows, out, [=](auto p) {
        return AddFoldedBlocks<8>(AddFoldedBlocks<8>(Zero(p), first, p.size(), p), 0, first, p);
      });
  }
}

// Elements begin … end-1 of a row.
template <class Order, class T>
void WriteFloatSums(const FloatRows& rows, const Runs<Order>& runs, int begin, int end, float scale, T* row) {
  for (const Run<Order>& run : runs.run) {
    const int runEnd = std::min(run.end, end);
    if (runEnd <= begin) continue;
    WriteRun(rows, run.order, Output<T>{row, begin, runEnd, scale});
    begin = runEnd;
  }
}

}  // namespace ryxcv
