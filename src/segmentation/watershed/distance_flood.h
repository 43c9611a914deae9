// Floods an 8-bit image from labelled seeds by passes over its rows, down and up, until nothing changes. Each pixel
// goes to the seed that reaches it at the lowest cost: first counts the highest level on the way, then the length of
// the way since that level was last reached. Both stand in one number, the level above bit 23.
//
//   source     0  5  9  5  0
//   markers    1  0  0  0  2
//   labels     1  1  1  2  2      the ridge stays with the side that came first
//
// A pass runs over each row in both directions. The order in which pixels ask their neighbours decides ties.
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "core/memory.h"
#include "core/scratch.h"
#include "ryxcv/segmentation.h"
#include "segmentation/region.h"
#include "segmentation/watershed/neighbours.h"

namespace ryxcv {

// By how much a step of 64 gets shorter where it joins two neighbours whose costs differ by d. The step is then
// (d + sqrt(2 * 64² - d²)) / 2; the table is rounded to whole numbers.
inline constexpr auto kEuclidCombineTable = [] {
  std::array<std::uint8_t, 64> table = {};
  for (int d = 0; d < 64; ++d)
    for (int root = 127 - d; root * root >= 2 * 64 * 64 - d * d; root -= 2) ++table[d];
  return table;
}();

// The arrays hold a number for each pixel, in rows as long as the image's. Those of the parents are a byte longer, with
// one more above and below: a mark beyond the border must not reach another pixel, or some Euclidean ties fall
// differently.
template <class Label>
struct DistanceFloodArrays {
  const std::uint8_t* source;
  std::ptrdiff_t sourceStep;
  Label* labels;
  std::ptrdiff_t labelStep;
  ImageSize size;
  std::int32_t* costs;
  std::uint8_t* parents;  // and marks
};

template <class Label, FloodMetric kMetric>
class DistanceFlooder : DistanceFloodArrays<Label> {
 public:
  DistanceFlooder(const DistanceFloodArrays<Label>& arrays, int side, int diagonal)
      : DistanceFloodArrays<Label>(arrays),
        neighbours_(NeighbourOffsets(arrays.labelStep / static_cast<std::ptrdiff_t>(sizeof(Label)))),
        side_(side),
        diagonal_(diagonal) {}

  void Flood() {
    const int width = size.width, height = size.height;
    for (int y = 0; y < height; ++y) {
      const Row row(*this, y);
      for (int x = 0; x < width; ++x) {
        row.costs[x] = row.labels[x] != 0 ? row.source[x] << kLevelBit : kUnreached;
        row.parents[x] = row.labels[x] != 0 ? FromSeed : FromNowhere;
      }
    }

    Visit<Pass::Top>(0);
    for (int y = 1; y < height; ++y) Visit<Pass::FirstDown>(y);
    if (height == 1) return;
    for (int y = height - 2; y >= 0; --y) Visit<Pass::FirstUp>(y);
    for (bool changed = true; changed;) {
      for (int y = 1; y < height; ++y) Visit<Pass::Down>(y);
      changed = false;
      for (int y = height - 2; y >= 0; --y) changed |= Visit<Pass::Up>(y);
    }
  }

 private:
  using DistanceFloodArrays<Label>::size;

  static constexpr int kLevelBit = 23;
  // An offer from a pixel that no flood has reached is worse than any other, however long the way was.
  static constexpr std::int32_t kUnreached = INT32_MAX - 64, kHighest = kUnreached - 65;

  // The first passes visit all pixels; those down only look for lower costs. Later ones visit pixels with any mark.
  enum class Pass { Top, FirstDown, FirstUp, Down, Up };

  struct Row {
    const std::uint8_t* source;
    Label* labels;
    std::int32_t* costs;
    std::uint8_t* parents;

    Row(const DistanceFloodArrays<Label>& arrays, std::ptrdiff_t y)
        : source(AddBytes(arrays.source, y * arrays.sourceStep)),
          labels(AddBytes(arrays.labels, y * arrays.labelStep)),
          costs(arrays.costs + y * arrays.size.width),
          parents(arrays.parents + 1 + (y + 1) * (arrays.size.width + 1)) {}
  };

  // Runs over a row in both directions. Returns whether a pixel has changed.
  template <Pass kPass>
  bool Visit(int y) {
    const int width = size.width;
    const Row row(*this, y);
    bool changed = false;
    if constexpr (kPass == Pass::Down || kPass == Pass::Up) {
      for (int x = 0; (x = FindByte(row.parents, x, width, kMarks)) < width; ++x)
        changed |= VisitPixel<kPass, true>(row, x);
      for (int x = width - 2; (x = LastMarked(row.parents, x, kMarks)) >= 0; --x)
        changed |= VisitPixel<kPass, false>(row, x);
    } else {
      for (int x = 0; x < width; ++x) changed |= VisitPixel<kPass, true>(row, x);
      for (int x = width - 2; x >= 0; --x) changed |= VisitPixel<kPass, false>(row, x);
    }
    return changed;
  }

