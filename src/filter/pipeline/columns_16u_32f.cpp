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
        exact_(!kFloats && FloatsHoldSums<std::uint16_t>(taps_, taps_.size())) {}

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
        const int blocks = p.size() & ~7;
        return AddDescending(AddAscending(Zero(p), 0, blocks, p), blocks, p.size(), p);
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

template <int kSize, class T>
Status Filter(const Call<T>& call) {
  const Status status = FilterColumns(call, Sums<T, kSize>(WithTapsInBuffer<kSize>(call)));
  if (std::is_same_v<T, float>) _mm_sfence();  // other threads see the result before what the caller writes next
  return status;
}

}  // namespace
}  // namespace ryxcv

COLUMN_FILTER(ryxiFilterColumnPipeline_16u_C1R, std::uint16_t, std::uint16_t, 1, divisor)
COLUMN_FILTER(ryxiFilterColumnPipeline_16u_C3R, std::uint16_t, std::uint16_t, 3, divisor)
COLUMN_FILTER(ryxiFilterColumnPipeline_32f_C1R, float, float, 1)
COLUMN_FILTER(ryxiFilterColumnPipeline_32f_C3R, float, float, 3)
