// Halves 8-bit images with a kernel of five taps in integers alone: each source row becomes a row of 16-bit sums at its
// even pixels, and each result row a sum of five of these.
#pragma once

#include <cstddef>
#include <cstdint>

#include "filter/every_second.h"
#include "filter/integer_sums.h"
#include "pyramid/mirrored_ring.h"
#include "pyramid/shrink.h"

namespace ryxcv {

// The taps 1 4 6 4 1, rounded to nearest. No sum is larger than 16 bits hold.
class BinomialHalving {
 public:
  BinomialHalving(const LayerDownCall<std::uint8_t>& call, Scratch&) : width_(call.source.size.width) {}

  void FilterRow(const std::uint8_t* p, std::int16_t* sums) const {
    const std::ptrdiff_t last = width_ - 1, count = (width_ + 1) / 2;
    const auto sum = [=](std::ptrdiff_t x) {
      const auto pixel = [=](std::ptrdiff_t i) { return p[i < 0 ? -i : i <= last ? i : 2 * last - i]; };
      return static_cast<std::int16_t>(pixel(x - 2) + 4 * (pixel(x - 1) + pixel(x + 1)) + 6 * pixel(x) + pixel(x + 2));
    };
    sums[0] = sum(0);
    std::ptrdiff_t i = 1;
    for (; 2 * i + 17 <= last; i += 8) {
      const auto pairs = [=](std::ptrdiff_t x, int even, int odd) {
        const __m128i pixels = _mm_loadu_si128(reinterpret_cast<const __m128i*>(p + x));
        return _mm_maddubs_epi16(pixels, _mm_set1_epi16(static_cast<std::int16_t>(even | odd << 8)));
      };
      const __m128i eight =
          _mm_add_epi16(_mm_add_epi16(pairs(2 * i - 2, 1, 4), pairs(2 * i, 6, 4)), pairs(2 * i + 2, 1, 0));
      _mm_storeu_si128(reinterpret_cast<__m128i*>(sums + i), eight);
    }
    for (; i < count; ++i) sums[i] = sum(2 * i);
  }

  template <class Rows>
  void FilterColumns(const Rows& r, std::uint8_t* out) const {
    const std::ptrdiff_t count = (width_ + 1) / 2;
    const std::int16_t *const a = r[0], *const b = r[1], *const c = r[2], *const d = r[3], *const e = r[4];
#pragma GCC ivdep
    for (std::ptrdiff_t x = 0; x < count; ++x) {
      const std::uint16_t sum = static_cast<std::uint16_t>(a[x] + e[x] + 2 * c[x] + 4 * (b[x] + c[x] + d[x]) + 128);
      out[x] = static_cast<std::uint8_t>(sum >> 8);
    }
  }

 private:
  std::ptrdiff_t width_;
};

// The taps of the state. Sums are rounded down along the rows, and up from a quarter on down the columns.
class Halving {
 public:
  Halving(const LayerDownCall<std::uint8_t>& call, Scratch& scratch)
      : row_{nullptr, call.source.size.width, 1, call.source.border, nullptr},
        taps_(call.state.Kernel<std::int16_t>(), 5),
        copy_(scratch.Take<std::uint8_t>(2 * Half())) {}

  // Whether all sums fit into their integers.
  static bool Serves(const std::int16_t* taps) { return SumOfMagnitudes(taps, 5) <= INT16_MAX; }

  void FilterRow(const std::uint8_t* pixels, std::int16_t* sums) {
    row_.pixels = pixels;
    CopyInTurn<1>(row_, 2, copy_, copy_ + Half());
    Sum(EverySecond<std::uint8_t>{copy_, copy_ + Half(), 1}, sums, 0, 8);
  }
  template <class Rows>
  void FilterColumns(const Rows& rows, std::uint8_t* out) const {
    Sum(rows, out, 3 << 16, 18);
  }

 private:
  std::ptrdiff_t Half() const { return row_.width / 2 + 3; }

  template <class Rows, class Result>
  void Sum(const Rows& rows, Result* out, std::int32_t rounding, int shift) const {
    ForIntegerSums(rows, taps_, 5, 0, (row_.width + 1) / 2, [=](auto sums, std::ptrdiff_t x) {
      if constexpr (std::is_same_v<decltype(sums), EightIntegers>) {
        const __m128i add = _mm_set1_epi32(rounding);
        const EightIntegers results = (sums + EightIntegers{add, add}) >> shift;
        StoreEight(results.low, results.high, out + x);
      } else {
        const std::int32_t result = (sums + rounding) >> shift;
        out[x] = static_cast<Result>(
            std::clamp<std::int32_t>(result, std::numeric_limits<Result>::min(), std::numeric_limits<Result>::max()));
      }
    });
  }

  BorderedRow<std::uint8_t> row_;
  Taps<std::int16_t, 5> taps_;
  std::uint8_t* copy_;
};

template <class Filter>
Status Halve_8u(const LayerDownCall<std::uint8_t>& call) {
  const ImageSize size = call.source.size;
  Scratch scratch = call.state.WorkArea<std::int16_t>();
  Filter filter(call, scratch);
  MirroredRing<std::int16_t> ring((size.width + 1) / 2, 5, size.height, scratch);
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
