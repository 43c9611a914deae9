// Finds the corners of a region. Pixels nearer to an edge of the image than their ring reaches are none.
//
// Scores and types are made row by row in the work buffer, with a pixel more on each side where only the strongest
// corners are to stay. Three rows are enough to decide the one in the middle.
#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "core/check.h"
#include "core/extreme.h"
#include "core/fill.h"
#include "features/fast_n/orientation.h"
#include "features/fast_n/ring_score.h"
#include "features/fast_n/spec.h"
#include "features/marked.h"
#include "filter/row_ring.h"

namespace ryxcv {
namespace {

// The columns left … right-1 of the rows top … bottom-1.
struct Area {
  std::int64_t left, top, right, bottom;

  bool IsEmpty() const { return left >= right || top >= bottom; }
  bool operator==(const Area&) const = default;
  Area Within(const Area& other) const {
    return {std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
            std::min(bottom, other.bottom)};
  }
  Area Widened(int by) const { return {left - by, top - by, right + by, bottom + by}; }
};

class Scorer {
 public:
  Scorer(const std::uint8_t* image, std::ptrdiff_t step, const FastNSpec& spec)
      : image_(image),
        step_(step),
        radius_(spec.radius),
        nineOfSixteen_(spec.IsNineOfSixteen()),
        size_{FindRing(spec.radius)->points, spec.n},
        threshold_(static_cast<std::uint8_t>(spec.intThreshold)) {
    for (int i = 0; i < size_.points; ++i) {
      const RingPoint point = (*FindRing(spec.radius))[i];
      offsets_[i] = point.dy * step + point.dx;
      patchOffsets_[i] = point.dy * kPatchStep + point.dx;
    }
  }

  const std::uint8_t* Row(std::ptrdiff_t y) const { return AddBytes(image_, y * step_); }
  const std::ptrdiff_t* Offsets() const { return offsets_; }

  // Scores the pixels left … right-1 of a row. Writes whole blocks of sixteen.
  void ScoreRow(std::ptrdiff_t y, std::ptrdiff_t left, std::ptrdiff_t right, std::uint8_t* scores,
                std::uint8_t* types) const {
    if (nineOfSixteen_)
      ScoreRow(RingSize9Of16(), y, left, right, scores, types);
    else
      ScoreRow(size_, y, left, right, scores, types);
  }

 private:
  static constexpr int kPatchStep = 16 + 2 * 9;

  template <class Size>
  void ScoreRow(Size size, std::ptrdiff_t y, std::ptrdiff_t left, std::ptrdiff_t right, std::uint8_t* scores,
                std::uint8_t* types) const {
    std::ptrdiff_t x = left;
    for (; x + 16 <= right; x += 16, scores += 16, types += 16)
      ScoreSixteen(Row(y) + x, offsets_, size, threshold_, scores, types);
    if (x == right) return;
    // The last few are scored in a copy, so that nothing beyond the image is read.
    std::uint8_t patch[(2 * 9 + 1) * kPatchStep] = {};
    for (int dy = 0; dy <= 2 * radius_; ++dy)
      std::copy_n(Row(y + dy - radius_) + x - radius_, right - x + 2 * radius_, patch + dy * kPatchStep);
    ScoreSixteen(patch + radius_ * kPatchStep + radius_, patchOffsets_, size, threshold_, scores, types);
  }

