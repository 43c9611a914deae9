// Grows a region over an image, from one pixel to its neighbours, as fills and speckles need it.
//
// Each pixel has a byte that tells from which of its neighbours a region may enter it, one bit for each; 0 means that
// no region may, or that one has. So only the code that prepares these bytes knows pixels. Where they are 255 or 0, a
// region that starts at x and enters only across sides ends up as three runs:
//
//   x # . #      row 0, columns 0 to 1
//   . # # #      row 1, columns 1 to 3
//   # . . .      row 0, column 3
//
// The runs stand in one list, in which the walk also finds where it has to look next. A run of one pixel takes one
// number, a longer one two, so that the list never holds more numbers than the image has pixels.
#pragma once

#include <smmintrin.h>

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "core/check.h"
#include "core/memory.h"
#include "ryxcv/types.h"

namespace ryxcv {

// The first of the bytes x … end-1 that has one of the `bits` (or, with kHas false, none of them), or `end`. Reads up
// to 15 bytes behind the end.
template <bool kHas = true>
int FindByte(const std::uint8_t* bytes, int x, int end, std::uint8_t bits = 255) {
  // Many searches end at the first byte, which may just have been written: a vector would wait for it.
  if (x < end && ((bytes[x] & bits) != 0) == kHas) return x;

  const __m128i mask = _mm_set1_epi8(static_cast<char>(bits));
  for (++x; x < end; x += 16) {
    const __m128i block = _mm_and_si128(_mm_loadu_si128(reinterpret_cast<const __m128i*>(bytes + x)), mask);
    const int without = _mm_movemask_epi8(_mm_cmpeq_epi8(block, _mm_setzero_si128()));
    const int found = kHas ? without ^ 0xFFFF : without;
    if (found != 0) return std::min(x + __builtin_ctz(found), end);
  }
  return end;
}

class Region {
 public:
  enum Entry : std::uint8_t {
    FromLeft = 1,
    FromRight = 2,
    FromAbove = 4,
    FromBelow = 8,
    FromSides = 15,
    FromAboveLeft = 16,
    FromAboveRight = 32,
    FromBelowLeft = 64,
    FromBelowRight = 128,
    FromAnywhere = 255
  };

  // The bytes of the buffer. Its size must fit an int.
  static constexpr ByteCount Bytes(ImageSize size) { return ByteCount(5) * size.width * size.height + 15; }

  // With `diagonal`, regions also enter pixels across their corners.
  Region(ImageSize size, bool diagonal, std::uint8_t* buffer)
      : size_(size),
        diagonal_(diagonal),
        entries_(buffer),
        runs_(reinterpret_cast<int*>(AlignUp(buffer + std::size_t(size.width) * size.height, sizeof(int)))),
        end_(runs_) {}

  // The bytes of row y, for the caller to prepare. A pixel that joins a region gets 0.
  std::uint8_t* Entries(int y) const { return entries_ + std::ptrdiff_t{y} * size_.width; }

  // Makes the region of all pixels that can be reached from `start`, which joins whatever its byte says.
  void Grow(ImagePoint start) {
    Grow(start, [](int) {});
  }

  // The same where no row is prepared: openRow(y) prepares a row when the region first comes near it.
  template <class OpenRow>
  void Grow(ImagePoint start, OpenRow openRow) {
    int top = start.y, bottom = start.y;  // all rows between them are open
    openRow(start.y);
    end_ = runs_;
    Join(start.y, start.x);
    for (const int* next = runs_; next != end_;) {
      const Run run = Read(next);
      if (run.y > 0) {
        if (run.y == top) openRow(--top);
        Enter(run.y - 1, run, {FromBelow, FromBelowLeft, FromBelowRight});
      }
      if (run.y < size_.height - 1) {
        if (run.y == bottom) openRow(++bottom);
        Enter(run.y + 1, run, {FromAbove, FromAboveLeft, FromAboveRight});
      }
    }
  }

  // Makes all regions, in the order of their first pixels, and calls f() for each. All rows are prepared.
  template <class F>
  void GrowEach(F f) {
    for (int y = 0; y < size_.height; ++y)
      for (int x = 0; (x = FindByte(Entries(y), x, size_.width)) < size_.width; ++x) {
        Grow({x, y});
        f();
      }
  }

  // f(y, left, right) for each run of the region, in no particular order. `right` is its last column.
  template <class F>
  void ForEachRun(F f) const {
    for (const int* next = runs_; next != end_;) {
      const Run run = Read(next);
      f(run.y, run.left, run.right);
    }
  }

 private:
  struct Run {
    int y, left, right;
  };

  // Entries from the row that holds a run: from the pixel at the same column, and from those beside it.
  struct Side {
    std::uint8_t straight, left, right;
  };

  // The run at `next`, which moves on to the one behind it. Indices are positive, their complements negative.
  Run Read(const int*& next) const {
    const int first = *next++;
    const int last = next != end_ && *next < 0 ? ~*next++ : first;
    const int y = static_cast<unsigned>(first) / static_cast<unsigned>(size_.width);
    return {y, first - y * size_.width, last - y * size_.width};
  }

  // Joins all pixels of row y that can be entered from a run beside the row.
  void Enter(int y, Run run, Side from) {
    const std::uint8_t* const row = Entries(y);
    if (!diagonal_) from.left = from.right = 0;
    const std::uint8_t any = from.straight | from.left | from.right;
    const int end = std::min(run.right + 1 + diagonal_, size_.width);
    int x = std::max(run.left - diagonal_, 0);
    while ((x = FindByte(row, x, end, any)) < end) {
      // At the ends of the run, some of the three pixels don't belong to it.
      std::uint8_t open = x > run.left ? from.left : 0;
      if (x < run.right) open |= from.right;
      if (x >= run.left && x <= run.right) open |= from.straight;
      x = (row[x] & open) != 0 ? Join(y, x) : x + 1;
    }
  }

  // Joins a pixel and all that can be reached from it along its row. Returns the column behind them.
  int Join(int y, int x) {
    std::uint8_t* const row = Entries(y);
    int left = x;
    while (left > 0 && (row[left - 1] & FromRight) != 0) --left;
    const int behind = FindByte<false>(row, x + 1, size_.width, FromLeft);
    MemZero(row + left, behind - left);
    const int first = y * size_.width + left, count = behind - left;
    *end_++ = first;
    if (count > 1) *end_++ = ~(first + count - 1);
    return behind;
  }

  ImageSize size_;
  bool diagonal_;
  std::uint8_t* entries_;
  int *runs_, *end_;
};

}  // namespace ryxcv
