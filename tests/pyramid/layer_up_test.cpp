/*
 * Checks the enlarging layer functions against plain calculations of the same results. Spread
 * lists the sources and weights that reach each position, Mean turns such a list into a value, and
 * TestSpreading applies both along the rows and then down the columns before it compares with what
 * Up returns. Doubling with 1 4 6 4 1 is calculated separately for one channel of bytes and of
 * floats. The other tests pin single values, state sizes and the order of argument checks.
 */
#include <algorithm>
#include <cmath>
#include <limits>

#include "layers.h"

namespace {

// What reaches a position of the result: a source with its weight. Weights at whole distances are taps.
struct Contribution {
  int source;
  float weight;
  bool whole;
};

std::vector<std::vector<Contribution>> Spread(int positions, const std::vector<float>& taps, float rate) {
  const int radius = static_cast<int>(taps.size()) / 2;
  std::vector<std::vector<Contribution>> result(positions);
  // Drops what falls outside the result, so the loops below need no limits of their own.
  const auto add = [&](int position, Contribution c) {
    if (0 <= position && position < positions) result[position].push_back(c);
  };
  for (int i = -radius; i < positions + radius; ++i) {
    const float place = static_cast<float>(i) * rate;
    // Adding 100 makes the cut-off round down for negative places too: -1.5 becomes -2, not -1. It
    // also swallows tiny fractions in single precision: 1.99999988 + 100 is 102, so whole is 2 and
    // f is slightly negative.
    const int whole = static_cast<int>(place + 100) - 100;
    const float f = place - static_cast<float>(whole);
    for (int m = -radius; m <= radius; ++m) {
      if (f == 0)
        add(whole + m, {i, taps[radius + m], true});
      else if (m < radius)
        add(whole + 1 + m, {i, taps[radius + m] * f + (1 - f) * taps[radius + m + 1], false});
    }
  }
  return result;
}

// A sum of float products, times the inverse of the weights. Bytes are summed in integers: products with weights
// between two taps are rounded to nearest along the rows, and cut off down the columns.
template <class T, class Value>
float Mean(const std::vector<Contribution>& contributions, Value value, double rounding) {
  // The weights are summed for each position because their total varies. At rate 2 with 1 2 1, an
  // even position gets the middle tap alone and an odd one gets two outer taps.
  float weights = 0, sum = 0;
  double integers = 0;
  for (const Contribution& c : contributions) {
    const float product = value(c.source) * c.weight;
    weights += c.weight;
    sum += product;
    // With a rounding of 0.5 a product of 10.7 counts as 11, with 0 as 10. Products with whole
    // taps are integers already.
    integers += c.whole ? static_cast<double>(value(c.source)) * c.weight : std::trunc(product + rounding);
  }
  if (weights == 0) return 0;  // short kernels leave gaps at high rates
  // Bytes come back 32768 times too large; the caller takes that factor out.
  return sizeof(T) == 1 ? static_cast<float>(integers) * (32768 / weights) : sum * (1 / weights);
}

template <class T>
void TestSpreading(const UpForm<T>& form, std::vector<Tap<T>> kernel, const std::vector<float>& taps) {
  // At 2 every source lands on a position, and the next float below 2 must behave almost the same.
  // At 4.7 three taps leave gaps: sources 0 and 1 reach positions 0, 1, 4 and 5, so 2 and 3 stay
  // 0.
  for (const float rate : {2.0f, 1.99999988f, 1.5f, 1.1f, 4.7f})
    for (const ImageSize size : {ImageSize{1, 1}, {2, 5}, {9, 3}, {14, 11}}) {
      SCOPED_TRACE(testing::Message() << size.width << "x" << size.height << "x" << form.channels << " at rate " << rate
                                      << " with " << kernel.size() << " taps");
      Image<T> source(size.width, size.height, form.channels);
      FillRandom(source, 0, sizeof(T) == 1 ? 255 : 65535);
      ImageSize min, max;
      ryxiGetPyramidUpROI(size, &min, &max, rate);
      // Takes the largest width and the smallest height, so one run covers both ends of the
      // allowed range.
      const ImageSize larger = {max.width, min.height};
      const auto contributions = Spread(std::max(larger.width, larger.height), taps, rate);

      Image<float> rows(larger.width, size.height, form.channels);
      Fill(rows, [&](int x, int y, int c) {
        const auto pixel = [&](int i) { return static_cast<float>(source(Mirrored(i, size.width), y, c)); };
        const float mean = Mean<T>(contributions[x], pixel, 0.5);
        // Rounds away a factor of 256 and leaves 128: for a row of 100s, (3276800 + 128) / 256 is
        // cut off to 12800. Skipping this step would change the bytes that the columns yield.
        return sizeof(T) == 1 ? std::floor(std::trunc(mean + 128) / 256) : mean;
      });
      Image<T> expected(larger.width, larger.height, form.channels);
      Fill(expected, [&](int x, int y, int c) -> double {
        const auto row = [&](int i) { return rows(x, Mirrored(i, size.height), c); };
        const float mean = Mean<T>(contributions[y], row, 0);
        if (sizeof(T) == 4) return mean;
        // The columns add another factor of 32768 to the 128 of the rows, which makes 0x1p22:
        // 12800 * 32768 / 0x1p22 is 100 again. Half of the divisor is added first to round to
        // nearest. Negative weights can take the mean out of range, hence the clamp.
        return std::clamp<double>(sizeof(T) == 1 ? std::floor((mean + 0x1p21f) / 0x1p22f) : mean, 0,
                                  static_cast<double>(std::numeric_limits<T>::max()));
      });
      ExpectSame(*Up(form, rate, kernel, source, larger), expected);
    }
}

// For integer forms the taps are the kernel scaled to a sum of 8192 and cut off, so three equal
// weights become 2730 each. For floats they sum to 1.
TEST(PyramidLayerUp, SpreadsPixels) {
  const auto test = [](const auto& form) {
    TestSpreading(form, {1, 1, 1}, {2730, 2730, 2730});
    TestSpreading(form, {1, 0, 1}, {4096, 0, 4096});  // has negative weights just below rate 2
    TestSpreading(form, {1, 6, 15, 20, 15, 6, 1}, {128, 768, 1920, 2560, 1920, 768, 128});
    TestSpreading(form, {-1, 4, 10, 4, -1}, {-512, 2048, 5120, 2048, -512});
    // At the usual scale the middle tap would be 8 * 4096 = 32768, one more than std::int16_t
    // holds. Mean divides by the sum of the weights, so the halved scale drops out.
    TestSpreading(form, {-3, 8, -3}, {-6144, 16384, -6144});  // half of what does not fit into 16 bits
  };
  test(UP_FORM(std::uint8_t, 1, 8u_C1R));
  test(UP_FORM(std::uint8_t, 3, 8u_C3R));
  test(UP_FORM(std::uint16_t, 1, 16u_C1R));
  test(UP_FORM(std::uint16_t, 3, 16u_C3R));
  for (const auto& form : {UP_FORM(float, 1, 32f_C1R), UP_FORM(float, 1, 32f_C1R_L), UP_FORM(float, 3, 32f_C3R)}) {
    TestSpreading(form, {1, 2, 1}, {0.25f, 0.5f, 0.25f});
    TestSpreading(form, {1, 1, 3, 6, 3, 1, 1}, {0.0625f, 0.0625f, 0.1875f, 0.375f, 0.1875f, 0.0625f, 0.0625f});
  }
}

// Doubling with 1 4 6 4 1 has a faster way. Most forms get the same results there.
TEST(PyramidLayerUp, DoublesAsItSpreads) {
  const std::vector<float> taps = {512, 2048, 3072, 2048, 512};
  TestSpreading(UP_FORM(std::uint8_t, 3, 8u_C3R), {1, 4, 6, 4, 1}, taps);
  TestSpreading(UP_FORM(std::uint16_t, 1, 16u_C1R), {1, 4, 6, 4, 1}, taps);
  TestSpreading(UP_FORM(std::uint16_t, 3, 16u_C3R), {1, 4, 6, 4, 1}, taps);
  TestSpreading(UP_FORM(float, 3, 32f_C3R), {1, 4, 6, 4, 1}, {0.0625f, 0.25f, 0.375f, 0.25f, 0.0625f});
}

// One channel of bytes repeats its last pixel and row where the others mirror.
TEST(PyramidLayerUp, DoublesBytes) {
  for (const ImageSize size : {ImageSize{1, 1}, {1, 4}, {5, 1}, {2, 2}, {19, 6}, {33, 7}})
    for (const int cut : {0, 1}) {
      Image<std::uint8_t> source(size.width, size.height);
      FillRandom(source, 0, 255);
      const ImageSize larger = {2 * size.width - cut, 2 * size.height - cut};
      Image<std::uint8_t> expected(larger.width, larger.height);
      // One pass with weights that sum to 8: odd positions lie between two pixels and take 4 of
      // each, even ones take 1 6 1. Only the far end repeats; before the first pixel, pixel 1 is
      // used. Since `value` is a callable, the pass over columns can be nested in the pass over
      // rows.
      const auto sum = [](int i, int n, auto value) {
        const int p = value(i / 2), next = value(std::min(i / 2 + 1, n - 1));
        return i % 2 == 1 ? 4 * (p + next) : value(i == 0 ? std::min(1, n - 1) : i / 2 - 1) + 6 * p + next;
      };
      // Both passes together weigh 8 * 8 = 64, so adding 32 and shifting by 6 rounds to nearest,
      // once, at the very end.
      Fill(expected, [&](int x, int y, int) {
        return (sum(y, size.height,
                    [&](int row) { return sum(x, size.width, [&](int column) { return source(column, row); }); }) +
                32) >>
               6;
      });
      ExpectSame(*Up(UP_FORM(std::uint8_t, 1, 8u_C1R), 2, {1, 4, 6, 4, 1}, source, larger), expected);
    }
}

TEST(PyramidLayerUp, DoublesFloats) {
  const UpForm<float> form = UP_FORM(float, 1, 32f_C1R);
  const std::vector<float> kernel = {1, 4, 6, 4, 1};
  Image<float> source(23, 9);
  FillRandom(source, -1, 1);
  Image<float> rows(46, 9), expected(46, 17);
  Fill(rows, [&](int x, int y, int) {
    const auto p = [&](int i) { return source(Mirrored(i, 23), y); };
    // The brackets matter: another order of additions can change the last bit of a float.
    return x % 2 == 1 ? (p(x / 2) + p(x / 2 + 1)) * 4 : (6 * p(x / 2) + p(x / 2 - 1)) + p(x / 2 + 1);
  });
  Fill(expected, [&](int x, int y, int) {
    const auto r = [&](int i) { return rows(x, Mirrored(i, 9)); };
    // The rows still carry a factor of 8. Even positions add another 8, hence 64; for odd ones 4 /
    // 64 is shortened to 1 / 16.
    return y % 2 == 1 ? (r(y / 2) + r(y / 2 + 1)) / 16 : ((6 * r(y / 2) + r(y / 2 - 1)) + r(y / 2 + 1)) / 64;
  });
  ExpectSame(*Up(form, 2, kernel, source, expected.size()), expected);

  // A single row or column repeats its last pixel.
  const std::vector<float> doubled = {1.25f, 1.5f, 2, 2.5f, 2.875f, 3};
  // At position 4 the repeated 3 gives (2 + 6 * 3 + 3) / 8 = 2.875, where mirroring would give
  // 2.75. The start does mirror: (2 + 6 * 1 + 2) / 8 = 1.25.
  const NewImage<float> row = Up(form, 2, kernel, *Rows<float>({1, 2, 3}), {6, 2});
  EXPECT_EQ(Row(*row, 0), doubled);
  EXPECT_EQ(Row(*row, 1), doubled);
  Image<float> line(1, 3);
  Fill(line, [](int, int y, int) { return y + 1; });
  const NewImage<float> column = Up(form, 2, kernel, line, {2, 6});
  for (int y = 0; y < 6; ++y) EXPECT_EQ(Row(*column, y), std::vector<float>(2, doubled[y]));
}

TEST(PyramidLayerUp, PlacesPixels) {
  using Bytes = std::vector<std::uint8_t>;
  const UpForm<std::uint8_t> form = UP_FORM(std::uint8_t, 1, 8u_C1R);
  const auto up = [&](const std::vector<std::int16_t>& kernel, float rate, const Bytes& row, int width) {
    return Row(*Up(form, rate, kernel, *Rows(row), {width, 1}), 0);
  };
  EXPECT_EQ(up({1, 4, 6, 4, 1}, 2, {0, 0, 100}, 6), (Bytes{0, 0, 13, 50, 88, 100}));
  // The same proportions, but doubled weights do not get the repeated end: position 4 is 6 * 100 /
  // 8 = 75 instead of 88, and position 5 is 4 * 100 / 8 = 50.
  EXPECT_EQ(up({2, 8, 12, 8, 2}, 2, {0, 0, 100}, 6), (Bytes{0, 0, 13, 50, 75, 50}));
  // Just below a whole position: it counts as that.
  EXPECT_EQ(up({1, 2, 1}, 1.99999988f, {0, 0, 80, 0, 0}, 9), (Bytes{0, 0, 0, 0, 80, 80, 0, 0, 0}));
  // The last row receives a mirrored row from further up than the row before it.
  Image<std::uint8_t> column(1, 2);
  // Source row 2 would land at 20 and reaches row 19 with its outer tap. It mirrors to row 0,
  // hence the 10. Source row 1 lands at 10 and reaches no further than row 11.
  column(0, 0) = 10;
  column(0, 1) = 200;
  EXPECT_EQ((*Up(form, 10, {1, 2, 1}, column, {1, 20}))(0, 19), 10);
  // Means far above 255 stay white.
  EXPECT_EQ(up({-9, 19, -9}, 2, {0, 255, 0}, 6)[2], 255);
  // Outermost taps of 0 reach nothing, not even infinity.
  const NewImage<float> row =
      Up(UP_FORM(float, 1, 32f_C1R), 2, {0, 1, 2, 1, 0}, *Rows<float>({8, INFINITY, 8, 8}), {8, 1});
  // Positions 0 and 4 are two steps from the infinite pixel, where the tap is 0. Multiplying
  // anyway would make them NaN.
  EXPECT_EQ(Row(*row, 0), (std::vector<float>{8, INFINITY, INFINITY, INFINITY, 8, 8, 8, 8}));
}

TEST(PyramidLayerUp, TellsStateSizes) {
  const auto size = [](const auto& form, ImageSize image, int taps) {
    int bytes = 0;
    EXPECT_EQ(form.getSize(image, 2, taps, &bytes), StatusOk);
    return bytes;
  };
  const auto bytes = UP_FORM(std::uint8_t, 1, 8u_C1R);
  const auto words = UP_FORM(std::uint16_t, 1, 16u_C1R);
  const auto floats = UP_FORM(float, 1, 32f_C1R);
  EXPECT_EQ(size(bytes, {64, 48}, 5), 36732);
  EXPECT_EQ(size(words, {64, 48}, 5), 33196);
  EXPECT_EQ(size(floats, {64, 48}, 5), 43280);
  EXPECT_EQ(size(bytes, {1, 1}, 3), 414);
  EXPECT_EQ(size(words, {1, 1}, 3), 405);
  EXPECT_EQ(size(floats, {1, 1}, 3), 420);
  const int area = 68 * 52;
  EXPECT_EQ(size(UP_FORM(std::uint8_t, 3, 8u_C3R), {64, 48}, 5),
            6 * area + 2 * (12 * (area + 2 * 69 - 2) + 10 + 116) + 32);
  EXPECT_EQ(size(UP_FORM(float, 3, 32f_C3R), {64, 48}, 5), 12 * area + 2 * (12 * (area + 68) + 20 + 116) + 32);
}

// The smallest states hold what the smallest images need.
template <class T>
void TestSmallStates(const UpForm<T>& form) {
  for (int width = 1; width < 6; ++width)
    for (int height = 1; height < 6; ++height)
      for (const float rate : {1 + 0x1p-23f, 1.5f})
        for (const int taps : {3, 9}) {
          Image<T> source(width, height, form.channels);
          Fill(source, [](int, int, int) { return 64; });
          ImageSize min, max;
          ryxiGetPyramidUpROI(source.size(), &min, &max, rate);
          // Equal weights must return a constant image unchanged, whatever the border does. Nine
          // taps reach past both ends of these images, and the last pixel needs the sources
          // furthest out.
          const NewImage<T> result = Up(form, rate, std::vector<Tap<T>>(taps, 1), source, max);
          EXPECT_NEAR((*result)(max.width - 1, max.height - 1), 64, 1);
        }
}

TEST(PyramidLayerUp, StaysWithinSmallStates) {
  TestSmallStates(UP_FORM(std::uint8_t, 1, 8u_C1R));
  TestSmallStates(UP_FORM(std::uint8_t, 3, 8u_C3R));
  TestSmallStates(UP_FORM(std::uint16_t, 1, 16u_C1R));
  TestSmallStates(UP_FORM(std::uint16_t, 3, 16u_C3R));
  TestSmallStates(UP_FORM(float, 1, 32f_C1R));
  TestSmallStates(UP_FORM(float, 3, 32f_C3R));
}

// Many calls carry several faults at once, so the status shows which check comes first: the size,
// then rate and taps, then the pointer.
TEST(PyramidLayerUp, ChecksArgumentsInOrder) {
  constexpr float kNan = std::numeric_limits<float>::quiet_NaN();
  const std::int16_t kernel[] = {1, 2, 3, 2, 2};
  std::uint8_t memory[20000];
  int size = 0;
  PyramidLayerUpState* state = nullptr;
  EXPECT_EQ(ryxiPyramidLayerUpGetSize_16u_C1R({0, 9}, 1, 3, nullptr), ErrSize);
  EXPECT_EQ(ryxiPyramidLayerUpGetSize_16u_C1R({9, 9}, 2, 3, nullptr), ErrNullPtr);
  EXPECT_EQ(ryxiPyramidLayerUpGetSize_16u_C1R({30000, 30000}, 2, 3, &size), ErrSizeTooLarge);
  for (const auto& [rate, taps] : {std::pair(1.0f, 3), {10.5f, 3}, {2.0f, 4}, {2.0f, 1}}) {
    EXPECT_EQ(ryxiPyramidLayerUpGetSize_16u_C1R({9, 9}, rate, taps, nullptr), ErrBadArg);
    EXPECT_EQ(ryxiPyramidLayerUpInit_16u_C1R(&state, {9, 9}, rate, nullptr, taps, 2, memory), ErrBadArg);
  }
  EXPECT_EQ(ryxiPyramidLayerUpInit_16u_C1R(&state, {9, 9}, 2, nullptr, 5, 1, memory), ErrNullPtr);
  EXPECT_EQ(ryxiPyramidLayerUpInit_16u_C1R(&state, {9, 9}, 2, kernel, 5, 1, memory), ErrBadArg);
  EXPECT_EQ(state, nullptr);

  const std::uint16_t source[300] = {};
  std::uint16_t result[4000] = {};
  const auto run = [&](int srcStep, ImageSize from, int dstStep, ImageSize to) {
    return ryxiPyramidLayerUp_16u_C1R(source, srcStep, from, result, dstStep, to, state);
  };
  EXPECT_EQ(run(0, {0, 0}, 0, {}), ErrNullPtr);
  // Init lets a NaN rate pass, and only the run rejects it. The lopsided kernel earns a warning,
  // yet the state is made and can be used.
  ASSERT_EQ(ryxiPyramidLayerUpInit_16u_C1R(&state, {9, 9}, kNan, kernel, 5, 2, memory), WarnAsymmetricKernel);
  EXPECT_EQ(run(10, {5, 4}, 18, {9, 8}), ErrBadArg);
  ASSERT_EQ(ryxiPyramidLayerUpInit_16u_C1R(&state, {9, 9}, 2, kernel, 5, 2, memory), WarnAsymmetricKernel);
  EXPECT_EQ(run(0, {0, 4}, 0, {9, 8}), ErrSize);
  EXPECT_EQ(run(9, {5, 4}, 18, {9, 8}), ErrStep);
  EXPECT_EQ(run(11, {5, 4}, 18, {9, 8}), ErrStepMultiple);
  // At rate 2, 5x4 pixels may become 9 to 10 by 7 to 8. Each of these sizes misses one of the four
  // limits by one.
  for (const ImageSize to : {ImageSize{8, 8}, {11, 8}, {9, 6}, {9, 9}}) EXPECT_EQ(run(10, {5, 4}, 22, to), ErrSize);
  EXPECT_EQ(run(10, {5, 4}, 18, {9, 8}), StatusOk);
  EXPECT_EQ(run(2, {1, 300}, 4, {2, 600}), ErrSize);  // too large for the state
}

}  // namespace
