// The picture that the demo shows when it is given none: balloons above hills, with smooth areas, thin and slanted
// lines, corners and curves.
#include <algorithm>
#include <array>
#include <cmath>

#include "picture.h"

using Colour = std::array<float, 3>;

// Position and radius are in pixels, with y growing downwards. The two colours alternate as
// stripes.
struct Balloon {
  float x, y, radius;
  Colour light, dark;
};
static const Balloon kBalloons[] = {
    {125, 108, 74, {255, 205, 70}, {205, 45, 50}},
    {268, 72, 27, {255, 235, 160}, {40, 95, 170}},
    {336, 172, 37, {250, 250, 240}, {30, 140, 130}},
};

// Things that are nearer cover what is behind them.
static Colour ColourAt(float x, float y) {
  // Red reaches 255 near y = 223, but the sky shows no lower than the ridge, which is at 175 or
  // above, so the colour stays in range.
  Colour colour = {110 + 0.65f * y, 165 + 0.28f * y, 235 - 0.1f * y};
  if (std::hypot(x - 405, y - 62) < 26) colour = {255, 240, 180};
  // The remainders give the distance to the nearest multiple, which makes two zigzags of different
  // periods. Their sum keeps the ridge between about 100 and 175.
  const float ridge =
      175 - 0.6f * std::fabs(std::remainder(x - 30, 150.0f)) - 0.26f * std::fabs(std::remainder(x + 10, 230.0f));
  if (y > ridge) colour = {245, 248, 255};
  if (y > ridge + 14 + 5 * std::sin(0.35f * x)) colour = {120, 135, 175};
  if (y > 205 + 22 * std::sin(0.018f * x + 1)) colour = {105, 165, 80};
  if (y > 245 + 14 * std::sin(0.025f * x + 3)) colour = {50, 110, 65};

  for (const Balloon& balloon : kBalloons) {
    // Both are measured in radii, so one shape serves balloons of all sizes.
    const float across = (x - balloon.x) / balloon.radius, down = (y - balloon.y) / balloon.radius;
    // The outline is a circle down to 0.6 and then a straight taper. They meet without a step:
    // sqrt(1 - 0.36) = 0.8 and 1.25 - 0.45 = 0.8. Above the balloon the half width is 0, so
    // nothing is painted.
    const float half = down < 0.6f ? std::sqrt(std::max(1 - down * down, 0.0f)) : 1.25f - 0.75f * down;
    // The width test comes first and keeps the argument of asin between -1 and 1. The angle makes
    // stripes narrower towards the rim, as on a round body.
    if (down < 1.3f && std::fabs(across) < half)
      colour = std::sin(8 * std::asin(across / half)) > 0 ? balloon.dark : balloon.light;
    if (down > 1.45f && down < 1.7f && std::fabs(across) < 0.17f) colour = {110, 70, 40};
  }

  // Posts are 8 pixels wide and stand 40 apart; the rails lie around y = 276 and y = 296.
  const bool post = std::fabs(std::remainder(x, 40.0f)) < 4, rail = std::fabs(std::fabs(y - 286) - 10) < 3;
  if (y > 262 && y < 312 && (post || rail)) colour = {235, 225, 205};
  return colour;
}

Picture DrawBalloons() {
  Picture picture({480, 320}, 3);
  for (int y = 0; y < picture.size.height; ++y)
    for (int x = 0; x < picture.size.width; ++x) {
      // The mean of 4x4 points makes edges smooth.
      Colour sum = {};
      for (int i = 0; i < 16; ++i) {
        const Colour colour = ColourAt(x + 0.25f * (i % 4), y + 0.25f * (i / 4));
        for (int c = 0; c < 3; ++c) sum[c] += colour[c];
      }
      // The colours that show are at most 255, so the mean fits a byte.
      std::transform(sum.begin(), sum.end(), picture.At(x, y),
                     [](float all) { return static_cast<std::uint8_t>(all / 16); });
    }
  return picture;
}
