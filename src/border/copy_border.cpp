// Each row of the region is copied and gets its left and right margins. Then each row above and below is the constant,
// or a copy of the finished row that the border rule names, margins included.
#include "border/copy_border.h"

#include "border/margins.h"
#include "core/check.h"
#include "core/memory.h"

namespace ryxcv {
namespace {

// The larger image as seen from the region in it: the region's first pixel is (0, 0), and margins above and to the left
// have negative positions.
template <int kPixelBytes>
struct BorderedRegion {
  std::uint8_t* first;
  std::ptrdiff_t step;

  std::uint8_t* Pixel(std::ptrdiff_t x, std::ptrdiff_t y) const { return first + y * step + x * kPixelBytes; }
};

}  // namespace

template <int kPixelBytes>
Status CopyBorder(BorderKind kind, const void* pSrc, int srcStep, int srcW, int srcH, void* pDst, int dstStep, int dstW,
                  int dstH, int top, int left, const void* pValue) {
  const bool inPlace = pSrc == pDst && kind != BorderKind::Constant;
  if (AnyNull(pSrc, pDst)) return ErrNullPtr;
  if ((srcStep < 1 && !inPlace) || dstStep < 1) return ErrStep;
  if (srcW < 1 || srcH < 1 || dstW < 1 || dstH < 1 || top < 0 || left < 0) return ErrSize;
  if (left > dstW - srcW || top > dstH - srcH) return ErrSize;
  if (kind == BorderKind::Constant && AnyNull(pValue)) return ErrNullPtr;

  BorderedRegion<kPixelBytes> region{static_cast<std::uint8_t*>(pDst), dstStep};
  if (!inPlace) region.first = region.Pixel(left, top);

  for (std::ptrdiff_t y = 0; y < srcH; ++y) {
    if (!inPlace) MemCopy(AddBytes(pSrc, y * srcStep), region.Pixel(0, y), std::size_t{kPixelBytes} * srcW);
    MakeMargin<kPixelBytes>(region.Pixel(0, y), srcW, -left, 0, kind, pValue);
    MakeMargin<kPixelBytes>(region.Pixel(0, y), srcW, srcW, dstW - left, kind, pValue);
  }
  for (int y = -top; y < dstH - top; ++y) {
    const std::ptrdiff_t source = BorderIndex(y, srcH, kind, false, false);
    std::uint8_t* const row = region.Pixel(-left, y);
    const std::size_t rowBytes = std::size_t{kPixelBytes} * dstW;
    if (source == kBorderConstant)
      FillRun<kPixelBytes>(pValue, row, rowBytes);
    else if (source != y)
      MemCopy(region.Pixel(-left, source), row, rowBytes);
  }
  return StatusOk;
}

template decltype(CopyBorder<1>) CopyBorder<1>;
template decltype(CopyBorder<2>) CopyBorder<2>;
template decltype(CopyBorder<3>) CopyBorder<3>;
template decltype(CopyBorder<4>) CopyBorder<4>;
template decltype(CopyBorder<6>) CopyBorder<6>;
template decltype(CopyBorder<8>) CopyBorder<8>;
template decltype(CopyBorder<12>) CopyBorder<12>;
template decltype(CopyBorder<16>) CopyBorder<16>;

}  // namespace ryxcv
