// Doubles images with the kernel 1 4 6 4 1, along the rows and then down the columns:
//
//   source   a                  b                  c
//   result   (b+6a+b)/8  (a+b)/2  (a+6b+c)/8  (b+c)/2  …
//
// What stands outside the image is mirrored. Images of bytes with one channel repeat their last pixel and row instead;
// all others get what the way for all kernels and rates gives.
#pragma once

#include <smmintrin.h>

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "filter/row_ring.h"
#include "pyramid/layer.h"

namespace ryxcv {

// The arithmetic of a type: what the even and the odd outputs of a row and of a column are made of. Integers are summed
// exactly; 8u results are rounded, 16u results cut off.
template <class T, int kChannels>
struct Doubling {
  using Sum = std::conditional_t<sizeof(T) == 1, std::uint16_t, std::int32_t>;
  static constexpr bool kRepeatsEnd = sizeof(T) == 1 && kChannels == 1;
  static constexpr int kRounding = sizeof(T) == 1 ? 32 : 0;

  static Sum RowEven(int a, int b, int c) { return static_cast<Sum>((a + b) + (b + c) + 4 * b); }
  static Sum RowOdd(int a, int b) { return static_cast<Sum>(4 * (a + b)); }
  static T ColumnEven(Sum a, Sum b, Sum c) {
    return static_cast<T>(static_cast<Sum>((a + b) + (b + c) + 4 * b + kRounding) >> 6);
  }
  static T ColumnOdd(Sum a, Sum b) { return static_cast<T>(static_cast<Sum>(a + b + kRounding / 4) >> 4); }
};
template <>
struct Doubling<float, 1> {
  using Sum = float;
  static constexpr bool kRepeatsEnd = false;
  static float RowEven(float a, float b, float c) { return (6 * b + a) + c; }
  static float RowOdd(float a, float b) { return (a + b) * 4; }
  static float ColumnEven(float a, float b, float c) { return ((6 * b + a) + c) * 0.015625f; }
  static float ColumnOdd(float a, float b) { return (a + b) * 0.0625f; }
};
template <>
struct Doubling<float, 3> {
  using Sum = float;
  static constexpr bool kRepeatsEnd = false;
  // Sums start at +0, so that they are never -0.
  static float RowEven(float a, float b, float c) { return (((0 + a * 0.0625f) + b * 0.375f) + c * 0.0625f) * 2; }
  static float RowOdd(float a, float b) { return ((0 + a * 0.25f) + b * 0.25f) * 2; }
  static constexpr auto ColumnEven = RowEven;
  static constexpr auto ColumnOdd = RowOdd;
};

// Sixteen elements of an even and an odd row of bytes, from the sums above, at and below a source row. The compiler
// does not see that the results fit into bytes, and takes a sixth longer.
inline void CombineSixteen(const std::uint16_t* a, const std::uint16_t* b, const std::uint16_t* c, std::uint8_t* even,
                           std::uint8_t* odd) {
  __m128i evens[2], odds[2];
  for (int i = 0; i < 2; ++i) {
    const auto load = [i](const std::uint16_t* sums) {
      return _mm_loadu_si128(reinterpret_cast<const __m128i*>(sums + 8 * i));
    };
    const __m128i above = _mm_add_epi16(load(a), load(b)), below = _mm_add_epi16(load(b), load(c));
    const __m128i sum = _mm_add_epi16(_mm_add_epi16(above, below), _mm_slli_epi16(load(b), 2));
    evens[i] = _mm_srli_epi16(_mm_add_epi16(sum, _mm_set1_epi16(32)), 6);
    odds[i] = _mm_srli_epi16(_mm_add_epi16(below, _mm_set1_epi16(8)), 4);
  }
  _mm_storeu_si128(reinterpret_cast<__m128i*>(even), _mm_packus_epi16(evens[0], evens[1]));
  _mm_storeu_si128(reinterpret_cast<__m128i*>(odd), _mm_packus_epi16(odds[0], odds[1]));
}

template <class T, int kChannels>
Status DoubleImage(const LayerCall<T>& call) {
  using Arithmetic = Doubling<T, kChannels>;
  using Sum = typename Arithmetic::Sum;
  const ImageSize size = call.source.size;
  const std::ptrdiff_t width = size.width, length = 2 * width * kChannels;
  // What stands at i, which is -1 … n.
  const auto neighbour = [](std::ptrdiff_t i, std::ptrdiff_t n) {
    if (Arithmetic::kRepeatsEnd && i == n) return n - 1;
    return BorderIndex(i, n, BorderKind::Mirror, false, false);
  };

  Scratch scratch = call.WorkArea();
  T* const extended = scratch.Take<T>((width + 2) * kChannels);
  RowRing<Sum> ring(scratch.Take<Sum>(3 * length), length, 3, 0, size.height);
  if (!scratch.Fits()) return ErrSize;

  const auto doubleRow = [&](std::ptrdiff_t y, Sum* out) {
    const T* const row = call.source.Row(y);
    std::copy_n(row + neighbour(-1, width) * kChannels, kChannels, extended);
    T* const end = std::copy_n(row, width * kChannels, extended + kChannels);
    std::copy_n(row + neighbour(width, width) * kChannels, kChannels, end);
#pragma GCC ivdep
    for (std::ptrdiff_t x = 0; x < width; ++x)
      for (int c = 0; c < kChannels; ++c) {
        const T* const p = extended + x * kChannels + c;
        Sum* const pair = out + 2 * x * kChannels + c;
        pair[0] = Arithmetic::RowEven(p[0], p[kChannels], p[2 * kChannels]);
        pair[kChannels] = Arithmetic::RowOdd(p[kChannels], p[2 * kChannels]);
      }
  };
  const std::ptrdiff_t count = std::ptrdiff_t{call.dstSize.width} * kChannels;
  for (std::ptrdiff_t y = 0; 2 * y < call.dstSize.height; ++y) {
    ring.MakeUpTo(y + 1, doubleRow);
    const Sum *const a = ring[neighbour(y - 1, size.height)], *const b = ring[y];
    const Sum* const c = ring[neighbour(y + 1, size.height)];
    T* const even = call.Row(2 * y);
    if (2 * y + 1 < call.dstSize.height) {
      T* const odd = call.Row(2 * y + 1);
      std::ptrdiff_t x = 0;
      if constexpr (sizeof(T) == 1)
        for (; x + 16 <= count; x += 16) CombineSixteen(a + x, b + x, c + x, even + x, odd + x);
#pragma GCC ivdep
      for (; x < count; ++x) {
        even[x] = Arithmetic::ColumnEven(a[x], b[x], c[x]);
        odd[x] = Arithmetic::ColumnOdd(b[x], c[x]);
      }
    } else {
#pragma GCC ivdep
      for (std::ptrdiff_t x = 0; x < count; ++x) even[x] = Arithmetic::ColumnEven(a[x], b[x], c[x]);
    }
  }
  return StatusOk;
}

// Doubles a single row or column of floats, whose last pixel is repeated.
inline Status DoubleLine(const LayerCall<float>& call) {
  const ImageSize size = call.source.size;
  const bool isRow = size.height == 1;
  const std::ptrdiff_t last = (isRow ? size.width : size.height) - 1;
  const auto pixel = [&](std::ptrdiff_t i) { return isRow ? call.source.pixels[i] : *call.source.Row(i); };
  const auto output = [&](std::ptrdiff_t i) {
    const std::ptrdiff_t x = i / 2;
    const float p = pixel(x), next = pixel(std::min(x + 1, last));
    if (i % 2 == 1) return (p + next) * 4 * 0.125f;
    if (x == 0) return (6 * p + 2 * next) * 0.125f;
    return (x == last ? (6 * p + p) + pixel(x - 1) : (6 * p + pixel(x - 1)) + next) * 0.125f;
  };
  for (int y = 0; y < call.dstSize.height; ++y)
    for (int x = 0; x < call.dstSize.width; ++x) call.Row(y)[x] = output(isRow ? x : y);
  return StatusOk;
}

}  // namespace ryxcv
