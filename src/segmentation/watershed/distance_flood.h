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

#include "core/memory.h"
#include "core/region.h"
#include "core/scratch.h"
#include "ryxcv/segmentation.h"
#include "segmentation/watershed/neighbours.h"

namespace ryxcv {

// How much shorter than 64 a step is that joins two neighbours whose costs differ by d: 64 - (d + sqrt(2 * 64² - d²)) /
// 2, rounded to the nearest number.
inline constexpr auto kEuclidCombineTable = [] {
  std::array<std::uint8_t, 64> table = {};
  for (int d = 0; d < 64; ++d)
    for (int root = 127 - d; root * root >= 2 * 64 * 64 - d * d; root -= 2) ++table[d];
  return table;
}();

template <class Label, FloodMetric metric>
class DistanceFlooder {
 public:
  // The arrays hold a number for each pixel. `marked` has a frame on its left and right, which its rows share, and one
  // row more above and below.
  DistanceFlooder(const std::uint8_t* source, std::ptrdiff_t sourceStep, Label* labels, std::ptrdiff_t labelStep,
                  ImageSize size, std::int32_t* costs, Neighbour* parents, std::uint8_t* marked, int side, int diagonal)
      : source_(source),
        sourceStep_(sourceStep),
        labels_(labels),
        labelStep_(labelStep),
        size_(size),
        costs_(costs),
        parents_(parents),
        marked_(marked),
        neighbours_(NeighbourOffsets(labelStep / static_cast<std::ptrdiff_t>(sizeof(Label)))),
        side_(side),
        diagonal_(diagonal) {}

