/*
 * Checks the functions that reduce three channels of a gradient to one, by maximum, sum or
 * squares, against formulas given as lambdas. TestNorm runs a function on random images of several
 * sizes and compares all pixels; TestWholeNumbers gives it the formulas for bytes and words,
 * ReducesFloats those for floats.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "ryxcv/edges.h"
#include "support/image.h"

// Compares a function with expected(c0, c1, c2) on random images whose values end at `high`.
template <class T, class Expected>
static void TestNorm(Status(RYXCV_CALL* function)(const T*, int, T*, int, ImageSize, NormCode), NormCode norm, T low,
                     T high, Expected expected) {
  for (const ImageSize size : {ImageSize{1, 1}, {7, 3}, {33, 2}, {256, 1}, {257, 2}, {600, 1}}) {
    SCOPED_TRACE(testing::Message() << "norm " << norm << ", " << size.width << "x" << size.height);
    const int element = sizeof(T);
    Image<T> source(size.width, size.height, 3, {.slack = 2 * element, .misalignment = 1});
    Image<T> result(size.width, size.height, 1, {.slack = element, .misalignment = 3}), plain(size.width, size.height);
    FillRandom(source, low, high, size.width);
    ASSERT_EQ(function(source.data(), source.step(), result.data(), result.step(), size, norm), StatusOk);
    Fill(plain, [&](int x, int y, int) { return expected(source(x, y, 0), source(x, y, 1), source(x, y, 2)); });
    ExpectSame(result, plain);
  }
}

template <class T>
static void TestWholeNumbers(Status(RYXCV_CALL* function)(const T*, int, T*, int, ImageSize, NormCode),
                             std::uint32_t third, int shift) {
  for (const T high : {T{3}, T{200}, std::numeric_limits<T>::max()}) {
    TestNorm<T>(function, NormCodeInf, 0, high, [](T a, T b, T c) { return std::max({a, b, c}); });
    TestNorm<T>(function, NormCodeL1, 0, high, [=](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
      // A rounded mean in fixed point, with `third` as 2^shift / 3 rounded down. Bytes with the
      // sum 2 give 2730 + 2048 = 4778, and 4778 >> 12 = 1. The factor is a little short, so three
      // words of 65535 give 65531.
      return ((a + b + c) * third + (1 << (shift - 1))) >> shift;
    });
    // Three squares of 65535 do not fit 32 bits, hence 64. 1, 2, 2 give 9 / 3 = 3, whose root 1.73
    // is rounded to 2.
    TestNorm<T>(function, NormCodeL2, 0, high, [](std::uint64_t a, std::uint64_t b, std::uint64_t c) {
      return std::nearbyint(std::sqrt(static_cast<float>(a * a + b * b + c * c) / 3));
    });
  }
}

TEST(ColorGradient, ReducesWholeNumbers) {
  TestWholeNumbers(ryxiGradientColorToGray_8u_C3C1R, 1365, 12);
  TestWholeNumbers(ryxiGradientColorToGray_16u_C3C1R, 5461, 14);
}

TEST(ColorGradient, ReducesFloats) {
  const auto function = ryxiGradientColorToGray_32f_C3C1R;
  TestNorm(function, NormCodeInf, -9.0f, 9.0f, [](float a, float b, float c) {
    return std::max({std::fabs(a), std::fabs(b), std::fabs(c)});
  });
  // Floats are not divided by 3: 1, 2, 3 give 6 here, but 2 as bytes. The brackets fix the order,
  // since float sums round.
  TestNorm(function, NormCodeL1, -9.0f, 9.0f,
           [](float a, float b, float c) { return (std::fabs(a) + std::fabs(b)) + std::fabs(c); });
  TestNorm(function, NormCodeL2, -9.0f, 9.0f, [](float a, float b, float c) {
    const float aa = a * a, bb = b * b, cc = c * c;
    return std::sqrt(((aa + bb) + cc) / 3);
  });
}

TEST(ColorGradient, KeepsANanOfTheFirstChannelOnly) {
  // As in std::max, a comparison with NaN is false and keeps the value found so far: NaN at the
  // start, but 1 in the second pixel, which then gives way to 3.
  const float pixels[] = {NAN, 1, 2, 1, NAN, -3};
  float result[2];
  ASSERT_EQ(ryxiGradientColorToGray_32f_C3C1R(pixels, 24, result, 8, {2, 1}, NormCodeInf), StatusOk);
  EXPECT_TRUE(std::isnan(result[0]));
  EXPECT_EQ(result[1], 3);
}

TEST(ColorGradient, ChecksArgumentsInOrder) {
  // A row has 24 bytes in the source and 8 in the result. Both steps are tested for their length
  // before either is for its multiple: 25 and 7 give ErrStep, 25 and 8 ErrStepMultiple.
  struct Case {
    ImageSize size;
    int srcStep, dstStep;
    NormCode norm;
    Status status;
  };
  const std::uint16_t source[64] = {};
  std::uint16_t result[32];
  for (const Case& c :
       {Case{{0, 1}, 0, 0, 3, ErrSize}, Case{{4, 2}, 23, 8, 3, ErrStep}, Case{{4, 2}, 25, 7, 3, ErrStep},
        Case{{4, 2}, 25, 8, 3, ErrStepMultiple}, Case{{4, 2}, 24, 9, 3, ErrStepMultiple},
        Case{{4, 2}, 24, 8, 3, ErrBadArg}, Case{{4, 2}, 24, 8, 2, StatusOk}})
    EXPECT_EQ(ryxiGradientColorToGray_16u_C3C1R(source, c.srcStep, result, c.dstStep, c.size, c.norm), c.status);
  EXPECT_EQ(ryxiGradientColorToGray_16u_C3C1R(nullptr, 0, result, 0, {}, 3), ErrNullPtr);
}
