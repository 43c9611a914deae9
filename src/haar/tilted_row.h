// The rows of a tilted integral image. Each element adds up a triangle of pixels that stands on its tip. It is formed
// from the triangles of the elements above, which overlap in that of b, and the two pixels at the tip:
//
//     . b .
//     a . d      x = a - b + d + (left + right)
//     . x .
#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "core/memory.h"
#include "haar/terms.h"

namespace ryxcv {

// The orders in which an element is formed. They only matter to doubles, and where the start value is no whole number:
// the others are added in numbers that hold their sums.
struct AnyOrder {
  template <class Exact>
  static Exact Sum(Exact a, Exact b, Exact d, int left, int right) {
    return a - b + d + (left + right);
  }
};
struct PairFirst {
  static double Sum(double a, double b, double d, int left, int right) { return (((left + right) + a) - b) + d; }
};
struct UpperLast {
  static double Sum(double a, double b, double d, int left, int right) { return (((left + right) + a) + d) - b; }
};

// `Last` is the order of the last pixel, which has no right neighbour.
template <class Terms, class Order, class Last = Order>
struct TiltedRow {
  static constexpr int kMargin = 2;  // rows and columns more than the source has

  // Makes the row at `out` from the two above.
  template <class Element>
  static void Make(const std::uint8_t* src, std::ptrdiff_t width, Element* out, std::ptrdiff_t step) {
    const Element* const above = AddBytes(out, -step);
    const Element* const upper = AddBytes(above, -step);
    using Exact = std::conditional_t<std::is_integral_v<Element>, std::uint32_t, double>;
    const auto element = [=](auto order, std::ptrdiff_t x, int left, int right) {
      const Exact a = above[x - 1], b = upper[x], d = above[x + 1];
      return static_cast<Element>(order.Sum(a, b, d, left, right));
    };
    out[0] = above[1];
#pragma GCC ivdep
    for (std::ptrdiff_t x = 1; x < width; ++x) out[x] = element(Order{}, x, Terms::Of(src[x - 1]), Terms::Of(src[x]));
    out[width] = element(Last{}, width, Terms::Of(src[width - 1]), 0);
    out[width + 1] = above[width];
  }
};

}  // namespace ryxcv
