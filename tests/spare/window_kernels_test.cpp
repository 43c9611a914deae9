/*
 * Compares kernels that filter by sums of columns or rows with a direct evaluation of the 5x5
 * masks they stand for. Each filter is wrapped in a lambda that prepares the sums, combines them
 * and writes two result rows, while TestMask makes the source and works out the same two rows
 * pixel by pixel. This runs for bytes, words and floats in four channel layouts. A last test looks
 * at how far the column sums of floats are written.
 */
#include "spare/window_kernels.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <limits>
#include <vector>

#include "support/image.h"

using namespace ryxcv;

// Against their masks.

using Mask = std::array<std::array<int, 5>, 5>;

template <Layout kLayout, class T, class Filter>
static void TestMask(const Mask& mask, int divisor, Filter filter) {
  // The width counts values, not pixels: 9 pixels of three channels make 27. A 5x5 window reaches
  // 4 pixels right and 4 rows down from its corner, so the source is that much larger than the 9x2
  // result.
  const int pixels = 9, channels = Stored(kLayout), width = pixels * channels;
  Image<T> source(pixels + 4, 6, channels), result(pixels, 2, channels), expected(pixels, 2, channels);
  // Small numbers and some extreme ones, so that results saturate on both sides and round in between.
  const bool words = std::is_same_v<T, std::int16_t>;
  const double low = words ? -32768 : 0, high = words ? 32767 : 255;
  FillRandom(source, words ? -40 : 0, 40);
  Fill(source, [&](int x, int y, int c) {
    const double value = std::floor(source(x, y, c));
    return value > 36 ? high : value == 1 ? low : value;
  });
  // The result is filled beforehand because the fourth channel of AC4 has to keep what it held.
  // Expected copies it from here, so it must be computed before the filter runs.
  FillRandom(result, 0, 100);
  Fill(expected, [&](int x, int y, int c) -> double {
    if (kLayout == Layout::AC4 && c == 3) return result(x, y, c);
    double sum = 0;
    for (int i = 0; i < 5; ++i)
      for (int j = 0; j < 5; ++j) sum += mask[i][j] * static_cast<double>(source(x + j, y + i, c));
    sum /= divisor;
    if (std::is_same_v<T, float>) return sum;
    // Ties go to the even number in the default rounding mode: a sum of 20 divided by 8 is 2.5 and
    // gives 2.
    return std::clamp<double>(std::nearbyint(sum), std::numeric_limits<T>::min(), std::numeric_limits<T>::max());
  });
  filter(source, result, width);
  ExpectSame(result, expected);
}

template <Layout kLayout, class T>
static void TestWindowKernels() {
  constexpr int kChannels = Stored(kLayout);
  alignas(16) WindowSumRow<T> sums[64];
  const auto combine3x3 = [&](auto combine) {
    return [&, combine](const Image<T>& source, Image<T>& result, int width) {
      for (int y = 0; y < 2; ++y) {
        // The column sums begin one pixel left of the centre and one row above it, and the two
        // extra pixels close the window of the last one.
        ColumnWindowSum<3>(&source(1, y + 1), sums, width + 2 * kChannels, source.step());
        combine(&source(2, y + 2), sums, result.row(y), width);
      }
    };
  };
  TestMask<kLayout, T>({{{}, {0, -1, -1, -1, 0}, {0, -1, 8, -1, 0}, {0, -1, -1, -1, 0}, {}}}, 1,
                       combine3x3(HighPassCombine3x3<kLayout, T>));
  TestMask<kLayout, T>({{{}, {0, -1, -1, -1, 0}, {0, -1, 16, -1, 0}, {0, -1, -1, -1, 0}, {}}}, 8,
                       combine3x3(SharpenCombine3x3<kLayout, T>));
  TestMask<kLayout, T>(
      {{{-1, -1, -1, -1, -1}, {-1, -1, -1, -1, -1}, {-1, -1, 24, -1, -1}, {-1, -1, -1, -1, -1}, {-1, -1, -1, -1, -1}}},
      1, [&](const Image<T>& source, Image<T>& result, int width) {
        ColumnWindowSum<5>(source.row(0), sums, width + 4 * kChannels, source.step());
        HighPassCombine5x5<kLayout>(&source(2, 2), sums, result.row(0), width);
        // This works on the sums left from rows 0 to 4, so it has to come after the first
        // combination. It must turn them into the sums of rows 1 to 5.
        ColumnWindowSlide(source.row(0), sums, width + 4 * kChannels, source.step());
        HighPassCombine5x5<kLayout>(&source(2, 3), sums, result.row(1), width);
      });
  TestMask<kLayout, T>(
      {{{-1, -3, -4, -3, -1}, {-3, 0, 6, 0, -3}, {-4, 6, 20, 6, -4}, {-3, 0, 6, 0, -3}, {-1, -3, -4, -3, -1}}}, 1,
      [&](const Image<T>& source, Image<T>& result, int width) {
        KernelRow<T> d1[6][64], d2[6][64], d3[6][64];
        for (int y = 0; y < 6; ++y) KernelRowTriple5x5<kLayout>(source.row(y), d1[y], d2[y], d3[y], width);
        // The mask is the same upside down, so three kinds of row sums do for five rows: d1 for
        // the outer ones, d2 for those next to the middle and d3 for the middle.
        for (int y = 0; y < 2; ++y)
          FiveRowSum<kLayout>(d1[y], d2[y + 1], d3[y + 2], d2[y + 3], d1[y + 4], result.row(y), width);
      });
}

template <class T>
static void TestLayouts() {
  TestWindowKernels<Layout::C1, T>();
  TestWindowKernels<Layout::C3, T>();
  TestWindowKernels<Layout::C4, T>();
  TestWindowKernels<Layout::AC4, T>();
}

TEST(WindowKernels, ApplyTheirMasks) {
  TestLayouts<std::uint8_t>();
  TestLayouts<std::int16_t>();
  TestLayouts<float>();
}

TEST(WindowKernels, FillFloatSumsUpWithZeros) {
  const float ones[5] = {1, 1, 1, 1, 1};
  float sums[9] = {9, 9, 9, 9, 9, 9, 9, 9, 9};
  // A step of 0 reads the same row three times, which makes each sum 3. Zeros fill the five sums
  // up to eight, and the ninth element has to keep its 9.
  ColumnWindowSum<3>(ones, sums, 5, 0);
  EXPECT_EQ(std::vector<float>(sums, sums + 9), (std::vector<float>{3, 3, 3, 3, 3, 0, 0, 0, 9}));
}
