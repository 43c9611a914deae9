/*
 * Filters short rows with fixed or given taps and compares the results with sums that can be
 * followed by hand. FilterRow sends a set of taps through the kernel that handles a border, while
 * the Row functions are called on bare rows. The numbers are such that a swapped tap, a wrong
 * neighbour or another order of adding shows in the result.
 */
#include "spare/fixed_rows.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <limits>
#include <vector>

using namespace ryxcv;

template <class Set, class Src, class Work>
static std::vector<Work> FilterRow(const std::vector<Src>& row, BorderType borderType, Set set = {}) {
  alignas(16) Work out[32];
  Work* const rows[] = {out};
  // The count leaves out the last kRadius pixels, yet row.size() results are returned, so the
  // kernel has to fill the right end too. A row may have at most 32 pixels, the size of out.
  FixedRowKernelByBorder(row.data(), rows, static_cast<int>(row.size()) - Set::kRadius, 1, 0, Src{7}, borderType, set);
  return {out, out + row.size()};
}

TEST(SpareRows, ApplyThreeTaps) {
  const std::vector<std::uint8_t> row = {255, 3, 0, 9, 90, 4, 77, 200, 1, 6, 41, 13, 250, 99, 31, 8, 120};
  const std::vector<float> floats(row.begin(), row.end());
  const auto expect = [&](auto bytes, auto words, int left, int centre, int right) {
    for (const BorderType kind : {1, 2, 3, 6}) {
      std::vector<int> expected;
      // The border kind is the index, the entry holds the pixels left and right of the row. Kind 1
      // repeats the ends 255 and 120, 2 wraps around, 3 mirrors to 3 and 8, and 6 takes the
      // constant 7 that FilterRow passes.
      const std::array<std::uint8_t, 2> beside =
          std::array<std::array<std::uint8_t, 2>, 7>{{{}, {255, 120}, {120, 255}, {3, 8}, {}, {}, {7, 7}}}[kind];
      for (std::size_t x = 0; x < row.size(); ++x)
        expected.push_back(left * (x == 0 ? beside[0] : row[x - 1]) + centre * row[x] +
                           right * (x + 1 == row.size() ? beside[1] : row[x + 1]));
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
  // Pixel 7 lies on both sides of pixel 8, and infinity minus infinity would be NaN.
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
  // The NaNs mark taps that a symmetric filter must not use: one kernel takes the left half of its
  // table, the other the right half.
  const auto five = Table({1, 10, 100, 1000, 10000}), left = Table({1, 10, 100, NAN, NAN}),
             right = Table({NAN, NAN, 100, 10, 1});
  EXPECT_EQ((FilterRow<FixedRowTaps3_32f, float, float>(row, 1, {three})[11]), 552);
  // Border 4 repeats the edge pixel, so the taps meet 2, 5, 5, 2, 8: 2 + 50 + 500 + 2000 + 80000.
  EXPECT_EQ((FilterRow<FixedRowTaps5_32f, float, float>(row, 4, {TapTable(five.data())})[0]), 82552);
  EXPECT_EQ((FilterRow<FixedRowSymmetric5_32f, float, float>(row, 2, {TapTable(left.data())})[1]),
            5 + 50 + 200 + 80 + 1);

  float out[8];
  RowTaps5_32f(row.data(), out, 8, five.data(), true);
  EXPECT_EQ(out[7], 52064);
  RowSymmetric5_32f(row.data(), out, 8, right.data());
  EXPECT_EQ(out[0], 5 + 20 + 800 + 10 + 9);
  // With a count of four the fifth tap of the table stays out: 5 + 20 + 800 + 1000.
  RowTaps_32f(row.data(), out, 8, five.data(), 4);
  EXPECT_EQ(out[0], 1825);
}

// 1e8, 1, -1e8 add up to 1 or to 0. Blocks of four, which start at an aligned output, add the middle one last.
TEST(SpareRows, AddBlocksInAnotherOrder) {
  float row[18];
  for (int i = 0; i < 18; ++i) row[i] = std::array{1e8f, 1.0f, -1e8f}[i % 3];
  const float ones[] = {1, 1, 1};
  alignas(16) float out[17];
  // The output starts three floats before an aligned address, which gives three single results,
  // two blocks of four and five single ones. Single results add from left to right, so 1e8, 1,
  // -1e8 yields 0 there and 1 in a block: floats near 1e8 lie 8 apart and swallow the 1.
  RowTaps3_32f(row, out + 1, 16, ones, false);
  EXPECT_EQ(std::vector<float>(out + 1, out + 17),
            (std::vector<float>{0, 0, 1, /**/ 1, 0, 0, 1, 0, 0, 1, 0, /**/ 1, 0, 0, 1, 0}));
}
