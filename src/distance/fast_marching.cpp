// Signed distances to the edge of a mask. Each pixel's distance follows from those of two neighbours, one beside and
// one above or below it, as if a front had passed them at constant speed. Sweeps go down and up the image, in each row
// to the right and back, until nothing changes.
//
// The order of the sweeps decides the last bits. But a pixel whose neighbours are as they were stays as it is, so that
// a row only needs to remember the span of pixels next to a change.
#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <iterator>
#include <limits>

#include "core/check.h"
#include "core/map.h"
#include "core/memory.h"
#include "core/plane.h"
#include "core/scratch.h"
#include "ryxcv/distance.h"

namespace ryxcv {
namespace {

constexpr float kUnknown = 999999;                               // inside
constexpr float kEdge = -1e-10f;                                 // outside, next to a pixel inside
constexpr float kNone = std::numeric_limits<float>::infinity();  // where there is no neighbour, or no distance yet

// Callers may have stored this number, so it is kept, although less is needed.
ByteCount BufferSize(ImageSize size) {
  return (ByteCount(size.height) + 34) * (RoundUp(ByteCount(size.width), 32) + 5) + 40;
}

struct Span {
  std::int32_t begin = INT32_MAX, end = 0;

  bool IsEmpty() const { return end <= begin; }
  void Include(Span other) { *this = {std::min(begin, other.begin), std::max(end, other.end)}; }
};

// The distance of a pixel inside.
float Inside(float a, float b) {
  const float difference = a - b;
  if (std::fabs(difference) >= 1) return std::min(a, b) + 1;
  return (a + b + std::sqrt(2 - difference * difference)) * 0.5f;
}

// The same outside, where distances are negative and 0 means that there is none yet.
float Outside(float a, float b) {
  if (a == 0 || b == 0) return std::min(a, b) - 1;
  const float difference = a - b;
  if (std::fabs(difference) >= 1) return std::max(a, b) - 1;
  return (a + b - std::sqrt(2 - difference * difference)) * 0.5f;
}

// kBanded: pixels outside get distances, too, down to -limit.
template <bool kBanded>
class FastMarching {
 public:
  FastMarching(const std::uint8_t* mask, std::ptrdiff_t maskStep, float* distances, std::ptrdiff_t step, ImageSize size,
               float limit, Span* spans)
      : mask_(mask),
        maskStep_(maskStep),
        distances_(distances),
        step_(step),
        size_(size),
        limit_(limit),
        spans_(spans) {}

  void Run() const {
    for (int y = 0; y < size_.height; ++y) {
      float* const row = Row(y);
      Map(Mask(y), row, size_.width, [](std::uint8_t pixel) { return pixel != 0 ? kNone : 0; });
      if (y == 0 && row[0] != 0) row[0] = kUnknown;
      spans_[y] = FirstSpan(y);
      VisitRow(y, [&](int x) { return y == 0 ? kNone : Row(y - 1)[x]; });
    }
    spans_[size_.height - 1] = {};
    while (FastMarchingSweep(size_.height - 2, -1) && FastMarchingSweep(1, 1)) {
    }
  }

 private:
  const std::uint8_t* Mask(std::ptrdiff_t y) const { return AddBytes(mask_, y * maskStep_); }
  float* Row(std::ptrdiff_t y) const { return AddBytes(distances_, y * step_); }

  // The pixels that can get distances.
  Span FirstSpan(std::ptrdiff_t y) const {
    const std::uint8_t* const mask = Mask(y);
    if (kBanded) return {0, size_.width};
    const auto isInside = [](std::uint8_t pixel) { return pixel != 0; };
    const std::uint8_t* const first = std::find_if(mask, mask + size_.width, isInside);
    const auto last = std::find_if(std::reverse_iterator(mask + size_.width), std::reverse_iterator(first), isInside);
    return {static_cast<std::int32_t>(first - mask), static_cast<std::int32_t>(last.base() - mask)};
  }

