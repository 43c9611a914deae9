// The passes of a separable filter whose ring holds floats.
#pragma once

#include <algorithm>

#include "filter/extended_row.h"
#include "filter/integer_sums.h"
#include "filter/separable/orders.h"
#include "filter/separable/work_area.h"

namespace ryxcv {

// Filters a row in one of two ways: as integer sums that are rounded once, or as float sums in the
// order that `kernels` lays down. It keeps references to the source, the work area and the
// kernels, which must outlive it.
template <class Src>
class FloatRowPass {
  using Tap = TapFor<Src>;

 public:
  FloatRowPass(const Source<Src>& source, const FilterSeparableSpec& spec, const WorkArea& work,
               const PassKernels<float>& kernels)
      : source_(source),
        work_(work),
        taps_(spec.RowKernel<Tap>()),
        count_(spec.kernelWidth),
        divisor_(static_cast<float>(spec.divisor)),
        scale_(1.0f / divisor_),
        kernels_(kernels) {
    // The float kernels and FillConstantRow read the taps from this copy, whatever type the spec
    // holds.
    for (int i = 0; i < count_; ++i) work.rowTaps[i] = taps_[i];
    // A null kernel must never be reached through Write, so a tap count without one always takes
    // the integer way. 8u rows with 3 or 5 taps are such a case. For float taps `exact_` stays
    // false.
    if constexpr (std::is_integral_v<Tap>) {
      // Where no sum can leave the range in which floats are exact, all orders give the exact sum.
      exact_ = !kernels.Has(count_) || FloatsHoldSums<Src>(taps_, count_);
    }
  }

  void FilterRow(const Src* row, int ringRow) const {
    float* const out = work_.ring.Row(ringRow);
    if constexpr (std::is_integral_v<Tap>) {
      if (exact_) {
        // The whole integer sum becomes a float before it is scaled.
        const auto store = [=, scale = scale_](auto sums, std::ptrdiff_t e) {
          StoreLanes<float, Rounding::Truncate>(ToFloats(sums) * scale, out + e);
        };
        return ForExtendedRow(
            source_, row, count_, work_.ring.EndOfRow<Src>(ringRow), [&](const Src* values, int begin, int end) {
              Unrolled<3, 5, 7, 9>(
                  WeightedRows<Src, Tap>{values, source_.channels, {taps_, count_}}, 0,
                  [&](const auto& rows) { ForIntegerSums(rows, rows.taps, rows.taps.size(), begin, end, store); });
            });
      }
    }
    ForExtendedRow(
        source_, row, count_, work_.ring.EndOfRow<float>(ringRow), [&](const float* values, int begin, int end) {
          kernels_.Write({values, source_.channels, {work_.rowTaps, count_}}, source_.size.width, out, begin, end, 1);
        });
    // The kernels wrote plain sums, so the division for integer taps follows here, over the
    // finished row.
    if constexpr (std::is_integral_v<Tap>)
      std::transform(out, out + source_.size.width * source_.channels, out, [this](float sum) { return sum * scale_; });
  }

  // What a row of the border value is filtered to. For one channel the divisor divides.
  void FillConstantRow(int ringRow) const {
    // The taps are summed once for the whole row: taps 1 2 1 with divisor 4 turn a border value of
    // 10 into 4 * 10 / 4 = 10.
    const float sum = AddAscending(0.0f, 0, count_, [this](int i) { return work_.rowTaps[i]; });
    float* const out = work_.ring.Row(ringRow);
    for (int e = 0; e < source_.size.width * source_.channels; ++e) {
      // Channels lie interleaved: element 4 of a three-channel row takes border value 4 % 3 = 1.
      const float value = sum * static_cast<float>(source_.borderPixel[e % source_.channels]);
      out[e] = source_.channels == 1 ? value / divisor_ : value * scale_;
    }
  }

 private:
  const Source<Src>& source_;
  const WorkArea& work_;
  const Tap* taps_;
  int count_;
  // `scale_` is computed from `divisor_`, so `divisor_` must be declared first.
  float divisor_, scale_;
  const PassKernels<float>& kernels_;
  bool exact_ = false;
};

template <class Dst>
class FloatColumnPass {
  using Tap = TapFor<Dst>;

 public:
  FloatColumnPass(int length, const FilterSeparableSpec& spec, const WorkArea& work)
      : length_(length),
        work_(work),
        taps_(spec.ColumnKernel<Tap>()),
        count_(spec.kernelHeight),
        scale_(1.0f / static_cast<float>(spec.divisor)) {}

  // `first` is the ring row that holds the topmost row.
  void FilterColumns(int first, Dst* out) const {
    // The taps are turned to match the ring, whose rows stay in place: with three taps and `first`
    // 1, ring rows 1, 2 and 0 take taps 0, 1 and 2. As `first` moves on, this is redone for each
    // result row.
    ArrangeTaps(taps_, count_, first, work_.columnTaps);
    // `first` goes along because the kernels choose their order of additions by it.
    SeparableColumnPass<Dst>.Write({work_.ring.rows, work_.ring.stride, {work_.columnTaps, count_}, first}, length_,
                                   out, 0, length_, scale_);
  }

 private:
  int length_;  // of a row, in elements
  const WorkArea& work_;
  const Tap* taps_;
  int count_;
  float scale_;
};

}  // namespace ryxcv
