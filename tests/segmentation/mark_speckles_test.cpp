/*
 * Compares the speckle functions for four pixel types with a plain region search, then checks
 * status codes and the buffer size. A region joins pixels across their sides while neighbours
 * differ by at most maxDiff, and a region of at most maxSize pixels is overwritten with the
 * speckle value. TestSpeckles copies each image before the tested call changes it, and MarkPlainly
 * then works on the copy.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <type_traits>
#include <vector>

#include "ryxcv/segmentation.h"
#include "support/image.h"

template <class T>
using MarkSpeckles = Status(RYXCV_CALL*)(T*, int, ImageSize, T, int, T, NormCode, std::uint8_t*);

// Differences are taken between neighbours, not from the start pixel, so values 1, 2, 3 form one
// region at a maxDiff of 1. Pixels that already equal speckle belong to no region and separate
// others.
template <class T>
static void MarkPlainly(Image<T>& image, T speckle, int maxSize, T maxDiff) {
  const int width = image.width();
  std::vector<bool> seen(width * image.height());
  for (int start = 0; start < static_cast<int>(seen.size()); ++start) {
    if (seen[start] || image(start % width, start / width) == speckle) continue;
    std::vector<int> region = {start};
    seen[start] = true;
    // The region is also the queue: it grows during the loop, which therefore goes by index, as
    // push_back may invalidate iterators.
    for (std::size_t i = 0; i < region.size(); ++i)
      for (const ImagePoint d : {ImagePoint{1, 0}, ImagePoint{-1, 0}, ImagePoint{0, -1}, ImagePoint{0, 1}}) {
        const int x = region[i] % width, y = region[i] / width, u = x + d.x, v = y + d.y;
        if (u < 0 || u >= width || v < 0 || v >= image.height() || seen[v * width + u]) continue;
        // Equal values are handled apart because infinity minus infinity is NaN. A NaN difference
        // fails the test below, so each NaN pixel is a region of its own; a negative maxDiff
        // likewise keeps even equal pixels apart.
        const double a = image(x, y), b = image(u, v), difference = a == b ? 0 : std::abs(a - b);
        if (image(u, v) == speckle || !(difference <= maxDiff)) continue;
        seen[v * width + u] = true;
        region.push_back(v * width + u);
      }
    if (static_cast<int>(region.size()) <= maxSize)
      for (const int i : region) image(i % width, i / width) = speckle;
  }
}

template <class T>
static void TestSpeckles(DataType type, MarkSpeckles<T> mark) {
  for (int i = 0; i < 150; ++i) {
    const int width = 1 + i * 7 % 41, height = 1 + i * 5 % 12;
    SCOPED_TRACE(testing::Message() << "type " << type << ", image " << i << " of " << width << "x" << height);
    Image<T> image(width, height, 1, {.slack = static_cast<int>(sizeof(T)), .misalignment = 1});
    const bool wide = std::is_integral_v<T> && i % 5 == 0;  // both ends of the type's range, too
    FillRandom(image, wide ? std::numeric_limits<T>::min() : 0, wide ? std::numeric_limits<T>::max() : 9, i);
    // Of three successive float images, one gets a middle row of NaN, one a row of infinity, and
    // one stays finite.
    if constexpr (std::is_floating_point_v<T>)
      for (int x = 0; x < width && i % 3 != 0; ++x) image(x, height / 2) = i % 3 == 1 ? NAN : INFINITY;
    // For signed types and floats, maxDiff runs from -1 to 5, for unsigned ones from 0 to 6. The
    // 9999 of wide images becomes 15 in 8 bits.
    const T speckle = static_cast<T>(i % 4), maxDiff = static_cast<T>(wide ? 9999 : i % 7 - std::is_signed_v<T>);
    Image<T> plain(width, height);
    Fill(plain, [&](int x, int y, int) { return image(x, y); });

    int bytes = 0;
    ASSERT_EQ(ryxiMarkSpecklesGetBufferSize(image.size(), type, 1, &bytes), StatusOk);
    const WorkBuffer buffer(bytes);
    EXPECT_EQ(mark(image.data(), image.step(), image.size(), speckle, i % 12, maxDiff, NormCodeL1, buffer.data()),
              StatusOk);
    MarkPlainly(plain, speckle, i % 12, maxDiff);
    ExpectSame(image, plain);
    if (testing::Test::HasFailure()) return;
  }
}

TEST(MarkSpeckles, OverwritesSmallRegions) {
  TestSpeckles(DataType8u, ryxiMarkSpeckles_8u_C1IR);
  TestSpeckles(DataType16u, ryxiMarkSpeckles_16u_C1IR);
  TestSpeckles(DataType16s, ryxiMarkSpeckles_16s_C1IR);
  TestSpeckles(DataType32f, ryxiMarkSpeckles_32f_C1IR);
}

TEST(MarkSpeckles, ChecksArguments) {
  std::uint8_t image = 1;
  int size = 0;
  const WorkBuffer buffer(77);
  // Each of the first three calls mends the fault that the one before reported, which fixes the
  // order of the checks: null pointer, size, norm.
  EXPECT_EQ(ryxiMarkSpeckles_8u_C1IR(&image, 0, {0, 1}, 9, 1, 0, 0, nullptr), ErrNullPtr);
  EXPECT_EQ(ryxiMarkSpeckles_8u_C1IR(&image, 0, {0, 1}, 9, 1, 0, 0, buffer.data()), ErrSize);
  EXPECT_EQ(ryxiMarkSpeckles_8u_C1IR(&image, 0, {1, 1}, 9, 1, 0, 0, buffer.data()), ErrNormType);
  EXPECT_EQ(ryxiMarkSpeckles_8u_C1IR(&image, 0, {1, 1 << 30}, 9, 1, 0, 1, buffer.data()), ErrSizeTooLarge);
  EXPECT_EQ(image, 1);
  EXPECT_EQ(ryxiMarkSpeckles_8u_C1IR(&image, 0, {1, 1}, 9, 1, 0, 1, buffer.data()), StatusOk);  // a step of 0 will do
  // The single pixel is a region of size 1, which is within the maxSize of 1, so it takes the
  // speckle value 9.
  EXPECT_EQ(image, 9);

  EXPECT_EQ(ryxiMarkSpecklesGetBufferSize({0, 1}, 0, 0, nullptr), ErrNullPtr);
  EXPECT_EQ(ryxiMarkSpecklesGetBufferSize({0, 1}, 0, 0, &size), ErrSize);
  EXPECT_EQ(ryxiMarkSpecklesGetBufferSize({1, 1}, DataType32s, 0, &size), ErrDataType);
  EXPECT_EQ(ryxiMarkSpecklesGetBufferSize({1, 1}, DataType8u, 3, &size), ErrChannels);
  EXPECT_EQ(ryxiMarkSpecklesGetBufferSize({1, 1 << 30}, DataType8u, 1, &size), ErrSizeTooLarge);
  EXPECT_EQ(ryxiMarkSpecklesGetBufferSize({10, 10}, DataType8u, 1, &size), StatusOk);
  EXPECT_EQ(size, 1364);
}
