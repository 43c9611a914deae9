#include "core/root.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <vector>

#include "core/magnitude.h"

using namespace ryxcv;

// Whether `root` is sqrt(square / 4^k), rounded to even: (2 root - 1)² and (2 root + 1)² enclose 4 square / 4^k.
static bool IsScaledRoot(std::uint64_t square, int k, std::uint64_t root) {
  const std::uint64_t scaled = (4 * square) << (k < 0 ? -2 * k : 0), unit = std::uint64_t(1) << (k > 0 ? 2 * k : 0);
  const std::uint64_t low = root == 0 ? 0 : (2 * root - 1) * (2 * root - 1) * unit;
  const std::uint64_t high = (2 * root + 1) * (2 * root + 1) * unit;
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
