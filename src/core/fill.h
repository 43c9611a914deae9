// Fills image regions with one value, and rows with one pixel.
#pragma once

#include <cstdint>

#include "core/memory.h"
#include "ryxcv/types.h"

namespace ryxcv {

// Any step is taken, also a negative one. ErrNullPtr, ErrSize.
Status FillImage_8u(std::uint8_t value, void* dst, int dstStep, ImageSize size);
Status FillImage_16s(std::uint16_t bits, void* dst, int dstStep, ImageSize size);

// Row kernels: (pixel, dst, bytes) for pixels of 1 to 16 bytes. The type only tells their size.
inline constexpr auto FillRowKernel_8u = FillRun<1>;
inline constexpr auto FillRowKernel_16s = FillRun<2>;
inline constexpr auto FillRowKernel_8u_C3 = FillRun<3>;
inline constexpr auto FillRowKernel_8u_C4 = FillRun<4>;
inline constexpr auto FillRowKernel_16s_C3 = FillRun<6>;
inline constexpr auto FillRowKernel_16s_C4 = FillRun<8>;
inline constexpr auto FillRowKernel_32s_C3 = FillRun<12>;
inline constexpr auto FillRowKernel_32s_C4 = FillRun<16>;

// Change only the bytes whose mask is not 0.
inline void MaskedCopyRowKernel_8u(const std::uint8_t* src, std::uint8_t* dst, int n, const std::uint8_t* mask) {
#pragma GCC ivdep
  for (int i = 0; i < n; ++i) dst[i] = mask[i] != 0 ? src[i] : dst[i];
}
inline void MaskedFillRowKernel_8u(const std::uint8_t* value, std::uint8_t* dst, int n, const std::uint8_t* mask) {
#pragma GCC ivdep
  for (int i = 0; i < n; ++i) dst[i] = mask[i] != 0 ? *value : dst[i];
}

}  // namespace ryxcv
