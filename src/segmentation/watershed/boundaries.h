// Draws lines between the segments of a watershed. Wherever two neighbours have different labels, the one that costs
// more becomes a border pixel; on a tie the lower or the right one.
#pragma once

#include <cstddef>
#include <limits>

#include "core/memory.h"
#include "ryxcv/types.h"

namespace ryxcv {

// costsMore(ImagePoint a, ImagePoint b) tells whether the flood reached a at a higher cost than b. Borders get the
// largest label. Each pair is judged by the labels that earlier borders have left.
template <class Label, class CostsMore>
void MarkSegmentBorders(Label* marker, std::ptrdiff_t step, ImageSize size, bool fourConnected, CostsMore costsMore) {
  constexpr Label kBorder = std::numeric_limits<Label>::max();
  const auto label = [=](ImagePoint p) -> Label& { return AddBytes(marker, p.y * step)[p.x]; };

  // Whether the later of two neighbours, in reading order, has become a border pixel.
  const auto laterYields = [&](ImagePoint earlier, ImagePoint later) {
    if (label(earlier) == label(later)) return false;
    const bool earlierYields = costsMore(earlier, later);
    label(earlierYields ? earlier : later) = kBorder;
    return !earlierYields;
  };
  const auto yieldsToRowAbove = [&](ImagePoint above, ImagePoint p) {
    return label(above) != kBorder && laterYields(above, p);
  };

  const int last = size.width - 1;
  for (int y = 0; y < size.height; ++y) {
    int x = 0;
    for (; x < last; ++x) {
      if (y > 0 && yieldsToRowAbove({x, y - 1}, {x, y})) continue;
      if (laterYields({x, y}, {x + 1, y})) ++x;
    }
    if (y == 0) continue;
    if (x == last) yieldsToRowAbove({x, y - 1}, {x, y});
    if (fourConnected) continue;
    for (x = 0; x <= last; ++x) {
      if (label({x, y}) == kBorder) continue;
      if (x > 0 && yieldsToRowAbove({x - 1, y - 1}, {x, y})) continue;
      if (x < last) yieldsToRowAbove({x + 1, y - 1}, {x, y});
    }
  }
}

}  // namespace ryxcv
