// Random images with a mask, in all shapes that a statistic may meet: narrow and wide, with one or three channels, at
// odd addresses, and always at the edge of an unmapped page. And floats that are added up in lanes, one by one.
#pragma once

#include <array>
#include <initializer_list>

#include "support/image.h"

template <class T>
struct Sample {
  Image<T> a, b;
  Image<std::uint8_t> mask;
  int coi;

  Sample(ImageSize size, int channels, std::mt19937 random)
      : a(size.width, size.height, channels, Place<T>(size.width * channels, random)),
        b(size.width, size.height, channels, Place<T>(size.width * channels, random)),
        mask(size.width, size.height, 1, Place<std::uint8_t>(size.width, random)),
        coi(1 + random() % channels) {
    FillRandom(mask, 0, 2, random());
  }

  int width() const { return a.width(); }
  int height() const { return a.height(); }
  int channels() const { return a.channels(); }

  // The elements of the channel of interest.
  T A(int x, int y) const { return a(x, y, coi - 1); }
  T B(int x, int y) const { return b(x, y, coi - 1); }
  bool Selected(int x, int y) const { return mask(x, y) != 0; }

 private:
  // The rows of every other image start at multiples of 16 bytes, or all as far behind them as its first one.
  template <class Element>
  static Placement Place(int elements, std::mt19937& random) {
    const int bytes = elements * static_cast<int>(sizeof(Element)), slack = random() % 5 * sizeof(Element);
    return {.slack = random() % 2 ? -bytes & 15 : slack,
            .misalignment = std::array{0, 0, 4, 8, 1, GuardedMemory::kTouching}[random() % 6],
            .guard = random() % 2 ? Guard::After : Guard::Before};
  }
};

// Calls test(sample) for many sizes, with one and with three channels.
template <class T, class Test>
void ForSamples(T low, T high, Test test, std::initializer_list<ImageSize> moreSizes = {}) {
  unsigned seed = 0;
  const auto run = [&](ImageSize size) {
    for (const int channels : {1, 3}) {
      ++seed;
      SCOPED_TRACE(testing::Message() << size.width << "x" << size.height << "x" << channels << ", seed " << seed);
      Sample<T> sample(size, channels, std::mt19937(seed));
      FillRandom(sample.a, low, high, seed);
      FillRandom(sample.b, low, high, seed + 1);
      if (!testing::Test::HasFailure()) test(sample);
    }
  };
  for (const int width : {1, 2, 3, 4, 5, 7, 8, 9, 12, 15, 16, 17, 24, 31, 33, 47, 50, 70, 131})
    for (const int height : {1, 2, 3, 5, 6}) run({width, height});
  for (const ImageSize size : moreSizes) run(size);
}

// The four layouts of a statistic of one image.
template <class T, class... Result>
struct Layouts {
  Status(RYXCV_CALL* c1r)(const T*, int, ImageSize, Result*...);
  Status(RYXCV_CALL* c3cr)(const T*, int, ImageSize, int, Result*...);
  Status(RYXCV_CALL* c1mr)(const T*, int, const std::uint8_t*, int, ImageSize, Result*...);
  Status(RYXCV_CALL* c3cmr)(const T*, int, const std::uint8_t*, int, ImageSize, int, Result*...);

  Status operator()(const Sample<T>& s, bool masked, Result*... results) const {
    const T* const a = s.a.data();
    const std::uint8_t* const mask = s.mask.data();
    const int step = s.a.step(), maskStep = s.mask.step();
    if (s.channels() == 1)
      return masked ? c1mr(a, step, mask, maskStep, s.a.size(), results...) : c1r(a, step, s.a.size(), results...);
    return masked ? c3cmr(a, step, mask, maskStep, s.a.size(), s.coi, results...)
                  : c3cr(a, step, s.a.size(), s.coi, results...);
  }
};

// Four sums.
struct PlainLanes {
  float lane[4] = {};

  float Total() const { return (lane[0] + lane[2]) + (lane[1] + lane[3]); }
};

// Calls add(x, y, lane) for the pixels from `first` on, in the order in which they are added: whole blocks four by
// four, with the rows taking turns, then the others one by one.
template <class Add>
void PlainWalk(int first, int width, int block, int single, std::initializer_list<int> rows, Add add) {
  const int whole = first + (width - first) / block * block;
  for (int x = first; x < whole; x += 4)
    for (const int y : rows)
      for (int lane = 0; lane < 4; ++lane) add(x + lane, y, lane);
  for (int x = whole; x < width; ++x)
    for (const int y : rows) add(x, y, single);
}
