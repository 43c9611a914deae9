/*
 * Checks opening, closing, top-hat, black-hat and gradient on bits, bytes, words and floats, in
 * two families: functions with a state for one pixel type, and those ending in _L. Function hides
 * the different signatures behind one Call, and Prepared allocates and initialises what a call
 * needs. TestFunctions runs random cases and compares them with Expect, which rebuilds the result
 * from plain passes. Expect also imitates where intermediate images lie in the buffer, because
 * results with NaNs depend on it. The other tests pin examples, work in place, accepted borders
 * and the order of argument checks.
 */
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <functional>
#include <limits>
#include <memory>
#include <vector>

#include "bit_image.h"
#include "plain_pass.h"
#include "ryxcv/morph_compound.h"

namespace {

// The values index the arrays in Functions, so their order must match the lists in FUNCTIONS.
// Loops and random choices also rely on Open being first and Gradient last.
enum Operation { Open, Close, Tophat, Blackhat, Gradient };

// The region of an image to which an operation is applied.
template <class T>
struct Call {
  // The image may be larger than the region, which starts at (left, top) and has the size of
  // `result`. The members refer to the caller's objects, which must outlive the call.
  const Image<T>& image;
  int left, top;
  Image<T>& result;
  BorderType borderType;
  const T* borderValue;  // one for each channel
  const MorphTwoPassState* state;
  std::uint8_t* buffer;
};

// Calls a function, whatever its arguments.
template <class T>
struct Function {
  // Each constructor deduces from a function pointer whether the border value is passed as a
  // number or by address, and stores a lambda with one common signature. The conversion is
  // implicit, so FUNCTIONS can list bare function names.
  std::function<Status(const Call<T>&)> run;

  template <class Value>
  Function(Status(RYXCV_CALL* function)(const T*, int, T*, int, ImageSize, BorderType, Value, const MorphTwoPassState*,
                                        std::uint8_t*))
      : run([function](const Call<T>& call) {
          return function(&call.image(call.left, call.top), call.image.step(), call.result.data(), call.result.step(),
                          call.result.size(), call.borderType, ValueFor<Value>(call), call.state, call.buffer);
        }) {}
  // For functions on bits: packs the image, calls the function with bit offsets and unpacks the
  // result, so that the tests can treat bits as bytes of 0 and 1.
  template <class Value>
  Function(Status(RYXCV_CALL* function)(const T*, int, int, T*, int, int, ImageSize, BorderType, Value,
                                        const MorphTwoPassState*, std::uint8_t*))
      : run([function](const Call<T>& call) {
          const ImageSize size = call.result.size();
          // The offsets derive from the width, so a case can be repeated. A width of 12 puts the
          // source at bit 84 % 20 = 4 and the result at bit 8000, which is 1000 bytes into its
          // row.
          const BitImage image(call.image, size.width * 7 % 20),
              result(size, size.width % 4 == 0 ? 8000 : size.width % 9);
          const auto [from, fromFirst] = image.At(call.left, call.top, size.width % 3 == 0);
          const auto [to, toFirst] = result.At(0, 0, size.width % 3 == 0);
          const Status status = function(from, image.step(), fromFirst, to, result.step(), toFirst, size,
                                         call.borderType, ValueFor<Value>(call), call.state, call.buffer);
          // Besides copying the pixels, this reports bits changed beside them. It runs whatever
          // the status is.
          result.Unpack(call.result);
          return status;
        }) {}

