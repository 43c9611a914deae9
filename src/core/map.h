// The loops under all routines that compute each element from the element at the same place: of a vector, or of an
// image. Source and destination are the same or do not overlap. The short loops are unrolled, as they are slow at some
// addresses otherwise.
#pragma once

#include <cstddef>
#include <type_traits>

#include "core/memory.h"

namespace ryxcv {

// dst[i] = f(src[i])
template <class Source, class Result, class Function>
void Map(const Source* src, Result* dst, std::ptrdiff_t n, Function f) {
#pragma GCC ivdep
#pragma GCC unroll 4
  for (std::ptrdiff_t i = 0; i < n; ++i) dst[i] = f(src[i]);
}

// dst[i] = f(a[i], b[i])
template <class Source, class Result, class Function>
void Map(const Source* a, const Source* b, Result* dst, std::ptrdiff_t n, Function f) {
#pragma GCC ivdep
#pragma GCC unroll 4
  for (std::ptrdiff_t i = 0; i < n; ++i) dst[i] = f(a[i], b[i]);
}

// InPlace<kernel>::Run is the one-vector form of a kernel: (srcDst, n, …) instead of (src, dst, n, …).
template <auto kKernel>
struct InPlace;
template <class T, class... Scalars, void (*kKernel)(const T*, T*, int, Scalars...)>
struct InPlace<kKernel> {
  static void Run(T* srcDst, int n, Scalars... scalars) { kKernel(srcDst, srcDst, n, scalars...); }
};

// How the channels of a pixel lie in memory. AC4: the fourth is alpha; it is neither read nor written.
enum class Layout { C1, C3, C4, AC4 };
constexpr int Stored(Layout layout) { return layout == Layout::C1 ? 1 : layout == Layout::C3 ? 3 : 4; }
constexpr int Processed(Layout layout) { return layout == Layout::C1 ? 1 : layout == Layout::C4 ? 4 : 3; }

// A value for each processed channel: how a caller passes it, and a copy that the image can't alias.
template <class T, Layout kLayout>
using ChannelArgument = std::conditional_t<kLayout == Layout::C1, T, const T*>;
template <class T, Layout kLayout>
struct Channels {
  T values[Processed(kLayout)];

  explicit Channels(ChannelArgument<T, kLayout> argument) {
    if constexpr (kLayout == Layout::C1)
      values[0] = argument;
    else
      for (int c = 0; c < Processed(kLayout); ++c) values[c] = argument[c];
  }
  T operator[](int channel) const { return values[channel]; }
};

// dst = f(src, channel) for every processed element.
template <Layout kLayout, class Source, class Result, class Function>
void MapImage(const Source* src, std::ptrdiff_t srcStep, Result* dst, std::ptrdiff_t dstStep, int width, int height,
              Function f) {
  constexpr int kStored = Stored(kLayout);
  for (int y = 0; y < height; ++y) {
    const Source* const from = AddBytes(src, y * srcStep);
    Result* const to = AddBytes(dst, y * dstStep);
#pragma GCC ivdep
    for (std::ptrdiff_t x = 0; x < width; ++x)
      for (int c = 0; c < Processed(kLayout); ++c) to[x * kStored + c] = f(from[x * kStored + c], c);
  }
}

}  // namespace ryxcv
