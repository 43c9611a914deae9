// Pixels between pixels. A position a quarter of the way to the next column and half of the way to the next row takes
// from its neighbours
//
//   0.375  0.125
//   0.375  0.125
//
// Beyond an edge, where the image goes on with its last row or column, only two neighbours differ, or none: the taps of
// a Blend then are 0.75 and 0.25, or 0.5 and 0.5, or 1.
//
// Bytes that become integers are added in fixed point, all others as floats.
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <numeric>
#include <type_traits>

#include "core/memory.h"
#include "core/saturate.h"
#include "filter/integer_sums.h"
#include "filter/write_outputs.h"

namespace ryxcv {

// Where the neighbours of a row of positions start. They and their taps go column by column: top left, bottom left, top
// right, bottom right.
template <int kColumns, class S, std::size_t kRows>
std::array<const S*, kRows * kColumns> Neighbours(const std::array<const S*, kRows>& lines) {
  std::array<const S*, kRows * kColumns> neighbours;
  for (std::size_t i = 0; i < kRows * kColumns; ++i) neighbours[i] = lines[i % kRows] + i / kRows;
  return neighbours;
}

// --- Floats ---

template <int kRows, int kColumns>
struct FloatBlend {
  std::array<float, kRows * kColumns> taps;
  float upper = 1;  // what the upper row is multiplied by at last

  template <Rounding kRounding, class S, class D>
  void Write(const std::array<const S*, kRows>& lines, D* dst, std::ptrdiff_t n) const {
    const auto neighbours = Neighbours<kColumns>(lines);
    InEights(n, [&](std::ptrdiff_t begin, std::ptrdiff_t end) {
      WriteOutputs<kRounding>(neighbours, dst, begin, end, [blend = *this](auto pixel) {
        const auto row = [&](int i) {
          if constexpr (kColumns == 1)
            return pixel(i) * blend.taps[i];
          else
            return pixel(i) * blend.taps[i] + pixel(i + kRows) * blend.taps[i + kRows];
        };
        if constexpr (kRows == 1)
          return row(0);
        else
          return row(0) * blend.upper + row(1);
      });
    });
  }
};

struct FloatWeights {
  float across[2], down[2];  // of the left and the right column, of the upper and the lower row

  FloatWeights(float fx, float fy, int /*scaleFactor*/ = 0) : across{1 - fx, fx}, down{1 - fy, fy} {}

  template <int kRows, int kColumns>
  FloatBlend<kRows, kColumns> Blend() const {
    FloatBlend<kRows, kColumns> blend;
    for (int i = 0; i < kRows * kColumns; ++i)
      blend.taps[i] = (kColumns == 1 ? 1 : across[i / kRows]) * (kRows == 1 ? 1 : down[i % kRows]);
    return blend;
  }
  // The same but for rounding: the upper row takes the taps of the lower one, and is scaled.
  FloatBlend<2, 2> BlendByRatio() const {
    const float left = across[0] * down[1], right = across[1] * down[1];
    return {{left, left, right, right}, down[0] / down[1]};
  }
};

// --- Bytes in fixed point: 1 is 16384. Sums are multiplied by 2^-scaleFactor, and rounded half up. ---

template <class D>
void StoreShifted(EightIntegers sums, int shift, D* p) {
  const __m128i half = _mm_set1_epi32(1 << (shift - 1));
  StoreEight(_mm_srai_epi32(_mm_add_epi32(sums.low, half), shift),
             _mm_srai_epi32(_mm_add_epi32(sums.high, half), shift), p);
}
template <class D>
void StoreShifted(std::int32_t sum, int shift, D* p) {
  *p = Saturate<D>((sum + (1 << (shift - 1))) >> shift);
}

template <int kRows, int kColumns>
struct FixedBlend {
  std::array<std::int16_t, kRows * kColumns> taps;
  int shift;

