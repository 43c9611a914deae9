// The arithmetic of both passes of the Gaussian filter. An output is the sum of an odd number of taps; those at the
// same distance from the middle share a weight and are added first:
//
//   taps a b c d e, half kernel g0 g1 g2:   ((a+e)*g0 + (b+d)*g1) + c*g2
//
// Across a row the taps are neighbouring pixels; down a column they are the rows of a ring.
#pragma once

#include <cstddef>
#include <cstdint>

#include "core/lanes.h"
#include "core/memory.h"

namespace ryxcv {

// The places of the taps of output 0; those of output x lie x floats further on. In a ring the taps wrap from the last
// place to the first.
struct TapPlaces {
  const float* first;
  std::ptrdiff_t stride;  // floats from one place to the next
  int count;
  int start = 0;  // the place of tap 0

  const float* last = first + stride * (count - 1);

  const float* After(const float* place) const { return place == last ? first : place + stride; }
  const float* Before(const float* place) const { return place == first ? last : place - stride; }
};

// A row is computed in groups of elements, which start at a 16-byte boundary. The elements before and behind them stand
// alone; with seven taps this changes the order of their additions.
struct Groups {
  int begin, end;

  Groups(const void* row, int count, int groupSize) : begin(count), end(count) {
    const int misalignment = static_cast<int>(AddressAsInteger(row) % 16);
    const int lead = misalignment == 0 ? 0 : (16 - misalignment) / 4;
    if (misalignment % 4 != 0 || count < lead + groupSize) return;
    begin = lead;
    end = count - (count - lead) % groupSize;
  }
};

// Sixteen neighbouring floats. An AlignedBlock is one that is loaded from a 16-byte boundary, which saves instructions.
struct Block {
  __m128 a, b, c, d;
};
struct AlignedBlock : Block {};
inline Block operator+(const Block& x, const Block& y) { return {x.a + y.a, x.b + y.b, x.c + y.c, x.d + y.d}; }

inline float Times(float x, float factor) { return x * factor; }
inline __m128 Times(__m128 x, float factor) { return x * _mm_set1_ps(factor); }
inline Block Times(const Block& x, float factor) {
  return {Times(x.a, factor), Times(x.b, factor), Times(x.c, factor), Times(x.d, factor)};
}

template <class V>
V Load(const float* p);
template <>
inline float Load(const float* p) {
  return *p;
}
template <>
inline __m128 Load(const float* p) {
  return LoadLanes(p);
}
template <>
inline Block Load(const float* p) {
  return {LoadLanes(p), LoadLanes(p + 4), LoadLanes(p + 8), LoadLanes(p + 12)};
}

template <>
inline AlignedBlock Load(const float* p) {
  return {{_mm_load_ps(p), _mm_load_ps(p + 4), _mm_load_ps(p + 8), _mm_load_ps(p + 12)}};
}

// Stores sixteen sums, which are in the range of T but for their rounding. A stream passes by the cache.
template <class T>
[[gnu::always_inline]] inline void Store(const Block& x, T* p, bool stream) {
  __m128i elements[sizeof(T)];
  if constexpr (std::is_same_v<T, float>) {
    const __m128 lanes[] = {x.a, x.b, x.c, x.d};
    for (int i = 0; i < 4; ++i) elements[i] = _mm_castps_si128(lanes[i]);
  } else {
    const __m128i a = _mm_cvtps_epi32(x.a), b = _mm_cvtps_epi32(x.b);
    const __m128i c = _mm_cvtps_epi32(x.c), d = _mm_cvtps_epi32(x.d);
    if constexpr (sizeof(T) == 1) {
      elements[0] = _mm_packus_epi16(_mm_packs_epi32(a, b), _mm_packs_epi32(c, d));
    } else {
      elements[0] = Pack<T>(a, b);
      elements[1] = Pack<T>(c, d);
    }
  }
  auto* const to = reinterpret_cast<__m128i*>(p);
  for (std::size_t i = 0; i < sizeof(T); ++i)
    stream ? _mm_stream_si128(to + i, elements[i]) : _mm_storeu_si128(to + i, elements[i]);
}

// The sum for one output, or for 4 or 16 neighbours at once. K is the number of taps, or 0 where it is known only at
// run time. The last tap is not loaded where the caller has it at hand.
template <int K, bool kPairwise, class V>
[[gnu::always_inline]] inline auto SymmetricSum(TapPlaces taps, const float* half, std::ptrdiff_t x,
                                                const V* last = nullptr) {
  if constexpr (K == 0) {
    // Known taps have places that are computed once for a row. These are found anew each time, so x is added here, not
    // at each of them.
    taps.first += x;
    taps.last += x;
    x = 0;
  }
  const int radius = (K == 0 ? taps.count : K) / 2;
  const float* low = taps.first + taps.stride * taps.start;
  const float* high = taps.Before(low);
  const auto pair = [&](int i) __attribute__((always_inline)) {
    const auto sum = Load<V>(low + x) + (i == 0 && last != nullptr ? *last : Load<V>(high + x));
    low = taps.After(low);
    high = taps.Before(high);
    return Times(sum, half[i]);
  };
  auto sum = pair(0);
  if constexpr (kPairwise) {
    sum = sum + pair(1);
    const auto third = pair(2);
    return sum + (third + Times(Load<V>(low + x), half[3]));
  }
  for (int i = 1; i < radius; ++i) sum = sum + pair(i);
  return sum + Times(Load<V>(low + x), half[radius]);
}

// Sums for a row of `count` outputs.
template <int K, class T>
void SymmetricSumRow(TapPlaces taps, const float* half, T* out, int count, Groups groups, bool stream) {
  // In a copy the taps can stay in registers: the compiler can't tell that `out` doesn't overwrite them.
  float copy[K / 2 + 1];
  if constexpr (K != 0) half = static_cast<const float*>(std::memcpy(copy, half, sizeof(copy)));
  stream = stream && AddressAsInteger(out + groups.begin) % 16 == 0;

  const auto alone = [&](std::ptrdiff_t x) {
    out[x] = ToElement<T, Rounding::Nearest>(SymmetricSum<K, K == 7, float>(taps, half, x));
  };
  std::ptrdiff_t x = 0;
  for (; x < groups.begin; ++x) alone(x);
  const auto blocks = [&](auto block) {
    for (; x + 16 <= groups.end; x += 16)
      Store(SymmetricSum<K, false, decltype(block)>(taps, half, x), out + x, stream);
  };
  if ((AddressAsInteger(taps.first + x) | taps.stride * sizeof(float)) % 16 == 0)
    blocks(AlignedBlock());
  else
    blocks(Block());
  for (; x < groups.end; x += 4)
    StoreLanes<T, Rounding::Nearest>(SymmetricSum<K, false, __m128>(taps, half, x), out + x);
  for (; x < count; ++x) alone(x);
}

// Both passes of a row of at least 16 outputs. Sums across the image become the newest row of the ring, and serve as
// the last taps down the ring while they are still in registers. For up to five taps, to which groups mean nothing.
template <int K, class T>
void SymmetricSumBoth(TapPlaces across, float* newest, TapPlaces down, const float* half, T* out, int count,
                      bool stream) {
  float copy[K / 2 + 1];
  half = static_cast<const float*>(std::memcpy(copy, half, sizeof(copy)));
  stream = stream && AddressAsInteger(out) % 16 == 0;

  const auto sum = [&](auto block, std::ptrdiff_t x, bool streamed) __attribute__((always_inline)) {
    block = {SymmetricSum<K, false, Block>(across, half, x)};
    Store(block, newest + x, false);
    Store(SymmetricSum<K, false>(down, half, x, &block), out + x, streamed);
  };
  for (std::ptrdiff_t x = 0; x + 16 <= count; x += 16) sum(AlignedBlock(), x, stream);
  if (count % 16 != 0) sum(Block(), count - 16, false);
}

// The row pass sums into rows of the ring, which are floats, the column pass into rows of the result.
template <class T>
using GaussianColumnKernel = void (*)(TapPlaces, const float* half, T* out, int count, Groups, bool stream);
using GaussianRowKernel = GaussianColumnKernel<float>;

// For 3, 5, 7 and any other number of taps.
template <class T>
inline constexpr GaussianColumnKernel<T> GaussianKernelTable[] = {SymmetricSumRow<3, T>, SymmetricSumRow<5, T>,
                                                                  SymmetricSumRow<7, T>, SymmetricSumRow<0, T>};
constexpr int GaussianSizeClass(int taps) { return taps <= 7 ? taps / 2 - 1 : 3; }

}  // namespace ryxcv
