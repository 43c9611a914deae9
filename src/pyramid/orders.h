// In which order the smoothing of floats adds its products. It depends on the number of taps, the channels and the
// place in the row, and is part of the results.
//
// C is the product of the centre. P1, P2 … are those of the pairs at the distances 1, 2 …, whose elements are added
// before they are multiplied; Pc is the outermost. An order takes them as p(0), p(1) … p(c).
#pragma once

#include <algorithm>

#include "filter/sums.h"
#include "filter/taps.h"

namespace ryxcv {

template <class Element, class Taps>
struct PairProducts {
  Element element;
  Taps taps;

  int Radius() const { return taps.size() / 2; }
  auto operator()(int distance) const {
    const int centre = Radius();
    if (distance == 0) return element(centre) * taps[centre];
    return (element(centre - distance) + element(centre + distance)) * taps[centre + distance];
  }
};

// From the first tap to the last, without pairs.
inline constexpr auto kTapByTap = [](auto p) { return kAscending(Products{p.element, p.taps}); };

// ((C + P1) + P2) + … + Pc
inline constexpr auto kCentreFirst = [](auto p) { return AddAscending(p(0), 1, p.Radius() + 1, p); };

// The same with whole blocks of eight pairs in eight running sums.
inline constexpr auto kCentreFirstInLanes = [](auto p) {
  const int behind = 1 + p.Radius() / 8 * 8;
  auto sum = p(0);
  if (behind > 1) sum = AddLanes<8>(sum, 1, behind, p);
  return AddAscending(sum, behind, p.Radius() + 1, p);
};

// ((C + Pc) + … + P2) + P1
inline constexpr auto kOutermostFirst = [](auto p) { return AddDescending(p(0), 1, p.Radius() + 1, p); };

// The same with whole blocks of four pairs in four running sums.
inline constexpr auto kOutermostFirstInLanes = [](auto p) {
  const int radius = p.Radius(), whole = radius / 4 * 4;
  auto sum = p(0);
  if (whole > 0) sum = AddLanes<4>(sum, 0, whole, [&](int i) { return p(radius - i); });
  return AddDescending(sum, 1, radius - whole + 1, p);
};

// P2 + (C + P1)
inline constexpr auto kSecondPairLast = [](auto p) { return p(2) + (p(0) + p(1)); };

// ((P2 + P1) + C) + Pc + … + P3
inline constexpr auto kCentreThird = [](auto p) { return AddDescending((p(2) + p(1)) + p(0), 3, p.Radius() + 1, p); };

// (((P1 + C) + P3) + P2) + Pc + … + P4
inline constexpr auto kSecondPairFourth = [](auto p) {
  return AddDescending(((p(1) + p(0)) + p(3)) + p(2), 4, p.Radius() + 1, p);
};

// ((P3 + P1) + (P2 + C)) + Pc + … + P4
inline constexpr auto kTwoSums = [](auto p) {
  return AddDescending((p(3) + p(1)) + (p(2) + p(0)), 4, p.Radius() + 1, p);
};

// (((P2 + P3) + P1) + C) + P4 + … + Pc
inline constexpr auto kCentreFourth = [](auto p) {
  return AddAscending(((p(2) + p(3)) + p(1)) + p(0), 4, p.Radius() + 1, p);
};

// Tells the orders of a row of floats from left to right: run(end, order) for the elements up to `end`.
template <int kChannels, int kTaps, class Run>
void ForRowOrders(int width, int radius, Run run) {
  if constexpr (kChannels == 1 && kTaps == 3) {
    run(width, kCentreFirst);
  } else if constexpr (kChannels == 1 && kTaps == 5) {
    run(2, kOutermostFirst);
    run(width - 2, kCentreFirst);
    run(width, kOutermostFirst);
  } else if constexpr (kChannels == 1) {
    const int begin = radius, end = width - radius;
    run(begin, kOutermostFirst);
    run(begin + Whole(end - begin - std::max(radius, 4) + 4, 4), kSecondPairFourth);
    run(end, kTwoSums);
    run(width, kOutermostFirst);
  } else if constexpr (kTaps == 3) {
    run(4, kCentreFirst);
    if (width > 8) run(4 + Whole(3 * width - 10, 12), kTapByTap);
    run(3 * width, kCentreFirst);
  } else if constexpr (kTaps == 5) {
    run(3, kCentreThird);
    if (width > 6) run(6, kSecondPairLast);
    run(3 * width, kCentreThird);
  } else {
    const int begin = 3 * radius, end = 3 * (width - radius);
    run(begin, kOutermostFirstInLanes);
    if (width > begin) run(end - 2, kCentreThird);
    run(end, kCentreFirstInLanes);
    run(3 * width, kOutermostFirstInLanes);
  }
}

}  // namespace ryxcv
