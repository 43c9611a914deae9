// The sums of the windows along one row: sum x is that of the `maskWidth` elements from x on.
//
// Floats round after each addition, so the order of additions is part of the result. There is one for masks of width 3,
// one for 5 and one for 7. Wider ones take the window as whole fours and a rest, and carry the fours on: those of x
// come from the window four columns before. The elements a b c d e f g h i j under a mask of width 6:
//
//   column 0    (a + b + c + d) + e + f
//   column 4    that sum + g + h - (a + b + c + d), and then + i + j
//
// Where a row ends, some sums have an order of their own, and so does the last row of a block.
//
// p(0) is the first element of a window, or of four neighbouring windows in the lanes of a vector.
#pragma once

#include <cstddef>
#include <cstring>

#include "core/load.h"
#include "filter/sums.h"

namespace ryxcv {

template <class V>
void StoreFloats(V v, float* p) {
  std::memcpy(p, &v, sizeof(v));
}

// The same of two rows.
template <class V>
struct OfTwoRows {
  V upper, lower;
  friend OfTwoRows operator+(OfTwoRows a, OfTwoRows b) { return {a.upper + b.upper, a.lower + b.lower}; }
  friend OfTwoRows operator-(OfTwoRows a, OfTwoRows b) { return {a.upper - b.upper, a.lower - b.lower}; }
};

// Pixels<V>(x) are the pixels from x on, each a V.
struct OneRow {
  const float* row;
  template <class V>
  auto Pixels(std::ptrdiff_t x) const {
    return [p = row + x](std::ptrdiff_t i) { return LoadAs<V>(p + i); };
  }
  static float Lane(FourFloats v, int i) { return v[i]; }
};
struct TwoRows {
  const float *upper, *lower;
  template <class V>
  auto Pixels(std::ptrdiff_t x) const {
    return [p = upper + x, q = lower + x](std::ptrdiff_t i) {
      return OfTwoRows<V>{LoadAs<V>(p + i), LoadAs<V>(q + i)};
    };
  }
  static OfTwoRows<float> Lane(OfTwoRows<FourFloats> v, int i) { return {v.upper[i], v.lower[i]}; }
};

template <class Pixel>
auto SumOfFour(Pixel p, std::ptrdiff_t i) {
  return (p(i) + p(i + 1)) + (p(i + 2) + p(i + 3));
}

// Where a window stands. Behind the last whole four columns come a pair of columns and a single one, or one of these.
enum class Column { InFours, InPair, Last, LastAfterPair };
constexpr bool IsLast(Column column) { return column == Column::Last || column == Column::LastAfterPair; }
constexpr Column ColumnAt(int x, int width) {
  if (x < width / 4 * 4) return Column::InFours;
  if (width % 2 == 0 || x < width - 1) return Column::InPair;
  return width % 4 == 3 ? Column::LastAfterPair : Column::Last;
}

// The kernels. First() and Next() give the part of a sum that Total() completes; Next() gets the sum of the window four
// columns before.

// Windows of 3 and 5 elements are added anew in each column.
struct FirstPair {
  template <class Pixel>
  auto First(Pixel p, bool) const {
    return p(0) + p(1);
  }
  template <class Pixel, class V>
  V Next(Pixel p, V, bool) const {
    return p(0) + p(1);
  }
};

struct BoxKernelWidth3_32f : FirstPair {
  template <class Pixel, class V>
  V Total(V sum, Pixel p, Column column, bool lastRow) const {
    return lastRow && column != Column::InFours ? (p(1) + p(2)) + p(0) : sum + p(2);
  }
};

struct BoxKernelWidth5_32f : FirstPair {
  template <class Pixel, class V>
  V Total(V sum, Pixel p, Column column, bool) const {
    return IsLast(column) ? (sum + (p(2) + p(3))) + p(4) : sum + ((p(2) + p(3)) + p(4));
  }
};

struct BoxKernelWidth7_32f {
  template <class Pixel>
  auto First(Pixel p, bool) const {
    return SumOfFour(p, 0);
  }
  template <class Pixel, class V>
  V Next(Pixel p, V, bool) const {
    return ((p(0) + p(1)) + p(2)) + p(3);
  }
  template <class Pixel, class V>
  V Total(V sum, Pixel p, Column column, bool lastRow) const {
    return lastRow && IsLast(column) ? sum + (p(4) + (p(5) + p(6))) : sum + ((p(4) + p(5)) + p(6));
  }
};

// The whole fours of all other windows.
struct Fours {
  int fours;  // their elements

