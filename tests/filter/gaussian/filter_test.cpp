/*
 * Checks the Gaussian filter calls for bytes, 16-bit words and floats against a slow reference
 * that repeats the float arithmetic down to the order of the additions. For each case TestFilters
 * builds a random source, asks for the record sizes, initializes the records and filters; Region
 * then works out the expected image from HalfKernel, BorderIndex and Sum. The older form, the
 * Border form and GaussianRowRing are compared with that checked result. The later tests call the
 * filters on small inputs for single properties: order of addition, NaNs, mirrored rows, records
 * of another type and the order of argument checks.
 */
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <limits>
#include <vector>

#include "border/border_index.h"
#include "core/memory.h"
#include "filter/gaussian/ring.h"
#include "ryxcv/filter_gaussian.h"
#include "support/image.h"

using namespace ryxcv;

namespace {

// The size is looked at before the sign, so a four-byte T counts as float. For two bytes, T(-1) is
// 65535 if T is unsigned and -1 if it is signed.
template <class T>
constexpr DataType kDataType = sizeof(T) == 1   ? DataType8u
                               : sizeof(T) == 4 ? DataType32f
                               : T(-1) > T(0)   ? DataType16u
                                                : DataType16s;

// ---- A plain reading of the formulas.

// From the outermost tap to the middle one.
std::vector<float> HalfKernel(int kernelSize, float sigma) {
  std::vector<float> taps;
  float sum = 0;
  // Five taps give the distances 2 and 1, then the middle tap, which is 1 before scaling. Each
  // outer tap enters the sum twice because it stands on both sides of the middle.
  for (int distance = kernelSize / 2; distance > 0; --distance) {
    taps.push_back(std::exp(-static_cast<float>(distance * distance) / (sigma * (sigma + sigma))));
    sum += taps.back() + taps.back();
  }
  taps.push_back(1);
  // Multiplying by the reciprocal can round differently from dividing by the sum, so the expected
  // values depend on keeping it this way.
  const float scale = 1 / (1 + sum);
  for (float& tap : taps) tap *= scale;
  return taps;
}

template <class Value>
float Sum(const std::vector<float>& half, bool pairwise, Value value) {
  // With four half taps `last` is 6: values 0 and 6, 1 and 5, 2 and 4 are added before they are
  // multiplied, and value 3 takes the middle tap.
  const int last = 2 * static_cast<int>(half.size()) - 2;
  std::vector<float> products;
  for (int i = 0; i < last - i; ++i) products.push_back((value(i) + value(last - i)) * half[i]);
  products.push_back(value(last / 2) * half.back());
  // This order needs exactly four products, so both callers ask for it with radius 3 alone. Float
  // addition is not associative, so the two orders can give different sums.
  if (pairwise) return (products[0] + products[1]) + (products[2] + products[3]);
  float sum = products[0];
  for (std::size_t i = 1; i < products.size(); ++i) sum += products[i];
  return sum;
}

// Of `count` elements, whether element i stands outside the whole groups that follow the first 16-byte boundary. `lead`
// elements stand before that boundary.
bool OutsideGroups(int i, int lead, int count, int group) {
  // With lead 1, count 12 and group 8, one whole group fits: (12 - 1) % 8 is 3, so elements 1 to 8
  // are inside, and 0 and 9 to 11 are outside.
  return count < lead + group || i < lead || i >= count - (count - lead) % group;
}

// The region to filter, which begins at (`left`, `top`) of a possibly larger image. Where a side
// continues in memory, coordinates below 0 or beyond `size` still name pixels of that image.
template <class T>
struct Region {
  // Held by reference, so the image must outlive the region. `borderValue` has one value for each
  // channel.
  const Image<T>& image;
  int left, top;
  ImageSize size;
  BorderType borderType;
  std::vector<T> borderValue;

