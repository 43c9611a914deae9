/*
 * Checks the records that hold the masks of one or two morphological passes, and the sizes told
 * for them and their buffers. A size query comes first, memory is made to fit, an Init call fills
 * it, and Describe turns the stored masks into text to compare. The second pass normally holds the
 * mask turned by 180 degrees, and the mode can switch a finished record to the unturned mask and
 * back. The functions ending in _L keep two forms of a mask in one record, one of them for images
 * of bits.
 */
#include "morphology/two_pass.h"

#include <gtest/gtest.h>

#include <string>

#include "morphology/binary_state.h"
#include "morphology/structuring_element.h"
#include "support/guarded_memory.h"

using namespace ryxcv;

TEST(MorphTwoPass, TellsSizesOfRecordsForAllTypes) {
  struct Case {
    ImageSize roi, mask;
    int specSize;
    DataType dataType;
    int channels, bufferSize;
  };
  // The query for the specification is not told the type, so {64, 48} with {3, 3} gives 1809 for
  // both bytes and floats. It does depend on the region: with a {1, 1} mask it grows from 353 to
  // 961.
  for (const Case& c : {
           Case{{1, 1}, {1, 1}, 353, DataType8u, 1, 240},
           Case{{64, 48}, {3, 3}, 1809, DataType8u, 1, 1648},
           Case{{64, 48}, {3, 3}, 1809, DataType32f, 3, 4896},
           Case{{640, 480}, {4, 2}, 10511, DataType16s, 1, 10320},
           Case{{3, 3}, {8, 8}, 3448, DataType32f, 1, 2903},
           Case{{7, 300}, {9, 2}, 682, DataType16u, 4, 36640},
           Case{{100, 100}, {1, 1}, 961, DataType1u, 4, 848},
       }) {
    int specSize = 0, bufferSize = 0;
    EXPECT_EQ(ryxiDilateGetSpecSize_L(c.roi, c.mask, &specSize), StatusOk);
    EXPECT_EQ(ryxiDilateGetBufferSize_L(c.roi, c.mask, c.dataType, c.channels, &bufferSize), StatusOk);
    EXPECT_EQ(specSize, c.specSize);
    EXPECT_EQ(bufferSize, c.bufferSize);
  }
}

TEST(MorphTwoPass, TellsSizes) {
  int stateSize = 0, bufferSize = 0;
  EXPECT_EQ(ryxiMorphAdvGetSize_8u_C1R({100, 50}, {3, 3}, &stateSize, &bufferSize), StatusOk);
  EXPECT_EQ(stateSize, 347);
  EXPECT_EQ(bufferSize, 8288);
  EXPECT_EQ(ryxiMorphAdvGetSize_1u_C1R({100, 50}, {3, 3}, &stateSize, &bufferSize), StatusOk);
  EXPECT_EQ(stateSize, 329);
  EXPECT_EQ(bufferSize, 11680);
  EXPECT_EQ(ryxiMorphGetSpecSize_L({64, 48}, {3, 3}, DataType16u, 4, &stateSize), StatusOk);
  EXPECT_EQ(stateSize, 3851);
  EXPECT_EQ(ryxiMorphGetBufferSize_L({64, 48}, {3, 3}, DataType8u, 1, &bufferSize), StatusOk);
  EXPECT_EQ(bufferSize, 8480);
  EXPECT_EQ(ryxiMorphGetBufferSize_L({64, 48}, {3, 3}, DataType32f, 3, &bufferSize), StatusOk);
  EXPECT_EQ(bufferSize, 53696);
  // An even mask.
  EXPECT_EQ(ryxiMorphGetSpecSize_L({1, 50}, {8, 2}, DataType32f, 1, &stateSize), StatusOk);
  EXPECT_EQ(stateSize, 2149);
  EXPECT_EQ(ryxiMorphGetBufferSize_L({1, 50}, {8, 2}, DataType32f, 1, &bufferSize), StatusOk);
  EXPECT_EQ(bufferSize, 13312);
  // The buffer of a pass is largest for the region itself.
  EXPECT_EQ(ryxiMorphGetBufferSize_L({9, 300}, {9, 9}, DataType8u, 1, &bufferSize), StatusOk);
  // The sum is 21408. The factors 17 and 308 are the region's 9 and 300, each with 8 more, one
  // less than the side of the mask.
  EXPECT_EQ(bufferSize, 316 * 32 + 2 * (17 * 308 + 12 + 9 * 32 + 32 + 16 + 64));
}

