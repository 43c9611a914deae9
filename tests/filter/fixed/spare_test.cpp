/*
 * Checks row kernels and window kernels on their own, apart from whole filters. Row kernels run
 * either through a helper that applies a border rule at both ends or directly on raw rows. Window
 * kernels are fed column sums or row results and compared with a full 5x5 mask. Some inputs are
 * chosen so that float rounding reveals the order of addition, or so that decimal digits show
 * which tap met which pixel.
 */
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <limits>
#include <vector>

#include "filter/fixed/spare_rows.h"
#include "filter/fixed/window_kernels.h"
#include "support/image.h"

using namespace ryxcv;

// Runs one row through a kernel set and returns as many outputs as there are pixels. `out` has
// room for 32, so rows must not be longer. The constant border has the value 7.
template <class Set, class Src, class Work>
static std::vector<Work> FilterRow(const std::vector<Src>& row, BorderType borderType, Set set = {}) {
  alignas(16) Work out[32];
  Work* const rows[] = {out};
  FixedRowKernelByBorder(row.data(), rows, static_cast<int>(row.size()) - Set::kRadius, 1, 0, Src{7}, borderType, set);
  return {out, out + row.size()};
}

TEST(SpareRows, ApplyThreeTaps) {
  const std::vector<std::uint8_t> row = {255, 3, 0, 9, 90, 4, 77, 200, 1, 6, 41, 13, 250, 99, 31, 8, 120};
  const std::vector<float> floats(row.begin(), row.end());
  const auto expect = [&](auto bytes, auto words, int left, int centre, int right) {
    for (const BorderType kind : {1, 2, 3, 6}) {
      std::vector<int> expected;
      // The pixels beside the two ends, indexed by border kind: 1 repeats the ends, 2 wraps
      // around, 3 mirrors without repeating the edge, and 6 is the constant 7. Kinds that are not
      // run stay empty.
      const std::array<std::uint8_t, 2> beside =
          std::array<std::array<std::uint8_t, 2>, 7>{{{}, {255, 120}, {120, 255}, {3, 8}, {}, {}, {7, 7}}}[kind];
      for (std::size_t x = 0; x < row.size(); ++x)
        expected.push_back(left * (x == 0 ? beside[0] : row[x - 1]) + centre * row[x] +
                           right * (x + 1 == row.size() ? beside[1] : row[x + 1]));
      // Bytes and floats share one expectation, as the sums are small whole numbers. The largest
      // possible, 16 * 255 = 4080, fits 16 bits too.
      const auto fromBytes = FilterRow<decltype(bytes), std::uint8_t, std::int16_t>(row, kind);
      const auto fromFloats = FilterRow<decltype(words), float, float>(floats, kind);
      EXPECT_EQ(std::vector<int>(fromBytes.begin(), fromBytes.end()), expected) << kind;
      EXPECT_EQ(std::vector<int>(fromFloats.begin(), fromFloats.end()), expected) << kind;
    }
  };
  expect(FixedRowScharr3_8u16s(), FixedRowScharr3_32f(), 3, 10, 3);
  expect(FixedRowCentralDiff3_8u16s(), FixedRowCentralDiff3_32f(), -1, 0, 1);
  expect(FixedRowSecondDiff3_8u16s(), FixedRowSecondDiff3_32f(), 1, -2, 1);
  expect(FixedRowSmooth3_8u16s(), FixedRowSmooth3_32f(), 1, 2, 1);

  // The last difference under a mirror is 0 whatever the pixel.
  std::vector<float> infinite(9);
  infinite[7] = std::numeric_limits<float>::infinity();
  EXPECT_EQ((FilterRow<FixedRowCentralDiff3_32f, float, float>(infinite, BorderMirror)[8]), 0);
  // The middle pixel comes last, however short the row.
  EXPECT_EQ((FilterRow<FixedRowSum3_32f, float, float>({1e8f, 1, -1e8f, 0, 0}, BorderReplicate)[1]), 1);
}

// Five taps in the table form: each of them four times.
static std::vector<float> Table(std::initializer_list<float> taps) {
  std::vector<float> table;
  for (const float tap : taps) table.insert(table.end(), 4, tap);
  return table;
}

