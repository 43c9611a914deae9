/*
 * Checks the combined gradient functions, their buffer sizes and the central difference functions.
 * Derivatives, lengths and angles are compared with values worked out from the separate derivative
 * filters, run over the same pixels with the same mask and border. Central differences are
 * compared with plain subtractions of pixels that a Region looks up beyond the edges. The tests of
 * arguments pile up faults to pin the order in which errors are found. Both templates stop at the
 * first failing case, which the trace names by size and border.
 */
#include "features/derivative/gradient.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <vector>

#include "features/derivative/derivative.h"
#include "support/region.h"

using namespace ryxcv;

// The derivatives are those of the derivative filters, and the other outputs follow from them, also if nobody wants the
// derivatives themselves.
template <class Src, class Dst>
static void TestGradient(GradientFilter<Src, Dst>* gradient, DerivativeKind kindGx, DerivativeKind kindGy,
                         MaskSize mask, DataType dataType) {
  // The seed also picks the variant: even seeds ask for the derivatives, multiples of 3 take the
  // L1 norm, so seeds 1 to 6 cover all four combinations. With four borders per size, the even
  // seeds fall on 0x13 and 0xF0; another number of borders would change that pairing.
  unsigned seed = 0;
  for (const int width : {1, 3, 9, 300})
    for (const int height : {1, 2, 7})
      for (const BorderType border : {0x01, 0x13, 0xA6, 0xF0}) {
        SCOPED_TRACE(testing::Message() << "mask " << mask << ", " << width << "x" << height << ", border " << std::hex
                                        << border);
        // The image gets a margin as wide as the mask reaches, 1 or 2 pixels on each side, and
        // `from` points past it. A border that reads pixels from memory then still stays inside
        // `source`.
        const int radius = mask == MaskSize3x3 ? 1 : 2;
        Image<Src> source(width + 2 * radius, height + 2 * radius);
        FillRandom(source, 0, 255, ++seed);
        // Float pixels become whole numbers too, so sums of small integer multiples of them are
        // exact in any order of adding and can be compared for equality.
        Fill(source, [&](int x, int y, int) { return std::floor(source(x, y)); });
        const Src* const from = &source(radius, radius);
        Image<Dst> expectedGx(width, height), expectedGy(width, height);
        std::vector<std::uint8_t> spare(65536);
        const auto derive = [&](Image<Dst>& result, DerivativeKind kind) {
          // The branch below is chosen at compile time, so the filter for the other pixel type is
          // not instantiated with these pointers.
          const auto run = [&](auto* filter) {
            filter(from, source.step(), result.data(), result.step(), width, height, mask, border, 7, spare.data(),
                   kind);
          };
          if constexpr (sizeof(Src) == 1)
            run(DerivFilterBorder_8u16s);
          else
            run(DerivFilterBorder_32f);
        };
        derive(expectedGx, kindGx);
        derive(expectedGy, kindGy);

        int bytes = 0;
        ASSERT_EQ(GradientGetBufferSize(width, height, mask, dataType, 1, &bytes), StatusOk);
        // The buffer has just the number of bytes that was told for this size and mask, not a
        // generous one like `spare`.
        const WorkBuffer buffer(bytes);
        const bool wanted = seed % 2 == 0;
        const NormFlag norm = seed % 3 == 0 ? NormFlagL1 : NormFlagL2;
        Image<Dst> gx(width, height), gy(width, height), magnitude(width, height, 1, {.slack = 2 * sizeof(Dst)});
        Image<float> angle(width, height, 1, {.slack = 4});
        ASSERT_EQ(gradient(from, source.step(), wanted ? gx.data() : nullptr, wanted ? gx.step() : 0,
                           wanted ? gy.data() : nullptr, wanted ? gy.step() : 0, magnitude.data(), magnitude.step(),
                           angle.data(), angle.step(), width, height, mask, norm, border, 7, buffer.data()),
                  StatusOk);
        if (wanted) {
          ExpectSame(gx, expectedGx);
          ExpectSame(gy, expectedGy);
        }
        Image<Dst> lengths(width, height);
        // The expected length follows the type. For bytes it is taken in double and rounded, so
        // derivatives 2 and 3 give 3.606 and then 4; for floats it stays a float root. L1 is the
        // plain sum, here 5.
        Fill(lengths, [&](int x, int y, int) -> double {
          const float a = expectedGx(x, y), b = expectedGy(x, y);
          if (norm == NormFlagL1) return std::abs(a) + std::abs(b);
          return sizeof(Src) == 1 ? std::nearbyint(std::sqrt(double{a} * a + double{b} * b)) : std::sqrt(a * a + b * b);
        });
        ExpectSame(magnitude, lengths);
        // Angles are floats in radians even where the derivatives are integers, with gy as the
        // first argument of atan2.
        for (int y = 0; y < height; ++y)
          for (int x = 0; x < width; ++x)
            ASSERT_NEAR(angle(x, y), std::atan2(expectedGy(x, y), expectedGx(x, y)), 5e-7);
        if (testing::Test::HasFailure()) return;
      }
}

