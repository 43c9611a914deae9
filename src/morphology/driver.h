// Dilates or erodes a region. The arguments are good; a border of the default kind has become a constant one.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "border/copy_image.h"
#include "core/memory.h"
#include "morphology/by_elements.h"
#include "morphology/columns_first.h"
#include "morphology/rectangles_32f.h"
#include "morphology/square.h"
#include "morphology/surroundings.h"

namespace ryxcv {

enum class MorphOp { Dilation, Erosion };

constexpr MorphOp Opposite(MorphOp op) { return op == MorphOp::Dilation ? MorphOp::Erosion : MorphOp::Dilation; }

template <MorphOp kOp>
using ExtremeOf = std::conditional_t<kOp == MorphOp::Dilation, Largest, Smallest>;

// The region of a source, for a border word of morphology. The default kind becomes a constant that changes no result.
template <MorphOp kOp, class T>
Source<T> MorphSource(const T* pSrc, std::ptrdiff_t srcStep, ImageSize roiSize, int channels, BorderType borderType,
                      const T* pBorderValue) {
  Source<T> source = {pSrc, srcStep, roiSize, channels, Border(borderType), pBorderValue};
  if ((borderType & 0xF) == BorderDefault) {
    source.border.kind = BorderKind::Constant;
    std::fill_n(source.borderPixel, channels, ExtremeOf<kOp>::template kIdentity<T>);
  }
  return source;
}

// `pBuffer` has the size that the queries tell for the region, the mask, the type and the channels.
template <MorphOp kOp, class T>
void MorphBorderDriver(const Source<T>& source, T* pDst, std::ptrdiff_t dstStep, const MorphologyBorderSpec& spec,
                       std::uint8_t* pBuffer) {
  if (spec.CopiesSource()) {
    CopyImageKernel(source.pixels, source.step, pDst, dstStep,
                    std::size_t{sizeof(T)} * source.channels * source.size.width, source.size.height);
    return;
  }
  using Extreme = ExtremeOf<kOp>;
  const Surroundings<T> around(source, spec, reinterpret_cast<T*>(AlignUp(pBuffer, 32)));
  const bool is3x3 = spec.IsRectangle() && spec.maskWidth == 3 && spec.maskHeight == 3;
  if constexpr (std::is_floating_point_v<T>) {
    if (is3x3) return Square32f<Extreme>(around, pDst, dstStep);
    if (spec.IsRectangle()) return Rectangle32f<Extreme>(around, pDst, dstStep);
  } else {
    if (is3x3 && FitsSquare3x3(source)) {
      const auto run = source.channels == 1   ? Square3x3<Extreme, 1, T>
                       : source.channels == 3 ? Square3x3<Extreme, 3, T>
                                              : Square3x3<Extreme, 4, T>;
      return run(around, pDst, dstStep);
    }
    // Several runs need much memory. The region of a compound operation can be larger than the one that its buffer was
    // sized for, by the mask's reach on all sides; it then has twice the size.
    if (spec.runs == 1 || (spec.runs > 1 && source.size.width / 2 >= spec.maskWidth))
      return ColumnsFirst<Extreme>(around, pDst, dstStep);
  }
  ByElements<Extreme>(around, pDst, dstStep);
}

}  // namespace ryxcv
