// The loop under all updates: each pixel of a float image becomes a function of itself and of what stands at its place
// in other images. To add a source where a mask is set:
//
//   image     1   2   3   4   5
//   mask      1   0   7   1   0
//   source   10  20  30  40  50
//   result   11   2  33  44   5
//
// The function works on four pixels at a time. It gets the image's lanes, and where the other images hold theirs.
#pragma once

#include <smmintrin.h>

#include <cstddef>
#include <cstring>

#include "core/plane.h"
#include "ryxcv/types.h"

namespace ryxcv {

// The last elements of a row, and zeros behind them.
template <class T>
struct LastFour {
  T elements[4] = {};

  LastFour(const T* last, std::size_t count) { std::memcpy(elements, last, count * sizeof(T)); }
};

// image = update(image, sources…)
template <class Update, class... T>
void UpdateRow(Update update, std::ptrdiff_t n, float* image, const T*... sources) {
  std::ptrdiff_t x = 0;
#pragma GCC unroll 4
  for (; x + 4 <= n; x += 4) _mm_storeu_ps(image + x, update(_mm_loadu_ps(image + x), (sources + x)...));
  if (x == n) return;
  LastFour<float> last(image + x, n - x);
  _mm_storeu_ps(last.elements, update(_mm_loadu_ps(last.elements), LastFour<T>(sources + x, n - x).elements...));
  std::memcpy(image + x, last.elements, (n - x) * sizeof(float));
}

template <class Update, class... T>
void UpdateImage(Update update, ImageSize size, Plane<float> image, Plane<const T>... sources) {
  for (std::ptrdiff_t y = 0; y < size.height; ++y) UpdateRow(update, size.width, image.Row(y), sources.Row(y)...);
}

}  // namespace ryxcv
