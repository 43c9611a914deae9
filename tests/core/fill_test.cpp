/*
 * Checks the memory setters, the row kernels and the image fills by writing to small buffers and
 * comparing what arrives. The lengths run through many small values, so that both whole vectors
 * and remainders occur. The image test also takes rows in reverse order and passes arguments that
 * must be refused without a write.
 */
#include "core/fill.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "core/memory.h"
#include "support/image.h"

using namespace ryxcv;

// Fills at every small length and alignment, on memory that notices a stray byte.
template <class Bits>
static void CheckSet(void* (*set)(Bits, void*, std::size_t)) {
  // The bytes of the value all differ: 0x11, 0x22 and so on, with 0x110 cut to 0x10 for the
  // sixteenth. A fill that starts at the wrong byte therefore shows.
  Bits value;
  for (std::size_t i = 0; i < sizeof(value); ++i) reinterpret_cast<std::uint8_t*>(&value)[i] = 0x11 * (i + 1) & 0xFF;
  for (int n = 0; n < 70; ++n)
    for (int misalignment = 0; misalignment < 16; ++misalignment) {
      const GuardedMemory memory(n * sizeof(Bits), misalignment);
      // The setters count elements, not bytes, and return the address even for n = 0.
      EXPECT_EQ(set(value, memory.data(), n), memory.data());
      for (int i = 0; i < n; ++i)
        ASSERT_EQ(std::memcmp(memory.data() + i * sizeof(Bits), &value, sizeof(Bits)), 0) << n << ' ' << misalignment;
    }
}

TEST(Memory, FillsWholeElementsAtAnyAddress) {
  CheckSet(MemSet8);
  CheckSet(MemSet16);
  CheckSet(MemSet32);
  CheckSet(MemSet64);
  CheckSet(MemSet128);
}

// GCC 12 left `binomial` empty when the aligned address was made from an integer.
[[gnu::noinline]] static bool AreBinomial(const std::vector<float>& taps) {
  const float* const first = AlignUp(taps.data(), sizeof(float));
  constexpr int kBinomial[] = {1, 4, 6, 4, 1};
  return std::equal(first, first + taps.size(), kBinomial, [](float tap, int value) { return tap == value; });
}
TEST(Memory, AlignsAddressesOfArrays) { EXPECT_TRUE(AreBinomial({1, 4, 6, 4, 1})); }

TEST(Fill, RepeatsPixelsOfEverySize) {
  std::uint8_t pixel[16];
  for (int i = 0; i < 16; ++i) pixel[i] = i + 1;
  const auto check = [&](auto kernel, int pixelBytes) {
    // The kernels take the length in bytes, so it grows by whole pixels, starting with an empty
    // row.
    for (int bytes = 0; bytes < 200; bytes += pixelBytes) {
      const GuardedMemory memory(bytes);
      kernel(pixel, memory.data(), bytes);
      for (int i = 0; i < bytes; ++i) ASSERT_EQ(memory.data()[i], i % pixelBytes + 1);
    }
  };
  check(FillRowKernel_8u, 1);
  check(FillRowKernel_16s, 2);
  check(FillRowKernel_8u_C3, 3);
  check(FillRowKernel_8u_C4, 4);
  check(FillRowKernel_16s_C3, 6);
  check(FillRowKernel_16s_C4, 8);
  check(FillRowKernel_32s_C3, 12);
  check(FillRowKernel_32s_C4, 16);
}

TEST(Fill, ChangesWhatTheMaskSelects) {
  for (int n = 1; n < 40; ++n) {
    const GuardedMemory source(n), mask(n), copied(n), filled(n);
    for (int i = 0; i < n; ++i) {
      source.data()[i] = i;
      // Both 1 and 255 select, so any set bit of the mask has to count, not just the highest.
      mask.data()[i] = i % 3 == 0 ? 0 : i % 3 == 1 ? 1 : 255;
      // Source values stay below 40, so a 77 in the result can only be an untouched byte.
      copied.data()[i] = filled.data()[i] = 77;
    }
    const std::uint8_t value = 9;
    MaskedCopyRowKernel_8u(source.data(), copied.data(), n, mask.data());
    MaskedFillRowKernel_8u(&value, filled.data(), n, mask.data());
    for (int i = 0; i < n; ++i) {
      ASSERT_EQ(copied.data()[i], i % 3 == 0 ? 77 : i);
      ASSERT_EQ(filled.data()[i], i % 3 == 0 ? 77 : 9);
    }
  }
}

TEST(Fill, FillsRegionsOfAnyStep) {
  for (int width = 1; width < 70; ++width)
    for (int slack : {0, 1}) {
      Image<std::uint8_t> bytes(width, 3, 1, {.slack = slack}), expectedBytes(width, 3);
      Image<std::int16_t> words(width, 3, 1, {.slack = slack}), expectedWords(width, 3);
      Fill(expectedBytes, [](int, int, int) { return 7; });
      // -300 is 0xFED4, whose two bytes differ, so a fill that repeats a single byte would not
      // pass.
      Fill(expectedWords, [](int, int, int) { return -300; });
      EXPECT_EQ(FillImage_8u(7, bytes.data(), bytes.step(), bytes.size()), StatusOk);
      // From the last row upwards.
      EXPECT_EQ(FillImage_16s(-300, words.row(2), -words.step(), words.size()), StatusOk);
      ExpectSame(bytes, expectedBytes);
      ExpectSame(words, expectedWords);
    }
  std::uint8_t a[1] = {9};
  // The width is 0 as well, which shows that the pointer is checked before the size.
  EXPECT_EQ(FillImage_8u(0, nullptr, 1, {0, 1}), ErrNullPtr);
  EXPECT_EQ(FillImage_8u(0, a, 1, {1, 0}), ErrSize);
  EXPECT_EQ(a[0], 9);
}
