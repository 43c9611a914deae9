/*
 * Compares a fast marching distance, positive in the mask and negative outside it up to a radius,
 * with a simple reference. ExpectedMarch sweeps over the image in place, down and up in turn, and
 * asks Expected for the new value of each pixel until a sweep changes nothing. March runs the
 * library on the same mask. Two further tests check a row worked out by hand and the order of the
 * argument checks.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <vector>

#include "ryxcv/distance.h"
#include "support/image.h"

static void March(const Image<std::uint8_t>& mask, float radius, Image<float>& result) {
  int bytes = 0;
  ASSERT_EQ(ryxiFastMarchingGetBufferSize_8u32f_C1R(mask.size(), &bytes), StatusOk);
  const WorkBuffer buffer(bytes);
  ASSERT_EQ(ryxiFastMarching_8u32f_C1R(mask.data(), mask.step(), result.data(), result.step(), mask.size(), radius,
                                       buffer.data()),
            StatusOk);
}

// The new distance of a pixel that has the distance `old`, from those of the neighbours that there are.
static float Expected(bool inside, float old, std::vector<float> neighbours, float radius) {
  if (!inside && radius == 0) return 0;
  // An outside pixel that touches the mask gets a value that is practically 0 but differs from it,
  // because 0 outside means that there is no distance yet.
  if (!inside && std::any_of(neighbours.begin(), neighbours.end(), [](float d) { return d > 0; })) return -1e-10f;
  const float sign = inside ? 1 : -1;
  // Seen from inside the mask, outside neighbours count as 0, the edge itself.
  for (float& d : neighbours) d = std::max(sign * d, 0.0f);
  if (!inside) std::erase(neighbours, 0.0f);  // has no distance yet
  if (neighbours.empty()) return old;
  float distance = *std::min_element(neighbours.begin(), neighbours.end()) + 1;
  if (neighbours.size() == 2) {
    const float a = neighbours[0], b = neighbours[1];
    // Solves (d - a)^2 + (d - b)^2 = 1 for the larger d: a = b = 1 gives 1.7071. If a and b are 1
    // or more apart, the smaller one plus 1 stands. Two infinities give NaN, which fails the
    // comparison, and stay infinite.
    if (std::fabs(a - b) < 1) distance = (a + b + std::sqrt(2 - (a - b) * (a - b))) * 0.5f;
  }
  if (inside) return std::min(old, distance);
  // The tolerance lets rounded values reach the limit: a diagonal step of 0.70710678 is accepted
  // for the radius 0.7071.
  return (old == 0 || distance < -old) && distance <= radius + 1e-5f ? -distance : old;
}

// Visits every pixel in every sweep.
static void ExpectedMarch(const Image<std::uint8_t>& mask, float radius, Image<float>& result) {
  const int width = mask.width(), height = mask.height();
  // One finite value in the corner gives a fully masked image something to spread; from infinity
  // alone, each sum would stay infinite.
  Fill(result, [&](int x, int y, int) {
    return mask(x, y) == 0 ? 0 : x + y == 0 ? 999999 : std::numeric_limits<float>::infinity();
  });
  bool changed;
  const auto visit = [&](int x, int y, int beside, int finished) {
    std::vector<float> neighbours;
    if (0 <= beside && beside < width) neighbours.push_back(result(beside, y));
    if (0 <= finished && finished < height) neighbours.push_back(result(x, finished));
    const float old = result(x, y);
    if (!neighbours.empty()) result(x, y) = Expected(mask(x, y) != 0, old, neighbours, radius);
    changed |= result(x, y) != old;
  };
  // Each row is passed left to right, then back, and reads the row finished just before it. The
  // second pass starts at width - 2, since the last column has nothing to its right.
  const auto sweep = [&](int y, int way) {
    changed = false;
    for (; 0 <= y && y < height; y += way) {
      for (int x = 0; x < width; ++x) visit(x, y, x - 1, y - way);
      for (int x = width - 2; x >= 0; --x) visit(x, y, x + 1, y - way);
    }
    return changed;
  };
  sweep(0, 1);
  // The upward sweep skips the last row and the downward one the first, as no finished row lies
  // beyond them. With one row, the upward sweep changes nothing and the loop ends at once.
  while (sweep(height - 2, -1) && sweep(1, 1)) {
  }
}

TEST(FastMarching, SweepsUntilNothingChanges) {
  unsigned seed = 0;
  for (const ImageSize size : {ImageSize{1, 1}, {1, 8}, {8, 1}, {2, 2}, {5, 6}, {13, 9}, {40, 30}})
    for (const float radius : {0.0f, 0.7071f, 1.0f, 3.0f, 100.0f})
      for (const int density : {0, 10, 50, 95, 100}) {
        SCOPED_TRACE(testing::Message() << size.width << "x" << size.height << ", radius " << radius << ", " << density
                                        << "% masked");
        std::mt19937 random(++seed);
        Image<std::uint8_t> mask(size.width, size.height, 1, {.slack = 1});
        Fill(mask, [&](int, int, int) { return static_cast<int>(random() % 100) < density ? 200 : 0; });
        Image<float> result(size.width, size.height, 1, {.slack = 4, .misalignment = 3});
        March(mask, radius, result);
        Image<float> expected(size.width, size.height);
        ExpectedMarch(mask, radius, expected);
        ExpectSame(result, expected);
      }
}

TEST(FastMarching, MeasuresBothSidesOfTheEdge) {
  Image<std::uint8_t> mask(7, 1);
  Fill(mask, [](int x, int, int) { return x < 3; });
  Image<float> result(7, 1);
  March(mask, 2, result);
  // The last pixel would be at 3, beyond the radius of 2, so it keeps 0.
  const std::array<float, 7> expected = {3, 2, 1, -1e-10f, -1, -2, 0};
  EXPECT_TRUE(std::equal(expected.begin(), expected.end(), result.data()));
}

TEST(FastMarching, ChecksArgumentsInOrder) {
  struct Case {
    ImageSize size;
    int srcStep, dstStep;
    float radius;
    Status status;
  };
  const Image<std::uint8_t> mask(10, 4);
  Image<float> result(10, 4);
  int bytes = 0;
  EXPECT_EQ(ryxiFastMarchingGetBufferSize_8u32f_C1R({10, 4}, &bytes), StatusOk);
  EXPECT_EQ(bytes, 38 * 37 + 40);
  const WorkBuffer buffer(bytes);
  // The radius of -1 in the earlier cases shows that size and steps are checked before it.
  // Negative zero passes, as it equals 0.
  for (const Case& c : {Case{{0, 4}, 0, 0, -1, ErrSize}, Case{{10, 0}, 0, 0, -1, ErrSize},
                        Case{{10, 4}, 9, 40, -1, ErrStep}, Case{{10, 4}, 10, 36, -1, ErrStep},
                        Case{{1 << 30, 1}, 1 << 30, 0, -1, ErrStep}, Case{{10, 4}, 10, 42, -1, ErrStepMultiple},
                        Case{{10, 4}, 10, 40, -0.5f, ErrBadArg}, Case{{10, 4}, 10, 40, -0.0f, StatusOk}})
    EXPECT_EQ(
        ryxiFastMarching_8u32f_C1R(mask.data(), c.srcStep, result.data(), c.dstStep, c.size, c.radius, buffer.data()),
        c.status);
  EXPECT_EQ(ryxiFastMarching_8u32f_C1R(mask.data(), 0, result.data(), 0, {}, -1, nullptr), ErrNullPtr);

  EXPECT_EQ(ryxiFastMarchingGetBufferSize_8u32f_C1R({}, nullptr), ErrNullPtr);
  EXPECT_EQ(ryxiFastMarchingGetBufferSize_8u32f_C1R({0, 5}, &bytes), ErrSize);
  EXPECT_EQ(ryxiFastMarchingGetBufferSize_8u32f_C1R({65536, 65502}, &bytes), ErrSizeTooLarge);
  EXPECT_EQ(bytes, 38 * 37 + 40);
}
