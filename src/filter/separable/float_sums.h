// Float sums, added in the order that the pass prescribes.
#pragma once

#include "filter/separable/orders.h"
#include "filter/separable/spec.h"
#include "filter/separable/window.h"
#include "filter/sums.h"
#include "filter/write_outputs.h"

namespace ryxcv {

using FloatWindow = Window<float, float>;
template <int N>
using FixedFloatWindow = FixedWindow<float, float, N>;

// Where the sums of a run of elements go. In a row pass this may be the row itself.
template <class T>
struct Output {
  T* row;
  int begin, end;
  float scale;  // 8u and 16s results are multiplied by it
};

// sum(products) adds up the products of an output.
template <class T, class Values, class Sum>
[[gnu::noinline, gnu::flatten]] void WriteSums(const Values window, const Output<T> out, Sum sum) {
  WriteOutputs<Rounding::Truncate>(window, out.row, out.begin, out.end, [=, &window](auto element) {
    const auto total = sum(Products<decltype(element), const float*>{element, window.taps});
    if constexpr (std::is_same_v<TapFor<T>, float>) {
      return total;
    } else {
      return total * out.scale;
    }
  });
}

// The same for sum(products, count), with the counts in the template's list as constants.
template <int... kUnrolled, class T, class Sum>
void WriteSums(const FloatWindow& window, int start, const Output<T>& out, Sum sum) {
  Unrolled<kUnrolled...>(window, start, [&](const auto& values, auto count) {
    WriteSums(values, out, [=](auto p) { return sum(p, count); });
  });
}

// The third channel of three takes its own value. `element` counts from the start of the row.
inline float Merge(float others, float third, std::ptrdiff_t element) { return element % 3 == 2 ? third : others; }
inline EightFloats Merge(EightFloats others, EightFloats third, std::ptrdiff_t element) {
  static constexpr std::int32_t kThird[10] = {0, 0, -1, 0, 0, -1, 0, 0, -1, 0};
  const auto* const mask = reinterpret_cast<const float*>(kThird + element % 3);
  return {_mm_blendv_ps(others.low, third.low, _mm_loadu_ps(mask)),
          _mm_blendv_ps(others.high, third.high, _mm_loadu_ps(mask + 4))};
}

inline void WriteRun(const FloatWindow& window, RowOrder order, const Output<float>& out) {
  const auto three = [&](auto sum) { WriteSums(FixedFloatWindow<3>(window, 0), out, sum); };
  const auto five = [&](auto sum) { WriteSums(FixedFloatWindow<5>(window, 0), out, sum); };
  const auto any = [&](auto sum) { WriteSums<7, 9>(window, 0, out, sum); };
  switch (order) {
    case RowOrder::Exact:
      return;  // FloatRowPass sums up integers
    case RowOrder::Three:
      return three([](auto p) { return AddAscending(p(0), 1, 3, p); });
    case RowOrder::OuterFirst:
      return three([](auto p) { return OuterFirst<decltype(p(0))>(p); });
    case RowOrder::Paired:
      return five([](auto p) { return Paired<decltype(p(0))>(p); });
    case RowOrder::Crossed:
      return five([](auto p) { return Crossed<decltype(p(0))>(p); });
    case RowOrder::Rotated:
      return five([](auto p) { return Rotated<decltype(p(0))>(p); });
    case RowOrder::Head:
      return five([](auto p) { return Head<decltype(p(0))>(p); });
    case RowOrder::Ascending:
      return WriteSums<3, 5, 7, 9>(window, 0, out,
                                   [](auto p, auto n) { return AddAscending(decltype(p(0)){}, 0, n, p); });
    case RowOrder::FourLanes:
      return any([](auto p, auto n) { return Lanes<decltype(p(0)), 4>(n, p); });
    case RowOrder::EightLanes:
      return any([](auto p, auto n) { return Lanes<decltype(p(0)), 8>(n, p); });
    case RowOrder::SixteenLanes:
      return any([](auto p, auto n) { return Lanes<decltype(p(0)), 16>(n, p); });
    case RowOrder::GroupsOfFour:
      return any([](auto p, auto n) { return GroupsOfFour<decltype(p(0))>(n, p); });
    case RowOrder::ThirdChannelFolded:
      return any([](auto p, auto n) {
        using V = decltype(p(0));
        return Merge(GroupsOfFour<V>(n, p), AddFoldedBlocks<V, 4>({}, 0, n, p), p.element.x);
      });
  }
}

template <class T>
void WriteRun(const FloatWindow& window, ColumnOrder order, const Output<T>& out) {
  const int first = window.first, count = window.count;
  switch (order) {
    case ColumnOrder::Ascending:
      return WriteSums<3, 5, 7, 9>(window, first, out, [=](auto p, auto n) {
        const decltype(p(0)) zero = {};
        if constexpr (std::is_same_v<decltype(n), int>) {
          return AddAscending(AddAscending(zero, first, n, p), 0, first, p);
        } else {
          return AddAscending(zero, 0, n, p);  // a fixed window begins with the topmost row
        }
      });
    case ColumnOrder::PairedFive:
      return WriteSums(FixedFloatWindow<5>(window, first), out, [](auto p) { return Paired<decltype(p(0))>(p); });
    case ColumnOrder::CrossedFive:
      return WriteSums(FixedFloatWindow<5>(window, first), out, [](auto p) { return Crossed<decltype(p(0))>(p); });
    case ColumnOrder::LastToFirst:
      return WriteSums<3, 5, 7, 9>(window, 0, out,
                                   [](auto p, auto n) { return AddDescending(decltype(p(0)){}, 0, n, p); });
    case ColumnOrder::FoldedBlocks:
      // Without a whole block this is the order from the last to the first.
      if (first < 8 && count - first < 8) return WriteRun(window, ColumnOrder::LastToFirst, out);
      // Here nine rows make one block and a single row: the topmost one if it is the last in the ring, else the lowest.
      if (count == 9 && first == 8) {
        return WriteSums(FixedFloatWindow<9>(window, first), out,
                         [](auto p) { return AddFoldedBlocks<decltype(p(0)), 8>(decltype(p(0)){} + p(0), 1, 9, p); });
      }
      if (count == 9) {
        return WriteSums(FixedFloatWindow<9>(window, first), out,
                         [](auto p) { return AddFoldedBlocks<decltype(p(0)), 8>({}, 0, 9, p); });
      }
      return WriteSums(window, out, [=](auto p) {
        using V = decltype(p(0));
        return AddFoldedBlocks<V, 8>(AddFoldedBlocks<V, 8>({}, first, count, p), 0, first, p);
      });
  }
}

// Elements begin … end-1 of a row.
template <class Order, class T>
void WriteFloatSums(const FloatWindow& window, const Runs<Order>& runs, int begin, int end, float scale, T* row) {
  for (const Run<Order>& run : runs.run) {
    const int runEnd = std::min(run.end, end);
    if (runEnd <= begin) continue;
    WriteRun(window, run.order, Output<T>{row, begin, runEnd, scale});
    begin = runEnd;
  }
}

}  // namespace ryxcv
