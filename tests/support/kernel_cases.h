// Tables of cases for kernels that compute each element of a vector by itself:
//
//   CheckCases<float, int>({{1.5f, 2}, {NAN, 0}}, With(SomeKernel, 1, 0));
//
// Every case is tried in every lane: the kernel runs on vectors of all small lengths, which start with each of the
// cases in turn and end at an unmapped page. Where source and result have one type, it also runs in place.
#pragma once

#include <algorithm>
#include <type_traits>
#include <vector>

#include "spare/complex.h"
#include "support/image.h"

template <class T>
bool SameBits(ryxcv::Complex<T> a, ryxcv::Complex<T> b) {
  return SameBits(a.re, b.re) && SameBits(a.im, b.im);
}

template <class Source, class Result>
struct Case {
  Source source;
  Result result;
};

template <class Source, class Result = Source, class Kernel>
void CheckCases(const std::vector<Case<Source, Result>>& cases, Kernel kernel) {
  for (std::size_t first = 0; first < cases.size(); ++first)
    for (int n = 1; n < 36; ++n) {
      const auto caseOf = [&](int i) { return (first + i) % cases.size(); };
      const GuardedMemory source(n * sizeof(Source)), result(n * sizeof(Result));
      Source* const src = reinterpret_cast<Source*>(source.data());
      Result* const dst = reinterpret_cast<Result*>(result.data());
      for (int i = 0; i < n; ++i) src[i] = cases[caseOf(i)].source;
      kernel(src, dst, n);
      for (int i = 0; i < n; ++i)
        ASSERT_TRUE(SameBits(dst[i], cases[caseOf(i)].result))
            << "case " << caseOf(i) << ", element " << i << " of " << n;
      if constexpr (std::is_same_v<Source, Result>) {
        kernel(src, src, n);
        ASSERT_EQ(std::memcmp(src, dst, n * sizeof(Source)), 0) << "in place, " << n << " elements";
      }
    }
}

// A kernel (src, dst, n, …) with its further arguments bound.
template <class Kernel, class... Scalars>
auto With(Kernel kernel, Scalars... scalars) {
  return [=](auto src, auto dst, int n) { kernel(src, dst, n, scalars...); };
}

// The in-place form of a kernel, (srcDst, n, …), on a copy of the source.
template <class Kernel, class... Scalars>
auto OnCopy(Kernel kernel, Scalars... scalars) {
  return [=](auto src, auto dst, int n) {
    if (src != dst) std::copy_n(src, n, dst);
    kernel(dst, n, scalars...);
  };
}

// A kernel (level, src, dst, n, greater).
template <class Kernel, class T>
auto LevelFirst(Kernel kernel, T level, int greater) {
  return [=](auto src, auto dst, int n) { kernel(level, src, dst, n, greater); };
}
