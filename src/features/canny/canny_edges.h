// Edges out of derivatives: rows of dx and dy go in, from the top down, and the image of the edges comes out.
//
// Each row is measured first: every pixel gets the magnitude of its gradient, and a sector, which tells between which
// of its neighbours the gradient runs. Then the row above it is thinned: only pixels stay that exceed both of these
// neighbours. At the end, weak pixels become edges if others link them to a strong one. A row whose gradients all run
// along it, with thresholds of 2 and 6:
//
//   magnitudes    1 3 5 9 8 5 4 5 3
//   thinned       . . . 9 . . . 5 .
//   edges         . . . # . . . . .    the 5 is weak and touches no edge
//
// In photographs, many blocks of pixels have no magnitude above the low threshold. They need neither sectors nor
// thinning.
//
// Magnitudes are whole numbers. A float takes part as its bits, which order like the positive floats.
#pragma once

#include <algorithm>
#include <bit>
#include <climits>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "core/map.h"
#include "core/memory.h"
#include "features/marked.h"
#include "filter/row_ring.h"

namespace ryxcv {

// ---- The magnitude of a gradient.

struct AbsoluteSum {
  int operator()(std::int16_t dx, std::int16_t dy) const { return std::min(std::abs(dx) + std::abs(dy), 65535); }
  float operator()(float dx, float dy) const { return std::fabs(dx) + std::fabs(dy); }
};

struct SquaredLength {
  // -32768 counts as -32767, so that the sum fits an int.
  int operator()(std::int16_t dx, std::int16_t dy) const {
    const int x = std::max<int>(dx, -32767), y = std::max<int>(dy, -32767);
    return x * x + y * y;
  }
  float operator()(float dx, float dy) const { return dx * dx + dy * dy; }
};

struct Length {
  float operator()(float dx, float dy) const { return std::sqrt(dx * dx + dy * dy); }
};

// Magnitudes and thresholds as whole numbers. Neither is negative. A magnitude that is a NaN counts as 0, and none
// exceeds a threshold that is one.
inline int MagnitudeRank(int magnitude) { return magnitude; }
inline int MagnitudeRank(float magnitude) { return magnitude >= 0 ? std::bit_cast<int>(magnitude) : 0; }
template <class Magnitude, class T>
int ThresholdRank(float threshold) {
  if constexpr (std::is_same_v<decltype(Magnitude()(T(), T())), float>)
    return threshold >= 0 ? std::bit_cast<int>(threshold + 0.0f) : INT_MAX;  // -0 becomes 0
  else
    return threshold < 0x1p31f ? static_cast<int>(threshold) : INT_MAX;
}

// ---- The sector of a gradient. Rows count downwards.

enum Sector : std::uint8_t {
  AlongRow = 1,     // between the left and the right neighbour
  AlongColumn = 2,  // between those above and below
  Falling = 4,      // between the upper left and the lower right one
  Rising = 8        // between the upper right and the lower left one
};

inline bool SameSign(std::int16_t a, std::int16_t b) { return (a ^ b) >= 0; }
inline bool SameSign(float a, float b) { return (std::bit_cast<int>(a) ^ std::bit_cast<int>(b)) >= 0; }

struct SectorByTangent {
  template <class T>
  int operator()(T dx, T dy) const {
    const float x = std::fabs(static_cast<float>(dx)), y = std::fabs(static_cast<float>(dy));
    const bool steep = x * 2.4142137f < y, flat = y < x * 0.41421357f, same = SameSign(dx, dy);
    int sector = same ? Falling : Rising;
    sector = flat ? AlongRow : sector;
    return steep ? AlongColumn : sector;
  }
};

// The same but for gradients within a rounding of the border between two sectors, such as (1393, 3363).
struct SectorByAngle {
  int operator()(std::int16_t dx, std::int16_t dy) const {
    float angle = static_cast<float>(std::atan2(static_cast<double>(dy), static_cast<double>(dx)));
    if (angle < 0) angle += 3.1415927f;
    return angle < 0.3926991f    ? AlongRow
           : angle <= 1.1780972f ? Falling
           : angle < 1.9634955f  ? AlongColumn
           : angle <= 2.7488937f ? Rising
                                 : AlongRow;
  }
};

// Takes all rows, one by one, and then writes the edges.
class CannyEdges {
 public:
  // The buffer takes 5 * (width + 2) * (height + 2) + 16 * width + 32 bytes.
  CannyEdges(ImageSize size, int low, int high, std::uint8_t* buffer)
      : size_(size),
        stride_(std::ptrdiff_t{size.width} + 2),
        low_(low),
        high_(high),
        magnitudes_(reinterpret_cast<int*>(AlignUp(buffer, 16)), stride_, 3, 0, 0),
        stack_(magnitudes_[0] + 3 * stride_),
        map_(reinterpret_cast<std::uint8_t*>(stack_ + (std::ptrdiff_t{size.width} * size.height + 1))) {
    MemZero(magnitudes_[0], 3 * stride_ * sizeof(int));
    MemZero(map_, stride_);
    MemZero(map_ + (size.height + 1) * stride_, stride_);
  }

  // Four bytes for each pixel, free for other use until Finish.
  void* Spare() const { return stack_; }

