/*
 * Checks the functions that smooth an image and shrink it to the next pyramid level. Down runs the
 * library, while SmoothIntegers or SmoothFloats computes the smoothed image and ExpectShrunk takes
 * the smaller one from it and compares. These models repeat the order of float sums and the way of
 * rounding, which change with image size, channels, kernel length and place in the row, so a new
 * order in the library needs the same change here. Further tests cover work in place, a state used
 * for several sizes, state sizes, borders in memory and the order of argument checks.
 */
#include <algorithm>
#include <cmath>
#include <limits>

#include "layers.h"
#include "pyramid/shrink.h"

// The smoothed values times 8, computed with float sums as far as these decide about the last bit.
template <class T>
static NewImage<float> SmoothIntegers(const Image<T>& source, std::vector<int> kernel) {
  constexpr bool kBytes = sizeof(T) == 1;
  const int width = source.width(), height = source.height(), channels = source.channels();
  const int taps = static_cast<int>(kernel.size()), radius = taps / 2, rowBits = kBytes ? 8 : 10;
  const double unit = kBytes ? 32768 : 2048;
  const bool small = width <= taps || height <= taps;
  int total = 0;
  for (const int tap : kernel) total += tap;
  // The taps now add up to about 8192 for bytes and 4096 for 16 bits: {1, 2, 1} becomes 2048,
  // 4096, 2048 for bytes. Two passes scale bytes by 2^26; the 8 bits dropped after the rows and
  // the 15 of unit leave 2^3, the factor of 8. For 16 bits it is 24 - 10 - 11 = 3.
  for (int& tap : kernel) tap = tap * 16384 / total >> (kBytes ? 1 : 2);

  Image<float> rows(width, height, channels);
  auto result = std::make_unique<Image<float>>(width, height, channels);
  Fill(rows, [&](int x, int y, int c) {
    std::int64_t sum = 0;
    for (int i = 0; i < taps; ++i) {
      const int product = source(Mirrored(x + i - radius, width), y, c) * kernel[i];
      // Small images drop the low bits of each product, others those of the sum. A row of byte
      // ones under {1, 1, 1} has taps of 2730, which gives 3 * (2730 >> 8) = 30 in the first case
      // and 8190 >> 8 = 31 in the second.
      sum += small ? product >> rowBits : product;
    }
    return small ? sum : sum >> rowBits;
  });
  Fill(*result, [&](int x, int y, int c) {
    const auto row = [&](int i) { return rows(x, Mirrored(y + i, height), c); };
    const auto pair = [&](int i) { return (row(-i) + row(i)) * static_cast<float>(kernel[radius + i]); };
    double exact = 0;
    for (int i = 0; i < taps; ++i) exact += static_cast<double>(row(i - radius)) * kernel[i];
    // Float rounding depends on the order: five taps add the centre last, other lengths add it
    // first and go outwards.
    float sum = row(0) * static_cast<float>(kernel[radius]);
    if (taps == 5)
      sum = (pair(1) + pair(2)) + sum;
    else
      for (int i = 1; i <= radius; ++i) sum += pair(i);

    const bool block = x * channels + c < width * channels / 8 * 8;
    // Whole groups of eight elements round halves to even, the rest of the row rounds them up: 2.5
    // becomes 2 in a group and 3 after it. At a width of 21 with one channel the groups end before
    // element 16. From seven taps on, the rest uses the sum in doubles.
    double value = block && !small ? std::nearbyint(sum / unit) : std::floor((taps < 7 ? sum : exact) / unit + 0.5);
    // Small images with three channels round down instead.
    if (small) value = std::floor(exact / unit + (channels == 1 ? 0.5 : 0));
    return kBytes ? std::clamp(value, -32768.0, 32767.0) : value;
  });
  return result;
}

