// Kernels for filters whose masks are not products of a row and a column. No exported filter uses them yet. They make
// no borders: the rows that they read go on beside the region.
//
// High-pass and sharpening filters subtract the neighbourhood from its centre. Its sum is made in two steps, first down
// the columns, once for each row of the image:
//
//   ColumnWindowSum<3>              sums = row -1 + row 0 + row 1     (one pixel wider than the region on each side)
//   HighPassCombine3x3<Layout::C1>  9 * row 0 - (three neighbouring sums)
//
// The 5x5 zero-sum filter has only three different rows. KernelRowTriple5x5 applies all three to a source row, and
// FiveRowSum adds d1 d2 d3 d2 d1 of five rows, one from each:
//
//   -1 -3 -4 -3 -1    d1
//   -3  0  6  0 -3    d2
//   -4  6 20  6 -4    d3
//   -3  0  6  0 -3    d2
//   -1 -3 -4 -3 -1    d1
//
// `width` counts elements, not pixels.
#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "core/map.h"
#include "core/memory.h"
#include "core/saturate.h"

namespace ryxcv {

// Words are summed as if they were unsigned, with 32768 added to each.
template <class T>
auto Lifted(T element) {
  if constexpr (std::is_same_v<T, std::int16_t>)
    return element + 32768;
  else
    return element;
}

// Stores result(j) for each element that the layout lets be written.
template <Layout kLayout, class T, class Result>
void StoreRow(T* dst, int width, Result result) {
#pragma GCC ivdep
  for (int j = 0; j < width; ++j) dst[j] = kLayout == Layout::AC4 && j % 4 == 3 ? dst[j] : Saturate<T>(result(j));
}

// ---- Sums down the columns of 3 or 5 rows.

template <class T>
using WindowSumRow = std::conditional_t<std::is_same_v<T, std::uint8_t>, std::uint16_t,
                                        std::conditional_t<std::is_same_v<T, std::int16_t>, std::int32_t, float>>;

// `src` is the top row. Rows of floats are filled up with zeros to a multiple of four.
template <int kRows, class T>
void ColumnWindowSum(const T* src, WindowSumRow<T>* sums, int width, int step) {
#pragma GCC ivdep
  for (int j = 0; j < width; ++j) {
    auto sum = Lifted(src[j]) + Lifted(AddBytes(src, step)[j]);
    for (int k = 2; k < kRows; ++k) sum += Lifted(AddBytes(src, std::ptrdiff_t{k} * step)[j]);
    sums[j] = static_cast<WindowSumRow<T>>(sum);
  }
  if constexpr (std::is_same_v<T, float>)
    for (int j = width; j > 0 && j % 4 != 0; ++j) sums[j] = 0;
}

// Moves the sums of five rows down by one row. `src` is the row that leaves.
template <class T>
void ColumnWindowSlide(const T* src, WindowSumRow<T>* sums, int width, int step) {
  const T* const entering = AddBytes(src, std::ptrdiff_t{5} * step);
#pragma GCC ivdep
  for (int j = 0; j < width; ++j)
    sums[j] = static_cast<WindowSumRow<T>>((sums[j] - Lifted(src[j])) + Lifted(entering[j]));
}

// `weight` times the centre, minus the sum of the size*size elements around it.
template <int kSize, int kWeight, int kChannels, class T>
auto CentreMinusWindow(const T* centre, const WindowSumRow<T>* sums, int j) {
  auto difference = kWeight * Lifted(centre[j]) - sums[j];
  for (int k = 1; k < kSize; ++k) difference -= sums[j + k * kChannels];
  return difference - (kWeight - kSize * kSize) * Lifted(T{0});
}

template <Layout kLayout, class T>
void HighPassCombine3x3(const T* centre, const WindowSumRow<T>* sums, T* dst, int width) {
  StoreRow<kLayout>(dst, width, [=](int j) { return CentreMinusWindow<3, 9, Stored(kLayout)>(centre, sums, j); });
}
template <Layout kLayout, class T>
void HighPassCombine5x5(const T* centre, const WindowSumRow<T>* sums, T* dst, int width) {
  StoreRow<kLayout>(dst, width, [=](int j) { return CentreMinusWindow<5, 25, Stored(kLayout)>(centre, sums, j); });
}

// Integers are divided by 8 to the nearest, ties to even: 4 gives 0, 12 gives 2, -12 gives -2.
template <Layout kLayout, class T>
void SharpenCombine3x3(const T* centre, const WindowSumRow<T>* sums, T* dst, int width) {
  StoreRow<kLayout>(dst, width, [=](int j) {
    const auto difference = CentreMinusWindow<3, 17, Stored(kLayout)>(centre, sums, j);
    if constexpr (std::is_same_v<T, float>)
      return difference * 0.125f;
    else
      return (difference + 3 + (difference >> 3 & 1)) >> 3;
  });
}

// ---- The 5x5 zero-sum filter.

template <class T>
using KernelRow = std::conditional_t<std::is_same_v<T, std::uint8_t>, std::int16_t, WindowSumRow<T>>;

// `src` starts two pixels left of the region. Rows of words with one or three channels come with an offset, which the
// sum of five rows cancels.
template <Layout kLayout, class T>
void KernelRowTriple5x5(const T* src, KernelRow<T>* d1, KernelRow<T>* d2, KernelRow<T>* d3, int width) {
  constexpr int kNext = Stored(kLayout);
  const auto element = [=](int j) { return kNext == 4 ? src[j] : Lifted(src[j]); };
#pragma GCC ivdep
  for (int j = 0; j < width; ++j) {
    const auto outer = element(j) + element(j + 4 * kNext), inner = element(j + kNext) + element(j + 3 * kNext);
    const auto centre = element(j + 2 * kNext);
    d1[j] = static_cast<KernelRow<T>>(-outer - 3 * inner - 4 * centre);
    d2[j] = static_cast<KernelRow<T>>(6 * centre - 3 * outer);
    d3[j] = static_cast<KernelRow<T>>(20 * centre + 6 * inner - 4 * outer);
  }
}

template <Layout kLayout, class T>
void FiveRowSum(const KernelRow<T>* r0, const KernelRow<T>* r1, const KernelRow<T>* r2, const KernelRow<T>* r3,
                const KernelRow<T>* r4, T* dst, int width) {
  StoreRow<kLayout>(dst, width, [=](int j) { return (((r0[j] + r1[j]) + r2[j]) + r3[j]) + r4[j]; });
}

}  // namespace ryxcv
