/*
 * Tests functions that add an image, its square, a product of two images or a weighted share to a
 * float image, with and without a mask. Macros wrap each function in a lambda of one common
 * signature, so that a table can pair it with a scalar formula for the new sum. TestUpdates runs
 * such a table over many samples, comparing whole images so that unselected pixels are covered
 * too. Further tests cover the form that writes to another image and the order of the argument
 * checks.
 */
#include "ryxcv/accumulate.h"

#include <gtest/gtest.h>

#include <limits>

#include "sample.h"

static constexpr float kNan = std::numeric_limits<float>::quiet_NaN(),
                       kInfinity = std::numeric_limits<float>::infinity();

// A float image to update, with zeros below 0 and NaNs.
namespace {
// The contents have to depend on the size alone, because WeighsIntoAnotherImage updates one image
// and compares it with results computed from another of the same size.
struct Sums : Image<float> {
  explicit Sums(ImageSize size) : Image(size.width, size.height, 1, {4 * (size.height % 3), size.width % 5}) {
    FillRandom(*this, -300, 300, size.width);
    // The diagonals where x + y is 0, 5 or 10 hold negative zeros and those where it is 7 or 14
    // hold NaNs. At 35, where both rules apply, the zero wins.
    Fill(*this, [&](int x, int y, int) { return (x + y) % 5 == 0 ? -0.0f : (x + y) % 7 == 0 ? kNan : (*this)(x, y); });
  }
};
}  // namespace

// The calls of one layout, for any element type.
#define C1IR(name, ...)                                                                                    \
  [](const auto& s, Image<float>& sums) {                                                                  \
    return name(s.a.data(), s.a.step(), sums.data(), sums.step(), sums.size() __VA_OPT__(, ) __VA_ARGS__); \
  }
// The mask and its step go between the source and the sums. __VA_OPT__ adds the comma only if
// there are further arguments, such as a weight.
#define C1IMR(name, ...)                                                                        \
  [](const auto& s, Image<float>& sums) {                                                       \
    return name(s.a.data(), s.a.step(), s.mask.data(), s.mask.step(), sums.data(), sums.step(), \
                sums.size() __VA_OPT__(, ) __VA_ARGS__);                                        \
  }
#define PRODUCT_C1IR(name)                                                                              \
  [](const auto& s, Image<float>& sums) {                                                               \
    return name(s.a.data(), s.a.step(), s.b.data(), s.b.step(), sums.data(), sums.step(), sums.size()); \
  }
#define PRODUCT_C1IMR(name)                                                                                \
  [](const auto& s, Image<float>& sums) {                                                                  \
    return name(s.a.data(), s.a.step(), s.b.data(), s.b.step(), s.mask.data(), s.mask.step(), sums.data(), \
                sums.step(), sums.size());                                                                 \
  }

// A call, and what update(sum, a, b) has to give.
template <class T>
struct UpdateCase {
  const char* name;
  // The lambdas of the macros capture nothing, so they convert to this plain pointer.
  Status (*call)(const Sample<T>&, Image<float>&);
  // Takes and returns floats, so that the expected sum is rounded to a float like the stored one.
  float (*update)(float sum, float a, float b);
  // If set, pixels that the mask leaves out must keep their old sum.
  bool masked;
};
template <class T>
static void TestUpdates(T low, T high, std::initializer_list<UpdateCase<T>> cases) {
  ForSamples<T>(low, high, [&](Sample<T>& s) {
    if (s.channels() != 1) return;
    // A mask value of 1 becomes 127 and 0 stays 0, so a function can't rely on selected pixels
    // being 1.
    Fill(s.mask, [&](int x, int y, int) { return 127 * s.mask(x, y); });
    // Pixels 0, 12 and 24 become infinite and 6, 18 and 30 NaN. With 0 in the other image, even
    // the infinite ones give a NaN as a product.
    if constexpr (std::is_same_v<T, float>)
      for (int x = 0; x < s.width(); x += 6) s.a(x, 0) = x % 4 == 0 ? kInfinity : kNan, s.b(x, 0) = 0;
    for (const UpdateCase<T>& c : cases) {
      SCOPED_TRACE(c.name);
      // Each case gets fresh sums, because the call updates them in place. Expected is derived
      // from them before that call.
      Sums sums(s.a.size()), expected(s.a.size());
      Fill(expected, [&](int x, int y, int) {
        return c.masked && !s.Selected(x, y) ? sums(x, y) : c.update(sums(x, y), s.A(x, y), s.B(x, y));
      });
      EXPECT_EQ(c.call(s, sums), StatusOk);
      ExpectSame(sums, expected);
    }
  });
}

