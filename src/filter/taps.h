// The taps of a kernel. Filters of 3, 5, 7 and 9 taps are compiled for just that number, so that the loops over the
// taps dissolve; kAnySize is the filter for all other kernels.
//
// Copy taps to a local variable before a loop that writes results. Only there does the compiler know that the results
// do not change them.
#pragma once

#include <algorithm>
#include <type_traits>

#include "ryxcv/types.h"

namespace ryxcv {

inline constexpr int kAnySize = 0;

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

// The filters for 3, for 5 and for any other number of taps.
template <class Call>
struct FilterBySize {
  Status (*three)(const Call&);
  Status (*five)(const Call&);
  Status (*any)(const Call&);

  Status operator()(const Call& call) const {
    return call.kernelSize == 3 ? three(call) : call.kernelSize == 5 ? five(call) : any(call);
  }
};

// Calls filter(size) for a kernel that has no filter of its own. The common sizes 7 and 9 arrive as constants, all
// others as kAnySize.
template <class Filter>
Status WithCommonSizes(int kernelSize, Filter filter) {
  if (kernelSize == 7) return filter(std::integral_constant<int, 7>());
  if (kernelSize == 9) return filter(std::integral_constant<int, 9>());
  return filter(std::integral_constant<int, kAnySize>());
}

}  // namespace ryxcv
