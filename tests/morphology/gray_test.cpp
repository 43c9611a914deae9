/*
 * Checks gray dilation and erosion, which add a weight to each pixel under the mask before taking
 * the largest or smallest sum. Expected images are computed directly from that definition, with
 * the edge pixels replicated, and compared with what the library gives for bytes with integer
 * weights and for floats. Each run asks for the size of the state, fills it for a largest region,
 * a mask and an anchor, and only then makes the pass. The last tests pin the behaviour at
 * infinities and the order in which arguments are checked.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <vector>

#include "ryxcv/morph_gray.h"
#include "support/image.h"

namespace {

// The functions of a type.
template <class T, class Number>
struct Gray {
  Status(RYXCV_CALL* getSize)(ImageSize, const Number*, ImageSize, int*);
  Status(RYXCV_CALL* init)(MorphGrayState*, ImageSize, const Number*, ImageSize, ImagePoint);
  Status(RYXCV_CALL* dilate)(const T*, int, T*, int, ImageSize, BorderType, const MorphGrayState*);
  Status(RYXCV_CALL* erode)(const T*, int, T*, int, ImageSize, BorderType, const MorphGrayState*);

  // Dilates or erodes an image with a state of exactly the size that the query tells.
  void Run(bool dilates, const Image<T>& source, const std::vector<Number>& weights, ImageSize maskSize,
           ImagePoint anchor, Image<T>& result) const {
    // EXPECT_EQ does not leave the function, so a failed query or init is reported and the later
    // calls are still made.
    int size = 0;
    EXPECT_EQ(getSize(source.size(), weights.data(), maskSize, &size), StatusOk);
    const WorkBuffer memory(size);
    auto* const state = reinterpret_cast<MorphGrayState*>(memory.data());
    // The state is made for the size of this source. A pass over a larger region would be refused,
    // as ChecksArguments shows.
    EXPECT_EQ(init(state, source.size(), weights.data(), maskSize, anchor), StatusOk);
    EXPECT_EQ((dilates ? dilate : erode)(source.data(), source.step(), result.data(), result.step(), source.size(),
                                         BorderReplicate, state),
              StatusOk);
  }
};
const Gray<std::uint8_t, std::int32_t> kGray8u = {ryxiMorphGrayGetSize_8u_C1R, ryxiMorphGrayInit_8u_C1R,
                                                  ryxiGrayDilateBorder_8u_C1R, ryxiGrayErodeBorder_8u_C1R};
const Gray<float, float> kGray32f = {ryxiMorphGrayGetSize_32f_C1R, ryxiMorphGrayInit_32f_C1R,
                                     ryxiGrayDilateBorder_32f_C1R, ryxiGrayErodeBorder_32f_C1R};

// The sum is taken in 64 bits, since 255 + INT32_MAX would overflow an int.
std::int64_t Sum(std::uint8_t pixel, std::int32_t weight) { return std::int64_t{pixel} + weight; }
float Sum(float pixel, float weight) { return pixel + weight; }

template <class T, class Number>
void Compare(const Gray<T, Number>& gray, const Image<T>& source, const std::vector<Number>& weights,
             ImageSize maskSize, ImagePoint anchor) {
  for (const bool dilates : {true, false}) {
    // Only the result has slack at the end of its rows, so its step differs from a tightly packed
    // one.
    Image<T> expected(source.width(), source.height()), result(source.width(), source.height(), 1, {.slack = 4});
    Fill(expected, [&](int x, int y, int) {
      std::vector<decltype(Sum(T{}, Number{}))> sums;
      for (int i = 0; i < maskSize.width * maskSize.height; ++i) {
        // Element i lies i % width - anchor.x columns from the pixel, and clamping repeats the
        // edge. With a 5x3 mask and its anchor at (4, 2), element 0 is 4 to the left and 2 above:
        // for the pixel (0, 0) that clamps back to (0, 0).
        const int column = std::clamp(x + i % maskSize.width - anchor.x, 0, source.width() - 1);
        const int row = std::clamp(y + i / maskSize.width - anchor.y, 0, source.height() - 1);
        sums.push_back(Sum(source(column, row), weights[i]));
      }
      const auto [smallest, largest] = std::minmax_element(sums.begin(), sums.end());
      const auto extreme = dilates ? *largest : *smallest;
      // Bytes are clamped only after the extreme is found, so sums outside 0 to 255 still compare
      // at full size. The unary plus gives the plain type, without the const of extreme.
      return sizeof(T) == 1 ? std::clamp<decltype(+extreme)>(extreme, 0, 255) : extreme;
    });
    gray.Run(dilates, source, weights, maskSize, anchor, result);
    ExpectSame(result, expected);
  }
}

TEST(GrayMorphology, AddsWeights) {
  struct Case {
    ImageSize size, mask;
    ImagePoint anchor;
  };
  // The anchors sit at corners, in the middle and near one end, and some masks are larger than the
  // image: the last is 301 wide on 140 columns.
  for (const Case& c : {Case{{1, 1}, {1, 1}, {0, 0}}, Case{{3, 5}, {5, 3}, {4, 2}}, Case{{131, 4}, {4, 6}, {0, 5}},
                        Case{{300, 3}, {3, 3}, {1, 1}}, Case{{140, 2}, {301, 1}, {290, 0}}}) {
    const int count = c.mask.width * c.mask.height;
    Image<std::uint8_t> bytes(c.size.width, c.size.height);
    FillRandom(bytes, 0, 255);
    std::vector<std::int32_t> weights(count);
    // The weights run from -270 to 270 in steps of 90, so they can push any byte past either end
    // of its range.
    for (int i = 0; i < count; ++i) weights[i] = i % 7 * 90 - 270;
    Compare(kGray8u, bytes, weights, c.mask, c.anchor);

    Image<float> floats(c.size.width, c.size.height);
    FillRandom(floats, -9, 9);
    Compare(kGray32f, floats, std::vector<float>(weights.begin(), weights.end()), c.mask, c.anchor);
  }
}

TEST(GrayMorphology, HoldsSumsOfBytes) {
  Image<std::uint8_t> source(256, 1);
  Fill(source, [](int x, int, int) { return x; });
  // The source holds each byte value once. A weight of 254 turns 0 into 254 and all others into
  // 255; INT32_MIN turns all into 0.
  for (const std::int32_t weight : {0, 1, 254, 255, 256, -1, -255, -256, INT32_MIN, INT32_MAX})
    Compare(kGray8u, source, {weight}, {1, 1}, {0, 0});
}

// Only sums that are finite, or of the other sign, take the place of the largest finite number.
TEST(GrayMorphology, StartsAtTheLargestFloat) {
  Image<float> source(2, 1), dilated(2, 1), eroded(2, 1);
  Fill(source, [](int x, int, int) { return x == 0 ? -INFINITY : INFINITY; });
  // Compare does not fit here: it would expect -INFINITY from the dilation of -INFINITY. The
  // library starts from -FLT_MAX, which -INFINITY does not exceed, and so keeps it; erosion
  // mirrors this with FLT_MAX.
  kGray32f.Run(true, source, {0}, {1, 1}, {0, 0}, dilated);
  kGray32f.Run(false, source, {0}, {1, 1}, {0, 0}, eroded);
  EXPECT_EQ(dilated(0, 0), -FLT_MAX);
  EXPECT_EQ(dilated(1, 0), INFINITY);
  EXPECT_EQ(eroded(0, 0), -INFINITY);
  EXPECT_EQ(eroded(1, 0), FLT_MAX);
}

TEST(GrayMorphology, ChecksArguments) {
  const float weights[6] = {};
  int size = -1;
  // The region is empty as well, so this also shows that null pointers are checked before sizes.
  EXPECT_EQ(ryxiMorphGrayGetSize_32f_C1R({0, 1}, nullptr, {3, 2}, &size), ErrNullPtr);
  EXPECT_EQ(ryxiMorphGrayGetSize_32f_C1R({1, 1}, weights, {0, 2}, &size), ErrSize);
  EXPECT_EQ(ryxiMorphGrayGetSize_32f_C1R({1, 1}, weights, {32768, 32768}, &size), ErrSizeTooLarge);
  // Refused queries leave the size untouched.
  EXPECT_EQ(size, -1);
  EXPECT_EQ(ryxiMorphGrayGetSize_32f_C1R({1, 1}, weights, {3, 2}, &size), StatusOk);
  EXPECT_EQ(size, 52);

  const WorkBuffer memory(size);
  auto* const state = reinterpret_cast<MorphGrayState*>(memory.data());
  EXPECT_EQ(ryxiMorphGrayInit_32f_C1R(nullptr, {0, 1}, weights, {3, 2}, {0, 0}), ErrNullPtr);
  // The anchor is also outside the mask, yet the empty region is reported first.
  EXPECT_EQ(ryxiMorphGrayInit_32f_C1R(state, {0, 1}, weights, {3, 2}, {3, 0}), ErrSize);
  for (const ImagePoint anchor : {ImagePoint{3, 0}, ImagePoint{0, 2}, ImagePoint{-1, 0}, ImagePoint{0, -1}})
    EXPECT_EQ(ryxiMorphGrayInit_32f_C1R(state, {5, 4}, weights, {3, 2}, anchor), ErrAnchor);
  // The refused calls have not written to the start of the state.
  EXPECT_EQ(memory.data()[0], 0xCD);
  // Asserted, because the passes below need a valid state. It allows regions of up to 5x4.
  ASSERT_EQ(ryxiMorphGrayInit_32f_C1R(state, {5, 4}, weights, {3, 2}, {2, 1}), StatusOk);

  Image<float> source(6, 5), result(6, 5);
  FillRandom(source, 0, 1);
  // The result's step stays at 24, the bytes in a row of 6 floats, so only the source's step is
  // varied.
  const auto run = [&](int srcStep, ImageSize roi, BorderType border, float* to) {
    return ryxiGrayErodeBorder_32f_C1R(source.data(), srcStep, to, 24, roi, border, state);
  };
  // From here each call mends the fault just reported and keeps a later one, which gives the
  // order: null, size, step, multiple, border.
  EXPECT_EQ(run(3, {0, 1}, 0, nullptr), ErrNullPtr);
  EXPECT_EQ(run(3, {0, 1}, 0, result.data()), ErrSize);
  EXPECT_EQ(run(23, {6, 1}, 0, result.data()), ErrStep);
  EXPECT_EQ(run(25, {6, 1}, 0, result.data()), ErrStepMultiple);
  for (const BorderType border : {BorderType{BorderConstant}, BorderReplicate | BorderInMemTop})
    EXPECT_EQ(run(24, {6, 1}, border, result.data()), ErrBadArg);
  // The region is one column wider than the state allows and also in place; the size is reported
  // first.
  EXPECT_EQ(run(24, {6, 1}, BorderReplicate, source.data()), ErrSize);
  EXPECT_EQ(run(24, {1, 5}, BorderReplicate, result.data()), ErrSize);
  EXPECT_EQ(run(24, {5, 4}, BorderReplicate, source.data()), ErrInPlace);
  EXPECT_EQ(run(24, {5, 4}, BorderReplicate, result.data()), StatusOk);
}

}  // namespace
