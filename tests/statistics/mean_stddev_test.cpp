#include <gtest/gtest.h>

#include "ryxcv/statistics.h"
#include "sample.h"

// The four layouts of a statistic of one image.
template <class T, class... Result>
struct Forms {
  Status(RYXCV_CALL* c1r)(const T*, int, ImageSize, Result*...);
  Status(RYXCV_CALL* c3cr)(const T*, int, ImageSize, int, Result*...);
  Status(RYXCV_CALL* c1mr)(const T*, int, const std::uint8_t*, int, ImageSize, Result*...);
  Status(RYXCV_CALL* c3cmr)(const T*, int, const std::uint8_t*, int, ImageSize, int, Result*...);

  Status operator()(const Sample<T>& s, bool masked, Result*... results) const {
    const T* const a = s.a.data();
    const int step = s.a.step(), maskStep = s.mask.step();
    if (s.a.channels() == 1)
      return masked ? c1mr(a, step, s.mask.data(), maskStep, s.a.size(), results...)
                    : c1r(a, step, s.a.size(), results...);
    return masked ? c3cmr(a, step, s.mask.data(), maskStep, s.a.size(), s.coi, results...)
                  : c3cr(a, step, s.a.size(), s.coi, results...);
  }
};

template <class T>
static void TestExact(const Forms<T, double, double>& meanStdDev, T low, T high) {
  for (const int channels : {1, 3})
    ForSamples<T>(channels, low, high, [&](const Sample<T>& sample) {
      for (const bool masked : {false, true}) {
        double count = 0, sum = 0, squares = 0, mean = 0, deviation = 0;
        sample.ForPixels(masked, [&](int x, int y) {
          const double value = sample.A(x, y);
          ++count;
          sum += value;
          squares += value * value;
        });
        if (count > 0) {
          mean = sum / count;
          deviation = std::sqrt(std::fabs(squares / count - mean * mean));
        }
        double actualMean = -1, actualDeviation = -1;
        EXPECT_EQ(meanStdDev(sample, masked, &actualMean, &actualDeviation), StatusOk);
        EXPECT_EQ(actualMean, mean);
        EXPECT_EQ(actualDeviation, deviation);
      }
    });
}

TEST(MeanStdDev, IsExactForIntegers) {
  TestExact<std::uint8_t>(
      {ryxiMean_StdDev_8u_C1R, ryxiMean_StdDev_8u_C3CR, ryxiMean_StdDev_8u_C1MR, ryxiMean_StdDev_8u_C3CMR}, 0, 255);
  TestExact<std::uint16_t>(
      {ryxiMean_StdDev_16u_C1R, ryxiMean_StdDev_16u_C3CR, ryxiMean_StdDev_16u_C1MR, ryxiMean_StdDev_16u_C3CMR}, 0,
      65535);
}
