// Follows a point from one image to another on one level of their pyramids, by the method of Lucas and Kanade: the
// derivatives tell how a window changes as it moves; so its difference from the other image tells how far it has moved.
// That holds for small moves, hence the repetition.
#pragma once

#include <cfloat>
#include <cmath>
#include <cstddef>
#include <cstdint>

#include "motion/flow/sums.h"
#include "motion/flow/windows.h"
#include "motion/window.h"

namespace ryxcv {

inline constexpr int kWindowScaleFactor = -7;  // for windows of bytes

template <class T>
struct FlowLevel {
  const T *first, *second;
  std::ptrdiff_t firstStep, secondStep;
  ImageSize size;
  double scale;                             // 1, 1 / rate …
  Derivatives<WindowPixel<T>> derivatives;  // of the first image; null where each window has its own
};

// A point of level 0 on this level, and back.
inline ImagePoint32f operator*(ImagePoint32f point, double scale) {
  return {static_cast<float>(point.x * scale), static_cast<float>(point.y * scale)};
}
inline ImagePoint32f operator/(ImagePoint32f point, double scale) {
  return {static_cast<float>(point.x / scale), static_cast<float>(point.y / scale)};
}

// Fills the window round `point` and its derivatives. Returns the part that lies in the image.
template <class T, class Pixel>
Part CopyFirstWindow(const FlowLevel<T>& level, ImagePoint32f point, const FlowWindows<Pixel>& windows) {
  const int size = windows.size, withMargin = size + 2;
  const WindowAxis x(point.x, withMargin, level.size.width), y(point.y, withMargin, level.size.height);
  CopyWithEdges(level.first, level.firstStep, level.size, windows.margin, windows.step, {withMargin, withMargin}, x, y,
                kWindowScaleFactor);

  const Part part = Common({{x.first - 1, y.first - 1}, {x.last - 1, y.last - 1}}, {{0, 0}, {size - 1, size - 1}});
  if (part.IsEmpty()) return part;
  const int width = part.last.x - part.first.x + 1, height = part.last.y - part.first.y + 1;
  const Derivatives<Pixel> result = windows.derivatives.At(part.first.x, part.first.y);
  if (level.derivatives.dx == nullptr) {
    const Pixel* const neighbour = AddBytes(windows.margin, part.first.y * windows.step) + part.first.x;
    PatchDerivScharr(neighbour, windows.step, result, width, height);
  } else {
    const auto [dx, dy, step] = level.derivatives.At(x.origin + 1 + part.first.x, y.origin + 1 + part.first.y);
    SampleWindow(dx, step, result.dx, result.step, width, height, x.fraction, y.fraction);
    SampleWindow(dy, step, result.dy, result.step, width, height, x.fraction, y.fraction);
  }
  return part;
}

enum class Outcome { Found, Flat, Outside };

struct FlowLimits {
  int maxIter;
  float threshold;  // a step that is shorter is the last one
};

// Moves `guess` from where the point may be on this level to where it is. `part` receives the part of the windows that
// lies in both images at last.
template <class T, class Pixel>
Outcome Follow(const FlowLevel<T>& level, ImagePoint32f point, ImagePoint32f& guess, const FlowLimits& limits,
               const FlowWindows<Pixel>& windows, Part& part) {
  constexpr double kSamePlace = 3.4526698e-4f;  // the root of FLT_EPSILON
  const int size = windows.size;
  const Part inFirst = CopyFirstWindow(level, point, windows);
  std::array<double, 3> gradients = {};
  double lastX = static_cast<double>(level.size.width) + level.size.height, lastY = lastX;
  for (int i = 0; i < limits.maxIter; ++i) {
    const WindowAxis x(guess.x, size, level.size.width), y(guess.y, size, level.size.height);
    CopyTrimmed(level.second, level.secondStep, windows.second, windows.step, x, y, kWindowScaleFactor);
    const Part inBoth = Common(inFirst, {{x.first, y.first}, {x.last, y.last}});
    if (inBoth.IsEmpty()) return Outcome::Outside;
    if (i == 0 || !(inBoth == part)) {
      part = inBoth;
      SelectColumns(windows, part);
      gradients = SumGradients(windows, part);
    }
    const auto [xx, xy, yy] = gradients;
    const auto [bx, by] = SumDifferences(windows, part);
    const double determinant = xx * yy - xy * xy;
    if (determinant < DBL_EPSILON) return Outcome::Flat;
    const double dx = (yy * bx - xy * by) / determinant, dy = (xx * by - xy * bx) / determinant;
    guess = {static_cast<float>(guess.x + dx), static_cast<float>(guess.y + dy)};
    if (limits.threshold * limits.threshold > dx * dx + dy * dy) break;
    if (std::fabs(lastX + dx) < kSamePlace && std::fabs(lastY + dy) < kSamePlace) {
      // The point goes to and fro. It is halfway.
      guess = {static_cast<float>(guess.x - dx / 2), static_cast<float>(guess.y - dy / 2)};
      break;
    }
    lastX = dx, lastY = dy;
  }
  return Outcome::Found;
}

}  // namespace ryxcv
