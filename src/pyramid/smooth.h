// Smooths an image with a symmetric kernel, row by row and only where the next level needs it. Each source row is
// filtered once, along the row, into a ring of as many rows as the kernel has taps; a smoothed row is a sum down the
// ring.
//
// Rows of integers are filtered exactly and divided by a power of two. What comes out are whole numbers that floats
// hold exactly, so that one column pass serves all types. Its results are whole numbers, too: eight times the smoothed
// values.
#pragma once

#include <array>
#include <cmath>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <type_traits>

#include "border/source.h"
#include "core/scratch.h"
#include "filter/extended_row.h"
#include "filter/integer_sums.h"
#include "filter/taps.h"
#include "filter/write_outputs.h"
#include "pyramid/bordered_ring.h"
#include "pyramid/every_second.h"
#include "pyramid/orders.h"
#include "pyramid/state.h"

namespace ryxcv {

// 2^-n; infinite below -127, and 0 above 149.
inline float ScaleFactorFromTable(int n) { return std::ldexp(1.0f, -std::clamp(n, -128, 150)); }

// Applies f to one or two floats, or to the lanes of eight.
template <class Function, std::same_as<float>... V>
float Lanewise(Function f, V... x) {
  return f(x...);
}
template <class Function, std::same_as<EightFloats>... V>
EightFloats Lanewise(Function f, V... x) {
  return {f(x.low...), f(x.high...)};
}

// To the nearest whole number, by the caller's rounding mode; the second within the range of 16 bits.
inline float ToNearest(float x) { return std::nearbyint(x); }
inline __m128 ToNearest(__m128 x) { return _mm_round_ps(x, _MM_FROUND_CUR_DIRECTION | _MM_FROUND_NO_EXC); }
inline float ToNearest16s(float x) { return ToElement<std::int16_t, Rounding::Nearest>(x); }
inline __m128 ToNearest16s(__m128 x) { return _mm_cvtepi32_ps(ToWhole<std::int16_t, Rounding::Nearest>(x)); }

// kSmall: for images that are not larger than the kernel in both directions. kHalve: only every second pixel of a row.
template <class T, int kChannels, int kTaps, bool kSmall, bool kHalve>
class SmoothedRows {
  static constexpr bool kFloats = std::is_same_v<T, float>;
  static constexpr int kRowShift = sizeof(T) == 1 ? 8 : 10;
  using Tap = PyramidTap<T>;

 public:
  // What a smoothed row holds. Halved rows are ready for the next level.
  using Result = std::conditional_t<kHalve, T, float>;

  SmoothedRows(const Source<T>& source, const Tap* taps, int count, Scratch& scratch)
      : source_(source),
        count_(count),
        radius_(count / 2),
        length_(Before(std::ptrdiff_t{source.size.width} * kChannels)),
        taps_(taps),
        sumsFit_(SumsFit(taps, count)),
        columnTaps_(scratch.Take<float>(count)),
        window_(scratch.Take<const float*>(count)),
        extended_(scratch.Take<T>(RoomForEverySecond<kChannels>(source.size.width, radius_))),
        ring_(length_, count, source.size.height, scratch, source.border, radius_) {}

  // Elements of a smoothed row.
  std::ptrdiff_t Length() const { return length_; }

  // Once the scratch memory is known to be large enough.
  void Start() {
    const float scale = kFloats ? 1 : ScaleFactorFromTable(sizeof(T) == 1 ? 15 : 11);
    for (int i = 0; i < count_; ++i) columnTaps_[i] = taps_[i] * scale;
  }

  // Makes row y. Call it for ascending rows.
  void Make(std::ptrdiff_t y, Result* out) {
    ring_.SkipTo(y - radius_);
    ring_.MakeUpTo(y + radius_, [this](std::ptrdiff_t row, float* filtered) { FilterRow(source_.Row(row), filtered); });
    for (int i = 0; i < count_; ++i) window_[i] = ring_[y + i - radius_];
    if constexpr (kTaps == kAnySize) {
      FilterColumns(window_, out);
    } else {
      std::array<const float*, kTaps> window;
      std::copy_n(window_, kTaps, window.begin());
      FilterColumns(window, out);
    }
  }

 private:
  // Whether 32 bits hold the sums of a row, whatever the pixels are. Only kernels with large negative taps exceed them.
  static bool SumsFit(const Tap* taps, int count) {
    if constexpr (kFloats)
      return true;
    else
      return SumOfMagnitudes(taps, count) * std::numeric_limits<T>::max() <= INT32_MAX;
  }

  // How many smoothed elements stand before element e of the source row.
  std::ptrdiff_t Before(std::ptrdiff_t e) const {
    if (!kHalve) return e;
    const std::ptrdiff_t pixel = e / kChannels;
    return (pixel + 1) / 2 * kChannels + (pixel % 2 == 0 ? e % kChannels : 0);
  }

  void FilterRow(const T* pixels, float* out) {
    if constexpr (kHalve && kFloats && kChannels == 1) {
      // The loops read one element behind the last tap.
      ForExtendedRow(source_, pixels, count_ + 1, extended_,
                     [=, this](const float* values, std::ptrdiff_t begin, std::ptrdiff_t end) {
                       FilterRow(EverySecondInPlace{values}, Before(begin), Before(end), out);
                     });
    } else if constexpr (kHalve) {
      FilterRow(CopyEverySecond<kChannels>(source_, pixels, radius_, extended_), 0, length_, out);
    } else {
      ForExtendedRow(source_, pixels, count_, extended_,
                     [=, this](const T* values, std::ptrdiff_t begin, std::ptrdiff_t end) {
                       FilterRow(MovedRow<T>{values, kChannels}, begin, end, out);
                     });
    }
  }

