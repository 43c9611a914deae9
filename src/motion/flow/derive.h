// The derivatives that the optical flow needs: by how much an image grows from each column and row to the next. These
// are Scharr's sums, divided by 32.
//
// For bytes, windows and derivatives are integers that hold 128 times their values. For all others they are floats.
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "core/scratch.h"
#include "features/derivative/derivative.h"
#include "filter/integer_sums.h"
#include "filter/write_outputs.h"
#include "motion/flow/multiply_images.h"

namespace ryxcv {

// Bytes fit at this scale, since 255 * 128 = 32640 is still below 32767. A larger scale would
// overflow.
template <class T>
using WindowPixel = std::conditional_t<std::is_same_v<T, std::uint8_t>, std::int16_t, float>;

// Two images of the same layout, with one step in bytes for both. It does not own them.
template <class Pixel>
struct Derivatives {
  Pixel *dx, *dy;
  std::ptrdiff_t step;

  // Moves both images together: x counts pixels, y counts rows. Neither is checked against a size.
  Derivatives At(std::ptrdiff_t x, std::ptrdiff_t y) const {
    return {AddBytes(dx, y * step) + x, AddBytes(dy, y * step) + x, step};
  }
};

// --- Of a window. src[0] is the upper left neighbour of the first pixel. ---

inline void PatchDerivScharr(const std::int16_t* src, std::ptrdiff_t srcStep, const Derivatives<std::int16_t>& out,
                             int width, int height) {
  // The taps pair up with the pointers below, first the pixel to subtract and then the one to add.
  // In a window that grows by 128 per column, the pixels of a pair differ by 256; 256 * (3 + 10 +
  // 3) / 32 = 128, which stands for a growth of 1.
  constexpr std::array<std::int16_t, 6> kTaps = {-3, 3, -10, 10, -3, 3};
  for (std::ptrdiff_t y = 0; y < height; ++y) {
    // The first result belongs to row[1], as src begins one row above and one column left of it.
    // So width + 2 columns and height + 2 rows are read.
    const std::int16_t *const above = AddBytes(src, y * srcStep), *const row = AddBytes(above, srcStep),
                              *const below = AddBytes(row, srcStep);
    const std::int16_t* const acrossColumns[] = {above, above + 2, row, row + 2, below, below + 2};
    const std::int16_t* const acrossRows[] = {above, below, above + 1, below + 1, above + 2, below + 2};
    InEights(width, [&](std::ptrdiff_t begin, std::ptrdiff_t end) {
      WriteIntegerSums(acrossColumns, kTaps, AddBytes(out.dx, y * out.step), begin, end, 0.03125f);
      WriteIntegerSums(acrossRows, kTaps, AddBytes(out.dy, y * out.step), begin, end, 0.03125f);
    });
  }
}

inline void PatchDerivScharr(const float* src, std::ptrdiff_t srcStep, const Derivatives<float>& out, int width,
                             int height) {
  // 3/32 and 10/32: the division by 32 is already part of the weights.
  constexpr float kSide = 0.09375f, kMiddle = 0.3125f;
  for (std::ptrdiff_t y = 0; y < height; ++y) {
    const float *const above = AddBytes(src, y * srcStep), *const row = AddBytes(above, srcStep),
                       *const below = AddBytes(row, srcStep);
    // The pixel in the middle is left out, for it has no weight in either derivative. Indices 0 to
    // 2 are above, 3 and 4 left and right, 5 to 7 below.
    const float* const pixels[] = {above, above + 1, above + 2, row, row + 2, below, below + 1, below + 2};
    InEights(width, [&](std::ptrdiff_t begin, std::ptrdiff_t end) {
      WriteOutputs<Rounding::Nearest>(pixels, AddBytes(out.dx, y * out.step), begin, end, [=](auto p) {
        // The grouping settles how floats are rounded; another order of the additions can change
        // the last bits.
        return ((p(2) - p(0)) * kSide + (p(4) - p(3)) * kMiddle) + (p(7) - p(5)) * kSide;
      });
      WriteOutputs<Rounding::Nearest>(pixels, AddBytes(out.dy, y * out.step), begin, end, [=](auto p) {
        // Smooths a row of three pixels from index i on, so 5 stands for the row below and 0 for
        // the one above.
        const auto smooth = [&](int i) { return (p(i + 1) * kMiddle + p(i) * kSide) + p(i + 2) * kSide; };
        return smooth(5) - smooth(0);
      });
    });
  }
}

// --- Of a whole level, beyond whose edges its outermost pixels go on ---

template <class T>
struct LevelAreas {
  Derivatives<WindowPixel<T>> derivatives;
  // Stays without room for the other types, and has the same step as the derivatives, which are
  // floats for words as well.
  float* floats;  // words are differentiated as floats
  std::uint8_t* buffer;

