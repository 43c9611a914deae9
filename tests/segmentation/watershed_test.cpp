/*
 * Checks watershed segmentation in its two modes, for byte and float images and for byte and
 * 16-bit labels. With SegmentQueue, the labels must equal those of FloodByLevel pixel for pixel.
 * With SegmentDistance alone, one test checks that each pixel's label reaches it at the lowest
 * cost, while small fixed images and digests pin down how ties are broken. A Watershed object
 * pairs a buffer query with its segmentation function, so that each run asks for the size,
 * allocates and then segments in place.
 */
#include <gtest/gtest.h>

#include <array>
#include <cfloat>
#include <cmath>
#include <functional>
#include <limits>
#include <queue>
#include <random>
#include <vector>

#include "ryxcv/segmentation.h"
#include "support/image.h"

namespace {

template <class Source, class Label>
struct Watershed {
  Status(RYXCV_CALL* query)(ImageSize, int*);
  Status(RYXCV_CALL* segment)(const Source*, int, Label*, int, ImageSize, NormCode, SegmentFlags, std::uint8_t*);

  // ASSERT_EQ leaves the enclosing function by a plain return and so compiles only in one that
  // returns void. After a failure the caller carries on, with labels that may be unsegmented.
  void operator()(const Image<Source>& source, Image<Label>& labels, NormCode norm, SegmentFlags flag) const {
    int bytes = 0;
    ASSERT_EQ(query(source.size(), &bytes), StatusOk);
    const WorkBuffer buffer(bytes);
    ASSERT_EQ(
        segment(source.data(), source.step(), labels.data(), labels.step(), source.size(), norm, flag, buffer.data()),
        StatusOk);
  }

  // The labels for one small image, row by row.
  std::vector<int> operator()(int width, std::vector<Source> source, std::vector<int> markers, NormCode norm,
                              SegmentFlags flag) const {
    // The source must hold whole rows: 12 values at width 4 make 3 rows.
    const int height = static_cast<int>(source.size()) / width;
    Image<Source> image(width, height);
    Image<Label> labels(width, height);
    Fill(image, [&](int x, int y, int) { return source[y * width + x]; });
    Fill(labels, [&](int x, int y, int) { return markers[y * width + x]; });
    (*this)(image, labels, norm, flag);
    // This reads all labels as one block, so it relies on an Image made without options having no
    // gap between its rows.
    return {labels.data(), labels.data() + width * height};
  }
};
const Watershed<std::uint8_t, std::uint8_t> kBytes = {ryxiSegmentWatershedGetBufferSize_8u_C1R,
                                                      ryxiSegmentWatershed_8u_C1IR};
const Watershed<std::uint8_t, std::uint16_t> kWords = {ryxiSegmentWatershedGetBufferSize_8u16u_C1R,
                                                       ryxiSegmentWatershed_8u16u_C1IR};
const Watershed<float, std::uint16_t> kFloats = {ryxiSegmentWatershedGetBufferSize_32f16u_C1R,
                                                 ryxiSegmentWatershed_32f16u_C1IR};

using Labels = std::vector<int>;
// Costs depends on this order: indices below 4 are sides, the others corners.
constexpr ImagePoint kAround[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}};

// ---- Level by level

