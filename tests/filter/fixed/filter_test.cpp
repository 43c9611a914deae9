/*
 * Checks the filters with fixed 3x3 and 5x5 masks against plain models, over many sizes, borders
 * and memory placements. A shared routine builds a region, asks for the buffer size, runs the
 * filter and compares the result with a model passed in as a function. Models for bytes add
 * exactly; those for floats repeat the filter's order of addition, because rounding depends on it.
 * That order can vary with the width, the row, the column and even the address of the output row.
 * Further tests cover large images, infinite pixels, argument checks and buffer sizes.
 */
#include <gtest/gtest.h>

#include <array>
#include <functional>
#include <limits>

#include "core/memory.h"
#include "ryxcv/filter_fixed.h"
#include "support/image.h"
#include "support/region.h"

using namespace ryxcv;

using SizeQuery = Status(RYXCV_CALL*)(ImageSize, MaskSize, int*);
// The Src after the border type is the value of a constant border. Src and Dst are separate
// because some filters turn bytes into 16-bit results.
template <class Src, class Dst>
using Filter = Status(RYXCV_CALL*)(const Src*, int, Dst*, int, ImageSize, MaskSize, BorderType, Src, std::uint8_t*);

// Calls the filter on regions of many sizes, with all kinds of borders. `expected(region, x, y, address)` is the result
// in row y, which starts at `address`.
template <class Src, class Dst, class Expected>
static void TestFilter(SizeQuery getBufferSize, Filter<Src, Dst> filter, MaskSize mask, Src low, Src high,
                       Expected expected) {
  // Any mask other than 3x3 is taken as 5x5.
  const int radius = mask == MaskSize3x3 ? 1 : 2;
  unsigned seed = 0;
  // The widths lie on both sides of 10, where float rows change their order of addition, and
  // include multiples of 4 and their neighbours, where blocks end.
  for (const int width : {1, 2, 3, 4, 5, 9, 10, 11, 12, 17, 20, 21, 39})
    for (const int height : {1, 2, 3, 4, 5, 18, 19})
      for (const BorderType borderType : {0x01, 0x03, 0x06, 0x13, 0x23, 0x43, 0x83, 0x51, 0xA6, 0xF0, 0xF3}) {
        SCOPED_TRACE(testing::Message() << mask << ", " << width << "x" << height << ", border " << std::hex
                                        << borderType);
        ++seed;
        const Border border(borderType);
        // Sides in memory get a margin of just the radius, so the source holds no pixel that the
        // mask may not read.
        const int left = border.left ? radius : 0, top = border.above ? radius : 0;
        Image<Src> source(left + width + (border.right ? radius : 0), top + height + (border.below ? radius : 0), 1,
                          {.guard = seed % 2 ? Guard::After : Guard::Before});
        FillRandom(source, low, high, seed);
        const ImageSize size = {width, height};
        // Slack runs through three values and misalignment through four, so any twelve seeds in a
        // row meet every pair. Misalignment matters to the values too, as the 5x5 Laplacian of
        // floats adds differently in aligned rows.
        Image<Dst> result(
            width, height, 1,
            {.slack = static_cast<int>(seed % 3 * sizeof(Dst)), .misalignment = std::array{0, 4, 8, 1}[seed % 4]});
        int bytes = 0;
        ASSERT_EQ(getBufferSize(size, mask, &bytes), StatusOk);
        const WorkBuffer buffer(bytes);
        // 85 for bytes and a third for floats, a value that is not exact in binary and so shows
        // rounding in constant borders.
        const Src value = high / 3;
        ASSERT_EQ(filter(&source(left, top), source.step(), result.data(), result.step(), size, mask, borderType, value,
                         buffer.data()),
                  StatusOk);

        const Region<Src> region = {source, left, top, size, border, value};
        Image<Dst> plain(width, height);
        // The model gets the address of the filter's own output row, not that of `plain`, whose
        // alignment may differ.
        Fill(plain, [&](int x, int y, int) { return expected(region, x, y, result.row(y)); });
        ExpectSame(result, plain);
        // Stops at the first failing case, which the trace above describes.
        if (testing::Test::HasFailure()) return;
      }
}

