// The exported filters with fixed masks: their argument checks, their passes, and the sizes of their work buffers.
#include "core/check.h"
#include "core/plane.h"
#include "filter/fixed/engine.h"
#include "ryxcv/filter_fixed.h"

namespace ryxcv {
namespace {

// Ties row and column passes to the exported names. Each exported filter goes through Filter,
// which checks the arguments, picks the 3x3 or the 5x5 engine by the mask and calls its Run once;
// the filtered rows live in the caller's buffer, and no state outlasts the call. The size queries
// work apart from the engines, through AnswerBufferSize and a SizeFormula, so a change to the row
// layout in FilteredRows does not reach their numbers. Bytes are summed in 16 bits, where even the
// largest 5x5 sum, 25 * 255 = 6375, fits.
template <class Column, class... Row>
using FixedFilterEngine8u = FixedFilter<std::uint8_t, std::int16_t, std::uint8_t, Column, Row...>;
// Filtered rows and output have elements of the same size here, which RowsAround::Stream needs to
// store whole vectors. Engines with byte output never stream.
template <class Column, class... Row>
using FixedFilterEngine8u16s = FixedFilter<std::uint8_t, std::int16_t, std::int16_t, Column, Row...>;
// The sum of floats depends on the order of adding, so CombineRows has overloads of its own for
// two of the 5x5 column passes used with this engine.
template <class Column, class... Row>
using FixedFilterEngine32f = FixedFilter<float, float, float, Column, Row...>;

using Lowpass3x3_8u = FixedFilterEngine8u<FixedColumnMean3_16s8u, FixedRowSum3_8u16s>;
using Lowpass5x5_8u = FixedFilterEngine8u<FixedColumnMean5_16s8u, FixedRowSum5_8u16s>;
using Lowpass3x3_32f = FixedFilterEngine32f<FixedColumnMean3_32f, FixedRowSum3_32f>;
using Lowpass5x5_32f = FixedFilterEngine32f<FixedColumnMean5_32f, FixedRowSum5_32f>;

using Laplacian3x3_8u16s =
    FixedFilterEngine8u16s<FixedColumnLaplacian3_16s, FixedRowNeighbours_8u16s, FixedRowCentre_8u16s>;
using Laplacian5x5_8u16s =
    FixedFilterEngine8u16s<FixedColumnBinomial5Add_16s, FixedRowSmooth5_8u16s, FixedRowSecondDiff5_8u16s>;
using Laplacian3x3_32f = FixedFilterEngine32f<FixedColumnLaplacian3_32f, FixedRowNeighbours_32f, FixedRowCentre_32f>;
using Laplacian5x5_32f =
    FixedFilterEngine32f<FixedColumnBinomial5Add_32f, FixedRowSmooth5_32f, FixedRowSecondDiff5_32f>;

// The 3x3 filters are named for the two rows that they write at a time.
using SobelCrossRowPair8u16s = FixedFilterEngine8u16s<FixedColumnDiff3_16s, FixedRowDiff3_8u16s>;
using SobelCross5x5_8u16s = FixedFilterEngine8u16s<FixedColumnDiff5_16s, FixedRowDiff5_8u16s>;
using SobelCrossRowPair32f = FixedFilterEngine32f<FixedColumnDiff3_32f, FixedRowDiff3_32f>;
using SobelCross5x5_32f = FixedFilterEngine32f<FixedColumnDiff5_32f, FixedRowDiff5_32f>;

// The first check that fails decides the status, and the engine touches neither the image nor the
// buffer until all have passed.
template <class Filter3x3, class Filter5x5, class Src, class Dst>
Status Filter(const Src* pSrc, int srcStep, Dst* pDst, int dstStep, ImageSize roiSize, MaskSize mask,
              BorderType borderType, Src borderValue, std::uint8_t* pBuffer) {
  if (AnyNull(pBuffer)) return ErrNullPtr;
  if (const Status status = CheckPlanes(roiSize, Plane{pSrc, srcStep}, Plane{pDst, dstStep})) return status;
  // Must come before Run, where FilteredRows builds its Border from this type and chooses rows by
  // its kind.
  if (!BorderAccepted(borderType)) return ErrBorder;
  if (mask != MaskSize3x3 && mask != MaskSize5x5) return ErrMaskSize;
  // Run's type depends on Src and Dst alone, so one pointer can hold either function. Without the
  // mask check above, any other mask would run the 5x5 filter.
  const auto run = mask == MaskSize3x3 ? Filter3x3::Run : Filter5x5::Run;
  run(pSrc, srcStep, pDst, dstStep, roiSize, borderType, borderValue, pBuffer);
  return StatusOk;
}

// The bytes of a work buffer, for the width rounded up to 16 and to 4 and for 3 or 5 taps. The filters need less; the
// numbers are kept, since callers may have stored them.
struct SizeFormula {
  // perWidth16 is multiplied by 2 * taps + 15 as well, which is 21 for three taps and 25 for five.
  int perWidth16, perWidth4, perTap, fixed;
};

// The height matters only to the check for an empty size; the answer depends on width and mask.
Status AnswerBufferSize(ImageSize roiSize, MaskSize mask, int* pBufferSize, SizeFormula formula) {
  if (AnyNull(pBufferSize)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  if (mask != MaskSize3x3 && mask != MaskSize5x5) return ErrMaskSize;
  const int taps = mask == MaskSize3x3 ? 3 : 5;
  const ByteCount width = roiSize.width;
  // For {2, 12, 48, 456}, width 100 and the 3x3 mask: 112 * (2 * 21) + 100 * 12 + (48 * 3 + 456) =
  // 4704 + 1200 + 600 = 6504 bytes.
  return StoreSize(RoundUp(width, 16) * (formula.perWidth16 * (2 * taps + 15)) + RoundUp(width, 4) * formula.perWidth4 +
                       (formula.perTap * taps + formula.fixed),
                   pBufferSize);
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

#define FIXED_FILTER(name, Src, Dst, Filter3x3, Filter5x5)                                                       \
  Status RYXCV_CALL name(const Src* pSrc, int srcStep, Dst* pDst, int dstStep, ImageSize roiSize, MaskSize mask, \
                         BorderType borderType, Src borderValue, std::uint8_t* pBuffer) {                        \
    return Filter<Filter3x3, Filter5x5>(pSrc, srcStep, pDst, dstStep, roiSize, mask, borderType, borderValue,    \
                                        pBuffer);                                                                \
  }
// Src and Dst must be the element types of both engines in the row, or the call of Run does not
// compile.
FIXED_FILTER(ryxiFilterLowpassBorder_8u_C1R, std::uint8_t, std::uint8_t, Lowpass3x3_8u, Lowpass5x5_8u)
FIXED_FILTER(ryxiFilterLowpassBorder_32f_C1R, float, float, Lowpass3x3_32f, Lowpass5x5_32f)
FIXED_FILTER(ryxiFilterLaplacianBorder_8u16s_C1R, std::uint8_t, std::int16_t, Laplacian3x3_8u16s, Laplacian5x5_8u16s)
FIXED_FILTER(ryxiFilterLaplacianBorder_32f_C1R, float, float, Laplacian3x3_32f, Laplacian5x5_32f)
FIXED_FILTER(ryxiFilterSobelCrossBorder_8u16s_C1R, std::uint8_t, std::int16_t, SobelCrossRowPair8u16s,
             SobelCross5x5_8u16s)
FIXED_FILTER(ryxiFilterSobelCrossBorder_32f_C1R, float, float, SobelCrossRowPair32f, SobelCross5x5_32f)

#define SIZE_QUERY(name, ...)                                                  \
  Status RYXCV_CALL name(ImageSize roiSize, MaskSize mask, int* pBufferSize) { \
    return AnswerBufferSize(roiSize, mask, pBufferSize, __VA_ARGS__);          \
  }
SIZE_QUERY(ryxiFilterLowpassGetBufferSize_8u_C1R, {2, 12, 48, 456})
SIZE_QUERY(ryxiFilterLowpassGetBufferSize_32f_C1R, {4, 0, 60, 312})
SIZE_QUERY(ryxiFilterLaplacianGetBufferSize_8u16s_C1R, {4, 12, 60, 544})
SIZE_QUERY(ryxiFilterLaplacianGetBufferSize_32f_C1R, {8, 0, 72, 464})
SIZE_QUERY(ryxiFilterSobelCrossGetBufferSize_8u16s_C1R, {2, 12, 48, 456})
SIZE_QUERY(ryxiFilterSobelCrossGetBufferSize_32f_C1R, {4, 0, 60, 376})
