// What an opening or a closing reads beside its region.
//
// It takes two passes, with an image between them. The functions that end in _L treat the sides that lie in memory as
// if the whole image had been opened: their first pass also makes what the second one reads beyond these sides. For the
// others, the image ends between the passes:
//
//   a row       9 2 [7 7 7 1 8] 8 3      opened by three columns, both sides of the region in memory
//   with _L          7 7 7 1 3
//   else             7 7 7 1 1
#pragma once

#include "morphology/flat.h"
#include "ryxcv/types.h"

namespace ryxcv {

// The two sets of functions.
enum class Interface { Border, L };

enum class Operation { Open, Close, Tophat, Blackhat, Gradient };

// The second pass is the other operation.
constexpr MorphOp FirstPass(Operation operation) {
  return operation == Operation::Open || operation == Operation::Tophat ? MorphOp::Erosion : MorphOp::Dilation;
}
// Others end with a difference to their source, and can't work in place.
constexpr bool IsOpenOrClose(Operation operation) {
  return operation == Operation::Open || operation == Operation::Close;
}

// Border words for the two passes: a kind, and the sides that lie in memory.
struct Plan {
  BorderType first, second;
  bool packed;  // whether the rows of the image between the passes stand directly behind one another
};

// `readsFlags` tells whether the flags of the first pass count.
template <Interface kInterface>
constexpr Plan MakePlan(BorderType borderType, bool readsFlags) {
  const BorderType kind = HasBorderKind(borderType) ? borderType & 0xF : BorderDefault;
  const BorderType both = borderType & BorderInMem, first = readsFlags ? FoldFirstPass(borderType) & BorderInMem : both;
  if (kInterface == Interface::L) return {kind | first, kind | both, first != 0};
  return {kind | first, kind, false};
}

// The border words that are accepted. Those without a known kind need all sides in memory.
template <Interface kInterface, Operation kOperation>
constexpr bool Accepts(BorderType borderType) {
  if (static_cast<std::uint32_t>(borderType) > 0xFFF) return false;
  if (kInterface == Interface::L) {
    const BorderType sides = kOperation == Operation::Gradient ? borderType & 0xFF : borderType & BorderInMem;
    return HasBorderKind(borderType) || sides == BorderInMem;
  }
  if (kOperation == Operation::Gradient && (borderType > 0xFF || (borderType & 0xF) == BorderDefault)) return false;
  return HasBorderKind(borderType) || borderType == BorderInMem;
}

}  // namespace ryxcv
