// The derivative filters: their argument checks, the kinds that they run, and the sizes of their work buffers.
#include "features/derivative/derivative.h"

#include <algorithm>
#include <type_traits>

#include "core/check.h"
#include "features/derivative/kinds.h"

namespace ryxcv {
namespace {

// Whatever is not 3x3 counts as 5x5, so other masks have to be ruled out before.
constexpr int Radius(MaskSize mask) { return mask == MaskSize3x3 ? 1 : 2; }

// By DerivativeKind and by mask.
template <class Src, class Dst>
constexpr DerivativeRow<Src, Dst>* kDerivatives[][2] = {
    {SobelVert3x3::Fill, SobelVert5x5::Fill},
    {SobelHoriz3x3::Fill, SobelHoriz5x5::Fill},
    {ScharrVert3x3::Fill, ScharrVert3x3::Fill},
    {ScharrHoriz3x3::Fill, ScharrHoriz3x3::Fill},
    {PrewittVert3x3::Fill, PrewittVert3x3::Fill},
    {PrewittHoriz3x3::Fill, PrewittHoriz3x3::Fill},
    {DiagonalDifference<-1>::Fill, DiagonalDifference<-1>::Fill},
    {DiagonalDifference<1>::Fill, DiagonalDifference<1>::Fill},
    {SobelSecondVert3x3::Fill, SobelSecondVert5x5::Fill},
    {SobelSecondHoriz3x3::Fill, SobelSecondHoriz5x5::Fill},
    {SobelNegVert3x3::Fill, SobelNegVert5x5::Fill},
};

// Does the work without testing its arguments. The windows hand over each row in pieces, with
// pointers to the source rows around it, and the row function of the kind writes the results of a
// piece straight to pDst.
template <class Src, class Dst>
void FilterBorder(const Src* pSrc, int srcStep, Dst* pDst, int dstStep, int width, int height, MaskSize mask,
                  BorderType borderType, Src borderValue, std::uint8_t* pBuffer, DerivativeKind kind) {
  const int radius = Radius(mask);
  const Border border(borderType);
  // If a side of the border is not in memory, an image counts as all edge when it is narrower or
  // lower than 2 pixels under a radius of 1, or than 4 under a radius of 2.
  const bool allInMemory = border.above && border.below && border.left && border.right;
  // Small images, and those whose rows fill no vector, are all edge.
  const bool allEdge = srcStep < 16 || (!allInMemory && std::min(width, height) < 2 * radius);
  // Results of bytes are twice as wide as their source, so only floats can count as in place. The
  // test compares the first pixels and not the steps.
  const bool inPlace = std::is_same_v<Src, float> && static_cast<const void*>(pSrc) == pDst;

  DerivativeRow<Src, Dst>* const fillRow = kDerivatives<Src, Dst>[kind][mask != MaskSize3x3];
  // In place, writing row y destroys pixels that the windows of the rows below still need. The
  // windows then get the caller's buffer, from an aligned address on, which is why the size
  // queries add 32 bytes. Otherwise they get null, and pBuffer stays unused.
  WindowRows<Src> windows({pSrc, srcStep, {width, height}, 1, border, &borderValue}, radius,
                          inPlace ? reinterpret_cast<Src*>(AlignUp(pBuffer, 32)) : nullptr);
  for (std::ptrdiff_t y = 0; y < height; ++y) {
    Dst* const out = AddBytes(pDst, y * dstStep);
    windows.ForColumns(y, [=](const Src* const* rows, int x, int count, bool made) {
      // Bytes run ColumnsFirst throughout, since both other choices hold for floats alone. Sums of
      // whole numbers do not depend on their order, but those of floats may differ in the last
      // bits. So the choice of the pass is part of the result. MadeEdge goes before the other two.
      Pass pass = inPlace ? Pass::RowsFirst : Pass::ColumnsFirst;
      if (std::is_same_v<Src, float> && (allEdge || made)) pass = Pass::MadeEdge;
      fillRow(rows, out + x, count, pass);
    });
  }
}

// The checked way to FilterBorder. If several arguments are wrong, the first test that fails
// decides the status, so the order of the tests is visible to callers.
template <class Src, class Dst>
Status Filter(const Src* pSrc, int srcStep, Dst* pDst, int dstStep, int width, int height, MaskSize mask,
              BorderType border, Src borderValue, std::uint8_t* pBuffer, DerivativeKind kind) {
  // The buffer has to be there even where it stays unused, as with bytes.
  if (AnyNull(pSrc, pDst, pBuffer)) return ErrNullPtr;
  if (IsEmpty({width, height})) return ErrSize;
  // Rows are found by adding bytes. A step of 6 would start the second row of a float image in the
  // middle of a pixel.
  if (StepSplitsElement(srcStep, sizeof(Src)) || StepSplitsElement(dstStep, sizeof(Dst))) return ErrStepMultiple;
  const bool only3x3 = kind == DerivScharrVert || kind == DerivScharrHoriz;
  // The table holds the 3x3 Scharr functions in its 5x5 column too. Without this test, a Scharr
  // filter asked for 5x5 would quietly run as 3x3.
  if (mask != MaskSize3x3 && (mask != MaskSize5x5 || only3x3)) return ErrMaskSize;
  if (!BorderAccepted(border)) return ErrBorder;
  FilterBorder(pSrc, srcStep, pDst, dstStep, width, height, mask, border, borderValue, pBuffer, kind);
  return StatusOk;
}

}  // namespace

// The kind is an index into the table as it stands, so it must be one of the enumerators. The
// border type is not tested either. The same holds for floats below.
void DerivFilterBorder_8u16s(const std::uint8_t* pSrc, int srcStep, std::int16_t* pDst, int dstStep, int width,
                             int height, MaskSize mask, BorderType border, std::uint8_t borderValue,
                             std::uint8_t* pBuffer, DerivativeKind kind) {
  FilterBorder(pSrc, srcStep, pDst, dstStep, width, height, mask, border, borderValue, pBuffer, kind);
}
void DerivFilterBorder_32f(const float* pSrc, int srcStep, float* pDst, int dstStep, int width, int height,
                           MaskSize mask, BorderType border, float borderValue, std::uint8_t* pBuffer,
                           DerivativeKind kind) {
  FilterBorder(pSrc, srcStep, pDst, dstStep, width, height, mask, border, borderValue, pBuffer, kind);
}

// Makes the byte and the float version of a checked filter, with the kind built in. The parameters
// must stay those of DerivativeFilter in the header: with other types this would define an
// overload, and the declared function would have no body.
#define DERIVATIVE_FILTER(name, kind)                                                                                \
  Status name##_8u16s(const std::uint8_t* pSrc, int srcStep, std::int16_t* pDst, int dstStep, int width, int height, \
                      MaskSize mask, BorderType border, std::uint8_t borderValue, std::uint8_t* pBuffer) {           \
    return Filter(pSrc, srcStep, pDst, dstStep, width, height, mask, border, borderValue, pBuffer, kind);            \
  }                                                                                                                  \
  Status name##_32f(const float* pSrc, int srcStep, float* pDst, int dstStep, int width, int height, MaskSize mask,  \
                    BorderType border, float borderValue, std::uint8_t* pBuffer) {                                   \
    return Filter(pSrc, srcStep, pDst, dstStep, width, height, mask, border, borderValue, pBuffer, kind);            \
  }