  // Written without branches where a pixel is as likely to change as not.
  template <Pass kPass, bool kRight>
  bool VisitPixel(const Row& row, std::ptrdiff_t x) {
    const Offer offer = BestOffer<kPass, kRight>(row, x);
    const std::int32_t level = row.source[x] << kLevelBit;
    const std::int32_t cost = std::min(std::max(offer.cost, level), kHighest);
    const bool cheaper = (cost < row.costs[x]) & (offer.cost < kUnreached);
    row.costs[x] = cheaper ? cost : row.costs[x];
    std::uint8_t& parent = row.parents[x];
    parent = cheaper ? offer.from : parent & ~kMarks;
    // Where nothing is cheaper, the neighbour that the pixel has its cost from may have another label by now.
    Label& label = row.labels[x];
    const Label before = label;
    label = (&label)[neighbours_[parent]];
    if constexpr (kPass == Pass::Top || kPass == Pass::FirstDown) return false;
    const bool changed = cheaper | (label != before);
    if (changed) MarkAround<kMetric>(&parent, -size.width - 1, size.width + 1);
    return changed;
  }

  struct Offer {
    std::int32_t cost;
    Neighbour from;
  };

  template <Pass kPass, bool kRight>
  Offer BestOffer(const Row& row, std::ptrdiff_t x) const {
    constexpr bool kUp = kPass == Pass::FirstUp || kPass == Pass::Up;
    constexpr Neighbour kBehind = kRight ? FromLeft : FromRight, kVertical = kUp ? FromBelow : FromAbove;
    const std::int32_t* const cost = row.costs + x;
    const std::int32_t* const vertical = cost + (kUp ? size.width : -std::ptrdiff_t{size.width});
    const bool first = kRight && x == 0, last = x == size.width - 1;
    const std::int32_t behind = first ? INT32_MAX : cost[kRight ? -1 : 1] + side_;
    if constexpr (kPass == Pass::Top || (!kRight && kMetric != FloodMetric::Euclid)) return {behind, kBehind};

    // Branches would often be mispredicted. So an offer of the other row is one number, of which the lowest is the
    // best: a cost, a turn, which decides ties, and the neighbour.
    const auto offer = [](std::int32_t offered, int turn, Neighbour from) {
      return std::int64_t{offered} << 8 | turn << 4 | from;
    };
    const std::int32_t straight = *vertical + side_;
    std::int64_t best = offer(straight, 1, kVertical);
    if (kMetric == FloodMetric::Chamfer && !first) {
      // Later passes up ask the corner ahead first, but for the last column.
      const int turn = kPass == Pass::Up && !last ? 2 : 0;
      best = std::min(best, offer(vertical[-1] + diagonal_, turn, Corner(kUp, -1)));
      if (!last) best = std::min(best, offer(vertical[1] + diagonal_, 2 - turn, Corner(kUp, 1)));
    }
    const std::int32_t other = static_cast<std::int32_t>(best >> 8);
    const int mask = -static_cast<int>(other < behind), from = (best & 15 & mask) | (kBehind & ~mask);
    // In the first column, `behind` is more than a step away from any cost that a flood has reached.
    const std::int32_t difference = std::abs(behind - straight);
    const bool joined = kMetric == FloodMetric::Euclid && difference < side_;
    return {std::min(other, behind) - (joined ? kEuclidCombineTable[difference] : 0), static_cast<Neighbour>(from)};
  }

  std::array<std::ptrdiff_t, 10> neighbours_;
  int side_, diagonal_;  // the lengths of steps
};

// Returns the costs, in rows as long as the image's.
template <class Label>
const std::int32_t* DistanceFlood(const std::uint8_t* src, int srcStep, Label* marker, int markerStep, ImageSize size,
                                  NormCode norm, Scratch scratch) {
  const std::int64_t pixels = std::int64_t{size.width} * size.height;
  std::int32_t* const costs = scratch.Take<std::int32_t>(pixels);
  std::uint8_t* const parents = scratch.Take<std::uint8_t>(pixels + 2 * size.width + size.height + 3);
  const DistanceFloodArrays<Label> arrays = {src, srcStep, marker, markerStep, size, costs, parents};
  WithFloodMetric(norm, size.width, [&](auto metric, int side, int diagonal) {
    DistanceFlooder<Label, metric>(arrays, side, diagonal).Flood();
  });
  return costs;
}

}  // namespace ryxcv
