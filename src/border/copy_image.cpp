// An image that would push everything else out of the cache is written past it. That saves reading the destination's
// old content, and about a quarter of the time.
#include "border/copy_image.h"

#include <emmintrin.h>

#include <algorithm>

#include "core/cache.h"
#include "core/check.h"
#include "core/memory.h"

namespace ryxcv {
namespace {

// Streaming works in whole lines of this many bytes, so a shorter row never contains one to
// stream.
constexpr std::size_t kLine = 64;

// Whole cache lines of the destination bypass the cache. An _mm_sfence must follow.
void StreamRow(const std::uint8_t* src, std::uint8_t* dst, std::size_t n) {
  // The streaming store needs a destination aligned to 16 bytes, so ordinary copying runs up to
  // the next line boundary. With dst 48 bytes past a boundary, head is 16; the minimum with n
  // keeps a short row from being overrun. The source may have any alignment.
  const std::size_t head = std::min<std::size_t>(AlignUp(dst, kLine) - dst, n);
  MemCopy(src, dst, head);
  std::size_t i = head;
  for (; i + kLine <= n; i += kLine)
    for (std::size_t part = i; part < i + kLine; part += 16)
      _mm_stream_si128(reinterpret_cast<__m128i*>(dst + part),
                       _mm_loadu_si128(reinterpret_cast<const __m128i*>(src + part)));
  MemCopy(src + i, dst + i, n - i);
}

}  // namespace

void CopyRowKernel(const void* src, void* dst, std::size_t n, int streaming) {
  if (streaming == 0) {
    MemCopy(src, dst, n);
  } else {
    StreamRow(static_cast<const std::uint8_t*>(src), static_cast<std::uint8_t*>(dst), n);
    _mm_sfence();
  }
}

void CopyImageKernel(const void* pSrc, std::ptrdiff_t srcStep, void* pDst, std::ptrdiff_t dstStep,
                     std::size_t widthBytes, int height) {
  const auto* const src = static_cast<const std::uint8_t*>(pSrc);
  auto* const dst = static_cast<std::uint8_t*>(pDst);
  const std::uint64_t imageBytes = std::uint64_t{widthBytes} * height;
  const std::ptrdiff_t width = widthBytes;
  // Rows without gaps form one run: three rows of 100 bytes with both steps 100 become one row of
  // 300, with a single unaligned head and tail.
  if (srcStep == width && dstStep == width) {
    widthBytes = imageBytes;
    height = 1;
  }
  // Source and destination both pass through the cache, hence twice the image size.
  if (widthBytes >= kLine && ExceedsCache(2 * imageBytes)) {
    for (int y = 0; y < height; ++y) StreamRow(src + y * srcStep, dst + y * dstStep, widthBytes);
    // One fence after the last row is enough; it orders the streamed stores before any later
    // store.
    _mm_sfence();
  } else {
    for (int y = 0; y < height; ++y) MemCopy(src + y * srcStep, dst + y * dstStep, widthBytes);
  }
}

Status CopyImageBytes(const void* pSrc, int srcStep, void* pDst, int dstStep, std::int64_t widthBytes, int height) {
  if (AnyNull(pSrc, pDst)) return ErrNullPtr;
  if (widthBytes < 1 || height < 1) return ErrSize;
  CopyImageKernel(pSrc, srcStep, pDst, dstStep, static_cast<std::size_t>(widthBytes), height);
  return StatusOk;
}

// Here n counts elements, the fourth channel included. With 2-byte elements and n = 8, bytes 0-5
// and 8-13 are written, and the destination keeps its own fourth channel.
template <int kElementBytes>
void CopyRowAC4(const void* src, void* dst, std::size_t n) {
  const auto* const from = static_cast<const std::uint8_t*>(src);
  auto* const to = static_cast<std::uint8_t*>(dst);
  for (std::size_t i = 0; i < n * kElementBytes; i += 4 * kElementBytes)
    std::memcpy(to + i, from + i, 3 * kElementBytes);
}

template <int kElementBytes>
Status CopyImageAC4(const void* pSrc, int srcStep, void* pDst, int dstStep, int width, int height) {
  if (AnyNull(pSrc, pDst)) return ErrNullPtr;
  if (IsEmpty({width, height})) return ErrSize;
  for (std::ptrdiff_t y = 0; y < height; ++y)
    CopyRowAC4<kElementBytes>(AddBytes(pSrc, y * srcStep), AddBytes(pDst, y * dstStep), std::size_t{4} * width);
  return StatusOk;
}

// The template's body is visible only here, so other element sizes would not link.
template decltype(CopyImageAC4<1>) CopyImageAC4<1>;
template decltype(CopyImageAC4<2>) CopyImageAC4<2>;
template decltype(CopyImageAC4<4>) CopyImageAC4<4>;

}  // namespace ryxcv
