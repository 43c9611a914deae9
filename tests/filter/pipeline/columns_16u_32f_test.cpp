/*
 * Checks the column filters whose source and result are both unsigned 16-bit or both float. One
 * template, Expected, recomputes each element for both types, adding the products in the order
 * that the kernel size, its symmetry and the position in the row call for. CheckColumnFilter
 * supplies the elements and compares. A last test has no formula: it filters a large image in one
 * call and again row by row, and the two results must agree.
 */
#include <algorithm>
#include <cmath>

#include "pipeline_support.h"

namespace {

template <class T>
struct Kernel {
  // For float kernels the divisor stays 1 and Expected does not use it.
  std::vector<T> taps;
  int divisor = 1;
};

template <class T>
T Expected(const FilteredElement<T, T>& at, const Kernel<T>& kernel) {
  constexpr bool kIsFloat = std::is_same_v<T, float>;
  const std::size_t size = kernel.taps.size();
  const std::vector<float> k(kernel.taps.begin(), kernel.taps.end()), a(at.elements.begin(), at.elements.end());
  std::vector<float> p;
  for (std::size_t i = 0; i < size; ++i) p.push_back(k[i] * a[i]);
  // The body is made of full groups, of 4 elements for five taps and 8 otherwise; the elements
  // after it may be summed in another order.
  const bool body = at.x < at.width - at.width % (size == 5 ? 4 : 8);

  float sum = 0;
  // A symmetric float kernel adds the two elements before it multiplies, which can round
  // differently from adding two products.
  if (size == 3 && kIsFloat && k[0] == k[2]) {
    sum = p[1] + k[0] * (a[0] + a[2]);
  } else if (size == 5 && kIsFloat && k[0] == k[4] && k[1] == k[3]) {
    const float outer = k[0] * (a[0] + a[4]), inner = k[1] * (a[1] + a[3]);
    sum = body ? inner + (p[2] + outer) : (p[2] + inner) + outer;
  } else if (size == 5 && body) {
    sum = (p[2] + p[3]) + (p[4] + (p[0] + p[1]));
  } else {
    // After the body, sizes other than 3 and 5 add full eights of taps upwards and the remaining
    // taps from the last one down. With 19 taps that is 0 to 15, then 18, 17, 16; with 7 taps it
    // is 6 down to 0.
    const bool inOrder = body || size == 3 || size == 5;
    const std::size_t ascending = inOrder ? size : size / 8 * 8;
    // The start decides the sign of a zero sum. Tap -0.0f times 0.5f is -0: added to -0 it stays
    // -0, added to +0 it becomes +0.
    if (inOrder) sum = -0.0f;  // only the others start at +0
    for (std::size_t i = 0; i < ascending; ++i) sum += p[i];
    for (std::size_t i = size; i-- > ascending;) sum += p[i];
  }
  // The sum is multiplied by the reciprocal once, at the end. Divisor -1 makes it zero or
  // negative, so the clamp turns the result into 0.
  if constexpr (kIsFloat)
    return sum;
  else
    return static_cast<T>(std::nearbyint(std::clamp(sum * (1.0f / kernel.divisor), 0.0f, 65535.0f)));
}

TEST(Columns16u, MatchTheFormula) {
  const Kernel<std::uint16_t> kernels[] = {
      {{1, 2, 1}, 4},
      {{65535, 7, 300}, 65535},
      {{1, 1, 1}, -1},
      {{60000, 4321, 5, 7777, 30001}, 99999},
      {{1, 4, 6, 4, 1}, 1},
      {{601, 407, 1009, 211, 503}, 2731},
      {{65535}, 65534},
      {{1, 6, 15, 20, 15, 6, 1}, 64},
      {{60000, 4321, 5, 7777, 30001, 1, 99, 47, 11, 40000, 5, 60001}, 200000},
  };
  for (const auto& kernel : kernels) {
    const auto expected = [&](const auto& at) { return Expected(at, kernel); };
    CheckColumnFilter<1>(ryxiFilterColumnPipeline_16u_C1R, ryxiFilterColumnPipelineGetBufferSize_16u_C1R, kernel.taps,
                         kernel.divisor, expected);
    CheckColumnFilter<3>(ryxiFilterColumnPipeline_16u_C3R, ryxiFilterColumnPipelineGetBufferSize_16u_C3R, kernel.taps,
                         kernel.divisor, expected);
  }
}

TEST(Columns32f, MatchTheFormula) {
  const Kernel<float> kernels[] = {
      {{0.3f, -0.7f, 0.3f}},
      {{0.3f, 0.7f, 0.1f}},
      {{0.1f, 0.3f, 0.7f, 0.3f, 0.1f}},
      {{0.1f, 0.3f, 0.7f, 0.3f, 0.2f}},
      {{-0.0f}},
      {std::vector<float>(7, 0.3f)},
      {std::vector<float>(19, 0.7f)},
  };
  for (const auto& kernel : kernels) {
    const auto expected = [&](const auto& at) { return Expected(at, kernel); };
    // The 1 is not passed on to a float filter; it just appears in the trace.
    CheckColumnFilter<1>(ryxiFilterColumnPipeline_32f_C1R, ryxiFilterColumnPipelineGetBufferSize_32f_C1R, kernel.taps,
                         1, expected);
    CheckColumnFilter<3>(ryxiFilterColumnPipeline_32f_C3R, ryxiFilterColumnPipelineGetBufferSize_32f_C3R, kernel.taps,
                         1, expected);
  }
}

// Large results are stored past the cache, row by row they are not.
TEST(Columns32f, StoreLargeResults) {
  const int width = (1 << 20) + 7, height = 4;
  const std::vector<float> taps = {0.1f, 0.3f, 0.7f, 0.3f, 0.2f};
  // Five taps need four source rows more than there are result rows.
  Image<float> source(width, height + 4);
  Fill(source, [](int x, int y, int) { return x * 0.7f + y; });
  std::vector<const float*> rows;
  for (int y = 0; y < source.height(); ++y) rows.push_back(source.row(y));

  // A row has 4194332 bytes, so 4 bytes of slack make the step a multiple of 16 and keep each row
  // aligned.
  const Placement aligned = {.slack = 4, .misalignment = 0};
  Image<float> whole(width, height, 1, aligned), byRow(width, height, 1, aligned);
  const WorkBuffer buffer(112);
  const auto filter = [&](int first, Image<float>& result, int count) {
    EXPECT_EQ(ryxiFilterColumnPipeline_32f_C1R(&rows[first], result.row(first), result.step(), {width, count},
                                               taps.data(), 5, buffer.data()),
              StatusOk);
  };
  filter(0, whole, height);
  // Starting at rows[y] makes result row y meet the same five source rows as in the single call.
  for (int y = 0; y < height; ++y) filter(y, byRow, 1);
  ExpectSame(whole, byRow);
}

}  // namespace
