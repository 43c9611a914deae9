/*
 * Feeds complex numbers to kernels for square roots, magnitudes and limits on the magnitude, and
 * compares the results with fixed tables. One table of roots serves five kernels over three
 * element types. The other tables cover rounding, saturation, NaN, and numbers whose squares
 * overflow or vanish although the result itself fits the type.
 */
#include "spare/complex.h"

#include <cmath>
#include <cstdint>
#include <vector>

#include "support/kernel_cases.h"

using namespace ryxcv;

// The roots of one table, for each type.
template <class T>
static std::vector<Case<Complex<T>, Complex<T>>> PrincipalRoots() {
  // For float and double this is -0.0, for 16-bit integers plain 0. The root of (-4, -0.0) is
  // expected to be (0, 2), so a negative zero does not count as below the real axis.
  const T zero = -T(0);
  return {{{3, 4}, {2, 1}},     {{3, -4}, {2, -1}}, {{-3, 4}, {1, 2}}, {{-3, -4}, {1, -2}},
          {{-4, zero}, {0, 2}}, {{0, 2}, {1, 1}},   {{0, 0}, {0, 0}}};
}

TEST(Root, TakesThePrincipalComplexRoot) {
  using C = Complex16;
  CheckCases<Complex<float>>(PrincipalRoots<float>(), SqrtKernel_32fc);
  CheckCases<Complex<double>>(PrincipalRoots<double>(), SqrtKernel_64fc);
  CheckCases<C>(PrincipalRoots<std::int16_t>(), SqrtKernel_16sc);
  CheckCases<C>(PrincipalRoots<std::int16_t>(), With(SqrtKernel_16sc_Sfs, 0));
  CheckCases<C>(PrincipalRoots<std::int16_t>(), With(SqrtKernelTwoRoots_16sc_Sfs, 0));

  // The root of (0, 1) is about (0.71, 0.71) and rounds to (1, 1); that of (1, 1) is about (1.10,
  // 0.46) and rounds to (1, 0).
  CheckCases<C>({{{0, 1}, {1, 1}}, {{1, 1}, {1, 0}}, {{-32768, -32768}, {82, -199}}}, SqrtKernel_16sc);
  for (auto kernel : {SqrtKernel_16sc_Sfs, SqrtKernelTwoRoots_16sc_Sfs}) {
    // A scale of 1 halves the root (2, 1) to (1, 0.5), and the tie goes to the even 0.
    CheckCases<C>({{{3, 4}, {1, 0}}}, With(kernel, 1));
    CheckCases<C>({{{3, 4}, {4, 2}}}, With(kernel, -1));
    // Multiplied by 2 to the 24, the nonzero parts leave the range and saturate by sign: about
    // (0.17, -3.0) gives (32767, -32768).
    CheckCases<C>({{{32767, 0}, {32767, 0}}, {{-9, -1}, {32767, -32768}}}, With(kernel, -24));
  }
  // Squares of these overflow or vanish, and so does half of the smallest number.
  CheckCases<Complex<double>>(
      {{{0x1p1022, 0}, {0x1p511, 0}}, {{-0x1p-1000, 0}, {0, 0x1p-500}}, {{-4, -0x1p-1074}, {0, -2}}}, SqrtKernel_64fc);
  CheckCases<Complex<float>>(
      {{{0x1p126f, 0}, {0x1p63f, 0}}, {{0, -0x1p-99f}, {0x1p-50f, -0x1p-50f}}, {{INFINITY, NAN}, {NAN, NAN}}},
      SqrtKernel_32fc);
}

TEST(ComplexLevel, KeepsThePhase) {
  using C = Complex16;
  const std::int16_t five = 5, zero = 0, highest = 32767;
  // Lowering cuts the parts toward zero, so the magnitude cannot end above the level: (6, 7) times
  // 5 / 9.22 is (3.25, 3.80) and becomes (3, 3).
  CheckCases<C>(
      {{{3, 4}, {3, 4}}, {{6, 8}, {3, 4}}, {{-6, 8}, {-3, 4}}, {{0, -7}, {0, -5}}, {{6, 7}, {3, 3}}, {{1, 1}, {1, 1}}},
      LevelFirst(MagnitudeToLevelKernel_16sc, five, 2));
  // Raising rounds the parts away from zero, so the magnitude cannot end below the level: (1, 2)
  // scales to (2.24, 4.47) and becomes (3, 5). Zero has no direction and lands on the real axis.
  CheckCases<C>({{{0, 0}, {5, 0}},
                 {{0, 1}, {0, 5}},
                 {{1, 2}, {3, 5}},
                 {{-1, 1}, {-4, 4}},
                 {{3, 4}, {3, 4}},
                 {{-32768, 0}, {-32768, 0}}},
                LevelFirst(MagnitudeToLevelKernel_16sc, five, 0));
  CheckCases<C>({{{0, 0}, {0, 0}}, {{-9, 1}, {0, 0}}}, LevelFirst(MagnitudeToLevelKernel_16sc, zero, 1));
  CheckCases<C>({{{-32768, -32768}, {-23169, -23169}}}, LevelFirst(MagnitudeToLevelKernel_16sc, highest, 1));

  using F = Complex<float>;
  const std::vector<Case<F, F>> lowered = {
      {{4, 0}, {1, 0}}, {{0.1f, 0.7f}, {0.1f, 0.7f}}, {{1e30f, 0}, {1, 0}}, {{0, 0}, {0, 0}}, {{NAN, 3}, {NAN, 3}}};
  CheckCases<F>(lowered, LevelFirst(MagnitudeToLevelKernel_32fc, 1.0f, 1));
  // For 32fc the selector 2 raises, whereas for 16sc and 64fc it lowers. Raising spreads a NaN to
  // both parts, while lowering leaves (NaN, 3) as it is.
  CheckCases<F>({{{4, 0}, {4, 0}},
                 {{0, -0.5f}, {0, -1}},
                 {{0, 0}, {1, 0}},
                 {{-0.0f, -0.0f}, {1, -0.0f}},
                 {{1e-30f, 0}, {1, 0}},
                 {{NAN, 0}, {NAN, NAN}}},
                LevelFirst(MagnitudeToLevelKernel_32fc, 1.0f, 2));
  CheckCases<F>(lowered, [](const F* src, F* dst, int n) {
    // The in-place kernel has one buffer, so the input must be in dst before it runs. std::copy_n
    // may not copy a range onto itself.
    if (src != dst) std::copy_n(src, n, dst);
    MagnitudeToLevelKernel_32fc_I(1, dst, n, 1);
  });
  using D = Complex<double>;
  CheckCases<D>({{{1e200, 0}, {1, 0}}, {{0.6, 0.8}, {0.6, 0.8}}, {{0, 4}, {0, 1}}},
                LevelFirst(MagnitudeToLevelKernel_64fc, 1.0, 2));
  // The factor for the smallest double would be 2 to the 1075, beyond the range of a double, yet
  // the result must be (0, 2).
  CheckCases<D>({{{0, -0.0}, {2, 0}}, {{0, 0x1p-1074}, {0, 2}}, {{3, 0}, {3, 0}}},
                LevelFirst(MagnitudeToLevelKernel_64fc, 2.0, 0));
  CheckCases<D>({{{0, 0x1p-508}, {0, 1024}}}, LevelFirst(MagnitudeToLevelKernel_64fc, 1024.0, 0));
}

