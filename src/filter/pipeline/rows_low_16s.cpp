// Rows of 16-bit elements, by the fast arithmetic of low_16s.h.
//
// A run of columns is summed in 16 bits, and the others in 32. The run is that of the outputs whose window lies in the
// row. Only for a symmetric kernel of 5 taps with divisor 16 it may start at column 0 and be a multiple of 8 long (see
// RowPipelineSelectLow5_C1).
#include <algorithm>

#include "filter/pipeline/low_16s.h"
#include "filter/pipeline/row_filter.h"
#include "filter/taps.h"
#include "ryxcv/filter_pipeline.h"

namespace ryxcv {
namespace {

using Call = RowCall<std::int16_t, std::int16_t>;

struct Columns {
  int begin, end;
};

template <int kChannels, int kSize>
class Sums {
 public:
  Sums(const Call& call, Columns inShort)
      : sums_(call.pKernel, call.kernelSize, call.divisor), firstInner_(call.xAnchor), short_(inShort) {}

  std::int16_t End(const std::int16_t* window, int x) const {
    const MovedRow<std::int16_t> rows{window, kChannels};
    return x >= short_.begin && x < short_.end ? sums_.Short(rows, 0) : sums_.Long(rows, 0);
  }

  void Inner(const std::int16_t* row, std::int16_t* result, int count) const {
    const MovedRow<std::int16_t> rows{row, kChannels};
    const std::ptrdiff_t inShort = std::ptrdiff_t{short_.end - firstInner_} * kChannels;
    sums_.WriteShort(rows, result, 0, inShort);
    sums_.WriteLong(rows, result, inShort, std::ptrdiff_t{count} * kChannels);
  }

 private:
  LowSums<kSize> sums_;
  int firstInner_;
  Columns short_;
};

template <int kChannels, int kSize>
Status Filter(const Call& call) {
  const int end = call.xAnchor + std::max(call.roiSize.width - call.kernelSize + 1, 0);
  return FilterRows<kChannels>(call, Sums<kChannels, kSize>(call, {call.xAnchor, end}));
}

template <int kChannels>
Status FilterAnySize(const Call& call) {
  return WithCommonSizes(call.kernelSize, [&](auto size) { return Filter<kChannels, size>(call); });
}

constexpr auto RowPipelineDriver3_Low_16s_C1 = Filter<1, 3>;
constexpr auto RowPipelineDriver5_Low_16s_C1 = Filter<1, 5>;
constexpr auto RowPipelineDriverGeneral_Low_16s_C1 = FilterAnySize<1>;
constexpr auto RowPipelineDriver3_Low_16s_C3 = Filter<3, 3>;
constexpr auto RowPipelineDriver5_Low_16s_C3 = Filter<3, 5>;
constexpr auto RowPipelineDriverGeneral_Low_16s_C3 = FilterAnySize<3>;

Status RowPipelineSym5Div16_Low_16s_C1(const Call& call) {
  return FilterRows<1>(call, Sums<1, 5>(call, {0, (call.roiSize.width - 2) / 8 * 8}));
}

Status RowPipelineSelectLow5_C1(const Call& call) {
  const bool sym5Div16 = call.borderType == BorderReplicate && call.xAnchor == 2 && IsSymmetric(call.pKernel, 5) &&
                         call.roiSize.width >= 11 && call.divisor == 16;
  return sym5Div16 ? RowPipelineSym5Div16_Low_16s_C1(call) : RowPipelineDriver5_Low_16s_C1(call);
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiFilterRowBorderPipeline_Low_16s_C1R(const std::int16_t* pSrc, int srcStep,
                                                          std::int16_t* const* ppDst, ImageSize roiSize,
                                                          const std::int16_t* pKernel, int kernelSize, int xAnchor,
                                                          BorderType borderType, std::int16_t borderValue, int divisor,
                                                          std::uint8_t* pBuffer) {
  return CheckAndFilter<1, std::int16_t, std::int16_t>(
      {pSrc, srcStep, ppDst, roiSize, pKernel, kernelSize, xAnchor, borderType, &borderValue, divisor, pBuffer},
      divisor != 0, First::Divisor,
      {RowPipelineDriver3_Low_16s_C1, RowPipelineSelectLow5_C1, RowPipelineDriverGeneral_Low_16s_C1});
}

Status RYXCV_CALL ryxiFilterRowBorderPipeline_Low_16s_C3R(const std::int16_t* pSrc, int srcStep,
                                                          std::int16_t* const* ppDst, ImageSize roiSize,
                                                          const std::int16_t* pKernel, int kernelSize, int xAnchor,
                                                          BorderType borderType, const std::int16_t* borderValue,
                                                          int divisor, std::uint8_t* pBuffer) {
  return CheckAndFilter<3, std::int16_t, std::int16_t>(
      {pSrc, srcStep, ppDst, roiSize, pKernel, kernelSize, xAnchor, borderType, borderValue, divisor, pBuffer},
      divisor != 0, First::Divisor,
      {RowPipelineDriver3_Low_16s_C3, RowPipelineDriver5_Low_16s_C3, RowPipelineDriverGeneral_Low_16s_C3});
}
