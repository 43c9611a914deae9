/*
 * Compares the threshold functions with an expected image built pixel by pixel, then does the same
 * for plain image fills. A threshold call replaces the pixels above the threshold and copies the
 * others. It runs once into a separate image and once in place.
 */
#include "core/threshold.h"

#include "core/fill.h"
#include "support/image.h"

using namespace ryxcv;

// Every width and alignment that matters to vector code; also in place.
template <class T, class Function>
static void CheckThreshold(Function replaceAbove, T highest) {
  for (int width = 1; width < 70; ++width)
    for (int misalignment : {0, 1, 2, 14}) {
      const Placement place = {.slack = 3, .misalignment = misalignment};
      // For bytes the threshold is 127 and the value 248. Pixels above 127 have their top bit set,
      // so a signed comparison would take them for negative. 32767 does the same for 16 bits.
      const T threshold = highest / 2, value = highest - 7;
      Image<T> source(width, 3, 1, place), result(width, 3), expected(width, 3);
      FillRandom(source, 0, highest);
      // A pixel equal to the threshold has to stay as it is, so one is put in.
      source(0, 0) = threshold;
      // This must be made before the in-place call, which overwrites the source.
      Fill(expected, [&](int x, int y, int) { return source(x, y) > threshold ? value : source(x, y); });
      EXPECT_EQ(
          replaceAbove(source.data(), source.step(), result.data(), result.step(), source.size(), threshold, value),
          StatusOk);
      ExpectSame(result, expected);
      replaceAbove(source.data(), source.step(), source.data(), source.step(), source.size(), threshold, value);
      ExpectSame(source, expected);
    }
}

TEST(Threshold, ReplacesWhatIsAbove) {
  CheckThreshold<std::uint8_t>(ThresholdToValue_8u, 255);
  CheckThreshold<std::uint16_t>(ThresholdToValue_16u, 65535);
}

TEST(Threshold, ChecksPointersSizesSteps) {
  std::uint8_t a[1] = {9};
  // The width is 0 too, so pointers are checked before sizes. In the last of these calls only the
  // second step is too short.
  EXPECT_EQ(ThresholdToValue_8u(nullptr, 0, a, 0, {0, 1}, 0, 0), ErrNullPtr);
  EXPECT_EQ(ThresholdToValue_8u(a, 0, a, 0, {0, 1}, 0, 0), ErrSize);
  EXPECT_EQ(ThresholdToValue_8u(a, 1, a, 0, {1, 1}, 0, 0), ErrStep);
  EXPECT_EQ(a[0], 9);
}

TEST(Fill, FillsRegionsOfAnyStep) {
  for (int width = 1; width < 70; ++width)
    for (int slack : {0, 1}) {
      Image<std::uint8_t> bytes(width, 3, 1, {.slack = slack}), expectedBytes(width, 3);
      Image<std::int16_t> words(width, 3, 1, {.slack = slack}), expectedWords(width, 3);
      Fill(expectedBytes, [](int, int, int) { return 7; });
      Fill(expectedWords, [](int, int, int) { return -300; });
      EXPECT_EQ(FillImage_8u(7, bytes.data(), bytes.step(), bytes.size()), StatusOk);
      // From the last row upwards.
      EXPECT_EQ(FillImage_16s(-300, words.row(2), -words.step(), words.size()), StatusOk);
      ExpectSame(bytes, expectedBytes);
      ExpectSame(words, expectedWords);
    }
  std::uint8_t a[1] = {9};
  EXPECT_EQ(FillImage_8u(0, nullptr, 1, {0, 1}), ErrNullPtr);
  EXPECT_EQ(FillImage_8u(0, a, 1, {1, 0}), ErrSize);
  EXPECT_EQ(a[0], 9);
}
