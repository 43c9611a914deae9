// Halves 8-bit images with a kernel of five taps in integers alone: each source row becomes a row of 16-bit sums at its
// even pixels, and each result row a sum of five of these.
#pragma once

#include <cstddef>
#include <cstdint>

#include "core/saturate.h"
#include "filter/integer_sums.h"
#include "filter/taps.h"
#include "pyramid/bordered_ring.h"
#include "pyramid/every_second.h"
#include "pyramid/layer.h"

namespace ryxcv {

// The taps 1 4 6 4 1. No sum is larger than 16 bits hold. Images of one channel are rounded to nearest; those of three
// up from 7/16 on, as by the filters for all kernels.
template <int kChannels>
class BinomialHalving {
 public:
  BinomialHalving(const LayerCall<std::uint8_t>& call, Scratch& scratch)
      : source_(call.source),
        count_(std::ptrdiff_t{call.dstSize.width} * kChannels),
        copies_(scratch.Take<std::uint8_t>(RoomForEverySecond<kChannels>(source_.size.width, 2))) {}

  void FilterRow(const std::uint8_t* pixels, std::int16_t* sums) const {
    if constexpr (kChannels == 1)
      SumPairs(pixels, source_.size.width, sums);
    else
      Sum<0, 0>(CopyEverySecond<kChannels>(source_, pixels, 2, copies_), sums);
  }
  template <class Rows>
  void FilterColumns(const Rows& rows, std::uint8_t* out) const {
    Sum<kChannels == 1 ? 128 : 144, 8>(rows, out);
  }

 private:
  // One instruction multiplies and adds eight pairs of neighbouring pixels. A function of its own keeps the taps in
  // registers.
  [[gnu::noinline]] static void SumPairs(const std::uint8_t* p, std::ptrdiff_t width, std::int16_t* sums) {
    const auto sum = [=](std::ptrdiff_t x) {
      const auto pixel = [=](std::ptrdiff_t i) { return p[i < 0 ? -i : i < width ? i : 2 * (width - 1) - i]; };
      return static_cast<std::int16_t>(pixel(x - 2) + 4 * (pixel(x - 1) + pixel(x + 1)) + 6 * pixel(x) + pixel(x + 2));
    };
    const auto sumEight = [=](std::ptrdiff_t i) {
      const auto pairs = [=](std::ptrdiff_t x, int even, int odd) {
        const __m128i pixels = _mm_loadu_si128(reinterpret_cast<const __m128i*>(p + 2 * i + x));
        return _mm_maddubs_epi16(pixels, _mm_set1_epi16(static_cast<std::int16_t>(even | odd << 8)));
      };
      const __m128i eight = _mm_add_epi16(_mm_add_epi16(pairs(-2, 1, 4), pairs(0, 6, 4)), pairs(2, 1, 0));
      _mm_storeu_si128(reinterpret_cast<__m128i*>(sums + i), eight);
    };
    sums[0] = sum(0);
    std::ptrdiff_t i = 1;
    if (const std::ptrdiff_t last = (width - 18) / 2; last > 0) {  // the last eight that read within the row
      for (; i < last; i += 8) sumEight(i);
      sumEight(last);
      i = last + 8;
    }
    for (; 2 * i < width; ++i) sums[i] = sum(2 * i);
  }

  template <int kRounding, int kShift, class Rows, class Result>
  void Sum(const Rows& rows, Result* out) const {
    const auto *const a = rows[0], *const b = rows[1], *const c = rows[2], *const d = rows[3], *const e = rows[4];
#pragma GCC ivdep
    for (std::ptrdiff_t x = 0; x < count_; ++x) {
      const auto sum = static_cast<std::uint16_t>(a[x] + e[x] + 2 * c[x] + 4 * (b[x] + c[x] + d[x]) + kRounding);
      out[x] = static_cast<Result>(sum >> kShift);
    }
  }

  const Source<std::uint8_t>& source_;
  const std::ptrdiff_t count_;  // of the elements in a row of the result
  std::uint8_t* const copies_;
};

// The taps of the state. Sums are rounded down along the rows, and up from a quarter on down the columns.
class Halving {
 public:
  Halving(const LayerCall<std::uint8_t>& call, Scratch& scratch)
      : source_(call.source),
        count_(call.dstSize.width),
        taps_(call.Kernel(), 5),
        copies_(scratch.Take<std::uint8_t>(RoomForEverySecond<1>(source_.size.width, 2))) {}

  // Whether all sums fit into their integers, whatever the pixels are.
  static bool Serves(const std::int16_t* taps) {
    std::int64_t positive = 0, negative = 0;
    for (int i = 0; i < 5; ++i) (taps[i] > 0 ? positive : negative) += taps[i];
    const std::int64_t high = positive * 255 >> 8, low = negative * 255 >> 8;  // the outermost sums of a row
    return high <= INT16_MAX && low >= INT16_MIN && positive * high + negative * low + kRounding <= INT32_MAX;
  }

  void FilterRow(const std::uint8_t* pixels, std::int16_t* sums) const {
    Sum(CopyEverySecond<1>(source_, pixels, 2, copies_), sums, 0, 8);
  }
  template <class Rows>
  void FilterColumns(const Rows& rows, std::uint8_t* out) const {
    Sum(rows, out, kRounding, 18);
  }

 private:
  static constexpr std::int32_t kRounding = 3 << 16;

  template <class Rows, class Result>
  void Sum(const Rows& rows, Result* out, std::int32_t rounding, int shift) const {
    ForIntegerSums(rows, taps_, 5, 0, count_, [=](auto sums, std::ptrdiff_t x) {
      if constexpr (std::is_same_v<decltype(sums), EightIntegers>) {
        const __m128i add = _mm_set1_epi32(rounding);
        const EightIntegers results = (sums + EightIntegers{add, add}) >> shift;
        StoreEight(results.low, results.high, out + x);
      } else {
        out[x] = Saturate<Result>((sums + rounding) >> shift);
      }
    });
  }

  const Source<std::uint8_t>& source_;
  const std::ptrdiff_t count_;
  const Taps<std::int16_t, 5> taps_;
  std::uint8_t* const copies_;
};

template <class Filter, int kChannels = 1>
Status Halve_8u(const LayerCall<std::uint8_t>& call) {
  Scratch scratch = call.WorkArea();
  const Filter filter(call, scratch);
  BorderedRing<std::int16_t> ring(std::ptrdiff_t{call.dstSize.width} * kChannels, 5, call.source.size.height, scratch);
  if (!scratch.Fits()) return ErrSize;
  for (std::ptrdiff_t y = 0; y < call.dstSize.height; ++y) {
    ring.MakeUpTo(2 * y + 2,
                  [&](std::ptrdiff_t row, std::int16_t* sums) { filter.FilterRow(call.source.Row(row), sums); });
    const std::int16_t* const rows[] = {ring[2 * y - 2], ring[2 * y - 1], ring[2 * y], ring[2 * y + 1],
                                        ring[2 * y + 2]};
    filter.FilterColumns(rows, call.Row(y));
  }
  return StatusOk;
}

}  // namespace ryxcv
