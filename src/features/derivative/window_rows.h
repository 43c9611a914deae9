// The rows around each row of an image, together with what stands beside them, for filters of up to 5x5 pixels:
//
//   WindowRows<float> windows(source, 1);
//   for (int y = 0; y < height; ++y)
//     windows.ForColumns(y, [&](const float* const* rows, int x, int count, bool made) {
//       for (int i = 0; i < count; ++i) out[x + i] = rows[1][i] - rows[-1][i];  // below minus above
//     });
//
// Most windows lie in the caller's memory and are read there. Only the ends of the rows are copied.
#pragma once

#include <algorithm>
#include <cstddef>
#include <iterator>

#include "border/bordered_row.h"
#include "border/source.h"
#include "filter/row_ring.h"

namespace ryxcv {

inline constexpr int kWindowColumns = 256;  // the most that ForColumns hands out at a time
inline constexpr int kMaxWindowRadius = 2;

template <class T>
class WindowRows {
 public:
  // If the result overwrites the source, `copies` holds the rows that are still needed: 2 * radius + 1 rows of
  // width + 2 * radius pixels.
  WindowRows(const Source<T>& source, int radius, T* copies = nullptr)
      : source_(source),
        radius_(radius),
        left_(source.border.left ? 0 : std::min<int>(radius, source.size.width)),
        right_(source.border.right ? source.size.width : std::max<int>(left_, source.size.width - radius)),
        inPlace_(copies != nullptr),
        ends_(endPixels_, 2 * kEnd, 2 * radius + 1, source.border.above ? -radius : 0,
              std::ptrdiff_t{source.size.height} + (source.border.below ? radius : 0)),
        copies_(copies, std::ptrdiff_t{source.size.width} + 2 * radius, 2 * radius + 1, 0, 0) {
    if (source.border.kind == BorderKind::Constant) std::fill_n(constants_, std::size(constants_), *source.borderPixel);
  }
  WindowRows(const WindowRows&) = delete;
  WindowRows& operator=(const WindowRows&) = delete;

  // Calls fill(rows, x, count, made) for all columns, some at a time: rows[j][i] is the pixel j rows below and i
  // columns to the right of (x, y). `made` tells that a window reaches over a side whose border is made. Call it for
  // ascending y.
  template <class Fill>
  void ForColumns(std::ptrdiff_t y, Fill fill) {
    ends_.MakeUpTo(y + radius_, [this](std::ptrdiff_t row, T* ends) { CopyRow(row, ends); });
    const Border& border = source_.border;
    const int width = source_.size.width, height = source_.size.height;
    const bool madeRow = (!border.above && y < radius_) || (!border.below && y >= height - radius_);

    std::ptrdiff_t numbers[2 * kMaxWindowRadius + 1];
    for (int j = 0; j <= 2 * radius_; ++j)
      numbers[j] = BorderIndex(y + j - radius_, height, border.kind, border.above, border.below);
    const auto fillFrom = [&](int x, int end, bool made, auto pixels) {
      if (x >= end) return;
      const T* rows[2 * kMaxWindowRadius + 1];
      for (int j = 0; j <= 2 * radius_; ++j)
        rows[j] = numbers[j] == kBorderConstant ? constants_ + radius_ : pixels(numbers[j]);
      fill(rows + radius_, x, end - x, made);
    };
    fillFrom(0, left_, true, [&](std::ptrdiff_t row) { return ends_[row] + radius_; });
    for (int x = left_; x < right_; x += kWindowColumns)
      fillFrom(x, std::min(x + kWindowColumns, right_), madeRow, [&](std::ptrdiff_t row) { return Row(row) + x; });
    fillFrom(right_, width, true, [&](std::ptrdiff_t row) { return ends_[row] + kEnd + radius_; });
  }

 private:
  static constexpr int kEnd = 3 * kMaxWindowRadius;  // the pixels that the windows at one end of a row hold

  const T* Row(std::ptrdiff_t y) const {
    return inPlace_ ? copies_[y] + radius_ : AddBytes(source_.pixels, y * source_.step);
  }

  void CopyRow(std::ptrdiff_t y, T* ends) const {
    const int width = source_.size.width;
    const BorderedRow<T> row = {AddBytes(source_.pixels, y * source_.step), width, 1, source_.border,
                                source_.borderPixel};
    if (0 < left_) row.Copy(-radius_, left_ + radius_, ends);
    if (right_ < width) row.Copy(right_ - radius_, std::ptrdiff_t{width} + radius_, ends + kEnd);
    if (inPlace_) row.Copy(-radius_, std::ptrdiff_t{width} + radius_, copies_[y]);
  }

  const Source<T> source_;
  const int radius_, left_, right_;  // the windows of the columns left_ … right_-1 lie in memory
  const bool inPlace_;
  T endPixels_[(2 * kMaxWindowRadius + 1) * 2 * kEnd];
  RowRing<T> ends_;  // of each row: the pixels around its first columns, and those around its last ones
  const RowRing<T> copies_;
  T constants_[kWindowColumns + 2 * kMaxWindowRadius];
};

}  // namespace ryxcv
