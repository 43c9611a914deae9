// The record that holds a classifier stage, at whatever address the caller chose. It has no pointers: `features`,
// `rects` and `scratch` count bytes from its start.
//
//   header | one HaarFeatureEntry for each feature | one HaarRectRecord for each rectangle | scratch
//
// Nothing uses the scratch area. The sizes count it, since callers may have stored them.
#pragma once

#include <cstdint>

#include "core/memory.h"
#include "haar/corners.h"
#include "ryxcv/haar.h"

struct [[gnu::packed]] HaarClassifierState {
  std::int32_t featureCount, rectCount, features;
  std::int32_t tiltFlags;                        // bit 0: there are tilted features
  std::int32_t twoRectCount, twoThreeRectCount;  // how many features with 2, and with 2 or 3, open the table
  std::int32_t scratch;
  std::int32_t spare[6];
};

namespace ryxcv {

// Number is float or std::int32_t.
template <class Number>
struct [[gnu::packed]] HaarFeatureEntry {
  std::int32_t rectCount, rects;
  Number threshold, val1, val2;
  std::uint32_t indexAndTilt;  // 256 times the feature's place in the caller's arrays, and 1 if it is tilted
};
template <class Number>
struct [[gnu::packed]] HaarRectRecord {
  Corners corners;
  Number weight;
};
static_assert(sizeof(HaarClassifierState) == 52 && sizeof(HaarFeatureEntry<float>) == 24 &&
              sizeof(HaarRectRecord<float>) == 36);

// What lies `offset` bytes behind the start of a state.
template <class Record, class State>
Record* RecordAt(State* state, std::int32_t offset) {
  return reinterpret_cast<Record*>(AddBytes(state, offset));
}

}  // namespace ryxcv
