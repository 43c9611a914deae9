// How a separable filter divides its work buffer: the row taps and the column taps as the pass needs them, then the
// ring. A ring row has room for a source row with its border.
#pragma once

#include <cstddef>
#include <cstdint>

#include "core/memory.h"
#include "filter/separable/spec.h"

namespace ryxcv {

// Source rows that are filtered along the row: one for each column tap.
struct SeparableRowRing {
  float* rows;
  std::ptrdiff_t stride;  // floats from one row to the next

  template <class Value = float>
  Value* Row(int i) const {
    return reinterpret_cast<Value*>(rows + i * stride);
  }

  // Where a source row with its border ends with row i. A row pass can filter it in place: no output, of at most four
  // bytes, reaches a value that is still needed.
  template <class Value>
  Value* EndOfRow(int i) const {
    return Row<Value>(i + 1) - stride;
  }
};

struct WorkArea {
  float *rowTaps, *columnTaps;
  SeparableRowRing ring;

  // The size query reserves 128 bytes for each row tap, which leaves room for aligning the start.
  WorkArea(std::uint8_t* buffer, const FilterSeparableSpec& spec, int width, int channels)
      : rowTaps(reinterpret_cast<float*>(AlignUp(buffer, 16))),
        columnTaps(rowTaps + spec.kernelWidth),
        ring{columnTaps + spec.kernelHeight, (static_cast<std::ptrdiff_t>(width) + spec.kernelWidth - 1) * channels} {}
};

// Puts the column taps into the order of the ring rows that they weight.
template <class Tap, class Value>
void ArrangeTaps(const Tap* kernel, int count, int first, Value* taps) {
  for (int i = 0; i < count; ++i) taps[first + i < count ? first + i : first + i - count] = kernel[i];
}

}  // namespace ryxcv
