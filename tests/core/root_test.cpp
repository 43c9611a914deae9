/*
 * Checks the magnitude and square root kernels with exact integer arithmetic instead of a second
 * floating-point root. Two tests run a kernel for each scale factor k from -15 to 15 and pass the
 * results to IsScaledRoot, unless they are rightly saturated at 32767. The last uses short tables
 * for extreme factors and negative input.
 */
#include "core/root.h"

#include <cmath>
#include <cstdint>
#include <vector>

#include "core/magnitude.h"
#include "support/kernel_cases.h"

using namespace ryxcv;

// Whether `root` is sqrt(square / 4^k), rounded to even: (2 root - 1)² and (2 root + 1)² enclose 4 square / 4^k.
static bool IsScaledRoot(std::uint64_t square, int k, std::uint64_t root) {
  // Both sides are scaled until no fraction is left. For square 25, k 1 and root 2, scaled is 100
  // and the bounds are 9 * 4 = 36 and 25 * 4 = 100, so 2.5 may round to 2. With k within 15 and
  // squares up to 2^31, nothing exceeds 2^63.
  const std::uint64_t scaled = (4 * square) << (k < 0 ? -2 * k : 0), unit = std::uint64_t(1) << (k > 0 ? 2 * k : 0);
  const std::uint64_t low = root == 0 ? 0 : (2 * root - 1) * (2 * root - 1) * unit;
  const std::uint64_t high = (2 * root + 1) * (2 * root + 1) * unit;
  // An even root owns the halves on both sides of it, an odd root neither.
  return root % 2 == 0 ? low <= scaled && scaled <= high : low < scaled && scaled < high;
}

TEST(Root, RoundsMagnitudesExactly) {
  std::vector<std::int16_t> x, y;
  for (int i = -32768; i <= 32767; i += 53) {
    x.push_back(i);
    y.push_back(static_cast<std::int16_t>(i * 31));
  }
  // Halves between two results, the pair whose sum exceeds an int, and one that a float root rounds up.
  for (auto [a, b] : {std::pair{-32768, -32768}, {23000, 22586}, {1, 0}, {3, 0}, {6, 0}, {10, 0}, {14, 0}, {0, 0}}) {
    x.push_back(a);
    y.push_back(b);
  }
  std::vector<std::int16_t> result(x.size());
  for (int k = -15; k <= 15; ++k) {
    MagnitudeKernel_16s_Sfs(x.data(), y.data(), result.data(), static_cast<int>(x.size()), k);
    for (std::size_t i = 0; i < x.size(); ++i) {
      const std::uint64_t square = std::int64_t(x[i]) * x[i] + std::int64_t(y[i]) * y[i];
      const bool saturated = result[i] == 32767 && std::sqrt(double(square)) * std::ldexp(1.0, -k) > 32767;
      ASSERT_TRUE(saturated || IsScaledRoot(square, k, result[i])) << x[i] << ' ' << y[i] << ' ' << k;
    }
  }
}

// All squares and their neighbours, and everything that stands at a half.
TEST(Root, RoundsIntegerRootsExactly) {
  std::vector<std::int32_t> squares = {INT32_MAX};
  // (root + 1/2)² lies between root² + root and root² + root + 1, hence the last two offsets. The
  // bound on root keeps these sums within an int.
  for (std::int32_t root = 0; root < 46340; root += 1 + root / 300)
    for (int above : {-1, 0, 1, root, root + 1}) squares.push_back(std::max(0, root * root + above));
  const int n = static_cast<int>(squares.size());
  std::vector<std::int16_t> result(n);
  for (int k = -15; k <= 15; ++k) {
    EXPECT_EQ(SqrtKernel_32s16s_Sfs(squares.data(), result.data(), n, k), 0);
    for (int i = 0; i < n; ++i) {
      const bool saturated = result[i] == 32767 && std::sqrt(double(squares[i])) * std::ldexp(1.0, -k) > 32767;
      ASSERT_TRUE(saturated || IsScaledRoot(squares[i], k, result[i])) << squares[i] << ' ' << k;
    }
  }
}

TEST(Root, SaturatesAndTellsOfNegativeElements) {
  using S = std::int16_t;
  using U = std::uint16_t;
  CheckCases<S>({{-5, 0}, {0, 0}, {3, 2}, {32767, 181}}, With(SqrtKernel_16s_Sfs, 0));
  // Factor 1 halves the roots to 0.5, 1.5, 2.5 and 3.5, and each goes to its even neighbour.
  CheckCases<S>({{1, 0}, {9, 2}, {25, 2}, {49, 4}}, With(SqrtKernel_16s_Sfs, 1));
  CheckCases<S>({{1, 32767}, {0, 0}, {-1, 0}}, With(SqrtKernel_16s_Sfs, -100));
  CheckCases<S>({{32767, 0}}, With(SqrtKernel_16s_Sfs, 100));
  CheckCases<U>({{65535, 65535}, {1, 256}, {0, 0}}, With(SqrtKernel_16u_Sfs, -8));
  CheckCases<std::int32_t, S>({{1 << 30, 0}, {INT32_MIN, 0}}, With(SqrtKernel_32s16s_Sfs, 16));
  const S negative[] = {4, -1, 4, 4, 4, 4, 4, 4, 4};
  S result[9];
  // The return value is nonzero if an element is negative. The second call starts behind the -1.
  EXPECT_NE(SqrtKernel_16s_Sfs(negative, result, 9, 0), 0);
  EXPECT_EQ(SqrtKernel_16s_Sfs(negative + 2, result, 7, 0), 0);
  const double reals[] = {4, -4, -0.0, INFINITY, 0x1p-1074};
  double roots[5];
  EXPECT_NE(SqrtKernel_64f(reals, roots, 5), 0);
  EXPECT_TRUE(roots[0] == 2 && std::isnan(roots[1]) && std::signbit(roots[2]) && roots[4] == 0x1p-537);
}
