// The means of the structure products over a square window around each pixel.
//
// The image is worked on in units, each with all steps from the derivatives to the means, so that its planes stay in
// the cache: a strip along each side whose border is made, and between them a grid of tiles. A region of 12x7 pixels,
// where window and derivative filter together reach two pixels, in tiles of 4x2:
//
//   t t t t t t t t t t t t
//   t t t t t t t t t t t t
//   l l 1 1 1 1 2 2 2 2 r r
//   l l 1 1 1 1 2 2 2 2 r r
//   l l 3 3 3 3 4 4 4 4 r r
//   b b b b b b b b b b b b
//   b b b b b b b b b b b b
//
// Sums of floats depend on where they begin and where rows end, so the units are part of the result.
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

// What depends on the type of the pixels: the derivative filters, and how many pixels a tile has together with those
// that its windows reach beside it. The planes of a tile then take about 140 KB.
template <class Src>
struct StructureSource;
template <>
struct StructureSource<std::uint8_t> {
  using Derivative = std::int16_t;
  static constexpr auto* sobel = GradientSobel_8u16s;
  static constexpr auto* scharr = GradientScharr_8u16s;
  static constexpr auto* central = CentralDiffGradient8u16s;
  static constexpr int kTileArea = 8827, kTileSide = 93;
};
template <>
struct StructureSource<float> {
  using Derivative = float;
  static constexpr auto* sobel = GradientSobel_32f;
  static constexpr auto* scharr = GradientScharr_32f;
  static constexpr auto* central = CentralDiffGradient32f;
  static constexpr int kTileArea = 7111, kTileSide = 84;
};

// How far the window of a pixel reaches: to the left or above, and to the right or below.
struct StructureReach {
  std::int64_t window;
  int filterRadius;

  StructureReach(int windowSide, MaskSize mask) : window(windowSide), filterRadius(mask == MaskSize3x3 ? 1 : 2) {}

  std::int64_t windowBefore() const { return (window - 1) / 2; }
  std::int64_t windowAfter() const { return window / 2; }
  std::int64_t windowBoth() const { return windowBefore() + windowAfter(); }

  // With the pixels under the derivative filter.
  std::int64_t before() const { return windowBefore() + filterRadius; }
  std::int64_t after() const { return windowAfter() + filterRadius; }

  // Whether a region has no pixels but those near its sides.
  bool Covers(ImageSize size) const { return std::min(size.width, size.height) <= before() + after(); }
};

