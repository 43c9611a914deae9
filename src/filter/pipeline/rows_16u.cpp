// Rows of unsigned 16-bit elements.
//
// All outputs go to nearest, except that with one channel and other than 3 or 5 taps those whose window leaves the row
// are truncated. Outputs differ in the order in which their products are added, which shows once sums pass 2^24.
#include "filter/pipeline/row_filter.h"
#include "filter/pipeline/taps.h"
#include "filter/sums.h"
#include "filter/write_outputs.h"
#include "ryxcv/filter_pipeline.h"

namespace ryxcv {
namespace {

using Call = RowCall<std::uint16_t, std::uint16_t>;

// The orders. `product(i)` is tap i times what it meets.
constexpr auto kAscending = [](int taps, auto product) { return AddAscending(product(0), 1, taps, product); };
constexpr auto kSplit = [](int, auto product) { return Split<decltype(product(0))>(product); };
constexpr auto kBySixes = [](int taps, auto product) { return BySixes<decltype(product(0))>(taps, product); };
template <int N>
constexpr auto kLanes = [](int taps, auto product) { return Lanes<decltype(product(0)), N>(taps, product); };

// The outputs of a row whose windows lie in it.
template <int kChannels, int kSize>
struct Outputs {
  MovedRow<std::uint16_t> row;
  std::uint16_t* result;
  Taps<float, kSize> taps;
  float reciprocal;

  // Writes pixels begin … end-1.
  template <class Order>
  void Write(int begin, int end, Order order) const {
    WriteOutputs<Rounding::Nearest>(row, result, std::ptrdiff_t{begin} * kChannels, std::ptrdiff_t{end} * kChannels,
                                    [order, taps = taps, scale = reciprocal](auto element) {
                                      return order(taps.size(), [&](int i) { return element(i) * taps[i]; }) * scale;
                                    });
  }
};

template <int kChannels, int kSize>
class Sums {
 public:
  explicit Sums(const Call& call)
      : taps_(ScaledTaps<kChannels, kSize>(call, 1)), reciprocal_(1.0f / static_cast<float>(call.divisor)) {}

  std::uint16_t End(const std::uint16_t* window, int) const {
    const auto product = [&](int i) { return static_cast<float>(window[i * kChannels]) * taps_[i]; };
    const auto sum = [&](auto order) { return order(taps_.size(), product) * reciprocal_; };
    if constexpr (kSize != kAnySize)
      return ToElement<std::uint16_t, Rounding::Nearest>(sum(kAscending));
    else if constexpr (kChannels == 1)
      return ToElement<std::uint16_t, Rounding::Truncate>(sum(kAscending));
    else
      return ToElement<std::uint16_t, Rounding::Nearest>(sum(kLanes<4>));
  }

  void Inner(const std::uint16_t* row, std::uint16_t* result, int count) const {
    const Outputs<kChannels, kSize> outputs = {{row, kChannels}, result, taps_, reciprocal_};
    if constexpr (kSize == 5 && kChannels == 1) {
      const int grouped = count / 4 * 4;
      outputs.Write(0, grouped, kSplit);
      outputs.Write(grouped, count, kAscending);
    } else if constexpr (kSize != kAnySize) {
      outputs.Write(0, count, kAscending);
    } else if constexpr (kChannels == 1) {
      RowPipelineRowKernelGeneral_16u_C1(outputs, count);
    } else {
      // Groups of four pixels, of which the first one starts at a multiple of 16 bytes.
      const auto address = reinterpret_cast<std::uintptr_t>(result);
      const int first = address % 2 == 0 ? static_cast<int>(address / 2 * 5 % 8) : count;
      const int begin = std::min(first, count), end = begin + std::max(count - 1 - begin, 0) / 4 * 4;
      outputs.Write(0, begin, kLanes<4>);
      outputs.Write(begin, end, kAscending);
      outputs.Write(end, count, kLanes<4>);
    }
  }

 private:
  static void RowPipelineRowKernelGeneral_16u_C1(const Outputs<1, kAnySize>& outputs, int count) {
    const int blocks = (count - 1) / 8 * 8;
    outputs.Write(0, blocks, kBySixes);
    if (outputs.taps.size() < 8)
      outputs.Write(blocks, count, kAscending);
    else
      outputs.Write(blocks, count, kLanes<8>);
  }

  Taps<float, kSize> taps_;
  float reciprocal_;
};

template <int kChannels, int kSize>
Status Filter(const Call& call) {
  return FilterRows<kChannels>(call, Sums<kChannels, kSize>(call));
}

constexpr auto RowPipelineDriver3_16u_C1 = Filter<1, 3>;
constexpr auto RowPipelineDriver5_16u_C1 = Filter<1, 5>;
constexpr auto RowPipelineDriverGeneral_16u_C1 = Filter<1, kAnySize>;
constexpr FilterBySize<Call> RowPipelineSelect_16u_C1 = {RowPipelineDriver3_16u_C1, RowPipelineDriver5_16u_C1,
                                                         RowPipelineDriverGeneral_16u_C1};

constexpr auto RowPipelineDriver3_16u_C3 = Filter<3, 3>;
constexpr auto RowPipelineDriver5_16u_C3 = Filter<3, 5>;
constexpr auto RowPipelineDriverGeneral_16u_C3 = Filter<3, kAnySize>;
constexpr FilterBySize<Call> RowPipelineSelect_16u_C3 = {RowPipelineDriver3_16u_C3, RowPipelineDriver5_16u_C3,
                                                         RowPipelineDriverGeneral_16u_C3};

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiFilterRowBorderPipeline_16u_C1R(const std::uint16_t* pSrc, int srcStep,
                                                      std::uint16_t* const* ppDst, ImageSize roiSize,
                                                      const std::uint16_t* pKernel, int kernelSize, int xAnchor,
                                                      BorderType borderType, std::uint16_t borderValue, int divisor,
                                                      std::uint8_t* pBuffer) {
  return CheckAndFilter<1, std::uint16_t, std::uint16_t>(
      {pSrc, srcStep, ppDst, roiSize, pKernel, kernelSize, xAnchor, borderType, &borderValue, divisor, pBuffer},
      divisor > 0, First::Divisor, RowPipelineSelect_16u_C1);
}

Status RYXCV_CALL ryxiFilterRowBorderPipeline_16u_C3R(const std::uint16_t* pSrc, int srcStep,
                                                      std::uint16_t* const* ppDst, ImageSize roiSize,
                                                      const std::uint16_t* pKernel, int kernelSize, int xAnchor,
                                                      BorderType borderType, const std::uint16_t* borderValue,
                                                      int divisor, std::uint8_t* pBuffer) {
  return CheckAndFilter<3, std::uint16_t, std::uint16_t>(
      {pSrc, srcStep, ppDst, roiSize, pKernel, kernelSize, xAnchor, borderType, borderValue, divisor, pBuffer},
      divisor > 0, First::Divisor, RowPipelineSelect_16u_C3);
}
