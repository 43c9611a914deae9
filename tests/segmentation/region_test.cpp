/*
 * Checks how a Region grows from a start pixel over a grid of entry bytes, which say from which
 * neighbours each pixel may be entered. A test places the Region in a work buffer of
 * Region::Bytes, fills its entries beforehand or row by row during Grow, and then reads the result
 * as runs of columns.
 */
#include "segmentation/region.h"

#include <gtest/gtest.h>

#include <array>
#include <set>
#include <vector>

#include "support/guarded_memory.h"

using namespace ryxcv;

using Runs = std::set<std::array<int, 3>>;  // row, first and last column
// A set makes the comparison independent of the order in which runs are reported.
static Runs RunsOf(const Region& region) {
  Runs runs;
  region.ForEachRun([&](int y, int left, int right) { runs.insert({y, left, right}); });
  return runs;
}

TEST(Region, GrowsFromNeighbourToNeighbour) {
  const ImageSize size = {4, 3};
  const std::vector<std::uint8_t> open = {255, 255, 0,   255,  //
                                          0,   255, 255, 255,  //
                                          255, 0,   0,   0};
  const WorkBuffer buffer(static_cast<int>(Region::Bytes(size).value()));
  Region sides(size, false, buffer.data());
  std::copy(open.begin(), open.end(), sides.Entries(0));
  sides.Grow({0, 0});
  EXPECT_EQ(RunsOf(sides), (Runs{{0, 0, 1}, {1, 1, 3}, {0, 3, 3}}));
  // The pixel at (0, 2) touches the first region only at a corner. This second growth must report
  // its own run alone, without those of the first.
  sides.Grow({0, 2});
  EXPECT_EQ(RunsOf(sides), (Runs{{2, 0, 0}}));

  Region corners(size, true, buffer.data());
  std::copy(open.begin(), open.end(), corners.Entries(0));
  corners.Grow({0, 0});
  EXPECT_EQ(RunsOf(corners), (Runs{{0, 0, 1}, {1, 1, 3}, {0, 3, 3}, {2, 0, 0}}));
}

TEST(Region, EntersPixelsOnlyFromTheRightSide) {
  // The middle row joins; of the others, only the pixels that are entered from one of its two pixels.
  const ImageSize size = {4, 3};
  // The start pixel joins although its entry is 0, and (2, 1) is entered from the left. In the top
  // row, column 2 stays out because its lower right neighbour, (3, 1), did not join.
  const std::array<std::uint8_t, 12> entries = {Region::FromBelowRight,
                                                Region::FromBelowRight,
                                                Region::FromBelowRight,
                                                Region::FromBelowLeft,  //
                                                0,
                                                0,
                                                Region::FromLeft,
                                                Region::FromRight,  //
                                                Region::FromAboveLeft,
                                                Region::FromAboveLeft,
                                                Region::FromAbove,
                                                Region::FromAbove};
  const WorkBuffer buffer(static_cast<int>(Region::Bytes(size).value()));
  Region region(size, true, buffer.data());
  std::copy(entries.begin(), entries.end(), region.Entries(0));
  region.Grow({1, 1});
  // Columns 0 and 1 of the top row are each entered from below but not from one another, so they
  // stay separate runs.
  EXPECT_EQ(RunsOf(region), (Runs{{1, 1, 2}, {0, 0, 0}, {0, 1, 1}, {0, 3, 3}, {2, 2, 2}}));
}

TEST(Region, OpensOnlyRowsThatItComesNear) {
  const ImageSize size = {3, 9};
  const WorkBuffer buffer(static_cast<int>(Region::Bytes(size).value()));
  Region region(size, false, buffer.data());
  std::vector<int> opened;
  // The callback fills a row's entries when the growth first needs them. Row 4 asks for 3 and 5;
  // row 5 is open and so asks for 6, whose entries of 0 end the growth. Row 4 is not asked for
  // twice.
  region.Grow({1, 4}, [&](int y) {
    opened.push_back(y);
    std::fill_n(region.Entries(y), size.width, y == 5 ? Region::FromAnywhere : 0);
  });
  EXPECT_EQ(opened, (std::vector<int>{4, 3, 5, 6}));
  EXPECT_EQ(RunsOf(region), (Runs{{4, 1, 1}, {5, 0, 2}}));
}
