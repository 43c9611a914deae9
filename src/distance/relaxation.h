// Distances over all 24 neighbours in a 5x5 window, for the metrics and the small images that chamfer_passes.h doesn't
// serve. Each pixel takes what the twelve neighbours before it offer; going back, what the twelve others do:
//
//   1 1 1 1 1
//   1 1 1 1 1
//   1 1 . 2 2
//   2 2 2 2 2
//   2 2 2 2 2
#pragma once

#include <algorithm>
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

// The order of the pixels. Both give the same distances; columns are faster in long strips.
enum class Along { Rows, Columns };

// Calls take(dx, dy) for the first kNeighbours of the twelve before a pixel, the last two of which stand beside it.
// Where kWay is -1, these are the neighbours after the pixel.
template <Along kAlong, int kWay, int kNeighbours = 12, class Take>
[[gnu::always_inline]] inline void ForWindow(Take take) {
#pragma GCC unroll 12
  for (int i = 0; i < kNeighbours; ++i) {
    const int before = kWay * (i / 5 - 2), beside = kWay * (i % 5 - 2);
    kAlong == Along::Rows ? take(beside, before) : take(before, beside);
  }
}

// Relaxes the pixel (x, y) and returns whether it got nearer. isPlain(x, y, dx, dy) tells which diagonal steps are
// plain.
template <Along kAlong, int kWay, class T, class IsPlain>
bool RelaxPixel(const DistanceImage<T>& image, std::ptrdiff_t x, std::ptrdiff_t y, const WindowCosts<T>& costs,
                IsPlain isPlain) {
  T& pixel = image.Row(y)[x];
  T nearest = pixel;
  ForWindow<kAlong, kWay>([&](int dx, int dy) {
    const bool plain = dx * dx * dy * dy == 1 && isPlain(x, y, dx, dy);
    nearest = Least(nearest, Sum(image.At(x + dx, y + dy), plain ? costs.plainDiagonal : costs.Of(dx, dy)));
  });
  const bool nearer = nearest < pixel;
  pixel = nearest;
  return nearer;
}

// Relaxes all pixels, by columns or by rows, and back. Returns whether one got nearer.
template <Along kAlong, class T, class IsPlain>
bool RelaxBothWays(const DistanceImage<T>& image, const WindowCosts<T>& costs, IsPlain isPlain) {
  const std::ptrdiff_t pixels = image.width * image.height;
  const auto x = [&](std::ptrdiff_t i) { return kAlong == Along::Rows ? i % image.width : i / image.height; };
  const auto y = [&](std::ptrdiff_t i) { return kAlong == Along::Rows ? i / image.width : i % image.height; };
  bool nearer = false;
  for (std::ptrdiff_t i = 0; i < pixels; ++i) nearer |= RelaxPixel<kAlong, 1>(image, x(i), y(i), costs, isPlain);
  for (std::ptrdiff_t i = pixels; i-- > 0;) nearer |= RelaxPixel<kAlong, -1>(image, x(i), y(i), costs, isPlain);
  return nearer;
}

// Relaxes a row. Groups whose windows lie in the image first take what the other rows offer. Then the distances spread
// along the row.
template <int kWay, class T, class IsPlain>
void RelaxRow(const DistanceImage<T>& image, std::ptrdiff_t y, WindowCosts<T> costs, IsPlain isPlain) {
  using Lanes = DistanceLanes<T>;
  T* const row = image.Row(y);
  const bool inside = 2 <= y && y < image.height - 2;
  const std::ptrdiff_t groups = inside ? std::max<std::ptrdiff_t>(image.width - 4, 0) / Lanes::kCount : 0;
  const std::ptrdiff_t end = 2 + groups * Lanes::kCount;
  for (std::ptrdiff_t x = 2; x < end; x += Lanes::kCount) {
    Lanes nearest = LoadDistances(row + x);
    ForWindow<Along::Rows, kWay, 10>([&](int dx, int dy) {
      nearest =
          Least(nearest, Sum(LoadDistances(AddBytes(row, dy * image.step) + x + dx), InAllLanes(costs.Of(dx, dy))));
    });
    Store(nearest, row + x);
  }

  const auto oneByOne = [&](std::ptrdiff_t from, std::ptrdiff_t to) {
    for (std::ptrdiff_t x = from; x != to; x += kWay) RelaxPixel<Along::Rows, kWay>(image, x, y, costs, isPlain);
  };
  if (groups == 0) return kWay > 0 ? oneByOne(0, image.width) : oneByOne(image.width - 1, -1);
  kWay > 0 ? oneByOne(0, 2) : oneByOne(image.width - 1, end - 1);
  std::ptrdiff_t x = kWay > 0 ? 2 : end - 1;
  T last = row[x - kWay], lastButOne = row[x - 2 * kWay];
  for (std::ptrdiff_t i = 2; i < end; ++i, x += kWay) {
    const T nearest = Least(row[x], Sum(lastButOne, costs.twoStraight), Sum(last, costs.straight));
    lastButOne = last;
    row[x] = last = nearest;
  }
  kWay > 0 ? oneByOne(end, image.width) : oneByOne(1, -1);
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

  for (std::ptrdiff_t y = 0; y < image.height; ++y) RelaxRow<1>(image, y, costs, touchesCorner);
  while (RelaxBothWays<Along::Columns>(strip, costs, isPlainInStrip)) {
  }
  for (std::ptrdiff_t y = std::max<std::ptrdiff_t>(above, 1); y-- > 0;) RelaxRow<-1>(image, y, costs, touchesCorner);
}

}  // namespace ryxcv
