// Distances to the nearest zero pixel: one at a time, as an image, and in the lanes of a vector. kFar, the largest of
// their type, stands for "none was found yet". Sums stop there.
#pragma once

#include <smmintrin.h>

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <limits>
#include <type_traits>

#include "core/memory.h"

namespace ryxcv {

// For bytes this is 255, so a true distance of 255 or more also reads as none found.
template <class T>
inline constexpr T kFar = std::numeric_limits<T>::max();

// ---- One at a time.

template <class T>
constexpr T Sum(T a, T b) {
  // Small types are added as int, so bytes 200 and 100 give 300, which is cut to 255 rather than
  // wrapped. A float sum that overflows to infinity comes back to kFar.
  const auto sum = a + b;
  return kFar<T> < sum ? kFar<T> : static_cast<T>(sum);
}

template <class V>
constexpr V Least(V a, V b) {
  return b < a ? b : a;
}
template <class V, class... More>
constexpr V Least(V a, V b, More... more) {
  return Least(Least(a, b), more...);
}

// A view that does not own its pixels. At lets the masks ask for neighbours beyond the edges,
// since kFar never wins against a real distance.
template <class T>
struct DistanceImage {
  T* pixels;
  std::ptrdiff_t step;  // in bytes
  std::ptrdiff_t width, height;

  T* Row(std::ptrdiff_t y) const { return AddBytes(pixels, y * step); }
  // kFar outside the image.
  T At(std::ptrdiff_t x, std::ptrdiff_t y) const {
    return 0 <= x && x < width && 0 <= y && y < height ? Row(y)[x] : kFar<T>;
  }
};

// ---- In lanes.

template <class T>
struct DistanceLanes {
  // 16 lanes of bytes, 8 of 16-bit numbers or 4 of floats.
  static constexpr int kCount = 16 / sizeof(T);
  __m128i bits;
};

// The address needs no alignment, but all 16 bytes are read, so kCount elements must be there.
template <class T>
DistanceLanes<T> LoadDistances(const T* p) {
  return {_mm_loadu_si128(reinterpret_cast<const __m128i*>(p))};
}
template <class T>
void Store(DistanceLanes<T> v, T* p) {
  _mm_storeu_si128(reinterpret_cast<__m128i*>(p), v.bits);
}

template <class T>
DistanceLanes<T> InAllLanes(T distance) {
  if constexpr (sizeof(T) == 1) return {_mm_set1_epi8(static_cast<char>(distance))};
  if constexpr (sizeof(T) == 2) return {_mm_set1_epi16(static_cast<short>(distance))};
  if constexpr (sizeof(T) == 4) return {_mm_castps_si128(_mm_set1_ps(distance))};
}
template <class T>
DistanceLanes<T> FirstInAllLanes(DistanceLanes<T> v) {
  if constexpr (sizeof(T) == 1) return {_mm_shuffle_epi8(v.bits, _mm_setzero_si128())};
  // Each 16-bit lane picks bytes 0 and 1, low byte first, which together are lane 0.
  if constexpr (sizeof(T) == 2) return {_mm_shuffle_epi8(v.bits, _mm_set1_epi16(0x0100))};
  if constexpr (sizeof(T) == 4) return {_mm_shuffle_epi32(v.bits, 0x00)};
}
template <class T>
DistanceLanes<T> LastInAllLanes(DistanceLanes<T> v) {
  if constexpr (sizeof(T) == 1) return {_mm_shuffle_epi8(v.bits, _mm_set1_epi8(15))};
  // Bytes 14 and 15 are the last 16-bit lane.
  if constexpr (sizeof(T) == 2) return {_mm_shuffle_epi8(v.bits, _mm_set1_epi16(0x0F0E))};
  if constexpr (sizeof(T) == 4) return {_mm_shuffle_epi32(v.bits, 0xFF)};
}

template <class T>
DistanceLanes<T> Sum(DistanceLanes<T> a, DistanceLanes<T> b) {
  if constexpr (sizeof(T) == 1) return {_mm_adds_epu8(a.bits, b.bits)};
  if constexpr (sizeof(T) == 2) return {_mm_adds_epu16(a.bits, b.bits)};
  // Unlike the whole numbers, floats do not saturate: kFar and kFar give infinity, which goes away
  // once Least meets a finite distance.
  if constexpr (sizeof(T) == 4)
    return {_mm_castps_si128(_mm_add_ps(_mm_castsi128_ps(a.bits), _mm_castsi128_ps(b.bits)))};
}
template <class T>
DistanceLanes<T> Least(DistanceLanes<T> a, DistanceLanes<T> b) {
  if constexpr (sizeof(T) == 1) return {_mm_min_epu8(a.bits, b.bits)};
  if constexpr (sizeof(T) == 2) return {_mm_min_epu16(a.bits, b.bits)};
  if constexpr (sizeof(T) == 4)
    return {_mm_castps_si128(_mm_min_ps(_mm_castsi128_ps(a.bits), _mm_castsi128_ps(b.bits)))};
}

// Moves each distance n lanes up or down. kFar comes in.
template <int kN, class T>
DistanceLanes<T> MoveUp(DistanceLanes<T> v) {
  // Takes the top kN lanes of kFar, then the lower lanes of v. For floats, 5 3 7 9 moved up by one
  // becomes kFar 5 3 7.
  return {_mm_alignr_epi8(v.bits, InAllLanes(kFar<T>).bits, 16 - kN * sizeof(T))};
}
template <int kN, class T>
DistanceLanes<T> MoveDown(DistanceLanes<T> v) {
  // The other way round, 5 3 7 9 becomes 3 7 9 kFar.
  return {_mm_alignr_epi8(InAllLanes(kFar<T>).bits, v.bits, kN * sizeof(T))};
}

// 0 for pixels that are 0, kFar for all others.
template <class T>
DistanceLanes<T> StartingDistances(const std::uint8_t* pixels) {
  __m128i bytes;
  if constexpr (sizeof(T) == 1) {
    bytes = LoadDistances(pixels).bits;
  } else {
    std::int64_t few = 0;
    // Copies just the 8 or 4 pixels needed, so that nothing past a row's end is read. The bytes
    // left at 0 also compare as zero, but the widening below drops them.
    std::memcpy(&few, pixels, DistanceLanes<T>::kCount);
    bytes = _mm_set_epi64x(0, few);
  }
  __m128i isZero = _mm_cmpeq_epi8(bytes, _mm_setzero_si128());
  // Widening with the sign turns 0xFF into 0xFFFF, so the mask covers the whole lane.
  if constexpr (sizeof(T) == 2) isZero = _mm_cvtepi8_epi16(isZero);
  if constexpr (sizeof(T) == 4) isZero = _mm_cvtepi8_epi32(isZero);
  // Clears the lanes of zero pixels: 0 7 0 1 becomes 0 kFar 0 kFar. All bits clear is also 0 as a
  // float.
  return {_mm_andnot_si128(isZero, InAllLanes(kFar<T>).bits)};
}

}  // namespace ryxcv
