// Columns of 16u and 32f elements, summed as floats. The order in which an output adds its products is part of the
// results, and differs in the last few elements of a row.
#include <type_traits>

#include "core/cache.h"
#include "filter/integer_sums.h"
#include "filter/pipeline/column_filter.h"
#include "filter/pipeline/float_sums.h"
#include "ryxcv/filter_pipeline.h"

namespace ryxcv {
namespace {

template <class T>
using Call = ColumnCall<T, T>;

template <class T, int kSize>
class Sums {
 public:
  explicit Sums(const Call<T>& call)
      : taps_(call.pKernel, call.kernelSize),
        scale_(1.0f / static_cast<float>(call.divisor)),
        stream_(kFloats &&
                ExceedsCache(std::int64_t{call.roiSize.width} * call.channels * call.roiSize.height * 2 * sizeof(T))),
        exact_(!kFloats && 65535 * SumOfMagnitudes(taps_, taps_.size()) <= kLargestExactFloat) {}

  [[gnu::flatten]] void Row(const T* const* firstRow, T* result, int length, int) const {
    const Taps<const T*, kSize> rows(firstRow, taps_.size());  // copied like the taps
    if constexpr (!kFloats)
      if (exact_) return WriteIntegerSums(rows, Taps(taps_), result, 0, length, scale_);

    const bool stream = stream_ && !AnyRowUnaligned16(&result, 1);
    const auto write = [=, this](int begin, int end, auto order) {
      if constexpr (kFloats)
        WriteSums(rows, taps_, result, begin, end, order, stream);
      else
        WriteSums(rows, taps_, result, begin, end, [=, scale = scale_](auto p) { return order(p) * scale; });
    };

    if constexpr (kSize == 3) {
      if (Symmetric()) return write(0, length, [](auto p) { return p(1) + Pair<0, 2>(p); });
      write(0, length, kAscending);
    } else if constexpr (kSize == 5) {
      const int body = length & ~3;
      if (Symmetric()) {
        write(0, body, [](auto p) { return Pair<1, 3>(p) + (p(2) + Pair<0, 4>(p)); });
        return write(body, length, [](auto p) { return (p(2) + Pair<1, 3>(p)) + Pair<0, 4>(p); });
      }
      write(0, body, kSplit);
      write(body, length, kAscending);
    } else {
      const int body = length & ~7;
      write(0, body, kAscending);
      write(body, length, [](auto p) {
        const int size = p.taps.size(), blocks = size & ~7;
        return AddDescending(AddAscending(decltype(p(0)){}, 0, blocks, p), blocks, size, p);
      });
    }
  }

 private:
  static constexpr bool kFloats = std::is_same_v<T, float>;

  // Under equal taps, floats are added before they are multiplied.
  bool Symmetric() const {
    if (!kFloats) return false;
    return taps_[0] == taps_[kSize - 1] && taps_[1] == taps_[kSize - 2];
  }

  Taps<T, kSize> taps_;
  float scale_;
  bool stream_;
  bool exact_;  // floats hold every sum, so that their order does not matter
};

template <class T, int kSize>
Status Filter(const Call<T>& call) {
  const Status status = FilterColumns(call, Sums<T, kSize>(call));
  if (std::is_same_v<T, float>) _mm_sfence();  // other threads see the result before what the caller writes next
  return status;
}

template <class T>
Status FilterAnySize(const Call<T>& call) {
  return WithCommonSizes(call.kernelSize, [&](auto size) { return Filter<T, size>(call); });
}

constexpr auto ColumnPipelineKernel3_16u = Filter<std::uint16_t, 3>;
constexpr auto ColumnPipelineKernel5_16u = Filter<std::uint16_t, 5>;
constexpr auto ColumnPipelineKernelGeneral_16u = FilterAnySize<std::uint16_t>;
constexpr auto ColumnPipelineEntry3_16u = ColumnPipelineKernel3_16u;
constexpr auto ColumnPipelineEntry5_16u = ColumnPipelineKernel5_16u;
constexpr auto ColumnPipelineEntryGeneral_16u = ColumnPipelineKernelGeneral_16u;
constexpr auto ColumnPipelineKernel3_32f = Filter<float, 3>;
constexpr auto ColumnPipelineKernel5_32f = Filter<float, 5>;
constexpr auto ColumnPipelineKernelGeneral_32f = FilterAnySize<float>;

Status Filter_16u(const Call<std::uint16_t>& call) {
  return CheckAndFilter(call, {ColumnPipelineEntry3_16u, ColumnPipelineEntry5_16u, ColumnPipelineEntryGeneral_16u});
}
Status Filter_32f(const Call<float>& call) {
  return CheckAndFilter(call, {ColumnPipelineKernel3_32f, ColumnPipelineKernel5_32f, ColumnPipelineKernelGeneral_32f});
}

}  // namespace
}  // namespace ryxcv

Status RYXCV_CALL ryxiFilterColumnPipeline_16u_C1R(const std::uint16_t* const* ppSrc, std::uint16_t* pDst, int dstStep,
                                                   ImageSize roiSize, const std::uint16_t* pKernel, int kernelSize,
                                                   int divisor, std::uint8_t* pBuffer) {
  return ryxcv::Filter_16u({ppSrc, pDst, dstStep, roiSize, pKernel, kernelSize, divisor, pBuffer, 1});
}
Status RYXCV_CALL ryxiFilterColumnPipeline_16u_C3R(const std::uint16_t* const* ppSrc, std::uint16_t* pDst, int dstStep,
                                                   ImageSize roiSize, const std::uint16_t* pKernel, int kernelSize,
                                                   int divisor, std::uint8_t* pBuffer) {
  return ryxcv::Filter_16u({ppSrc, pDst, dstStep, roiSize, pKernel, kernelSize, divisor, pBuffer, 3});
}
Status RYXCV_CALL ryxiFilterColumnPipeline_32f_C1R(const float* const* ppSrc, float* pDst, int dstStep,
                                                   ImageSize roiSize, const float* pKernel, int kernelSize,
                                                   std::uint8_t* pBuffer) {
  return ryxcv::Filter_32f({ppSrc, pDst, dstStep, roiSize, pKernel, kernelSize, 1, pBuffer, 1});
}
Status RYXCV_CALL ryxiFilterColumnPipeline_32f_C3R(const float* const* ppSrc, float* pDst, int dstStep,
                                                   ImageSize roiSize, const float* pKernel, int kernelSize,
                                                   std::uint8_t* pBuffer) {
  return ryxcv::Filter_32f({ppSrc, pDst, dstStep, roiSize, pKernel, kernelSize, 1, pBuffer, 3});
}
