// The means of the structure products over a square window around each pixel.
//
// The image is worked on in units, each with all steps from the derivatives to the means, so that its planes stay in
// the cache: a strip along each side whose border is made, and between them a grid of tiles. A 12x7 region under a
// window and a derivative filter that together reach two pixels, in tiles of 4x2:
//
//   t t t t t t t t t t t t
//   t t t t t t t t t t t t
//   l l 1 1 1 1 2 2 2 2 r r
//   l l 1 1 1 1 2 2 2 2 r r
//   l l 3 3 3 3 4 4 4 4 r r
//   b b b b b b b b b b b b
//   b b b b b b b b b b b b
//
// The means of floats depend on where sums start and rows end, so the units are part of the result.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "border/copy_border.h"
#include "core/memory.h"
#include "features/box/box_filter.h"
#include "features/derivative/gradient.h"
#include "features/structure/products.h"

namespace ryxcv {

// What depends on the type of the pixels: the derivative filters, and how many pixels a tile has together with the
// margins of its windows. The planes of a tile then take about 140 KB.
template <class Src>
struct StructureSource;
template <>
struct StructureSource<std::uint8_t> {
  using Derivative = std::int16_t;
  static constexpr auto* sobel = GradientSobel_8u16s;
  static constexpr auto* scharr = GradientScharr_8u16s;
  static constexpr auto* central = CentralDiffGradient8u16s;
  static constexpr int tileArea = 8827, tileSide = 93;
};
template <>
struct StructureSource<float> {
  using Derivative = float;
  static constexpr auto* sobel = GradientSobel_32f;
  static constexpr auto* scharr = GradientScharr_32f;
  static constexpr auto* central = CentralDiffGradient32f;
  static constexpr int tileArea = 7111, tileSide = 84;
};

// The pixels that the measure of one pixel depends on.
struct StructureReach {
  std::int64_t window;
  int derivative;

  StructureReach(int windowSide, MaskSize mask) : window(windowSide), derivative(mask == MaskSize3x3 ? 1 : 2) {}

  // By how far the window goes beyond the pixel, to the left or above, and to the right or below.
  std::int64_t windowBefore() const { return (window - 1) / 2; }
  std::int64_t windowAfter() const { return window / 2; }
  std::int64_t margin() const { return windowBefore() + windowAfter(); }
  // The same, with the pixels under the derivative filter.
  std::int64_t before() const { return windowBefore() + derivative; }
  std::int64_t after() const { return windowAfter() + derivative; }

  // Whether a region is too small to have an interior.
  bool Covers(ImageSize size) const { return std::min(size.width, size.height) <= before() + after(); }
};

// The tiles of an interior. Those at its right and lower ends can be smaller.
template <class Src>
ImageSize StructureTile(ImageSize interior, const StructureReach& reach) {
  using Source = StructureSource<Src>;
  const std::int64_t margin = reach.margin(),
                     width = (std::max(Source::tileSide - margin, std::int64_t{0}) + 15) / 16 * 16;
  const auto limited = [=](std::int64_t length, int limit) {
    return static_cast<int>(std::min<std::int64_t>(std::max(length, 8 * reach.window), limit));
  };
  return {limited(width, interior.width), limited(Source::tileArea / (width + margin) - margin, interior.height)};
}

// The rows of a plane start at multiples of 32 bytes.
constexpr std::int64_t PlaneStep(std::int64_t width, std::size_t elementBytes) {
  return (width * static_cast<std::int64_t>(elementBytes) + 31) / 32 * 32;
}

template <class Src>
class StructureMeans {
 public:
  StructureMeans(const Src* src, int srcStep, ImageSize size, DerivFilterType filterType, MaskSize mask, int window,
                 BorderType border, Src borderValue, std::uint8_t* buffer)
      : src_(src),
        srcStep_(srcStep),
        size_(size),
        filterType_(filterType),
        mask_(mask),
        window_(window),
        reach_(window, mask),
        border_(border),
        borderValue_(borderValue),
        buffer_(AlignUp(buffer, 64)) {}

  // Calls row(x, y, width, means) for each row of each unit: the means of the pixels from (x, y) on.
  template <class Row>
  void ForRows(Row row) const {
    const int width = size_.width, height = size_.height;
    if (reach_.Covers(size_)) return RunUnit({0, 0, width, height}, border_, row);

    const int before = static_cast<int>(reach_.before()), after = static_cast<int>(reach_.after());
    const int left = (border_ & BorderInMemLeft) != 0 ? 0 : before, top = (border_ & BorderInMemTop) != 0 ? 0 : before;
    const int right = width - ((border_ & BorderInMemRight) != 0 ? 0 : after);
    const int bottom = height - ((border_ & BorderInMemBottom) != 0 ? 0 : after);
    RunUnit({0, 0, width, top}, border_ | BorderInMemBottom, row);
    RunUnit({0, top, left, bottom - top}, border_ | (BorderInMem ^ BorderInMemLeft), row);
    RunUnit({right, top, width - right, bottom - top}, border_ | (BorderInMem ^ BorderInMemRight), row);
    RunUnit({0, bottom, width, height - bottom}, border_ | BorderInMemTop, row);

    const ImageSize tile = StructureTile<Src>({right - left, bottom - top}, reach_);
    for (int y = top; y < bottom; y += tile.height)
      for (int x = left; x < right; x += tile.width)
        RunUnit({x, y, std::min(tile.width, right - x), std::min(tile.height, bottom - y)}, BorderInMem, row);
  }

