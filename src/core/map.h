// The loop under all routines that compute each element of a vector from the element at the same place.
#pragma once

#include <cstddef>

namespace ryxcv {

// dst[i] = f(src[i]). The vectors are the same or do not overlap.
template <class Source, class Result, class Function>
void Map(const Source* src, Result* dst, std::ptrdiff_t n, Function f) {
#pragma GCC ivdep
  for (std::ptrdiff_t i = 0; i < n; ++i) dst[i] = f(src[i]);
}

// dst[i] = f(a[i], b[i])
template <class Source, class Result, class Function>
void Map(const Source* a, const Source* b, Result* dst, std::ptrdiff_t n, Function f) {
#pragma GCC ivdep
  for (std::ptrdiff_t i = 0; i < n; ++i) dst[i] = f(a[i], b[i]);
}

}  // namespace ryxcv