// The size of the tiles. Those at the right and lower ends of the interior can be smaller.
template <class Src>
ImageSize StructureTile(ImageSize interior, const StructureReach& reach) {
  using Source = StructureSource<Src>;
  const std::int64_t beside = reach.windowBoth();
  const std::int64_t width = (std::max<std::int64_t>(Source::kTileSide - beside, 0) + 15) / 16 * 16;
  const std::int64_t height = Source::kTileArea / (width + beside) - beside;
  const auto limited = [&](std::int64_t length, int limit) {
    return static_cast<int>(std::min<std::int64_t>(std::max(length, 8 * reach.window), limit));
  };
  return {limited(width, interior.width), limited(height, interior.height)};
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
        border_(border),
        borderValue_(borderValue),
        buffer_(AlignUp(buffer, 64)) {}

  // Calls row(x, y, width, means) for each row of each unit, with the means of the pixels from (x, y) on.
  template <class Row>
  void ForRows(Row row) const {
    const int width = size_.width, height = size_.height;
    const StructureReach reach(window_, mask_);
    if (reach.Covers(size_)) return RunUnit({0, 0, width, height}, border_, row);

    const int before = static_cast<int>(reach.before()), after = static_cast<int>(reach.after());
    const Border border(border_);
    const int left = border.left ? 0 : before, right = border.right ? width : width - after;
    const int top = border.above ? 0 : before, bottom = border.below ? height : height - after;
    RunUnit({0, 0, width, top}, border_ | BorderInMemBottom, row);
    RunUnit({0, top, left, bottom - top}, border_ | (BorderInMem ^ BorderInMemLeft), row);
    RunUnit({right, top, width - right, bottom - top}, border_ | (BorderInMem ^ BorderInMemRight), row);
    RunUnit({0, bottom, width, height - bottom}, border_ | BorderInMemTop, row);

    const ImageSize tile = StructureTile<Src>({right - left, bottom - top}, reach);
    for (int y = top; y < bottom; y += tile.height)
      for (int x = left; x < right; x += tile.width)
        RunUnit({x, y, std::min(tile.width, right - x), std::min(tile.height, bottom - y)}, BorderInMem, row);
  }

 private:
  using Filters = StructureSource<Src>;
  using Derivative = typename Filters::Derivative;

  // An image in the buffer. Its rows start at multiples of 32 bytes.
  template <class T>
  struct Plane {
    T* first;
    int step;

    Plane(void* place, int width) : first(static_cast<T*>(place)), step((width * int{sizeof(T)} + 31) / 32 * 32) {}
    T* Row(std::ptrdiff_t y) const { return AddBytes(first, y * step); }
  };

  template <class Row>
  void RunUnit(ImageRect unit, BorderType borderType, Row row) const {
    if (unit.width < 1 || unit.height < 1) return;
    // Products are made wherever a window reaches, except beyond the sides whose border is made.
    const Border border(borderType);
    const int before = (window_ - 1) / 2, after = window_ / 2;
    const int left = border.left ? before : 0, above = border.above ? before : 0;
    const int width = left + unit.width + (border.right ? after : 0);
    const int height = above + unit.height + (border.below ? after : 0);

    const Plane<Derivative> gx(buffer_, width), gy(gx.Row(height), width);
    Derive(AddBytes(src_, (std::ptrdiff_t{unit.y} - above) * srcStep_) + unit.x - left, gx, gy, {width, height},
           borderType);
    const Plane<float> xx(gy.Row(height), width), xy(xx.Row(height), width), yy(xy.Row(height), width);
    for (int y = 0; y < height; ++y) StructureProducts(gx.Row(y), gy.Row(y), xx.Row(y), xy.Row(y), yy.Row(y), width);

    // Each plane of means takes the place of what is no longer needed.
    const auto average = [&](const Plane<float>& products, void* place) {
      if (window_ == 1) return products;
      const Plane<float> means(place, unit.width);
      Average(products, {before - left, before - above, width, height}, border.kind, means, {unit.width, unit.height},
              yy.Row(height));
      return means;
    };
    const Plane<float> meansXx = average(xx, gx.first), meansXy = average(xy, xx.first),
                       meansYy = average(yy, xy.first);
    for (int y = 0; y < unit.height; ++y)
      row(unit.x, unit.y + y, unit.width, MeansRow{meansXx.Row(y), meansXy.Row(y), meansYy.Row(y)});
  }

  void Derive(const Src* src, const Plane<Derivative>& gx, const Plane<Derivative>& gy, ImageSize size,
              BorderType border) const {
    if (filterType_ == DerivFilterCentral) {
      Filters::central(src, srcStep_, gx.first, gx.step, gy.first, gy.step, size.width, size.height, border,
                       borderValue_);
    } else {
      const auto filter = filterType_ == DerivFilterSobel ? Filters::sobel : Filters::scharr;
      filter(src, srcStep_, gx.first, gx.step, gy.first, gy.step, nullptr, 0, nullptr, 0, size.width, size.height,
             mask_, NormFlagL1, border, borderValue_, buffer_);
    }
  }

  // `present` tells which of the products under the windows there are. The others follow the border rule; constant ones
  // are 0, whatever the constant beside the image is.
  void Average(const Plane<float>& products, ImageRect present, BorderKind kind, const Plane<float>& means,
               ImageSize size, void* work) const {
    const int before = (window_ - 1) / 2, width = size.width + window_ - 1, height = size.height + window_ - 1;
    const bool complete = present.width == width && present.height == height;
    const Plane<float> copy(work, width), &source = complete ? products : copy;
    const float zero = 0;
    if (!complete)
      CopyBorder<sizeof(float)>(kind, products.first, products.step, present.width, present.height, copy.first,
                                copy.step, width, height, present.y, present.x, &zero);
    BoxFilterBorder_32f(source.Row(before) + before, source.step, means.first, means.step, size.width, size.height,
                        window_, window_, BorderInMem, nullptr,
                        reinterpret_cast<std::uint8_t*>(copy.Row(complete ? 0 : height)));
  }

  const Src* const src_;
  const int srcStep_;
  const ImageSize size_;
  const DerivFilterType filterType_;
  const MaskSize mask_;
  const int window_;
  const BorderType border_;
  const Src borderValue_;
  std::uint8_t* const buffer_;
};

}  // namespace ryxcv
