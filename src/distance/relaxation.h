// Distances over all 24 neighbours in a 5x5 window, for the metrics and the small images that chamfer_passes.h doesn't
// serve. Each pixel takes what the twelve neighbours before it offer; going back, what the twelve others do:
//
//   1 1 1 1 1
//   1 1 1 1 1
//   1 1 . 2 2
//   2 2 2 2 2
//   2 2 2 2 2
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "distance/distances.h"

namespace ryxcv {

// The costs of steps in the window, by |dx| and |dy|.
template <class T>
struct WindowCosts {
  T straight, diagonal, knight, twoStraight, twoDiagonal;

  constexpr T Of(int dx, int dy) const {
    const int columns = std::abs(dx), rows = std::abs(dy);
    if (columns == rows) return columns == 1 ? diagonal : twoDiagonal;
    return columns + rows == 1 ? straight : columns + rows == 2 ? twoStraight : knight;
  }
};

enum class Order { Rows, Columns };

// Relaxes the pixel (x, y). `way` is 1 for the neighbours before it in this order, and -1 for those after it.
// cost(x, y, dx, dy) is that of the step from a neighbour. Returns whether the pixel got nearer.
template <Order order, int way, class T, class Cost>
bool RelaxPixel(const DistanceImage<T>& image, std::ptrdiff_t x, std::ptrdiff_t y, Cost cost) {
  T* const pixel = image.Row(y) + x;
  const bool inside = 2 <= x && x < image.width - 2 && 2 <= y && y < image.height - 2;
  T nearest = *pixel;
#pragma GCC unroll 12
  for (int i = 0; i < 12; ++i) {
    const int before = way * (i / 5 - 2), beside = way * (i % 5 - 2);
    const int dx = order == Order::Rows ? beside : before, dy = order == Order::Rows ? before : beside;
    const T there = inside ? AddBytes(pixel, dy * image.step)[dx] : image.At(x + dx, y + dy);
    nearest = Least(nearest, Sum(there, cost(x, y, dx, dy)));
  }
  const bool nearer = nearest < *pixel;
  *pixel = nearest;
  return nearer;
}

// Relaxes the pixels of the rows 0 … rows-1 in this order, or in the reverse one.
template <Order order, int way, class T, class Cost>
bool Relax(const DistanceImage<T>& image, std::ptrdiff_t rows, Cost cost) {
  const std::ptrdiff_t outer = order == Order::Rows ? rows : image.width;
  const std::ptrdiff_t inner = order == Order::Rows ? image.width : rows;
  bool nearer = false;
  for (std::ptrdiff_t i = 0; i < outer; ++i)
    for (std::ptrdiff_t j = 0; j < inner; ++j) {
      const std::ptrdiff_t o = way > 0 ? i : outer - 1 - i, n = way > 0 ? j : inner - 1 - j;
      nearer |= RelaxPixel<order, way>(image, order == Order::Rows ? n : o, order == Order::Rows ? o : n, cost);
    }
  return nearer;
}
template <Order order, class T, class Cost>
bool RelaxBothWays(const DistanceImage<T>& image, Cost cost) {
  const bool forward = Relax<order, 1>(image, image.height, cost);
  const bool backward = Relax<order, -1>(image, image.height, cost);
  return forward || backward;
}

// Any metric, in images of at least 4x4 pixels. Steps cost the derived `costs`; `plainDiagonal` is the diagonal step of
// the metric itself, which some of the pixels near the corners take.
//
// The last four rows are relaxed until nothing changes, since shortcuts may lead below a row and back. Then one pass up
// is enough.
template <class T>
void RelaxImage(const DistanceImage<T>& image, const WindowCosts<T>& costs, T plainDiagonal) {
  const auto isCorner = [&](std::ptrdiff_t x, std::ptrdiff_t y) {
    return (x == 0 || x == image.width - 1) && (y == 0 || y == image.height - 1);
  };
  const auto cost = [&](std::ptrdiff_t x, std::ptrdiff_t y, int dx, int dy) {
    const bool plain = dx * dx * dy * dy == 1 && (isCorner(x, y) || isCorner(x + dx, y + dy));
    return plain ? plainDiagonal : costs.Of(dx, dy);
  };
  const std::ptrdiff_t above = image.height - 4;
  const DistanceImage<T> strip = {image.Row(above), image.step, image.width, 4};
  // Upwards, diagonal steps are plain but in the first column; downwards, where they lead to a corner.
  const auto costInStrip = [&](std::ptrdiff_t x, std::ptrdiff_t y, int dx, int dy) {
    const bool plain =
        dx * dx * dy * dy == 1 && (dy < 0 ? x + dx > 0 : y + dy == 3 && (x + dx == 0 || x + dx == image.width - 1));
    return plain ? plainDiagonal : costs.Of(dx, dy);
  };

  Relax<Order::Rows, 1>(image, image.height, cost);
  while (RelaxBothWays<Order::Columns>(strip, costInStrip)) {
  }
  Relax<Order::Rows, -1>(image, std::max<std::ptrdiff_t>(above, 1), cost);
}

}  // namespace ryxcv