  // An element of a source row, filtered horizontally.
  float Row(const std::vector<float>& half, int x, int y, int channel) const {
    const Border border(borderType);
    const int channels = image.channels(), radius = static_cast<int>(half.size()) - 1, width = size.width;
    const int row = BorderIndex(y, size.height, border.kind, border.above, border.below);
    // A row made of the constant is not run through the taps: the border value itself stands for
    // the filtered row, without the rounding that scaled taps could add.
    if (row == kBorderConstant) return borderValue[channel];
    // The row is cut where the taps begin to reach over an edge. Each piece has groups of its own.
    const bool narrow = width < 2 * radius;
    // With width 14, radius 3 and neither side in memory, the pieces are columns 0 to 2, 3 to 10
    // and 11 to 13. A narrow row, or one that continues in memory on both sides, is a single
    // piece.
    const int first = narrow || border.left ? 0 : radius, last = narrow || border.right ? width : width - radius;
    const int begin = x < first ? 0 : x < last ? first : last;
    const int end = x < first ? first : x < last ? last : width;
    // Groups count elements, not pixels, and the lead follows from where the piece starts in the
    // row, not from its address. A piece that starts at column 3 has lead 1 with one channel, and
    // lead 3 with three channels, since 9 % 4 is 1.
    const bool pairwise = radius == 3 && OutsideGroups((x - begin) * channels + channel, (4 - begin * channels % 4) % 4,
                                                       (end - begin) * channels, sizeof(T) == 1 ? 8 : 4);
    return Sum(half, pairwise, [&](int i) -> float {
      // Tap i runs from 0 to 2 * radius, so i == radius reads column x itself.
      const int column = BorderIndex(x + i - radius, width, border.kind, border.left, border.right);
      return column == kBorderConstant ? borderValue[channel] : image(left + column, top + row, channel);
    });
  }

