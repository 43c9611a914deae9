/*
 * Predicts the output of the 16-bit row filters bit for bit in scalar code and compares the
 * filters with it. A pixel's products are added as floats in an order that depends on the kernel
 * length and on the pixel's place in the row, because another order may round to another sum. The
 * sum is then scaled, clamped and turned into an integer. Each test hands this prediction to
 * CheckRowFilter as a callback, once for each kernel.
 */
#include <algorithm>
#include <cmath>

#include "pipeline_support.h"

namespace {

struct Kernel {
  std::vector<std::uint16_t> taps;
  int divisor;
};

using Floats = std::vector<float>;

template <class At>
Floats Products(const At& at, const Kernel& kernel) {
  Floats p;
  for (std::size_t i = 0; i < kernel.taps.size(); ++i)
    p.push_back(static_cast<float>(at.elements[i]) * static_cast<float>(kernel.taps[i]));
  return p;
}

// Needs at least one product, since the sum starts at p[0].
float InOrder(const Floats& p) {
  float sum = p[0];
  for (std::size_t i = 1; i < p.size(); ++i) sum += p[i];
  return sum;
}

// The products of whole blocks of N in N sums, and then the others.
template <int N>
float InLanes(const Floats& p) {
  float lanes[N] = {};
  std::size_t i = 0;
  for (; i + N <= p.size(); i += N)
    for (int lane = 0; lane < N; ++lane) lanes[lane] += p[i + lane];
  // Folds the upper four sums onto the lower four, so that eight lanes end in the same addition as
  // four.
  if (N == 8)
    for (int lane = 0; lane < 4; ++lane) lanes[lane] += lanes[lane + N / 2];
  float sum = (lanes[0] + lanes[2]) + (lanes[1] + lanes[3]);
  for (; i < p.size(); ++i) sum += p[i];
  return sum;
}

float InSixes(const Floats& p) {
  float sum = 0;
  std::size_t i = 0;
  // The strict comparison leaves one to six products for the loop below: 12 products make one
  // group and six single additions.
  for (; i + 6 < p.size(); i += 6) sum += InOrder(Floats(p.begin() + i, p.begin() + i + 6));
  for (; i < p.size(); ++i) sum += p[i];
  return sum;
}

std::uint16_t Scaled(float sum, const Kernel& kernel, bool truncated = false) {
  // Multiplying by the rounded reciprocal can differ from a division in the last bit. Taps and
  // pixels are unsigned, so the clamp is needed at the upper end only.
  const float value = std::min(sum * (1.0f / static_cast<float>(kernel.divisor)), 65535.0f);
  return static_cast<std::uint16_t>(truncated ? std::trunc(value) : std::nearbyint(value));
}

template <class At>
std::uint16_t OneChannel(const At& at, const Kernel& kernel) {
  const Floats p = Products(at, kernel);
  const int size = static_cast<int>(p.size()), count = at.width - size + 1, x = at.x - at.anchor;
  const bool inner = x >= 0 && x < count;
  if (size == 5 && inner && x < count / 4 * 4) return Scaled((p[2] + p[3]) + (p[4] + (p[0] + p[1])), kernel);
  if (size == 3 || size == 5) return Scaled(InOrder(p), kernel);
  if (!inner) return Scaled(InOrder(p), kernel, true);
  // Of 17 inner pixels the first 16 take this path, of 16 only the first 8.
  if (count > 8 && x < (count - 1) / 8 * 8) return Scaled(InSixes(p), kernel);
  return Scaled(size < 8 ? InOrder(p) : InLanes<8>(p), kernel);
}

template <class At>
std::uint16_t ThreeChannels(const At& at, const Kernel& kernel) {
  const Floats p = Products(at, kernel);
  const int size = static_cast<int>(p.size()), last = at.width - size, x = at.x - at.anchor;
  // Ends at the first inner pixel whose result address is a multiple of 16, or behind the last
  // inner pixel if there is none.
  int first = 0;
  while (first <= last && reinterpret_cast<std::uintptr_t>(at.result + 3 * (at.anchor + first)) % 16 != 0) ++first;
  // Grows in whole steps of four pixels: from first = 0 and last = 10 it stops at 8.
  int end = first;
  while (end < last - 3) end += 4;
  const bool body = x >= first && x < end;
  return Scaled(size == 3 || size == 5 || size < 4 || body ? InOrder(p) : InLanes<4>(p), kernel);
}

const Kernel kKernels[] = {
    {{1, 1, 1}, 2},
    {{65535, 30011, 60013}, 130003},
    {{1, 4, 6, 4, 1}, 16},
    {{601, 407, 1009, 211, 503}, 2731},
    {{50021, 30011, 60013, 65535, 40009}, 200003},
    {{65535}, 65535},
    {{1, 1, 1, 1}, 3},
    {{50021, 30011, 60013, 65535}, 180001},
    {{1, 6, 15, 20, 15, 6, 1}, 64},
    {{65535, 65535, 65535, 65535, 65535, 65535}, 1},
    {{50021, 30011, 60013, 65535, 40009, 101, 20011, 30029, 44017}, 340007},
    // Many quotients end in about .5, so that the last bit of a sum decides.
    {std::vector<std::uint16_t>(9, 50021), 10 * 50021},
    {std::vector<std::uint16_t>(15, 50021), 16 * 50021},
};

TEST(Rows16u, OneChannel) {
  for (const Kernel& kernel : kKernels)
    CheckRowFilter<1>(ryxiFilterRowBorderPipeline_16u_C1R, ryxiFilterRowBorderPipelineGetBufferSize_16u_C1R,
                      kernel.taps, kernel.divisor, [&](const auto& at) { return OneChannel(at, kernel); });
}

TEST(Rows16u, ThreeChannels) {
  for (const Kernel& kernel : kKernels)
    CheckRowFilter<3>(ryxiFilterRowBorderPipeline_16u_C3R, ryxiFilterRowBorderPipelineGetBufferSize_16u_C3R,
                      kernel.taps, kernel.divisor, [&](const auto& at) { return ThreeChannels(at, kernel); });
}

}  // namespace
