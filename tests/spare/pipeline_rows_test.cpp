/*
 * Compares row filters with a plain model that multiplies each tap by its pixel. PixelAt supplies
 * the pixels beyond the ends of a row, by the border kind. CheckBytes runs byte filters over two
 * rows and several widths, with one result row for each list of taps. The float test also copies
 * the order in which a kernel adds, since rounding depends on it.
 */
#include "spare/pipeline_rows.h"

#include <gtest/gtest.h>

#include <vector>

#include "support/image.h"

using namespace ryxcv;

namespace {

enum Beside { Replicate = 1, Wrap = 2, Mirror = 3, MirrorEdge = 4, Constant = 6 };

template <class T>
T PixelAt(const T* row, int width, int x, int border, T value) {
  if (x >= 0 && x < width) return row[x];
  if (border == Constant) return value;
  // One added width is enough as long as x is not below -width.
  if (border == Wrap) return row[(x + width) % width];
  if (border == Replicate) return row[x < 0 ? 0 : width - 1];
  // Mirror skips the edge pixel and MirrorEdge repeats it: in a row of 8, x = 8 reads pixel 6 or
  // pixel 7.
  const int edge = border == MirrorEdge ? 1 : 0;
  return row[x < 0 ? -x - edge : 2 * (width - 1) - x + edge];
}

// Each list of taps writes its own results behind those of the one before.
template <class Filter>
void CheckBytes(Filter filter, const std::vector<std::vector<int>>& sets) {
  const int reach = static_cast<int>(sets[0].size()) / 2;
  for (const int border : {Replicate, Wrap, Mirror, MirrorEdge, Constant})
    for (const int width : {8 + reach, 17, 29}) {
      // Pads the result rows to a multiple of 16 bytes: 17 results take 34 bytes and get 14 more,
      // so distance below is 24 elements.
      const Placement aligned = {.slack = -width * 2 & 15, .misalignment = 0};
      Image<std::uint8_t> source(width, 2, 1, {.slack = 3});
      FillRandom(source, 0, 255);
      const int distance = width + aligned.slack / 2;
      Image<std::int16_t> result(width, 2 * static_cast<int>(sets.size()), 1, aligned),
          expected(width, result.height());
      // With two lists, result rows 0 and 1 belong to source row 0, and rows 2 and 3 to source row
      // 1.
      std::int16_t* const rows[] = {result.row(0), result.row(static_cast<int>(sets.size()))};
      // The distance between the lists' results is given in bytes, two for each element. The 3
      // matches the slack of the source.
      filter(source.data(), rows, width - reach, 2, 3, 2 * distance, 255, border);
      Fill(expected, [&](int x, int y, int) {
        const auto& taps = sets[y % sets.size()];
        int sum = 0;
        for (int i = -reach; i <= reach; ++i)
          sum += taps[i + reach] *
                 PixelAt<std::uint8_t>(source.row(y / static_cast<int>(sets.size())), width, x + i, border, 255);
        return sum;
      });
      SCOPED_TRACE(testing::Message() << "border " << border << ", width " << width);
      ExpectSame(result, expected);
    }
}

TEST(PipelineSpareRows, FilterBytesUnderFixedWeights) {
  CheckBytes(FixedRowPair_8u16s, {{1, 0, 1}, {0, 8, 0}});
  CheckBytes(FixedRowKernelRows_8u16s<FixedRowSum3_8u16s>, {{1, 1, 1}});
  CheckBytes(FixedRowKernelRows_8u16s<FixedRowScharr3_8u16s>, {{3, 10, 3}});
  // This one takes left minus right, so its results rise where the row falls.
  CheckBytes(FixedRowKernelRows_8u16s<FixedRowDiff3_8u16s>, {{1, 0, -1}});
  CheckBytes(FixedRowKernelRows_8u16s<FixedRowSmooth3_8u16s>, {{1, 2, 1}});
  CheckBytes(FixedRowKernelRows_8u16s<FixedRowSecondDiff3_8u16s>, {{1, -2, 1}});
  CheckBytes(FixedRowKernelRows_8u16s<FixedRowSecondDiff5_8u16s>, {{1, 0, -2, 0, 1}});
  CheckBytes(FixedRowKernelRows_8u16s<FixedRowDiff5_8u16s>, {{1, 2, 0, -2, -1}});
  CheckBytes(FixedRowKernelRows_8u16s<FixedRowSum5_8u16s>, {{1, 1, 1, 1, 1}});
  CheckBytes(FixedRowKernelRows_8u16s<FixedRowSmooth5_8u16s>, {{1, 4, 6, 4, 1}});
}

TEST(PipelineSpareRows, FilterFloatsUnderThreeTaps) {
  // The table form has tap i at index 4 * i. The zeros between them must not reach the result.
  const float taps[] = {0.3f, 0.7f, -0.9f}, table[] = {0.3f, 0, 0, 0, 0.7f, 0, 0, 0, -0.9f};
  for (const int width : {9, 10, 13, 30}) {
    Image<float> row(width, 1), result(width, 1), expected(width, 1);
    FillRandom(row, -1.0f, 1.0f);
    float* const rows[] = {result.row(0)};
    for (const int border : {Replicate, Wrap, Mirror, Constant}) {
      RowKernel3Rows_32f(row.data(), rows, width - 1, 1, 0, 0.1f, taps, border);
      Fill(expected, [&](int x, int, int) {
        const auto p = [&](int i) { return taps[i] * PixelAt(row.data(), width, x + i - 1, border, 0.1f); };
        return (p(1) + p(0)) + p(2);
      });
      ExpectSame(result, expected);
    }
  }
  for (int count = 1; count < 20; ++count) {
    Image<float> row(count + 2, 1, 3), result(count, 1, 3), expected(count, 1, 3);
    FillRandom(row, -1.0f, 1.0f);
    RowKernel3_32f_C3(row.data(), result.data(), count, table);
    Fill(expected, [&](int x, int, int c) {
      const auto p = [&](int i) { return taps[i] * row(x + i, 0, c); };
      // Pixels go in groups of four, but at least one is left over for single steps unless the
      // count is exactly 4. A count of 8 gives one group and four single pixels, a count of 9 two
      // groups and one. The two ways add in opposite order.
      const bool grouped = count == 4 || x < (count - 1) / 4 * 4;
      return grouped ? (p(0) + p(1)) + p(2) : (p(2) + p(1)) + p(0);
    });
    ExpectSame(result, expected);

    RowKernel3_32f(row.data(), result.data(), count * 3, taps);
    Fill(expected, [&](int x, int, int c) {
      // The same memory now serves as one channel, so the neighbours are the next floats and not
      // the next pixels.
      const float* const s = row.data() + 3 * x + c;
      return (taps[1] * s[1] + taps[0] * s[0]) + taps[2] * s[2];
    });
    ExpectSame(result, expected);
  }
}

}  // namespace
