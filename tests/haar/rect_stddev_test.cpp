/*
 * Checks functions that compute the standard deviation of the pixels in a rectangle from two
 * integral images, one of sums and one of squares, for upright and tilted rectangles.
 * TestDeviations runs a function on random images and recomputes each pixel: At fetches the four
 * corners and a lambda from the test turns them into a deviation. The lambdas spell out the
 * precision and order of the floating-point steps, on which the last bits depend. The other tests
 * pin rounding, saturation, NaNs and the order of the argument checks.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "ryxcv/integral.h"
#include "support/image.h"

namespace {

// The elements at the corners of a rectangle: lower right, lower left, upper right, upper left. For a tilted one: the
// lowest, the leftmost, the rightmost, the highest.
template <class T>
struct Corners {
  T a, b, c, d;
};
using Words = Corners<std::uint32_t>;
using Floats = Corners<float>;
using Doubles = Corners<double>;

// Wraps modulo 2^32, so corners that have overflowed still give the right sum if that sum itself
// fits: a = 3, b = 0xFFFFFFFE and c = d = 0 give 5.
std::uint32_t SquareSum(Words w) { return w.a - w.b - w.c + w.d; }
std::int32_t Sum(Words w) { return static_cast<std::int32_t>(SquareSum(w)); }
// The order matters, as each step rounds. The upright lambdas group as (d - c) + (a - b) instead.
double TiltedSum(Doubles q) { return ((q.d - q.c) + q.a) - q.b; }

template <class T>
auto At(const Image<T>& image, int x, int y, ImageRect r, bool tilted) {
  // A tilted width runs right and down, a tilted height left and down. From a highest corner at
  // (0, 0), a 5x3 rectangle has its leftmost at (-3, 3), its rightmost at (5, 5) and its lowest at
  // (2, 8).
  const int left = tilted ? -r.height : 0, right = r.width, lower = tilted ? right + left : right;
  const auto element = [&](int dx, int dy) {
    // Integers become unsigned before they are subtracted, so that differences wrap instead of
    // overflowing a signed type.
    return static_cast<std::conditional_t<std::is_integral_v<T>, std::uint32_t, T>>(image(x + dx, y + dy));
  };
  return Corners{element(lower, r.height + (tilted ? r.width : 0)), element(left, r.height),
                 element(right, tilted ? r.width : 0), element(0, 0)};
}

// Compares a function with expected(sums, squares, pixels) on random images. `scale` is the function's last argument,
// if it has one.
template <class Sum, class Sqr, class Out, class... Scale, class Expected>
void TestDeviations(bool tilted,
                    Status(RYXCV_CALL* deviations)(const Sum*, int, const Sqr*, int, Out*, int, ImageSize, ImageRect,
                                                   Scale...),
                    Expected expected, Scale... scale) {
  unsigned seed = 0;
  for (const ImageRect rect : {ImageRect{0, 0, 1, 1}, ImageRect{2, 1, 5, 3}, ImageRect{0, 3, 2, 7}})
    for (const ImageSize size :
         {ImageSize{1, 1}, ImageSize{7, 2}, ImageSize{8, 1}, ImageSize{67, 3}, ImageSize{137, 1}}) {
      SCOPED_TRACE(testing::Message() << size.width << "x" << size.height << ", rectangle " << rect.width << "x"
                                      << rect.height);
      ++seed;
      // Tilted rectangles reach to the left of where they hang.
      const int left = tilted ? rect.y + rect.height : 0, top = tilted ? rect.x + rect.y : rect.y;
      // Makes room for the corners of the last pixel. Tilted, with {2, 1, 5, 3} and a width of 7,
      // there are 18 columns and the furthest corner is in column 16.
      const int columns = left + size.width + rect.x + rect.width;
      const int rows = top + size.height + rect.height + (tilted ? rect.width : 0);
      const Placement place = {.slack = seed % 2 == 0 ? 8 : 0, .misalignment = seed % 3 == 0 ? 1 : -1};
      Image<Sum> sums(columns, rows, 1, place);
      Image<Sqr> squares(columns, rows, 1, place);
      Image<Out> result(size.width, size.height, 1, place), plain(size.width, size.height);
      // Random corners are not the sums of a real picture, so variances also come out negative and
      // reach the branches that give 0.
      FillRandom(sums, -30, 30, seed);
      // A float near 2^30 holds only multiples of 128, so converting the corners before
      // subtracting them would change the result.
      FillRandom(squares, 1 << 30, (1 << 30) + 6000, seed + 1);  // as in a large picture
      ASSERT_EQ(deviations(&sums(left, 0), sums.step(), &squares(left, 0), squares.step(), result.data(), result.step(),
                           size, rect, scale...),
                StatusOk);
      Fill(plain, [&](int x, int y, int) {
        // The offset of a tilted rectangle follows its tilted axes: {2, 1} moves it 1 column right
        // and 3 rows down.
        const int column = x + left + rect.x - (tilted ? rect.y : 0);
        return expected(At(sums, column, y + top, rect, tilted), At(squares, column, y + top, rect, tilted),
                        (tilted ? 2 : 1) * rect.width * rect.height);
      });
      ExpectSame(result, plain);
      if (testing::Test::HasFailure()) return;
    }
}

TEST(RectStdDev, TakesUprightRectangles) {
  TestDeviations(false, ryxiRectStdDev_32f_C1R, [](Floats i, Doubles q, int pixels) {
    const double perPixel = 1.0 / pixels, mean = ((i.d - i.c) + (i.a - i.b)) * perPixel;
    const float variance = static_cast<float>(((q.d - q.c) + (q.a - q.b)) * perPixel - mean * mean);
    // A NaN is not greater than 0, so it gives 0 here, while the test for < 0 in the next lambda
    // lets it through.
    return variance > 0 ? std::sqrt(variance) : 0;
  });
  TestDeviations(false, ryxiRectStdDev_32s32f_C1R, [](Words i, Doubles q, int pixels) {
    const float count = pixels, mean = Sum(i) / count;
    const float squares = (q.d - q.c) + (q.a - q.b), variance = squares / count - mean * mean;
    return variance < 0 ? 0 : std::sqrt(variance);
  });
  for (const int scaleFactor : {0, 3, -4})
    TestDeviations(
        false, ryxiRectStdDev_32s_C1RSfs,
        [=](Words i, Words q, int pixels) {
          // A negative difference of squares wraps to nearly 2^32 and counts as a large variance,
          // not as 0. Its root is at most 65536, which fits an int even when multiplied by 16.
          const float count = pixels, mean = Sum(i) / count, variance = SquareSum(q) / count - mean * mean;
          return static_cast<int>(std::sqrt(double{variance < 0 ? 0 : variance}) * std::exp2(-scaleFactor) + 0.5);
        },
        scaleFactor);
}

TEST(RectStdDev, TakesTiltedRectangles) {
  TestDeviations(true, ryxiTiltedRectStdDev_32f_C1R, [](Floats i, Doubles q, int pixels) {
    const double mean = TiltedSum({i.a, i.b, i.c, i.d}) / pixels, variance = TiltedSum(q) / pixels - mean * mean;
    return std::sqrt(static_cast<float>(variance < 0 ? 0 : variance));
  });
  TestDeviations(true, ryxiTiltedRectStdDev_32s32f_C1R, [](Words i, Doubles q, int pixels) {
    const double mean = Sum(i) / static_cast<float>(pixels), variance = TiltedSum(q) / pixels - mean * mean;
    return std::sqrt(static_cast<float>(variance < 0 ? 0 : variance));
  });
  // The factor -15 multiplies by 32768. A tilted rectangle has at least 2 pixels, so the variance
  // is at most 2^31 and the scaled root about 1.52e9, still within an int.
  for (const int scaleFactor : {0, 3, -15})
    TestDeviations(
        true, ryxiTiltedRectStdDev_32s_C1RSfs,
        [=](Words i, Words q, int pixels) {
          const float count = pixels;
          const double mean = Sum(i) / count, variance = SquareSum(q) / count - mean * mean;
          const float root = std::sqrt(static_cast<float>(variance < 0 ? 0 : variance));
          return static_cast<int>(root * std::exp2(-scaleFactor) + 0.5);
        },
        scaleFactor);
}

// The deviation of 0 and 5 is 2.5.
TEST(RectStdDev, RoundsHalvesUpAndSaturates) {
  // The mean is 5 / 2 = 2.5 and the variance 25 / 2 - 6.25 = 6.25.
  const std::int32_t sums[2][3] = {{0, 0, 0}, {0, 0, 5}}, squares[2][3] = {{0, 0, 0}, {0, 0, 25}};
  const auto deviation = [&](int scaleFactor) {
    std::int32_t result = -1;
    EXPECT_EQ(ryxiRectStdDev_32s_C1RSfs(sums[0], 12, squares[0], 12, &result, 4, {1, 1}, {0, 0, 2, 1}, scaleFactor),
              StatusOk);
    return result;
  };
  // Rounding to even would give 2 here. The later factors turn 2.5 into 1.25 and 5, and the
  // extreme ones reach 0 and the largest int.
  EXPECT_EQ(deviation(0), 3);
  EXPECT_EQ(deviation(1), 1);
  EXPECT_EQ(deviation(-1), 5);
  EXPECT_EQ(deviation(INT32_MAX), 0);
  EXPECT_EQ(deviation(INT32_MIN), INT32_MAX);
}

TEST(RectStdDev, KeepsNanButInFloats) {
  const float floats[4] = {};
  const std::int32_t words[4] = {};
  const double squares[4] = {NAN};
  float result = 1;
  ryxiRectStdDev_32f_C1R(floats, 8, squares, 16, &result, 4, {1, 1}, {0, 0, 1, 1});
  EXPECT_EQ(result, 0);
  ryxiRectStdDev_32s32f_C1R(words, 8, squares, 16, &result, 4, {1, 1}, {0, 0, 1, 1});
  EXPECT_TRUE(std::isnan(result));
}

TEST(RectStdDev, ChecksArgumentsInOrder) {
  const std::int32_t sums[64] = {};
  const double squares[64] = {};
  float result[8];
  struct Case {
    ImageSize size;
    int sumStep, squareStep, resultStep;
    ImageRect rect;
    Status upright, tilted;
  };
  // Most rows break several rules, and the status tells which is tested first. An image 2 wide
  // with a rectangle 3 wide at x = 1 needs 6 elements in a row: 24 bytes of sums and 48 of
  // squares. With INT32_MAX that count exceeds an int and must still be reported as a short step.
  for (const Case& c : {
           Case{{0, 1}, 0, 0, 0, {-1, 0, 0, 0}, ErrSize, ErrSize},
           Case{{2, 1}, 15, 32, 8, {-1, 0, 3, 1}, ErrStep, ErrStep},  // the steps come before the rectangle
           Case{{2, 1}, 20, 40, 8, {-1, 0, 3, 1}, ErrSize, ErrSize},
           Case{{2, 1}, 20, 40, 8, {0, -1, 3, 1}, ErrSize, ErrSize},
           Case{{2, 1}, 24, 47, 8, {1, 0, 3, 1}, ErrStep, ErrStep},
           Case{{2, 1}, 24, 48, 7, {1, 0, 3, 1}, ErrStep, ErrStep},
           Case{{2, 1}, 25, 48, 8, {1, 0, 3, 0}, ErrStepMultiple, ErrStepMultiple},
           Case{{2, 1}, 24, 52, 8, {1, 0, 3, 0}, ErrStepMultiple, ErrStepMultiple},
           Case{{2, 1}, 24, 48, 9, {1, 0, 3, 0}, ErrStepMultiple, ErrStepMultiple},
           Case{{2, 1}, 24, 48, 8, {1, 0, 3, 0}, ErrSize, ErrSize},
           Case{{2, 1}, 24, 48, 8, {1, 0, 3, 1}, StatusOk, StatusOk},
           Case{{2, 1}, 24, 48, 8, {1, 0, 3, 2}, StatusOk, ErrStep},
           Case{{2, 1}, 24, 48, 8, {INT32_MAX, 0, 3, 1}, ErrStep, ErrStep},
       }) {
    SCOPED_TRACE(testing::Message() << "steps " << c.sumStep << ", " << c.squareStep << ", " << c.resultStep
                                    << ", rectangle at " << c.rect.x << ", " << c.rect.width << "x" << c.rect.height);
    EXPECT_EQ(ryxiRectStdDev_32s32f_C1R(sums, c.sumStep, squares, c.squareStep, result, c.resultStep, c.size, c.rect),
              c.upright);
    // The pointers start two elements in, because tilted corners also lie to the left.
    EXPECT_EQ(ryxiTiltedRectStdDev_32s32f_C1R(sums + 2, c.sumStep, squares + 2, c.squareStep, result, c.resultStep,
                                              c.size, c.rect),
              c.tilted);
  }
  EXPECT_EQ(ryxiRectStdDev_32s32f_C1R(sums, 0, nullptr, 0, result, 0, {}, {}), ErrNullPtr);
}

}  // namespace
