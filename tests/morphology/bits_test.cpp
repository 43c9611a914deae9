/*
 * Checks dilation and erosion of images with one bit per pixel, through the functions ending in _L
 * and through those with a binary state. Each random case packs a byte image into a BitImage, runs
 * one function, unpacks the result and compares it with PlainPass on the bytes. Unpacking also
 * reports changed bits beside the image. A second test pins the order in which wrong arguments are
 * reported.
 */
#include <gtest/gtest.h>

#include <array>
#include <numeric>

#include "bit_image.h"
#include "plain_pass.h"
#include "ryxcv/morphology.h"

TEST(BitMorphology, DilatesAndErodes) {
  std::mt19937 random(1);
  const auto upTo = [&](int most) { return static_cast<int>(random() % most) + 1; };
  for (int i = 0; i < 400; ++i) {
    Mask mask = {{upTo(i % 30 == 0 ? 150 : 6), upTo(i % 30 == 0 ? 12 : 5)}, {}};
    const unsigned zeros = random() % 5;  // a full rectangle, or noise, or no element at all
    for (int e = 0; e < mask.size.width * mask.size.height; ++e) mask.elements.push_back(random() % 4 >= zeros ? 7 : 0);
    const ImageSize size = {upTo(i % 3 == 0 ? 300 : 20), upTo(10)};
    const BorderType kind = std::array{BorderReplicate, BorderDefault, BorderConstant}[random() % 3];
    // Bits 4 to 11 are filled at random above the kind of border, so the sides that are read from
    // memory vary from case to case.
    const BorderType borderType = i % 9 == 0 ? BorderInMem : static_cast<int>(kind | random() % 256 << 4);
    const ryxcv::Border border(borderType);
    const bool erodes = random() % 2 == 0, isL = random() % 2 == 0;
    SCOPED_TRACE(testing::Message() << "case " << i << ": " << size.width << "x" << size.height << ", mask "
                                    << mask.size.width << "x" << mask.size.height << ", border " << std::hex
                                    << borderType);

    // Only sides read from memory get real pixels. A mask 4 wide reaches 1 pixel to the left and 2
    // to the right.
    const int left = border.left ? (mask.size.width - 1) / 2 : 0, right = border.right ? mask.size.width / 2 : 0;
    const int above = border.above ? (mask.size.height - 1) / 2 : 0, below = border.below ? mask.size.height / 2 : 0;
    Image<std::uint8_t> source(left + size.width + right, above + size.height + below);
    FillRandom(source, 0, 1, i);
    // The bit offsets of source and result agree in the first 17 cases and then drift apart, as
    // one repeats after 19 and the other after 17.
    const BitImage bits(source, i % 19, i % 2 == 0 ? Guard::After : Guard::Before);
    const BitImage resultBits(size, i % 17, i % 4 < 2 ? Guard::After : Guard::Before);

    // The value 2 checks that anything but 0 counts as a set bit, as `constant` assumes below.
    const std::uint8_t value = i % 3, *pValue = &value;
    // At most 7 bits precede the first whole byte, so 7 + 8 = 15 pixels guarantee that it lies
    // inside the row. Otherwise Unpack would report the value as a write beside the image.
    if (size.width >= 15) {  // it may lie where it is overwritten: here in the first whole byte of the result
      std::uint8_t* const byte = resultBits.row(0) + (resultBits.first() + 7) / 8;
      *byte = value;
      pValue = byte;
    }
    const auto call = [&](auto function, auto borderValue, const auto* spec, const WorkBuffer& buffer) {
      // Every fifth case names the same pixel by an address far before it and a bit offset close
      // to INT_MAX, so adding the width to the offset in an int would overflow.
      const auto [from, fromFirst] = bits.At(left, above, i % 5 == 0);
      const auto [to, toFirst] = resultBits.At(0, 0, i % 5 == 0);
      return function(from, bits.step(), fromFirst, to, resultBits.step(), toFirst, size, borderType, borderValue, spec,
                      buffer.data());
    };
    int specSize = 0, bufferSize = 0;
    if (isL) {
      ryxiErodeGetSpecSize_L(size, mask.size, &specSize);
      ryxiErodeGetBufferSize_L(size, mask.size, DataType1u, 1, &bufferSize);
      const WorkBuffer record(specSize), buffer(bufferSize);
      auto* const spec = reinterpret_cast<MorphSpecL*>(record.data());
      ryxiErodeInit_L(size, mask.elements.data(), mask.size, spec);
      ASSERT_EQ(call(erodes ? ryxiErode_1u_C1R_L : ryxiDilate_1u_C1R_L, pValue, spec, buffer), StatusOk);
    } else {
      ryxiMorphologyBorderGetSize_1u_C1R(size, mask.size, &specSize, &bufferSize);
      const WorkBuffer record(specSize), buffer(bufferSize);
      auto* const state = reinterpret_cast<MorphBinaryState*>(record.data());
      // Unlike the initialisation for _L, this one also takes the work buffer.
      ryxiMorphologyBorderInit_1u_C1R(size, mask.elements.data(), mask.size, state, buffer.data());
      ASSERT_EQ(call(erodes ? ryxiErodeBorder_1u_C1R : ryxiDilateBorder_1u_C1R, value, state, buffer), StatusOk);
    }

    Image<std::uint8_t> result(size.width, size.height), expected(size.width, size.height);
    resultBits.Unpack(result);
    const std::uint8_t constant = value != 0;
    PlainPass(erodes, {source, left, above, borderType, &constant}, mask, expected);
    Fill(expected, [&](int x, int y, int) { return expected(x, y) != 0; });  // from the largest byte to 1
    ExpectSame(result, expected);
    if (HasFailure()) return;
  }
}

