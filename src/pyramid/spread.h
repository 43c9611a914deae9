// Enlarges images at any rate and with any kernel. Source pixel i stands at i * rate in the result and spreads over the
// outputs that the kernel reaches from there. Each output is the weighted mean of what it receives:
//
//   source   0     1     2      at rate 1.5, with the kernel 1 2 1
//   result   0   1   2   3      1 receives source 0 with the weight 1, and source 1, half a pixel away, with 1.5
//
// The sources and weights of all positions stand in one table. It serves the rows and the columns.
#pragma once

#include <cfloat>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "border/margins.h"
#include "core/convert_kernels.h"
#include "filter/sums.h"
#include "filter/write_outputs.h"
#include "pyramid/bordered_ring.h"
#include "pyramid/layer.h"

namespace ryxcv {

template <class T>
class SpreadTable {
  using Tap = PyramidTap<T>;
  // 8u means are computed in integers, in this unit.
  static constexpr float kUnit = sizeof(T) == 1 ? 32768 : 1;

 public:
  // What one position receives: weights[i] times source first + i.
  struct Sources {
    std::int32_t first, count;
    float inverse;  // of the sum of the weights
    const float* weights;
  };

  // For the positions 0 … positions-1.
  SpreadTable(int positions, int taps, float rate, Scratch& scratch)
      : positions_(positions),
        taps_(taps),
        rate_(rate),
        entries_(scratch.Take<Entry>(positions)),
        weights_(scratch.Take<float>(std::int64_t{positions} * taps)) {}

  // Whether source i stands at a whole position: its weights are then taps.
  bool IsWhole(int i) const { return Place(i).fraction == 0; }

  // Whether no weight is negative.
  bool IsPositive() const { return positive_; }

  Sources At(std::ptrdiff_t position) const {
    const Entry& entry = entries_[position];
    return {entry.first, entry.count, entry.inverse, weights_ + position * taps_};
  }

  void Fill(const Tap* taps) {
    const int radius = taps_ / 2;
    std::fill_n(entries_, positions_, Entry{});
    for (int i = -radius;; ++i) {
      const auto [whole, fraction] = Place(i);
      if (whole - radius >= positions_) break;
      if (fraction == 0) {
        // Outermost taps of 0 do not count as sources.
        const int reach = taps[0] == 0 ? radius - 1 : radius;
        for (int m = -reach; m <= reach; ++m) Add(whole + m, i, taps[radius + m]);
      } else {
        for (int m = -radius; m < radius; ++m)
          Add(whole + 1 + m, i, taps[radius + m] * fraction + (1 - fraction) * taps[radius + m + 1]);
      }
    }
    for (int p = 0; p < positions_; ++p) {
      const float sum = entries_[p].inverse;
      entries_[p].inverse = std::fabs(sum) > FLT_MIN ? kUnit / sum : sum;
    }
  }

 private:
  struct Entry {
    std::int32_t first, count;
    float inverse;  // while the table is filled: the sum itself
  };
  struct PlaceOfSource {
    int whole;
    float fraction;
  };

  // A position just below a whole number counts as that number and a negative fraction. A tap of 0 then becomes a
  // negative weight.
  PlaceOfSource Place(int i) const {
    const float x = static_cast<float>(i) * rate_;
    const int whole = static_cast<int>(std::floor(x + 100)) - 100;
    const float fraction = x - static_cast<float>(whole);
    return {whole, std::fabs(fraction) > FLT_MIN ? fraction : 0};
  }

  void Add(int position, int source, float weight) {
    if (position < 0 || position >= positions_) return;
    Entry& entry = entries_[position];
    if (entry.count == taps_) return;  // where floats are too coarse to tell the positions apart
    if (entry.count == 0) entry.first = source;
    weights_[std::ptrdiff_t{position} * taps_ + entry.count++] = weight;
    entry.inverse += weight;
    positive_ &= weight >= 0;
  }

