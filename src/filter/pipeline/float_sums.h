// Rows of float sums. A filter names the taps and the order in which an output adds its products:
//
//   WriteSums(rows, taps, result, 0, length, kPaired);
//
// An order of its own is a function of Products.
#pragma once

#include "filter/sums.h"
#include "filter/write_outputs.h"

namespace ryxcv {

// What these two taps meet, if these are equal: added before it is multiplied.
template <int kFirst, int kSecond, class Products>
auto Pair(const Products& p) {
  return (p.element(kFirst) + p.element(kSecond)) * p.taps[kFirst];
}

template <class Rows, class Taps, class Result, class Order>
void WriteSums(const Rows& rows, const Taps& taps, Result* result, std::ptrdiff_t begin, std::ptrdiff_t end,
               Order order, bool stream = false) {
  WriteOutputs<Rounding::Nearest>(
      rows, result, begin, end,
      [=](auto element) {
        return order(Products<decltype(element), Taps>{element, taps});
      },
      stream);
}

}  // namespace ryxcv
