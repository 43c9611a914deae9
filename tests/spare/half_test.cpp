/*
 * Checks conversions between halves, floats and 16-bit integers. The first test walks through the
 * finite halves from 0 up and probes the gap above each; the second holds tables for the row
 * kernels. NarrowToHalf<true> rounds to the nearest and NarrowToHalf<false> cuts toward zero, a
 * choice the narrowing kernels take as a 1 or 0.
 */
#include "spare/half.h"

#include <cmath>

#include "support/kernel_cases.h"

using namespace ryxcv;

static const float kInf = INFINITY, kNan = NAN;

// Every half that is no NaN survives the way to a float and back; and between two neighbours the nearer one, or the one
// toward zero, is found.
TEST(Half, RoundsOnceBetweenNeighbours) {
  for (int h = 0; h < 0x7C00; ++h) {
    // The gap above the largest half, 65504, is closed with 65536, so floats from 65520 on round
    // to 0x7C00, which is infinity.
    const float low = WidenHalf(h), high = h == 0x7BFF ? 65536 : WidenHalf(h + 1), middle = (low + high) / 2;
    ASSERT_EQ(low, h < 0x400 ? h * 0x1p-24f : std::ldexp(1024.0f + h % 1024, h / 1024 - 25));
    // A tie goes to the even pattern: 0x3C01 moves up to 0x3C02, and 0x3C02 stays.
    const int even = h + h % 2;
    ASSERT_EQ(NarrowToHalf<true>(low), h);
    ASSERT_EQ(NarrowToHalf<true>(std::nextafter(middle, low)), h);
    ASSERT_EQ(NarrowToHalf<true>(middle), even);
    ASSERT_EQ(NarrowToHalf<true>(-std::nextafter(middle, high)), 0x8000 | (h + 1));
    ASSERT_EQ(NarrowToHalf<false>(low), h);
    ASSERT_EQ(NarrowToHalf<false>(-std::nextafter(high, low)), 0x8000 | h);
  }
}

TEST(Half, ConvertsRowsAndSpecialValues) {
  const float payload = std::bit_cast<float>(0x7F802000);  // signalling
  CheckCases<std::uint16_t, float>({{0x3C00, 1}, {0x8000, -0.0f}, {0xFC00, -kInf}, {0x7E00, kNan}, {0x7D00, kNan}},
                                   ConvertKernel_16f32f);
  // Widening moves the payload 0x100 up by 13 bits to 0x200000 and sets the quiet bit 0x400000.
  EXPECT_EQ(std::bit_cast<std::uint32_t>(WidenHalf(0x7D00)), 0x7FE00000u);
  CheckCases<float, std::uint16_t>({{-1, 0xBC00}, {kInf, 0x7C00}, {1e9f, 0x7C00}, {kNan, 0x7FFF}},
                                   With(ConvertKernel_32f16f, 1));
  CheckCases<float, std::uint16_t>({{7e4f, 0x7BFF}, {-kInf, 0xFC00}, {kNan, 0x7E00}, {payload, 0x7E01}},
                                   With(ConvertKernel_32f16f, 0));
  CheckCases<std::int16_t, std::uint16_t>({{0, 0}, {-1, 0xBC00}, {2047, 0x67FF}, {32767, 0x7800}, {-32768, 0xF800}},
                                          With(ConvertKernel_16s16f, 1));
  // Halves from 2048 to 4096 lie 2 apart, so 2051 is cut to 2050, which is 0x6801.
  CheckCases<std::int16_t, std::uint16_t>({{2051, 0x6801}, {32767, 0x77FF}}, With(ConvertKernel_16s16f, 0));
  const std::uint16_t inf = 0x7C00, nan = 0x7E00, largest = 0x7BFF;
  CheckCases<std::uint16_t, std::int16_t>(
      {{0x3E00, 2}, {0x4100, 2}, {0xC100, -2}, {largest, 32767}, {inf, 32767}, {nan, 0}, {1, 0}},
      With(ConvertKernel_16f16s_Sfs, 1, 0));
  // 65504 / 131072 is just under 0.5 and gives 0, but infinity saturates even under this scale.
  CheckCases<std::uint16_t, std::int16_t>({{largest, 0}, {inf, 32767}, {0xFC00, -32768}},
                                          With(ConvertKernel_16f16s_Sfs, 1, 17));
  CheckCases<std::uint16_t, std::int16_t>({{0x0400, 1}, {0x0200, 0}}, With(ConvertKernel_16f16s_Sfs, 1, -14));
}
