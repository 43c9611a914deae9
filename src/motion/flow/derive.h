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

template <class T>
using WindowPixel = std::conditional_t<std::is_same_v<T, std::uint8_t>, std::int16_t, float>;

template <class Pixel>
struct Derivatives {
  Pixel *dx, *dy;
  std::ptrdiff_t step;

  Derivatives At(std::ptrdiff_t x, std::ptrdiff_t y) const {
    return {AddBytes(dx, y * step) + x, AddBytes(dy, y * step) + x, step};
  }
};

// --- Of a window. src[0] is the upper left neighbour of the first pixel. ---

inline void PatchDerivScharr(const std::int16_t* src, std::ptrdiff_t srcStep, const Derivatives<std::int16_t>& out,
                             int width, int height) {
  constexpr std::array<std::int16_t, 6> kTaps = {-3, 3, -10, 10, -3, 3};
  for (std::ptrdiff_t y = 0; y < height; ++y) {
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
  constexpr float kSide = 0.09375f, kMiddle = 0.3125f;
  for (std::ptrdiff_t y = 0; y < height; ++y) {
    const float *const above = AddBytes(src, y * srcStep), *const row = AddBytes(above, srcStep),
                       *const below = AddBytes(row, srcStep);
    const float* const pixels[] = {above, above + 1, above + 2, row, row + 2, below, below + 1, below + 2};
    InEights(width, [&](std::ptrdiff_t begin, std::ptrdiff_t end) {
      WriteOutputs<Rounding::Nearest>(pixels, AddBytes(out.dx, y * out.step), begin, end, [=](auto p) {
        return ((p(2) - p(0)) * kSide + (p(4) - p(3)) * kMiddle) + (p(7) - p(5)) * kSide;
      });
      WriteOutputs<Rounding::Nearest>(pixels, AddBytes(out.dy, y * out.step), begin, end, [=](auto p) {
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
  float* floats;  // words are differentiated as floats
  std::uint8_t* buffer;

  // For levels of up to this size.
  LevelAreas(ImageSize largest, Scratch& scratch) {
    using Pixel = WindowPixel<T>;
    const std::int64_t row = RoundUp(ByteCount(largest.width), 4).value(), pixels = row * largest.height;
    derivatives = {scratch.Take<Pixel>(pixels), scratch.Take<Pixel>(pixels),
                   static_cast<std::ptrdiff_t>(row * sizeof(Pixel))};
    floats = scratch.Take<float>(std::is_same_v<T, std::uint16_t> ? pixels : 0);
    int bufferSize = 0;
    DerivScharrGetBufferSize(largest.width, largest.height, MaskSize3x3, sizeof(T) == 1 ? DataType8u : DataType32f,
                             sizeof(T) == 1 ? DataType16s : DataType32f, 1, &bufferSize);
    buffer = scratch.Take<std::uint8_t>(bufferSize);
  }
};

inline void DeriveLevel(const std::uint8_t* level, int levelStep, ImageSize size,
                        const LevelAreas<std::uint8_t>& areas) {
  const auto [width, height] = size;
  const int step = static_cast<int>(areas.derivatives.step);
  const auto derive = [&](auto filter, std::int16_t* result) {
    filter(level, levelStep, result, step, width, height, MaskSize3x3, BorderReplicate, 0, areas.buffer);
    MulConstImage16sSfs(result, step, 4, result, step, width, height, 0);
  };
  derive(DerivScharrVertBorder_8u16s, areas.derivatives.dx);
  derive(DerivScharrHorizBorder_8u16s, areas.derivatives.dy);
}

// Words are divided before they are differentiated, floats after that.
template <class T>
void DeriveLevel(const T* level, int levelStep, ImageSize size, const LevelAreas<T>& areas) {
  constexpr bool words = std::is_same_v<T, std::uint16_t>;
  const auto [width, height] = size;
  const int step = static_cast<int>(areas.derivatives.step);
  const auto divide = [&](float* image) { MulConstImage32f(image, step, 0.03125f, image, step, width, height); };
  if constexpr (words) {
    ConvertImage16u32f(level, levelStep, areas.floats, step, width, height);
    divide(areas.floats);
  }
  const auto derive = [&](auto filter, float* result) {
    if constexpr (words) {
      filter(areas.floats, step, result, step, width, height, MaskSize3x3, BorderReplicate, 0, areas.buffer);
    } else {
      filter(level, levelStep, result, step, width, height, MaskSize3x3, BorderReplicate, 0, areas.buffer);
      divide(result);
    }
  };
  derive(DerivScharrVertBorder_32f, areas.derivatives.dx);
  derive(DerivScharrHorizBorder_32f, areas.derivatives.dy);
}

}  // namespace ryxcv
