// What both passes of the separable filter sum up: rows, each times its tap. In a row pass these are one row, moved on
// by a pixel for each tap; in a column pass they are the rows of the ring.
#pragma once

#include <array>
#include <cstddef>

#include "filter/taps.h"

namespace ryxcv {

// Tap i meets value rows[i][e] for output e.
template <class Value, class Tap>
struct WeightedRows {
  const Value* values;
  std::ptrdiff_t stride;  // from one tap's value to the next
  Taps<Tap, kAnySize> taps;
  int first = 0;  // in a column pass: the ring row that holds the topmost row

  const Value* operator[](int i) const { return values + i * stride; }
};

// The same for N taps, which the compiler keeps in registers. They begin at number `start`, and those before it follow
// at the end.
template <class Value, class Tap, int N>
struct FewWeightedRows {
  std::array<const Value*, N> values;
  std::array<Tap, N> taps;

  [[gnu::noinline]] FewWeightedRows(const WeightedRows<Value, Tap>& rows, int start) {
    for (int i = 0; i < N; ++i) {
      const int from = start + i < N ? start + i : start + i - N;
      values[i] = rows[from];
      taps[i] = rows.taps[from];
    }
  }
  const Value* operator[](int i) const { return values[i]; }
};

// Calls work(rows). For the counts in the template's list these are FewWeightedRows, so that the compiler unrolls the
// loops over the taps.
template <int... kFew, class Value, class Tap, class Work>
void Unrolled(const WeightedRows<Value, Tap>& rows, int start, Work work) {
  WithSize<kFew...>(rows.taps.size(), [&](auto count) {
    if constexpr (count == kAnySize)
      work(rows);
    else
      work(FewWeightedRows<Value, Tap, count>(rows, start));
  });
}

}  // namespace ryxcv