template <class Label>
void FloodByLevel(const Image<std::uint8_t>& source, Image<Label>& labels, NormCode norm, SegmentFlags flag) {
  constexpr Label kLine = std::numeric_limits<Label>::max();
  // Positions outside the image count as line pixels, so they are neither flooded nor taken for a
  // label.
  const auto at = [&](int x, int y) {
    return x < 0 || x >= labels.width() || y < 0 || y >= labels.height() ? kLine : labels(x, y);
  };
  // Collects the different labels among the first count neighbours, leaving out free pixels and
  // lines. One entry means that a single flood is near, two or more that floods meet.
  const auto labelsAround = [&](int x, int y, int count) {
    std::vector<Label> found;
    for (int i = 0; i < count; ++i) {
      const Label label = at(x + kAround[i].x, y + kAround[i].y);
      if (label != 0 && label != kLine && std::find(found.begin(), found.end(), label) == found.end())
        found.push_back(label);
    }
    return found;
  };
  const int reach = norm == NormCodeL1 ? 4 : 8;
  const bool lines = (flag & (SegmentBorder4 | SegmentBorder8)) != 0;
  std::priority_queue<std::array<int, 4>, std::vector<std::array<int, 4>>, std::greater<>> waiting;
  int order = 0;  // pixels of one level come out in this order
  for (int y = 0; y < labels.height(); ++y)
    for (int x = 0; x < labels.width(); ++x) {
      if (labels(x, y) == 0) continue;
      // A marker is queued before it may turn into a line below, so the flood still spreads from
      // its place.
      waiting.push({source(x, y), order++, x, y});
      if (!lines || labels(x, y) == kLine) continue;
      // Changes take effect at once: of two touching markers 1 and 2, the first in reading order
      // becomes a line, and the second, which now sees no other label, keeps its own.
      for (const Label label : labelsAround(x, y, flag & SegmentBorder8 ? 8 : 4))
        if (label != labels(x, y)) {
          labels(x, y) = kLine;
          break;
        }
    }
  while (!waiting.empty()) {
    const auto [level, unused, x, y] = waiting.top();
    waiting.pop();
    for (int i = 0; i < reach; ++i) {
      const int u = x + kAround[i].x, v = y + kAround[i].y;
      if (at(u, v) != 0) continue;
      // Water keeps the height it has reached: ground of 3 entered from level 7 is queued at 7,
      // behind pixels of level 7 that came earlier.
      waiting.push({std::max<int>(level, source(u, v)), order++, u, v});
      // The neighbours are looked at when the pixel is found, not when it leaves the queue. With
      // both border flags set, this looks at 4 neighbours, whereas the markers above look at 8.
      const std::vector<Label> found = labelsAround(u, v, flag & SegmentBorder4 ? 4 : 8);
      // Without lines, the pixel takes the label it was reached from. With them, it needs exactly
      // one label around it; none, as beside lines only, or several make it a line.
      labels(u, v) = !lines ? labels(x, y) : found.size() == 1 ? found[0] : kLine;
    }
  }
}

template <class Label>
void TestFloodByLevel(const Watershed<std::uint8_t, Label>& watershed) {
  for (int i = 0; i < 150; ++i) {
    const int width = 1 + i * 7 % 23, height = 1 + i * 5 % 12;
    const NormCode norm = i % 2;
    // SegmentDistance is set as well, yet the result must be that of flooding by level:
    // SegmentQueue takes precedence.
    const SegmentFlags flag = SegmentQueue | SegmentDistance | i % 4 * SegmentBorder4;
    SCOPED_TRACE(testing::Message() << "image " << i << " of " << width << "x" << height);
    Image<std::uint8_t> source(width, height, 1, {.slack = 3});
    FillRandom(source, 0, i % 3 == 0 ? 255 : 3, i);
    Image<Label> labels(width, height, 1, {.slack = 4, .misalignment = 1}), plain(width, height);
    FillRandom(labels, 0, i % 5 == 0 ? std::numeric_limits<Label>::max() : 40, i + 1);
    // Every fifth image keeps labels from the whole range and so has few free pixels; the others
    // keep only 1 to 4 out of 0 to 40, about one pixel in ten.
    Fill(labels, [&](int x, int y, int) { return i % 5 != 0 && labels(x, y) > 4 ? 0 : labels(x, y); });
    Fill(plain, [&](int x, int y, int) { return labels(x, y); });
    watershed(source, labels, norm, flag);
    FloodByLevel(source, plain, norm, flag);
    ExpectSame(labels, plain);
    if (testing::Test::HasFailure()) return;
  }
}