// The next level from the smoothed values.
template <class T>
static void ExpectShrunk(const Image<T>& result, const Image<float>& smoothed, float rate) {
  constexpr bool kFloats = std::is_same_v<T, float>;
  const int width = smoothed.width(), height = smoothed.height();
  // So close to 2, pixels 0, 2, 4 and so on are taken without blending. This includes the 1.99999
  // of TestIntegers, where pixel 1 would otherwise get a small share.
  const bool halve =
      std::fabs(rate - 2.0) <= 0.00002 && result.width() == (width + 1) / 2 && result.height() == (height + 1) / 2;
  const auto between = [&](int i, int n, auto value) {
    if (halve) return value(2 * i);
    // At rate 1.5, i = 1 lies at 1.5 and blends pixels 1 and 2 in halves. Integers round after
    // each direction: 10 and 13 give 6.5 + 0.5 + 5 = 12. With n = 4, i = 2 lies on pixel 3, which
    // is taken alone because there is no pixel 4.
    const float place = static_cast<float>(i) * rate;
    const int before = static_cast<int>(place);
    const float f = place - static_cast<float>(before);
    if (before + 1 == n) return value(before);
    if (kFloats) return value(before + 1) * f + value(before) * (1 - f);
    return std::trunc(value(before + 1) * f + 0.5f + value(before) * (1 - f));
  };
  Image<T> expected(result.width(), result.height(), result.channels());
  Fill(expected, [&](int x, int y, int c) -> double {
    const float value = between(
        y, height, [&](int row) { return between(x, width, [&](int column) { return smoothed(column, row, c); }); });
    if (kFloats) return value;
    // Takes out the factor of 8 and rounds halves up: 20 becomes floor(24 / 8) = 3. Kernels with
    // negative taps can leave the range of T, hence the clamp.
    return std::clamp<double>(std::floor((value + 4) / 8), 0, static_cast<double>(std::numeric_limits<T>::max()));
  });
  ExpectSame(result, expected);
}

constexpr ImageSize kSizes[] = {{1, 1}, {2, 9}, {9, 3}, {4, 4}, {6, 7}, {8, 8}, {21, 10}, {37, 22}, {44, 5}, {11, 200}};

template <class T>
static void TestIntegers(const DownForm<T>& form) {
  for (const std::vector<std::int16_t>& kernel : {std::vector<std::int16_t>{1, 2, 1},
                                                  {1, 1, 1},
                                                  {3, 7, 23, 7, 3},
                                                  {-1, 4, 9, 4, -1},
                                                  {3, 7, 13, 29, 13, 7, 3},
                                                  {1, 2, 3, 4, 5, 4, 3, 2, 1}})
    for (const ImageSize size : kSizes)
      for (const float rate : {2.0f, 1.99999f, 1.5f, 3.3f}) {
        SCOPED_TRACE(testing::Message() << size.width << "x" << size.height << "x" << form.channels << " at rate "
                                        << rate << " with " << kernel.size() << " taps");
        // Halving 8u images with five taps has a test of its own.
        if (sizeof(T) == 1 && form.channels == 1 && kernel.size() == 5 && size.width > 5 && size.height > 5 &&
            rate == 2)
          continue;
        // The skipped case needs a rate of exactly 2. At 1.99999 the same images stay in this
        // test, halved but smoothed with float sums.
        Image<T> source(size.width, size.height, form.channels);
        FillRandom(source, 0, std::numeric_limits<T>::max(), size.width);
        ExpectShrunk(*Down(form, rate, kernel, source), *SmoothIntegers(source, {kernel.begin(), kernel.end()}), rate);
      }
}

TEST(PyramidLayerDown, ShrinksIntegers) {
  TestIntegers(DOWN_FORM(std::uint8_t, 1, 8u_C1R));
  TestIntegers(DOWN_FORM(std::uint8_t, 3, 8u_C3R));
  TestIntegers(DOWN_FORM(std::uint16_t, 1, 16u_C1R));
  TestIntegers(DOWN_FORM(std::uint16_t, 3, 16u_C3R));
}

