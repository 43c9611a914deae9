/*
 * Checks norms of an image, of the difference of two images, and of that difference relative to
 * the second one, under a mask. A Norms table holds the functions of one norm and element type,
 * and its call operator picks one by operation and channels. TestNorm compares them exactly with a
 * measure supplied by each test; the measures for sums of floats and of 16-bit squares therefore
 * repeat the order of additions, because rounding depends on it. Other tests cover zero
 * references, NaNs, long rows and argument errors.
 */
#include <gtest/gtest.h>

#include <bit>
#include <limits>
#include <vector>

#include "core/memory.h"
#include "ryxcv/statistics.h"
#include "sample.h"

using namespace ryxcv;

namespace {

// The order matters: operation - 1 indexes two and twoCoi, so Difference is 0 there and Relative
// 1.
enum Operation { Image1, Difference, Relative };

// The six functions of one norm and element type.
template <class T>
struct Norms {
  using OneImage = Status(RYXCV_CALL*)(const T*, int, const std::uint8_t*, int, ImageSize, double*);
  using OneImageCoi = Status(RYXCV_CALL*)(const T*, int, const std::uint8_t*, int, ImageSize, int, double*);
  using TwoImages = Status(RYXCV_CALL*)(const T*, int, const T*, int, const std::uint8_t*, int, ImageSize, double*);
  using TwoImagesCoi = Status(RYXCV_CALL*)(const T*, int, const T*, int, const std::uint8_t*, int, ImageSize, int,
                                           double*);
  OneImage image;
  OneImageCoi imageCoi;
  TwoImages two[2];  // difference, relative
  TwoImagesCoi twoCoi[2];

