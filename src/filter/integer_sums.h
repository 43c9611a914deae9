// Exact sums of whole elements times 16-bit taps, for eight outputs at a time.
//
// `rows[i] + x` is where tap i finds its element for output x. `store(sums, x)` receives the sums of the outputs x …
// x+7 in a vector type, or the sum of output x alone.
#pragma once

#include <smmintrin.h>

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <limits>

#include "core/lanes.h"

namespace ryxcv {

struct EightIntegers {
  __m128i low, high;
};
inline EightFloats ToFloats(EightIntegers sums) { return {_mm_cvtepi32_ps(sums.low), _mm_cvtepi32_ps(sums.high)}; }
inline EightIntegers operator+(EightIntegers a, EightIntegers b) {
  return {_mm_add_epi32(a.low, b.low), _mm_add_epi32(a.high, b.high)};
}
inline EightIntegers operator>>(EightIntegers a, int bits) {
  return {_mm_srai_epi32(a.low, bits), _mm_srai_epi32(a.high, bits)};
}
inline float ToFloats(std::int32_t sum) { return static_cast<float>(sum); }

// Stores sums times a scale, to nearest and saturated. The products must lie in the range of 32-bit integers.
template <class T>
void StoreScaled(EightIntegers sums, float scale, T* p) {
  const EightFloats scaled = ToFloats(sums) * scale;
  StoreEight(_mm_cvtps_epi32(scaled.low), _mm_cvtps_epi32(scaled.high), p);
}
template <class T>
void StoreScaled(std::int32_t sum, float scale, T* p) {
  *p = ToElement<T, Rounding::Nearest>(static_cast<float>(sum) * scale);
}

inline __m128i LoadWords(const std::int16_t* p) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(p)); }
inline __m128i LoadWords(const std::uint8_t* p) {
  return _mm_cvtepu8_epi16(_mm_loadl_epi64(reinterpret_cast<const __m128i*>(p)));
}
// Vectors are multiplied as signed words, so these are loaded less 32768. StartOfSums makes up for it.
inline __m128i LoadWords(const std::uint16_t* p) {
  return _mm_xor_si128(_mm_loadu_si128(reinterpret_cast<const __m128i*>(p)), _mm_set1_epi16(INT16_MIN));
}
template <class Rows, class Taps>
EightIntegers StartOfSums(const Rows& rows, const Taps& taps, int count) {
  std::int32_t start = 0;
  if constexpr (std::is_same_v<std::decay_t<decltype(rows[0][0])>, std::uint16_t>)
    for (int i = 0; i < count; ++i) start += 32768 * taps[i];
  return {_mm_set1_epi32(start), _mm_set1_epi32(start)};
}

// The elements that two taps meet, times these taps. One instruction multiplies and adds two products.
inline EightIntegers MultiplyAdd(__m128i a, __m128i b, std::uint16_t tapA, std::uint16_t tapB) {
  const __m128i taps = _mm_set1_epi32(static_cast<int>(tapA | std::uint32_t{tapB} << 16));
  return {_mm_madd_epi16(_mm_unpacklo_epi16(a, b), taps), _mm_madd_epi16(_mm_unpackhi_epi16(a, b), taps)};
}
template <class Rows, class Taps>
EightIntegers SumOfTwo(const Rows& rows, const Taps& taps, int i, std::ptrdiff_t x) {
  return MultiplyAdd(LoadWords(rows[i] + x), LoadWords(rows[i + 1] + x), taps[i], taps[i + 1]);
}

// Sums in 32 bits, where they wrap: EightIntegers, or one integer.
template <class Rows, class Taps, class Store>
void ForIntegerSums(const Rows& rows, const Taps& taps, int count, std::ptrdiff_t begin, std::ptrdiff_t end,
                    Store store) {
  const EightIntegers start = StartOfSums(rows, taps, count);
  std::ptrdiff_t x = begin;
  for (; x + 8 <= end; x += 8) {
    EightIntegers sums = start;
    int i = 0;
    for (; i + 1 < count; i += 2) sums = sums + SumOfTwo(rows, taps, i, x);
    if (i < count) sums = sums + MultiplyAdd(LoadWords(rows[i] + x), _mm_setzero_si128(), taps[i], 0);
    store(sums, x);
  }
  for (; x < end; ++x) {
    std::uint32_t sum = 0;
    for (int i = 0; i < count; ++i) sum += static_cast<std::uint32_t>(rows[i][x] * taps[i]);
    store(static_cast<std::int32_t>(sum), x);
  }
}

// Writes 32-bit sums times a scale, to nearest and saturated.
template <class Rows, class Taps, class Result>
void WriteIntegerSums(const Rows& rows, const Taps& taps, Result* result, std::ptrdiff_t begin, std::ptrdiff_t end,
                      float scale) {
  ForIntegerSums(rows, taps, taps.size(), begin, end,
                 [=](auto sums, std::ptrdiff_t x) { StoreScaled(sums, scale, result + x); });
}

// Sums in 16 bits, where they wrap: a vector of eight, or one.
//
// Taps whose number is not a constant are loaded anew for each step. Steps of several vectors make up for that.
template <int kVectors = 1, class Rows, class Taps, class Store>
void ForShortSums(const Rows& rows, const Taps& taps, int count, std::ptrdiff_t begin, std::ptrdiff_t end,
                  Store store) {
  std::ptrdiff_t x = begin;
  for (; x + 8 * kVectors <= end; x += 8 * kVectors) {
    __m128i sums[kVectors] = {};
    for (int i = 0; i < count; ++i)
      for (int v = 0; v < kVectors; ++v)
        sums[v] = _mm_add_epi16(sums[v], _mm_mullo_epi16(LoadWords(rows[i] + x + 8 * v), _mm_set1_epi16(taps[i])));
    for (int v = 0; v < kVectors; ++v) store(sums[v], x + 8 * v);
  }
  if constexpr (kVectors > 1) return ForShortSums(rows, taps, count, x, end, store);
  for (; x < end; ++x) {
    std::uint32_t sum = 0;
    for (int i = 0; i < count; ++i) sum += static_cast<std::uint32_t>(rows[i][x] * taps[i]);
    store(static_cast<std::int16_t>(sum), x);
  }
}

// The sum of the taps' magnitudes: no output is larger than that times the largest value.
template <class Taps>
std::int64_t SumOfMagnitudes(const Taps& taps, int count) {
  std::int64_t sum = 0;
  for (int i = 0; i < count; ++i) sum += taps[i] < 0 ? -taps[i] : taps[i];
  return sum;
}

// Up to here floats hold every whole number, so that such sums do not round in whatever order they are added.
inline constexpr std::int64_t kLargestExactFloat = 1 << 24;

// Whether that is so for all sums of elements of type T times these taps.
template <class T, class Taps>
bool FloatsHoldSums(const Taps& taps, int count) {
  constexpr std::int64_t kLargest =
      std::max<std::int64_t>(-std::int64_t{std::numeric_limits<T>::min()}, std::numeric_limits<T>::max());
  return kLargest * SumOfMagnitudes(taps, count) <= kLargestExactFloat;
}

}  // namespace ryxcv
