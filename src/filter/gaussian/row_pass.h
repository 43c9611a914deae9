// The horizontal pass of the Gaussian filter: turns a row of the image, continued on both sides by the border rule,
// into a row of float sums.
#pragma once

#include <algorithm>
#include <type_traits>

#include "border/border_index.h"
#include "core/memory.h"
#include "filter/gaussian/spec.h"
#include "filter/gaussian/symmetric_sum.h"

namespace ryxcv {

template <class T>
struct GaussianSource {
  const T* pixels;
  std::ptrdiff_t step;
  ImageSize size;
  int channels;
  Border border;
  const T* borderValue;  // one for each channel
};

template <class T>
class GaussianRowPass {
 public:
  // The work row has room for a row of floats with the pixels that the taps reach on both sides.
  GaussianRowPass(const GaussianSource<T>& source, const FilterGaussianSpec* pSpec, float* workRow)
      : source_(source),
        taps_(pSpec->kernelSize),
        radius_(taps_ / 2),
        half_(GaussianHalfKernel(pSpec)),
        rowKernel_(GaussianKernelTable<float>[GaussianSizeClass(taps_)]),
        workRow_(workRow) {}

  // Row y may lie outside the image, in memory. It is one run or three: the outputs whose taps reach over an edge apart
  // from the rest. Seven taps need this, as their sums depend on where a run starts; float rows gain, as the middle is
  // not copied.
  void GaussianMiddleRow(int y, float* out) const {
    const T* const row = AddBytes(source_.pixels, y * source_.step);
    const int width = source_.size.width;
    const bool cut = width >= 2 * radius_ && (taps_ == 7 || std::is_same_v<T, float>);
    const int begin = cut && !source_.border.left ? radius_ : 0;
    const int end = cut && !source_.border.right ? width - radius_ : width;
    if (0 < begin) FilterRun(row, 0, begin, out);
    if (begin < end) FilterRun(row, begin, end, out);
    if (end < width) FilterRun(row, end, width, out);
  }

 private:
  void FilterRun(const T* row, int begin, int end, float* out) const {
    const int channels = source_.channels, count = (end - begin) * channels;
    out += begin * channels;
    const Taps taps = {Floats(row, begin - radius_, end + radius_), channels, taps_};
    rowKernel_(taps, half_, out, count, Groups(out, count, sizeof(T) == 1 ? 8 : 4), false);
  }

  // Pixels begin … end-1 of a row as floats.
  const float* Floats(const T* row, int begin, int end) const {
    const int first = source_.border.left ? begin : std::max(begin, 0);
    const int behind = source_.border.right ? end : std::min(end, source_.size.width);
    const T* const elements = row + first * source_.channels;
    const int count = (behind - first) * source_.channels;
    if constexpr (std::is_same_v<T, float>)
      if (first == begin && behind == end) return elements;

    float* out = workRow_;
    for (int x = begin; x < first; ++x) out = PutOutside(row, x, out);
    int i = 0;
    for (; i + 4 <= count; i += 4) _mm_storeu_ps(out + i, LoadLanes(elements + i));
    for (; i < count; ++i) out[i] = elements[i];
    out += count;
    for (int x = behind; x < end; ++x) out = PutOutside(row, x, out);
    return workRow_;
  }

  float* PutOutside(const T* row, int x, float* out) const {
    const Border& border = source_.border;
    const int index = BorderIndex(x, source_.size.width, border.kind, border.left, border.right);
    const T* const pixel = index == kBorderConstant ? source_.borderValue : row + index * source_.channels;
    for (int c = 0; c < source_.channels; ++c) *out++ = pixel[c];
    return out;
  }

  const GaussianSource<T> source_;
  const int taps_, radius_;
  const float* const half_;
  const GaussianRowKernel rowKernel_;
  float* const workRow_;
};

}  // namespace ryxcv
