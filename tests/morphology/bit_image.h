// Images of bits for tests. A pixel of an Image<std::uint8_t>, 0 or 1, stands for one of their pixels.
#pragma once

#include <climits>
#include <utility>

#include "support/image.h"

// The first pixel is `first` bits behind the start of each row. The bits beside the pixels hold a pattern.
class BitImage {
 public:
  BitImage(ImageSize size, int first, Guard guard = Guard::After)
      : size_(size),
        first_(first),
        step_((first + size.width + 7) / 8),
        memory_(static_cast<std::size_t>(step_) * size.height, GuardedMemory::kTouching, guard) {
    std::memset(memory_.data(), GuardedMemory::kPattern, memory_.size());
  }
  BitImage(const Image<std::uint8_t>& pixels, int first, Guard guard = Guard::After)
      : BitImage(pixels.size(), first, guard) {
    for (int y = 0; y < size_.height; ++y)
      for (int x = 0; x < size_.width; ++x)
        if (pixels(x, y) != Pixel(x, y)) row(y)[(first_ + x) / 8] ^= 1 << (first_ + x) % 8;
  }

  std::uint8_t* row(int y) const { return memory_.data() + static_cast<std::ptrdiff_t>(y) * step_; }
  int step() const { return step_; }
  int first() const { return first_; }

  // A byte and the place of a pixel behind it. With `far`, the place is as large as it can be.
  std::pair<std::uint8_t*, int> At(int x, int y, bool far) const {
    const int place = first_ + x, bytes = far ? INT_MAX / 8 - place / 8 : 0;
    return {row(y) - bytes, place + 8 * bytes};
  }

  void Unpack(Image<std::uint8_t>& pixels) const {
    Fill(pixels, [this](int x, int y, int) { return Pixel(x, y); });
    for (int y = 0; y < size_.height; ++y)
      for (int bit = 0; bit < 8 * step_; ++bit) {
        const bool isPixel = first_ <= bit && bit < first_ + size_.width;
        if (isPixel || Pixel(bit - first_, y) == (GuardedMemory::kPattern >> bit % 8 & 1)) continue;
        ADD_FAILURE() << "bit " << bit << " of row " << y << " was written, beside the image";
        return;
      }
  }

 private:
  int Pixel(int x, int y) const { return row(y)[(first_ + x) / 8] >> (first_ + x) % 8 & 1; }

  ImageSize size_;
  int first_, step_;
  GuardedMemory memory_;
};
