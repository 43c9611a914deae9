// The horizontal pass of the Gaussian filter: turns a row of the image, continued on both sides by the border rule,
// into a row of float sums.
#pragma once

#include <type_traits>

#include "border/bordered_row.h"
#include "border/source.h"
#include "core/memory.h"
#include "filter/gaussian/spec.h"
#include "filter/gaussian/symmetric_sum.h"

namespace ryxcv {

template <class T>
class GaussianRowPass {
 public:
  // The work row has room for a row of floats with the pixels that the taps reach on both sides.
  GaussianRowPass(const Source<T>& source, const FilterGaussianSpec* pSpec, float* workRow)
      : source_(source),
        taps_(pSpec->kernelSize),
        radius_(taps_ / 2),
        half_(GaussianHalfKernel(pSpec)),
        rowKernel_(GaussianKernelTable<float>[GaussianSizeClass(taps_)]),
        workRow_(workRow) {}

  // Row y may lie outside the image, in memory. It is one run or three: the outputs whose taps reach over an edge apart
  // from the rest. Seven taps need this, as their sums depend on where a run starts; float rows gain, as the middle is
  // not copied.
  void GaussianMiddleRow(std::ptrdiff_t y, float* out) const {
    const int width = source_.size.width;
    const bool cut = width >= 2 * radius_ && (taps_ == 7 || std::is_same_v<T, float>);
    const int begin = cut && !source_.border.left ? radius_ : 0;
    const int end = cut && !source_.border.right ? width - radius_ : width;
    if (0 < begin) FilterRun(y, 0, begin, out);
    if (begin < end) FilterRun(y, begin, end, out);
    if (end < width) FilterRun(y, end, width, out);
  }

  // The taps of the outputs begin … end-1 of row y. The next call may overwrite them.
  TapPlaces Taps(std::ptrdiff_t y, int begin, int end) const {
    const T* const row = AddBytes(source_.pixels, y * source_.step);
    return {Floats(row, begin - radius_, end + radius_), source_.channels, taps_};
  }

 private:
  void FilterRun(std::ptrdiff_t y, int begin, int end, float* out) const {
    const int count = (end - begin) * source_.channels;
    out += begin * source_.channels;
    rowKernel_(Taps(y, begin, end), half_, out, count, Groups(out, count, sizeof(T) == 1 ? 8 : 4), false);
  }

  // Pixels begin … end-1 of a row as floats.
  const float* Floats(const T* row, int begin, int end) const {
    const Border& border = source_.border;
    if constexpr (std::is_same_v<T, float>)
      if ((0 <= begin || border.left) && (end <= source_.size.width || border.right))
        return row + begin * source_.channels;
    const BorderedRow<T> bordered = {row, source_.size.width, source_.channels, border, source_.borderPixel};
    bordered.Copy(begin, end, workRow_);
    return workRow_;
  }

  const Source<T> source_;
  const int taps_, radius_;
  const float* const half_;
  const GaussianRowKernel rowKernel_;
  float* const workRow_;
};

}  // namespace ryxcv