TEST(MorphTwoPass, ChecksArguments) {
  const std::uint8_t mask[9] = {};
  const WorkBuffer memory(4096);
  auto* const state = reinterpret_cast<MorphTwoPassState*>(memory.data());
  int first = -1, second = -1;
  // Hands the same arguments to four functions and expects one status from them, so that a line
  // below checks them together. Meant for arguments that are refused: `first` has to keep its -1.
  const auto bufferSize = [&](ImageSize roi, DataType type, int channels) {
    const Status status = ryxiMorphGetBufferSize_L(roi, {3, 3}, type, channels, &first);
    EXPECT_EQ(ryxiErodeGetBufferSize_L(roi, {3, 3}, type, channels, &first), status);
    EXPECT_EQ(ryxiMorphGetSpecSize_L(roi, {3, 3}, type, channels, &first), status);
    EXPECT_EQ(ryxiMorphInit_L(roi, mask, {3, 3}, type, channels, state), status);
    return status;
  };
  // The type is wrong here too, and so is the region's width; the size is reported first, then the
  // type, then the channels.
  EXPECT_EQ(bufferSize({0, 5}, DataType32s, 2), ErrSize);
  EXPECT_EQ(bufferSize({5, 5}, DataType32s, 2), ErrDataType);
  EXPECT_EQ(bufferSize({5, 5}, DataType1u, 2), ErrChannelCount);
  EXPECT_EQ(ryxiMorphAdvGetSize_8u_C1R({0, 5}, {3, 3}, &first, nullptr), ErrNullPtr);
  EXPECT_EQ(ryxiMorphAdvGetSize_8u_C1R({5, 5}, {3, 0}, &first, &second), ErrSize);
  EXPECT_EQ(ryxiMorphAdvInit_1u_C1R({0, 5}, mask, {3, 3}, state, nullptr), ErrNullPtr);
  EXPECT_EQ(ryxiMorphAdvInit_1u_C1R({0, 5}, mask, {3, 3}, state, memory.data()), ErrSize);
  EXPECT_EQ(ryxiMorphInit_L({0, 5}, nullptr, {3, 3}, DataType8u, 1, state), ErrNullPtr);
  EXPECT_EQ(ryxiErodeInit_L({5, 0}, mask, {3, 3}, reinterpret_cast<MorphSpecL*>(state)), ErrSize);

  // The record alone would fit.
  EXPECT_EQ(ryxiMorphAdvGetSize_8u_C1R({40000, 60000}, {3, 3}, &first, &second), ErrSizeTooLarge);
  EXPECT_EQ(ryxiMorphGetBufferSize_L({INT32_MAX, 1}, {INT32_MAX, 1}, DataType32f, 4, &first), ErrSizeTooLarge);
  // Here the record itself is too large, even with a mask of one element, because it grows with
  // the region.
  EXPECT_EQ(ryxiErodeGetSpecSize_L({1 << 28, 1}, {1, 1}, &first), ErrSizeTooLarge);
  // None of the refused queries has written a size, and the refused Init calls have left the
  // record's first byte as it was.
  EXPECT_EQ(first, -1);
  EXPECT_EQ(second, -1);
  EXPECT_EQ(memory.data()[0], 0xCD);

  // The mode is set on a finished record, so one is made before the modes are tried.
  ASSERT_EQ(ryxiMorphInit_L({5, 5}, mask, {3, 3}, DataType8u, 1, state), StatusOk);
  // The _L form below refuses mode 2, but with no record the pointer is what gets reported.
  EXPECT_EQ(ryxiMorphSetMode(2, nullptr), ErrNullPtr);
  for (int mode : {-1, 2, 3, 6, 8}) EXPECT_EQ(ryxiMorphSetMode_L(mode, state), ErrMode);
}

// The elements of a record, row by row, with that on the anchor as '+' or '-'.
template <class Pass>
static std::string Describe(const Pass& pass) {
  std::string text;
  for (int y = 0; y < pass.maskHeight; ++y, text += ' ')
    for (int x = 0; x < pass.maskWidth; ++x) {
      // The bool picks a character of the literal: false the first, true the second. Any nonzero
      // element counts.
      const bool isElement = pass.Mask()[y * pass.maskWidth + x] != 0;
      text += x == pass.anchorX && y == pass.anchorY ? "-+"[isElement] : "01"[isElement];
    }
  return text;
}

