/*
 * Compares gradient segmentation with a plain version that grows markers through a priority queue,
 * then checks status codes and a buffer size. GrowPlainly takes the pixel with the least
 * difference first, gives it the label of its most similar neighbour, may turn it into a border,
 * and then queues its unlabelled neighbours. In its working copy, 0 means untouched, 254 a border,
 * and 255 either the frame or a pixel that waits in the queue.
 */
#include <gtest/gtest.h>

#include <array>
#include <cstdlib>
#include <functional>
#include <queue>
#include <vector>

#include "ryxcv/segmentation.h"
#include "support/image.h"

// The four sides come before the corners, so a loop over the first 4 or all 8 selects the
// neighbourhood. The order also decides ties.
constexpr ImagePoint kAround[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}};

static void GrowPlainly(const Image<std::uint8_t>& source, Image<std::uint8_t>& markers, NormCode norm,
                        SegmentFlags flag) {
  const int width = markers.width(), height = markers.height(), reach = norm == NormCodeL1 ? 4 : 8;
  Image<std::uint8_t> labels(width, height);
  // The outermost pixels become 255 whatever their marker, so the loops below can read all
  // neighbours of an inner pixel without leaving the image.
  Fill(labels,
       [&](int x, int y, int) { return x == 0 || y == 0 || x == width - 1 || y == height - 1 ? 255 : markers(x, y); });
  const auto difference = [&](int x, int y, int u, int v) {
    int largest = 0;
    for (int c = 0; c < source.channels(); ++c)
      largest = std::max(largest, std::abs(source(x, y, c) - source(u, v, c)));
    return largest;
  };
  // Entries compare by difference, then by order of arrival. That order is unique, so the
  // coordinates never decide.
  std::priority_queue<std::array<int, 4>, std::vector<std::array<int, 4>>, std::greater<>> waiting;
  int order = 0;
  for (int y = 1; y < height - 1; ++y)
    for (int x = 1; x < width - 1; ++x) {
      // 256 lies above the largest 8-bit difference and stands for no labelled neighbour.
      int least = 256;
      for (int i = 0; i < reach; ++i) {
        const int u = x + kAround[i].x, v = y + kAround[i].y;
        if (labels(u, v) != 0 && labels(u, v) != 255) least = std::min(least, difference(x, y, u, v));
      }
      if (labels(x, y) != 0 || least == 256) continue;
      waiting.push({least, order++, x, y});
      labels(x, y) = 255;
    }
  // With nothing to grow, the markers stay as they are; otherwise the final copy also sets their
  // frame to 255.
  if (waiting.empty()) return;
  while (!waiting.empty()) {
    const auto [unused, unusedOrder, x, y] = waiting.top();
    waiting.pop();
    int least = 256;
    for (int i = 0; i < reach; ++i) {
      const int u = x + kAround[i].x, v = y + kAround[i].y, label = labels(u, v), d = difference(x, y, u, v);
      // On a tie the later neighbour wins, unless it is a border: with label 1 on the left and 2
      // on the right, both at difference 3, the pixel gets 2.
      if (label == 0 || label == 255 || d > least || (d == least && label == 254)) continue;
      least = d;
      labels(x, y) = static_cast<std::uint8_t>(label);
    }
    for (int i = 0; i < (flag & SegmentBorder8 ? 8 : flag & SegmentBorder4 ? 4 : 0); ++i) {
      const int label = labels(x + kAround[i].x, y + kAround[i].y);
      if (label != 0 && label < 254 && label != labels(x, y)) {
        labels(x, y) = 254;
        break;
      }
    }
    // Growth also goes on from a pixel that has just become a border.
    for (int i = 0; i < reach; ++i) {
      const int u = x + kAround[i].x, v = y + kAround[i].y;
      if (labels(u, v) != 0) continue;
      waiting.push({difference(x, y, u, v), order++, u, v});
      labels(u, v) = 255;
    }
  }
  Fill(markers, [&](int x, int y, int) { return labels(x, y); });
}

TEST(SegmentGradient, GrowsWhereTheImageChangesLeast) {
  for (int i = 0; i < 300; ++i) {
    const int width = 1 + i * 7 % 23, height = 1 + i * 5 % 12, channels = i % 2 == 0 ? 1 : 3;
    SCOPED_TRACE(testing::Message() << "image " << i << " of " << width << "x" << height);
    Image<std::uint8_t> source(width, height, channels, {.slack = 3});
    FillRandom(source, 0, i % 3 == 0 ? 255 : 9, i);
    Image<std::uint8_t> markers(width, height, 1, {.slack = 1}), plain(width, height);
    FillRandom(markers, 0, 250, i + 1);
    Fill(markers, [&](int x, int y, int) {
      // Values 0 to 19 become labels 1 to 3, values 20 to 24 become 254 or 255, and the rest leave
      // the pixel free.
      const int value = markers(x, y);
      return value < 20 ? 1 + value % 3 : value < 25 ? 254 + value % 2 : 0;
    });
    Fill(plain, [&](int x, int y, int) { return markers(x, y); });
    int bytes = 0;
    ASSERT_EQ((channels == 1 ? ryxiSegmentGradientGetBufferSize_8u_C1R : ryxiSegmentGradientGetBufferSize_8u_C3R)(
                  markers.size(), &bytes),
              StatusOk);
    const WorkBuffer buffer(bytes);
    // Channels, norm and flag change every 1, 2 and 4 images, so 16 successive images cover all
    // their combinations.
    const NormCode norm = i / 2 % 2;
    const SegmentFlags flag = i / 4 % 4 * SegmentBorder4;
    EXPECT_EQ(
        (channels == 1 ? ryxiSegmentGradient_8u_C1IR : ryxiSegmentGradient_8u_C3IR)(
            source.data(), source.step(), markers.data(), markers.step(), markers.size(), norm, flag, buffer.data()),
        StatusOk);
    GrowPlainly(source, plain, norm, flag);
    ExpectSame(markers, plain);
    if (testing::Test::HasFailure()) return;
  }
}

TEST(SegmentGradient, ChecksArguments) {
  std::uint8_t image[9] = {};
  const WorkBuffer buffer(300);
  struct Case {
    int srcStep, markerStep;
    ImageSize size;
    NormCode norm;
    Status status;
  };
  // A row takes 9 source bytes and 3 marker bytes. The first cases carry a bad norm along with a
  // bad size or step, which shows that the norm is checked after these.
  for (const Case& c : {Case{8, 2, {3, 0}, 2, ErrSize}, Case{8, 3, {3, 1}, 2, ErrStep}, Case{9, 2, {3, 1}, 2, ErrStep},
                        Case{9, 3, {3, 1}, 2, ErrBadArg}, Case{9, 3, {3, 1 << 30}, 1, ErrSizeTooLarge},
                        Case{9, 3, {3, 1}, 1, StatusOk}})
    EXPECT_EQ(ryxiSegmentGradient_8u_C3IR(image, c.srcStep, image, c.markerStep, c.size, c.norm, 0, buffer.data()),
              c.status);
  EXPECT_EQ(ryxiSegmentGradient_8u_C3IR(image, 0, image, 0, {}, 2, 0, nullptr), ErrNullPtr);
  int size = 0;
  EXPECT_EQ(ryxiSegmentGradientGetBufferSize_8u_C1R({10, 10}, &size), StatusOk);
  EXPECT_EQ(size, 1403);
}
