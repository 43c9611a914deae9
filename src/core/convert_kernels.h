// Conversions between element types, row by row. The kernels check nothing. Source and destination do not overlap.
//
// Floats become integers in four steps, four elements at a time: scale, replace NaNs, round, saturate. The rounding is
// named in the instructions, and the kernels of a family differ only in the names of their types, their rounding and
// what a NaN gives.
#pragma once

#include <smmintrin.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <limits>

#include "core/map.h"
#include "core/saturate.h"

namespace ryxcv {

// --- Floats to integers ---

enum class Round { TowardZero, ToEven, AwayFromZero };  // the last two: to the nearest integer, ties as the name says
enum class NanGives { Zero, Highest, BySign };          // BySign: the lowest or the highest

// 2^-scaleFactor as two factors, so that neither of them overflows and a zero stays a zero.
template <class Real>
struct Scale {
  Real first, second;
};
template <class Real>
Scale<Real> ScaleFactorMultiplier(int scaleFactor) {
  constexpr int kMost = 2 * (std::numeric_limits<Real>::max_exponent - 2);  // beyond it, all vanish or saturate anyway
  const int exponent = -std::clamp(scaleFactor, -kMost, kMost);
  return {std::ldexp(Real(1), exponent / 2), std::ldexp(Real(1), exponent - exponent / 2)};
}

inline __m128 ToEven(__m128 x) { return _mm_round_ps(x, _MM_FROUND_TO_NEAREST_INT | _MM_FROUND_NO_EXC); }
inline __m128d ToEven(__m128d x) { return _mm_round_pd(x, _MM_FROUND_TO_NEAREST_INT | _MM_FROUND_NO_EXC); }
inline float TowardZero(float x) { return std::trunc(x); }
inline __m128 TowardZero(__m128 x) { return _mm_round_ps(x, _MM_FROUND_TO_ZERO | _MM_FROUND_NO_EXC); }
inline __m128d TowardZero(__m128d x) { return _mm_round_pd(x, _MM_FROUND_TO_ZERO | _MM_FROUND_NO_EXC); }

// V is __m128 or __m128d.
template <Round kRound, class V>
V RoundLanes(V x) {
  if constexpr (kRound == Round::ToEven) return ToEven(x);
  const V whole = TowardZero(x);
  if constexpr (kRound == Round::TowardZero) return whole;
  // Not TowardZero(x + 0.5): 0.49999997 + 0.5 is 1.
  const V rest = x - whole, one = V{} + 1;
  return whole + (rest >= V{} + 0.5f ? one : rest <= V{} - 0.5f ? -one : V{});
}

template <NanGives kNan, class V>
V ReplaceNan(V x) {
  const V high = V{} + 0x1p31f;
  if constexpr (kNan == NanGives::Zero) return x == x ? x : V{};
  if constexpr (kNan == NanGives::Highest) return x == x ? x : high;
  if constexpr (kNan == NanGives::BySign) return x == x ? x : _mm_or_ps(high, _mm_and_ps(x, _mm_set1_ps(-0.0f)));
}

// Whole numbers as ints, saturated. The conversion gives -2^31 for all that an int can't hold.
inline __m128i ToInts(__m128 whole) {
  const __m128 tooHigh = _mm_cmpge_ps(whole, _mm_set1_ps(0x1p31f));
  return _mm_xor_si128(_mm_cvttps_epi32(whole), _mm_castps_si128(tooHigh));
}
inline __m128i ToInts(__m128d whole) { return _mm_cvttpd_epi32(_mm_min_pd(whole, _mm_set1_pd(INT32_MAX))); }

template <Round kRound, NanGives kNan>
__m128i ToFourInts(const float* p, Scale<float> scale) {
  return ToInts(RoundLanes<kRound>(ReplaceNan<kNan>(_mm_loadu_ps(p) * scale.first * scale.second)));
}
template <Round kRound, NanGives kNan>
__m128i ToFourInts(const double* p, Scale<double> scale) {
  const auto two = [scale](const double* pair) {
    return ToInts(RoundLanes<kRound>(ReplaceNan<kNan>(_mm_loadu_pd(pair) * scale.first * scale.second)));
  };
  return _mm_unpacklo_epi64(two(p), two(p + 2));
}

template <Round kRound, NanGives kNan, class Real, class T>
void ConvertRow(const Real* src, T* dst, int n, int scaleFactor) {
  const Scale<Real> scale = ScaleFactorMultiplier<Real>(scaleFactor);
  int i = 0;
  for (; i + 4 <= n; i += 4) StoreFour(ToFourInts<kRound, kNan>(src + i, scale), dst + i);
  if (i >= n) return;
  Real rest[4] = {};
  T result[4];
  std::memcpy(rest, src + i, (n - i) * sizeof(Real));
  StoreFour(ToFourInts<kRound, kNan>(rest, scale), result);
  std::memcpy(dst + i, result, (n - i) * sizeof(T));
}

// To even where roundNearest is not 0, else toward zero. A NaN gives 0.
template <class Real, class T>
void ConvertScaled(const Real* src, T* dst, int n, int roundNearest, int scaleFactor) {
  if (roundNearest != 0)
    ConvertRow<Round::ToEven, NanGives::Zero>(src, dst, n, scaleFactor);
  else
    ConvertRow<Round::TowardZero, NanGives::Zero>(src, dst, n, scaleFactor);
}
inline constexpr auto ConvertKernel_32f8s_Sfs = ConvertScaled<float, std::int8_t>;
inline constexpr auto ConvertKernel_32f8u_Sfs = ConvertScaled<float, std::uint8_t>;
inline constexpr auto ConvertKernel_32f16s_Sfs = ConvertScaled<float, std::int16_t>;
inline constexpr auto ConvertKernel_32f16u_Sfs = ConvertScaled<float, std::uint16_t>;
inline constexpr auto ConvertKernel_32f32s_Sfs = ConvertScaled<float, std::int32_t>;
inline constexpr auto ConvertKernel_64f32s_Sfs = ConvertScaled<double, std::int32_t>;

// (src, dst, n, scaleFactor): ties away from zero.
template <NanGives kNan, class Real, class T>
inline constexpr auto ConvertAway = ConvertRow<Round::AwayFromZero, kNan, Real, T>;
inline constexpr auto ConvertAddHalfKernel_32f8s_Sfs = ConvertAway<NanGives::Highest, float, std::int8_t>;
inline constexpr auto ConvertAddHalfKernel_32f8u_Sfs = ConvertAway<NanGives::Highest, float, std::uint8_t>;
inline constexpr auto ConvertAddHalfKernel_32f16s_Sfs = ConvertAway<NanGives::Highest, float, std::int16_t>;
inline constexpr auto ConvertAddHalfKernel_32f16u_Sfs = ConvertAway<NanGives::Zero, float, std::uint16_t>;
inline constexpr auto ConvertAddHalfKernel_32f32s_Sfs = ConvertAway<NanGives::BySign, float, std::int32_t>;
inline constexpr auto ConvertAddHalfKernel_64f32s_Sfs = ConvertAway<NanGives::Highest, double, std::int32_t>;

// --- Integers to floats and to narrower integers ---

template <class Integer, class Real>
void ConvertToReal(const Integer* src, Real* dst, int n) {
  Map(src, dst, n, [](Integer x) { return static_cast<Real>(x); });
}
inline constexpr auto ConvertKernel_8s32f = ConvertToReal<std::int8_t, float>;
inline constexpr auto ConvertKernel_8u32f = ConvertToReal<std::uint8_t, float>;
inline constexpr auto ConvertKernel_16s32f = ConvertToReal<std::int16_t, float>;
inline constexpr auto ConvertKernel_16u32f = ConvertToReal<std::uint16_t, float>;
inline constexpr auto ConvertKernel_32s32f = ConvertToReal<std::int32_t, float>;
inline constexpr auto ConvertKernel_32s64f = ConvertToReal<std::int32_t, double>;

// Divides by 2^scaleFactor, which is 1 … 32. Rounds ties away from zero: 5 / 2 gives 3, -5 / 2 gives -3.
inline void ConvertKernel_64s32s_Sfs(const std::int64_t* src, std::int32_t* dst, int n, int scaleFactor) {
  Map(src, dst, n, [scaleFactor](std::int64_t x) {
    const std::uint64_t magnitude = x < 0 ? -static_cast<std::uint64_t>(x) : x;
    const std::int64_t quotient = (magnitude + (std::uint64_t(1) << (scaleFactor - 1))) >> scaleFactor;
    return Saturate<std::int32_t>(x < 0 ? -quotient : quotient);
  });
}

// Saturates the first three channels of each pixel; the fourth stays as it is in the destination. n counts elements.
inline void ConvertKernel_32s8s_AC4(const std::int32_t* src, std::int8_t* dst, int n) {
  MapImage<Layout::AC4>(src, 0, dst, 0, n / 4, 1, [](std::int32_t x, int) { return Saturate<std::int8_t>(x); });
}

}  // namespace ryxcv
