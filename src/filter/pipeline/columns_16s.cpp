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
             FloatsHoldSums<std::int16_t>(taps_, taps_.size());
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
          return kSplit(product);
        else
          return AddAscending(product(0), 1, taps.size(), product);
      });

    WriteOutputs<Rounding::Truncate>(rows, result, rounded, length, [=](auto element) {
      return kAscending(Products{element, taps}) * scale;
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

template <int kSize, class Result>
Status Filter(const Call<Result>& call) {
  return FilterColumns(call, Sums<Result, kSize>(call));
}

}  // namespace
}  // namespace ryxcv

COLUMN_FILTER(ryxiFilterColumnPipeline_16s8s_C1R, std::int16_t, std::int8_t, 1, divisor)
COLUMN_FILTER(ryxiFilterColumnPipeline_16s8s_C3R, std::int16_t, std::int8_t, 3, divisor)
COLUMN_FILTER(ryxiFilterColumnPipeline_16s8u_C1R, std::int16_t, std::uint8_t, 1, divisor)
COLUMN_FILTER(ryxiFilterColumnPipeline_16s8u_C3R, std::int16_t, std::uint8_t, 3, divisor)
COLUMN_FILTER(ryxiFilterColumnPipeline_16s_C1R, std::int16_t, std::int16_t, 1, divisor)
COLUMN_FILTER(ryxiFilterColumnPipeline_16s_C3R, std::int16_t, std::int16_t, 3, divisor)
