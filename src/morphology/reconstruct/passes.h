// The passes of a reconstruction. A pass goes through the rows, down or up. Each row is combined with the one that the
// pass comes from, and its values are carried along the row; what the mask stops stays behind. Passes go to and fro
// until one changes no row.
//
// A row is visited only if it is marked, or if the row before it has just changed. A row that changes marks itself and
// the row before it for the pass back.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

#include "core/map.h"
#include "core/memory.h"
#include "morphology/reconstruct/propagate_row.h"
#include "morphology/reconstruct/window_row.h"
#include "ryxcv/types.h"

namespace ryxcv {

template <class Op, class T>
class Reconstruction {
 public:
  // `combined` has room for a row, `marks` for a byte for each row.
  Reconstruction(const T* mask, std::ptrdiff_t maskStep, T* marker, std::ptrdiff_t markerStep, ImageSize size,
                 bool diagonal, T* combined, std::uint8_t* marks)
      : mask_(mask),
        maskStep_(maskStep),
        marker_(marker),
        markerStep_(markerStep),
        size_(size),
        diagonal_(diagonal),
        combined_(combined),
        marks_(marks) {}

  void Run() {
    CarryBothWays(marker_, 0);
    for (const Direction direction : {Down, Up}) {
      MarkAll();
      VisitRows(direction, -2);
    }
    MarkAll();
    for (int phase = 2;;) {
      const std::int64_t down = VisitRows(Down, phase);
      if (down == 0) return;
      const std::int64_t up = VisitRows(Up, phase);
      if (up == 0) return;
      if (10 * up > 9 * down && phase >= 0) phase -= 2;
    }
  }

 private:
  enum Direction { Up = -1, Down = 1 };

  T* Marker(std::ptrdiff_t y) const { return AddBytes(marker_, y * markerStep_); }
  const T* Mask(std::ptrdiff_t y) const { return AddBytes(mask_, y * maskStep_); }
  void MarkAll() { std::memset(marks_, 1, size_.height); }

  template <Toward kToward>
  bool Carry(const T* source, std::ptrdiff_t y) {
    return PropagateRow<Op, kToward>(source, Mask(y), Marker(y), size_.width);
  }
  bool CarryBothWays(const T* source, std::ptrdiff_t y) {
    const bool changed = Carry<Toward::Right>(source, y);
    return Carry<Toward::Left>(Marker(y), y) || changed;
  }
  bool CarryOnward(Direction direction, const T* source, std::ptrdiff_t y) {
    return direction == Down ? Carry<Toward::Right>(source, y) : Carry<Toward::Left>(source, y);
  }

  const T* Combine(const T* before, const T* row) {
    const typename Op::Spread spread;
    if (diagonal_) NeighbourRow<typename Op::Spread>(before, combined_, size_.width);
    Map(diagonal_ ? combined_ : before, row, combined_, size_.width, spread);
    return combined_;
  }

  bool DiffersFromMask(std::ptrdiff_t y) const {
    const T *marker = Marker(y), *mask = Mask(y);
    bool differs = false;
    for (std::ptrdiff_t x = 0; x < size_.width; ++x)
      differs |= marker[x] != WithoutNan<Op>(mask[x], Op::template Least<T>());
    return differs;
  }

  // Returns how many rows changed. While `phase` is positive, values are carried along a row one way only. The phases
  // also differ in what becomes of the first row, which has none before it. All this decides how soon the passes end
  // and, where floats hold zeros of both signs, which of them spreads.
  int VisitRows(Direction direction, int phase) {
    const std::ptrdiff_t first = direction == Down ? 0 : size_.height - 1;
    int count = 0;
    bool changed = false;  // whether the row before has
    if (phase > 0 && marks_[first] != 0) {
      changed = CarryOnward(direction, Marker(first), first);
      marks_[first] = changed;
      count = changed;
    } else if (phase == 0) {
      const bool moved = CarryOnward(direction, Marker(first), first);
      marks_[first] |= direction == Down ? DiffersFromMask(first) : moved;
    }

    for (std::ptrdiff_t y = first + direction; 0 <= y && y < size_.height; y += direction) {
      if (!changed && marks_[y] == 0) continue;
      const T* const combined = Combine(Marker(y - direction), Marker(y));
      changed = phase > 0 ? CarryOnward(direction, combined, y) : CarryBothWays(combined, y);
      marks_[y] = changed;
      marks_[y - direction] |= changed;
      count += changed;
    }
    return count;
  }

  const T* mask_;
  std::ptrdiff_t maskStep_;
  T* marker_;
  std::ptrdiff_t markerStep_;
  ImageSize size_;
  bool diagonal_;
  T* combined_;
  std::uint8_t* marks_;
};

}  // namespace ryxcv
