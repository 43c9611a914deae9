/*
 * Checks the Low filters for rows and columns of signed 16-bit elements against integer
 * arithmetic. Quotient computes an element in one of two ways, which differ once the sum leaves 16
 * bits. CheckRows and CheckColumns decide which way holds at a position, from the kernel, the
 * size, the border and the alignment. The last test covers the change between two and three rows,
 * as CheckColumnFilter runs just heights 1 and 5.
 */
#include <algorithm>

#include "pipeline_support.h"

namespace {

struct Kernel {
  std::vector<std::int16_t> taps;
  int divisor;

  // Kernels of this form follow position rules of their own in CheckRows and CheckColumns.
  bool symmetric16() const { return taps.size() == 5 && taps[0] == taps[4] && taps[1] == taps[3] && divisor == 16; }
};

// The sum is either wrapped to 16 bits and its quotient saturated, or the other way round.
template <class At>
std::int16_t Quotient(const At& at, const Kernel& kernel, bool wrapSum) {
  std::int64_t sum = 0;
  for (std::size_t i = 0; i < kernel.taps.size(); ++i) sum += std::int64_t{kernel.taps[i]} * at.elements[i];
  if (wrapSum) sum = static_cast<std::int16_t>(sum);
  // The reciprocal is a whole number of 1/16384, cut towards zero, and the shift rounds down.
  // Divisor 3 gives 5461, so a sum of 3 becomes 16383 >> 14 = 0, not 1. Divisor 16385 gives 0 for
  // all sums.
  const std::int64_t quotient = sum * (16384 / kernel.divisor) >> 14;
  // A wrapped sum needs the clamp just for divisor -1, where -32768 would become 32768.
  return static_cast<std::int16_t>(wrapSum ? std::clamp<std::int64_t>(quotient, -32768, 32767) : quotient);
}

const Kernel kKernels[] = {
    {{1, 2, 1}, 4},
    {{-32768, -32768, 0}, 1},
    {{0, -32768, 1}, -1},
    {{1, 1, 1}, 3},
    {{1, 4, 6, 4, 1}, 16},
    {{-3000, 77, 32767, 77, -3000}, 16},
    {{1, 4, 6, 4, 2}, 16},
    {{9999, 4, -6, 8, 1}, 2},
    {{9999, 4, -6, 8, 1}, 16384},
    {{1, 1, 1, 1, 1}, 16385},
    {{1}, 1},
    {{-1, 128}, -2},
    {{700, 6, -15, 20, 15, 6, 1}, -5},
    {std::vector<std::int16_t>(12, -3000), 555},
};

template <int kChannels, class... Rest>
void CheckRows(Status(RYXCV_CALL* filter)(const std::int16_t*, int, std::int16_t* const*, Rest...),
               BufferSizeQuery bufferSize, const Kernel& kernel) {
  CheckRowFilter<kChannels>(filter, bufferSize, kernel.taps, kernel.divisor, [&](const auto& at) {
    const int size = static_cast<int>(kernel.taps.size());
    // Here the wrapped sums start at element 0, although its taps reach over the left border. At
    // width 11 they cover elements 0 to 7, and 8 to 10 keep the full sum.
    if (kChannels == 1 && kernel.symmetric16() && at.border == 1 && at.anchor == 2 && at.width >= 11)
      return Quotient(at, kernel, at.x < (at.width - 2) / 8 * 8);
    // Otherwise the sum wraps where all taps lie inside the row: for width 10, three taps and
    // anchor 1, at elements 1 to 8.
    return Quotient(at, kernel, at.x >= at.anchor && at.x - at.anchor + size <= at.width);
  });
}

TEST(Low16s, Rows) {
  for (const Kernel& kernel : kKernels) {
    CheckRows<1>(ryxiFilterRowBorderPipeline_Low_16s_C1R, ryxiFilterRowBorderPipelineGetBufferSize_Low_16s_C1R, kernel);
    CheckRows<3>(ryxiFilterRowBorderPipeline_Low_16s_C3R, ryxiFilterRowBorderPipelineGetBufferSize_Low_16s_C3R, kernel);
  }
}

bool Aligned(const void* p) { return reinterpret_cast<std::uintptr_t>(p) % 16 == 0; }

template <int kChannels, class... Rest>
void CheckColumns(Status(RYXCV_CALL* filter)(const std::int16_t* const*, std::int16_t*, Rest...),
                  BufferSizeQuery bufferSize, const Kernel& kernel) {
  CheckColumnFilter<kChannels>(filter, bufferSize, kernel.taps, kernel.divisor, [&](const auto& at) {
    const std::size_t size = kernel.taps.size();
    const bool aligned = std::all_of(at.rows.begin(), at.rows.end(), Aligned) && Aligned(at.result);
    // Of 30 elements, groups of 16 cover the first 16 and groups of 8 the first 24; those after
    // them keep the full sum.
    const int group = aligned || (size != 3 && size != 5) ? 16 : 8;
    return Quotient(at, kernel, (kernel.symmetric16() && at.height >= 3) || at.x < at.width / group * group);
  });
}

TEST(Low16s, Columns) {
  for (const Kernel& kernel : kKernels) {
    CheckColumns<1>(ryxiFilterColumnPipeline_Low_16s_C1R, ryxiFilterColumnPipelineGetBufferSize_Low_16s_C1R, kernel);
    CheckColumns<3>(ryxiFilterColumnPipeline_Low_16s_C3R, ryxiFilterColumnPipelineGetBufferSize_Low_16s_C3R, kernel);
  }
}

// From three rows on, a symmetric kernel with divisor 16 has no elements at the end that are summed in 32 bits.
TEST(Low16s, SymmetricColumnsOfFewRows) {
  // Nine elements leave one after a group of 8, and three result rows with five taps need 7 source
  // rows, here all the same.
  const std::vector<std::int16_t> source(9, 3000), taps = {1, 4, 6, 4, 1};
  const std::vector<const std::int16_t*> rows(7, source.data());
  std::uint8_t buffer[512];
  std::int16_t result[3][9];
  const auto lastElement = [&](int height) {
    EXPECT_EQ(ryxiFilterColumnPipeline_Low_16s_C1R(rows.data(), result[0], sizeof(result[0]), {9, height}, taps.data(),
                                                   5, 16, buffer),
              StatusOk);
    return result[0][8];
  };
  // The taps add up to 16, so the sum is 48000. In full it gives 3000; wrapped it is -17536, which
  // gives -1096.
  EXPECT_EQ(lastElement(2), 3000);
  EXPECT_EQ(lastElement(3), -1096);
}

}  // namespace
