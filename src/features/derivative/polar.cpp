// An angle is found in two steps. A formula without branches serves most vectors, four at a time. It fails for zeros,
// infinities and NaNs, and where a quotient or a square could leave the range of floats: these few are computed again
// by the C library's atan2 for doubles.
#include "features/derivative/polar.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstddef>

#include "core/check.h"
#include "core/magnitude.h"
#include "core/map.h"
#include "core/processor.h"

namespace ryxcv {
namespace {

constexpr float kPi = 3.14159274f, kHalfPi = 1.57079637f;

// Joins the angle between 0 and a quarter turn with the signs of the operands.
inline float InQuadrant(float angle, float y, float x) {
  return std::copysign(std::copysign(angle, x) + (x < 0 ? kPi : 0), y);
}

struct MediumAtan2 {
  static constexpr float kSmallest = 0x1p-125f;

  static float Angle(float y, float x) {
    const float ay = std::fabs(y), ax = std::fabs(x);
    const bool steep = !(ay < ax);
    const float t = (steep ? -ax : ay) / (steep ? ay : ax);
    const float s = t * t, u = s * s;
    const float even = ((0.00271873176f * u + 0.0419345051f) * u + 0.10614863f) * u + 0.199919209f;
    const float odd = ((-0.0155730704f * u - 0.0744441226f) * u - 0.141975284f) * u - 0.333330423f;
    return InQuadrant(t * ((u * even + 1) + s * odd) + (steep ? kHalfPi : 0), y, x);
  }
};

struct LowAtan2 {
  static constexpr float kSmallest = 0x1p-125f;

  static float Angle(float y, float x) {
    const float ay = std::fabs(y), ax = std::fabs(x);
    const bool steep = !(ay < ax);
    const float divisor = steep ? ay : ax, estimate = 1 / divisor;
    const float t = (steep ? -ax : ay) * (estimate * (2 - divisor * estimate));
    const float s = t * t, u = s * s;
    const float sum = (0.154571936f * u + 0.999775231f) + s * (-0.043525815f * u - 0.325505346f);
    return InQuadrant(t * sum + (steep ? kHalfPi : 0), y, x);
  }
};

// Measures the angle from the nearest of five directions, and carries what floats can't hold in a second one.
struct HighAtan2 {
  static constexpr float kSmallest = 0x1p-124f;

  static float Angle(float y, float x) {
    const float ay = std::fabs(y), ax = std::fabs(x);
    float tangent = 0, head = 0, tail = 0;  // of the direction, and its angle
    if (ay >= 0.375f * ax) tangent = 0.5f, head = 0.463647604f, tail = 5.0121578e-09f;
    if (ay >= 0.72f * ax) tangent = 1, head = 0.785398006f, tail = 1.56958208e-07f;
    if (ay >= 1.75f * ax) tangent = 2, head = 1.10714912f, tail = -4.06351319e-07f;
    float dividend = ay - tangent * ax, divisor = ax + tangent * ay;
    if (ay > 2.6875f * ax) dividend = -ax, divisor = ay, head = 1.57079601f, tail = 3.13916416e-07f;

    const double estimate = 1 / divisor, error = 1 - divisor * estimate;
    const double quotient = dividend * ((estimate + estimate * error) * (1 + error * error));
    const float t = static_cast<float>(quotient), rest = static_cast<float>(quotient - t);
    const float s = t * t, u = s * s;
    const float sum = (-0.139947146f * u - 0.333331466f) + s * (0.0849974826f * u + 0.199868128f);
    const float tailOfPi = x < 0 ? 1.27951569e-06f : 0;
    const float angle = head + (t + ((tailOfPi + (tail + rest)) + t * (s * sum)));
    return std::copysign((x < 0 ? -angle : angle) + (x < 0 ? 3.14159393f : 0), y);
  }
};

// Not inlined: the compiler could move arithmetic out of the scope of the settings.
template <class Atan2>
[[gnu::noinline]] void Angles(const float* pY, const float* pX, float* pDst, int len) {
  // Whether the formula fails: for magnitudes below kSmallest and from 2^123 on, and for NaNs.
  const auto isSpecial = [](float v) {
    constexpr std::uint32_t kFirst = std::bit_cast<std::uint32_t>(Atan2::kSmallest);
    return std::bit_cast<std::uint32_t>(std::fabs(v)) - kFirst >= std::bit_cast<std::uint32_t>(0x1p123f) - kFirst;
  };
  constexpr int kBlock = 64;
  for (std::ptrdiff_t i = 0; i < len; i += kBlock) {
    float y[kBlock], x[kBlock], angles[kBlock];
    const std::ptrdiff_t count = std::min<std::ptrdiff_t>(kBlock, len - i);
    std::fill_n(std::copy_n(pY + i, count, y), kBlock - count, 1.0f);
    std::fill_n(std::copy_n(pX + i, count, x), kBlock - count, 1.0f);
    int special = 0;
    for (int k = 0; k < kBlock; ++k) {
      angles[k] = Atan2::Angle(y[k], x[k]);
      special |= isSpecial(y[k]);
      special |= isSpecial(x[k]);
    }
    if (special)
      for (int k = 0; k < count; ++k)
        if (isSpecial(y[k]) || isSpecial(x[k])) angles[k] = static_cast<float>(std::atan2(double{y[k]}, double{x[k]}));
    std::copy_n(angles, count, pDst + i);
  }
}

template <class Atan2>
Status CheckedAngles(const float* pY, const float* pX, float* pDst, int len) {
  if (len < 1) return ErrSize;
  if (AnyNull(pY, pX, pDst)) return ErrNullPtr;
  const MxcsrScope settings(kMxcsrReset, 0xFFC0);
#if defined(__i386__)
  const X87Scope x87;  // atan2 works there
#endif
  Angles<Atan2>(pY, pX, pDst, len);
  return StatusOk;
}

}  // namespace

Status Magnitude16sSfs(const std::int16_t* pX, const std::int16_t* pY, std::int16_t* pDst, int len, int scaleFactor) {
  if (AnyNull(pX, pY, pDst)) return ErrNullPtr;
  if (len < 1) return ErrSize;
  MagnitudeKernel_16s_Sfs(pX, pY, pDst, len, scaleFactor);
  return StatusOk;
}

Status Magnitude32f(const float* pX, const float* pY, float* pDst, int len) {
  if (AnyNull(pX, pY, pDst)) return ErrNullPtr;
  if (len < 1) return ErrSize;
  Map(pX, pY, pDst, len, [](float x, float y) { return std::sqrt(x * x + y * y); });
  return StatusOk;
}

Status ArrayAtan2_32f(const float* pY, const float* pX, float* pDst, int len) {
  return CheckedAngles<MediumAtan2>(pY, pX, pDst, len);
}
Status Atan2High32f(const float* pY, const float* pX, float* pDst, int len) {
  return CheckedAngles<HighAtan2>(pY, pX, pDst, len);
}
Status Atan2Low32f(const float* pY, const float* pX, float* pDst, int len) {
  return CheckedAngles<LowAtan2>(pY, pX, pDst, len);
}

}  // namespace ryxcv
