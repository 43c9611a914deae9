// A ring of filtered rows in which also the rows above and below the image are found. In image pyramids they are
// mirrored, but for the sides that lie in memory.
#pragma once

#include <cstddef>

#include "border/border_index.h"
#include "core/scratch.h"
#include "filter/row_ring.h"

namespace ryxcv {

template <class T>
class BorderedRing : public RowRing<T> {
 public:
  // Rows in memory are read up to `radius` rows away.
  BorderedRing(std::ptrdiff_t length, int held, int height, Scratch& scratch, Border border = Border(BorderMirror),
               int radius = 0)
      : RowRing<T>(scratch.Take<T>(held * Padded(length)), Padded(length), held, border.above ? -radius : 0,
                   std::ptrdiff_t{height} + (border.below ? radius : 0)),
        height_(height),
        border_(border) {}

  T* operator[](std::ptrdiff_t y) const {
    return RowRing<T>::operator[](BorderIndex(y, height_, border_.kind, border_.above, border_.below));
  }

 private:
  // To a multiple of 16 bytes.
  static std::ptrdiff_t Padded(std::ptrdiff_t length) {
    constexpr std::ptrdiff_t kUnit = 16 / sizeof(T);
    return (length + kUnit - 1) / kUnit * kUnit;
  }

  int height_;
  Border border_;
};

}  // namespace ryxcv
