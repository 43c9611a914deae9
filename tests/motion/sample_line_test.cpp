/*
 * Walks lines across small images and checks which pixels the sampling functions copy. Line runs
 * the 8-bit function on a picture whose values name their places, so that the expected lists read
 * as routes. TestChannels repeats one vertical walk on random pixels of each type, with one and
 * three channels, and then checks in which order bad arguments are refused.
 */
#include "ryxcv/sample_line.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <vector>

#include "support/image.h"

// Each pixel of the source holds its own place: 10 * row + column.
static std::vector<int> Line(ImagePoint from, ImagePoint to) {
  Image<std::uint8_t> source(8, 6);
  Fill(source, [](int x, int y, int) { return 10 * y + x; });
  // One pixel for each step along the longer side, plus the first: {0, 0} to {5, 2} needs 5 + 1 =
  // 6, a single point 1.
  Image<std::uint8_t> line(std::max(std::abs(to.x - from.x), std::abs(to.y - from.y)) + 1, 1);
  EXPECT_EQ(ryxiSampleLine_8u_C1R(source.data(), source.step(), source.size(), line.data(), from, to), StatusOk);
  return {line.data(), line.data() + line.width()};
}

TEST(SampleLine, FollowsTheLongerSide) {
  using Pixels = std::vector<int>;
  EXPECT_EQ(Line({3, 2}, {3, 2}), (Pixels{23}));
  EXPECT_EQ(Line({4, 0}, {0, 0}), (Pixels{4, 3, 2, 1, 0}));
  EXPECT_EQ(Line({0, 0}, {3, 3}), (Pixels{0, 11, 22, 33}));
  // The row moves by 2 / 5 per column: 0, 0.4, 0.8, 1.2, 1.6, 2 become 0, 0, 1, 1, 2, 2.
  EXPECT_EQ(Line({0, 0}, {5, 2}), (Pixels{0, 1, 12, 13, 24, 25}));
  EXPECT_EQ(Line({7, 1}, {5, 5}), (Pixels{17, 27, 36, 46, 55}));
  // Halfway between two pixels, the one towards the first point.
  EXPECT_EQ(Line({0, 0}, {2, 1}), (Pixels{0, 1, 12}));
  EXPECT_EQ(Line({2, 1}, {0, 0}), (Pixels{12, 11, 0}));
  EXPECT_EQ(Line({0, 0}, {1, 2}), (Pixels{0, 10, 21}));
}

template <class T>
using Sampler = Status(RYXCV_CALL*)(const T*, int, ImageSize, T*, ImagePoint, ImagePoint);

template <class T>
static void TestChannels(Sampler<T> one, Sampler<T> three, Status oddStep) {
  for (const int channels : {1, 3}) {
    Image<T> source(7, 9, channels), line(8, 1, channels), expected(8, 1, channels);
    FillRandom(source, 0, 200);
    const auto sample = channels == 1 ? one : three;
    EXPECT_EQ(sample(source.data(), source.step(), source.size(), line.data(), {5, 8}, {5, 1}), StatusOk);
    Fill(expected, [&](int x, int, int c) { return source(5, 8 - x, c); });
    ExpectSame(line, expected);

    // The size given is one row shorter than the source, so row 8 is out of range but still in
    // memory.
    const auto status = [&](int step, ImagePoint from, ImagePoint to) {
      return sample(source.data(), step, {7, 8}, line.data(), from, to);
    };
    // The first three calls break later rules too, which fixes the order: null, size, step, range.
    EXPECT_EQ(sample(nullptr, 0, {}, line.data(), {}, {}), ErrNullPtr);
    EXPECT_EQ(sample(source.data(), 0, {7, 0}, line.data(), {}, {}), ErrSize);
    EXPECT_EQ(status(source.step() - 1, {7, 0}, {}), ErrStep);
    EXPECT_EQ(status(source.step() + 1, {0, 0}, {}), oddStep);
    for (const ImagePoint outside : {ImagePoint{7, 0}, {0, 8}, {-1, 0}, {0, -1}}) {
      EXPECT_EQ(status(source.step(), outside, {0, 0}), ErrOutOfRange);
      EXPECT_EQ(status(source.step(), {0, 0}, outside), ErrOutOfRange);
    }
  }
}

TEST(SampleLine, CopiesPixelsOfAllKinds) {
  TestChannels<std::uint8_t>(ryxiSampleLine_8u_C1R, ryxiSampleLine_8u_C3R, StatusOk);
  TestChannels<std::uint16_t>(ryxiSampleLine_16u_C1R, ryxiSampleLine_16u_C3R, ErrStepMultiple);
  TestChannels<float>(ryxiSampleLine_32f_C1R, ryxiSampleLine_32f_C3R, ErrStepMultiple);
}
