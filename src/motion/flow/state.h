// The record of the optical flow. Its work area follows at once; each call divides it anew.
#pragma once

#include <cstdint>

#include "ryxcv/optical_flow.h"

struct [[gnu::packed]] OpticalFlowPyrLKState {
  std::int32_t roiWidth, roiHeight;  // levels that are smaller both ways are differentiated as a whole
  std::int32_t workSetCount;         // 1
  DataType dataType;
  std::int32_t hint;  // kept, but not used
  std::int32_t winSize;
};
