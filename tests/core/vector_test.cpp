/*
 * Checks the vector functions on plain arrays: the errors they report and their order, then
 * copying and setting, division by a constant, square roots and sorting. Float arrays are passed
 * to the integer versions of copy, set and zero, which must move bits without converting them.
 */
#include "core/vector.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <vector>

#include "support/image.h"

using namespace ryxcv;

static const float kInf = INFINITY, kNan = NAN;

TEST(Vector, ChecksPointersThenCounts) {
  float a[1] = {7}, b[1] = {8};
  double d[1] = {9};
  EXPECT_EQ(ZeroVector_8u(nullptr, 0), ErrNullPtr);
  EXPECT_EQ(ZeroVector_32s(a, 0), ErrSize);
  EXPECT_EQ(CopyVector_8u(a, nullptr, 0), ErrNullPtr);
  EXPECT_EQ(CopyVector_32s(a, b, -1), ErrSize);
  EXPECT_EQ(SetVector_8u(1, nullptr, 0), ErrNullPtr);
  EXPECT_EQ(SetVector_32s(1, a, 0), ErrSize);
  // The divisor is 0 as well, so the count is checked first. The next call shows that -0.0 is a
  // zero divisor too.
  EXPECT_EQ(DivideByConstant_32f(0, a, 0), ErrSize);
  EXPECT_EQ(DivideByConstant_32f(-0.0f, a, 1), ErrDivByZero);
  EXPECT_EQ(SqrtVector_32f(nullptr, a, 0), ErrNullPtr);
  EXPECT_EQ(SqrtVectorInPlace_32f(a, 0), ErrSize);
  EXPECT_EQ(SortAscend_64f(nullptr, 0), ErrNullPtr);
  EXPECT_EQ(SortAscend_64f(d, 0), ErrSize);
  EXPECT_EQ(a[0], 7);
  EXPECT_EQ(b[0], 8);
}

TEST(Vector, MovesTheBitsOfFloats) {
  float a[5] = {1, 2, 3, 4, 5}, b[5] = {};
  EXPECT_EQ(CopyVector_32s(a, b, 5), StatusOk);
  EXPECT_EQ(b[4], 5);
  EXPECT_EQ(SetVector_32s(0x40000000, a, 4), StatusOk);
  EXPECT_EQ(a[3], 2);
  EXPECT_EQ(a[4], 5);
  // Four elements of 16 bits cover two floats, so b[2] keeps its 3.
  EXPECT_EQ(ZeroVector_16s(b, 4), StatusOk);
  EXPECT_EQ(b[1], 0);
  EXPECT_EQ(b[2], 3);
}

TEST(Vector, DividesByTheRoundedReciprocal) {
  std::vector<float> v(11, 5.0f);
  EXPECT_EQ(DivideByConstant_32f(3, v.data(), 11), StatusOk);
  // 1 / 3 rounds to 0.333333343, and five times that to 1.66666675. A direct division would give
  // 1.66666663.
  EXPECT_EQ(v, std::vector<float>(11, 1.66666675f));

  // The reciprocal is 0, and multiplying by it would give -0, NaN and NaN. Plain zeros are
  // expected instead.
  std::vector<float> special = {-1, kInf, kNan};
  EXPECT_EQ(DivideByConstant_32f(kInf, special.data(), 3), StatusOk);
  for (float x : special) EXPECT_TRUE(x == 0 && !std::signbit(x));
}

TEST(Vector, TellsOfNegativeRoots) {
  for (int n = 1; n < 20; ++n)
    for (int negative = -1; negative < n; ++negative) {
      std::vector<float> v(n, 2.0f), roots(n);
      // Neither -0.0 nor a NaN with its sign bit set counts as negative. The -1 is written last,
      // so it wins where positions meet.
      v[0] = -0.0f;
      v[n / 2] = -kNan;
      if (negative >= 0) v[negative] = -1;
      EXPECT_EQ(SqrtVector_32f(v.data(), roots.data(), n), negative < 0 ? StatusOk : WarnSqrtNegative);
      for (int i = 0; i < n; ++i) EXPECT_TRUE(SameBits(roots[i], std::sqrt(v[i]))) << i << " of " << n;
      EXPECT_EQ(SqrtVectorInPlace_32f(v.data(), n), negative < 0 ? StatusOk : WarnSqrtNegative);
    }
}

TEST(Vector, SortsAlsoWithNans) {
  std::mt19937 random(1);
  for (int n : {1, 2, 9, 10, 17, 1000}) {
    std::vector<double> v(n);
    for (double& x : v) x = static_cast<int>(random() % 50) - 25;
    auto expected = v;
    std::sort(expected.begin(), expected.end());
    EXPECT_EQ(SortAscend_64f(v.data(), n), StatusOk);
    EXPECT_EQ(v, expected);

    for (int i = 0; i < n; i += 3) v[random() % n] = kNan;
    // Two NaNs may land on the same place, so they are counted afterwards. They have to end up
    // behind the numbers.
    const auto nans = std::count_if(v.begin(), v.end(), [](double x) { return x != x; });
    SortAscend_64f(v.data(), n);
    EXPECT_TRUE(std::is_sorted(v.begin(), v.end() - nans)) << n;
  }
}
