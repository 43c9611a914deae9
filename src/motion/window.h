// Windows round a point of an image. Points and windows may lie between its pixels, and reach beyond them. Along an
// axis with 5 pixels, a window of 4 round 0.2 starts at -1.3:
//
//   image                    0    1    2    3    4
//   window         0    1    2    3                     origin -2, fraction 0.7
//
// Its pixels 2 and 3 lie between two of the image: they are valid.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>

#include "motion/bilinear.h"
#include "ryxcv/types.h"

namespace ryxcv {

struct WindowAxis {
  std::ptrdiff_t origin;  // pixel i of the window lies at origin + fraction + i
  float fraction;
  int first, last;  // the valid pixels; none if first > last

  WindowAxis(float centre, int window, int source) {
    // Whoever tracks points may be sent anywhere. Far outside, one place is as good as another.
    constexpr float kFar = 0x1.fffffep30f;
    const float start = centre - 0.5f * static_cast<float>(window - 1);
    const float place = start > -kFar ? std::min(start, kFar) : -kFar;  // also for a NaN
    const float whole = std::floor(place);
    fraction = place - whole;
    origin = static_cast<std::ptrdiff_t>(whole);
    const std::int64_t from = origin;
    first = from < source ? static_cast<int>(std::clamp<std::int64_t>(-from, 0, window)) : 0;
    last = from < source ? static_cast<int>(std::min<std::int64_t>(window - 1, source - 2 - from)) : -1;
  }

  int Count() const { return last - first + 1; }  // not above 0 if there are none
};

// Writes the valid pixels of a window, and leaves the others as they were.
template <class S, class D>
void CopyTrimmed(const S* src, std::ptrdiff_t srcStep, D* dst, std::ptrdiff_t dstStep, const WindowAxis& x,
                 const WindowAxis& y, int scaleFactor) {
  if (x.Count() < 1 || y.Count() < 1) return;
  SampleWindow<Sampling::Trimmed>(AddBytes(src, (y.origin + y.first) * srcStep) + x.origin + x.first, srcStep,
                                  AddBytes(dst, y.first * dstStep) + x.first, dstStep, x.Count(), y.Count(), x.fraction,
                                  y.fraction, scaleFactor);
}

// Writes a whole window. Around the valid pixels, the first and the last row and column of the source are repeated.
template <class S, class D>
void CopyWithEdges(const S* src, std::ptrdiff_t srcStep, ImageSize srcSize, D* dst, std::ptrdiff_t dstStep,
                   ImageSize dstSize, const WindowAxis& x, const WindowAxis& y, int scaleFactor) {
  const Weights<S, D> weights(x.fraction, y.fraction, scaleFactor);

  // A row of the window that lies between two lines of the source, or on one.
  const auto writeRow = [&]<std::size_t rows>(std::array<const S*, rows> lines, D* row) {
    constexpr Rounding rounding = rows == 2 ? Rounding::Nearest : Rounding::Truncate;
    const auto at = [&](std::ptrdiff_t column) {
      std::array<const S*, rows> moved = lines;
      for (const S*& line : moved) line += column;
      return moved;
    };
    const auto repeat = [&](std::ptrdiff_t column, int begin, int end) {
      if (begin >= end) return;
      weights.template Blend<rows, 1>().template Write<rounding>(at(column), row + begin, 1);
      std::fill(row + begin + 1, row + end, row[begin]);
    };
    repeat(0, 0, x.first);
    if (x.Count() > 0)
      weights.template Blend<rows, 2>().template Write<rounding>(at(x.origin + x.first), row + x.first, x.Count());
    repeat(srcSize.width - 1, x.last + 1, dstSize.width);
  };
  const auto repeatRow = [&](std::ptrdiff_t line, int begin, int end) {
    if (begin >= end) return;
    D* const first = AddBytes(dst, begin * dstStep);
    writeRow(std::array{AddBytes(src, line * srcStep)}, first);
    for (std::ptrdiff_t i = begin + 1; i < end; ++i) std::copy_n(first, dstSize.width, AddBytes(dst, i * dstStep));
  };
  repeatRow(0, 0, y.first);
  for (std::ptrdiff_t i = y.first; i <= y.last; ++i) {
    const S* const line = AddBytes(src, (y.origin + i) * srcStep);
    writeRow(std::array{line, AddBytes(line, srcStep)}, AddBytes(dst, i * dstStep));
  }
  repeatRow(srcSize.height - 1, y.last + 1, dstSize.height);
}

}  // namespace ryxcv
