/*
 * Pins the work buffer sizes that the row and column pipeline queries answer, for chosen widths
 * and kernel sizes. The numbers are exact, so a change in a formula or its rounding fails here.
 * The other tests check room for long kernels on narrow rows, the order of the errors and the
 * largest size that fits an int.
 */
#include <gtest/gtest.h>

#include "ryxcv/filter_pipeline.h"

namespace {

using Query = Status(RYXCV_CALL*)(ImageSize, int, int*);

// Height is fixed at 1, so the expected sizes say nothing about taller images. A failed query that
// writes nothing returns -1.
int BytesFor(Query query, int width, int kernelSize) {
  int bytes = -1;
  EXPECT_EQ(query({width, 1}, kernelSize, &bytes), StatusOk);
  return bytes;
}

TEST(PipelineBufferSizes, Formulas) {
  EXPECT_EQ(BytesFor(ryxiFilterRowBorderPipelineGetBufferSize_16s_C1R, 1, 7), 448);
  EXPECT_EQ(BytesFor(ryxiFilterRowBorderPipelineGetBufferSize_16s_C3R, 1, 7), 376);
  EXPECT_EQ(BytesFor(ryxiFilterRowBorderPipelineGetBufferSize_16u_C1R, 1, 7), 416);
  EXPECT_EQ(BytesFor(ryxiFilterRowBorderPipelineGetBufferSize_16u_C3R, 1, 7), 864);
  EXPECT_EQ(BytesFor(ryxiFilterRowBorderPipelineGetBufferSize_32f_C1R, 640, 3), 192);
  EXPECT_EQ(BytesFor(ryxiFilterRowBorderPipelineGetBufferSize_32f_C3R, 1, 7), 768);
  EXPECT_EQ(BytesFor(ryxiFilterRowBorderPipelineGetBufferSize_8u16s_C1R, 1, 7), 396);
  EXPECT_EQ(BytesFor(ryxiFilterRowBorderPipelineGetBufferSize_8u16s_C3R, 1, 7), 564);
  EXPECT_EQ(BytesFor(ryxiFilterRowBorderPipelineGetBufferSize_Low_16s_C1R, 1, 7), 264);
  EXPECT_EQ(BytesFor(ryxiFilterRowBorderPipelineGetBufferSize_Low_16s_C3R, 1, 7), 1552);

  // The source type decides the size here: the three destination types share one answer.
  for (Query query : {ryxiFilterColumnPipelineGetBufferSize_16s8s_C1R, ryxiFilterColumnPipelineGetBufferSize_16s8u_C1R,
                      ryxiFilterColumnPipelineGetBufferSize_16s_C1R})
    EXPECT_EQ(BytesFor(query, 5, 7), 160);
  for (Query query : {ryxiFilterColumnPipelineGetBufferSize_16s8s_C3R, ryxiFilterColumnPipelineGetBufferSize_16s8u_C3R,
                      ryxiFilterColumnPipelineGetBufferSize_16s_C3R})
    EXPECT_EQ(BytesFor(query, 5, 7), 352);
  EXPECT_EQ(BytesFor(ryxiFilterColumnPipelineGetBufferSize_16u_C1R, 640, 7), 144);
  EXPECT_EQ(BytesFor(ryxiFilterColumnPipelineGetBufferSize_16u_C3R, 5, 7), 608);
  EXPECT_EQ(BytesFor(ryxiFilterColumnPipelineGetBufferSize_32f_C1R, 640, 3), 80);
  EXPECT_EQ(BytesFor(ryxiFilterColumnPipelineGetBufferSize_32f_C3R, 640, 3), 80);
  EXPECT_EQ(BytesFor(ryxiFilterColumnPipelineGetBufferSize_Low_16s_C1R, 9, 3), 256);
  EXPECT_EQ(BytesFor(ryxiFilterColumnPipelineGetBufferSize_Low_16s_C3R, 9, 3), 640);
}

TEST(PipelineBufferSizes, NarrowRowsWithLongKernelsHaveRoomForTheTaps) {
  // Ten taps need at most 16 * 10 + 15 = 175 bytes, which 176 covers. Eleven need up to 191, so
  // the size has to grow with the kernel even for one pixel.
  EXPECT_EQ(BytesFor(ryxiFilterColumnPipelineGetBufferSize_16u_C3R, 1, 10), 176);
  EXPECT_GE(BytesFor(ryxiFilterColumnPipelineGetBufferSize_16u_C3R, 1, 11), 16 * 11 + 15);
}

TEST(PipelineBufferSizes, Errors) {
  const Query query = ryxiFilterColumnPipelineGetBufferSize_16s_C3R;
  int bytes = 77;
  // The null pointer is reported first, although the size and the kernel size are zero as well.
  EXPECT_EQ(query({0, 0}, 0, nullptr), ErrNullPtr);
  EXPECT_EQ(query({0, 1}, 3, &bytes), ErrSize);
  EXPECT_EQ(query({1, 0}, 3, &bytes), ErrSize);
  EXPECT_EQ(query({1, 1}, 0, &bytes), ErrSize);
  EXPECT_EQ(query({59652321, 1}, 3, &bytes), ErrSizeTooLarge);
  // None of the failed queries may write to the output.
  EXPECT_EQ(bytes, 77);
  // The widest row that is accepted: its size is 63 below the largest int, and one more pixel is
  // refused above.
  EXPECT_EQ(BytesFor(query, 59652320, 3), 2147483584);
}

}  // namespace
