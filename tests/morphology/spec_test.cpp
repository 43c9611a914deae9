/*
 * Checks the record that a morphological filter with borders prepares from its mask, and the sizes
 * told for it and for its work buffer. Memory of the told size is made first, then the analysis
 * writes the mask into it, and the tests read it back through Mask, Runs and Columns. A run is a
 * group of columns whose elements fill the same rows. Random masks at the end check that the runs,
 * where there are any, describe the same elements as the stored mask.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <string>
#include <vector>

#include "morphology/sizes.h"
#include "morphology/structuring_element.h"
#include "support/guarded_memory.h"

using namespace ryxcv;

using SizeQuery = Status(RYXCV_CALL*)(ImageSize, ImageSize, int*, int*);

TEST(MorphologySpec, TellsSizes) {
  struct Case {
    SizeQuery query;
    ImageSize roi, mask;
    int specSize, bufferSize;
  };
  // An even side counts as the next odd one: {4, 4} needs the 241 bytes of {5, 5}. Region and
  // channels change the buffer but not the specification, as the three cases with 153 show; images
  // of bits have sizes of their own.
  for (const Case& c : {
           Case{ryxiMorphologyBorderGetSize_8u_C1R, {100, 50}, {3, 3}, 153, 816},
           Case{ryxiMorphologyBorderGetSize_8u_C1R, {100, 50}, {4, 4}, 241, 1392},
           Case{ryxiMorphologyBorderGetSize_8u_C1R, {100, 50}, {1, 1}, 105, 240},
           Case{ryxiMorphologyBorderGetSize_8u_C1R, {2, 2}, {3, 3}, 153, 240},
           Case{ryxiMorphologyBorderGetSize_32f_C3R, {100, 50}, {3, 3}, 153, 7520},
           Case{ryxiMorphologyBorderGetSize_32f_C3R, {4, 4}, {5, 5}, 241, 1280},
           Case{ryxiMorphologyBorderGetSize_16s_C1R, {640, 480}, {4, 2}, 183, 9760},
           Case{ryxiMorphologyBorderGetSize_1u_C1R, {100, 50}, {3, 3}, 144, 2512},
           Case{ryxiMorphologyBorderGetSize_1u_C1R, {8, 8}, {9, 9}, 384, 4008},
       }) {
    int specSize = 0, bufferSize = 0;
    EXPECT_EQ(c.query(c.roi, c.mask, &specSize, &bufferSize), StatusOk);
    EXPECT_EQ(specSize, c.specSize);
    EXPECT_EQ(bufferSize, c.bufferSize);
  }
}

TEST(MorphologySpec, ChecksArguments) {
  const std::uint8_t mask[9] = {};
  const WorkBuffer record(153), buffer(816);
  auto* const spec = reinterpret_cast<MorphologyBorderSpec*>(record.data());
  // Stay at -1 until a query succeeds, which none here does.
  int first = -1, second = -1;
  for (const SizeQuery query : {ryxiMorphologyBorderGetSize_8u_C1R, ryxiMorphologyBorderGetSize_1u_C1R}) {
    EXPECT_EQ(query({0, 5}, {3, 3}, nullptr, &second), ErrNullPtr);
    EXPECT_EQ(query({5, 5}, {3, 0}, &first, &second), ErrSize);
    EXPECT_EQ(query({0, 5}, {3, 3}, &first, &second), ErrSize);
  }
  // The specification alone would fit.
  EXPECT_EQ(ryxiMorphologyBorderGetSize_16u_C1R({20000, 20000}, {20001, 20001}, &first, &second), ErrSizeTooLarge);
  // The sides of the mask multiply to nearly 2^62, so the size must end in an error and not wrap
  // round to a small number.
  EXPECT_EQ(ryxiMorphologyBorderGetSize_1u_C1R({INT32_MAX, 1}, {INT32_MAX, INT32_MAX}, &first, &second),
            ErrSizeTooLarge);
  EXPECT_EQ(first, -1);
  EXPECT_EQ(second, -1);

  EXPECT_EQ(ryxiMorphologyBorderInit_8u_C1R({0, 5}, mask, {3, 3}, spec, nullptr), ErrNullPtr);
  EXPECT_EQ(ryxiMorphologyBorderInit_8u_C1R({0, 5}, mask, {3, 3}, spec, buffer.data()), ErrSize);
  EXPECT_EQ(ryxiMorphologyBorderInit_8u_C1R({5, 5}, mask, {0, 3}, spec, buffer.data()), ErrSize);
  // The work buffer's fill is still there, so the refused calls have not begun to write the
  // record.
  EXPECT_EQ(record.data()[0], 0xCD);
}

TEST(MorphologySpec, SizesBuffersForAnyMask) {
  ByteCount size = 0;
  // Each call mends the fault that the one before reported, which shows the order: pointer,
  // region, mask, channels, type.
  EXPECT_EQ(MorphologyBufferSize({0, 5}, {0, 3}, DataType1u, 2, nullptr), ErrNullPtr);
  EXPECT_EQ(MorphologyBufferSize({0, 5}, {0, 3}, DataType1u, 2, &size), ErrSize);
  EXPECT_EQ(MorphologyBufferSize({9, 5}, {0, 3}, DataType1u, 2, &size), ErrMaskSize);
  EXPECT_EQ(MorphologyBufferSize({9, 5}, {3, 3}, DataType1u, 2, &size), ErrChannels);
  EXPECT_EQ(MorphologyBufferSize({9, 5}, {3, 3}, DataType1u, 3, &size), ErrDataType);
  EXPECT_EQ(MorphologyBufferSize({100, 50}, {4, 4}, DataType32f, 1, &size), StatusOk);
  EXPECT_EQ(size.value(), 2080 + 4 * 416 + 32 + 96);
}

// The stored mask, row by row, and its runs: "top+rows:columns".
static std::string Describe(const std::vector<std::uint8_t>& mask, ImageSize maskSize, bool turned) {
  // Just as large as the size function tells, so that the size is tested along with the contents.
  const WorkBuffer record(static_cast<int>(MorphologyBorderSpecSize(maskSize).value()));
  auto* const spec = reinterpret_cast<MorphologyBorderSpec*>(record.data());
  AnalyzeMorphMask(mask.data(), maskSize, turned, spec);
  std::string text;
  for (int y = 0; y < spec->maskHeight; ++y) {
    // Whatever nonzero value an element had, it is stored as 255.
    for (int x = 0; x < spec->maskWidth; ++x) text += spec->Mask()[y * spec->maskWidth + x] == 255 ? '1' : '0';
    text += ' ';
  }
  // columnsEnd counts from the first column of the record, not of the run, so `column` goes on
  // from one run to the next.
  for (int i = 0, column = 0; i < spec->runs; ++i) {
    const MorphRun run = spec->Runs()[i];
    text += std::to_string(run.top) + "+" + std::to_string(run.rows) + ":";
    for (; column < run.columnsEnd; ++column) text += std::to_string(spec->Columns()[column]);
    text += ' ';
  }
  return text;
}

TEST(MorphologySpec, StoresMasks) {
  // An even mask gets an empty row above and an empty column on the left; turned, they lie below
  // and on the right. The run "1+2:12" starts at row 1, has 2 rows and holds columns 1 and 2.
  EXPECT_EQ(Describe({7, 1, 255, 9}, {2, 2}, false), "000 011 011 1+2:12 ");
  EXPECT_EQ(Describe({7, 1, 255, 9}, {2, 2}, true), "110 110 000 0+2:01 ");
  EXPECT_EQ(Describe(std::vector<std::uint8_t>(12, 1), {4, 3}, false), "01111 01111 01111 0+3:1234 ");
  EXPECT_EQ(Describe(std::vector<std::uint8_t>(9, 1), {3, 3}, false), "111 111 111 0+3:012 ");
  // Columns 0, 1, 3 and 4 fill rows 1 to 3 and share a run, though column 2 stands between them.
  // Column 2 fills all five rows and has its own.
  EXPECT_EQ(Describe({0, 0, 1, 0, 0, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 0, 0, 1, 0, 0}, {5, 5}, false),
            "00100 11111 11111 11111 00100 1+3:0134 0+5:2 ");
  // Columns 0 and 2 have a gap in the middle, which a top and a number of rows cannot express, so
  // the whole mask goes without runs.
  EXPECT_EQ(Describe({1, 0, 1, 0, 0, 0, 1, 1, 1}, {3, 3}, false), "101 000 111 ");
}

// Whatever the mask, its runs stay in the record and cover exactly its elements.
TEST(MorphologySpec, CoversElementsWithRuns) {
  std::mt19937 random(1);
  int withRuns = 0;
  for (int i = 0; i < 3000; ++i) {
    const ImageSize size = {static_cast<int>(random() % 9 + 1), static_cast<int>(random() % 9 + 1)};
    // The share of elements varies with the mask: at 0 all are set, at 11 about 5 of 16.
    const unsigned zeros = random() % 12;
    std::vector<std::uint8_t> mask(size.width * size.height);
    for (std::uint8_t& element : mask) element = random() % 16 >= zeros;
    const WorkBuffer record(static_cast<int>(MorphologyBorderSpecSize(size).value()));
    auto* const spec = reinterpret_cast<MorphologyBorderSpec*>(record.data());
    AnalyzeMorphMask(mask.data(), size, i % 2 == 1, spec);
    // Such a mask has no runs to compare.
    if (spec->runs == 0) continue;
    ++withRuns;
    std::vector<std::uint8_t> covered(spec->maskWidth * spec->maskHeight);
    const MorphRun* run = spec->Runs();
    // The last run's columnsEnd is the number of columns in all runs. As k grows, `run` needs to
    // move forward only.
    for (int k = 0; k < spec->Runs()[spec->runs - 1].columnsEnd; ++k) {
      while (run->columnsEnd <= k) ++run;
      for (int y = run->top; y < run->top + run->rows; ++y) covered[y * spec->maskWidth + spec->Columns()[k]] = 255;
    }
    // Equality finds both elements that the runs miss and those they add.
    ASSERT_TRUE(std::equal(covered.begin(), covered.end(), spec->Mask()));
  }
  // Without this, an analysis that never found runs would pass.
  EXPECT_GT(withRuns, 100);
}