TEST(Gradient, GivesDerivativesLengthsAndAngles) {
  TestGradient(GradientSobel_8u16s, DerivSobelVert, DerivSobelHoriz, MaskSize3x3, DataType8u);
  TestGradient(GradientSobel_8u16s, DerivSobelVert, DerivSobelHoriz, MaskSize5x5, DataType8u);
  TestGradient(GradientScharr_8u16s, DerivScharrVert, DerivScharrHoriz, MaskSize3x3, DataType8u);
  TestGradient(GradientSobel_32f, DerivSobelVert, DerivSobelHoriz, MaskSize3x3, DataType32f);
  TestGradient(GradientSobel_32f, DerivSobelVert, DerivSobelHoriz, MaskSize5x5, DataType32f);
  TestGradient(GradientScharr_32f, DerivScharrVert, DerivScharrHoriz, MaskSize3x3, DataType32f);
}

TEST(Gradient, ChecksArguments) {
  // The defaults make a valid call: a row of 4 floats takes 16 bytes, which is each step.
  struct Call {
    BorderType border = BorderReplicate;
    int srcStep = 16, gxStep = 16, gyStep = 16, magStep = 16, angleStep = 16;
    NormFlag norm = NormFlagL1;
    int width = 4;
    MaskSize mask = MaskSize5x5;
  };
  float source[16] = {}, result[16];
  std::uint8_t buffer[512];
  // All four outputs share one array, since the status is all that is looked at.
  const auto call = [&](const Call& c, const float* pSrc, GradientFilter<float, float>* gradient = GradientSobel_32f) {
    return gradient(pSrc, c.srcStep, result, c.gxStep, result, c.gyStep, result, c.magStep, result, c.angleStep,
                    c.width, 4, c.mask, c.norm, c.border, 0, buffer);
  };
  // Each call has the fault of the one before it, too, but for a later test.
  Call c = {.width = 0, .mask = 34};
  EXPECT_EQ(call(c, source), ErrSize);
  // 6 is not a multiple of the 4 bytes of a float.
  c.angleStep = 6;
  EXPECT_EQ(call(c, source), ErrStepMultiple);
  c.norm = 0;
  EXPECT_EQ(call(c, source), ErrBadArg);
  c.gyStep = 0;
  EXPECT_EQ(call(c, source), ErrStep);
  // Steps are tested output by output after the source: its odd step is told before the zero step
  // of gy, which is told before the odd step of the angles.
  c.srcStep = 6;
  EXPECT_EQ(call(c, source), ErrStepMultiple);
  EXPECT_EQ(call(c, nullptr), ErrNullPtr);
  c.border = 0x70;
  EXPECT_EQ(call(c, nullptr), ErrBorder);

  EXPECT_EQ(call({}, source), StatusOk);
  // Sobel has just accepted the same arguments, but Scharr refuses the 5x5 mask.
  EXPECT_EQ(call({}, source, GradientScharr_32f), ErrMaskSize);
  // Steps and norms of outputs that are not wanted do not matter.
  EXPECT_EQ(GradientScharr_32f(source, 16, nullptr, 0, nullptr, 3, nullptr, 0, nullptr, 0, 4, 4, MaskSize3x3, 0,
                               BorderInMem, 0, nullptr),
            ErrNullPtr);
  // A step of 3 and a norm of 0 pass here because their outputs are null. The work buffer is still
  // required, as the call above shows.
  EXPECT_EQ(GradientScharr_32f(source, 16, nullptr, 0, nullptr, 3, nullptr, 0, nullptr, 0, 4, 4, MaskSize3x3, 0,
                               BorderReplicate, 0, buffer),
            StatusOk);
}

