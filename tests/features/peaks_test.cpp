/*
 * Checks the search for local extremes in 3x3 neighbourhoods, for floats and 32-bit integers. Two
 * overloads of FindPeaks hide the typed functions, so that Peaks and TestPeaks are written once
 * for both; Peaks supplies the work buffer and cuts the list to the count. TestPeaks compares it
 * with a direct scan, and the other tests cover extreme values and bad arguments.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "ryxcv/corners.h"
#include "support/image.h"

static Status FindPeaks(const Image<float>& image, float threshold, std::vector<ImagePoint>& peaks, int* count,
                        NormCode norm, int border, std::uint8_t* buffer) {
  return ryxiFindPeaks3x3_32f_C1R(image.data(), image.step(), image.size(), threshold, peaks.data(),
                                  static_cast<int>(peaks.size()), count, norm, border, buffer);
}
static Status FindPeaks(const Image<std::int32_t>& image, std::int32_t threshold, std::vector<ImagePoint>& peaks,
                        int* count, NormCode norm, int border, std::uint8_t* buffer) {
  return ryxiFindPeaks3x3_32s_C1R(image.data(), image.step(), image.size(), threshold, peaks.data(),
                                  static_cast<int>(peaks.size()), count, norm, border, buffer);
}

// As many of the peaks as `room` allows.
template <class T>
static std::vector<ImagePoint> Peaks(const Image<T>& image, std::type_identity_t<T> threshold, NormCode norm = 0,
                                     int border = 1, int room = 10000) {
  int bytes = 0, count = -1;
  EXPECT_EQ(ryxiFindPeaks3x3GetBufferSize_32s_C1R(image.width(), &bytes), StatusOk);
  const WorkBuffer buffer(bytes);
  std::vector<ImagePoint> peaks(room);
  // A list too short for all peaks is no warning here: the status remains StatusOk.
  EXPECT_EQ(FindPeaks(image, threshold, peaks, &count, norm, border, buffer.data()), StatusOk);
  peaks.resize(count);
  return peaks;
}

template <class T>
static void TestPeaks() {
  for (const ImageSize size : {ImageSize{3, 3}, {4, 7}, {5, 3}, {18, 9}, {67, 20}})
    for (const NormCode norm : {NormCodeInf, NormCodeL1})
      for (const int border : {1, 2})
        for (const int threshold : {-1, 0, 3}) {
          // The functions refuse borders that overlap, such as 2 for a width of 3. Borders that
          // just meet, as for a width of 4, are allowed and leave no pixel to search.
          if (2 * border > std::min(size.width, size.height)) continue;
          SCOPED_TRACE(testing::Message() << size.width << "x" << size.height << ", norm " << norm << ", border "
                                          << border << ", threshold " << threshold);
          Image<T> image(size.width, size.height, 1, {.slack = 4, .misalignment = 2});
          FillRandom(image, -5, 5, size.width);
          std::vector<ImagePoint> expected;
          for (int y = border; y < size.height - border; ++y)
            for (int x = border; x < size.width - border; ++x) {
              const T pixel = image(x, y);
              // The threshold applies to the magnitude and must be exceeded. With -1 even zeros
              // qualify, and they are then tested as minimums, since they are not above 0.
              bool isPeak = std::abs(pixel) > threshold;
              // Equal neighbours do no harm, so each pixel of a flat area can be a peak.
              // NormCodeInf looks at all eight neighbours, NormCodeL1 only at the four that share
              // a side.
              for (int dy = -1; dy <= 1; ++dy)
                for (int dx = -1; dx <= 1; ++dx)
                  if (norm == NormCodeInf || dx == 0 || dy == 0)
                    isPeak &= pixel > 0 ? image(x + dx, y + dy) <= pixel : image(x + dx, y + dy) >= pixel;
              if (isPeak) expected.push_back({x, y});
            }
          const int all = static_cast<int>(expected.size());
          // One list has space left; from three peaks on, the other is too short and must hold the
          // first ones in row order: 9 peaks with room for 5 give the first 5. Neither is 0, which
          // would be refused.
          for (const int room : {all + 1, all / 2 + 1}) {
            const std::vector<ImagePoint> found = Peaks(image, threshold, norm, border, room);
            ASSERT_EQ(found.size(), std::min(all, room));
            for (std::size_t i = 0; i < found.size(); ++i)
              ASSERT_TRUE(found[i].x == expected[i].x && found[i].y == expected[i].y) << "peak " << i;
          }
        }
}

TEST(FindPeaks, FindsTheExtremesOfNeighbourhoods) {
  TestPeaks<float>();
  TestPeaks<std::int32_t>();
}

TEST(FindPeaks, TakesTheLimitsOfTheTypes) {
  Image<float> image(4, 3);
  // The two inner pixels differ by only 1e-39, and both count as peaks. By a strict comparison,
  // the smaller one would drop out.
  Fill(image, [](int x, int y, int) { return y != 1 ? 0 : x == 1 ? 1.0e-38f : x == 2 ? 1.1e-38f : 0; });
  EXPECT_EQ(Peaks(image, 0).size(), 2) << "nearly equal floats are equal";
  image(1, 1) = INFINITY;
  EXPECT_EQ(Peaks(image, 0).size(), 0) << "infinity is equal to nothing";

  // The magnitude of INT32_MIN does not fit in 32 bits. The centre is no peak, although other flat
  // areas above the threshold are.
  Image<std::int32_t> lowest(3, 3);
  Fill(lowest, [](int, int, int) { return INT32_MIN; });
  EXPECT_EQ(Peaks(lowest, 0).size(), 0);
  lowest(1, 1) = INT32_MAX;
  EXPECT_EQ(Peaks(lowest, 0).size(), 1);
}

TEST(FindPeaks, ChecksArgumentsInOrder) {
  struct Case {
    ImageSize size;
    int room, border, step, norm;
    Status status;
  };
  const Image<float> image(6, 5);
  ImagePoint peak;
  const WorkBuffer buffer(288);
  for (const Case& c : {
           Case{{0, 5}, 1, 1, 0, 2, ErrSize},
           Case{{6, 5}, 0, 1, 0, 2, ErrSize},
           Case{{6, 5}, 1, 0, 0, 2, ErrSize},
           Case{{6, 5}, 1, 3, 0, 2, ErrSize},
           Case{{3, 5}, 1, 2, 0, 2, ErrSize},
           Case{{6, 5}, 1, 2, 23, 2, ErrStep},
           Case{{6, 5}, 1, 2, 25, 2, ErrStepMultiple},
           Case{{6, 5}, 1, 2, 24, 2, ErrBadArg},
           Case{{6, 5}, 1, 2, 24, 1, StatusOk},
           Case{{6, 4}, 1, 2, 24, 0, StatusOk},
       }) {
    // Stays -1 if the call is refused. On success it becomes 0, because the image is blank and a
    // zero does not exceed the threshold of 0.
    int count = -1;
    EXPECT_EQ(ryxiFindPeaks3x3_32f_C1R(image.data(), c.step, c.size, 0, &peak, c.room, &count, c.norm, c.border,
                                       buffer.data()),
              c.status);
    EXPECT_EQ(count, c.status == StatusOk ? 0 : -1);
  }
  EXPECT_EQ(ryxiFindPeaks3x3_32f_C1R(image.data(), 0, {}, 0, &peak, 0, nullptr, 0, 0, buffer.data()), ErrNullPtr);

  int bytes = 0;
  EXPECT_EQ(ryxiFindPeaks3x3GetBufferSize_32f_C1R(0, &bytes), ErrSize);
  EXPECT_EQ(ryxiFindPeaks3x3GetBufferSize_32f_C1R(1 << 26, &bytes), ErrSizeTooLarge);
  EXPECT_EQ(ryxiFindPeaks3x3GetBufferSize_32f_C1R(1, &bytes), StatusOk);
  EXPECT_EQ(bytes, 160);
  EXPECT_EQ(ryxiFindPeaks3x3GetBufferSize_32f_C1R(4, &bytes), StatusOk);
  EXPECT_EQ(bytes, 288);
}
