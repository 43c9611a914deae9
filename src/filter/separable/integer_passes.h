// The passes of a separable filter of 8u images that works in integers alone, and gives the same results as the float
// passes. They serve kernels with small taps and a power of two for a divisor: binomial and Sobel kernels, for example.
//
// The ring holds 16-bit row sums. They are not divided; the column pass shifts once for both passes. The sums of a row
// kernel span up to 65535, so each is stored less a `bias`, which moves the lowest one to -32768:
//
//   taps -1 2 -1: sums from -510 to 510, bias 32258        taps 100 57 100: sums from 0 to 65535, bias 32768
#pragma once

#include <algorithm>

#include "core/saturate.h"
#include "filter/extended_row.h"
#include "filter/integer_sums.h"
#include "filter/separable/weighted_rows.h"
#include "filter/separable/work_area.h"

namespace ryxcv {

// Whether all sums fit, and floats would hold them exactly.
inline bool IntegerPassesServe(const FilterSeparableSpec& spec) {
  const std::int64_t row = SumOfMagnitudes(spec.RowKernel<std::int16_t>(), spec.kernelWidth);
  const std::int64_t column = SumOfMagnitudes(spec.ColumnKernel<std::int16_t>(), spec.kernelHeight);
  const std::int64_t divisor = spec.divisor < 0 ? -std::int64_t{spec.divisor} : spec.divisor;
  return (divisor & (divisor - 1)) == 0 && row <= 257 && 255 * row * column <= kLargestExactFloat;
}

class IntegerRowPass {
 public:
  IntegerRowPass(const Source<std::uint8_t>& source, const FilterSeparableSpec& spec, const WorkArea& work)
      : source_(source), work_(work), taps_(spec.RowKernel<std::int16_t>()), count_(spec.kernelWidth) {
    int lowest = 0;
    for (int i = 0; i < count_; ++i) lowest += std::min<int>(taps_[i], 0) * 255;
    bias_ = lowest + 32768;
  }

  int bias() const { return bias_; }

  void FilterRow(const std::uint8_t* row, int ringRow) const {
    const LessBias store = {work_.ring.Row<std::int16_t>(ringRow), static_cast<std::int16_t>(bias_)};
    ForExtendedRow(source_, row, count_, work_.ring.EndOfRow<std::uint8_t>(ringRow),
                   [&](const std::uint8_t* values, int begin, int end) {
                     Unrolled<3, 5, 7, 9>(
                         WeightedRows<std::uint8_t, std::int16_t>{values, source_.channels, {taps_, count_}}, 0,
                         [&](const auto& rows) { ForShortSums(rows, rows.taps, rows.taps.size(), begin, end, store); });
                   });
  }

  void FillConstantRow(int ringRow) const {
    int sum = 0;
    for (int i = 0; i < count_; ++i) sum += taps_[i];
    std::int16_t* const out = work_.ring.Row<std::int16_t>(ringRow);
    for (int e = 0; e < source_.size.width * source_.channels; ++e)
      out[e] = static_cast<std::int16_t>(sum * source_.borderPixel[e % source_.channels] - bias_);
  }

 private:
  struct LessBias {
    std::int16_t *out, bias;
    void operator()(__m128i sums, std::ptrdiff_t e) const {
      _mm_storeu_si128(reinterpret_cast<__m128i*>(out + e), _mm_sub_epi16(sums, _mm_set1_epi16(bias)));
    }
    void operator()(std::int16_t sum, std::ptrdiff_t e) const { out[e] = static_cast<std::int16_t>(sum - bias); }
  };

  const Source<std::uint8_t>& source_;
  const WorkArea& work_;
  const std::int16_t* taps_;
  int count_;
  int bias_;
};

template <class Dst>
class IntegerColumnPass {
 public:
  IntegerColumnPass(int length, const FilterSeparableSpec& spec, const WorkArea& work, int bias)
      : length_(length), work_(work), taps_(spec.ColumnKernel<std::int16_t>()), count_(spec.kernelHeight) {
    std::uint32_t offset = 0;
    for (int i = 0; i < count_; ++i) offset += static_cast<std::uint32_t>(bias * taps_[i]);
    store_ = {nullptr, static_cast<std::int32_t>(offset), std::min(2 * __builtin_ctz(spec.divisor), 31)};
  }

  void FilterColumns(int first, Dst* out) const {
    auto* const taps = reinterpret_cast<std::int16_t*>(work_.columnTaps);
    ArrangeTaps(taps_, count_, first, taps);
    Shifted store = store_;
    store.out = out;
    Unrolled<3, 5, 7, 9>(
        WeightedRows<std::int16_t, std::int16_t>{
            work_.ring.Row<std::int16_t>(0), 2 * work_.ring.stride, {taps, count_}},
        0, [&](const auto& rows) { ForIntegerSums(rows, rows.taps, rows.taps.size(), 0, length_, store); });
  }

 private:
  // Adds what the biases come to down a column, divides by 2^shift towards zero, and clamps.
  struct Shifted {
    Dst* out;
    std::int32_t offset;
    int shift;

    __m128i Shift(__m128i sums) const {
      sums = _mm_add_epi32(sums, _mm_set1_epi32(offset));
      // Negative 8u results become 0 however they are rounded.
      if constexpr (std::is_signed_v<Dst>) {
        const __m128i roundUp = _mm_set1_epi32(static_cast<int>((1u << shift) - 1));
        sums = _mm_add_epi32(sums, _mm_and_si128(_mm_srai_epi32(sums, 31), roundUp));
      }
      return _mm_sra_epi32(sums, _mm_cvtsi32_si128(shift));
    }
    void operator()(EightIntegers sums, std::ptrdiff_t e) const {
      StoreEight(Shift(sums.low), Shift(sums.high), out + e);
    }
    void operator()(std::int32_t sum, std::ptrdiff_t e) const {
      out[e] = Saturate<Dst>(_mm_cvtsi128_si32(Shift(_mm_cvtsi32_si128(sum))));
    }
  };

  int length_;  // of a row, in elements
  const WorkArea& work_;
  const std::int16_t* taps_;
  int count_;
  Shifted store_;
};

}  // namespace ryxcv