TEST(PyramidLayerDown, HalvesBytesInIntegers) {
  const DownForm<std::uint8_t> form = DOWN_FORM(std::uint8_t, 1, 8u_C1R);
  // The kernel {1, 4, 6, 4, 1} works with its own taps and rounds once: a flat 200 gives 16 * 3200
  // + 128 = 51328, and 51328 >> 8 = 200. The others use the byte taps of SmoothIntegers, even {2,
  // 8, 12, 8, 2}, which has the same proportions. Their rounding of 3 << 16 is three quarters of 1
  // << 18, so that 10.25 already becomes 11.
  struct Case {
    std::vector<std::int16_t> kernel;
    std::vector<int> taps;
    int rowBits, rounding, bits;
  };
  for (const Case& c : {Case{{1, 4, 6, 4, 1}, {1, 4, 6, 4, 1}, 0, 128, 8},
                        Case{{2, 8, 12, 8, 2}, {512, 2048, 3072, 2048, 512}, 8, 3 << 16, 18},
                        Case{{3, 10, 20, 10, 3}, {534, 1780, 3561, 1780, 534}, 8, 3 << 16, 18},
                        Case{{-1, 4, 9, 4, -1}, {-546, 2184, 4915, 2184, -546}, 8, 3 << 16, 18}})
    for (const ImageSize size : {ImageSize{6, 6}, {7, 7}, {17, 12}, {18, 6}, {20, 9}, {35, 8}, {52, 21}, {69, 7}}) {
      SCOPED_TRACE(testing::Message() << size.width << "x" << size.height << ", kernel " << c.kernel[0] << " "
                                      << c.kernel[1]);
      Image<std::uint8_t> source(size.width, size.height, 1, {.slack = 3});
      FillRandom(source, 0, 255);
      const NewImage<std::uint8_t> result = Down(form, 2, c.kernel, source);
      Image<std::uint8_t> expected(result->width(), result->height());
      Fill(expected, [&](int x, int y, int) {
        int sum = c.rounding;
        for (int i = 0; i < 5; ++i) {
          int row = 0;
          for (int k = 0; k < 5; ++k)
            row += c.taps[k] * source(Mirrored(2 * x + k - 2, size.width), Mirrored(2 * y + i - 2, size.height));
          sum += c.taps[i] * (row >> c.rowBits);
        }
        return std::clamp(sum >> c.bits, 0, 255);
      });
      ExpectSame(*result, expected);
    }
}

// Floats round after each addition, so that the order of the sums counts. C is the product of the centre, p(j) that of
// the pair at distance j; `column` and `element` tell the place in a row.
template <class Product>
static float RowSum(Product p, float left, float right, int channels, int radius, int column, int element, int width) {
  const float C = p(0);
  const auto add = [&](float sum, int first, int last) {  // pairs in this order, up or down
    for (int j = first; first <= last ? j <= last : j >= last; j += first <= last ? 1 : -1) sum = sum + p(j);
    return sum;
  };
  const bool border = column < radius || column >= width - radius;
  if (channels == 1) {
    if (radius == 1) return C + p(1);
    // Near the border the pairs go from the outermost inwards.
    if (border) return add(C, radius, 1);
    if (radius == 2) return (C + p(1)) + p(2);
    // Inner columns come in groups of four with one order, the rest has another. For radius 3 and
    // width 37, spare is 27 and groups 7, so columns 3 to 30 are grouped and 31 to 33 are the
    // rest.
    const int spare = width - 2 * radius - std::max(radius, 4), groups = spare >= 0 ? spare / 4 + 1 : 0;
    const float sum = column < radius + 4 * groups ? ((p(1) + C) + p(3)) + p(2) : (p(3) + p(1)) + (p(2) + C);
    return radius > 3 ? add(sum, radius, 4) : sum;
  }
  if (radius == 1) {
    // Between element 4 and end, the two outer products are formed and rounded separately instead
    // of as a pair. Width 37 gives 12 * (89 / 12 + 1) + 4 = 100, so this holds for elements 4 to
    // 99 of 111.
    const int end = width < 9 ? 0 : 12 * ((3 * width - 22) / 12 + 1) + 4;
    return element < 4 || element >= end ? C + p(1) : (left + C) + right;
  }
  if (radius == 2) return width >= 7 && column == 1 ? p(2) + (C + p(1)) : (p(2) + p(1)) + C;
  // Whole blocks of `lanes` pairs in as many running sums, then the rest.
  const auto addBlocks = [&](int lanes, auto pair) {
    // The centre starts the first sum. With radius 5, four lanes and the border order, the sums
    // are C + p(5), p(4), p(3), p(2). Folding gives ((C + p(5)) + p(3)) + (p(4) + p(2)), and p(1)
    // comes last.
    float sums[8] = {C};
    const int whole = radius / lanes * lanes;
    for (int i = 0; i < whole; ++i) sums[i % lanes] += pair(i);
    for (int half = lanes / 2; half > 0; half /= 2)
      for (int i = 0; i < half; ++i) sums[i] += sums[i + half];
    for (int i = whole; i < radius; ++i) sums[0] += pair(i);
    return sums[0];
  };
  if (border) return addBlocks(4, [&](int i) { return p(radius - i); });
  // Leaves the last two elements before the border to the eight lanes below, 97 and 98 for radius
  // 4 and width 37. In images no wider than three radii all inner elements go there.
  if (width > 3 * radius && element < 3 * (width - radius) - 2) return add((p(2) + p(1)) + C, radius, 3);
  return addBlocks(8, [&](int i) { return p(1 + i); });
}

