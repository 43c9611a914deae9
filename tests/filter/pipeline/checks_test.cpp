// The long tests start with a call in which everything is wrong, and mend one argument after the other.
#include <gtest/gtest.h>

#include <cstdint>
#include <vector>

#include "ryxcv/filter_pipeline.h"

namespace {

// Each status shows which check comes first among those that still fail. For three channels the
// order is source pointer, image size, row pointers, border value, kernel size, anchor, step,
// divisor, border.
TEST(PipelineChecks, Rows) {
  const std::uint8_t source[6] = {1, 2, 3, 4, 5, 6}, value[3] = {};
  std::int16_t result[6] = {};
  const std::int16_t taps[3] = {0, 1, 0};
  std::uint8_t buffer[1024];

  // Both lambdas capture this by reference, so a field that is mended below is seen by the next
  // call.
  struct {
    const std::uint8_t *source = nullptr, *value = nullptr;
    int step = 5;
    std::int16_t* rows[2] = {};
    ImageSize size = {0, 2};
    int kernelSize = 0, anchor = -1;
    BorderType border = 0x101;
    int divisor = 0;
  } a;
  const auto oneChannel = [&] {
    return ryxiFilterRowBorderPipeline_8u16s_C1R(a.source, a.step, a.rows, a.size, taps, a.kernelSize, a.anchor,
                                                 a.border, 0, a.divisor, buffer);
  };
  const auto threeChannels = [&] {
    return ryxiFilterRowBorderPipeline_8u16s_C3R(a.source, a.step, a.rows, a.size, taps, a.kernelSize, a.anchor,
                                                 a.border, a.value, a.divisor, buffer);
  };
  EXPECT_EQ(threeChannels(), ErrNullPtr);
  a.source = source;
  EXPECT_EQ(threeChannels(), ErrSize);
  // With a height of 1 just rows[0] has to be set; rows[1] stays null up to the call that
  // succeeds.
  a.size = {2, 1};
  EXPECT_EQ(threeChannels(), ErrNullPtr);
  a.rows[0] = result;
  EXPECT_EQ(threeChannels(), ErrNullPtr);
  a.value = value;
  EXPECT_EQ(threeChannels(), ErrSize);
  a.kernelSize = 3;
  EXPECT_EQ(threeChannels(), ErrAnchor);
  a.anchor = 3;
  EXPECT_EQ(threeChannels(), ErrAnchor);
  a.anchor = 2;
  // Two pixels of three bytes need a step of 6, so 5 is too short.
  EXPECT_EQ(threeChannels(), ErrStep);
  a.step = 6;
  EXPECT_EQ(threeChannels(), ErrBadArg);
  // Divisor 0 and border 0x101 are both wrong here: three channels report the divisor, one channel
  // the border.
  EXPECT_EQ(oneChannel(), ErrBorder);
  a.divisor = 1;
  for (const BorderType border : {0x30, 0xF5, 0x02, 0x101, -13}) {
    a.border = border;
    EXPECT_EQ(threeChannels(), ErrBorder) << border;
  }
  a.border = 0x31;
  a.divisor = 0;
  EXPECT_EQ(oneChannel(), ErrBadArg);
  EXPECT_EQ(result[0], 0);
  a.divisor = -1;
  EXPECT_EQ(threeChannels(), StatusOk);
  // This is channel 2 of pixel 1. With anchor 2 the middle tap meets pixel 0, whose channel 2 is
  // 3, and 3 / -1 = -3.
  EXPECT_EQ(result[5], -3);
}

// Whether the divisor or the border is reported first depends on the element type and the
// channels: of these four filters, just the signed one with three channels reports the border.
TEST(PipelineChecks, RowsOf16Bits) {
  const std::int16_t source[3] = {1, 2, 3}, tap = 1;
  const std::uint16_t unsignedSource[3] = {1, 2, 3}, unsignedTap = 1;
  std::int16_t result[3];
  std::uint16_t unsignedResult[3];
  std::int16_t* const rows[] = {result};
  std::uint16_t* const unsignedRows[] = {unsignedResult};
  std::uint8_t buffer[256];

  // The divisor and the border are both wrong.
  const BorderType border = 0x30;
  EXPECT_EQ(ryxiFilterRowBorderPipeline_16s_C1R(source, 6, rows, {1, 1}, &tap, 1, 0, border, 0, 0, buffer), ErrBadArg);
  EXPECT_EQ(ryxiFilterRowBorderPipeline_16s_C3R(source, 6, rows, {1, 1}, &tap, 1, 0, border, source, 0, buffer),
            ErrBorder);
  // Unsigned rows refuse a divisor of -1, which the 8-bit rows above accept.
  EXPECT_EQ(ryxiFilterRowBorderPipeline_16u_C1R(unsignedSource, 6, unsignedRows, {1, 1}, &unsignedTap, 1, 0, border, 0,
                                                -1, buffer),
            ErrBadArg);
  EXPECT_EQ(ryxiFilterRowBorderPipeline_16u_C3R(unsignedSource, 6, unsignedRows, {1, 1}, &unsignedTap, 1, 0, border,
                                                unsignedSource, -1, buffer),
            ErrBadArg);
  // An odd step is reported ahead of both the divisor and the border.
  EXPECT_EQ(ryxiFilterRowBorderPipeline_16s_C1R(source, 5, rows, {1, 1}, &tap, 1, 0, border, 0, 0, buffer),
            ErrStepMultiple);
}

TEST(PipelineChecks, Columns) {
  const std::int16_t source[2] = {5, 6}, taps[2] = {1, 1};
  std::int16_t result[2] = {};
  std::uint8_t buffer[1024];

  const std::int16_t* rows[3] = {source, nullptr, source};
  std::int16_t* pDst = nullptr;
  ImageSize size = {0, 2};
  int step = 3, kernelSize = 0, divisor = 0;
  std::uint8_t* pBuffer = nullptr;
  const auto call = [&] {
    return ryxiFilterColumnPipeline_16s_C1R(rows, pDst, step, size, taps, kernelSize, divisor, pBuffer);
  };
  EXPECT_EQ(call(), ErrNullPtr);
  pDst = result;
  EXPECT_EQ(call(), ErrSize);
  // Height + kernel size - 1 rows are looked at. With kernel size 0, height 3 reaches the null
  // rows[1], while height 2 stops at rows[0] and lets the kernel size be reported.
  size = {2, 3};
  EXPECT_EQ(call(), ErrNullPtr);  // two rows are looked at before the kernel size
  size = {2, 2};
  EXPECT_EQ(call(), ErrSize);
  size = {2, 1};
  kernelSize = 2;
  EXPECT_EQ(call(), ErrNullPtr);
  rows[1] = source;
  // Step 3 is too short for two elements and also odd; the length is checked first.
  EXPECT_EQ(call(), ErrStep);
  step = 5;
  EXPECT_EQ(call(), ErrStepMultiple);
  step = 4;
  EXPECT_EQ(call(), ErrNullPtr);
  pBuffer = buffer;
  EXPECT_EQ(call(), ErrBadArg);
  EXPECT_EQ(result[0], 0);
  divisor = -1;
  EXPECT_EQ(call(), StatusOk);
  // Both taps meet the same source row, so this is (6 + 6) / -1 = -12.
  EXPECT_EQ(result[1], -12);
}

}  // namespace
