// Rows of 8-bit pixels to 16 bits. Sums are exact; only their division by the divisor rounds.
//
// Outputs whose window lies in the row go to nearest, the others are truncated: a row of ones under 1 1 1 with divisor
// 2 gives 1 2 2 … 2 1. With three channels and other than 3 or 5 taps, up to three windows in the row are truncated,
// too.
#include <bit>

#include "filter/integer_sums.h"
#include "filter/pipeline/row_filter.h"
#include "filter/taps.h"
#include "ryxcv/filter_pipeline.h"

namespace ryxcv {
namespace {

using Call = RowCall<std::uint8_t, std::int16_t>;

// Divides by 2^shift, to nearest and to even where two are as near: 6 / 4 is 2, and so is 10 / 4.
struct ShiftToNearest {
  int shift;  // at least 1

  __m128i operator()(__m128i sums) const {
    const __m128i odd = _mm_and_si128(_mm_srai_epi16(sums, shift), _mm_set1_epi16(1));
    const __m128i almostHalf = _mm_set1_epi16(static_cast<std::int16_t>((1 << (shift - 1)) - 1));
    return _mm_srai_epi16(_mm_add_epi16(_mm_add_epi16(sums, almostHalf), odd), shift);
  }
  std::int16_t operator()(std::int16_t sum) const {
    return static_cast<std::int16_t>((sum + (1 << (shift - 1)) - 1 + (sum >> shift & 1)) >> shift);
  }
};

template <int kChannels, int kSize>
class Sums {
 public:
  explicit Sums(const Call& call)
      : taps_(call.pKernel, call.kernelSize), reciprocal_(1.0f / static_cast<float>(call.divisor)) {
    const std::int64_t largest = 255 * SumOfMagnitudes(taps_, taps_.size());
    fit16_ = call.divisor > 0 && std::has_single_bit(static_cast<unsigned>(call.divisor)) &&
             largest + call.divisor / 2 <= INT16_MAX;
    shift_ = std::countr_zero(static_cast<unsigned>(call.divisor));
    fit32_ = largest <= 0x7FFFFF80;  // the largest float that a 32-bit integer can hold
  }

  std::int16_t End(const std::uint8_t* window, int) const { return One<Rounding::Truncate>(window); }

  [[gnu::flatten]] void Inner(const std::uint8_t* row, std::int16_t* result, int count) const {
    // With three channels, kernels of other than 3 or 5 taps make whole groups of four pixels, and truncate the rest.
    constexpr bool kInGroups = kChannels == 3 && kSize != 3 && kSize != 5;
    const std::ptrdiff_t rounded = std::ptrdiff_t{kInGroups ? count / 4 * 4 : count} * kChannels;
    const std::ptrdiff_t end = std::ptrdiff_t{count} * kChannels;

    const MovedRow<std::uint8_t> rows{row, kChannels};
    const Taps taps = taps_;
    const auto writeShort = [=](auto divide) {
      ForShortSums<kSize == kAnySize ? 4 : 1>(rows, taps, taps.size(), 0, rounded, [=](auto sums, std::ptrdiff_t x) {
        sums = divide(sums);
        std::memcpy(result + x, &sums, sizeof(sums));
      });
    };
    if (fit16_ && shift_ == 0) {
      writeShort([](auto sums) { return sums; });
    } else if (fit16_) {
      writeShort(ShiftToNearest{shift_});
    } else if (fit32_) {
      WriteIntegerSums(rows, taps, result, 0, rounded, reciprocal_);
    } else {
      for (std::ptrdiff_t x = 0; x < rounded; ++x) result[x] = One<Rounding::Nearest>(row + x);
    }
    for (std::ptrdiff_t x = rounded; x < end; ++x) result[x] = One<Rounding::Truncate>(row + x);
  }

 private:
  template <Rounding kRounding>
  [[gnu::noinline]] std::int16_t One(const std::uint8_t* window) const {
    std::int64_t sum = 0;
    for (int i = 0; i < taps_.size(); ++i) sum += std::int32_t{taps_[i]} * window[i * kChannels];
    return ToElement<std::int16_t, kRounding>(static_cast<float>(sum) * reciprocal_);
  }

  Taps<std::int16_t, kSize> taps_;
  float reciprocal_;
  int shift_;
  bool fit16_, fit32_;
};

template <int kChannels, int kSize>
Status Filter(const Call& call) {
  return FilterRows<kChannels>(call, Sums<kChannels, kSize>(call));
}

}  // namespace
}  // namespace ryxcv

ROW_FILTER(ryxiFilterRowBorderPipeline_8u16s_C1R, std::uint8_t, std::int16_t, 1, std::uint8_t, &borderValue, Border,
           divisor)
ROW_FILTER(ryxiFilterRowBorderPipeline_8u16s_C3R, std::uint8_t, std::int16_t, 3, const std::uint8_t*, borderValue,
           Divisor, divisor)