static NewImage<float> SmoothFloats(const Image<float>& source, const std::vector<float>& kernel) {
  const int width = source.width(), height = source.height(), channels = source.channels();
  const int taps = static_cast<int>(kernel.size()), radius = taps / 2;
  const bool small = width <= taps || height <= taps;
  const auto sum = [&](auto value, auto add) {
    const auto tap = [&](int i) { return value(i) * kernel[radius + i]; };
    // Adding a pair before multiplying rounds differently from adding two products. Small images
    // therefore have their own way, tap by tap from left to right.
    if (!small) return add([&](int j) { return j == 0 ? tap(0) : (value(-j) + value(j)) * kernel[radius + j]; }, tap);
    float total = tap(-radius);
    for (int i = 1 - radius; i <= radius; ++i) total = total + tap(i);
    return total;
  };
  Image<float> rows(width, height, channels);
  auto result = std::make_unique<Image<float>>(width, height, channels);
  Fill(rows, [&](int x, int y, int c) {
    return sum(
        [&](int i) { return source(Mirrored(x + i, width), y, c); },
        [&](auto p, auto tap) { return RowSum(p, tap(-1), tap(1), channels, radius, x, x * channels + c, width); });
  });
  Fill(*result, [&](int x, int y, int c) {
    return sum([&](int i) { return rows(x, Mirrored(y + i, height), c); },
               [&](auto p, auto) {
                 float total = radius < 3 ? p(0) + p(1) : ((p(2) + p(3)) + p(1)) + p(0);
                 for (int j = radius < 3 ? 2 : 4; j <= radius; ++j) total = total + p(j);
                 return total;
               });
  });
  return result;
}

static void TestFloats(const DownForm<float>& form) {
  for (std::vector<float> kernel : {std::vector<float>{1, 3, 1},
                                    {1, 2, 4, 2, 1},
                                    {1, 2, 3, 7, 3, 2, 1},
                                    {1, 1, 2, 3, 5, 3, 2, 1, 1},
                                    {-1, 2, 3, 5, 6, 7, 6, 5, 3, 2, -1},
                                    {1, 1, 2, 3, 5, 4, 7, 6, 8, 9, 8, 6, 7, 4, 5, 3, 2, 1, 1}})
    for (const ImageSize size :
         {ImageSize{1, 1}, {9, 3}, {4, 4}, {8, 9}, {9, 8}, {12, 12}, {16, 13}, {37, 22}, {7, 8}, {11, 10}})
      for (const float rate : {2.0f, 1.5f, 3.3f}) {
        SCOPED_TRACE(testing::Message() << size.width << "x" << size.height << "x" << form.channels << " at rate "
                                        << rate << " with " << kernel.size() << " taps");
        Image<float> source(size.width, size.height, form.channels);
        FillRandom(source, -1, 1, size.width);
        // Summed and divided in float, as a total in double could change the last bit of a tap.
        float total = 0;
        for (const float tap : kernel) total += tap;
        std::vector<float> normalised = kernel;
        for (float& tap : normalised) tap /= total;
        ExpectShrunk(*Down(form, rate, kernel, source), *SmoothFloats(source, normalised), rate);
      }
}

