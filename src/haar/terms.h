// What integral images add up: the pixels, or their squares.
#pragma once

#include <cstdint>
#include <type_traits>

namespace ryxcv {

struct Pixels {
  template <class Src>
  static constexpr Src Of(Src pixel) {
    return pixel;
  }
};
struct Squares {
  static constexpr int Of(int pixel) { return pixel * pixel; }
};

// The type in which elements are added. Sums of integers wrap around, as only unsigned ones do in C++.
template <class Element>
using Wrapping = std::conditional_t<std::is_same_v<Element, std::int32_t>, std::uint32_t, Element>;

}  // namespace ryxcv
