/*
 * Checks the Canny edge detectors against a slow model. FindEdges is that model: it takes a
 * function that tells the gradient at a pixel, thins the edges, marks the strong ones and lets
 * them grow through weak neighbours. TestDerivatives feeds model and detectors the same random dx
 * and dy, while FindsEdgesOfImages has the detector derive them from bytes and the model convolve
 * the same pixels itself. Both first ask for the size of the work buffer that they pass on. The
 * other tests fix single results, the order of the argument checks and the buffer sizes.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <type_traits>
#include <vector>

#include "ryxcv/edges.h"
#include "support/region.h"

using namespace ryxcv;

namespace {

// A gradient: its magnitude, or 0 if that is not above the low threshold, and the way to one of the two neighbours
// between which it runs.
struct Gradient {
  double magnitude;
  int x, y;
};

// Finds one of four sectors from the slope: 2.4142137 and 0.41421357 are the tangents of 67.5 and
// 22.5 degrees. (1, 3) has 2.41 < 3 and runs between the rows, (3, 1) has 1 < 1.24 and runs along
// the row, (2, 2) and (2, -2) meet neither condition and take the diagonals (1, 1) and (-1, 1).
// NaN meets neither, too, so its magnitude has to be 0 already.
Gradient GradientOf(double magnitude, float dx, float dy) {
  const float x = std::fabs(dx), y = std::fabs(dy);
  if (x * 2.4142137f < y) return {magnitude, 0, 1};
  if (y < x * 0.41421357f) return {magnitude, 1, 0};
  return {magnitude, std::signbit(dx) == std::signbit(dy) ? 1 : -1, 1};
}

// For regions of up to three rows.
Gradient GradientByAngle(double magnitude, double dx, double dy) {
  float angle = static_cast<float>(std::atan2(dy, dx));
  // Opposite gradients run between the same two neighbours: (-1, -1) has the angle -2.356, becomes
  // 0.785 and takes the diagonal (1, 1).
  if (angle < 0) angle += 3.1415927f;
  // The limits are odd multiples of an eighth of pi. An angle equal to one of them goes to a
  // diagonal.
  if (angle < 0.3926991f || angle > 2.7488937f) return {magnitude, 1, 0};
  return {magnitude, angle <= 1.1780972f ? 1 : angle < 1.9634955f ? 0 : -1, 1};
}

// The edges, pixel by pixel.
template <class GradientAt>
void FindEdges(Image<std::uint8_t>& edges, float high, GradientAt gradientAt) {
  const int width = edges.width(), height = edges.height();
  // Outside the image there is no gradient, so that one at the rim can still be a maximum.
  const auto magnitude = [&](int x, int y) {
    return x < 0 || y < 0 || x >= width || y >= height ? 0 : gradientAt(x, y).magnitude;
  };
  Image<std::uint8_t> weak(width, height);
  Fill(weak, [&](int x, int y, int) {
    const Gradient g = gradientAt(x, y);
    const double before = magnitude(x - g.x, y - g.y), behind = magnitude(x + g.x, y + g.y);
    // Of equal magnitudes along a row or column the first stays: in 5 5, the left one has 0 < 5
    // and 5 <= 5, the right one fails at 5 < 5. On a diagonal two equal neighbours remove each
    // other. A magnitude of 0 is below none and never stays.
    const bool diagonal = g.x != 0 && g.y != 0;
    return before < g.magnitude && (diagonal ? behind < g.magnitude : behind <= g.magnitude);
  });
  // `high` has to be in the unit of the magnitudes: a caller that gives squares must square it,
  // too.
  Fill(edges, [&](int x, int y, int) { return weak(x, y) && magnitude(x, y) > high ? 255 : 0; });
  // A new edge counts at once for the pixels visited later in the same pass, but a chain that
  // leads up or to the left can take a pass for each step. Hence the loop ends only after a pass
  // that adds nothing.
  for (bool grown = true; grown;) {
    grown = false;
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x)
        for (int v = std::max(y - 1, 0); v <= std::min(y + 1, height - 1); ++v)
          for (int u = std::max(x - 1, 0); u <= std::min(x + 1, width - 1); ++u)
            if (weak(x, y) && edges(x, y) == 0 && edges(u, v) != 0) edges(x, y) = 255, grown = true;
  }
}

// ---- Edges from given derivatives.

template <class T>
using Detector = Status(RYXCV_CALL*)(const T*, int, const T*, int, std::uint8_t*, int, ImageSize, float, float,
                                     std::uint8_t*);
template <class T>
using DetectorWithNorm = Status(RYXCV_CALL*)(const T*, int, const T*, int, std::uint8_t*, int, ImageSize, float, float,
                                             NormFlag, std::uint8_t*);

// Whole derivatives of up to `range`, times `unit`: many magnitudes are equal. The widest images have a smooth part.
template <class T>
void TestDerivatives(Detector<T> detector, DetectorWithNorm<T> detectorWithNorm, int range, T unit) {
  for (const int width : {1, 2, 3, 7, 8, 16, 17, 40, 270})
    for (const int height : {1, 2, 3, 4, 19})
      for (const NormFlag norm : {0, 2, 4}) {
        SCOPED_TRACE(testing::Message() << width << "x" << height << ", range " << range << ", norm " << norm);
        Image<T> dx(width, height, 1, {.slack = sizeof(T)}), dy(width, height);
        // The full range of words includes -32768, for which the model below has to saturate.
        const int lowest = -range - (std::is_integral_v<T> && range == 32767);
        std::mt19937 random(width + height);
        for (Image<T>* image : {&dx, &dy})
          Fill(*image, [&](int x, int, int) {
            // Columns 130 to 259 are 0. Elsewhere, range 4 gives -4 plus a remainder of 0 to 8,
            // hence -4 to 4.
            return x / 130 == 1 ? 0 : (lowest + int(random() % (range - lowest + 1))) * unit;
          });
        // Range 4 and unit 1 give 2 and 5. Under the squared norm, (4, 3) has 25, which is not
        // above 5 * 5, but (4, 4) has 32 and is strong.
        const float low = range * unit * 0.5f, high = range * unit * 1.25f;

        int bytes = 0;
        ASSERT_EQ(ryxiCannyGetSize_L(dx.size(), &bytes), StatusOk);
        const WorkBuffer buffer(bytes);
        Image<std::uint8_t> edges(width, height, 1, {.slack = 3}), expected(width, height);
        const auto run = [&](auto function, auto... normAndBuffer) {
          return function(dx.data(), dx.step(), dy.data(), dy.step(), edges.data(), edges.step(), dx.size(), low, high,
                          normAndBuffer...);
        };
        // Norm 0 stands for the detector without that argument, of which the model expects |dx| +
        // |dy|.
        ASSERT_EQ(norm == 0 ? run(detector, buffer.data()) : run(detectorWithNorm, norm, buffer.data()), StatusOk);

        const bool squared = norm == NormFlagL2;
        FindEdges(expected, squared ? high * high : high, [&](int x, int y) {
          const float a = dx(x, y), b = dy(x, y);
          double magnitude = std::fabs(a) + std::fabs(b);
          if (squared) magnitude = a * a + b * b;
          // Sums of squared words can need more digits than a float has, hence doubles. -32768
          // counts as -32767, so that the sum ends at 2 * 32767^2 = 2147352578.
          if (std::is_integral_v<T> && squared)
            magnitude = std::pow(std::max(a, -32767.0f), 2.0) + std::pow(std::max(b, -32767.0f), 2.0);
          // The plain sum of two times -32768 is 65535 instead of 65536.
          if (std::is_integral_v<T>) magnitude = std::min(magnitude, squared ? 2147352578.0 : 65535.0);
          // The float detector without a norm also takes a magnitude equal to the low threshold:
          // with low = 0.5, (0.25, 0.25) counts there, but not in the detector that is told to
          // add.
          const bool counts = std::is_same_v<T, float> && norm == 0 && magnitude == low;
          return GradientOf(magnitude > (squared ? low * low : low) || counts ? magnitude : 0, a, b);
        });
        ExpectSame(edges, expected);
        if (testing::Test::HasFailure()) return;
      }
}

TEST(Canny, FindsEdgesInDerivatives) {
  for (const int range : {4, 60, 32767})
    TestDerivatives<std::int16_t>(ryxiCanny_16s8u_C1R, ryxiCanny_16s8u_C1R_L, range, 1);
  for (const int range : {4, 1000}) TestDerivatives<float>(ryxiCanny_32f8u_C1R, ryxiCanny_32f8u_C1R_L, range, 0.25f);
}

// Its square, and that of a threshold above it, would not fit an int.
TEST(Canny, MeasuresTheSteepestGradient) {
  // With both derivatives taken as -32767, the magnitude is about 46339.95, between the two
  // thresholds.
  const std::int16_t steepest = -32768;
  for (const float high : {46339, 46341}) {
    std::uint8_t edge, buffer[256];
    ASSERT_EQ(ryxiCanny_16s8u_C1R_L(&steepest, 2, &steepest, 2, &edge, 1, {1, 1}, 0, high, NormFlagL2, buffer),
              StatusOk);
    EXPECT_EQ(edge, high == 46339 ? 255 : 0);
  }
}

// It has no gradient, and hides none beside it.
TEST(Canny, TakesNanForNoEdge) {
  // The ends are edges as long as the NaN beside them compares like 0. Both signs of NaN occur.
  const float dx[] = {5, NAN, 0, -NAN, 5}, dy[5] = {};
  std::uint8_t edges[5], buffer[512];
  for (const NormFlag norm : {0, 2, 4}) {
    if (norm == 0)
      ryxiCanny_32f8u_C1R(dx, 20, dy, 20, edges, 5, {5, 1}, 1, 2, buffer);
    else
      ryxiCanny_32f8u_C1R_L(dx, 20, dy, 20, edges, 5, {5, 1}, 1, 2, norm, buffer);
    EXPECT_EQ(std::vector<int>(edges, edges + 5), (std::vector<int>{255, 0, 0, 0, 255})) << "norm " << norm;
  }
}

// ---- Edges of images.

struct DerivativeMask {
  DerivFilterType type;
  MaskSize size;
  // dx smooths down the columns and takes differences along the rows, dy the other way round.
  // Masks of 3x3 have a 0 at either end, so that offset i has index i + 2 in both sizes.
  std::array<int, 5> smooth, difference;
};

TEST(Canny, FindsEdgesOfImages) {
  unsigned seed = 0;
  for (const DerivativeMask& mask : {DerivativeMask{DerivFilterSobel, MaskSize3x3, {0, 1, 2, 1, 0}, {0, -1, 0, 1, 0}},
                                     DerivativeMask{DerivFilterScharr, MaskSize3x3, {0, 3, 10, 3, 0}, {0, -1, 0, 1, 0}},
                                     DerivativeMask{DerivFilterSobel, MaskSize5x5, {1, 4, 6, 4, 1}, {-1, -2, 0, 2, 1}}})
    for (const int width : {1, 2, 5, 9, 33})
      for (const int height : {1, 2, 3, 4, 17, 18, 35})
        for (const BorderType borderType : {0x01, 0x06, 0x51, 0xA6, 0xF0}) {
          SCOPED_TRACE(testing::Message() << "filter " << mask.type << ", mask " << mask.size << ", " << width << "x"
                                          << height << ", border " << std::hex << borderType);
          // A side with its flag set has its border in memory, so the image gets `radius` more
          // pixels there.
          const Border border(borderType);
          const int radius = mask.size == MaskSize3x3 ? 1 : 2;
          const int left = border.left ? radius : 0, top = border.above ? radius : 0;
          Image<std::uint8_t> image(left + width + (border.right ? radius : 0),
                                    top + height + (border.below ? radius : 0));
          FillRandom(image, 0, 15, ++seed);
          const Region<std::uint8_t> region = {image, left, top, {width, height}, border, 9};
          const NormFlag norm = seed % 2 ? NormFlagL1 : NormFlagL2;
          // The positive weights of Scharr add up to 16, those of Sobel 3x3 to 4, so the
          // thresholds are four times as high, too: 60 and 120 instead of 15 and 30.
          const float low = radius * (mask.type == DerivFilterScharr ? 60 : 15), high = 2 * low;
          Image<std::uint8_t> expected(width, height);
          FindEdges(expected, high, [&](int x, int y) {
            int dx = 0, dy = 0;
            for (int i = -radius; i <= radius; ++i)
              for (int j = -radius; j <= radius; ++j) {
                const int pixel = region.Pixel(x + j, region.Row(y + i));
                dx += mask.smooth[i + 2] * mask.difference[j + 2] * pixel;
                dy += mask.difference[i + 2] * mask.smooth[j + 2] * pixel;
              }
            float magnitude = std::abs(dx) + std::abs(dy);
            // Here the root is taken, so `high` is not squared as it is in TestDerivatives.
            if (norm == NormFlagL2) magnitude = std::sqrt(static_cast<float>(dx * dx + dy * dy));
            if (magnitude <= low) magnitude = 0;
            return height <= 3 ? GradientByAngle(magnitude, dx, dy) : GradientOf(magnitude, dx, dy);
          });

          int bytes = 0;
          ASSERT_EQ(ryxiCannyBorderGetSize({width, height}, mask.type, mask.size, DataType8u, &bytes), StatusOk);
          const WorkBuffer buffer(bytes);
          Image<std::uint8_t> edges(width, height, 1, {.slack = 2});
          const bool inPlace = seed % 3 == 0;
          std::uint8_t* const source = &image(left, top);
          ASSERT_EQ(ryxiCannyBorder_8u_C1R(source, image.step(), inPlace ? source : edges.data(),
                                           inPlace ? image.step() : edges.step(), {width, height}, mask.type, mask.size,
                                           borderType, 9, low, high, norm, buffer.data()),
                    StatusOk);
          if (inPlace) Fill(edges, [&](int x, int y, int) { return image(left + x, top + y); });
          ExpectSame(edges, expected);
          if (testing::Test::HasFailure()) return;
        }
}

// The gradient in the middle is (1393, 3363), which rounds to either side of the border between two sectors.
TEST(Canny, TakesSectorsOfLowImagesFromAngles) {
  // The last row repeats the third, so that height 3 with a replicated border shows the middle
  // pixel the same neighbours as height 4. Its magnitude is 3640. By angle it lies on the
  // diagonal, where both neighbours are below 3000, and stays. By slope it runs between the rows,
  // where the pixel below has 3780 and removes it.
  const std::uint8_t image[4 * 3] = {7, 0, 34, 47, 13, 126, 74, 252, 248, 74, 252, 248};
  for (const int height : {3, 4}) {
    std::uint8_t edges[4 * 3], buffer[512];
    ASSERT_EQ(ryxiCannyBorder_8u_C1R(image, 3, edges, 3, {3, height}, DerivFilterScharr, MaskSize3x3, BorderReplicate,
                                     0, 3000, 3000, NormFlagL2, buffer),
              StatusOk);
    EXPECT_EQ(edges[4], height == 3 ? 255 : 0);
  }
}

// A picture with more edges than any other of its size that we know: three of four pixels.
TEST(Canny, HasRoomForManyEdges) {
  const std::uint8_t tile[3][6] = {{112, 18, 146, 137, 216, 255}, {24, 34, 69, 71, 69, 105}, {105, 21, 71, 6, 125, 70}};
  Image<std::uint8_t> image(96, 96), edges(96, 96);
  Fill(image, [&](int x, int y, int) { return tile[y % 3][x % 6]; });
  int bytes = 0;
  ASSERT_EQ(ryxiCannyBorderGetSize(image.size(), DerivFilterSobel, MaskSize3x3, DataType8u, &bytes), StatusOk);
  // With 840, the edges that are not strong have to be reached by growth, and the count must come
  // out the same.
  for (const float high : {0, 840}) {  // all are strong, or only a few
    const WorkBuffer buffer(bytes);
    ASSERT_EQ(
        ryxiCannyBorder_8u_C1R(image.data(), image.step(), edges.data(), edges.step(), image.size(), DerivFilterSobel,
                               MaskSize3x3, BorderReplicate, 0, 0, high, NormFlagL2, buffer.data()),
        StatusOk);
    EXPECT_EQ(std::count(edges.data(), edges.data() + 96 * 96, 255), 7043);
  }
}

TEST(Canny, ChecksArgumentsInOrder) {
  struct Case {
    ImageSize size;
    int dxStep, dyStep, dstStep;
    float low, high;
    NormFlag norm;
    Status words, floats;
  };
  const float derivatives[16] = {};
  std::uint8_t edges[16], buffer[1024];
  // Rows carry later faults along, which shows the order: size, length of the steps, their
  // multiples, thresholds, norm. With steps of 9 and 7, floats answer ErrStep, since 7 is short of
  // a row of 8 bytes, before the 9 is found to be no multiple of 4.
  for (const Case& c : {
           Case{{0, 2}, 0, 0, 0, -1, -2, 0, ErrSize, ErrSize},
           Case{{2, 0}, 0, 0, 0, -1, -2, 0, ErrSize, ErrSize},
           Case{{2, 2}, 3, 9, 2, -1, -2, 0, ErrStep, ErrStep},
           Case{{2, 2}, 9, 7, 2, -1, -2, 0, ErrStepMultiple, ErrStep},
           Case{{2, 2}, 9, 9, 1, -1, -2, 0, ErrStep, ErrStep},
           Case{{2, 2}, 8, 10, 3, -1, 2, 0, ErrBadArg, ErrStepMultiple},
           Case{{2, 2}, 8, 8, 2, -1, 2, 0, ErrBadArg, ErrBadArg},
           Case{{2, 2}, 8, 8, 2, 3, 2, 0, ErrBadArg, ErrBadArg},
           Case{{2, 2}, 8, 8, 2, 2, 2, 1, ErrNormType, ErrNormType},
           Case{{2, 2}, 8, 8, 2, 2, 2, NormFlagL2, StatusOk, StatusOk},
       }) {
    SCOPED_TRACE(testing::Message() << "steps " << c.dxStep << ", " << c.dyStep << ", " << c.dstStep << ", thresholds "
                                    << c.low << ", " << c.high);
    const auto call = [&]<class T>(DetectorWithNorm<T> detector) {
      const T* const source = reinterpret_cast<const T*>(derivatives);
      return detector(source, c.dxStep, source, c.dyStep, edges, c.dstStep, c.size, c.low, c.high, c.norm, buffer);
    };
    EXPECT_EQ(call(ryxiCanny_16s8u_C1R_L), c.words);
    EXPECT_EQ(call(ryxiCanny_32f8u_C1R_L), c.floats);
  }
  EXPECT_EQ(ryxiCanny_32f8u_C1R(derivatives, 0, nullptr, 0, edges, 0, {}, 0, 0, buffer), ErrNullPtr);

  // Each call has the fault of the one before it, too, but for a later test.
  const std::uint8_t image[4] = {};
  DerivFilterType type = DerivFilterSobel;
  MaskSize mask = MaskSize5x5;
  BorderType border = BorderMirror;
  float low = 1;
  NormFlag norm = NormFlagL1;
  ImageSize size = {2, 2};
  const auto call = [&](std::uint8_t* pBuffer) {
    return ryxiCannyBorder_8u_C1R(image, 2, edges, 2, size, type, mask, border, 0, low, 2, norm, pBuffer);
  };
  EXPECT_EQ(call(buffer), ErrBorder);
  border = 0x70;
  EXPECT_EQ(call(buffer), ErrBorder);
  low = 3;
  EXPECT_EQ(call(buffer), ErrBadArg);
  // A wrong norm is ErrBadArg here, while the detectors that take derivatives answer ErrNormType.
  low = 1, norm = 0;
  EXPECT_EQ(call(buffer), ErrBadArg);
  norm = NormFlagL1, type = DerivFilterCentral;
  EXPECT_EQ(call(buffer), ErrBadArg);
  size.height = 0;
  EXPECT_EQ(call(buffer), ErrSize);
  EXPECT_EQ(call(nullptr), ErrNullPtr);
  // The mask size is tested even before the pointers. Scharr does not go with 5x5, and 34 is
  // refused for Sobel, too.
  type = DerivFilterScharr;
  EXPECT_EQ(call(nullptr), ErrMaskSize);
  type = DerivFilterSobel, mask = 34;
  EXPECT_EQ(call(nullptr), ErrMaskSize);
}

TEST(Canny, TellsBufferSizes) {
  struct Case {
    ImageSize size;
    int derivatives, mask3x3, mask5x5;
  };
  for (const Case& c : {Case{{10, 10}, 1040, 992, 1312}, Case{{1, 9}, 341, 416, 640},
                        Case{{65533, 1}, 2818133, 2228288, 3014848}, Case{{0, 1}, ErrSize, ErrSize, ErrSize},
                        Case{{30000, 30000}, ErrSizeTooLarge, ErrSizeTooLarge, ErrSizeTooLarge}}) {
    int size = 0;
    // The call in the argument has written `size` before the body reads it, so one number holds
    // either the size or the error.
    const auto answer = [&](Status status) { return status == StatusOk ? size : status; };
    EXPECT_EQ(answer(ryxiCannyGetSize(c.size, &size)), c.derivatives);
    EXPECT_EQ(answer(ryxiCannyBorderGetSize(c.size, 0, MaskSize3x3, 0, &size)), c.mask3x3);
    EXPECT_EQ(answer(ryxiCannyBorderGetSize(c.size, 0, MaskSize5x5, 0, &size)), c.mask5x5);
  }
  int size = 7;
  // An error leaves the caller's number as it was.
  EXPECT_EQ(ryxiCannyBorderGetSize({1, 1}, 0, 34, 0, &size), ErrMaskSize);
  EXPECT_EQ(size, 7);
  EXPECT_EQ(ryxiCannyGetSize({}, nullptr), ErrNullPtr);
}

}  // namespace