// ---- Bytes: exact sums over the mask.

using Mask = std::array<std::array<int, 5>, 5>;

// The mask is applied as written, without flipping: mask[i][j] weighs the pixel at x + j - 2, y +
// i - 2. A 3x3 mask is padded with zeros, and `scale` turns the exact sum into the result.
template <class Dst>
static void TestBytes(SizeQuery getBufferSize, Filter<std::uint8_t, Dst> filter, MaskSize maskSize, const Mask& mask,
                      int (*scale)(int)) {
  TestFilter<std::uint8_t>(getBufferSize, filter, maskSize, 0, 255, [&](const auto& region, int x, int y, const void*) {
    int sum = 0;
    // Skipping weights of 0 is needed, not just quicker: a 3x3 case has a margin of one pixel in
    // memory, and the outer ring of the 5x5 array would reach past it.
    for (int i = 0; i < 5; ++i)
      for (int j = 0; j < 5; ++j)
        if (mask[i][j] != 0) sum += mask[i][j] * region.Pixel(x + j - 2, region.Row(y + i - 2));
    return scale(sum);
  });
}

TEST(FixedFilter, FiltersBytes) {
  // No clamping is needed: the largest sum of these masks is 56 * 255 = 14280, from the 5x5
  // Laplacian, which fits 16 bits.
  const auto unscaled = [](int sum) { return sum; };
  // Rounds a ninth of the sum to the nearest: 13 gives 35 / 18 = 1, and 14 gives 37 / 18 = 2. A
  // ninth is never halfway between two numbers.
  TestBytes(ryxiFilterLowpassGetBufferSize_8u_C1R, ryxiFilterLowpassBorder_8u_C1R, MaskSize3x3,
            {{{}, {0, 1, 1, 1, 0}, {0, 1, 1, 1, 0}, {0, 1, 1, 1, 0}, {}}}, [](int sum) { return (2 * sum + 9) / 18; });
  // 2621 / 65536 is slightly less than 1 / 25 and the division cuts off, so flat areas come out
  // one lower: a sum of 25 gives 0, and 25 * 255 = 6375 gives 254.
  TestBytes(ryxiFilterLowpassGetBufferSize_8u_C1R, ryxiFilterLowpassBorder_8u_C1R, MaskSize5x5,
            {{{1, 1, 1, 1, 1}, {1, 1, 1, 1, 1}, {1, 1, 1, 1, 1}, {1, 1, 1, 1, 1}, {1, 1, 1, 1, 1}}},
            [](int sum) { return sum * 2621 / 65536; });
  TestBytes(ryxiFilterLaplacianGetBufferSize_8u16s_C1R, ryxiFilterLaplacianBorder_8u16s_C1R, MaskSize3x3,
            {{{}, {0, 2, 0, 2, 0}, {0, 0, -8, 0, 0}, {0, 2, 0, 2, 0}, {}}}, unscaled);
  TestBytes(ryxiFilterLaplacianGetBufferSize_8u16s_C1R, ryxiFilterLaplacianBorder_8u16s_C1R, MaskSize5x5,
            {{{2, 4, 4, 4, 2}, {4, 0, -8, 0, 4}, {4, -8, -24, -8, 4}, {4, 0, -8, 0, 4}, {2, 4, 4, 4, 2}}}, unscaled);
  TestBytes(ryxiFilterSobelCrossGetBufferSize_8u16s_C1R, ryxiFilterSobelCrossBorder_8u16s_C1R, MaskSize3x3,
            {{{}, {0, -1, 0, 1, 0}, {}, {0, 1, 0, -1, 0}, {}}}, unscaled);
  TestBytes(ryxiFilterSobelCrossGetBufferSize_8u16s_C1R, ryxiFilterSobelCrossBorder_8u16s_C1R, MaskSize5x5,
            {{{-1, -2, 0, 2, 1}, {-2, -4, 0, 4, 2}, {}, {2, 4, 0, -4, -2}, {1, 2, 0, -2, -1}}}, unscaled);
}

// ---- Floats: first along the rows, then down the columns, each in an order of its own.

