// The work of the flat functions: their checks, in the order in which they are answered, and one call of the driver.
#pragma once

#include <cstdint>
#include <type_traits>

#include "core/plane.h"
#include "morphology/driver.h"

namespace ryxcv {

constexpr bool HasBorderKind(BorderType borderType) {
  const int kind = borderType & 0xF;
  return kind == BorderReplicate || kind == BorderMirror || kind == BorderDefault || kind == BorderConstant;
}

constexpr bool LacksBorderValue(BorderType borderType, const void* pBorderValue) {
  return (borderType & 0xF) == BorderConstant && pBorderValue == nullptr;
}

// The sides that lie in memory for the first pass of an operation, and those that lie there for both.
constexpr BorderType FoldFirstPass(BorderType borderType) {
  return (borderType & 0xFF) | (borderType >> 4 & BorderInMem);
}

// Some types refuse to work in place. Others don't, but their results then mean nothing.
template <MorphOp kOp, class T>
inline constexpr bool kRefusesInPlace = std::is_same_v<T, std::int16_t> ||
                                        (kOp == MorphOp::Erosion && std::is_same_v<T, std::uint16_t>);

template <MorphOp kOp, class T, int kChannels>
Status MorphBorder(const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize roiSize, BorderType borderType,
                   const T* pBorderValue, const MorphologyBorderSpec* pSpec, std::uint8_t* pBuffer) {
  if (AnyNull(pSpec, pBuffer) || LacksBorderValue(borderType, pBorderValue)) return ErrNullPtr;
  const Plane<const T, kChannels> source = {pSrc, srcStep};
  const Plane<T, kChannels> result = {pDst, dstStep};
  if (const Status status = CheckPlanes(roiSize, source, result)) return status;
  if (static_cast<std::uint32_t>(borderType) > 0xFFF) return ErrBorder;
  if (!HasBorderKind(borderType) && borderType != BorderInMem) return ErrBorder;
  if (kRefusesInPlace<kOp, T> && pSrc == pDst) return ErrInPlace;

  // Only one function reads the flags of the first pass.
  if (kOp == MorphOp::Dilation && std::is_same_v<T, std::uint8_t> && kChannels == 1)
    borderType = FoldFirstPass(borderType);
  MorphBorderDriver<kOp, T>(MorphSource<kOp, T>(pSrc, srcStep, roiSize, kChannels, borderType, pBorderValue), pDst,
                            dstStep, *pSpec, pBuffer);
  return StatusOk;
}

constexpr bool HasLargestSide(ImageSize roiSize) { return roiSize.width == INT32_MAX || roiSize.height == INT32_MAX; }

// The largest numbers are refused in two ways: as a size or step like any other, or as too large.
template <class T>
constexpr bool RefusesPlainly(MorphOp op, int channels) {
  return op == MorphOp::Dilation ? channels == 1 : std::is_same_v<T, std::uint8_t> && channels != 4;
}

template <MorphOp kOp, class T, int kChannels>
Status Morph_L(const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize roiSize, BorderType borderType,
               const T* pBorderValue, const MorphSpecL* pSpec, std::uint8_t* pBuffer) {
  if (AnyNull(pSpec, pBuffer)) return ErrNullPtr;
  if (kChannels > 1 && LacksBorderValue(borderType, pBorderValue)) return ErrNullPtr;
  const Plane<const T, kChannels> source = {pSrc, srcStep};
  const Plane<T, kChannels> result = {pDst, dstStep};
  if (const Status status = CheckPlanes(roiSize, source, result)) return status;
  borderType = FoldFirstPass(borderType);
  if (!HasBorderKind(borderType) && borderType != BorderInMem) return ErrBorder;
  if (kRefusesInPlace<kOp, T> && pSrc == pDst) return ErrInPlace;

  constexpr bool kPlainly = RefusesPlainly<T>(kOp, kChannels);
  if (HasLargestSide(roiSize)) return kPlainly ? ErrSize : ErrSizeTooLarge;
  if (srcStep == INT32_MAX || dstStep == INT32_MAX) return kPlainly ? ErrStep : ErrSizeTooLarge;
  if (LacksBorderValue(borderType, pBorderValue)) return ErrNullPtr;

  MorphBorderDriver<kOp, T>(MorphSource<kOp, T>(pSrc, srcStep, roiSize, kChannels, borderType, pBorderValue), pDst,
                            dstStep, *pSpec, pBuffer);
  return StatusOk;
}

}  // namespace ryxcv
