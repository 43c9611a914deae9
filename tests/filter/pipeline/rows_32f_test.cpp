#include "pipeline_support.h"

namespace {

using Floats = std::vector<float>;

// 16-byte lanes of an address, or 4 where it stands inside a float.
int LaneOf(const float* p) {
  const std::uintptr_t excess = reinterpret_cast<std::uintptr_t>(p) % 16;
  return excess % 4 == 0 ? static_cast<int>(excess / 4) : 4;
}

float InOrder(const Floats& p, std::size_t first = 0, float sum = 0) {
  for (std::size_t i = first; i < p.size(); ++i) sum += p[i];
  return sum;
}

// Eight running sums from p[first] on, the first of them on top of what stands before.
float EightLanes(const Floats& p, std::size_t first) {
  if (p.size() < first + 8) return InOrder(p);
  float a[8] = {InOrder({p.begin(), p.begin() + first})};
  std::size_t i = first;
  for (; i + 8 <= p.size(); i += 8)
    for (int lane = 0; lane < 8; ++lane) a[lane] += p[i + lane];
  return InOrder(p, i, ((a[0] + a[4]) + (a[2] + a[6])) + ((a[1] + a[5]) + (a[3] + a[7])));
}

float FourLanes(const Floats& p) {
  float a[4] = {};
  std::size_t i = 0;
  for (; i + 8 <= p.size(); i += 8)
    for (int lane = 0; lane < 8; ++lane) a[lane % 4] += p[i + lane];
  return InOrder(p, i, (a[0] + a[2]) + (a[1] + a[3]));
}

// Output j of `count` that lie inside a long row.
float Blocked(const Floats& p, int j, int count) {
  const bool single = count >= 8 && j >= count / 8 * 8;
  const std::size_t group = single ? 3 : 6;
  float s = 0;
  std::size_t i = 0;
  for (; i + group <= p.size(); i += group) {
    const float* const q = &p[i];
    if (single)
      s = (s + q[0]) + (q[1] + q[2]);
    else if (j % 8 < 4)
      s = (((s + (q[0] + q[1])) + (q[2] + q[3])) + q[4]) + q[5];
    else
      s = (s + (q[4] + q[5])) + ((q[2] + q[3]) + (q[0] + q[1]));
  }
  return InOrder(p, i, s);
}

template <int kChannels, class At>
float Expected(const At& at, const Floats& taps) {
  const int size = static_cast<int>(taps.size()), count = at.width - size + 1, j = at.x - at.anchor;
  const bool inner = j >= 0 && j < count;
  Floats p;
  for (int i = 0; i < size; ++i) p.push_back(at.elements[i] * taps[i]);

  if (size == 3) return (p[0] + p[1]) + p[2];
  if (size == 5) {
    const int cut = (3 * at.width - 17) / 8 * 8;  // elements in whole vectors
    if (kChannels == 3 && inner && at.width >= 11 && 3 * j + 2 < cut) return InOrder(p, 1, p[0]);
    if (kChannels == 1 && (inner || at.anchor == 2)) return ((p[0] + p[1]) + p[4]) + (p[2] + p[3]);
    return ((p[0] + p[1]) + (p[2] + p[3])) + p[4];
  }
  if (kChannels == 1) {
    if (inner && at.width > 32 && size < at.width) return Blocked(p, j, count);
    // The windows at the ends are copied, one behind the other, to a multiple of 16 bytes.
    int lane = at.x;
    if (inner)
      lane = LaneOf(at.rows[0] + j);
    else if (j >= 0 && count > 0)
      lane = at.anchor + size - 1 + (j - count);
    return lane == 4 && inner ? InOrder(p) : EightLanes(p, -lane & 3);
  }
  const int first = LaneOf(at.result + 3 * at.anchor);
  const bool grouped = inner && first < 4 && j >= first && j < first + (count - 1 - first) / 4 * 4;
  return grouped ? InOrder(p, 1, p[0]) : FourLanes(p);
}

const Floats kKernels[] = {
    {0.3f, -0.5f, 0.7f},
    {0.1f, 0.3f, -0.7f, 0.9f, 0.2f},
    {0.7f},
    {0.6f, 0.7f},
    {0.1f, 0.2f, 0.3f, 0.4f, 0.5f, 0.6f},
    Floats(7, 0.3f),
    Floats(9, 0.7f),
    Floats(8, 0.1f),
    Floats(13, 0.7f),
    Floats(19, 0.3f),
    Floats(34, 0.7f),
};

TEST(Rows32f, OneChannel) {
  for (const Floats& taps : kKernels)
    CheckRowFilter<1>(ryxiFilterRowBorderPipeline_32f_C1R, ryxiFilterRowBorderPipelineGetBufferSize_32f_C1R, taps, 1,
                      [&](const auto& at) { return Expected<1>(at, taps); });
}

TEST(Rows32f, ThreeChannels) {
  for (const Floats& taps : kKernels)
    CheckRowFilter<3>(ryxiFilterRowBorderPipeline_32f_C3R, ryxiFilterRowBorderPipelineGetBufferSize_32f_C3R, taps, 1,
                      [&](const auto& at) { return Expected<3>(at, taps); });
}

// 2^24 swallows each single 1 that is added to it. Sums in lanes collect the ones first, but with one channel only from
// a multiple of 16 bytes on, and with three channels everywhere unless the result has such multiples.
TEST(Rows32f, StartInsideAFloat) {
  const float large = 1 << 24;
  const Floats taps(12, 1.0f);
  alignas(16) std::uint8_t source[400], result[400];
  std::uint8_t buffer[2000];
  const auto first = [&](auto filter, auto border, int sourceOffset, int resultOffset) {
    float row[60];
    std::fill_n(row, 60, 1.0f);
    row[0] = large;
    std::memcpy(source + sourceOffset, row, sizeof(row));
    float* const rows[] = {reinterpret_cast<float*>(result + resultOffset)};
    EXPECT_EQ(filter(reinterpret_cast<const float*>(source + sourceOffset), sizeof(row), rows, ImageSize{20, 1},
                     taps.data(), 12, 0, BorderReplicate, border, buffer),
              StatusOk);
    std::memcpy(row, rows[0], sizeof(float));
    return row[0];
  };
  EXPECT_GT(first(ryxiFilterRowBorderPipeline_32f_C1R, 0.0f, 0, 0), large);
  EXPECT_EQ(first(ryxiFilterRowBorderPipeline_32f_C1R, 0.0f, 2, 0), large);
  EXPECT_EQ(first(ryxiFilterRowBorderPipeline_32f_C3R, taps.data(), 0, 0), large);
  EXPECT_GT(first(ryxiFilterRowBorderPipeline_32f_C3R, taps.data(), 0, 2), large);
}

}  // namespace
