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
        reciprocal(1.0f / static_cast<float>(call.divisor)),
        scaled(ScaledTaps<kChannels, kSize>(call, reciprocal)) {}

  Taps<std::int16_t, kSize> taps;
  std::int64_t magnitudes;
  float reciprocal;
  Taps<float, kSize> scaled;

  // Floats hold every sum of whole taps.
  bool exact() const { return 32768 * magnitudes <= kLargestExactFloat; }
};

// One channel. A row kernel writes the outputs whose windows lie in the row.

template <int kSize>
using RowKernel = void (*)(const Kernel<1, kSize>& kernel, const std::int16_t* row, std::int16_t* result, int count);

// For sums that fit in 32 bits: the magnitudes of the taps add up to 65535 at most.
template <int kSize>
void IntegerRowKernel(const Kernel<1, kSize>& kernel, const std::int16_t* row, std::int16_t* result, int count) {
  WriteIntegerSums(Row{row, 1}, Taps(kernel.taps), result, 0, count, kernel.reciprocal);
}
constexpr RowKernel<3> RowPipelineRowKernel3Int_16s_C1 = IntegerRowKernel;
constexpr RowKernel<5> RowPipelineRowKernel5Int_16s_C1 = IntegerRowKernel;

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
  WriteGroups(
      kernel, row, result, count, [](auto p) { return OuterFirst<decltype(p(0))>(p); }, kAscending);
}
void RowPipelineRowKernel3SymFloat_16s_C1(const Kernel<1, 3>& kernel, const std::int16_t* row, std::int16_t* result,
                                          int count) {
  WriteGroups(
      kernel, row, result, count, [](auto p) { return Pair<0, 2>(p) + p(1); }, kAscending);
}
void RowPipelineRowKernel5Float_16s_C1(const Kernel<1, 5>& kernel, const std::int16_t* row, std::int16_t* result,
                                       int count) {
  WriteGroups(
      kernel, row, result, count, [](auto p) { return InnerPairLast<decltype(p(0))>(p); }, kSplit);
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
  if (kernel.exact())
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
  WriteSums(Row{row, 1}, kernel.scaled, result, 0, count,
            [](auto p) { return ByThrees<decltype(p(0))>(p.taps.size(), p); });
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

template <int kSize>
Status FilterFewTaps(const Call& call, RowKernel<kSize> integer, RowKernel<kSize> symmetric, RowKernel<kSize> any) {
  const Kernel<1, kSize> kernel(call);
  const Taps taps = kernel.taps;
  const bool mirrored = taps[0] == taps[kSize - 1] && taps[1] == taps[kSize - 2];
  const RowKernel<kSize> rowKernel = kernel.magnitudes <= 65534 ? integer : mirrored ? symmetric : any;
  return FilterRows<1>(call, OneChannel<kSize>(kernel, rowKernel));
}
Status RowPipelineDriver3_16s_C1(const Call& call) {
  return FilterFewTaps<3>(call, RowPipelineRowKernel3Int_16s_C1, RowPipelineRowKernel3SymFloat_16s_C1,
                          RowPipelineRowKernel3Float_16s_C1);
}
Status RowPipelineDriver5_16s_C1(const Call& call) {
  return FilterFewTaps<5>(call, RowPipelineRowKernel5Int_16s_C1, RowPipelineRowKernel5SymFloat_16s_C1,
                          RowPipelineRowKernel5Float_16s_C1);
}
Status RowPipelineDriverGeneral_16s_C1(const Call& call) {
  const std::int16_t* const end = call.pKernel + call.kernelSize;
  const bool integer = std::find(call.pKernel, end, INT16_MIN) == end;
  return WithCommonSizes(call.kernelSize, [&](auto size) {
    const RowKernel<size> rowKernel =
        integer ? RowPipelineRowKernelGeneralInt_16s_C1<size> : RowPipelineRowKernelGeneralFloat_16s_C1<size>;
    return FilterRows<1>(call, OneChannel<size>(Kernel<1, size>(call), rowKernel));
  });
}
constexpr FilterBySize<Call> RowPipelineSelect_16s_C1 = {RowPipelineDriver3_16s_C1, RowPipelineDriver5_16s_C1,
                                                         RowPipelineDriverGeneral_16s_C1};

// Three channels.

template <int kSize>
class ThreeChannels {
 public:
  explicit ThreeChannels(const Call& call)
      : kernel_(call),
        exact_(kernel_.exact() && std::has_single_bit(static_cast<unsigned>(call.divisor))),
        firstInLanes_(FirstAligned16(call.pKernel, sizeof(*call.pKernel), call.kernelSize)) {}

  [[gnu::noinline]] std::int16_t End(const std::int16_t* window, int) const {
    const Products p{[=](int i) { return static_cast<float>(window[3 * i]); }, kernel_.taps};
    constexpr bool inOrder = kSize != kAnySize && kSize < 8;
    const float sum = inOrder ? kAscending(p) : LanesFrom<float, 8>(firstInLanes_, p.taps.size(), p);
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

template <int kSize>
Status FilterThreeChannels(const Call& call) {
  return FilterRows<3>(call, ThreeChannels<kSize>(call));
}
constexpr auto RowPipelineDriver3_16s_C3 = FilterThreeChannels<3>;
constexpr auto RowPipelineDriver5_16s_C3 = FilterThreeChannels<5>;
Status RowPipelineDriverGeneral_16s_C3(const Call& call) {
  return WithCommonSizes(call.kernelSize, [&](auto size) { return FilterThreeChannels<size>(call); });
}
constexpr auto RowPipelineEntry3_16s_C3 = RowPipelineDriver3_16s_C3;
constexpr auto RowPipelineEntry5_16s_C3 = RowPipelineDriver5_16s_C3;
constexpr auto RowPipelineEntryGeneral_16s_C3 = RowPipelineDriverGeneral_16s_C3;
constexpr FilterBySize<Call> RowPipelineSelect_16s_C3 = {RowPipelineEntry3_16s_C3, RowPipelineEntry5_16s_C3,
                                                         RowPipelineEntryGeneral_16s_C3};

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiFilterRowBorderPipeline_16s_C1R(const std::int16_t* pSrc, int srcStep, std::int16_t* const* ppDst,
                                                      ImageSize roiSize, const std::int16_t* pKernel, int kernelSize,
                                                      int xAnchor, BorderType borderType, std::int16_t borderValue,
                                                      int divisor, std::uint8_t* pBuffer) {
  return CheckAndFilter<1, std::int16_t, std::int16_t>(
      {pSrc, srcStep, ppDst, roiSize, pKernel, kernelSize, xAnchor, borderType, &borderValue, divisor, pBuffer},
      divisor != 0, First::Divisor, RowPipelineSelect_16s_C1);
}

Status RYXCV_CALL ryxiFilterRowBorderPipeline_16s_C3R(const std::int16_t* pSrc, int srcStep, std::int16_t* const* ppDst,
                                                      ImageSize roiSize, const std::int16_t* pKernel, int kernelSize,
                                                      int xAnchor, BorderType borderType,
                                                      const std::int16_t* borderValue, int divisor,
                                                      std::uint8_t* pBuffer) {
  return CheckAndFilter<3, std::int16_t, std::int16_t>(
      {pSrc, srcStep, ppDst, roiSize, pKernel, kernelSize, xAnchor, borderType, borderValue, divisor, pBuffer},
      divisor != 0, First::Border, RowPipelineSelect_16s_C3);
}
