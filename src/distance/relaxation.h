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

// The costs of steps in the window, by |dx| and |dy|. A few diagonal steps near the edges of the image cost
// `plainDiagonal`.
template <class T>
struct WindowCosts {
  T straight, diagonal, knight, twoStraight, twoDiagonal, plainDiagonal;

  constexpr T Of(int dx, int dy) const {
    const int columns = std::abs(dx), rows = std::abs(dy);
    if (columns == rows) return columns == 1 ? diagonal : twoDiagonal;
    return columns + rows == 1 ? straight : columns + rows == 2 ? twoStraight : knight;
  }
};

enum class Order { Rows, Columns };

// The distance of the pixel (x, y) over the neighbours before it in this order, or, for a `way` of -1, over those after
// it. isPlain(x, y, dx, dy) tells which diagonal steps are plain. `inside`: the whole window lies in the image, and no
// step is.
template <Order order, int way, bool inside, class T, class IsPlain>
T DistanceOverWindow(const DistanceImage<T>& image, std::ptrdiff_t x, std::ptrdiff_t y, const WindowCosts<T>& costs,
                     IsPlain isPlain) {
  const T* const pixel = image.Row(y) + x;
  T nearest = *pixel;
#pragma GCC unroll 12
  for (int i = 0; i < 12; ++i) {
    const int before = way * (i / 5 - 2), beside = way * (i % 5 - 2);
    const int dx = order == Order::Rows ? beside : before, dy = order == Order::Rows ? before : beside;
    const bool plain = !inside && dx * dx * dy * dy == 1 && isPlain(x, y, dx, dy);
    const T there = inside ? AddBytes(pixel, dy * image.step)[dx] : image.At(x + dx, y + dy);
    nearest = Least(nearest, Sum(there, plain ? costs.plainDiagonal : costs.Of(dx, dy)));
  }
  return nearest;
}

// Relaxes the pixels of the rows 0 … rows-1 in this order, or in the reverse one. Returns whether one got nearer.
template <Order order, int way, class T, class IsPlain>
bool Relax(const DistanceImage<T>& image, std::ptrdiff_t rows, const WindowCosts<T>& costs, IsPlain isPlain) {
  const std::ptrdiff_t outer = order == Order::Rows ? rows : image.width;
  const std::ptrdiff_t inner = order == Order::Rows ? image.width : rows;
  bool nearer = false;
  for (std::ptrdiff_t i = 0; i < outer; ++i)
    for (std::ptrdiff_t j = 0; j < inner; ++j) {
      const std::ptrdiff_t o = way > 0 ? i : outer - 1 - i, n = way > 0 ? j : inner - 1 - j;
      const std::ptrdiff_t x = order == Order::Rows ? n : o, y = order == Order::Rows ? o : n;
      const bool inside = 2 <= x && x < image.width - 2 && 2 <= y && y < image.height - 2;
      const T distance = inside ? DistanceOverWindow<order, way, true>(image, x, y, costs, isPlain)
                                : DistanceOverWindow<order, way, false>(image, x, y, costs, isPlain);
      nearer |= distance < image.Row(y)[x];
      image.Row(y)[x] = distance;
    }
  return nearer;
}
template <Order order, class T, class IsPlain>
bool RelaxBothWays(const DistanceImage<T>& image, const WindowCosts<T>& costs, IsPlain isPlain) {
  const bool forward = Relax<order, 1>(image, image.height, costs, isPlain);
  const bool backward = Relax<order, -1>(image, image.height, costs, isPlain);
  return forward || backward;
}

// Any metric, in images of at least 4x4 pixels.
//
// The last four rows are relaxed until nothing changes, since shortcuts may lead below a row and back. Then one pass up
// is enough.
template <class T>
void RelaxImage(const DistanceImage<T>& image, const WindowCosts<T>& costs) {
  const auto isCorner = [&](std::ptrdiff_t x, std::ptrdiff_t y) {
    return (x == 0 || x == image.width - 1) && (y == 0 || y == image.height - 1);
  };
  const auto touchesCorner = [&](std::ptrdiff_t x, std::ptrdiff_t y, int dx, int dy) {
    return isCorner(x, y) || isCorner(x + dx, y + dy);
  };
  // In the strip, steps from above are plain but in the first column, and steps from below where they start in a
  // corner.
  const auto isPlainInStrip = [&](std::ptrdiff_t x, std::ptrdiff_t y, int dx, int dy) {
    return dy < 0 ? x + dx > 0 : y + dy == 3 && (x + dx == 0 || x + dx == image.width - 1);
  };
  const std::ptrdiff_t above = image.height - 4;
  const DistanceImage<T> strip = {image.Row(above), image.step, image.width, 4};

  Relax<Order::Rows, 1>(image, image.height, costs, touchesCorner);
  while (RelaxBothWays<Order::Columns>(strip, costs, isPlainInStrip)) {
  }
  Relax<Order::Rows, -1>(image, std::max<std::ptrdiff_t>(above, 1), costs, touchesCorner);
}

}  // namespace ryxcv
