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
#include <type_traits>

#include "core/lanes.h"
#include "filter/rows.h"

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
template <Rounding kRounding, class Rows, class Result, class Output>
[[gnu::cold, gnu::noinline, gnu::flatten]] void WriteLastOutputs(const Rows rows, Result* result, std::ptrdiff_t begin,
                                                                 std::ptrdiff_t end, const Output output) {
  for (std::ptrdiff_t x = begin; x < end; ++x)
    StoreLanes<Result, kRounding>(output(OneElement<Rows>{rows, x}), result + x);
}

// Writes result[begin] … result[end-1]. `rows[i] + x` is where tap i finds its element for output x.
//
// Floats can be stored past the cache. `result + begin` is then a multiple of 16 bytes, and an _mm_sfence must follow.
template <Rounding kRounding, class Rows, class Result, class Output>
void WriteOutputs(const Rows& rows, Result* result, std::ptrdiff_t begin, std::ptrdiff_t end, Output output,
                  bool stream = false) {
  std::ptrdiff_t x = begin;
  if constexpr (std::is_same_v<Rows, MovedRow<float>>) {
    // Outputs are stored once the elements of the next ones are loaded. Large images tend to start at the same place of
    // a memory page, and by that place a load can seem to follow a store to its address. It is then held back.
    EightFloats outputs;
    for (; x + 8 <= end; x += 8) {
      const EightFloats next = output(EightElements<Rows>{rows, x});
      if (begin < x) StoreLanes<Result, kRounding>(outputs, result + x - 8);
      outputs = next;
    }
    if (begin < x) StoreLanes<Result, kRounding>(outputs, result + x - 8);
  }
  for (; x + 8 <= end; x += 8) {
    const EightFloats outputs = output(EightElements<Rows>{rows, x});
    if constexpr (std::is_same_v<Result, float>) {
      if (stream) {
        _mm_stream_ps(result + x, outputs.low);
        _mm_stream_ps(result + x + 4, outputs.high);
        continue;
      }
    }
    StoreLanes<Result, kRounding>(outputs, result + x);
  }
  if (x < end) WriteLastOutputs<kRounding>(rows, result, x, end, output);
}

}  // namespace ryxcv