  // Visits the rows from y on, upwards where `way` is -1 and downwards where it is 1. Returns whether a pixel changed.
  bool FastMarchingSweep(std::ptrdiff_t y, int way) const {
    bool changed = false;
    for (; 0 <= y && y < size_.height; y += way) {
      if (spans_[y].IsEmpty()) continue;
      const float* const finished = Row(y - way);
      const Span changes = VisitRow(y, [=](int x) { return finished[x]; });
      spans_[y] = {};
      if (changes.IsEmpty()) continue;
      changed = true;
      spans_[y] = {std::max(changes.begin - 1, 0), std::min(changes.end + 1, size_.width)};
      if (y > 0) spans_[y - 1].Include(changes);
      if (y < size_.height - 1) spans_[y + 1].Include(changes);
    }
    return changed;
  }

  // Visits the row's span, to the right and back. finished(x) is the pixel in the row that was visited before. Returns
  // the span of pixels that changed. It can be longer: each change can cause the next.
  template <class Finished>
  Span VisitRow(std::ptrdiff_t y, Finished finished) const {
    const std::uint8_t* const mask = Mask(y);
    float* const row = Row(y);
    const Span span = spans_[y];
    Span changes;
    bool changed = false;
    const auto update = [&](std::int32_t x, float beside) {
      changed = Update(mask[x] != 0, row[x], finished(x), beside);
      if (changed) changes.Include({x, x + 1});
    };
    std::int32_t x = span.begin;
    for (; x < size_.width && (x < span.end || changed); ++x) update(x, x == 0 ? kNone : row[x - 1]);
    changed = false;
    for (x = std::min(x, size_.width - 1) - 1; x >= 0 && (x >= span.begin || changed); --x) update(x, row[x + 1]);
    return changes;
  }

  // Gives a pixel its distance from two neighbours. Returns whether it changed.
  bool Update(bool inside, float& distance, float a, float b) const {
    if (inside) {
      if (kBanded) a = std::max(a, 0.0f), b = std::max(b, 0.0f);
      // Most pixels are near enough to need no root. What a rounded one may fall short of is left as a margin.
      if (distance * 1.000001f <= std::min(std::max(a, b), std::min(a, b) + 1)) return false;
      const float nearer = Inside(a, b);
      if (!(distance > nearer)) return false;
      distance = nearer;
      return true;
    }
    if (!kBanded) return false;
    if (a == kNone) a = 0;
    if (b == kNone) b = 0;
    const float old = distance;
    if (a > 0 || b > 0) {
      distance = kEdge;
    } else if (a != 0 || b != 0) {
      const float candidate = Outside(a, b);
      if ((distance == 0 || candidate > distance) && candidate >= -limit_) distance = candidate;
    }
    return distance != old;
  }

  const std::uint8_t* mask_;
  std::ptrdiff_t maskStep_;
  float* distances_;
  std::ptrdiff_t step_;
  ImageSize size_;
  float limit_;
  Span* spans_;
};

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiFastMarchingGetBufferSize_8u32f_C1R(ImageSize roiSize, int* pBufferSize) {
  if (AnyNull(pBufferSize)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  return StoreSize(BufferSize(roiSize), pBufferSize);
}

Status RYXCV_CALL ryxiFastMarching_8u32f_C1R(const std::uint8_t* pSrc, int srcStep, float* pDst, int dstStep,
                                             ImageSize roiSize, float radius, std::uint8_t* pBuffer) {
  if (AnyNull(pBuffer)) return ErrNullPtr;
  if (const Status status = CheckPlanes(roiSize, Plane{pSrc, srcStep}, Plane{pDst, dstStep})) return status;
  if (radius < 0) return ErrBadArg;
  if (!FitsInt(BufferSize(roiSize))) return ErrSizeTooLarge;

  Span* const spans = Scratch(pBuffer).Take<Span>(roiSize.height);
  if (radius == 0)
    FastMarching<false>(pSrc, srcStep, pDst, dstStep, roiSize, 0, spans).Run();
  else
    FastMarching<true>(pSrc, srcStep, pDst, dstStep, roiSize, radius + 1e-5f, spans).Run();
  return StatusOk;
}
