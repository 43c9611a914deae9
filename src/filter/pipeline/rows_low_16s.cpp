// Rows of 16-bit elements, by the fast arithmetic of low_16s.h.
//
// A run of columns is summed in 16 bits, and the others in 32. The run is that of the outputs whose window lies in the
// row. Only for a symmetric kernel of 5 taps with divisor 16 it may start at column 0 and be a multiple of 8 long.
#include <algorithm>

#include "filter/pipeline/low_16s.h"
#include "filter/pipeline/row_filter.h"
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
  const int width = call.roiSize.width;
  Columns inShort = {call.xAnchor, call.xAnchor + std::max(width - call.kernelSize + 1, 0)};
  if (kChannels == 1 && kSize == 5 && call.borderType == BorderReplicate && call.xAnchor == 2 &&
      IsSymmetric(call.pKernel, 5) && width >= 11 && call.divisor == 16)
    inShort = {0, (width - 2) / 8 * 8};
  return FilterRows<kChannels>(call, Sums<kChannels, kSize>(call, inShort));
}

}  // namespace
}  // namespace ryxcv

ROW_FILTER(ryxiFilterRowBorderPipeline_Low_16s_C1R, std::int16_t, std::int16_t, 1, std::int16_t, &borderValue, Divisor,
           divisor)
ROW_FILTER(ryxiFilterRowBorderPipeline_Low_16s_C3R, std::int16_t, std::int16_t, 3, const std::int16_t*, borderValue,
           Divisor, divisor)
