/*
 * Compares a Euclidean distance transform of 8-bit images with a brute-force search, then tries
 * long images, where number range and rounding matter, and bad arguments. Transform gets the
 * buffer size, allocates and runs the call, so the first two tests just build sources and check
 * results. The last test calls the library directly, as it expects failing statuses.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>

#include "ryxcv/distance.h"
#include "support/image.h"

static void Transform(const Image<std::uint8_t>& source, Image<float>& result) {
  int bytes = 0;
  ASSERT_EQ(ryxiTrueDistanceTransformGetBufferSize_8u32f_C1R(source.size(), &bytes), StatusOk);
  const WorkBuffer buffer(bytes);
  ASSERT_EQ(ryxiTrueDistanceTransform_8u32f_C1R(source.data(), source.step(), result.data(), result.step(),
                                                source.size(), buffer.data()),
            StatusOk);
}

TEST(TrueDistance, IsThatToTheNearestZeroPixel) {
  for (const ImageSize size : {ImageSize{1, 1}, {1, 9}, {2, 3}, {9, 1}, {4, 4}, {7, 12}, {33, 20}, {64, 41}})
    for (const int zeros : {0, 1, 2, 5, 40, 100000}) {
      SCOPED_TRACE(testing::Message() << size.width << "x" << size.height << ", " << zeros << " zero pixels");
      std::mt19937 random(zeros + size.width);
      Image<std::uint8_t> source(size.width, size.height, 1, {.slack = 3});
      // Adding 1 leaves zeros to the next line, except that 100000 makes the whole image zero.
      // Draws can repeat: 5 of them make one zero in a 1x1 image.
      Fill(source, [&](int, int, int) { return zeros == 100000 ? 0 : 1 + random() % 255; });
      for (int i = 0; i < std::min(zeros, 40); ++i) source(random() % size.width, random() % size.height) = 0;
      Image<float> result(size.width, size.height, 1, {.slack = 4, .misalignment = 2});
      Transform(source, result);

      Image<float> expected(size.width, size.height);
      Fill(expected, [&](int x, int y, int) {
        // Without a zero pixel this stays the largest float, and its square root is expected
        // everywhere.
        float nearest = std::numeric_limits<float>::max();
        for (int v = 0; v < size.height; ++v)
          for (int u = 0; u < size.width; ++u)
            if (source(u, v) == 0)
              nearest = std::min(nearest, static_cast<float>((u - x) * (u - x) + (v - y) * (v - y)));
        return std::sqrt(nearest);
      });
      ExpectSame(result, expected);
    }
}

TEST(TrueDistance, IsExactInLongImages) {
  Image<std::uint8_t> tall(1, 50000);
  Fill(tall, [](int, int y, int) { return y > 0; });
  Image<float> down(1, 50000);
  Transform(tall, down);
  // The square, 2499900001, exceeds a signed 32-bit int.
  EXPECT_EQ(down(0, 49999), 49999);

  // From (1841, 0), the left one is nearer by a hair.
  Image<std::uint8_t> wide(3681, 2);
  Fill(wide, [](int x, int y, int) { return !(x == 2 && y == 1) && !(x == 3680 && y == 0); });
  Image<float> across(3681, 2);
  Transform(wide, across);
  // The squared distance to (3680, 0) is 1839 * 1839 = 3381921, that to (2, 1) is 3381922. The
  // roots differ by about 0.0003, which a float still resolves here.
  EXPECT_EQ(across(1841, 0), 1839);
}

TEST(TrueDistance, ChecksArgumentsInOrder) {
  struct Case {
    ImageSize size;
    int srcStep, dstStep;
    Status status;
  };
  const Image<std::uint8_t> source(10, 4);
  Image<float> result(10, 4);
  int bytes = 0;
  EXPECT_EQ(ryxiTrueDistanceTransformGetBufferSize_8u32f_C1R({10, 4}, &bytes), StatusOk);
  EXPECT_EQ(bytes, 52 * 12 + 12 * 4 + 84);
  const WorkBuffer buffer(bytes);
  // Cases with several faults fix the order of the checks. A result row takes 10 * 4 = 40 bytes,
  // so 36 is too short, and 42 is no multiple of 4. At width 1 << 30 a row takes 2^32 bytes, which
  // would wrap to 0 in 32 bits; step 0 must fail all the same.
  for (const Case& c : {Case{{0, 4}, 0, 0, ErrSize}, Case{{10, 0}, 0, 0, ErrSize}, Case{{10, 4}, 9, 40, ErrStep},
                        Case{{10, 4}, 10, 36, ErrStep}, Case{{1 << 30, 1}, 1 << 30, 0, ErrStep},
                        Case{{10, 4}, 10, 42, ErrStepMultiple}, Case{{10, 4}, 10, 40, StatusOk}})
    EXPECT_EQ(
        ryxiTrueDistanceTransform_8u32f_C1R(source.data(), c.srcStep, result.data(), c.dstStep, c.size, buffer.data()),
        c.status);
  EXPECT_EQ(ryxiTrueDistanceTransform_8u32f_C1R(source.data(), 0, result.data(), 0, {}, nullptr), ErrNullPtr);

  EXPECT_EQ(ryxiTrueDistanceTransformGetBufferSize_8u32f_C1R({}, nullptr), ErrNullPtr);
  EXPECT_EQ(ryxiTrueDistanceTransformGetBufferSize_8u32f_C1R({5, 0}, &bytes), ErrSize);
  EXPECT_EQ(ryxiTrueDistanceTransformGetBufferSize_8u32f_C1R({82595525, 1}, &bytes), ErrSizeTooLarge);
  // Refused calls leave the earlier size in place.
  EXPECT_EQ(bytes, 52 * 12 + 12 * 4 + 84);
}
