// A classifier stage at one position, or at four neighbouring ones in the lanes of vectors. Both give the same results.
//
// Each feature adds up weight * rectangle, and picks val1 where that sum is below threshold * norm, else val2. The
// result is the sum of what the features picked.
#pragma once

#include <smmintrin.h>

#include <cstdint>
#include <type_traits>

#include "core/load.h"
#include "haar/classifier_state.h"

namespace ryxcv {

using FourInts [[gnu::vector_size(16)]] = std::uint32_t;

// A rectangle as a float.
inline float ToFloats(float x) { return x; }
inline float ToFloats(std::uint32_t x) { return static_cast<float>(static_cast<std::int32_t>(x)); }
inline FourFloats ToFloats(FourFloats x) { return x; }
inline FourFloats ToFloats(FourInts x) { return _mm_cvtepi32_ps(__m128i(x)); }

// The sums of features. Pick compares them with threshold * norm.
template <class Floats>
struct FloatSum {
  Floats sums = {};

  template <class Rects>
  void Add(float weight, Rects rects) {
    sums = sums + weight * ToFloats(rects);
  }
  Floats Pick(float threshold, Floats norms, float val1, float val2, int) const {
    return threshold * norms > sums ? Floats{} + val1 : Floats{} + val2;
  }
};

// 64-bit sums of integers, shifted to the left before they are compared.
struct WideSum {
  std::uint64_t sum = 0;

  void Add(std::int32_t weight, std::uint32_t rect) { sum += std::int64_t{weight} * static_cast<std::int32_t>(rect); }
  std::uint32_t Pick(std::int32_t threshold, std::uint32_t norm, std::int32_t val1, std::int32_t val2,
                     int shift) const {
    const std::int64_t shifted = shift < 64 ? sum << shift : 0;
    return shifted < std::int64_t{threshold} * static_cast<std::int32_t>(norm) ? val1 : val2;
  }
};
struct FourWideSums {
  __m128i even = {}, odd = {};  // of the lanes 0 and 2, and of 1 and 3

  static __m128i Even(std::int32_t factor, FourInts x) { return _mm_mul_epi32(_mm_set1_epi32(factor), __m128i(x)); }
  static __m128i Odd(std::int32_t factor, FourInts x) {
    return _mm_mul_epi32(_mm_set1_epi32(factor), _mm_srli_epi64(__m128i(x), 32));
  }
  void Add(std::int32_t weight, FourInts rect) {
    even = _mm_add_epi64(even, Even(weight, rect));
    odd = _mm_add_epi64(odd, Odd(weight, rect));
  }
  FourInts Pick(std::int32_t threshold, FourInts norm, std::int32_t val1, std::int32_t val2, int shift) const {
    const __m128i evenBelow = _mm_cmpgt_epi64(Even(threshold, norm), _mm_slli_epi64(even, shift));
    const __m128i oddBelow = _mm_cmpgt_epi64(Odd(threshold, norm), _mm_slli_epi64(odd, shift));
    const __m128i below = _mm_blend_epi16(evenBelow, oddBelow, 0xCC);
    return FourInts(_mm_blendv_epi8(_mm_set1_epi32(val2), _mm_set1_epi32(val1), below));
  }
};

// How many positions are taken at a time, and in what.
struct One {
  using Floats = float;
  using Ints = std::uint32_t;
  using WideSums = WideSum;
};
struct Four {
  using Floats = FourFloats;
  using Ints = FourInts;
  using WideSums = FourWideSums;
};

// An integral image from the current position on.
template <class Element>
struct Origin {
  const Element* elements;
  std::ptrdiff_t stride;  // elements from one row to the next
};

// `origins` are those for upright and for tilted features.
template <class Lanes, class Element, class Number>
auto StageSum(const HaarClassifierState* state, const Origin<Element> (&origins)[2], const Number* norm, int shift) {
  constexpr bool kFloats = std::is_same_v<Number, float>;
  using Rects = std::conditional_t<std::is_same_v<Element, float>, typename Lanes::Floats, typename Lanes::Ints>;
  using Values = std::conditional_t<kFloats, typename Lanes::Floats, typename Lanes::Ints>;
  using Sums = std::conditional_t<kFloats, FloatSum<typename Lanes::Floats>, typename Lanes::WideSums>;

  const Values norms = LoadAs<Values>(norm);
  Values total = {};
  const auto* feature = RecordAt<const HaarFeatureEntry<Number>>(state, state->features);
  for (const auto* const end = feature + state->featureCount; feature != end; ++feature) {
    const Origin<Element> origin = origins[feature->indexAndTilt & 1];
    const auto at = [origin](ImagePoint corner) {
      return LoadAs<Rects>(origin.elements + corner.y * origin.stride + corner.x);
    };
    Sums sums;
    const auto* rect = RecordAt<const HaarRectRecord<Number>>(state, feature->rects);
    for (const auto* const last = rect + feature->rectCount; rect != last; ++rect) {
      const Corners corners = rect->corners;
      sums.Add(rect->weight, ((at(corners.a) - at(corners.b)) - at(corners.c)) + at(corners.d));
    }
    total = total + sums.Pick(feature->threshold, norms, feature->val1, feature->val2, shift);
  }
  return total;
}

}  // namespace ryxcv
