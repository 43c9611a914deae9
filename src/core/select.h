// The comparisons behind all thresholds and clamps. For integers they are the plain ones; for floats, the way in which
// they are written decides what becomes of a NaN.
#pragma once

#include <bit>
#include <cstdint>
#include <type_traits>

namespace ryxcv {

// Neither holds for an element that is equal to the threshold. A NaN is below every threshold and above none.
template <class T>
constexpr bool Above(T x, T threshold) {
  return threshold < x;
}
template <class T>
constexpr bool Below(T x, T threshold) {
  return !(threshold <= x);
}

// The smaller and the larger of the two. The level is taken where x is a NaN, and where x is a zero of the other sign.
template <class T>
constexpr T ClampAbove(T x, T level) {
  return x < level ? x : level;
}
template <class T>
constexpr T ClampBelow(T x, T level) {
  return x > level ? x : level;
}

// The bitwise OR of two integers or floats.
template <class T>
constexpr T UniteBits(T a, T b) {
  if constexpr (std::is_integral_v<T>) {
    return a | b;
  } else {
    using Bits = std::conditional_t<sizeof(T) == 4, std::uint32_t, std::uint64_t>;
    return std::bit_cast<T>(std::bit_cast<Bits>(a) | std::bit_cast<Bits>(b));
  }
}

// Replaces x beyond either threshold. Where the thresholds are crossed and x lies beyond both, the bits of the two
// values are united: 1 and 2 give 3.
template <class T>
constexpr T ReplaceOutside(T x, T thresholdLT, T valueLT, T thresholdGT, T valueGT) {
  const bool below = Below(x, thresholdLT), above = Above(x, thresholdGT);
  return below && above ? UniteBits(valueLT, valueGT) : below ? valueLT : above ? valueGT : x;
}

}  // namespace ryxcv
