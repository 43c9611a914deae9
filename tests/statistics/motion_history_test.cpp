/*
 * Checks the in-place update of a motion history: pixels under a nonzero silhouette get the
 * current time, others fall to 0 once they lie further back than the duration, and the rest stay.
 * TestHistory compares each element type with a one-line rule over many widths and steps; a second
 * test fixes the order of argument errors.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "ryxcv/accumulate.h"
#include "support/image.h"

static constexpr float kNan = std::numeric_limits<float>::quiet_NaN();

template <class T>
using Update = Status(RYXCV_CALL*)(const T*, int, float*, int, ImageSize, float, float);

// All pairs of a silhouette's element and a time, each in every lane and at the end of a row.
template <class T>
static void TestHistory(Update<T> update, std::initializer_list<T> elements) {
  const float now = 100, times[] = {0, 89, 90, std::nextafter(90.0f, 0.0f), 99, 100, 101, -0.0f, -5, kNan};
  // A duration of 10 puts the limit at 90: 90 stays, the next float below it goes. Comparisons
  // with NaN are false, so a NaN time is kept, and a NaN duration forgets nothing.
  for (const float duration : {10.0f, 0.0f, kNan})
    for (int width = 1; width < 24; ++width) {
      SCOPED_TRACE(testing::Message() << "duration " << duration << ", width " << width);
      Image<T> silhouette(width, 30, 1, {.slack = 4 * (width % 3)});
      Image<float> history(width, 30, 1, {.slack = 4 * (width % 2), .misalignment = width % 4}), expected(width, 30);
      Fill(silhouette, [&](int x, int y, int) { return elements.begin()[(x + y) % elements.size()]; });
      // With three elements, the 30 rows of each column hold all 3 * 10 pairs: the element changes
      // with every row, the time with every third.
      Fill(history, [&](int x, int y, int) { return times[(x + y / elements.size()) % std::size(times)]; });
      // Must come before the update, which overwrites the times read here.
      Fill(expected, [&](int x, int y, int) {
        const float time = history(x, y);
        return silhouette(x, y) != 0 ? now : time < now - duration ? 0 : time;
      });
      EXPECT_EQ(
          update(silhouette.data(), silhouette.step(), history.data(), history.step(), history.size(), now, duration),
          StatusOk);
      ExpectSame(history, expected);
    }
}

TEST(MotionHistory, StampsAndForgets) {
  TestHistory<std::uint8_t>(ryxiUpdateMotionHistory_8u32f_C1IR, {0, 1, 255});
  TestHistory<std::uint16_t>(ryxiUpdateMotionHistory_16u32f_C1IR, {0, 256, 65535});
  TestHistory<float>(ryxiUpdateMotionHistory_32f_C1IR, {0, -0.0f, kNan, -1, 1e-30f});
}

TEST(MotionHistory, ChecksArgumentsInOrder) {
  Image<float> image(10, 4);
  float* const history = image.data();
  const auto* const words = reinterpret_cast<const std::uint16_t*>(history);
  const auto check = [&](int silhouetteStep, int historyStep, ImageSize size, float duration) {
    return ryxiUpdateMotionHistory_16u32f_C1IR(words, silhouetteStep, history, historyStep, size, 1, duration);
  };
  EXPECT_EQ(ryxiUpdateMotionHistory_32f_C1IR(nullptr, 0, history, 0, {}, 1, -1), ErrNullPtr);
  // Rows need 20 bytes of silhouette and 40 of history. Too short a step is reported before one
  // that is no multiple of its element, and the negative duration comes last.
  EXPECT_EQ(check(1, 1, {10, 0}, -1), ErrSize);
  EXPECT_EQ(check(19, 42, {10, 4}, -1), ErrStep);
  EXPECT_EQ(check(21, 39, {10, 4}, -1), ErrStep);
  EXPECT_EQ(check(21, 40, {10, 4}, -1), ErrStepMultiple);
  EXPECT_EQ(check(20, 42, {10, 4}, -1), ErrStepMultiple);
  EXPECT_EQ(check(20, 40, {10, 4}, -1), ErrOutOfRange);
}
