// The rows of a tilted integral image. Each element adds up a triangle of pixels that stands on its tip. It is formed
// from the triangles of the elements above, which overlap in that of b, and the two pixels at the tip:
//
//     . b .
//     a . d      x = a - b + d + (left + right)
//     . x .
#pragma once

#include <cstddef>

#include "core/memory.h"
#include "haar/terms.h"

namespace ryxcv {

// The orders in which an element is formed. Doubles tell them apart only where the start value is no whole number.
struct PairLast {
  static double Sum(double a, double b, double d, int left, int right) { return ((a - b) + d) + (left + right); }
};
struct PixelsLast {
  static double Sum(double a, double b, double d, int left, int right) { return (((a - b) + d) + left) + right; }
};
struct PairFirst {
  static double Sum(double a, double b, double d, int left, int right) { return (((left + right) + a) - b) + d; }
};
struct UpperLast {
  static double Sum(double a, double b, double d, int left, int right) { return (((left + right) + a) + d) - b; }
};
struct AnyOrder {
  static std::uint32_t Sum(std::uint32_t a, std::uint32_t b, std::uint32_t d, int left, int right) {
    return a - b + d + (left + right);
  }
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
    const auto element = [=](auto order, std::ptrdiff_t x, int left, int right) {
      return static_cast<Element>(order.Sum(above[x - 1], upper[x], above[x + 1], left, right));
    };
    out[0] = above[1];
#pragma GCC ivdep
    for (std::ptrdiff_t x = 1; x < width; ++x) out[x] = element(Order{}, x, Terms::Of(src[x - 1]), Terms::Of(src[x]));
    out[width] = element(Last{}, width, Terms::Of(src[width - 1]), 0);
    out[width + 1] = above[width];
  }
};

}  // namespace ryxcv