TEST(Gradient, TellsBufferSizes) {
  int size = 0;
  EXPECT_EQ(GradientGetBufferSize(640, 480, MaskSize3x3, DataType8u, 1, &size), StatusOk);
  EXPECT_EQ(size, 4486);
  EXPECT_EQ(GradientGetBufferSize(3, 100, MaskSize5x5, DataType32f, 1, &size), StatusOk);
  EXPECT_EQ(size, 2936);
  EXPECT_EQ(GradientGetBufferSize(2, 2, MaskSize3x3, DataType32f, 3, &size), StatusOk);
  EXPECT_EQ(size, 3 * 64 + 16);
  // The size is told in an int. Three rows of so many floats would already take 2576980368 bytes,
  // more than an int holds.
  EXPECT_EQ(GradientGetBufferSize(214748364, 100, MaskSize3x3, DataType32f, 1, &size), ErrSizeTooLarge);
  // Again each call keeps faults for later tests, which gives the order: null pointer, size, mask,
  // data type, channels.
  EXPECT_EQ(GradientGetBufferSize(0, 0, 0, 0, 0, nullptr), ErrNullPtr);
  EXPECT_EQ(GradientGetBufferSize(0, 1, 0, 0, 0, &size), ErrSize);
  EXPECT_EQ(GradientGetBufferSize(1, 1, 34, 0, 0, &size), ErrMaskSize);
  EXPECT_EQ(GradientGetBufferSize(1, 1, MaskSize3x3, DataType32s, 0, &size), ErrDataType);
  EXPECT_EQ(GradientGetBufferSize(1, 1, MaskSize3x3, DataType32f, 4, &size), ErrChannels);
  // The failed calls have left the last good size in place.
  EXPECT_EQ(size, 3 * 64 + 16);
}

// Compares with differences of the two neighbours, which are not halved. The signs differ by
// direction: gx is right minus left, but gy is the row above minus the row below.
template <class Src, class Dst>
static void TestCentralDiff(CentralDiffGradient<Src, Dst>* gradient) {
  for (const int width : {1, 2, 3, 270})
    for (const int height : {1, 2, 4})
      for (const BorderType borderType : {0x01, 0x03, 0x06, 0x43, 0x83, 0x51, 0xA6, 0xF0}) {
        SCOPED_TRACE(testing::Message() << width << "x" << height << ", border " << std::hex << borderType);
        const Border border(borderType);
        const int left = border.left, top = border.above;
        // Only the sides for which `border` tells a margin get extra pixels, and the pointer given
        // to the gradient skips those on the left and above.
        Image<Src> source(left + width + border.right, top + height + border.below);
        FillRandom(source, 0, 255, width + height);
        const Src value = 9;
        const Region<Src> region = {source, left, top, {width, height}, border, value};
        Image<Dst> gx(width, height), gy(width, height), expectedGx(width, height), expectedGy(width, height);
        gradient(&source(left, top), source.step(), gx.data(), gx.step(), gy.data(), gy.step(), width, height,
                 borderType, value);
        Fill(expectedGx, [&](int x, int y, int) { return region.Pixel(x + 1, y) - region.Pixel(x - 1, y); });
        // Here y leaves the image at the first and last row, so each row number goes through Row
        // before the pixel is looked up.
        Fill(expectedGy, [&](int x, int y, int) {
          return region.Pixel(x, region.Row(y - 1)) - region.Pixel(x, region.Row(y + 1));
        });
        ExpectSame(gx, expectedGx);
        ExpectSame(gy, expectedGy);
        if (testing::Test::HasFailure()) return;
      }
}

TEST(Gradient, TakesCentralDifferences) {
  TestCentralDiff(CentralDiffGradient8u16s);
  TestCentralDiff(CentralDiffGradient32f);

  // No difference from a mirrored pixel, even if it is infinite.
  Image<float> infinite(2, 2), gx(2, 2), gy(2, 2), zeros(2, 2);
  // Infinity minus infinity is NaN. At a mirrored edge both neighbours are the same pixel, so the
  // zeros expected below cannot come from a plain subtraction.
  Fill(infinite, [](int, int, int) { return std::numeric_limits<float>::infinity(); });
  Fill(zeros, [](int, int, int) { return 0; });
  CentralDiffGradient32f(infinite.data(), 8, gx.data(), 8, gy.data(), 8, 2, 2, BorderMirror, 0);
  ExpectSame(gx, zeros);
  ExpectSame(gy, zeros);
}