// p(i) is the pixel i columns from the output; `wide` rows have more than 10 pixels.
using RowSum = float (*)(const std::function<float(int)>& p, bool wide);

// `total` is the sum of the row's weights. A row wholly outside a constant border is one product,
// total * value, which may round differently from adding the taps one by one. All other rows go
// through `sum`, even where single pixels come from the border.
static float Filtered(const Region<float>& region, int x, int y, float total, RowSum sum) {
  const std::ptrdiff_t row = region.Row(y);
  if (row == kBorderConstant) return total * region.value;
  return sum([&](int i) { return region.Pixel(x + i, row); }, region.size.width > 10);
}

TEST(FixedFilter, TakesMeansOfFloats) {
  TestFilter<float, float>(ryxiFilterLowpassGetBufferSize_32f_C1R, ryxiFilterLowpassBorder_32f_C1R, MaskSize3x3, -1, 1,
                           [](const Region<float>& region, int x, int y, const void*) {
                             const auto r = [&](int i) {
                               return Filtered(region, x, y + i, 3, [](auto& p, bool wide) {
                                 // The order shows in the last bits: for 1e8, 1, -1e8 the wide
                                 // form gives 1, while the narrow one loses the 1 and gives 0.
                                 return wide ? (p(-1) + p(1)) + p(0) : (p(-1) + p(0)) + p(1);
                               });
                             };
                             return ((r(-1) + r(0)) + r(1)) * 0.11111111f;
                           });
  TestFilter<float, float>(
      ryxiFilterLowpassGetBufferSize_32f_C1R, ryxiFilterLowpassBorder_32f_C1R, MaskSize5x5, -1, 1,
      [](const Region<float>& region, int x, int y, const void*) {
        const int width = region.size.width, height = region.size.height;
        float r[5];
        for (int i = 0; i < 5; ++i)
          r[i] = Filtered(region, x, y + i - 2, 5, [](auto& p, bool wide) {
            // Wide rows add the outer pair, then the centre, then the inner pair as one term;
            // narrow rows add from left to right.
            return wide ? ((p(-2) + p(2)) + p(0)) + (p(-1) + p(1)) : (((p(-2) + p(-1)) + p(0)) + p(1)) + p(2);
          });
        // The one output that adds in an order of its own.
        if (width > 10 && x == width - 2 && region.border.kind == BorderKind::Mirror && region.border.right)
          for (int i = 0; i < 5; ++i) {
            // Under a mirror no row is constant, so the pixels can be read without Filtered. At
            // this column p(2) lies just past the edge and mirrors back to p(0).
            const std::ptrdiff_t row = region.Row(y + i - 2);
            const auto p = [&](int k) { return region.Pixel(x + k, row); };
            r[i] = ((p(-2) + p(0)) + p(2)) + (p(-1) + p(1));
          }
        // Rows come in pairs: 0 1 | 2 3 | … and the last two; an odd one before these is alone.
        const bool lastTwo = y >= height - 2, second = lastTwo ? height > 1 && y == height - 1 : y % 2 == 1;
        const bool alone = height == 1 || (!lastTwo && !second && y == height - 3);
        // Columns are taken in blocks of four and the rest singly: width 11 has blocks up to
        // column 7, and widths below 4 have none.
        const bool block = x < width / 4 * 4;
        // The two rows of a pair share four of their five source rows. In a block the first adds
        // r[0] to the sum of the shared ones and the second adds r[4] to that same sum, so the
        // brackets here and in the paired form below must agree.
        if (second)
          return (block ? r[4] + ((r[0] + r[1]) + (r[2] + r[3])) : (((r[4] + r[0]) + r[1]) + r[2]) + r[3]) * 0.04f;
        if (!block) return ((((r[0] + r[1]) + r[2]) + r[3]) + r[4]) * 0.04f;
        return (alone ? (r[3] + r[4]) + ((r[1] + r[2]) + r[0]) : r[0] + ((r[1] + r[2]) + (r[3] + r[4]))) * 0.04f;
      });
}

