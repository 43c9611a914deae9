/*
 * Checks the vector kernels that replace values beyond a level by a given value, in one-sided and
 * two-sided forms. The helpers hold the expected pairs for ordinary numbers, and the first test
 * passes them the kernels of several element types. The tests themselves add NaNs, negative zeros
 * and two levels that cross.
 */
#include "spare/threshold_vector.h"

#include <cmath>

#include "support/kernel_cases.h"

using namespace ryxcv;

static const float kNan = NAN;

template <class T>
static void CheckOneSided(void (*above)(const T*, T*, int, T, T), void (*below)(const T*, T*, int, T, T)) {
  CheckCases<T>({{-2, -2}, {0, 0}, {3, 9}}, With(above, T(0), T(9)));
  CheckCases<T>({{-2, 9}, {0, 0}, {3, 3}}, With(below, T(0), T(9)));
}

template <class T, class Kernel, class KernelInPlace>
static void CheckTwoSided(Kernel kernel, KernelInPlace inPlace) {
  // Below 0 becomes 20 and above 10 becomes 99, while 0 and 10 themselves stay. As 20 is itself
  // above 10, a value replaced at the lower level must not be compared again with the upper one.
  const std::vector<Case<T, T>> cases = {{-1, 20}, {0, 0}, {10, 10}, {11, 99}};
  CheckCases<T>(cases, With(kernel, T(0), T(20), T(10), T(99)));
  CheckCases<T>(cases, OnCopy(inPlace, T(0), T(20), T(10), T(99)));
}

TEST(ThresholdVector, ReplacesWhatIsBeyond) {
  CheckOneSided(ThresholdToValueGTKernel_16s, ThresholdToValueLTKernel_16s);
  CheckOneSided(ThresholdToValueGTKernel_32f, ThresholdToValueLTKernel_32f);
  CheckOneSided(ThresholdToValueGTKernel_64f, ThresholdToValueLTKernel_64f);
  // A NaN is not greater than anything, so it stays here, while the next line wants it replaced as
  // if it were below.
  CheckCases<double>({{-2, -2}, {3, 9}, {kNan, kNan}}, OnCopy(ThresholdToValueGTKernel_64f_I, 0.0, 9.0));
  CheckCases<double>({{-2, 9}, {3, 3}, {kNan, 9}}, OnCopy(ThresholdToValueLTKernel_64f_I, 0.0, 9.0));
  CheckTwoSided<std::int16_t>(ThresholdToValueLTGTKernel_16s, ThresholdToValueLTGTKernel_16s_I);
  CheckTwoSided<std::int32_t>(ThresholdToValueLTGTKernel_32s, ThresholdToValueLTGTKernel_32s_I);
  CheckTwoSided<float>(ThresholdToValueLTGTKernel_32f, ThresholdToValueLTGTKernel_32f_I);
  CheckTwoSided<double>(ThresholdToValueLTGTKernel_64f, ThresholdToValueLTGTKernel_64f_I);
}

TEST(ThresholdVector, CountsNansAsBelowAndUnitesCrossedValues) {
  CheckCases<float>({{-0.0f, -0.0f}, {kNan, -1}}, With(ThresholdToValueLTKernel_32f, 0.0f, -1.0f));
  CheckCases<float>({{-0.0f, -0.0f}, {kNan, kNan}}, With(ThresholdToValueGTKernel_32f, 0.0f, -1.0f));
  CheckCases<float>({{1, 1}, {kNan, -1}}, With(ThresholdToValueLTGTKernel_32f, 0.0f, -1.0f, 10.0f, 99.0f));
  // 7 is both below 10 and above 5, so the bits of both replacements are united: 1 | 2 is 3.
  CheckCases<std::int32_t>({{7, 3}, {3, 1}, {12, 2}}, With(ThresholdToValueLTGTKernel_32s, 10, 1, 5, 2));
  // The same on the bits of floats: C0000000 for -2 and 40400000 for 3 make C0400000, which is -3.
  CheckCases<float>({{7, -3}, {3, -2}, {12, 3}}, With(ThresholdToValueLTGTKernel_32f, 10.0f, -2.0f, 5.0f, 3.0f));
}
