// The loop of the Gaussian filter. Each source row is filtered once, horizontally, into a ring of as many float rows as
// the kernel has taps; a row of the result is the vertical sum of the ring. With 3 taps:
//
//   ring    [row -1] [row 0] [row 1]    gives row 0 of the result; then row 2 takes the place of row -1
//           [row  2] [row 0] [row 1]    gives row 1
#pragma once

#include <algorithm>
#include <cstring>
#include <type_traits>

#include "core/check.h"
#include "filter/gaussian/row_pass.h"

namespace ryxcv {

// The bytes of one row of the ring, and of the whole buffer: the ring and the work row of the horizontal pass.
constexpr ByteCount GaussianRowBytes(int width, int channels) { return RoundUp(ByteCount(width) * channels * 4, 64); }
constexpr ByteCount GaussianRowRingSize(int width, int channels, int kernelSize) {
  const ByteCount taps = kernelSize;
  return (taps + 1) * GaussianRowBytes(width, channels) + taps * 12 + 64;
}

template <class T>
class GaussianRowRing {
 public:
  GaussianRowRing(const Source<T>& source, const FilterGaussianSpec* pSpec, std::uint8_t* pBuffer)
      : source_(source),
        taps_(pSpec->kernelSize),
        radius_(taps_ / 2),
        half_(GaussianHalfKernel(pSpec)),
        stride_(GaussianRowBytes(source.size.width, source.channels).value() / sizeof(float)),
        slots_(reinterpret_cast<float*>(AlignUp(pBuffer, 64))),
        rowPass_(source, pSpec, slots_ + taps_ * stride_) {}

  // Writes the result. A stream passes by the cache.
  void Filter(T* pDst, std::ptrdiff_t dstStep, bool stream) {
    const GaussianColumnKernel<T> columnKernel = GaussianKernelTable<T>[GaussianSizeClass(taps_)];
    const int count = source_.size.width * source_.channels;
    // Floats gain nothing.
    const bool both = !std::is_same_v<T, float> && taps_ <= 5 && count >= 16;
    const auto bothKernel = taps_ == 3 ? SymmetricSumBoth<3, T> : SymmetricSumBoth<5, T>;
    GaussianTopRows();
    for (std::ptrdiff_t y = 0; y < source_.size.height; ++y) {
      const std::ptrdiff_t newest = y + radius_;
      const TapPlaces down = {slots_, stride_, taps_, static_cast<int>(y % taps_)};
      T* const row = AddBytes(pDst, y * dstStep);
      if (both && newest < source_.size.height) {
        bothKernel(rowPass_.Taps(newest, 0, source_.size.width), Slot(newest), down, half_, row, count, stream);
        Hold(newest);
      } else {
        AddRow(newest);
        // Sums of integers are grouped as if the result were a row of the ring.
        const Groups groups(std::is_same_v<T, float> ? static_cast<void*>(row) : slots_, count, 4);
        columnKernel(down, half_, row, count, groups, stream);
      }
    }
  }

 private:
  float* Slot(std::ptrdiff_t y) const { return slots_ + (y + radius_) % taps_ * stride_; }

  // All rows that the first result needs but for the last. Those above the image come second, as most are copies.
  void GaussianTopRows() {
    for (int y = 0; y < radius_; ++y) AddRow(y);
    for (int y = -1; y >= -radius_; --y) AddRow(y);
  }

  // Puts row y into the ring, inside the image or outside.
  void AddRow(std::ptrdiff_t y) {
    const Border& border = source_.border;
    const std::ptrdiff_t row = BorderIndex(y, source_.size.height, border.kind, border.above, border.below);
    if (row == kBorderConstant)
      FillConstant(Slot(y));
    else if (firstHeld_ <= row && row < endHeld_)
      std::memcpy(Slot(y), Slot(row), sizeof(float) * source_.size.width * source_.channels);
    else
      rowPass_.GaussianMiddleRow(row, Slot(y));
    Hold(y);
  }

  // Row y is in the ring now.
  void Hold(std::ptrdiff_t y) {
    firstHeld_ = std::min(firstHeld_, y);
    endHeld_ = std::max(endHeld_, y + 1);
    // The next row takes the place of the oldest.
    firstHeld_ = std::max(firstHeld_, endHeld_ - taps_ + 1);
  }

  // Constants above and below the image are not filtered.
  void FillConstant(float* slot) const {
    for (int x = 0; x < source_.size.width; ++x)
      for (int c = 0; c < source_.channels; ++c) *slot++ = source_.borderPixel[c];
  }

  const Source<T> source_;
  const int taps_, radius_;
  const float* const half_;
  const std::ptrdiff_t stride_;  // floats from one row of the ring to the next
  float* const slots_;
  const GaussianRowPass<T> rowPass_;
  std::ptrdiff_t firstHeld_ = 0, endHeld_ = 0;  // the rows that the ring holds
};

}  // namespace ryxcv
