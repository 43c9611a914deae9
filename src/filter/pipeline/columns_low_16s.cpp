// Columns of 16-bit elements, by the fast arithmetic of low_16s.h.
//
// A row is summed in 16 bits in whole groups of 8 or 16 elements, and the few elements behind them in 32. A symmetric
// kernel of 5 taps with divisor 16 sums all elements in 16 bits.
#include <algorithm>

#include "core/memory.h"
#include "filter/pipeline/column_filter.h"
#include "filter/pipeline/low_16s.h"
#include "filter/pipeline/taps.h"
#include "ryxcv/filter_pipeline.h"

namespace ryxcv {
namespace {

using Call = ColumnCall<std::int16_t, std::int16_t>;
using Rows = const std::int16_t* const*;

// The size of the groups that are summed in 16 bits.
template <int kSize>
int GroupSize(Rows rows, const std::int16_t* result) {
  return kSize == kAnySize || !(AnyRowUnaligned16(rows, kSize) || AnyRowUnaligned16(&result, 1)) ? 16 : 8;
}

template <int kSize, class GroupSize>
Status FilterGroups(const Call& call, GroupSize groupSize) {
  const LowSums<kSize> sums(call.pKernel, call.kernelSize, call.divisor);
  const int length = call.roiSize.width * call.channels;
  const auto result = [&](int y) { return AddBytes(call.pDst, std::ptrdiff_t{y} * call.dstStep); };
  const auto finish = [&](int y, int begin) {
    const int end = length - length % groupSize(call.ppSrc + y, result(y));
    sums.WriteShort(call.ppSrc + y, result(y), begin, end);
    sums.WriteLong(call.ppSrc + y, result(y), end, length);
  };

  int y = 0;
  for (; y + 2 <= call.roiSize.height; y += 2) {
    const int both = length - length % 16;
    sums.WriteTwoShort(call.ppSrc + y, result(y), result(y + 1), both);
    finish(y, both);
    finish(y + 1, both);
  }
  if (y < call.roiSize.height) finish(y, 0);
  return StatusOk;
}

template <int kSize>
Status Filter(const Call& call) {
  return FilterGroups<kSize>(call, GroupSize<kSize>);
}

constexpr auto ColumnPipelineKernel3_Low_16s = Filter<3>;
constexpr auto ColumnPipelineKernel5_Low_16s = Filter<5>;
constexpr auto ColumnPipelineKernelGeneral_Low_16s = Filter<kAnySize>;

Status ColumnPipelineKernelSym5Div16_Low_16s(const Call& call) {
  return FilterGroups<5>(call, [](auto...) { return 1; });
}

Status ColumnPipelineSelectLow5(const Call& call) {
  const std::int16_t* const taps = call.pKernel;
  const bool symmetric = taps[0] == taps[4] && taps[1] == taps[3];
  return symmetric && call.divisor == 16 && call.roiSize.height >= 3 ? ColumnPipelineKernelSym5Div16_Low_16s(call)
                                                                     : ColumnPipelineKernel5_Low_16s(call);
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
