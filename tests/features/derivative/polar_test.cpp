/*
 * Checks lengths and angles of vectors given as separate x and y arrays: rounding and saturation,
 * signed zeros, infinities, NaN, accuracy around a full turn, and the order of argument checks.
 * The last test runs the angle function under unusual floating-point settings and expects both its
 * result and the settings to be unaffected.
 */
#include "features/derivative/polar.h"

#include <gtest/gtest.h>

#include <cfenv>
#include <cmath>
#include <cstring>
#include <limits>
#include <vector>

#include "core/processor.h"

using namespace ryxcv;

static constexpr float kInfinity = std::numeric_limits<float>::infinity();
static constexpr float kPi = 3.14159274f;

// Uses EXPECT_EQ because the ASSERT macros return without a value and would not compile here.
static float Angle(float y, float x) {
  EXPECT_EQ(ArrayAtan2_32f(&y, &x, &y, 1), StatusOk);  // in place
  return y;
}

TEST(Polar, MeasuresLengths) {
  // The length is divided by 2 to the power of scaleFactor, rounded half to even and limited to
  // 32767; a negative factor multiplies.
  const auto length = [](std::int16_t x, std::int16_t y, int scaleFactor) {
    std::int16_t result = 0;
    EXPECT_EQ(Magnitude16sSfs(&x, &y, &result, 1, scaleFactor), StatusOk);
    return result;
  };
  EXPECT_EQ(length(3, 4, 0), 5);
  EXPECT_EQ(length(3, 4, 1), 2);  // 2.5, to even
  EXPECT_EQ(length(-32768, -32768, 0), 32767);
  EXPECT_EQ(length(-32768, 0, 16), 0);  // exactly a half
  // The length is 32768.000015, just over half of 65536. A float would lose the excess and round
  // down to 0 as in the line before.
  EXPECT_EQ(length(-32768, 1, 16), 1);
  EXPECT_EQ(length(1, 0, -15), 32767);
  EXPECT_EQ(length(0, 0, -99), 0);

  const float x[] = {-3, 1e20f}, y[] = {4, 1e20f};
  float result[2];
  EXPECT_EQ(Magnitude32f(x, y, result, 2), StatusOk);
  EXPECT_EQ(result[0], 5);
  // The square of 1e20 is beyond the range of a float, so infinity is expected although the length
  // itself, 1.41e20, would fit.
  EXPECT_EQ(result[1], kInfinity);
  EXPECT_EQ(Magnitude32f(x, nullptr, result, 0), ErrNullPtr);
  EXPECT_EQ(Magnitude32f(x, y, result, 0), ErrSize);
}

TEST(Polar, MeasuresAngles) {
  struct Case {
    float y, x, angle;
  };
  for (const Case& c : {
           Case{1, 1, 0x1.921fb4p-1f},  // atan2f gives …b6
           Case{0.0f, -0.0f, kPi},
           Case{-0.0f, -5, -kPi},
           Case{-0.0f, 5, -0.0f},
           Case{-1, 0, -kPi / 2},
           Case{kInfinity, -kInfinity, 2.3561945f},
           Case{5, kInfinity, 0},
           Case{1e-40f, 1, 1e-40f},
           Case{2e37f, 1e18f, kPi / 2},
       }) {
    const float angle = Angle(c.y, c.x);
    // Comparing bytes tells -0 from 0, which == does not.
    EXPECT_EQ(std::memcmp(&angle, &c.angle, 4), 0) << c.y << ", " << c.x << ": " << std::hexfloat << angle;
  }
  EXPECT_TRUE(std::isnan(Angle(NAN, 0)));
  EXPECT_TRUE(std::isnan(Angle(0, NAN)));

  std::vector<float> y, x;
  // The points form a spiral of nearly one turn, 1002 * 0.00626 = 6.27, with lengths from 1 to
  // 1003. The odd count leaves a remainder for loops that work in blocks.
  for (int i = 0; i < 1003; ++i) {
    y.push_back(std::sin(0.00626f * i) * (1 + i));
    x.push_back(std::cos(0.00626f * i) * (1 + i));
  }
  const auto expectNear = [&](decltype(ArrayAtan2_32f)* atan2, float error) {
    std::vector<float> angles(y.size());
    EXPECT_EQ(atan2(y.data(), x.data(), angles.data(), static_cast<int>(y.size())), StatusOk);
    for (std::size_t i = 0; i < y.size(); ++i) ASSERT_NEAR(angles[i], std::atan2(y[i], x[i]), error);
  };
  expectNear(ArrayAtan2_32f, 5e-7f);
  expectNear(Atan2High32f, 2.5e-7f);
  expectNear(Atan2Low32f, 3e-4f);

  // Here the size is tested before the pointers, the reverse of Magnitude32f.
  EXPECT_EQ(ArrayAtan2_32f(nullptr, x.data(), y.data(), 0), ErrSize);
  EXPECT_EQ(ArrayAtan2_32f(y.data(), nullptr, y.data(), 1), ErrNullPtr);
}

// Neither do they change the results, nor are they changed.
TEST(Polar, LeavesTheSettingsOfTheProcessor) {
  const std::uint32_t before = GetMxcsr();
  const std::uint32_t set = kMxcsrReset | kMxcsrFlushToZero | kMxcsrDenormalsAreZero | kMxcsrRounding | 8;
  const std::uint32_t x87 = GetX87ControlWord();
  std::feclearexcept(FE_ALL_EXCEPT);
  std::feraiseexcept(FE_OVERFLOW);
  LoadMxcsr(set);
  LoadX87ControlWord(0x0040);  // floats only, and every exception traps
  const std::uint32_t x87Status = GetX87StatusWord();
  float y = 1e-40f, x = 1, angle = 0;
  ArrayAtan2_32f(&y, &x, &angle, 1);
  const std::uint32_t after = GetMxcsr(), x87After = GetX87ControlWord(), x87StatusAfter = GetX87StatusWord();
  // An x87 flag left set while its trap is open would fault at the next waiting instruction, so
  // the flags are cleared before the old control word is loaded.
  GetAndClearX87StatusWord();
  LoadX87ControlWord(x87);
  LoadMxcsr(before);
  // Compared after the old settings are back: with denormals read as zero, 1e-40 would also equal
  // 0.
  EXPECT_EQ(after, set);
  EXPECT_EQ(x87After, 0x0040u);
  EXPECT_EQ(x87StatusAfter, x87Status);
  EXPECT_EQ(angle, 1e-40f);
}
