// The record of a FAST-N detector, and the rings of points that it can look at.
//
// The record starts at the first multiple of 8 bytes behind the start of the caller's buffer, whose first byte tells
// how far that is. With FastNOrientation, a table of floats follows: the sines of the directions of all ring points,
// their cosines, and the number of bins in a radian.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <iterator>

#include "core/memory.h"
#include "ryxcv/corners.h"

namespace ryxcv {

struct RingPoint {
  std::int32_t dx, dy;
};

// A circle of pixels. Its points start straight below the centre and run by the left. Each quarter of them is the one
// before, turned by 90 degrees.
struct Ring {
  int radius, points;
  RingPoint quarter[13];

  constexpr RingPoint operator[](int i) const {
    RingPoint point = quarter[i % (points / 4)];
    for (int turns = i / (points / 4); turns > 0; --turns) point = {-point.dy, point.dx};
    return point;
  }
};

inline constexpr int kMostRingPoints = 52;
inline constexpr Ring kRings[] = {
    {1, 8, {{0, 1}, {-1, 1}}},
    {2, 12, {{0, 2}, {-1, 2}, {-2, 1}}},
    {3, 16, {{0, 3}, {-1, 3}, {-2, 2}, {-3, 1}}},
    {5, 28, {{0, 5}, {-1, 5}, {-2, 5}, {-3, 4}, {-4, 3}, {-5, 2}, {-5, 1}}},
    {7, 40, {{0, 7}, {-1, 7}, {-2, 7}, {-3, 6}, {-4, 6}, {-5, 5}, {-6, 4}, {-6, 3}, {-7, 2}, {-7, 1}}},
    {9,
     52,
     {{0, 9},
      {-1, 9},
      {-2, 9},
      {-3, 9},
      {-4, 8},
      {-5, 8},
      {-6, 7},
      {-7, 6},
      {-8, 5},
      {-8, 4},
      {-9, 3},
      {-9, 2},
      {-9, 1}}},
};

// Null for a radius that has no ring.
inline const Ring* FindRing(int radius) {
  const Ring* const ring =
      std::find_if(std::begin(kRings), std::end(kRings), [=](const Ring& known) { return known.radius == radius; });
  return ring == std::end(kRings) ? nullptr : ring;
}

// The direction of ring point i, from the first one.
inline float RingAngle(int points, int i) { return static_cast<float>(i) * (6.2831855f / static_cast<float>(points)); }

inline constexpr std::uint32_t kFastNKind = 0x4B617390;

struct FastNSpec {
  std::uint32_t kind;
  DataType dataType;
  std::int32_t channels;
  ImageSize size;  // of the whole image
  std::int32_t radius, n, orientationBins;
  std::int32_t options;
  float threshold;
  std::int32_t intThreshold;  // the whole part, which is all that detection uses

  // The detector that is used most has a faster score, and an orientation of its own.
  bool IsNineOfSixteen() const { return radius == 3 && n == 9; }

  const float* Table() const { return reinterpret_cast<const float*>(this + 1); }
  float* Table() { return reinterpret_cast<float*>(this + 1); }
};

// The tests that several functions share. Each has them in an order of its own.
inline Status CheckFastNImage(DataType dataType, int channels) {
  if (dataType != DataType8u) return ErrDataType;
  return channels == 1 ? StatusOk : ErrChannels;
}
inline Status CheckFastNOptions(int options, int orientationBins) {
  constexpr int kAll = FastNOrientation | FastNNonMaxSuppression | FastNCorners | FastNScore;
  if ((options & FastNCorners) == 0 || (options & ~kAll) != 0) return ErrBadArg;
  if ((options & FastNNonMaxSuppression) != 0 && (options & FastNScore) == 0) return ErrBadArg;
  if ((options & FastNOrientation) != 0 && (orientationBins < 1 || orientationBins > 64)) return ErrOutOfRange;
  return StatusOk;
}
inline Status CheckFastNRing(int radius, int n) {
  const Ring* const ring = FindRing(radius);
  if (ring == nullptr) return ErrBadArg;
  return n > ring->points / 2 && n <= ring->points ? StatusOk : ErrOutOfRange;
}

// Finds the record in the caller's buffer.
inline Status FindFastNSpec(const std::uint8_t* buffer, const FastNSpec** spec) {
  *spec = reinterpret_cast<const FastNSpec*>(buffer + buffer[0]);
  if ((*spec)->kind != kFastNKind) return ErrContextMismatch;
  return CheckFastNImage((*spec)->dataType, (*spec)->channels);
}

}  // namespace ryxcv
