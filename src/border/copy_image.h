// Copies image regions as they are. Pixels move as bits, so a function serves every image whose pixels have its size:
// CopyImage_32f_C1 also copies 8u images of four channels, and CopyImage_16u_C1 copies 16s images.
//
// The functions answer ErrNullPtr for a null pointer and ErrSize for a width or height below 1. Steps are taken as they
// are, also negative ones. Source and destination must not overlap.
#pragma once

#include <cstddef>
#include <cstdint>

#include "ryxcv/types.h"

namespace ryxcv {

Status CopyImageBytes(const void* pSrc, int srcStep, void* pDst, int dstStep, std::int64_t widthBytes, int height);

template <int kPixelBytes>
Status CopyImage(const void* pSrc, int srcStep, void* pDst, int dstStep, int width, int height) {
  return CopyImageBytes(pSrc, srcStep, pDst, dstStep, std::int64_t{kPixelBytes} * width, height);
}
inline constexpr auto CopyImage_8u_C1 = CopyImage<1>;
inline constexpr auto CopyImage_8u_C3 = CopyImage<3>;
inline constexpr auto CopyImage_16u_C1 = CopyImage<2>;
inline constexpr auto CopyImage_16u_C3 = CopyImage<6>;
inline constexpr auto CopyImage_16u_C4 = CopyImage<8>;
inline constexpr auto CopyImage_32f_C1 = CopyImage<4>;
inline constexpr auto CopyImage_32f_C3 = CopyImage<12>;
inline constexpr auto CopyImage_32f_C4 = CopyImage<16>;

// Copies three of four channels. The destination keeps its fourth.
template <int kElementBytes>
Status CopyImageAC4(const void* pSrc, int srcStep, void* pDst, int dstStep, int width, int height);
inline constexpr auto CopyImage_8u_AC4 = CopyImageAC4<1>;
inline constexpr auto CopyImage_16u_AC4 = CopyImageAC4<2>;
inline constexpr auto CopyImage_32f_AC4 = CopyImageAC4<4>;

// The same without tests. Sizes are at least 1.
void CopyImageKernel(const void* pSrc, std::ptrdiff_t srcStep, void* pDst, std::ptrdiff_t dstStep,
                     std::size_t widthBytes, int height);

// One row of n bytes. With `streaming` other than 0, the stores bypass the cache.
void CopyRowKernel(const void* src, void* dst, std::size_t n, int streaming);

// One row of n elements, four to a pixel.
template <int kElementBytes>
void CopyRowAC4(const void* src, void* dst, std::size_t n);

}  // namespace ryxcv
