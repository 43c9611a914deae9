/*
 * Tests the absolute difference of two images, and of an image and a constant, against a distance
 * computed in double. TestDifferences plants extreme values in each sample, works out the expected
 * image and then calls the functions, also with the second source as the destination. Separate
 * tests look at the sign bit of float results and at which error wins when several arguments are
 * wrong.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <climits>
#include <cmath>
#include <limits>

#include "ryxcv/accumulate.h"
#include "sample.h"

template <class T>
using AbsDiff = Status(RYXCV_CALL*)(const T*, int, const T*, int, T*, int, ImageSize);
template <class T, class Value>
using AbsDiffC = Status(RYXCV_CALL*)(const T*, int, T*, int, ImageSize, Value);

// c3r may be null.
template <class T, class Value>
static void TestDifferences(T low, T high, AbsDiff<T> c1r, AbsDiff<T> c3r, AbsDiffC<T, Value> withValue,
                            std::initializer_list<Value> values) {
  ForSamples<T>(low, high, [&](Sample<T>& s) {
    // Samples with three channels are skipped where there is no function for them.
    const AbsDiff<T> difference = s.channels() == 1 ? c1r : c3r;
    if (difference == nullptr) return;
    const T highest = std::numeric_limits<T>::has_infinity ? std::numeric_limits<T>::infinity() : high;
    // Pixels 0, 6, 12 and so on are highest in both images, and 3, 9, 15 and so on only in the
    // first. Integers thus meet a difference of 0 and the full range, floats infinity minus
    // infinity, which is a NaN, and an infinite difference.
    for (int x = 0; x < s.width(); x += 3) s.a(x, 0) = highest, s.b(x, 0) = x % 2 == 0 ? highest : low;
    // Subtracting the smaller from the larger keeps integers from going below 0 before the cast to
    // T.
    const auto distance = [](double a, double b) { return std::fabs(static_cast<T>(std::max(a, b) - std::min(a, b))); };
    Image<T> expected(s.width(), s.height(), s.channels()), result(s.width(), s.height(), s.channels(), {.slack = 4});

    Fill(expected, [&](int x, int y, int c) { return distance(s.a(x, y, c), s.b(x, y, c)); });
    // The second round writes over one of its own sources, so s.b has to come last, and expected
    // had to be filled before.
    for (Image<T>* const to : {&result, &s.b}) {
      EXPECT_EQ(difference(s.a.data(), s.a.step(), s.b.data(), s.b.step(), to->data(), to->step(), to->size()),
                StatusOk);
      ExpectSame(*to, expected);
    }
    if (s.channels() != 1) return;
    for (const Value value : values) {
      // A constant outside the range of an integer type counts as the nearest end: -5 acts as 0
      // and 300 as 255 for bytes.
      const Value clamped = std::is_integral_v<T> ? std::clamp<Value>(value, low, high) : value;
      Fill(expected, [&](int x, int y, int) { return distance(s.a(x, y), clamped); });
      EXPECT_EQ(withValue(s.a.data(), s.a.step(), result.data(), result.step(), result.size(), value), StatusOk);
      ExpectSame(result, expected);
    }
  });
}

TEST(AbsDiff, IsExact) {
  TestDifferences<std::uint8_t, int>(0, 255, ryxiAbsDiff_8u_C1R, ryxiAbsDiff_8u_C3R, ryxiAbsDiffC_8u_C1R,
                                     {-5, 0, 100, 255, 300});
  TestDifferences<std::uint16_t, int>(0, 65535, ryxiAbsDiff_16u_C1R, nullptr, ryxiAbsDiffC_16u_C1R,
                                      {INT_MIN, 0, 40000, 65535, 70000});
  TestDifferences<float, float>(-1000, 1000, ryxiAbsDiff_32f_C1R, nullptr, ryxiAbsDiffC_32f_C1R, {-0.1f, 0, 1e9f});
}

TEST(AbsDiff, ClearsTheSign) {
  const float infinity = std::numeric_limits<float>::infinity();
  // The pairs give zeros of either sign and NaNs, whose sign bit has to be cleared as well.
  const float a[] = {infinity, -0.0f, 0, -infinity, -0.0f}, b[] = {infinity, 0, -0.0f, -infinity, -0.0f};
  float result[5];
  ASSERT_EQ(ryxiAbsDiff_32f_C1R(a, 20, b, 20, result, 20, {5, 1}), StatusOk);
  for (const float x : result) EXPECT_FALSE(std::signbit(x));
  ASSERT_EQ(ryxiAbsDiffC_32f_C1R(a, 20, result, 20, {5, 1}, infinity), StatusOk);
  for (const float x : result) EXPECT_FALSE(std::signbit(x));
}

TEST(AbsDiff, ChecksArgumentsInOrder) {
  Image<std::uint16_t> image(10, 4);
  std::uint16_t* const words = image.data();
  auto* const bytes = reinterpret_cast<std::uint8_t*>(words);
  // A null pointer is reported before the empty size, and the next line wants the empty size
  // reported before the steps of 0.
  EXPECT_EQ(ryxiAbsDiff_16u_C1R(words, 0, nullptr, 0, words, 0, {}), ErrNullPtr);
  EXPECT_EQ(ryxiAbsDiffC_16u_C1R(words, 0, words, 0, {10, 0}, 1), ErrSize);
  // Ten words need 20 bytes. The last step is too short and the first is odd, and the short one
  // wins although it comes later.
  EXPECT_EQ(ryxiAbsDiff_16u_C1R(words, 21, words, 20, words, 19, {10, 4}), ErrStep);
  EXPECT_EQ(ryxiAbsDiff_16u_C1R(words, 20, words, 21, words, 20, {10, 4}), ErrStepMultiple);
  EXPECT_EQ(ryxiAbsDiffC_16u_C1R(words, 20, words, 21, {10, 4}, 1), ErrStepMultiple);
  EXPECT_EQ(ryxiAbsDiff_8u_C3R(bytes, 15, bytes, 15, bytes, 14, {5, 4}), ErrStep);
  // Three times this width is 2 in 32 bits.
  EXPECT_EQ(ryxiAbsDiff_8u_C3R(bytes, 2, bytes, 2, bytes, 2, {1431655766, 1}), ErrStep);
}
