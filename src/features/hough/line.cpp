// The standard Hough transform: each marked pixel votes, at every angle, for the distance of the line through it. Lines
// are where more votes fall than at the neighbouring distances and angles.
//
// An angle needs only the counts of the one before and the one behind it, so three rows of counters take turns:
//
//   vote 0    vote 1, search 0    vote 2, search 1    vote 3 over the counts of 0, search 2    …
#include <smmintrin.h>

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <tuple>

#include "core/check.h"
#include "core/load.h"
#include "core/memory.h"
#include "core/scratch.h"
#include "features/hough/grid.h"
#include "features/marked.h"

namespace ryxcv {
namespace {

// Votes are computed in 1024ths of a distance step. With more distances, an int could not hold them.
constexpr float kMostRhos = 4e6f;

bool MakeLineGrid(ImageSize size, PolarPoint delta, HoughGrid* grid) {
  return MakeHoughGrid(size, delta, kMostRhos, grid);
}

// In bytes, also beyond what an int holds. Callers may have stored this number, so it is kept, although less is needed.
double BufferSize(ImageSize size, const HoughGrid& grid, int maxLineCount) {
  return 16.0 * maxLineCount + 8.0 * (grid.angles - 1) + 264 + size.height * (4.0 * size.width + 48) + 16.0 * grid.rhos;
}

// The marked pixels of an image. Each row that has any is listed with its number, their number, and their columns,
// filled up with zeros to a multiple of four.
class HoughRowList {
 public:
  HoughRowList(const std::uint8_t* image, std::ptrdiff_t step, ImageSize size, std::int32_t* area)
      : begin_(area), end_(area) {
    for (int y = 0; y < size.height; ++y) {
      std::int32_t* const columns = end_ + 2;
      int count = 0;
      ForMarked(AddBytes(image, y * step), size.width,
                [&](std::ptrdiff_t x) { columns[count++] = static_cast<std::int32_t>(x); });
      if (count == 0) continue;
      end_[0] = y;
      end_[1] = count;
      end_ = columns + count;
      while ((end_ - columns) % 4 != 0) *end_++ = 0;
    }
  }

  // use(y, columns, count)
  template <class Use>
  void ForRows(Use use) const {
    for (const std::int32_t* row = begin_; row != end_; row += 2 + (row[1] + 3) / 4 * 4) use(row[0], row + 2, row[1]);
  }

 private:
  std::int32_t *begin_, *end_;
};

// The counters of an angle. The distances 0 … rhos-1 have some more on both sides: rounding can place a vote at -1 or
// at `rhos`, and votes that don't count go to kNowhere.
constexpr int kMargin = 4, kNowhere = -4;
constexpr std::ptrdiff_t CounterRowLength(const HoughGrid& grid) { return std::ptrdiff_t{grid.rhos} + 3 * kMargin; }

// The direction of a line as a unit of the distance index, times 1024.
struct Direction {
  std::int32_t cosine, sine;
};

__m128i ToRho(__m128i votes, int zero) {
  return _mm_add_epi32(_mm_srai_epi32(_mm_add_epi32(votes, _mm_set1_epi32(512)), 10), _mm_set1_epi32(zero));
}

// How the whole transform computes the distances at an angle: in floats.
struct HoughVoteAngle {
  Direction to;
  int zero;

  // A function of four columns.
  auto InRow(int y) const {
    const __m128 cosine = _mm_set1_ps(static_cast<float>(to.cosine));
    const __m128 fromRow = _mm_set1_ps(static_cast<float>(y) * static_cast<float>(to.sine));
    return [=, *this](__m128i x) { return ToRho(_mm_cvttps_epi32(_mm_cvtepi32_ps(x) * cosine + fromRow), zero); };
  }
};

// How that of a region does: in integers, and without the votes outside the region.
struct HoughVoteAngleRegion {
  Direction to;
  int zero, lowest, highest;

