// The arithmetic that the Low_16s filters of rows and of columns share. It trades range for speed: sums wrap in 16
// bits, so that eight outputs stay in one vector, and instead of dividing, it multiplies by 16384 / divisor and shifts.
//
// Some elements near the ends of a row are summed in 32 bits, and there the quotient wraps. The two ways agree wherever
// the sum fits in 16 bits. Under 1 1 1 with divisor 3, elements of 20000 add up to 60000, which doesn't:
//
//   Short   60000 wraps to -5536, and that gives -1846
//   Long    60000 gives 19998
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <iterator>
#include <type_traits>

#include "filter/integer_sums.h"
#include "filter/taps.h"

namespace ryxcv {

// What a sum is multiplied by in place of a division: 0 for divisors beyond 16384.
constexpr int LowScaleFactor(int divisor) { return 16384 / divisor; }

// Quotients are rounded down.
class LowDivision {
 public:
  explicit LowDivision(int divisor) : factor_(LowScaleFactor(divisor)) {}

  // Of a sum in 32 bits, wrapped.
  std::int16_t operator()(std::int32_t sum) const {
    return static_cast<std::int16_t>(static_cast<std::uint32_t>(sum) * static_cast<std::uint32_t>(factor_) >> 14);
  }
  // Of sums in 16 bits, saturated. Only -32768 / -1 needs that.
  std::int16_t operator()(std::int16_t sum) const {
    return static_cast<std::int16_t>(std::min(sum * factor_ >> 14, INT16_MAX));
  }
  __m128i operator()(__m128i sums) const {
    if (FitsUpperHalf()) return UpperHalf(sums);
    return factor_ > 0 ? _mm_add_epi16(UpperHalf(sums), sums) : _mm_subs_epi16(UpperHalf(sums), sums);
  }

  // With four times the factor, the quotient is the upper half of the product. That takes 17 bits for 2, 1 and -1.
  bool FitsUpperHalf() const { return factor_ >= -8192 && factor_ < 8192; }
  __m128i UpperHalf(__m128i sums) const {
    return _mm_mulhi_epi16(sums, _mm_set1_epi16(static_cast<std::int16_t>(factor_ * 4)));
  }

 private:
  int factor_;
};

// By any other divisor than 2, 1 and -1.
struct FastLowDivision : LowDivision {
  __m128i operator()(__m128i sums) const { return UpperHalf(sums); }
};

inline bool IsSymmetric(const std::int16_t* taps, int size) {
  return std::equal(taps, taps + size / 2, std::reverse_iterator(taps + size));
}

// `rows[i] + x` is where tap i finds its element for output x.
template <int kSize>
class LowSums {
 public:
  LowSums(const std::int16_t* taps, int size, int divisor)
      : taps_(taps, size), symmetric_(IsSymmetric(taps, size)), division_(divisor) {}

  // One output, summed in 16 or in 32 bits.
  template <class Rows>
  std::int16_t Short(const Rows& rows, std::ptrdiff_t x) const {
    return division_(static_cast<std::int16_t>(Sum(rows, x)));
  }
  template <class Rows>
  std::int16_t Long(const Rows& rows, std::ptrdiff_t x) const {
    return division_(Sum(rows, x));
  }

  template <class Rows>
  void WriteShort(const Rows& rows, std::int16_t* result, std::ptrdiff_t begin, std::ptrdiff_t end) const {
    if constexpr (kSize == kAnySize) {
      ForShortSums<4>(rows, taps_, taps_.size(), begin, end, [=, division = division_](auto sums, std::ptrdiff_t x) {
        const auto quotients = division(sums);
        std::memcpy(result + x, &quotients, sizeof(quotients));
      });
    } else {
      const std::ptrdiff_t whole = end - (end - begin) % 8;
      WriteVectors(rows, std::array{result}, begin, whole);
      for (std::ptrdiff_t x = whole; x < end; ++x) result[x] = Short(rows, x);
    }
  }
  template <class Rows>
  void WriteLong(const Rows& rows, std::int16_t* result, std::ptrdiff_t begin, std::ptrdiff_t end) const {
    for (std::ptrdiff_t x = begin; x < end; ++x) result[x] = Long(rows, x);
  }

  // WriteShort for one or more rows of results at once. Row r meets its first tap in rows[r]. Writes whole vectors.
  template <class Rows, class Results>
  void WriteVectors(const Rows& rows, const Results& results, std::ptrdiff_t begin, std::ptrdiff_t end) const {
    const auto write = [&](auto symmetric, auto division) {
      WriteVectors<symmetric>(taps_, division, rows, results, begin, end);
    };
    const auto divide = [&](auto symmetric) {
      division_.FitsUpperHalf() ? write(symmetric, FastLowDivision(division_)) : write(symmetric, division_);
    };
    symmetric_ ? divide(std::true_type()) : divide(std::false_type());
  }

 private:
  template <class Rows>
  [[gnu::noinline]] std::int32_t Sum(const Rows& rows, std::ptrdiff_t x) const {
    std::uint32_t sum = 0;
    for (int i = 0; i < taps_.size(); ++i) sum += static_cast<std::uint32_t>(rows[i][x] * taps_[i]);
    return static_cast<std::int32_t>(sum);
  }

  // All arguments are copies. The stores can't change them, so they stay in registers. The loop is so short that its
  // address would matter, were it not unrolled.
  template <bool kSymmetric, class Division, class Rows, std::size_t kRows>
  static void WriteVectors(Taps<std::int16_t, kSize> taps, Division division, Rows rows,
                           std::array<std::int16_t*, kRows> results, std::ptrdiff_t begin, std::ptrdiff_t end) {
#pragma GCC unroll 2
    for (std::ptrdiff_t x = begin; x < end; x += 8) {
      __m128i sums[kRows];
      for (std::size_t r = 0; r < kRows; ++r)
        sums[r] = ShortSums<kSymmetric>(taps, [&](int i) { return LoadWords(rows[r + i] + x); });
      for (std::size_t r = 0; r < kRows; ++r)
        _mm_storeu_si128(reinterpret_cast<__m128i*>(results[r] + x), division(sums[r]));
    }
  }

  // From the middle tap outwards. Under a symmetric kernel, elements that share a tap are added before they are
  // multiplied.
  template <bool kSymmetric, class Element>
  static __m128i ShortSums(const Taps<std::int16_t, kSize>& taps, Element element) {
    const auto product = [&](__m128i elements, int i) { return _mm_mullo_epi16(elements, _mm_set1_epi16(taps[i])); };
    __m128i sums = product(element(kSize / 2), kSize / 2);
    for (int i = 0; i < kSize / 2; ++i) {
      const int j = kSize - 1 - i;
      sums = _mm_add_epi16(sums, kSymmetric ? product(_mm_add_epi16(element(i), element(j)), i)
                                            : _mm_add_epi16(product(element(i), i), product(element(j), j)));
    }
    return sums;
  }

  Taps<std::int16_t, kSize> taps_;
  bool symmetric_;
  LowDivision division_;
};

}  // namespace ryxcv
