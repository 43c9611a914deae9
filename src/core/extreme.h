// The larger and the smaller of two elements, or of each lane of two vectors. For floats the order of the operands
// counts: the second is taken where one of them is a NaN, and where they are equal, as +0 and -0 are.
#pragma once

#include <limits>

namespace ryxcv {

struct Largest {
  // Changes no result, but takes the place of a negative infinity.
  template <class T>
  static constexpr T kIdentity = std::numeric_limits<T>::lowest();

  template <class V>
  constexpr V operator()(V a, V b) const {
    return a > b ? a : b;
  }
};

struct Smallest {
  template <class T>
  static constexpr T kIdentity = std::numeric_limits<T>::max();

  template <class V>
  constexpr V operator()(V a, V b) const {
    return a < b ? a : b;
  }
};

}  // namespace ryxcv
