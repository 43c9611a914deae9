// Columns of 16-bit elements to 8s, 8u and 16s.
//
// The taps are scaled by the reciprocal of the divisor and then summed, and outputs go to nearest. A row of 8s or 16s
// is done so in whole groups of 4 to 16 elements. The rest of the row is summed with whole taps, then scaled, and
// truncated: sums of 3 with divisor 2 give 2 2 2 … 2 1 1 1.
#include <array>
#include <bit>
#include <type_traits>

#include "core/memory.h"
#include "filter/integer_sums.h"
#include "filter/pipeline/column_filter.h"
#include "filter/sums.h"
#include "filter/taps.h"
#include "filter/write_outputs.h"
#include "ryxcv/filter_pipeline.h"

namespace ryxcv {
namespace {

template <class Result>
using Call = ColumnCall<std::int16_t, Result>;
using Rows = const std::int16_t* const*;

template <class Result, int kSize>
class Sums {
 public:
  explicit Sums(const Call<Result>& call)
      : taps_(call.pKernel, call.kernelSize),
        reciprocal_(1.0f / static_cast<float>(call.divisor)),
        floatRows_(reinterpret_cast<float*>(AlignUp(call.pBuffer, 16))) {
    // Under small taps and a power of two, no float rounds before the end, in whatever order they are added.
    exact_ = call.divisor > 0 && std::has_single_bit(static_cast<unsigned>(call.divisor)) &&
             32768 * SumOfMagnitudes(taps_, taps_.size()) <= kLargestExactFloat;
  }

  void Row(Rows firstRow, Result* result, int length, int y) const {
    const Taps taps = taps_;
    const Taps<const std::int16_t*, kSize> rows(firstRow, taps.size());  // copied like the taps
    const float scale = reciprocal_;
    const int grouped = length - length % GroupSize(firstRow, result, y);
    const int rounded = std::is_same_v<Result, std::uint8_t> ? length : grouped;

    if (exact_)
      WriteIntegerSums(rows, taps, result, 0, rounded, scale);
    else if constexpr (kSize == 3)
      WriteThree(Converted(firstRow, length, y), result, y == 0 ? 0 : grouped, rounded);
    else
      WriteOutputs<Rounding::Nearest>(rows, result, 0, rounded, [=](auto element) {
        const auto product = [&](int i) { return element(i) * (static_cast<float>(taps[i]) * scale); };
        if constexpr (kSize == 5)
          return Split<decltype(product(0))>(product);
        else
          return AddAscending(product(0), 1, taps.size(), product);
      });

    WriteOutputs<Rounding::Truncate>(rows, result, rounded, length, [=](auto element) {
      const auto product = [&](int i) { return element(i) * static_cast<float>(taps[i]); };
      return AddAscending(product(0), 1, taps.size(), product) * scale;
    });
  }

 private:
  static int GroupSize(Rows rows, const Result* result, int y) {
    if (kSize == 3) return y == 0 ? 4 : 8;
    if (kSize != 5) return 16;
    return AnyRowUnaligned16(rows, 5) || (sizeof(Result) == 2 && AnyRowUnaligned16(&result, 1)) ? 4 : 8;
  }

  // Three taps need each source row three times. It is converted once, over the row that is no longer needed.
  std::array<const float*, 3> Converted(Rows rows, int length, int y) const {
    std::array<const float*, 3> floats;
    for (int i = 0; i < 3; ++i) {
      float* const row = floatRows_ + (y + i) % 3 * std::ptrdiff_t{length};
      if (i == 2 || y == 0)
        WriteOutputs<Rounding::Nearest>(rows + i, row, 0, length, [](auto element) { return element(0); });
      floats[i] = row;
    }
    return floats;
  }

  // Under equal outer taps, the elements before `paired` are added before they are multiplied.
  void WriteThree(const std::array<const float*, 3>& rows, Result* result, int paired, int end) const {
    const float scale = reciprocal_;
    const float a = static_cast<float>(taps_[0]) * scale, b = static_cast<float>(taps_[1]) * scale,
                c = static_cast<float>(taps_[2]) * scale;
    if (taps_[0] != taps_[2]) paired = 0;
    WriteOutputs<Rounding::Nearest>(rows, result, 0, paired,
                                    [=](auto element) { return element(1) * b + (element(0) + element(2)) * a; });
    WriteOutputs<Rounding::Nearest>(rows, result, paired, end,
                                    [=](auto element) { return (element(0) * a + element(1) * b) + element(2) * c; });
  }