TEST(PyramidLayerDown, ShrinksFloats) {
  TestFloats(DOWN_FORM(float, 1, 32f_C1R));
  TestFloats(DOWN_FORM(float, 1, 32f_C1R_L));
  TestFloats(DOWN_FORM(float, 3, 32f_C3R));
}

// Long kernels add in running sums. A slope stays what it is, away from the borders.
TEST(PyramidLayerDown, KeepsSlopesUnderLongKernels) {
  std::vector<float> kernel(19, 1);
  // Leaves 16 ones, so each tap becomes exactly 1 / 16 and the sums of these whole numbers lose
  // nothing, which allows the comparison for equality. The loops stay 9 pixels, the radius, away
  // from the edges: column 2 * 24 + 9 = 57 is still below 60.
  kernel[0] = kernel[9] = kernel[18] = 0;
  const auto test = [&](const DownForm<float>& form) {
    Image<float> source(60, 50, form.channels);
    Fill(source, [](int x, int y, int c) { return x + 2 * y + 100 * c; });
    const NewImage<float> result = Down(form, 2, kernel, source);
    for (int y = 5; y < 20; ++y)
      for (int x = 5; x < 25; ++x)
        for (int c = 0; c < form.channels; ++c) ASSERT_EQ((*result)(x, y, c), source(2 * x, 2 * y, c));
  };
  test(DOWN_FORM(float, 1, 32f_C1R));
  test(DOWN_FORM(float, 3, 32f_C3R));
}

template <class T>
static void TestInPlace(const DownForm<T>& form, const std::vector<Tap<T>>& kernel) {
  for (const float rate : {2.0f, 1.1f, 6.0f}) {
    Image<T> image(41, 30, form.channels);
    FillRandom(image, 0, 100);
    // Has to come before the run below, which overwrites the image it reads.
    const NewImage<T> expected = Down(form, rate, kernel, image);
    const DownState<T> state(form, image.size(), rate, kernel);
    EXPECT_EQ(
        form.run(image.data(), image.step(), image.size(), image.data(), image.step(), expected->size(), state.state),
        StatusOk);
    for (int y = 0; y < expected->height(); ++y)
      EXPECT_TRUE(std::equal(image.row(y), image.row(y) + expected->width() * form.channels, expected->row(y)))
          << "row " << y << " at rate " << rate;
  }
}

TEST(PyramidLayerDown, ShrinksInPlace) {
  TestInPlace(DOWN_FORM(std::uint8_t, 1, 8u_C1R), {1, 4, 6, 4, 1});
  TestInPlace(DOWN_FORM(std::uint8_t, 3, 8u_C3R), {1, 2, 1});
  TestInPlace(DOWN_FORM(std::uint16_t, 1, 16u_C1R), {1, 6, 15, 20, 15, 6, 1});
  TestInPlace(DOWN_FORM(float, 1, 32f_C1R), {1, 4, 6, 4, 1});
}

