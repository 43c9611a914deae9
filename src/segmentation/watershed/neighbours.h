// What the two floods by distance share: the neighbours that a pixel can have its label from, the ways to measure, and
// marks for the pixels beside a change.
#pragma once

#include <smmintrin.h>

#include <array>
#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "ryxcv/segmentation.h"

namespace ryxcv {

enum Neighbour : std::uint8_t {
  FromSeed,  // the pixel itself
  FromRight,
  FromAboveRight,
  FromAbove,
  FromAboveLeft,
  FromLeft,
  FromBelowLeft,
  FromBelow,
  FromBelowRight,
  FromNowhere  // no label yet
};

// The neighbour in the row below or above, dx columns to the right: 1 or -1.
constexpr Neighbour Corner(bool below, int dx) {
  return dx < 0 ? (below ? FromBelowLeft : FromAboveLeft) : (below ? FromBelowRight : FromAboveRight);
}

// Where the neighbours lie in rows of this pitch, as seen from a pixel.
constexpr std::array<std::ptrdiff_t, 10> NeighbourOffsets(std::ptrdiff_t pitch) {
  return {0, 1, 1 - pitch, -pitch, -pitch - 1, -1, pitch - 1, pitch, pitch + 1, 0};
}

// City takes steps across sides, Chamfer also across corners. Euclid joins two neighbours into a slanted step.
enum class FloodMetric { City, Chamfer, Euclid };

// Calls f(metric, side, diagonal) with the metric of a norm and the lengths of its steps. `euclidSide` is the unit of
// the Euclidean one.
template <int kEuclidSide = 64, class F>
void WithFloodMetric(NormCode norm, int width, F f) {
  if (norm == NormCodeL1 || width == 1)
    f(std::integral_constant<FloodMetric, FloodMetric::City>(), 1, 0);
  else if (norm == NormCodeEikonal)
    f(std::integral_constant<FloodMetric, FloodMetric::Euclid>(), kEuclidSide, 0);
  else if (norm == NormCodeL2)
    f(std::integral_constant<FloodMetric, FloodMetric::Chamfer>(), 11, 15);
  else
    f(std::integral_constant<FloodMetric, FloodMetric::Chamfer>(), 1, 1);
}

// Later passes need to visit only pixels beside a change, and jump from mark to mark. The marks stand in the byte of
// each pixel, above the neighbour that it has its label from. A pixel that changes sets them around it:
//
//   ↑ ↑ ↑
//   ← x →      the row above asks x on the way up, the pixel on its right on the way to the right
//   ↓ ↓ ↓
//
// So a way over a row, such as the one up and to the right, has a mark of its own: kUpMarks & kRightMarks.
constexpr int kDownMarks = 0x30, kUpMarks = 0xC0, kLeftMarks = 0x50, kRightMarks = 0xA0, kMarks = 0xF0;

// `above` and `below` lead from the pixel to the rows beside it. All pixels around it get the marks `also`.
template <FloodMetric kMetric>
void MarkAround(std::uint8_t* pixel, std::ptrdiff_t above, std::ptrdiff_t below, int also = 0) {
  constexpr int kReach = kMetric == FloodMetric::Chamfer ? 1 : 0;
  pixel[-1] |= kLeftMarks | also;
  pixel[1] |= kRightMarks | also;
  for (int x = -kReach; x <= kReach; ++x) {
    pixel[above + x] |= kUpMarks | also;
    pixel[below + x] |= kDownMarks | also;
  }
}

// The last pixel up to x that has one of the marks, or one below 0. Reads up to 15 bytes in front of the row.
inline int LastMarked(const std::uint8_t* row, int x, int marks) {
  if (x >= 0 && (row[x] & marks) != 0) return x;
  const __m128i mask = _mm_set1_epi8(static_cast<char>(marks));
  for (--x; x >= 0; x -= 16) {
    const __m128i block = _mm_and_si128(_mm_loadu_si128(reinterpret_cast<const __m128i*>(row + x - 15)), mask);
    const int found = _mm_movemask_epi8(_mm_cmpeq_epi8(block, _mm_setzero_si128())) ^ 0xFFFF;
    if (found != 0) return x - (__builtin_clz(found) - 16);
  }
  return x;
}

}  // namespace ryxcv