  // A pointer is handed on unchanged, so a border value that lies inside the result reaches the
  // function at that very address.
  template <class Value>
  static Value ValueFor(const Call<T>& call) {
    if constexpr (std::is_pointer_v<Value>)
      return call.borderValue;
    else
      return *call.borderValue;
  }
};

template <class T>
struct Functions {
  DataType dataType;
  int channels;
  Status(RYXCV_CALL* getSize)(ImageSize, ImageSize, int*, int*);
  Status(RYXCV_CALL* init)(ImageSize, const std::uint8_t*, ImageSize, MorphTwoPassState*, std::uint8_t*);
  // Both are indexed by Operation. `border` goes with getSize and init above, `forAllTypes` with
  // the common _L queries, which take the data type and channels as arguments.
  std::array<Function<T>, 5> border, forAllTypes;
};
// `form` is pasted into the names: 8u_C3R yields ryxiMorphOpenBorder_8u_C3R and
// ryxiMorphOpen_8u_C3R_L.
#define FUNCTIONS(T, dataType, channels, form)                                                                       \
  Functions<T> {                                                                                                     \
    dataType, channels, ryxiMorphAdvGetSize_##form, ryxiMorphAdvInit_##form,                                         \
        {ryxiMorphOpenBorder_##form, ryxiMorphCloseBorder_##form, ryxiMorphTophatBorder_##form,                      \
         ryxiMorphBlackhatBorder_##form, ryxiMorphGradientBorder_##form},                                            \
    {                                                                                                                \
      ryxiMorphOpen_##form##_L, ryxiMorphClose_##form##_L, ryxiMorphTophat_##form##_L, ryxiMorphBlackhat_##form##_L, \
          ryxiMorphGradient_##form##_L                                                                               \
    }                                                                                                                \
  }

// A state and a buffer of exactly the sizes that the queries tell.
struct Prepared {
  // `state` points into `record`, so it is valid only as long as this object keeps the record.
  std::unique_ptr<WorkBuffer> record, buffer;
  MorphTwoPassState* state;

  // The order is fixed: query the sizes, allocate, initialise, and then set the mode in the
  // initialised state.
  template <class T>
  Prepared(const Functions<T>& functions, bool isL, ImageSize size, const Mask& mask, int mode = 0) {
    int stateSize = 0, bufferSize = 0;
    const auto [dataType, channels] = std::pair(functions.dataType, functions.channels);
    if (isL) {
      ryxiMorphGetSpecSize_L(size, mask.size, dataType, channels, &stateSize);
      ryxiMorphGetBufferSize_L(size, mask.size, dataType, channels, &bufferSize);
    } else {
      functions.getSize(size, mask.size, &stateSize, &bufferSize);
    }
    record = std::make_unique<WorkBuffer>(stateSize);
    buffer = std::make_unique<WorkBuffer>(bufferSize);
    state = reinterpret_cast<MorphTwoPassState*>(record->data());
    if (isL)
      ryxiMorphInit_L(size, mask.elements.data(), mask.size, dataType, channels, state);
    else
      functions.init(size, mask.elements.data(), mask.size, state, buffer->data());
    ryxiMorphSetMode(mode, state);
  }
};

// What an operation makes of a region, pass by pass.
template <class T>
void Expect(const Call<T>& call, const Functions<T>& functions, bool isL, Operation operation, const Mask& mask,
            int mode, Image<T>& expected) {
  // Computes the expected pixels into `expected`. Opening and closing are two passes in a row,
  // top-hat and black-hat subtract such a result and the source from each other, and a gradient
  // subtracts an erosion from a dilation of the same source.
  const bool isBits = functions.dataType == DataType1u, isFloat = functions.dataType == DataType32f;
  const ImageSize size = expected.size();
  Mask second = mask;
  // The second pass uses the mask turned round unless the mode asks for the same mask.
  second.turned = (mode & MorphModeSameMask) == 0;

  // The image between the passes, and that of a gradient's erosion, stand in the buffer.
  const auto inBuffer = [&](ImageSize area, bool packed, int offset) {
    const int rowBytes = area.width * functions.channels * static_cast<int>(sizeof(T));
    const auto address = ryxcv::AddressAsInteger(call.buffer) + offset;
    return Image<T>(area.width, area.height, functions.channels,
                    {.slack = packed ? 0 : -rowBytes & 31, .misalignment = static_cast<int>(address % 16)});
  };
  Image<T> other = inBuffer(size, false, 0);  // which the difference is taken to
  if (operation == Gradient) {
    const PlainSource<T> source = {call.image, call.left, call.top, call.borderType, call.borderValue};
    PlainPass(false, source, mask, expected);
    // With _L the erosion of a gradient takes the turned mask, otherwise the same mask as the
    // dilation. KeepsItsExamples shows the difference.
    PlainPass(true, source, isL ? second : mask, other);
  } else {
    const bool erodesFirst = operation == Open || operation == Tophat;
    // The second set of side flags, in the bits above the first, affects the first pass only with
    // _L, and in the functions for one-channel bytes when they dilate first.
    const bool readsFlags = isL || (functions.dataType == DataType8u && functions.channels == 1 && !erodesFirst);
    // Shifting down by four bits brings the second set of flags to the place of the first, so that
    // both can be combined.
    const BorderType inMemory = call.borderType & BorderInMem, flags = call.borderType >> 4 & BorderInMem;
    const BorderType firstInMemory = inMemory | (readsFlags ? flags : 0);
    // A type made of side flags alone names no kind of border, and BorderDefault stands in for it.
    const BorderType kind = (call.borderType & 0xF) == 0 ? BorderDefault : call.borderType & 0xF;
    // The second pass reads real pixels only with _L, from an image that goes on beyond the sides in memory.
    const ryxcv::Border border(isL ? inMemory : 0);
    // The image between the passes is widened by half the mask on each side that the second pass
    // reads from memory.
    const int reachX = mask.size.width / 2, reachY = mask.size.height / 2;
    const int left = border.left ? reachX : 0, above = border.above ? reachY : 0;
    int passSize = 0;
    // With _L the image between the passes stands behind two work areas of a single pass,
    // otherwise at the start of the buffer. The offset matters only through its place modulo 16.
    ryxiErodeGetBufferSize_L(size, {mask.Width(), mask.Height()}, functions.dataType, functions.channels, &passSize);
    Image<T> between =
        inBuffer({left + size.width + (border.right ? reachX : 0), above + size.height + (border.below ? reachY : 0)},
                 isL && firstInMemory != 0, isL ? 2 * passSize : 0);
    // The first pass starts further left and up by the widening, so that pixel (left, above) of
    // `between` belongs to the first pixel of the region, where the second pass starts.
    PlainPass(erodesFirst, {call.image, call.left - left, call.top - above, kind | firstInMemory, call.borderValue},
              mask, between);
    PlainPass(!erodesFirst, {between, left, above, kind | (isL ? inMemory : 0), call.borderValue}, second, expected);
    Fill(other, [&](int x, int y, int channel) { return call.image(call.left + x, call.top + y, channel); });
  }
  // Plain passes can leave the largest byte where a bit is meant. Both images must be 0 or 1
  // before they are subtracted.
  if (isBits) {
    Fill(expected, [&](int x, int y, int) { return expected(x, y) != 0; });
    Fill(other, [&](int x, int y, int) { return other(x, y) != 0; });
  }
  if (operation == Open || operation == Close) return;
  // With _L, top-hat and black-hat turn negative differences into 0 unless the mode forbids it,
  // and gradients do not. In the other family this happens for floats alone, gradients included.
  const bool clamps = isL ? operation != Gradient && (mode & MorphModeNoClamp) == 0 : isFloat;
  Fill(expected, [&](int x, int y, int channel) {
    const T a = expected(x, y, channel), b = other(x, y, channel);
    // Here `a` is the result of the passes and `b` the source, or the erosion of a gradient. Small
    // integers are subtracted as int and then saturated: -4 becomes 0 in unsigned bytes but stays
    // -4 in signed words.
    const auto difference = operation == Tophat ? b - a : a - b;
    // The zero has the promoted type of the difference, because all returns of the lambda must
    // agree in type.
    if (clamps && !(difference > 0)) return decltype(+difference){};  // NaNs as well
    if constexpr (std::is_same_v<T, float>)
      return difference;
    else
      return std::clamp<int>(difference, std::numeric_limits<T>::lowest(), std::numeric_limits<T>::max());
  });
}

template <class T>
void TestFunctions(const Functions<T>& functions) {
  const bool isBits = functions.dataType == DataType1u;
  std::mt19937 random(1);
  const auto upTo = [&](int most) { return static_cast<int>(random() % most) + 1; };
  for (int i = 0; i < 200; ++i) {
    Mask mask = {{upTo(i % 10 == 0 ? 15 : 5), upTo(i % 10 == 0 ? 15 : 5)}, {}};
    // A quarter of the cases use a 3x3 mask, whatever size was drawn.
    if (i % 4 == 1) mask.size = {3, 3};
    // 0 gives a full mask, 1 and 2 leave out about one and two thirds of the elements.
    const unsigned zeros = random() % 3;
    for (int e = 0; e < mask.size.width * mask.size.height; ++e) mask.elements.push_back(random() % 3 >= zeros);
    const ImageSize size = {upTo(40), upTo(12)};
    const bool isL = random() % 2 == 0;
    const auto operation = static_cast<Operation>(random() % 5);
    const int mode = std::array{0, 1, 4, 5}[random() % 4];
    // The functions for bits refuse BorderMirror, as AcceptsBorders shows, so it is drawn for the
    // other types only.
    BorderType kind =
        std::array{BorderReplicate, BorderConstant, BorderDefault, BorderMirror}[random() % (isBits ? 3 : 4)];
    // Gradients outside _L refuse BorderDefault, and the second set of flags below is left out for
    // gradients because these functions refuse it too.
    if (!isL && operation == Gradient && kind == BorderDefault) kind = BorderConstant;
    BorderType borderType = kind | static_cast<int>(random() % 16 << 4);
    if (i % 3 == 0 && operation != Gradient) borderType |= static_cast<int>(random() % 16 << 8);
    if (i % 7 == 0) borderType = BorderInMem;
    SCOPED_TRACE(testing::Message() << "case " << i << ": operation " << operation << (isL ? ", _L, " : ", ")
                                    << size.width << "x" << size.height << ", mask " << mask.size.width << "x"
                                    << mask.size.height << ", mode " << mode << ", border " << std::hex << borderType);

    // Each of the two passes can reach half a mask beyond its region, so the margin is twice that:
    // 4 pixels for a mask 5 wide.
    const int marginX = mask.size.width / 2 * 2, marginY = mask.size.height / 2 * 2;
    Image<T> image(size.width + 2 * marginX, size.height + 2 * marginY, functions.channels);
    const Placement place = {.slack = static_cast<int>(i % 3 * sizeof(T))};
    Image<T> result(size.width, size.height, functions.channels, place);
    Image<T> expected(size.width, size.height, functions.channels, place);
    FillRandom(image, 0, isBits ? 1 : 100, i);
    // Whole numbers make equal values frequent and keep the differences exact.
    if (std::is_same_v<T, float>) Fill(image, [&](int x, int y, int c) { return std::floor(image(x, y, c)); });
    // Two thirds of the float cases consist of zeros of both signs, NaNs, infinities and 7, where
    // the order of comparisons shows.
    if (std::is_same_v<T, float> && i % 3 != 0)
      Fill(image, [&](int, int, int) { return std::array{0.0f, -0.0f, NAN, INFINITY, -INFINITY, 7.0f}[random() % 6]; });
    const T value[] = {1, 99, 0, 20};
    const Prepared prepared(functions, isL, size, mask, mode);
    Call<T> call = {image, marginX, marginY, result, borderType, value, prepared.state, prepared.buffer->data()};
    if (i % 2 == 0) {  // the border value may lie where it is overwritten
      std::copy_n(value, functions.channels, result.data());
      call.borderValue = result.data();
    }
    ASSERT_EQ((isL ? functions.forAllTypes : functions.border)[operation].run(call), StatusOk);
    // The call may have overwritten the value in `result`, so the expectation needs the untouched
    // copy.
    call.borderValue = value;
    Expect(call, functions, isL, operation, mask, mode, expected);
    ExpectSame(result, expected);
    if (testing::Test::HasFailure()) return;
  }
}

const auto k1uC1 = FUNCTIONS(std::uint8_t, DataType1u, 1, 1u_C1R);
const auto k8uC1 = FUNCTIONS(std::uint8_t, DataType8u, 1, 8u_C1R);
const auto k8uC3 = FUNCTIONS(std::uint8_t, DataType8u, 3, 8u_C3R);
const auto k8uC4 = FUNCTIONS(std::uint8_t, DataType8u, 4, 8u_C4R);
const auto k16uC1 = FUNCTIONS(std::uint16_t, DataType16u, 1, 16u_C1R);
const auto k16sC1 = FUNCTIONS(std::int16_t, DataType16s, 1, 16s_C1R);
const auto k32fC1 = FUNCTIONS(float, DataType32f, 1, 32f_C1R);
const auto k32fC3 = FUNCTIONS(float, DataType32f, 3, 32f_C3R);
const auto k32fC4 = FUNCTIONS(float, DataType32f, 4, 32f_C4R);

TEST(CompoundMorphology, WorksOnBits) { TestFunctions(k1uC1); }
TEST(CompoundMorphology, WorksOnBytes) {
  TestFunctions(k8uC1);
  TestFunctions(k8uC3);
  TestFunctions(k8uC4);
}
TEST(CompoundMorphology, WorksOnWords) {
  TestFunctions(k16uC1);
  TestFunctions(k16sC1);
}
TEST(CompoundMorphology, WorksOnFloats) {
  TestFunctions(k32fC1);
  TestFunctions(k32fC3);
  TestFunctions(k32fC4);
}

// A row, by a mask of one row.
template <class T>
std::vector<T> ApplyToRow(const Functions<T>& functions, bool isL, Operation operation, const std::vector<T>& row,
                          const std::vector<std::uint8_t>& mask, int mode = 0) {
  const ImageSize size = {static_cast<int>(row.size()), 1};
  Image<T> image(size.width, 1), result(size.width, 1);
  std::copy(row.begin(), row.end(), image.data());
  // The mask has one row, so with a single image row the passes combine neighbours to the left and
  // right only.
  const Prepared prepared(functions, isL, size, {{static_cast<int>(mask.size()), 1}, mask}, mode);
  const T value = 0;
  EXPECT_EQ((isL ? functions.forAllTypes : functions.border)[operation].run(
                {image, 0, 0, result, BorderReplicate, &value, prepared.state, prepared.buffer->data()}),
            StatusOk);
  return std::vector<T>(result.data(), result.data() + size.width);
}

// Examples of what the functions that end in _L do in another way.
TEST(CompoundMorphology, KeepsItsExamples) {
  using Words = std::vector<std::int16_t>;
  using Floats = std::vector<float>;
  const std::vector<std::uint8_t> leaning = {1, 1, 0};
  // The mask covers a pixel and its left neighbour. The dilation is 5 5 9 9 7 and the erosion 5 1
  // 1 3 3, which differ by 0 4 8 6 4.
  EXPECT_EQ(ApplyToRow(k16sC1, false, Gradient, {5, 1, 9, 3, 7}, leaning), (Words{0, 4, 8, 6, 4}));
  // The erosion now takes the right neighbour instead and gives 1 1 3 3 7, so the differences
  // become 4 4 6 6 0.
  EXPECT_EQ(ApplyToRow(k16sC1, true, Gradient, {5, 1, 9, 3, 7}, leaning), (Words{4, 4, 6, 6, 0}));
  // Erosion gives 5 1 1 3 3, and dilation by the same mask 5 5 1 3 3. This exceeds the source at
  // the second pixel, hence -4, which the next two calls turn into 0.
  EXPECT_EQ(ApplyToRow(k16sC1, false, Tophat, {5, 1, 9, 3, 7}, leaning, MorphModeSameMask), (Words{0, -4, 8, 0, 4}));
  EXPECT_EQ(ApplyToRow(k32fC1, false, Tophat, {5, 1, 9, 3, 7}, leaning, MorphModeSameMask), (Floats{0, 0, 8, 0, 4}));
  EXPECT_EQ(ApplyToRow(k16sC1, true, Tophat, {5, 1, 9, 3, 7}, leaning, MorphModeSameMask), (Words{0, 0, 8, 0, 4}));
  // Mode 5 combines the same mask with unclamped differences, so the -4 returns.
  EXPECT_EQ(ApplyToRow(k32fC1, true, Tophat, {5, 1, 9, 3, 7}, leaning, 5), (Floats{0, -4, 8, 0, 4}));
  // An even mask moves nothing.
  EXPECT_EQ(ApplyToRow(k16sC1, true, Open, {0, 0, 9, 9, 0}, {1, 1}), (Words{0, 0, 9, 9, 0}));
}

// Where NaNs meet, the order of comparisons follows from the place of a row, modulo 16 bytes. The image between the
// passes has a defined place in the buffer.
TEST(CompoundMorphology, PlacesTheImageBetweenThePasses) {
  Image<float> image(4, 1), result(4, 1);
  Fill(image, [](int x, int, int) { return std::array{5.0f, 1.0f, NAN, 4.0f}[x]; });
  const Mask mask = {{3, 3}, std::vector<std::uint8_t>(9, 1)};
  const auto open = [&](int misalignment) {
    int stateSize = 0, bufferSize = 0;
    ryxiMorphAdvGetSize_32f_C1R(image.size(), mask.size, &stateSize, &bufferSize);
    const WorkBuffer record(stateSize);
    // Shifts the buffer by a chosen number of bytes; 4 bytes are one float, enough to change the
    // result below.
    const GuardedMemory buffer(bufferSize, misalignment);
    auto* const state = reinterpret_cast<MorphTwoPassState*>(record.data());
    ryxiMorphAdvInit_32f_C1R(image.size(), mask.elements.data(), mask.size, state, buffer.data());
    ryxiMorphOpenBorder_32f_C1R(image.data(), image.step(), result.data(), result.step(), image.size(), BorderReplicate,
                                0, state, buffer.data());
    // Compared as text, because a NaN is not equal to itself.
    return testing::PrintToString(std::vector<float>(result.data(), result.data() + 4));
  };
  EXPECT_EQ(open(0), "{ 1, 1, 1, 1 }");
  EXPECT_EQ(open(4), "{ 1, 4, nan, 4 }");
}

TEST(CompoundMorphology, WorksInPlaceWhereItCan) {
  const Mask mask = {{3, 3}, std::vector<std::uint8_t>(9, 1)};
  const std::uint8_t value = 0;
  for (const bool isL : {false, true})
    for (int operation = Open; operation <= Gradient; ++operation) {
      Image<std::uint8_t> image(20, 9), copy(20, 9), expected(20, 9);
      // Both calls use the same default seed. The test relies on equal contents: `copy` gives the
      // expected result and shows what `image` held before.
      FillRandom(image, 0, 255);
      FillRandom(copy, 0, 255);
      const Prepared prepared(k8uC1, isL, image.size(), mask);
      const auto& run = (isL ? k8uC1.forAllTypes : k8uC1.border)[operation].run;
      std::uint8_t* const buffer = prepared.buffer->data();
      run({copy, 0, 0, expected, BorderReplicate, &value, prepared.state, buffer});
      const bool works = operation == Open || operation == Close;
      EXPECT_EQ(run({image, 0, 0, image, BorderReplicate, &value, prepared.state, buffer}),
                works ? StatusOk : ErrInPlace);
      // A refused call must leave the image as it was.
      ExpectSame(image, works ? expected : copy);
    }
}

TEST(CompoundMorphology, AcceptsBorders) {
  using Statuses = std::array<Status, 4>;  // of Open and Gradient, then of both with _L
  struct Case {
    BorderType borderType;
    // `bits` is for the functions on bits, `elements` for the other types tested. A 0 in the table
    // means success.
    Statuses elements, bits;
  };
  constexpr Status kNo = ErrBorder;
  for (const Case& c : {
           Case{0xF2, {kNo, kNo, 0, kNo}, {kNo, kNo, 0, kNo}},
           Case{0x1F0, {kNo, kNo, 0, 0}, {kNo, kNo, 0, kNo}},
           Case{BorderDefault, {0, kNo, 0, 0}, {0, kNo, 0, 0}},
           Case{BorderMirror, {0, 0, 0, 0}, {kNo, kNo, kNo, kNo}},
           Case{0x101, {0, kNo, 0, 0}, {0, kNo, 0, 0}},
           Case{0x30, {kNo, kNo, kNo, kNo}, {kNo, kNo, kNo, kNo}},
           Case{0x1001, {kNo, kNo, kNo, kNo}, {kNo, kNo, kNo, kNo}},
       }) {
    const auto test = [&]<class T>(const Functions<T>& functions) {
      // The region is the middle pixel of a 3x3 image, so there are real neighbours on all sides
      // for borders read from memory.
      const Image<T> image(3, 3, functions.channels);
      Image<T> result(1, 1, functions.channels);
      const T value[4] = {};
      Statuses statuses;
      for (int i = 0; i < 4; ++i) {
        const Prepared prepared(functions, i >= 2, {1, 1}, {{1, 1}, {1}});
        // The index runs through the order of Statuses: 0 and 1 are Open and Gradient, 2 and 3 the
        // same with _L.
        statuses[i] = (i >= 2 ? functions.forAllTypes : functions.border)[i % 2 == 0 ? Open : Gradient].run(
            {image, 1, 1, result, c.borderType, value, prepared.state, prepared.buffer->data()});
      }
      return statuses;
    };
    SCOPED_TRACE(testing::Message() << "border " << std::hex << c.borderType);
    EXPECT_EQ(test(k1uC1), c.bits);
    EXPECT_EQ(test(k8uC3), c.elements);
    EXPECT_EQ(test(k32fC1), c.elements);
  }
}

TEST(CompoundMorphology, ChecksArgumentsInOrder) {
  const float source[4] = {}, value[4] = {};
  float result[4];
  // Nothing is initialised and the memory is tiny, since each call in this test must fail on its
  // arguments before it uses the state or the buffer.
  const WorkBuffer record(10), buffer(10);
  const auto* const state = reinterpret_cast<const MorphTwoPassState*>(record.data());
  // T and Value are deduced from the function alone. The type_identity_t keeps the border value
  // out of the deduction, so nullptr can be passed where a pointer is expected.
  const auto call = [&]<class T, class Value>(
                        Status(RYXCV_CALL * function)(const T*, int, T*, int, ImageSize, BorderType, Value,
                                                      const MorphTwoPassState*, std::uint8_t*),
                        ImageSize size, int step, BorderType borderType, std::type_identity_t<Value> borderValue,
                        int sourceStep = 16) {
    return function(reinterpret_cast<const T*>(source), sourceStep, reinterpret_cast<T*>(result), step, size,
                    borderType, borderValue, state, buffer.data());
  };
  const auto* const bytes = reinterpret_cast<const std::uint8_t*>(value);
  // Each of these calls mends the fault reported by the one before: null value, empty size, short
  // result step, short source step, border. One pixel of three bytes needs a step of 3.
  EXPECT_EQ(call(ryxiMorphOpenBorder_8u_C3R, {0, 1}, 2, 0x1006, nullptr), ErrNullPtr);
  EXPECT_EQ(call(ryxiMorphOpenBorder_8u_C3R, {0, 1}, 2, 0x1006, bytes), ErrSize);
  EXPECT_EQ(call(ryxiMorphOpenBorder_8u_C3R, {1, 1}, 2, 0x1006, bytes), ErrStep);
  EXPECT_EQ(call(ryxiMorphOpenBorder_8u_C3R, {1, 1}, 3, 0x1006, bytes, 2), ErrStep);
  EXPECT_EQ(call(ryxiMorphOpenBorder_8u_C3R, {1, 1}, 3, 0x1006, bytes), ErrBorder);
  // 2^28 pixels of 16 bytes make 2^32 bytes, which would wrap to 0 in 32 bits and let the step
  // pass.
  EXPECT_EQ(call(ryxiMorphOpenBorder_32f_C4R, {1 << 28, 1}, 16, 1, value), ErrStep);
  EXPECT_EQ(call(ryxiMorphOpenBorder_32f_C1R, {1, 1}, 5, 2, 0.0f), ErrStepMultiple);
  EXPECT_EQ(call(ryxiMorphOpenBorder_32f_C1R, {1, 1}, 4, 2, 0.0f, 5), ErrStepMultiple);

  // The largest side, and the largest step.
  EXPECT_EQ(call(ryxiMorphOpen_8u_C1R_L, {INT32_MAX, 1}, 2, 1, nullptr), ErrStep);
  // With the same arguments, Tophat reports the size where Open reports the step.
  EXPECT_EQ(call(ryxiMorphTophat_8u_C1R_L, {INT32_MAX, 1}, 2, 1, nullptr), ErrSizeTooLarge);
  EXPECT_EQ(call(ryxiMorphOpen_8u_C1R_L, {1, INT32_MAX}, 2, 2, nullptr), ErrBorder);
  EXPECT_EQ(call(ryxiMorphOpen_8u_C1R_L, {1, INT32_MAX}, 2, 1, nullptr), ErrSizeTooLarge);
  // For the largest step it is Open that reports the size, and Close the step.
  EXPECT_EQ(call(ryxiMorphOpen_8u_C3R_L, {1, 1}, INT32_MAX, 1, nullptr), ErrSizeTooLarge);
  EXPECT_EQ(call(ryxiMorphClose_8u_C3R_L, {1, 1}, INT32_MAX, 1, nullptr), ErrStep);

  // Gradients of floats test the border value last, and some test the border first.
  EXPECT_EQ(call(ryxiMorphGradient_8u_C1R_L, {0, 1}, 16, 6, nullptr), ErrNullPtr);
  EXPECT_EQ(call(ryxiMorphGradient_32f_C1R_L, {0, 1}, 16, 6, nullptr), ErrSize);
  EXPECT_EQ(call(ryxiMorphGradient_32f_C1R_L, {1, 1}, 16, 6, nullptr), ErrNullPtr);
  EXPECT_EQ(call(ryxiMorphGradient_32f_C1R_L, {0, 1}, 16, 2, nullptr), ErrSize);
  EXPECT_EQ(call(ryxiMorphGradient_32f_C3R_L, {0, 1}, 16, 2, nullptr), ErrBorder);

  // Where the functions for bits test the places of the first pixels.
  const auto bits = [&](auto function, int first, int step, BorderType borderType, auto borderValue, int width = 9) {
    return function(bytes, 16, first, reinterpret_cast<std::uint8_t*>(result), step, 0, {width, 1}, borderType,
                    borderValue, state, buffer.data());
  };
  // Open tests the bit offset before the steps, Close after them.
  EXPECT_EQ(bits(ryxiMorphOpenBorder_1u_C1R, -1, 1, 3, 0), ErrSize);
  EXPECT_EQ(bits(ryxiMorphCloseBorder_1u_C1R, -1, 1, 3, 0), ErrStep);
  // Here the result step is long enough, and it is the source that fails: 129 pixels do not fit in
  // its 16 bytes.
  EXPECT_EQ(bits(ryxiMorphCloseBorder_1u_C1R, -1, 17, 3, 0, 16 * 8 + 1), ErrStep);
  EXPECT_EQ(bits(ryxiMorphCloseBorder_1u_C1R, -1, 2, 3, 0), ErrSize);
  // The _L form refuses border 2 before it looks at the bit offset but border 3 only after it, as
  // the call with offset 0 below shows.
  EXPECT_EQ(bits(ryxiMorphOpen_1u_C1R_L, -1, 2, 2, nullptr), ErrBorder);
  EXPECT_EQ(bits(ryxiMorphOpen_1u_C1R_L, -1, 2, 3, nullptr), ErrSize);
  EXPECT_EQ(ryxiMorphOpenBorder_1u_C1R(bytes, 16, 0, reinterpret_cast<std::uint8_t*>(result), 2, -1, {9, 1}, 3, 0,
                                       state, buffer.data()),
            ErrSize);
  EXPECT_EQ(bits(ryxiMorphOpen_1u_C1R_L, 0, 2, 3, nullptr), ErrBorder);
  EXPECT_EQ(bits(ryxiMorphGradient_1u_C1R_L, -1, 1, 6, nullptr), ErrSize);
  // With a valid offset the missing border value is reported, ahead of the short step.
  EXPECT_EQ(bits(ryxiMorphGradient_1u_C1R_L, 0, 1, 6, nullptr), ErrNullPtr);
}

}  // namespace
