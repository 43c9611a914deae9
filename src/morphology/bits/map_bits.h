// Rows of bits that start anywhere in a byte. Pixel 0 is the lowest bit of the first byte, pixel 8 that of the second;
// pixel -1 is the highest bit of the byte before.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "core/memory.h"

namespace ryxcv {

// Pixels of a row, a Word at a time.
//
// Where they start inside a byte, they stand in one byte more than a Word has. So each is put together from two: that
// which starts with the byte of its first pixel, and that which ends with the byte of its last. No other byte is read.
template <class Word>
struct BitWords {
  static constexpr std::ptrdiff_t kBits = 8 * sizeof(Word);

  // The pixels first … first+count-1 of a row, and then others that follow them at distances of kBits.
  BitWords(const std::uint8_t* row, std::ptrdiff_t first, std::ptrdiff_t count = kBits)
      : begin(reinterpret_cast<const Word*>(row + (first >> 3))),
        end(reinterpret_cast<const Word*>(row + ((first + count - 1) >> 3) + 1) - 1),
        shift(first & 7) {}

  // The first pixel in the lowest bit. What stands above the last one means nothing.
  Word operator[](std::ptrdiff_t i) const { return static_cast<Word>(begin[i] >> shift | end[i] << (-shift & 7)); }

  const Word *begin, *end;
  int shift;
};

// to[i] = f(from[i], to[i]) for n pixels: f takes words of them. The rows are the same or do not overlap, or `from`
// lies ahead of `to`. No other bit is changed.
template <class Function>
void MapBits(const std::uint8_t* from, std::ptrdiff_t fromFirst, std::uint8_t* to, std::ptrdiff_t toFirst,
             std::ptrdiff_t n, Function f) {
  // Pixels that share a byte of `to`.
  const auto mapByte = [=](std::ptrdiff_t i, std::ptrdiff_t count) {
    std::uint8_t& byte = to[(toFirst + i) >> 3];
    const int shift = (toFirst + i) & 7, changed = ((1 << count) - 1) << shift;
    const int result = f(BitWords<std::uint8_t>(from, fromFirst + i, count)[0], byte >> shift) << shift;
    byte = static_cast<std::uint8_t>((byte & ~changed) | (result & changed));
  };
  std::ptrdiff_t i = std::min<std::ptrdiff_t>(n, -toFirst & 7);
  if (i > 0) mapByte(0, i);
  const std::ptrdiff_t words = (n - i) / 64;
  const BitWords<std::uint64_t> source(from, fromFirst + i);
  auto* const whole = reinterpret_cast<std::uint64_t*>(to + ((toFirst + i) >> 3));
#pragma GCC ivdep
  for (std::ptrdiff_t k = 0; k < words; ++k) whole[k] = f(source[k], whole[k]);
  for (i += 64 * words; i < n; i += 8) mapByte(i, std::min<std::ptrdiff_t>(8, n - i));
}

inline void CopyBits(const std::uint8_t* from, std::ptrdiff_t fromFirst, std::uint8_t* to, std::ptrdiff_t toFirst,
                     std::ptrdiff_t n) {
  MapBits(from, fromFirst, to, toFirst, n, [](auto pixels, auto) { return pixels; });
}
inline void FillBits(bool value, std::uint8_t* to, std::ptrdiff_t first, std::ptrdiff_t n) {
  MapBits(to, first, to, first, n, [value](auto, auto) { return value ? ~std::uint64_t{0} : 0; });
}

}  // namespace ryxcv
