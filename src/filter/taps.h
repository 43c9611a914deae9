// The taps of a kernel. Filters of 3, 5, 7 and 9 taps are compiled for just that number, so that the loops over the
// taps dissolve; kAnySize is the filter for all other kernels.
//
// Copy taps to a local variable before a loop that writes results. Only there does the compiler know that the results
// do not change them.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "core/memory.h"
#include "ryxcv/types.h"

namespace ryxcv {

inline constexpr int kAnySize = 0;

// What the taps are divided by: 1 for filters that have no divisor.
constexpr int DivisorOrOne(int divisor = 1) { return divisor; }

template <class T, int kSize>
class Taps {
 public:
  Taps(const T* taps, int) { std::copy_n(taps, kSize, taps_); }
  static constexpr int size() { return kSize; }
  T operator[](int i) const { return taps_[i]; }

 private:
  T taps_[kSize];
};

template <class T>
class Taps<T, kAnySize> {
 public:
  Taps(const T* taps, int size) : taps_(taps), size_(size) {}
  int size() const { return size_; }
  T operator[](int i) const { return taps_[i]; }

 private:
  const T* taps_;
  int size_;
};

// The call of a filter, with its taps in the work buffer, since the caller's may lie in the result. The filter has the
// rest of the buffer. The copy has the same place modulo 16 bytes, by which some filters group their sums.
template <int kSize, class Call>
Call WithTapsInBuffer(Call call) {
  if (kSize != kAnySize) return call;  // these filters hold their taps themselves
  std::uint8_t* const taps = AlignUp(call.pBuffer, 16) + AddressAsInteger(call.pKernel) % 16;
  const std::size_t bytes = sizeof(*call.pKernel) * call.kernelSize;
  MemCopy(call.pKernel, taps, bytes);
  call.pKernel = reinterpret_cast<decltype(call.pKernel)>(taps);
  call.pBuffer = taps + bytes;
  return call;
}

// Calls filter(size). The sizes in the template's list arrive as constants, all others as kAnySize.
template <int kSize, int... kOthers, class Filter>
auto WithSize(int size, Filter filter) {
  if (size == kSize) return filter(std::integral_constant<int, kSize>());
  if constexpr (sizeof...(kOthers) == 0)
    return filter(std::integral_constant<int, kAnySize>());
  else
    return WithSize<kOthers...>(size, filter);
}

}  // namespace ryxcv
