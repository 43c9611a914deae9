/*
 * Checks the FastN corner finder against a slow model that tries each run of ring points and
 * computes the direction of a corner in double. Detector goes through the calls in their required
 * order: size of the record, filling it, size of the work buffer, search. TestRegions then
 * compares types, scores, bins and counts for whole, inner and overhanging regions. The other
 * tests cover the shape of the rings, special thresholds and angles, clipping, the listing of
 * corners as records, and the order in which faulty settings or a changed record are reported.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <vector>

#include "features/fast_n/spec.h"
#include "support/image.h"

namespace {

// A detector with its record and work buffer at odd addresses.
struct Detector {
  ImageSize size;
  // `n` is how many neighbouring ring points must all be brighter or all darker, `bins` divides
  // the full turn for orientations, and `options` is a set of FastN flags.
  int radius, n, bins, options;
  float threshold;

  int SpecSize() const {
    int bytes = 0;
    EXPECT_EQ(ryxiFastNGetSize(size, radius, n, bins, options, DataType8u, 1, &bytes), StatusOk);
    return bytes;
  }
  void Init(const WorkBuffer& spec) const {
    ASSERT_EQ(ryxiFastNInit(size, radius, n, bins, options, threshold, DataType8u, 1, spec.data()), StatusOk);
  }
  // Fills a new record on each call, so changes to the fields between calls take effect. The work
  // buffer is sized for the region as asked for, before any clipping.
  Status Find(const Image<std::uint8_t>& image, ImagePoint offset, ImageSize region, Image<std::uint8_t>& corners,
              Image<std::uint8_t>& scores, int* count) const {
    const WorkBuffer spec(SpecSize());
    Init(spec);
    int bytes = 0;
    EXPECT_EQ(ryxiFastNGetBufferSize(spec.data(), region, &bytes), StatusOk);
    const WorkBuffer buffer(bytes);
    return ryxiFastN_8u_C1R(image.data(), image.step(), corners.data(), corners.step(), scores.data(), scores.step(),
                            count, offset, region, spec.data(), buffer.data());
  }
};

// The code is 0x40 if the ring is brighter than the pixel, 0x80 if it is darker and 0 if there is
// no corner. The score is the smallest difference within the best run.
struct Corner {
  int code, score;
};

// Tries every run on the ring of one pixel.
Corner PlainCorner(const Image<std::uint8_t>& image, const Detector& detector, int x, int y) {
  const int r = detector.radius;
  // A pixel whose ring would leave the image is no corner. This also covers the coordinates just
  // outside the image that TestRegions asks for.
  if (x < r || y < r || x >= image.width() - r || y >= image.height() - r) return {0, 0};
  const ryxcv::Ring& ring = *ryxcv::FindRing(r);
  std::vector<int> differences;
  for (int i = 0; i < ring.points; ++i) differences.push_back(image(x + ring[i].dx, y + ring[i].dy) - image(x, y));
  Corner best = {0, 0};
  // The sign turns darker runs into positive differences, so one comparison serves both. With n
  // above half the ring, as in TestRegions' callers, a pixel cannot have a run of each kind.
  for (const int sign : {1, -1})
    for (int first = 0; first < ring.points; ++first) {
      // 255 is the largest difference of two bytes. The modulo lets a run go on past the last ring
      // point to the first.
      int least = 255;
      for (int i = 0; i < detector.n; ++i) least = std::min(least, sign * differences[(first + i) % ring.points]);
      // The threshold loses its fraction and must be exceeded: at 12.9 a least difference of 13
      // makes a corner and 12 does not.
      if (least > static_cast<int>(detector.threshold) && least > best.score) best = {sign > 0 ? 0x40 : 0x80, least};
    }
  return best;
}

// Angles from `left` by way of the bottom, in bins. The weights are exact enough to tell all but the borders of bins.
double PlainBin(const Image<std::uint8_t>& image, const Detector& detector, int x, int y) {
  const ryxcv::Ring& ring = *ryxcv::FindRing(detector.radius);
  double left = 0, down = 0;
  for (int i = 0; i < ring.points; ++i) {
    // Point 0 counts as straight down and the point a quarter of the ring later as straight left,
    // evenly spaced whatever their real pixels are.
    const double angle = i * 2 * M_PI / ring.points;
    const int difference = image(x + ring[i].dx, y + ring[i].dy) - image(x, y);
    left += difference * std::sin(angle);
    down += difference * std::cos(angle);
  }
  // Differences that cancel out have no direction; TestRegions accepts any bin for -1.
  if (std::hypot(left, down) < 0.01) return -1;
  // Adding a turn before fmod brings the negative half of atan2 into 0 to 1. Straight down is 0.25
  // of a turn, or 1.0 with 4 bins; straight up is -0.25, then 0.75, or 3.0.
  return std::fmod(std::atan2(down, left) / (2 * M_PI) + 1, 1) * detector.bins;
}

// Boxes and noise have corners of all sizes.
void FillBoxes(Image<std::uint8_t>& image, unsigned seed) {
  std::mt19937 random(seed);
  // The value is at most 150 + 99 = 249, so it does not wrap in a byte.
  Fill(image, [&](int x, int y, int) { return ((x / 7 + y / 5) % 2) * 150 + random() % (seed % 3 == 0 ? 100 : 20); });
}

// Takes the detector by value because it sets the options itself. The image must be 50x31, or the
// first region would not have the status and size expected below.
void TestRegions(const Image<std::uint8_t>& image, Detector detector) {
  std::vector<Corner> all;  // with a pixel more on each side
  for (int y = -1; y <= image.height(); ++y)
    for (int x = -1; x <= image.width(); ++x) all.push_back(PlainCorner(image, detector, x, y));
  // The shift by 1 makes room for coordinate -1. With a width of 50 a row has 52 entries, and
  // pixel (0, 0) is entry 53.
  const auto at = [&](int x, int y) { return all[(y + 1) * (image.width() + 2) + x + 1]; };

  // `clipped` is the part of the region inside the image. At offset (-2, -3), 30x20 shrinks to
  // 28x17, and the results start at the first pixel of that part, not of the region asked for.
  struct Region {
    ImagePoint offset;
    ImageSize size;
    Status status;
    ImageRect clipped;
  };
  for (const Region& region : {
           Region{{0, 0}, {50, 31}, StatusOk, {0, 0, 50, 31}},
           Region{{11, 12}, {21, 9}, StatusOk, {11, 12, 21, 9}},
           Region{{-2, -3}, {30, 20}, WarnRegionTrimmed, {0, 0, 28, 17}},
       })
    for (const int options : {4, 36, 39}) {
      SCOPED_TRACE(testing::Message() << "options " << options << ", region at " << region.offset.x << ", "
                                      << region.offset.y);
      detector.options = options;
      const ImageRect& r = region.clipped;
      Image<std::uint8_t> corners(r.width, r.height, 1, {.slack = 1}), scores(r.width, r.height);
      // A value that no expected corner image holds shows pixels that the search failed to write,
      // also where there is no corner.
      for (Image<std::uint8_t>* result : {&corners, &scores}) Fill(*result, [](int, int, int) { return 77; });
      int count = -1, expectedCount = 0;
      ASSERT_EQ(detector.Find(image, region.offset, region.size, corners, scores, &count), region.status);

      Image<std::uint8_t> expected(r.width, r.height), expectedScores(r.width, r.height);
      for (int y = 0; y < r.height; ++y)
        for (int x = 0; x < r.width; ++x) {
          Corner corner = at(r.x + x, r.y + y);
          // Goes through the 3x3 neighbourhood; i = 4 is the pixel itself and changes nothing.
          // Only a higher score removes a corner, so equal neighbours both stay. Neighbours come
          // from the whole image, so a stronger one just outside the region counts too.
          for (int i = 0; i < 9 && (options & FastNNonMaxSuppression) != 0; ++i)
            if (at(r.x + x + i % 3 - 1, r.y + y + i / 3 - 1).score > corner.score) corner = {0, 0};
          expectedCount += corner.code != 0;
          expected(x, y) = corner.code;
          expectedScores(x, y) = corner.score;
          if (corner.code == 0 || (options & FastNOrientation) == 0) continue;
          // The lower six bits hold the bin and the upper two the type of corner.
          const int bin = corners(x, y) & 63;
          const double angle = PlainBin(image, detector, r.x + x, r.y + y);
          // The tolerance lets an angle on the border of two bins fall into either.
          EXPECT_TRUE(angle < 0 || (bin <= angle + 1e-4 && angle - 1e-4 <= bin + 1)) << bin << " for " << angle;
          // With the bin checked, the type alone is left for ExpectSame. Pixels without a corner
          // are not masked, so their bin bits must be 0.
          corners(x, y) &= 0xC0;
        }
      EXPECT_EQ(count, expectedCount);
      ExpectSame(corners, expected);
      if ((options & FastNScore) != 0) ExpectSame(scores, expectedScores);
    }
}

TEST(FastN, FindsRunsOnTheRing) {
  // Tries the shortest run above half of the ring, a slightly longer one and the whole ring.
  for (const ryxcv::Ring& ring : ryxcv::kRings)
    for (const int n : {ring.points / 2 + 1, ring.points / 2 + 3, ring.points}) {
      SCOPED_TRACE(testing::Message() << "radius " << ring.radius << ", n " << n);
      Image<std::uint8_t> image(50, 31, 1, {.slack = 3});
      FillBoxes(image, ring.points + n);
      // The options of 0 are a placeholder that TestRegions replaces.
      TestRegions(image, {image.size(), ring.radius, n, 7, 0, 12.9f});
      if (testing::Test::HasFailure()) return;
    }
}

TEST(FastN, RingsAreClosedCircles) {
  for (const ryxcv::Ring& ring : ryxcv::kRings)
    for (int i = 0; i < ring.points; ++i) {
      // Point i and point points - i mirror each other left to right. For i = 0 that is the same
      // point, so its dx must be 0, which PlainBin relies on.
      const ryxcv::RingPoint p = ring[i], next = ring[(i + 1) % ring.points],
                             mirrored = ring[(ring.points - i) % ring.points];
      EXPECT_NEAR(std::hypot(p.dx, p.dy), ring.radius, 0.5);
      EXPECT_EQ(std::max(std::abs(next.dx - p.dx), std::abs(next.dy - p.dy)), 1);
      EXPECT_TRUE(mirrored.dx == -p.dx && mirrored.dy == p.dy);
    }
}

TEST(FastN, ComparesWithTheWholePartOfTheThreshold) {
  Image<std::uint8_t> image(9, 9), corners(9, 9), scores(9, 9);
  Fill(image, [](int x, int y, int) { return x == 4 && y == 4 ? 200 : 100; });
  // The centre differs from its ring by exactly 100, so 99.9 finds it and 100 does not. The larger
  // thresholds exceed any difference of bytes, and 1e20 does not even fit in an int.
  for (const float threshold : {99.9f, 100.0f, 300.0f, 1e20f}) {
    int count = -1;
    ASSERT_EQ((Detector{{9, 9}, 3, 9, 0, 38, threshold}).Find(image, {0, 0}, {9, 9}, corners, scores, &count),
              StatusOk);
    EXPECT_EQ(count, threshold < 100 ? 1 : 0);
    EXPECT_EQ(corners(4, 4), threshold < 100 ? 0x80 : 0);
    EXPECT_EQ(scores(4, 4), threshold < 100 ? 100 : 0);
  }
}

// Straight to the left, rounding can give an angle just below a full turn.
TEST(FastN, StartsAgainAfterAFullTurn) {
  Image<std::uint8_t> image(11, 11), corners(11, 11), scores(11, 11);
  Fill(image, [](int x, int y, int) { return x == 5 && y == 5 ? 0 : x < 5 ? 200 : 100; });
  int count = 0;
  ASSERT_EQ((Detector{{11, 11}, 5, 15, 8, 39, 5}).Find(image, {0, 0}, {11, 11}, corners, scores, &count), StatusOk);
  // 0x40 is a brighter ring with bin 0. An angle that rounds up to the full turn would give bin 8
  // of 8, which has to become 0 again.
  EXPECT_EQ(corners(5, 5), 0x40);
}

// Straight down, the angle would be that between two bins.
TEST(FastN, TurnsSymmetricalCornersALittleToTheLeft) {
  Image<std::uint8_t> image(7, 7), corners(7, 7), scores(7, 7);
  Fill(image, [](int x, int y, int) { return x == 3 && y == 3 ? 0 : y == 6 ? 200 : 100; });
  int count = 0;
  ASSERT_EQ((Detector{{7, 7}, 3, 9, 4, 39, 20}).Find(image, {0, 0}, {7, 7}, corners, scores, &count), StatusOk);
  // A quarter turn times 4 bins is exactly 1, the border of bins 0 and 1, and bin 0 is expected.
  EXPECT_EQ(corners(3, 3), 0x40);
}

TEST(FastN, ClipsRegions) {
  const Image<std::uint8_t> image(12, 10);
  const Detector detector = {image.size(), 1, 5, 0, 4, NAN};
  // The work buffer takes 6 bytes per column and 636 more. It is computed here for the image's 12
  // columns, since a region INT32_MAX wide has no size that fits an int.
  const WorkBuffer spec(detector.SpecSize()), buffer(6 * 12 + 636);
  detector.Init(spec);
  struct Case {
    ImagePoint offset;
    ImageSize size;
    Status status;
    int count;
  };
  // In the first case offset plus width overflows an int, so clipping must not simply add them.
  // Regions that end up empty leave the count at -1, while a search that finds nothing sets it to
  // 0.
  for (const Case& c : {Case{{1, 0}, {INT32_MAX, 10}, WarnRegionTrimmed, 0},
                        Case{{12, 0}, {1, 1}, WarnRegionTrimmed, -1}, Case{{0, 10}, {1, 1}, WarnRegionTrimmed, -1},
                        Case{{-4, 0}, {4, 1}, WarnRegionTrimmed, -1}, Case{{0, 9}, {12, 1}, StatusOk, 0}}) {
    Image<std::uint8_t> corners(12, 10);
    int count = -1;
    EXPECT_EQ(ryxiFastN_8u_C1R(image.data(), image.step(), corners.data(), corners.step(), nullptr, 0, &count, c.offset,
                               c.size, spec.data(), buffer.data()),
              c.status);
    EXPECT_EQ(count, c.count);
  }
}

TEST(FastN, ListsCorners) {
  Image<std::uint8_t> corners(40, 2, 1, {.slack = 3}), scores(40, 2);
  // Corners sit at x = 0, 13, 26 and 39, except at (0, 0): three in the first row and four in the
  // second. 0x83 is a darker ring with bin 3, 0x40 a brighter one with bin 0.
  Fill(corners, [](int x, int y, int) { return x % 13 == 0 && x + y > 0 ? (y == 0 ? 0x83 : 0x40) : 0; });
  Fill(scores, [](int x, int y, int) { return x + 100 * y; });
  for (const int options : {4, 38, 39})
    for (const int room : {0, 3, 7}) {
      const Detector detector = {{99, 99}, 3, 9, 8, options, 20};
      const WorkBuffer spec(detector.SpecSize());
      detector.Init(spec);
      // The extra record at the end keeps its -7 unless the listing writes past `room`.
      std::vector<FastNCornerRecord> list(room + 1, {-7, 0, 0, 0, 0, 0});
      int count = 0;
      ASSERT_EQ(ryxiFastN2DToVec_8u(corners.data(), corners.step(), scores.data(), scores.step(), list.data(),
                                    corners.size(), room, &count, spec.data()),
                StatusOk);
      // The count tells all corners, also those for which the list had no room.
      EXPECT_EQ(count, 7);
      EXPECT_EQ(list[room].x, -7);
      for (int i = 0; i < room; ++i) {
        const bool isFirstRow = i < 3, hasBins = options == 39;
        // Corners come row by row: i = 0 to 2 give 13, 26, 39 and i = 3 to 6 give 0, 13, 26, 39.
        EXPECT_EQ(list[i].x, 13 * (isFirstRow ? i + 1 : i - 3));
        EXPECT_EQ(list[i].y, isFirstRow ? 0 : 1);
        EXPECT_EQ(list[i].cornerType, isFirstRow ? 1 : 0);
        EXPECT_EQ(list[i].orientationBin, !hasBins ? -1 : isFirstRow ? 3 : 0);
        // With 8 bins a bin spans 45 degrees, so bin 3 starts at 135. Values that the options
        // leave out are -1.
        EXPECT_EQ(list[i].angle, !hasBins ? -1 : isFirstRow ? 135 : 0);
        EXPECT_EQ(list[i].score, options == 4 ? -1 : list[i].x + 100 * list[i].y);
      }
    }
}

TEST(FastN, ChecksSettingsInOrder) {
  struct Case {
    ImageSize size;
    DataType type;
    int channels, options, bins, radius, n;
    Status status;
  };
  // Most cases keep a fault for a later test, so the status shows which test comes first. At
  // radius 3, runs of 8 and 17 are refused and 16 is accepted.
  for (const Case& c : {
           Case{{0, 9}, DataType16u, 3, 0, 0, 4, 0, ErrSize},
           Case{{9, 9}, DataType16u, 3, 0, 0, 4, 0, ErrDataType},
           Case{{9, 9}, DataType8u, 3, 0, 0, 4, 0, ErrChannels},
           Case{{9, 9}, DataType8u, 1, 33, 0, 4, 0, ErrBadArg},
           Case{{9, 9}, DataType8u, 1, 12, 0, 4, 0, ErrBadArg},
           Case{{9, 9}, DataType8u, 1, 12, 0, 3, 9, ErrBadArg},
           Case{{9, 9}, DataType8u, 1, 6, 0, 4, 0, ErrBadArg},
           Case{{9, 9}, DataType8u, 1, 5, 65, 4, 0, ErrOutOfRange},
           Case{{9, 9}, DataType8u, 1, 5, 64, 4, 0, ErrBadArg},
           Case{{9, 9}, DataType8u, 1, 38, 0, 3, 8, ErrOutOfRange},
           Case{{9, 9}, DataType8u, 1, 38, 0, 3, 17, ErrOutOfRange},
           Case{{9, 9}, DataType8u, 1, 38, 0, 3, 16, StatusOk},
       }) {
    int bytes = 0;
    EXPECT_EQ(ryxiFastNGetSize(c.size, c.radius, c.n, c.bins, c.options, c.type, c.channels, &bytes), c.status);
    // A failed call does not touch the size.
    EXPECT_EQ(bytes, c.status == StatusOk ? 192 : 0);
    const WorkBuffer spec(192);
    EXPECT_EQ(ryxiFastNInit(c.size, c.radius, c.n, c.bins, c.options, 0, c.type, c.channels, spec.data()), c.status);
  }
  EXPECT_EQ(ryxiFastNGetSize({}, 0, 0, 0, 0, 0, 0, nullptr), ErrNullPtr);
  const WorkBuffer spec(192);
  // Init looks at the threshold before all the other settings, which are faulty here too.
  EXPECT_EQ(ryxiFastNInit({9, 9}, 0, 0, 0, 0, -0.5f, 0, 0, spec.data()), ErrThreshold);
  int bytes = 0;
  EXPECT_EQ(ryxiFastNGetBufferSize(spec.data(), {1, 1}, &bytes), StatusOk);
  EXPECT_EQ(bytes, 642);
  // At 6 bytes per column this width needs 3221225472 bytes, more than an int holds.
  EXPECT_EQ(ryxiFastNGetBufferSize(spec.data(), {1 << 29, 1}, &bytes), ErrSizeTooLarge);
}

TEST(FastN, ChecksTheRecord) {
  const Image<std::uint8_t> image(9, 9);
  Image<std::uint8_t> corners(9, 9);
  const Detector detector = {image.size(), 3, 9, 8, 39, 20};
  const WorkBuffer spec(detector.SpecSize()), buffer(6 * 9 + 636);
  detector.Init(spec);
  // The first byte of the memory tells how far into it the record starts, so the record can be
  // aligned wherever the memory begins.
  ryxcv::FastNSpec& record = *reinterpret_cast<ryxcv::FastNSpec*>(spec.data() + spec.data()[0]);
  const ryxcv::FastNSpec intact = record;
  // Runs the search and the listing on the changed record, then puts the intact one back for the
  // next line.
  const auto expect = [&](Status found, Status listed) {
    int count;
    FastNCornerRecord list[1];
    EXPECT_EQ(ryxiFastN_8u_C1R(image.data(), 9, corners.data(), 9, nullptr, 0, &count, {}, {9, 9}, spec.data(),
                               buffer.data()),
              found);
    EXPECT_EQ(ryxiFastN2DToVec_8u(corners.data(), 9, nullptr, 0, list, {9, 9}, 1, &count, spec.data()), listed);
    record = intact;
  };
  record.kind = 0, expect(ErrContextMismatch, ErrContextMismatch);
  record.dataType = 0, expect(ErrDataType, ErrDataType);
  record.channels = 3, expect(ErrChannels, ErrChannels);
  // The listing takes its size as an argument and passes over the empty one in the record, so it
  // gets as far as the options.
  record.size = {}, record.options = 2, expect(ErrSize, ErrBadArg);
  record.options = 2, expect(ErrBadArg, ErrBadArg);
  record.orientationBins = 0, expect(ErrOutOfRange, ErrOutOfRange);
  // These options need scores, and the missing score image is reported before the radius. The
  // lines below choose options without scores to reach the tests of radius and n, which the
  // listing does not make.
  record.radius = 4, expect(ErrNullPtr, ErrNullPtr);
  record.options = 4, record.radius = 4, expect(ErrBadArg, StatusOk);
  record.options = 4, record.n = 8, expect(ErrOutOfRange, StatusOk);
}

}  // namespace
