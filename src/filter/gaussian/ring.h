// The loop of the Gaussian filter. Each source row is filtered once, horizontally, into a ring of as many float rows as
// the kernel has taps; a row of the result is the vertical sum of the ring. With 3 taps:
//
//   ring    [row -1] [row 0] [row 1]    gives row 0 of the result; then row 2 takes the place of row -1
//           [row  2] [row 0] [row 1]    gives row 1
#pragma once

#include <algorithm>

#include "border/border_index.h"
#include "core/check.h"
#include "core/memory.h"
#include "filter/gaussian/spec.h"
#include "filter/gaussian/symmetric_sum.h"

namespace ryxcv {

// The bytes of one row of the ring, and of the whole buffer: the ring, and a work row with room for the borders.
constexpr ByteCount GaussianRowBytes(int width, int channels) { return RoundUp(ByteCount(width) * channels * 4, 64); }
constexpr ByteCount GaussianRowRingSize(int width, int channels, int kernelSize) {
  const ByteCount taps = kernelSize;
  return (taps + 1) * GaussianRowBytes(width, channels) + taps * 12 + 64;
}

template <class T>
class GaussianRowRing {
 public:
  struct Source {
    const T* pixels;
    std::ptrdiff_t step;
    ImageSize size;
    int channels;
    Border border;
    const T* borderValue;
  };

  GaussianRowRing(const Source& source, const FilterGaussianSpec* pSpec, std::uint8_t* buffer)
      : source_(source),
        taps_(pSpec->kernelSize),
        radius_(taps_ / 2),
        half_(GaussianHalfKernel(pSpec)),
        stride_(GaussianRowBytes(source.size.width, source.channels).value() / sizeof(float)),
        rows_(reinterpret_cast<float*>(AlignUp(buffer, 64))),
        workRow_(rows_ + taps_ * stride_),
        rowKernel_(SymmetricSumFor<float>(taps_)) {}

  void Filter(T* dst, std::ptrdiff_t dstStep) {
    const SymmetricSumFunction<T> columnKernel = SymmetricSumFor<T>(taps_);
    const int count = source_.size.width * source_.channels;
    // Rows 0 … first: those above the image are often copies of them.
    for (int y = 0; y < radius_; ++y) AddRow(y);
    for (int y = -1; y >= -radius_; --y) AddRow(y);
    for (int y = 0; y < source_.size.height; ++y) {
      AddRow(y + radius_);
      T* const row = AddBytes(dst, y * dstStep);
      columnKernel({rows_, stride_, taps_, y % taps_}, half_, row, count,
                   Groups(std::is_same_v<T, float> ? static_cast<void*>(row) : rows_, count, 4));
    }
  }

 private:
  float* Slot(int y) const { return rows_ + (y + radius_) % taps_ * stride_; }

  // Puts row y into the ring, whatever stands there: an image row, or one outside by the border rule.
  void AddRow(int y) {
    const int row =
        BorderIndex(y, source_.size.height, source_.border.kind, source_.border.above, source_.border.below);
    const std::size_t bytes = sizeof(float) * source_.size.width * source_.channels;
    if (row == kBorderConstant)
      FillConstant(Slot(y));
    else if (firstHeld_ <= row && row < endHeld_)
      std::memcpy(Slot(y), Slot(row), bytes);
    else
      GaussianMiddleRow(row, Slot(y));

    if (y < firstHeld_)
      firstHeld_ = y;
    else
      endHeld_ = y + 1;
    firstHeld_ = std::max(firstHeld_, endHeld_ - taps_ + 1);
  }

  // A constant row is not filtered.
  void FillConstant(float* slot) const {
    for (int x = 0; x < source_.size.width; ++x)
      for (int c = 0; c < source_.channels; ++c) *slot++ = source_.borderValue[c];
  }

  // Filters an image row. The outputs whose taps reach over an edge are computed apart from the others.
  void GaussianMiddleRow(int y, float* slot) const {
    const T* const row = AddBytes(source_.pixels, y * source_.step);
    const int width = source_.size.width;
    const bool narrow = width < 2 * radius_;
    const int begin = narrow || source_.border.left ? 0 : radius_;
    const int end = narrow || source_.border.right ? width : width - radius_;
    if (0 < begin) FilterPixels(row, 0, begin, slot);
    if (begin < end) FilterPixels(row, begin, end, slot);
    if (end < width) FilterPixels(row, end, width, slot);
  }

  void FilterPixels(const T* row, int begin, int end, float* slot) const {
    const int count = (end - begin) * source_.channels;
    float* const out = slot + begin * source_.channels;
    rowKernel_({Floats(row, begin - radius_, end + radius_), source_.channels, taps_}, half_, out, count,
               Groups(out, count, sizeof(T) == 1 ? 8 : 4));
  }

  // Pixels begin … end-1 of a row as floats, with those outside by the border rule.
  const float* Floats(const T* row, int begin, int end) const {
    const int channels = source_.channels;
    const int first = source_.border.left ? begin : std::max(begin, 0);
    const int behind = source_.border.right ? end : std::min(end, source_.size.width);
    if constexpr (std::is_same_v<T, float>)
      if (first == begin && behind == end) return row + begin * channels;

    float* out = workRow_;
    for (int x = begin; x < first; ++x) out = PutOutside(row, x, out);
    for (int i = first * channels; i < behind * channels; ++i) *out++ = row[i];
    for (int x = behind; x < end; ++x) out = PutOutside(row, x, out);
    return workRow_;
  }

  float* PutOutside(const T* row, int x, float* out) const {
    const int index =
        BorderIndex(x, source_.size.width, source_.border.kind, source_.border.left, source_.border.right);
    const T* const pixel = index == kBorderConstant ? source_.borderValue : row + index * source_.channels;
    for (int c = 0; c < source_.channels; ++c) *out++ = pixel[c];
    return out;
  }

  const Source source_;
  const int taps_, radius_;
  const float* const half_;
  const std::ptrdiff_t stride_;  // in floats
  float* const rows_;
  float* const workRow_;
  const SymmetricSumFunction<float> rowKernel_;
  int firstHeld_ = 0, endHeld_ = 0;  // the rows that the ring holds
};

}  // namespace ryxcv
