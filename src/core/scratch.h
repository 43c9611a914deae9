// Divides memory that the caller provides into areas:
//
//   Scratch scratch(pBuffer);
//   float* const row = scratch.Take<float>(width);
//   std::int32_t* const sums = scratch.Take<std::int32_t>(width);
//
// Where the memory was sized for another call, as that of a state, tell its size, take all areas first, and ask Fits()
// before anything is written.
#pragma once

#include <cstddef>
#include <cstdint>

#include "core/check.h"
#include "core/memory.h"

namespace ryxcv {

class Scratch {
 public:
  explicit Scratch(void* begin, std::size_t bytes = SIZE_MAX)
      : first_(AlignUp(static_cast<std::uint8_t*>(begin), 16)),
        end_(bytes),
        skipped_(first_ - static_cast<std::uint8_t*>(begin)) {}

  // An area for `count` elements. It starts at a multiple of 16 bytes.
  template <class T>
  T* Take(std::int64_t count) {
    const ByteCount start = RoundUp(taken_, 16);
    taken_ = start + ByteCount(count) * sizeof(T);
    return reinterpret_cast<T*>(first_ + static_cast<std::size_t>(start.value()));
  }

  bool Fits() const { return (taken_ + skipped_).value() <= end_; }

 private:
  std::uint8_t* first_;
  std::size_t end_, skipped_;  // the bytes of the memory, and those in front of the first area
  ByteCount taken_ = 0;
};

}  // namespace ryxcv
