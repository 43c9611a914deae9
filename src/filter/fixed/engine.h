// The loop under all filters with a fixed mask.
//
// A filter names a row pass, which turns each source row into a filtered row, and a column pass, which turns the
// filtered rows around an output row into that row. Filtered rows live in a ring of as many rows as the mask has, so
// each source row is filtered once and all work stays in the fastest cache. A 3x3 filter of rows 0 1 2 …, replicated:
//
//   filter 0 and 1    combine 0 0 1 → output 0
//   filter 2          combine 0 1 2 → output 1
//   filter 3 over 0   combine 1 2 3 → output 2
#pragma once

#include <smmintrin.h>

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <cstring>

#include "border/border_index.h"
#include "core/cache.h"
#include "core/memory.h"
#include "filter/fixed/columns.h"
#include "filter/fixed/row_sets.h"

namespace ryxcv {

// Two kinds of border that rows have beside those of images. No exported filter takes them.
inline constexpr BorderKind kBorderWrap{2};        // bcd|abcd|abc
inline constexpr BorderKind kBorderMirrorEdge{4};  // cba|abcd|dcb

// What stands beside the rows of an image, worked out once: which pixel of the row, or the constant.
template <class Src>
class RowEnds {
 public:
  Order lastButOne = Order::Wide, last = Order::Wide;  // of a row's outputs

  RowEnds(int width, Border border, Src value) : width_(width), value_(value) {
    for (int k = 0; k < 2; ++k) {
      before_[k] = Index(-1 - k, border);
      behind_[k] = Index(width_ + k, border);
    }
    if (border.kind == BorderKind::Mirror && border.right) lastButOne = Order::BeforeMemory;
    if (border.kind == BorderKind::Mirror && !border.right && width > 20) last = Order::MirroredEnd;
    if (border.kind == kBorderMirrorEdge && !border.right) last = Order::RepeatedEnd;
  }

  // Pixel x of a row, from -2 to width + 1.
  Src Pixel(const Src* row, std::ptrdiff_t x) const {
    const std::ptrdiff_t index = x < 0 ? before_[-1 - x] : x < width_ ? x : behind_[x - width_];
    return index == kBorderConstant ? value_ : row[index];
  }

 private:
  std::ptrdiff_t Index(std::ptrdiff_t x, Border border) const {
    const bool before = x < 0, inMemory = before ? border.left : border.right;
    if (!inMemory && border.kind == kBorderWrap) return (x + 2 * width_) % width_;
    if (!inMemory && border.kind == kBorderMirrorEdge)
      return before ? std::min(-1 - x, width_ - 1) : std::max(2 * width_ - 1 - x, std::ptrdiff_t{0});
    return BorderIndex(x, width_, border.kind, border.left, border.right);
  }

