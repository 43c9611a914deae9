// Floods an image of floats from labelled seeds by passes over its rows, until nothing changes. Each pixel goes to the
// seed that reaches it at the lowest cost, which is the highest value on the way; among equals, over the shortest
// distance since that value was reached.
//
//   source     1  5  2  2  0
//   markers    7  0  0  0  9
//   labels     7  7  9  9  9
//
// A pass runs over a row in both directions, from mark to mark, and only over rows that lie beside a change. In the
// Euclidean metric, the choice of rows decides some of the ties.
#pragma once

#include <algorithm>
#include <bit>
#include <cfloat>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "core/memory.h"
#include "core/scratch.h"
#include "ryxcv/segmentation.h"
#include "segmentation/region.h"
#include "segmentation/watershed/boundaries.h"
#include "segmentation/watershed/neighbours.h"

namespace ryxcv {

// How a flood has reached a pixel.
struct Reached {
  float cost = FLT_MAX;
  std::int32_t distance = INT32_MIN;

  // Zeros of different signs are neither equal nor one above the other.
  static bool Equal(float a, float b) { return std::bit_cast<std::uint32_t>(a) == std::bit_cast<std::uint32_t>(b); }
  bool operator<(const Reached& other) const {
    return cost < other.cost || (Equal(cost, other.cost) && distance < other.distance);
  }
};

// Arrays for pixels have rows as long as the image's.
struct FloatFloodArrays {
  const float* source;
  std::ptrdiff_t sourceStep;
  std::uint16_t* labels;
  std::ptrdiff_t labelStep;
  ImageSize size;
  Reached* reached;
  std::uint8_t* parents;  // and marks; with a byte more on both ends
  std::uint8_t* changed;  // for each row, whether it or one beside it has changed; and one more on both ends
};

template <FloodMetric kMetric>
class FloatFlooder : FloatFloodArrays {
 public:
  FloatFlooder(const FloatFloodArrays& arrays, int side, int diagonal)
      : FloatFloodArrays(arrays),
        neighbours_(NeighbourOffsets(size.width)),
        neighbourLabels_(NeighbourOffsets(labelStep / static_cast<std::ptrdiff_t>(sizeof(*labels)))),
        side_(side),
        diagonal_(diagonal) {}

  void Flood() {
    const int height = size.height;
    for (int y = 0; y < height; ++y) {
      const Row row(*this, y);
      for (int x = 0; x < size.width; ++x) {
        const bool seed = row.labels[x] != 0;
        row.reached[x] = {seed ? Level(row.source[x]) : FLT_MAX, 0};
        row.parents[x] = kMarks | (seed ? FromSeed : FromNowhere);
      }
    }
    MemZero(changed, std::size_t(height) + 2);

    Visit<Pass::Top>(0);
    for (int y = 1; y < height; ++y) Visit<Pass::Down>(y);
    for (int y = height - 2; y >= 0; --y) Visit<Pass::Up>(y);
    for (bool again = true; again;) {
      again = false;
      if (changed[1] != 0) {
        Visit<Pass::Top>(0);
        again = changed[0] != 0;
      }
      for (int y = 1; y < height; ++y)
        if (changed[y + 1] != 0) again |= Visit<Pass::Down>(y);
      if (!again) return;
      again = false;
      for (int y = height - 2; y >= 0; --y)
        if (changed[y + 1] != 0) again |= Visit<Pass::Up>(y);
    }
  }

 private:
  enum class Pass { Top, Down, Up };  // the top row has no row above

  template <Pass kPass, bool kRight>
  static constexpr int kMark = (kPass == Pass::Up ? kUpMarks : kDownMarks) & (kRight ? kRightMarks : kLeftMarks);

  static constexpr std::int32_t kFarthest = (1 << 30) - 1;  // longer ways all count the same

  struct Row {
    const float* source;
    std::uint16_t* labels;
    Reached* reached;
    std::uint8_t* parents;
    std::ptrdiff_t above, below;  // to the rows beside it; 0 beyond the border, since a mark too many does no harm

    Row(const FloatFloodArrays& arrays, std::ptrdiff_t y)
        : source(AddBytes(arrays.source, y * arrays.sourceStep)),
          labels(AddBytes(arrays.labels, y * arrays.labelStep)),
          reached(arrays.reached + y * arrays.size.width),
          parents(arrays.parents + y * arrays.size.width),
          above(y > 0 ? -arrays.size.width : 0),
          below(y < arrays.size.height - 1 ? arrays.size.width : 0) {}
  };

  struct Offer : Reached {
    Neighbour from = FromNowhere;
  };

  // A value of the source as a cost: lower than that of a pixel which no flood has reached. A NaN is the lowest.
  static float Level(float value) {
    constexpr float kHighest = std::bit_cast<float>(std::bit_cast<std::uint32_t>(FLT_MAX) - 1);
    if (value != value) return -INFINITY;
    return std::min(value, kHighest);
  }

  template <Pass kPass>
  bool Visit(int y) {
    const Row row(*this, y);
    const int width = size.width, edge = kPass == Pass::Top ? 1 : 0;
    bool rowChanged = false;
    const auto right = [&] {
      for (int x = edge; (x = FindByte(row.parents, x, width, kMark<kPass, true>)) < width; ++x)
        rowChanged |= VisitPixel<kPass, true>(row, x);
    };
    const auto left = [&] {
      for (int x = width - 1 - edge; (x = LastMarked(row.parents, x, kMark<kPass, false>)) >= 0; --x)
        rowChanged |= VisitPixel<kPass, false>(row, x);
    };
    if (kPass == Pass::Up) {
      left();
      right();
    } else {
      right();
      left();
    }
    changed[y + 1] = rowChanged;
    changed[y] |= rowChanged;
    changed[y + 2] |= rowChanged;
    return rowChanged;
  }