  const std::uint8_t* image_;
  std::ptrdiff_t step_;
  int radius_;
  bool nineOfSixteen_;
  RingSize size_;
  std::uint8_t threshold_;
  std::ptrdiff_t offsets_[kMostRingPoints], patchOffsets_[kMostRingPoints];
};

// Copies the corners whose score is not below that of any of their eight neighbours, and writes 0 for the others. Each
// row has a neighbour on both sides.
void KeepStrongest(const std::uint8_t* above, const std::uint8_t* scores, const std::uint8_t* below,
                   const std::uint8_t* types, std::ptrdiff_t width, std::uint8_t* keptScores, std::uint8_t* keptTypes) {
  constexpr Largest kHigher;
#pragma GCC ivdep
  for (std::ptrdiff_t x = 0; x < width; ++x) {
    const auto highest = [=](const std::uint8_t* row) { return kHigher(kHigher(row[x - 1], row[x + 1]), row[x]); };
    const bool isStrongest = scores[x] >= kHigher(kHigher(highest(above), highest(below)), highest(scores));
    const std::uint8_t kept = isStrongest ? 0xFF : 0;  // all bits, or none
    keptScores[x] = scores[x] & kept;
    keptTypes[x] = types[x] & kept;
  }
}

// The results, from the first examined pixel on. There may be no scores.
struct Results {
  std::uint8_t* corners;
  std::ptrdiff_t cornerStep;
  std::uint8_t* scores;
  std::ptrdiff_t scoreStep;
};

// Writes the corners among the examined pixels and returns their number. `band` is the part of the image where rings
// don't reach over its edges.
int FindCorners(const FastNSpec& spec, const std::uint8_t* image, std::ptrdiff_t step, const Area& examined,
                const Area& band, const Results& results, std::uint8_t* buffer) {
  const bool onlyStrongest = (spec.options & FastNNonMaxSuppression) != 0;
  const int reach = onlyStrongest ? 1 : 0;
  const Area scored = examined.Widened(reach).Within(band);
  const Scorer scorer(image, step, spec);

  // A row of the ring holds scores and then types, from the pixel left of the examined ones on.
  const std::ptrdiff_t width = examined.right - examined.left, length = width + 2 + 15;
  RowRing<std::uint8_t> rows(buffer, 2 * length, 3, examined.top - reach, examined.bottom + reach);
  const auto makeRow = [&](std::ptrdiff_t y, std::uint8_t* row) {
    if (y < scored.top || y >= scored.bottom) {
      MemZero(row, length);
      return;
    }
    const std::ptrdiff_t begin = scored.left - examined.left + 1;
    scorer.ScoreRow(y, scored.left, scored.right, row + begin, row + length + begin);
    if (begin > 0) row[0] = 0;
    if (scored.right == examined.right) row[width + 1] = 0;
  };

  const bool hasOrientation = (spec.options & FastNOrientation) != 0;
  const Orientation orientation(spec, scorer.Offsets());
  int count = 0;
  for (std::ptrdiff_t y = examined.top; y < examined.bottom; ++y) {
    rows.MakeUpTo(y + reach, makeRow);
    const std::ptrdiff_t row = y - examined.top;
    std::uint8_t* const corners = results.corners + row * results.cornerStep;
    std::uint8_t* const scores = results.scores == nullptr ? nullptr : results.scores + row * results.scoreStep;
    const std::uint8_t *const made = rows[y] + 1, *const types = made + length;
    if (onlyStrongest) {
      KeepStrongest(rows[y - 1] + 1, made, rows[y + 1] + 1, types, width, scores, corners);
    } else {
      std::copy_n(types, width, corners);
      if (scores != nullptr) std::copy_n(made, width, scores);
    }
    ForMarked(corners, width, [&](std::ptrdiff_t x) {
      if (count < INT32_MAX) ++count;
      if (hasOrientation) corners[x] |= orientation.Bin(scorer.Row(y) + examined.left + x);
    });
  }
  return count;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiFastN_8u_C1R(const std::uint8_t* pSrc, int srcStep, std::uint8_t* pDst, int dstStep,
                                   std::uint8_t* pScore, int scoreStep, int* pNumCorner, ImagePoint roiOffset,
                                   ImageSize roiSize, const std::uint8_t* pSpec, std::uint8_t* pBuffer) {
  if (AnyNull(pSrc, pDst, pSpec, pBuffer, pNumCorner)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  const FastNSpec* spec;
  if (const Status status = FindFastNSpec(pSpec, &spec)) return status;
  if (IsEmpty(spec->size)) return ErrSize;
  if (const Status status = CheckFastNOptions(spec->options, spec->orientationBins)) return status;
  const bool hasScores = (spec->options & FastNScore) != 0;
  if (hasScores && AnyNull(pScore)) return ErrNullPtr;
  if (const Status status = CheckFastNRing(spec->radius, spec->n)) return status;

  const Area image = {0, 0, spec->size.width, spec->size.height};
  const Area asked = {roiOffset.x, roiOffset.y, std::int64_t{roiOffset.x} + roiSize.width,
                      std::int64_t{roiOffset.y} + roiSize.height};
  const Area region = asked.Within(image);
  if (region.IsEmpty()) return WarnRegionTrimmed;
  const ImageSize size = {static_cast<int>(region.right - region.left), static_cast<int>(region.bottom - region.top)};
  FillImage_8u(0, pDst, dstStep, size);
  if (hasScores) FillImage_8u(0, pScore, scoreStep, size);

  *pNumCorner = 0;
  const Area band = image.Widened(-spec->radius), examined = region.Within(band);
  if (!examined.IsEmpty() && spec->intThreshold < 255) {
    const std::ptrdiff_t column = examined.left - region.left, row = examined.top - region.top;
    const Results results = {pDst + row * dstStep + column, dstStep,
                             hasScores ? pScore + row * scoreStep + column : nullptr, scoreStep};
    *pNumCorner = FindCorners(*spec, pSrc, srcStep, examined, band, results, pBuffer);
  }
  return region == asked ? StatusOk : WarnRegionTrimmed;
}
