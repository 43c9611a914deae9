// The record that holds the mask for images of bits. Its sides stay even, where those of other records are made odd: a
// mask of 4x2 elements has its anchor on element (1, 0).
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "ryxcv/morphology.h"

// The mask follows, row by row, with 0 for no element.
struct MorphBinaryState {
  std::int32_t maskWidth, maskHeight;
  std::int32_t anchorX, anchorY;
  std::int32_t elements;

  bool IsRectangle() const { return elements == maskWidth * maskHeight; }
  // A mask without elements copies the source.
  bool CopiesSource() const { return elements == 0; }

  const std::uint8_t* Mask() const { return reinterpret_cast<const std::uint8_t*>(this + 1); }
};

namespace ryxcv {

// Builds the record of a mask, or of the same mask turned by 180 degrees around its anchor. It takes no more than
// MorphBinaryStateSize(maskSize).
inline void BuildMorphBinaryState(const std::uint8_t* pMask, ImageSize maskSize, bool turned,
                                  MorphBinaryState* pState) {
  const auto [width, height] = maskSize;
  const std::uint8_t* const end = pMask + std::ptrdiff_t{width} * height;
  auto* const mask = const_cast<std::uint8_t*>(pState->Mask());
  turned ? std::reverse_copy(pMask, end, mask) : std::copy(pMask, end, mask);
  *pState = {width, height, (turned ? width : width - 1) / 2, (turned ? height : height - 1) / 2,
             static_cast<std::int32_t>(end - pMask - std::count(pMask, end, 0))};
}

}  // namespace ryxcv