TEST(Watershed, FloodsByLevel) {
  TestFloodByLevel(kBytes);
  TestFloodByLevel(kWords);
  EXPECT_EQ(kBytes(4, {5, 9, 7, 5}, {1, 0, 0, 2}, 1, SegmentQueue), (Labels{1, 1, 2, 2}));
  // Marker 1 claims the 9 first. Marker 2 then finds the 7 between labels 1 and 2, so that pixel
  // becomes the line, although it is not the highest one.
  EXPECT_EQ(kBytes(4, {5, 9, 7, 5}, {1, 0, 0, 2}, 1, SegmentQueue | SegmentBorder4), (Labels{1, 1, 255, 2}));
}

// ---- By distance

// The cost at which each pixel is reached from the seeds of one label: the highest level, then the distance.
using Cost = std::pair<int, int>;
// Lowers the costs in repeated passes until one changes nothing. A pixel not yet reached costs
// 256, above any level, and it cannot improve a neighbour, as a step from it only adds distance.
std::vector<Cost> Costs(const Image<std::uint8_t>& source, const Image<std::uint16_t>& seeds, int label,
                        NormCode norm) {
  const int width = source.width(), height = source.height();
  std::vector<Cost> costs(width * height, Cost{256, 0});
  for (int i = 0; i < width * height; ++i)
    if (seeds(i % width, i / width) == label) costs[i] = {source(i % width, i / width), 0};
  for (bool changed = true; changed;) {
    changed = false;
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x)
        for (int i = 0; i < (norm == NormCodeL1 ? 4 : 8); ++i) {
          const int u = x + kAround[i].x, v = y + kAround[i].y;
          // Markers keep their starting cost, so no path leads through the marker of another
          // label.
          if (seeds(x, y) != 0 || u < 0 || u >= width || v < 0 || v >= height) continue;
          if (i >= 4 && x == 0) continue;  // the first column is reached across sides only
          Cost cost = costs[v * width + u];
          cost.second += norm != NormCodeL2 ? 1 : i < 4 ? 11 : 15;
          // Climbing starts the distance afresh. From a neighbour at {2, 22}, a side step in
          // NormCodeL2 gives {2, 33} on ground of 1, but {5, 0} on ground of 5.
          if (cost.first < source(x, y)) cost = {source(x, y), 0};
          if (cost < costs[y * width + x]) costs[y * width + x] = cost, changed = true;
        }
  }
  return costs;
}

TEST(Watershed, FindsTheLowestCosts) {
  for (int i = 0; i < 60; ++i) {
    const int width = 2 + i * 7 % 19, height = 1 + i * 5 % 12;
    const NormCode norm = i % 3;
    SCOPED_TRACE(testing::Message() << "image " << i << " of " << width << "x" << height);
    Image<std::uint8_t> source(width, height);
    FillRandom(source, 0, i % 4 == 0 ? 255 : i % 4, i);
    Image<std::uint16_t> seeds(width, height), labels(width, height);
    FillRandom(seeds, 0, 40, i + 1);
    // The first pixel is always a seed of label 1, so there is a flood to reach every pixel. A
    // label without seeds costs 256 everywhere and is never the lowest.
    Fill(seeds, [&](int x, int y, int) { return x + y == 0 ? 1 : seeds(x, y) > 3 ? 0 : seeds(x, y); });
    Fill(labels, [&](int x, int y, int) { return seeds(x, y); });
    kWords(source, labels, norm, SegmentDistance);
    const std::vector<Cost> costs[] = {Costs(source, seeds, 1, norm), Costs(source, seeds, 2, norm),
                                       Costs(source, seeds, 3, norm)};
    for (int p = 0; p < width * height; ++p) {
      const int label = labels(p % width, p / width);
      // The label serves as an index below, so a wrong one has to end the test here.
      ASSERT_TRUE(label >= 1 && label <= 3);
      // Costs are compared instead of labels, because two labels may reach a pixel equally
      // cheaply.
      EXPECT_EQ(costs[label - 1][p], std::min({costs[0][p], costs[1][p], costs[2][p]})) << "pixel " << p;
    }
    if (testing::Test::HasFailure()) return;
  }
}

