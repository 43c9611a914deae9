// Rows of 16-bit elements.
//
// Most outputs go to nearest. Those whose window leaves the row are truncated, and with three channels the last one to
// four others are as well. A row of ones under 1 1 1 with divisor 2 gives
//
//   one channel      1 2 2 2 2 2 2 2 2 2 2 1
//   three channels   1 2 2 2 2 2 2 2 2 1 1 1
#include <bit>

#include "filter/integer_sums.h"
#include "filter/pipeline/row_filter.h"
#include "filter/pipeline/taps.h"
#include "filter/sums.h"
#include "filter/write_outputs.h"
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

  // Floats then hold every sum.
  bool exact() const { return 32768 * magnitudes <= kLargestExactFloat; }

  Taps<std::int16_t, kSize> taps;
  std::int64_t magnitudes;
  float reciprocal;
  Taps<float, kSize> scaled;
};

// One output, or eight: the products from the first to the last. `element(i)` is what tap i meets.
template <class Element, class Taps>
auto SumInOrder(Element element, const Taps& taps) {
  const auto product = [&](int i) { return element(i) * static_cast<float>(taps[i]); };
  return AddAscending(product(0), 1, taps.size(), product);
}

// Sums in 32 bits, divided.
template <int kChannels, int kSize>
void WriteIntegerSums(const Kernel<kChannels, kSize>& kernel, const std::int16_t* row, std::int16_t* result,
                      int count) {
  Unrolled(kernel.taps, [=, scale = kernel.reciprocal](auto taps) {
    ForIntegerSums(Row{row, kChannels}, taps, taps.size(), 0, std::ptrdiff_t{count} * kChannels,
                   [=](auto sums, std::ptrdiff_t x) { StoreScaled(sums, scale, result + x); });
  });
}

// One channel. A row kernel writes the outputs whose windows lie in the row.

template <int kSize>
using RowKernel = void (*)(const Kernel<1, kSize>& kernel, const std::int16_t* row, std::int16_t* result, int count);

// The taps' magnitudes add up to 65534 at most, and a sum fits in 32 bits.
constexpr RowKernel<3> RowPipelineRowKernel3Int_16s_C1 = WriteIntegerSums;
constexpr RowKernel<5> RowPipelineRowKernel5Int_16s_C1 = WriteIntegerSums;

// Writes whole groups of four outputs by one sum, and the last four to seven outputs by another.
template <class Sum, class LastSum>
void WriteGroups(const std::int16_t* row, std::int16_t* result, int count, Sum sum, LastSum lastSum) {
  const int grouped = std::max(count - 4, 0) / 4 * 4;
  WriteOutputs<Rounding::Nearest>(Row{row, 1}, result, 0, grouped, sum);
  WriteOutputs<Rounding::Nearest>(Row{row, 1}, result, grouped, count, lastSum);
}

void RowPipelineRowKernel3Float_16s_C1(const Kernel<1, 3>& kernel, const std::int16_t* row, std::int16_t* result,
                                       int count) {
  const Taps taps = kernel.scaled;
  WriteGroups(
      row, result, count, [=](auto s) { return (s(0) * taps[0] + s(2) * taps[2]) + s(1) * taps[1]; },
      [=](auto s) { return SumInOrder(s, taps); });
}
void RowPipelineRowKernel3SymFloat_16s_C1(const Kernel<1, 3>& kernel, const std::int16_t* row, std::int16_t* result,
                                          int count) {
  const Taps taps = kernel.scaled;
  WriteGroups(
      row, result, count, [=](auto s) { return (s(0) + s(2)) * taps[0] + s(1) * taps[1]; },
      [=](auto s) { return SumInOrder(s, taps); });
}

template <class Sum>
void WriteFive(const Taps<float, 5>& taps, const std::int16_t* row, std::int16_t* result, int count, Sum sum) {
  WriteGroups(row, result, count, sum, [=](auto s) {
    const auto p = [&](int i) { return s(i) * taps[i]; };
    return Split<decltype(p(0))>(p);
  });
}
void RowPipelineRowKernel5Float_16s_C1(const Kernel<1, 5>& kernel, const std::int16_t* row, std::int16_t* result,
                                       int count) {
  WriteFive(kernel.scaled, row, result, count, [taps = kernel.scaled](auto s) {
    const auto p = [&](int i) { return s(i) * taps[i]; };
    return ((p(0) + p(3)) + p(4)) + (p(1) + p(2));
  });
}
void RowPipelineRowKernel5SymFloat_16s_C1(const Kernel<1, 5>& kernel, const std::int16_t* row, std::int16_t* result,
                                          int count) {
  WriteFive(kernel.scaled, row, result, count, [taps = kernel.scaled](auto s) {
    return (s(0) + s(4)) * taps[4] + ((s(1) + s(3)) * taps[3] + s(2) * taps[2]);
  });
}

