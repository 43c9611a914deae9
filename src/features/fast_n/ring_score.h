// How clearly pixels are corners, sixteen at a time.
//
// A corner has a run of n neighbouring points on its ring that are all brighter, or all darker, than it is. Its score
// is the smallest difference in the run; where there are several, the largest such score counts. With n = 3:
//
//   points less the pixel   0 20 50 40 30 0 0 0     score   30, of the run 50 40 30
//
// Differences need not be made for each point: the brightest level that all points of a run reach, less the pixel, is
// the same.
#pragma once

#include <smmintrin.h>

#include <cstddef>
#include <cstdint>

#include "core/load.h"
#include "features/fast_n/spec.h"

namespace ryxcv {

// The number of points, and how many of them make a run. With constants the loops below take half the time.
struct RingSize {
  int points, n;
};
struct RingSize9Of16 {
  static constexpr int points = 16, n = 9;
};

struct Brighter {
  __m128i operator()(__m128i a, __m128i b) const { return _mm_max_epu8(a, b); }
};
struct Darker {
  __m128i operator()(__m128i a, __m128i b) const { return _mm_min_epu8(a, b); }
};

// The best level that all points of some run reach, where `best` picks the better of two levels, and `worst` the other.
//
// Two neighbouring runs share n - 1 points, and the better of the two others decides between them. The level of the
// shared points is that of two stretches, a power of two long, which may overlap.
template <class Size, class Best, class Worst>
[[gnu::always_inline]] inline __m128i BestRun(const __m128i* ring, Size size, Best best, Worst worst) {
  const int shared = size.n - 1, end = size.points + shared;
  __m128i level[2 * kMostRingPoints];  // of `length` points from each on
#pragma GCC unroll 32
  for (int i = 0; i < end; ++i) level[i] = ring[i % size.points];
  int length = 1;
#pragma GCC unroll 8
  for (; 2 * length <= shared; length *= 2)
#pragma GCC unroll 32
    for (int i = 0; i + 2 * length <= end; ++i) level[i] = worst(level[i], level[i + length]);

  __m128i result = worst(_mm_setzero_si128(), _mm_set1_epi8(-1));
#pragma GCC unroll 32
  for (int i = 0; i < size.points; i += 2) {
    const __m128i inner = worst(level[i + 1], level[i + 1 + shared - length]);
    result = best(result, worst(inner, best(ring[i], ring[(i + size.n) % size.points])));
  }
  return result;
}

// Writes the scores and types of sixteen neighbouring pixels: 0 where there is no corner.
template <class Size>
void ScoreSixteen(const std::uint8_t* pixels, const std::ptrdiff_t* offsets, Size size, std::uint8_t threshold,
                  std::uint8_t* scores, std::uint8_t* types) {
  const __m128i centre = LoadAs<__m128i>(pixels), zero = _mm_setzero_si128();
  const __m128i t = _mm_set1_epi8(static_cast<char>(threshold));
  const auto exceeds = [=](__m128i differences) {
    return _mm_cmpeq_epi8(_mm_cmpeq_epi8(_mm_subs_epu8(differences, t), zero), zero);
  };

  // A run holds one of each two opposite points, at least. So no run is brighter than the darkest of these pairs.
  __m128i ring[kMostRingPoints], brightest = _mm_set1_epi8(-1), darkest = zero;
  const int half = size.points / 2;
#pragma GCC unroll 32
  for (int i = 0; i < half; ++i) {
    ring[i] = LoadAs<__m128i>(pixels + offsets[i]);
    ring[i + half] = LoadAs<__m128i>(pixels + offsets[i + half]);
    brightest = _mm_min_epu8(brightest, _mm_max_epu8(ring[i], ring[i + half]));
    darkest = _mm_max_epu8(darkest, _mm_min_epu8(ring[i], ring[i + half]));
  }
  __m128i bright = _mm_subs_epu8(brightest, centre), dark = _mm_subs_epu8(centre, darkest);
  if (_mm_movemask_epi8(exceeds(bright)) != 0)
    bright = _mm_subs_epu8(BestRun(ring, size, Brighter(), Darker()), centre);
  if (_mm_movemask_epi8(exceeds(dark)) != 0) dark = _mm_subs_epu8(centre, BestRun(ring, size, Darker(), Brighter()));

  const __m128i isBright = exceeds(bright), isDark = exceeds(dark);
  const auto store = [](std::uint8_t* to, __m128i values) { _mm_storeu_si128(reinterpret_cast<__m128i*>(to), values); };
  store(scores, _mm_or_si128(_mm_and_si128(bright, isBright), _mm_and_si128(dark, isDark)));
  store(types, _mm_or_si128(_mm_and_si128(isBright, _mm_set1_epi8(0x40)),
                            _mm_and_si128(isDark, _mm_set1_epi8(static_cast<char>(0x80)))));
}

}  // namespace ryxcv
