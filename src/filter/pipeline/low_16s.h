// The arithmetic that the Low_16s filters of rows and of columns share. It trades range for speed: sums wrap in 16
// bits, so that eight outputs stay in one vector, and instead of dividing, it multiplies by 16384 / divisor and shifts.
//
// Near the ends of a row, sums have 32 bits, and the quotient wraps instead. The two agree wherever the sum fits into
// 16 bits. Under 1 1 1 with divisor 3, elements of 20000 add up to 60000, which doesn't:
//
//   WriteShort   60000 wraps to -5536, and that gives -1846
//   WriteLong    60000 gives 19998
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "filter/integer_sums.h"
#include "filter/pipeline/taps.h"

namespace ryxcv {

// Quotients are rounded down.
class LowDivision {
 public:
  explicit LowDivision(int divisor) : factor_(16384 / divisor) {}

  // Of sums in 16 bits, saturated. That matters only for -32768 / -1.
  __m128i operator()(__m128i sums) const {
    // Four times the factor, shifted by 16: the upper half of a product. Only for 2, 1 and -1 that needs a 17th bit.
    const __m128i quotients = _mm_mulhi_epi16(sums, _mm_set1_epi16(static_cast<std::int16_t>(factor_ * 4)));
    if (factor_ >= 8192) return _mm_add_epi16(quotients, sums);
    if (factor_ < -8192) return _mm_subs_epi16(quotients, sums);
    return quotients;
  }
  std::int16_t operator()(std::int16_t sum) const {
    return static_cast<std::int16_t>(std::min(sum * factor_ >> 14, INT16_MAX));
  }

  // Of a sum in 32 bits, wrapped.
  std::int16_t operator()(std::int32_t sum) const {
    return static_cast<std::int16_t>(static_cast<std::uint32_t>(sum) * static_cast<std::uint32_t>(factor_) >> 14);
  }

 private:
  int factor_;
};

// `rows[i] + x` is where tap i finds its element for output x.
template <int kSize>
class LowSums {
 public:
  LowSums(const std::int16_t* taps, int size, int divisor) : taps_(taps, size), division_(divisor) {}

  template <class Rows>
  void WriteShort(const Rows& rows, std::int16_t* result, std::ptrdiff_t begin, std::ptrdiff_t end) const {
    const Taps taps = taps_;
    ForShortSums(rows, taps, taps.size(), begin, end, [=, division = division_](auto sums, std::ptrdiff_t x) {
      const auto quotients = division(sums);
      std::memcpy(result + x, &quotients, sizeof(quotients));
    });
  }

  // Two rows of a column filter, which share most of their source rows. Writes a multiple of 8 elements.
  void WriteTwoShort(const std::int16_t* const* rows, std::int16_t* first, std::int16_t* second,
                     std::ptrdiff_t end) const {
    const Taps taps = taps_;
    const LowDivision division = division_;
    for (std::ptrdiff_t x = 0; x < end; x += 8) {
      __m128i sums[2] = {};
      const auto add = [&](__m128i& sum, __m128i elements, int tap) {
        sum = _mm_add_epi16(sum, _mm_mullo_epi16(elements, _mm_set1_epi16(taps[tap])));
      };
      add(sums[0], LoadWords(rows[0] + x), 0);
      for (int i = 1; i < taps.size(); ++i) {
        const __m128i elements = LoadWords(rows[i] + x);
        add(sums[0], elements, i);
        add(sums[1], elements, i - 1);
      }
      add(sums[1], LoadWords(rows[taps.size()] + x), taps.size() - 1);
      _mm_storeu_si128(reinterpret_cast<__m128i*>(first + x), division(sums[0]));
      _mm_storeu_si128(reinterpret_cast<__m128i*>(second + x), division(sums[1]));
    }
  }

  template <class Rows>
  void WriteLong(const Rows& rows, std::int16_t* result, std::ptrdiff_t begin, std::ptrdiff_t end) const {
    for (std::ptrdiff_t x = begin; x < end; ++x) {
      std::uint32_t sum = 0;
      for (int i = 0; i < taps_.size(); ++i) sum += static_cast<std::uint32_t>(rows[i][x] * taps_[i]);
      result[x] = division_(static_cast<std::int32_t>(sum));
    }
  }

 private:
  Taps<std::int16_t, kSize> taps_;
  LowDivision division_;
};

}  // namespace ryxcv
