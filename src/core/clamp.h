// Vector kernels that hold elements on one side of a level. They check nothing.
#pragma once

#include "core/map.h"
#include "core/select.h"

namespace ryxcv {

// Lowers the elements above the level, or raises those below it. A NaN becomes the level.
template <class T>
void ClampToLevel(T level, const T* src, T* dst, int n, bool greater) {
  if (greater)
    Map(src, dst, n, [level](T x) { return ClampAbove(x, level); });
  else
    Map(src, dst, n, [level](T x) { return ClampBelow(x, level); });
}

// `greater` means "above" where it is exactly 1.
inline void ClampToLevelKernel_32f(float level, const float* src, float* dst, int n, int greater) {
  ClampToLevel(level, src, dst, n, greater == 1);
}

}  // namespace ryxcv