  void Flood() {
    const int width = size_.width, height = size_.height;
    for (int y = 0; y < height; ++y) {
      const Row row(*this, y);
      for (int x = 0; x < width; ++x) {
        row.costs[x] = row.labels[x] != 0 ? row.source[x] << kLevelBit : kUnreached;
        row.parents[x] = row.labels[x] != 0 ? FromSeed : FromNowhere;
      }
    }
    MemZero(marked_, std::size_t(height + 2) * (width + 1) + 1);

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
  static constexpr int kLevelBit = 23;
  // An offer from a pixel that no flood has reached is worse than any other, however long the way was.
  static constexpr std::int32_t kUnreached = INT32_MAX - 64, kHighest = kUnreached - 65;

  // The first passes visit all pixels; those down only look for lower costs. Later ones visit pixels beside a change.
  enum class Pass { Top, FirstDown, FirstUp, Down, Up };

  struct Row {
    const std::uint8_t* source;
    Label* labels;
    std::int32_t* costs;
    Neighbour* parents;
    std::uint8_t* marked;

    Row(const DistanceFlooder& flooder, std::ptrdiff_t y)
        : source(AddBytes(flooder.source_, y * flooder.sourceStep_)),
          labels(AddBytes(flooder.labels_, y * flooder.labelStep_)),
          costs(flooder.costs_ + y * flooder.size_.width),
          parents(flooder.parents_ + y * flooder.size_.width),
          marked(flooder.marked_ + 1 + (y + 1) * (flooder.size_.width + 1)) {}
  };

  // Runs over a row in both directions. Returns whether a pixel has changed.
  template <Pass pass>
  bool Visit(int y) {
    const int width = size_.width;
    const Row row(*this, y);
    bool changed = false;
    if constexpr (pass == Pass::Down || pass == Pass::Up) {
      for (int x = 0; (x = FindByte(row.marked, x, width)) < width; ++x) changed |= VisitPixel<pass, true>(row, x);
      for (int x = width - 2; x >= 0; --x)
        if (row.marked[x] != 0) changed |= VisitPixel<pass, false>(row, x);
    } else {
      for (int x = 0; x < width; ++x) changed |= VisitPixel<pass, true>(row, x);
      for (int x = width - 2; x >= 0; --x) changed |= VisitPixel<pass, false>(row, x);
    }
    return changed;
  }

  template <Pass pass, bool kRight>
  bool VisitPixel(const Row& row, std::ptrdiff_t x) {
    const Offer offer = BestOffer<pass, kRight>(row, x);
    const std::int32_t level = row.source[x] << kLevelBit;
    const std::int32_t cost = std::min(std::max(offer.cost, level), kHighest);
    const bool cheaper = cost < row.costs[x];
    // Where nothing is cheaper, the neighbour that the pixel has its cost from may have another label by now.
    Label& label = row.labels[x];
    const Label offered = (&label)[neighbours_[cheaper ? offer.from : row.parents[x]]];
    constexpr bool kFirst = pass == Pass::Top || pass == Pass::FirstDown;
    if (!kFirst) row.marked[x] = 0;
    if (cheaper ? offered == 0 : kFirst || offered == label) return false;
    label = offered;
    if (cheaper) {
      row.costs[x] = cost;
      row.parents[x] = offer.from;
    }
    if (!kFirst) MarkNeighbours(row.marked + x);
    return true;
  }

  void MarkNeighbours(std::uint8_t* marked) const {
    const std::ptrdiff_t pitch = size_.width + 1;
    marked[-1] = marked[1] = marked[-pitch] = marked[pitch] = 1;
    if (metric == FloodMetric::Chamfer)
      marked[-pitch - 1] = marked[-pitch + 1] = marked[pitch - 1] = marked[pitch + 1] = 1;
  }

  struct Offer {
    std::int32_t cost;
    Neighbour from;
  };

  template <Pass pass, bool kRight>
  Offer BestOffer(const Row& row, std::ptrdiff_t x) const {
    constexpr bool kUp = pass == Pass::FirstUp || pass == Pass::Up;
    constexpr Neighbour kBehind = kRight ? FromLeft : FromRight, kVertical = kUp ? FromBelow : FromAbove;
    const std::int32_t* const cost = row.costs + x;
    const std::int32_t* const vertical = cost + (kUp ? size_.width : -std::ptrdiff_t{size_.width});
    const bool first = kRight && x == 0;

    Offer best = {INT32_MAX, FromNowhere};
    const auto consider = [&best](std::int32_t offered, Neighbour from) {
      if (offered < best.cost) best = {offered, from};
    };
    if (!first) consider(cost[kRight ? -1 : 1] + side_, kBehind);
    if constexpr (pass == Pass::Top) return best;
    if constexpr (metric == FloodMetric::Euclid) {
      const std::int32_t behind = best.cost, above = *vertical + side_;
      consider(above, kVertical);
      const std::int32_t difference = std::max(behind, above) - best.cost;
      if (!first && difference < side_) best.cost -= kEuclidCombineTable[difference];
    } else if (metric == FloodMetric::City || !kRight) {
      if (kRight) consider(*vertical + side_, kVertical);
    } else if (first) {
      consider(*vertical + side_, kVertical);
    } else {
      const auto ahead = [&] {
        if (x < size_.width - 1) consider(vertical[1] + diagonal_, kUp ? FromBelowRight : FromAboveRight);
      };
      const auto behind = [&] { consider(vertical[-1] + diagonal_, kUp ? FromBelowLeft : FromAboveLeft); };
      // Later passes up ask these in the opposite order, but for the last column.
      const bool reversed = pass == Pass::Up && x < size_.width - 1;
      reversed ? ahead() : behind();
      consider(*vertical + side_, kVertical);
      reversed ? behind() : ahead();
    }
    return best;
  }

  const std::uint8_t* source_;
  std::ptrdiff_t sourceStep_;
  Label* labels_;
  std::ptrdiff_t labelStep_;
  ImageSize size_;
  std::int32_t* costs_;
  Neighbour* parents_;
  std::uint8_t* marked_;
  std::array<std::ptrdiff_t, 10> neighbours_;
  int side_, diagonal_;  // the lengths of steps
};

// Returns the costs, in rows as long as the image's.
template <class Label>
const std::int32_t* DistanceFlood(const std::uint8_t* src, int srcStep, Label* marker, int markerStep, ImageSize size,
                                  NormCode norm, Scratch scratch) {
  const std::int64_t pixels = std::int64_t{size.width} * size.height;
  std::int32_t* const costs = scratch.Take<std::int32_t>(pixels);
  Neighbour* const parents = scratch.Take<Neighbour>(pixels);
  std::uint8_t* const marked = scratch.Take<std::uint8_t>(pixels + 2 * size.width + size.height + 3);
  WithFloodMetric(norm, size.width, [&](auto metric, int side, int diagonal) {
    DistanceFlooder<Label, metric>(src, srcStep, marker, markerStep, size, costs, parents, marked, side, diagonal)
        .Flood();
  });
  return costs;
}

}  // namespace ryxcv
