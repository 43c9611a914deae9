/*
 * Checks the row filters from signed 16-bit elements to signed 16-bit results, with one and with
 * three channels. For each element Products prepares the float terms, and OneChannel or
 * ThreeChannels adds them in the order expected at that position. The order, and whether the
 * result is truncated or rounded to nearest, depends on the distance from the ends of the row, the
 * kernel size and the values of the taps, and for three channels also on the address of the taps.
 */
#include <algorithm>
#include <cmath>

#include "pipeline_support.h"

namespace {

struct Kernel {
  std::vector<std::int16_t> taps;
  int divisor;
};

using Floats = std::vector<float>;

// Adds strictly from left to right and needs at least one term.
float InOrder(const Floats& p) {
  float sum = p[0];
  for (std::size_t i = 1; i < p.size(); ++i) sum += p[i];
  return sum;
}

// The clamp has to come first, since converting a float that does not fit the integer type is
// undefined.
std::int16_t Truncated(float value) { return static_cast<std::int16_t>(std::clamp(value, -32768.0f, 32767.0f)); }
std::int16_t Nearest(float value) {
  return static_cast<std::int16_t>(std::nearbyint(std::clamp(value, -32768.0f, 32767.0f)));
}

// What tap i meets times tap i (p), and times the tap that is divided first (q).
struct Products {
  template <class At>
  Products(const At& at, const Kernel& kernel) : reciprocal(1.0f / static_cast<float>(kernel.divisor)) {
    for (std::size_t i = 0; i < kernel.taps.size(); ++i) {
      s.push_back(at.elements[i]);
      p.push_back(s[i] * kernel.taps[i]);
      w.push_back(kernel.taps[i] * reciprocal);
      q.push_back(s[i] * w[i]);
    }
  }
  // The structured bindings below take these fields by position, as r, s, w, p, q. Reordering the
  // four vectors would still compile but swap their meaning.
  float reciprocal;
  Floats s, w, p, q;
};

template <class At>
std::int16_t OneChannel(const At& at, const Kernel& kernel) {
  const std::vector<std::int16_t>& taps = kernel.taps;
  const auto [r, s, w, p, q] = Products(at, kernel);
  // x is where the first tap lies, and count is the number of places where all taps fit: 16 for
  // width 20 and five taps.
  const int size = static_cast<int>(taps.size()), count = at.width - size + 1, x = at.x - at.anchor;
  const bool inner = x >= 0 && x < count, few = size == 3 || size == 5;
  std::int64_t magnitudes = 0, sum = 0;
  for (int i = 0; i < size; ++i) {
    magnitudes += std::abs(taps[i]);
    sum += std::int64_t{taps[i]} * at.elements[i];
  }

  if (few) {
    if (!inner) return Truncated(InOrder(p) * r);
    // Up to this limit the sum is taken exactly and rounded to float once. Taps {32767, -32767, 0}
    // just reach it, {32767, 2, 32767} exceed it by 2.
    if (magnitudes <= 65534) return Nearest(static_cast<float>(sum) * r);
    // With count 15 the grouped elements are those with x below 8; with count 8, below 4.
    const bool grouped = count >= 8 && x < (count - 4) / 4 * 4;
    const bool symmetric = taps[0] == taps[size - 1] && taps[1] == taps[size - 2];
    if (size == 3)
      return Nearest(!grouped ? InOrder(q) : symmetric ? (s[0] + s[2]) * w[0] + q[1] : (q[0] + q[2]) + q[1]);
    return Nearest(!grouped    ? (q[3] + q[2]) + ((q[0] + q[1]) + q[4])
                   : symmetric ? (s[0] + s[4]) * w[4] + ((s[1] + s[3]) * w[3] + q[2])
                               : ((q[0] + q[3]) + q[4]) + (q[1] + q[2]));
  }

  // Near the borders, and in rows with few inner elements, the divided products are added in order
  // and truncated.
  if (!inner || count <= 16) return Truncated(InOrder(q));
  float acc = 0;
  int i = 0;
  // One tap of -32768 changes the method for the whole kernel: divided products are added in
  // threes, so nine taps make three such steps.
  if (std::find(taps.begin(), taps.end(), -32768) != taps.end()) {
    for (; i + 3 <= size; i += 3) acc = (acc + q[i]) + (q[i + 1] + q[i + 2]);
    for (; i < size; ++i) acc += q[i];
    return Nearest(acc);
  }
  // Four products at a time are added exactly, then rounded to float. They can reach 4 * 32767 *
  // 32768, which is beyond 32 bits. With count 33 this holds for x below 24.
  for (; x < (count - 8) / 8 * 8 && i + 4 <= size; i += 4) {
    std::int64_t four = 0;
    for (int t = i; t < i + 4; ++t) four += std::int64_t{taps[t]} * at.elements[t];
    acc += static_cast<float>(four);
  }
  // Takes the taps left over from the fours, or all of them where the loop above did not run.
  for (; i < size; ++i) acc += p[i];
  return Nearest(acc * r);
}

template <class At>
std::int16_t ThreeChannels(const At& at, const Kernel& kernel) {
  const auto [r, s, w, p, q] = Products(at, kernel);
  const int size = static_cast<int>(p.size()), count = at.width - size + 1, x = at.x - at.anchor;
  // With count 14 this covers x from 0 to 11; the other elements, borders included, are truncated.
  if (x >= 0 && x < (count - 1) / 4 * 4) return Nearest(InOrder(q));

  // Counts the taps before the first multiple of 16 bytes: 5 if the address ends in 6. The sum
  // therefore depends on where the taps lie.
  int i = 0;
  while (reinterpret_cast<std::uintptr_t>(at.taps + i) % 16 != 0) ++i;
  if (size < 8 || size < i + 8) return Truncated(InOrder(p) * r);
  // Taps before the boundary go to lane 0, then full eights are spread over the lanes, and the
  // rest is added after the lanes are joined. For 18 taps and i = 5 these are taps 0 to 4, 5 to 12
  // and 13 to 17.
  float lanes[8] = {};
  for (int t = 0; t < i; ++t) lanes[0] += p[t];
  for (; i + 8 <= size; i += 8)
    for (int t = 0; t < 8; ++t) lanes[t] += p[i + t];
  float sum = ((lanes[0] + lanes[4]) + (lanes[2] + lanes[6])) + ((lanes[1] + lanes[5]) + (lanes[3] + lanes[7]));
  for (; i < size; ++i) sum += p[i];
  return Truncated(sum * r);
}

// Divisor 2 yields halves, which tell the roundings apart: a sum of 3 gives 2 to nearest and 1
// truncated.
const Kernel kKernels[] = {
    {{1, 1, 1}, 2},
    {{1, 1, 1}, 6},
    {{32767, -32767, 0}, -50001},
    {{32749, 30011, 22003}, 84767},
    {{30001, 7, 30001}, -60007},
    {{32767, 2, 32767}, 65537},
    {{-32768, -32768, -32768}, 1},
    {{1, 4, 6, 4, 1}, 16},
    {{16001, -5003, 30011, 7001, 20011}, 70001},
    {{20011, 15013, 30011, 15013, 20011}, -100069},
    {{1}, 2},
    {{3, -5}, 7},
    {{32767, 32767, 32767, 32767}, 200000},
    {{1, 6, 15, 20, 15, 6, 1}, 64},
    {{601, -407, 1009, 211, 503, -307, 97}, 2048},
    {{1001, 6007, 15013, 20011, -15017, 6011, 999}, 40009},
    {{-32768, 6007, 15013, 20011, -15017, 6011, 999, 8111, 3001}, 60013},
    {{-32767, -32767, -32767, -32767, -32767, -32767, -32767, -32767}, -1},
    {{101, 6007, -5013, 20011, 17, 6011, 999, 8111, 15101, 307, 20011, 3001, 5003, 7001, 9001, -11003, 1303, 1709},
     90001},
};

TEST(Rows16s, OneChannel) {
  for (const Kernel& kernel : kKernels)
    CheckRowFilter<1>(ryxiFilterRowBorderPipeline_16s_C1R, ryxiFilterRowBorderPipelineGetBufferSize_16s_C1R,
                      kernel.taps, kernel.divisor, [&](const auto& at) { return OneChannel(at, kernel); });
}

TEST(Rows16s, ThreeChannels) {
  for (const Kernel& kernel : kKernels)
    CheckRowFilter<3>(ryxiFilterRowBorderPipeline_16s_C3R, ryxiFilterRowBorderPipelineGetBufferSize_16s_C3R,
                      kernel.taps, kernel.divisor, [&](const auto& at) { return ThreeChannels(at, kernel); });
}

}  // namespace
