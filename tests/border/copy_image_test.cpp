/*
 * Checks that image copies move the right elements and leave the others alone. Each destination is
 * filled with 7 first, so elements that a copy must keep can be told from those it writes. The row
 * kernel is also tried alone, over many lengths and alignments, and bad arguments must be refused
 * without a write.
 */
#include "border/copy_image.h"

#include <gtest/gtest.h>

#include "support/image.h"

using namespace ryxcv;

// Copies with all steps that matter: rows that touch, rows with a gap, and rows from the last to the first. `kept` is
// the number of elements at the end of each pixel that the destination keeps.
template <class T>
static void ExpectCopy(Status (*copy)(const void*, int, void*, int, int, int), int channels, int kept = 0) {
  for (int width : {1, 2, 7, 50})
    for (int slack : {0, 1}) {
      const int height = 3;
      Image<T> source(width, height, channels, {.slack = slack}), copied(width, height, channels, {.slack = slack}),
          upsideDown(width, height, channels), expected(width, height, channels);
      FillRandom(source, 0, 255);
      const auto expect = [&](Image<T>& actual, bool flipped) {
        // With four channels and one kept, c = 0, 1 and 2 come from the source and c = 3 is still
        // 7.
        Fill(expected,
             [&](int x, int y, int c) { return c < channels - kept ? source(x, flipped ? height - 1 - y : y, c) : 7; });
        ExpectSame(actual, expected);
      };
      Fill(copied, [](int, int, int) { return 7; });
      EXPECT_EQ(copy(source.data(), source.step(), copied.data(), copied.step(), width, height), StatusOk);
      expect(copied, false);

      Fill(upsideDown, [](int, int, int) { return 7; });
      // Starting at the last row with a negative step, the copy puts row 2 of the source into row
      // 0 of the result.
      EXPECT_EQ(copy(source.row(height - 1), -source.step(), upsideDown.data(), upsideDown.step(), width, height),
                StatusOk);
      expect(upsideDown, true);
    }
}

TEST(CopyImage, CopiesEveryLayout) {
  ExpectCopy<std::uint8_t>(CopyImage_8u_C1, 1);
  ExpectCopy<std::uint8_t>(CopyImage_8u_C3, 3);
  ExpectCopy<std::uint16_t>(CopyImage_16u_C1, 1);
  ExpectCopy<std::uint16_t>(CopyImage_16u_C3, 3);
  ExpectCopy<std::uint16_t>(CopyImage_16u_C4, 4);
  ExpectCopy<float>(CopyImage_32f_C1, 1);
  ExpectCopy<float>(CopyImage_32f_C3, 3);
  ExpectCopy<float>(CopyImage_32f_C4, 4);
  ExpectCopy<std::uint8_t>(CopyImage_8u_AC4, 4, 1);
  ExpectCopy<std::uint16_t>(CopyImage_16u_AC4, 4, 1);
  ExpectCopy<float>(CopyImage_32f_AC4, 4, 1);
}

TEST(CopyImage, StreamsRowsOfAnyLengthAndAlignment) {
  // No bytes at all, a single one, and lengths just below, at and just above 64 reach the edges of
  // a loop over blocks.
  for (int bytes : {0, 1, 63, 64, 65, 200})
    for (int misalignment = 0; misalignment < 16; ++misalignment) {
      Image<std::uint8_t> source(bytes, 1), copied(bytes, 1, 1, {.misalignment = misalignment});
      FillRandom(source, 0, 255);
      CopyRowKernel(source.data(), copied.data(), bytes, 1);
      ExpectSame(copied, source);
    }
}

TEST(CopyImage, RefusesBadArgumentsInOrder) {
  std::uint8_t src = 1, dst = 7;
  // The width is 0 as well in these two calls, so the pointers have to be tested before the size.
  EXPECT_EQ(CopyImage_8u_C1(nullptr, 1, &dst, 1, 0, 1), ErrNullPtr);
  EXPECT_EQ(CopyImage_8u_AC4(&src, 1, nullptr, 1, 0, 1), ErrNullPtr);
  EXPECT_EQ(CopyImage_8u_C1(&src, 1, &dst, 1, 1, 0), ErrSize);
  EXPECT_EQ(CopyImage_8u_AC4(&src, 1, &dst, 1, 0, 1), ErrSize);
  EXPECT_EQ(CopyImage_32f_C3(&src, 1, &dst, 1, -(1 << 30), 1), ErrSize);  // 12 times that is a large number in 32 bits
  EXPECT_EQ(dst, 7);
}
