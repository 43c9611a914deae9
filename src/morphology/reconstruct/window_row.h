// The largest or smallest elements of a row under a window, which ends where the row does. Window 3, anchor 1:
//
//   row     1 0 0 5 0 0
//   result  1 1 5 5 5 0
//
// Where a NaN or zeros of both signs meet, the order of the comparisons is part of the result.
#pragma once

#include <algorithm>
#include <cstddef>
#include <type_traits>

namespace ryxcv {

// Compares the extreme so far with the next element. Floats come in this order, doubles in the other.
template <class Extreme, class T>
T Fold(T extreme, T next) {
  return std::is_same_v<T, double> ? Extreme()(next, extreme) : Extreme()(extreme, next);
}

// Three elements around each, in rows of four or more. Neighbouring results share the comparison of their two centres.
template <class Extreme, class T>
void WindowRow3(const T* __restrict row, T* __restrict result, std::ptrdiff_t width) {
  const auto fold = Fold<Extreme, T>;
  const std::ptrdiff_t last = width - 1;
  result[0] = fold(row[0], row[1]);
  result[1] = fold(result[0], row[2]);
#pragma GCC ivdep
  for (std::ptrdiff_t x = 2; x < last; ++x) {
    const T even = fold(row[x - 1], fold(row[x], row[x + 1]));
    const T odd = Extreme()(fold(row[x - 1], row[x]), row[x + 1]);
    result[x] = std::is_integral_v<T> || x % 2 == 0 ? even : odd;
  }
  result[last] = fold(row[last], row[last - 1]);
  if (width % 2 == 0) result[last - 1] = fold(result[last], row[last - 2]);
}

// Any window of two or more elements in any row, at three comparisons for each result: the extremes of a block, from
// each of its elements to its end, are joined with those of the elements behind the block.
template <class Extreme, class T>
void WindowRowGeneral(const T* row, T* result, std::ptrdiff_t width, std::ptrdiff_t window, std::ptrdiff_t anchor) {
  constexpr std::ptrdiff_t kLongest = 63;
  const auto fold = Fold<Extreme, T>;
  const std::ptrdiff_t last = width - 1, size = std::min(window, kLongest), before = std::min(anchor, kLongest - 1);

  // Windows that begin before the row.
  T extreme = row[0];
  for (std::ptrdiff_t i = 1; i < std::min(size - before, width); ++i) extreme = fold(extreme, row[i]);
  result[0] = extreme;
  std::ptrdiff_t x = 1;
  for (std::ptrdiff_t i = size - before; i < size && x < width; ++i) {
    if (i < width) extreme = fold(extreme, row[i]);
    result[x++] = extreme;
  }

  T toEnd[kLongest];
  for (const T* block = row + x - before; block + size <= row + width; block += size + 1) {
    toEnd[size - 1] = block[size - 1];
    for (std::ptrdiff_t i = size - 2; i >= 0; --i) toEnd[i] = fold(toEnd[i + 1], block[i]);
    result[x++] = toEnd[0];
    for (std::ptrdiff_t i = 1; i <= size && block + size + i <= row + width; ++i) {
      const T next = block[size + i - 1];
      extreme = i == 1 ? next : fold(extreme, next);
      result[x++] = i < size ? fold(toEnd[i], extreme) : extreme;
    }
  }

  // Windows that end behind the row.
  if (x < width) {
    extreme = row[last];
    for (std::ptrdiff_t i = 1; i <= before; ++i) extreme = fold(extreme, row[last - i]);
    result[last] = extreme;
    for (std::ptrdiff_t i = last - 1; i >= x; --i) result[i] = extreme = fold(extreme, row[i - before]);
  }

  // Longer windows are joined from these, first to the left, then to the right.
  std::ptrdiff_t covered = size;
  while (covered <= anchor) {
    const std::ptrdiff_t more = std::min(anchor - covered + 1, covered);
    for (std::ptrdiff_t i = last; i > 0; --i)
      result[i] = fold(result[std::max<std::ptrdiff_t>(i - more, 0)], result[i]);
    covered += more;
  }
  while (covered < window) {
    const std::ptrdiff_t more = std::min(window - covered, covered);
    for (std::ptrdiff_t i = 0; i < last; ++i) result[i] = fold(result[std::min(i + more, last)], result[i]);
    covered += more;
  }
}

// The window that a pixel of the next row looks through.
template <class Extreme, class T>
void NeighbourRow(const T* row, T* result, std::ptrdiff_t width) {
  width < 4 ? WindowRowGeneral<Extreme>(row, result, width, 3, 1) : WindowRow3<Extreme>(row, result, width);
}

}  // namespace ryxcv