TEST(SpareRows, ApplyGivenTaps) {
  const std::vector<float> row = {5, 2, 8, 1, 9, 3, 7, 4, 6, 0, 2, 5};
  const float three[] = {1, 10, 100};
  // NAN marks taps that must not be used: if one were read, the result would be NaN and the
  // comparison would fail.
  const auto five = Table({1, 10, 100, 1000, 10000}), left = Table({1, 10, 100, NAN, NAN}),
             right = Table({NAN, NAN, 100, 10, 1});
  // The last pixel is repeated: 1 * 2 + 10 * 5 + 100 * 5.
  EXPECT_EQ((FilterRow<FixedRowTaps3_32f, float, float>(row, 1, {three})[11]), 552);
  // Kind 4 mirrors with the edge repeated, so the pixels are 2, 5, 5, 2, 8 and the sum is 2 + 50 +
  // 500 + 2000 + 80000.
  EXPECT_EQ((FilterRow<FixedRowTaps5_32f, float, float>(row, 4, {TapTable(five.data())})[0]), 82552);
  EXPECT_EQ((FilterRow<FixedRowSymmetric5_32f, float, float>(row, 2, {TapTable(left.data())})[1]),
            5 + 50 + 200 + 80 + 1);

  float out[8];
  // Called directly, a kernel gets the pixel under its first tap, so 8 outputs of five taps read
  // all 12 pixels. The last sum is 4 + 60 + 0 + 2000 + 50000.
  RowTaps5_32f(row.data(), out, 8, five.data(), true);
  EXPECT_EQ(out[7], 52064);
  // Here the centre and the two taps after it are used, whereas the set above uses the first
  // three.
  RowSymmetric5_32f(row.data(), out, 8, right.data());
  EXPECT_EQ(out[0], 5 + 20 + 800 + 10 + 9);
  RowTaps_32f(row.data(), out, 8, five.data(), 4);
  EXPECT_EQ(out[0], 1825);
}

// 1e8, 1, -1e8 add up to 1 or to 0. Blocks of four, which start at an aligned output, add the middle one last.
TEST(SpareRows, AddBlocksInAnotherOrder) {
  float row[18];
  for (int i = 0; i < 18; ++i) row[i] = std::array{1e8f, 1.0f, -1e8f}[i % 3];
  const float ones[] = {1, 1, 1};
  alignas(16) float out[17];
  // Writing from out + 1 leaves three outputs before the aligned address. They are added one by
  // one, then two blocks of four follow, and the last five are single again. At 1e8, 1, -1e8 a
  // block gives 1 and a single output 0.
  RowTaps3_32f(row, out + 1, 16, ones, false);
  EXPECT_EQ(std::vector<float>(out + 1, out + 17),
            (std::vector<float>{0, 0, 1, /**/ 1, 0, 0, 1, 0, 0, 1, 0, /**/ 1, 0, 0, 1, 0}));
}

// ---- Window kernels, against their masks.

using Mask = std::array<std::array<int, 5>, 5>;

template <Layout kLayout, class T, class Filter>
static void TestMask(const Mask& mask, int divisor, Filter filter) {
  const int pixels = 9, channels = Stored(kLayout), width = pixels * channels;
  // Two output rows under a 5x5 mask need 6 source rows, and each row needs 4 extra pixels.
  Image<T> source(pixels + 4, 6, channels), result(pixels, 2, channels), expected(pixels, 2, channels);
  // Small numbers and some extreme ones, so that results saturate on both sides and round in between.
  const bool words = std::is_same_v<T, std::int16_t>;
  const double low = words ? -32768 : 0, high = words ? 32767 : 255;
  FillRandom(source, words ? -40 : 0, 40);
  Fill(source, [&](int x, int y, int c) {
    const double value = std::floor(source(x, y, c));
    return value > 36 ? high : value == 1 ? low : value;
  });
  FillRandom(result, 0, 100);
  Fill(expected, [&](int x, int y, int c) -> double {
    // The fourth channel must keep what it held, so `result` is filled before this and the filter
    // runs after it.
    if (kLayout == Layout::AC4 && c == 3) return result(x, y, c);
    double sum = 0;
    for (int i = 0; i < 5; ++i)
      for (int j = 0; j < 5; ++j) sum += mask[i][j] * static_cast<double>(source(x + j, y + i, c));
    sum /= divisor;
    if (std::is_same_v<T, float>) return sum;
    // Halves go to the even neighbour in the default rounding mode, so 20 / 8 = 2.5 becomes 2.
    // Clamping comes after rounding.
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
        // The sums start one column left of the first output and cover three rows, so that the
        // centre is at (2, y + 2), where the mask has it.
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
        // Sliding changes the sums from rows 0 to 4 into rows 1 to 5, so the first output row must
        // be finished before it.
        ColumnWindowSlide(source.row(0), sums, width + 4 * kChannels, source.step());
        HighPassCombine5x5<kLayout>(&source(2, 3), sums, result.row(1), width);
      });
  TestMask<kLayout, T>(
      {{{-1, -3, -4, -3, -1}, {-3, 0, 6, 0, -3}, {-4, 6, 20, 6, -4}, {-3, 0, 6, 0, -3}, {-1, -3, -4, -3, -1}}}, 1,
      [&](const Image<T>& source, Image<T>& result, int width) {
        KernelRow<T> d1[6][64], d2[6][64], d3[6][64];
        // Each source row is prepared in three forms, for the outer, the inner and the middle rows
        // of the mask. Source row 1 serves output row 0 in its second form and output row 1 in its
        // first.
        for (int y = 0; y < 6; ++y) KernelRowTriple5x5<kLayout>(source.row(y), d1[y], d2[y], d3[y], width);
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
  // A step of 0 reads the same row three times, hence the threes. The five sums are filled up to
  // eight with zeros, and the ninth entry must stay untouched.
  ColumnWindowSum<3>(ones, sums, 5, 0);
  EXPECT_EQ(std::vector<float>(sums, sums + 9), (std::vector<float>{3, 3, 3, 3, 3, 0, 0, 0, 9}));
}
