// Numbers and vectors at any address.
#pragma once

#include <cstring>

namespace ryxcv {

// Unlike __m128, this can be the argument of a template without a warning.
using FourFloats [[gnu::vector_size(16)]] = float;

// The number or vector that lies at p.
template <class V>
V LoadAs(const void* p) {
  V v;
  std::memcpy(&v, p, sizeof(v));
  return v;
}

}  // namespace ryxcv
