// The loop over float outputs. A filter says once how one output is summed, and that serves eight at a time as well:
//
//   WriteOutputs<Rounding::Nearest>(rows, result, 0, length, [=](auto element) {
//     return (element(0) * a + element(1) * b) + element(2) * c;
//   });
//
// `element(i)` is what tap i meets: a float, or EightFloats with those of eight outputs. Both give the same bits.
#pragma once

#include <cstddef>

#include "filter/lanes.h"

namespace ryxcv {

// Writes result[begin] … result[end-1]. `rows[i] + x` is where tap i finds its element for output x.
template <Rounding rounding, class Rows, class Result, class Output>
void WriteOutputs(const Rows& rows, Result* result, std::ptrdiff_t begin, std::ptrdiff_t end, Output output) {
  std::ptrdiff_t x = begin;
  for (; x + 8 <= end; x += 8)
    StoreLanes<Result, rounding>(output([&](int i) { return LoadEight(rows[i] + x); }), result + x);
  for (; x < end; ++x)
    StoreLanes<Result, rounding>(output([&](int i) { return static_cast<float>(rows[i][x]); }), result + x);
}

}  // namespace ryxcv
