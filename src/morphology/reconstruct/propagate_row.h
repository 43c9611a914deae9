// Carries the values of a marker row along the row, as far as the mask lets them. Dilation to the right:
//
//   marker   0 5 0 0 0 0 2 0
//   mask     9 9 3 9 1 9 9 9
//   result   0 5 3 3 1 1 2 2
//
// Each element turns the value r that arrives into min(max(r, s), k), s being its marker and k its mask. Two such
// functions in a row are again one of this kind:
//
//   r -> min(max(r, max(s1, s2)), min(max(k1, s2), k2))      for s1 <= k1
//
// So the functions of a whole vector are joined in a few steps, each lane with the 1, 2, 4 … lanes before it. Then r
// passes the vector at once. For erosion, smaller and larger change places.
//
// In most rows nothing moves for long, and that takes one step to see: each value, moved on by one, changes no other.
// Lanes are joined from the first vector on in which one does.
#pragma once

#include <tmmintrin.h>

#include <cstring>
#include <limits>
#include <type_traits>

#include "core/extreme.h"
#include "core/load.h"

namespace ryxcv {

// Spread takes the value that goes on, Bound holds it on its side of the mask. Nothing spreads from Least, and Most
// bounds nothing.
struct ReconstructDilate {
  using Spread = Largest;
  using Bound = Smallest;
  template <class T>
  static constexpr T Least() {
    return std::is_integral_v<T> ? std::numeric_limits<T>::min() : -std::numeric_limits<T>::infinity();
  }
  template <class T>
  static constexpr T Most() {
    return std::is_integral_v<T> ? std::numeric_limits<T>::max() : std::numeric_limits<T>::infinity();
  }
};
struct ReconstructErode {
  using Spread = Smallest;
  using Bound = Largest;
  template <class T>
  static constexpr T Least() {
    return ReconstructDilate::Most<T>();
  }
  template <class T>
  static constexpr T Most() {
    return ReconstructDilate::Least<T>();
  }
};

enum class Toward { Right, Left };

// One element, or a vector of them. The order of the operands decides which zero goes on where both signs meet.
template <class Op, Toward kToward, class V>
V Arrive(V r, V s, V k) {
  const typename Op::Spread spread;
  const typename Op::Bound bound;
  return kToward == Toward::Right ? bound(spread(r, s), k) : bound(k, spread(s, r));
}

// A mask element that is a NaN lets nothing pass.
template <class Op, class V>
V WithoutNan(V k, V least) {
  return typename Op::Spread()(k, least);
}

template <class T>
using Lanes16 [[gnu::vector_size(16)]] = T;

template <class T>
Lanes16<T> AllLanes(T value) {
  T lanes[16 / sizeof(T)];
  for (T& lane : lanes) lane = value;
  return LoadAs<Lanes16<T>>(lanes);
}

// Tells zeros of different signs apart.
template <class V>
bool SameBits(V a, V b) {
  return _mm_movemask_epi8(_mm_cmpeq_epi8(reinterpret_cast<__m128i>(a), reinterpret_cast<__m128i>(b))) == 0xFFFF;
}

// The elements that stand `distance` lanes before these, in the direction of the walk. `fill` comes in at the end.
template <Toward kToward, int kDistance, class V>
V Before(V lanes, V fill) {
  constexpr int kBytes = kDistance * sizeof(lanes[0]);
  const __m128i all = reinterpret_cast<__m128i>(lanes), end = reinterpret_cast<__m128i>(fill);
  return reinterpret_cast<V>(kToward == Toward::Right ? _mm_alignr_epi8(all, end, 16 - kBytes)
                                                      : _mm_alignr_epi8(end, all, kBytes));
}

// The element that the walk meets last, in all lanes.
template <Toward kToward, class V>
V LastOf(V lanes) {
  constexpr int kSize = sizeof(lanes[0]), kFirst = kToward == Toward::Right ? 16 - kSize : 0;
  alignas(16) std::uint8_t places[16];
  for (int i = 0; i < 16; ++i) places[i] = static_cast<std::uint8_t>(kFirst + i % kSize);
  return reinterpret_cast<V>(
      _mm_shuffle_epi8(reinterpret_cast<__m128i>(lanes), _mm_load_si128(reinterpret_cast<const __m128i*>(places))));
}

// Joins the function of each lane with those of all lanes before it.
template <class Op, Toward kToward, class T, int kDistance = 1>
void JoinLanes(Lanes16<T>& s, Lanes16<T>& k, Lanes16<T> least, Lanes16<T> most) {
  using V = Lanes16<T>;
  if constexpr (kDistance < static_cast<int>(16 / sizeof(T))) {
    const typename Op::Spread spread;
    const typename Op::Bound bound;
    const V s0 = Before<kToward, kDistance>(s, least), k0 = Before<kToward, kDistance>(k, most);
    if constexpr (kToward == Toward::Right) {
      k = bound(spread(k0, s), k);
      s = spread(s0, s);
    } else {
      k = bound(k, spread(s, k0));
      const V joined = spread(s, s0);
      // Where s exceeds all that can arrive, the bound alone decides which zero results.
      if constexpr (std::is_integral_v<T>)
        s = joined;
      else
        s = bound(k0, s) != s ? most : joined;
    }
    JoinLanes<Op, kToward, T, 2 * kDistance>(s, k, least, most);
  }
}

// Writes the marker row. `source` holds the values to carry, and may be the marker row. Returns whether an element of
// the marker row changed.
template <class Op, Toward kToward, class T>
bool PropagateRow(const T* source, const T* mask, T* marker, std::ptrdiff_t width) {
  using V = Lanes16<T>;
  constexpr std::ptrdiff_t kLanes = 16 / sizeof(T);
  constexpr T kLeast = Op::template Least<T>();
  const V leastLanes = AllLanes(kLeast), mostLanes = AllLanes(Op::template Most<T>());
  const std::ptrdiff_t whole = width / kLanes * kLanes;

  T running = source[kToward == Toward::Right ? 0 : width - 1];
  V changedLanes = {};
  bool changed = false;
  const auto one = [&](std::ptrdiff_t x) {
    running = Arrive<Op, kToward>(running, source[x], WithoutNan<Op>(mask[x], kLeast));
    changed |= running != marker[x];
    marker[x] = running;
  };
  const auto vectors = [&] {
    V r = AllLanes(running);
    bool still = true;
    for (std::ptrdiff_t i = 0; i < whole; i += kLanes) {
      const std::ptrdiff_t x = kToward == Toward::Right ? i : whole - kLanes - i;
      V s = LoadAs<V>(source + x), k = WithoutNan<Op>(LoadAs<V>(mask + x), leastLanes);
      still = still && SameBits(Arrive<Op, kToward>(Before<kToward, 1>(s, r), s, k), s);
      if (still) {
        r = s;
      } else {
        if (kToward == Toward::Right) s = typename Op::Bound()(s, k);
        JoinLanes<Op, kToward, T>(s, k, leastLanes, mostLanes);
        r = Arrive<Op, kToward>(LastOf<kToward>(r), s, k);
      }
      changedLanes = reinterpret_cast<V>(reinterpret_cast<__m128i>(changedLanes) |
                                         reinterpret_cast<__m128i>(r != LoadAs<V>(marker + x)));
      std::memcpy(marker + x, &r, sizeof(r));
    }
    running = LastOf<kToward>(r)[0];
  };

  if (kToward == Toward::Right) {
    if (0 < whole) vectors();
    for (std::ptrdiff_t x = whole; x < width; ++x) one(x);
  } else {
    for (std::ptrdiff_t x = width - 1; x >= whole; --x) one(x);
    if (0 < whole) vectors();
  }
  return changed || _mm_movemask_epi8(reinterpret_cast<__m128i>(changedLanes)) != 0;
}

}  // namespace ryxcv
