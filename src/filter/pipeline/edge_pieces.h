// The two ends of a row with its border, copied to the work buffer, so that outputs whose window leaves the row are
// computed like all others. The row 0 1 2 … 9, mirrored, under 5 taps with the anchor in the middle gives
//
//   left   2 1 0 1 2 3   the windows of outputs 0 and 1
//   right  6 7 8 9 8 7   the windows of outputs 8 and 9
//
// A row that is narrower than the kernel is copied whole, and all outputs are computed from there.
#pragma once

#include <cstddef>
#include <cstdint>

#include "border/bordered_row.h"
#include "border/source.h"

namespace ryxcv {

template <int kChannels, class T>
class EdgePieces {
 public:
  // `elements` has room for 3 * (kernelSize - 1) pixels.
  EdgePieces(const Source<T>& source, int kernelSize, int anchor, T* elements) : source_(source), elements_(elements) {
    const int width = source.size.width;
    const bool whole = width < kernelSize;
    const std::ptrdiff_t end = std::ptrdiff_t{width} + kernelSize - 1 - anchor;
    left_ = {-anchor, whole ? end : kernelSize - 1};
    right_ = {whole ? end : width - kernelSize + 1, end};
    firstRight_ = whole ? anchor : anchor + kernelSize - 1;
  }

  void Copy(const T* pixels) const {
    const BorderedRow<T> row = {pixels, source_.size.width, kChannels, source_.border, source_.borderPixel};
    row.Copy(right_.first, right_.end, row.Copy(left_.first, left_.end, elements_));
  }

  // The windows of the x-th output from the left end, and of the x-th output behind those that lie in the row.
  const T* Left(int x) const { return elements_ + std::ptrdiff_t{x} * kChannels; }
  const T* Right(int x) const { return Left(firstRight_ + x); }

 private:
  struct Positions {
    std::ptrdiff_t first, end;
  };

  Source<T> source_;
  T* elements_;
  Positions left_, right_;
  int firstRight_;
};

}  // namespace ryxcv