  auto InRow(int y) const {
    const __m128i fromRow = _mm_set1_epi32(y * to.sine);
    return [=, *this](__m128i x) {
      const __m128i rho = ToRho(_mm_add_epi32(_mm_mullo_epi32(x, _mm_set1_epi32(to.cosine)), fromRow), zero);
      const __m128i isOutside =
          _mm_or_si128(_mm_cmplt_epi32(rho, _mm_set1_epi32(lowest)), _mm_cmpgt_epi32(rho, _mm_set1_epi32(highest)));
      return _mm_blendv_epi8(rho, _mm_set1_epi32(kNowhere), isOutside);
    };
  }
};

// Counts the votes of all marked pixels at one angle. Neighbouring pixels often vote for the same distance, and a
// counter can't be raised again at once; so the votes are collected and taken from four places in turn.
template <class Angle>
void CountVotes(const HoughRowList& rows, Angle angle, std::int32_t* counters) {
  constexpr int kMost = 1024;
  std::int32_t votes[kMost + 4];
  int n = 0;
  const auto count = [&] {
    const int quarter = n / 4;
    for (int i = 0; i < quarter; ++i)
      for (int part = 0; part < 4; ++part) ++counters[votes[part * quarter + i]];
    for (int i = 4 * quarter; i < n; ++i) ++counters[votes[i]];
    n = 0;
  };
  rows.ForRows([&](int y, const std::int32_t* columns, int columnCount) {
    const auto rhos = angle.InRow(y);
    for (int i = 0; i < columnCount; i += 4) {
      _mm_storeu_si128(reinterpret_cast<__m128i*>(votes + n), rhos(LoadAs<__m128i>(columns + i)));
      n += std::min(columnCount - i, 4);
      if (n >= kMost) count();
    }
  });
  count();
}

// Calls use(rho, votes) for each counter that exceeds the threshold, the counter before it and that of the angle
// before, and is not below the next ones.
template <class Use>
void HoughPeakRow(const std::int32_t* before, const std::int32_t* counters, const std::int32_t* behind, int rhos,
                  int threshold, Use use) {
  for (int rho = 0; rho <= rhos; rho += 4) {
    const auto four = [rho](const std::int32_t* row) { return LoadAs<__m128i>(row + rho); };
    const __m128i votes = four(counters);
    const __m128i below = _mm_max_epi32(_mm_max_epi32(four(counters - 1), four(before)), _mm_set1_epi32(threshold));
    const __m128i notAbove = _mm_max_epi32(four(counters + 1), four(behind));
    const __m128i isPeak = _mm_andnot_si128(_mm_cmpgt_epi32(notAbove, votes), _mm_cmpgt_epi32(votes, below));
    for (int peaks = _mm_movemask_ps(_mm_castsi128_ps(isPeak)); peaks != 0; peaks &= peaks - 1) {
      const int found = rho + __builtin_ctz(peaks);
      use(found, counters[found]);
    }
  }
}

struct HoughLineEntry {
  std::int32_t rho, angle, votes;

  // The strongest come first; of equal ones, the one found first.
  bool operator<(const HoughLineEntry& other) const {
    return std::tie(other.votes, angle, rho) < std::tie(votes, other.angle, other.rho);
  }
};

// The strongest lines: a heap with the weakest one in front, until they are sorted.
struct LineList {
  HoughLineEntry* lines;
  int capacity;
  int count = 0;
  bool overflowed = false;

  // Not inlined: the loop that calls it needs the registers for itself.
  [[gnu::noinline]] void Add(const HoughLineEntry& line) {
    if (count == capacity) {
      overflowed = true;
      if (lines[0] < line) return;
      std::pop_heap(lines, lines + count--);
    }
    lines[count++] = line;
    std::push_heap(lines, lines + count);
  }
  void Sort() { std::sort_heap(lines, lines + count); }
};

// What both transforms are asked, and where their answer goes.
struct LineSearch {
  const std::uint8_t* src;
  int srcStep;
  ImageSize size;
  PolarPoint delta;
  int threshold;
  PolarPoint* lines;
  int maxLineCount;
  int* lineCount;
  std::uint8_t* buffer;

