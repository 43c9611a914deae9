/*
 * Tests how the sizes of pyramid levels follow from a rate, and the record that holds sizes,
 * scales and image slots for all levels. The size tests compare single cases with a table and then
 * check that going down and up again agree. The record tests ask for the memory sizes, let Init
 * build a record in exactly that much memory, and read every level back. Both groups end with
 * calls that have several faults, to fix the order of the checks.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <limits>
#include <utility>
#include <vector>

#include "ryxcv/pyramid.h"
#include "support/guarded_memory.h"

constexpr float kNan = std::numeric_limits<float>::quiet_NaN();

static bool operator==(ImageSize a, ImageSize b) { return a.width == b.width && a.height == b.height; }

// Down divides and rounds up. Up gives a range, from (size - 1) * rate cut off plus 1 to size *
// rate cut off. For 101 at 1.5 that is 68 going down, and 151 to 151 going up.
TEST(PyramidLevelSizes, FollowTheRate) {
  struct Case {
    float rate;
    int size, down, upMin, upMax;
  };
  for (const Case& c : {
           Case{2, 1, 1, 1, 2}, Case{2, 2, 1, 3, 4}, Case{2, 99, 50, 197, 198}, Case{2, 641, 321, 1281, 1282},
           Case{1.5f, 2, 1, 3, 3}, Case{1.5f, 66, 44, 98, 99}, Case{1.5f, 101, 68, 151, 151}, Case{10, 11, 2, 101, 110},
           Case{3, 640, 214, 1918, 1920}, Case{1.1f, 11, 10, 12, 12}, Case{1.1f, 640, 582, 703, 704},
           Case{1.3f, 10, 8, 12, 13},  // 13 in single precision only
       }) {
    SCOPED_TRACE(testing::Message() << c.size << " at rate " << c.rate);
    ImageSize down, upMin, upMax;
    // The tested size is the width here and the height in the next call, so both axes get used.
    // The side of 1 stays 1 in the coarser and in the smallest finer size.
    EXPECT_EQ(ryxiGetPyramidDownROI({c.size, 1}, &down, c.rate), StatusOk);
    EXPECT_EQ(ryxiGetPyramidUpROI({1, c.size}, &upMin, &upMax, c.rate), StatusOk);
    EXPECT_EQ(down, (ImageSize{c.down, 1}));
    EXPECT_EQ(upMin, (ImageSize{1, c.upMin}));
    // The width is left out: one pixel may grow to the whole part of the rate, which the table
    // does not list.
    EXPECT_EQ(upMax.height, c.upMax);
  }
}

TEST(PyramidLevelSizes, GiveEachSizeOneCoarserSize) {
  // The rates start at the first float above 1. The last group of sizes crosses 1 << 30, where
  // single precision could no longer tell neighbours apart.
  for (const float rate : {1 + 0x1p-23f, 1.01f, 1.3f, 1.99999f, 2.0f, 2.0000198f, 3.7f, 10.0f})
    for (const int first : {1, 100000, 0x3FFFFFF0})
      for (int size = first; size < first + 200; ++size) {
        ImageSize coarser, min, max;
        ASSERT_EQ(ryxiGetPyramidDownROI_L({size, size}, &coarser, rate), StatusOk);
        ASSERT_EQ(ryxiGetPyramidUpROI_L(coarser, &min, &max, rate), StatusOk);
        // The way back must include the size it came from: 99 at rate 2 goes to 50, which allows
        // 99 to 100.
        ASSERT_TRUE(min.width <= size && size <= max.width) << size << " at rate " << rate;
      }
}

TEST(PyramidLevelSizes, EndWhereImagesDo) {
  ImageSize min, max;
  // Ten times 1 << 30 does not fit into an int, so both widths stop at the largest int. The height
  // is unaffected: 4 * 10 + 1 = 41 and 5 * 10 = 50.
  EXPECT_EQ(ryxiGetPyramidUpROI({1 << 30, 5}, &min, &max, 10), StatusOk);
  EXPECT_EQ(min, (ImageSize{0x7FFFFFFF, 41}));
  EXPECT_EQ(max, (ImageSize{0x7FFFFFFF, 50}));
}

TEST(PyramidLevelSizes, ChecksArgumentsInOrder) {
  ImageSize a, b;
  EXPECT_EQ(ryxiGetPyramidDownROI({0, 0}, nullptr, 0), ErrNullPtr);
  EXPECT_EQ(ryxiGetPyramidUpROI({0, 0}, &a, nullptr, 0), ErrNullPtr);
  for (const ImageSize size : {ImageSize{0, 1}, ImageSize{1, 0}}) {
    EXPECT_EQ(ryxiGetPyramidDownROI(size, &a, 0), ErrSize);
    EXPECT_EQ(ryxiGetPyramidUpROI(size, &a, &b, 0), ErrSize);
  }
  // The limits are 1, which is excluded, and 10, which is included; the second rate is the first
  // float above 10.
  for (const float rate : {1.0f, std::nextafter(10.0f, 11.0f), kNan}) {
    EXPECT_EQ(ryxiGetPyramidDownROI({1, 1}, &a, rate), ErrBadArg);
    EXPECT_EQ(ryxiGetPyramidUpROI({1, 1}, &a, &b, rate), ErrBadArg);
  }
}

TEST(PyramidRecord, HoldsTheLevels) {
  struct Case {
    ImageSize size;
    float rate;
    int level;
    std::vector<ImageSize> levels;
  };
  for (const Case& c : {
           Case{{640, 480}, 2, 3, {{640, 480}, {320, 240}, {160, 120}, {80, 60}}},
           Case{{640, 480}, 3, 20, {{640, 480}, {214, 160}, {72, 54}, {24, 18}, {8, 6}, {3, 2}, {1, 1}}},
           Case{{5, 1}, 2, 9, {{5, 1}, {3, 1}, {2, 1}, {1, 1}}},
           Case{{1, 1}, 2, 1, {{1, 1}}},
       })
    for (const int misalignment : {0, 1, 9}) {
      // Levels end at 1x1 even when more are asked for: 640x480 at rate 3 stops at level 6 of 20.
      const int top = static_cast<int>(c.levels.size()) - 1;
      int recordSize = 0, bufferSize = 0;
      ASSERT_EQ(ryxiPyramidGetSize(&recordSize, &bufferSize, c.level, c.size, c.rate), StatusOk);
      EXPECT_EQ(recordSize, 44 * top + 112);
      EXPECT_EQ(bufferSize, 8 * c.size.width);
      const GuardedMemory memory(recordSize, misalignment), buffer(bufferSize);
      // Init has to write every field itself; anything it forgets keeps this pattern and fails
      // below.
      std::memset(memory.data(), 0xCD, recordSize);
      PyramidRecord* record = nullptr;
      ASSERT_EQ(ryxiPyramidInit(&record, c.level, c.size, c.rate, memory.data(), buffer.data()), StatusOk);
      ASSERT_EQ(static_cast<void*>(record), memory.data());
      ASSERT_EQ(record->topLevel, top);
      EXPECT_EQ(record->pReserved, nullptr);
      for (int i = 0; i <= top; ++i) {
        EXPECT_EQ(record->pImages[i], nullptr);
        EXPECT_EQ(record->pSteps[i], 0);
        // Overwriting these arrays before sizes and scales are read shows that they do not
        // overlap.
        record->pImages[i] = memory.data();  // as callers do
        record->pSteps[i] = -1;
      }
      double scale = 1;
      // Multiplies step by step in double, since the comparison is exact and a power of the rate
      // could differ in the last bit.
      for (int i = 0; i <= top; ++i, scale *= 1.0 / c.rate) {
        EXPECT_EQ(record->pSizes[i], c.levels[i]);
        EXPECT_EQ(record->pScales[i], scale);
      }
    }
}

TEST(PyramidRecord, ChecksArgumentsInOrder) {
  int a = 7, b = 7;
  PyramidRecord* record = nullptr;
  std::uint8_t memory[200];
  EXPECT_EQ(ryxiPyramidGetSize(nullptr, &b, 0, {0, 5}, 1), ErrNullPtr);
  EXPECT_EQ(ryxiPyramidInit(&record, 0, {0, 5}, 1, memory, nullptr), ErrNullPtr);
  EXPECT_EQ(ryxiPyramidGetSize_L(&a, &b, 0, {0, 5}, 1), ErrSize);
  EXPECT_EQ(ryxiPyramidInit_L(&record, 0, {0, 5}, 1, memory, memory), ErrSize);
  for (const auto& [level, rate] : {std::pair(0, 2.0f), {1, 1.0f}, {1, kNan}}) {
    EXPECT_EQ(ryxiPyramidGetSize(&a, &b, level, {5, 5}, rate), ErrBadArg);
    EXPECT_EQ(ryxiPyramidInit(&record, level, {5, 5}, rate, memory, memory), ErrBadArg);
  }
  // The buffer takes 8 bytes for each pixel of width, and 8 * (1 << 28) is one more than an int
  // holds.
  EXPECT_EQ(ryxiPyramidGetSize(&a, &b, 1, {1 << 28, 1}, 2), ErrSizeTooLarge);
  EXPECT_EQ(a, 7);
  EXPECT_EQ(record, nullptr);
}