  Status operator()(Operation operation, const Sample<T>& s, double* norm) const {
    const T *const a = s.a.data(), *const b = s.b.data();
    const std::uint8_t* const mask = s.mask.data();
    const int aStep = s.a.step(), bStep = s.b.step(), maskStep = s.mask.step();
    const ImageSize size = s.a.size();
    if (operation == Image1)
      return s.channels() == 1 ? image(a, aStep, mask, maskStep, size, norm)
                               : imageCoi(a, aStep, mask, maskStep, size, s.coi, norm);
    return s.channels() == 1 ? two[operation - 1](a, aStep, b, bStep, mask, maskStep, size, norm)
                             : twoCoi[operation - 1](a, aStep, b, bStep, mask, maskStep, size, s.coi, norm);
  }
};
// Lists the functions in the order of the members of Norms, with the difference ahead of the
// relative norm in each pair. Both functions of a pair have the same type, so swapping them would
// still compile.
#define NORMS(norm, type)                                                            \
  {                                                                                  \
    ryxiNorm_##norm##_##type##_C1MR, ryxiNorm_##norm##_##type##_C3CMR,               \
        {ryxiNormDiff_##norm##_##type##_C1MR, ryxiNormRel_##norm##_##type##_C1MR},   \
        {ryxiNormDiff_##norm##_##type##_C3CMR, ryxiNormRel_##norm##_##type##_C3CMR}, \
  }
const Norms<std::uint8_t> kInf8u = NORMS(Inf, 8u), kL1_8u = NORMS(L1, 8u), kL2_8u = NORMS(L2, 8u);
const Norms<std::uint16_t> kInf16u = NORMS(Inf, 16u), kL1_16u = NORMS(L1, 16u), kL2_16u = NORMS(L2, 16u);
const Norms<float> kInf32f = NORMS(Inf, 32f), kL1_32f = NORMS(L1, 32f), kL2_32f = NORMS(L2, 32f);

// Compares all three operations with a plain reading: measure(sample, operation, magnitude) combines what
// magnitude(x, y) answers for all pixels, 0 for those that aren't selected.
template <class T, class Measure>
void TestNorm(const Norms<T>& norms, bool root, T low, T high, Measure measure) {
  ForSamples<T>(low, high, [&](const Sample<T>& s) {
    // The magnitude goes back to T only after the subtraction in double, so 3 - 5 becomes 2 for
    // unsigned elements too.
    const auto absolute = [](double x) { return static_cast<T>(std::fabs(x)); };
    const auto ofImage = [&](int x, int y) { return s.Selected(x, y) ? absolute(s.A(x, y)) : T{0}; };
    const auto ofReference = [&](int x, int y) { return s.Selected(x, y) ? absolute(s.B(x, y)) : T{0}; };
    const auto ofDifference = [&](int x, int y) {
      return s.Selected(x, y) ? absolute(static_cast<double>(s.A(x, y)) - s.B(x, y)) : T{0};
    };
    for (const Operation operation : {Image1, Difference, Relative}) {
      double expected = operation == Image1 ? measure(s, operation, ofImage) : measure(s, operation, ofDifference);
      // 1 for the other operations, so that they neither expect the warning nor change in the
      // division.
      const double reference = operation == Relative ? measure(s, operation, ofReference) : 1;
      double norm = -1;
      const Status status = norms(operation, s, &norm);
      EXPECT_EQ(status, reference == 0 ? WarnDivByZero : StatusOk);
      if (reference == 0) continue;
      expected /= reference;
      // With root, measure gives sums of squares. The root is taken once, of their quotient; two
      // roots divided could round differently.
      EXPECT_EQ(norm, root ? std::sqrt(expected) : expected) << "operation " << operation;
    }
  });
}

template <class T>
void TestExact(const Norms<T>& inf, const Norms<T>& l1, T low, T high) {
  const auto largest = [](const auto& s, Operation, auto magnitude) {
    double result = 0;
    for (int y = 0; y < s.height(); ++y)
      for (int x = 0; x < s.width(); ++x) result = std::max<double>(result, magnitude(x, y));
    return result;
  };
  const auto sum = [](const auto& s, Operation, auto magnitude) {
    double result = 0;
    for (int y = 0; y < s.height(); ++y)
      for (int x = 0; x < s.width(); ++x) result += magnitude(x, y);
    return result;
  };
  TestNorm<T>(inf, false, low, high, largest);
  // Sums of integers of this size are exact in double in any order. Sums of floats depend on the
  // order, so AddsFloatsInOrder checks those.
  if (std::is_integral_v<T>) TestNorm<T>(l1, false, low, high, sum);
}

TEST(Norm, IsExact) {
  TestExact<std::uint8_t>(kInf8u, kL1_8u, 0, 255);
  TestExact<std::uint16_t>(kInf16u, kL1_16u, 0, 65535);
  TestExact<float>(kInf32f, kL1_32f, -100, 50);
  TestNorm<std::uint8_t>(kL2_8u, true, 0, 255, [](const auto& s, Operation, auto magnitude) {
    double result = 0;
    for (int y = 0; y < s.height(); ++y)
      for (int x = 0; x < s.width(); ++x) result += magnitude(x, y) * magnitude(x, y);
    return result;
  });
}

// ---- Floats: four lanes for each row, two totals, one float.

TEST(Norm, AddsFloatsInOrder) {
  for (const bool squares : {false, true})
    TestNorm<float>(squares ? kL2_32f : kL1_32f, squares, -1, 1,
                    [squares](const Sample<float>& s, Operation operation, auto magnitude) {
                      const bool one = s.channels() == 1, turned = !one && operation == Difference && !squares;
                      // Only the norm of a single-channel image goes eight pixels at a time: at
                      // width 13, halves is 8 and the last 5 pixels take the second walk.
                      const int width = s.width(), halves = one && operation == Image1 ? width / 8 * 8 : 0;
                      double even = 0, odd = 0;
                      for (int y = 0; y < s.height(); ++y) {
                        PlainLanes lanes, right;
                        // Adds the right half of the eights to the left one. Plain sums do so
                        // before the remaining pixels are added, squares after them, and the two
                        // orders can round differently.
                        const auto join = [&] {
                          for (int i = 0; i < 4; ++i) lanes.lane[i] += right.lane[i];
                        };
                        const auto add = [&](int x, int, int lane) {
                          const float value = magnitude(x, y);
                          (x < halves && x % 8 >= 4 ? right : lanes).lane[lane] += squares ? value * value : value;
                        };
                        PlainWalk(0, halves, 8, 0, {y}, add);
                        if (!squares) join();
                        PlainWalk(halves, width, one || turned ? 4 : 8, turned ? s.coi - 1 : 0, {y}, add);
                        if (squares) join();
                        even += lanes.lane[0] + lanes.lane[2];
                        odd += lanes.lane[1] + lanes.lane[3];
                      }
                      // The totals of all rows are rounded to float once, at the very end.
                      return static_cast<double>(static_cast<float>(even + odd));
                    });
}

// ---- Squares of 16-bit elements: floats in small groups, four totals.

TEST(Norm, GroupsSquaresOfWords) {
  TestNorm<std::uint16_t>(kL2_16u, true, 0, 65535, [](const auto& s, Operation operation, auto magnitude) {
    double total[4] = {};
    for (int y = 0; y < s.height(); ++y) {
      int x = 0;
      const auto q = [&](int i) {
        // Squares are rounded to float before they are added: 65535 * 65535 = 4294836225 becomes
        // 4294836224.
        const float value = magnitude(x + i, y);
        return value * value;
      };
      // Adds group(0) … group(3) to the totals while `length` pixels are left, or the sums of every other one to two.
      const auto blocks = [&](int length, bool repeated, int pairsTo, auto group) {
        // x is shared by all calls for a row, so each goes on where the last one stopped. A
        // single-channel image of width 61 takes 32, 16, 8 and 4 pixels and leaves 1 to the loop
        // at the end.
        for (bool go = true; go && x + length <= s.width(); x += length, go = repeated) {
          if (pairsTo < 0)
            for (int k = 0; k < 4; ++k) total[k] += group(k);
          else
            for (int k = 0; k < 2; ++k) total[pairsTo + k] += group(k) + group(k + 2);
        }
      };
      const auto four = [&](int k) { return q(k); };
      const auto eight = [&](int k) { return q(k) + q(k + 4); };
      // The brackets are part of the expectation: floats added in another order can give another
      // sum.
      const auto sixteen = [&](int k) { return (q(k) + q(k + 8)) + (q(k + 4) + q(k + 12)); };
      int single = 0;
      if (s.channels() == 3) {
        // The total that takes the leftover pixels. Channels 1, 2, 3 give 0, 1, 2 for one image,
        // and 0, 1, 0 for two.
        single = operation == Image1 ? s.coi - 1 : (s.coi - 1) % 2;
        blocks(8, true, operation == Image1 ? -1 : 0, eight);
      } else if (operation == Image1) {
        single = 2;
        // Or-ing the addresses tests both at once, as a low bit set in either leaves a remainder.
        // If both rows are aligned, the block of 16 goes in pairs to totals 2 and 3 instead of to
        // all four.
        const bool aligned = (AddressAsInteger(s.a.row(y)) | AddressAsInteger(s.mask.row(y))) % 16 == 0;
        blocks(32, true, -1, [&](int k) { return sixteen(k) + sixteen(k + 16); });
        blocks(16, false, aligned ? 2 : -1, sixteen);
        blocks(8, false, -1, eight);
        blocks(4, false, -1, four);
      } else if (operation == Difference) {
        blocks(16, true, -1, [&](int k) { return ((q(k) + q(k + 4)) + q(k + 8)) + q(k + 12); });
        blocks(8, false, -1, eight);
        blocks(4, false, -1, four);
      } else {
        blocks(16, true, 0, [&](int k) { return (q(k) + q(k + 4)) + (q(k + 8) + q(k + 12)); });
        blocks(4, true, 0, four);
      }
      for (; x < s.width(); ++x) {
        const double value = magnitude(x, y);
        // Leftover squares are rounded to float too, except with three channels and two images,
        // where they stay exact.
        total[single] += s.channels() == 3 && operation != Image1 ? value * value : static_cast<float>(value * value);
      }
    }
    return (total[0] + total[2]) + (total[1] + total[3]);
  });
}

// ---- What is easily lost.

TEST(Norm, AnswersZeroReferences) {
  Sample<float> sample({5, 1}, 1, std::mt19937());
  const auto relative = [&](const Norms<float>& norms, float a) {
    sample.a(2, 0) = a;
    double norm = 0;
    EXPECT_EQ(norms(Relative, sample, &norm), WarnDivByZero);
    return norm;
  };
  // Only the pixel at x = 2 counts. The 9s around it would make the reference nonzero if the mask
  // were ignored.
  Fill(sample.mask, [](int x, int, int) { return x == 2; });
  Fill(sample.b, [](int x, int, int) { return x == 2 ? -0.0f : 9; });
  for (const auto* const norms : {&kInf32f, &kL1_32f, &kL2_32f}) {
    // This is 0 / 0. A NaN equals nothing, not even itself, so the bits are compared, sign
    // included.
    EXPECT_EQ(std::bit_cast<std::uint64_t>(relative(*norms, 0)), 0xFFF8000000000000);
    EXPECT_EQ(relative(*norms, -3), std::numeric_limits<double>::infinity());
    EXPECT_EQ(relative(*norms, std::numeric_limits<float>::quiet_NaN()), -std::numeric_limits<double>::infinity());
  }
}

TEST(Norm, KeepsNansOfSelectedPixels) {
  Sample<float> sample({37, 2}, 1, std::mt19937());
  // The NaN moves through all 37 places of the first row, so that no position in a block or among
  // the leftovers escapes. Unselected, it must leave no trace; selected, it must survive even the
  // search for the largest value, where comparisons with a NaN are false.
  for (const int selected : {0, 1})
    for (int x = 0; x < 37; ++x) {
      Fill(sample.a,
           [x](int i, int y, int) { return i == x && y == 0 ? -std::numeric_limits<float>::quiet_NaN() : 1; });
      Fill(sample.mask, [&](int i, int y, int) { return i == x && y == 0 ? selected : 1; });
      for (const auto* const norms : {&kInf32f, &kL1_32f, &kL2_32f}) {
        double norm = 0;
        EXPECT_EQ((*norms)(Image1, sample, &norm), StatusOk);
        EXPECT_EQ(std::isnan(norm), selected == 1);
      }
    }
}

TEST(Norm, HoldsLargeSums) {
  const ImageSize size = {600000, 1};
  const std::vector<std::uint8_t> white(size.width, 255);
  const std::vector<std::uint16_t> words(size.width, 65535);
  double norm = 0;
  kL1_8u.image(white.data(), size.width, white.data(), size.width, size, &norm);
  EXPECT_EQ(norm, 255.0 * size.width);
  // 65025 * 600000 is about 3.9e10, more than 32 bits hold. The sum of 16-bit elements below is
  // about as large.
  kL2_8u.image(white.data(), size.width, white.data(), size.width, size, &norm);
  EXPECT_EQ(norm, std::sqrt(65025.0 * size.width));
  kL1_16u.image(words.data(), 2 * size.width, white.data(), size.width, size, &norm);
  EXPECT_EQ(norm, 65535.0 * size.width);
}

// One float can't hold 2^24 and a 1 that comes later.
TEST(Norm, HoldsLongRowsOfFloats) {
  Image<float> row((1 << 16) + 16, 1);  // of zeros
  Image<std::uint8_t> mask(row.width(), 1);
  row(0, 0) = 1 << 24;
  // In float, 2^24 + 1 rounds back to 2^24, so each 1 added by itself to the first value would
  // vanish. All three columns are multiples of 8.
  for (const int x : {1 << 16, (1 << 16) + 8}) row(x, 0) = 1;
  for (const int x : {0, 1 << 16, (1 << 16) + 8}) mask(x, 0) = 1;
  double norm = 0;
  kL1_32f.image(row.data(), row.step(), mask.data(), mask.step(), row.size(), &norm);
  EXPECT_EQ(norm, (1 << 24) + 2);
}

TEST(Norm, ChecksArgumentsInOrder) {
  struct Case {
    ImageSize size;
    int step, maskStep, coi;
    // The answers expected for 8-bit elements, for larger ones with one image, and for larger ones
    // with two.
    Status bytes, words, twoWords;
  };
  Sample<float> sample({10, 4}, 3, std::mt19937());
  double norm = -1;
  for (const Case& c : {
           // Rows take 30, 60 or 120 bytes by element type, and 10 in the mask. With one image of
           // larger elements, a step of 121 is refused as no multiple before the mask's step is
           // looked at; with two images, the mask's step comes first.
           Case{{0, 4}, 1, 1, 0, ErrSize, ErrSize, ErrSize},
           Case{{10, 4}, 29, 10, 0, ErrStep, ErrStep, ErrStep},
           Case{{10, 4}, 121, 9, 0, ErrStep, ErrStepMultiple, ErrStep},
           Case{{10, 4}, 121, 10, 0, ErrChannelOfInterest, ErrStepMultiple, ErrStepMultiple},
           Case{{10, 4}, 120, 9, 0, ErrStep, ErrStep, ErrStep},
           Case{{10, 4}, 120, 10, 4, ErrChannelOfInterest, ErrChannelOfInterest, ErrChannelOfInterest},
       }) {
    SCOPED_TRACE(testing::Message() << c.size.width << "x" << c.size.height << ", steps " << c.step << ", "
                                    << c.maskStep << ", coi " << c.coi);
    const auto check = [&]<class T>(const Norms<T>& norms, Status one, Status two) {
      const T* const image = reinterpret_cast<const T*>(sample.a.data());
      const std::uint8_t* const mask = sample.mask.data();
      EXPECT_EQ(norms.imageCoi(image, c.step, mask, c.maskStep, c.size, c.coi, &norm), one);
      // 120 is a valid step for each type here. The step under test goes to the first image, then
      // to the second, and both must give the same answer.
      EXPECT_EQ(norms.twoCoi[0](image, c.step, image, 120, mask, c.maskStep, c.size, c.coi, &norm), two);
      EXPECT_EQ(norms.twoCoi[1](image, 120, image, c.step, mask, c.maskStep, c.size, c.coi, &norm), two);
    };
    check(kInf8u, c.bytes, c.bytes);
    check(kL1_16u, c.words, c.twoWords);
    check(kL2_32f, c.words, c.twoWords);
  }
  EXPECT_EQ(norm, -1);
  const float* const image = sample.a.data();
  const std::uint8_t* const mask = sample.mask.data();
  EXPECT_EQ(kL2_32f.image(image, 0, mask, 0, {}, nullptr), ErrNullPtr);
  EXPECT_EQ(kL2_32f.image(image, 0, nullptr, 0, {}, &norm), ErrNullPtr);
  EXPECT_EQ(kL2_32f.two[0](image, 0, nullptr, 0, mask, 0, {}, &norm), ErrNullPtr);
}

}  // namespace