  Status Check(HoughGrid* grid) const {
    if (AnyNull(src, lines, lineCount, buffer)) return ErrNullPtr;
    if (srcStep < 1) return ErrStep;
    if (IsEmpty(size) || maxLineCount < 1) return ErrSize;
    const float longest = static_cast<float>(std::int64_t{size.width} + size.height);
    if (!MakeLineGrid(size, delta, grid) || delta.rho > longest || delta.theta > kLastAngle || threshold < 1)
      return ErrBadArg;
    return StatusOk;
  }
};

// Finds the lines at those angles for which isSearched(index) holds. makeAngle(direction) tells how votes are computed.
template <class IsSearched, class MakeAngle>
Status HoughVote(const LineSearch& search, const HoughGrid& grid, IsSearched isSearched, MakeAngle makeAngle) {
  if (BufferSize(search.size, grid, search.maxLineCount) > INT32_MAX) return ErrSizeTooLarge;
  Scratch scratch(search.buffer);
  const std::ptrdiff_t length = CounterRowLength(grid);
  std::int32_t* const firstRow = scratch.Take<std::int32_t>(3 * length);
  LineList list = {scratch.Take<HoughLineEntry>(search.maxLineCount), search.maxLineCount};
  const HoughRowList rows(search.src, search.srcStep, search.size, scratch.Take<std::int32_t>(0));

  std::fill_n(firstRow, 3 * length, 0);
  const auto counters = [=](int angle) { return firstRow + (angle + 3) % 3 * length + kMargin; };
  const PolarPoint delta = search.delta;
  const double unit = double{1 / delta.rho} * 1024;
  float theta = 0;
  for (int angle = 0; angle <= grid.angles; ++angle, theta += delta.theta) {
    std::fill_n(counters(angle) - kMargin, length, 0);
    if (angle < grid.angles && isSearched(angle)) {
      const Direction to = {static_cast<std::int32_t>(std::cos(double{theta}) * unit),
                            static_cast<std::int32_t>(std::sin(double{theta}) * unit)};
      CountVotes(rows, makeAngle(to), counters(angle));
    }
    const int previous = angle - 1;
    if (previous < 0 || !isSearched(previous)) continue;
    const auto add = [&](int rho, int votes) { list.Add({rho, previous, votes}); };
    HoughPeakRow(counters(previous - 1), counters(previous), counters(angle), grid.rhos, search.threshold, add);
  }

  list.Sort();
  for (int i = 0; i < list.count; ++i)
    search.lines[i] = {static_cast<float>(list.lines[i].rho - grid.zero) * delta.rho,
                       static_cast<float>(list.lines[i].angle) * delta.theta};
  *search.lineCount = list.count;
  return list.overflowed ? WarnLinesTruncated : StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiHoughLineGetSize_8u_C1R(ImageSize roiSize, PolarPoint delta, int maxLineCount, int* pBufSize) {
  if (AnyNull(pBufSize)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  HoughGrid grid;
  if (!MakeLineGrid(roiSize, delta, &grid)) return ErrBadArg;
  const double size = BufferSize(roiSize, grid, std::max(maxLineCount, 0));
  *pBufSize = static_cast<int>(std::min<double>(size, INT32_MAX));
  return size > INT32_MAX ? WarnSizeOverflow : StatusOk;
}

Status RYXCV_CALL ryxiHoughLine_8u32f_C1R(const std::uint8_t* pSrc, int srcStep, ImageSize roiSize, PolarPoint delta,
                                          int threshold, PolarPoint* pLine, int maxLineCount, int* pLineCount,
                                          std::uint8_t* pBuffer) {
  const LineSearch search = {pSrc, srcStep, roiSize, delta, threshold, pLine, maxLineCount, pLineCount, pBuffer};
  HoughGrid grid;
  if (const Status status = search.Check(&grid)) return status;
  const auto isSearched = [](int) { return true; };
  return HoughVote(search, grid, isSearched, [&](Direction to) { return HoughVoteAngle{to, grid.zero}; });
}

Status RYXCV_CALL ryxiHoughLine_Region_8u32f_C1R(const std::uint8_t* pSrc, int srcStep, ImageSize roiSize,
                                                 PolarPoint* pLine, PolarPoint* dstRoi, int maxLineCount,
                                                 int* pLineCount, PolarPoint delta, int threshold,
                                                 std::uint8_t* pBuffer) {
  const LineSearch search = {pSrc, srcStep, roiSize, delta, threshold, pLine, maxLineCount, pLineCount, pBuffer};
  HoughGrid grid;
  if (AnyNull(dstRoi)) return ErrNullPtr;
  if (const Status status = search.Check(&grid)) return status;
  PolarPoint &low = dstRoi[0], &high = dstRoi[1];
  if (!(low.theta <= high.theta && low.rho <= high.rho)) {
    *pLineCount = 0;
    return ErrRange;
  }

  for (PolarPoint* const corner : {&low, &high})
    corner->theta = std::clamp(corner->theta, 0.0f, static_cast<float>(kLastAngle));
  const auto isSearched = [&](int angle) {
    const float theta = static_cast<float>(angle) * delta.theta;
    return low.theta <= theta && theta <= high.theta;
  };
  // Beyond all votes, one index is as good as another.
  const auto toIndex = [&](float rho) {
    const float index = rho / delta.rho + static_cast<float>(grid.zero);
    return static_cast<int>(std::clamp(index, -1.0f * kMargin, static_cast<float>(grid.rhos + 1)));
  };
  const int lowest = toIndex(low.rho), highest = toIndex(high.rho);
  return HoughVote(search, grid, isSearched, [&](Direction to) {
    return HoughVoteAngleRegion{to, grid.zero, lowest, highest};
  });
}
