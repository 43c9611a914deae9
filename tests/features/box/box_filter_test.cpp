#include "features/box/box_filter.h"

#include <gtest/gtest.h>

#include <bit>
#include <cmath>
#include <limits>

#include "border/border_index.h"
#include "support/image.h"

using namespace ryxcv;

// Filters the region of the result's size at (left, top), in place or not, with exactly the buffer that the query
// answers.
static void Filter(Image<float>& image, int left, int top, ImageSize mask, BorderType border, bool inPlace,
                   Image<float>& result) {
  const float value = 7;
  const int width = result.width(), height = result.height();
  int bytes = 0;
  ASSERT_EQ(BoxFilterBorderGetBufferSize(width, height, mask.width, mask.height, DataType32f, 1, &bytes), StatusOk);
  const WorkBuffer buffer(bytes);
  float* const source = &image(left, top);
  ASSERT_EQ(BoxFilterBorder_32f(source, image.step(), inPlace ? source : result.data(),
                                inPlace ? image.step() : result.step(), width, height, mask.width, mask.height, border,
                                &value, buffer.data()),
            StatusOk);
  if (inPlace) Fill(result, [&](int x, int y, int) { return image(left + x, top + y); });
}

// Sums of small whole numbers are exact in any order.
TEST(BoxFilter, AveragesWindows) {
  unsigned seed = 0;
  for (const int width : {1, 2, 3, 8, 9, 19, 39})
    for (const int height : {1, 2, 3, 7, 16})
      for (const ImageSize mask :
           {ImageSize{1, 1}, {2, 2}, {3, 3}, {1, 4}, {8, 1}, {5, 5}, {7, 5}, {4, 3}, {6, 6}, {9, 4}, {11, 3}, {21, 2}})
        for (const BorderType borderType : {0x01, 0x03, 0x06, 0x43, 0x93, 0x61, 0xF0}) {
          const bool inPlace = ++seed % 2 == 0;
          SCOPED_TRACE(testing::Message() << width << "x" << height << ", mask " << mask.width << "x" << mask.height
                                          << ", border " << std::hex << borderType << (inPlace ? ", in place" : ""));
          const Border border(borderType);
          const int left = border.left ? (mask.width - 1) / 2 : 0, right = border.right ? mask.width / 2 : 0;
          const int above = border.above ? (mask.height - 1) / 2 : 0, below = border.below ? mask.height / 2 : 0;
          Image<float> image(left + width + right, above + height + below);
          FillRandom(image, 0, 256, seed);
          Fill(image, [&](int x, int y, int) { return std::floor(image(x, y)); });

          // A mirror reflects all pixels that are there, also those beside the region.
          const auto index = [&](int position, int extent) {
            return BorderIndex(position, extent, border.kind, false, false);
          };
          Image<float> expected(width, height);
          Fill(expected, [&](int x, int y, int) {
            float sum = 0;
            for (int j = 0; j < mask.height; ++j)
              for (int i = 0; i < mask.width; ++i) {
                const auto column = index(left + x + i - (mask.width - 1) / 2, image.width());
                const auto row = index(above + y + j - (mask.height - 1) / 2, image.height());
                sum += column == kBorderConstant || row == kBorderConstant ? 7 : image(column, row);
              }
            return sum * (1.0f / (static_cast<float>(mask.width) * static_cast<float>(mask.height)));
          });
          Image<float> result(width, height, 1, {.slack = 4});
          Filter(image, left, above, mask, borderType, inPlace, result);
          ExpectSame(result, expected);
          if (testing::Test::HasFailure()) return;
        }
}

// One number for the bits of all results under masks of each width, recorded from a plain model of the sums. The blocks
// end in a pair of columns, in a single one and in both.
TEST(BoxFilter, KeepsItsOrdersOfAddition) {
  struct Case {
    int maskWidth;
    std::uint32_t bits;
  };
  for (const Case& c :
       {Case{2, 2224593848u}, Case{3, 2182682998u}, Case{4, 2599507490u}, Case{5, 2800272930u}, Case{6, 2025238260u},
        Case{7, 2130758504u}, Case{8, 2911126468u}, Case{9, 2597444322u}, Case{10, 874114024u}, Case{11, 4230107234u},
        Case{13, 273910204u}, Case{15, 1197329924u}, Case{32, 40647602u}}) {
    std::uint32_t bits = 0;
    for (const int width : {4, 9, 10, 11}) {
      Image<float> image(width + c.maskWidth - 1, 9), result(width, 7);
      for (unsigned seed = 1; seed <= 20; ++seed) {
        FillRandom(image, -1, 1, seed);
        for (const bool inPlace : {false, true}) {
          Filter(image, (c.maskWidth - 1) / 2, 1, {c.maskWidth, 3}, BorderInMem, inPlace, result);
          for (int y = 0; y < 7; ++y)
            for (int x = 0; x < width; ++x) bits = bits * 16777619 + std::bit_cast<std::uint32_t>(result(x, y));
        }
      }
    }
    EXPECT_EQ(bits, c.bits) << c.maskWidth;
  }
}

