// Sums of floats in the lanes of vectors. Floats round after each addition, so which pixels meet in a lane, and when
// the lanes are added up, is part of a result.
//
// Four neighbouring pixels go to the four lanes. Those that fill no whole block are added one by one to a single lane.
// Six pixels in blocks of four, the rest to lane 0:
//
//   lanes   (a + e) + f   b   c   d
//
// Terms are what is added up of a row: terms(x) of the pixels x … x+3, terms.One(x, lane) of pixel x in that lane and 0
// in the others.
#pragma once

#include <smmintrin.h>

#include <cstddef>

#include "statistics/pixels.h"

namespace ryxcv {

// Two sums that are taken side by side.
template <class Lanes>
struct Two {
  Lanes first = {}, second = {};
};
template <class Lanes>
Two<Lanes> operator+(Two<Lanes> a, Two<Lanes> b) {
  return {a.first + b.first, a.second + b.second};
}
template <class Lanes>
Two<Lanes> Keep(Two<Lanes> x, __m128i selected) {
  return {Keep(x.first, selected), Keep(x.second, selected)};
}
using TwoLanes = decltype(Two{__m128{}, __m128{}});  // GCC warns where __m128 is named as an argument

// The terms term(a), or term(a, b) for two images, of the selected pixels of a row.
template <class Row, class Term>
struct RowTerms {
  Row row;
  Term term;
  bool rightFirst = false;  // of each eight pixels, the right half is added first

  auto operator()(std::ptrdiff_t x) const { return row.At(rightFirst ? x ^ 4 : x, Taken()); }
  auto One(std::ptrdiff_t x, int lane) const {
    const __m128i only = _mm_cmpeq_epi32(_mm_setr_epi32(0, 1, 2, 3), _mm_set1_epi32(lane));
    return Keep(row.One(x, Taken()), only);
  }

 private:
  auto Taken() const {
    return [this](auto selected, auto... pixels) { return Keep(term(_mm_castsi128_ps(pixels)...), selected); };
  }
};

// The terms of two rows, each for lanes of its own. An addition waits for the one before it, but not for that of the
// other row.
template <class Terms>
struct SideBySide {
  Terms a, b;

  auto operator()(std::ptrdiff_t x) const { return Two{a(x), b(x)}; }
  auto One(std::ptrdiff_t x, int lane) const { return Two{a.One(x, lane), b.One(x, lane)}; }
};

// Adds the pixels begin … end-1 of one row, or of two, whose terms alternate.
template <class Lanes, class... Terms>
Lanes AddBand(Lanes lanes, std::ptrdiff_t begin, std::ptrdiff_t end, int block, int single, const Terms&... rows) {
  const std::ptrdiff_t whole = begin + (end - begin) / block * block;
  for (; begin < whole; begin += 4) ((lanes = lanes + rows(begin)), ...);
  for (; begin < end; ++begin) ((lanes = lanes + rows.One(begin, single)), ...);
  return lanes;
}

// Adds up each row by itself: handOver(add(terms(y))) for all rows, two at a time.
template <class Terms, class Add, class HandOver>
void ForEachRow(std::ptrdiff_t height, Terms terms, Add add, HandOver handOver) {
  std::ptrdiff_t y = 0;
  for (; y + 2 <= height; y += 2) {
    const auto lanes = add(SideBySide{terms(y), terms(y + 1)});
    handOver(lanes.first);
    handOver(lanes.second);
  }
  if (y < height) handOver(add(terms(y)));
}

// Adds blocks of eight, their left halves to one set of lanes and their right halves to another. Returns where the rest
// of the row begins.
template <class Lanes, class Terms>
std::ptrdiff_t AddHalves(Lanes& left, Lanes& right, std::ptrdiff_t end, const Terms& row) {
  std::ptrdiff_t x = 0;
  for (; x + 8 <= end; x += 8) {
    left = left + row(x);
    right = right + row(x + 4);
  }
  return x;
}

// Lanes 0 + 2 and 1 + 3, in the lower half.
inline __m128 AddUpperHalf(__m128 lanes) { return lanes + _mm_movehl_ps(lanes, lanes); }

// All four: (0 + 2) + (1 + 3).
inline float FoldLanes(__m128 lanes) {
  const __m128 halves = AddUpperHalf(lanes);
  return halves[0] + halves[1];
}

// Calls add(strip) for strips of the region. Of longer rows, a lane would lose too much: 2^24 + 1 is 2^24.
template <class Region, class Add>
void ForStrips(const Region& region, Add add) {
  constexpr std::ptrdiff_t kWidest = 1 << 16;
  for (std::ptrdiff_t x = 0; x < region.size.width; x += kWidest) add(region.Part(x, kWidest));
}

}  // namespace ryxcv
