// A ring of filtered rows in which also the rows above and below the image are found: by reflection, as everywhere in
// image pyramids.
#pragma once

#include <cstddef>

#include "border/border_index.h"
#include "core/scratch.h"
#include "filter/row_ring.h"

namespace ryxcv {

template <class T>
class MirroredRing : public RowRing<T> {
 public:
  MirroredRing(std::ptrdiff_t length, int held, int height, Scratch& scratch)
      : RowRing<T>(scratch.Take<T>(held * Padded(length)), Padded(length), held, 0, height), height_(height) {}

  T* operator[](std::ptrdiff_t y) const {
    return RowRing<T>::operator[](BorderIndex(y, height_, BorderKind::Mirror, false, false));
  }

 private:
  // To a multiple of 16 bytes.
  static std::ptrdiff_t Padded(std::ptrdiff_t length) {
    constexpr std::ptrdiff_t kUnit = 16 / sizeof(T);
    return (length + kUnit - 1) / kUnit * kUnit;
  }

  int height_;
};

}  // namespace ryxcv
