// The angles and distances that a Hough transform tells apart.
#pragma once

#include <cstdint>

#include "ryxcv/lines.h"

namespace ryxcv {

// Not pi: steps of one degree make 180 angles, from 0 to 179.
inline constexpr double kLastAngle = 3.14159;

struct HoughGrid {
  int angles, rhos;
  int zero;  // the index of distance 0
};

// False for steps that are not above 0, and for those that make more angles than an int holds or `mostRhos` distances.
inline bool MakeHoughGrid(ImageSize size, PolarPoint delta, float mostRhos, HoughGrid* grid) {
  const double steps = kLastAngle / delta.theta;
  const float rhos = static_cast<float>(2 * (std::int64_t{size.width} + size.height) + 1) / delta.rho;
  if (!(delta.rho > 0 && delta.theta > 0 && steps < INT32_MAX && rhos < mostRhos)) return false;
  grid->angles = static_cast<int>(steps) + 1;
  grid->rhos = static_cast<int>(rhos);
  grid->zero = (grid->rhos - 1) / 2;
  return true;
}

}  // namespace ryxcv
