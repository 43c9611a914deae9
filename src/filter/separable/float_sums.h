// Float sums, added in the order that the pass prescribes, for eight outputs at a time.
#pragma once

#include "filter/lanes.h"
#include "filter/separable/orders.h"
#include "filter/separable/window.h"
#include "filter/sums.h"

namespace ryxcv {

// The third channel of three takes its own value. `element` counts from the start of the row.
inline float Merge(float others, float third, int element) { return element % 3 == 2 ? third : others; }
inline EightFloats Merge(EightFloats others, EightFloats third, int element) {
  static constexpr std::int32_t kThird[10] = {0, 0, -1, 0, 0, -1, 0, 0, -1, 0};
  const auto* const mask = reinterpret_cast<const float*>(kThird + element % 3);
  return {_mm_blendv_ps(others.low, third.low, _mm_loadu_ps(mask)),
          _mm_blendv_ps(others.high, third.high, _mm_loadu_ps(mask + 4))};
}

// Writes out[begin] … out[end-1], each the scaled sum of its products in the given order. `out` may be `values`.
template <class T>
void WriteFloatSums(const Window<float>& window, Order order, int begin, int end, float scale, T* out) {
  const auto [values, stride, taps, count, first] = window;

  // sum(product, element) adds the products up, for one element or for eight.
  const auto write = [=](auto sum) {
    int e = begin;
    for (; e + 8 <= end; e += 8) {
      const auto product = [=](int i) { return LoadEight(values + i * stride + e) * taps[i]; };
      StoreLanes<T, Rounding::Truncate>(sum(product, e) * scale, out + e);
    }
    for (; e < end; ++e) {
      const auto product = [=](int i) { return values[i * stride + e] * taps[i]; };
      out[e] = ToElement<T, Rounding::Truncate>(sum(product, e) * scale);
    }
  };

  switch (order) {
    case Order::Exact:
      return;
    case Order::Three:
      return write([](auto p, int) { return AddAscending(p(0), 1, 3, p); });
    case Order::OuterFirst:
      return write([](auto p, int) { return OuterFirst<decltype(p(0))>(p); });
    case Order::Paired:
      return write([first](auto p, int) { return Paired<decltype(p(0))>([=](int i) { return p((first + i) % 5); }); });
    case Order::Crossed:
      return write([first](auto p, int) { return Crossed<decltype(p(0))>([=](int i) { return p((first + i) % 5); }); });
    case Order::Rotated:
      return write([](auto p, int) { return Rotated<decltype(p(0))>(p); });
    case Order::Head:
      return write([](auto p, int) { return Head<decltype(p(0))>(p); });
    case Order::Ascending:
      return WithTapCount(count, [&](auto n) {
        return write([=](auto p, int) {
          using V = decltype(p(0));
          return AddAscending(V{}, 0, n, [=](int i) { return p(first + i < n ? first + i : first + i - n); });
        });
      });
    case Order::FourLanes:
      return write([=](auto p, int) { return Lanes<decltype(p(0)), 4>(count, p); });
    case Order::EightLanes:
      return write([=](auto p, int) { return Lanes<decltype(p(0)), 8>(count, p); });
    case Order::SixteenLanes:
      return write([=](auto p, int) { return Lanes<decltype(p(0)), 16>(count, p); });
    case Order::GroupsOfFour:
      return write([=](auto p, int) { return GroupsOfFour<decltype(p(0))>(count, p); });
    case Order::ThirdChannelFolded:
      return write([=](auto p, int element) {
        using V = decltype(p(0));
        return Merge(GroupsOfFour<V>(count, p), AddFoldedBlocks<V, 4>({}, 0, count, p), element);
      });
    case Order::Descending:
      return WithTapCount(
          count, [&](auto n) { return write([=](auto p, int) { return AddDescending(decltype(p(0)){}, 0, n, p); }); });
    case Order::FoldedBlocks:
      return write([=](auto p, int) {
        using V = decltype(p(0));
        return AddFoldedBlocks<V, 8>(AddFoldedBlocks<V, 8>({}, first, count, p), 0, first, p);
      });
  }
}

// A whole row of `length` elements.
template <class T>
void WriteFloatSums(const Window<float>& window, const Runs& runs, int length, float scale, T* out) {
  int done = 0;
  for (const Run& run : runs.run) {
    const int end = std::min(run.end, length);
    if (end <= done) continue;
    WriteFloatSums(window, run.order, done, end, scale, out);
    done = end;
  }
}

}  // namespace ryxcv
