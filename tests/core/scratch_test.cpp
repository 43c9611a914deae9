#include "core/scratch.h"

#include <gtest/gtest.h>

using namespace ryxcv;

TEST(Scratch, TakesAlignedAreasAndNoticesTheEnd) {
  alignas(16) std::uint8_t memory[64];
  Scratch scratch(memory + 1, 63);  // 15 bytes are skipped
  EXPECT_EQ(static_cast<void*>(scratch.Take<std::uint8_t>(5)), memory + 16);
  EXPECT_EQ(static_cast<void*>(scratch.Take<float>(7)), memory + 32);
  EXPECT_TRUE(scratch.Fits());
  scratch.Take<double>(INT64_MAX);
  EXPECT_FALSE(scratch.Fits());

  Scratch full(memory + 1, 63);
  full.Take<std::uint8_t>(49);  // one more than there are behind the skipped ones
  EXPECT_FALSE(full.Fits());
}
