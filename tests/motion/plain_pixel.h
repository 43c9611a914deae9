// A plain reading of pixels between pixels. The neighbours of a position lie in one or two columns and rows: beyond an
// edge there is only one.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <type_traits>

#include "support/image.h"

struct Position {
  int x, y;
  // The weights of the right and the lower neighbour; the left and the upper one get the rest.
  float fx, fy;
  bool twoColumns = true, twoRows = true;
  bool secondOfPair = false;
};

template <class S>
float Blended(const Image<S>& image, const Position& p) {
  const auto pixel = [&](int i, int j) { return static_cast<float>(image(p.x + i, p.y + j)); };
  const float ax = 1 - p.fx, ay = 1 - p.fy;
  if (!p.twoColumns && !p.twoRows) return pixel(0, 0);
  if (!p.twoColumns) return ay * pixel(0, 0) + p.fy * pixel(0, 1);
  if (!p.twoRows) return ax * pixel(0, 0) + p.fx * pixel(1, 0);
  const auto lower = [&](int j) { return (ax * p.fy) * pixel(0, j) + (p.fx * p.fy) * pixel(1, j); };
  // Reuses the upper row as weighted by fy and corrects it by ay / fy: at fy = 0.25 the factor is
  // 3. Equal on paper to the last line, but rounded differently; fy must not be 0.
  if (p.secondOfPair) return lower(1) + ay / p.fy * lower(0);
  return ((ax * ay) * pixel(0, 0) + (p.fx * ay) * pixel(1, 0)) + lower(1);
}

inline int InFixedPoint(const Image<std::uint8_t>& image, const Position& p, int scaleFactor) {
  // Fractions in units of 1/16384.
  const int fx = static_cast<int>(p.fx * 16384 + 0.5f), fy = static_cast<int>(p.fy * 16384 + 0.5f);
  const int across[] = {16384 - fx, fx}, down[] = {16384 - fy, fy};
  int weights[2][2] = {}, sum = 0, value = 0;  // by column and row
  for (int i = 0; i <= p.twoColumns; ++i)
    for (int j = 0; j <= p.twoRows; ++j) {
      // Each product is raised by one unit, so four can add up to too much. At one half both ways,
      // each is 4097 and the sum 16388; the largest weight then gives up 4, and a flat area keeps
      // its value.
      weights[i][j] = p.twoColumns && p.twoRows ? (across[i] * down[j] + 16384) / 16384
                      : p.twoColumns            ? across[i]
                      : p.twoRows               ? down[j]
                                                : 16384;
      sum += weights[i][j];
    }
  *std::max_element(weights[0], weights[0] + 4) -= sum - 16384;
  for (int i = 0; i <= p.twoColumns; ++i)
    for (int j = 0; j <= p.twoRows; ++j) value += weights[i][j] * image(p.x + i, p.y + j);
  // Adds half a unit before the shift. With a scale factor of -7 the shift is 7, which leaves 128
  // times the pixel.
  return (value + (1 << (scaleFactor + 13))) >> (scaleFactor + 14);
}

template <class S, class D>
D Plain(const Image<S>& image, const Position& p, int scaleFactor) {
  if constexpr (std::is_same_v<S, std::uint8_t> && std::is_integral_v<D>)
    return static_cast<D>(InFixedPoint(image, p, scaleFactor));
  else if constexpr (std::is_integral_v<D>)
    return static_cast<D>(p.twoRows ? std::nearbyint(Blended(image, p)) : Blended(image, p));
  else
    return Blended(image, p);
}
