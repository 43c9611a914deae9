// Random images with a mask, in all shapes that a statistic may meet: narrow and wide, with one or three channels, at
// odd addresses, and always at the edge of an unmapped page.
#pragma once

#include <array>
#include <functional>
#include <memory>

#include "support/image.h"

template <class T>
struct Sample {
  Image<T> a, b;
  Image<std::uint8_t> mask;
  int coi;

  Sample(ImageSize size, int channels, unsigned seed)
      : a(size.width, size.height, channels, Place(seed)),
        b(size.width, size.height, channels, Place(seed + 1)),
        mask(size.width, size.height, 1, {.slack = static_cast<int>(seed % 4), .guard = Guard(seed % 2)}),
        coi(1 + seed % channels) {
    FillRandom(mask, 0, 2, seed);
  }

  // The channel that the statistic takes.
  T A(int x, int y) const { return a(x, y, coi - 1); }
  T B(int x, int y) const { return b(x, y, coi - 1); }

  // Calls take(x, y) for the selected pixels, or for all.
  template <class Take>
  void ForPixels(bool masked, Take take) const {
    for (int y = 0; y < a.height(); ++y)
      for (int x = 0; x < a.width(); ++x)
        if (!masked || mask(x, y) != 0) take(x, y);
  }

 private:
  static Placement Place(unsigned seed) {
    return {.slack = static_cast<int>(seed % 5 * sizeof(T)),
            .misalignment = std::array{GuardedMemory::kTouching, 0, 4, 1}[seed % 4],
            .guard = Guard(seed / 4 % 2)};
  }
};

// Calls test(sample) for many sizes, with elements from low to high.
template <class T, class Test>
void ForSamples(int channels, T low, T high, Test test) {
  unsigned seed = 0;
  for (const int width : {1, 2, 3, 4, 5, 7, 8, 9, 12, 15, 16, 17, 31, 32, 33, 47, 50, 70})
    for (const int height : {1, 2, 3, 6}) {
      ++seed;
      SCOPED_TRACE(testing::Message() << width << "x" << height << "x" << channels << ", seed " << seed);
      Sample<T> sample({width, height}, channels, seed);
      FillRandom(sample.a, low, high, seed);
      FillRandom(sample.b, low, high, seed + 1);
      test(sample);
      if (testing::Test::HasFailure()) return;
    }
}
