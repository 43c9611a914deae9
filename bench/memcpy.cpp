// Copies of one image, for scale: no filter can be faster.
#include <cstring>

#include "workload.h"

template <class T>
static auto Copy() {
  return [source = Pixels<T>(), result = Pixels<T>()]() mutable {
    std::memcpy(result.data(), source.data(), result.size() * sizeof(T));
  };
}

static const Workload kCopy8u("memcpy_8u", Copy<std::uint8_t>);
static const Workload kCopy32f("memcpy_32f", Copy<float>);
