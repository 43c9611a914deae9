// Columns of 16-bit elements, by the fast arithmetic of low_16s.h.
//
// A row is summed in 16 bits in whole groups of 8 or 16 elements, and the few elements behind them in 32. Only a
// symmetric kernel of 5 taps with divisor 16, on three rows or more, sums all elements in 16 bits.
#include <algorithm>
#include <array>

#include "core/memory.h"
#include "filter/pipeline/column_filter.h"
#include "filter/pipeline/low_16s.h"
#include "filter/taps.h"
#include "ryxcv/filter_pipeline.h"

namespace ryxcv {
namespace {

using Call = ColumnCall<std::int16_t, std::int16_t>;

// With 3 and 5 taps, the size of a group depends on where the rows start.
template <int kSize>
int GroupSize(const std::int16_t* const* rows, const std::int16_t* result) {
  return (kSize == 3 || kSize == 5) && (AnyRowUnaligned16(rows, kSize) || AnyRowUnaligned16(&result, 1)) ? 8 : 16;
}
int WholeRow(const std::int16_t* const*, const std::int16_t*) { return 1; }

template <int kSize, auto kGroupSize = GroupSize<kSize>>
Status Filter(const Call& call) {
  const LowSums<kSize> sums(call.pKernel, call.kernelSize, call.divisor);
  const int length = call.roiSize.width * call.channels;
  const auto result = [&](std::ptrdiff_t y) { return AddBytes(call.pDst, y * call.dstStep); };
  const auto finish = [&](std::ptrdiff_t y, int begin) {
    const int end = length - length % kGroupSize(call.ppSrc + y, result(y));
    sums.WriteShort(call.ppSrc + y, result(y), begin, end);
    sums.WriteLong(call.ppSrc + y, result(y), end, length);
  };

  std::ptrdiff_t y = 0;
  if constexpr (kSize != kAnySize) {
    // Two rows at once: they have most of their source rows in common.
    for (; y + 2 <= call.roiSize.height; y += 2) {
      std::array<const std::int16_t*, kSize + 1> rows;
      std::copy_n(call.ppSrc + y, kSize + 1, rows.begin());
      const int both = length - length % 16;
      sums.WriteVectors(rows, std::array{result(y), result(y + 1)}, 0, both);
      finish(y, both);
      finish(y + 1, both);
    }
  }
  for (; y < call.roiSize.height; ++y) finish(y, 0);
  return StatusOk;
}

constexpr auto ColumnPipelineKernel3_Low_16s = Filter<3>;
constexpr auto ColumnPipelineKernel5_Low_16s = Filter<5>;
constexpr auto ColumnPipelineKernelSym5Div16_Low_16s = Filter<5, WholeRow>;

Status ColumnPipelineKernelGeneral_Low_16s(const Call& call) {
  return WithCommonSizes(call.kernelSize, [&](auto size) { return Filter<size>(call); });
}

Status ColumnPipelineSelectLow5(const Call& call) {
  const bool sym5Div16 = IsSymmetric(call.pKernel, 5) && call.divisor == 16 && call.roiSize.height >= 3;
  return sym5Div16 ? ColumnPipelineKernelSym5Div16_Low_16s(call) : ColumnPipelineKernel5_Low_16s(call);
}

Status Filter_Low_16s(const Call& call) {
  return CheckAndFilter(call,
                        {ColumnPipelineKernel3_Low_16s, ColumnPipelineSelectLow5, ColumnPipelineKernelGeneral_Low_16s});
}

}  // namespace
}  // namespace ryxcv

Status RYXCV_CALL ryxiFilterColumnPipeline_Low_16s_C1R(const std::int16_t* const* ppSrc, std::int16_t* pDst,
                                                       int dstStep, ImageSize roiSize, const std::int16_t* pKernel,
                                                       int kernelSize, int divisor, std::uint8_t* pBuffer) {
  return ryxcv::Filter_Low_16s({ppSrc, pDst, dstStep, roiSize, pKernel, kernelSize, divisor, pBuffer, 1});
}
Status RYXCV_CALL ryxiFilterColumnPipeline_Low_16s_C3R(const std::int16_t* const* ppSrc, std::int16_t* pDst,
                                                       int dstStep, ImageSize roiSize, const std::int16_t* pKernel,
                                                       int kernelSize, int divisor, std::uint8_t* pBuffer) {
  return ryxcv::Filter_Low_16s({ppSrc, pDst, dstStep, roiSize, pKernel, kernelSize, divisor, pBuffer, 3});
}
