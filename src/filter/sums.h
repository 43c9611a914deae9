// Orders of addition. Floats round after each addition, so the order in which a filter adds its products is part of its
// result: 2^24 + 1 + 1 is 2^24 from the left and 2^24 + 2 from the right. Each order that some filter prescribes stands
// here once.
//
// `product(i)` returns the i-th product p_i. V is float, or __m128 for four outputs at once: both give the same bits.
//
//   const float sum = Paired<float>([&](int i) { return taps[i] * row[x + i]; });
#pragma once

#include <xmmintrin.h>

namespace ryxcv {

// Adds p_first, p_(first+1) … p_(end-1) to a sum.
template <class V, class Product>
V AddAscending(V sum, int first, int end, Product product) {
  for (int i = first; i < end; ++i) sum = sum + product(i);
  return sum;
}

// Adds p_(end-1), p_(end-2) … p_first to a sum.
template <class V, class Product>
V AddDescending(V sum, int first, int end, Product product) {
  for (int i = end - 1; i >= first; --i) sum = sum + product(i);
  return sum;
}

// Five products.
template <class V, class Product>
V Paired(Product product) {
  return ((product(0) + product(1)) + (product(2) + product(3))) + product(4);
}
template <class V, class Product>
V Crossed(Product product) {
  return ((product(0) + product(2)) + (product(1) + product(3))) + product(4);
}

}  // namespace ryxcv