  void ExpectFiltered(const std::vector<float>& half, const Image<T>& result) const {
    const int channels = image.channels(), radius = static_cast<int>(half.size()) - 1;
    // The horizontal pass keeps unrounded floats, with `radius` more rows above and below. Row y
    // of `rows` is source row y - radius, so the taps for output row y read `rows` from y to y + 2
    // * radius.
    Image<float> rows(size.width, size.height + 2 * radius, channels);
    Fill(rows, [&](int x, int y, int c) { return Row(half, x, y - radius, c); });
    Image<T> expected(size.width, size.height, channels);
    Fill(expected, [&](int x, int y, int c) -> double {
      // For floats the order of the vertical sums depends on where the result row lies in memory.
      // At 4 bytes behind a 16-byte boundary, (16 - 4) / 4 = 3 elements come before the groups; at
      // a misalignment that is no multiple of 4 there are no groups at all. Other types count from
      // the start of the row.
      const int misalignment = std::is_same_v<T, float> ? AddressAsInteger(result.row(y)) % 16 : 0;
      const bool pairwise =
          radius == 3 && (misalignment % 4 != 0 ||
                          OutsideGroups(x * channels + c, (16 - misalignment) % 16 / 4, size.width * channels, 4));
      const float sum = Sum(half, pairwise, [&](int i) { return rows(x, y + i, c); });
      // Floats must leave before the clamp: numeric_limits<float>::min() is the smallest positive
      // normal value, so clamping would destroy zeros and negative results.
      if (std::is_same_v<T, float>) return sum;
      // In the default rounding mode nearbyint takes ties to the even number, so 2.5 becomes 2.
      return std::clamp<double>(std::nearbyint(sum), std::numeric_limits<T>::min(), std::numeric_limits<T>::max());
    });
    ExpectSame(result, expected);
  }
};

// ---- The exports of one element type and channel count.

template <class T>
using Filter = Status(RYXCV_CALL*)(const T*, int, T*, int, ImageSize, BorderType, const T*, const FilterGaussianSpec*,
                                   std::uint8_t*);

// The two records that a filter takes, of exactly the sizes that the queries answer.
struct Records {
  WorkBuffer spec, buffer;
  FilterGaussianSpec* get() const { return reinterpret_cast<FilterGaussianSpec*>(spec.data()); }
};

struct Sizes {
  int spec = 0, buffer = 0;
};
Sizes Sizes_L(ImageSize size, int kernelSize, DataType dataType, int channels) {
  Sizes sizes;
  int initBuffer = 0;
  EXPECT_EQ(ryxiFilterGaussianGetSpecSize_L(kernelSize, dataType, channels, &sizes.spec, &initBuffer), StatusOk);
  // The size is asked for BorderMirror whatever border the caller filters with, so this one answer
  // has to be enough for each border type tested. The size in `initBuffer` is dropped because the
  // callers lend the filter's buffer to the initialization too.
  EXPECT_EQ(ryxiFilterGaussianGetBufferSize_L(size, kernelSize, dataType, BorderMirror, channels, &sizes.buffer),
            StatusOk);
  return sizes;
}
Sizes OlderSizes(ImageSize size, int kernelSize, DataType dataType, int channels) {
  Sizes sizes;
  // The older query answers both sizes in one call and takes no border type.
  EXPECT_EQ(ryxiFilterGaussianGetBufferSize(size, kernelSize, dataType, channels, &sizes.spec, &sizes.buffer),
            StatusOk);
  return sizes;
}

// `borderForm` is a type of its own because the Border forms differ: with one channel they take
// the value itself and come wrapped by ByValue, with three channels they take a pointer.
template <class T, class BorderForm>
void TestFilters(int channels, T low, T high, Filter<T> filter_L, Filter<T> filter, BorderForm borderForm) {
  // The values differ between channels, for bytes 255, 0 and 85, so that a mixed-up channel shows.
  const std::vector<T> borderValue = {high, low, T(high / 3)};
  const float sigma = 1.3f;
  // The seed also picks the guard side, slack and misalignment by its remainders modulo 2, 3 and
  // 5, so their combinations repeat after 30 cases. Adding or reordering cases changes which
  // placement each one gets.
  unsigned seed = 0;
  for (const int kernelSize : {3, 5, 7, 9, 15})
    for (const ImageSize size : {ImageSize{1, 1}, {2, 3}, {5, 2}, {6, 1}, {7, 4}, {13, 9}, {24, 3}, {67, 17}})
      for (const BorderType borderType : {0x01, 0x03, 0x06, 0x13, 0x23, 0x43, 0x83, 0x51, 0xC6, 0x36, 0xF0, 0xF6}) {
        SCOPED_TRACE(testing::Message() << "kernel " << kernelSize << ", " << size.width << "x" << size.height
                                        << ", border " << std::hex << borderType);
        ++seed;
        const int radius = kernelSize / 2;
        const Border border(borderType);
        // The source gets extra pixels just on the sides that the border type declares to be in
        // memory. With a 15-tap kernel and `border.left` set, the region begins at column 7.
        const int left = border.left ? radius : 0, top = border.above ? radius : 0;
        Image<T> source(left + size.width + (border.right ? radius : 0),
                        top + size.height + (border.below ? radius : 0), channels,
                        {.guard = seed % 2 ? Guard::After : Guard::Before});
        FillRandom(source, low, high, seed);
        const Placement place = {.slack = static_cast<int>(seed % 3 * 4),
                                 .misalignment = std::array{0, 4, 8, 12, 1}[seed % 5]};
        // All four results share one placement, because the order of float sums depends on the
        // alignment of the destination. Otherwise correct results could differ.
        Image<T> result(size.width, size.height, channels, place), older(size.width, size.height, channels, place),
            byRecord(size.width, size.height, channels, place), streamed(size.width, size.height, channels, place);

        const Sizes sizes = Sizes_L(size, kernelSize, kDataType<T>, channels);
        const Records records = {WorkBuffer(sizes.spec), WorkBuffer(sizes.buffer)};
        EXPECT_EQ(ryxiFilterGaussianInit_L(size, kernelSize, sigma, borderType, kDataType<T>, channels, records.get(),
                                           records.buffer.data()),
                  StatusOk);
        const T* const pixels = &source(left, top);
        std::copy_n(borderValue.data(), channels, result.data());  // the border value may lie where it is overwritten
        EXPECT_EQ(filter_L(pixels, source.step(), result.data(), result.step(), size, borderType, result.data(),
                           records.get(), records.buffer.data()),
                  StatusOk);
        // `result` is checked against the formulas first; the outputs below are then compared with
        // it alone.
        Region<T>{source, left, top, size, borderType, borderValue}.ExpectFiltered(HalfKernel(kernelSize, sigma),
                                                                                   result);

        // As for images that exceed the cache.
        GaussianRowRing<T> ring({pixels, source.step(), size, channels, border, borderValue.data()}, records.get(),
                                records.buffer.data());
        // The ring works with the spec and buffer that the call above has already used, so it must
        // not rely on a fresh buffer.
        ring.Filter(streamed.data(), streamed.step(), true);
        ExpectSame(streamed, result);

        const Sizes olderSizes = OlderSizes(size, kernelSize, kDataType<T>, channels);
        const Records olderRecords = {WorkBuffer(olderSizes.spec), WorkBuffer(olderSizes.buffer)};
        EXPECT_EQ(ryxiFilterGaussianInit(size, kernelSize, sigma, borderType, kDataType<T>, channels,
                                         olderRecords.get(), olderRecords.buffer.data()),
                  StatusOk);
        EXPECT_EQ(filter(pixels, source.step(), older.data(), older.step(), size, borderType, borderValue.data(),
                         olderRecords.get(), olderRecords.buffer.data()),
                  StatusOk);
        ExpectSame(older, result);
        // This form is given no border type, so it has to come from the record that was
        // initialized above.
        EXPECT_EQ(borderForm(pixels, source.step(), byRecord.data(), byRecord.step(), size, borderValue.data(),
                             olderRecords.get(), olderRecords.buffer.data()),
                  StatusOk);
        ExpectSame(byRecord, result);
        // Stops at the first failing case to keep the output short. HasFailure covers the whole
        // test, so after a failure a second TestFilters call in the same test ends after its first
        // case.
        if (testing::Test::HasFailure()) return;
      }
}

// The Border form of one channel takes its value itself.
template <class T>
auto ByValue(Status(RYXCV_CALL* filter)(const T*, int, T*, int, ImageSize, T, const FilterGaussianSpec*,
                                        std::uint8_t*)) {
  // Reads a single value through the pointer, which is why this suits one channel.
  return [=](const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize size, const T* value,
             const FilterGaussianSpec* pSpec,
             std::uint8_t* pBuffer) { return filter(pSrc, srcStep, pDst, dstStep, size, *value, pSpec, pBuffer); };
}

TEST(Gaussian, FiltersBytes) {
  TestFilters<std::uint8_t>(1, 0, 255, ryxiFilterGaussian_8u_C1R_L, ryxiFilterGaussian_8u_C1R,
                            ByValue(ryxiFilterGaussianBorder_8u_C1R));
  TestFilters<std::uint8_t>(3, 0, 255, ryxiFilterGaussian_8u_C3R_L, ryxiFilterGaussian_8u_C3R,
                            ryxiFilterGaussianBorder_8u_C3R);
}
// The bounds are the full range of each type, which brings sums close to the limits where the
// result is clamped.
TEST(Gaussian, FiltersWords) {
  TestFilters<std::uint16_t>(1, 0, 65535, ryxiFilterGaussian_16u_C1R_L, ryxiFilterGaussian_16u_C1R,
                             ByValue(ryxiFilterGaussianBorder_16u_C1R));
  TestFilters<std::uint16_t>(3, 0, 65535, ryxiFilterGaussian_16u_C3R_L, ryxiFilterGaussian_16u_C3R,
                             ryxiFilterGaussianBorder_16u_C3R);
  TestFilters<std::int16_t>(1, -32768, 32767, ryxiFilterGaussian_16s_C1R_L, ryxiFilterGaussian_16s_C1R,
                            ByValue(ryxiFilterGaussianBorder_16s_C1R));
  TestFilters<std::int16_t>(3, -32768, 32767, ryxiFilterGaussian_16s_C3R_L, ryxiFilterGaussian_16s_C3R,
                            ryxiFilterGaussianBorder_16s_C3R);
}
TEST(Gaussian, FiltersFloats) {
  TestFilters<float>(1, -1e3f, 1e3f, ryxiFilterGaussian_32f_C1R_L, ryxiFilterGaussian_32f_C1R,
                     ByValue(ryxiFilterGaussianBorder_32f_C1R));
  TestFilters<float>(3, -1e3f, 1e3f, ryxiFilterGaussian_32f_C3R_L, ryxiFilterGaussian_32f_C3R,
                     ryxiFilterGaussianBorder_32f_C3R);
}

// One row, filtered by the _L form.
template <class T>
std::vector<T> FilterRow(Filter<T> filter, const T* row, int width, int kernelSize, float sigma, BorderType borderType,
                         int step = 4096) {
  // With a height of 1 the source step matters for addressing just when rows above or below are in
  // memory; it must still pass the step check.
  const ImageSize size = {width, 1};
  const Sizes sizes = Sizes_L(size, kernelSize, kDataType<T>, 1);
  const Records records = {WorkBuffer(sizes.spec), WorkBuffer(sizes.buffer)};
  const T zero = 0;
  // Aligned to 16 bytes, so the vertical groups of a float row start at element 0.
  Image<T> result(width, 1, 1, {.misalignment = 0});
  EXPECT_EQ(ryxiFilterGaussianInit_L(size, kernelSize, sigma, borderType, kDataType<T>, 1, records.get(),
                                     records.buffer.data()),
            StatusOk);
  EXPECT_EQ(filter(row, step, result.data(), 4096, size, borderType, &zero, records.get(), records.buffer.data()),
            StatusOk);
  return {result.data(), result.data() + width};
}

// Seven taps: elements in whole groups are added in another order than the rest.
TEST(Gaussian, SevenTapsFollowTheGroups) {
  // The groups of a byte row hold 8 elements, so of 12 outputs the last 4 stand alone.
  const std::uint8_t bytes[18] = {0, 242, 22, 16, 163, 243, 83, 231, 0, 242, 22, 16, 163, 243, 83, 231};
  // Outputs 1 and 9 see the same seven bytes, 242 to 231. The vertical pass repeats the one row,
  // so the difference between 136 and 135 comes from the order of addition alone.
  const auto fromBytes = FilterRow(ryxiFilterGaussian_8u_C1R_L, bytes + 3, 12, 7, 1, 0xC1);
  EXPECT_EQ(fromBytes[1], 136);
  EXPECT_EQ(fromBytes[9], 135);

  // Output 9 is in a group where the row goes on in memory, and alone where it was cut at the edge.
  const float floats[20] = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0x1p30f, 1, -0x1p30f, 7};
  // All taps are about 1/7, so the products for output 9 are 2^30/7, 1/7, -2^30/7 and 1. Added in
  // pairs, both small ones vanish beside the large ones and the sum is 0.
  EXPECT_EQ(FilterRow(ryxiFilterGaussian_32f_C1R_L, floats + 3, 14, 7, 1e6f, BorderConstant)[9], 0);
  // Added one after another, the large products cancel before the 1 arrives, so the horizontal sum
  // is 1. The rows above and below are the constant 0, so the vertical pass multiplies that by the
  // middle tap, 1/7.
  EXPECT_EQ(FilterRow(ryxiFilterGaussian_32f_C1R_L, floats + 3, 14, 7, 1e6f, 0xC6)[9], 0.14285715f);
}