  const int positions_, taps_;
  const float rate_;
  Entry* const entries_;
  float* const weights_;
  bool positive_ = true;
};

// Enlarges four source rows at once, one in each lane of a vector, and sums up the enlarged rows.
//
// Rows of 8u images hold whole numbers, in units of 1/128. Products with the weights between two taps are rounded one
// by one; those with taps are exact.
template <class T, int kChannels>
class SpreadRows {
  static constexpr bool kBytes = sizeof(T) == 1;
  static constexpr int kLanes = 4;

 public:
  SpreadRows(const LayerCall<T>& call, Scratch& scratch)
      : source_(call.source),
        length_(std::ptrdiff_t{call.dstSize.width} * kChannels),
        taps_(call.state.kernelSize),
        radius_(taps_ / 2),
        table_(std::max(call.dstSize.width, call.dstSize.height), taps_, call.state.rate, scratch),
        extended_(scratch.Take<T>((std::ptrdiff_t{source_.size.width} + 2 * radius_) * kChannels * kLanes)),
        window_(scratch.Take<const float*>(taps_)),
        ring_(length_, std::min(taps_ + kLanes - 1, source_.size.height), source_.size.height, scratch) {}

  void Start(const PyramidTap<T>* taps) { table_.Fill(taps); }

  // Makes row y of the result. Call it for ascending rows.
  void Make(std::ptrdiff_t y, T* out) {
    const auto sources = table_.At(y);
    // The rows above the image are mirrored from below its top.
    ring_.MakeUpTo(std::max(sources.first + sources.count - 1, -sources.first), [this](std::ptrdiff_t row, float*) {
      if (row % kLanes == 0) EnlargeRows(row);
    });
    for (int i = 0; i < sources.count; ++i) window_[i] = ring_[sources.first + i];
    if constexpr (kBytes) {
      table_.IsPositive() ? MixBytes<std::int32_t>(sources, out) : MixBytes<double>(sources, out);
    } else {
      WriteOutputs<Rounding::Truncate>(window_, out, 0, length_, [=](auto element) {
        const Products<decltype(element), const float*> products = {element, sources.weights};
        return AddAscending(decltype(element(0)){}, 0, sources.count, products) * sources.inverse;
      });
    }
  }

 private:
  // The rows from `first` on, as far as there are any.
  void EnlargeRows(std::ptrdiff_t first) {
    const int width = source_.size.width, rows = std::min<int>(kLanes, source_.size.height - first);
    const T* from[kLanes];
    float* to[kLanes];
    for (int i = 0; i < kLanes; ++i) {
      const std::ptrdiff_t row = first + std::min(i, rows - 1);
      from[i] = source_.Row(row);
      to[i] = ring_[row];
    }
    T* const pixels = extended_ + radius_ * kChannels * kLanes;
#pragma GCC ivdep
    for (std::ptrdiff_t e = 0; e < std::ptrdiff_t{width} * kChannels; ++e)
      for (int i = 0; i < kLanes; ++i) pixels[e * kLanes + i] = from[i][e];
    constexpr int kPixelBytes = kLanes * kChannels * sizeof(T);
    auto* const bytes = reinterpret_cast<std::uint8_t*>(pixels);
    MakeMargin<kPixelBytes>(bytes, width, -radius_, 0, BorderKind::Mirror, nullptr);
    MakeMargin<kPixelBytes>(bytes, width, width, width + radius_, BorderKind::Mirror, nullptr);

    for (std::ptrdiff_t e = 0; e < length_; e += 4) {
      __m128 means[4] = {};
      for (int i = 0; i < 4 && e + i < length_; ++i) means[i] = Mean(e + i);
      _MM_TRANSPOSE4_PS(means[0], means[1], means[2], means[3]);
      for (int i = 0; i < rows; ++i) _mm_storeu_ps(to[i] + e, means[i]);
    }
  }

