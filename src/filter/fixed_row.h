// Filters a row under fixed weights: the pixels beside it, and the loop over its outputs.
#pragma once

#include <algorithm>
#include <cstddef>

#include "border/border_index.h"
#include "filter/stages.h"

namespace ryxcv {

// Two kinds of border that rows have beside those of images. Kinds without a name mean the constant, but repeat the
// pixel of a row that has only one. No exported filter takes them.
inline constexpr BorderKind kBorderWrap{2};        // bcd|abcd|abc
inline constexpr BorderKind kBorderMirrorEdge{4};  // cba|abcd|dcb

// What stands beside the rows of an image, worked out once: which pixel of the row, or the constant.
template <class Src>
class RowEnds {
 public:
  Order lastButOne = Order::Narrow, last = Order::Narrow;  // of a row's outputs

  // Rows of up to `narrow` pixels are added in the narrow order.
  RowEnds(int width, Border border, Src value, int narrow = kNarrowWidth) : width_(width), value_(value) {
    for (int k = 0; k < 2; ++k) {
      before_[k] = Index(-1 - k, border);
      behind_[k] = Index(width_ + k, border);
    }
    if (width <= narrow) return;
    lastButOne = last = Order::Wide;
    if (border.kind == BorderKind::Mirror && border.right) lastButOne = Order::BeforeMemory;
    if (border.kind == BorderKind::Mirror && !border.right && width > 20) last = Order::MirroredEnd;
    if (border.kind == kBorderMirrorEdge && !border.right) last = Order::RepeatedEnd;
  }

  // Pixel x of a row, from -2 to width + 1.
  Src Pixel(const Src* row, std::ptrdiff_t x) const {
    const std::ptrdiff_t index = x < 0 ? before_[-1 - x] : x < width_ ? x : behind_[x - width_];
    return index == kBorderConstant ? value_ : row[index];
  }

 private:
  std::ptrdiff_t Index(std::ptrdiff_t x, Border border) const {
    const bool before = x < 0;
    if (before ? border.left : border.right) return x;
    if (border.kind == kBorderWrap) return (x + 2 * width_) % width_;
    if (border.kind == kBorderMirrorEdge)
      return before ? std::min(-1 - x, width_ - 1) : std::max(2 * width_ - 1 - x, std::ptrdiff_t{0});
    if (border.kind != BorderKind::Replicate && border.kind != BorderKind::Mirror && width_ > 1) return kBorderConstant;
    return BorderIndex(x, width_, border.kind, border.left, border.right);
  }

  std::ptrdiff_t width_;
  Src value_;
  std::ptrdiff_t before_[2], behind_[2];
};

// Runs one or several row passes over a row. The results of the second start `length` elements behind those of the
// first. `work` is aligned to 16 bytes.
template <class Src, class Work, class... Set>
void FixedRow(const Src* row, Work* work, std::ptrdiff_t length, int width, const RowEnds<Src>& ends, Set... sets) {
  const auto compute = [=](std::ptrdiff_t x, Order order, auto pixel) {
    const Work results[] = {static_cast<Work>(sets(pixel, order))...};
    for (std::size_t i = 0; i < sizeof...(Set); ++i) work[x + i * length] = results[i];
  };
  const auto inside = [=](std::ptrdiff_t x) { compute(x, Order::Wide, [=](int i) { return row[x + i]; }); };
  const auto atEnd = [&](std::ptrdiff_t x, Order order) {
    compute(x, order, [&, x](int i) { return ends.Pixel(row, x + i); });
  };

  if (ends.lastButOne == Order::Narrow) {
    for (int x = 0; x < width - 1; ++x) atEnd(x, Order::Narrow);
  } else {
    constexpr int kRadius = std::max({Set::kRadius...});
    constexpr int kAligned = 16 / sizeof(Work);  // whole vectors are stored from here on
    for (int x = 0; x < kRadius; ++x) atEnd(x, Order::Wide);
    for (int x = kRadius; x < kAligned; ++x) inside(x);
#pragma GCC ivdep
    for (int x = kAligned; x < width - kRadius; ++x) inside(x);
    if (kRadius == 2) atEnd(width - 2, ends.lastButOne);
  }
  atEnd(width - 1, ends.last);
}

}  // namespace ryxcv
