// What norms are made of: the largest magnitude, the sum of all magnitudes, or that of their squares. Magnitudes are
// those of an image, or of the difference of two. There, those of the second image are taken along, for relative norms.
//
// All but the sums of floats, and of the squares of 16-bit elements, are exact.
#pragma once

#include <algorithm>
#include <bit>
#include <iterator>
#include <type_traits>

#include "statistics/exact_sums.h"
#include "statistics/lane_sums.h"

namespace ryxcv {

// The three kinds of norms: of an image, of a difference, and of a difference divided by that of the second image.
enum class NormOf { Image, Difference, Relative };

struct NormParts {
  double value, reference;
};

inline __m128 Absolute(__m128 x) { return _mm_and_ps(x, _mm_castsi128_ps(_mm_set1_epi32(INT32_MAX))); }

// |a|, or |a - b| and |b|. Floats come and go as their bits.
template <class T>
struct Magnitudes {
  TwoTerms operator()(__m128i a) const { return {a}; }
  TwoTerms operator()(__m128i a, __m128i b) const {
    if constexpr (sizeof(T) == 1) return {_mm_subs_epu8(a, b) | _mm_subs_epu8(b, a), b};
    if constexpr (sizeof(T) == 2) return {_mm_subs_epu16(a, b) | _mm_subs_epu16(b, a), b};
  }
};
template <>
struct Magnitudes<float> {
  TwoTerms operator()(__m128i a) const { return {_mm_castps_si128(Absolute(_mm_castsi128_ps(a)))}; }
  TwoTerms operator()(__m128i a, __m128i b) const {
    const __m128 difference = _mm_castsi128_ps(a) - _mm_castsi128_ps(b);
    return {_mm_castps_si128(Absolute(difference)), (*this)(b).first};
  }
};

// The largest magnitudes. Floats are compared by their bits: without a sign, these are in the order of the numbers, and
// above them are the NaNs.
template <class T>
class LargestTerm {
 public:
  void Add(int i, __m128i x) {
    if constexpr (sizeof(T) == 1) largest_[i] = _mm_max_epu8(largest_[i], x);
    if constexpr (sizeof(T) == 2) largest_[i] = _mm_max_epu16(largest_[i], x);
    if constexpr (sizeof(T) == 4) largest_[i] = _mm_max_epu32(largest_[i], x);
  }
  double Total() const {
    using Bits = std::conditional_t<sizeof(T) == 4, std::uint32_t, T>;
    Bits lanes[kResults * 16 / sizeof(T)];
    std::memcpy(lanes, largest_, sizeof(lanes));
    return std::bit_cast<T>(*std::max_element(std::begin(lanes), std::end(lanes)));
  }

 private:
  __m128i largest_[kResults] = {};
};
template <class T, int kStored, int kImages>
NormParts NormKernelInf(const PixelRegion<T, kStored, true, kImages>& region) {
  LargestTerm<T> value, reference;
  for (std::ptrdiff_t y = 0; y < region.size.height; ++y)
    region.Row(y).ForVectors([&](int i, auto selected, auto... pixels) {
      const TwoTerms terms = Magnitudes<T>()(pixels...);
      value.Add(i, Keep(terms.first, selected));
      reference.Add(i, Keep(terms.second, selected));
    });
  return {value.Total(), reference.Total()};
}

// Adds up floats, or their squares, in lanes for each row. The two halves of the lanes go to two totals, and these, in
// the end, into one float.
struct LaneTotal {
  double even = 0, odd = 0;

  void Add(__m128 lanes) {
    const __m128 halves = AddUpperHalf(lanes);
    even += halves[0];
    odd += halves[1];
  }
  double Total() const { return static_cast<float>(even + odd); }
};
template <bool kSquares>
struct FloatTerms {
  TwoLanes operator()(__m128 a) const { return {Term(a)}; }
  TwoLanes operator()(__m128 a, __m128 b) const { return {Term(a - b), Term(b)}; }