TEST(FixedFilter, TakesDerivativesOfFloats) {
  TestFilter<float, float>(ryxiFilterLaplacianGetBufferSize_32f_C1R, ryxiFilterLaplacianBorder_32f_C1R, MaskSize3x3, -1,
                           1, [](const Region<float>& region, int x, int y, const void*) {
                             const auto r = [&](int i) {
                               return Filtered(region, x, y + i, 2, [](auto& p, bool) { return p(-1) + p(1); });
                             };
                             // The row sums have weights 1 and 1, hence the total of 2 above.
                             // Their factor of 2 is applied here, and the centre, always inside
                             // the image, is read directly.
                             return 2 * (r(-1) + r(1)) - 8 * region.Pixel(x, y);
                           });
  TestFilter<float, float>(ryxiFilterLaplacianGetBufferSize_32f_C1R, ryxiFilterLaplacianBorder_32f_C1R, MaskSize5x5, -1,
                           1, [](const Region<float>& region, int x, int y, const void* address) {
                             // The 5x5 mask is a sum of two products: r smooths along the row with
                             // 1 4 6 4 1, and s takes the second difference 1 0 -2 0 1. Each is
                             // combined with the other pattern down the columns. The centre weight
                             // is 6 * -2 + -2 * 6 = -24, as in the mask for bytes.
                             const auto r = [&](int i) {
                               return Filtered(region, x, y + i, 16, [](auto& p, bool wide) {
                                 return wide ? ((p(-2) + p(2)) + 6 * p(0)) + 4 * (p(-1) + p(1))
                                             : ((p(-2) + 4 * (p(-1) + p(1))) + 6 * p(0)) + p(2);
                               });
                             };
                             const auto s = [&](int i) {
                               return Filtered(region, x, y + i, 0, [](auto& p, bool wide) {
                                 return wide ? (p(-2) + p(2)) - 2 * p(0) : (p(-2) - 2 * p(0)) + p(2);
                               });
                             };
                             // Blocks occur only where the output row starts at a multiple of 16
                             // bytes, so equal pixels can give different last bits in rows of
                             // different alignment.
                             const bool block = AddressAsInteger(address) % 16 == 0 && x < region.size.width / 4 * 4;
                             return ((r(-2) + r(2)) - 2 * r(0)) +
                                    (block ? (s(-2) + s(2)) + (6 * s(0) + 4 * (s(-1) + s(1)))
                                           : ((6 * s(0) + s(-2)) + 4 * (s(-1) + s(1))) + s(2));
                           });
  TestFilter<float, float>(ryxiFilterSobelCrossGetBufferSize_32f_C1R, ryxiFilterSobelCrossBorder_32f_C1R, MaskSize3x3,
                           -1, 1, [](const Region<float>& region, int x, int y, const void*) {
                             const auto r = [&](int i) {
                               // The weights add up to 0, so a constant row outside contributes 0
                               // * value.
                               return Filtered(region, x, y + i, 0, [](auto& p, bool) { return p(-1) - p(1); });
                             };
                             return r(1) - r(-1);
                           });
  TestFilter<float, float>(ryxiFilterSobelCrossGetBufferSize_32f_C1R, ryxiFilterSobelCrossBorder_32f_C1R, MaskSize5x5,
                           -1, 1, [](const Region<float>& region, int x, int y, const void*) {
                             const auto r = [&](int i) {
                               return Filtered(region, x, y + i, 0,
                                               [](auto& p, bool) { return (p(-2) - p(2)) + 2 * (p(-1) - p(1)); });
                             };
                             return (r(2) - r(-2)) + 2 * (r(1) - r(-1));
                           });
}

