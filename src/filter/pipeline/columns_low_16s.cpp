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

// Rows are summed in 16 bits in groups of so many elements.
template <int kSize>
int GroupSize(const Call& call, std::ptrdiff_t y, const std::int16_t* result) {
  if (kSize == 5 && IsSymmetric(call.pKernel, 5) && call.divisor == 16 && call.roiSize.height >= 3) return 1;
  const bool aligned = !AnyRowUnaligned16(call.ppSrc + y, kSize) && !AnyRowUnaligned16(&result, 1);
  return (kSize == 3 || kSize == 5) && !aligned ? 8 : 16;
}

template <int kSize>
Status Filter(const Call& call) {
  const LowSums<kSize> sums(call.pKernel, call.kernelSize, call.divisor);
  const int length = call.roiSize.width * call.channels;
  const auto result = [&](std::ptrdiff_t y) { return AddBytes(call.pDst, y * call.dstStep); };
  const auto finish = [&](std::ptrdiff_t y, int begin) {
    const int end = length - length % GroupSize<kSize>(call, y, result(y));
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

}  // namespace
}  // namespace ryxcv

COLUMN_FILTER(ryxiFilterColumnPipeline_Low_16s_C1R, std::int16_t, std::int16_t, 1, divisor)
COLUMN_FILTER(ryxiFilterColumnPipeline_Low_16s_C3R, std::int16_t, std::int16_t, 3, divisor)
