// Rows of 16-bit elements.
//
// Most outputs go to nearest. Those whose window leaves the row are truncated, and with three channels the last one to
// four others are as well. A row of ones under 1 1 1 with divisor 2 gives
//
//   one channel      1 2 2 2 2 2 2 2 2 2 2 1
//   three channels   1 2 2 2 2 2 2 2 2 1 1 1
//
// With one channel and other than 3 or 5 taps, 16 windows in the row or fewer are all truncated.
#include <algorithm>
#include <bit>

#include "filter/integer_sums.h"
#include "filter/pipeline/float_sums.h"
#include "filter/pipeline/row_filter.h"
#include "ryxcv/filter_pipeline.h"

namespace ryxcv {
namespace {

using Call = RowCall<std::int16_t, std::int16_t>;
using Row = MovedRow<std::int16_t>;

// The kernel as it is, and with the taps divided by the divisor.
template <int kChannels, int kSize>
struct Kernel {
  explicit Kernel(const Call& call)
      : taps(call.pKernel, call.kernelSize),
        magnitudes(SumOfMagnitudes(taps, taps.size())),
        exact(FloatsHoldSums<std::int16_t>(taps, taps.size())),
        reciprocal(1.0f / static_cast<float>(call.divisor)),
        scaled(ScaledTaps<kChannels, kSize>(call, reciprocal)) {}

  Taps<std::int16_t, kSize> taps;
  std::int64_t magnitudes;
  bool exact;  // floats hold every sum of whole taps
  float reciprocal;
  Taps<float, kSize> scaled;
};

// One channel. A row kernel writes the outputs whose windows lie in the row.

template <int kSize>
using RowKernel = void (*)(const Kernel<1, kSize>& kernel, const std::int16_t* row, std::int16_t* result, int count);

// For sums that fit in 32 bits: the magnitudes of the taps add up to 65535 at most.
template <int kSize>
void IntegerRowKernel(const Kernel<1, kSize>& kernel, const std::int16_t* row, std::int16_t* result, int count) {
  WriteIntegerSums(Row{row, 1}, Taps(kernel.taps), result, 0, count, kernel.reciprocal);
}

// Whole groups of four outputs are added in one order, and the last four to seven outputs in another.
template <int kSize, class Order, class LastOrder>
void WriteGroups(const Kernel<1, kSize>& kernel, const std::int16_t* row, std::int16_t* result, int count, Order order,
                 LastOrder lastOrder) {
  const int grouped = std::max(count - 4, 0) / 4 * 4;
  WriteSums(Row{row, 1}, kernel.scaled, result, 0, grouped, order);
  WriteSums(Row{row, 1}, kernel.scaled, result, grouped, count, lastOrder);
}

void RowPipelineRowKernel3Float_16s_C1(const Kernel<1, 3>& kernel, const std::int16_t* row, std::int16_t* result,
                                       int count) {
  WriteGroups(kernel, row, result, count, kOuterFirst, kAscending);
}
void RowPipelineRowKernel3SymFloat_16s_C1(const Kernel<1, 3>& kernel, const std::int16_t* row, std::int16_t* result,
                                          int count) {
  WriteGroups(
      kernel, row, result, count, [](auto p) { return Pair<0, 2>(p) + p(1); }, kAscending);
}
void RowPipelineRowKernel5Float_16s_C1(const Kernel<1, 5>& kernel, const std::int16_t* row, std::int16_t* result,
                                       int count) {
  WriteGroups(kernel, row, result, count, kInnerPairLast, kSplit);
}
void RowPipelineRowKernel5SymFloat_16s_C1(const Kernel<1, 5>& kernel, const std::int16_t* row, std::int16_t* result,
                                          int count) {
  WriteGroups(
      kernel, row, result, count, [](auto p) { return Pair<0, 4>(p) + (Pair<1, 3>(p) + p(2)); }, kSplit);
}

// Blocks of eight outputs add the exact sums of four products each, the last 8 to 15 outputs add single products.
// `addPairs` makes the sum of four products from two sums of two.
template <int kSize, class AddPairs>
void WriteSumsOfFour(const Kernel<1, kSize>& kernel, Row row, std::int16_t* result, int count, AddPairs addPairs) {
  const Taps taps = kernel.taps;
  const float scale = kernel.reciprocal;
  const int blocks = std::max(count - 8, 0) / 8 * 8;
  for (std::ptrdiff_t x = 0; x < blocks; x += 8) {
    EightFloats sum;
    int i = 0;
    for (; i + 4 <= taps.size(); i += 4) sum = sum + addPairs(SumOfTwo(row, taps, i, x), SumOfTwo(row, taps, i + 2, x));
    for (; i < taps.size(); ++i) sum = sum + LoadEight(row[i] + x) * taps[i];
    StoreLanes<std::int16_t, Rounding::Nearest>(sum * scale, result + x);
  }
  WriteSums(row, taps, result, blocks, count, [=](auto p) { return kAscending(p) * scale; });
}

// The exact sums, which may need 33 bits, rounded once.
__m128 AddWide(__m128i a, __m128i b) {
  const auto add = [](__m128i x, __m128i y) { return _mm_cvtpd_ps(_mm_cvtepi32_pd(x) + _mm_cvtepi32_pd(y)); };
  return _mm_movelh_ps(add(a, b), add(_mm_unpackhi_epi64(a, a), _mm_unpackhi_epi64(b, b)));
}

// No tap is -32768, so that two products fit in 32 bits.
template <int kSize>
void RowPipelineRowKernelGeneralInt_16s_C1(const Kernel<1, kSize>& kernel, const std::int16_t* row,
                                           std::int16_t* result, int count) {
  if (kernel.exact)
    IntegerRowKernel(kernel, row, result, count);
  else if (kernel.magnitudes <= 65535)
    WriteSumsOfFour(kernel, {row, 1}, result, count, [](auto a, auto b) { return ToFloats(a + b); });
  else
    WriteSumsOfFour(kernel, {row, 1}, result, count, [](auto a, auto b) {
      return EightFloats{AddWide(a.low, b.low), AddWide(a.high, b.high)};
    });
}
template <int kSize>
[[gnu::flatten]] void RowPipelineRowKernelGeneralFloat_16s_C1(const Kernel<1, kSize>& kernel, const std::int16_t* row,
                                                              std::int16_t* result, int count) {
  WriteSums(Row{row, 1}, kernel.scaled, result, 0, count, kByThrees);
}

template <int kSize>
class OneChannel {
 public:
  OneChannel(const Kernel<1, kSize>& kernel, RowKernel<kSize> rowKernel) : kernel_(kernel), rowKernel_(rowKernel) {}