// A deviation that is no number makes sums that are none, and these become 0: four at a time, and alone.
TEST(Gaussian, MakesZerosOfNans) {
  // Seven outputs make one group of four and three single ones. The _L initialization has to
  // accept a NaN deviation for this to work.
  const std::uint8_t row[7] = {1, 2, 3, 4, 5, 6, 7};
  EXPECT_EQ(FilterRow(ryxiFilterGaussian_8u_C1R_L, row, 7, 3, NAN, BorderMirror), std::vector<std::uint8_t>(7));
}

// Rows below a region of one row mirror into the rows above it, where those are in memory.
TEST(Gaussian, MirrorsAcrossTheRegion) {
  // The region is the last element, 0. Above it are 100 and 50, and the mirrored rows below repeat
  // them, so five equal taps give (50 + 100 + 0 + 100 + 50) / 5 = 60.
  const std::uint8_t column[] = {50, 100, 0};
  EXPECT_EQ(FilterRow(ryxiFilterGaussian_8u_C1R_L, column + 2, 1, 5, 1e6f, BorderMirror | BorderInMemTop, 1)[0], 60);
}

// The older form finds the half kernel also in a record that was built for images of another type.
TEST(Gaussian, TakesRecordsOfOtherTypes) {
  const float row[] = {1, 2, 4, 8, 16, 32};
  const ImageSize size = {6, 1};
  const Sizes sizes = OlderSizes(size, 5, DataType8u, 1);
  // The spec is sized for bytes, but the buffer for floats, because the filter that uses it runs
  // on floats.
  const Records older = {WorkBuffer(sizes.spec), WorkBuffer(Sizes_L(size, 5, DataType32f, 1).buffer)};
  float result[6];
  ASSERT_EQ(ryxiFilterGaussianInit(size, 5, 1, BorderMirror, DataType8u, 1, older.get(), older.buffer.data()),
            StatusOk);
  ASSERT_EQ(ryxiFilterGaussianBorder_32f_C1R(row, 24, result, 24, size, 0, older.get(), older.buffer.data()), StatusOk);
  EXPECT_EQ(std::vector<float>(result, result + 6),
            FilterRow(ryxiFilterGaussian_32f_C1R_L, row, 6, 5, 1, BorderMirror));
}

