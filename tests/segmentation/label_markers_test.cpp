/*
 * Compares three marker labelling functions with a plain flood fill on 200 generated images, then
 * pins down their status codes and buffer sizes. For each image, one set of markers feeds the
 * 32-bit, 16-bit and 8-bit calls in turn, and LabelPlainly supplies the expected labels and count.
 * The 8-bit call works in place and overwrites the markers, so it has to come last.
 */
#include <gtest/gtest.h>

#include <limits>
#include <vector>

#include "ryxcv/segmentation.h"
#include "support/image.h"

// Gives every component of markers its label, in reading order, and returns their number.
template <class Label>
static int LabelPlainly(const Image<std::uint8_t>& markers, Image<Label>& labels, int minLabel, int maxLabel,
                        bool corners) {
  // A label other than 0 doubles as the visited mark, so minLabel must be at least 1; with a label
  // of 0, pixels would be pushed again without end.
  Fill(labels, [](int, int, int) { return 0; });
  int number = 0;
  for (int y = 0; y < markers.height(); ++y)
    for (int x = 0; x < markers.width(); ++x) {
      if (markers(x, y) == 0 || labels(x, y) != 0) continue;
      // Labels wrap round while the count goes on: with minLabel 3 and maxLabel 5, the fourth
      // component gets 3 + 3 % 3 = 3 again, and the count reaches 4.
      const int label = minLabel + number++ % (maxLabel - minLabel + 1);
      std::vector<ImagePoint> component = {{x, y}};
      labels(x, y) = static_cast<Label>(label);
      while (!component.empty()) {
        const ImagePoint p = component.back();
        component.pop_back();
        for (int dy = -1; dy <= 1; ++dy)
          for (int dx = -1; dx <= 1; ++dx) {
            const int u = p.x + dx, v = p.y + dy;
            if (u < 0 || u >= markers.width() || v < 0 || v >= markers.height() || (dx != 0 && dy != 0 && !corners))
              continue;
            if (markers(u, v) == 0 || labels(u, v) != 0) continue;
            labels(u, v) = static_cast<Label>(label);
            component.push_back({u, v});
          }
      }
    }
  return number;
}

TEST(LabelMarkers, NumbersComponents) {
  for (int i = 0; i < 200; ++i) {
    const int width = 1 + i * 7 % (i % 3 == 0 ? 201 : 41), height = 1 + i * 5 % 12;
    SCOPED_TRACE(testing::Message() << "image " << i << " of " << width << "x" << height);
    const ImageSize size = {width, height};
    const NormCode norm = i % 2 == 0 ? NormCodeL1 : NormCodeInf;
    // Two images in three have only one to five labels to give out, so that labels soon repeat.
    const int minLabel = 1 + i % 9, maxLabel = i % 3 == 0 ? 254 : minLabel + i % 5;
    Image<std::uint8_t> markers(width, height);
    FillRandom(markers, 0, i % 4 + 1, i);
    // From column 42 on, every third row repeats its column 41, which matters only to images wider
    // than 42 pixels, and those occur only where i is a multiple of 3.
    for (int y = 0; y < height; y += 3)  // some rows end with a long run or gap
      for (int x = 42; x < width; ++x) markers(x, y) = markers(x - 1, y);
    int bytes = 0;
    ASSERT_EQ(ryxiLabelMarkersGetBufferSize_8u32s_C1R(size, &bytes), StatusOk);
    const WorkBuffer buffer(bytes);

    Image<std::int32_t> words(width, height, 1, {.slack = 4, .misalignment = 1}), plainWords(width, height);
    int number = -1;
    EXPECT_EQ(ryxiLabelMarkers_8u32s_C1R(markers.data(), markers.step(), words.data(), words.step(), size, minLabel,
                                         maxLabel, norm, &number, buffer.data()),
              StatusOk);
    EXPECT_EQ(number, LabelPlainly(markers, plainWords, minLabel, maxLabel, norm == NormCodeInf));
    ExpectSame(words, plainWords);

    Image<std::uint16_t> shorts(width, height), plainShorts(width, height);
    // The low byte of each 16-bit marker is 0, so a test of that byte alone would find no markers.
    Fill(shorts, [&](int x, int y, int) { return 256 * markers(x, y); });
    EXPECT_EQ(
        ryxiLabelMarkers_16u_C1IR(shorts.data(), shorts.step(), size, minLabel, maxLabel, norm, &number, buffer.data()),
        StatusOk);
    EXPECT_EQ(number, LabelPlainly(markers, plainShorts, minLabel, maxLabel, norm == NormCodeInf));
    ExpectSame(shorts, plainShorts);

    Image<std::uint8_t> plainBytes(width, height);
    EXPECT_EQ(number, LabelPlainly(markers, plainBytes, minLabel, maxLabel, norm == NormCodeInf));
    EXPECT_EQ(ryxiLabelMarkers_8u_C1IR(markers.data(), markers.step(), size, minLabel, maxLabel, norm, &number,
                                       buffer.data()),
              StatusOk);
    ExpectSame(markers, plainBytes);
    if (testing::Test::HasFailure()) return;
  }
}