  template <class Pixel>
  auto First(Pixel p, bool) const {
    decltype(p(0)) sum = {};
    for (int i = 0; i < fours; i += 4) sum = sum + SumOfFour(p, i);
    return sum;
  }
};

struct BoxKernelWidth4k_32f : Fours {
  template <class Pixel, class V>
  V Next(Pixel p, V before, bool) const {
    return (before - SumOfFour(p, -4)) + SumOfFour(p, fours - 4);
  }
  template <class Pixel, class V>
  V Total(V sum, Pixel, Column, bool) const {
    return sum;
  }
};

// In the last row of a block, the last four elements are added together.
struct BoxKernelWidth4k1_32f : Fours {
  template <class Pixel>
  auto First(Pixel p, bool lastRow) const {
    return lastRow ? Fours{fours - 4}.First(p, true) + p(fours - 4) : Fours::First(p, false);
  }
  template <class Pixel, class V>
  V Next(Pixel p, V before, bool lastRow) const {
    const V rest = before - SumOfFour(p, -4);
    return lastRow ? rest : rest + ((p(fours - 2) + p(fours - 1)) + p(fours - 3));
  }
  template <class Pixel, class V>
  V Total(V sum, Pixel p, Column, bool lastRow) const {
    return lastRow ? sum + ((p(fours - 3) + p(fours)) + (p(fours - 2) + p(fours - 1))) : sum + p(fours);
  }
};

struct BoxKernelWidth4k2_32f : Fours {
  template <class Pixel, class V>
  V Next(Pixel p, V before, bool) const {
    return (before + (p(fours - 2) + p(fours - 1))) - SumOfFour(p, -4);
  }
  template <class Pixel, class V>
  V Total(V sum, Pixel p, Column column, bool) const {
    const V rest = p(fours) + p(fours + 1);
    if (column == Column::LastAfterPair) sum = (sum + rest) - rest;
    return sum + rest;
  }
};

struct BoxKernelWidth4k3_32f : Fours {
  template <class Pixel, class V>
  V Next(Pixel p, V before, bool) const {
    return (before + p(fours - 1)) - SumOfFour(p, -4);
  }
  template <class Pixel, class V>
  V Total(V sum, Pixel p, Column column, bool lastRow) const {
    const V pair = p(fours) + p(fours + 1), last = p(fours + 2), rest = pair + last;
    if (column == Column::LastAfterPair) sum = (sum + rest) - rest;
    return column == Column::InFours || (lastRow && IsLast(column)) ? (sum + last) + pair : sum + rest;
  }
};

// Calls sum(x, value) for all columns, with the sums of x … x+3 in a vector or with that of x alone. `lastRow` tells
// the last row of a block. Reads nothing behind the last window.
template <class Kernel, class Rows, class Sum>
void ForRowSums(const Kernel& kernel, Rows rows, int width, bool lastRow, Sum sum) {
  const int fours = width / 4 * 4;
  const auto first = rows.template Pixels<FourFloats>(0);
  auto before = kernel.Total(kernel.First(first, lastRow), first, Column::InFours, lastRow);
  sum(0, before);
  for (int x = 4; x < fours; x += 4) {
    const auto p = rows.template Pixels<FourFloats>(x);
    before = kernel.Total(kernel.Next(p, before, lastRow), p, Column::InFours, lastRow);
    sum(x, before);
  }
  for (int x = fours; x < width; ++x) {
    const auto p = rows.template Pixels<float>(x);
    sum(x, kernel.Total(kernel.Next(p, rows.Lane(before, x - fours), lastRow), p, ColumnAt(x, width), lastRow));
  }
}

// Narrow and flat blocks carry the sum on from each column to the next.
struct BoxKernelGeneral_32f {
  int maskWidth;
  bool inTwoSums;  // begins with the sum of every other element

  float AllButLast(const float* row) const {
    const auto element = [=](int i) { return row[i]; };
    const int count = maskWidth - 1;
    float sum = row[0];
    if (inTwoSums) {
      float second = 0;
      int i = 1;
      for (; i + 1 < count; i += 2) {
        sum += row[i];
        second += row[i + 1];
      }
      sum += second;
      return AddAscending(sum, i, count, element);
    }
    // As if the row started at a multiple of 16 bytes, so that its place changes no result.
    if (count < 12) return AddAscending(sum, 1, count, element);
    const int behindLanes = 4 + (count - 4) / 8 * 8;
    sum = AddLanes<8>(AddAscending(sum, 1, 4, element), 4, behindLanes, element);
    return AddAscending(sum, behindLanes, count, element);
  }
};

template <class Sum>
void ForRowSums(const BoxKernelGeneral_32f& kernel, OneRow rows, int width, bool, Sum sum) {
  const float* const row = rows.row;
  float running = kernel.maskWidth == 1 ? 0 : kernel.AllButLast(row);
  for (int x = 0; x < width; ++x) {
    const float entering = row[std::ptrdiff_t{x} + kernel.maskWidth - 1];
    const float value = kernel.maskWidth == 1 ? entering : running + entering;
    sum(x, value);
    running = value - row[x];
  }
}

}  // namespace ryxcv
