// What both passes of the separable filter compute: sums of values that stand a fixed distance apart, each times its
// tap. In a row pass these are neighbours, in a column pass the same element of successive ring rows.
#pragma once

#include <cstddef>
#include <type_traits>

namespace ryxcv {

template <class Value>
struct Window {
  const Value* values;    // those of the first output
  std::ptrdiff_t stride;  // from one tap's value to the next
  const Value* taps;
  int count;
  int first;  // the ring row that holds the topmost row; 0 in a row pass
};

// Calls work(count). 3 and 5 arrive as constants, so that the compiler unrolls the loops over the taps.
template <class Work>
void WithTapCount(int count, Work work) {
  switch (count) {
    case 3:
      return work(std::integral_constant<int, 3>());
    case 5:
      return work(std::integral_constant<int, 5>());
    default:
      return work(count);
  }
}

}  // namespace ryxcv
