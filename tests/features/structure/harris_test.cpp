/*
 * Checks the Harris corner functions, the line suppression and their buffer size queries. A slow
 * model multiplies derivatives pixel by pixel and averages the products over the window; the main
 * test turns those means into a response or a suppression and compares it with the library's
 * result. That test sweeps masks, windows, sizes and borders. The tests after it pin recorded
 * bits, a large window, the order of argument checks and the buffer sizes.
 */
#include <gtest/gtest.h>

#include <array>
#include <bit>
#include <type_traits>

#include "ryxcv/corners.h"
#include "support/region.h"

using namespace ryxcv;

namespace {

// Both arrays are indexed by offset plus 2, so a 3x3 mask sits in the middle with zeros around it.
// A weight is the product of one entry from each: for Sobel 3x3, one column to the right on the
// middle row it is smooth[2] * difference[3] = 2 * 1 = 2.
struct DerivativeMask {
  DerivFilterType type;
  MaskSize size;
  std::array<int, 5> smooth, difference;
};

// The products of the derivatives, and their means over a window. Sums of whole numbers are exact in any order.
template <class Src>
class PlainMeans {
 public:
  // Products are computed wherever a window lies in memory. Beyond the other sides, the border rule holds for them.
  PlainMeans(const Region<Src>& region, const DerivativeMask& mask, int window)
      : window_(window),
        kind_(region.border.kind),
        left_(region.border.left ? (window - 1) / 2 : 0),
        top_(region.border.above ? (window - 1) / 2 : 0),
        products_(left_ + region.size.width + (region.border.right ? window / 2 : 0),
                  top_ + region.size.height + (region.border.below ? window / 2 : 0), 3) {
    // x and y count from the corner of the stored products. Taking off left_ and top_ gives image
    // coordinates, which are negative in the margin on a side that lies in memory.
    Fill(products_, [&](int x, int y, int channel) {
      int dx = 0, dy = 0;
      for (int i = -2; i <= 2; ++i)
        for (int j = -2; j <= 2; ++j) {
          // The mask is not flipped: dx is right minus left, and dy is below minus above.
          const int across = mask.smooth[i + 2] * mask.difference[j + 2];
          const int down = mask.difference[i + 2] * mask.smooth[j + 2];
          if (across == 0 && down == 0) continue;
          const int pixel = static_cast<int>(region.Pixel(x - left_ + j, region.Row(y - top_ + i)));
          dx += across * pixel;
          dy += down * pixel;
        }
      // TestHarris relies on this order of channels.
      return channel == 0 ? dx * dx : channel == 1 ? dx * dy : dy * dy;
    });
  }

  // An even window reaches one pixel further right and down than left and up: for 6, the offsets
  // run from -2 to 3.
  float operator()(int x, int y, int channel) const {
    float sum = 0;
    for (int j = 0; j < window_; ++j)
      for (int i = 0; i < window_; ++i) {
        // The border rule works on products here, not on pixels. No side counts as in memory,
        // because products_ already holds the margins of those sides.
        const auto index = [&](int position, int extent) { return BorderIndex(position, extent, kind_, false, false); };
        const auto column = index(left_ + x + i - (window_ - 1) / 2, products_.width());
        const auto row = index(top_ + y + j - (window_ - 1) / 2, products_.height());
        // Under a constant border, products outside count as 0 while the divisor stays the full
        // area. With window 3 and no side in memory, a corner output has at most 4 of its 9 terms.
        if (column != kBorderConstant && row != kBorderConstant)
          sum += products_(static_cast<int>(column), static_cast<int>(row), channel);
      }
    return sum * (1.0f / static_cast<float>(window_ * window_));
  }

