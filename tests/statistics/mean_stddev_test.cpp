/*
 * Tests mean and standard deviation, with and without a mask, by exact comparison. Integers are
 * summed plainly in double, but the result for floats depends on the order of additions, so
 * PlainSums and PlainDistances replay that order in scalar code. TestFloats first derives both
 * results from the sums and goes over the pixels a second time where the deviation is small
 * against the mean. The remaining tests cover the masked mean alone, unselected NaNs, sums too
 * large for narrow types and the order of argument checks.
 */
#include <gtest/gtest.h>

#include <limits>
#include <vector>

#include "core/memory.h"
#include "ryxcv/statistics.h"
#include "sample.h"

using namespace ryxcv;

namespace {

const Layouts<std::uint8_t, double, double> kMeanStdDev8u = {ryxiMean_StdDev_8u_C1R, ryxiMean_StdDev_8u_C3CR,
                                                             ryxiMean_StdDev_8u_C1MR, ryxiMean_StdDev_8u_C3CMR};
const Layouts<std::uint16_t, double, double> kMeanStdDev16u = {ryxiMean_StdDev_16u_C1R, ryxiMean_StdDev_16u_C3CR,
                                                               ryxiMean_StdDev_16u_C1MR, ryxiMean_StdDev_16u_C3CMR};
const Layouts<float, double, double> kMeanStdDev32f = {ryxiMean_StdDev_32f_C1R, ryxiMean_StdDev_32f_C3CR,
                                                       ryxiMean_StdDev_32f_C1MR, ryxiMean_StdDev_32f_C3CMR};
// The first two entries are null because the mean alone is tested only with a mask, so these
// tables must be called with masked set to true.
const Layouts<std::uint8_t, double> kMean8u = {nullptr, nullptr, ryxiMean_8u_C1MR, ryxiMean_8u_C3CMR};
const Layouts<std::uint16_t, double> kMean16u = {nullptr, nullptr, ryxiMean_16u_C1MR, ryxiMean_16u_C3CMR};
const Layouts<float, double> kMean32f = {nullptr, nullptr, ryxiMean_32f_C1MR, ryxiMean_32f_C3CMR};

struct Sums {
  double count = 0, sum = 0, squares = 0;
};

template <class T>
void TestIntegers(const Layouts<T, double, double>& meanStdDev, const Layouts<T, double>& maskedMean) {
  ForSamples<T>(0, std::numeric_limits<T>::max(), [&](const Sample<T>& sample) {
    for (const bool masked : {false, true}) {
      Sums sums;
      for (int y = 0; y < sample.height(); ++y)
        for (int x = 0; x < sample.width(); ++x)
          if (!masked || sample.Selected(x, y)) {
            const double value = sample.A(x, y);
            ++sums.count;
            sums.sum += value;
            sums.squares += value * value;
          }
      // If the mask selects nothing, mean and deviation are both 0, not the NaN that 0 / 0 would
      // give.
      const double expected = sums.count == 0 ? 0 : sums.sum / sums.count;
      // Neither result can be negative here, so a value that the call fails to write shows up.
      double mean = -1, deviation = -1;
      EXPECT_EQ(meanStdDev(sample, masked, &mean, &deviation), StatusOk);
      EXPECT_EQ(mean, expected);
      // Rounding can bring the difference slightly below 0, and fabs keeps the root from becoming
      // a NaN. The expression must stay as it is, since the results are compared exactly.
      EXPECT_EQ(deviation, sums.count == 0 ? 0 : std::sqrt(std::fabs(sums.squares / sums.count - expected * expected)));
      if (!masked) continue;
      EXPECT_EQ(maskedMean(sample, true, &mean), StatusOk);
      EXPECT_EQ(mean, expected);
    }
  });
}

TEST(MeanStdDev, IsExactForIntegers) {
  TestIntegers(kMeanStdDev8u, kMean8u);
  TestIntegers(kMeanStdDev16u, kMean16u);
}

// ---- Floats: in lanes, in an order that size and alignment decide.

Sums PlainSums(const Sample<float>& s, bool masked) {
  // Picks one of several orders of summing. Small pictures keep their lanes to the end, while
  // others hand them over to the doubles after each row or pair of rows. Float addition is not
  // associative, so a change to any bound or alignment test below changes the last bits of the
  // expected sums.
  const int width = s.width(), height = s.height(), pixels = width * height, coi = s.coi;
  const std::uintptr_t address = AddressAsInteger(s.a.data());
  const bool aligned = s.a.step() % 16 == 0, one = s.channels() == 1;
  // The bound differs by one pixel: 500x10 has exactly 5000 pixels and counts as small with one
  // channel but not with three.
  const bool image = !masked && (one ? pixels <= 5000 || width < 4 : pixels < 5000);
  // Single rows are for masks and for medium pictures of one channel with an aligned step. At
  // 400x250, which is exactly 100000 pixels, the unmasked sum goes by pairs of rows again.
  const bool rows = masked || (one && !image && pixels < 100000 && address % 4 == 0 && aligned);
  const bool turned = !one && !image && !rows && address % 16 == 0 && aligned;

  Sums sums;
  PlainLanes values, squares;
  const auto add = [&](int x, int y, int lane) {
    const bool taken = !masked || s.Selected(x, y);
    // An unselected pixel adds 0 instead of being multiplied by 0, so a NaN there can't reach the
    // sums.
    const float value = taken ? s.A(x, y) : 0;
    sums.count += taken;
    values.lane[lane] += value;
    squares.lane[lane] += value * value;
  };
  // Without rows, two rows are taken at a time, and an odd height leaves the last one to be added
  // alone.
  for (int y = 0; y < height; y += rows ? 1 : 2) {
    if (masked) {
      PlainWalk(0, width, 8, 0, {y}, add);
    } else if (rows) {
      // The pixels before the next 16-byte boundary: an address that is 4 beyond one gives 12 / 4
      // = 3. A narrow picture may end before the boundary, hence the minimum.
      const int head = std::min<int>((16 - address % 16) % 16 / 4, width);
      PlainWalk(0, head, 4, 0, {y}, add);
      PlainWalk(head, width, 4, 0, {y}, add);
    } else {
      const int single = turned && coi != 3 ? 2 : 0, head = turned && coi == 2;
      if (y + 1 == height) {
        PlainWalk(0, head, 4, single, {y}, add);
        PlainWalk(head, width, 4, single, {y}, add);
      } else if (one || image || turned) {
        PlainWalk(0, head, 4, single, {y, y + 1}, add);
        PlainWalk(head, width, one || turned ? 8 : 4, single, {y, y + 1}, add);
      } else {
        // Whole groups of four take the lower row first, and the pixels left over take the upper
        // row first.
        PlainWalk(0, width / 4 * 4, 4, 0, {y + 1, y}, add);
        PlainWalk(width / 4 * 4, width, 4, 0, {y, y + 1}, add);
      }
    }
    // A small picture goes on filling the same lanes until no further pair of rows follows, so it
    // is totalled just once.
    if (image && y + 2 < height) continue;
    sums.sum += values.Total();
    sums.squares += squares.Total();
    values = squares = {};
  }
  return sums;
}

// The sum of the squared distances from the mean.
double PlainDistances(const Sample<float>& s, bool masked, float mean) {
  // Replays the second pass in two sets of four lanes, which are joined only at the end. The mean
  // comes in as a float, so its rounding is part of the result.
  const int width = s.width(), height = s.height();
  const bool one = s.channels() == 1;
  // The channel of interest counts from 1, and it is the address of its first value that matters
  // here, not that of the picture.
  const bool turned = AddressAsInteger(&s.a(0, 0, s.coi - 1)) % 16 == 0 && s.a.step() % 16 == 0;
  PlainLanes left, right;
  const auto distance = [&](int x, int y) {
    const float difference = s.A(x, y) - mean;
    return !masked || s.Selected(x, y) ? difference * difference : 0;
  };
  const auto add = [&](int x, int y, int lane) { left.lane[lane] += distance(x, y); };
  for (int y = 0; y < height; ++y) {
    if (masked) {
      // With three channels, the right half of each eight pixels comes first.
      const int whole = width / 8 * 8;
      PlainWalk(0, whole, 8, 0, {y}, [&](int x, int, int lane) { add(one ? x : x ^ 4, y, lane); });
      PlainWalk(whole, width, 8, 0, {y}, add);
    } else if (one) {
      const int whole = width / 8 * 8;
      // Of each eight pixels, the first four go to the left lanes and the last four to the right
      // ones.
      PlainWalk(0, whole, 8, 0, {y},
                [&](int x, int, int lane) { (x & 4 ? right : left).lane[lane] += distance(x, y); });
      PlainWalk(whole, width, 8, 0, {y}, add);
    } else {
      // The lanes are turned by two in every row that belongs to a pair, so that lane 0 goes to
      // lane 2. Only the last row of an odd height is left as it is.
      const int turn = turned && (y % 2 == 1 || y + 1 < height) ? 2 : 0, whole = width / 4 * 4;
      PlainLanes& lanes = y % 2 == 0 ? left : right;
      PlainWalk(0, whole, 4, 0, {y}, [&](int x, int, int lane) { lanes.lane[(lane + turn) % 4] += distance(x, y); });
      // Pixels beyond the last whole four all go to lane 0.
      for (int x = whole; x < width; ++x) lanes.lane[0] += distance(x, y);
    }
  }
  for (int lane = 0; lane < 4; ++lane) left.lane[lane] += right.lane[lane];
  return left.Total();
}

void TestFloats(float low, float high) {
  // The listed sizes lie around the bounds in PlainSums: 500x10 is at 5000 pixels and 1667x3 just
  // above, 400x250 is at 100000, and 3x1700 is large but narrower than four pixels. The widths
  // from 71 to 83 vary the pixels left over at the end of a row.
  ForSamples<float>(
      low, high,
      [&](Sample<float>& sample) {
        for (const bool masked : {false, true}) {
          const Sums sums = PlainSums(sample, masked);
          double expectedMean = 0, expectedDeviation = 0, mean = -1, deviation = -1;
          if (sums.count > 0) {
            expectedMean = sums.sum / sums.count;
            expectedDeviation = std::sqrt(std::fabs(sums.squares / sums.count - expectedMean * expectedMean));
            // If the variance is below a twentieth of the squared mean, the subtraction above
            // loses too many digits, and the distances from the mean are summed instead. Between
            // 100 and 101 the bound is at least 500, while the variance can't exceed 0.25.
            if (0.05 * expectedMean * expectedMean > expectedDeviation * expectedDeviation)
              expectedDeviation =
                  std::sqrt(PlainDistances(sample, masked, static_cast<float>(expectedMean)) / sums.count);
          }
          EXPECT_EQ(kMeanStdDev32f(sample, masked, &mean, &deviation), StatusOk);
          EXPECT_EQ(mean, expectedMean) << (masked ? "masked" : "");
          EXPECT_EQ(deviation, expectedDeviation) << (masked ? "masked" : "");
        }
      },
      {{71, 71},
       {72, 70},
       {73, 71},
       {74, 70},
       {75, 71},
       {76, 70},
       {77, 71},
       {78, 70},
       {79, 71},
       {80, 70},
       {81, 71},
       {82, 70},
       {83, 71},
       {500, 10},
       {1667, 3},
       {401, 251},
       {400, 250},
       {404, 250},
       {3, 1700}});
}

TEST(MeanStdDev, AddsFloatsInOrder) {
  TestFloats(-1, 1);
  TestFloats(1, 2.26f);  // some deviations are just below the bound for a second pass, others just above it
  TestFloats(100, 101);
}

TEST(MeanStdDev, AddsMaskedFloatsInOrder) {
  // The masked mean alone has its own order: four float lanes run on across rows and are emptied
  // into two doubles at every 240th step. A row counts one step for each whole eight pixels and
  // one more for its end.
  const auto test = [](const Sample<float>& s) {
    double count = 0, even = 0, odd = 0, all = 0;
    PlainLanes lanes;
    int steps = 0;
    // Lanes 0 and 2 go to one double and 1 and 3 to the other, one after the other, as the
    // brackets show.
    const auto handOver = [&] {
      even = (even + lanes.lane[0]) + lanes.lane[2];
      odd = (odd + lanes.lane[1]) + lanes.lane[3];
      lanes = {};
    };
    for (int y = 0; y < s.height(); ++y) {
      float rest = 0;
      for (int x = 0; x < s.width(); ++x) {
        // A row of 960 pixels counts 121 steps, so step 240 falls inside the second row. With 1927
        // pixels it falls inside the first.
        if (x % 8 == 0 && ++steps % 240 == 0) handOver();  // the step before this pixel
        const float value = s.Selected(x, y) ? s.A(x, y) : 0;
        count += s.Selected(x, y);
        all += value;
        (x < s.width() / 8 * 8 ? lanes.lane[x % 4] : rest) += value;
      }
      // A width that is a multiple of eight has no leftover pixel to count the last step in the
      // loop. For 1912 pixels, 239 + 1 makes the hand-over fall exactly at the end of the first
      // row.
      if (s.width() % 8 == 0 && ++steps % 240 == 0) handOver();
      // The leftover pixels of a row are summed in a float of their own and don't wait for the
      // next hand-over.
      even += rest;
    }
    handOver();
    // Three channels are expected to add up in one double, pixel by pixel, without lanes.
    const double sum = s.channels() == 1 ? even + odd : all;
    double mean = -1;
    EXPECT_EQ(kMean32f(s, true, &mean), StatusOk);
    EXPECT_EQ(mean, count == 0 ? 0 : sum / count);
  };
  ForSamples<float>(-1, 1, test, {{960, 2}, {1912, 3}, {1927, 2}, {100, 100}});
}

// ---- What is easily lost.

TEST(MeanStdDev, IgnoresUnselectedPixels) {
  // A width of 21 has whole groups of eight as well as pixels left over, and both must skip the
  // NaNs.
  Sample<float> sample({21, 3}, 1, std::mt19937());
  Fill(sample.a, [](int x, int, int) { return x % 2 ? 5.0f : std::numeric_limits<float>::quiet_NaN(); });
  Fill(sample.mask, [](int x, int, int) { return x % 2; });
  double mean = 0, deviation = -1;
  EXPECT_EQ(kMeanStdDev32f(sample, true, &mean, &deviation), StatusOk);
  EXPECT_EQ(mean, 5);
  EXPECT_EQ(deviation, 0);
  EXPECT_EQ(kMean32f(sample, true, &mean), StatusOk);
  EXPECT_EQ(mean, 5);
  // Without the mask, the same NaNs have to show in both results.
  kMeanStdDev32f(sample, false, &mean, &deviation);
  EXPECT_TRUE(std::isnan(mean) && std::isnan(deviation));
  // Both results may be null at the same time.
  EXPECT_EQ(kMeanStdDev32f(sample, false, nullptr, nullptr), StatusOk);
}

template <class T>
void ExpectConstant(const Layouts<T, double, double>& meanStdDev, ImageSize size, T value) {
  // In a constant picture the mean is the value and the deviation 0, so a sum that overflows or
  // loses digits shows up in either.
  const std::vector<T> image(static_cast<std::size_t>(size.width) * size.height, value);
  double mean = -1, deviation = -1;
  EXPECT_EQ(meanStdDev.c1r(image.data(), size.width * sizeof(T), size, &mean, &deviation), StatusOk);
  EXPECT_EQ(mean, value);
  EXPECT_EQ(deviation, 0);
}

TEST(MeanStdDev, HoldsLargeSums) {
  // The squares of one row add up to 600000 * 65025 = 39015000000, far more than 32 bits can hold.
  ExpectConstant<std::uint8_t>(kMeanStdDev8u, {600000, 2}, 255);
  ExpectConstant<std::uint16_t>(kMeanStdDev16u, {600000, 1}, 65535);
  ExpectConstant<std::uint16_t>(kMeanStdDev16u, {2050, 2049}, 65535);  // a double rounds this sum of squares
}

// One float can't add up the pixels of a long column, nor eight the squared distances of a large picture.
TEST(MeanStdDev, HoldsManyFloats) {
  for (const ImageSize size : {ImageSize{1, (1 << 24) + 2}, {3, 1500000}, {3000, 2000}}) {
    std::vector<float> pixels(size.width * size.height);
    // Each size has an even number of pixels, so half of them are 102.5 and half 100. All lie
    // exactly 1.25 from the mean of 101.25, which leaves no rounding to allow for.
    for (std::size_t i = 0; i < pixels.size(); ++i) pixels[i] = i % 2 ? 100 : 102.5f;
    double mean = 0, deviation = 0;
    EXPECT_EQ(kMeanStdDev32f.c1r(pixels.data(), 4 * size.width, size, &mean, &deviation), StatusOk);
    EXPECT_EQ(mean, 101.25);
    EXPECT_EQ(deviation, 1.25);
  }
}

// One float can't hold 2^24 and a 1 that comes later.
TEST(MeanStdDev, HoldsLongRowsOfFloats) {
  Image<float> row((1 << 16) + 16, 1);  // of zeros
  row(0, 0) = 1 << 24;
  // Both ones lie a multiple of eight pixels after the large value and so share its lane. In a
  // float, 2^24 + 1 rounds back to 2^24, so the lane has to be emptied within the row.
  row(1 << 16, 0) = row((1 << 16) + 8, 0) = 1;
  double mean = 0;
  EXPECT_EQ(kMeanStdDev32f.c1r(row.data(), row.step(), row.size(), &mean, nullptr), StatusOk);
  EXPECT_EQ(mean, ((1 << 24) + 2) / double(row.width()));
}

TEST(MeanStdDev, ChecksArgumentsInOrder) {
  struct Case {
    ImageSize size;
    int step, maskStep, coi;
    Status bytes, words, floats;
  };
  Sample<float> sample({10, 4}, 3, std::mt19937());
  double mean = -1, deviation = -1;
  // Three channels of ten pixels need 30, 60 or 120 bytes. In the fifth case the row length in
  // floats, 357913942 * 12, is 8 in 32 bits and would match the step. Steps of 121 show that words
  // report an odd step before a short mask, and floats after it. The channel is checked last and
  // must be from 1 to 3.
  for (const Case& c : {
           Case{{0, 4}, 1, 1, 0, ErrSize, ErrSize, ErrSize},
           Case{{10, 0}, 1, 1, 0, ErrSize, ErrSize, ErrSize},
           Case{{10, 4}, 29, 10, 0, ErrStep, ErrStep, ErrStep},
           Case{{10, 4}, -120, 10, 0, ErrStep, ErrStep, ErrStep},
           Case{{357913942, 1}, 8, 357913942, 1, ErrStep, ErrStep, ErrStep},
           Case{{10, 4}, 121, 9, 0, ErrStep, ErrStepMultiple, ErrStep},
           Case{{10, 4}, 121, 10, 0, ErrChannelOfInterest, ErrStepMultiple, ErrStepMultiple},
           Case{{10, 4}, 120, 9, 0, ErrStep, ErrStep, ErrStep},
           Case{{10, 4}, 120, 10, 0, ErrChannelOfInterest, ErrChannelOfInterest, ErrChannelOfInterest},
           Case{{10, 4}, 120, 10, 4, ErrChannelOfInterest, ErrChannelOfInterest, ErrChannelOfInterest},
       }) {
    SCOPED_TRACE(testing::Message() << c.size.width << "x" << c.size.height << ", steps " << c.step << ", "
                                    << c.maskStep << ", coi " << c.coi);
    const auto call = [&]<class T>(const Layouts<T, double, double>& meanStdDev, const Layouts<T, double>& maskedMean) {
      const T* const image = reinterpret_cast<const T*>(sample.a.data());
      const std::uint8_t* const mask = sample.mask.data();
      const Status status = maskedMean.c3cmr(image, c.step, mask, c.maskStep, c.size, c.coi, &mean);
      EXPECT_EQ(meanStdDev.c3cmr(image, c.step, mask, c.maskStep, c.size, c.coi, &mean, &deviation), status);
      // The unmasked function must report the same error, unless the error is about the mask step.
      if (c.maskStep >= c.size.width) {
        EXPECT_EQ(meanStdDev.c3cr(image, c.step, c.size, c.coi, &mean, &deviation), status);
      }
      return status;
    };
    EXPECT_EQ(call(kMeanStdDev8u, kMean8u), c.bytes);
    EXPECT_EQ(call(kMeanStdDev16u, kMean16u), c.words);
    EXPECT_EQ(call(kMeanStdDev32f, kMean32f), c.floats);
  }
  // The failed calls must have left the mean untouched.
  EXPECT_EQ(mean, -1);
  EXPECT_EQ(ryxiMean_StdDev_8u_C1R(nullptr, 0, {}, &mean, &deviation), ErrNullPtr);
  EXPECT_EQ(ryxiMean_StdDev_32f_C1MR(sample.a.data(), 0, nullptr, 0, {}, &mean, &deviation), ErrNullPtr);
  EXPECT_EQ(ryxiMean_32f_C1MR(sample.a.data(), 0, sample.mask.data(), 0, {}, nullptr), ErrNullPtr);
}

}  // namespace
