/*
 * Checks the integral image functions, upright and tilted, against plain loops that form each
 * element from its neighbours. MakeUpright and MakeTilted build the expected images; ForImages
 * supplies random sources of many sizes, and TestSums runs one function over them for each start
 * value. Integer sums wrap, so their order is free, but the float and double readings repeat the
 * functions' order of additions, as another could round differently. The last tests add up tilted
 * rectangles from their corners and try bad arguments.
 */
#include "ryxcv/integral.h"

#include <gtest/gtest.h>

#include <numeric>

#include "support/image.h"

// Integers wrap around.
template <class T>
using Sum = std::conditional_t<std::is_same_v<T, std::int32_t>, std::uint32_t, T>;

// The plus turns a byte into an int, while a float stays a float.
static const auto kPixels = [](auto pixel) { return +pixel; };
static const auto kSquares = [](int pixel) { return pixel * pixel; };

// ---- Plain readings: each element from its neighbours.

// The sum of the pixels first … x of a group, in the order in which the functions add them.
static float GroupSum(const float* first, int x) {
  // The sums of a group don't build on one another: the third starts with first[1] + first[2],
  // which can round differently from adding left to right.
  switch (x) {
    case 0:
      return first[0];
    case 1:
      return first[0] + first[1];
    case 2:
      return (first[1] + first[2]) + first[0];
    default:
      return (first[2] + first[3]) + (first[0] + first[1]);
  }
}
// Eight bytes add up to at most 8 * 255 = 2040, which a float holds exactly, so the order is free
// here.
static float GroupSum(const std::uint8_t* first, int x) { return std::accumulate(first, first + x + 1, 0); }

template <class Src, class T, class Term>
static void MakeUpright(const Image<Src>& source, T start, Image<T>& image, Term term) {
  // The top row and the left column keep the start value, which reaches the other elements through
  // the one above them.
  Fill(image, [=](int, int, int) { return start; });
  // A row of 17 bytes has whole = 16; its last pixel is added singly.
  const int group = std::is_same_v<Src, float> ? 4 : 8, whole = source.width() / group * group;
  for (int y = 0; y < source.height(); ++y) {
    Sum<T> sum = 0;
    for (int x = 0; x < source.width(); ++x) {
      T& element = image(x + 1, y + 1);
      // This branch adds the pixels without `term`, so a float image made here can't be one of
      // squares.
      if (std::is_same_v<T, float> && x < whole) {
        const float within = GroupSum(&source(x / group * group, y), x % group);
        element = image(x + 1, y) + (sum + within);
        // `sum` holds the groups before this one and grows only when the group is complete.
        if (x % group == group - 1) sum += within;
      } else {
        sum += term(source(x, y));
        element = image(x + 1, y) + sum;
      }
    }
  }
}

// order(a, b, d, left, right) forms an element from the one above to the left, the one two rows above, the one above to
// the right, and the pixels or squares. `last` does so in the last column but one, where there is no right pixel.
template <class T, class Term, class Order, class Last>
static void MakeTilted(const Image<std::uint8_t>& source, T start, Image<T>& image, Term term, Order order, Last last) {
  // The first two rows keep the start value, and source row y - 2 enters at row y. That is why a
  // tilted image is two rows and two columns larger than its source.
  Fill(image, [=](int, int, int) { return start; });
  const int w = source.width();
  for (int y = 2; y < image.height(); ++y) {
    const auto pixel = [&](int x) { return term(source(x, y - 2)); };
    const auto above = [&](int x) { return image(x, y - 1); };
    // The outermost columns add no pixel and copy the neighbour one row up.
    image(0, y) = above(1);
    for (int x = 1; x < w; ++x)
      image(x, y) = order(above(x - 1), image(x, y - 2), above(x + 1), pixel(x - 1), pixel(x));
    image(w, y) = last(above(w - 1), image(w, y - 2), above(w + 1), pixel(w - 1), 0);
    image(w + 1, y) = above(w);
  }
}

// ---- The functions against them.

// Calls test(source, place) with images of many sizes. `place` is for the results.
template <class Src, class Test>
static void ForImages(Src low, Src high, Test test) {
  unsigned seed = 0;
  const auto run = [&](int width, int height) {
    SCOPED_TRACE(testing::Message() << width << "x" << height);
    // `++seed` happens here, so the fill and the place below go by the new number too.
    Image<Src> source(width, height, 1, {.slack = ++seed % 2 == 0 ? 0 : 4});
    FillRandom(source, low, high, seed);
    test(source, Placement{.slack = seed % 3 == 0 ? 8 : 0, .misalignment = seed % 5 == 0 ? 1 : -1});
  };
  // Widths on both sides of 4, 8, 16 and 32 leave different remainders behind the whole groups.
  for (const int width : {1, 2, 3, 4, 5, 7, 8, 9, 15, 16, 17, 31, 32})
    for (const int height : {1, 2, 7}) run(width, height);
  run(70003, 2);  // a row whose sum a float can't hold
}