// Results of more than 16 MB are stored past the cache. Their halves are not.
template <class Src, class Dst>
static void TestLargeImage(SizeQuery getBufferSize, Filter<Src, Dst> filter) {
  // With steps rounded up to 16 bytes, either type gives about 17.2 million bytes: 4200 rows of
  // 4112 for 16-bit results, 2100 rows of 8208 for floats. A half stays well below the limit.
  const int width = 2051, height = 8400 / sizeof(Dst), half = height / 2;
  Image<Src> source(width, height);
  FillRandom(source, 0, 255);
  // The slack fills each row up to a multiple of 16 bytes, so all rows of both results are aligned
  // alike and add in the same order.
  const Placement place = {.slack = 16 - width * static_cast<int>(sizeof(Dst)) % 16, .misalignment = 0};
  Image<Dst> whole(width, height, 1, place), halves(width, height, 1, place);
  int bytes = 0;
  ASSERT_EQ(getBufferSize(source.size(), MaskSize5x5, &bytes), StatusOk);
  const WorkBuffer buffer(bytes);
  const auto run = [&](Image<Dst>& result, int top, int rows, BorderType border) {
    filter(source.row(top), source.step(), result.row(top), result.step(), {width, rows}, MaskSize5x5, border, 0,
           buffer.data());
  };
  run(whole, 0, height, BorderMirror);
  // The halves must read each other's rows at the seam instead of mirroring there, so the inner
  // side of each is marked as in memory.
  run(halves, 0, half, BorderMirror | BorderInMemBottom);
  run(halves, half, half, BorderMirror | BorderInMemTop);
  ExpectSame(whole, halves);
}

TEST(FixedFilter, GivesTheSameForLargeImages) {
  TestLargeImage(ryxiFilterLaplacianGetBufferSize_8u16s_C1R, ryxiFilterLaplacianBorder_8u16s_C1R);
  TestLargeImage(ryxiFilterLaplacianGetBufferSize_32f_C1R, ryxiFilterLaplacianBorder_32f_C1R);
}

// An infinite pixel beside a mirrored edge: its difference with itself is NaN, but is taken as 0 in wide rows above and
// below the image.
TEST(FixedFilter, WideMirroredRowsOutsideEndInZero) {
  for (const int width : {20, 21}) {
    Image<float> source(width, 4), result(width, 3);
    Fill(source, [](int, int, int) { return 1; });
    // In the last column, the left neighbour and the mirrored right one are both this pixel.
    source(width - 2, 0) = std::numeric_limits<float>::infinity();
    int bytes = 0;
    ryxiFilterSobelCrossGetBufferSize_32f_C1R(result.size(), MaskSize3x3, &bytes);
    const WorkBuffer buffer(bytes);
    // Row 0 of the source holds the infinity. From top 1 it lies above the image and touches
    // output row 0; from top 0 with three rows it belongs to the image and touches output row 1;
    // with a single row it is mirrored above and below itself.
    const auto filter = [&](int top, int height) {
      ryxiFilterSobelCrossBorder_32f_C1R(source.row(top), source.step(), result.data(), result.step(), {width, height},
                                         MaskSize3x3, top == 0 ? BorderMirror : BorderMirror | BorderInMemTop, 0,
                                         buffer.data());
      return result(width - 1, top == 0 && height > 1 ? 1 : 0);
    };
    // Width 21 takes the difference as 0, while width 20 still yields NaN, so the two widths lie
    // on either side of the change.
    EXPECT_EQ(std::isnan(filter(1, 3)), width == 20);
    EXPECT_EQ(std::isnan(filter(0, 1)), width == 20);
    EXPECT_TRUE(std::isnan(filter(0, 3)));  // the row belongs to the image
  }
}

