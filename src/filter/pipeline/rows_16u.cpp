// Rows of unsigned 16-bit elements.
//
// All outputs go to nearest, except that with one channel and other than 3 or 5 taps those whose window leaves the row
// are truncated. Outputs differ in the order in which their products are added, which shows once sums pass 2^24.
#include <algorithm>

#include "filter/integer_sums.h"
#include "filter/pipeline/float_sums.h"
#include "filter/pipeline/row_filter.h"
#include "ryxcv/filter_pipeline.h"

namespace ryxcv {
namespace {

using Call = RowCall<std::uint16_t, std::uint16_t>;
using Row = MovedRow<std::uint16_t>;

template <int kChannels, int kSize>
class Sums {
 public:
  explicit Sums(const Call& call)
      : taps_(call.pKernel, call.kernelSize),
        floatTaps_(ScaledTaps<kChannels, kSize>(call, 1)),
        reciprocal_(1.0f / static_cast<float>(call.divisor)),
        exact_(FloatsHoldSums<std::uint16_t>(taps_, taps_.size())) {}

  [[gnu::noinline]] std::uint16_t End(const std::uint16_t* window, int) const {
    const Products p{[=](int i) { return static_cast<float>(window[i * kChannels]); }, floatTaps_};
    if constexpr (kFewTaps)
      return ToElement<std::uint16_t, Rounding::Nearest>(kAscending(p) * reciprocal_);
    else if constexpr (kChannels == 1)
      return ToElement<std::uint16_t, Rounding::Truncate>(kAscending(p) * reciprocal_);
    else
      return ToElement<std::uint16_t, Rounding::Nearest>(kLanes<4>(p) * reciprocal_);
  }

  [[gnu::flatten]] void Inner(const std::uint16_t* row, std::uint16_t* result, int count) const {
    if (exact_) {
      WriteIntegerSums(Row{row, kChannels}, Taps(taps_), result, 0, std::ptrdiff_t{count} * kChannels, reciprocal_);
    } else if constexpr (kFewTaps) {
      const int split = kSize == 5 && kChannels == 1 ? count / 4 * 4 : 0;
      if constexpr (kSize == 5) Write(row, result, 0, split, kSplit);
      Write(row, result, split, count, kAscending);
    } else if constexpr (kChannels == 1) {
      RowPipelineRowKernelGeneral_16u_C1(row, result, count);
    } else {
      // Groups of four pixels that start at a multiple of 16 bytes are added in order, but never the last pixel.
      const int begin = FirstAligned16(result, 3 * sizeof(*result), count);
      const int end = begin + std::max(count - 1 - begin, 0) / 4 * 4;
      Write(row, result, 0, begin, kLanes<4>);
      Write(row, result, begin, end, kAscending);
      Write(row, result, end, count, kLanes<4>);
    }
  }

 private:
  static constexpr bool kFewTaps = kSize == 3 || kSize == 5;

  void RowPipelineRowKernelGeneral_16u_C1(const std::uint16_t* row, std::uint16_t* result, int count) const {
    const int inSixes = (count - 1) / 8 * 8;
    Write(row, result, 0, inSixes, kBySixes);
    if (taps_.size() < 8)
      Write(row, result, inSixes, count, kAscending);
    else
      Write(row, result, inSixes, count, kLanes<8>);
  }

  // Writes pixels begin … end-1.
  template <class Order>
  void Write(const std::uint16_t* row, std::uint16_t* result, int begin, int end, Order order) const {
    WriteSums(Row{row, kChannels}, floatTaps_, result, std::ptrdiff_t{begin} * kChannels,
              std::ptrdiff_t{end} * kChannels, [=, scale = reciprocal_](auto p) { return order(p) * scale; });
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

}  // namespace
}  // namespace ryxcv

ROW_FILTER(ryxiFilterRowBorderPipeline_16u_C1R, std::uint16_t, std::uint16_t, 1, std::uint16_t, &borderValue, Divisor,
           divisor)
ROW_FILTER(ryxiFilterRowBorderPipeline_16u_C3R, std::uint16_t, std::uint16_t, 3, const std::uint16_t*, borderValue,
           Divisor, divisor)
