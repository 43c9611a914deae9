/*
 * Checks the Hough line search against a slow counterpart that holds one counter for each pair of
 * angle and distance. FindLines queries the buffer size, allocates it and calls the plain or the
 * region function; PlainLines builds the expected list in the same order, so that results compare
 * index by index and float by float. The later tests pin the rounding of large votes, the clamping
 * of a region's angles and which bad argument is reported first.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <optional>
#include <tuple>
#include <vector>

#include "ryxcv/lines.h"
#include "support/image.h"

namespace {

struct Search {
  PolarPoint delta;
  int threshold, room;
  std::optional<std::pair<PolarPoint, PolarPoint>> region;
};
struct Found {
  Status status;
  std::vector<PolarPoint> lines;
};

Found FindLines(const Image<std::uint8_t>& image, const Search& search) {
  int bytes = 0, count = -1;
  EXPECT_EQ(ryxiHoughLineGetSize_8u_C1R(image.size(), search.delta, search.room, &bytes), StatusOk);
  const WorkBuffer buffer(bytes);
  Found found = {StatusOk, std::vector<PolarPoint>(search.room)};
  if (search.region) {
    // The region function writes clamped angles back to its corners, so it gets a copy and
    // `search` stays unchanged for PlainLines.
    PolarPoint corners[] = {search.region->first, search.region->second};
    found.status = ryxiHoughLine_Region_8u32f_C1R(image.data(), image.step(), image.size(), found.lines.data(), corners,
                                                  search.room, &count, search.delta, search.threshold, buffer.data());
  } else {
    found.status = ryxiHoughLine_8u32f_C1R(image.data(), image.step(), image.size(), search.delta, search.threshold,
                                           found.lines.data(), search.room, &count, buffer.data());
  }
  found.lines.resize(count);
  return found;
}

// Keeps all counters, then sorts all lines.
Found PlainLines(const Image<std::uint8_t>& image, const Search& search) {
  const PolarPoint delta = search.delta;
  const int angles = static_cast<int>(3.14159 / delta.theta) + 1;
  // Distances of either sign fit, with `zero` as the index of distance 0. A 2x3 image with a step
  // of 1 has 11 of them and `zero` is 5; with a step of 2.5, 4 remain and `zero` is 1.
  const int rhos = static_cast<int>(static_cast<float>(2 * (image.width() + image.height()) + 1) / delta.rho);
  const int zero = (rhos - 1) / 2;
  float low = -1, high = static_cast<float>(rhos);
  if (search.region) {
    // The bounds stay floats because a corner can be infinite. Truncation goes towards zero: with
    // `zero` 5 and a step of 1, -7.5 becomes index -2.
    low = std::trunc(search.region->first.rho / delta.rho + static_cast<float>(zero));
    high = std::trunc(search.region->second.rho / delta.rho + static_cast<float>(zero));
  }
  const auto isSearched = [&](int angle) {
    const float theta = static_cast<float>(angle) * delta.theta;
    return !search.region || (search.region->first.theta <= theta && theta <= search.region->second.theta);
  };

  // With an angle more at both ends, and a distance more in front of -1 and behind `rhos`.
  std::vector<std::vector<int>> votes(angles + 2, std::vector<int>(rhos + 4));
  // The summed angle gives the cosines, while the region check and the reported angle multiply the
  // step by the index. The two can differ in their last bits, so they are not interchangeable.
  float theta = 0;
  for (int angle = 0; angle < angles; ++angle, theta += delta.theta) {
    const double unit = double{1 / delta.rho} * 1024;
    const int cosine = static_cast<int>(std::cos(double{theta}) * unit);
    const int sine = static_cast<int>(std::sin(double{theta}) * unit);
    for (int y = 0; y < image.height(); ++y)
      for (int x = 0; x < image.width(); ++x) {
        if (image(x, y) == 0 || !isSearched(angle)) continue;
        // The plain search adds in floats, which hold all whole numbers only up to 2^24, and the
        // region search in ints. Both give the same vote while products and sum stay below that.
        const float inFloats =
            static_cast<float>(x) * static_cast<float>(cosine) + static_cast<float>(y) * static_cast<float>(sine);
        const int vote = search.region ? x * cosine + y * sine : static_cast<int>(inFloats);
        // Adding half of 1024 and rounding down picks the nearest distance, also below zero: -512
        // gives 0 and -513 gives -1, before `zero` is added.
        const int rho = static_cast<int>(std::floor((vote + 512) / 1024.0)) + zero;
        if (low <= rho && rho <= high) ++votes[angle + 1][rho + 2];
      }
  }

  struct Line {
    int rho, angle, votes;
  };
  std::vector<Line> lines;
  for (int angle = 0; angle < angles; ++angle)
    for (int rho = 0; rho <= rhos; ++rho) {
      const auto at = [&](int i, int j) { return votes[angle + 1 + i][rho + 2 + j]; };
      const int count = at(0, 0);
      // A line needs more votes than the threshold and the neighbours before it, and at least as
      // many as those after it. Equal counters side by side thus yield one line: with 5 votes at
      // distances 3 and 4, the second fails, since 5 > 5 is false.
      if (isSearched(angle) && count > search.threshold && count > at(0, -1) && count > at(-1, 0) &&
          count >= at(0, 1) && count >= at(1, 0))
        lines.push_back({rho, angle, count});
    }
  // Most votes first, then the smaller angle, then the smaller distance. No two lines share both,
  // so the unstable sort has only one possible result.
  std::sort(lines.begin(), lines.end(), [](const Line& a, const Line& b) {
    return std::tie(b.votes, a.angle, a.rho) < std::tie(a.votes, b.angle, b.rho);
  });
  Found found = {static_cast<int>(lines.size()) > search.room ? WarnLinesTruncated : StatusOk, {}};
  for (int i = 0; i < std::min<int>(lines.size(), search.room); ++i)
    found.lines.push_back(
        {static_cast<float>(lines[i].rho - zero) * delta.rho, static_cast<float>(lines[i].angle) * delta.theta});
  return found;
}

TEST(HoughLine, CountsPixelsOnLines) {
  for (const ImageSize size : {ImageSize{1, 1}, {1, 12}, {17, 1}, {2, 3}, {9, 31}, {40, 25}})
    for (const PolarPoint delta : {PolarPoint{1, 3.14159f / 180}, {0.3f, 0.1f}, {2.5f, 1.5f}, {7, 1.0f / 16}})
      for (const int density : {0, 3, 40, 100})
        for (const int room : {2, 1000})
          for (const int region : {0, 1, 2}) {
            if (delta.rho > static_cast<float>(size.width + size.height)) continue;
            SCOPED_TRACE(testing::Message() << size.width << "x" << size.height << ", steps " << delta.rho << " and "
                                            << delta.theta << ", density " << density << ", region " << region);
            std::mt19937 random(density + size.width);
            Image<std::uint8_t> image(size.width, size.height, 1, {.slack = 3});
            // Both diagonals are set at any density, so an image without random pixels still has
            // lines to find.
            Fill(image, [&](int x, int y, int) {
              return x == y || x + y == size.height - 1 || static_cast<int>(random() % 100) < density;
            });
            Search search = {delta, density < 10 ? 1 : 4, room, {}};
            if (region == 1) search.region = {{-7.5f, 0.2f}, {9, 2}};
            if (region == 2) search.region = {{-INFINITY, 0}, {INFINITY, 3.14159f}};
            const Found found = FindLines(image, search), expected = PlainLines(image, search);
            EXPECT_EQ(found.status, expected.status);
            ASSERT_EQ(found.lines.size(), expected.lines.size());
            for (std::size_t i = 0; i < found.lines.size(); ++i)
              ASSERT_TRUE(found.lines[i].rho == expected.lines[i].rho &&
                          found.lines[i].theta == expected.lines[i].theta)
                  << "line " << i << ": " << found.lines[i].rho << ", " << found.lines[i].theta;
          }
}

// Far from the first pixel, floats and integers round a vote to different distances: those of two pixels can be equal
// in one way and not in the other.
TEST(HoughLine, VotesInFloatsButForRegions) {
  // After one step of 4 degrees, cosine and sine are 1021 and 71. Pixel (16555, 0) votes 16902655,
  // which is distance 16506 in ints; as a float it becomes 16902656, just enough for 16507. Pixel
  // (16555, 1) is at 16507 either way and pixel (16554, 1) at 16506, so each meets the first pixel
  // in one variant only.
  const PolarPoint delta = {1, 4 * 3.14159f / 180};
  for (const int below : {16555, 16554}) {
    Image<std::uint8_t> image(16600, 2);
    image(16555, 0) = image(below, 1) = 1;
    Search search = {delta, 1, 1000, {}};
    const auto afterOneStep = [&] {
      for (const PolarPoint line : FindLines(image, search).lines)
        if (line.theta == delta.theta) return line.rho;
      return 0.0f;
    };
    EXPECT_EQ(afterOneStep(), below == 16555 ? 16507 : 0);
    search.region = {{0, 0}, {20000, 3}};
    EXPECT_EQ(afterOneStep(), below == 16555 ? 0 : 16506);
  }
}

TEST(HoughLine, ClampsTheAnglesOfARegion) {
  const Image<std::uint8_t> image(5, 5);
  const PolarPoint delta = {1, 0.1f};
  int bytes = 0, count = -1;
  ASSERT_EQ(ryxiHoughLineGetSize_8u_C1R({5, 5}, delta, 1, &bytes), StatusOk);
  const WorkBuffer buffer(bytes);
  PolarPoint line;
  const auto find = [&](PolarPoint* region) {
    return ryxiHoughLine_Region_8u32f_C1R(image.data(), 5, {5, 5}, &line, region, 1, &count, delta, 1, buffer.data());
  };
  PolarPoint region[] = {{0, -1}, {1, 4}};
  EXPECT_EQ(find(region), StatusOk);
  EXPECT_EQ(region[0].theta, 0);
  EXPECT_EQ(region[1].theta, 3.14159f);
  // An upper corner below the lower one, or with a NaN, is an error. `count` is reset before each
  // call, so the 0 afterwards was written by the failing call.
  for (const PolarPoint high : {PolarPoint{-1, 1}, {1, -1}, {NAN, 1}, {1, NAN}}) {
    PolarPoint empty[] = {{0, 0}, high};
    count = -1;
    EXPECT_EQ(find(empty), ErrRange);
    EXPECT_EQ(count, 0);
  }
}

TEST(HoughLine, ChecksArgumentsInOrder) {
  struct Case {
    int step;
    ImageSize size;
    int room;
    PolarPoint delta;
    int threshold;
    Status status;
  };
  const Image<std::uint8_t> image(10, 10);
  const WorkBuffer buffer(4000);
  PolarPoint line, region[] = {{0, 0}, {1, 1}};
  int count;
  // Early cases leave later arguments wrong as well, so the status tells which check comes first.
  // A distance step of 20, width plus height, is still accepted, while 20.5 is not.
  for (const Case& c : {
           Case{0, {0, 0}, 0, {0, 0}, 0, ErrStep},
           Case{10, {10, 0}, 0, {0, 0}, 0, ErrSize},
           Case{10, {10, 10}, 0, {0, 0}, 0, ErrSize},
           Case{10, {10, 10}, 1, {0, 1}, 1, ErrBadArg},
           Case{10, {10, 10}, 1, {20.5f, 1}, 1, ErrBadArg},
           Case{10, {10, 10}, 1, {1, 3.14159f}, 1, ErrBadArg},
           Case{10, {10, 10}, 1, {1, 1}, 0, ErrBadArg},
           Case{10, {10, 10}, 1, {NAN, 1}, 1, ErrBadArg},
           Case{10, {10, 10}, 1, {1, NAN}, 1, ErrBadArg},
           Case{10, {10, 10}, 1, {1e-6f, 1}, 1, ErrBadArg},
           Case{10, {10, 10}, 1, {1, 1e-10f}, 1, ErrBadArg},
           Case{1 << 30, {1 << 20, 1 << 10}, 1, {1, 1}, 1, ErrSizeTooLarge},
           Case{10, {10, 10}, 1, {20, 3.14f}, 1, StatusOk},
       }) {
    EXPECT_EQ(ryxiHoughLine_8u32f_C1R(image.data(), c.step, c.size, c.delta, c.threshold, &line, c.room, &count,
                                      buffer.data()),
              c.status);
    EXPECT_EQ(ryxiHoughLine_Region_8u32f_C1R(image.data(), c.step, c.size, &line, region, c.room, &count, c.delta,
                                             c.threshold, buffer.data()),
              c.status);
  }

  int bytes = 0;
  EXPECT_EQ(ryxiHoughLineGetSize_8u_C1R({}, {}, 0, nullptr), ErrNullPtr);
  EXPECT_EQ(ryxiHoughLineGetSize_8u_C1R({0, 1}, {}, 0, &bytes), ErrSize);
  EXPECT_EQ(ryxiHoughLineGetSize_8u_C1R({1, 1}, {1, NAN}, 0, &bytes), ErrBadArg);
  EXPECT_EQ(ryxiHoughLineGetSize_8u_C1R({4, 3}, {1, 1}, 0, &bytes), StatusOk);
  EXPECT_EQ(bytes, 8 * 3 + 264 + 3 * (4 * 4 + 48) + 16 * 15);
  EXPECT_EQ(ryxiHoughLineGetSize_8u_C1R({1 << 30, 1 << 30}, {1e6f, 1}, 0, &bytes), WarnSizeOverflow);
  EXPECT_EQ(bytes, INT32_MAX);
}

}  // namespace
