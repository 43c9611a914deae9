// Rows that are made once, from the top down, and found by their number. As many are held as are needed at a time; each
// new one takes the place of the oldest. Three rows, after rows 0 to 4 were made:
//
//   [row 3] [row 4] [row 2]
#pragma once

#include <algorithm>
#include <cstddef>

namespace ryxcv {

template <class T>
class RowRing {
 public:
  // `slots` has room for `held` rows of `length` elements. The rows first … end-1 can be made.
  RowRing(T* slots, std::ptrdiff_t length, int held, std::ptrdiff_t first, std::ptrdiff_t end)
      : slots_(slots), length_(length), held_(held), next_(first), end_(end) {}

  // Makes the rows up to `last` that have not been made yet: make(y, row).
  template <class Make>
  void MakeUpTo(std::ptrdiff_t last, Make make) {
    for (; next_ < end_ && next_ <= last; ++next_) make(next_, (*this)[next_]);
  }

  // Leaves out the rows before `first`, unless they have been made.
  void SkipTo(std::ptrdiff_t first) { next_ = std::max(next_, first); }

  // One of the rows made last. None has a number below -held.
  T* operator[](std::ptrdiff_t y) const { return slots_ + (y + held_) % held_ * length_; }

 private:
  T* slots_;
  std::ptrdiff_t length_;
  int held_;
  std::ptrdiff_t next_, end_;
};

}  // namespace ryxcv
