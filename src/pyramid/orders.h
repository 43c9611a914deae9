// In which order the smoothing of floats adds its products. It depends on the number of taps, the channels and the
// place in the row, and is part of the results.
//
// C is the product of the centre. P1, P2 … are those of the pairs at the distances 1, 2 …, whose elements are added
// before they are multiplied; Pc is the outermost. An order takes them as p(0), p(1) … p(c).
#pragma once

#include <algorithm>

#include "filter/runs.h"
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
struct TapByTap {
  template <class Products>
  auto operator()(Products p) const {
    const auto product = [&](int i) { return p.element(i) * p.taps[i]; };
    return AddAscending(product(0), 1, p.taps.size(), product);
  }
};

// ((C + P1) + P2) + … + Pc
struct CentreFirst {
  template <class Products>
  auto operator()(Products p) const {
    return AddAscending(p(0), 1, p.Radius() + 1, p);
  }
};

// The same with whole blocks of eight pairs in eight running sums.
struct CentreFirstInLanes {
  template <class Products>
  auto operator()(Products p) const {
    const int behind = 1 + p.Radius() / 8 * 8;
    auto sum = p(0);
    if (behind > 1) sum = AddLanes<decltype(sum), 8>(sum, 1, behind, p);
    return AddAscending(sum, behind, p.Radius() + 1, p);
  }
};

// ((C + Pc) + … + P2) + P1
struct OutermostFirst {
  template <class Products>
  auto operator()(Products p) const {
    return AddDescending(p(0), 1, p.Radius() + 1, p);
  }
};

// The same with whole blocks of four pairs in four running sums.
struct OutermostFirstInLanes {
  template <class Products>
  auto operator()(Products p) const {
    const int radius = p.Radius(), whole = radius / 4 * 4;
    auto sum = p(0);
    if (whole > 0) sum = AddLanes<decltype(sum), 4>(sum, 0, whole, [&](int i) { return p(radius - i); });
    return AddDescending(sum, 1, radius - whole + 1, p);
  }
};

// P2 + (C + P1)
struct SecondPairLast {
  template <class Products>
  auto operator()(Products p) const {
    return p(2) + (p(0) + p(1));
  }
};

// ((P2 + P1) + C) + Pc + … + P3
struct CentreThird {
  template <class Products>
  auto operator()(Products p) const {
    return AddDescending((p(2) + p(1)) + p(0), 3, p.Radius() + 1, p);
  }
};

// (((P1 + C) + P3) + P2) + Pc + … + P4
struct SecondPairFourth {
  template <class Products>
  auto operator()(Products p) const {
    return AddDescending(((p(1) + p(0)) + p(3)) + p(2), 4, p.Radius() + 1, p);
  }
};

// ((P3 + P1) + (P2 + C)) + Pc + … + P4
struct TwoSums {
  template <class Products>
  auto operator()(Products p) const {
    return AddDescending((p(3) + p(1)) + (p(2) + p(0)), 4, p.Radius() + 1, p);
  }
};

// (((P2 + P3) + P1) + C) + P4 + … + Pc
struct CentreFourth {
  template <class Products>
  auto operator()(Products p) const {
    return AddAscending(((p(2) + p(3)) + p(1)) + p(0), 4, p.Radius() + 1, p);
  }
};

// Tells the orders of a row of floats from left to right: run(end, order) for the elements up to `end`.
template <int kChannels, int kTaps, class Run>
void ForRowOrders(int width, int radius, Run run) {
  if constexpr (kChannels == 1 && kTaps == 3) {
    run(width, CentreFirst());
  } else if constexpr (kChannels == 1 && kTaps == 5) {
    run(2, OutermostFirst());
    run(width - 2, CentreFirst());
    run(width, OutermostFirst());
  } else if constexpr (kChannels == 1) {
    const int begin = radius, end = width - radius;
    run(begin, OutermostFirst());
    run(begin + Whole(end - begin - std::max(radius, 4) + 4, 4), SecondPairFourth());
    run(end, TwoSums());
    run(width, OutermostFirst());
  } else if constexpr (kTaps == 3) {
    run(4, CentreFirst());
    if (width > 8) run(4 + Whole(3 * width - 10, 12), TapByTap());
    run(3 * width, CentreFirst());
  } else if constexpr (kTaps == 5) {
    run(3, CentreThird());
    if (width > 6) run(6, SecondPairLast());
    run(3 * width, CentreThird());
  } else {
    const int begin = 3 * radius, end = 3 * (width - radius);
    run(begin, OutermostFirstInLanes());
    if (width > begin) run(end - 2, CentreThird());
    run(end, CentreFirstInLanes());
    run(3 * width, OutermostFirstInLanes());
  }
}

}  // namespace ryxcv
