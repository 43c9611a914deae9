/*
 * Tests flood fills in three kinds: pixels equal to the seed, pixels within an interval around the
 * seed, and pixels within an interval around the neighbour they are reached from. TestFill runs a
 * fill on small random images and compares the picture and the reported component with those of
 * Spread, a simple search over neighbours. FilledFloats shows single rows as text for NaN,
 * infinities and odd intervals. The last tests cover argument checks and buffer sizes.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <random>
#include <string>
#include <type_traits>
#include <vector>

#include "ryxcv/segmentation.h"
#include "support/image.h"

namespace {

enum class Kind { Plain, Range, Gradient };

// Paints all that can be reached from the seed over pairs of neighbours that `joins(from, to)` accepts.
template <class T, class Joins>
ConnectedComponent Spread(Image<T>& image, ImagePoint seed, bool corners, const T* value, Joins joins) {
  const int width = image.width(), height = image.height();
  // Set as soon as a pixel enters the region, so none is listed twice and region.size() is the
  // area.
  std::vector<bool> joined(width * height);
  std::vector<ImagePoint> region = {seed};
  joined[seed.y * width + seed.x] = true;
  // The region is also the queue: the loop goes on as long as pixels are added. It uses an index
  // because push_back may move the elements, which would invalidate iterators.
  for (std::size_t i = 0; i < region.size(); ++i)
    for (int dy = -1; dy <= 1; ++dy)
      for (int dx = -1; dx <= 1; ++dx) {
        const ImagePoint from = region[i], to = {from.x + dx, from.y + dy};
        if (to.x < 0 || to.x >= width || to.y < 0 || to.y >= height || (dx != 0 && dy != 0 && !corners)) continue;
        if (joined[to.y * width + to.x] || !joins(&image(from.x, from.y), &image(to.x, to.y))) continue;
        joined[to.y * width + to.x] = true;
        region.push_back(to);
      }

  ImagePoint low = seed, high = seed;
  for (const ImagePoint p : region) {
    // Painting waits until the search is over. Painted earlier, a pixel would be compared by its
    // new value, and a gradient fill would go astray.
    std::copy_n(value, image.channels(), &image(p.x, p.y));
    low = {std::min(low.x, p.x), std::min(low.y, p.y)};
    high = {std::max(high.x, p.x), std::max(high.y, p.y)};
  }
  // The box includes both ends, hence the + 1: a region of only the seed is 1x1.
  ConnectedComponent component = {double(region.size()), {}, {low.x, low.y, high.x - low.x + 1, high.y - low.y + 1}};
  std::copy_n(value, image.channels(), component.value);
  return component;
}

// Compares fills of random images with a plain reading, in a buffer of just the size that the query answers.
template <class T, int kChannels, class Fill>
void TestFill(const char* name, Kind kind, bool corners, Fill fill) {
  using Argument = std::conditional_t<kChannels == 1, T, const T*>;
  const auto argument = [](const T* values) {
    if constexpr (kChannels == 1)
      return *values;
    else
      return values;
  };
  // A fixed seed gives the same images in every run, so a reported image number can be looked up
  // again.
  std::mt19937 random(1);
  for (int i = 0; i < 60; ++i) {
    // Every third image may be up to 50 wide; the rest stay at 8 or less, where edges and corners
    // are met often.
    const int width = 1 + random() % (i % 3 == 0 ? 50 : 8), height = 1 + random() % 8;
    SCOPED_TRACE(testing::Message() << name << ", image " << i << " of " << width << "x" << height);
    const ImageSize size = {width, height};
    Image<T> image(width, height, kChannels, {.slack = i % 2 * static_cast<int>(sizeof(T)), .misalignment = i % 16});
    // Few values, some at the end of the type's range, where intervals are cut off.
    const T base = std::is_integral_v<T> && i % 4 == 0 ? std::numeric_limits<T>::max() - 3 : 0;
    FillRandom(image, base, base + (i % 5 == 0 ? 3 : 1), i);
    Image<T> expected(width, height, kChannels);
    ::Fill(expected, [&](int x, int y, int c) { return image(x, y, c); });

    const ImagePoint seed = {static_cast<int>(random() % width), static_cast<int>(random() % height)};
    T value[kChannels], down[kChannels], up[kChannels], start[kChannels];
    for (int c = 0; c < kChannels; ++c) {
      value[c] = static_cast<T>(base + random() % 4);
      // The limits are small enough to matter among values that differ by at most 3. Near the end
      // of a type they overshoot: a start of 255 and an `up` of 2 reach 257.
      down[c] = static_cast<T>(random() % 2);
      up[c] = static_cast<T>(random() % 3);
      start[c] = image(seed.x, seed.y, c);
    }
    int bytes = 0;
    (kind == Kind::Gradient ? ryxiFloodFillGetSize_Grad : ryxiFloodFillGetSize)(size, &bytes);
    const WorkBuffer buffer(bytes);
    // The area of -1 cannot come from a fill, so it shows whether the component was written.
    ConnectedComponent component = {-1, {}, {}};
    Status status = ErrGeneric;
    // Plain fills take no `down` and `up`. Testing what `fill` can be called with picks the right
    // call at compile time, so one template serves all kinds.
    if constexpr (std::is_invocable_v<Fill, T*, int, ImageSize, ImagePoint, Argument, ConnectedComponent*,
                                      std::uint8_t*>)
      status = fill(image.data(), image.step(), size, seed, argument(value), &component, buffer.data());
    else
      status = fill(image.data(), image.step(), size, seed, argument(value), argument(down), argument(up), &component,
                    buffer.data());
    ASSERT_EQ(status, StatusOk);

    // When the seed already has the new value, a plain fill does nothing at all and leaves the
    // component as it was. `expected` then stays the unchanged copy.
    if (kind == Kind::Plain && std::equal(value, value + kChannels, start)) {
      EXPECT_EQ(component.area, -1);
    } else {
      // A pixel joins only if every channel lies in its interval. The limits are calculated in
      // double, where 255 + 2 does not wrap around as it would in a byte.
      const ConnectedComponent plain = Spread(expected, seed, corners, value, [&](const T* from, const T* to) {
        bool joins = true;
        for (int c = 0; c < kChannels; ++c) {
          // This is all that sets the kinds apart: a gradient measures from the neighbour and can
          // drift far from the seed, while the others always measure from the seed.
          const double origin = kind == Kind::Gradient ? from[c] : start[c];
          joins &= to[c] >= origin - (kind == Kind::Plain ? 0 : down[c]);
          joins &= to[c] <= origin + (kind == Kind::Plain ? 0 : up[c]);
        }
        return joins;
      });
      // Compares bytes, so the entries of `value` beyond the last channel count too. Both sides
      // start them at zero.
      EXPECT_EQ(std::memcmp(&component, &plain, 48), 0);
    }
    ExpectSame(image, expected);
    if (testing::Test::HasFailure()) return;
  }
}

// Also passes the name of the function as text, which the trace prints when an image fails.
#define TEST_FILL(kind, corners, T, channels, fill) TestFill<T, channels>(#fill, Kind::kind, corners, fill)

TEST(FloodFill, PaintsPixelsOfOneValue) {
  TEST_FILL(Plain, false, std::uint8_t, 1, ryxiFloodFill_4Con_8u_C1IR);
  TEST_FILL(Plain, false, std::uint8_t, 3, ryxiFloodFill_4Con_8u_C3IR);
  TEST_FILL(Plain, false, std::uint16_t, 1, ryxiFloodFill_4Con_16u_C1IR);
  TEST_FILL(Plain, false, std::uint16_t, 3, ryxiFloodFill_4Con_16u_C3IR);
  TEST_FILL(Plain, false, std::int32_t, 1, ryxiFloodFill_4Con_32s_C1IR);
  TEST_FILL(Plain, false, float, 1, ryxiFloodFill_4Con_32f_C1IR);
  TEST_FILL(Plain, false, float, 3, ryxiFloodFill_4Con_32f_C3IR);
  TEST_FILL(Plain, true, std::uint8_t, 1, ryxiFloodFill_8Con_8u_C1IR);
  TEST_FILL(Plain, true, std::uint8_t, 3, ryxiFloodFill_8Con_8u_C3IR);
  TEST_FILL(Plain, true, std::uint16_t, 1, ryxiFloodFill_8Con_16u_C1IR);
  TEST_FILL(Plain, true, std::uint16_t, 3, ryxiFloodFill_8Con_16u_C3IR);
  TEST_FILL(Plain, true, std::int32_t, 1, ryxiFloodFill_8Con_32s_C1IR);
  TEST_FILL(Plain, true, float, 1, ryxiFloodFill_8Con_32f_C1IR);
  TEST_FILL(Plain, true, float, 3, ryxiFloodFill_8Con_32f_C3IR);
}

TEST(FloodFill, PaintsPixelsOfAnInterval) {
  TEST_FILL(Range, false, std::uint8_t, 1, ryxiFloodFill_Range4Con_8u_C1IR);
  TEST_FILL(Range, false, std::uint8_t, 3, ryxiFloodFill_Range4Con_8u_C3IR);
  TEST_FILL(Range, false, std::uint16_t, 1, ryxiFloodFill_Range4Con_16u_C1IR);
  TEST_FILL(Range, false, std::uint16_t, 3, ryxiFloodFill_Range4Con_16u_C3IR);
  TEST_FILL(Range, false, float, 1, ryxiFloodFill_Range4Con_32f_C1IR);
  TEST_FILL(Range, false, float, 3, ryxiFloodFill_Range4Con_32f_C3IR);
  TEST_FILL(Range, true, std::uint8_t, 1, ryxiFloodFill_Range8Con_8u_C1IR);
  TEST_FILL(Range, true, std::uint8_t, 3, ryxiFloodFill_Range8Con_8u_C3IR);
  TEST_FILL(Range, true, std::uint16_t, 1, ryxiFloodFill_Range8Con_16u_C1IR);
  TEST_FILL(Range, true, std::uint16_t, 3, ryxiFloodFill_Range8Con_16u_C3IR);
  TEST_FILL(Range, true, float, 1, ryxiFloodFill_Range8Con_32f_C1IR);
  TEST_FILL(Range, true, float, 3, ryxiFloodFill_Range8Con_32f_C3IR);
}

TEST(FloodFill, FollowsSlowChanges) {
  TEST_FILL(Gradient, false, std::uint8_t, 1, ryxiFloodFill_Grad4Con_8u_C1IR);
  TEST_FILL(Gradient, false, std::uint8_t, 3, ryxiFloodFill_Grad4Con_8u_C3IR);
  TEST_FILL(Gradient, false, std::uint16_t, 1, ryxiFloodFill_Grad4Con_16u_C1IR);
  TEST_FILL(Gradient, false, std::uint16_t, 3, ryxiFloodFill_Grad4Con_16u_C3IR);
  TEST_FILL(Gradient, false, float, 1, ryxiFloodFill_Grad4Con_32f_C1IR);
  TEST_FILL(Gradient, false, float, 3, ryxiFloodFill_Grad4Con_32f_C3IR);
  TEST_FILL(Gradient, true, std::uint8_t, 1, ryxiFloodFill_Grad8Con_8u_C1IR);
  TEST_FILL(Gradient, true, std::uint8_t, 3, ryxiFloodFill_Grad8Con_8u_C3IR);
  TEST_FILL(Gradient, true, std::uint16_t, 1, ryxiFloodFill_Grad8Con_16u_C1IR);
  TEST_FILL(Gradient, true, std::uint16_t, 3, ryxiFloodFill_Grad8Con_16u_C3IR);
  TEST_FILL(Gradient, true, float, 1, ryxiFloodFill_Grad8Con_32f_C1IR);
  TEST_FILL(Gradient, true, float, 3, ryxiFloodFill_Grad8Con_32f_C3IR);
}

// One row of floats, filled from x. Tells which pixels have joined.
std::string FilledFloats(std::vector<float> row, int x, Kind kind, float down, float up) {
  // The status is not looked at. The test reads the row alone, so inputs must not contain 77, the
  // colour that marks a joined pixel.
  const ImageSize size = {static_cast<int>(row.size()), 1};
  const WorkBuffer buffer(2000);
  const int step = size.width * static_cast<int>(sizeof(float));
  ConnectedComponent component;
  if (kind == Kind::Plain)
    ryxiFloodFill_4Con_32f_C1IR(row.data(), step, size, {x, 0}, 77, &component, buffer.data());
  else
    (kind == Kind::Range ? ryxiFloodFill_Range4Con_32f_C1IR : ryxiFloodFill_Grad4Con_32f_C1IR)(
        row.data(), step, size, {x, 0}, 77, down, up, &component, buffer.data());
  std::string joined;
  for (const float value : row) joined += value == 77 ? '#' : '.';
  return joined;
}

TEST(FloodFill, HandlesSpecialFloats) {
  const float nan = NAN, infinity = INFINITY;
  // Negative zero equals zero, so it joins.
  EXPECT_EQ(FilledFloats({0, -0.0f, 0, 1}, 0, Kind::Plain, 0, 0), "###.");
  // NaN equals nothing, not even another NaN. The seed is still painted, because it is never
  // compared.
  EXPECT_EQ(FilledFloats({nan, nan, nan}, 1, Kind::Plain, 0, 0), ".#.");
  EXPECT_EQ(FilledFloats({nan, nan, nan}, 1, Kind::Range, 9, 9), ".#.");
  // The NaN does not join and also cuts off the 1 behind it, although that lies in the interval.
  EXPECT_EQ(FilledFloats({1, nan, 1}, 0, Kind::Range, 9, 9), "#..");
  // A negative `down` moves the lower limit above the seed: 1 - (-1) = 2 up to 1 + 2 = 3. The
  // first pixel, a 1 like the seed, stays out.
  EXPECT_EQ(FilledFloats({1, 1, 2, 3, 4}, 1, Kind::Range, -1, 2), ".###.");  // the seed, and 2 to 3
  // With a 2 in front, that pixel lies in the interval and joins.
  EXPECT_EQ(FilledFloats({2, 1, 2, 3, 4}, 1, Kind::Range, -1, 2), "####.");
  EXPECT_EQ(FilledFloats({9, 1, nan, 1, 9}, 1, Kind::Gradient, 1, 1), ".#...");
  // A comparison with a NaN limit is false, so not even equal neighbours join.
  EXPECT_EQ(FilledFloats({1, 1, 1}, 1, Kind::Gradient, nan, 1), ".#.");
  EXPECT_EQ(FilledFloats({9, 1, 50}, 1, Kind::Gradient, infinity, infinity), "###");
  // Going left drops by 5, more than the 1 allowed, while any rise is accepted. The next line is
  // the reverse.
  EXPECT_EQ(FilledFloats({0, 5, 10, 15, 20}, 3, Kind::Gradient, 1, infinity), "...##");
  EXPECT_EQ(FilledFloats({0, 5, 10, 15, 20}, 3, Kind::Gradient, 1e9f, 1), "####.");
  // Infinity minus 1 is still infinity, so equal infinities join; 9 and negative infinity lie
  // outside.
  EXPECT_EQ(FilledFloats({9, infinity, infinity, -infinity}, 1, Kind::Gradient, 1, 1), ".##.");
}

// A row of 3 pixels with 3 channels of 2 bytes takes 18 bytes, so 17 is too short and 19 is no
// multiple of the element size. Cases with several faults show the order: size, step, multiple,
// then seed.
TEST(FloodFill, ChecksArguments) {
  std::uint16_t image[27] = {};
  const std::uint16_t values[3] = {1, 1, 1};
  const WorkBuffer buffer(400);
  ConnectedComponent component;
  struct Case {
    int step;
    ImageSize size;
    ImagePoint seed;
    Status status;
  };
  // The step fits the width, so the number of pixels, 1 << 30, is what gets refused. That must
  // happen before any access, as the array holds only nine pixels.
  const int large = 1 << 15;
  for (const Case& c :
       {Case{18, {3, 3}, {2, 2}, StatusOk}, Case{17, {0, 3}, {3, 3}, ErrSize}, Case{17, {3, 0}, {3, 3}, ErrSize},
        Case{17, {3, 3}, {3, 3}, ErrStep}, Case{19, {3, 3}, {3, 3}, ErrStepMultiple},
        Case{18, {3, 3}, {3, 0}, ErrOutOfRange}, Case{18, {3, 3}, {0, -1}, ErrOutOfRange},
        Case{18, {3, 3}, {-1, 0}, ErrOutOfRange}, Case{18, {3, 3}, {0, 3}, ErrOutOfRange},
        Case{6 * large, {large, large}, {0, 0}, ErrSizeTooLarge}}) {
    EXPECT_EQ(ryxiFloodFill_8Con_16u_C3IR(image, c.step, c.size, c.seed, values, &component, buffer.data()), c.status);
    EXPECT_EQ(ryxiFloodFill_Range4Con_16u_C3IR(image, c.step, c.size, c.seed, values, values, values, &component,
                                               buffer.data()),
              c.status);
    EXPECT_EQ(ryxiFloodFill_Grad4Con_16u_C3IR(image, c.step, c.size, c.seed, values, values, values, &component,
                                              buffer.data()),
              c.status);
  }
  // Empty sizes and a step of 0 come along in these three calls, yet the missing pointer is
  // reported first.
  EXPECT_EQ(ryxiFloodFill_8Con_16u_C3IR(image, 0, {}, {}, values, nullptr, buffer.data()), ErrNullPtr);
  EXPECT_EQ(ryxiFloodFill_8Con_16u_C3IR(image, 0, {}, {}, nullptr, &component, buffer.data()), ErrNullPtr);
  EXPECT_EQ(ryxiFloodFill_Range4Con_16u_C3IR(image, 0, {}, {}, values, values, nullptr, &component, buffer.data()),
            ErrNullPtr);

  float floats[3] = {};
  // Gradient fills refuse negative limits, unlike the interval fills above, which accept a `down`
  // of -1.
  EXPECT_EQ(ryxiFloodFill_Grad4Con_32f_C1IR(floats, 4, {1, 1}, {}, 0, -1, 0, &component, buffer.data()), ErrOutOfRange);
  EXPECT_EQ(ryxiFloodFill_Grad4Con_32f_C1IR(floats, 4, {1, 1}, {}, 0, 0, -1, &component, buffer.data()), ErrOutOfRange);
  // Negative zero is not less than zero and passes.
  EXPECT_EQ(ryxiFloodFill_Grad4Con_32f_C1IR(floats, 4, {1, 1}, {}, 0, -0.0f, 0, &component, buffer.data()), StatusOk);
}

TEST(FloodFill, TellsBufferSizes) {
  int size = 0;
  EXPECT_EQ(ryxiFloodFillGetSize({1, 1}, &size), StatusOk);
  EXPECT_EQ(size, 38);
  EXPECT_EQ(ryxiFloodFillGetSize_Grad({4, 4}, &size), StatusOk);
  EXPECT_EQ(size, 356);
  // Both queries must check alike: the pointer before the size, and then whether the buffer can be
  // counted.
  for (const auto query : {ryxiFloodFillGetSize, ryxiFloodFillGetSize_Grad}) {
    EXPECT_EQ(query({0, 1}, nullptr), ErrNullPtr);
    EXPECT_EQ(query({1, 0}, &size), ErrSize);
    EXPECT_EQ(query({20000, 20000}, &size), ErrSizeTooLarge);
    // Still the answer of the last successful query, since failing ones leave it alone.
    EXPECT_EQ(size, 356);
  }
}

}  // namespace
