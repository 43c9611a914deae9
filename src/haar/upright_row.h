// The rows of an integral image: the running sum of a row of the source, plus the row above.
//
//                0 0  0  0
//     1 2 3      0 1  3  6
//     4 5 6      0 5 12 21
//
// Pixels are taken in groups: first the running sums within the group, then the sum of the groups before it, then the
// elements above. Floats depend on that order, and on which pixels are left over to be added one by one.
#pragma once

#include <smmintrin.h>

#include <cstddef>
#include <cstring>
#include <iterator>

#include "core/load.h"
#include "core/memory.h"
#include "haar/terms.h"

namespace ryxcv {

// a b c d gives a, a+b, (b+c)+a, (c+d)+(a+b).
inline __m128i RunningSums(__m128i x) {
  x = _mm_add_epi32(x, _mm_slli_si128(x, 4));
  return _mm_add_epi32(x, _mm_slli_si128(x, 8));
}
inline __m128 RunningSums(__m128 x) {
  x = x + _mm_castsi128_ps(_mm_slli_si128(_mm_castps_si128(x), 4));
  return x + _mm_castsi128_ps(_mm_slli_si128(_mm_castps_si128(x), 8));
}

inline __m128i RepeatLast(__m128i x) { return _mm_shuffle_epi32(x, 0xFF); }
inline __m128 RepeatLast(__m128 x) { return _mm_shuffle_ps(x, x, 0xFF); }

// The running sums of a group of pixels or of their squares, four in each vector.
template <int kVectors>
struct GroupOfInts {
  __m128i four[kVectors];
};
struct GroupOfFloats {
  __m128 four[1];
};

inline GroupOfFloats GroupSums(Pixels, const float* p, float) { return {RunningSums(_mm_loadu_ps(p))}; }

// Eight numbers of 16 bits. Their sums fit into 16 bits, too.
inline __m128i ShortRunningSums(__m128i x) {
  x = _mm_add_epi16(x, _mm_slli_si128(x, 2));
  x = _mm_add_epi16(x, _mm_slli_si128(x, 4));
  return _mm_add_epi16(x, _mm_slli_si128(x, 8));
}
inline __m128i LowHalf(__m128i x) { return _mm_cvtepu16_epi32(x); }
inline __m128i HighHalf(__m128i x) { return _mm_unpackhi_epi16(x, _mm_setzero_si128()); }

inline __m128i LoadShorts(const std::uint8_t* p) {
  return _mm_cvtepu8_epi16(_mm_loadl_epi64(reinterpret_cast<const __m128i*>(p)));
}
inline GroupOfInts<2> GroupSums(Pixels, const std::uint8_t* p, float) {
  const __m128i sums = ShortRunningSums(LoadShorts(p));
  return {LowHalf(sums), HighHalf(sums)};
}
// The sums up to every second pixel are those of pairs. Between them, the later pixel of the pair is taken off again.
inline GroupOfInts<4> GroupSums(Pixels, const std::uint8_t* p, std::int32_t) {
  const __m128i x = _mm_loadu_si128(reinterpret_cast<const __m128i*>(p));
  const __m128i later = ShortRunningSums(_mm_maddubs_epi16(x, _mm_set1_epi8(1)));
  const __m128i earlier = _mm_sub_epi16(later, _mm_srli_epi16(x, 8));
  const __m128i low = _mm_unpacklo_epi16(earlier, later), high = _mm_unpackhi_epi16(earlier, later);
  return {LowHalf(low), HighHalf(low), LowHalf(high), HighHalf(high)};
}
template <class Element>
GroupOfInts<2> GroupSums(Squares, const std::uint8_t* p, Element) {
  const __m128i x = LoadShorts(p), squares = _mm_mullo_epi16(x, x);
  const __m128i low = RunningSums(LowHalf(squares)), high = RunningSums(HighHalf(squares));
  return {low, _mm_add_epi32(high, RepeatLast(low))};
}

// Four sums as elements of an image.
template <class Element>
struct FourElements {
  using Lanes [[gnu::vector_size(16)]] = Wrapping<Element>;
  Lanes part[sizeof(Element) / 4];
};
inline FourElements<std::int32_t> ToElements(__m128i sums, std::int32_t) {
  return {reinterpret_cast<FourElements<std::int32_t>::Lanes>(sums)};
}
inline FourElements<float> ToElements(__m128i sums, float) { return {_mm_cvtepi32_ps(sums)}; }
inline FourElements<float> ToElements(__m128 sums, float) { return {sums}; }
inline FourElements<double> ToElements(__m128i sums, double) {
  return {_mm_cvtepi32_pd(sums), _mm_cvtepi32_pd(_mm_unpackhi_epi64(sums, sums))};
}

template <class Terms>
struct UprightRow {
  static constexpr int kMargin = 1;  // rows and columns more than the source has

  // Makes the row at `out` from the one above.
  template <class Src, class Element>
  static void Make(const Src* src, std::ptrdiff_t width, Element* out, std::ptrdiff_t step) {
    using Lanes = typename FourElements<Element>::Lanes;
    constexpr std::ptrdiff_t kGroup = sizeof(GroupSums(Terms{}, src, Element{})) / 4;
    const Element* above = AddBytes(out, -step);
    *out++ = *above++;
    Lanes before = {};  // the sum of all groups before, in every lane
    std::ptrdiff_t x = 0;
    const std::ptrdiff_t whole = width - width % kGroup;  // x + kGroup <= width makes a slower loop
    while (x < whole) {
      const auto group = GroupSums(Terms{}, src + x, Element{});
      for (const auto four : group.four)
        for (const Lanes sums : ToElements(four, Element{}).part) {
          const Lanes elements = LoadAs<Lanes>(above + x) + (before + sums);
          std::memcpy(out + x, &elements, sizeof(elements));
          x += sizeof(elements) / sizeof(Element);
        }
      before = before + ToElements(RepeatLast(*std::rbegin(group.four)), Element{}).part[0];
    }
    Wrapping<Element> sum = before[0];
    for (; x < width; ++x) {
      sum = sum + Terms::Of(src[x]);
      out[x] = above[x] + sum;
    }
  }
};

}  // namespace ryxcv