  [[gnu::noinline]] std::int16_t End(const std::int16_t* window, int) const {
    const auto element = [=](int i) { return static_cast<float>(window[i]); };
    const float value = kFewTaps ? kAscending(Products{element, kernel_.taps}) * kernel_.reciprocal
                                 : kAscending(Products{element, kernel_.scaled});
    return ToElement<std::int16_t, Rounding::Truncate>(value);
  }

  void Inner(const std::int16_t* row, std::int16_t* result, int count) const {
    if (kFewTaps || count > 16) return rowKernel_(kernel_, row, result, count);
    for (int x = 0; x < count; ++x) result[x] = End(row + x, x);
  }

 private:
  static constexpr bool kFewTaps = kSize == 3 || kSize == 5;

  Kernel<1, kSize> kernel_;
  RowKernel<kSize> rowKernel_;
};

// The row kernel for these taps.
template <int kSize>
RowKernel<kSize> RowPipelineSelect_16s_C1(const Kernel<1, kSize>& kernel) {
  const Taps taps = kernel.taps;
  if constexpr (kSize == 3 || kSize == 5) {
    if (kernel.magnitudes <= 65534) return IntegerRowKernel<kSize>;
    const bool mirrored = taps[0] == taps[kSize - 1] && taps[1] == taps[kSize - 2];
    if constexpr (kSize == 3)
      return mirrored ? RowPipelineRowKernel3SymFloat_16s_C1 : RowPipelineRowKernel3Float_16s_C1;
    else
      return mirrored ? RowPipelineRowKernel5SymFloat_16s_C1 : RowPipelineRowKernel5Float_16s_C1;
  } else {
    for (int i = 0; i < taps.size(); ++i)
      if (taps[i] == INT16_MIN) return RowPipelineRowKernelGeneralFloat_16s_C1<kSize>;
    return RowPipelineRowKernelGeneralInt_16s_C1<kSize>;
  }
}

// Three channels.

template <int kSize>
class ThreeChannels {
 public:
  explicit ThreeChannels(const Call& call)
      : kernel_(call),
        exact_(kernel_.exact && std::has_single_bit(static_cast<unsigned>(call.divisor))),
        firstInLanes_(FirstAligned16(call.pKernel, sizeof(*call.pKernel), call.kernelSize)) {}

  [[gnu::noinline]] std::int16_t End(const std::int16_t* window, int) const {
    const Products p{[=](int i) { return static_cast<float>(window[3 * i]); }, kernel_.taps};
    constexpr bool kInOrder = kSize != kAnySize && kSize < 8;
    const float sum = kInOrder ? kAscending(p) : LanesFrom<8>(firstInLanes_, p);
    return ToElement<std::int16_t, Rounding::Truncate>(sum * kernel_.reciprocal);
  }

  [[gnu::flatten]] void Inner(const std::int16_t* row, std::int16_t* result, int count) const {
    const std::ptrdiff_t end = std::ptrdiff_t{3} * count, rounded = std::ptrdiff_t{3} * ((count - 1) / 4 * 4);
    if (exact_)
      WriteIntegerSums(Row{row, 3}, Taps(kernel_.taps), result, 0, rounded, kernel_.reciprocal);
    else
      WriteSums(Row{row, 3}, kernel_.scaled, result, 0, rounded, kAscending);
    for (std::ptrdiff_t x = rounded; x < end; ++x) result[x] = End(row + x, 0);
  }

 private:
  Kernel<3, kSize> kernel_;
  bool exact_;        // also when the taps are divided first
  int firstInLanes_;  // the first tap at a multiple of 16 bytes
};

template <int kChannels, int kSize>
Status Filter(const Call& call) {
  if constexpr (kChannels == 1) {
    const Kernel<1, kSize> kernel(call);
    return FilterRows<1>(call, OneChannel<kSize>(kernel, RowPipelineSelect_16s_C1(kernel)));
  } else {
    return FilterRows<3>(call, ThreeChannels<kSize>(call));
  }
}

}  // namespace
}  // namespace ryxcv

ROW_FILTER(ryxiFilterRowBorderPipeline_16s_C1R, std::int16_t, std::int16_t, 1, std::int16_t, &borderValue, Divisor,
           divisor)
ROW_FILTER(ryxiFilterRowBorderPipeline_16s_C3R, std::int16_t, std::int16_t, 3, const std::int16_t*, borderValue, Border,
           divisor)
