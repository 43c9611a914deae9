// The probabilistic Hough transform: the marked pixels vote one after the other, in random order, until one of them
// makes the count of a line reach the threshold. Then that line is followed through the pixel:
//
//   . # # . # o # # . . . #        o voted last; with lineGap 1 the segment reaches from the first # to the seventh
//
// Its pixels are removed, and where the segment is long enough to count, so are their votes.
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <utility>

#include "core/check.h"
#include "core/memory.h"
#include "features/hough/grid.h"
#include "features/marked.h"

// The steps of the grid, and for each angle the direction to its lines, divided by the distance step.
struct [[gnu::packed]] HoughProbSpec {
  PolarPoint delta;
  std::int32_t hint;

  struct [[gnu::packed]] Direction {
    float cosine, sine;
  };
  const Direction* Directions() const { return reinterpret_cast<const Direction*>(this + 1); }
  Direction* Directions() { return reinterpret_cast<Direction*>(this + 1); }
};

namespace ryxcv {
namespace {

constexpr float kMostRhos = 0x1p31f;

ByteCount SpecSize(const HoughGrid& grid) {
  return ByteCount(grid.angles) * sizeof(HoughProbSpec::Direction) + sizeof(HoughProbSpec);
}
// Callers may have stored this number, so it is kept, although less is needed.
ByteCount BufferSize(ImageSize size, const HoughGrid& grid) {
  return ByteCount(size.width) * size.height * 9 + ByteCount(grid.angles) * grid.rhos * 4;
}

// Multiply with carry.
class Random {
 public:
  std::uint32_t Next() {
    const std::uint64_t product = std::uint64_t{4164903690} * value_ + carry_;
    value_ = static_cast<std::uint32_t>(product);
    carry_ = static_cast<std::uint32_t>(product >> 32);
    return value_;
  }

 private:
  std::uint32_t value_ = UINT32_MAX, carry_ = UINT32_MAX;
};

class Accumulator {
 public:
  Accumulator(std::int32_t* counters, const HoughGrid& grid, const HoughProbSpec::Direction* directions)
      : counters_(counters), grid_(grid), directions_(directions) {}

  // Calls use(counter, angle) for the line through a pixel at each angle. Rounding can lead past the last distances;
  // there is no counter then.
  template <class Use>
  void ForLines(ImagePoint pixel, Use use) {
    const float x = static_cast<float>(pixel.x), y = static_cast<float>(pixel.y);
    std::int32_t* counters = counters_;
    for (int angle = 0; angle < grid_.angles; ++angle, counters += grid_.rhos) {
      const int rho = static_cast<int>(directions_[angle].cosine * x + directions_[angle].sine * y) + grid_.zero;
      if (0 <= rho && rho < grid_.rhos) use(counters[rho], angle);
    }
  }

 private:
  std::int32_t* counters_;
  HoughGrid grid_;
  const HoughProbSpec::Direction* directions_;
};

// A way through the pixels of an image, in steps of one pixel along the axis that it is nearer to. Positions are in
// 65536ths of a pixel.
class Walk {
 public:
  Walk(ImagePoint from, HoughProbSpec::Direction across)
      : x_(from.x * kPixel + kPixel / 2), y_(from.y * kPixel + kPixel / 2) {
    const float dx = -across.sine, dy = across.cosine;
    const auto slope = [](float rise, float run) { return static_cast<std::int64_t>(rise * kPixel / std::fabs(run)); };
    const bool alongX = std::fabs(dx) > std::fabs(dy);
    dx_ = alongX ? (dx > 0 ? kPixel : -kPixel) : slope(dx, dy);
    dy_ = alongX ? slope(dy, dx) : (dy > 0 ? kPixel : -kPixel);
  }

  ImagePoint Pixel() const { return {static_cast<std::int32_t>(x_ >> 16), static_cast<std::int32_t>(y_ >> 16)}; }
  void Step(int way) {
    x_ += way * dx_;
    y_ += way * dy_;
  }

 private:
  static constexpr std::int64_t kPixel = 65536;
  std::int64_t x_, y_, dx_, dy_;
};

// The marked pixels that are left.
struct Mask {
  std::uint8_t* cells;
  ImageSize size;

  bool Holds(ImagePoint p) const { return 0 <= p.x && p.x < size.width && 0 <= p.y && p.y < size.height; }
  std::uint8_t& operator[](ImagePoint p) const { return cells[std::ptrdiff_t{p.y} * size.width + p.x]; }

  // The last marked pixel on a way that crosses no more than `gap` others at a time.
  ImagePoint FindEnd(Walk walk, int way, int gap) const {
    ImagePoint end = walk.Pixel();
    for (int missing = 0; Holds(walk.Pixel()); walk.Step(way)) {
      if ((*this)[walk.Pixel()] != 0) {
        end = walk.Pixel();
        missing = 0;
      } else if (missing++ == gap) {
        break;
      }
    }
    return end;
  }