  Taps<std::int16_t, kSize> taps_;
  float reciprocal_;
  float* floatRows_;
  bool exact_;
};

template <class Result, int kSize>
Status Filter(const Call<Result>& call) {
  return FilterColumns(call, Sums<Result, kSize>(call));
}

template <class Result>
Status FilterAnySize(const Call<Result>& call) {
  return WithCommonSizes(call.kernelSize, [&](auto size) { return Filter<Result, size>(call); });
}

constexpr auto ColumnPipelineKernel3_16s8s = Filter<std::int8_t, 3>;
constexpr auto ColumnPipelineKernel5_16s8s = Filter<std::int8_t, 5>;
constexpr auto ColumnPipelineKernelGeneral_16s8s = FilterAnySize<std::int8_t>;
constexpr auto ColumnPipelineKernel3_16s8u = Filter<std::uint8_t, 3>;
constexpr auto ColumnPipelineKernel5_16s8u = Filter<std::uint8_t, 5>;
constexpr auto ColumnPipelineKernelGeneral_16s8u = FilterAnySize<std::uint8_t>;
constexpr auto ColumnPipelineKernel3_16s = Filter<std::int16_t, 3>;
constexpr auto ColumnPipelineKernel5_16s = Filter<std::int16_t, 5>;
constexpr auto ColumnPipelineKernelGeneral_16s = FilterAnySize<std::int16_t>;

Status Filter_16s8s(const Call<std::int8_t>& call) {
  return CheckAndFilter(call,
                        {ColumnPipelineKernel3_16s8s, ColumnPipelineKernel5_16s8s, ColumnPipelineKernelGeneral_16s8s});
}
Status Filter_16s8u(const Call<std::uint8_t>& call) {
  return CheckAndFilter(call,
                        {ColumnPipelineKernel3_16s8u, ColumnPipelineKernel5_16s8u, ColumnPipelineKernelGeneral_16s8u});
}
Status Filter_16s(const Call<std::int16_t>& call) {
  return CheckAndFilter(call, {ColumnPipelineKernel3_16s, ColumnPipelineKernel5_16s, ColumnPipelineKernelGeneral_16s});
}

}  // namespace
}  // namespace ryxcv

Status RYXCV_CALL ryxiFilterColumnPipeline_16s8s_C1R(const std::int16_t* const* ppSrc, std::int8_t* pDst, int dstStep,
                                                     ImageSize roiSize, const std::int16_t* pKernel, int kernelSize,
                                                     int divisor, std::uint8_t* pBuffer) {
  return ryxcv::Filter_16s8s({ppSrc, pDst, dstStep, roiSize, pKernel, kernelSize, divisor, pBuffer, 1});
}
Status RYXCV_CALL ryxiFilterColumnPipeline_16s8s_C3R(const std::int16_t* const* ppSrc, std::int8_t* pDst, int dstStep,
                                                     ImageSize roiSize, const std::int16_t* pKernel, int kernelSize,
                                                     int divisor, std::uint8_t* pBuffer) {
  return ryxcv::Filter_16s8s({ppSrc, pDst, dstStep, roiSize, pKernel, kernelSize, divisor, pBuffer, 3});
}
Status RYXCV_CALL ryxiFilterColumnPipeline_16s8u_C1R(const std::int16_t* const* ppSrc, std::uint8_t* pDst, int dstStep,
                                                     ImageSize roiSize, const std::int16_t* pKernel, int kernelSize,
                                                     int divisor, std::uint8_t* pBuffer) {
  return ryxcv::Filter_16s8u({ppSrc, pDst, dstStep, roiSize, pKernel, kernelSize, divisor, pBuffer, 1});
}
Status RYXCV_CALL ryxiFilterColumnPipeline_16s8u_C3R(const std::int16_t* const* ppSrc, std::uint8_t* pDst, int dstStep,
                                                     ImageSize roiSize, const std::int16_t* pKernel, int kernelSize,
                                                     int divisor, std::uint8_t* pBuffer) {
  return ryxcv::Filter_16s8u({ppSrc, pDst, dstStep, roiSize, pKernel, kernelSize, divisor, pBuffer, 3});
}
Status RYXCV_CALL ryxiFilterColumnPipeline_16s_C1R(const std::int16_t* const* ppSrc, std::int16_t* pDst, int dstStep,
                                                   ImageSize roiSize, const std::int16_t* pKernel, int kernelSize,
                                                   int divisor, std::uint8_t* pBuffer) {
  return ryxcv::Filter_16s({ppSrc, pDst, dstStep, roiSize, pKernel, kernelSize, divisor, pBuffer, 1});
}
Status RYXCV_CALL ryxiFilterColumnPipeline_16s_C3R(const std::int16_t* const* ppSrc, std::int16_t* pDst, int dstStep,
                                                   ImageSize roiSize, const std::int16_t* pKernel, int kernelSize,
                                                   int divisor, std::uint8_t* pBuffer) {
  return ryxcv::Filter_16s({ppSrc, pDst, dstStep, roiSize, pKernel, kernelSize, divisor, pBuffer, 3});
}