DERIVATIVE_FILTER(DerivSobelVertBorder, DerivSobelVert)
DERIVATIVE_FILTER(DerivSobelHorizBorder, DerivSobelHoriz)
DERIVATIVE_FILTER(DerivSobelNegVertBorder, DerivSobelNegVert)
DERIVATIVE_FILTER(DerivScharrVertBorder, DerivScharrVert)
DERIVATIVE_FILTER(DerivScharrHorizBorder, DerivScharrHoriz)

// The filters need no more than a few rows in place. The numbers are kept, since callers may have stored them.
Status DerivFilterGetBufferSize(int width, int height, MaskSize mask, DataType srcType, DataType dstType, int channels,
                                int* pSize) {
  if (AnyNull(pSize)) return ErrNullPtr;
  if (IsEmpty({width, height})) return ErrSize;
  if (mask != MaskSize3x3 && mask != MaskSize5x5) return ErrMaskSize;
  // Three pairs of types pass: 8u to 16s, 16s to 16s, and 32f to 32f.
  const bool fromBytes = srcType == DataType8u && dstType == DataType16s;
  if (!fromBytes && (srcType != dstType || (srcType != DataType16s && srcType != DataType32f))) return ErrDataType;
  if (channels != 1) return ErrChannels;

  const int radius = Radius(mask), elementBytes = fromBytes ? 1 : srcType == DataType16s ? 2 : 4;
  const ByteCount longerSide = ByteCount(std::max(width, height)) + 2 * radius;
  // For 640 x 480 bytes under a 3x3 mask this is 642 * 3 = 1926, rounded up to 1952, and the
  // answer is 1984. For floats it is 642 * 12 = 7704, rounded up to 7712. With 8960 for the
  // strips, 5120 for the filtered rows and 32 more, the answer is 21824.
  const ByteCount copies = RoundUp(longerSide * ((mask == MaskSize3x3 ? 3 : 7) * elementBytes), 32);
  if (fromBytes) return StoreSize(copies + 32, pSize);
  const ByteCount strips = RoundUp((ByteCount(width) + height) * (2 * radius * elementBytes), 32);
  const ByteCount filteredRows = RoundUp(ByteCount(width) * 4, 32) * (2 * radius);
  return StoreSize(copies + strips + filteredRows + 32, pSize);
}

Status DerivSobelHorizGetBufferSize(int width, int height, MaskSize mask, DataType srcType, DataType dstType,
                                    int channels, int* pSize) {
  // This comes before the test of pSize, so 16s gives ErrDataType even if pSize is null.
  if (srcType == DataType16s) return ErrDataType;
  return DerivFilterGetBufferSize(width, height, mask, srcType, dstType, channels, pSize);
}

Status DerivSobelNegVertGetBufferSize(int width, int height, MaskSize mask, DataType srcType, DataType dstType,
                                      int channels, int* pSize) {
  return DerivFilterGetBufferSize(width, height, mask, srcType, dstType, channels, pSize);
}

Status DerivScharrGetBufferSize(int width, int height, MaskSize mask, DataType srcType, DataType dstType, int channels,
                                int* pSize) {
  // Refused here because the common query accepts 5x5. A wrong mask is reported before a null
  // pSize or an empty size.
  if (mask != MaskSize3x3) return ErrMaskSize;
  return DerivFilterGetBufferSize(width, height, mask, srcType, dstType, channels, pSize);
}

}  // namespace ryxcv