  // Removes the marked pixels up to the end of a way, and calls use(pixel) for each.
  template <class Use>
  void Remove(Walk walk, int way, ImagePoint end, Use use) const {
    for (bool isEnd = false; !isEnd; walk.Step(way)) {
      const ImagePoint pixel = walk.Pixel();
      if (std::exchange((*this)[pixel], 0) != 0) use(pixel);
      isEnd = pixel.x == end.x && pixel.y == end.y;
    }
  }
};

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiHoughProbLineGetSize_8u_C1R(ImageSize roiSize, PolarPoint delta, int* pSpecSize, int* pBufSize) {
  if (AnyNull(pSpecSize, pBufSize)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  HoughGrid grid;
  if (!MakeHoughGrid(roiSize, delta, kMostRhos, &grid)) return ErrBadArg;
  return StoreSize(SpecSize(grid), pSpecSize, BufferSize(roiSize, grid), pBufSize);
}

Status RYXCV_CALL ryxiHoughProbLineInit_8u32f_C1R(ImageSize roiSize, PolarPoint delta, int hint, HoughProbSpec* pSpec) {
  if (IsEmpty(roiSize)) return ErrSize;
  HoughGrid grid;
  if (!MakeHoughGrid(roiSize, delta, kMostRhos, &grid)) return ErrBadArg;
  if (AnyNull(pSpec)) return ErrNullPtr;
  if (!FitsInt(SpecSize(grid))) return ErrSizeTooLarge;

  pSpec->delta = delta;
  pSpec->hint = hint;
  const double unit = 1 / delta.rho;
  float theta = 0;
  for (int angle = 0; angle < grid.angles; ++angle, theta += delta.theta)
    pSpec->Directions()[angle] = {static_cast<float>(std::cos(double{theta}) * unit),
                                  static_cast<float>(std::sin(double{theta}) * unit)};
  return StatusOk;
}

Status RYXCV_CALL ryxiHoughProbLine_8u32f_C1R(const std::uint8_t* pSrc, int srcStep, ImageSize roiSize, int threshold,
                                              int lineLength, int lineGap, ImagePoint* pLine, int maxLineCount,
                                              int* pLineCount, std::uint8_t* pBuffer, const HoughProbSpec* pSpec) {
  if (AnyNull(pSrc, pLine, pLineCount, pBuffer, pSpec)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  if (threshold < 1 || lineLength < 0 || lineGap < 0) return ErrBadArg;
  HoughGrid grid;
  if (!MakeHoughGrid(roiSize, pSpec->delta, kMostRhos, &grid)) return ErrBadArg;
  if (!FitsInt(BufferSize(roiSize, grid))) return ErrSizeTooLarge;

  // The buffer has eight bytes for each pixel in the list. Four are enough, so there is room to align it.
  const std::size_t cellCount = std::size_t{1} * roiSize.width * roiSize.height;
  const std::size_t counterCount = std::size_t{1} * grid.angles * grid.rhos;
  std::int32_t* const counters = reinterpret_cast<std::int32_t*>(AlignUp(pBuffer, sizeof(std::int32_t)));
  std::uint32_t* const pixels = reinterpret_cast<std::uint32_t*>(counters + counterCount);
  const Mask mask = {reinterpret_cast<std::uint8_t*>(pixels + cellCount), roiSize};
  MemZero(counters, counterCount * sizeof(std::int32_t));
  MemZero(mask.cells, cellCount);
  std::uint32_t left = 0;
  for (std::ptrdiff_t y = 0; y < roiSize.height; ++y)
    ForMarked(AddBytes(pSrc, y * srcStep), roiSize.width, [&](std::ptrdiff_t x) {
      pixels[left] = static_cast<std::uint32_t>(y * roiSize.width + x);
      mask.cells[pixels[left++]] = 1;
    });

  *pLineCount = 0;
  Accumulator accumulator(counters, grid, pSpec->Directions());
  for (Random random; left > 0; --left) {
    const std::uint32_t cell = std::exchange(pixels[random.Next() % left], pixels[left - 1]);
    if (mask.cells[cell] == 0) continue;
    const ImagePoint pixel = {static_cast<std::int32_t>(cell % roiSize.width),
                              static_cast<std::int32_t>(cell / roiSize.width)};
    int most = threshold - 1, bestAngle = -1;
    accumulator.ForLines(pixel, [&](std::int32_t& votes, int angle) {
      if (++votes > most) {
        most = votes;
        bestAngle = angle;
      }
    });
    if (bestAngle < 0) continue;

    const Walk walk(pixel, pSpec->Directions()[bestAngle]);
    const ImagePoint first = mask.FindEnd(walk, 1, lineGap), last = mask.FindEnd(walk, -1, lineGap);
    const bool isLong = std::abs(last.x - first.x) >= lineLength || std::abs(last.y - first.y) >= lineLength;
    const auto withdrawVotes = [&](ImagePoint p) {
      if (isLong) accumulator.ForLines(p, [](std::int32_t& votes, int) { --votes; });
    };
    mask.Remove(walk, 1, first, withdrawVotes);
    mask.Remove(walk, -1, last, withdrawVotes);
    if (!isLong) continue;
    if (*pLineCount >= maxLineCount) return WarnLinesTruncated;
    pLine[2 * *pLineCount] = first;
    pLine[2 * *pLineCount + 1] = last;
    ++*pLineCount;
  }
  return StatusOk;
}
