/*
 * Checks flat dilation and erosion, on bytes, words and floats of one or more channels, against a
 * plain reference pass or results worked out by hand. Tables of function pointers, one per pixel
 * type and channel count, let the same test code drive them. A run first asks for the sizes of the
 * record and the buffer, then fills the record from the mask, then makes the pass with both; each
 * step needs what the one before it gave. The random test covers many combinations at once, and
 * the later ones pin single behaviours, such as what is read outside the region and which error is
 * reported first.
 */
#include <gtest/gtest.h>

#include <array>
#include <cfloat>
#include <cmath>
#include <limits>
#include <numeric>
#include <vector>

#include "plain_pass.h"
#include "ryxcv/morphology.h"

using namespace ryxcv;

namespace {

constexpr float kNaN = std::numeric_limits<float>::quiet_NaN(), kInfinity = std::numeric_limits<float>::infinity();

// The functions of one type: dilation, then erosion. All take a pointer to the border value here.
template <class T>
struct Functions {
  using Border = Status(RYXCV_CALL*)(const T*, int, T*, int, ImageSize, BorderType, const T*,
                                     const MorphologyBorderSpec*, std::uint8_t*);
  using ForAllTypes = Status(RYXCV_CALL*)(const T*, int, T*, int, ImageSize, BorderType, const T*, const MorphSpecL*,
                                          std::uint8_t*);
  int channels;
  DataType dataType;
  Status(RYXCV_CALL* getSize)(ImageSize, ImageSize, int*, int*);
  Status(RYXCV_CALL* init)(ImageSize, const std::uint8_t*, ImageSize, MorphologyBorderSpec*, std::uint8_t*);
  // Indexed by a bool that says whether to erode: false picks dilation at 0, true picks erosion at
  // 1. The initializers must keep that order.
  Border border[2];
  ForAllTypes forAllTypes[2];
};

// Gives a function that takes its border value directly the pointer signature of
// Functions::Border. The wrapped function is a template argument, so each instance is a plain
// function whose address fits in the table.
template <class T, auto kFunction>
Status RYXCV_CALL WithValue(const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize roiSize, BorderType borderType,
                            const T* pBorderValue, const MorphologyBorderSpec* pSpec, std::uint8_t* pBuffer) {
  // A null pointer becomes zero here, so the wrapped function never learns that the value was
  // missing. ChecksArgumentsInOrder counts on this: for border 6 without a value it expects 0 from
  // k8uC1.border[0] but ErrNullPtr from k32fC3.border[0].
  return kFunction(pSrc, srcStep, pDst, dstStep, roiSize, borderType, pBorderValue == nullptr ? T() : *pBorderValue,
                   pSpec, pBuffer);
}

// The form is pasted onto the names, so 8u_C1R gives ryxiMorphologyBorderGetSize_8u_C1R and so on.
// The inner braces fill the two arrays, dilation first.
#define FUNCTIONS(T, dataType, channels, form, Dilate, Erode)                                                   \
  Functions<T> {                                                                                                \
    channels, dataType, ryxiMorphologyBorderGetSize_##form, ryxiMorphologyBorderInit_##form, {Dilate, Erode}, { \
      ryxiDilate_##form##_L, ryxiErode_##form##_L                                                               \
    }                                                                                                           \
  }