  template <class T, class Magnitude, class SectorOf>
  void AddRow(const T* dx, const T* dy, Magnitude magnitude, SectorOf sectorOf) {
    int* const magnitudes = magnitudes_[rows_] + 1;
    std::uint8_t* const sectors = MapRow(rows_);
    ForBlocks([=, low = low_](int begin, int end) {
      int any = 0;
#pragma GCC ivdep
      for (int x = begin; x < end; ++x) {
        const int rank = MagnitudeRank(magnitude(dx[x], dy[x]));
        magnitudes[x] = rank > low ? rank : 0;
        any |= magnitudes[x];
      }
      if (any == 0) {
        MemZero(sectors + begin, end - begin);
        return;
      }
#pragma GCC ivdep
      for (int x = begin; x < end; ++x) sectors[x] = static_cast<std::uint8_t>(sectorOf(dx[x], dy[x]));
    });
    sectors[-1] = sectors[size_.width] = None;
    if (rows_ > 0) SuppressRow(rows_ - 1);
    ++rows_;
  }

  void Finish(std::uint8_t* dst, std::ptrdiff_t dstStep) {
    MemZero(magnitudes_[rows_], stride_ * sizeof(int));
    SuppressRow(rows_ - 1);
    Trace();
    for (int y = 0; y < size_.height; ++y)
      Map(MapRow(y), dst + y * dstStep, size_.width, [](std::uint8_t cell) { return cell == Edge ? 255 : 0; });
  }

 private:
  enum Cell : std::uint8_t { None = 0, Weak = 1, Edge = 2 };

  // The cells of a row. There is one more on each side of the map, which stays None.
  std::uint8_t* MapRow(std::ptrdiff_t y) const { return map_ + (y + 1) * stride_ + 1; }

  // Calls use(begin, end) for the blocks of a row, the last of which may be shorter.
  template <class Use>
  void ForBlocks(Use use) const {
    constexpr int kBlock = 64;
    for (int begin = 0; begin < size_.width; begin += kBlock) use(begin, std::min(begin + kBlock, size_.width));
  }

  void SuppressRow(int y) {
    const int *const above = magnitudes_[y - 1] + 1, *const row = magnitudes_[y] + 1,
                     *const below = magnitudes_[y + 1] + 1;
    std::uint8_t* const map = MapRow(y);
    ForBlocks([=, high = high_](int begin, int end) {
      if (map[begin] == None) return;  // no sectors
#pragma GCC ivdep
      for (int x = begin; x < end; ++x) {
        const int m = row[x];
        const auto exceeds = [m](int a, int b) -> std::uint8_t { return std::max(a, b) < m ? 255 : 0; };
        // Of equal neighbours along a row or column, the first one stays.
        const std::uint8_t larger =
            (exceeds(row[x - 1], row[x + 1] - 1) & AlongRow) | (exceeds(above[x], below[x] - 1) & AlongColumn) |
            (exceeds(above[x - 1], below[x + 1]) & Falling) | (exceeds(above[x + 1], below[x - 1]) & Rising);
        map[x] = (larger & map[x]) == 0 ? None : m > high ? Edge : Weak;
      }
    });
  }

  // Room for a row of cells, once the magnitudes are not needed any more.
  std::uint8_t* SpareRow(int i) const { return reinterpret_cast<std::uint8_t*>(magnitudes_[i]) + 1; }

  // Calls use(x, linked) for each cell of a row. `linked` is 1 for weak cells beside an edge, and 0 for others.
  template <class Use>
  void FindLinked(int y, Use use) const {
    const std::uint8_t *const row = MapRow(y), *const above = row - stride_, *const below = row + stride_;
    std::uint8_t* const columns = SpareRow(0);
    const int width = size_.width;
#pragma GCC ivdep
    for (int x = -1; x <= width; ++x) columns[x] = above[x] | row[x] | below[x];
#pragma GCC ivdep
    for (int x = 0; x < width; ++x) {
      const int around = columns[x - 1] | columns[x] | columns[x + 1];
      use(x, static_cast<std::uint8_t>(around >> 1 & row[x]));
    }
  }

  // Makes edges of the weak cells that others link to an edge. Most are found on the way down and up again, whole rows
  // at a time.
  void Trace() {
    const auto addRow = [this](int y) {
      FindLinked(y, [row = MapRow(y)](int x, std::uint8_t linked) { row[x] += linked; });
    };
    for (int y = 0; y < size_.height; ++y) addRow(y);
    for (int y = size_.height - 1; y >= 0; --y) addRow(y);
    std::uint8_t* const marks = SpareRow(1);
    for (int y = 0; y < size_.height; ++y) {
      std::uint8_t* const row = MapRow(y);
      FindLinked(y, [=](int x, std::uint8_t linked) { marks[x] = linked; });
      ForMarked(marks, size_.width, [=, this](std::ptrdiff_t x) {
        if (row[x] == Weak) Grow(row + x);
      });
    }
  }

  // Makes edges of a weak cell and of all weak cells that are linked to it.
  void Grow(std::uint8_t* start) {
    const int stride = static_cast<int>(stride_);
    const int neighbours[] = {-stride - 1, -stride, -stride + 1, -1, 1, stride - 1, stride, stride + 1};
    int* top = stack_;
    *top++ = static_cast<int>(start - map_);
    *start = Edge;
    while (top != stack_) {
      const int cell = *--top;
      for (const int offset : neighbours) {
        // Without a branch, which would often be predicted wrongly.
        const int next = cell + offset;
        const bool weak = map_[next] == Weak;
        map_[next] += weak;
        *top = next;
        top += weak;
      }
    }
  }

  const ImageSize size_;
  const std::ptrdiff_t stride_;
  const int low_, high_;
  RowRing<int> magnitudes_;
  int* const stack_;
  std::uint8_t* const map_;  // the sectors of the last row, and what has become of the pixels before
  int rows_ = 0;
};

}  // namespace ryxcv