TEST(ComplexLevel, ReplacesMagnitudesBeyondAThreshold) {
  using C = Complex16;
  using F = Complex<float>;
  using D = Complex<double>;
  const std::int16_t five = 5, zero = 0;
  const C c = {9, -9};
  CheckCases<C>({{{3, 4}, {3, 4}}, {{3, 3}, c}, {{0, 0}, c}}, With(MagnitudeToValueLTKernel_16sc, five, c));
  CheckCases<C>({{{3, 4}, {3, 4}}, {{4, 4}, c}, {{-32768, -32768}, c}}, With(MagnitudeToValueGTKernel_16sc, five, c));
  // The squares of -32768 add up to 2 to the 31, one more than a signed 32-bit integer holds. A
  // wrapped sum would look negative and get the element replaced.
  CheckCases<C>({{{0, 0}, {0, 0}}, {{-32768, -32768}, {-32768, -32768}}}, With(MagnitudeToValueLTKernel_16sc, zero, c));
  // NaN counts as above the threshold here, but not as below it in the next case.
  CheckCases<F>({{{NAN, 0}, {7, 7}}, {{1, 0}, {1, 0}}, {{0, 2}, {7, 7}}},
                With(MagnitudeToValueGTKernel_32fc, 1.0f, F{7, 7}));
  CheckCases<F>({{{NAN, 0}, {NAN, 0}}, {{1, 0}, {1, 0}}, {{0, 0}, {7, 7}}},
                With(MagnitudeToValueLTKernel_32fc, 1.0f, F{7, 7}));
  const std::vector<Case<D, D>> below = {{{0.5, 0}, {7, 7}}, {{2, 0}, {2, 0}}, {{0, 1}, {0, 1}}},
                                above = {{{0.5, 0}, {0.5, 0}}, {{2, 0}, {7, 7}}};
  CheckCases<D>(below, With(MagnitudeToValueLTKernel_64fc, 1.0, D{7, 7}));
  CheckCases<D>(above, With(MagnitudeToValueGTKernel_64fc, 1.0, D{7, 7}));
  CheckCases<D>(below, OnCopy(MagnitudeToValueLTKernel_64fc_I, 1.0, D{7, 7}));
  CheckCases<D>(above, OnCopy(MagnitudeToValueGTKernel_64fc_I, 1.0, D{7, 7}));
}

TEST(Root, MeasuresComplexElements) {
  using C = Complex16;
  using F = Complex<float>;
  CheckCases<C, std::int16_t>({{{3, 4}, 2}, {{-32768, -32768}, 23170}, {{0, 0}, 0}},
                              With(MagnitudeKernel_16sc16s_Sfs, 1));
  CheckCases<C, float>({{{3, -4}, 5}, {{-32768, -32768}, 46340.9492f}, {{0, 0}, 0}}, MagnitudeKernel_16sc32f);
  CheckCases<F, float>({{{3, -4}, 5}, {{0, 1e-30f}, 1e-30f}, {{1e30f, 0}, 1e30f}, {{INFINITY, NAN}, NAN}},
                       MagnitudeKernel_32fc32f);
  // The magnitude is about 3037000500 and saturates; halved by the scale of 1 in the next case, it
  // fits.
  CheckCases<Complex<std::int32_t>, std::int32_t>({{{INT32_MIN, INT32_MIN}, INT32_MAX}, {{-3, 4}, 5}},
                                                  With(MagnitudeKernel_32sc32s_Sfs, 0));
  CheckCases<Complex<std::int32_t>, std::int32_t>({{{INT32_MIN, INT32_MIN}, 1518500250}, {{-3, 4}, 2}},
                                                  With(MagnitudeKernel_32sc32s_Sfs, 1));
}
