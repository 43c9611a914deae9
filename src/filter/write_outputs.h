// The loop over float outputs. A filter says once how one output is summed, and that serves eight at a time as well:
//
//   WriteOutputs<Rounding::Nearest>(rows, result, 0, length, [=](auto element) {
//     return (element(0) * a + element(1) * b) + element(2) * c;
//   });
//
// `element(i)` is what tap i meets: a float, or EightFloats with those of eight outputs. Both give the same bits.
// `element.x` is the number of the output, or of the first of the eight.
#pragma once

#include <cstddef>

#include "filter/lanes.h"

namespace ryxcv {

template <class Rows>
struct OneElement {
  const Rows& rows;
  std::ptrdiff_t x;
  float operator()(int i) const { return static_cast<float>(rows[i][x]); }
};
template <class Rows>
struct EightElements {
  const Rows& rows;
  std::ptrdiff_t x;
  EightFloats operator()(int i) const { return LoadEight(rows[i] + x); }
};

// The few outputs behind the last eight: small code, not fast code.
template <Rounding rounding, class Rows, class Result, class Output>
[[gnu::cold, gnu::noinline, gnu::flatten]] void WriteLastOutputs(const Rows rows, Result* result, std::ptrdiff_t begin,
                                                                 std::ptrdiff_t end, const Output output) {
  for (std::ptrdiff_t x = begin; x < end; ++x)
    StoreLanes<Result, rounding>(output(OneElement<Rows>{rows, x}), result + x);
}

// Writes result[begin] … result[end-1]. `rows[i] + x` is where tap i finds its element for output x.
template <Rounding rounding, class Rows, class Result, class Output>
void WriteOutputs(const Rows& rows, Result* result, std::ptrdiff_t begin, std::ptrdiff_t end, Output output) {
  std::ptrdiff_t x = begin;
  for (; x + 8 <= end; x += 8) StoreLanes<Result, rounding>(output(EightElements<Rows>{rows, x}), result + x);
  if (x < end) WriteLastOutputs<rounding>(rows, result, x, end, output);
}

}  // namespace ryxcv
