// What the two layer operations keep in the caller's memory, at whatever address:
//
//   state | kernel | work area
//
// A kernel is normalised and symmetric: of the caller's taps, those right of the centre only tell whether they mirror
// the others.
#pragma once

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <cstdint>
#include <type_traits>

#include "core/memory.h"
#include "core/scratch.h"
#include "ryxcv/pyramid.h"

namespace ryxcv {

// The taps for images of type T.
template <class T>
using PyramidTap = std::conditional_t<std::is_same_v<T, float>, float, std::int16_t>;

constexpr bool KernelSizeAccepted(int kernelSize) { return kernelSize >= 3 && kernelSize % 2 == 1; }

struct [[gnu::packed]] LayerState {
  std::int32_t bytes;  // of all three parts
  std::int32_t kernelSize;
  float rate;
  std::int32_t binomial;  // whether the caller's taps were 1 4 6 4 1

  template <class Tap>
  Tap* Kernel() {
    return AlignUp(reinterpret_cast<Tap*>(this + 1), 16);
  }
  template <class Tap>
  Scratch WorkArea() {
    Tap* const begin = Kernel<Tap>() + kernelSize;
    return Scratch(begin, AddressAsInteger(this) + bytes - AddressAsInteger(begin));
  }
};

// The sum of a symmetric kernel with these taps, up to the centre.
template <class Sum, class Tap>
Sum SumOfKernel(const Tap* taps, int size) {
  Sum sum = taps[size / 2];
  for (int i = 0; i < size / 2; ++i) sum += 2 * static_cast<Sum>(taps[i]);
  return sum;
}

// Makes a symmetric kernel: tap i and its mirror image become normalise(taps[i]).
template <class Tap, class Normalise>
Status MakeKernel(const Tap* taps, int size, Tap* kernel, Normalise normalise) {
  Status status = StatusOk;
  for (int i = 0; i <= size / 2; ++i) {
    const Tap left = taps[i], right = taps[size - 1 - i];
    const bool mirrored = std::is_integral_v<Tap> ? left == right : !(std::fabs(left - right) > FLT_MIN);
    if (!mirrored) status = WarnAsymmetricKernel;
    kernel[i] = kernel[size - 1 - i] = static_cast<Tap>(normalise(left));
  }
  return status;
}

// Whether normalise(tap) fits into 16 bits for all of them.
template <class Normalise>
bool TapsFit(const std::int16_t* taps, int size, Normalise normalise) {
  return std::all_of(taps, taps + size / 2 + 1,
                     [&](std::int16_t tap) { return normalise(tap) == static_cast<std::int16_t>(normalise(tap)); });
}

// Floats are divided by their sum, unless that is 0.
inline Status MakeKernel(const float* taps, int size, float* kernel) {
  const float sum = SumOfKernel<float>(taps, size);
  return MakeKernel(taps, size, kernel, [=](float tap) { return std::fabs(sum) > FLT_MIN ? tap / sum : tap; });
}

}  // namespace ryxcv

struct PyramidLayerDownState : ryxcv::LayerState {};
struct PyramidLayerUpState : ryxcv::LayerState {};
