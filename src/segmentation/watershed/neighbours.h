// What the two floods by distance share: the neighbours that a pixel can have its label from, and the ways to measure.
#pragma once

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

}  // namespace ryxcv
