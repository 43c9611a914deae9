// What the structure of a neighbourhood is measured by: the products of both derivatives, xx, xy and yy. Their means
// over a window around a pixel tell flat areas (all small), edges (one direction) and corners (two directions) apart.
#pragma once

#include <cstddef>

namespace ryxcv {

// Kept out of its callers: GCC makes slower loops where it is inlined.
template <class T>
[[gnu::noinline]] void StructureProducts(const T* gx, const T* gy, float* xx, float* xy, float* yy, std::ptrdiff_t n) {
#pragma GCC ivdep
  for (std::ptrdiff_t i = 0; i < n; ++i) {
    const float x = gx[i], y = gy[i];
    xx[i] = x * x;
    xy[i] = x * y;
    yy[i] = y * y;
  }
}

// One row of their means.
struct MeansRow {
  const float *xx, *xy, *yy;
};

}  // namespace ryxcv
