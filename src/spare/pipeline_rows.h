// Row filters beside those of the exported pipelines. They know two more borders (see filter/fixed_row.h).
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "core/memory.h"
#include "filter/pipeline/float_sums.h"
#include "filter/rows.h"
#include "filter/taps.h"
#include "spare/fixed_rows.h"

namespace ryxcv {

// Filters `height` rows of bytes under fixed weights. They are `count` pixels wide and as many more as the weights
// reach to a side, and `srcAdvance` bytes lie between them. Each set writes its own results, `offset` bytes behind
// those of the set before it.
template <class... Set>
void FixedRowKernelRows_8u16s(const std::uint8_t* src, std::int16_t* const* rows, int count, int height, int srcAdvance,
                              int offset, std::uint8_t value, BorderType border) {
  const std::ptrdiff_t step = std::ptrdiff_t{count} + std::max({Set::kRadius...}) + srcAdvance;
  for (int y = 0; y < height; ++y) {
    std::int16_t* result = rows[y];
    const auto filter = [&](auto set) {
      FixedRowKernelByBorder(src + y * step, &result, count, 1, 0, value, border, set);
      result = AddBytes(result, offset);
    };
    (filter(Set()), ...);
  }
}

inline constexpr auto FixedRowPair_8u16s = FixedRowKernelRows_8u16s<FixedRowNeighbours_8u16s, FixedRowCentre_8u16s>;

// The same under three taps that the caller gives.
inline void RowKernel3Rows_32f(const float* src, float* const* rows, int count, int height, int srcAdvance, float value,
                               const float* taps, BorderType border) {
  FixedRowKernelByBorder(src, rows, count, height, srcAdvance, value, border, FixedRowTaps3_32f{taps});
}

// One row, without borders: output i is made of the pixels i, i + 1 and i + 2.
inline void RowKernel3_32f(const float* src, float* dst, int count, const float* taps) {
  WriteSums(MovedRow<float>{src, 1}, Taps<float, 3>(taps, 3), dst, 0, count, kAscending);
}

// Three channels. The last one to four pixels are added from the last tap to the first, but not if there are just four.
// `table` holds each tap four times.
inline void RowKernel3_32f_C3(const float* src, float* dst, int count, const float* table) {
  const float taps[] = {table[0], table[4], table[8]};
  const auto write = [=](std::ptrdiff_t begin, std::ptrdiff_t end, auto order) {
    WriteSums(MovedRow<float>{src, 3}, Taps<float, 3>(taps, 3), dst, 3 * begin, 3 * end, order);
  };
  const int grouped = count < 4 ? 0 : std::max((count - 1) & ~3, 4);
  write(0, grouped, kAscending);
  write(grouped, count, [](auto p) { return (p(2) + p(1)) + p(0); });
}

}  // namespace ryxcv
