/*
 * Checks the eigenvalues and eigenvectors of averaged derivative products, the 2x2 matrices used
 * to find corners. TakeMeans builds the three means of each pixel from whole planes, with the
 * derivative and lowpass filters of the library; from these, TestEigenValues computes the smaller
 * eigenvalue and Decompose all six values. Both are compared with the functions under test over
 * many sizes, kernels and borders. Further tests cover equal eigenvalues, the variants without a
 * border, work in place, argument order and buffer sizes.
 */
#include <gtest/gtest.h>

#include <cfloat>
#include <type_traits>
#include <vector>

#include "features/derivative/derivative.h"
#include "ryxcv/corners.h"
#include "ryxcv/filter_fixed.h"
#include "support/image.h"

using namespace ryxcv;

namespace {

struct Call {
  EigenKernelType kernType;
  int apertureSize, avgWindow;
  BorderType border;
};

// The means of the products, from planes of the whole image.
template <class Src>
void TakeMeans(const Src* source, int step, const Call& call, Src value, Image<float>& means) {
  using Derivative = std::conditional_t<sizeof(Src) == 1, std::int16_t, float>;
  // The rows are indexed by `kernType` and must follow the numeric order of its values; the
  // columns are the two derivatives.
  const DerivativeKind kinds[][2] = {
      {DerivSobelVert, DerivSobelHoriz}, {DerivScharrVert, DerivScharrHoriz}, {DerivSobelNegVert, DerivSobelHoriz}};
  const ImageSize size = means.size();
  std::vector<std::uint8_t> spare(100000);
  Image<Derivative> derivatives[] = {Image<Derivative>(size.width, size.height),
                                     Image<Derivative>(size.width, size.height)};
  for (int i = 0; i < 2; ++i) {
    const auto derive = [&](auto filter) {
      // The filters take a mask size as two digits, width and height, so an aperture of 3 becomes
      // 33 and 5 becomes 55. The lowpass call below does the same with the window.
      filter(source, step, derivatives[i].data(), derivatives[i].step(), size.width, size.height,
             call.apertureSize * 11, call.border, value, spare.data(), kinds[call.kernType][i]);
    };
    if constexpr (sizeof(Src) == 1)
      derive(DerivFilterBorder_8u16s);
    else
      derive(DerivFilterBorder_32f);
  }
  // The products exist only inside the plane, so the upper bits of the border are dropped for the
  // averaging: 0xC6 becomes 6. If no kind is left, as with 0xF0, the means are taken with a
  // mirrored border.
  const BorderType kind = (call.border & 0xF) == 0 ? BorderMirror : call.border & 0xF;
  // Channel 0 is the square of the first derivative, 1 the mixed product and 2 the square of the
  // second.
  for (int channel = 0; channel < 3; ++channel) {
    Image<float> products(size.width, size.height), mean(size.width, size.height);
    Fill(products, [&](int x, int y, int) {
      return static_cast<float>(derivatives[channel == 2](x, y)) * static_cast<float>(derivatives[channel > 0](x, y));
    });
    ASSERT_EQ(ryxiFilterLowpassBorder_32f_C1R(products.data(), products.step(), mean.data(), mean.step(), size,
                                              call.avgWindow * 11, kind, value, spare.data()),
              StatusOk);
    for (int y = 0; y < size.height; ++y)
      for (int x = 0; x < size.width; ++x) means(x, y, channel) = mean(x, y);
  }
}

// Both eigenvalues and their vectors.
std::array<float, 6> Decompose(const float* means, const Call& call, float scale) {
  const float a = means[0] * scale, b = means[1] * scale, c = means[2] * scale;
  const float least = std::max(a, c) * 0.001f, root = std::sqrt((4 * b) * b + (a - c) * (a - c));
  const float larger = (a + c + root) * 0.5f, smaller = (a + c - root) * 0.5f;
  // A matrix with a diagonal value or determinant below a thousandth of its larger diagonal value
  // gives six zeros. With a = 1 and c = 0.0005, the limit is 0.001 and c falls below it.
  if (least > std::min(a, c) || least > c * a - b * b) return {};
  // With a negligible b, the axes themselves are the vectors. If a equals c, the first one is (0,
  // 1), which HaveVectorsWhereTheyAreEqual relies on.
  if (least > std::fabs(b))
    return a > c ? std::array{larger, smaller, 1.f, 0.f, 0.f, 1.f} : std::array{larger, smaller, 0.f, 1.f, 1.f, 0.f};
  // For an eigenvalue v, the first row of the matrix is solved by (b, v - a); the kernels other
  // than Scharr take b with the opposite sign. With a = c = 2 and b = 1, the larger value is 3 and
  // its vector (1, 1) or (-1, 1), before it is scaled to length 1.
  const float x = call.kernType == EigenKernelScharr ? b : -b;
  // The lower limit avoids a division by zero. In a flat area all means are 0, so the vectors
  // become 0 times a large number, which is 0, and not NaN.
  const auto inverse = [=](float y) { return 1 / std::max(FLT_EPSILON, std::sqrt(y * y + x * x)); };
  const float first = inverse(larger - a), second = inverse(smaller - a);
  return {larger, smaller, x * first, (larger - a) * first, x * second, (smaller - a) * second};
}

template <class Src>
using Measure = Status(RYXCV_CALL*)(const Src*, int, float*, int, ImageSize, EigenKernelType, int, int, BorderType, Src,
                                    std::uint8_t*);
using SizeQuery = Status(RYXCV_CALL*)(ImageSize, int, int, int*);

template <class Src>
void TestEigenValues(SizeQuery getBufferSize, Measure<Src> minimum, Measure<Src> all) {
  unsigned seed = 0;
  for (const int width : {1, 3, 11, 32})
    for (const int height : {1, 4, 35, 36, 101})
      for (const Call& call :
           {Call{EigenKernelSobel, 3, 3, 0x01}, Call{EigenKernelSobel, 5, 5, 0x03}, Call{EigenKernelScharr, 3, 5, 0xC6},
            Call{EigenKernelSobelNeg, 5, 3, 0x56}, Call{EigenKernelSobelNeg, 3, 5, 0xF0}}) {
        SCOPED_TRACE(testing::Message() << width << "x" << height << ", kernel " << call.kernType << ", border "
                                        << std::hex << call.border);
        Image<Src> image(width + 4, height + 4);
        FillRandom(image, 0, 255, ++seed);
        for (int y = 0; y < height / 2; ++y)
          std::fill_n(image.row(y) + 2, width / 2, Src{100});  // with edges and a flat area
        // The image has two more pixels on each side, so borders whose upper bits allow reading
        // outside the source find real pixels there.
        const Src* const source = &image(2, 2);
        const Src value = 9;
        Image<float> means(width, height, 3), expected(width, height), expectedAll(width, height, 6);
        TakeMeans(source, image.step(), call, value, means);
        // An aperture of 3 gives 1 / (255 * 16) and one of 5 gives 1 / (255 * 256). Floats are
        // scaled by 255 as well, not only bytes.
        const float sobel = 1 / (255.0f * (1 << (2 * call.apertureSize - 2)));
        const float scale = call.kernType == EigenKernelScharr ? sobel * 0.6125f : sobel;
        // The scale is applied after the root here, but before it in Decompose. The roundings
        // differ, so the smaller value found there cannot replace this one to the last bit.
        Fill(expected, [&](int x, int y, int) {
          const float a = means(x, y, 0), b = means(x, y, 1), c = means(x, y, 2);
          return ((a + c) - std::sqrt((a - c) * (a - c) + (b * b) * 4)) * (scale * 0.5f);
        });
        // Decompose reads three floats from this address, so the channels of a pixel must lie next
        // to each other.
        Fill(expectedAll, [&](int x, int y, int i) { return Decompose(&means(x, y), call, scale)[i]; });

        int bytes = 0;
        ASSERT_EQ(getBufferSize({width, height}, call.apertureSize, call.avgWindow, &bytes), StatusOk);
        // One buffer serves both functions, although only one size query is passed in;
        // TellsBufferSizes checks that the two queries agree.
        const WorkBuffer buffer(bytes);
        Image<float> result(width, height, 1, {.slack = 4}), resultAll(width, height, 6, {.slack = 8});
        const auto run = [&](Measure<Src> measure, Image<float>& out) {
          return measure(source, image.step(), out.data(), out.step(), out.size(), call.kernType, call.apertureSize,
                         call.avgWindow, call.border, value, buffer.data());
        };
        ASSERT_EQ(run(minimum, result), StatusOk);
        ASSERT_EQ(run(all, resultAll), StatusOk);
        ExpectSame(result, expected);
        ExpectSame(resultAll, expectedAll);
        // A failed ASSERT in TakeMeans leaves only that function, so the failure is looked up
        // here, and the first bad combination ends the loops.
        if (testing::Test::HasFailure()) return;
      }
}

TEST(EigenValues, AreThoseOfTheMeansOfProducts) {
  TestEigenValues<std::uint8_t>(ryxiMinEigenValGetBufferSize_8u32f_C1R, ryxiMinEigenValBorder_8u32f_C1R,
                                ryxiEigenValsVecsBorder_8u32f_C1R);
  TestEigenValues<float>(ryxiEigenValsVecsGetBufferSize_32f_C1R, ryxiMinEigenValBorder_32f_C1R,
                         ryxiEigenValsVecsBorder_32f_C1R);
}

// Around a dot, no direction prevails: the first vector points down, the second one to the right.
TEST(EigenValues, HaveVectorsWhereTheyAreEqual) {
  Image<std::uint8_t> image(5, 5);
  Fill(image, [](int x, int y, int) { return x == 2 && y == 2 ? 255 : 0; });
  Image<float> result(5, 5, 6);
  std::vector<std::uint8_t> buffer(20000);
  ASSERT_EQ(ryxiEigenValsVecs_8u32f_C1R(image.data(), image.step(), result.data(), result.step(), image.size(),
                                        EigenKernelSobel, 3, 3, buffer.data()),
            StatusOk);
  const float* const middle = &result(2, 2);
  // The dot is symmetric, so the two squares have equal means, the mixed mean is 0 and the root
  // between the eigenvalues vanishes.
  EXPECT_EQ(middle[0], middle[1]);
  EXPECT_EQ(std::vector(middle + 2, middle + 6), (std::vector<float>{0, 1, 1, 0}));
}

TEST(EigenValues, ReplicateTheImageWithoutABorder) {
  Image<std::uint8_t> bytes(9, 7);
  Image<float> floats(9, 7);
  FillRandom(bytes, 0, 255);
  FillRandom(floats, 0, 1);
  std::vector<std::uint8_t> buffer(20000);
  const auto test = [&](const auto& image, int values, auto plain, auto withBorder) {
    Image<float> result(9, 7, values), expected(9, 7, values);
    ASSERT_EQ(plain(image.data(), image.step(), result.data(), result.step(), image.size(), EigenKernelSobel, 3, 3,
                    buffer.data()),
              StatusOk);
    ASSERT_EQ(withBorder(image.data(), image.step(), expected.data(), expected.step(), image.size(), EigenKernelSobel,
                         3, 3, BorderReplicate, 0, buffer.data()),
              StatusOk);
    ExpectSame(result, expected);
  };
  test(bytes, 1, ryxiMinEigenVal_8u32f_C1R, ryxiMinEigenValBorder_8u32f_C1R);
  test(bytes, 6, ryxiEigenValsVecs_8u32f_C1R, ryxiEigenValsVecsBorder_8u32f_C1R);
  test(floats, 1, ryxiMinEigenVal_32f_C1R, ryxiMinEigenValBorder_32f_C1R);
  test(floats, 6, ryxiEigenValsVecs_32f_C1R, ryxiEigenValsVecsBorder_32f_C1R);
}

TEST(EigenValues, MayReplaceTheImage) {
  Image<float> image(8, 70), expected(8, 70);
  FillRandom(image, 0, 255);
  int bytes = 0;
  ryxiMinEigenValGetBufferSize_32f_C1R(image.size(), 3, 5, &bytes);
  const WorkBuffer buffer(bytes);
  // The order matters: the separate result must be computed first, since the second call
  // overwrites its own source.
  for (Image<float>* const result : {&expected, &image})
    ASSERT_EQ(ryxiMinEigenVal_32f_C1R(image.data(), image.step(), result->data(), result->step(), image.size(),
                                      EigenKernelSobel, 3, 5, buffer.data()),
              StatusOk);
  ExpectSame(image, expected);
}

TEST(EigenValues, ChecksArgumentsInOrder) {
  struct Case {
    ImageSize size;
    int srcStep, dstStep;
    EigenKernelType kernType;
    int apertureSize, avgWindow;
    BorderType border;
    Status bytes, floats;
  };
  const float image[16] = {};
  float result[24];
  std::uint8_t buffer[2048];
  // Each source row has 2 pixels, which need 8 bytes as floats but only 2 as bytes. Steps of 7 and
  // 9 are therefore refused for floats alone, and the byte function goes on to complain about the
  // kernel type. A result row needs 2 * 6 floats, which is 48 bytes.
  for (const Case& c : {
           Case{{0, 2}, 0, 0, 3, 4, 4, 5, ErrSize, ErrSize},
           Case{{2, 2}, 7, 48, 3, 4, 4, 5, ErrBadArg, ErrStep},
           Case{{2, 2}, 8, 47, 3, 4, 4, 5, ErrStep, ErrStep},
           Case{{2, 2}, 9, 48, 3, 4, 4, 5, ErrBadArg, ErrStepMultiple},
           Case{{2, 2}, 8, 50, 3, 4, 4, 5, ErrStepMultiple, ErrStepMultiple},
           Case{{2, 2}, 8, 48, 3, 4, 4, 5, ErrBadArg, ErrBadArg},
           Case{{2, 2}, 8, 48, EigenKernelSobel, 4, 3, 5, ErrSize, ErrSize},
           Case{{2, 2}, 8, 48, EigenKernelScharr, 5, 3, 5, ErrSize, ErrSize},
           Case{{2, 2}, 8, 48, EigenKernelSobel, 5, 4, 5, ErrSize, ErrSize},
           Case{{2, 2}, 8, 48, EigenKernelSobel, 5, 5, 5, ErrBorder, ErrBorder},
           Case{{2, 2}, 8, 48, EigenKernelSobel, 5, 5, 0x21F, ErrBorder, ErrBorder},
           Case{{2, 2}, 8, 48, EigenKernelSobel, 5, 5, 1, StatusOk, StatusOk},
       }) {
    SCOPED_TRACE(testing::Message() << "steps " << c.srcStep << ", " << c.dstStep << ", kernel " << c.kernType << ", "
                                    << c.apertureSize << ", " << c.avgWindow << ", border " << std::hex << c.border);
    const auto call = [&]<class Src>(Measure<Src> measure) {
      return measure(reinterpret_cast<const Src*>(image), c.srcStep, result, c.dstStep, c.size, c.kernType,
                     c.apertureSize, c.avgWindow, c.border, 0, buffer);
    };
    EXPECT_EQ(call(ryxiEigenValsVecsBorder_8u32f_C1R), c.bytes);
    EXPECT_EQ(call(ryxiEigenValsVecsBorder_32f_C1R), c.floats);
  }
  // The null buffer is reported before the zero steps, the empty size and the other invalid
  // values.
  EXPECT_EQ(ryxiMinEigenVal_32f_C1R(image, 0, result, 0, {}, 0, 0, 0, nullptr), ErrNullPtr);
}

TEST(EigenValues, TellsBufferSizes) {
  struct Case {
    ImageSize size;
    int apertureSize, avgWindow, bytes, floats;
  };
  for (const Case& c :
       {Case{{20, 10}, 3, 3, 16 * 320 + 3180 + 224, 20 * 320 + 3180 + 224}, Case{{1, 0}, 3, 3, ErrSize, ErrSize},
        Case{{1, 1}, 4, 3, ErrSize, ErrSize}, Case{{1, 1}, 3, 4, ErrSize, ErrSize},
        Case{{11000, 11000}, 3, 3, 1938333388, ErrSizeTooLarge}}) {
    int size = 0;
    // Gives the size on success and the status otherwise, so that one column of the table can hold
    // either. At 11000x11000, the size for bytes still fits in an int, while the query for floats
    // is refused.
    const auto answer = [&](SizeQuery query) {
      const Status status = query(c.size, c.apertureSize, c.avgWindow, &size);
      return status == StatusOk ? size : status;
    };
    EXPECT_EQ(answer(ryxiMinEigenValGetBufferSize_8u32f_C1R), c.bytes);
    EXPECT_EQ(answer(ryxiEigenValsVecsGetBufferSize_8u32f_C1R), c.bytes);
    EXPECT_EQ(answer(ryxiMinEigenValGetBufferSize_32f_C1R), c.floats);
    EXPECT_EQ(answer(ryxiEigenValsVecsGetBufferSize_32f_C1R), c.floats);
  }
  EXPECT_EQ(ryxiMinEigenValGetBufferSize_32f_C1R({}, 0, 0, nullptr), ErrNullPtr);
}

}  // namespace
