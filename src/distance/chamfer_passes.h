// Chamfer distances in two passes over the image. A step to a neighbour beside, above or below costs `straight`, one to
// a diagonal neighbour `diagonal`, and a knight's move `knight`. The forward pass goes down the rows and finds for each
// pixel the cheapest way to a zero pixel through those above it and to its left; the backward pass goes up and adds the
// ways through those below it and to its right. With costs 2 and 3, around one zero pixel:
//
//   -  -  -  -        5  3  2  3
//   -  -  0  2   ->   4  2  0  2
//   -  3  2  3        5  3  2  3
//
// In each row, a group of lanes first takes what comes from finished rows. Then the distances spread along the row.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "distance/distances.h"

namespace ryxcv {

template <class V>
struct StepCosts {
  V straight, diagonal, knight;
};

// The masks: what a pixel takes from rows that are finished. p(dx, dy) is the distance dy rows back and dx columns to
// the side; kReach and kRows are the largest dx and dy.
struct CrossMask {
  static constexpr int kReach = 0, kRows = 1;
  template <class Neighbour, class V>
  static V FromRows(Neighbour p, const StepCosts<V>& cost) {
    return Sum(p(0, 1), cost.straight);
  }
};
struct Mask3x3 {
  static constexpr int kReach = 1, kRows = 1;
  template <class Neighbour, class V>
  static V FromRows(Neighbour p, const StepCosts<V>& cost) {
    return Least(Sum(p(0, 1), cost.straight), Sum(Least(p(-1, 1), p(1, 1)), cost.diagonal));
  }
};
struct Mask5x5 {
  static constexpr int kReach = 2, kRows = 2;
  template <class Neighbour, class V>
  static V FromRows(Neighbour p, const StepCosts<V>& cost) {
    return Least(Mask3x3::FromRows(p, cost), Sum(Least(p(-2, 1), p(2, 1), p(-1, 2), p(1, 2)), cost.knight));
  }
};

// What steps along a row cost. The cost of several is summed up one by one, so that floats round as they must.
template <class T>
struct RowSteps {
  using Lanes = DistanceLanes<T>;
  Lanes rising, falling;  // 1, 2, 3 … steps, and … 3, 2, 1
  Lanes group;            // as many as there are lanes, in all of them
  Lanes powers[4];        // 1, 2, 4 and 8, in all of them

  explicit RowSteps(T cost) {
    T up[Lanes::kCount], down[Lanes::kCount];
    T steps = 0;
    for (int i = 0, power = 0; i < Lanes::kCount; ++i) {
      steps = Sum(steps, cost);
      up[i] = down[Lanes::kCount - 1 - i] = steps;
      if (i + 1 == 1 << power) powers[power++] = InAllLanes(steps);
    }
    rising = LoadDistances(up);
    falling = LoadDistances(down);
    group = InAllLanes(steps);
  }
};

// Distances spread within a group, to higher lanes or to lower ones.
template <bool kUp, int kN = 1, int kPower = 0, class T>
DistanceLanes<T> Spread(DistanceLanes<T> v, const RowSteps<T>& steps) {
  if constexpr (kN == DistanceLanes<T>::kCount) {
    return v;
  } else {
    const DistanceLanes<T> moved = kUp ? MoveUp<kN>(v) : MoveDown<kN>(v);
    return Spread<kUp, 2 * kN, kPower + 1>(Least(v, Sum(moved, steps.powers[kPower])), steps);
  }
}

template <class Mask, class T>
class ChamferPasses {
 public:
  // A way of two diagonal steps may leave the last row and come back, which the passes would visit in the wrong order.
  // There, two columns can be crossed at once, at the costs given for each pass.
  ChamferPasses(DistanceImage<T> image, StepCosts<T> costs, T twoColumnsForward, T twoColumnsBackward)
      : image_(image),
        cost_(costs),
        costs_{InAllLanes(costs.straight), InAllLanes(costs.diagonal), InAllLanes(costs.knight)},
        steps_(costs.straight),
        twoColumnsForward_(twoColumnsForward),
        twoColumnsBackward_(twoColumnsBackward) {}

  // The source may be the image itself: a pixel that has its distance is still zero or not.
  void Forward(const std::uint8_t* source, std::ptrdiff_t sourceStep) const {
    for (std::ptrdiff_t y = 0; y < image_.height; ++y) {
      const std::uint8_t* const pixels = AddBytes(source, y * sourceStep);
      T* const row = image_.Row(y);
      const bool crossTwo = twoColumnsForward_ != kFar<T> && y > 0 && y == image_.height - 1;
      const auto oneByOne = [&](std::ptrdiff_t x, std::ptrdiff_t end) {
        for (; x < end; ++x)
          row[x] = pixels[x] == 0 ? 0 : Least(kFar<T>, FromFinished(x, y, -1, crossTwo ? twoColumnsForward_ : kFar<T>));
      };
      // Which floats are summed one by one, and which in groups, is part of the result.
      constexpr int kFirstGroup = 4;
      const std::ptrdiff_t end = y < Mask::kRows || crossTwo ? 0 : image_.width - Mask::kReach;
      std::ptrdiff_t x = std::min<std::ptrdiff_t>(kFirstGroup, image_.width);
      oneByOne(0, x);
      Lanes left = InAllLanes(row[x - 1]);
      for (; x + Lanes::kCount <= end; x += Lanes::kCount) {
        const Lanes group = Least(FromRows(row + x, -1), Spread<true>(StartingDistances<T>(pixels + x), steps_));
        Store(Least(group, Sum(left, steps_.rising)), row + x);
        left = Least(LastInAllLanes(group), Sum(left, steps_.group));
      }
      oneByOne(x, image_.width);
    }
  }