// Sums beyond 32 bits are not taken for negative.
TEST(PyramidLayerDown, KeepsWhiteWhite) {
  Image<std::uint16_t> source(3, 3);
  // The centre tap becomes 8192. The row gives 65535 * 8192 >> 10 = 524280, and 524280 * 8192 =
  // 4294901760 would be -65536 as a signed 32-bit number, hence black instead of white.
  source(0, 0) = 65535;
  EXPECT_EQ((*Down(DOWN_FORM(std::uint16_t, 1, 16u_C1R), 2, {-1, 4, -1}, source))(0, 0), 65535);

  Image<std::uint16_t> stripes(7, 7);
  // Here the row pass is the one to exceed 32 bits with sign: around column 2 both white stripes
  // have the tap 6 * 4096, together 49152 * 65535 = 3221176320.
  Fill(stripes, [](int x, int, int) { return x == 1 || x == 3 ? 65535 : 0; });
  EXPECT_EQ((*Down(DOWN_FORM(std::uint16_t, 1, 16u_C1R), 2, {-2, 6, -7, 6, -2}, stripes))(1, 1), 65535);
}

TEST(PyramidLayerDown, ServesAllLevelsWithOneState) {
  const DownForm<std::uint8_t> form = DOWN_FORM(std::uint8_t, 1, 8u_C1R);
  const std::vector<std::int16_t> kernel = {1, 4, 6, 4, 1};
  // Made for 64x48, yet images of 48x64 and 7x500 must work too: more rows are accepted, while a
  // width of 4000 is refused at the end.
  const DownState<std::uint8_t> state(form, {64, 48}, 2.5f, kernel);
  const auto run = [&](const Image<std::uint8_t>& source) {
    ImageSize size;
    ryxiGetPyramidDownROI(source.size(), &size, 2.5f);
    Image<std::uint8_t> result(size.width, size.height);
    const Status status =
        form.run(source.data(), source.step(), source.size(), result.data(), result.step(), size, state.state);
    if (status == StatusOk) ExpectSame(result, *Down(form, 2.5f, kernel, source));
    return status;
  };
  for (const ImageSize size : {ImageSize{64, 48}, {26, 19}, {10, 8}, {4, 3}, {2, 1}, {1, 1}, {48, 64}, {7, 500}}) {
    Image<std::uint8_t> source(size.width, size.height);
    FillRandom(source, 0, 255);
    EXPECT_EQ(run(source), StatusOk) << size.width << "x" << size.height;
  }
  EXPECT_EQ(run(Image<std::uint8_t>(4000, 48)), ErrSize);
}

// Results that are little smaller than the image take the most memory.
TEST(PyramidLayerDown, FitsIntoItsState) {
  Down(DOWN_FORM(std::uint8_t, 1, 8u_C1R), 1.1f, {1, 2, 1}, Image<std::uint8_t>(5000, 4));
}

TEST(PyramidLayerDown, TellsStateSizes) {
  const auto size = [](const auto& form, ImageSize image, float rate, int taps, int* buffer) {
    int state = 0;
    EXPECT_EQ(form.getSize(image, rate, taps, &state, buffer), StatusOk);
    return state;
  };
  // Stays 7 for the 4x4 images: with five taps they are small, and the functions do not write a
  // buffer size.
  int buffer = 7;
  EXPECT_EQ(size(DOWN_FORM(std::uint16_t, 1, 16u_C1R), {4, 4}, 2, 5, &buffer), 1318);
  EXPECT_EQ(size(DOWN_FORM(float, 1, 32f_C1R), {4, 4}, 2, 5, &buffer), 1228);
  EXPECT_EQ(size(DOWN_FORM(std::uint8_t, 1, 8u_C1R), {4, 4}, 2, 5, &buffer), 1248);
  EXPECT_EQ(buffer, 7);
  // Five ring rows and the work image of 640x480, with a table of ten levels.
  EXPECT_EQ(size(DOWN_FORM(std::uint16_t, 1, 16u_C1R), {640, 480}, 2, 5, &buffer),
            5 * (4 * 640 + 4 * 7 + 110) + 192 + 4 * 640 * 480 + 4 * 640 + 80 + 352);
  EXPECT_EQ(size(DOWN_FORM(float, 3, 32f_C3R), {640, 480}, 2, 5, &buffer),
            5 * (4 * 1920 + 24 * 7 + 88) + 224 + 4 * 1920 * 480 + 4 * (1920 + 5) + 80 + 368);
  EXPECT_EQ(size(DOWN_FORM(std::uint8_t, 3, 8u_C3R), {641, 480}, 2, 5, &buffer),
            5 * (4 * 1924 + 6 * 7 + 106) + 192 + 4 * 1924 + 2 * (1928 * 480 + 5) + 80 + 352);
  EXPECT_EQ(buffer, 8 * 641);
  int state = 7;
  // Four bytes for each of 30000 * 30000 pixels make 3.6 billion, more than an int can hold.
  EXPECT_EQ(ryxiPyramidLayerDownGetSize_16u_C1R({30000, 30000}, 2, 5, &state, &buffer), ErrSizeTooLarge);
  EXPECT_EQ(state, 7);
}

