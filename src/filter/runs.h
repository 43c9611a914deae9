// Rows whose elements are not all summed in the same order: which run of them takes which.
#pragma once

#include <algorithm>
#include <cstdint>

namespace ryxcv {

// The order of a run of elements, which begins where the one before it ends.
template <class Order>
struct Run {
  int end;
  Order order;
};
template <class Order>
struct Runs {
  Run<Order> run[5];
};

inline constexpr int kRowEnd = INT32_MAX;
template <class Order>
constexpr Runs<Order> All(Order order) {
  return {{{kRowEnd, order}}};
}

// The largest multiple of `block` up to `count`; 0 for a negative count.
constexpr int Whole(int count, int block) { return std::max(count, 0) / block * block; }

}  // namespace ryxcv
