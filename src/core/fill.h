// Fills image regions with one value, and rows with one pixel.
#pragma once

#include <cstdint>

#include "ryxcv/types.h"

namespace ryxcv {

// Any step is taken, also a negative one. ErrNullPtr, ErrSize.
Status FillImage_8u(std::uint8_t value, void* dst, int dstStep, ImageSize size);
Status FillImage_16s(std::uint16_t bits, void* dst, int dstStep, ImageSize size);

}  // namespace ryxcv