// Where a single column follows a pair, the end of its window is added, taken away and added again: 2^24 + 2 and -1
// give 2^24 - 1 instead of 2^24.
TEST(BoxFilter, AddsTheEndOfTheLastWindowTwice) {
  for (const int maskWidth : {6, 11})
    for (const int width : {9, 11}) {
      Image<float> image(width + maskWidth - 1, 4), result(width, 2);
      const int end = width - 1 + maskWidth / 4 * 4;  // behind the whole fours of the last window
      image(end - 1, 2) = (1 << 24) + 2;
      image(end, 2) = -1;
      Filter(image, (maskWidth - 1) / 2, 1, {maskWidth, 3}, BorderInMem, false, result);
      const float sum = width == 11 ? 16777215 : 16777216;
      EXPECT_EQ(result(width - 1, 0), sum * (1.0f / static_cast<float>(maskWidth * 3))) << maskWidth << ", " << width;
    }
}

// What a large value takes from the running sums is lost, but each band along a side starts its own.
TEST(BoxFilter, StartsSumsAnewInEachBand) {
  Image<float> image(8, 8);
  Fill(image, [](int x, int y, int) { return x == 3 && y == 0 ? 1e8f : 1; });
  Image<float> result(8, 8), row(6, 8);
  Filter(image, 0, 0, {3, 3}, BorderReplicate, false, result);
  const float third = 1 / 3.0f, expected[] = {22222222, 11111111, third, third, third, third, third, 1};
  for (int y = 0; y < 8; ++y) EXPECT_FLOAT_EQ(result(3, y), expected[y]) << y;

  // Masks of a single row have no running sum down the columns.
  image(3, 0) = std::numeric_limits<float>::infinity();
  Filter(image, 1, 0, {3, 1}, BorderInMem, false, row);
  EXPECT_EQ(row(2, 1), 1);
}

TEST(BoxFilter, ChecksArguments) {
  float pixels[4] = {1, 1, 1, 1};
  std::uint8_t buffer[256];
  struct Case {
    int step, width, maskWidth;
    BorderType border;
    Status status;
  };
  for (const Case& c : {Case{0, 0, 0, 0x10, ErrStep}, Case{8, 0, 0, 0x10, ErrSize}, Case{8, 2, 0, 0x10, ErrMaskSize},
                        Case{8, 2, 1, 0x10, ErrBorder}, Case{8, 2, 1, 0x16, ErrNullPtr}, Case{8, 2, 1, 0x11, StatusOk}})
    EXPECT_EQ(BoxFilterBorder_32f(pixels, c.step, pixels, 8, c.width, 2, c.maskWidth, 1, c.border, nullptr, buffer),
              c.status);
  EXPECT_EQ(BoxFilterBorder_32f(pixels, 0, pixels, 0, 0, 0, 0, 0, 0, nullptr, nullptr), ErrNullPtr);
}

TEST(BoxFilter, TellsBufferSizes) {
  struct Case {
    int width, maskWidth;
    DataType dataType;
    int channels, expected;
  };
  int size = -1;
  for (const Case& c : {Case{16, 3, DataType32f, 1, 1208}, Case{0, 0, 0, 0, ErrSize}, Case{16, 0, 0, 0, ErrMaskSize},
                        Case{16, 3, DataType32s, 0, ErrDataType}, Case{16, 3, DataType8u, 2, ErrChannels},
                        Case{1 << 28, 3, DataType32f, 1, ErrSizeTooLarge}}) {
    size = -1;
    const Status status =
        BoxFilterBorderGetBufferSize(c.width, 16, c.maskWidth, c.maskWidth, c.dataType, c.channels, &size);
    EXPECT_EQ(status == StatusOk ? size : status, c.expected);
    EXPECT_EQ(size == -1, status != StatusOk);
  }
  EXPECT_EQ(BoxFilterBorderGetBufferSize(0, 0, 0, 0, 0, 0, nullptr), ErrNullPtr);
}