 private:
  using Filters = StructureSource<Src>;
  using Derivative = typename Filters::Derivative;

  struct Plane {
    void* first;
    std::ptrdiff_t step;
    float* Row(std::ptrdiff_t y) const { return static_cast<float*>(AddBytes(first, y * step)); }
  };

  template <class Row>
  void RunUnit(ImageRect unit, BorderType borderType, Row row) const {
    if (unit.width < 1 || unit.height < 1) return;
    // The products are needed wherever a window reaches. Beyond sides whose border is made, they continue by its rule.
    const Border border(borderType);
    const int before = static_cast<int>(reach_.windowBefore()), after = static_cast<int>(reach_.windowAfter());
    const int left = border.left ? before : 0, top = border.above ? before : 0;
    const int width = left + unit.width + (border.right ? after : 0);
    const int height = top + unit.height + (border.below ? after : 0);

    const std::ptrdiff_t derivativeStep = PlaneStep(width, sizeof(Derivative));
    auto* const gx = reinterpret_cast<Derivative*>(buffer_);
    auto* const gy = AddBytes(gx, height * derivativeStep);
    Derive(AddBytes(src_, (std::ptrdiff_t{unit.y} - top) * srcStep_) + unit.x - left, gx, gy,
           static_cast<int>(derivativeStep), {width, height}, borderType);

    const std::ptrdiff_t step = PlaneStep(width, sizeof(float));
    Plane planes[3];
    void* end = AddBytes(gy, height * derivativeStep);
    for (Plane& plane : planes) {
      plane = {end, step};
      end = AddBytes(end, height * step);
    }
    for (std::ptrdiff_t y = 0; y < height; ++y)
      StructureProducts(AddBytes(gx, y * derivativeStep), AddBytes(gy, y * derivativeStep), planes[0].Row(y),
                        planes[1].Row(y), planes[2].Row(y), width);

    if (window_ > 1) {
      void* free = buffer_;  // each plane of means takes the place of what is no longer needed
      for (Plane& plane : planes) {
        const Plane products = plane;
        plane = {free, PlaneStep(unit.width, sizeof(float))};
        free = products.first;
        Average(products, {width, height}, {left, top}, border.kind, plane, {unit.width, unit.height}, end);
      }
    }
    for (int y = 0; y < unit.height; ++y)
      row(unit.x, unit.y + y, unit.width, MeansRow{planes[0].Row(y), planes[1].Row(y), planes[2].Row(y)});
  }

  void Derive(const Src* src, Derivative* gx, Derivative* gy, int step, ImageSize size, BorderType border) const {
    if (filterType_ == DerivFilterCentral) {
      Filters::central(src, srcStep_, gx, step, gy, step, size.width, size.height, border, borderValue_);
    } else {
      const auto filter = filterType_ == DerivFilterSobel ? Filters::sobel : Filters::scharr;
      filter(src, srcStep_, gx, step, gy, step, nullptr, 0, nullptr, 0, size.width, size.height, mask_, NormFlagL1,
             border, borderValue_, buffer_);
    }
  }

  // Products that some windows miss are made in a copy. `free` is the rest of the buffer.
  void Average(Plane products, ImageSize size, ImagePoint first, BorderKind kind, Plane means, ImageSize meansSize,
               void* free) const {
    const int before = static_cast<int>(reach_.windowBefore());
    const int width = meansSize.width + window_ - 1, height = meansSize.height + window_ - 1;
    if (size.width < width || size.height < height) {
      const Plane padded = {free, PlaneStep(width, sizeof(float))};
      free = AddBytes(free, height * padded.step);
      const float zero = 0;
      CopyBorder<sizeof(float)>(kind, products.first, static_cast<int>(products.step), size.width, size.height,
                                padded.first, static_cast<int>(padded.step), width, height, before - first.y,
                                before - first.x, &zero);
      products = padded;
    }
    BoxFilterBorder_32f(products.Row(before) + before, static_cast<int>(products.step), means.Row(0),
                        static_cast<int>(means.step), meansSize.width, meansSize.height, window_, window_, BorderInMem,
                        nullptr, static_cast<std::uint8_t*>(free));
  }

  const Src* const src_;
  const int srcStep_;
  const ImageSize size_;
  const DerivFilterType filterType_;
  const MaskSize mask_;
  const int window_;
  const StructureReach reach_;
  const BorderType border_;
  const Src borderValue_;
  std::uint8_t* const buffer_;
};

}  // namespace ryxcv
