// In which order each pass of the separable filter adds its products. It depends on the element type, the channels, the
// number of taps, the place in the row and, in a column pass, on the ring row that holds the topmost row. All this is
// part of the results.
//
// A pass has three kernels, which write a row: for 3 taps, for 5, and for any other number.
#pragma once

#include <algorithm>
#include <cstdint>

#include "filter/separable/float_sums.h"

namespace ryxcv {

template <class T>
struct PassKernels {
  void (*three)(RowOfSums<T, 3>);
  void (*five)(RowOfSums<T, 5>);
  void (*general)(RowOfSums<T, kAnySize>);

  // Whether there is a kernel. Without one the products are integers, whose exact sum is rounded once.
  constexpr bool Has(int taps) const {
    return taps == 3 ? three != nullptr : taps == 5 ? five != nullptr : general != nullptr;
  }
  // Writes the elements begin … end-1.
  void Write(const FloatRows& rows, int width, T* out, int begin, int end, float scale) const {
    switch (rows.taps.size()) {
      case 3:
        return three({rows, width, out, begin, end, scale});
      case 5:
        return five({rows, width, out, begin, end, scale});
      default:
        return general({rows, width, out, begin, end, scale});
    }
  }
};

// A kernel with one order for all elements.
template <auto kOrder>
inline constexpr auto kEverywhere = [](auto sums) { sums.UpTo(kRowEnd, kOrder); };

// Rows of 16s elements.

inline void SeparableRowKernel5_16s_C1(RowOfSums<float, 5> sums) {
  sums.UpTo(std::max(2, sums.width - 2), kPaired);
  sums.UpTo(kRowEnd, kCrossed);
}
inline constexpr PassKernels<float> SeparableRowPass_16s_C1 = {kEverywhere<kAscending>, SeparableRowKernel5_16s_C1,
                                                               kEverywhere<kLanes<8>>};

inline void SeparableRowKernel3_16s_C3(RowOfSums<float, 3> sums) {
  sums.UpTo(2, kAscending);
  sums.UpTo(3, kOuterFirst);
  sums.UpTo(kRowEnd, kAscending);
}
inline void SeparableRowKernel5_16s_C3(RowOfSums<float, 5> sums) {
  if (sums.width == 1) return sums.UpTo(kRowEnd, kCrossed);
  const int body = std::max(0, 3 * sums.width - 12);
  sums.UpTo(4, kHead);
  sums.UpTo(6, kCrossed);
  sums.UpTo(6 + Whole(body, 8), kPaired);
  sums.UpTo(6 + body, kCrossed);
  sums.UpTo(kRowEnd, kPaired);
}
inline void SeparableRowKernelGeneral_16s_C3(RowOfSums<float, kAnySize> sums) {
  const int taps = sums.rows.taps.size(), left = std::min((taps - 1) / 2, sums.width), body = sums.width - taps + 1;
  sums.UpTo(3 * Whole(left, 8), kLanes<16>);
  sums.UpTo(3 * left, kGroupsOfFour);
  sums.UpTo(3 * (left + Whole(body, 8)), kLanes<16>);
  sums.UpTo(kRowEnd, kGroupsOfFour);
}
inline constexpr PassKernels<float> SeparableRowPass_16s_C3 = {SeparableRowKernel3_16s_C3, SeparableRowKernel5_16s_C3,
                                                               SeparableRowKernelGeneral_16s_C3};

// Rows of 8u elements. For 3 and 5 taps their sums are exact.

inline constexpr PassKernels<float> SeparableRowPass_8u_C1 = {nullptr, nullptr, kEverywhere<kLanes<8>>};
inline constexpr PassKernels<float> SeparableRowPass_8u_C3 = {nullptr, nullptr, kEverywhere<kGroupsOfFour>};
inline constexpr PassKernels<float> SeparableRowPass_8u_C4 = {nullptr, nullptr, kEverywhere<kAscendingFromZero>};

// Rows of 16u elements.

inline void SeparableRowKernel5_16u_C1(RowOfSums<float, 5> sums) {
  if (sums.width == 1) return sums.UpTo(kRowEnd, kCrossed);
  sums.UpTo(2, kHead);
  sums.UpTo(2 + Whole(sums.width - 4, 4), kPaired);
  sums.UpTo(kRowEnd, kCrossed);
}
inline constexpr PassKernels<float> SeparableRowPass_16u_C1 = {kEverywhere<kAscending>, SeparableRowKernel5_16u_C1,
                                                               kEverywhere<kLanes<8>>};

// Rows of 32f elements.

inline void SeparableRowKernel5_32f_C1(RowOfSums<float, 5> sums) {
  if (sums.width == 1) return sums.UpTo(kRowEnd, kRotated);
  const int body = std::max(0, sums.width - 4);
  sums.UpTo(2, kHead);
  sums.UpTo(2 + Whole(body, 4), kPaired);
  sums.UpTo(2 + body, kRotated);
  sums.UpTo(kRowEnd, kCrossed);
}
inline constexpr PassKernels<float> SeparableRowPass_32f_C1 = {kEverywhere<kAscending>, SeparableRowKernel5_32f_C1,
                                                               kEverywhere<kLanes<4>>};

// Rows of 16u and 32f elements, three channels. The third one takes an order of its own.

inline float ThirdOfThree(float others, float third, std::ptrdiff_t element) {
  return element % 3 == 2 ? third : others;
}
inline EightFloats ThirdOfThree(EightFloats others, EightFloats third, std::ptrdiff_t element) {
  static constexpr std::int32_t kThird[10] = {0, 0, -1, 0, 0, -1, 0, 0, -1, 0};
  const auto* const mask = reinterpret_cast<const float*>(kThird + element % 3);
  return {_mm_blendv_ps(others.low, third.low, _mm_loadu_ps(mask)),
          _mm_blendv_ps(others.high, third.high, _mm_loadu_ps(mask + 4))};
}
inline constexpr auto kThirdFolded = [](auto p) {
  return ThirdOfThree(kGroupsOfFour(p), AddFoldedBlocks<4>(Zero(p), 0, p.size(), p), p.element.x);
};
inline constexpr PassKernels<float> SeparableRowPass_C3 = {kEverywhere<kAscending>, kEverywhere<kPaired>,
                                                           kEverywhere<kThirdFolded>};

// Rows of 16s, 16u and 32f elements, four channels.

inline constexpr PassKernels<float> SeparableRowPass_C4 = {
    kEverywhere<kAscendingFromZero>, kEverywhere<kAscendingFromZero>, kEverywhere<kAscendingFromZero>};

// Columns. `sums.rows.first` is the ring row that holds the topmost row.

// From the topmost row down.
template <class T, int kTaps>
void AscendUpTo(int end, RowOfSums<T, kTaps>& sums) {
  const int first = sums.rows.first;
  if constexpr (kTaps != kAnySize) return sums.UpTo(end, kAscendingFromZero, first);
  Unrolled<7, 9>(sums.rows, first, [&](const auto& rows) {
    if constexpr (std::is_same_v<decltype(rows), const FloatRows&>)
      sums.Write(rows, end,
                 [=](auto p) { return AddAscending(AddAscending(Zero(p), first, p.size(), p), 0, first, p); });
    else
      sums.Write(rows, end, kAscendingFromZero);  // these begin with the topmost row
  });
}

// In folded blocks of eight: the topmost row to the last ring row, then the first ring row on.
inline constexpr auto kFoldedBlocks = [](auto sums) {
  const int first = sums.rows.first, count = sums.rows.taps.size();
  // Without a whole block this is the order from the last to the first.
  if (first < 8 && count - first < 8) return sums.UpTo(kRowEnd, kDescendingFromZero);
  if (count != 9) {
    return sums.Write(sums.rows, kRowEnd, [=](auto p) {
      return AddFoldedBlocks<8>(AddFoldedBlocks<8>(Zero(p), first, p.size(), p), 0, first, p);
    });
  }
  // Nine rows make one block and a single row: the topmost one if it is the last in the ring, else the lowest.
  const FewWeightedRows<float, float, 9> rows(sums.rows, first);
  if (first == 8) return sums.Write(rows, kRowEnd, [](auto p) { return AddFoldedBlocks<8>(Zero(p) + p(0), 1, 9, p); });
  sums.Write(rows, kRowEnd, [](auto p) { return AddFoldedBlocks<8>(Zero(p), 0, 9, p); });
};

template <class Result>
inline constexpr PassKernels<Result> SeparableColumnPass = {kEverywhere<kDescendingFromZero>,
                                                            kEverywhere<kDescendingFromZero>, kFoldedBlocks};

inline void SeparableColumnKernel3_16u(RowOfSums<std::uint16_t, 3> sums) {
  AscendUpTo(sums.rows.first == 0 ? Whole(sums.width, 8) : kRowEnd, sums);
  sums.UpTo(kRowEnd, kDescendingFromZero);
}
inline void SeparableColumnKernel5_16u(RowOfSums<std::uint16_t, 5> sums) {
  if (sums.rows.first == 1) return sums.UpTo(kRowEnd, kPaired, 1);
  AscendUpTo(sums.rows.first == 0 ? Whole(sums.width, 8) : kRowEnd, sums);
  sums.UpTo(kRowEnd, kDescendingFromZero);
}
inline void SeparableColumnKernelGeneral_16u(RowOfSums<std::uint16_t, kAnySize> sums) {
  AscendUpTo(Whole(sums.width, 8), sums);
  kFoldedBlocks(sums);
}
template <>
inline constexpr PassKernels<std::uint16_t> SeparableColumnPass<std::uint16_t> = {
    SeparableColumnKernel3_16u, SeparableColumnKernel5_16u, SeparableColumnKernelGeneral_16u};

inline void SeparableColumnKernel3_32f(RowOfSums<float, 3> sums) {
  if (sums.rows.first == 0) return sums.UpTo(kRowEnd, kDescendingFromZero);
  AscendUpTo(kRowEnd, sums);
}
inline void SeparableColumnKernel5_32f(RowOfSums<float, 5> sums) {
  if (sums.rows.first == 0) return sums.UpTo(kRowEnd, kDescendingFromZero);
  if (sums.rows.first == 1) return sums.UpTo(kRowEnd, kCrossed, 1);
  AscendUpTo(kRowEnd, sums);
}
template <>
inline constexpr PassKernels<float> SeparableColumnPass<float> = {SeparableColumnKernel3_32f,
                                                                  SeparableColumnKernel5_32f, kFoldedBlocks};

}  // namespace ryxcv