  std::ptrdiff_t width_;
  Src value_;
  std::ptrdiff_t before_[2], behind_[2];
};

// Runs one or several row passes over a row. The results of the second start `length` elements behind those of the
// first. `work` is aligned to 16 bytes.
template <class... Set, class Src, class Work>
void FixedRow(const Src* row, Work* work, std::ptrdiff_t length, int width, const RowEnds<Src>& ends) {
  const auto compute = [=](std::ptrdiff_t x, Order order, auto pixel) {
    const Work results[] = {static_cast<Work>(Set()(pixel, order))...};
    for (std::size_t i = 0; i < sizeof...(Set); ++i) work[x + i * length] = results[i];
  };
  const auto inside = [=](std::ptrdiff_t x) { compute(x, Order::Wide, [=](int i) { return row[x + i]; }); };
  const auto atEnd = [&](std::ptrdiff_t x, Order order) {
    compute(x, order, [&, x](int i) { return ends.Pixel(row, x + i); });
  };

  if (width <= 10) {
    for (int x = 0; x < width; ++x) atEnd(x, Order::Narrow);
    return;
  }
  constexpr int radius = std::max({Set::radius...});
  constexpr int aligned = 16 / sizeof(Work);  // whole vectors are stored from here on
  for (int x = 0; x < radius; ++x) atEnd(x, Order::Wide);
  for (int x = radius; x < aligned; ++x) inside(x);
#pragma GCC ivdep
  for (int x = aligned; x < width - radius; ++x) inside(x);
  if (radius == 2) atEnd(width - 2, ends.lastButOne);
  atEnd(width - 1, ends.last);
}

// A filter, put together from its element types, its column pass and one or two row passes.
template <class Src, class Work, class Dst, class Column, class... Row>
class FixedFilter {
 public:
  // Flattened: a call for each row would drive the constants of the column pass out of the registers.
  [[gnu::flatten]] static void Run(const Src* src, int srcStep, Dst* dst, int dstStep, ImageSize size,
                                   BorderType borderType, Src value, std::uint8_t* buffer) {
    const bool stream = sizeof(Dst) > 1 && ExceedsCache(std::int64_t{size.width} * size.height * 2 * sizeof(Dst));
    const Border border(borderType);
    const RowEnds<Src> ends(size.width, border, value);
    RowEnds<Src> endsInside = ends;
    if (size.height > 1) endsInside.last = Order::Wide;

    // With 16 elements to spare, the rows of wide images don't all compete for the same places of the cache.
    const std::ptrdiff_t length = (std::ptrdiff_t{size.width} + 31) & ~std::ptrdiff_t{15};
    Work* const ring = reinterpret_cast<Work*>(AlignUp(buffer, 32));
    const auto filtered = [=](std::ptrdiff_t y) { return ring + (y + kTaps) % kTaps * kPasses * length; };

    // A row of constants is not filtered but multiplied by the sum of the weights.
    Work* const constant = ring + kTaps * kPasses * length;
    if (border.kind == BorderKind::Constant) {
      Work* row = constant;
      ((std::fill_n(row, size.width, static_cast<Work>(Row::total * value)), row += length), ...);
    }

    std::ptrdiff_t next = border.above ? -kRadius : 0;  // the next row to filter
    const std::ptrdiff_t end = std::ptrdiff_t{size.height} + (border.below ? kRadius : 0);
    for (std::ptrdiff_t y = 0; y < size.height; ++y) {
      for (; next < end && next <= y + kRadius; ++next)
        FixedRow<Row...>(AddBytes(src, next * srcStep), filtered(next), length, size.width,
                         0 <= next && next < size.height ? endsInside : ends);
      Window window;
      for (int i = 0; i < kTaps; ++i) {
        const std::ptrdiff_t row = BorderIndex(y + i - kRadius, size.height, border.kind, border.above, border.below);
        window[i] = row == kBorderConstant ? constant : filtered(row);
      }
      Dst* const out = AddBytes(dst, y * dstStep);
      CombineRow(Column(), {y, size.height, size.width, AddressAsInteger(out) % 16 == 0},
                 [&](int first, int last, auto column) { Combine(window, length, column, out, first, last, stream); });
    }
    if (stream) _mm_sfence();  // other threads see the result before what the caller writes next
  }

 private:
  static constexpr int kRadius = std::max({Row::radius...});
  static constexpr int kTaps = 2 * kRadius + 1;
  static constexpr int kPasses = sizeof...(Row);
  using Window = std::array<const Work*, kTaps>;  // the filtered rows around an output row

  // With `stream`, whole vectors are stored past the cache if their addresses allow it.
  template <class ColumnPass>
  static void Combine(Window rows, std::ptrdiff_t length, ColumnPass column, Dst* out, int first, int last,
                      bool stream) {
    const auto compute = [=](auto load) {
      const auto pass = [=](int p) { return [=](int i) { return load(rows[i + kRadius] + p * length); }; };
      if constexpr (kPasses == 1)
        return column(pass(0));
      else
        return column(pass(0), pass(1));
    };
    if constexpr (sizeof(Dst) == sizeof(Work)) {
      using Vector [[gnu::vector_size(16)]] = Dst;
      constexpr int lanes = 16 / sizeof(Dst);
      if (stream && AddressAsInteger(out + first) % 16 == 0)
        for (; first + lanes <= last; first += lanes) {
          const Vector results = compute([=](const Work* row) {
            Vector elements;
            std::memcpy(&elements, row + first, sizeof(elements));
            return elements;
          });
          _mm_stream_si128(reinterpret_cast<__m128i*>(out + first), reinterpret_cast<__m128i>(results));
        }
    }
#pragma GCC ivdep
    for (int x = first; x < last; ++x) out[x] = static_cast<Dst>(compute([=](const Work* row) { return row[x]; }));
  }
};

}  // namespace ryxcv