// `margin` is 1 for upright and 2 for tilted images. plain(source, start, image) makes the expected one.
template <class T, class Plain>
static void TestSums(Status(RYXCV_CALL* build)(const std::uint8_t*, int, T*, int, ImageSize, T), int margin,
                     std::initializer_list<T> starts, Plain plain) {
  for (const T start : starts)
    ForImages<std::uint8_t>(0, 255, [=](const Image<std::uint8_t>& source, Placement place) {
      Image<T> sums(source.width() + margin, source.height() + margin, 1, place);
      Image<T> expected(sums.width(), sums.height());
      // ASSERT_EQ leaves just this lambda, so the other sizes still run.
      ASSERT_EQ(build(source.data(), source.step(), sums.data(), sums.step(), source.size(), start), StatusOk);
      plain(source, start, expected);
      ExpectSame(sums, expected);
    });
}
// One call fills both images here; they share size and placement, but each has its own type and
// start value.
template <class T, class Sqr, class Plain, class PlainSqr>
static void TestSums(Status(RYXCV_CALL* build)(const std::uint8_t*, int, T*, int, Sqr*, int, ImageSize, T, Sqr),
                     int margin, std::initializer_list<T> starts, Sqr sqrStart, Plain plain, PlainSqr plainSqr) {
  for (const T start : starts)
    ForImages<std::uint8_t>(0, 255, [=](const Image<std::uint8_t>& source, Placement place) {
      Image<T> sums(source.width() + margin, source.height() + margin, 1, place);
      Image<Sqr> squares(sums.width(), sums.height(), 1, place);
      Image<T> expected(sums.width(), sums.height());
      Image<Sqr> expectedSquares(sums.width(), sums.height());
      ASSERT_EQ(build(source.data(), source.step(), sums.data(), sums.step(), squares.data(), squares.step(),
                      source.size(), start, sqrStart),
                StatusOk);
      plain(source, start, expected);
      plainSqr(source, sqrStart, expectedSquares);
      ExpectSame(sums, expected);
      ExpectSame(squares, expectedSquares);
    });
}

TEST(Integral, SumsPixelsAndSquares) {
  const auto pixels = [](const auto& source, auto start, auto& image) { MakeUpright(source, start, image, kPixels); };
  const auto squares = [](const auto& source, auto start, auto& image) { MakeUpright(source, start, image, kSquares); };
  // A start of INT32_MAX - 9 makes the sums wrap after a few pixels. Below, 16777000 lies just
  // under 2^24 = 16777216, past which a float can't hold odd numbers: 16777000 + 255 has to round.
  TestSums(ryxiIntegral_8u32s_C1R, 1, {0, INT32_MAX - 9}, pixels);
  TestSums(ryxiIntegral_8u32f_C1R, 1, {0.0f, 0.1f, 16777000.0f}, pixels);
  TestSums(ryxiSqrIntegral_8u32s_C1R, 1, {-7}, 2000000000, pixels, squares);
  TestSums(ryxiSqrIntegral_8u32s64f_C1R, 1, {-7}, 0.1, pixels, squares);
  TestSums(ryxiSqrIntegral_8u32f64f_C1R, 1, {0.1f}, 1e14 / 3, pixels, squares);

  // This function takes no start value; its images begin at 0.
  ForImages<float>(-1, 1, [&](const Image<float>& source, Placement place) {
    Image<float> sums(source.width() + 1, source.height() + 1, 1, place), expected(sums.width(), sums.height());
    ASSERT_EQ(ryxiIntegral_32f_C1R(source.data(), source.step(), sums.data(), sums.step(), source.size()), StatusOk);
    pixels(source, 0.0f, expected);
    ExpectSame(sums, expected);
  });
}

TEST(Integral, SumsTiltedPixelsAndSquares) {
  const auto plain = [](auto term, auto order, auto last) {
    return [=](const auto& source, auto start, auto& image) { MakeTilted(source, start, image, term, order, last); };
  };
  // Modulo 2^32 the order of the terms makes no difference, so one lambda serves all integer
  // images.
  const auto wrapping = [](std::uint32_t a, std::uint32_t b, std::uint32_t d, int left, int right) {
    return a - b + d + left + right;
  };
  // The orders from here on add in double even for a float image, which rounds when the element is
  // stored.
  const auto pairLast = [](double a, double b, double d, int left, int right) {
    return ((a - b) + d) + (left + right);
  };
  const auto pixelsLast = [](double a, double b, double d, int left, int right) {
    return (((a - b) + d) + left) + right;
  };
  const auto pairFirst = [](double a, double b, double d, int left, int right) { return ((left + right + a) - b) + d; };
  const auto upperLast = [](double a, double b, double d, int left, int right) { return ((left + right + a) + d) - b; };

  const auto pixels32s = plain(kPixels, wrapping, wrapping);
  TestSums(ryxiTiltedIntegral_8u32s_C1R, 2, {0, INT32_MAX - 9}, pixels32s);
  TestSums(ryxiTiltedIntegral_8u32f_C1R, 2, {0.1f, 16777000.0f}, plain(kPixels, pairLast, pairLast));
  TestSums(ryxiTiltedSqrIntegral_8u32s_C1R, 2, {-7}, 2000000000, pixels32s, plain(kSquares, wrapping, wrapping));
  TestSums(ryxiTiltedSqrIntegral_8u32s64f_C1R, 2, {-7}, 17.0 / 6, pixels32s, plain(kSquares, pairFirst, pairFirst));
  // Both images change their order in the last column but one, where the element two rows up is
  // subtracted last.
  TestSums(ryxiTiltedSqrIntegral_8u32f64f_C1R, 2, {0.1f, 16777000.0f}, 1e14 / 3, plain(kPixels, pixelsLast, upperLast),
           plain(kSquares, pairFirst, upperLast));
}

