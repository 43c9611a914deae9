/*
 * Checks the column filters from signed 16-bit elements to signed and unsigned 8-bit and signed
 * 16-bit results. CheckColumnFilter runs a filter and hands every element of the result to
 * Expected, which recomputes it in float. The order of the additions and the way of rounding are
 * part of the expected value, and they depend on the kernel size, the row, the alignment and
 * whether the element belongs to a full group or to the rest of the row.
 */
#include <algorithm>
#include <cmath>

#include "pipeline_support.h"

namespace {

bool Aligned(const void* p) { return reinterpret_cast<std::uintptr_t>(p) % 16 == 0; }

template <class Result>
float Expected(const FilteredElement<std::int16_t, Result>& at, const std::vector<std::int16_t>& taps, int divisor) {
  constexpr float kLow = std::numeric_limits<Result>::min(), kHigh = std::numeric_limits<Result>::max();
  const std::size_t size = taps.size();
  const float reciprocal = 1.0f / static_cast<float>(divisor);

  // Elements up to the last full group are computed differently from the rest. With three taps and
  // 23 elements, row 0 has groups up to element 20, later rows up to 16.
  int group = 16;
  if (size == 3) group = at.y == 0 ? 4 : 8;
  if (size == 5)
    group = std::all_of(at.rows.begin(), at.rows.end(), Aligned) && (sizeof(Result) == 1 || Aligned(at.result)) ? 8 : 4;
  const bool grouped = at.x < at.width - at.width % group;

  // The rest of a row is summed first, multiplied by the reciprocal once and truncated, except for
  // unsigned 8-bit results. With tap 1 and divisor 2, an element of 3 gives 1 here but 2 in a
  // group.
  if (!grouped && !std::is_same_v<Result, std::uint8_t>) {
    float sum = static_cast<float>(at.elements[0] * taps[0]);
    for (std::size_t i = 1; i < size; ++i) sum += static_cast<float>(at.elements[i] * taps[i]);
    return std::trunc(std::clamp(sum * reciprocal, kLow, kHigh));
  }
  std::vector<float> weights, p;
  for (std::size_t i = 0; i < size; ++i) {
    weights.push_back(static_cast<float>(taps[i]) * reciprocal);
    p.push_back(static_cast<float>(at.elements[i]) * weights[i]);
  }
  // Float additions are not associative, so the brackets matter. The symmetric form adds the outer
  // elements as integers, which is exact, and applies from the second row on.
  float sum = p[0];
  if (size == 5)
    sum = ((p[0] + p[1]) + p[4]) + (p[2] + p[3]);
  else if (size == 3 && taps[0] == taps[2] && at.y > 0 && grouped)
    sum = p[1] + static_cast<float>(at.elements[0] + at.elements[2]) * weights[0];
  else
    for (std::size_t i = 1; i < size; ++i) sum += p[i];
  // Clamping comes before rounding, so the value fits Result when it is stored.
  return std::nearbyint(std::clamp(sum, kLow, kHigh));
}

struct Kernel {
  std::vector<std::int16_t> taps;
  int divisor;
};

// Sizes 3 and 5 have their own rules in Expected; the others share one. With divisor 1 << 30 the
// sum is at most 32768 * 512 / 2^30 = 1/64, so all results are 0.
const Kernel kKernels[] = {
    {{1, 2, 1}, 4},
    {{1, 1, 1}, 768},
    {{30000, 7, 30000}, 300000},
    {{-32768, 999, 3}, -4096},
    {{1, 4, 6, 4, 1}, 16},
    {{0, 0, 512, 0, 0}, 1 << 30},
    {{0, 1, 512, 0, 0}, 256},
    {{601, -407, 1009, 211, 503}, 2048},
    {{30000, 0, 5, 7, -30000}, 30001},
    {{30000, 4321, 5, 7777, -30000}, 32768},
    {{1}, 2},
    {{3, -5}, 7},
    {{1, 6, 15, 20, 15, 6, 1}, 4096},
    {{1, -600, 15, 20, 15, 6, 1, 700}, 9999},
    {{9, -600, 15, 20, 15, 6, 1, 700, -8}, 9999},
    {std::vector<std::int16_t>(40, -3), 555},
};

// Result is deduced from the filter and reaches Expected through the element, where it selects the
// limits and the rounding.
template <int kChannels, class Result, class... Rest>
void Check(Status(RYXCV_CALL* filter)(const std::int16_t* const*, Result*, Rest...), BufferSizeQuery bufferSize,
           const Kernel& kernel) {
  CheckColumnFilter<kChannels>(filter, bufferSize, kernel.taps, kernel.divisor,
                               [&](const auto& at) { return Expected(at, kernel.taps, kernel.divisor); });
}

TEST(Columns16s, OneChannel) {
  for (const Kernel& kernel : kKernels) {
    Check<1>(ryxiFilterColumnPipeline_16s8s_C1R, ryxiFilterColumnPipelineGetBufferSize_16s8s_C1R, kernel);
    Check<1>(ryxiFilterColumnPipeline_16s8u_C1R, ryxiFilterColumnPipelineGetBufferSize_16s8u_C1R, kernel);
    Check<1>(ryxiFilterColumnPipeline_16s_C1R, ryxiFilterColumnPipelineGetBufferSize_16s_C1R, kernel);
  }
}

// Expected sees three times the image width: 5 pixels are 15 elements, of which 8 are grouped in
// the rows after the first.
TEST(Columns16s, ThreeChannels) {
  const Kernel kernel = {{300, 2, 1}, 1000};
  Check<3>(ryxiFilterColumnPipeline_16s8s_C3R, ryxiFilterColumnPipelineGetBufferSize_16s8s_C3R, kernel);
  Check<3>(ryxiFilterColumnPipeline_16s8u_C3R, ryxiFilterColumnPipelineGetBufferSize_16s8u_C3R, kernel);
  Check<3>(ryxiFilterColumnPipeline_16s_C3R, ryxiFilterColumnPipelineGetBufferSize_16s_C3R, kernel);
}

}  // namespace
