// Separable filters of 5x5 and 9x9 taps.
#include <memory>

#include "ryxcv/filter_separable.h"
#include "workload.h"

// A specification with the same kernel in both directions, and a buffer for one frame.
struct Prepared {
  // Both are sized by the constructor, and `record` has to be allocated before `spec` is used for
  // the initialization.
  std::vector<std::uint8_t> record, buffer;

  template <class Tap>
  Prepared(const std::vector<Tap>& kernel, int divisor) {
    const int taps = static_cast<int>(kernel.size());
    // The type of the taps selects the type of the kernel: floats for `float`, otherwise 16-bit
    // integers.
    const DataType type = std::is_same_v<Tap, float> ? DataType32f : DataType16s;
    int size = 0;
    ryxiFilterSeparableGetSpecSize({taps, taps}, type, 1, &size);
    record.resize(size);
    ryxiFilterSeparableGetBufferSize(kFrame, {taps, taps}, DataType8u, type, 1, &size);
    buffer.resize(size);
    // The choice has to be made at compile time, since each initialization takes one type of taps
    // and the other branch would not compile. Float kernels ignore `divisor`.
    if constexpr (std::is_same_v<Tap, float>) {
      ryxiFilterSeparableInit_32f(kernel.data(), kernel.data(), {taps, taps}, DataType32f, 1, spec());
    } else {
      ryxiFilterSeparableInit_16s(kernel.data(), kernel.data(), {taps, taps}, divisor, 0, DataType8u, 1, spec());
    }
  }
  // Derives the address from `record` at each call instead of storing it, so it refers to this
  // object's own memory even after a copy or a move.
  FilterSeparableSpec* spec() { return reinterpret_cast<FilterSeparableSpec*>(record.data()); }
};

template <class T, class Tap, class Filter>
static auto Separable(Filter filter, std::vector<Tap> kernel, int divisor = 1) {
  return [=] {
    // `Prepared` is built here, in the set-up, so the specification is made once and the timed
    // call merely filters.
    return [=, source = Pixels<T>(), result = Pixels<T>(), prepared = Prepared(kernel, divisor)]() mutable {
      const int step = kFrame.width * static_cast<int>(sizeof(T));
      filter(source.data(), step, result.data(), step, kFrame, BorderReplicate, T(0), prepared.spec(),
             prepared.buffer.data());
    };
  };
}

using Integers = std::vector<std::int16_t>;
using Floats = std::vector<float>;

// The divisor is the sum of the taps, 1 + 4 + 6 + 4 + 1 = 16, a power of two.
static const Workload kBinomial("separable_8u_5x5",
                                Separable<std::uint8_t>(ryxiFilterSeparable_8u_C1R, Integers{1, 4, 6, 4, 1}, 16));
// These taps add up to 61, which is not a power of two, so a division by shifting cannot serve
// here.
static const Workload kAnyTaps("separable_8u_5x5_any_divisor",
                               Separable<std::uint8_t>(ryxiFilterSeparable_8u_C1R, Integers{5, 15, 21, 15, 5}, 61));
// Float taps have no divisor and must add up to 1 themselves to keep the brightness: .07 + .24 +
// .38 + .24 + .07 = 1.
static const Workload k16u("separable_16u_5x5",
                           Separable<std::uint16_t>(ryxiFilterSeparable_16u_C1R, Floats{.07F, .24F, .38F, .24F, .07F}));
static const Workload k32f("separable_32f_5x5",
                           Separable<float>(ryxiFilterSeparable_32f_C1R, Floats{.07F, .24F, .38F, .24F, .07F}));
// Nine taps that again add up to 1, for comparison with the five above.
static const Workload k32fWide("separable_32f_9x9",
                               Separable<float>(ryxiFilterSeparable_32f_C1R,
                                                Floats{.03F, .07F, .12F, .18F, .2F, .18F, .12F, .07F, .03F}));