  // For levels of up to this size.
  LevelAreas(ImageSize largest, Scratch& scratch) {
    using Pixel = WindowPixel<T>;
    // Widened before multiplying: 65536 * 65536 pixels would overflow an int.
    const std::int64_t pixels = std::int64_t{largest.width} * largest.height;
    // The step follows from the largest width and is kept for smaller levels, so their rows lie
    // further apart than they need to.
    derivatives = {scratch.Take<Pixel>(pixels), scratch.Take<Pixel>(pixels),
                   static_cast<std::ptrdiff_t>(largest.width * sizeof(Pixel))};
    floats = scratch.Take<float>(std::is_same_v<T, std::uint16_t> ? pixels : 0);
    int bufferSize = 0;
    DerivScharrGetBufferSize(largest.width, largest.height, MaskSize3x3, sizeof(T) == 1 ? DataType8u : DataType32f,
                             sizeof(T) == 1 ? DataType16s : DataType32f, 1, &bufferSize);
    buffer = scratch.Take<std::uint8_t>(bufferSize);
  }
};

// Fills areas.derivatives for one level, which must not be larger than the size the areas were
// made for.
template <class T>
void DeriveLevel(const T* level, int levelStep, ImageSize size, const LevelAreas<T>& areas) {
  const int width = size.width, height = size.height, step = static_cast<int>(areas.derivatives.step);
  auto *const dx = areas.derivatives.dx, *const dy = areas.derivatives.dy;
  // Both directions run one after the other, so they can share a buffer. The function across
  // columns fills dx, the one across rows dy.
  const auto derive = [&](const auto* image, int imageStep, auto acrossColumns, auto acrossRows) {
    acrossColumns(image, imageStep, dx, step, width, height, MaskSize3x3, BorderReplicate, 0, areas.buffer);
    acrossRows(image, imageStep, dy, step, width, height, MaskSize3x3, BorderReplicate, 0, areas.buffer);
  };
  if constexpr (std::is_same_v<T, std::uint8_t>) {
    derive(level, levelStep, DerivScharrVertBorder_8u16s, DerivScharrHorizBorder_8u16s);
    // The sums are 32 times the derivative, so times 4 they are 128 times it, the scale of the
    // windows. The largest, 255 * 16 * 4 = 16320, fits 16 bits, and nothing has to be rounded.
    for (std::int16_t* const image : {dx, dy}) MulConstImage16sSfs(image, step, 4, image, step, width, height, 0);
  } else if constexpr (std::is_same_v<T, std::uint16_t>) {
    ConvertImage16u32f(level, levelStep, areas.floats, step, width, height);
    // Words are divided by 32 before they are differentiated, in place. As this is a power of two,
    // it loses no precision.
    MulConstImage32f(areas.floats, step, 0.03125f, areas.floats, step, width, height);
    derive(areas.floats, step, DerivScharrVertBorder_32f, DerivScharrHorizBorder_32f);
  } else {
    derive(level, levelStep, DerivScharrVertBorder_32f, DerivScharrHorizBorder_32f);
    // The level belongs to the caller and is const, so here the results are scaled instead of the
    // source.
    for (float* const image : {dx, dy}) MulConstImage32f(image, step, 0.03125f, image, step, width, height);
  }
}

}  // namespace ryxcv
