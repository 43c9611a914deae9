// Half-precision floats: a sign, 5 bits of exponent and 10 of fraction in 16 bits. 0x3C00 is 1, 0x0001 is 2^-24, 0x7BFF
// is 65504, the largest; 0x7C00 is infinity, and what lies above it is a NaN.
//
// The kernels check nothing. Source and destination do not overlap.
#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>

#include "core/convert_kernels.h"
#include "core/map.h"

namespace ryxcv {

// Exact. A signalling NaN becomes a quiet one.
inline float WidenHalf(std::uint16_t half) {
  const std::uint32_t sign = (half & 0x8000u) << 16, magnitude = half & 0x7FFF;
  std::uint32_t bits = (magnitude << 13) + 0x38000000;  // from an exponent biased by 15 to one biased by 127
  if (magnitude < 0x400) bits = std::bit_cast<std::uint32_t>(magnitude * 0x1p-24f);
  if (magnitude >= 0x7C00) bits = (magnitude << 13) | 0x7F800000;
  if (magnitude > 0x7C00) bits |= 0x00400000;
  return std::bit_cast<float>(sign | bits);
}

// Rounds once: to even, or toward zero. Then no finite number becomes infinite, and a NaN keeps the top of its
// fraction.
template <bool kToEven>
std::uint16_t NarrowToHalf(float x) {
  const std::uint32_t bits = std::bit_cast<std::uint32_t>(x), magnitude = bits & 0x7FFFFFFF;
  const std::uint32_t sign = bits >> 16 & 0x8000;
  std::uint32_t half;
  if (magnitude > 0x7F800000) {
    half = kToEven ? 0x7FFF : 0x7E00 | (magnitude >> 13 & 0x1FF);
  } else if (magnitude < 0x38800000) {  // below 2^-14 a half counts units of 2^-24
    const float units = std::bit_cast<float>(magnitude) * 0x1p24f;
    half = static_cast<std::uint32_t>(kToEven ? __builtin_roundevenf(units) : units);
  } else {
    const std::uint32_t rounding = kToEven ? 0xFFF + (magnitude >> 13 & 1) : 0;
    half = std::min((magnitude - 0x38000000 + rounding) >> 13, kToEven || magnitude == 0x7F800000 ? 0x7C00u : 0x7BFFu);
  }
  return static_cast<std::uint16_t>(sign | half);
}

inline void ConvertKernel_16f32f(const std::uint16_t* src, float* dst, int n) { Map(src, dst, n, WidenHalf); }

// To even where roundNearest is not 0, else toward zero.
template <class T>
void ConvertToHalf(const T* src, std::uint16_t* dst, int n, int roundNearest) {
  Map(src, dst, n, roundNearest != 0 ? NarrowToHalf<true> : NarrowToHalf<false>);
}
inline constexpr auto ConvertKernel_32f16f = ConvertToHalf<float>;
inline constexpr auto ConvertKernel_16s16f = ConvertToHalf<std::int16_t>;

// Multiplies by 2^-scaleFactor, rounds and saturates. A NaN gives 0.
inline void ConvertKernel_16f16s_Sfs(const std::uint16_t* src, std::int16_t* dst, int n, int roundNearest,
                                     int scaleFactor) {
  constexpr int kBlock = 64;
  float block[kBlock];
  for (int i = 0; i < n; i += kBlock) {
    const int count = std::min(n - i, kBlock);
    ConvertKernel_16f32f(src + i, block, count);
    ConvertKernel_32f16s_Sfs(block, dst + i, count, roundNearest, scaleFactor);
  }
}

}  // namespace ryxcv