 private:
  static __m128 Term(__m128 x) { return kSquares ? x * x : Absolute(x); }
};
template <NormOf kOf, bool kSquares, int kStored, int kImages>
NormParts AddFloats(const PixelRegion<float, kStored, true, kImages>& region) {
  constexpr bool kL1OfDifference = kOf == NormOf::Difference && !kSquares;
  constexpr int kBlock = kStored == 1 || kL1OfDifference ? 4 : 8;
  const int single = kL1OfDifference ? region.coi - 1 : 0;
  LaneTotal value, reference;
  ForStrips(region, [&](const auto& strip) {
    const std::ptrdiff_t width = strip.size.width;
    ForEachRow(
        strip.size.height,
        [&](std::ptrdiff_t y) {
          return RowTerms{strip.Row(y), FloatTerms<kSquares>()};
        },
        [=](const auto& row) {
          decltype(row(0)) lanes = {};
          if constexpr (kOf != NormOf::Image || kStored != 1) {
            return AddBand(lanes, 0, width, kBlock, single, row);
          } else {
            decltype(row(0)) right = {};
            const std::ptrdiff_t rest = AddHalves(lanes, right, width, row);
            // The right halves join before the rest of the row, or behind it.
            if constexpr (kSquares) return AddBand(lanes, rest, width, kBlock, single, row) + right;
            return AddBand(lanes + right, rest, width, kBlock, single, row);
          }
        },
        [&](TwoLanes lanes) {
          value.Add(lanes.first);
          reference.Add(lanes.second);
        });
  });
  return {value.Total(), reference.Total()};
}

template <NormOf kOf, class T, int kStored, int kImages>
NormParts NormKernelL1(const PixelRegion<T, kStored, true, kImages>& region) {
  if constexpr (std::is_same_v<T, float>) {
    return AddFloats<kOf, false>(region);
  } else {
    const auto [value, reference] = ExactSums(region, Magnitudes<T>());
    return {static_cast<double>(value.sum), static_cast<double>(reference.sum)};
  }
}

// Adds up the squares of 16-bit elements, each rounded to a float. Neighbouring vectors of four are grouped and added
// up as floats; the four lanes of a group, or the two sums of every other lane, go to as many of four totals. Pixels
// that fill no whole group are added one by one to a single total.
template <NormOf kOf, int kStored>
class GroupedSquares {
 public:
  // `term` tells which magnitudes: TwoTerms::first or second.
  template <class Row>
  void AddRow(const Row& row, __m128i TwoTerms::*term) {
    const auto take = [term](auto selected, auto... pixels) {
      return Keep(Magnitudes<std::uint16_t>()(pixels...).*term, selected);
    };
    const auto eight = [&](std::ptrdiff_t x) { return Squares(row.At(x, take)); };
    const std::ptrdiff_t width = row.width;
    std::ptrdiff_t x = 0;
    if constexpr (kStored == 1 && kOf == NormOf::Image) {
      const auto sixteen = [&](std::ptrdiff_t begin) { return Sum(eight(begin) + eight(begin + 8)); };
      for (; x + 32 <= width; x += 32) Add(sixteen(x) + sixteen(x + 16));
      if (x + 16 <= width) {
        if ((AddressAsInteger(row.images[0]) | AddressAsInteger(row.mask)) % 16 == 0)
          AddPairs(sixteen(x), high_);
        else
          Add(sixteen(x));
        x += 16;
      }
    } else if constexpr (kStored == 1) {
      for (; x + 16 <= width; x += 16) {
        const TwoLanes left = eight(x), right = eight(x + 8);
        Add(kOf == NormOf::Relative ? Sum(left) + Sum(right) : Sum(left) + right.first + right.second);
      }
      if (kOf == NormOf::Relative && x + 8 <= width) {
        Add(eight(x).first);
        Add(eight(x).second);
        x += 8;
      }
    }
    for (; x + 8 <= width; x += 8) Add(Sum(eight(x)));
    if (x < width) AddRest(row.Rest(x, take), width - x, row.channel.index);
  }

  double Total() const {
    const __m128d pairs = low_ + high_;
    return pairs[0] + pairs[1];
  }

 private:
  static TwoLanes Squares(__m128i x) {
    const __m128 left = _mm_cvtepi32_ps(_mm_cvtepu16_epi32(x));
    const __m128 right = _mm_cvtepi32_ps(_mm_unpackhi_epi16(x, _mm_setzero_si128()));
    return {left * left, right * right};
  }
  static __m128 Sum(TwoLanes lanes) { return lanes.first + lanes.second; }

  void Add(__m128 group) {
    if constexpr (kOf == NormOf::Relative || (kStored == 3 && kOf == NormOf::Difference)) {
      AddPairs(group, low_);
    } else {
      low_ = low_ + _mm_cvtps_pd(group);
      high_ = high_ + _mm_cvtps_pd(_mm_movehl_ps(group, group));
    }
  }
  static void AddPairs(__m128 group, __m128d& totals) { totals = totals + _mm_cvtps_pd(AddUpperHalf(group)); }

  // Less than eight pixels.
  void AddRest(__m128i pixels, std::ptrdiff_t count, int channel) {
    std::ptrdiff_t i = 0;
    if (kStored == 1 && count >= 4) {
      Add(Squares(pixels).first);
      i = 4;
    }
    const int total = kOf != NormOf::Image ? channel % 2 : kStored == 3 ? channel : 2;
    constexpr bool kExact = kStored == 3 && kOf != NormOf::Image;
    std::uint16_t values[8];
    _mm_storeu_si128(reinterpret_cast<__m128i*>(values), pixels);
    for (; i < count; ++i) {
      const double square = double(values[i]) * values[i];
      (total < 2 ? low_ : high_)[total % 2] += kExact ? square : static_cast<float>(square);
    }
  }

  __m128d low_ = {}, high_ = {};  // totals 0 and 1, 2 and 3
};

template <NormOf kOf, class T, int kStored, int kImages>
NormParts NormKernelL2(const PixelRegion<T, kStored, true, kImages>& region) {
  if constexpr (std::is_same_v<T, float>) {
    return AddFloats<kOf, true>(region);
  } else if constexpr (sizeof(T) == 1) {
    const auto [value, reference] = ExactSums(region, Magnitudes<T>());
    return {static_cast<double>(value.squares), static_cast<double>(reference.squares)};
  } else {
    GroupedSquares<kOf, kStored> value, reference;
    for (std::ptrdiff_t y = 0; y < region.size.height; ++y) {
      value.AddRow(region.Row(y), &TwoTerms::first);
      if constexpr (kOf == NormOf::Relative) reference.AddRow(region.Row(y), &TwoTerms::second);
    }
    return {value.Total(), reference.Total()};
  }
}

}  // namespace ryxcv
