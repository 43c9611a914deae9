#include "filter/fixed_row.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <vector>

using namespace ryxcv;

// Rows can also wrap around or repeat their edge pixel; kinds without a name mean the constant.
TEST(FixedRows, TakeKindsThatNoFilterDoes) {
  const std::vector<std::uint8_t> row = {10, 70, 20, 255, 0, 41, 32, 9, 100, 3, 200, 6, 90};
  const int width = static_cast<int>(row.size()), last = width - 1;
  const auto filter = [&](BorderType kind) {
    alignas(16) std::int16_t out[16];
    FixedRow(row.data(), out, 0, width, RowEnds<std::uint8_t>(width, Border(kind), 33), FixedRowDiff5_8u16s());
    return std::vector<int>(out, out + width);
  };
  const auto wrapped = filter(2), repeated = filter(4);
  EXPECT_EQ(wrapped[0], row[last - 1] + 2 * row[last] - 2 * row[1] - row[2]);
  EXPECT_EQ(wrapped[last], row[last - 2] + 2 * row[last - 1] - 2 * row[0] - row[1]);
  EXPECT_EQ(repeated[0], row[1] + 2 * row[0] - 2 * row[1] - row[2]);
  EXPECT_EQ(repeated[last], row[last - 2] + 2 * row[last - 1] - 2 * row[last] - row[last - 1]);
  EXPECT_EQ(filter(BorderDefault), filter(BorderConstant));
}

TEST(FixedRows, AddTheRepeatedEndInItsOwnOrder) {
  const int width = 11;
  const float row[width] = {0, 0, 0, 0, 0, 0, 0, 0, 2e8f, -1e8f, 5};
  alignas(16) float out[12];
  FixedRow(row, out, 0, width, RowEnds<float>(width, Border(4), 0), FixedRowSum5_32f());
  EXPECT_EQ(out[width - 1], 0);  // ((2e8 + 5) + 5) - 2e8; in the order of the other outputs it is 16
}