static float Add(float sum, float a, float) { return sum + a; }
// The square of 65535 is 4294836225, which a float can only hold as 4294836224, so rounding is
// part of what gets compared.
static float AddSquare(float sum, float a, float) { return sum + a * a; }
static float AddProduct(float sum, float a, float b) { return sum + a * b; }
// Moves the average a tenth of the way: from 10 towards 20 gives 11. Written as 0.9 * average +
// 0.1 * a, it could round differently and fail the comparison.
static float AddTenth(float average, float a, float) { return (a - average) * 0.1f + average; }

TEST(Accumulate, UpdatesSelectedPixels) {
// The cases that all three element types share. The unmasked Add is listed apart, for bytes and
// words only.
#define CASES(type)                                                                         \
  {"AddSquare_C1IR", C1IR(ryxiAddSquare_##type##_C1IR), AddSquare, false},                  \
      {"AddSquare_C1IMR", C1IMR(ryxiAddSquare_##type##_C1IMR), AddSquare, true},            \
      {"AddProduct_C1IR", PRODUCT_C1IR(ryxiAddProduct_##type##_C1IR), AddProduct, false},   \
      {"AddProduct_C1IMR", PRODUCT_C1IMR(ryxiAddProduct_##type##_C1IMR), AddProduct, true}, \
      {"AddWeighted_C1IR", C1IR(ryxiAddWeighted_##type##_C1IR, 0.1f), AddTenth, false},     \
      {"AddWeighted_C1IMR", C1IMR(ryxiAddWeighted_##type##_C1IMR, 0.1f), AddTenth, true},   \
      {"Add_C1IMR", C1IMR(ryxiAdd_##type##_C1IMR), Add, true}
  TestUpdates<std::uint8_t>(0, 255, {CASES(8u32f), {"Add_C1IR", C1IR(ryxiAdd_8u32f_C1IR), Add, false}});
  TestUpdates<std::uint16_t>(0, 65535, {CASES(16u32f), {"Add_C1IR", C1IR(ryxiAdd_16u32f_C1IR), Add, false}});
  TestUpdates<float>(-1000, 1000, {CASES(32f)});
}

TEST(Accumulate, WeighsIntoAnotherImage) {
  ForSamples<float>(-1000, 1000, [](const Sample<float>& s) {
    if (s.channels() != 1) return;
    Sums average(s.a.size()), expected(s.a.size()), result(s.a.size());
    ryxiAddWeighted_32f_C1IR(s.a.data(), s.a.step(), expected.data(), expected.step(), expected.size(), 0.1f);
    // The other image comes first, since the second round overwrites the averages that both rounds
    // read.
    for (Sums* const to : {&result, &average}) {
      EXPECT_EQ(ryxiAddWeighted_32f_C1R(s.a.data(), s.a.step(), average.data(), average.step(), to->data(), to->step(),
                                        to->size(), 0.1f),
                StatusOk);
      ExpectSame(*to, expected);
    }
  });
}

TEST(Accumulate, ChecksArgumentsInOrder) {
  struct Case {
    ImageSize size;
    int step, maskStep, sumStep;
    Status bytes, words, floats;
  };
  Image<float> memory(40, 4);
  // The unnamed parameter only tells the element type. One block of memory serves as source, mask
  // and sums, as these calls are all expected to fail.
  const auto check = [&]<class T>(auto add, auto addProduct, auto addWeighted, const Case& c, T, Status expected) {
    const T* const a = reinterpret_cast<const T*>(memory.data());
    const auto* const mask = reinterpret_cast<const std::uint8_t*>(memory.data());
    float* const sums = memory.data();
    EXPECT_EQ(add(a, c.step, mask, c.maskStep, sums, c.sumStep, c.size), expected);
    // The step under test is given to the first source and then to the second, while the other
    // gets 160, which is long enough and a multiple of every element size.
    EXPECT_EQ(addProduct(a, c.step, a, 160, mask, c.maskStep, sums, c.sumStep, c.size), expected);
    EXPECT_EQ(addProduct(a, 160, a, c.step, mask, c.maskStep, sums, c.sumStep, c.size), expected);
    // The weighted functions have no mask, so a case that fails because of a short mask step
    // doesn't apply to them.
    if (c.maskStep >= c.size.width) {
      EXPECT_EQ(addWeighted(a, c.step, sums, c.sumStep, c.size, 0.5f), expected);
    }
  };
  // A step of 41 shows that the order depends on the type. For words it is reported as odd before
  // a short mask or sum step is noticed, while for floats the short step wins over the 41 that is
  // no multiple of 4. With 42, which suits words, the short sum step of 39 shows up for them too.
  for (const Case& c : {
           Case{{0, 4}, 1, 1, 1, ErrSize, ErrSize, ErrSize},
           Case{{10, 4}, 9, 10, 40, ErrStep, ErrStep, ErrStep},
           Case{{10, 4}, 41, 9, 40, ErrStep, ErrStepMultiple, ErrStep},
           Case{{10, 4}, 41, 10, 39, ErrStep, ErrStepMultiple, ErrStep},
           Case{{10, 4}, 42, 10, 39, ErrStep, ErrStep, ErrStep},
           Case{{10, 4}, 40, 10, 42, ErrStepMultiple, ErrStepMultiple, ErrStepMultiple},
       }) {
    SCOPED_TRACE(testing::Message() << "steps " << c.step << ", " << c.maskStep << ", " << c.sumStep);
    check(ryxiAdd_8u32f_C1IMR, ryxiAddProduct_8u32f_C1IMR, ryxiAddWeighted_8u32f_C1IR, c, std::uint8_t{}, c.bytes);
    check(ryxiAdd_16u32f_C1IMR, ryxiAddProduct_16u32f_C1IMR, ryxiAddWeighted_16u32f_C1IR, c, std::uint16_t{}, c.words);
    check(ryxiAdd_32f_C1IMR, ryxiAddProduct_32f_C1IMR, ryxiAddWeighted_32f_C1IR, c, float{}, c.floats);
  }
  float* const sums = memory.data();
  EXPECT_EQ(ryxiAdd_32f_C1IMR(sums, 0, nullptr, 0, sums, 0, {}), ErrNullPtr);
  EXPECT_EQ(ryxiAddProduct_32f_C1IR(sums, 0, nullptr, 0, sums, 0, {}), ErrNullPtr);
  EXPECT_EQ(ryxiAddWeighted_32f_C1R(sums, 0, sums, 0, nullptr, 0, {}, 1), ErrNullPtr);
  // Of the three steps, 36 is too short for ten floats and 42 is no multiple of 4; the short one
  // is reported first.
  EXPECT_EQ(ryxiAddWeighted_32f_C1R(sums, 42, sums, 40, sums, 36, {10, 4}, 1), ErrStep);
  EXPECT_EQ(ryxiAddWeighted_32f_C1R(sums, 42, sums, 40, sums, 40, {10, 3}, 1), ErrStepMultiple);
}