// What the tilted images are for: the four corners give the sum over a rectangle.
TEST(Integral, TiltedCornersGiveRectangles) {
  Image<std::uint8_t> source(9, 9);
  FillRandom(source, 0, 255);
  Image<std::int32_t> sums(11, 11);
  ryxiTiltedIntegral_8u32s_C1R(source.data(), source.step(), sums.data(), sums.step(), source.size(), 5);
  for (int row = 1; row <= 4; ++row)
    for (int column = 3; column <= 6; ++column)
      for (int width = 1; width <= 3; ++width)
        for (int height = 1; height <= 3; ++height) {
          // The rectangle covers 2 * width * height pixels: two neighbours in a row for each step
          // (a, b), where a leads down to the right and b down to the left.
          int expected = 0;
          for (int a = 0; a < width; ++a)
            for (int b = 0; b < height; ++b)
              for (const int x : {column - 1 + a - b, column + a - b})
                expected += x < source.width() ? source(x, row + a + b) : 0;
          // The start value 5 cancels, as two corners are added and two subtracted. For 1 x 1 this
          // is the step of MakeTilted solved for its two pixels, column - 1 and column of the
          // source row `row`.
          EXPECT_EQ(sums(column + width - height, row + width + height) - sums(column - height, row + height) -
                        sums(column + width, row + width) + sums(column, row),
                    expected);
        }
}

TEST(Integral, ChecksArgumentsInOrder) {
  const std::uint8_t pixels[64] = {};
  std::int32_t sums[64];
  double squares[64];
  struct Case {
    ImageSize size;
    int srcStep, dstStep, sqrStep;
    Status upright, tilted;
  };
  // For 3 x 2, upright rows need 4 * 4 = 16 and 4 * 8 = 32 bytes, tilted ones 5 * 4 = 20 and 5 * 8
  // = 40. Lengths are checked before multiples: a dstStep of 19 is long enough upright but no
  // multiple of 4, and simply too short for tilted images, while 21 together with 31 gives
  // ErrStep.
  for (const Case& c : {
           Case{{0, 2}, 0, 0, 0, ErrSize, ErrSize},
           Case{{3, 0}, 0, 0, 0, ErrSize, ErrSize},
           Case{{3, 2}, 2, 20, 40, ErrStep, ErrStep},
           Case{{3, 2}, 3, 15, 40, ErrStep, ErrStep},
           Case{{3, 2}, 3, 19, 40, ErrStepMultiple, ErrStep},
           Case{{3, 2}, 3, 21, 31, ErrStep, ErrStep},
           Case{{3, 2}, 3, 20, 44, ErrStepMultiple, ErrStepMultiple},
           Case{{3, 2}, 3, 20, 32, StatusOk, ErrStep},
           Case{{3, 2}, 3, 20, 40, StatusOk, StatusOk},
           // In 32 bits, the bytes of a row would wrap to 0 or 4.
           Case{{INT32_MAX / 2, 2}, INT32_MAX, 8, 16, ErrStep, ErrStep},
       }) {
    SCOPED_TRACE(testing::Message() << c.size.width << "x" << c.size.height << ", steps " << c.srcStep << ", "
                                    << c.dstStep << ", " << c.sqrStep);
    EXPECT_EQ(ryxiSqrIntegral_8u32s64f_C1R(pixels, c.srcStep, sums, c.dstStep, squares, c.sqrStep, c.size, 0, 0),
              c.upright);
    EXPECT_EQ(ryxiTiltedSqrIntegral_8u32s64f_C1R(pixels, c.srcStep, sums, c.dstStep, squares, c.sqrStep, c.size, 0, 0),
              c.tilted);
  }
  // A null pointer wins over the empty size and the zero steps.
  EXPECT_EQ(ryxiSqrIntegral_8u32s64f_C1R(pixels, 0, sums, 0, nullptr, 0, {}, 0, 0), ErrNullPtr);
  EXPECT_EQ(ryxiIntegral_32f_C1R(nullptr, 0, nullptr, 0, {}), ErrNullPtr);
  float floats[8];
  // A step of 5 is long enough for one float but no multiple of 4.
  EXPECT_EQ(ryxiIntegral_32f_C1R(floats, 5, floats + 4, 8, {1, 1}), ErrStepMultiple);
}
