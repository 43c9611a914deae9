/*
 * Checks a scaled subtraction of byte images, second minus first, against floating-point
 * arithmetic, then the order of its argument checks.
 */
#include "spare/subtract.h"

#include <gtest/gtest.h>

#include <cmath>

#include "support/image.h"

using namespace ryxcv;

TEST(Subtract, ScalesAndRoundsToEven) {
  Image<std::uint8_t> less(256, 2), more(256, 2), result(256, 2, 1, {.slack = 3});
  Fill(less, [](int x, int y, int) { return y == 0 ? 0 : x; });
  Fill(more, [](int x, int y, int) { return y == 0 ? x : 100; });
  for (int scaleFactor = -12; scaleFactor <= 12; ++scaleFactor) {
    SCOPED_TRACE(scaleFactor);
    ASSERT_EQ(SubtractImage8uSfs(less.data(), less.step(), more.data(), more.step(), result.data(), result.step(),
                                 result.size(), scaleFactor),
              StatusOk);
    Image<std::uint8_t> expected(256, 2);
    Fill(expected, [&](int x, int y, int) {
      // Negative differences become 0 before scaling. With a factor of 1, 3 gives 1.5 and rounds
      // to 2, while 5 gives 2.5 and also rounds to 2.
      return std::min(std::nearbyint(std::ldexp(std::max(more(x, y) - less(x, y), 0), -scaleFactor)), 255.0);
    });
    ExpectSame(result, expected);
  }
  // The empty size is wrong as well, but the null pointer is reported first.
  EXPECT_EQ(SubtractImage8uSfs(less.data(), 0, more.data(), 0, nullptr, 0, {}, 0), ErrNullPtr);
  EXPECT_EQ(SubtractImage8uSfs(less.data(), 0, more.data(), 0, result.data(), 0, {1, 0}, 0), ErrSize);
}
