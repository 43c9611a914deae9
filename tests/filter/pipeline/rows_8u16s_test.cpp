/*
 * Predicts the row filters from 8-bit pixels to signed 16-bit results and compares them with the
 * prediction. The products are summed exactly in integers, so the order of addition plays no part.
 * The sum is scaled and clamped as a float, and the pixel's place in the row then decides whether
 * it is rounded or truncated.
 */
#include <algorithm>
#include <cmath>

#include "pipeline_support.h"

namespace {

// The exact sum, times the reciprocal of the divisor.
template <class At>
float Scaled(const At& at, const std::vector<std::int16_t>& taps, int divisor) {
  // 600 taps of 32767 on bytes of 255 reach 5013351000, more than 32 bits can hold.
  std::int64_t sum = 0;
  for (std::size_t i = 0; i < taps.size(); ++i) sum += std::int64_t{taps[i]} * at.elements[i];
  return static_cast<float>(sum) * (1.0f / static_cast<float>(divisor));
}

struct Kernel {
  std::vector<std::int16_t> taps;
  int divisor;
};

const Kernel kKernels[] = {
    {{1, 2, 1}, 1},
    {{-1, 0, 1}, 2},
    {{1, 1, 1}, 3},
    {{32767, 32767, 32767}, 1},
    {{-32768, -32768, -32768}, -1},
    {{3, 7, 30000}, 41},
    {{127, 1, 0}, 1024},
    {{1, 4, 6, 4, 1}, 1},
    {{1, 4, 6, 4, 1}, 16},
    {{-127, 0, 0, 0, 1}, 128},
    {{-32768, 5, 32767, -9, 1}, 7},
    {{1}, 2},
    {{5, -3}, -2},
    {{1, 6, 15, 20, 15, 6, 1}, 1},
    {{-700, 6, 15, 20, 1500, 6, 1, 9}, 77},
    {std::vector<std::int16_t>(600, 32767), 1},
};

float Saturated(float value) { return std::clamp(value, -32768.0f, 32767.0f); }

TEST(Rows8u16s, OneChannel) {
  for (const auto& [taps, divisor] : kKernels)
    CheckRowFilter<1>(ryxiFilterRowBorderPipeline_8u16s_C1R, ryxiFilterRowBorderPipelineGetBufferSize_8u16s_C1R, taps,
                      divisor, [&](const auto& at) {
                        // Clamping comes before rounding, so that the final value stays within 16
                        // bits.
                        const float value = Saturated(Scaled(at, taps, divisor));
                        const int first = at.x - at.anchor;
                        const bool inner = first >= 0 && first + static_cast<int>(taps.size()) <= at.width;
                        // A sum of 8 divided by 3 gives 3 where the window lies inside the row and
                        // 2 where it reaches beyond an end.
                        return inner ? std::nearbyint(value) : std::trunc(value);
                      });
}

TEST(Rows8u16s, ThreeChannels) {
  for (const auto& [taps, divisor] : kKernels)
    CheckRowFilter<3>(ryxiFilterRowBorderPipeline_8u16s_C3R, ryxiFilterRowBorderPipelineGetBufferSize_8u16s_C3R, taps,
                      divisor, [&](const auto& at) {
                        const float value = Saturated(Scaled(at, taps, divisor));
                        const int size = static_cast<int>(taps.size()), count = at.width - size + 1;
                        const int first = at.x - at.anchor;
                        // For other lengths the inner pixels left over from groups of four are
                        // truncated too: of 10, the last two.
                        const bool inner = first >= 0 && first < (size == 3 || size == 5 ? count : count & ~3);
                        return inner ? std::nearbyint(value) : std::trunc(value);
                      });
}

}  // namespace