TEST(Gaussian, ChecksArgumentsInOrder) {
  // A 10x4 region in the middle of a 14x8 image.
  const Image<std::int16_t> image(14, 8);
  // The region at (2, 2) has two pixels on each side, just what the five taps reach, so 0xF6 can
  // read all its neighbours from memory.
  Image<std::int16_t> result(10, 4);
  const std::int16_t value = 0;
  const Sizes sizes = OlderSizes(result.size(), 5, DataType16s, 1);
  const Records older = {WorkBuffer(sizes.spec), WorkBuffer(sizes.buffer)};
  ASSERT_EQ(ryxiFilterGaussianInit(result.size(), 5, 1, BorderMirror, DataType16s, 1, older.get(), older.buffer.data()),
            StatusOk);
  // That part starts 76 bytes in, so one initialization serves both forms in the cases below.
  FilterGaussianSpec* const spec_L = AddBytes(older.get(), 36 + 8 * 5);  // the record's second part serves the _L form

  struct Case {
    ImageSize size;
    int srcStep, dstStep;
    BorderType borderType;
    const std::int16_t* borderValue;
    Status expected_L, expected;
  };
  const auto expect = [&](const Case& c) {
    SCOPED_TRACE(testing::Message() << c.size.width << "x" << c.size.height << ", steps " << c.srcStep << ", "
                                    << c.dstStep << ", border " << std::hex << c.borderType);
    const std::int16_t* const pixels = &image(2, 2);
    EXPECT_EQ(ryxiFilterGaussian_16s_C1R_L(pixels, c.srcStep, result.data(), c.dstStep, c.size, c.borderType,
                                           c.borderValue, spec_L, older.buffer.data()),
              c.expected_L);
    EXPECT_EQ(ryxiFilterGaussian_16s_C1R(pixels, c.srcStep, result.data(), c.dstStep, c.size, c.borderType,
                                         c.borderValue, older.get(), older.buffer.data()),
              c.expected);
  };
  // Many cases break several rules at once, so the answer shows which check comes first. For
  // height 0 and a 19-byte step for rows of 20 bytes, the _L form reports the step and the older
  // form the size. A width of 1 << 30 makes rows of 2^31 bytes, which must not wrap to a negative
  // int and pass. A null border value is fine for 0xF6, where no constant is needed, but not for
  // 0x16.
  for (const Case& c : {Case{{10, 4}, 28, 20, 0xF6, nullptr, StatusOk, StatusOk},
                        Case{{10, 0}, 19, 20, 0x100, nullptr, ErrStep, ErrSize},
                        Case{{0, 4}, 0, 20, BorderMirror, nullptr, ErrSize, ErrStep},
                        Case{{0, 4}, 20, 0, BorderMirror, nullptr, ErrSize, ErrStep},
                        Case{{10, 4}, 28, 5, BorderMirror, nullptr, ErrStep, ErrStep},
                        Case{{1 << 30, 4}, 28, 20, BorderMirror, nullptr, ErrStep, ErrStep},
                        Case{{0, 4}, 21, 20, 0x100, nullptr, ErrSize, ErrSize},
                        Case{{10, 4}, 21, 20, 0x100, nullptr, ErrStepMultiple, ErrStepMultiple},
                        Case{{10, 4}, 28, 21, 0x100, nullptr, ErrStepMultiple, ErrStepMultiple},
                        Case{{10, 4}, 28, 20, 0x106, nullptr, ErrBorder, ErrBorder},
                        Case{{10, 4}, 28, 20, 0x02, &value, ErrBorder, ErrBorder},
                        Case{{10, 4}, 28, 20, 0x16, nullptr, ErrNullPtr, ErrNullPtr}})
    expect(c);
  // A record starts with its kernel size. Spoiling the _L part alone makes the older form fail as
  // well, so that form depends on both parts.
  const std::int32_t evenKernel = 4;
  std::memcpy(spec_L, &evenKernel, sizeof(evenKernel));
  expect({{10, 4}, 28, 20, BorderMirror, nullptr, ErrBadArg, ErrBadArg});
  std::memcpy(older.get(), &evenKernel, sizeof(evenKernel));
  expect({{10, 4}, 28, 20, BorderMirror, nullptr, ErrBadArg, ErrBadArg});
  EXPECT_EQ(
      ryxiFilterGaussianBorder_16s_C1R(image.data(), 28, result.data(), 20, {10, 4}, 0, nullptr, older.buffer.data()),
      ErrNullPtr);
}

}  // namespace