  template <class Rows>
  void FilterRow(const Rows& rows, std::ptrdiff_t begin, std::ptrdiff_t end, float* out) const {
    const Taps<Tap, kTaps> taps(taps_, count_);
    if constexpr (kFloats) {
      const auto run = [&](std::ptrdiff_t runEnd, auto order) {
        runEnd = std::min(Before(runEnd), end);
        if (begin < runEnd) WriteRun(rows, taps, out, begin, runEnd, order);
        begin = std::max(begin, runEnd);
      };
      if constexpr (kSmall)
        run(std::ptrdiff_t{source_.size.width} * kChannels, kTapByTap);
      else
        ForRowOrders<kChannels, kTaps>(source_.size.width, radius_, run);
    } else if (kSmall || !sumsFit_) {
      const int each = kSmall ? kRowShift : 0, all = kRowShift - each;  // small images have each product divided
      for (std::ptrdiff_t x = begin; x < end; ++x) {
        std::int64_t sum = 0;
        for (int i = 0; i < count_; ++i) sum += rows[i][x] * taps[i] >> each;
        out[x] = static_cast<float>(sum >> all);
      }
    } else {
      ForIntegerSums(rows, taps, taps.size(), begin, end, [=](auto sums, std::ptrdiff_t x) {
        StoreLanes<float, Rounding::Truncate>(ToFloats(sums >> kRowShift), out + x);
      });
    }
  }

  template <class Rows, class RowTaps, class Order>
  static void WriteRun(const Rows& rows, const RowTaps& taps, float* out, std::ptrdiff_t begin, std::ptrdiff_t end,
                       Order order) {
    const std::ptrdiff_t rest = (end - begin) % 8;
    if (rest == 0 || end - begin < 8) return WriteSums(rows, taps, out, begin, end, order);
    WriteSums(rows, taps, out, begin, end - rest, order);
    WriteSums(rows, taps, out, end - 8, end, order);  // some of them twice: that is faster than the rest one by one
  }
  template <class Rows, class RowTaps, class Order>
  [[gnu::noinline, gnu::flatten]] static void WriteSums(const Rows rows, const RowTaps taps, float* out,
                                                        std::ptrdiff_t begin, std::ptrdiff_t end, Order order) {
    WriteOutputs<Rounding::Truncate>(rows, out, begin, end, [=](auto element) {
      return order(PairProducts{element, taps});
    });
  }

  // What becomes of a sum down the columns, or of one that has been rounded already.
  template <class V>
  static V Finish(V sum) {
    if constexpr (kHalve) return ToNearest(sum) * 0.125f + 0.5f;  // becomes an element by truncation
    if constexpr (sizeof(T) == 1) return ToNearest16s(sum);
    return ToNearest(sum);
  }

  template <class Rows>
  void FilterColumns(const Rows& rows, Result* out) const {
    const Taps<float, kTaps> taps(columnTaps_, count_);
    if constexpr (kFloats) {
      const auto order = [] {
        if constexpr (kSmall)
          return kTapByTap;
        else if constexpr (kTaps == kAnySize)
          return kCentreFourth;
        else
          return kCentreFirst;
      }();
      WriteRun(rows, taps, out, 0, length_, order);
    } else if constexpr (kSmall) {
      WriteExactSums(rows, 0, kChannels == 1 ? 0.5 : 0, out);
    } else {
      const std::ptrdiff_t blocks = Before(Whole(source_.size.width * kChannels, 8));
      const auto sum = [=](auto element) {
        const PairProducts products{element, taps};
        if constexpr (kTaps == 5)
          return kCentreThird(products);
        else
          return kCentreFirst(products);
      };
      WriteOutputs<Rounding::Truncate>(
          rows, out, 0, blocks, [=](auto element) { return Lanewise([](auto x) { return Finish(x); }, sum(element)); });
      if constexpr (kTaps == kAnySize) {
        WriteExactSums(rows, blocks, 0.5, out);
      } else {
        for (std::ptrdiff_t x = blocks; x < length_; ++x)
          StoreLanes<Result, Rounding::Truncate>(Finish(std::floor(sum(OneElement<Rows>{rows, x}) + 0.5f)), out + x);
      }
    }
  }

  // The elements from `begin` on.
  template <class Rows>
  void WriteExactSums(const Rows& rows, std::ptrdiff_t begin, double half, Result* out) const {
    for (std::ptrdiff_t x = begin; x < length_; ++x) {
      double sum = 0;
      for (int i = 0; i < count_; ++i) sum += static_cast<double>(rows[i][x]) * columnTaps_[i];
      StoreLanes<Result, Rounding::Truncate>(Finish(static_cast<float>(std::floor(sum + half))), out + x);
    }
  }

  const Source<T>& source_;
  const int count_, radius_;
  const std::ptrdiff_t length_;
  const Tap* const taps_;
  const bool sumsFit_;
  float* const columnTaps_;
  const float** const window_;
  T* const extended_;  // a source row with its border, or in two copies
  BorderedRing<float> ring_;
};

}  // namespace ryxcv
