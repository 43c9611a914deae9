// Dilates or erodes a region. The arguments are good; a border of the default kind has become a constant one.
#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "border/copy_image.h"
#include "core/memory.h"
#include "morphology/by_elements.h"
#include "morphology/surroundings.h"

namespace ryxcv {

enum class MorphOp { Dilation, Erosion };

constexpr MorphOp Opposite(MorphOp op) { return op == MorphOp::Dilation ? MorphOp::Erosion : MorphOp::Dilation; }

template <MorphOp op>
using ExtremeOf = std::conditional_t<op == MorphOp::Dilation, Largest, Smallest>;

// The region of a source, for a border word of morphology. The default kind becomes a constant that changes no result.
template <MorphOp op, class T>
Source<T> MorphSource(const T* pSrc, std::ptrdiff_t srcStep, ImageSize roiSize, int channels, BorderType borderType,
                      const T* pBorderValue) {
  static constexpr T identity = ExtremeOf<op>::template identity<T>;
  static constexpr T identities[] = {identity, identity, identity, identity};
  const bool isDefault = (borderType & 0xF) == BorderDefault;
  return {pSrc,
          srcStep,
          roiSize,
          channels,
          Border(isDefault ? (borderType & BorderInMem) | BorderConstant : borderType),
          isDefault ? identities : pBorderValue};
}

// `pBuffer` has the size that the queries tell for the region, the mask, the type and the channels.
template <MorphOp op, class T>
void MorphBorderDriver(const Source<T>& source, T* pDst, std::ptrdiff_t dstStep, const MorphologyBorderSpec& spec,
                       std::uint8_t* pBuffer) {
  if (spec.CopiesSource()) {
    CopyImageKernel(source.pixels, source.step, pDst, dstStep,
                    std::size_t{sizeof(T)} * source.channels * source.size.width, source.size.height);
    return;
  }
  const Surroundings<T> around(source, spec);
  T* const work = reinterpret_cast<T*>(AlignUp(pBuffer, 32));
  ByElements<ExtremeOf<op>>(around, spec, pDst, dstStep, work);
}

}  // namespace ryxcv
