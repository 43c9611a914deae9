/*
 * Runs kernels that hold numbers at a level against tables of input and expected output. The first
 * test limits plain values from above or below, the second limits magnitudes and leaves the sign
 * alone. The tables dwell on cases where a comparison can mislead: NaN, the two zeros, the level
 * itself and the lowest integers.
 */
#include "spare/clamp.h"

#include <cmath>

#include "support/kernel_cases.h"

using namespace ryxcv;

static const float kNan = NAN;

TEST(Clamp, TakesTheLevelForNansAndOtherZeros) {
  // The expected values follow x < level ? x : level. A comparison with NaN is false, so NaN turns
  // into 2, while -0.0 is below 2 and stays.
  const std::vector<Case<float, float>> above = {{1, 1}, {2, 2}, {3, 2}, {kNan, 2}, {-0.0f, -0.0f}};
  const std::vector<Case<float, float>> below = {{1, 2}, {2, 2}, {3, 3}, {kNan, 2}, {-0.0f, 2}};
  CheckCases<float>(above, LevelFirst(ClampToLevelKernel_32f, 2.0f, 1));
  CheckCases<float>(below, LevelFirst(ClampToLevelKernel_32f, 2.0f, 0));
  // In the 32f kernel the selector 2 raises low values just as 0 does; in the 64f and 16s kernels
  // below it lowers high ones.
  CheckCases<float>(below, LevelFirst(ClampToLevelKernel_32f, 2.0f, 2));
  // The two zeros compare equal, so the zero of the level comes out: 0.0 here, -0.0 in the next
  // case.
  CheckCases<float>({{-0.0f, 0.0f}, {1, 0}}, LevelFirst(ClampToLevelKernel_32f, 0.0f, 1));
  CheckCases<float>({{0.0f, -0.0f}, {1, 1}}, LevelFirst(ClampToLevelKernel_32f, -0.0f, 0));
  CheckCases<double>({{kNan, 1}, {0.5, 1}, {-0.0, 1}, {3, 3}}, LevelFirst(ClampToLevelKernel_64f, 1.0, 0));
  CheckCases<double>({{kNan, 1}, {0.5, 0.5}, {2, 1}}, LevelFirst(ClampToLevelKernel_64f, 1.0, 2));
  CheckCases<std::int16_t>({{-32768, -5}, {-5, -5}, {0, 0}}, LevelFirst(ClampToLevelKernel_16s, std::int16_t(-5), 0));
  CheckCases<std::int16_t>({{-32768, -32768}, {0, -5}}, LevelFirst(ClampToLevelKernel_16s, std::int16_t(-5), 2));

  const std::vector<Case<std::int32_t, std::int32_t>> high = {{9, 7}, {7, 7}, {INT32_MIN, INT32_MIN}};
  const std::vector<Case<std::int32_t, std::int32_t>> low = {{9, 9}, {7, 7}, {INT32_MIN, 7}};
  CheckCases<std::int32_t>(high, With(ClampAboveKernel_32s, 7));
  CheckCases<std::int32_t>(high, OnCopy(ClampAboveKernel_32s_I, 7));
  CheckCases<std::int32_t>(low, With(ClampBelowKernel_32s, 7));
  CheckCases<std::int32_t>(low, OnCopy(ClampBelowKernel_32s_I, 7));
}

TEST(Clamp, KeepsTheSignOfMagnitudes) {
  const float two = 2, zero = 0;
  CheckCases<float>({{-3, -2}, {-2, -2}, {1.5f, 1.5f}, {2.5f, 2}, {kNan, 2}}, With(MagnitudeToLevelGTKernel_32f, &two));
  CheckCases<float>({{-3, 0}, {-0.0f, 0}, {kNan, 0}, {4, 0}}, With(MagnitudeToLevelGTKernel_32f, &zero));
  // The sign bit decides, not a comparison with 0: -0.0 becomes -2 and 0.0 becomes 2.
  CheckCases<float>({{-0.5f, -2}, {-0.0f, -2}, {0.0f, 2}, {1, 2}, {3, 3}, {-3, -3}, {kNan, 2}, {-kNan, -2}},
                    With(MagnitudeToLevelLTKernel_32f, &two));
  CheckCases<float>({{-1.5f, -1.5f}, {-0.0f, -0.0f}, {4, 4}}, With(MagnitudeToLevelLTKernel_32f, &zero));
  const double five = 5;
  CheckCases<double>({{-9, -5}, {4, 4}}, With(MagnitudeToLevelGTKernel_64f, &five));
  CheckCases<double>({{-4, -5}, {9, 9}}, With(MagnitudeToLevelLTKernel_64f, &five));
  // The magnitude of -32768 is 32768, which a signed 16-bit number cannot hold; it must still
  // count as above 100.
  CheckCases<std::int16_t>({{-32768, -100}, {-100, -100}, {99, 99}, {32767, 100}},
                           With(MagnitudeToLevelGTKernel_16s, std::int16_t(100)));
  CheckCases<std::int16_t>({{-32768, -32768}, {-99, -100}, {0, 100}, {99, 100}, {101, 101}},
                           With(MagnitudeToLevelLTKernel_16s, std::int16_t(100)));
  CheckCases<std::int32_t>({{INT32_MIN, -5}, {-4, -4}, {6, 5}}, With(MagnitudeToLevelGTKernel_32s, 5));
  CheckCases<std::int32_t>({{-5, -5}, {-4, -5}, {0, 5}, {4, 5}, {6, 6}}, With(MagnitudeToLevelLTKernel_32s, 5));
}