  // Element e of the enlarged rows.
  __m128 Mean(std::ptrdiff_t e) const {
    const auto sources = table_.At(e / kChannels);
    const T* const values = extended_ + ((sources.first + radius_) * kChannels + e % kChannels) * kLanes;
    const auto product = [=](int i) { return LoadLanes(values + i * kChannels * kLanes) * sources.weights[i]; };
    if constexpr (kBytes) {
      const auto finish = [&](__m128 sum) {
        return _mm_floor_ps(TowardZero(sum * sources.inverse + 128.0f) * 0x1p-8f);
      };
      if (table_.IsPositive()) {
        return finish(AddAscending(__m128{}, 0, sources.count, [=](int i) {
          const __m128 exact = product(i), whole = TowardZero(exact);
          return whole + _mm_and_ps(_mm_cmpge_ps(exact - whole, _mm_set1_ps(0.5f)), _mm_set1_ps(1));
        }));
      }
      __m128i sum = {};
      for (int i = 0; i < sources.count; ++i)
        sum =
            _mm_add_epi32(sum, table_.IsWhole(sources.first + i) ? _mm_cvttps_epi32(product(i)) : AddHalf(product(i)));
      return finish(_mm_cvtepi32_ps(sum));
    } else {
      return AddAscending(__m128{}, 0, sources.count, product) * sources.inverse;
    }
  }

  // Cuts off the fractions of the lanes plus 0.5. Doubles hold these sums exactly.
  static __m128i AddHalf(__m128 x) {
    const auto two = [](__m128 lanes) { return _mm_cvttpd_epi32(_mm_cvtps_pd(lanes) + 0.5); };
    return _mm_unpacklo_epi64(two(x), two(_mm_movehl_ps(x, x)));
  }

  // Sum holds all sums exactly: double, or a 32-bit integer where no weight is negative.
  template <class Sum>
  void MixBytes(const typename SpreadTable<T>::Sources& sources, T* out) const {
    const auto cutOff = [](float product) {
      if constexpr (std::is_integral_v<Sum>)
        return static_cast<Sum>(product);
      else
        return std::trunc(product);
    };
    constexpr std::ptrdiff_t kBlock = 64;
    for (std::ptrdiff_t begin = 0; begin < length_; begin += kBlock) {
      const std::ptrdiff_t n = std::min(kBlock, length_ - begin);
      Sum sums[kBlock] = {};
      for (int i = 0; i < sources.count; ++i) {
        const float* const row = window_[i] + begin;
        const float weight = sources.weights[i];
        if (table_.IsWhole(sources.first + i))
          for (std::ptrdiff_t x = 0; x < n; ++x) sums[x] += static_cast<Sum>(row[x]) * static_cast<Sum>(weight);
        else
          for (std::ptrdiff_t x = 0; x < n; ++x) sums[x] += cutOff(row[x] * weight);
      }
      float means[kBlock];
      for (std::ptrdiff_t x = 0; x < n; ++x)
        means[x] = (static_cast<float>(sums[x]) * sources.inverse + 0x1p21f) * 0x1p-22f;
      const float* const rows[] = {means};
      WriteOutputs<Rounding::Truncate>(rows, out + begin, 0, n, [](auto element) { return element(0); });
    }
  }

  const Source<T>& source_;
  const std::ptrdiff_t length_;
  const int taps_, radius_;
  SpreadTable<T> table_;
  T* const extended_;  // four source rows with their borders, element by element
  const float** const window_;
  BorderedRing<float> ring_;
};

template <class T, int kChannels>
Status Spread(const LayerCall<T>& call) {
  Scratch scratch = call.WorkArea();
  SpreadRows<T, kChannels> rows(call, scratch);
  if (!scratch.Fits()) return ErrSize;
  rows.Start(call.Kernel());
  for (std::ptrdiff_t y = 0; y < call.dstSize.height; ++y) rows.Make(y, call.Row(y));
  return StatusOk;
}

}  // namespace ryxcv
