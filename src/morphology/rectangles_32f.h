// Floats under a full rectangle. Where NaNs or zeros of both signs meet, the order of the comparisons shows, and it is
// part of the result.
//
// The region is worked on in bands of rows: those whose windows reach over its upper side, those that reach over its
// lower side, and the rows between. A side in memory has no band of its own. If the mask is as wide or as high as the
// region, there is a single band.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>

#include "core/memory.h"
#include "filter/extended_row.h"
#include "filter/row_ring.h"
#include "morphology/fold.h"
#include "morphology/surroundings.h"

namespace ryxcv {

class Bands {
 public:
  explicit Bands(const Surroundings<float>& around) : middle_(0), lower_(around.source.size.height) {
    const ImageSize size = around.source.size;
    several_ = around.mask.maskWidth < size.width && around.mask.maskHeight < size.height;
    if (several_ && !around.source.border.above) middle_ += around.above;
    if (several_ && !around.source.border.below) lower_ -= around.below;
  }

  // The first row of the band that holds row y.
  std::ptrdiff_t Top(std::ptrdiff_t y) const { return y < middle_ ? 0 : y < lower_ ? middle_ : lower_; }
  // Whether row y lies between two others or, where the sides above and below are in memory, could do so.
  bool IsMiddle(std::ptrdiff_t y) const { return several_ && middle_ <= y && y < lower_; }