TEST(PyramidLayerDown, TakesTheLeftHalfOfAKernel) {
  const DownForm<std::uint16_t> form = DOWN_FORM(std::uint16_t, 1, 16u_C1R);
  const DownState<std::uint16_t> symmetric(form, {20, 20}, 2, {1, 4, 6, 4, 1});
  // The right half is replaced by the mirrored left one, with a warning. The whole memory is
  // compared, so no byte of the state may depend on the given right half.
  const DownState<std::uint16_t> other(form, {20, 20}, 2, {1, 4, 6, 0, 0}, WarnAsymmetricKernel);
  EXPECT_EQ(std::memcmp(symmetric.memory->data(), other.memory->data(), symmetric.memory->size()), 0);
  const DownState<float> nearly(DOWN_FORM(float, 1, 32f_C1R), {20, 20}, 2, {1e-40f, 1, 0});
  EXPECT_NE(nearly.state, nullptr);
}

TEST(PyramidLayerDown, ChecksArgumentsInOrder) {
  constexpr float kNan = std::numeric_limits<float>::quiet_NaN();
  const std::int16_t kernel[] = {1, 2, 1, 0}, sharp[] = {-4, 9, -4};
  std::uint8_t memory[20000];
  int size = 0, buffer = 0;
  PyramidLayerDownState* state = nullptr;
  EXPECT_EQ(ryxiPyramidLayerDownGetSize_16u_C1R({0, 9}, 2, 3, &size, nullptr), ErrNullPtr);
  EXPECT_EQ(ryxiPyramidLayerDownGetSize_16u_C1R({0, 9}, 1, 3, &size, &buffer), ErrSize);
  // The 3 in the sixth place is refused even before the null kernel.
  EXPECT_EQ(ryxiPyramidLayerDownInit_16u_C1R(&state, {9, 9}, 2, nullptr, 3, 3, memory, memory), ErrBadArg);
  EXPECT_EQ(ryxiPyramidLayerDownInit_16u_C1R(&state, {9, 9}, 2, kernel, 3, 2, memory, nullptr), ErrNullPtr);
  EXPECT_EQ(ryxiPyramidLayerDownInit_16u_C1R(&state, {9, 0}, 1, kernel, 3, 2, memory, nullptr), ErrSize);
  for (const auto& [rate, taps] : {std::pair(1.0f, 3), {10.5f, 3}, {kNan, 3}, {2.0f, 4}, {2.0f, 1}}) {
    EXPECT_EQ(ryxiPyramidLayerDownGetSize_16u_C1R({9, 9}, rate, taps, &size, &buffer), ErrBadArg);
    EXPECT_EQ(ryxiPyramidLayerDownInit_16u_C1R(&state, {9, 9}, rate, kernel, taps, 2, memory, memory), ErrBadArg);
  }
  // Scaled as in SmoothIntegers, 9 out of a total of 1 becomes 36864, above the 32767 of a signed
  // 16-bit number. The -7 in KeepsWhiteWhite gives -28672 and is accepted.
  EXPECT_EQ(ryxiPyramidLayerDownInit_16u_C1R(&state, {9, 9}, 2, sharp, 3, 2, memory, memory), ErrBadArg);
  EXPECT_EQ(state, nullptr);

  // No buffer is needed here, as 3 rows are no more than the 3 taps; the same null was refused for
  // 9x9 above.
  ASSERT_EQ(ryxiPyramidLayerDownInit_16u_C1R(&state, {9, 3}, 2, kernel, 3, 2, memory, nullptr), StatusOk);
  const std::uint16_t source[30] = {};
  std::uint16_t result[30] = {};
  const auto run = [&](int srcStep, ImageSize from, int dstStep, ImageSize to) {
    return ryxiPyramidLayerDown_16u_C1R(source, srcStep, from, result, dstStep, to, state);
  };
  EXPECT_EQ(ryxiPyramidLayerDown_16u_C1R(source, 0, {0, 0}, result, 0, {0, 0}, nullptr), ErrNullPtr);
  EXPECT_EQ(run(0, {0, 3}, 0, {5, 2}), ErrSize);
  // Rows take 18 and 10 bytes. Short steps are reported before odd ones, and both before a result
  // size other than the 5x2 that belongs to 9x3 at rate 2.
  EXPECT_EQ(run(17, {9, 3}, 10, {5, 2}), ErrStep);
  EXPECT_EQ(run(18, {9, 3}, 9, {5, 2}), ErrStep);
  EXPECT_EQ(run(19, {9, 3}, 10, {4, 2}), ErrStepMultiple);
  EXPECT_EQ(run(18, {9, 3}, 11, {4, 2}), ErrStepMultiple);
  EXPECT_EQ(run(18, {9, 3}, 12, {6, 2}), ErrSize);
  EXPECT_EQ(run(18, {9, 3}, 10, {5, 1}), ErrSize);
  EXPECT_EQ(run(18, {9, 3}, 10, {5, 2}), StatusOk);
}