// Blocks of eight outputs add the exact sums of four products each, the last 8 to 15 outputs add single products.
// `addPairs` makes the sum of four from two sums of two.
template <class AddPairs>
void WriteSumsOfFour(const Kernel<1, kAnySize>& kernel, const std::int16_t* start, std::int16_t* result, int count,
                     AddPairs addPairs) {
  const Row row = {start, 1};
  const int blocks = (count - 8) / 8 * 8;
  Unrolled(kernel.taps, [=, scale = kernel.reciprocal](auto taps) {
    for (std::ptrdiff_t x = 0; x < blocks; x += 8) {
      EightFloats sum;
      int i = 0;
      for (; i + 4 <= taps.size(); i += 4)
        sum = sum + addPairs(SumOfTwo(row, taps, i, x), SumOfTwo(row, taps, i + 2, x));
      for (; i < taps.size(); ++i) sum = sum + LoadEight(row[i] + x) * static_cast<float>(taps[i]);
      StoreLanes<std::int16_t, Rounding::Nearest>(sum * scale, result + x);
    }
  });
  WriteOutputs<Rounding::Nearest>(row, result, blocks, count, [taps = kernel.taps, scale = kernel.reciprocal](auto s) {
    return SumInOrder(s, taps) * scale;
  });
}

// The exact sums, which may need 33 bits, rounded once.
__m128 AddWide(__m128i a, __m128i b) {
  const auto add = [](__m128i x, __m128i y) { return _mm_cvtpd_ps(_mm_cvtepi32_pd(x) + _mm_cvtepi32_pd(y)); };
  return _mm_movelh_ps(add(a, b), add(_mm_unpackhi_epi64(a, a), _mm_unpackhi_epi64(b, b)));
}

// No tap is -32768, so that two products fit in 32 bits.
void RowPipelineRowKernelGeneralInt_16s_C1(const Kernel<1, kAnySize>& kernel, const std::int16_t* row,
                                           std::int16_t* result, int count) {
  if (kernel.exact())
    WriteIntegerSums(kernel, row, result, count);
  else if (kernel.magnitudes <= 65535)
    WriteSumsOfFour(kernel, row, result, count, [](EightIntegers a, EightIntegers b) { return ToFloats(a + b); });
  else
    WriteSumsOfFour(kernel, row, result, count, [](EightIntegers a, EightIntegers b) {
      return EightFloats{AddWide(a.low, b.low), AddWide(a.high, b.high)};
    });
}

void RowPipelineRowKernelGeneralFloat_16s_C1(const Kernel<1, kAnySize>& kernel, const std::int16_t* row,
                                             std::int16_t* result, int count) {
  WriteOutputs<Rounding::Nearest>(Row{row, 1}, result, 0, count, [taps = kernel.scaled](auto s) {
    const auto product = [&](int i) { return s(i) * taps[i]; };
    return ByThrees<decltype(product(0))>(taps.size(), product);
  });
}

template <int kSize>
class OneChannel {
 public:
  OneChannel(const Kernel<1, kSize>& kernel, RowKernel<kSize> rowKernel) : kernel_(kernel), rowKernel_(rowKernel) {}

  std::int16_t End(const std::int16_t* window, int) const {
    const auto element = [=](int i) { return static_cast<float>(window[i]); };
    return ToElement<std::int16_t, Rounding::Truncate>(kSize == kAnySize
                                                           ? SumInOrder(element, kernel_.scaled)
                                                           : SumInOrder(element, kernel_.taps) * kernel_.reciprocal);
  }

  void Inner(const std::int16_t* row, std::int16_t* result, int count) const {
    if (kSize == kAnySize && count <= 16) {
      for (int x = 0; x < count; ++x) result[x] = End(row + x, x);
    } else {
      rowKernel_(kernel_, row, result, count);
    }
  }

 private:
  Kernel<1, kSize> kernel_;
  RowKernel<kSize> rowKernel_;
};

