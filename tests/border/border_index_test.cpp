/*
 * Pins down which index BorderIndex gives for positions in and around a row, with replicated,
 * mirrored and constant borders and with memory open on either side. Short rows are compared as
 * whole lists, far positions one by one.
 */
#include "border/border_index.h"

#include <gtest/gtest.h>

#include <vector>

using namespace ryxcv;

// Entry i of the list stands for position i - 5, so the image's own indices begin at entry 5.
static std::vector<int> Around(int extent, BorderKind kind, bool low, bool high) {
  std::vector<int> indices;
  for (int position = -5; position < extent + 5; ++position)
    indices.push_back(BorderIndex(position, extent, kind, low, high));
  return indices;
}

TEST(BorderIndex, ContinuesEachKind) {
  const int v = kBorderConstant;
  const auto replicate = BorderKind::Replicate, mirror = BorderKind::Mirror, constant = BorderKind::Constant;
  EXPECT_EQ(Around(3, replicate, false, false), (std::vector{0, 0, 0, 0, 0, 0, 1, 2, 2, 2, 2, 2, 2}));
  EXPECT_EQ(Around(3, mirror, false, false), (std::vector{1, 0, 1, 2, 1, 0, 1, 2, 1, 0, 1, 2, 1}));
  EXPECT_EQ(Around(3, constant, false, false), (std::vector{v, v, v, v, v, 0, 1, 2, v, v, v, v, v}));
  EXPECT_EQ(Around(1, mirror, false, false), (std::vector{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
}

TEST(BorderIndex, ReadsMemoryWhereTheImageGoesOn) {
  const auto mirror = BorderKind::Mirror;
  EXPECT_EQ(Around(3, BorderKind::Replicate, true, false), (std::vector{-5, -4, -3, -2, -1, 0, 1, 2, 2, 2, 2, 2, 2}));
  // A mirrored position that leaves the image on the other side is read there, too.
  EXPECT_EQ(Around(2, mirror, true, false), (std::vector{-5, -4, -3, -2, -1, 0, 1, 0, -1, -2, -3, -4}));
  EXPECT_EQ(Around(1, mirror, false, true), (std::vector{5, 4, 3, 2, 1, 0, 1, 2, 3, 4, 5}));
}

TEST(BorderIndex, ReflectsPositionsThatAreFarAway) {
  const auto mirror = BorderKind::Mirror;
  EXPECT_EQ(BorderIndex(2000000001, 2, mirror, false, false), 1);
  EXPECT_EQ(BorderIndex(-2000000002, 3, mirror, false, false), 2);
  // The last index is 2000000000, so the mirror gives 2 * 2000000000 - 2000000003 = 1999999997.
  // The doubled value does not fit in 32 bits.
  EXPECT_EQ(BorderIndex(2000000003, 2000000001, mirror, false, false), 1999999997);
}