TEST(BitMorphology, ChecksArgumentsInOrder) {
  const std::uint8_t mask[1] = {1}, value = 0;
  std::uint8_t source[4] = {}, result[4] = {};
  const WorkBuffer record(1000), buffer(1000);
  auto* const state = reinterpret_cast<MorphBinaryState*>(record.data());
  ASSERT_EQ(ryxiMorphologyBorderInit_1u_C1R({9, 2}, mask, {1, 1}, state, buffer.data()), StatusOk);
  const auto dilate = [&](int step, int bit, ImageSize size, BorderType border, std::uint8_t* to) {
    return ryxiDilateBorder_1u_C1R(source, 2, bit, to, step, 0, size, border, 0, state, buffer.data());
  };
  // Each call corrects the fault reported before it and keeps later ones: null pointer, negative
  // bit offset or empty size, short step, border, and last the same image as source and result.
  EXPECT_EQ(dilate(1, -1, {9, 2}, 3, nullptr), ErrNullPtr);
  EXPECT_EQ(dilate(1, -1, {9, 2}, 3, result), ErrSize);
  EXPECT_EQ(ryxiDilateBorder_1u_C1R(source, 2, 0, result, 2, -1, {9, 2}, 1, 0, state, buffer.data()), ErrSize);
  EXPECT_EQ(dilate(1, 0, {9, 0}, 3, result), ErrSize);
  // Nine pixels need 2 bytes, so a step of 1 is too short.
  EXPECT_EQ(dilate(1, 0, {9, 2}, 3, result), ErrStep);
  EXPECT_EQ(dilate(2, 0, {INT32_MAX, 2}, 3, result), ErrStep);
  for (const BorderType border : {3, 0x1F0, 0x1001, -1}) EXPECT_EQ(dilate(2, 0, {9, 2}, border, source), ErrBorder);
  EXPECT_EQ(dilate(2, 0, {9, 2}, 1, source), ErrInPlace);
  // 0x1F1 is accepted although 0x1F0 is not: beside the extra bits a kind of border must be given.
  EXPECT_EQ(dilate(2, 0, {9, 2}, 0x1F1, result), StatusOk);

  auto* const spec = reinterpret_cast<MorphSpecL*>(record.data());
  // This overwrites the record that `state` points to, so `dilate` must not be called from here
  // on.
  ASSERT_EQ(ryxiErodeInit_L({9, 2}, mask, {1, 1}, spec), StatusOk);
  const auto all = [&](auto function, BorderType border, const std::uint8_t* pValue, std::uint8_t* to) {
    return function(source, 2, 0, to, 2, 0, {9, 2}, border, pValue, spec, buffer.data());
  };
  // The two operations differ in order: dilation reports shared memory before a missing border
  // value, erosion the missing value first.
  EXPECT_EQ(all(ryxiDilate_1u_C1R_L, 6, nullptr, source), ErrInPlace);
  EXPECT_EQ(all(ryxiErode_1u_C1R_L, 6, nullptr, source), ErrNullPtr);
  EXPECT_EQ(all(ryxiErode_1u_C1R_L, 6, &value, source), ErrInPlace);
  EXPECT_EQ(all(ryxiDilate_1u_C1R_L, 6, nullptr, result), ErrNullPtr);
  EXPECT_EQ(all(ryxiDilate_1u_C1R_L, 3, nullptr, source), ErrBorder);
  EXPECT_EQ(all(ryxiDilate_1u_C1R_L, BorderInMem, nullptr, result), StatusOk);
}
