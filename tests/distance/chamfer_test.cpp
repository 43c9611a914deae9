/*
 * Checks distance transforms, which give each pixel the cost of the cheapest way to a zero pixel.
 * Two models supply expected images: ExpectedWays searches until nothing improves and serves
 * metrics of whole numbers, and ExpectedPasses imitates a forward and a backward pass in float,
 * where the order of additions decides the last bits. Special cases have literal results. The
 * remaining tests check which argument error comes first and which metrics are suggested.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <limits>

#include "ryxcv/distance.h"
#include "support/image.h"

namespace {

// Costs of a straight, a diagonal and a knight's step. Where only two are listed, the third is 0.
template <class T>
using Metric = std::array<std::conditional_t<std::is_same_v<T, float>, float, std::int32_t>, 3>;
template <class T>
using Transform = Status(RYXCV_CALL*)(const std::uint8_t*, int, T*, int, ImageSize,
                                      const typename Metric<T>::value_type*);

template <class T>
constexpr T kFar = std::numeric_limits<T>::max();

// Zero pixels among others; none where `density` is 0.
void Scatter(Image<std::uint8_t>& image, int density, unsigned seed) {
  std::mt19937 random(seed);
  Fill(image, [&](int, int, int) { return static_cast<int>(random() % 100) < density ? 0 : 1 + random() % 255; });
}

// The cheapest way from a zero pixel, with steps as long as the mask allows.
template <class T>
Image<T>& ExpectedWays(const Image<std::uint8_t>& source, const Metric<T>& metric, int reach, Image<T>& result) {
  Fill(result, [&](int x, int y, int) { return source(x, y) == 0 ? T{0} : kFar<T>; });
  const auto cost = [&](int dx, int dy) {
    return static_cast<double>(metric[dx * dx + dy * dy == 5 ? 2 : dx * dy != 0]);
  };
  // A way may improve through pixels visited later, so the sweeps repeat until one changes
  // nothing. Values only fall, so this ends.
  for (bool changed = true; changed;) {
    changed = false;
    for (int y = 0; y < source.height(); ++y)
      for (int x = 0; x < source.width(); ++x)
        for (int v = std::max(y - reach, 0); v <= std::min(y + reach, source.height() - 1); ++v)
          for (int u = std::max(x - reach, 0); u <= std::min(x + reach, source.width() - 1); ++u) {
            const int square = (u - x) * (u - x) + (v - y) * (v - y);
            if (square != 1 && square != 2 && square != 5) continue;
            // The sum is a double and cannot wrap in T. From an unreached byte at 255 a step of 1
            // gives 256, which is no improvement, and a cost of 300 leaves 255, so the model
            // saturates.
            const double way = result(u, v) + cost(u - x, v - y);
            if (way >= result(x, y)) continue;
            result(x, y) = static_cast<T>(way);
            changed = true;
          }
  }
  return result;
}

template <class T>
void TestWays(Transform<T> transform, int reach, std::initializer_list<Metric<T>> metrics) {
  // The seed counts the sizes over all metrics and also steers the guard side, the density, a
  // forced zero pixel and the slack.
  unsigned seed = 0;
  for (const Metric<T>& metric : metrics)
    for (const int width : {1, 2, 3, 4, 7, 9, 16, 18, 23, 40})
      for (const int height : {1, 2, 3, 5, 9}) {
        SCOPED_TRACE(testing::Message() << width << "x" << height << ", metric " << metric[0] << ", " << metric[1]
                                        << ", " << metric[2]);
        ++seed;
        Image<std::uint8_t> source(width, height, 1, {.guard = seed % 2 ? Guard::After : Guard::Before});
        Scatter(source, std::array{0, 2, 5, 30}[seed % 4], seed);
        // With seed 12 the density is 0 and the last pixel is the only zero, so distances have to
        // travel back through the whole image. With seed 4 there is no zero pixel at all.
        if (seed % 3 == 0) source(seed % 2 ? 0 : width - 1, height - 1) = 0;
        Image<T> result(width, height, 1, {.slack = static_cast<int>(seed % 3 * sizeof(T)), .misalignment = 1});
        ASSERT_EQ(transform(source.data(), source.step(), result.data(), result.step(), result.size(), metric.data()),
                  StatusOk);
        Image<T> expected(width, height);
        // The model reads the source, so it has to run before the in-place call below overwrites
        // it.
        ExpectSame(result, ExpectedWays(source, metric, reach, expected));
        if constexpr (sizeof(T) == 1) {
          const auto inPlace = reach == 1 ? ryxiDistanceTransform_3x3_8u_C1IR : ryxiDistanceTransform_5x5_8u_C1IR;
          ASSERT_EQ(inPlace(source.data(), source.step(), source.size(), metric.data()), StatusOk);
          ExpectSame(source, expected);
        }
        if (testing::Test::HasFailure()) return;
      }
}

TEST(Chamfer, FindsTheCheapestWay) {
  // {40, 50} reaches 255 after a few steps, and {300, 300} exceeds a byte with a single one. In
  // {3, 2} the diagonal step is cheaper than the straight one.
  TestWays<std::uint8_t>(ryxiDistanceTransform_3x3_8u_C1R, 1, {{1, 1}, {1, 2}, {2, 3}, {3, 2}, {40, 50}, {300, 300}});
  TestWays<std::uint16_t>(ryxiDistanceTransform_3x3_8u16u_C1R, 1, {{1, 1}, {2, 3}, {3, 2}, {9000, 12000}});
  TestWays<float>(ryxiDistanceTransform_3x3_8u32f_C1R, 1, {{1, 1}, {1, 2}, {2, 3}, {3, 2}});
  // By cases: as with 3x3, two passes, any other metric.
  TestWays<std::uint8_t>(ryxiDistanceTransform_5x5_8u_C1R, 2,
                         {{1, 2, 3}, {5, 7, 11}, {300, 420, 690}, {1, 1, 1}, {12, 8, 2}, {256, 300, 400}});
  TestWays<std::uint16_t>(ryxiDistanceTransform_5x5_8u16u_C1R, 2, {{1, 1, 2}, {5, 7, 11}, {2, 10, 5}, {12, 8, 2}});
  TestWays<float>(ryxiDistanceTransform_5x5_8u32f_C1R, 2, {{1, 2, 3}, {5, 7, 11}, {1, 1, 1}, {2, 10, 5}, {12, 8, 2}});
}

// Four rows are relaxed as one strip, whose costs are a little lower.
TEST(Chamfer, KeepsTheDistancesOfFourRows) {
  // Only the top left pixel is zero. ExpectedWays would not match here: pixel (1, 1) gets 4,
  // although its cheapest real way is one diagonal step of 8.
  constexpr std::array<std::uint8_t, 16> kSource = {0, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1};
  constexpr std::array<std::uint8_t, 16> kExpected = {0, 6, 4, 6, 6, 4, 2, 4, 4, 2, 8, 6, 6, 4, 6, 4};
  std::array<std::uint8_t, 16> result;
  constexpr std::int32_t kMetric[] = {12, 8, 2};
  EXPECT_EQ(ryxiDistanceTransform_5x5_8u_C1R(kSource.data(), 4, result.data(), 4, {4, 4}, kMetric), StatusOk);
  EXPECT_EQ(result, kExpected);
}

// Small images take steps over two pixels, which round less often than two steps.
TEST(Chamfer, CrossesTwoPixelsOfASingleRow) {
  Image<std::uint8_t> source(16, 1);
  Fill(source, [](int x, int, int) { return x; });
  Image<float> result(16, 1);
  constexpr float kMetric[] = {1.1f, 1.54f, 2.41659f};
  EXPECT_EQ(ryxiDistanceTransform_5x5_8u32f_C1R(source.data(), 16, result.data(), 64, {16, 1}, kMetric), StatusOk);
  EXPECT_EQ(result(9, 0), 9.89999962f);
}

// ---- Floats round. Which of them are summed one by one, and which in groups of four, is part of the result.

struct Step {
  // cost is an index into the metric, not the cost itself.
  int dx, dy, cost;
};

// The forward pass takes the steps as they are, the backward pass their mirror images. The first one is to the side.
void ExpectedPasses(const Image<std::uint8_t>& source, const Metric<float>& metric, const std::vector<Step>& steps,
                    int reach, bool crossTwo, Image<float>& result) {
  const int width = source.width(), height = source.height();
  // Lowers `nearest` by way of the neighbours from step `first` on. A `way` of -1 mirrors the
  // offsets, and neighbours outside the image are skipped.
  const auto taken = [&](int x, int y, int way, std::size_t first, float nearest) {
    for (std::size_t i = first; i < steps.size(); ++i) {
      const int u = x + way * steps[i].dx, v = y + way * steps[i].dy;
      if (0 <= u && u < width && 0 <= v && v < height)
        nearest = std::min(nearest, result(u, v) + metric[steps[i].cost]);
    }
    return nearest;
  };
  // Built by repeated addition, because three + one can differ from 4 * one in the last bit.
  const float one = metric[0], two = one + one, three = two + one, four = three + one,
              costs[] = {0, one, two, three, four};
  for (int y = 0; y < height; ++y) {
    const bool last = crossTwo && y == height - 1;
    for (int x = 0; x < width; ++x) {
      // Groups of four start at multiples of 4. The first rows, the first group, groups too near
      // the right edge and, with crossTwo, the last row are done pixel by pixel. At width 31 and
      // reach 2, pixels 24 to 27 still form a group, as 27 < 29, while 28 to 30 are single.
      const int group = x / 4 * 4, place = x % 4;
      if (y < std::max(reach, 1) || last || x < 4 || group + 3 >= width - reach) {
        result(x, y) = taken(x, y, 1, 0, kFar<float>);
        if (last && y > 0 && x > 1)
          result(x, y) = std::min(result(x, y), result(x - 2, y) + (metric[1] < one ? metric[1] + metric[1] : two));
      } else {
        // Within a group, the way from the left comes from the last pixel before the group in one
        // addition: pixel 6 has place 2 and adds three to the result at 3. Starting at step 1
        // leaves out the step to the side.
        result(x, y) = taken(x, y, 1, 1, result(group - 1, y) + costs[place + 1]);
        // From a zero pixel inside the group the distance is the bare multiple, with no further
        // addition.
        for (int i = 0; i < place; ++i)
          if (source(group + i, y) == 0) result(x, y) = std::min(result(x, y), costs[place - i]);
      }
      if (source(x, y) == 0) result(x, y) = 0;
    }
  }
  for (int y = height - 1; y >= 0; --y)
    for (int x = width - 1; x >= 0; --x) {
      // The backward pass starts from the forward result and has no groups. Its mirrored
      // neighbours are already finished in this order.
      result(x, y) = taken(x, y, -1, 0, result(x, y));
      if (crossTwo && y == height - 1 && y > 0 && x < width - 2 && metric[1] < one)
        result(x, y) = std::min(result(x, y), result(x + 2, y) + (metric[1] + metric[1]));
    }
}

TEST(Chamfer, RoundsFloatsInOrder) {
  struct Case {
    Transform<float> transform;
    Metric<float> metric;
    std::vector<Step> steps;
    int reach;
    bool crossTwo;
  };
  // With costs 0.3 and 0.6 a diagonal step is no cheaper than two straight ones, so only straight
  // steps are expected.
  const std::vector<Step> cross = {{-1, 0, 0}, {0, -1, 0}};
  const std::vector<Step> mask3x3 = {{-1, 0, 0}, {0, -1, 0}, {-1, -1, 1}, {1, -1, 1}};
  std::vector<Step> mask5x5 = mask3x3;
  mask5x5.insert(mask5x5.end(), {{-2, -1, 2}, {2, -1, 2}, {-1, -2, 2}, {1, -2, 2}});
  for (const Case& c : {
           Case{ryxiDistanceTransform_3x3_8u32f_C1R, {0.3f, 0.6f}, cross, 0, false},
           Case{ryxiDistanceTransform_3x3_8u32f_C1R, {0.955f, 1.3693f}, mask3x3, 1, true},
           Case{ryxiDistanceTransform_3x3_8u32f_C1R, {1.3f, 0.82f}, mask3x3, 1, true},
           Case{ryxiDistanceTransform_5x5_8u32f_C1R, {0.3f, 0.42f, 0.65907f}, mask5x5, 2, false},
       })
    for (const ImageSize size : {ImageSize{4, 5}, {8, 4}, {9, 7}, {10, 9}, {31, 4}, {150, 8}, {321, 7}}) {
      SCOPED_TRACE(testing::Message() << size.width << "x" << size.height << ", metric " << c.metric[0]);
      Image<std::uint8_t> source(size.width, size.height);
      Scatter(source, 2, size.width);
      // At a density of 2 percent a small image could have no zero pixel, so one is set.
      source(size.width / 2, 1) = 0;
      Image<float> result(size.width, size.height), expected(size.width, size.height);
      ASSERT_EQ(c.transform(source.data(), source.step(), result.data(), result.step(), size, c.metric.data()),
                StatusOk);
      ExpectedPasses(source, c.metric, c.steps, c.reach, c.crossTwo, expected);
      ExpectSame(result, expected);
    }
}

// A knight's move that costs almost as much as a straight and a diagonal step counts as useless.
TEST(Chamfer, ToleratesRoundedMetrics) {
  Image<std::uint8_t> source(9, 9);
  Fill(source, [](int x, int y, int) { return x + y; });
  Image<float> by3x3(9, 9), by5x5(9, 9);
  // These are three adjacent floats near 1 + 1.4. Pixel (2, 1) is one knight's step from the only
  // zero pixel, and only the lowest cost makes the two masks differ there.
  for (const float knight : {2.4000001f, 2.39999986f, 2.39999962f}) {
    const float metric[] = {1, 1.4f, knight};
    ryxiDistanceTransform_3x3_8u32f_C1R(source.data(), 9, by3x3.data(), 36, {9, 9}, metric);
    ryxiDistanceTransform_5x5_8u32f_C1R(source.data(), 9, by5x5.data(), 36, {9, 9}, metric);
    EXPECT_EQ(by5x5(2, 1) == by3x3(2, 1), knight != 2.39999962f);
  }
}

TEST(Chamfer, ChecksArgumentsInOrder) {
  struct Case {
    ImageSize size;
    int srcStep, dstStep, cost;
    Status bytes, words, floats;
  };
  const Image<std::uint8_t> source(10, 4);
  Image<float> result(10, 4);
  // The cases go through the checks in order: size, step length, step multiple, cost. Step 19 is
  // enough for ten bytes but not for ten 16-bit values, and 42 is even but no multiple of 4. At
  // width 2^30, four bytes per pixel make 2^32, which is 0 in 32 bits, and a result step of 0 must
  // still be refused.
  for (const Case& c : {
           Case{{10, 0}, 9, 9, 0, ErrSize, ErrSize, ErrSize},
           Case{{0, 4}, -1, 9, 0, ErrSize, ErrSize, ErrSize},
           Case{{10, 4}, 9, 40, 0, ErrStep, ErrStep, ErrStep},
           Case{{10, 4}, 10, 9, 0, ErrStep, ErrStep, ErrStep},
           Case{{10, 4}, 10, 19, 0, ErrMetric, ErrStep, ErrStep},
           Case{{1 << 30, 4}, 1 << 30, 0, 0, ErrStep, ErrStep, ErrStep},
           Case{{10, 4}, 10, 41, 0, ErrMetric, ErrStepMultiple, ErrStepMultiple},
           Case{{10, 4}, 10, 42, 0, ErrMetric, ErrMetric, ErrStepMultiple},
           Case{{10, 4}, 10, 40, 0, ErrMetric, ErrMetric, ErrMetric},
           Case{{10, 4}, 10, 40, 1, StatusOk, StatusOk, StatusOk},
       }) {
    SCOPED_TRACE(testing::Message() << c.size.width << "x" << c.size.height << ", steps " << c.srcStep << ", "
                                    << c.dstStep << ", cost " << c.cost);
    const auto call = [&]<class T>(Transform<T> transform, int last) {
      Metric<T> metric = {1, 1, 1};
      metric[last] = static_cast<typename Metric<T>::value_type>(c.cost);
      // The float image lends its memory to each result type, as its 40-byte rows hold ten pixels
      // of any of them.
      return transform(source.data(), c.srcStep, reinterpret_cast<T*>(result.data()), c.dstStep, c.size, metric.data());
    };
    EXPECT_EQ(call(ryxiDistanceTransform_3x3_8u_C1R, 1), c.bytes);
    EXPECT_EQ(call(ryxiDistanceTransform_5x5_8u_C1R, 2), c.bytes);
    EXPECT_EQ(call(ryxiDistanceTransform_3x3_8u16u_C1R, 0), c.words);
    EXPECT_EQ(call(ryxiDistanceTransform_5x5_8u32f_C1R, 2), c.floats);
  }
  EXPECT_EQ(ryxiDistanceTransform_5x5_8u32f_C1R(source.data(), 0, result.data(), 0, {}, nullptr), ErrNullPtr);
}

TEST(Chamfer, SuggestsMetrics) {
  const auto floats = [](int mask) {
    // The -1 values show what is written: a 3x3 mask sets two costs and leaves the third.
    Metric<float> metric = {-1, -1, -1};
    EXPECT_EQ(ryxiGetDistanceTransformMask(mask, metric.data()), StatusOk);
    return metric;
  };
  EXPECT_EQ(floats(30), (Metric<float>{1, 1, -1}));
  EXPECT_EQ(floats(31), (Metric<float>{1, 2, -1}));
  EXPECT_EQ(floats(32), (Metric<float>{0.955f, 1.3693f, -1}));
  EXPECT_EQ(floats(50), (Metric<float>{1, 1, 2}));
  EXPECT_EQ(floats(51), (Metric<float>{1, 2, 3}));
  EXPECT_EQ(floats(52), (Metric<float>{1, 1.4f, 2.1969f}));
  Metric<int> integers = {-1, -1, -1};
  EXPECT_EQ(ryxiGetDistanceTransformMask_32s(3, NormCodeInf, integers.data()), StatusOk);
  EXPECT_EQ(integers, (Metric<int>{1, 1, -1}));
  EXPECT_EQ(ryxiGetDistanceTransformMask_32s(3, NormCodeL2, integers.data()), StatusOk);
  EXPECT_EQ(integers, (Metric<int>{2, 3, -1}));
  EXPECT_EQ(ryxiGetDistanceTransformMask_32s(5, NormCodeL2, integers.data()), StatusOk);
  EXPECT_EQ(integers, (Metric<int>{5, 7, 11}));

  Metric<float> metric;
  // The last digit is checked first, then the pointer, then the mask size in the tens. -31 ends in
  // -1 and is a bad argument, while -30 ends in a valid 0 and fails by its size.
  EXPECT_EQ(ryxiGetDistanceTransformMask(33, nullptr), ErrBadArg);
  EXPECT_EQ(ryxiGetDistanceTransformMask(-31, nullptr), ErrBadArg);
  EXPECT_EQ(ryxiGetDistanceTransformMask(31, nullptr), ErrNullPtr);
  EXPECT_EQ(ryxiGetDistanceTransformMask(40, metric.data()), ErrSize);
  EXPECT_EQ(ryxiGetDistanceTransformMask(-30, metric.data()), ErrSize);
  EXPECT_EQ(ryxiGetDistanceTransformMask_32f(4, 7, metric.data()), ErrSize);
  EXPECT_EQ(ryxiGetDistanceTransformMask_32f(5, 3, metric.data()), ErrBadArg);
}

}  // namespace
