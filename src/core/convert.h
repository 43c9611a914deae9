// Floats to integers: multiplied by 2^-scaleFactor, rounded, and saturated to the type of the result.
//
//   ConvertRound_32f8u with scaleFactor 1:  5.0  ->  2.5  ->  2 (toward zero), 2 (to even), 3 (away from zero)
//
// The rounding is named in the instructions, so results don't depend on the caller's floating-point settings.
#pragma once

#include <smmintrin.h>

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <limits>
#include <type_traits>

#include "ryxcv/types.h"

namespace ryxcv {

enum class Round {
  TowardZero,
  ToEven,
  AwayFromZero
};                                              // the last two go to the nearest integer, and say what a tie does
enum class NanGives { Zero, Highest, BySign };  // BySign: the lowest or the highest

// roundMode: 0 toward zero, 1 to even, any other away from zero. Checks pointers, then n.
Status ConvertRound_32f8u(const float* src, std::uint8_t* dst, int n, int roundMode, int scaleFactor);
Status ConvertRound_32f16u(const float* src, std::uint16_t* dst, int n, int roundMode, int scaleFactor);

// 2^-scaleFactor as two factors, so that neither overflows and a zero stays a zero.
template <class Real>
struct Scale {
  Real first, second;
};
template <class Real>
Scale<Real> ScaleFactorMultiplier(int scaleFactor) {
  // Beyond this, every element but 0 saturates or vanishes anyway.
  constexpr int kMost = 2 * (std::numeric_limits<Real>::max_exponent - 2);
  const int exponent = -std::clamp(scaleFactor, -kMost, kMost);
  return {std::ldexp(Real(1), exponent / 2), std::ldexp(Real(1), exponent - exponent / 2)};
}

inline __m128 RoundToEven(__m128 x) { return _mm_round_ps(x, _MM_FROUND_TO_NEAREST_INT | _MM_FROUND_NO_EXC); }
inline __m128d RoundToEven(__m128d x) { return _mm_round_pd(x, _MM_FROUND_TO_NEAREST_INT | _MM_FROUND_NO_EXC); }
inline __m128 RoundTowardZero(__m128 x) { return _mm_round_ps(x, _MM_FROUND_TO_ZERO | _MM_FROUND_NO_EXC); }
inline __m128d RoundTowardZero(__m128d x) { return _mm_round_pd(x, _MM_FROUND_TO_ZERO | _MM_FROUND_NO_EXC); }

// V is __m128 or __m128d.
template <Round round, class V>
V RoundLanes(V x) {
  if constexpr (round == Round::ToEven) return RoundToEven(x);
  const V whole = RoundTowardZero(x);
  if constexpr (round == Round::TowardZero) return whole;
  // Adding 0.5 before the truncation would be wrong: 0.49999997 + 0.5 is 1.
  const V rest = x - whole, one = V{} + 1;
  return whole + (rest >= V{} + 0.5f ? one : rest <= V{} - 0.5f ? -one : V{});
}

template <NanGives nan, class V>
V ReplaceNan(V x) {
  const V highest = V{} + 0x1p31f;
  if constexpr (nan == NanGives::Zero) return x == x ? x : V{};
  if constexpr (nan == NanGives::Highest) return x == x ? x : highest;
  return x == x ? x : V(std::is_same_v<V, __m128> ? 0 : 0);
}

}  // namespace ryxcv