TEST(FixedFilter, ChecksArgumentsInOrder) {
  struct Case {
    ImageSize size;
    int srcStep, dstStep;
    MaskSize mask;
    BorderType borderType;
    Status bytes, words, floats;
  };
  const Image<float> source(14, 8);
  Image<float> result(10, 4);
  const WorkBuffer buffer(20000);
  // The rows show the order of checks: size, step, step multiple, border, mask. A step must cover
  // the row in bytes, so 19 is enough for 10 bytes but not for 10 words. A step of 42 is a
  // multiple for words but not for floats.
  for (const Case& c : {
           Case{{10, 0}, 5, 5, 34, 0, ErrSize, ErrSize, ErrSize},
           Case{{0, 4}, 5, 5, 34, 0, ErrSize, ErrSize, ErrSize},
           Case{{10, 4}, 9, 40, 34, 0, ErrStep, ErrStep, ErrStep},
           Case{{10, 4}, 56, 9, 34, 0, ErrStep, ErrStep, ErrStep},
           Case{{10, 4}, 56, 19, 34, 0, ErrBorder, ErrStep, ErrStep},
           Case{{1 << 30, 4}, 1 << 30, 8, 34, 0, ErrStep, ErrStep, ErrStep},
           Case{{10, 4}, 56, 41, 34, 0, ErrBorder, ErrStepMultiple, ErrStepMultiple},
           Case{{10, 4}, 57, 42, 34, 0x70, ErrBorder, ErrBorder, ErrStepMultiple},
           Case{{10, 4}, 56, 40, 34, 2, ErrBorder, ErrBorder, ErrBorder},
           Case{{10, 4}, 56, 40, 34, 0x101, ErrBorder, ErrBorder, ErrBorder},
           Case{{10, 4}, 56, 40, 34, 1, ErrMaskSize, ErrMaskSize, ErrMaskSize},
           Case{{10, 4}, 56, 40, 55, 0xF0, StatusOk, StatusOk, StatusOk},
       }) {
    SCOPED_TRACE(testing::Message() << c.size.width << "x" << c.size.height << ", steps " << c.srcStep << ", "
                                    << c.dstStep << ", mask " << c.mask << ", border " << std::hex << c.borderType);
    const auto call = [&]<class Src, class Dst>(Filter<Src, Dst> filter) {
      // Starting at (2, 2) leaves two rows and columns of margin, which the last case reads, as it
      // has all sides in memory.
      return filter(reinterpret_cast<const Src*>(&source(2, 2)), c.srcStep, reinterpret_cast<Dst*>(result.data()),
                    c.dstStep, c.size, c.mask, c.borderType, 0, buffer.data());
    };
    EXPECT_EQ(call(ryxiFilterLowpassBorder_8u_C1R), c.bytes);
    EXPECT_EQ(call(ryxiFilterSobelCrossBorder_8u16s_C1R), c.words);
    EXPECT_EQ(call(ryxiFilterLaplacianBorder_32f_C1R), c.floats);
  }
  // Everything else is wrong as well, so null pointers are tested first.
  EXPECT_EQ(ryxiFilterLowpassBorder_32f_C1R(source.data(), 0, result.data(), 0, {}, 0, 0, 0, nullptr), ErrNullPtr);
}

TEST(FixedFilter, TellsBufferSizes) {
  struct Case {
    SizeQuery query;
    int width100mask3x3, width1mask5x5, tooWide;
  };
  for (const Case& c : {Case{ryxiFilterLaplacianGetBufferSize_32f_C1R, 19496, 4024, 21474848},
                        Case{ryxiFilterLaplacianGetBufferSize_8u16s_C1R, 11332, 2492, 30000000},
                        Case{ryxiFilterLowpassGetBufferSize_32f_C1R, 9900, 2212, 30000000},
                        Case{ryxiFilterLowpassGetBufferSize_8u_C1R, 6504, 1544, 50000000},
                        Case{ryxiFilterSobelCrossGetBufferSize_8u16s_C1R, 6504, 1544, 50000000},
                        Case{ryxiFilterSobelCrossGetBufferSize_32f_C1R, 9964, 2276, 30000000}}) {
    int size = 0;
    EXPECT_EQ(c.query({100, 9}, MaskSize3x3, &size), StatusOk);
    EXPECT_EQ(size, c.width100mask3x3);
    // A height of 1 << 30 is accepted and the size stays small, so the buffer depends on the width
    // and the mask, not on the height.
    EXPECT_EQ(c.query({1, 1 << 30}, MaskSize5x5, &size), StatusOk);
    EXPECT_EQ(size, c.width1mask5x5);
    EXPECT_EQ(c.query({0, 9}, 34, nullptr), ErrNullPtr);
    EXPECT_EQ(c.query({9, 0}, 34, &size), ErrSize);
    EXPECT_EQ(c.query({9, 9}, 34, &size), ErrMaskSize);
    EXPECT_EQ(c.query({c.tooWide, 1}, MaskSize5x5, &size), ErrSizeTooLarge);
    // Failed queries leave the size as it was.
    EXPECT_EQ(size, c.width1mask5x5);
  }
}
