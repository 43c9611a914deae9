// The one rule for what stands outside an image region, by row or by column. All filters and copies use it.
//
// Four pixels a b c d with nothing in memory beside them continue as
//
//   replicate   a a a [a b c d] d d d
//   mirror      d c b [a b c d] c b a
//   constant    v v v [a b c d] v v v
#pragma once

#include <climits>
#include <cstddef>

#include "ryxcv/types.h"

namespace ryxcv {

enum class BorderKind { Replicate = BorderReplicate, Mirror = BorderMirror, Constant = BorderConstant };

// A border word taken apart: its kind, and the sides where the image goes on in memory.
struct Border {
  BorderKind kind;
  bool above, below, left, right;

  explicit constexpr Border(BorderType word)
      : kind(static_cast<BorderKind>(word & 0xF)),
        above((word & BorderInMemTop) != 0),
        below((word & BorderInMemBottom) != 0),
        left((word & BorderInMemLeft) != 0),
        right((word & BorderInMemRight) != 0) {}
};

// The answer for a position that holds the caller's constant.
inline constexpr int kBorderConstant = INT_MIN;

// The index in 0 … extent-1 whose pixel stands at `position`. A position outside is returned as it is where that side
// lies in memory. For a constant border: kBorderConstant.
constexpr std::ptrdiff_t BorderIndex(std::ptrdiff_t position, std::ptrdiff_t extent, BorderKind kind, bool lowInMemory,
                                     bool highInMemory) {
  const std::ptrdiff_t last = extent - 1;
  while (position < 0 || position > last) {
    const bool below = position < 0;
    if (below ? lowInMemory : highInMemory) return position;
    if (kind == BorderKind::Constant) return kBorderConstant;
    if (kind == BorderKind::Replicate || (last == 0 && !lowInMemory && !highInMemory)) return below ? 0 : last;
    position = below ? -position : last - (position - last);
    // Far outside, whole periods of the reflection are skipped.
    if (position < -last && !lowInMemory && !highInMemory) position %= 2 * last;
  }
  return position;
}

}  // namespace ryxcv
