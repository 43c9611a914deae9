// Rows of unsigned 16-bit elements.
//
// All outputs go to nearest, except that with one channel and other than 3 or 5 taps those whose window leaves the row
// are truncated. Outputs differ in the order in which their products are added, which shows once sums pass 2^24.
#include "filter/integer_sums.h"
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

template <int kChannels, int kSize>
class Sums {
 public:
  explicit Sums(const Call& call)
      : taps_(call.pKernel, call.kernelSize),
        floatTaps_(ScaledTaps<kChannels, kSize>(call, 1)),
        reciprocal_(1.0f / static_cast<float>(call.divisor)),
        exact_(65535 * SumOfMagnitudes(taps_, taps_.size()) <= kLargestExactFloat) {}

  std::uint16_t End(const std::uint16_t* window, int) const {
    constexpr bool general = kSize == kAnySize;
    const auto product = [&](int i) { return static_cast<float>(window[i * kChannels]) * floatTaps_[i]; };
    const float sum = general && kChannels == 3 ? kLanes<4>(taps_.size(), product) : kAscending(taps_.size(), product);
    return ToElement < std::uint16_t,
           general && kChannels == 1 ? Rounding::Truncate : Rounding::Nearest > (sum * reciprocal_);
  }

  void Inner(const std::uint16_t* row, std::uint16_t* result, int count) const {
    if (exact_) {
      Unrolled(taps_, [=, scale = reciprocal_](auto taps) {
        ForIntegerSums(Row{row, kChannels}, taps, taps.size(), 0, std::ptrdiff_t{count} * kChannels,
                       [=](auto sums, std::ptrdiff_t x) { StoreScaled(sums, scale, result + x); });
      });
    } else if constexpr (kSize == kAnySize && kChannels == 1) {
      RowPipelineRowKernelGeneral_16u_C1(row, result, count);
    } else if constexpr (kSize == kAnySize) {
      // Groups of four pixels, of which the first one starts at a multiple of 16 bytes.
      const auto address = reinterpret_cast<std::uintptr_t>(result);
      const int first = address % 2 == 0 ? static_cast<int>(address / 2 * 5 % 8) : count;
      const int begin = std::min(first, count), end = begin + std::max(count - 1 - begin, 0) / 4 * 4;
      Write(row, result, 0, begin, kLanes<4>);
      Write(row, result, begin, end, kAscending);
      Write(row, result, end, count, kLanes<4>);
    } else {
      const int split = kSize == 5 && kChannels == 1 ? count / 4 * 4 : 0;
      if constexpr (kSize == 5) Write(row, result, 0, split, kSplit);
      Write(row, result, split, count, kAscending);
    }
  }

 private:
  using Row = MovedRow<std::uint16_t>;

  void RowPipelineRowKernelGeneral_16u_C1(const std::uint16_t* row, std::uint16_t* result, int count) const {
    const int blocks = (count - 1) / 8 * 8;
    Write(row, result, 0, blocks, kBySixes);
    if (taps_.size() < 8)
      Write(row, result, blocks, count, kAscending);
    else
      Write(row, result, blocks, count, kLanes<8>);
  }

  // Writes pixels begin … end-1.
  template <class Order>
  void Write(const std::uint16_t* row, std::uint16_t* result, int begin, int end, Order order) const {
    Unrolled(floatTaps_, [=, scale = reciprocal_](auto taps) {
      WriteOutputs<Rounding::Nearest>(
          Row{row, kChannels}, result, std::ptrdiff_t{begin} * kChannels, std::ptrdiff_t{end} * kChannels,
          [=](auto element) { return order(taps.size(), [&](int i) { return element(i) * taps[i]; }) * scale; });
    });
  }

  Taps<std::uint16_t, kSize> taps_;
  Taps<float, kSize> floatTaps_;
  float reciprocal_;
  bool exact_;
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