// Where two floods arrive at the same cost, the order in which pixels ask their neighbours decides.
TEST(Watershed, BreaksTies) {
  // Both floods climb to the 9 in the middle at cost {9, 0}, and label 1 gets it.
  EXPECT_EQ(kBytes(5, {0, 5, 9, 5, 0}, {1, 0, 0, 0, 2}, 1, SegmentDistance), (Labels{1, 1, 1, 2, 2}));
  EXPECT_EQ(kBytes(2, {0, 1, 1, 0, 0, 2}, {0, 1, 0, 0, 2, 3}, 3, SegmentDistance), (Labels{1, 1, 2, 1, 2, 3}));
  EXPECT_EQ(kBytes(7, {0, 0, 2, 0, 2, 0, 0, 0, 2, 0, 1, 0, 2, 0}, {0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 2}, 0,
                   SegmentDistance),
            (Labels{1, 1, 1, 2, 2, 2, 2, 1, 1, 1, 1, 2, 2, 2}));
  EXPECT_EQ(kBytes(2, {0, 2, 0, 2}, {0, 0, 2, 1}, 1, SegmentDistance), (Labels{2, 2, 2, 1}));
  // The same image and markers as in the line above: the upper right pixel goes to 2 for bytes but
  // to 1 for floats, so the two kinds need separate expectations.
  EXPECT_EQ(kFloats(2, {0, 2, 0, 2}, {0, 0, 2, 1}, 1, SegmentDistance), (Labels{2, 1, 2, 1}));
  EXPECT_EQ(kFloats(5, {1, 5, 2, 2, 0}, {7, 0, 0, 0, 9}, 1, SegmentDistance | SegmentBorder4),
            (Labels{7, 65535, 9, 9, 9}));
}

TEST(Watershed, LeavesNoPartWithoutItsSeed) {
  // All six pixels of label 1 must hang together with its marker at (4, 1).
  EXPECT_EQ(kFloats(5, {1, 0, 2, 1, 4, 0, 3, 0, 3, 1, 3, 2, 3, 0, 4, 3, 0, 4, 2, 0, 1, 3, 1, 1, 1},
                    {0, 0, 0, 0, 0, 2, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}, NormCodeInf,
                    SegmentDistance),
            (Labels{2, 2, 1, 1, 1, 2, 2, 2, 1, 1, 2, 2, 2, 2, 1, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2}));
}

// Only rows or pixels beside a change are visited again, and slanted steps have whole lengths. Both decide ties.
TEST(Watershed, BreaksTiesOfSlantedFronts) {
  EXPECT_EQ(kBytes(5, {0, 0, 0, 1, 0, 0, 1, 0, 1, 0, 1, 0, 0, 1, 0, 1, 1, 0, 0, 1},
                   {0, 0, 0, 0, 0, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2}, 3, SegmentDistance),
            (Labels{3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 2, 3, 3, 3, 3, 2}));
  // The image is all 0, so only distances and the order of visits shape the labels.
  EXPECT_EQ(kFloats(4, std::vector<float>(20), {2, 2, 0, 0, 0, 0, 1, 0, 1, 0, 0, 0, 3, 0, 0, 0, 1, 0, 0, 0}, 3,
                    SegmentDistance),
            (Labels{2, 2, 2, 2, 2, 1, 1, 1, 1, 1, 1, 1, 3, 3, 3, 3, 1, 1, 1, 3}));
  EXPECT_EQ(kFloats(6, std::vector<float>(30),
                    {1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 3, 0, 0, 0, 3, 0, 0, 0, 0, 0, 0, 3, 3}, 3,
                    SegmentDistance),
            (Labels{1, 1, 1, 3, 3, 3, 1, 1, 1, 3, 3, 3, 1, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3}));
  EXPECT_EQ(kFloats(8, {1, 0, 0, 2, 2, 0, 2, 0, 1, 2, 1, 2, 2, 0, 1, 2, 1, 1, 2, 2,
                        2, 1, 2, 0, 2, 0, 0, 2, 1, 2, 0, 0, 1, 2, 2, 1, 1, 0, 2, 0},
                    {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 0, 0, 0, 1, 0,
                     0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 3, 0, 0},
                    3, SegmentDistance),
            (Labels{2, 2, 2, 2, 2, 2, 2, 2, 1, 1, 1, 2, 2, 2, 2, 2, 1, 1, 1, 2,
                    2, 2, 2, 2, 1, 1, 3, 3, 3, 2, 2, 2, 1, 3, 3, 3, 3, 3, 3, 3}));
}

