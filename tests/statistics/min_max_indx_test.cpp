/*
 * Checks the search for an image's smallest and largest pixels and the places where they first
 * occur, against a plain scan. TestSearch runs the functions of one element type on each sample,
 * with and without the mask and with all 16 choices of output pointers, and compares status and
 * results. Hand-written pixels then settle infinities, NaNs and signed zeros, and a last test pins
 * down which argument error is reported first.
 */
#include <gtest/gtest.h>

#include <limits>

#include "ryxcv/statistics.h"
#include "sample.h"

namespace {

template <class T>
using MinMaxIndx = Layouts<T, float, float, ImagePoint, ImagePoint>;
const MinMaxIndx<std::uint8_t> kMinMaxIndx8u = {ryxiMinMaxIndx_8u_C1R, ryxiMinMaxIndx_8u_C3CR, ryxiMinMaxIndx_8u_C1MR,
                                                ryxiMinMaxIndx_8u_C3CMR};
const MinMaxIndx<std::uint16_t> kMinMaxIndx16u = {ryxiMinMaxIndx_16u_C1R, ryxiMinMaxIndx_16u_C3CR,
                                                  ryxiMinMaxIndx_16u_C1MR, ryxiMinMaxIndx_16u_C3CMR};
const MinMaxIndx<float> kMinMaxIndx32f = {ryxiMinMaxIndx_32f_C1R, ryxiMinMaxIndx_32f_C3CR, ryxiMinMaxIndx_32f_C1MR,
                                          ryxiMinMaxIndx_32f_C3CMR};

struct Extremes {
  float minimum = 0, maximum = 0;
  ImagePoint first = {0, 0}, last = {0, 0};  // of the minimum, of the maximum
  // Plain float equality: 0 and -0 count as the same extreme, while a NaN in either one would make
  // the comparison fail.
  bool operator==(const Extremes& b) const {
    return minimum == b.minimum && maximum == b.maximum && first.x == b.first.x && first.y == b.first.y &&
           last.x == b.last.x && last.y == b.last.y;
  }
};
std::ostream& operator<<(std::ostream& out, const Extremes& e) {
  return out << e.minimum << " at " << e.first.x << "," << e.first.y << ", " << e.maximum << " at " << e.last.x << ","
             << e.last.y;
}

// A plain search. NaNs are passed over.
template <class T>
bool PlainSearch(const Sample<T>& sample, bool masked, Extremes& found) {
  // Until a first pixel counts, the zeros in found mean nothing, so this flag makes that pixel
  // both minimum and maximum.
  bool any = false;
  for (int y = 0; y < sample.height(); ++y)
    for (int x = 0; x < sample.width(); ++x) {
      const float value = sample.A(x, y);
      if ((masked && !sample.Selected(x, y)) || value != value) continue;
      // Strict comparisons keep the earliest position in row order: of two equal 9s, the second
      // replaces nothing.
      if (!any || value < found.minimum) found.minimum = value, found.first = {x, y};
      if (!any || value > found.maximum) found.maximum = value, found.last = {x, y};
      any = true;
    }
  return any;
}

// With all choices of outputs. What isn't asked for, or isn't covered by the search, keeps its 77.
template <class T>
void TestSearch(const MinMaxIndx<T>& minMaxIndx, T low, T high) {
  ForSamples<T>(low, high, [&](const Sample<T>& sample) {
    for (const bool masked : {false, true})
      for (int outputs = 0; outputs < 16; ++outputs) {
        // found starts as zeros, so an empty selection expects 0 at 0,0 in the outputs asked for,
        // not 77.
        Extremes found, actual = {77, 77, {77, 77}, {77, 77}}, expected = actual;
        const bool any = PlainSearch(sample, masked, found);
        const bool min = outputs & 1, max = outputs & 2, minAt = outputs & 4, maxAt = outputs & 8;
        if (min) expected.minimum = found.minimum;
        if (max) expected.maximum = found.maximum;
        // Without a mask, the place of the minimum is left alone if only the maximum's value was
        // asked for: outputs 6 (max and minAt) keeps 77, while 4 (minAt alone) and 12 (both
        // places) fill it. The place of the maximum always needs its value too, so 12 leaves that
        // one at 77.
        if (minAt && (masked || min || !max)) expected.first = found.first;
        if (maxAt && (masked || max)) expected.last = found.last;
        const Status status =
            minMaxIndx(sample, masked, min ? &actual.minimum : nullptr, max ? &actual.maximum : nullptr,
                       minAt ? &actual.first : nullptr, maxAt ? &actual.last : nullptr);
        // Only masked calls can warn, and they do so even for a good selection if no output was
        // asked for.
        EXPECT_EQ(status, masked && (!any || outputs == 0) ? WarnEmptyMask : StatusOk);
        EXPECT_EQ(actual, expected) << "outputs " << outputs << (masked ? ", masked" : "");
      }
  });
}

TEST(MinMaxIndx, FindsFirstPositions) {
  TestSearch<std::uint8_t>(kMinMaxIndx8u, 0, 255);
  TestSearch<std::uint8_t>(kMinMaxIndx8u, 254, 255);
  TestSearch<std::uint8_t>(kMinMaxIndx8u, 0, 0);
  TestSearch<std::uint16_t>(kMinMaxIndx16u, 0, 65535);
  TestSearch<std::uint16_t>(kMinMaxIndx16u, 65535, 65535);
  TestSearch<float>(kMinMaxIndx32f, -1, 1);
}

TEST(MinMaxIndx, OrdersAllFloats) {
  const float infinity = std::numeric_limits<float>::infinity(), nan = std::numeric_limits<float>::quiet_NaN();
  // Width 1 stacks the pixels in a column, so the second one is at 0,1.
  const auto search = [](std::initializer_list<float> pixels, int width = 1) {
    Extremes found;
    EXPECT_EQ(ryxiMinMaxIndx_32f_C1R(pixels.begin(), 4 * width, {width, static_cast<int>(pixels.size()) / width},
                                     &found.minimum, &found.maximum, &found.first, &found.last),
              StatusOk);
    return found;
  };
  EXPECT_EQ(search({1, nan, 5}), (Extremes{1, 5, {0, 0}, {0, 2}}));
  EXPECT_EQ(search({1, 9, 9, 9, nan, 9, 9, 9, 5}, 9), (Extremes{1, 9, {0, 0}, {1, 0}}));
  EXPECT_EQ(search({0.0f, -0.0f, 0.0f}), (Extremes{0, 0, {0, 0}, {0, 0}}));
  EXPECT_EQ(search({-infinity, infinity, -infinity}), (Extremes{-infinity, infinity, {0, 0}, {0, 1}}));
  EXPECT_EQ(search({nan, infinity, infinity}), (Extremes{infinity, infinity, {0, 1}, {0, 1}}));
  EXPECT_EQ(search({nan, nan}), (Extremes{infinity, -infinity, {-1, 0}, {-1, 0}}));
}

TEST(MinMaxIndx, ChecksArgumentsInOrder) {
  const Sample<float> sample({10, 4}, 3, std::mt19937());
  const float* const image = sample.a.data();
  const std::uint8_t* const mask = sample.mask.data();
  float minimum = 77;
  const auto call = [&](int step, int maskStep, ImageSize size, int coi) {
    return ryxiMinMaxIndx_32f_C3CMR(image, step, mask, maskStep, size, coi, &minimum, nullptr, nullptr, nullptr);
  };
  EXPECT_EQ(ryxiMinMaxIndx_8u_C1R(nullptr, 0, {}, &minimum, nullptr, nullptr, nullptr), ErrNullPtr);
  EXPECT_EQ(ryxiMinMaxIndx_32f_C1MR(image, 0, nullptr, 0, {}, &minimum, nullptr, nullptr, nullptr), ErrNullPtr);
  EXPECT_EQ(call(1, 1, {0, 4}, 0), ErrSize);
  // A row is 10 pixels of 3 floats, 120 bytes. So 119 is too short, while 121 is long enough but
  // no multiple of 4, which is reported only once the mask's step is found long enough too.
  EXPECT_EQ(call(119, 10, {10, 4}, 0), ErrStep);
  EXPECT_EQ(call(121, 9, {10, 4}, 0), ErrStep);
  EXPECT_EQ(call(121, 10, {10, 4}, 0), ErrStepMultiple);
  EXPECT_EQ(call(120, 10, {10, 4}, 0), ErrChannelOfInterest);
  EXPECT_EQ(minimum, 77);
}

}  // namespace
