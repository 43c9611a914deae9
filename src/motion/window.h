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
  const BilinearWeights<S, D> weights(x.fraction, y.fraction, scaleFactor);
  const auto line = [&](std::ptrdiff_t i) { return AddBytes(src, i * srcStep); };
  const auto row = [&](std::ptrdiff_t i) { return AddBytes(dst, i * dstStep); };
  if (x.Count() > 0 && y.Count() > 0)
    BlendRows(line(y.origin + y.first) + x.origin + x.first, srcStep, row(y.first) + x.first, dstStep, x.Count(),
              y.Count(), std::array{weights.template Blend<2, 2>()});

  // Beside the valid columns, for a row that lies between two lines of the source, or on one.
  const auto repeatColumns = [&](const auto& lines, D* to) {
    constexpr int kCount = std::tuple_size_v<std::decay_t<decltype(lines)>>;
    const auto blend = weights.template Blend<kCount, 1>();
    const auto repeat = [&](std::ptrdiff_t column, int begin, int end) {
      if (begin >= end) return;
      auto pixels = lines;
      for (const S*& pixel : pixels) pixel += column;
      blend.template Write<Rounding::Nearest>(pixels, to + begin, 1);
      std::fill(to + begin + 1, to + end, to[begin]);
    };
    repeat(0, 0, x.first);
    repeat(srcSize.width - 1, x.last + 1, dstSize.width);
  };
  if (x.Count() < dstSize.width)
    for (std::ptrdiff_t i = y.first; i <= y.last; ++i)
      repeatColumns(std::array{line(y.origin + i), line(y.origin + i + 1)}, row(i));

  const auto repeatRow = [&](std::ptrdiff_t repeated, int begin, int end) {
    if (begin >= end) return;
    if (x.Count() > 0)
      weights.template Blend<1, 2>().template Write<Rounding::Truncate>(std::array{line(repeated) + x.origin + x.first},
                                                                        row(begin) + x.first, x.Count());
    repeatColumns(std::array{line(repeated)}, row(begin));
    for (std::ptrdiff_t i = begin + 1; i < end; ++i) std::copy_n(row(begin), dstSize.width, row(i));
  };
  repeatRow(0, 0, y.first);
  repeatRow(srcSize.height - 1, y.last + 1, dstSize.height);
}

}  // namespace ryxcv
