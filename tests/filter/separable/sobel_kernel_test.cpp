/*
 * Checks the kernels that ryxiGenSobelKernel_16s and its 32f twin write: their taps, sign,
 * wrapping and refusals. The two helpers make a kernel and expect StatusOk, so a refused call
 * fails the test that asked for it. One table of whole numbers serves both types.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "ryxcv/filter_separable.h"

static std::vector<std::int16_t> Kernel16s(int length, int order, int sign = 1) {
  std::vector<std::int16_t> taps(length);
  EXPECT_EQ(ryxiGenSobelKernel_16s(taps.data(), length, order, sign), StatusOk);
  return taps;
}

static std::vector<float> Kernel32f(int length, int order, int sign = 1) {
  std::vector<float> taps(length);
  EXPECT_EQ(ryxiGenSobelKernel_32f(taps.data(), length, order, sign), StatusOk);
  return taps;
}

// A kernel of n taps is (1 + z)^(n - 1 - order) times (z - 1)^order: for 7 taps and order 1, the
// taps 1 5 10 10 5 1 times -1 1 give -1 -4 -5 0 5 4 1.
TEST(SobelKernel, HasTheStatedTaps) {
  const struct {
    int order;
    std::vector<std::int16_t> taps;
  } cases[] = {{0, {1}},
               {0, {1, 2, 1}},
               {1, {-1, 0, 1}},
               {2, {1, -2, 1}},
               {0, {1, 4, 6, 4, 1}},
               {3, {-1, 2, 0, -2, 1}},
               {4, {1, -4, 6, -4, 1}},
               {1, {-1, -4, -5, 0, 5, 4, 1}},
               {2, {1, 2, -1, -4, -1, 2, 1}}};
  for (const auto& [order, taps] : cases) {
    const int length = static_cast<int>(taps.size());
    EXPECT_EQ(Kernel16s(length, order), taps);
    EXPECT_EQ(Kernel32f(length, order), std::vector<float>(taps.begin(), taps.end()));
  }
}

TEST(SobelKernel, NegatesAndWraps) {
  EXPECT_EQ(Kernel16s(3, 1, -1), (std::vector<std::int16_t>{1, 0, -1}));
  // The middle tap is a zero whose sign bit shows the negation; a sign of 0 doesn't negate.
  EXPECT_TRUE(std::signbit(Kernel32f(3, 1, -1)[1]));
  EXPECT_FALSE(std::signbit(Kernel32f(3, 1, 0)[1]));
  EXPECT_EQ(Kernel16s(19, 0)[9], -16916);  // 48620
  EXPECT_EQ(Kernel32f(19, 0)[9], 48620);
}

TEST(SobelKernel, RefusesBadArguments) {
  const std::int16_t untouched = 77;
  std::int16_t tap = untouched;
  EXPECT_EQ(ryxiGenSobelKernel_16s(nullptr, 0, 0, 1), ErrNullPtr);
  // Lengths must be odd and positive, and orders end at length - 1, so 3 taps refuse order 3.
  const int cases[][2] = {{0, 0}, {-1, 0}, {4, 0}, {3, -1}, {3, 3}};
  for (const auto& [length, order] : cases) EXPECT_EQ(ryxiGenSobelKernel_16s(&tap, length, order, 1), ErrSize);
  EXPECT_EQ(tap, untouched);
}
