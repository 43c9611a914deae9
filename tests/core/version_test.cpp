/*
 * Compares the fields of the version record with fixed values and expects two calls to return the
 * same address.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "ryxcv.h"

TEST(Version, IsConstant) {
  const LibraryVersion* const version = ryxcvGetLibVersion();
  EXPECT_EQ(version, ryxcvGetLibVersion());
  EXPECT_EQ(version->versionMajor, 2021);
  EXPECT_EQ(version->versionMinor, 11);
  EXPECT_EQ(version->buildMajor, 0);
  EXPECT_EQ(version->buildNumber, 0xCD107B02);
  // With its own terminator the literal has four bytes, so both trailing zeros are compared.
  EXPECT_EQ(std::memcmp(version->cpuCode, "q5\0", 4), 0);
  EXPECT_STREQ(version->nameText, "ryxCV SSE4.2 (q5)");
  EXPECT_STREQ(version->versionText, "2021.11.0 (r0xcd107b02)");
  EXPECT_STREQ(version->buildDateText, "Jan 30 2024");
}
