/*
 * Compares threshold functions with one-line rules on images of many widths. CheckThreshold covers
 * the image functions that return a status, including their use in place. For the kernels,
 * CheckImages fills a source, applies a rule to the processed channels and compares; CheckByFlag,
 * CheckTwoSided and CheckToLevel pair the rules with the arguments a kernel needs. These helpers
 * share the table s of thresholds and values, which the rules and the kernels both read.
 */
#include "spare/threshold.h"

#include <cmath>

#include "spare/threshold_image.h"
#include "support/image.h"

using namespace ryxcv;

namespace {

// Every width and alignment that matters to vector code; also in place.
template <class T, class Function>
void CheckThreshold(Function replaceAbove, T highest) {
  for (int width = 1; width < 70; ++width)
    for (int misalignment : {0, 1, 2, 14}) {
      const Placement place = {.slack = 3, .misalignment = misalignment};
      const T threshold = highest / 2, value = highest - 7;
      Image<T> source(width, 3, 1, place), result(width, 3), expected(width, 3);
      FillRandom(source, 0, highest);
      // Makes sure that an element equal to the threshold occurs; it must stay, because the
      // comparison is strict.
      source(0, 0) = threshold;
      Fill(expected, [&](int x, int y, int) { return source(x, y) > threshold ? value : source(x, y); });
      EXPECT_EQ(
          replaceAbove(source.data(), source.step(), result.data(), result.step(), source.size(), threshold, value),
          StatusOk);
      ExpectSame(result, expected);
      // This call overwrites the source, so the expected image has to be filled before it.
      replaceAbove(source.data(), source.step(), source.data(), source.step(), source.size(), threshold, value);
      ExpectSame(source, expected);
    }
}

TEST(Threshold, ReplacesWhatIsAbove) {
  CheckThreshold<std::uint8_t>(ThresholdToValue_8u, 255);
  CheckThreshold<std::uint16_t>(ThresholdToValue_16u, 65535);
}

TEST(Threshold, ChecksPointersSizesSteps) {
  std::uint8_t a[1] = {9};
  // The width of 0 is wrong too, but the pointer is checked first. In the next call the size comes
  // before the steps.
  EXPECT_EQ(ThresholdToValue_8u(nullptr, 0, a, 0, {0, 1}, 0, 0), ErrNullPtr);
  EXPECT_EQ(ThresholdToValue_8u(a, 0, a, 0, {0, 1}, 0, 0), ErrSize);
  // A row of one byte does not fit a step of 0.
  EXPECT_EQ(ThresholdToValue_8u(a, 1, a, 0, {1, 1}, 0, 0), ErrStep);
  // With a threshold of 0 and a value of 0, a call that went ahead would have turned the 9 into 0.
  EXPECT_EQ(a[0], 9);
}

// A threshold and a value for each channel and side. Channel 1 leaves nothing between its thresholds.
template <class T>
struct Sides {
  // Some values lie beyond the opposite threshold, which shows whether a kernel tests its own
  // result again. In channel 0, 200 becomes 1 and must not go on to 7; in channel 2, 10 becomes
  // 255 and must not go on to 3.
  T thresholdGT[4] = {150, 100, 254, 30}, valueGT[4] = {1, 200, 3, 90};
  T thresholdLT[4] = {20, 100, 50, 1}, valueLT[4] = {7, 8, 255, 10};
};
template <class T>
const Sides<T> s;

// As a kernel takes them: a number for one channel, a pointer for more.
template <Layout kLayout, class T>
ChannelArgument<T, kLayout> Pass(const T (&channels)[4]) {
  // The choice is made at compile time, since the two branches return different types.
  if constexpr (kLayout == Layout::C1)
    return channels[0];
  else
    return channels;
}

// Compares a kernel with a rule (x, channel), on images of all small widths. Alpha must stay as it was.
template <Layout kLayout, class T, class Rule, class Kernel, class... Arguments>
void CheckImages(Rule rule, Kernel kernel, Arguments... arguments) {
  for (int width = 1; width < 40; ++width) {
    const int stored = Stored(kLayout);
    Image<T> source(width, 2, stored, {.slack = 2 * sizeof(T)}), result(width, 2, stored), expected(width, 2, stored);
    FillRandom(source, 0, 255, width);
    // Puts one NaN into channel 0 of the first row, where the rules for above and below part ways.
    if constexpr (std::is_floating_point_v<T>) source(width / 2, 0) = NAN;
    // Fills the result with 77, so that a channel the kernel must leave alone can be told from one
    // it wrote.
    Fill(result, [](int, int, int) { return 77; });
    Fill(expected, [&](int x, int y, int c) { return c < Processed(kLayout) ? rule(source(x, y, c), c) : T(77); });
    kernel(source.data(), source.step(), result.data(), result.step(), width, 2, arguments...);
    ExpectSame(result, expected);
  }
}

template <class T>
T Above(T x, int c) {
  // A NaN fails this comparison and stays NaN.
  return x > s<T>.thresholdGT[c] ? s<T>.valueGT[c] : x;
}
template <class T>
T Below(T x, int c) {
  // x != x holds for NaN alone, so NaN is replaced as if it were below the threshold. For integers
  // this part is false.
  return x < s<T>.thresholdLT[c] || x != x ? s<T>.valueLT[c] : x;
}

template <Layout kLayout, class T, class Kernel>
void CheckByFlag(Kernel kernel) {
  // The last argument picks the side: 2 replaces what is above, 0 what is below.
  CheckImages<kLayout, T>(Above<T>, kernel, Pass<kLayout>(s<T>.thresholdGT), Pass<kLayout>(s<T>.valueGT), 2);
  CheckImages<kLayout, T>(Below<T>, kernel, Pass<kLayout>(s<T>.thresholdLT), Pass<kLayout>(s<T>.valueLT), 0);
}

template <Layout kLayout, class T, class Kernel>
void CheckTwoSided(Kernel kernel) {
  // Below gets the original x, so one element is replaced at most once. A NaN fails the first
  // comparison and ends up with valueLT.
  CheckImages<kLayout, T>([](T x, int c) { return x > s<T>.thresholdGT[c] ? s<T>.valueGT[c] : Below(x, c); }, kernel,
                          Pass<kLayout>(s<T>.thresholdGT), Pass<kLayout>(s<T>.valueGT), Pass<kLayout>(s<T>.thresholdLT),
                          Pass<kLayout>(s<T>.valueLT));
}

template <Layout kLayout, class T, class Kernel>
void CheckToLevel(Kernel kernel, int greater) {
  // Written so that NaN fails the comparison and becomes the threshold, here as in the opposite
  // direction below.
  CheckImages<kLayout, T>([](T x, int c) { return x < s<T>.thresholdGT[c] ? x : s<T>.thresholdGT[c]; }, kernel,
                          Pass<kLayout>(s<T>.thresholdGT), greater);
  CheckImages<kLayout, T>([](T x, int c) { return x > s<T>.thresholdGT[c] ? x : s<T>.thresholdGT[c]; }, kernel,
                          Pass<kLayout>(s<T>.thresholdGT), 0);
}

constexpr Layout C1 = Layout::C1, C3 = Layout::C3, C4 = Layout::C4, AC4 = Layout::AC4;

TEST(ThresholdImage, ReplacesOnOneSide) {
  CheckByFlag<C1, std::uint8_t>(ThresholdToValueKernel_8u);
  CheckByFlag<C3, std::uint8_t>(ThresholdToValueKernel_8u_C3);
  CheckByFlag<AC4, std::uint8_t>(ThresholdToValueKernel_8u_AC4);
  CheckByFlag<C1, std::uint16_t>(ThresholdToValueKernel_16u);
  CheckByFlag<C3, std::uint16_t>(ThresholdToValueKernel_16u_C3);
  CheckByFlag<AC4, std::uint16_t>(ThresholdToValueKernel_16u_AC4);
  CheckByFlag<C1, std::int16_t>(ThresholdToValueKernel_16s);
  CheckByFlag<C3, std::int16_t>(ThresholdToValueKernel_16s_C3);
  CheckByFlag<AC4, std::int16_t>(ThresholdToValueKernel_16s_AC4);
  CheckByFlag<C1, float>(ThresholdToValueKernel_32f);
  CheckByFlag<C3, float>(ThresholdToValueKernel_32f_C3);
  CheckByFlag<AC4, float>(ThresholdToValueKernel_32f_AC4);

  // The C4 kernels come in pairs, one for each side, and take no flag. The element is passed for
  // its type alone; its value is not used.
  const auto check = [](auto above, auto below, auto element) {
    using T = decltype(element);
    CheckImages<C4, T>(Above<T>, above, s<T>.thresholdGT, s<T>.valueGT);
    CheckImages<C4, T>(Below<T>, below, s<T>.thresholdLT, s<T>.valueLT);
  };
  check(ThresholdToValueGTKernel_8u_C4, ThresholdToValueLTKernel_8u_C4, std::uint8_t());
  check(ThresholdToValueGTKernel_16u_C4, ThresholdToValueLTKernel_16u_C4, std::uint16_t());
  check(ThresholdToValueGTKernel_16s_C4, ThresholdToValueLTKernel_16s_C4, std::int16_t());
  check(ThresholdToValueGTKernel_32f_C4, ThresholdToValueLTKernel_32f_C4, float());
}

TEST(ThresholdImage, ReplacesOnBothSides) {
  CheckTwoSided<C1, std::uint8_t>(ThresholdToValueGTLTKernel_8u_C1);
  CheckTwoSided<C3, std::uint8_t>(ThresholdToValueGTLTKernel_8u_C3);
  CheckTwoSided<AC4, std::uint8_t>(ThresholdToValueGTLTKernel_8u_AC4);
  CheckTwoSided<C1, std::uint16_t>(ThresholdToValueGTLTKernel_16u_C1);
  CheckTwoSided<C3, std::uint16_t>(ThresholdToValueGTLTKernel_16u_C3);
  CheckTwoSided<AC4, std::uint16_t>(ThresholdToValueGTLTKernel_16u_AC4);
  CheckTwoSided<C1, std::int16_t>(ThresholdToValueGTLTKernel_16s_C1);
  CheckTwoSided<C3, std::int16_t>(ThresholdToValueGTLTKernel_16s_C3);
  CheckTwoSided<AC4, std::int16_t>(ThresholdToValueGTLTKernel_16s_AC4);
  CheckTwoSided<C1, float>(ThresholdToValueGTLTKernel_32f_C1);
  CheckTwoSided<C3, float>(ThresholdToValueGTLTKernel_32f_C3);
  CheckTwoSided<AC4, float>(ThresholdToValueGTLTKernel_32f_AC4);
}

TEST(ThresholdImage, HoldsElementsAtTheThreshold) {
  CheckToLevel<C1, std::uint16_t>(ThresholdToLevelKernel_16u, 2);
  CheckToLevel<C3, std::uint16_t>(ThresholdToLevelKernel_16u_C3, 2);
  // The flag 3 must lower elements just as 2 does for the other layouts.
  CheckToLevel<AC4, std::uint16_t>(ThresholdToLevelKernel_16u_AC4, 3);
  CheckToLevel<AC4, float>(ThresholdToLevelKernel_32f_AC4, 2);
}

// Signed elements compare as signed ones.
TEST(ThresholdImage, KnowsNegativeElements) {
  const std::int16_t source[] = {-32768, -1, 0, 1};
  std::int16_t result[4];
  // The steps are in bytes, 8 for four elements. The flag 0 replaces what is below 0 with -7; read
  // as unsigned, -32768 and -1 would be 32768 and 65535 and would stay.
  ThresholdToValueKernel_16s(source, 8, result, 8, 4, 1, 0, -7, 0);
  EXPECT_EQ(std::vector(result, result + 4), (std::vector<std::int16_t>{-7, -7, 0, 1}));
}

}  // namespace
