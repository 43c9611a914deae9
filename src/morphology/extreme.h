// The larger and the smaller of two elements, or of each lane of two vectors. For floats the order of the operands
// counts: the second is taken where one of them is a NaN, and where they are equal, as +0 and -0 are.
#pragma once

namespace ryxcv {

struct Largest {
  template <class V>
  constexpr V operator()(V a, V b) const {
    return a > b ? a : b;
  }
};

struct Smallest {
  template <class V>
  constexpr V operator()(V a, V b) const {
    return a < b ? a : b;
  }
};

}  // namespace ryxcv