// A number for the labels of many images. Those expected come from a slow program that follows each rule by itself.
template <class Source, class Label>
std::uint32_t Digest(const Watershed<Source, Label>& watershed, NormCode norm) {
  // The standard fixes this generator's output for a given seed. The digests thus depend on the
  // number and order of the draws, and an added or moved draw would change them all.
  std::mt19937 random(1);
  std::uint32_t digest = 1;
  for (int i = 0; i < 80; ++i) {
    const int width = 1 + random() % 80, height = 1 + random() % 60, levels = 1 + random() % 6, area = i % 2 ? 9 : 200;
    Image<Source> source(width, height);
    Image<Label> labels(width, height);
    // Six levels at most leave large flat areas, where ties are frequent.
    Fill(source, [&](int, int, int) { return random() % levels; });
    // The second draw happens only where a marker is set. On average one pixel in 9 or one in 200
    // gets one, so a small image may have none.
    Fill(labels, [&](int, int, int) { return random() % area == 0 ? 1 + random() % 5 : 0; });
    watershed(source, labels, norm, SegmentDistance | i % 4 * SegmentBorder4);
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x) digest = (digest ^ labels(x, y)) * 16777619;
  }
  return digest;
}

TEST(Watershed, FloodsByDistance) {
  // The value of the norm, 0 to 3, is the index into each table.
  const std::uint32_t bytes[] = {0x71971807, 0x37d368f2, 0x1adc5d79, 0xd5a35d3e},
                      words[] = {0x08697607, 0xc968f5f2, 0x1c754879, 0xb04eed3e},
                      floats[] = {0x7a1b6a0c, 0x87457223, 0x0fe3de6f, 0xbeb23cf0};
  for (const NormCode norm : {0, 1, 2, 3}) {
    EXPECT_EQ(Digest(kBytes, norm), bytes[norm]) << "norm " << norm;
    EXPECT_EQ(Digest(kWords, norm), words[norm]) << "norm " << norm;
    EXPECT_EQ(Digest(kFloats, norm), floats[norm]) << "norm " << norm;
  }
}

TEST(Watershed, HandlesSpecialFloats) {
  const float top = FLT_MAX, nan = NAN;
  // The largest finite float is ordinary ground that must be flooded, not a sign of an unreached
  // pixel. Labels(8, 5) means eight fives; braces would make a list of 8 and 5.
  EXPECT_EQ(kFloats(2, {0, 0, top, top, top, top, top, 0}, {0, 0, 5, 0, 0, 0, 0, 0}, 3, SegmentDistance), Labels(8, 5));
  // Zeros of different signs are neither equal nor one above the other.
  EXPECT_EQ(kFloats(4, {-1, -0.0f, 0, -0.0f, 0, 1, -1, 0, 0, -1, -0.0f, -1}, {0, 0, 0, 2, 0, 2, 1, 0, 0, 2, 0, 0}, 1,
                    SegmentDistance),
            (Labels{1, 1, 1, 2, 2, 2, 1, 1, 2, 2, 2, 2}));
  // A NaN is lower than all other ground.
  EXPECT_EQ(kFloats(5, {0, 1, INFINITY, nan, 2}, {1, 0, 0, 0, 2}, 1, SegmentDistance), (Labels{1, 1, 1, 2, 2}));
}

