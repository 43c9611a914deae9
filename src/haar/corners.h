// The corners of a rectangle in an integral image. The sum over the rectangle is a - b - c + d:
//
//     d . . c            . d . .       a tilted rectangle of width 2 (down and to the right)
//     . . . .            b . . .       and height 1 (down and to the left)
//     b . . a            . . . c
//                        . . a .
#pragma once

#include "ryxcv/types.h"

namespace ryxcv {

struct Corners {
  ImagePoint a, b, c, d;
};

constexpr Corners UprightCorners(ImageRect r) {
  return {{r.x + r.width, r.y + r.height}, {r.x, r.y + r.height}, {r.x + r.width, r.y}, {r.x, r.y}};
}
// (x, y) is the top corner.
constexpr Corners TiltedCorners(ImageRect r) {
  return {{r.x + r.width - r.height, r.y + r.width + r.height},
          {r.x - r.height, r.y + r.height},
          {r.x + r.width, r.y + r.width},
          {r.x, r.y}};
}

}  // namespace ryxcv