// Records of exactly the size that the queries tell.
TEST(MorphTwoPass, TurnsTheSecondPass) {
  // As rows, the mask reads 1010 and 0001. It has no symmetry, so a turn or a shift by one cannot
  // go unseen.
  const ImageSize roi = {5, 4}, maskSize = {4, 2};
  const std::uint8_t mask[] = {7, 0, 1, 0, 0, 0, 0, 255};
  int size = 0, bufferSize = 0;
  {
    ryxiMorphAdvGetSize_32f_C3R(roi, maskSize, &size, &bufferSize);
    const WorkBuffer memory(size), buffer(bufferSize);
    auto* const state = reinterpret_cast<MorphTwoPassState*>(memory.data());
    ASSERT_EQ(ryxiMorphAdvInit_32f_C3R(roi, mask, maskSize, state, buffer.data()), StatusOk);
    // Kept with odd sides, 5 x 3: the even mask gets an empty row above and an empty column on the
    // left, and the anchor is the centre.
    EXPECT_EQ(Describe(state->FirstPass<MorphologyBorderSpec>()), "00000 01-10 00001 ");
    // The turn takes the added row and column along, so they now lie below and on the right, while
    // the anchor stays in the centre.
    EXPECT_EQ(Describe(state->SecondPass<MorphologyBorderSpec>()), "10000 01-10 00000 ");
  }
  {
    ryxiMorphAdvGetSize_1u_C1R(roi, maskSize, &size, &bufferSize);
    const WorkBuffer memory(size), buffer(bufferSize);
    auto* const state = reinterpret_cast<MorphTwoPassState*>(memory.data());
    ASSERT_EQ(ryxiMorphAdvInit_1u_C1R(roi, mask, maskSize, state, buffer.data()), StatusOk);
    // The record for bits keeps the even sides, 4 x 2, with the anchor at (1, 0).
    EXPECT_EQ(Describe(state->FirstPass<MorphBinaryState>()), "1-10 0001 ");
    // Without a centre, the anchor has to turn with the mask: from (1, 0) to (4 - 1 - 1, 2 - 1 -
    // 0) = (2, 1).
    EXPECT_EQ(Describe(state->SecondPass<MorphBinaryState>()), "1000 01-1 ");
  }
  ryxiMorphGetSpecSize_L(roi, maskSize, DataType8u, 1, &size);
  const WorkBuffer memory(size);
  auto* const state = reinterpret_cast<MorphTwoPassState*>(memory.data());
  ASSERT_EQ(ryxiMorphInit_L(roi, mask, maskSize, DataType8u, 1, state), StatusOk);
  // The region takes no part, even if the queries refuse it.
  ASSERT_EQ(ryxiMorphInit_L({1 << 27, 1}, mask, maskSize, DataType8u, 1, state), StatusOk);
  // Reads the second pass in both of its forms, first with odd sides, then as for images of bits,
  // and joins the texts.
  const auto second = [state] {
    const auto& pass = state->SecondPass<MorphSpecL>();
    return Describe<MorphologyBorderSpec>(pass) + Describe<MorphBinaryState>(pass);
  };
  EXPECT_EQ(second(), "10000 01-10 00000 1000 01-1 ");
  EXPECT_EQ(ryxiMorphSetMode(MorphModeSameMask | MorphModeNoClamp, state), StatusOk);
  // Now the second pass holds the mask as the first pass does, in both forms.
  EXPECT_EQ(second(), "00000 01-10 00001 1-10 0001 ");
  EXPECT_EQ(state->noClamp, 1);
  // Changing the mode back must restore the turned mask and clear the flag, so a mode replaces the
  // one before and is not added to it.
  EXPECT_EQ(ryxiMorphSetMode_L(0, state), StatusOk);
  EXPECT_EQ(second(), "10000 01-10 00000 1000 01-1 ");
  EXPECT_EQ(state->noClamp, 0);
}

// One record for all types, and the record for images of bits.
TEST(MorphTwoPass, StoresMasksForAllTypes) {
  const std::uint8_t mask[] = {1, 0, 9, 9};
  int size = 0;
  ryxiDilateGetSpecSize_L({1, 1}, {2, 2}, &size);
  const WorkBuffer memory(size);
  auto* const spec = reinterpret_cast<MorphSpecL*>(memory.data());
  ASSERT_EQ(ryxiDilateInit_L({1, 1}, mask, {2, 2}, spec), StatusOk);
  // The 2 x 2 mask again gets an empty row and column in front, so its first element comes to
  // stand on the centre of 3 x 3. In the form for bits it is the anchor at (0, 0).
  EXPECT_EQ(Describe<MorphologyBorderSpec>(*spec), "000 0+0 011 ");
  EXPECT_EQ(Describe<MorphBinaryState>(*spec), "+0 11 ");

  ryxiMorphologyBorderGetSize_1u_C1R({1, 1}, {2, 2}, &size, &size);
  const WorkBuffer buffer(size);
  // Lies in the memory of `spec` and overwrites it, so `spec` must not be read from here on.
  auto* const state = reinterpret_cast<MorphBinaryState*>(memory.data());
  ASSERT_EQ(ryxiMorphologyBorderInit_1u_C1R({1, 1}, mask, {2, 2}, state, buffer.data()), StatusOk);
  EXPECT_EQ(Describe(*state), "+0 11 ");
  // One of the four elements is zero, so the mask is no full rectangle.
  EXPECT_FALSE(state->IsRectangle());
}
