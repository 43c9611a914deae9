// Rows of float sums. Runs of elements share an order of additions, and are written from left to right:
//
//   sums.UpTo(4, kHead);            // the elements 0 … 3
//   sums.UpTo(kRowEnd, kPaired);    // all others
#pragma once

#include <algorithm>
#include <cstdint>

#include "filter/separable/spec.h"
#include "filter/separable/weighted_rows.h"
#include "filter/sums.h"
#include "filter/write_outputs.h"

namespace ryxcv {

using FloatRows = WeightedRows<float, float>;

inline constexpr int kRowEnd = INT32_MAX;

template <class T, int kTaps>
struct RowOfSums {
  FloatRows rows;
  int width;       // of the row in pixels; in a column pass in elements
  T* out;          // in a row pass this may be the row itself
  int begin, end;  // what is still to be written of it, in elements
  float scale;     // 8u and 16s results are multiplied by it

  // Product 0 is that of row `start`. Those of the rows before it follow at the end.
  template <class Order>
  void UpTo(int runEnd, Order order, int start = 0) {
    if (std::min(runEnd, end) <= begin) return;
    if constexpr (kTaps == kAnySize)
      Unrolled<7, 9>(rows, start, [&](const auto& weighted) { Write(weighted, runEnd, order); });
    else
      Write(FewWeightedRows<float, float, kTaps>(rows, start), runEnd, order);
  }

  template <class Rows, class Order>
  void Write(const Rows& weighted, int runEnd, Order order) {
    runEnd = std::min(runEnd, end);
    WriteRun(weighted, out, begin, runEnd, scale, order);
    begin = runEnd;
  }

 private:
  template <class Rows, class Order>
  [[gnu::noinline, gnu::flatten]] static void WriteRun(const Rows rows, T* out, int begin, int end, float scale,
                                                       Order order) {
    WriteOutputs<Rounding::Truncate>(rows, out, begin, end, [=, &rows](auto element) {
      const auto sum = order(Products{element, rows.taps});
      if constexpr (std::is_same_v<TapFor<T>, float>)
        return sum;
      else
        return sum * scale;
    });
  }
};

}  // namespace ryxcv
