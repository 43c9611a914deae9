// The rows that a filter adds up: element x of its result is the sum of tap i times rows[i][x].
//
// A filter down the columns takes an array of rows. A filter along a row takes that row, moved on by a pixel for each
// tap, so that both share their loops.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "core/memory.h"

namespace ryxcv {

template <class T>
struct MovedRow {
  const T* row;
  std::ptrdiff_t distance;  // in elements
  const T* operator[](std::ptrdiff_t i) const { return row + i * distance; }
};

// Whether one of the first n rows is null, or does not start at a multiple of 16 bytes.
template <class T>
bool AnyRowNull(T* const* rows, std::int64_t n) {
  return std::any_of(rows, rows + std::max<std::int64_t>(n, 0), [](const T* row) { return row == nullptr; });
}
template <class T>
bool AnyRowUnaligned16(T* const* rows, std::int64_t n) {
  return std::any_of(rows, rows + std::max<std::int64_t>(n, 0),
                     [](const T* row) { return AddressAsInteger(row) % 16 != 0; });
}

// The first of n places, `bytes` apart from p on, that is a multiple of 16 bytes; n if there is none.
inline int FirstAligned16(const void* p, int bytes, int n) {
  const auto aligned = [=](int i) { return (AddressAsInteger(p) + std::uintptr_t(bytes) * i) % 16 == 0; };
  int i = 0;
  while (i < std::min(n, 16) && !aligned(i)) ++i;
  return i < 16 ? i : n;
}

}  // namespace ryxcv