  template <Rounding, class S, class D>
  void Write(const std::array<const S*, kRows>& lines, D* dst, std::ptrdiff_t n) const {
    const auto neighbours = Neighbours<kColumns>(lines);
    InEights(n, [&](std::ptrdiff_t begin, std::ptrdiff_t end) {
      ForIntegerSums(neighbours, taps, kRows * kColumns, begin, end,
                     [&](auto sums, std::ptrdiff_t x) { StoreShifted(sums, shift, dst + x); });
    });
  }
};

struct FixedWeights {
  int across[2], down[2], shift;

  FixedWeights(float fx, float fy, int scaleFactor) : shift(14 + std::clamp(scaleFactor, -13, 17)) {
    across[1] = static_cast<int>(fx * 16384 + 0.5f);
    across[0] = 16384 - across[1];
    down[1] = static_cast<int>(fy * 16384 + 0.5f);
    down[0] = 16384 - down[1];
  }

  template <int kRows, int kColumns>
  FixedBlend<kRows, kColumns> Blend() const {
    FixedBlend<kRows, kColumns> blend = {{}, shift};
    auto& taps = blend.taps;
    if constexpr (kRows == 2 && kColumns == 2) {
      // Each is one more than its product, rounded down. The first of the largest makes up for that.
      for (int i = 0; i < 4; ++i) taps[i] = static_cast<std::int16_t>((across[i / 2] * down[i % 2] >> 14) + 1);
      *std::max_element(taps.begin(), taps.end()) -= std::accumulate(taps.begin(), taps.end(), -16384);
    } else {
      for (int i = 0; i < kRows * kColumns; ++i) taps[i] = kColumns == 2 ? across[i] : kRows == 2 ? down[i] : 16384;
    }
    return blend;
  }
};

// --- Windows ---

template <class S, class D>
using BilinearWeights =
    std::conditional_t<std::is_same_v<S, std::uint8_t> && std::is_integral_v<D>, FixedWeights, FloatWeights>;

// Blends the pixels from src[0] on with those right of them and below. The rows take the blends in turn.
template <class S, class D, class Blend, std::size_t kCount>
[[gnu::flatten]] void BlendRows(const S* src, std::ptrdiff_t srcStep, D* dst, std::ptrdiff_t dstStep, int width,
                                int height, const std::array<Blend, kCount>& blends) {
  const std::array<Blend, kCount> taps = blends;  // no result can change these
  for (std::ptrdiff_t y = 0; y < height; ++y) {
    const S* const row = AddBytes(src, y * srcStep);
    taps[y % kCount].template Write<Rounding::Nearest>(std::array{row, AddBytes(row, srcStep)},
                                                       AddBytes(dst, y * dstStep), width);
  }
}

enum class Sampling { Plain, Trimmed };  // Trimmed: for CopyTrimmed in window.h

// Writes what lies at the fractions behind src[0] and the pixels right of it and below. Reads one column and one row
// more than that.
//
// Results of floats depend on how their rows are made. In pairs, the second takes its upper half from the first, at the
// ratio of the rows' weights. A least fraction keeps that finite.
template <Sampling kSampling = Sampling::Plain, class S, class D>
void SampleWindow(const S* src, std::ptrdiff_t srcStep, D* dst, std::ptrdiff_t dstStep, int width, int height, float fx,
                  float fy, int scaleFactor = 0) {
  if constexpr (std::is_same_v<D, float>) {
    constexpr bool kFromFloats = std::is_same_v<S, float>, kTrimmed = kSampling == Sampling::Trimmed;
    const FloatWeights weights(kTrimmed ? fx : std::max(fx, 1e-6f), std::max(fy, kFromFloats ? 1e-6f : 1e-9f));
    const auto blend = weights.Blend<2, 2>();
    const bool inPairs = kFromFloats ? width <= 64 && height <= 64 : kTrimmed || width >= 129 || height >= 4;
    BlendRows(src, srcStep, dst, dstStep, width, height, std::array{blend, inPairs ? weights.BlendByRatio() : blend});
  } else {
    const BilinearWeights<S, D> weights(fx, fy, scaleFactor);
    BlendRows(src, srcStep, dst, dstStep, width, height, std::array{weights.template Blend<2, 2>()});
  }
}

}  // namespace ryxcv
