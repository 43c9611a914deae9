// Images for tests. An Image ends (or starts) at an unmapped page, and nobody may write between its rows:
//
//   Image<float> source(7, 5, 3);              // 7x5 pixels, three channels, rows directly behind one another
//   Image<float> result(7, 5, 3, {.slack = 8, .misalignment = 4});
//   FillRandom(source, -1.0f, 1.0f);
//   ryxiSomething_32f_C3R(source.data(), source.step(), result.data(), result.step(), result.size());
//   ExpectSame(result, expected);              // "first difference at row 2, column 6, channel 0: 0.25 instead of 0.5"
//
// For borders that lie in memory, make the Image larger than the region and pass `&image(left, top)`.
#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <random>
#include <type_traits>
#include <utility>

#include "guarded_memory.h"
#include "ryxcv/types.h"

struct Placement {
  int slack = 0;                                // bytes between the end of a row and the start of the next
  int misalignment = GuardedMemory::kTouching;  // of the first pixel, in bytes from a multiple of 16
  Guard guard = Guard::After;
};

template <class T>
class Image {
 public:
  explicit Image(int width, int height, int channels = 1, Placement place = {})
      : size_{width, height},
        channels_(channels),
        step_(width * channels * static_cast<int>(sizeof(T)) + place.slack),
        memory_(static_cast<std::size_t>(step_) * height - place.slack, place.misalignment, place.guard) {
    for (int y = 0; y + 1 < height; ++y) std::memset(rowEnd(y), GuardedMemory::kPattern, place.slack);
  }
  ~Image() {
    const int slack = step_ - size_.width * channels_ * static_cast<int>(sizeof(T));
    for (int y = 0; y + 1 < size_.height; ++y)
      for (int i = 0; i < slack; ++i)
        if (rowEnd(y)[i] != GuardedMemory::kPattern) {
          ADD_FAILURE() << "a byte was written " << i << " bytes behind the end of row " << y;
          return;
        }
  }

  T* data() { return row(0); }
  const T* data() const { return row(0); }
  T* row(int y) { return reinterpret_cast<T*>(memory_.data() + static_cast<std::ptrdiff_t>(y) * step_); }
  const T* row(int y) const { return const_cast<Image*>(this)->row(y); }
  T& operator()(int x, int y, int channel = 0) { return row(y)[x * channels_ + channel]; }
  const T& operator()(int x, int y, int channel = 0) const { return row(y)[x * channels_ + channel]; }

  ImageSize size() const { return size_; }
  int width() const { return size_.width; }
  int height() const { return size_.height; }
  int channels() const { return channels_; }
  int step() const { return step_; }

 private:
  std::uint8_t* rowEnd(int y) {
    return memory_.data() + static_cast<std::ptrdiff_t>(y) * step_ +
           static_cast<std::ptrdiff_t>(size_.width) * channels_ * sizeof(T);
  }

  ImageSize size_;
  int channels_, step_;
  GuardedMemory memory_;
};

// Sets every element to value(x, y, channel).
template <class T, class Value>
void Fill(Image<T>& image, Value value) {
  for (int y = 0; y < image.height(); ++y)
    for (int x = 0; x < image.width(); ++x)
      for (int c = 0; c < image.channels(); ++c) image(x, y, c) = static_cast<T>(value(x, y, c));
}

// Values from low to high, the same in every run.
template <class T>
void FillRandom(Image<T>& image, std::type_identity_t<T> low, std::type_identity_t<T> high, unsigned seed = 1) {
  std::mt19937 random(seed);
  const double range = static_cast<double>(high) - static_cast<double>(low) + (std::is_integral_v<T> ? 1 : 0);
  Fill(image, [&](int, int, int) {
    const double value = static_cast<double>(low) + range * (random() / 4294967296.0);
    return std::is_integral_v<T> ? std::floor(value) : value;
  });
}

// Whether two values have the same bits. Any two NaNs are the same.
template <class T>
bool SameBits(T a, T b) {
  return std::memcmp(&a, &b, sizeof(T)) == 0 || (a != a && b != b);
}

template <class T>
void ExpectSame(const Image<T>& actual, const Image<T>& expected) {
  for (int y = 0; y < expected.height(); ++y)
    for (int x = 0; x < expected.width(); ++x)
      for (int c = 0; c < expected.channels(); ++c)
        if (!SameBits(actual(x, y, c), expected(x, y, c))) {
          ADD_FAILURE() << "first difference at row " << y << ", column " << x << ", channel " << c << ": "
                        << std::hexfloat << +actual(x, y, c) << " instead of " << +expected(x, y, c);
          return;
        }
}