TEST(Watershed, ReachesTheEndOfLongRows) {
  // The way is longer than the distances that fit beside the highest level.
  const int width = 140000;
  EXPECT_EQ(kBytes(
                width, std::vector<std::uint8_t>(width, 255),
                [&] {
                  // The only marker is the last pixel, so the flood runs against reading order and
                  // takes 139999 steps to reach the first.
                  Labels markers(width);
                  markers.back() = 7;
                  return markers;
                }(),
                3, SegmentDistance),
            Labels(width, 7));
}

TEST(Watershed, ChecksArguments) {
  float floats[2] = {};
  const auto* const bytes = reinterpret_cast<const std::uint8_t*>(floats);
  std::uint16_t labels[2] = {1, 0};
  const WorkBuffer buffer(600);
  struct Case {
    int srcStep, markerStep, width;
    NormCode norm;
    SegmentFlags flag;
    Status words, floats;
  };
  // Each case lists the status for bytes, then for floats. A step of 9 is no multiple of 4 and so
  // fails for floats alone. SegmentBorder4 without a mode is refused. Norm 2 does not go with
  // SegmentQueue for bytes, while floats refuse that mode itself.
  for (const Case& c :
       {Case{8, 4, 0, 9, 0, ErrSize, ErrSize}, Case{1, 5, 2, 9, 0, ErrStep, ErrStep},
        Case{8, 3, 2, 9, 0, ErrStep, ErrStep}, Case{8, 5, 2, 9, 0, ErrStepMultiple, ErrStepMultiple},
        Case{9, 4, 2, 9, 0, ErrBadArg, ErrStepMultiple}, Case{8, 4, 2, 0, SegmentBorder4, ErrBadArg, ErrBadArg},
        Case{8, 4, 2, 4, SegmentDistance, ErrBadArg, ErrBadArg},
        Case{8, 4, 2, -1, SegmentDistance, ErrBadArg, ErrBadArg},
        Case{8, 4, 2, 2, SegmentQueue | SegmentDistance, ErrBadArg, ErrMode},
        Case{1 << 30, 1 << 30, 1 << 28, 1, SegmentDistance, ErrSizeTooLarge, ErrSizeTooLarge}}) {
    const ImageSize size = {c.width, 1};
    EXPECT_EQ(kWords.segment(bytes, c.srcStep, labels, c.markerStep, size, c.norm, c.flag, buffer.data()), c.words);
    EXPECT_EQ(kFloats.segment(floats, c.srcStep, labels, c.markerStep, size, c.norm, c.flag, buffer.data()), c.floats);
  }
  EXPECT_EQ(kFloats.segment(floats, 0, labels, 0, {}, 0, 0, nullptr), ErrNullPtr);
  // Had one of these calls flooded the row, the marker 1 beside this pixel would have spread into
  // it.
  EXPECT_EQ(labels[1], 0);
}

TEST(Watershed, TellsBufferSizes) {
  // Gives the size, or -1 if the query fails, so one comparison covers both status and size.
  const auto answer = [](auto query, int width, int height) {
    int size = -1;
    return query({width, height}, &size) == StatusOk ? size : -1;
  };
  EXPECT_EQ(answer(kBytes.query, 1, 1), 323);
  EXPECT_EQ(answer(kBytes.query, 100, 50), 65340);
  EXPECT_EQ(answer(kWords.query, 1, 1), 323);
  EXPECT_EQ(answer(kWords.query, 100, 50), 70644);
  EXPECT_EQ(answer(kFloats.query, 1, 1), 103);
  // For 400 million pixels, each query must fail.
  for (const auto query : {kBytes.query, kWords.query, kFloats.query}) EXPECT_EQ(answer(query, 20000, 20000), -1);
}

}  // namespace
