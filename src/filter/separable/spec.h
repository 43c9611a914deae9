// The record that describes a separable filter. Both kernels follow it in the caller's memory: the row kernel from byte
// 64 on, and the column kernel directly behind it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "ryxcv/filter_separable.h"

namespace ryxcv {

// 8u and 16s images are filtered with 16-bit taps and a divisor, 16u and 32f images with float taps.
template <class Element>
using TapFor = std::conditional_t<std::is_same_v<Element, std::uint8_t> || std::is_same_v<Element, std::int16_t>,
                                  std::int16_t, float>;

enum class KernelKind : std::int32_t { Integer = 0, Float = 1 };
template <class Tap>
inline constexpr KernelKind kKernelKind = std::is_same_v<Tap, float> ? KernelKind::Float : KernelKind::Integer;

}  // namespace ryxcv

struct FilterSeparableSpec {
  ryxcv::KernelKind kernelKind;
  std::int32_t kernelWidth, kernelHeight;
  std::int32_t divisor;  // of each pass; 1 for float kernels
  std::int32_t reserved;
  // Where the kernels begin, in bytes from the start of the record; 0 for those of the other kind.
  std::uint32_t rowKernel16s, rowKernel32f, columnKernel16s, columnKernel32f;
  std::int32_t channels;

  template <class Tap>
  const Tap* RowKernel() const {
    return At<Tap>(std::is_same_v<Tap, float> ? rowKernel32f : rowKernel16s);
  }
  template <class Tap>
  const Tap* ColumnKernel() const {
    return At<Tap>(std::is_same_v<Tap, float> ? columnKernel32f : columnKernel16s);
  }

 private:
  template <class Tap>
  const Tap* At(std::uint32_t offset) const {
    return reinterpret_cast<const Tap*>(reinterpret_cast<const std::uint8_t*>(this) + offset);
  }
};
