// Elements of an image as floats, one at a time or four in the lanes of a vector, and back. Both ways give the same
// results, so a row may be finished one element at a time.
#pragma once

#include <smmintrin.h>

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <limits>
#include <type_traits>

#include "core/load.h"
#include "core/saturate.h"

namespace ryxcv {

// Four neighbouring elements. Reads exactly these.
inline __m128 LoadLanes(const float* p) { return _mm_loadu_ps(p); }
inline __m128 LoadLanes(const std::int16_t* p) {
  return _mm_cvtepi32_ps(_mm_cvtepi16_epi32(_mm_loadl_epi64(reinterpret_cast<const __m128i*>(p))));
}
inline __m128 LoadLanes(const std::uint16_t* p) {
  return _mm_cvtepi32_ps(_mm_cvtepu16_epi32(_mm_loadl_epi64(reinterpret_cast<const __m128i*>(p))));
}
inline __m128 LoadLanes(const std::uint8_t* p) {
  std::int32_t bytes;
  std::memcpy(&bytes, p, sizeof(bytes));
  return _mm_cvtepi32_ps(_mm_cvtepu8_epi32(_mm_cvtsi32_si128(bytes)));
}

// Copies n elements, as floats where the copy is one, and returns the end of the copy.
template <class T, class Value>
Value* CopyElements(const T* elements, std::ptrdiff_t n, Value* copy) {
  std::ptrdiff_t i = 0;
  if constexpr (std::is_same_v<Value, float> && !std::is_same_v<T, float>)
#pragma GCC unroll 4
    for (; i + 4 <= n; i += 4) _mm_storeu_ps(copy + i, LoadLanes(elements + i));
  return std::copy(elements + i, elements + n, copy + i);
}

// Eight neighbouring floats, for loops over long rows.
struct EightFloats {
  __m128 low = {}, high = {};
};
inline EightFloats operator+(EightFloats a, EightFloats b) { return {a.low + b.low, a.high + b.high}; }
inline EightFloats operator-(EightFloats a, EightFloats b) { return {a.low - b.low, a.high - b.high}; }
inline EightFloats operator*(EightFloats a, float b) { return {a.low * _mm_set1_ps(b), a.high * _mm_set1_ps(b)}; }
template <class T>
EightFloats LoadEight(const T* p) {
  return {LoadLanes(p), LoadLanes(p + 4)};
}

// Calls run(begin, end) for n elements in whole blocks of eight, of which the last may overlap the one before it. Fewer
// than eight elements are one short run. For results that do not overwrite what they are made from.
template <class Run>
void InEights(std::ptrdiff_t n, Run run) {
  if (n < 8) return run(0, n);
  for (std::ptrdiff_t begin = 0; begin + 8 <= n; begin += 8) run(begin, begin + 8);
  if (n % 8 != 0) run(n - 8, n);
}

template <>
inline EightFloats LoadAs<EightFloats>(const void* p) {  // loaded as a whole, it would get a copy in memory
  return LoadEight(static_cast<const float*>(p));
}

enum class Rounding { Truncate, Nearest };

// The value as an element of type T: clamped to T's range, then converted. A NaN becomes the lower end of the range.
// Floats are taken as they are.
template <class T, Rounding kRounding>
T ToElement(float value) {
  if constexpr (std::is_same_v<T, float>) {
    return value;
  } else {
    constexpr float kLow = std::numeric_limits<T>::min(), kHigh = std::numeric_limits<T>::max();
    value = value > kLow ? value : kLow;
    value = value < kHigh ? value : kHigh;
    return static_cast<T>(kRounding == Rounding::Nearest ? _mm_cvtss_si32(_mm_set_ss(value)) : static_cast<int>(value));
  }
}

template <class T, Rounding kRounding>
void StoreLanes(float value, T* p) {
  *p = ToElement<T, kRounding>(value);
}

// Four lanes as whole numbers in T's range, by the same rule.
template <class T, Rounding kRounding>
__m128i ToWhole(__m128 lanes) {
  lanes = _mm_max_ps(lanes, _mm_set1_ps(std::numeric_limits<T>::min()));
  lanes = _mm_min_ps(lanes, _mm_set1_ps(std::numeric_limits<T>::max()));
  return kRounding == Rounding::Nearest ? _mm_cvtps_epi32(lanes) : _mm_cvttps_epi32(lanes);
}

// Lanes as elements, stored from p[0] on.
template <class T, Rounding kRounding>
void StoreLanes(__m128 lanes, T* p) {
  if constexpr (std::is_same_v<T, float>) {
    _mm_storeu_ps(p, lanes);
  } else {
    StoreFour(ToWhole<T, kRounding>(lanes), p);
  }
}
template <class T, Rounding kRounding>
void StoreLanes(EightFloats lanes, T* p) {
  if constexpr (std::is_same_v<T, float>) {
    _mm_storeu_ps(p, lanes.low);
    _mm_storeu_ps(p + 4, lanes.high);
  } else {
    StoreEight<T>(ToWhole<T, kRounding>(lanes.low), ToWhole<T, kRounding>(lanes.high), p);
  }
}

}  // namespace ryxcv
