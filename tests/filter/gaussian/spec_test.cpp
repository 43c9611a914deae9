/*
 * Checks the size queries and initialization of the Gaussian records, without filtering. Expected
 * sizes and table contents are written out, so a change of the record layout shows up here. Table
 * builds a record at a chosen misalignment and reads its taps straight from memory, which ties it
 * to the 20 bytes before each table and to the table's alignment. The remaining tests cover sizes
 * beyond an int and the order in which bad arguments are reported.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "core/memory.h"
#include "ryxcv/filter_gaussian.h"
#include "support/guarded_memory.h"

using namespace ryxcv;

// Size for the records and the buffer queries; the expected buffer sizes depend on its width of
// 100.
static const ImageSize kSize = {100, 50};

// Builds a record at `misalignment` and returns `count` elements of its table, `offset` bytes in and then aligned.
template <class T, class Init>
static std::vector<T> Table(Init* init, int recordSize, int kernelSize, float sigma, DataType dataType, int offset,
                            int alignment, int count, int misalignment = 1) {
  // The default misalignment of 1 puts the record at an odd address, so the table must be found by
  // aligning the address and not at a fixed offset.
  GuardedMemory record(recordSize, misalignment);
  WorkBuffer buffer(64);
  EXPECT_EQ(init(kSize, kernelSize, sigma, BorderReplicate, dataType, 1,
                 reinterpret_cast<FilterGaussianSpec*>(record.data()), buffer.data()),
            StatusOk);
  std::vector<T> table(count);
  // If the record starts one byte behind a multiple of 64, its table for offset 0 and alignment 64
  // starts 63 bytes in: 1 + 20 is rounded up to 64.
  std::memcpy(table.data(), AlignUp(record.data() + offset + 20, alignment), count * sizeof(T));
  return table;
}

TEST(GaussianSpec, TellsSizes) {
  int spec = 0, buffer = 0;
  EXPECT_EQ(ryxiFilterGaussianGetSpecSize_L(3, DataType8u, 3, &spec, &buffer), StatusOk);
  EXPECT_EQ(spec, 136);
  EXPECT_EQ(buffer, 64);
  EXPECT_EQ(ryxiFilterGaussianGetBufferSize_L(kSize, 5, DataType8u, 0xF2, 1, &buffer), StatusOk);
  EXPECT_EQ(buffer, 2812);
  // The older record is the 76 bytes of its own table part followed by an _L record of 140 bytes,
  // hence 216.
  EXPECT_EQ(ryxiFilterGaussianGetBufferSize(kSize, 5, DataType8u, 1, &spec, &buffer), StatusOk);
  EXPECT_EQ(spec, 216);
  EXPECT_EQ(buffer, 5136);
  EXPECT_EQ(ryxiFilterGaussianGetBufferSize(kSize, 5, DataType16u, 1, &spec, &buffer), StatusOk);
  // The sum is left unfolded so that its parts stay visible; it comes to 3980.
  EXPECT_EQ(buffer, 2 * (16 + 2 * 112 * 2) + (64 + 2 * 112 * 10) + (32 + 320) + (32 + 112) + (32 + 4 * 55));
  EXPECT_EQ(ryxiFilterGaussianGetBufferSize(kSize, 5, DataType32f, 3, &spec, &buffer), StatusOk);
  // A float tap takes 16 bytes in the first part, against 8 for the 16-bit tables: 112 bytes for
  // five taps and 80 for three.
  EXPECT_EQ(spec, 112 + 140);
  EXPECT_EQ(buffer, 2 * (16 + 2 * 320 * 5) + (64 + 4 * 320 * 10) + (32 + 576) + (32 + 112) + (32 + 4 * 10));
}

TEST(GaussianSpec, RefusesSizesBeyondAnInt) {
  // Refused queries must leave these values alone, which the last two checks confirm.
  int spec = -1, buffer = -1;
  // In 32 bits this would wrap to 556.
  EXPECT_EQ(ryxiFilterGaussianGetBufferSize_L({107374184, 1}, 9, DataType8u, BorderMirror, 1, &buffer),
            ErrSizeTooLarge);
  EXPECT_EQ(ryxiFilterGaussianGetBufferSize({107374184, 1}, 9, DataType8u, 1, &spec, &buffer), ErrSizeTooLarge);
  EXPECT_EQ(ryxiFilterGaussianGetBufferSize_L({1, 1}, INT32_MAX, DataType8u, BorderMirror, 1, &buffer),
            ErrSizeTooLarge);
  EXPECT_EQ(ryxiFilterGaussianGetSpecSize(INT32_MAX, DataType8u, 1, &spec, &buffer), ErrSizeTooLarge);
  EXPECT_EQ(spec, -1);
  EXPECT_EQ(buffer, -1);
}

TEST(GaussianSpec, ChecksArgumentsInOrder) {
  // 64 bytes is the initialization buffer size that the spec query answers above.
  WorkBuffer record(512), buffer(64);
  auto* const spec = reinterpret_cast<FilterGaussianSpec*>(record.data());
  struct Case {
    ImageSize size;
    int kernelSize;
    float sigma;
    BorderType borderType;
    DataType dataType;
    int channels;
    Status expected_L, expected;
  };
  // Each group of cases mends the argument that failed before it, which gives the order size,
  // kernel size, data type, channels, deviation, border. A bad kernel and a bad deviation both
  // answer ErrBadArg; the data type case, with a deviation of 0, tells them apart. The forms
  // differ in two places: the _L form accepts border 0xF2 and a NaN deviation, the older one does
  // not.
  for (const Case& c :
       {Case{{1, 0}, 4, 0, 0x100, 2, 2, ErrSize, ErrSize}, Case{{1, 1}, 4, 0, 0x100, 2, 2, ErrBadArg, ErrBadArg},
        Case{{1, 1}, 1, 1, BorderMirror, DataType8u, 1, ErrBadArg, ErrBadArg},
        Case{{1, 1}, -3, 1, BorderMirror, DataType8u, 1, ErrBadArg, ErrBadArg},
        Case{{1, 1}, 3, 0, 0x100, 2, 2, ErrDataType, ErrDataType},
        Case{{1, 1}, 3, 0, 0x100, DataType16s, 2, ErrChannelCount, ErrChannelCount},
        Case{{1, 1}, 3, 0, 0x100, DataType16s, 3, ErrBadArg, ErrBadArg},
        Case{{1, 1}, 3, 1, 0x100, DataType16s, 3, ErrBorder, ErrBorder},
        Case{{1, 1}, 3, 1, 0xF2, DataType16s, 3, StatusOk, ErrBorder},
        Case{{1, 1}, 3, 1, 0xF6, DataType16s, 3, StatusOk, StatusOk},
        Case{{1, 1}, 3, NAN, BorderMirror, DataType32f, 1, StatusOk, ErrBadArg}}) {
    SCOPED_TRACE(testing::Message() << "kernel " << c.kernelSize << ", sigma " << c.sigma << ", border " << std::hex
                                    << c.borderType << ", type " << c.dataType << ", channels " << c.channels);
    EXPECT_EQ(ryxiFilterGaussianInit_L(c.size, c.kernelSize, c.sigma, c.borderType, c.dataType, c.channels, spec,
                                       buffer.data()),
              c.expected_L);
    EXPECT_EQ(ryxiFilterGaussianInit(c.size, c.kernelSize, c.sigma, c.borderType, c.dataType, c.channels, spec,
                                     buffer.data()),
              c.expected);
  }
}

TEST(GaussianSpec, BuildsTheHalfKernel) {
  const auto taps = Table<std::uint32_t>(ryxiFilterGaussianInit_L, 140, 5, 1, DataType32f, 0, 64, 3);
  EXPECT_EQ(taps[0], 0x3D5F2F87u);  // dividing by the sum would give …88
  // With a deviation of 0.05 the tap at distance 1 is exp(-200), which is too small for a float
  // and becomes exactly 0.
  EXPECT_EQ(Table<float>(ryxiFilterGaussianInit_L, 140, 5, 0.05f, DataType8u, 0, 64, 3), (std::vector<float>{0, 0, 1}));
}

// Also where the table does not fit behind its aligned start: at 13, 14 and 15 bytes behind a multiple of 16.
TEST(GaussianSpec, BuildsTheFullKernelInFrontOfIt) {
  const auto init = ryxiFilterGaussianInit;
  EXPECT_EQ(Table<std::uint16_t>(init, 76 + 140, 5, 0.05f, DataType8u, 0, 16, 5),
            (std::vector<std::uint16_t>{0, 0, 4096, 0, 0}));
  // The taps add up to 32767, so they still fit signed 16-bit numbers; the byte tables use a scale
  // of 4096.
  EXPECT_EQ(Table<std::uint16_t>(init, 76 + 140, 5, 1, DataType16s, 0, 16, 5),
            (std::vector<std::uint16_t>{1785, 8002, 13193, 8002, 1785}));
  // Float taps are stored four times each, so three taps make 12 elements.
  for (const float sigma : {0.05f, 1e-30f})  // the square of the second is 0
    EXPECT_EQ(Table<float>(init, 80 + 136, 3, sigma, DataType32f, 0, 16, 12),
              (std::vector<float>{0, 0, 0, 0, 1, 1, 1, 1, 0, 0, 0, 0}));
  // Offset 80 skips the first part and reads the half kernel of the _L record behind it.
  for (int misalignment = 0; misalignment < 16; ++misalignment)
    EXPECT_EQ(Table<float>(init, 80 + 136, 3, 0.05f, DataType32f, 80, 64, 2, misalignment), (std::vector<float>{0, 1}));
}
