/*
 * Checks copies of a window that starts between the pixels of an image, where a result is weighed
 * from four neighbours. Library calls are compared with Plain, which works out one pixel at a time
 * from a position, two fractions and flags. TestCopy takes windows that lie inside the source;
 * TestIntersect takes windows round a point that may reach beyond it, and also checks the range of
 * valid pixels that is told. The other tests cover the fixed-point weights, the order of argument
 * checks, extreme points and the rounding mode.
 */
#include "ryxcv/copy_subpix.h"

#include <gtest/gtest.h>
#include <xmmintrin.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "plain_pixel.h"
#include "support/image.h"

namespace {

// Random pixels: the whole range from 0 up for integers, 0 to 1 for floats. Odd seeds put the
// guard after the pixels and even ones before, so a loop with a growing seed tries both ends.
template <class S>
struct Source : Image<S> {
  Source(int width, int height, unsigned seed)
      : Image<S>(width, height, 1, {.guard = seed % 2 ? Guard::After : Guard::Before}) {
    FillRandom(*this, 0, std::is_same_v<S, float> ? 1 : std::numeric_limits<S>::max(), seed);
  }
};

// scaleFactor goes to the reference alone. A `copy` that scales must have the same factor bound
// in, as it is called with nothing after the offsets.
template <class S, class D, class Call>
void TestCopy(int scaleFactor, Call copy) {
  constexpr bool kFloats = std::is_same_v<D, float>, kFromFloats = std::is_same_v<S, float>;
  unsigned seed = 0;
  // Widths and heights lie on both sides of the limits in inPairs: 64 and 65, 128 and 129, 3 and
  // 4.
  for (const int width : {1, 3, 7, 8, 15, 17, 64, 65, 128, 129})
    for (const int height : {1, 2, 3, 4, 5, 65})
      for (const auto& [dx, dy] : {std::array{0.0f, 0.0f}, {-0.25f, 3.7f}, {0.3f, -1e-10f}, {INFINITY, -INFINITY}}) {
        SCOPED_TRACE(testing::Message() << width << "x" << height << " at " << dx << ", " << dy);
        // One column and one row more than the result, as the last pixels need a right and a lower
        // neighbour.
        const Source<S> source(width + 1, height + 1, ++seed);
        Image<D> result(width, height, 1, {.slack = static_cast<int>(seed % 3 * sizeof(D))}), expected(width, height);
        ASSERT_EQ(copy(source.data(), source.step(), result.data(), result.step(), result.size(), dx, dy), StatusOk);

        // Whole pixels of the offset are dropped: -0.25 leaves 0.75, 3.7 leaves about 0.7, an
        // infinite offset 0. For -1e-10 the difference rounds to 1 in floats. Float results also
        // have a least fraction, so a weight of exactly 0 does not occur at whole offsets.
        const auto fraction = [=](float offset, float least) {
          const float f = std::isinf(offset) ? 0 : offset - std::floor(offset);
          return kFloats ? std::max(f, least) : f;
        };
        // Decides whether odd rows carry Plain's last flag. A float source has it up to 64 x 64,
        // an integer source with float results from 129 columns or 4 rows. So a 17 x 3 copy of
        // bytes to floats does without, and 17 x 4 has it in rows 1 and 3.
        const bool inPairs = kFloats && (kFromFloats ? width <= 64 && height <= 64 : width >= 129 || height >= 4);
        Fill(expected, [&](int x, int y, int) {
          const float fx = fraction(dx, 1e-6f), fy = fraction(dy, kFromFloats ? 1e-6f : 1e-9f);
          return Plain<S, D>(source, {x, y, fx, fy, true, true, inPairs && y % 2 == 1}, scaleFactor);
        });
        ExpectSame(result, expected);
        if (testing::Test::HasFailure()) return;
      }
}

TEST(CopySubpix, CopiesBetweenPixels) {
  TestCopy<std::uint8_t, std::uint8_t>(0, ryxiCopySubpix_8u_C1R);
  TestCopy<std::uint8_t, float>(0, ryxiCopySubpix_8u32f_C1R);
  TestCopy<std::uint16_t, std::uint16_t>(0, ryxiCopySubpix_16u_C1R);
  TestCopy<std::uint16_t, float>(0, ryxiCopySubpix_16u32f_C1R);
  TestCopy<float, float>(0, ryxiCopySubpix_32f_C1R);
  for (const int scaleFactor : {-8, -7, 0, 1, 17})
    TestCopy<std::uint8_t, std::uint16_t>(
        scaleFactor, [=](auto... arguments) { return ryxiCopySubpix_8u16u_C1R_Sfs(arguments..., scaleFactor); });
}

// With a single bright pixel, the result is its weight.
TEST(CopySubpix, WeighsInFixedPoint) {
  // The bright pixel is 128 = 2^7 and the scale factor -7 multiplies by 2^7 more, so a full weight
  // would read 2^14 = 16384.
  const auto weights = [](float dx, float dy) {
    std::array<int, 4> result;
    for (int i = 0; i < 4; ++i) {
      std::uint8_t pixels[4] = {};
      pixels[i] = 128;
      std::uint16_t weight;
      ryxiCopySubpix_8u16u_C1R_Sfs(pixels, 2, &weight, 2, {1, 1}, dx, dy, -7);
      result[i] = weight;
    }
    return result;
  };
  // In these four cases the weights add up to 16384. Three of them are one above the exact product
  // and the fourth is three below: for (-0.25, 0.75) the exact ones are 1024, 3072, 3072 and 9216.
  EXPECT_EQ(weights(0, 0), (std::array{16381, 1, 1, 1}));
  EXPECT_EQ(weights(0.5f, 0), (std::array{8189, 8193, 1, 1}));
  EXPECT_EQ(weights(0.5f, 0.5f), (std::array{4093, 4097, 4097, 4097}));
  EXPECT_EQ(weights(-0.25f, 0.75f), (std::array{1025, 3073, 3073, 9213}));
}

template <class S, class D, class Call>
void TestIntersect(int scaleFactor, Call copy) {
  struct Range {
    int min, max;
  };
  // By the pixels of the source: those of the window's that lie between two of them.
  const auto valid = [](int origin, int window, int size) {
    Range range = {origin >= size ? 0 : std::clamp(-origin, 0, window), -1};
    range.max = origin >= size ? -1 : std::min(window - 1, size - 2 - origin);
    return range;
  };
  unsigned seed = 0;
  for (const ImageSize size : {ImageSize{1, 1}, {1, 9}, {9, 1}, {6, 5}, {40, 30}})
    for (const ImageSize window : {ImageSize{1, 1}, {4, 3}, {15, 15}, {20, 2}})
      for (const float x : {-30.0f, -0.3f, 0.0f, 3.4f, 5.0f, 38.25f, 2e9f})
        for (const float y : {-2e9f, -9.5f, 2.6f, 4.0f, 20.1f, 60.0f}) {
          SCOPED_TRACE(testing::Message() << window.width << "x" << window.height << " round " << x << ", " << y
                                          << " in " << size.width << "x" << size.height);
          const Source<S> source(size.width, size.height, ++seed);
          Image<D> result(window.width, window.height), expected(window.width, window.height);
          ImagePoint min, max;
          ASSERT_EQ(copy(source.data(), source.step(), size, result.data(), result.step(), window, ImagePoint32f{x, y},
                         &min, &max),
                    StatusOk);

          // The point is the centre of the window, so an even window starts half a pixel off: x =
          // 3.4 and width 4 give left = 1.9, hence column 1 and fraction 0.9.
          const float left = x - 0.5f * static_cast<float>(window.width - 1),
                      top = y - 0.5f * static_cast<float>(window.height - 1);
          // The cast alone would cut towards zero and turn -0.3 into 0 where -1 is meant.
          const int column = static_cast<int>(std::floor(left)), row = static_cast<int>(std::floor(top));
          const Range columns = valid(column, window.width, size.width), rows = valid(row, window.height, size.height);
          EXPECT_EQ((std::array{min.x, max.x, min.y, max.y}),
                    (std::array{columns.min, columns.max, rows.min, rows.max}));
          // Outside the valid range the nearest edge repeats, without weighing in that direction.
          // An empty range still tells which edge: past the left, min is the window's width and
          // every i lies below it; past the right, min is 0 and no i does.
          Fill(expected, [&](int i, int j, int) {
            const bool inColumns = columns.min <= i && i <= columns.max, inRows = rows.min <= j && j <= rows.max;
            return Plain<S, D>(source,
                               {inColumns         ? column + i
                                : i < columns.min ? 0
                                                  : size.width - 1,
                                inRows         ? row + j
                                : j < rows.min ? 0
                                               : size.height - 1,
                                left - static_cast<float>(column), top - static_cast<float>(row), inColumns, inRows},
                               scaleFactor);
          });
          ExpectSame(result, expected);
          if (testing::Test::HasFailure()) return;
        }
}

TEST(CopySubpix, RepeatsEdges) {
  TestIntersect<std::uint8_t, std::uint8_t>(0, ryxiCopySubpixIntersect_8u_C1R);
  TestIntersect<std::uint8_t, float>(0, ryxiCopySubpixIntersect_8u32f_C1R);
  TestIntersect<std::uint16_t, std::uint16_t>(0, ryxiCopySubpixIntersect_16u_C1R);
  TestIntersect<std::uint16_t, float>(0, ryxiCopySubpixIntersect_16u32f_C1R);
  TestIntersect<float, float>(0, ryxiCopySubpixIntersect_32f_C1R);
  // The factor stands here twice, for the reference and for the call, and the two must agree.
  TestIntersect<std::uint8_t, std::uint16_t>(
      -7, [](auto... arguments) { return ryxiCopySubpixIntersect_8u16u_C1R_Sfs(arguments..., -7); });
}

// Far outside, the window's start leaves the range of an int.
TEST(CopySubpix, TakesPointsAnywhere) {
  const Source<std::uint8_t> source(1000, 1, 1);
  for (const float x : {-2147483008.0f, -1e30f, -INFINITY, NAN, 1e30f, INFINITY}) {
    Image<std::uint8_t> result(5, 1), expected(5, 1);
    ImagePoint min, max;
    EXPECT_EQ(ryxiCopySubpixIntersect_8u_C1R(source.data(), 1000, source.size(), result.data(), 5, result.size(),
                                             {x, 0}, &min, &max),
              StatusOk);
    // No pixel is valid, which an empty range tells.
    EXPECT_LT(max.x, min.x);
    // A NaN is not greater than 0, so it is expected to repeat the left edge, as points far to the
    // left do.
    Fill(expected, [&](int, int, int) { return source(x > 0 ? 999 : 0, 0); });
    ExpectSame(result, expected);
  }
}

TEST(CopySubpix, ChecksArgumentsInOrder) {
  struct Case {
    ImageSize source, window;
    int srcStep, dstStep;
    Status bytes, words, floats;
  };
  const Image<float> source(9, 9);
  Image<float> result(8, 8);
  ImagePoint min, max;
  // Steps count bytes, and the three statuses are for elements of 1, 2 and 4 bytes. 33 is long
  // enough for 8 floats but a multiple of neither 2 nor 4; 34 is one of 2 alone. A step that is
  // too short is reported before one that is no multiple.
  for (const Case& c :
       {Case{{8, 0}, {8, 8}, 1, 1, ErrSize, ErrSize, ErrSize}, Case{{8, 8}, {0, 8}, 1, 1, ErrSize, ErrSize, ErrSize},
        Case{{8, 8}, {8, 8}, 7, 35, ErrStep, ErrStep, ErrStep}, Case{{8, 8}, {8, 8}, 33, 7, ErrStep, ErrStep, ErrStep},
        Case{{8, 8}, {8, 8}, 33, 32, StatusOk, ErrStepMultiple, ErrStepMultiple},
        Case{{8, 8}, {8, 8}, 32, 34, StatusOk, StatusOk, ErrStepMultiple},
        Case{{8, 8}, {7, 7}, 36, 32, StatusOk, StatusOk, StatusOk}}) {
    SCOPED_TRACE(testing::Message() << c.srcStep << ", " << c.dstStep);
    // The third parameter is never read; its type tells T. The pixels of a float image serve for
    // all types, as just the status matters.
    const auto expect = [&]<class T>(auto copy, auto intersect, const T*, Status expected) {
      const T* const src = reinterpret_cast<const T*>(source.data());
      T* const dst = reinterpret_cast<T*>(result.data());
      // The plain copy is not told the size of the source, so the smaller sides are used, and an
      // empty source shows as an empty size.
      const ImageSize size = {std::min(c.source.width, c.window.width), std::min(c.source.height, c.window.height)};
      EXPECT_EQ(copy(src, c.srcStep, dst, c.dstStep, size, 0, 0), expected);
      EXPECT_EQ(intersect(src, c.srcStep, c.source, dst, c.dstStep, c.window, {4, 4}, &min, &max), expected);
      // Sizes and steps are 0 as well, so these also show that pointers are checked first.
      EXPECT_EQ(copy(nullptr, 0, dst, 0, {}, 0, 0), ErrNullPtr);
      EXPECT_EQ(intersect(src, 0, {}, dst, 0, {}, {}, nullptr, &max), ErrNullPtr);
    };
    expect(ryxiCopySubpix_8u_C1R, ryxiCopySubpixIntersect_8u_C1R, static_cast<std::uint8_t*>(nullptr), c.bytes);
    expect(ryxiCopySubpix_16u_C1R, ryxiCopySubpixIntersect_16u_C1R, static_cast<std::uint16_t*>(nullptr), c.words);
    expect(ryxiCopySubpix_32f_C1R, ryxiCopySubpixIntersect_32f_C1R, static_cast<float*>(nullptr), c.floats);
  }
}

}  // namespace

TEST(CopySubpix, RoundsAsTheCallerHasSet) {
  // At offset 0 both fractions are raised to 1e-6, as in TestCopy, so the last pixel weighs about
  // 1e-12 and its 100 gives about 1e-10. The other pixels are 0 and add nothing.
  const float image[] = {0, 0, 0, 100};
  float result;
  _MM_SET_ROUNDING_MODE(_MM_ROUND_DOWN);
  ryxiCopySubpix_32f_C1R(image, 8, &result, 4, {1, 1}, 0, 0);
  // The mode belongs to the thread and would outlast the test, so it is set back before anything
  // else is computed.
  _MM_SET_ROUNDING_MODE(_MM_ROUND_NEAREST);
  EXPECT_EQ(result, 9.99999875e-11f);  // to nearest it is 9.99999944e-11
}
