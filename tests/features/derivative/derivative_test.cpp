/*
 * Checks the derivative filters from bytes to words and from floats to floats. TestMasks compares
 * them with a plain convolution, whose weights are products of the taps in kMasks, on whole
 * numbers that make the order of addition irrelevant. Other tests use values that do round, to pin
 * down the orders in which floats are added at made edges and between them. The rest fixes signs,
 * the order of the argument checks and buffer sizes.
 */
#include "features/derivative/derivative.h"

#include <gtest/gtest.h>

#include <array>
#include <bit>
#include <cmath>
#include <type_traits>

#include "support/region.h"

using namespace ryxcv;

namespace {

using Taps = std::array<int, 5>;
// The weight at column i and row j is row[i] * column[j], with the centre at index 2. Masks of 3x3
// have a 0 at either end of their taps.
struct Mask {
  DerivativeKind kind;
  MaskSize size;
  Taps row, column;  // their product
};
// Both signs of a difference are needed, since the kinds disagree: kDifference is right minus
// left, or below minus above, and kLeftMinusRight is the reverse.
constexpr Taps kDifference3 = {0, -1, 0, 1, 0}, kLeftMinusRight3 = {0, 1, 0, -1, 0}, kSmooth3 = {0, 1, 2, 1, 0},
               kScharr3 = {0, 3, 10, 3, 0}, kSum3 = {0, 1, 1, 1, 0}, kSecond3 = {0, 1, -2, 1, 0},
               kDifference5 = {-1, -2, 0, 2, 1}, kLeftMinusRight5 = {1, 2, 0, -2, -1}, kSmooth5 = {1, 4, 6, 4, 1},
               kSecond5 = {1, 0, -2, 0, 1};
// DerivSobelVert and DerivPrewittVert take left minus right, but DerivScharrVert and
// DerivSobelNegVert right minus left.
constexpr Mask kMasks[] = {
    {DerivSobelVert, MaskSize3x3, kLeftMinusRight3, kSmooth3},
    {DerivSobelVert, MaskSize5x5, kLeftMinusRight5, kSmooth5},
    {DerivSobelHoriz, MaskSize3x3, kSmooth3, kDifference3},
    {DerivSobelHoriz, MaskSize5x5, kSmooth5, kDifference5},
    {DerivScharrVert, MaskSize3x3, kDifference3, kScharr3},
    {DerivScharrHoriz, MaskSize3x3, kScharr3, kDifference3},
    {DerivPrewittVert, MaskSize3x3, kLeftMinusRight3, kSum3},
    {DerivPrewittHoriz, MaskSize3x3, kSum3, kDifference3},
    {DerivSobelSecondVert, MaskSize3x3, kSecond3, kSmooth3},
    {DerivSobelSecondVert, MaskSize5x5, kSecond5, kSmooth5},
    {DerivSobelSecondHoriz, MaskSize3x3, kSmooth3, kSecond3},
    {DerivSobelSecondHoriz, MaskSize5x5, kSmooth5, kSecond5},
    {DerivSobelNegVert, MaskSize3x3, kDifference3, kSmooth3},
    {DerivSobelNegVert, MaskSize5x5, kDifference5, kSmooth5},
};

// Whole numbers give exact sums in any order, so that floats and bytes have the same results, in place and not.
template <class Src, class Dst, class Filter>
void TestMasks(DataType srcType, DataType dstType, Filter filter) {
  unsigned seed = 0;
  for (const int width : {1, 2, 3, 4, 5, 12, 261})
    for (const int height : {1, 2, 3, 4, 5, 7})
      for (const BorderType borderType : {0x01, 0x03, 0x06, 0x13, 0x23, 0x43, 0x83, 0x51, 0xA6, 0xF0}) {
        // One mask for each size and border, in turn: the 420 combinations go through the 14 masks
        // 30 times.
        const Mask& mask = kMasks[++seed % std::size(kMasks)];
        const bool inPlace = std::is_same_v<Src, Dst> && seed % 3 == 0;
        SCOPED_TRACE(testing::Message() << "kind " << mask.kind << ", mask " << mask.size << ", " << width << "x"
                                        << height << ", border " << std::hex << borderType
                                        << (inPlace ? ", in place" : ""));
        const int radius = mask.size == MaskSize3x3 ? 1 : 2;
        const Border border(borderType);
        const int left = border.left ? radius : 0, top = border.above ? radius : 0;
        Image<Src> source(left + width + (border.right ? radius : 0), top + height + (border.below ? radius : 0), 1,
                          {.guard = seed % 2 ? Guard::After : Guard::Before});
        FillRandom(source, 0, 255, seed);
        // Floats lose their fractions here, bytes stay as they are.
        Fill(source, [&](int x, int y, int) { return std::floor(source(x, y)); });
        const ImageSize size = {width, height};
        const Src value = 200;
        const Region<Src> region = {source, left, top, size, border, value};
        Image<Dst> expected(width, height), result(width, height, 1, {.slack = 2 * sizeof(Dst)});
        Fill(expected, [&](int x, int y, int) {
          int sum = 0;
          // Walks 5x5 for small masks, too. A weight of 0 is skipped before its pixel is asked
          // for, since a 3x3 mask has a margin of just one pixel in memory. The largest sum, 3 *
          // 16 * 255 = 12240, fits a word.
          for (int j = 0; j < 5; ++j)
            for (int i = 0; i < 5; ++i)
              if (const int weight = mask.row[i] * mask.column[j])
                sum += weight * static_cast<int>(region.Pixel(x + i - 2, region.Row(y + j - 2)));
          return sum;
        });

        int bytes = 0;
        ASSERT_EQ(DerivFilterGetBufferSize(width, height, mask.size, srcType, dstType, 1, &bytes), StatusOk);
        const WorkBuffer buffer(bytes);
        Src* const from = &source(left, top);
        // With different types, `from` cannot be passed as the result, so this call must not even
        // be compiled then.
        if constexpr (std::is_same_v<Src, Dst>) {
          if (inPlace) {
            filter(from, source.step(), from, source.step(), width, height, mask.size, borderType, value, buffer.data(),
                   mask.kind);
            Fill(result, [&](int x, int y, int) { return source(left + x, top + y); });
          }
        }
        if (!inPlace)
          filter(from, source.step(), result.data(), result.step(), width, height, mask.size, borderType, value,
                 buffer.data(), mask.kind);
        ExpectSame(result, expected);
        if (testing::Test::HasFailure()) return;
      }
}

TEST(Derivative, AppliesItsMasks) {
  TestMasks<std::uint8_t, std::int16_t>(DataType8u, DataType16s, DerivFilterBorder_8u16s);
  TestMasks<float, float>(DataType32f, DataType32f, DerivFilterBorder_32f);
}

// The middle row of a ramp and of its transpose.
TEST(Derivative, HasTheSignOfItsName) {
  // At the middle, right minus left is 3 - 1 = 2. Times 1 + 2 + 1 that is 8, times 3 + 10 + 3 it
  // is 32. For 5x5, the taps 1 2 0 -2 -1 over 0 to 4 give -8, times 16 is -128.
  Image<std::uint8_t> right(5, 5), down(5, 5);
  Fill(right, [](int x, int, int) { return x; });
  Fill(down, [](int, int y, int) { return y; });
  std::uint8_t buffer[128];
  const auto middle = [&](DerivativeFilter<std::uint8_t, std::int16_t>* filter, const Image<std::uint8_t>& source,
                          MaskSize mask = MaskSize3x3) {
    std::int16_t result[25];
    EXPECT_EQ(filter(source.data(), 5, result, 10, 5, 5, mask, BorderReplicate, 0, buffer), StatusOk);
    return result[12];
  };
  EXPECT_EQ(middle(DerivSobelVertBorder_8u16s, right), -8);
  EXPECT_EQ(middle(DerivSobelNegVertBorder_8u16s, right), 8);
  EXPECT_EQ(middle(DerivScharrVertBorder_8u16s, right), 32);
  EXPECT_EQ(middle(DerivSobelVertBorder_8u16s, right, MaskSize5x5), -128);
  EXPECT_EQ(middle(DerivSobelHorizBorder_8u16s, down), 8);
  EXPECT_EQ(middle(DerivScharrHorizBorder_8u16s, down), 32);

  // The differences from a neighbour in the row above.
  const auto diagonal = [&](DerivativeKind kind) {
    std::int16_t result[25];
    DerivFilterBorder_8u16s(right.data(), 5, result, 10, 5, 5, MaskSize5x5, BorderReplicate, 0, buffer, kind);
    return result[12];
  };
  // The middle pixel is 2, with 1 at its upper left and 3 at its upper right.
  EXPECT_EQ(diagonal(DerivDiagUpLeft), 1);
  EXPECT_EQ(diagonal(DerivDiagUpRight), -1);
}

// 1, 1 and 2^24 under 1 2 1 add up to 2^24 + 2 or to 2^24 + 4.
TEST(Derivative, AddsInAnotherOrderAtMadeEdges) {
  Image<float> image(8, 8);
  Fill(image, [](int x, int y, int) { return x != 2 || y < 1 || y > 3 ? 0 : y == 3 ? 1 << 24 : 1; });
  alignas(4) std::uint8_t buffer[1024];
  float result[36];
  // result[6] begins the second row, and the column to its right holds 1, 1 and 2^24. The exact
  // sum is 2^24 + 3, but floats there are 2 apart. Adding the outer two first loses the 1 and
  // leaves 2^24 + 2. Adding 1 + 2 first ends in a tie, which goes to the even 2^24 + 4.
  const auto first = [&](BorderType border, const float* source, int step) {
    EXPECT_EQ(DerivSobelNegVertBorder_32f(source, step, result, 24, 6, 6, MaskSize3x3, border, 0, buffer), StatusOk);
    return result[6];
  };
  // Column 0 of the image is 0 like the constant, so both calls see the same neighbours and differ
  // in the order alone.
  EXPECT_EQ(first(BorderInMem, &image(1, 1), image.step()), 16777218);
  EXPECT_EQ(first(BorderConstant, &image(1, 1), image.step()), 16777220);
}

// An image may be just as wide as its two made edges. With its left side in memory, it still has columns between them.
TEST(Derivative, AddsNarrowImagesLikeTheEndsOfWideOnes) {
  Image<float> source(12, 9), wide(12, 9);
  FillRandom(source, -1, 1);
  std::uint8_t buffer[2048];
  for (const auto& [mask, width] : {std::pair(MaskSize3x3, 2), {MaskSize5x5, 4}}) {
    // The narrow image is the right end of the wide one, columns 10 and 11 or 8 to 11. Its left
    // neighbours are read from memory, so both calls filter the same pixels.
    const int left = 12 - width;
    Image<float> narrow(width, 9), expected(width, 9);
    DerivSobelVertBorder_32f(source.data(), 48, wide.data(), 48, 12, 9, mask, BorderReplicate, 0, buffer);
    DerivSobelVertBorder_32f(&source(left, 0), 48, narrow.data(), narrow.step(), width, 9, mask,
                             BorderReplicate | BorderInMemLeft, 0, buffer);
    Fill(expected, [&](int x, int y, int) { return wide(left + x, y); });
    ExpectSame(narrow, expected);
  }
}

// One number for the bits of all results, in place and not, recorded from a plain model of the sums. It does not see
// the signs. Images of three columns or of one row add everywhere as at made edges.
TEST(Derivative, KeepsItsOrdersOfAddition) {
  struct Case {
    DerivativeKind kind;
    MaskSize mask;
    std::uint32_t bits;
  };
  struct Call {
    int width, height;
    BorderType border;
  };
  for (const Case& c : {
           Case{DerivSobelVert, MaskSize3x3, 3149253319u},
           Case{DerivSobelVert, MaskSize5x5, 4123220048u},
           Case{DerivSobelHoriz, MaskSize3x3, 3938592086u},
           Case{DerivSobelHoriz, MaskSize5x5, 40095835u},
           Case{DerivScharrVert, MaskSize3x3, 68232211u},
           Case{DerivScharrHoriz, MaskSize3x3, 1105196557u},
           Case{DerivSobelNegVert, MaskSize3x3, 3149253319u},
           Case{DerivSobelNegVert, MaskSize5x5, 4123220048u},
       }) {
    std::uint8_t buffer[2048];
    std::uint32_t bits = 0;
    for (const auto& [width, height, border] : {Call{13, 9, 0x01}, Call{3, 9, 0x01}, Call{9, 1, 0x31}}) {
      // Two more rows above and below the filtered ones, as many as a 5x5 mask can reach.
      Image<float> source(width, height + 4), result(width, height);
      FillRandom(source, -1, 1);
      // In place has to come second, since it writes over the source.
      for (float* const out : {result.data(), source.row(2)}) {
        DerivFilterBorder_32f(source.row(2), source.step(), out, result.step(), width, height, c.mask, border, 0,
                              buffer, c.kind);
        // A flipped sign adds 2^31, which stays 2^31 modulo 2^32 under an odd factor. So the flips
        // of all 306 results cancel, and DerivSobelVert shares its numbers with DerivSobelNegVert.
        // Reading the values in one run needs rows without gaps.
        for (int i = 0; i < width * height; ++i) bits = bits * 16777619 + std::bit_cast<std::uint32_t>(out[i]);
      }
    }
    EXPECT_EQ(bits, c.bits) << "kind " << c.kind << ", mask " << c.mask;
  }
}

TEST(Derivative, ChecksArguments) {
  const float source[16] = {};
  float result[16];
  std::uint8_t buffer[512];
  struct Case {
    int srcStep, dstStep, width, height;
    MaskSize mask;
    BorderType border;
    // They part at mask 55 with a wrong border: Scharr refuses the mask, while Sobel takes it and
    // goes on to the border.
    Status sobel, scharr;
  };
  // Later faults stay in the rows, which shows the order: size, multiples of the steps, mask size,
  // border.
  for (const Case& c : {
           Case{16, 16, 4, 4, 33, 1, StatusOk, StatusOk},
           Case{18, 16, 0, 4, 34, 0, ErrSize, ErrSize},
           Case{18, 16, 4, 4, 34, 0, ErrStepMultiple, ErrStepMultiple},
           Case{16, 18, 4, 4, 34, 0, ErrStepMultiple, ErrStepMultiple},
           Case{16, 16, 4, 4, 34, 0, ErrMaskSize, ErrMaskSize},
           Case{16, 16, 4, 4, 55, 0x10, ErrBorder, ErrMaskSize},
           Case{16, 16, 4, 4, 33, 0x101, ErrBorder, ErrBorder},
       }) {
    EXPECT_EQ(
        DerivSobelVertBorder_32f(source, c.srcStep, result, c.dstStep, c.width, c.height, c.mask, c.border, 0, buffer),
        c.sobel);
    EXPECT_EQ(DerivScharrHorizBorder_32f(source, c.srcStep, result, c.dstStep, c.width, c.height, c.mask, c.border, 0,
                                         buffer),
              c.scharr);
  }
  // The missing buffer wins over the empty size, the step of 18 and the wrong mask.
  EXPECT_EQ(DerivSobelHorizBorder_32f(source, 18, result, 16, 0, 4, 34, 0, 0, nullptr), ErrNullPtr);
}

TEST(Derivative, TellsBufferSizes) {
  int size = 0;
  const auto ask = [&](int width, int height, MaskSize mask, DataType from, DataType to, int channels = 1) {
    // -1 is no size, so it shows whether the query wrote: it must on success and must not on an
    // error.
    size = -1;
    const Status status = DerivFilterGetBufferSize(width, height, mask, from, to, channels, &size);
    EXPECT_EQ(size == -1, status != StatusOk);
    return status == StatusOk ? size : status;
  };
  EXPECT_EQ(ask(100, 50, 33, DataType32f, DataType32f), 3328);
  EXPECT_EQ(ask(100, 50, 55, DataType32f, DataType32f), 7008);
  EXPECT_EQ(ask(100, 50, 33, DataType8u, DataType16s), 352);
  EXPECT_EQ(ask(100, 50, 55, DataType8u, DataType16s), 768);
  EXPECT_EQ(ask(1, 1, 33, DataType32f, DataType32f), 192);
  EXPECT_EQ(ask(100, 50, 33, DataType16s, DataType16s), 640 + 608 + 832 + 32);
  // The errors, again with later faults behind them: the size comes before the mask size, and the
  // data types come before the channels.
  EXPECT_EQ(ask(0, 50, 34, DataType8u, DataType8u), ErrSize);
  EXPECT_EQ(ask(100, 50, 34, DataType8u, DataType8u), ErrMaskSize);
  EXPECT_EQ(ask(100, 50, 33, DataType8u, DataType32f, 3), ErrDataType);
  EXPECT_EQ(ask(100, 50, 33, DataType8u, DataType16s, 3), ErrChannels);
  // The width itself fits an int, but the buffer for it is too large.
  EXPECT_EQ(ask(613566757, 1, 55, DataType8u, DataType16s), ErrSizeTooLarge);

  // The queries for single kinds have tests of their own in front: words as source are refused
  // even before the empty size, though DerivFilterGetBufferSize answers for them above, and Scharr
  // refuses 5x5 before the null pointer.
  EXPECT_EQ(DerivSobelHorizGetBufferSize(0, 0, 0, DataType16s, DataType16s, 1, nullptr), ErrDataType);
  EXPECT_EQ(DerivScharrGetBufferSize(0, 0, MaskSize5x5, 0, 0, 1, nullptr), ErrMaskSize);
  EXPECT_EQ(DerivSobelNegVertGetBufferSize(1, 1, MaskSize5x5, DataType8u, DataType16s, 1, nullptr), ErrNullPtr);
}

}  // namespace
