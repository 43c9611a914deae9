/*
 * Compares the drawing of borders between labelled segments with a plain loop over random images,
 * for both label types and both norms. The function under test works in place, so the loop gets a
 * copy made beforehand. A second test fixes the order of the argument checks.
 */
#include <gtest/gtest.h>

#include "ryxcv/segmentation.h"
#include "support/image.h"

template <class Label>
static void TestBounds(Status(RYXCV_CALL* bound)(Label*, int, ImageSize, Label, NormCode)) {
  for (int i = 0; i < 200; ++i) {
    const int width = 1 + i * 7 % 61, height = 1 + i % 4;
    SCOPED_TRACE(testing::Message() << "image " << i << " of " << width << "x" << height);
    const NormCode norm = i % 2 == 0 ? NormCodeL1 : NormCodeInf;
    const Label border = i % 3 == 0 ? 2 : 255;
    Image<Label> image(width, height, 1, {.slack = static_cast<int>(sizeof(Label)), .misalignment = i % 16});
    FillRandom(image, 0, 1 + i % 5, i);
    Image<Label> plain(width, height);
    Fill(plain, [&](int x, int y, int) { return image(x, y); });

    EXPECT_EQ(bound(image.data(), image.step(), image.size(), border, norm), StatusOk);
    // Changes `plain` while reading it, as later pixels must see lines already drawn. With border
    // 9, the row 1 2 3 becomes 1 9 3: the 3 has a border to its left, which does not count as
    // different.
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x) {
        // There is no check against the height because only this row and the one above are asked
        // for.
        const auto differs = [&](int u, int v) {
          return u >= 0 && u < width && v >= 0 && plain(u, v) != border && plain(u, v) != plain(x, y);
        };
        if (differs(x - 1, y) || differs(x, y - 1) ||
            (norm == NormCodeInf && (differs(x - 1, y - 1) || differs(x + 1, y - 1))))
          plain(x, y) = border;
      }
    ExpectSame(image, plain);
    if (testing::Test::HasFailure()) return;
  }
}

TEST(BoundSegments, DrawsLinesInReadingOrder) {
  TestBounds(ryxiBoundSegments_8u_C1IR);
  TestBounds(ryxiBoundSegments_16u_C1IR);
}

TEST(BoundSegments, ChecksArguments) {
  std::uint16_t labels[3] = {1, 2, 3};
  EXPECT_EQ(ryxiBoundSegments_16u_C1IR(nullptr, 0, {0, 0}, 9, 2), ErrNullPtr);
  EXPECT_EQ(ryxiBoundSegments_16u_C1IR(labels, 5, {3, 0}, 9, 2), ErrSize);
  EXPECT_EQ(ryxiBoundSegments_16u_C1IR(labels, 5, {3, 1}, 9, 2), ErrStep);
  EXPECT_EQ(ryxiBoundSegments_16u_C1IR(labels, 7, {3, 1}, 9, 2), ErrStepMultiple);
  // Size, step and pointer are right here, so the norm of 2 is what gets rejected.
  EXPECT_EQ(ryxiBoundSegments_16u_C1IR(labels, 6, {3, 1}, 9, 2), ErrBadArg);
  EXPECT_EQ(labels[1], 2);
}