  template <Pass kPass, bool kRight>
  bool VisitPixel(const Row& row, std::ptrdiff_t x) {
    std::uint8_t& parent = row.parents[x];
    parent &= ~kMark<kPass, kRight>;
    const int from = parent & ~kMarks;
    if (from == FromSeed) return false;
    const Offer offer = BestOffer<kPass, kRight>(row, x);
    const float level = Level(row.source[x]);
    Reached& own = row.reached[x];
    std::uint16_t& label = row.labels[x];
    const std::uint16_t before = label;

    // A pixel that costs no more than its own value, at a distance of 0 or 1, isn't moved by a cheaper neighbour.
    const bool settled = Reached::Equal(own.cost, level) && own.distance < 2;
    if (offer < own && !(settled && offer.cost < own.cost)) {
      own = Accept(offer, level);
      label = (&label)[neighbourLabels_[offer.from]];
      parent = (parent & kMarks) | offer.from;
    } else {
      // The neighbour that the pixel has its cost from may have another label by now.
      const std::uint16_t parentLabel = (&label)[neighbourLabels_[from]];
      if (parentLabel == label) return false;
      const auto [cost, distance] = (&own)[neighbours_[from]];
      label = parentLabel;
      own = Accept({cost, Farther(distance, 1)}, level);
    }
    // On any way, a pixel follows its parent to a new label.
    MarkAround<kMetric>(&parent, row.above, row.below, label != before ? kMarks : 0);
    return true;
  }

  // The distance begins anew only where the pixel's own value is higher. Were it 0 elsewhere, too, the pixel could look
  // nearer than the neighbour that it has its cost from, and the two would feed each other without a seed.
  static Reached Accept(const Reached& offer, float level) { return level > offer.cost ? Reached{level, 0} : offer; }

  static std::int32_t Farther(std::int32_t distance, int step) { return std::min(distance + step, kFarthest); }

  template <Pass kPass, bool kRight>
  Offer BestOffer(const Row& row, std::ptrdiff_t x) const {
    constexpr bool kUp = kPass == Pass::Up;
    constexpr int kBehind = kRight ? -1 : 1;
    const bool first = x == (kRight ? 0 : size.width - 1), last = x == (kRight ? size.width - 1 : 0);
    Offer best;
    const auto consider = [&](Neighbour from, int step) {
      if (row.labels[x + neighbourLabels_[from]] == 0) return;
      const Reached& neighbour = row.reached[x + neighbours_[from]];
      const Offer offer = {{neighbour.cost, Farther(neighbour.distance, step)}, from};
      if (offer < best) best = offer;
    };
    if (!first) consider(kRight ? FromLeft : FromRight, side_);
    if constexpr (kPass == Pass::Top) return best;
    constexpr Neighbour kVertical = kUp ? FromBelow : FromAbove;
    if (kMetric == FloodMetric::Chamfer && !first) consider(Corner(kUp, kBehind), diagonal_);
    const Offer behind = best;
    consider(kVertical, side_);
    if (kMetric == FloodMetric::Chamfer && !first && !last) consider(Corner(kUp, -kBehind), diagonal_);
    if (kMetric == FloodMetric::Euclid && behind.from != FromNowhere) JoinSteps(row, x, behind, kVertical, best);
    return best;
  }

  // Two neighbours of the same cost make one slanted front, which arrives sooner than from either of them.
  void JoinSteps(const Row& row, std::ptrdiff_t x, const Offer& behind, Neighbour vertical, Offer& best) const {
    const Reached& other = row.reached[x + neighbours_[vertical]];
    if (row.labels[x + neighbourLabels_[vertical]] == 0 || !Reached::Equal(behind.cost, other.cost)) return;
    const std::int64_t a = behind.distance - side_, b = other.distance, difference = a - b;
    if (std::abs(difference) >= side_) return;
    const double root = std::sqrt(static_cast<double>(2 * side_ * side_ - difference * difference));
    best.distance = static_cast<std::int32_t>((static_cast<double>(a + b) + root) * 0.5 + 0.5) + 1;
  }

  std::array<std::ptrdiff_t, 10> neighbours_, neighbourLabels_;
  int side_, diagonal_;  // the lengths of steps
};

inline void FloatFlood(const float* src, int srcStep, std::uint16_t* marker, int markerStep, ImageSize size,
                       NormCode norm, SegmentFlags flag, Scratch scratch) {
  const std::int64_t pixels = std::int64_t{size.width} * size.height;
  Reached* const reached = scratch.Take<Reached>(pixels);
  std::uint8_t* const parents = scratch.Take<std::uint8_t>(pixels + 2) + 1;
  std::uint8_t* const changed = scratch.Take<std::uint8_t>(size.height + 2);
  const FloatFloodArrays arrays = {src, srcStep, marker, markerStep, size, reached, parents, changed};
  WithFloodMetric<256>(norm, size.width, [&](auto metric, int side, int diagonal) {
    FloatFlooder<metric>(arrays, side, diagonal).Flood();
  });
  const auto at = [=](ImagePoint p) -> const Reached& { return reached[std::ptrdiff_t{p.y} * size.width + p.x]; };
  if ((flag & (SegmentBorder4 | SegmentBorder8)) != 0)
    MarkSegmentBorders(marker, markerStep, size, (flag & SegmentBorder8) == 0,
                       [=](ImagePoint a, ImagePoint b) { return at(b) < at(a); });
}

}  // namespace ryxcv
