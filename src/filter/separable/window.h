// What both passes of the separable filter sum up: values that stand a fixed distance apart, each times its tap. In a
// row pass these are neighbours, in a column pass the same element of successive ring rows.
#pragma once

#include <cstddef>
#include <type_traits>

namespace ryxcv {

// Tap i meets value window[i][e] for output e.
template <class Value, class Tap>
struct Window {
  const Value* values;
  std::ptrdiff_t stride;  // from one tap's value to the next
  const Tap* taps;
  int count;
  int first = 0;  // in a column pass: the ring row that holds the topmost row

  const Value* operator[](int i) const { return values + i * stride; }
};

// The same for N taps, which the compiler keeps in registers. They begin at number `start`, and those before it follow
// at the end.
template <class Value, class Tap, int N>
struct FixedWindow {
  const Value* values[N];
  Tap taps[N];

  [[gnu::noinline]] FixedWindow(const Window<Value, Tap>& window, int start) {
    for (int i = 0; i < N; ++i) {
      const int from = start + i < N ? start + i : start + i - N;
      values[i] = window[from];
      taps[i] = window.taps[from];
    }
  }
  const Value* operator[](int i) const { return values[i]; }
};

// Calls work(window, count). The counts in the template's list arrive as constants with a FixedWindow, so that the
// compiler unrolls the loops over the taps.
template <int... kUnrolled, class Value, class Tap, class Work>
void Unrolled(const Window<Value, Tap>& window, int start, Work work) {
  const auto tryCount = [&](auto count) {
    if (window.count != count) return false;
    work(FixedWindow<Value, Tap, count>(window, start), count);
    return true;
  };
  if (!(tryCount(std::integral_constant<int, kUnrolled>()) || ...)) work(window, window.count);
}

}  // namespace ryxcv
