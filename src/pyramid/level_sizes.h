// How the sizes of neighbouring pyramid levels belong together.
//
// Each level has a range of sizes that the next finer one may have. These ranges adjoin, so that every size belongs to
// just one coarser size. At rate 1.5:
//
//   coarser   1    2  3  4    5  6
//   finer     1 2  3  4  5 6  7  8 9
#pragma once

#include <cstdint>

#include "ryxcv/types.h"

namespace ryxcv {

// Not for a NaN.
constexpr bool RateAccepted(float rate) { return 1 < rate && rate <= 10; }

// The widths or heights of the next finer level. They can be larger than an image.
struct SizeRange {
  std::int64_t min, max;
  bool Holds(std::int64_t size) const { return min <= size && size <= max; }
};
SizeRange UpRange(int size, float rate);

// The size of the next coarser level.
ImageSize DownSize(ImageSize size, float rate);

}  // namespace ryxcv
