// Kernels for vectors of complex elements: roots, magnitudes, and elements whose magnitude is brought to a level or
// replaced. They check nothing. Source and destination are the same or do not overlap; kernels that end in _I take one
// vector.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <type_traits>

#include "core/map.h"
#include "core/root.h"
#include "core/select.h"

namespace ryxcv {

template <class T>
struct Complex {
  T re, im;
};

template <class Wide = double, class T>
Wide SquaredMagnitude(Complex<T> z) {
  return Wide(z.re) * z.re + Wide(z.im) * z.im;
}

// Also where the squares of doubles overflow or vanish. A NaN stays one, even beside an infinity.
template <class T>
double Magnitude(Complex<T> z) {
  const double square = SquaredMagnitude(z);
  const bool exact = std::isnormal(square) || std::isnan(square);
  return exact ? std::sqrt(square) : std::hypot(double(z.re), double(z.im));
}

// --- Magnitudes. With a scaleFactor they are multiplied by 2^-scaleFactor, rounded to even, and saturated ---

template <class T>
void MagnitudeScaled(const Complex<T>* src, T* dst, int n, int scaleFactor) {
  Map(src, dst, n,
      [scale = RootScale(scaleFactor)](Complex<T> z) { return ScaledRoot<T>(SquaredMagnitude(z), scale); });
}
inline constexpr auto MagnitudeKernel_16sc16s_Sfs = MagnitudeScaled<std::int16_t>;
inline constexpr auto MagnitudeKernel_32sc32s_Sfs = MagnitudeScaled<std::int32_t>;

template <class T>
void MagnitudeToFloat(const Complex<T>* src, float* dst, int n) {
  Map(src, dst, n, [](Complex<T> z) { return static_cast<float>(std::sqrt(SquaredMagnitude(z))); });
}
inline constexpr auto MagnitudeKernel_16sc32f = MagnitudeToFloat<std::int16_t>;
inline constexpr auto MagnitudeKernel_32fc32f = MagnitudeToFloat<float>;

// --- Roots: of the two, the one whose real part is not negative. -4 gives 2i, also as -4 - 0i ---

template <class T>
Complex<double> PrincipalRoot(Complex<T> z) {
  const Complex<double> half = {z.re * 0.5, z.im * 0.5};  // so that hardly any sum overflows
  const double larger = std::sqrt(std::fabs(half.re) + Magnitude(half));
  const double smaller = larger == 0 ? 0 : std::fabs(half.im) / larger;
  const double re = z.re < 0 ? smaller : larger, im = z.re < 0 ? larger : smaller;
  return {re, z.im < 0 ? -im : im};
}

template <class Real>
void SqrtComplex(const Complex<Real>* src, Complex<Real>* dst, int n) {
  Map(src, dst, n, [](Complex<Real> z) {
    const Complex<double> root = PrincipalRoot(z);
    return Complex<Real>{static_cast<Real>(root.re), static_cast<Real>(root.im)};
  });
}
inline constexpr auto SqrtKernel_32fc = SqrtComplex<float>;
inline constexpr auto SqrtKernel_64fc = SqrtComplex<double>;

using Complex16 = Complex<std::int16_t>;

// Rounds the magnitude first, and its two halves up, before it takes their roots: i gives 1 + i, and 1 + i gives 1.
inline void SqrtKernel_16sc(const Complex16* src, Complex16* dst, int n) {
  Map(src, dst, n, [](Complex16 z) {
    const int magnitude = ScaledRoot<std::int32_t>(SquaredMagnitude(z), 1);
    const std::int16_t re = ScaledRoot<std::int16_t>((magnitude + z.re + 1) / 2, 1);
    const std::int16_t im = ScaledRoot<std::int16_t>((magnitude - z.re + 1) / 2, 1);
    return Complex16{re, static_cast<std::int16_t>(z.im < 0 ? -im : im)};
  });
}

// The root times 2^-scaleFactor, rounded to even and saturated.
inline void SqrtKernel_16sc_Sfs(const Complex16* src, Complex16* dst, int n, int scaleFactor) {
  Map(src, dst, n, [scale = RootScale(scaleFactor)](Complex16 z) {
    const Complex<double> root = PrincipalRoot(z);
    return Complex16{RoundToElement<std::int16_t>(root.re * scale), RoundToElement<std::int16_t>(root.im * scale)};
  });
}
// The same from two roots instead of a root and a quotient. The last bit before the rounding may differ.
inline void SqrtKernelTwoRoots_16sc_Sfs(const Complex16* src, Complex16* dst, int n, int scaleFactor) {
  Map(src, dst, n, [scale = RootScale(scaleFactor)](Complex16 z) {
    const double magnitude = std::sqrt(SquaredMagnitude(z)), im = std::sqrt((magnitude - z.re) / 2) * scale;
    return Complex16{RoundToElement<std::int16_t>(std::sqrt((magnitude + z.re) / 2) * scale),
                     RoundToElement<std::int16_t>(z.im < 0 ? -im : im)};
  });
}

// --- Magnitudes above (`greater`) or below a level are brought to it; the phase stays. A zero becomes the level ---

template <class Real>
Complex<Real> MagnitudeToLevel(Complex<Real> z, Real level, bool greater) {
  if (!greater && z.re == 0 && z.im == 0)  // floats keep the sign of the imaginary part
    return level == 0 ? z : Complex<Real>{level, std::is_same_v<Real, float> ? z.im : 0};
  const double square = SquaredMagnitude(z), levelSquare = double(level) * level, quotient = levelSquare / square;
  if (std::isnormal(square) && std::isnormal(levelSquare) && std::isnormal(quotient)) {
    const double factor = std::sqrt(quotient);
    if (greater ? factor >= 1 : factor <= 1) return z;
    return {static_cast<Real>(z.re * factor), static_cast<Real>(z.im * factor)};
  }
  // Where squares or their quotient overflow or vanish, the factor may, too.
  const double magnitude = Magnitude(z);
  if (greater ? !(magnitude > level) : magnitude >= level) return z;
  return {static_cast<Real>(z.re / magnitude * level), static_cast<Real>(z.im / magnitude * level)};
}

// Lowered components are rounded down and raised ones up, so that no result is on the wrong side of the level. Products
// that miss a whole number only by the errors of the root count as that number: (6, 8) lowered to 5 gives (3, 4).
inline Complex16 MagnitudeToLevel(Complex16 z, std::int16_t level, bool greater) {
  const double square = SquaredMagnitude(z), levelSquare = double(level) * level;
  if (greater ? square <= levelSquare : square >= levelSquare) return z;
  if (square == 0) return {level, 0};
  const double factor = std::sqrt(levelSquare / square), roundUp = greater ? 1.25e-11 : 0.9999999999582077;
  const auto scale = [=](int x) {
    const int magnitude = std::min(static_cast<int>(std::abs(x) * factor + roundUp), 32767);
    return static_cast<std::int16_t>(x < 0 ? -magnitude : magnitude);
  };
  return {scale(z.re), scale(z.im)};
}

template <class T>
void MagnitudesToLevel(T level, const Complex<T>* src, Complex<T>* dst, int n, bool greater) {
  Map(src, dst, n, [=](Complex<T> z) { return MagnitudeToLevel(z, level, greater); });
}
inline void MagnitudeToLevelKernel_16sc(std::int16_t level, const Complex16* src, Complex16* dst, int n, int greater) {
  MagnitudesToLevel(level, src, dst, n, greater != 0);
}
inline void MagnitudeToLevelKernel_64fc(double level, const Complex<double>* src, Complex<double>* dst, int n,
                                        int greater) {
  MagnitudesToLevel(level, src, dst, n, greater != 0);
}
// For floats, only 1 sets `greater`.
inline void MagnitudeToLevelKernel_32fc(float level, const Complex<float>* src, Complex<float>* dst, int n,
                                        int greater) {
  MagnitudesToLevel(level, src, dst, n, greater == 1);
}
inline void MagnitudeToLevelKernel_32fc_I(float level, Complex<float>* srcDst, int n, int greater) {
  MagnitudesToLevel(level, srcDst, srcDst, n, greater == 1);
}

// --- Elements whose magnitude is above (GT) or below (LT) a threshold are replaced. A NaN counts as above ---

// Squares are compared: those of integers exactly, those of floats in their own precision.
template <class T>
bool MagnitudeBelow(Complex<T> z, T threshold) {
  using Wide = std::conditional_t<std::is_integral_v<T>, double, T>;
  return SquaredMagnitude<Wide>(z) < Wide(threshold) * threshold;
}
template <class T>
bool MagnitudeAbove(Complex<T> z, T threshold) {
  using Wide = std::conditional_t<std::is_integral_v<T>, double, T>;
  return !(SquaredMagnitude<Wide>(z) <= Wide(threshold) * threshold);
}

template <class T>
void ReplaceMagnitudesBelow(const Complex<T>* src, Complex<T>* dst, int n, T threshold, Complex<T> value) {
  Map(src, dst, n, [=](Complex<T> z) { return MagnitudeBelow(z, threshold) ? value : z; });
}
inline constexpr auto MagnitudeToValueLTKernel_16sc = ReplaceMagnitudesBelow<std::int16_t>;
inline constexpr auto MagnitudeToValueLTKernel_32fc = ReplaceMagnitudesBelow<float>;
inline constexpr auto MagnitudeToValueLTKernel_64fc = ReplaceMagnitudesBelow<double>;
inline constexpr auto MagnitudeToValueLTKernel_64fc_I = InPlace<MagnitudeToValueLTKernel_64fc>::Run;

template <class T>
void ReplaceMagnitudesAbove(const Complex<T>* src, Complex<T>* dst, int n, T threshold, Complex<T> value) {
  Map(src, dst, n, [=](Complex<T> z) { return MagnitudeAbove(z, threshold) ? value : z; });
}
inline constexpr auto MagnitudeToValueGTKernel_16sc = ReplaceMagnitudesAbove<std::int16_t>;
inline constexpr auto MagnitudeToValueGTKernel_32fc = ReplaceMagnitudesAbove<float>;
inline constexpr auto MagnitudeToValueGTKernel_64fc = ReplaceMagnitudesAbove<double>;
inline constexpr auto MagnitudeToValueGTKernel_64fc_I = InPlace<MagnitudeToValueGTKernel_64fc>::Run;

}  // namespace ryxcv
