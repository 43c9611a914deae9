/*
 * Calls the size and argument helpers at the edges of their ranges, where plain 32-bit or 64-bit
 * arithmetic would wrap and let a wrong value through.
 */
#include "core/check.h"

#include <gtest/gtest.h>

using namespace ryxcv;

TEST(Check, ComparesRowLengthsWithoutWrapping) {
  EXPECT_FALSE(StepTooShort(36, 3, 12));
  EXPECT_TRUE(StepTooShort(35, 3, 12));
  EXPECT_TRUE(StepTooShort(4, 0x40000001, 4));  // 4 in 32 bits
  EXPECT_TRUE(StepTooShort(-12, 1, 12));
}

TEST(Check, AcceptsBorderWords) {
  for (int border : {0x01, 0x03, 0x06, 0x13, 0xF6, 0xF0}) EXPECT_TRUE(BorderAccepted(border)) << border;
  for (int border : {0x00, 0x02, 0x04, 0x05, 0x70, 0xF2, 0x103, -13}) EXPECT_FALSE(BorderAccepted(border)) << border;
}

TEST(Check, RefusesSizesThatAnIntCannotHold) {
  int size = 7;
  EXPECT_EQ(StoreSize(ByteCount(0x7FFFFFFF) + 1, &size), ErrSizeTooLarge);
  EXPECT_EQ(StoreSize(ByteCount(0x7FFFFFFF) * 0x7FFFFFFF * 16 + 64, &size), ErrSizeTooLarge);
  // Rounding UINT64_MAX up to 16 in plain 64-bit arithmetic would give 0, which would pass as a
  // valid size.
  EXPECT_EQ(StoreSize(RoundUp(ByteCount(UINT64_MAX), 16), &size), ErrSizeTooLarge);
  EXPECT_EQ(size, 7);
  EXPECT_EQ(StoreSize(RoundUp(ByteCount(3) * 11, 16), &size), StatusOk);
  EXPECT_EQ(size, 48);

  int second = 7;
  // Neither output may be written when only one of the two sizes is too large.
  EXPECT_EQ(StoreSize(1, &size, 1u << 31, &second), ErrSizeTooLarge);
  EXPECT_EQ(StoreSize(1u << 31, &size, 1, &second), ErrSizeTooLarge);
  EXPECT_EQ(size, 48);
  EXPECT_EQ(second, 7);
}