// The parentheses around WithValue<...> keep its comma from splitting one macro argument into two.
#define FUNCTIONS_C1(T, dataType, form) \
  FUNCTIONS(T, dataType, 1, form, (WithValue<T, ryxiDilateBorder_##form>), (WithValue<T, ryxiErodeBorder_##form>))
// With several channels the functions take a pointer to the border value themselves and go in
// unwrapped, so a null pointer reaches them as it is.
#define FUNCTIONS_CN(T, dataType, channels, form) \
  FUNCTIONS(T, dataType, channels, form, ryxiDilateBorder_##form, ryxiErodeBorder_##form)
const auto k8uC1 = FUNCTIONS_C1(std::uint8_t, DataType8u, 8u_C1R);
const auto k8uC3 = FUNCTIONS_CN(std::uint8_t, DataType8u, 3, 8u_C3R);
const auto k8uC4 = FUNCTIONS_CN(std::uint8_t, DataType8u, 4, 8u_C4R);
const auto k16uC1 = FUNCTIONS_C1(std::uint16_t, DataType16u, 16u_C1R);
const auto k16sC1 = FUNCTIONS_C1(std::int16_t, DataType16s, 16s_C1R);
const auto k32fC1 = FUNCTIONS_C1(float, DataType32f, 32f_C1R);
const auto k32fC3 = FUNCTIONS_CN(float, DataType32f, 3, 32f_C3R);
const auto k32fC4 = FUNCTIONS_CN(float, DataType32f, 4, 32f_C4R);

// Makes one pass with a fresh record and buffer. T is not deduced from the border value, thanks to
// type_identity_t, so even a bare nullptr would do there. A failed ASSERT_EQ returns from this
// function only: a caller that loops has to look for failures itself.
template <class T>
void Apply(const Functions<T>& functions, bool erode, bool forAllTypes, const Mask& mask, const T* source, int step,
           Image<T>& result, BorderType borderType, const std::type_identity_t<T>* value = nullptr) {
  // The result sets the size of the region. The source may be larger, with its pointer at the
  // first pixel of the region rather than of the image.
  const ImageSize size = result.size();
  int specSize = 0, bufferSize = 0;
  // The functions that end in _L take their sizes and their record from the erosion calls,
  // whichever operation follows: the same kind of record serves both.
  if (forAllTypes) {
    ASSERT_EQ(ryxiErodeGetSpecSize_L(size, mask.size, &specSize), StatusOk);
    ASSERT_EQ(ryxiErodeGetBufferSize_L(size, mask.size, functions.dataType, functions.channels, &bufferSize), StatusOk);
    const WorkBuffer record(specSize), buffer(bufferSize);
    auto* const spec = reinterpret_cast<MorphSpecL*>(record.data());
    ASSERT_EQ(ryxiErodeInit_L(size, mask.elements.data(), mask.size, spec), StatusOk);
    ASSERT_EQ(functions.forAllTypes[erode](source, step, result.data(), result.step(), size, borderType, value, spec,
                                           buffer.data()),
              StatusOk);
  } else {
    ASSERT_EQ(functions.getSize(size, mask.size, &specSize, &bufferSize), StatusOk);
    const WorkBuffer record(specSize), buffer(bufferSize);
    auto* const spec = reinterpret_cast<MorphologyBorderSpec*>(record.data());
    // Unlike the init above, this one takes the buffer too, so the buffer must exist before the
    // record is filled.
    ASSERT_EQ(functions.init(size, mask.elements.data(), mask.size, spec, buffer.data()), StatusOk);
    ASSERT_EQ(functions.border[erode](source, step, result.data(), result.step(), size, borderType, value, spec,
                                      buffer.data()),
              StatusOk);
  }
}

// Random masks, of rectangles, discs, lines and noise, on random regions with all kinds of borders.
template <class T>
void TestFunctions(const Functions<T>& functions) {
  // The fixed seed gives the same cases in each run. One draw more or less changes the cases after
  // it, so a case number only means something for this exact sequence of draws.
  std::mt19937 random(1);
  // Gives 1 to most, so no size drawn with it is zero.
  const auto upTo = [&](int most) { return static_cast<int>(random() % most) + 1; };
  for (int i = 0; i < 300; ++i) {
    Mask mask = {{upTo(i % 20 == 0 ? 23 : 7), upTo(i % 20 == 0 ? 23 : 7)}, {}};
    if (i % 4 == 0) mask.size = {3, 3};
    // Cases 0 and 150 put a full mask of 301 rows on a region of at most 12, so most of the mask
    // lies outside the region.
    if (i % 150 == 0) mask.size = {3, 301};
    const int shape = i % 150 == 0 ? 1 : upTo(4);
    for (int y = 0; y < mask.size.height; ++y)
      for (int x = 0; x < mask.size.width; ++x) {
        // Centres of the elements, scaled so that the mask spans -0.5 to 0.5 each way. In a 5x5
        // mask the first column has dx = -0.4: in the middle row 0.16 < 0.25 sets the element, in
        // the corner 0.32 does not.
        const double dx = (x + 0.5) / mask.size.width - 0.5, dy = (y + 0.5) / mask.size.height - 0.5;
        // Shape 4 sets about one element in three and may set none at all, so empty masks can
        // occur too.
        mask.elements.push_back(shape == 1   ? 1
                                : shape == 2 ? dx * dx + dy * dy < 0.25
                                : shape == 3 ? x == y
                                             : upTo(3) == 1);
      }
    const ImageSize size = {upTo(45), upTo(12)};
    const int channels = functions.channels, reachX = mask.size.width / 2, reachY = mask.size.height / 2;
    const BorderType kind = std::array{BorderReplicate, BorderMirror, BorderDefault, BorderConstant}[random() % 4];
    // Of the cases that are not BorderInMem, the even ones add random flags for the sides in bits
    // 4 to 7: a draw of 5 adds 0x50. The odd ones have no such flags.
    const BorderType borderType =
        i % 9 == 0 ? BorderInMem : static_cast<int>(kind | (i % 2 == 0 ? random() % 16 << 4 : 0));
    const bool erode = random() % 2 == 0;
    const Border border(borderType);
    // Sides that are read from memory need real pixels around the region, as many as the mask
    // reaches. The region then starts at (left, top) in the source instead of at its corner.
    const int left = border.left ? reachX : 0, top = border.above ? reachY : 0;
    SCOPED_TRACE(testing::Message() << "case " << i << ": " << size.width << "x" << size.height << ", mask "
                                    << mask.size.width << "x" << mask.size.height << ", border " << std::hex
                                    << borderType);

    // Sides that are not in memory get no margin, so the region ends right at the edge of the
    // image there. The guard changes sides from case to case, as one image has it either before or
    // after its pixels.
    Image<T> source(left + size.width + (border.right ? reachX : 0), top + size.height + (border.below ? reachY : 0),
                    channels, {.guard = i % 2 ? Guard::After : Guard::Before});
    // The slack is zero to two whole elements, since a step that is no multiple of the element
    // size is refused for words and floats. With five misalignments the pairs repeat after 15
    // cases.
    const Placement place = {.slack = static_cast<int>(i % 3 * sizeof(T)),
                             .misalignment = std::array{0, 4, 8, 12, 1}[i % 5]};
    Image<T> result(size.width, size.height, channels, place), expected(size.width, size.height, channels, place);
    FillRandom(source, std::is_signed_v<T> ? -100 : 0, 100, i);
    // Two float cases in three swap the random numbers for zeros of both signs, NaN and
    // infinities, where the order of comparisons can change the result. The third keeps ordinary
    // numbers.
    if (std::is_same_v<T, float> && i % 3 != 0)
      Fill(source,
           [&](int, int, int) { return std::array{0.0f, -0.0f, kNaN, kInfinity, -kInfinity, 7.0f}[random() % 6]; });
    // The values lie within the range of the random pixels, so the border wins in some places and
    // loses in others. They differ by channel, which would show a mix-up of channels.
    const T value[] = {50, 99, 0, 20};
    std::copy_n(value, channels, result.data());  // the border value may lie where it is overwritten

    // Odd cases go through the functions that end in _L, even ones through those with a border in
    // their names.
    Apply(functions, erode, i % 2 == 1, mask, &source(left, top), source.step(), result, borderType, result.data());
    // The reference reads the border value from the separate array, because the pass above has
    // already overwritten the copy in the result.
    PlainPass(erode, {source, left, top, borderType, value}, mask, expected);
    ExpectSame(result, expected);
    // Stops at the first case that fails, which also covers an ASSERT_EQ that merely left Apply.
    if (testing::Test::HasFailure()) return;
  }
}

TEST(FlatMorphology, WorksOnBytes) {
  TestFunctions(k8uC1);
  TestFunctions(k8uC3);
  TestFunctions(k8uC4);
}
TEST(FlatMorphology, WorksOnWords) {
  TestFunctions(k16uC1);
  TestFunctions(k16sC1);
}
TEST(FlatMorphology, WorksOnFloats) {
  TestFunctions(k32fC1);
  TestFunctions(k32fC3);
  TestFunctions(k32fC4);
}

// Long rows under wide masks are folded by threes, but for those with a NaN.
TEST(FlatMorphology, FoldsLongRowsOfFloats) {
  const Mask mask = {{11, 3}, std::vector<std::uint8_t>(33, 1)};
  std::mt19937 random(1);
  Image<float> source(300, 12), result(300, 12), expected(300, 12);
  // The condition holds at two pixels only, (100, 4) and (225, 9). Under a mask of three rows they
  // touch result rows 3 to 5 and 8 to 10, so the other rows are free of NaN. Even rows otherwise
  // hold nothing but zeros of both signs; odd rows have 1 and -1 as well.
  Fill(source, [&](int x, int y, int) {
    return x == 25 * y && y % 5 == 4 ? kNaN
                                     : std::array{0.0f, -0.0f, -0.0f, 1.0f, -1.0f}[random() % (y % 2 == 0 ? 3 : 5)];
  });
  const float value[4] = {};
  for (const bool erode : {false, true}) {
    Apply(k32fC1, erode, false, mask, source.data(), source.step(), result, BorderReplicate, value);
    PlainPass(erode, {source, 0, 0, BorderReplicate, value}, mask, expected);
    ExpectSame(result, expected);
  }
}

// A region that is just as wide as the mask is a single band of rows.
TEST(FlatMorphology, FoldsFloatsAsWideAsTheMask) {
  std::mt19937 random(1);
  for (const int width : {3, 5}) {
    const Mask mask = {{width, 3}, std::vector<std::uint8_t>(width * 3, 1)};
    Image<float> source(width, 12, 3), result(width, 12, 3), expected(width, 12, 3);
    // With only zeros and NaN, the results hang on the sign of a zero and on how NaN is compared,
    // not on size.
    Fill(source, [&](int, int, int) { return std::array{0.0f, -0.0f, kNaN}[random() % 3]; });
    Apply(k32fC3, false, false, mask, source.data(), source.step(), result, BorderReplicate);
    PlainPass(false, {source, 0, 0, BorderReplicate, nullptr}, mask, expected);
    ExpectSame(result, expected);
  }
}

// The empty row and column of an even mask are not read where they lie in memory: here that would be before the image.
TEST(FlatMorphology, ReadsOnlyWhatIsUnderTheMask) {
  const Mask mask = {{2, 2}, {1, 1, 1, 1}};
  // The source has one column and one row more than the region, on the right and below. A 2x2 mask
  // at (x, y) covers x to x + 1 and y to y + 1, so nothing before the first pixel is needed.
  Image<std::uint8_t> source(9, 5, 1, {.guard = Guard::Before}), result(8, 4);
  Fill(source, [](int x, int y, int) { return x == 3 && y == 1 ? 9 : 0; });
  Image<std::uint8_t> expected(8, 4);
  // The 9 at (3, 1) is under the mask for x = 2 and 3 and for y = 0 and 1. It is far enough from
  // the bottom for the result to be the same whether the row below is read or made up.
  Fill(expected, [](int x, int y, int) { return x / 2 == 1 && y < 2 ? 9 : 0; });
  for (const BorderType borderType : {0xF0, 0xD1, 0xD3}) {  // all sides in memory, and all but that below
    Apply(k8uC1, false, false, mask, source.data(), source.step(), result, borderType);
    ExpectSame(result, expected);
  }
}

TEST(FlatMorphology, TakesMasksOfAnyWidth) {
  // The width does not fit in 16 bits. Only the last element is set, 35000 columns right of the
  // middle, so each pixel looks far past the row and gets its replicated last value, 3.
  Mask mask = {{70001, 1}, std::vector<std::uint8_t>(70001)};
  mask.elements.back() = 1;
  Image<std::uint8_t> source(3, 1), result(3, 1), expected(3, 1);
  Fill(source, [](int x, int, int) { return x + 1; });
  Fill(expected, [](int, int, int) { return 3; });
  Apply(k8uC1, false, false, mask, source.data(), source.step(), result, BorderReplicate);
  ExpectSame(result, expected);
}

// Compound operations hand over regions that are larger by the mask's reach, with twice the buffer.
TEST(FlatMorphology, ServesEnlargedRegions) {
  for (const ImageSize maskSize : {ImageSize{101, 3}, {101, 7}, {5, 41}, {9, 9}})
    for (const ImageSize region : {ImageSize{1, 1}, {3, 2}, {12, 12}}) {
      std::vector<std::uint8_t> mask(maskSize.width * maskSize.height, 1);
      // Clearing one element leaves a mask that is no full rectangle.
      mask.front() = 0;
      // For a 12x12 region and a 101x7 mask this is 112x18.
      const ImageSize enlarged = {region.width + maskSize.width - 1, region.height + maskSize.height - 1};
      const Image<std::uint8_t> source(enlarged.width, enlarged.height, 4);
      Image<std::uint8_t> result(enlarged.width, enlarged.height, 4);
      const std::uint8_t value[4] = {};
      int specSize = 0, bufferSize = 0;
      // The sizes are asked for the small region, while the pass below runs on the enlarged one.
      // Only its status is checked, not the pixels.
      ryxiMorphologyBorderGetSize_8u_C4R(region, maskSize, &specSize, &bufferSize);
      const WorkBuffer record(specSize), buffer(2 * bufferSize);
      auto* const spec = reinterpret_cast<MorphologyBorderSpec*>(record.data());
      ryxiMorphologyBorderInit_8u_C4R(region, mask.data(), maskSize, spec, buffer.data());
      EXPECT_EQ(ryxiDilateBorder_8u_C4R(source.data(), source.step(), result.data(), result.step(), enlarged,
                                        BorderConstant, value, spec, buffer.data()),
                StatusOk);
    }
}

// The flags of the first pass count for the functions that end in _L and for one other.
TEST(FlatMorphology, ReadsFlagsOfTheFirstPass) {
  const Mask mask = {{1, 3}, {1, 1, 1}};
  Image<std::uint8_t> source(4, 2), result(1, 1), wide(1, 1, 3);
  Fill(source, [](int, int y, int) { return y == 0 ? 9 : 1; });
  // The pass starts at row 1 with a region of one pixel, so row 0 is real memory just above it.
  // The result tells whether that row was read or row 1 was repeated in its place.
  const auto extreme = [&](auto& functions, bool erode, bool forAllTypes, auto& to) {
    Apply(functions, erode, forAllTypes, mask, source.row(1), source.step(), to, 0x101);
    return to(0, 0);
  };
  // Dilation gives 9 if row 0 counts and 1 if it does not. Of these four, only the three-channel
  // function with a border in its name passes over the flag 0x100.
  EXPECT_EQ(extreme(k8uC1, false, false, result), 9);
  EXPECT_EQ(extreme(k8uC1, false, true, result), 9);
  EXPECT_EQ(extreme(k8uC3, false, true, wide), 9);
  EXPECT_EQ(extreme(k8uC3, false, false, wide), 1);
  // Now row 0 holds 0 and row 1 holds 1, so an erosion that reads the row above gives 0 and one
  // that does not gives 1.
  Fill(source, [](int, int y, int) { return y; });
  EXPECT_EQ(extreme(k8uC1, true, false, result), 1);
  EXPECT_EQ(extreme(k8uC1, true, true, result), 0);
}

TEST(FlatMorphology, ChecksArgumentsInOrder) {
  struct Case {
    ImageSize size;
    int srcStep, dstStep;
    BorderType borderType;
    // Makes no difference to the single-channel functions with a border in their names, as
    // WithValue puts a zero in place of null.
    bool hasValue;
    // Of functions with a border in their names, and of those that end in _L.
    Status bytes, words, floatsC3, dilateBytes, dilateBytesC3, erodeWords, erodeBytesC3;
  };
  // Rows of 12 floats take 48 bytes, just enough for 4 pixels of three float channels, so a step
  // of 48 is wide enough for each function called below.
  Image<float> source(12, 4), result(12, 4);
  const WorkBuffer record(200), buffer(200);
  // The rows up to the step of 49 combine faults, so the status shows which check comes first. At
  // 49 with border 2, words and floats report the step, which is no multiple of their size, while
  // bytes accept the step and go on to refuse the border.
  for (const Case& c : {
           Case{{0, 4}, 4, 4, 6, false, ErrSize, ErrSize, ErrNullPtr, ErrSize, ErrNullPtr, ErrSize, ErrNullPtr},
           Case{{4, 0}, 4, 4, 2, true, ErrSize, ErrSize, ErrSize, ErrSize, ErrSize, ErrSize, ErrSize},
           Case{{4, 4}, 3, 48, 2, true, ErrStep, ErrStep, ErrStep, ErrStep, ErrStep, ErrStep, ErrStep},
           Case{{4, 4}, 48, 3, 2, true, ErrStep, ErrStep, ErrStep, ErrStep, ErrStep, ErrStep, ErrStep},
           Case{{1 << 30, 4}, 48, 48, 2, true, ErrStep, ErrStep, ErrStep, ErrStep, ErrStep, ErrStep, ErrStep},
           Case{{4, 4},
                49,
                48,
                2,
                true,
                ErrBorder,
                ErrStepMultiple,
                ErrStepMultiple,
                ErrBorder,
                ErrBorder,
                ErrStepMultiple,
                ErrBorder},
           Case{
               {4, 4}, 48, 48, 0x30, true, ErrBorder, ErrBorder, ErrBorder, ErrBorder, ErrBorder, ErrBorder, ErrBorder},
           Case{{4, 4}, 48, 48, 0x1F0, true, ErrBorder, ErrBorder, ErrBorder, 0, 0, 0, 0},
           Case{{4, 4}, 48, 48, 0x1001, true, ErrBorder, ErrBorder, ErrBorder, 0, 0, 0, 0},
           Case{{4, 4}, 48, 48, 6, false, 0, 0, ErrNullPtr, ErrNullPtr, ErrNullPtr, ErrNullPtr, ErrNullPtr},
           Case{{4, 4}, 48, 48, BorderInMem, false, 0, 0, 0, 0, 0, 0, 0},
           Case{{4, 4}, 48, 49, BorderInMem, false, 0, ErrStepMultiple, ErrStepMultiple, 0, 0, ErrStepMultiple, 0},
       }) {
    SCOPED_TRACE(testing::Message() << c.size.width << "x" << c.size.height << ", steps " << c.srcStep << ", "
                                    << c.dstStep << ", border " << std::hex << c.borderType);
    // A record of zeros has no elements: what is accepted is copied.
    std::memset(record.data(), 0, record.size());
    // The two kinds of function differ only in the type of their record, so T and Spec are deduced
    // from the pointer and one lambda calls both. The float images merely lend their memory to the
    // other types.
    const auto call = [&]<class T, class Spec>(Status(RYXCV_CALL * function)(
                          const T*, int, T*, int, ImageSize, BorderType, const T*, const Spec*, std::uint8_t*)) {
      const T value[4] = {};
      return function(reinterpret_cast<const T*>(source.data()), c.srcStep, reinterpret_cast<T*>(result.data()),
                      c.dstStep, c.size, c.borderType, c.hasValue ? value : nullptr,
                      reinterpret_cast<const Spec*>(record.data()), buffer.data());
    };
    EXPECT_EQ(call(k8uC1.border[0]), c.bytes);
    EXPECT_EQ(call(k16sC1.border[1]), c.words);
    EXPECT_EQ(call(k32fC3.border[0]), c.floatsC3);
    EXPECT_EQ(call(k8uC1.forAllTypes[0]), c.dilateBytes);
    EXPECT_EQ(call(k8uC3.forAllTypes[0]), c.dilateBytesC3);
    EXPECT_EQ(call(k16sC1.forAllTypes[1]), c.erodeWords);
    EXPECT_EQ(call(k8uC3.forAllTypes[1]), c.erodeBytesC3);
  }
}

// Which functions refuse to work in place, and how those that end in _L refuse the largest numbers.
TEST(FlatMorphology, RefusesWhatItCannotDo) {
  Image<float> image(16, 4);
  const WorkBuffer record(200), buffer(200);
  std::memset(record.data(), 0, record.size());
  // The last three arguments are the expected statuses for working in place, for a height of
  // INT32_MAX and for a step of INT32_MAX.
  const auto test = [&]<class T>(const Functions<T>& functions, bool erode, Status inPlace, Status size, Status step) {
    T* const pixels = reinterpret_cast<T*>(image.data());
    const auto* const spec = reinterpret_cast<const MorphSpecL*>(record.data());
    const auto function = functions.forAllTypes[erode];
    // Four pixels of four floats fill the 64 bytes of a row exactly, so the region fits for each
    // type tested.
    EXPECT_EQ(functions.border[erode](pixels, 64, pixels, 64, {4, 1}, 1, nullptr,
                                      reinterpret_cast<const MorphologyBorderSpec*>(record.data()), buffer.data()),
              inPlace);
    EXPECT_EQ(function(pixels, 64, pixels, 64, {4, 1}, 1, nullptr, spec, buffer.data()), inPlace);
    // The destination is moved by one element so that the call is not in place. Border 6 needs a
    // value: with several channels its absence is reported before the size, with one channel the
    // size comes first.
    EXPECT_EQ(function(pixels, 64, pixels + 1, 64, {4, INT32_MAX}, 6, nullptr, spec, buffer.data()),
              functions.channels > 1 ? ErrNullPtr : size);
    EXPECT_EQ(function(pixels, 64, pixels + 1, 64, {4, INT32_MAX}, 1, nullptr, spec, buffer.data()), size);
    if (sizeof(T) > 1) return;  // so large a step is no multiple
    EXPECT_EQ(function(pixels, INT32_MAX, pixels + 1, 64, {4, 1}, 1, nullptr, spec, buffer.data()), step);
  };
  // In dilation the number of channels decides the status: ErrSize and ErrStep for one,
  // ErrSizeTooLarge for three and four.
  test(k8uC1, false, StatusOk, ErrSize, ErrStep);
  test(k8uC3, false, StatusOk, ErrSizeTooLarge, ErrSizeTooLarge);
  test(k8uC4, false, StatusOk, ErrSizeTooLarge, ErrSizeTooLarge);
  test(k16sC1, false, ErrInPlace, ErrSize, ErrStep);
  test(k16uC1, false, StatusOk, ErrSize, ErrStep);
  test(k32fC1, false, StatusOk, ErrSize, ErrStep);
  test(k32fC3, false, StatusOk, ErrSizeTooLarge, ErrSizeTooLarge);
  test(k32fC4, false, StatusOk, ErrSizeTooLarge, ErrSizeTooLarge);
  // In erosion only bytes of one and three channels report ErrSize and ErrStep. Unsigned words,
  // which can be dilated in place, cannot be eroded in place.
  test(k8uC1, true, StatusOk, ErrSize, ErrStep);
  test(k8uC3, true, StatusOk, ErrSize, ErrStep);
  test(k8uC4, true, StatusOk, ErrSizeTooLarge, ErrSizeTooLarge);
  test(k16sC1, true, ErrInPlace, ErrSizeTooLarge, ErrSizeTooLarge);
  test(k16uC1, true, ErrInPlace, ErrSizeTooLarge, ErrSizeTooLarge);
  test(k32fC1, true, StatusOk, ErrSizeTooLarge, ErrSizeTooLarge);
  test(k32fC3, true, StatusOk, ErrSizeTooLarge, ErrSizeTooLarge);
  test(k32fC4, true, StatusOk, ErrSizeTooLarge, ErrSizeTooLarge);
}

}  // namespace
