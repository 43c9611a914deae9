// The record of operations that take two passes, such as an opening: the mask, and the mask turned by 180 degrees.
//
// Each pass has a record of its own. It is a MorphologyBorderSpec or, for images of bits, a MorphBinaryState; the
// functions that end in _L use a MorphSpecL.
#pragma once

#include <cstdint>

#include "core/memory.h"
#include "ryxcv/morphology.h"

// The first pass follows.
struct MorphTwoPassState {
  std::uint32_t secondPass, turnedPass;  // where they begin, in bytes from the start of this record
  std::int32_t noClamp;

  template <class Pass>
  const Pass& FirstPass() const {
    return *reinterpret_cast<const Pass*>(this + 1);
  }
  template <class Pass>
  const Pass& SecondPass() const {
    return *reinterpret_cast<const Pass*>(ryxcv::AddBytes(this, secondPass));
  }
};
