// Rows of float sums. A filter names the taps and the order in which an output adds its products:
//
//   WriteSums(rows, taps, result, 0, length, kPaired);
//
// An order of its own is a function of Products.
#pragma once

#include "filter/sums.h"
#include "filter/write_outputs.h"

namespace ryxcv {

inline constexpr auto kAscending = [](auto p) { return AddAscending(p(0), 1, p.taps.size(), p); };
inline constexpr auto kSplit = [](auto p) { return Split<decltype(p(0))>(p); };
inline constexpr auto kPaired = [](auto p) { return Paired<decltype(p(0))>(p); };

// What taps i and j meet, if these are equal: added before it is multiplied.
template <int i, int j, class Products>
auto Pair(const Products& p) {
  return (p.element(i) + p.element(j)) * p.taps[i];
}

template <class Rows, class Taps, class Result, class Sum>
void WriteSums(const Rows& rows, const Taps& taps, Result* result, std::ptrdiff_t begin, std::ptrdiff_t end, Sum sum,
               bool stream = false) {
  WriteOutputs<Rounding::Nearest>(
      rows, result, begin, end,
      [=](auto element) {
        return sum(Products<decltype(element), Taps>{element, taps});
      },
      stream);
}

}  // namespace ryxcv