TEST(LabelMarkers, ChecksArguments) {
  std::uint16_t marker[4] = {};
  std::int32_t labels[4] = {};
  int number = 7;
  const WorkBuffer buffer(64);
  struct Case {
    int step, width, minLabel, maxLabel;
    NormCode norm;
    Status status;
  };
  // Cases with several bad arguments fix the order of the checks: size, then step, then labels and
  // norm. In the last case a row takes 2 * 2^29 = 2^30 bytes, which just fits the step, so only
  // the size is left to refuse.
  for (const Case& c : {Case{4, 2, 1, 65534, 1, StatusOk}, Case{1, 0, 0, 9, 1, ErrSize}, Case{3, 2, 0, 9, 1, ErrStep},
                        Case{5, 2, 0, 9, 1, ErrStepMultiple}, Case{4, 2, 0, 9, 1, ErrBadArg},
                        Case{4, 2, 1, 65535, 1, ErrBadArg}, Case{4, 2, 3, 2, 1, ErrBadArg},
                        Case{4, 2, 1, 9, 2, ErrBadArg}, Case{1 << 30, 1 << 29, 1, 9, 1, ErrSizeTooLarge}})
    EXPECT_EQ(
        ryxiLabelMarkers_16u_C1IR(marker, c.step, {c.width, 1}, c.minLabel, c.maxLabel, c.norm, &number, buffer.data()),
        c.status);
  const auto* const bytes = reinterpret_cast<const std::uint8_t*>(marker);
  // Two pixels need 2 source bytes and 8 label bytes per row, so steps of 1 and 7 are too short,
  // and 9 is long enough but no multiple of 4.
  const auto label = [&](int srcStep, int dstStep, int maxLabel) {
    return ryxiLabelMarkers_8u32s_C1R(bytes, srcStep, labels, dstStep, {2, 1}, 1, maxLabel, 1, &number, buffer.data());
  };
  EXPECT_EQ(label(1, 8, 9), ErrStep);
  EXPECT_EQ(label(2, 7, 9), ErrStep);
  EXPECT_EQ(label(2, 9, 9), ErrStepMultiple);
  EXPECT_EQ(label(2, 8, INT32_MAX), ErrBadArg);
  EXPECT_EQ(ryxiLabelMarkers_16u_C1IR(marker, 0, {}, 0, 0, 0, nullptr, buffer.data()), ErrNullPtr);
  // The markers are all 0, so the one successful call replaces the 7 with a count of 0.
  EXPECT_EQ(number, 0);
}

TEST(LabelMarkers, TellsBufferSizes) {
  for (const auto query : {ryxiLabelMarkersGetBufferSize_8u_C1R, ryxiLabelMarkersGetBufferSize_16u_C1R,
                           ryxiLabelMarkersGetBufferSize_8u32s_C1R}) {
    int size = 0;
    EXPECT_EQ(query({4, 4}, &size), StatusOk);
    EXPECT_EQ(size, 128);
    EXPECT_EQ(query({1, 0}, &size), ErrSize);
  }
}
