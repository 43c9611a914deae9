// The record of an inpainting, and the areas that follow it in the caller's memory:
//
//   record | neighbours | keys | progress | distances | gradients
//
// The last three hold a value for each pixel of the band: the part of the image that filling can read or write.
#pragma once

#include <cstddef>
#include <cstdint>

#include "core/memory.h"
#include "distance/inpaint_gradient.h"

namespace ryxcv {

// A pixel near the one that is filled, and the part of its weight that follows from its distance.
struct InpaintNeighbour {
  std::int32_t dx, dy;
  float weight;

  float Square() const { return static_cast<float>(dx * dx + dy * dy); }  // of its distance
};

// A pixel to fill: the bits of its distance, then its index in the band. Ascending numbers are ascending distances, and
// rows from the top where those are equal.
using InpaintKey = std::uint64_t;

// How far a pixel of the band is. A gradient is made when it is first needed, and again when a pixel next to it has
// been filled.
enum class Progress : std::uint8_t { Pending, Known, HasGradient };

}  // namespace ryxcv

struct InpaintState {
  ImageSize size;  // of the image
  std::int32_t channels;
  InpaintMethod method;
  std::int32_t reach;  // the whole part of the radius
  ImageRect band;
  std::int32_t maskCount, neighbourCount;
  std::uint32_t neighbours, keys, progress, distances, gradients;  // where they begin, in bytes from the record

  template <class T>
  T* Area(std::uint32_t begin) const {
    return reinterpret_cast<T*>(ryxcv::AddBytes(const_cast<InpaintState*>(this), begin));
  }
  ryxcv::InpaintNeighbour* Neighbours() const { return Area<ryxcv::InpaintNeighbour>(neighbours); }
  ryxcv::InpaintKey* Keys() const { return Area<ryxcv::InpaintKey>(keys); }
  ryxcv::Progress* PixelProgress() const { return Area<ryxcv::Progress>(progress); }
  float* Distances() const { return Area<float>(distances); }
  ryxcv::Gradient* Gradients() const { return Area<ryxcv::Gradient>(gradients); }
};
