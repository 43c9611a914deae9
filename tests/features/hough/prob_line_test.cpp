/*
 * Checks the probabilistic Hough search, which draws pixels at random, lets them vote and follows
 * a line as soon as one counter reaches the threshold. FindSegments must query both sizes and
 * initialise the spec before it searches. PlainSegments repeats the search with the same random
 * numbers and the same order of removals, because one different draw would change all that
 * follows; the segments can then be compared end by end.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <vector>

#include "ryxcv/lines.h"
#include "support/image.h"

namespace {

struct SegmentSearch {
  PolarPoint delta;
  int threshold, length, gap, room;
};
struct Segments {
  Status status;
  std::vector<ImagePoint> ends;
};

Segments FindSegments(const Image<std::uint8_t>& image, const SegmentSearch& search) {
  int specBytes = 0, bytes = 0, count = -1;
  EXPECT_EQ(ryxiHoughProbLineGetSize_8u_C1R(image.size(), search.delta, &specBytes, &bytes), StatusOk);
  const WorkBuffer memory(specBytes), buffer(bytes);
  auto* const spec = reinterpret_cast<HoughProbSpec*>(memory.data());
  EXPECT_EQ(ryxiHoughProbLineInit_8u32f_C1R(image.size(), search.delta, 0, spec), StatusOk);
  // Two ends more than needed, so that `data()` points to storage even when `room` is 0.
  Segments found = {StatusOk, std::vector<ImagePoint>(2 * search.room + 2)};
  found.status = ryxiHoughProbLine_8u32f_C1R(image.data(), image.step(), image.size(), search.threshold, search.length,
                                             search.gap, found.ends.data(), search.room, &count, buffer.data(), spec);
  found.ends.resize(2 * count);
  return found;
}

// Follows the same steps with plain containers.
Segments PlainSegments(const Image<std::uint8_t>& image, const SegmentSearch& search) {
  const PolarPoint delta = search.delta;
  const int angles = static_cast<int>(3.14159 / delta.theta) + 1;
  const int rhos = static_cast<int>(static_cast<float>(2 * (image.width() + image.height()) + 1) / delta.rho);
  std::vector<float> cosines, sines;
  float theta = 0;
  for (int angle = 0; angle < angles; ++angle, theta += delta.theta) {
    cosines.push_back(static_cast<float>(std::cos(double{theta}) * (1 / delta.rho)));
    sines.push_back(static_cast<float>(std::sin(double{theta}) * (1 / delta.rho)));
  }
  std::vector<std::vector<int>> votes(angles, std::vector<int>(rhos));
  // Gives the counter of a pixel at one angle, or null if its distance lies outside the table, so
  // that adding and taking back votes skip the same cases. With a distance step of 300, a 20x20
  // image has 81 / 300 = 0 distances and nothing ever votes.
  const auto vote = [&](int angle, ImagePoint p) -> int* {
    const float x = cosines[angle] * static_cast<float>(p.x), y = sines[angle] * static_cast<float>(p.y);
    const int rho = static_cast<int>(x + y) + (rhos - 1) / 2;
    return rho < 0 || rho >= rhos ? nullptr : &votes[angle][rho];
  };

  Image<std::uint8_t> mask(image.width(), image.height());
  std::vector<ImagePoint> pixels;
  for (int y = 0; y < image.height(); ++y)
    for (int x = 0; x < image.width(); ++x)
      if ((mask(x, y) = image(x, y) != 0) != 0) pixels.push_back({x, y});

  Segments found = {StatusOk, {}};
  std::uint64_t state = UINT64_MAX;  // the carry above the value
  while (!pixels.empty()) {
    // Multiply with carry: the low 32 bits are the random number and the high 32 bits the carry
    // for the next step. The largest product plus carry still fits in 64 bits.
    state = 4164903690 * (state & UINT32_MAX) + (state >> 32);
    // The last pixel takes the place of the drawn one, which decides what later draws find there.
    // `p` must be copied before, as `drawn` refers to the slot being overwritten.
    ImagePoint& drawn = pixels[(state & UINT32_MAX) % pixels.size()];
    const ImagePoint p = drawn;
    drawn = pixels.back();
    pixels.pop_back();
    // Pixels erased with an earlier segment remain in the list, and are dropped only here, after
    // using up a random number.
    if (mask(p.x, p.y) == 0) continue;

    // Starting one below the threshold lets a counter win when it reaches the threshold itself. On
    // equal counts the smallest angle stays, since only a higher count replaces it.
    int most = search.threshold - 1, best = -1;
    for (int angle = 0; angle < angles; ++angle)
      if (int* const count = vote(angle, p))
        if (++*count > most) most = *count, best = angle;
    if (best < 0) continue;

    // Steps of a whole pixel in one direction, and of a part of a pixel, in 65536ths, in the other.
    const float dx = -sines[best], dy = cosines[best];
    const bool alongX = std::fabs(dx) > std::fabs(dy);
    const int way = (alongX ? dx : dy) > 0 ? 1 : -1;
    // With dx = -1 and dy = 0.5, x falls by 1 and y grows by 32768 / 65536 at each step. The 32768
    // added in `at` rounds to the nearest pixel, and the shift rounds down, so a position just
    // outside becomes -1 rather than 0 and isInside refuses it.
    const std::int64_t part = static_cast<std::int64_t>((alongX ? dy : dx) * 65536 / std::fabs(alongX ? dx : dy));
    const auto at = [&](int i) -> ImagePoint {
      const int other = static_cast<int>(((alongX ? p.y : p.x) * 65536LL + 32768 + i * part) >> 16);
      return alongX ? ImagePoint{p.x + i * way, other} : ImagePoint{other, p.y + i * way};
    };
    const auto isInside = [&](ImagePoint q) {
      return q.x >= 0 && q.y >= 0 && q.x < mask.width() && q.y < mask.height();
    };
    int first = 0, last = 0;
    // Bridges up to `gap` empty pixels: with a gap of 2, pixels 1 and 2 may be empty if 3 is set,
    // but with 3 empty too the walk ends before 4.
    for (int i = 0; i - last <= search.gap + 1 && isInside(at(i)); ++i)
      if (mask(at(i).x, at(i).y) != 0) last = i;
    for (int i = 0; first - i <= search.gap + 1 && isInside(at(i)); --i)
      if (mask(at(i).x, at(i).y) != 0) first = i;
    const ImagePoint a = at(last), b = at(first);
    const bool isLong = std::max(std::abs(a.x - b.x), std::abs(a.y - b.y)) >= search.length;
    // Pixels of a short run are erased as well, but their votes stay. For a long one, each set
    // pixel takes a vote from its counters at all angles, even if it was never drawn.
    for (int i = first; i <= last; ++i) {
      std::uint8_t& cell = mask(at(i).x, at(i).y);
      for (int angle = 0; angle < angles && cell != 0 && isLong; ++angle)
        if (int* const count = vote(angle, at(i))) --*count;
      cell = 0;
    }
    if (!isLong) continue;
    // Checked only once a further long segment turns up, so a list that is exactly full still ends
    // with StatusOk.
    if (static_cast<int>(found.ends.size()) == 2 * search.room) {
      found.status = WarnLinesTruncated;
      break;
    }
    found.ends.insert(found.ends.end(), {a, b});
  }
  return found;
}

TEST(HoughProbLine, FollowsLinesThroughDrawnPixels) {
  for (const ImageSize size : {ImageSize{1, 1}, {7, 1}, {1, 9}, {20, 20}, {61, 33}, {76, 6}})
    for (const PolarPoint delta :
         {PolarPoint{1, 3.14159f / 180}, {0.7f, 0.05f}, {5.68f, 0.3f}, {300, 0.5f}, {55.76f, 3.03f}})
      for (const SegmentSearch& search :
           {SegmentSearch{delta, 1, 0, 0, 1000}, {delta, 5, 6, 2, 1000}, {delta, 9, 3, 1, 2}, {delta, 3, 30, 50, 0}})
        for (const int density : {0, 5, 60}) {
          SCOPED_TRACE(testing::Message()
                       << size.width << "x" << size.height << ", steps " << delta.rho << " and " << delta.theta
                       << ", threshold " << search.threshold << ", density " << density);
          std::mt19937 random(density);
          Image<std::uint8_t> image(size.width, size.height, 1, {.slack = 2});
          Fill(image, [&](int x, int y, int) {
            return (density > 0 && (y == 15 || 2 * x == 3 * y)) || static_cast<int>(random() % 100) < density;
          });
          const Segments found = FindSegments(image, search), expected = PlainSegments(image, search);
          EXPECT_EQ(found.status, expected.status);
          ASSERT_EQ(found.ends.size(), expected.ends.size());
          for (std::size_t i = 0; i < found.ends.size(); ++i)
            ASSERT_TRUE(found.ends[i].x == expected.ends[i].x && found.ends[i].y == expected.ends[i].y) << "end " << i;
        }
}

TEST(HoughProbLine, ChecksArgumentsInOrder) {
  int specBytes = 0, bytes = 0;
  const auto getSize = [&](ImageSize size, PolarPoint delta) {
    return ryxiHoughProbLineGetSize_8u_C1R(size, delta, &specBytes, &bytes);
  };
  EXPECT_EQ(ryxiHoughProbLineGetSize_8u_C1R({}, {}, &specBytes, nullptr), ErrNullPtr);
  EXPECT_EQ(getSize({1, 0}, {}), ErrSize);
  for (const PolarPoint delta : {PolarPoint{0, 1}, {1, 0}, {NAN, 1}, {1, NAN}, {1e-9f, 1}, {1, 1e-10f}}) {
    EXPECT_EQ(getSize({5, 4}, delta), ErrBadArg);
    EXPECT_EQ(ryxiHoughProbLineInit_8u32f_C1R({5, 4}, delta, 0, nullptr), ErrBadArg);
  }
  EXPECT_EQ(getSize({20000, 20000}, {1, 1}), ErrSizeTooLarge);
  EXPECT_EQ(specBytes, 0);
  EXPECT_EQ(getSize({5, 4}, {1, 1}), StatusOk);
  EXPECT_EQ(specBytes, 8 * 3 + 20);
  EXPECT_EQ(bytes, 9 * 20 + 4 * 19 * 4);
  EXPECT_EQ(ryxiHoughProbLineInit_8u32f_C1R({0, 4}, {1, 1}, 0, nullptr), ErrSize);
  EXPECT_EQ(ryxiHoughProbLineInit_8u32f_C1R({5, 4}, {1, 1}, 0, nullptr), ErrNullPtr);

  const WorkBuffer memory(specBytes), buffer(bytes);
  auto* const spec = reinterpret_cast<HoughProbSpec*>(memory.data());
  ASSERT_EQ(ryxiHoughProbLineInit_8u32f_C1R({5, 4}, {1, 1}, 0, spec), StatusOk);
  const Image<std::uint8_t> image(5, 4);
  ImagePoint ends[2];
  const auto find = [&](ImageSize size, int threshold, int length, int gap) {
    int count = -1;
    const Status status = ryxiHoughProbLine_8u32f_C1R(image.data(), 5, size, threshold, length, gap, ends, 1, &count,
                                                      buffer.data(), spec);
    // The image is blank, so success means 0 segments; a refused call must leave `count` alone.
    EXPECT_EQ(count, status == StatusOk ? 0 : -1);
    return status;
  };
  EXPECT_EQ(find({0, 4}, 0, 0, 0), ErrSize);
  EXPECT_EQ(find({5, 4}, 0, 0, 0), ErrBadArg);
  EXPECT_EQ(find({5, 4}, 1, -1, 0), ErrBadArg);
  EXPECT_EQ(find({5, 4}, 1, 0, -1), ErrBadArg);
  EXPECT_EQ(find({5, 4}, 1, 0, 0), StatusOk);
}

}  // namespace
