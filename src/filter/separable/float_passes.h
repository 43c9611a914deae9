// The passes of a separable filter whose ring holds floats.
//
// A ring row has room for the row and its border. The row pass lays both there, and filters them in place from left to
// right: an output overwrites only what no later output needs.
#pragma once

#include <limits>

#include "filter/integer_sums.h"
#include "filter/rows.h"
#include "filter/separable/driver.h"
#include "filter/separable/float_sums.h"
#include "filter/separable/spec.h"

namespace ryxcv {

// The work buffer: the row taps and the column taps as floats, then the ring. The size query reserves 128 bytes for
// each row tap, which leaves room for aligning the start.
struct WorkArea {
  float *rowTaps, *columnTaps, *ring;
  std::ptrdiff_t ringStride;  // floats from one ring row to the next

  WorkArea(void* buffer, const FilterSeparableSpec& spec, int width, int channels)
      : rowTaps(reinterpret_cast<float*>((reinterpret_cast<std::uintptr_t>(buffer) + 15) & ~std::uintptr_t{15})),
        columnTaps(rowTaps + spec.kernelWidth),
        ring(columnTaps + spec.kernelHeight),
        ringStride((static_cast<std::ptrdiff_t>(width) + spec.kernelWidth - 1) * channels) {}

  // `count` elements at the end of a ring row.
  template <class Value>
  Value* EndOfRow(int ringRow, std::ptrdiff_t count) const {
    return reinterpret_cast<Value*>(ring + (ringRow + 1) * ringStride) - count;
  }
};

// Puts the taps into the order of the ring rows that they weight.
template <class Tap, class Value>
void ArrangeTaps(const Tap* kernel, int count, int first, Value* taps) {
  for (int i = 0; i < count; ++i) taps[first + i < count ? first + i : first + i - count] = kernel[i];
}

template <class Src, class Dst, class Tap>
class FloatPasses {
 public:
  FloatPasses(const Source<Src>& source, const FilterSeparableSpec& spec, const WorkArea& work, const Pass& rowPass,
              const Pass& columnPass)
      : source_(source),
        spec_(spec),
        work_(work),
        length_(source.size.width * source.channels),
        scale_(1.0f / static_cast<float>(spec.divisor)),
        rowRuns_(rowPass.ForTaps(spec.kernelWidth)({source.size.width, spec.kernelWidth, 0})),
        columnKernel_(columnPass.ForTaps(spec.kernelHeight)) {
    const Tap* const taps = spec.RowKernel<Tap>();
    ArrangeTaps(taps, spec.kernelWidth, 0, work.rowTaps);
    if constexpr (std::is_integral_v<Tap>) {
      const std::int64_t largest = std::is_signed_v<Src> ? -std::int64_t{std::numeric_limits<Src>::min()}
                                                         : std::int64_t{std::numeric_limits<Src>::max()};
      exactRows_ = rowRuns_.run[0].order == Order::Exact ||
                   SumOfMagnitudes(taps, spec.kernelWidth) * largest <= kLargestExactFloat;
    }
  }

  void FilterRow(const Src* row, int ringRow) const {
    float* const out = work_.ring + ringRow * work_.ringStride;
    const float scale = scale_;
    if constexpr (std::is_integral_v<Tap>) {
      if (exactRows_) {
        const auto store = [=](auto sum, int e) {
          if constexpr (std::is_same_v<decltype(sum), EightIntegers>) {
            _mm_storeu_ps(out + e, _mm_cvtepi32_ps(sum.low) * _mm_set1_ps(scale));
            _mm_storeu_ps(out + e + 4, _mm_cvtepi32_ps(sum.high) * _mm_set1_ps(scale));
          } else {
            out[e] = static_cast<float>(sum) * scale;
          }
        };
        const auto window = ExtendedRow<std::int16_t>(row, ringRow, spec_.RowKernel<std::int16_t>());
        const MovedRow<std::int16_t> rows = {window.values, window.stride};
        return WithTapCount(window.count,
                            [&](auto count) { ForIntegerSums(rows, window.taps, count, 0, length_, store); });
      }
    }
    WriteFloatSums(ExtendedRow<float>(row, ringRow, work_.rowTaps), rowRuns_, length_, scale, out);
  }

  // What a row of the border value is filtered to. For one channel the divisor divides.
  void FillConstantRow(int ringRow) const {
    const float sum = AddAscending(0.0f, 0, spec_.kernelWidth, [this](int i) { return work_.rowTaps[i]; });
    float* const out = work_.ring + ringRow * work_.ringStride;
    for (int e = 0; e < length_; ++e) {
      const float value = sum * static_cast<float>(source_.borderPixel[e % source_.channels]);
      out[e] = source_.channels == 1 ? value / static_cast<float>(spec_.divisor) : value * scale_;
    }
  }

  void FilterColumns(int first, Dst* out) const {
    ArrangeTaps(spec_.ColumnKernel<Tap>(), spec_.kernelHeight, first, work_.columnTaps);
    WriteFloatSums(Window<float>{work_.ring, work_.ringStride, work_.columnTaps, spec_.kernelHeight, first},
                   columnKernel_({length_, spec_.kernelHeight, first}), length_, scale_, out);
  }

 private:
  template <class Value>
  Window<Value> ExtendedRow(const Src* row, int ringRow, const Value* taps) const {
    Value* const extended = work_.EndOfRow<Value>(ringRow, work_.ringStride);
    source_.Extend(row, (spec_.kernelWidth - 1) / 2, spec_.kernelWidth / 2, extended);
    return {extended, source_.channels, taps, spec_.kernelWidth, 0};
  }

  const Source<Src>& source_;
  const FilterSeparableSpec& spec_;
  const WorkArea& work_;
  int length_;  // of a row, in elements
  float scale_;
  Runs rowRuns_;
  Kernel* columnKernel_;
  bool exactRows_ = false;
};

}  // namespace ryxcv