 private:
  std::ptrdiff_t middle_, lower_;  // where these bands begin
  bool several_;
};

// Each comparison looks at two elements.
inline bool HasNan(const float* values, std::ptrdiff_t n) {
  int found = 0;
  for (std::ptrdiff_t i = n / 2; i < n; ++i) found |= std::isunordered(values[i - n / 2], values[i]);
  return found != 0;
}

// Folds n elements with those of the next pixels, `count` pixels in all. Where both are many, each is joined with its
// next two first, and every third of these is taken; the last one may overlap the one before it. Not so if there is a
// NaN, since a fold begins anew behind it. `threes` has room for all elements, and may be the row.
template <class Extreme>
void FoldPixels(const float* row, std::ptrdiff_t channels, std::ptrdiff_t count, float* threes, float* result,
                std::ptrdiff_t n) {
  RowFold<Extreme, float> fold(result, n);
  if (count > 7 && n >= 200 && !HasNan(row, n + (count - 1) * channels)) {
    RowFold<Extreme, float> join(threes, n + (count - 3) * channels);
    for (int i = 0; i < 3; ++i) join.Add(row + i * channels);
    join.Finish();
    for (std::ptrdiff_t i = 0; i < count - 3; i += 3) fold.Add(threes + i * channels);
    fold.Add(threes + (count - 3) * channels);
  } else {
    for (std::ptrdiff_t i = 0; i < count; ++i) fold.Add(row + i * channels);
  }
  fold.Finish();
}

// Folds each row along, from the left, then a ring of as many rows as the mask has down the columns. The first row of a
// band's first window goes to the first place of the ring, and the fold always begins there. A mask of three rows:
//
//   first row of a band     rows 0 1 2 of its windows
//   second                  rows 3 1 2
//   third                   rows 3 4 2
template <class Extreme>
void Rectangle32f(const Surroundings<float>& around, float* dst, std::ptrdiff_t dstStep) {
  const Source<float>& source = around.source;
  const std::ptrdiff_t columns = around.mask.maskWidth, rows = around.mask.maskHeight;
  const std::ptrdiff_t channels = source.channels, length = source.size.width * channels;
  const auto foldAlong = [&](std::ptrdiff_t y, float* result) {
    const float* const row = AddBytes(source.pixels, y * source.step);
    float* const extended = around.work + (rows > 1 ? (rows + 1) * length : 0);
    ForExtendedRow(source, row, around.mask.maskWidth, extended,
                   [&](const float* values, std::ptrdiff_t begin, std::ptrdiff_t end) {
                     FoldPixels<Extreme>(values + begin, channels, columns, extended + begin, result + begin,
                                         end - begin);
                   });
  };

  if (rows == 1) {
    for (std::ptrdiff_t y = 0; y < source.size.height; ++y) foldAlong(y, AddBytes(dst, y * dstStep));
    return;
  }

  const Bands bands(around);
  RowRing<float> ring = around.Ring(around.work, length, rows + 1);
  for (std::ptrdiff_t y = 0; y < source.size.height;) {
    const std::ptrdiff_t top = bands.Top(y), turned = (y - top) % rows;
    // Two results of a band differ in one place of the ring: the first row of the one window is the last of the other.
    const bool pair = y + 1 < source.size.height && bands.Top(y + 1) == top;
    ring.MakeUpTo(y + pair + around.below, foldAlong);
    const auto row = [&](std::ptrdiff_t i) { return around.Row(ring, y - around.above + i); };

    float* const result = AddBytes(dst, y * dstStep);
    RowFold<Extreme, float> fold(result, length);
    for (std::ptrdiff_t i = rows - turned; i < rows; ++i) fold.Add(row(i));
    pair ? fold.Split(row(0), row(rows), AddBytes(result, dstStep)) : fold.Add(row(0));
    for (std::ptrdiff_t i = 1; i < rows - turned; ++i) fold.Add(row(i));
    fold.Finish();
    y += pair ? 2 : 1;
  }
}

// The extreme of the same two elements, but the first is taken where the order counts.
template <class Extreme>
struct Reversed {
  template <class V>
  constexpr V operator()(V a, V b) const {
    return Extreme()(b, a);
  }
};

// 3x3 pixels: down the columns, then along. Vectors that start at multiples of 16 bytes compare in another order than
// what is left of a row before and behind them. In the middle band the first and the last pixel are rows of their own,
// if that side is not in memory.
template <class Extreme>
void Square32f(const Surroundings<float>& around, float* dst, std::ptrdiff_t dstStep) {
  const Source<float>& source = around.source;
  const std::ptrdiff_t channels = source.channels, length = source.size.width * channels;
  float* const extremes = around.work + channels;
  const Bands bands(around);

  for (std::ptrdiff_t y = 0; y < source.size.height; ++y) {
    RowFold<Extreme, float> down(extremes - around.ElementsBefore(), around.ElementsInMemory());
    for (int i = -1; i <= 1; ++i) down.Add(around.RowInMemory(y + i));
    down.Finish();
    around.MakeSides(extremes);

    float* const result = AddBytes(dst, y * dstStep);
    const auto foldAlong = [&](auto extreme, std::ptrdiff_t begin, std::ptrdiff_t end) {
      RowFold<decltype(extreme), float> fold(result + begin, end - begin);
      for (int i = -1; i <= 1; ++i) fold.Add(extremes + begin + i * channels);
      fold.Finish();
    };
    const auto foldPiece = [&](std::ptrdiff_t begin, std::ptrdiff_t end) {
      const std::ptrdiff_t beyond = AddressAsInteger(result + begin) % 16 / sizeof(float);
      const std::ptrdiff_t vectors = std::min(begin + (4 - beyond) % 4, end);
      const std::ptrdiff_t rest = vectors + (end - vectors) / 4 * 4;
      foldAlong(Extreme(), begin, vectors);
      foldAlong(Reversed<Extreme>(), vectors, rest);
      foldAlong(Extreme(), rest, end);
    };
    const bool isMiddle = bands.IsMiddle(y);
    const std::ptrdiff_t begin = isMiddle && !source.border.left ? channels : 0;
    const std::ptrdiff_t end = isMiddle && !source.border.right ? length - channels : length;
    if (0 < begin) foldPiece(0, begin);
    foldPiece(begin, end);
    if (end < length) foldPiece(end, length);
  }
}

}  // namespace ryxcv