 private:
  // products_ must stay declared after left_ and top_, since its size is computed from them and
  // members are initialised in order of declaration.
  int window_;
  BorderKind kind_;
  int left_, top_;
  Image<float> products_;
};

// One type for the byte and the float function. The int after the mask is the window, the two
// floats are k and the scale, and the last Src is the value of a constant border.
template <class Src>
using Harris = Status(RYXCV_CALL*)(const Src*, int, float*, int, ImageSize, DerivFilterType, MaskSize, int, float,
                                   float, BorderType, Src, std::uint8_t*);

// dataType has to name the same type as Src, because it sizes the buffer that harris then works
// in.
template <class Src>
void TestHarris(Harris<Src> harris, DataType dataType) {
  unsigned seed = 0;
  for (const DerivativeMask& mask : {DerivativeMask{DerivFilterSobel, MaskSize3x3, {0, 1, 2, 1, 0}, {0, -1, 0, 1, 0}},
                                     DerivativeMask{DerivFilterScharr, MaskSize3x3, {0, 3, 10, 3, 0}, {0, -1, 0, 1, 0}},
                                     DerivativeMask{DerivFilterCentral, MaskSize3x3, {0, 0, 1, 0, 0}, {0, -1, 0, 1, 0}},
                                     DerivativeMask{DerivFilterSobel, MaskSize5x5, {1, 4, 6, 4, 1}, {-1, -2, 0, 2, 1}}})
    for (const int window : {1, 2, 3, 6})
      for (const ImageSize size : {ImageSize{1, 1}, {1, 9}, {5, 2}, {9, 11}, {30, 12}, {121, 103}})
        for (const BorderType borderType : {0x01, 0x03, 0x06, 0x43, 0xA6, 0xF0}) {
          // Large images are slow in the model, so about one in five is run. The count moves on
          // for skipped cases too, so that the remainder changes and another one gets its turn.
          if (size.width > 100 && ++seed % 5 != 0) continue;
          SCOPED_TRACE(testing::Message()
                       << "filter " << mask.type << ", mask " << mask.size << ", window " << window << ", "
                       << size.width << "x" << size.height << ", border " << std::hex << borderType);
          const Border border(borderType);
          // A product at the edge of the window still needs the pixels under its mask, so the
          // margin is the reach of the window plus 2 for the widest mask. Window 6 gives 4 before
          // and 5 after.
          const int before = (window - 1) / 2 + 2, after = window / 2 + 2;
          const int left = border.left ? before : 0, top = border.above ? before : 0;
          Image<Src> image(left + size.width + (border.right ? after : 0),
                           top + size.height + (border.below ? after : 0));
          FillRandom(image, 0, 15, ++seed);
          // Whole pixels, like the whole border value 9, keep the products in the model whole,
          // which its sums rely on.
          Fill(image, [&](int x, int y, int) { return std::floor(image(x, y)); });
          const Src value = 9;
          const PlainMeans<Src> means({image, left, top, size, border, value}, mask, window);

          int bytes = 0;
          ASSERT_EQ(ryxiHarrisCornerGetBufferSize(size, mask.size, window, dataType, 1, &bytes), StatusOk);
          const WorkBuffer buffer(bytes);
          Image<float> response(size.width, size.height, 1, {.slack = 4});
          // The formula is fed means, and a product of two means carries 1 / window to the fourth.
          // The factor takes that back: for window 3 it is 81 * 0.01 = 0.81.
          const float k = 0.04f, scale = 0.01f, factor = static_cast<float>(std::pow(window, 4) * scale);
          ASSERT_EQ(harris(&image(left, top), image.step(), response.data(), response.step(), size, mask.type,
                           mask.size, window, k, scale, borderType, value, buffer.data()),
                    StatusOk);
          // Two orders of addition occur.
          Image<float> expected(size.width, size.height);
          // Must run after the call, since it reads the response to choose the order for each
          // pixel. A response that matches neither order is compared with the first.
          Fill(expected, [&](int x, int y, int) {
            const float xx = means(x, y, 0), xy = means(x, y, 1), yy = means(x, y, 2), trace = xx + yy;
            const float first = ((xx * yy - xy * xy) - trace * (k * trace)) * factor;
            const float second = ((xx * yy - trace * (k * trace)) - xy * xy) * factor;
            return SameBits(response(x, y), second) ? second : first;
          });
          ExpectSame(response, expected);

          if constexpr (std::is_same_v<Src, std::uint8_t>) {
            Image<std::uint8_t> features(size.width, size.height), kept(size.width, size.height, 1, {.slack = 1});
            // Features start at 1, so a 0 in the output shows suppression.
            FillRandom(features, 1, 255, seed);
            const float threshold = 6;
            ASSERT_EQ(ryxiLineSuppression_8u_C1R(&image(left, top), image.step(), features.data(), features.step(),
                                                 kept.data(), kept.step(), size, mask.type, mask.size, window,
                                                 threshold, borderType, value, buffer.data()),
                      StatusOk);
            // Overwrites features, so it has to follow the call that reads them. With xy = 0,
            // means of 4 and 1 give 25 > 4 * 6 and the feature goes; 3 and 1 give 16 against 18
            // and it stays. Where all means are 0 it stays as well.
            Fill(features, [&](int x, int y, int) {
              const float xx = means(x, y, 0), xy = means(x, y, 1), yy = means(x, y, 2), trace = xx + yy;
              return trace * trace > (xx * yy - xy * xy) * threshold ? 0 : features(x, y);
            });
            ExpectSame(kept, features);
          }
          if (testing::Test::HasFailure()) return;
        }
}

TEST(HarrisCorner, CombinesMeansOfProducts) {
  TestHarris<std::uint8_t>(ryxiHarrisCorner_8u32f_C1R, DataType8u);
  TestHarris<float>(ryxiHarrisCorner_32f_C1R, DataType32f);
}

TEST(HarrisCorner, AddsInAnotherOrderInTheLastColumns) {
  Image<std::uint8_t> image(7, 4);
  Fill(image, [](int x, int y, int) { return 13 * x * x + 29 * x * y + 7 * y; });
  Image<float> response(7, 4);
  int bytes = 0;
  ASSERT_EQ(ryxiHarrisCornerGetBufferSize(image.size(), MaskSize3x3, 3, DataType8u, 1, &bytes), StatusOk);
  const WorkBuffer buffer(bytes);
  // The scale is a power of two, so by itself it only moves the exponent and adds no rounding.
  ASSERT_EQ(
      ryxiHarrisCorner_8u32f_C1R(image.data(), 7, response.data(), response.step(), image.size(), DerivFilterSobel,
                                 MaskSize3x3, 3, 0.04f, 0x1p-40f, BorderMirror, 0, buffer.data()),
      StatusOk);
  EXPECT_EQ(std::bit_cast<std::uint32_t>(response(6, 2)), 0x39D966E5u);
}

// One number for the bits of all responses to noise, recorded from a plain model of the sums. Their last bits show
// where tiles begin.
TEST(HarrisCorner, KeepsItsTilesAndOrdersOfAddition) {
  struct Case {
    ImageSize size;
    int window;
    std::uint32_t bytes, floats;
  };
  for (const Case& c : {
           Case{{6, 40}, 5, 3450148080u, 3356555146u},
           Case{{230, 190}, 5, 2186728860u, 530772888u},
           Case{{300, 250}, 24, 230993675u, 2055183808u},
       }) {
    // `white` sets both the pixel type and the top of the noise. The lambda returns a value, so it
    // uses EXPECT: ASSERT needs a function that returns void.
    const auto bits = [&](auto harris, DataType dataType, auto white) {
      Image<decltype(white)> image(c.size.width, c.size.height);
      FillRandom(image, 0, white);
      Image<float> response(c.size.width, c.size.height);
      int bytes = 0;
      EXPECT_EQ(ryxiHarrisCornerGetBufferSize(c.size, MaskSize3x3, c.window, dataType, 1, &bytes), StatusOk);
      const WorkBuffer buffer(bytes);
      EXPECT_EQ(harris(image.data(), image.step(), response.data(), response.step(), c.size, DerivFilterScharr,
                       MaskSize3x3, c.window, 0.04f, 1, BorderReplicate, 0, buffer.data()),
                StatusOk);
      // Unsigned arithmetic wraps, and the multiplier is odd, so a change in a single response
      // always changes the sum. The order of the pixels counts too.
      std::uint32_t sum = 0;
      for (int y = 0; y < c.size.height; ++y)
        for (int x = 0; x < c.size.width; ++x) sum = sum * 16777619 + std::bit_cast<std::uint32_t>(response(x, y));
      return sum;
    };
    EXPECT_EQ(bits(ryxiHarrisCorner_8u32f_C1R, DataType8u, std::uint8_t{255}), c.bytes) << c.size.width;
    EXPECT_EQ(bits(ryxiHarrisCorner_32f_C1R, DataType32f, 1.0f), c.floats) << c.size.width;
  }
}

// 256 to the fourth power does not fit an int.
TEST(HarrisCorner, TakesLargeWindows) {
  const std::uint8_t image[4] = {0, 9, 0, 0};
  float response[4];
  int bytes = 0;
  ASSERT_EQ(ryxiHarrisCornerGetBufferSize({2, 2}, MaskSize3x3, 256, DataType8u, 1, &bytes), StatusOk);
  const WorkBuffer buffer(bytes);
  // k is 0, so the response is the determinant times 256 to the fourth. Each window covers every
  // pixel equally often, which gives means 405, 405 and ±324, and 405 * 405 - 324 * 324 = 59049
  // before scaling. The factor is 2 to the 32nd, whose low 32 bits are all 0.
  ASSERT_EQ(ryxiHarrisCorner_8u32f_C1R(image, 2, response, 8, {2, 2}, DerivFilterSobel, MaskSize3x3, 256, 0, 1,
                                       BorderReplicate, 0, buffer.data()),
            StatusOk);
  EXPECT_GT(response[0], 1e9f);
}

TEST(HarrisCorner, ChecksArgumentsInOrder) {
  // Each call has the fault of the one before it, too, but for a later test.
  float image[16] = {}, result[16];
  std::uint8_t features[16] = {}, kept[16], buffer[4096];
  int srcStep = 0, featureStep = 2, dstStep = 8, window = 3;
  ImageSize size = {2, 2};
  DerivFilterType type = DerivFilterSobel;
  MaskSize mask = MaskSize5x5;
  BorderType border = BorderReplicate;
  // The lambdas capture by reference, so each assignment below changes all later calls.
  const auto floats = [&](float* dst) {
    return ryxiHarrisCorner_32f_C1R(image, srcStep, dst, dstStep, size, type, mask, window, 0, 1, border, 0, buffer);
  };
  const auto bytes = [&] {
    return ryxiHarrisCorner_8u32f_C1R(features, srcStep, result, dstStep, size, type, mask, window, 0, 1, border, 0,
                                      buffer);
  };
  const auto lines = [&](std::uint8_t* dst) {
    return ryxiLineSuppression_8u_C1R(features, srcStep, features, featureStep, dst, dstStep, size, type, mask, window,
                                      0, border, 0, buffer);
  };
  // Floats and lines write onto their own source here, so ErrInPlace is due as well and must give
  // way to every other fault.
  const auto expect = [&](Status status) {
    EXPECT_EQ(floats(image), status);
    EXPECT_EQ(bytes(), status);
    EXPECT_EQ(lines(features), status);
  };
  expect(ErrStep);
  srcStep = 8, dstStep = -4;
  expect(ErrStep);
  window = 0;
  expect(ErrSize);
  border = 0x70;
  expect(ErrBorder);
  // The central filter is refused with a 5x5 mask, which Sobel takes.
  type = DerivFilterCentral;
  expect(ErrMaskSize);
  type = 3;
  expect(ErrFilterType);
  // 6 is not a multiple of the size of a float. The suppression writes bytes, so its earlier fault
  // still shows.
  dstStep = 6;
  EXPECT_EQ(floats(image), ErrStepMultiple);
  EXPECT_EQ(bytes(), ErrStepMultiple);
  EXPECT_EQ(lines(features), ErrFilterType);
  size.width = 0;
  expect(ErrSize);
  EXPECT_EQ(floats(nullptr), ErrNullPtr);
  EXPECT_EQ(lines(nullptr), ErrNullPtr);

  srcStep = 8, dstStep = 8, window = 1, size = {2, 2}, type = DerivFilterSobel, border = BorderReplicate;
  EXPECT_EQ(floats(image), ErrInPlace);
  EXPECT_EQ(lines(features), ErrInPlace);
  EXPECT_EQ(floats(result), StatusOk);
  EXPECT_EQ(lines(kept), StatusOk);
  // A step of 10 suits rows of bytes but not of floats, so the suppression fails on the feature
  // step instead.
  srcStep = 10, featureStep = -1;
  EXPECT_EQ(floats(result), ErrStepMultiple);
  EXPECT_EQ(lines(kept), ErrStep);
}

TEST(HarrisCorner, TellsBufferSizes) {
  struct Case {
    int width, height;
    MaskSize mask;
    int window;
    DataType dataType;
    int channels, expected;
  };
  // `expected` is a size on success and a status otherwise. A window of -1 gives ErrMaskSize,
  // while 0 and -8 give ErrSize.
  for (const Case& c : {
           Case{8, 8, MaskSize5x5, 1, DataType32f, 1, 1704},
           Case{0, 8, 34, 0, 0, 3, ErrSize},
           Case{8, 8, 34, 0, 0, 3, ErrMaskSize},
           Case{8, 8, MaskSize3x3, 0, DataType16s, 3, ErrDataType},
           Case{8, 8, MaskSize3x3, 0, DataType8u, 3, ErrChannels},
           Case{8, 8, MaskSize3x3, 0, DataType8u, 1, ErrSize},
           Case{8, 8, MaskSize3x3, -1, DataType8u, 1, ErrMaskSize},
           Case{8, 8, MaskSize3x3, -8, DataType8u, 1, ErrSize},
           Case{8, 8, MaskSize3x3, 12000, DataType8u, 1, ErrSizeTooLarge},
           Case{INT32_MAX, 8, MaskSize3x3, INT32_MAX, DataType8u, 1, ErrSizeTooLarge},
       }) {
    int size = -1;
    const Status status =
        ryxiLineSuppressionGetBufferSize({c.width, c.height}, c.mask, c.window, c.dataType, c.channels, &size);
    EXPECT_EQ(status == StatusOk ? size : status, c.expected) << c.window;
    // The query writes the size only when it succeeds.
    EXPECT_EQ(size == -1, status != StatusOk);
  }
  EXPECT_EQ(ryxiHarrisCornerGetBufferSize({}, 0, 0, 0, 0, nullptr), ErrNullPtr);
}

}  // namespace