// The filters can also read on beyond the region.
TEST(PyramidLayerDown, ReadsBordersInMemory) {
  const DownForm<std::uint8_t> form = DOWN_FORM(std::uint8_t, 1, 8u_C1R);
  const std::vector<std::int16_t> kernel = {1, 2, 3, 4, 3, 2, 1};
  // The region at (4, 4) has 4 pixels around it, enough for the radius of 3, so its result must
  // equal the whole one from (2, 2) on. Both widths, 40 and 32, are multiples of eight, so neither
  // has a rest of the row that rounds differently.
  Image<std::uint8_t> source(40, 30), result(16, 11);
  FillRandom(source, 0, 255);
  const NewImage<std::uint8_t> whole = Down(form, 2, kernel, source);
  const ImageSize size = {32, 22};
  const DownState<std::uint8_t> state(form, size, 2, kernel);
  const ryxcv::LayerCall<std::uint8_t> call = {
      {&source(4, 4), source.step(), size, 1, ryxcv::Border(BorderMirror | BorderInMem), nullptr},
      result.data(),
      result.step(),
      result.size(),
      *state.state};
  ASSERT_EQ((ryxcv::Smooth<std::uint8_t, 1, ryxcv::kAnySize>(call)), StatusOk);
  for (int y = 0; y < result.height(); ++y)
    EXPECT_TRUE(std::equal(result.row(y), result.row(y) + result.width(), &(*whole)(2, y + 2))) << "row " << y;
}

TEST(PyramidLayerDown, ScalesByPowersOfTwo) {
  using ryxcv::ScaleFactorFromTable;
  EXPECT_EQ(ScaleFactorFromTable(11), 0x1p-11f);
  EXPECT_EQ(ScaleFactorFromTable(-127), 0x1p127f);
  EXPECT_EQ(ScaleFactorFromTable(149), 0x1p-149f);
  // 2^-149 is the smallest float above zero. The bits are compared because -0.0 would pass a test
  // for equality.
  for (const int n : {150, 1000}) EXPECT_TRUE(SameBits(ScaleFactorFromTable(n), 0.0f));
  for (const int n : {-128, -1000}) EXPECT_EQ(ScaleFactorFromTable(n), std::numeric_limits<float>::infinity());
}
