// Clearing, copying and filling runs of memory at any address. Nothing is checked; the routines that check their
// arguments are in vector.h and fill.h.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

namespace ryxcv {

inline void* MemZero(void* dst, std::size_t bytes) { return std::memset(dst, 0, bytes); }

// Source first. The runs do not overlap.
inline void* MemCopy(const void* src, void* dst, std::size_t bytes) { return std::memcpy(dst, src, bytes); }

// Fills `bytes` bytes with the pixel at `pixel`, over and over: 1 2 3 1 2 3 1 2 … The last pixel may be cut short.
template <std::size_t kPixelBytes>
void* FillRun(const void* pixel, void* dst, std::size_t bytes) {
  if constexpr (kPixelBytes == 1) return std::memset(dst, *static_cast<const std::uint8_t*>(pixel), bytes);
  // A block is a whole number of pixels and of 16-byte vectors.
  constexpr std::size_t kBlock = kPixelBytes % 3 == 0 ? 48 : 64;
  static_assert(kBlock % kPixelBytes == 0);
  std::uint8_t block[kBlock];
  for (std::size_t i = 0; i < kBlock; i += kPixelBytes) std::memcpy(block + i, pixel, kPixelBytes);

  std::uint8_t* const to = static_cast<std::uint8_t*>(dst);
  std::size_t done = 0;
  for (; done + kBlock <= bytes; done += kBlock) std::memcpy(to + done, block, kBlock);
  std::memcpy(to + done, block, bytes - done);
  return dst;
}

// Fill n elements of 1, 2, 4, 8 or 16 bytes with the bits of one value.
struct Bits128 {
  std::uint64_t low, high;
};
inline void* MemSet8(std::uint8_t bits, void* dst, std::size_t n) { return std::memset(dst, bits, n); }
inline void* MemSet16(std::uint16_t bits, void* dst, std::size_t n) { return FillRun<2>(&bits, dst, 2 * n); }
inline void* MemSet32(std::uint32_t bits, void* dst, std::size_t n) { return FillRun<4>(&bits, dst, 4 * n); }
inline void* MemSet64(std::uint64_t bits, void* dst, std::size_t n) { return FillRun<8>(&bits, dst, 8 * n); }
inline void* MemSet128(Bits128 bits, void* dst, std::size_t n) { return FillRun<16>(&bits, dst, 16 * n); }

inline std::uintptr_t AddressAsInteger(const void* p) { return reinterpret_cast<std::uintptr_t>(p); }

// What lies `bytes` bytes behind p. Row y of an image: AddBytes(image, y * step).
// Never make a pointer from an integer instead: GCC may forget which array it points into, and drop what was stored.
template <class T>
T* AddBytes(T* p, std::ptrdiff_t bytes) {
  return reinterpret_cast<T*>(const_cast<char*>(reinterpret_cast<const char*>(p)) + bytes);
}

// The next address that is a multiple of `unit`, a power of two.
template <class T>
T* AlignUp(T* p, std::size_t unit) {
  return AddBytes(p, -AddressAsInteger(p) & (unit - 1));
}

}  // namespace ryxcv
