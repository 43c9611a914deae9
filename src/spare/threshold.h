// Copies an image and replaces every element above a threshold. Source and destination may be the same image.
//
// Any step from 1 up is taken. ErrNullPtr, ErrSize, ErrStep.
#pragma once

#include <cstdint>

#include "ryxcv/types.h"

namespace ryxcv {

Status ThresholdToValue_8u(const std::uint8_t* src, int srcStep, std::uint8_t* dst, int dstStep, ImageSize size,
                           std::uint8_t threshold, std::uint8_t value);
Status ThresholdToValue_16u(const std::uint16_t* src, int srcStep, std::uint16_t* dst, int dstStep, ImageSize size,
                            std::uint16_t threshold, std::uint16_t value);

}  // namespace ryxcv