  void Backward() const {
    std::ptrdiff_t y = image_.height - 1;
    for (; y >= 0 && y >= image_.height - Mask::kRows; --y)
      BackwardOneByOne(y, image_.width, 0, y == image_.height - 1 && y > 0 ? twoColumnsBackward_ : kFar<T>);
    for (; y >= 2; y -= 3) BackwardRows<3>(y);
    for (; y >= 0; --y) BackwardRows<1>(y);
  }

 private:
  using Lanes = DistanceLanes<T>;

  // `back` is the way to finished rows and pixels: -1 or 1.
  T FromFinished(std::ptrdiff_t x, std::ptrdiff_t y, int back, T twoColumns) const {
    const auto neighbour = [&](int dx, int dy) { return image_.At(x + dx, y + back * dy); };
    return Least(Mask::FromRows(neighbour, cost_), Sum(image_.At(x + back, y), cost_.straight),
                 Sum(image_.At(x + 2 * back, y), twoColumns));
  }
  Lanes FromRows(const T* p, int back) const {
    const std::ptrdiff_t step = back * image_.step;
    return Mask::FromRows([=](int dx, int dy) { return LoadDistances(AddBytes(p, dy * step) + dx); }, costs_);
  }

  void BackwardOneByOne(std::ptrdiff_t y, std::ptrdiff_t end, std::ptrdiff_t begin, T twoColumns = kFar<T>) const {
    T* const row = image_.Row(y);
    for (std::ptrdiff_t x = end - 1; x >= begin; --x) row[x] = Least(row[x], FromFinished(x, y, 1, twoColumns));
  }

  // One group. `right` holds the distance to its right in all lanes. Returns its own first one, in the same way. This
  // is inlined, since each group waits for the one before it.
  [[gnu::always_inline]] Lanes BackwardGroup(T* p, Lanes right) const {
    const Lanes group = Least(LoadDistances(p), FromRows(p, 1));
    if constexpr (std::is_same_v<T, float>) {
      // One by one, since each sum is rounded.
      const __m128 cost = _mm_castsi128_ps(costs_.straight.bits), own = _mm_castsi128_ps(group.bits);
      const __m128 r = _mm_castsi128_ps(right.bits);
      const __m128 d = _mm_min_ss(_mm_shuffle_ps(own, own, 0xFF), _mm_add_ss(r, cost));
      const __m128 c = _mm_min_ss(_mm_movehl_ps(own, own), _mm_add_ss(d, cost));
      const __m128 b = _mm_min_ss(_mm_movehdup_ps(own), _mm_add_ss(c, cost));
      const __m128 a = _mm_min_ss(own, _mm_add_ss(b, cost));
      _mm_storeu_ps(p, _mm_movelh_ps(_mm_unpacklo_ps(a, b), _mm_unpacklo_ps(c, d)));
      return {_mm_castps_si128(a)};
    } else {
      const Lanes spread = Spread<false>(group, steps_);
      Store(Least(spread, Sum(right, steps_.falling)), p);
      return Least(FirstInAllLanes(spread), Sum(right, steps_.group));
    }
  }

  // Rows from y up. A row must wait for each distance before it has the next, so several are on their way at once, each
  // a few groups behind the one below it.
  template <int kRows>
  void BackwardRows(std::ptrdiff_t y) const {
    constexpr std::ptrdiff_t kBehind = 4;
    const std::ptrdiff_t end = std::max<std::ptrdiff_t>(image_.width - Mask::kReach, 0);
    const std::ptrdiff_t groups = std::max<std::ptrdiff_t>(end - Mask::kReach, 0) / Lanes::kCount;
    Lanes right[kRows] = {};
    for (std::ptrdiff_t step = 0; step < groups + 2 + kBehind * (kRows - 1); ++step)
#pragma GCC unroll 3
      for (int i = 0; i < kRows; ++i) {
        const std::ptrdiff_t group = step - kBehind * i;
        if (0 < group && group <= groups) {
          right[i] = BackwardGroup(image_.Row(y - i) + (end - group * Lanes::kCount), right[i]);
        } else if (group == 0) {
          BackwardOneByOne(y - i, image_.width, end);
          right[i] = InAllLanes(image_.At(end, y - i));
        } else if (group == groups + 1) {
          // The last group may overlap the one before it: what is done again stays as it is.
          if (groups > 0)
            BackwardGroup(image_.Row(y - i) + Mask::kReach, InAllLanes(image_.At(Mask::kReach + Lanes::kCount, y - i)));
          BackwardOneByOne(y - i, groups > 0 ? Mask::kReach : end, 0);
        }
      }
  }

  DistanceImage<T> image_;
  StepCosts<T> cost_;
  StepCosts<Lanes> costs_;
  RowSteps<T> steps_;
  T twoColumnsForward_, twoColumnsBackward_;
};

}  // namespace ryxcv