template <int kSize>
Status FilterFewTaps(const Call& call, RowKernel<kSize> exact, RowKernel<kSize> symmetric, RowKernel<kSize> any) {
  const Kernel<1, kSize> kernel(call);
  const auto& taps = kernel.taps;
  const bool mirrored = taps[0] == taps[kSize - 1] && taps[1] == taps[kSize - 2];
  return FilterRows<1>(call, OneChannel(kernel, kernel.magnitudes <= 65534 ? exact : mirrored ? symmetric : any));
}
Status RowPipelineDriver3_16s_C1(const Call& call) {
  return FilterFewTaps(call, RowPipelineRowKernel3Int_16s_C1, RowPipelineRowKernel3SymFloat_16s_C1,
                       RowPipelineRowKernel3Float_16s_C1);
}
Status RowPipelineDriver5_16s_C1(const Call& call) {
  return FilterFewTaps(call, RowPipelineRowKernel5Int_16s_C1, RowPipelineRowKernel5SymFloat_16s_C1,
                       RowPipelineRowKernel5Float_16s_C1);
}
Status RowPipelineDriverGeneral_16s_C1(const Call& call) {
  const bool exact =
      std::find(call.pKernel, call.pKernel + call.kernelSize, INT16_MIN) == call.pKernel + call.kernelSize;
  return FilterRows<1>(
      call, OneChannel<kAnySize>(Kernel<1, kAnySize>(call), exact ? RowPipelineRowKernelGeneralInt_16s_C1
                                                                  : RowPipelineRowKernelGeneralFloat_16s_C1));
}
constexpr FilterBySize<Call> RowPipelineSelect_16s_C1 = {RowPipelineDriver3_16s_C1, RowPipelineDriver5_16s_C1,
                                                         RowPipelineDriverGeneral_16s_C1};

// Three channels.

template <int kSize>
class ThreeChannels {
 public:
  explicit ThreeChannels(const Call& call)
      : kernel_(call), scaledExactly_(kernel_.exact() && std::has_single_bit(static_cast<unsigned>(call.divisor))) {
    // Eight products are added at a time from the first tap on that stands at a multiple of 16 bytes.
    const auto address = reinterpret_cast<std::uintptr_t>(call.pKernel);
    const int aligned = static_cast<int>(-address % 16 / 2);
    if (kSize == kAnySize && address % 2 == 0 && call.kernelSize >= aligned + 8) {
      firstBlock_ = aligned;
      blocksEnd_ = call.kernelSize - (call.kernelSize - aligned) % 8;
    }
  }

  std::int16_t End(const std::int16_t* window, int) const {
    const auto product = [&](int i) { return static_cast<float>(window[3 * i]) * static_cast<float>(kernel_.taps[i]); };
    float sum = AddAscending(0.0f, 0, firstBlock_, product);
    if (firstBlock_ < blocksEnd_) sum = AddLanes<float, 8>(sum, firstBlock_, blocksEnd_, product);
    sum = AddAscending(sum, blocksEnd_, kernel_.taps.size(), product);
    return ToElement<std::int16_t, Rounding::Truncate>(sum * kernel_.reciprocal);
  }

  void Inner(const std::int16_t* row, std::int16_t* result, int count) const {
    const int grouped = (count - 1) / 4 * 4;
    if (scaledExactly_)
      WriteIntegerSums(kernel_, row, result, grouped);
    else
      Unrolled(kernel_.scaled, [=](auto taps) {
        WriteOutputs<Rounding::Nearest>(Row{row, 3}, result, 0, std::ptrdiff_t{3} * grouped,
                                        [=](auto element) { return SumInOrder(element, taps); });
      });
    const std::ptrdiff_t rounded = std::ptrdiff_t{3} * grouped, end = std::ptrdiff_t{3} * count;
    for (std::ptrdiff_t x = rounded; x < end; ++x) result[x] = End(row + x, 0);
  }

 private:
  Kernel<3, kSize> kernel_;
  bool scaledExactly_;
  int firstBlock_ = 0, blocksEnd_ = 0;
};

template <int kSize>
Status FilterThreeChannels(const Call& call) {
  return FilterRows<3>(call, ThreeChannels<kSize>(call));
}
constexpr auto RowPipelineDriver3_16s_C3 = FilterThreeChannels<3>;
constexpr auto RowPipelineDriver5_16s_C3 = FilterThreeChannels<5>;
constexpr auto RowPipelineDriverGeneral_16s_C3 = FilterThreeChannels<kAnySize>;
constexpr FilterBySize<Call> RowPipelineSelect_16s_C3 = {RowPipelineDriver3_16s_C3, RowPipelineDriver5_16s_C3,
                                                         RowPipelineDriverGeneral_16s_C3};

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
