// More row passes. Most take their taps from the caller.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "core/memory.h"
#include "filter/fixed_row.h"
#include "filter/sums.h"

namespace ryxcv {

using FixedRowScharr3_8u16s = Weights<3, 10, 3>;
using FixedRowCentralDiff3_8u16s = Weights<-1, 0, 1>;
using FixedRowSecondDiff3_8u16s = Weights<1, -2, 1>;
using FixedRowSmooth3_8u16s = Weights<1, 2, 1>;

struct FixedRowTaps3_32f {
  static constexpr int kRadius = 1;
  const float* k;
  template <class Pixel>
  float operator()(Pixel p, Order) const {
    return k[2] * p(1) + (k[0] * p(-1) + k[1] * p(0));
  }
};

// Five taps are given as a table that holds each of them four times.
class TapTable {
 public:
  explicit TapTable(const float* table, int size = 5) : table_(table), size_(size) {}
  int size() const { return size_; }
  float operator[](int tap) const { return table_[4 * tap]; }

 private:
  const float* table_;
  int size_;
};

struct FixedRowTaps5_32f {
  static constexpr int kRadius = 2;
  TapTable k;
  template <class Pixel>
  float operator()(Pixel p, Order) const {
    return ((k[2] * p(0) + k[0] * p(-2)) + k[4] * p(2)) + (k[1] * p(-1) + k[3] * p(1));
  }
};

// Reads only the left half of the taps and the middle one.
struct FixedRowSymmetric5_32f {
  static constexpr int kRadius = 2;
  TapTable k;
  template <class Pixel>
  float operator()(Pixel p, Order) const {
    return (k[2] * p(0) + k[0] * (p(-2) + p(2))) + k[1] * (p(-1) + p(1));
  }
};

// Filters `rows` rows of count + Set::kRadius pixels. `srcAdvance` bytes lie between the end of a row and the next one.
template <class Set, class Src, class Work>
void FixedRowKernelByBorder(const Src* src, Work* const* dstRows, int count, int rows, int srcAdvance, Src value,
                            BorderType borderType, Set set = {}) {
  const int width = count + Set::kRadius;
  const Border border(borderType);
  constexpr int kVector = 16 / sizeof(Work);  // rows with so many outputs before the last ones are wide
  RowEnds<Src> ends(width, border, value, kVector + Set::kRadius - 1);
  if (border.kind == BorderKind::Mirror && !border.right) ends.last = Order::MirroredEnd;
  const std::ptrdiff_t step = width * static_cast<std::ptrdiff_t>(sizeof(Src)) + srcAdvance;
  for (int i = 0; i < rows; ++i) FixedRow(AddBytes(src, i * step), dstRows[i], 0, width, ends, set);
}

// ---- One row, without borders: output i is made of the pixels i, i + 1, …

// The outputs that are computed four at a time, in an order of additions of their own. With `fitsCache` they begin at
// the first output, else at the first one of the next `reach` that starts at a multiple of 16 bytes.
struct Blocks {
  int begin, end;

  Blocks(const float* dst, int count, bool fitsCache, int reach) : begin(0) {
    while (!fitsCache && begin < reach && AddressAsInteger(dst + begin) % 16 != 0) ++begin;
    end = begin + std::max((count - begin - 4) / 4, 1) * 4;
  }
  bool Hold(int i) const { return begin <= i && i < end; }
};

inline void RowTaps3_32f(const float* src, float* dst, int count, const float* k, bool fitsCache) {
  const Blocks blocks(dst, count, fitsCache, 3);
  for (int i = 0; i < count; ++i) {
    const auto product = [=](int t) { return k[t] * src[i + t]; };
    dst[i] = count >= 12 && blocks.Hold(i) ? kOuterFirst(product) : AddAscending(product(0), 1, 3, product);
  }
}

inline void RowTaps5_32f(const float* src, float* dst, int count, const float* table, bool fitsCache) {
  const Blocks blocks(dst, count, fitsCache, 5);
  const TapTable k(table);
  for (int i = 0; i < count; ++i) {
    const auto product = [=](int t) { return k[t] * src[i + t]; };
    dst[i] = blocks.Hold(i) ? kInnerPairLast(product) : kSplit(product);
  }
}

// Reads only the middle tap and the right half.
inline void RowSymmetric5_32f(const float* src, float* dst, int count, const float* table) {
  const TapTable k(table);
  for (int i = 0; i < count; ++i) {
    const float* const s = src + i;
    dst[i] = ((s[0] + s[4]) * k[4] + (s[1] + s[3]) * k[3]) + s[2] * k[2];
  }
}

inline void RowTaps_32f(const float* src, float* dst, int count, const float* table, int tapCount) {
  const TapTable k(table, tapCount);
  for (int i = 0; i < count; ++i) dst[i] = kByThrees(Products{[=](int t) { return src[i + t]; }, k});
}

}  // namespace ryxcv
