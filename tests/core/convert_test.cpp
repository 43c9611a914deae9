/*
 * Feeds pairs of input and expected output to the conversion kernels. With supplies their further
 * arguments: a rounding mode, where there is one, and a scale factor s that divides by 2^s. The
 * inputs sit where methods differ: on halves, past the ends of the target type, at infinities and
 * NaNs. Mode 0 truncates, mode 1 rounds halves to even, and the other modes tried round them up.
 */
#include "core/convert.h"

#include <cmath>

#include "core/convert_kernels.h"
#include "core/processor.h"
#include "support/kernel_cases.h"

using namespace ryxcv;

static const float kInf = INFINITY, kNan = NAN;

TEST(Convert, RoundsByItsModeAndNotByTheCallers) {
  // These are the four settings of the MXCSR rounding field: nearest, down, up and towards zero.
  // The expected results are the same under each of them.
  for (std::uint32_t callersRounding : {0x0000, 0x2000, 0x4000, 0x6000}) {
    const MxcsrScope rounding(callersRounding, kMxcsrRounding);
    CheckCases<float, std::uint8_t>(
        {{0.5f, 0}, {1.5f, 2}, {2.5f, 2}, {254.5f, 254}, {1000, 255}, {-3, 0}, {kInf, 255}, {-kInf, 0}, {kNan, 0}},
        With(ConvertRound_32f8u, 1, 0));
    CheckCases<float, std::uint8_t>({{2.9f, 2}, {255.9f, 255}, {-0.9f, 0}, {kNan, 0}}, With(ConvertRound_32f8u, 0, 0));
    // 0.49999997f is the largest float below one half. Adding 0.5f and rounding to nearest gives
    // 1, so a plain add and truncate would fail here. NaN gives 255, unlike in modes 0 and 1.
    for (int mode : {2, 5, -1})
      CheckCases<float, std::uint8_t>(
          {{0.5f, 1}, {0.49999997f, 0}, {2.5f, 3}, {255.49f, 255}, {-1e10f, 0}, {kNan, 255}},
          With(ConvertRound_32f8u, mode, 0));
    CheckCases<float, std::uint16_t>({{65534.5f, 65534}, {65535.5f, 65535}, {1e10f, 65535}, {-7, 0}, {kNan, 0}},
                                     With(ConvertRound_32f16u, 1, 0));
    CheckCases<float, std::uint16_t>({{65534.5f, 65535}, {-0.7f, 0}, {kInf, 65535}, {kNan, 0}},
                                     With(ConvertRound_32f16u, 2, 0));
  }
}

TEST(Convert, ScalesExactlyByAnyFactor) {
  // Factor 1 halves the input: 5 becomes 2.5 and goes to the even 2, 7 becomes 3.5 and goes to 4.
  CheckCases<float, std::uint8_t>({{5, 2}, {7, 4}}, With(ConvertRound_32f8u, 1, 1));
  CheckCases<float, std::uint8_t>({{5, 3}, {100, 50}}, With(ConvertRound_32f8u, 2, 1));
  CheckCases<float, std::uint8_t>({{3.3f, 13}, {0, 0}}, With(ConvertRound_32f8u, 1, -2));
  const float tiny = 0x1p-149f, huge = 0x1p127f;
  // 2^128 has no finite float. A single float factor would be infinite and turn the tiny value
  // into 255, while 2^-149 * 2^128 = 2^-21 has to round to 0.
  CheckCases<float, std::uint8_t>({{0, 0}, {tiny, 0}, {1, 255}, {-1, 0}}, With(ConvertRound_32f8u, 1, -128));
  CheckCases<float, std::uint8_t>({{tiny, 64}, {huge, 255}}, With(ConvertRound_32f8u, 1, -155));
  CheckCases<float, std::uint8_t>({{huge, 4}, {kInf, 255}}, With(ConvertRound_32f8u, 1, 125));
  CheckCases<float, std::uint8_t>({{0, 0}, {tiny, 255}, {kNan, 0}}, With(ConvertRound_32f8u, 1, INT32_MIN));
  CheckCases<float, std::uint8_t>({{0, 0}, {huge, 0}, {kInf, 255}}, With(ConvertRound_32f8u, 1, INT32_MAX));
}

TEST(Convert, ChecksPointersThenCounts) {
  float a[1] = {1};
  std::uint8_t b[1] = {9};
  // The count is wrong in these calls too, so the result shows that pointers are checked first.
  EXPECT_EQ(ConvertRound_32f8u(nullptr, b, 0, 1, 0), ErrNullPtr);
  EXPECT_EQ(ConvertRound_32f8u(a, nullptr, 0, 1, 0), ErrNullPtr);
  EXPECT_EQ(ConvertRound_32f8u(a, b, 0, 1, 0), ErrSize);
  EXPECT_EQ(b[0], 9);
}

TEST(Convert, SaturatesToEveryType) {
  const std::int32_t low = INT32_MIN, high = INT32_MAX;
  CheckCases<float, std::int8_t>({{-2.5f, -2}, {127.5f, 127}, {-1e9f, -128}, {kNan, 0}},
                                 With(ConvertKernel_32f8s_Sfs, 1, 0));
  CheckCases<float, std::uint8_t>({{2.5f, 2}, {300, 255}}, With(ConvertKernel_32f8u_Sfs, 1, 0));
  CheckCases<float, std::int16_t>({{-2.5f, -2}, {4e4f, 32767}, {-4e4f, -32768}, {kNan, 0}},
                                  With(ConvertKernel_32f16s_Sfs, 1, 0));
  CheckCases<float, std::uint16_t>({{2.9f, 2}, {7e4f, 65535}}, With(ConvertKernel_32f16u_Sfs, 0, 0));
  CheckCases<float, std::int32_t>(
      {{-2.9f, -2}, {0x1p31f, high}, {2147483520, 2147483520}, {-0x1p31f, low}, {-kInf, low}, {kNan, 0}},
      With(ConvertKernel_32f32s_Sfs, 0, 0));
  CheckCases<double, std::int32_t>({{2147483646.5, 2147483646}, {3e9, high}, {-3e9, low}, {-1.5, -2}, {kNan, 0}},
                                   With(ConvertKernel_64f32s_Sfs, 1, 0));
  CheckCases<double, std::int32_t>({{0x1p1023, 4}, {0, 0}}, With(ConvertKernel_64f32s_Sfs, 1, 1021));

  // These kernels round halves away from zero, so -2.5 becomes -3. NaN gives the highest value,
  // except that 16u gives 0 and that for 32f32s the sign of the NaN chooses the end.
  CheckCases<float, std::int8_t>({{-2.5f, -3}, {-0.5f, -1}, {-0.3f, 0}, {-128.5f, -128}, {kNan, 127}},
                                 With(ConvertAddHalfKernel_32f8s_Sfs, 0));
  CheckCases<float, std::uint8_t>({{2.5f, 3}, {kNan, 255}}, With(ConvertAddHalfKernel_32f8u_Sfs, 0));
  CheckCases<float, std::int16_t>({{-32768.4f, -32768}, {4e4f, 32767}, {kNan, 32767}},
                                  With(ConvertAddHalfKernel_32f16s_Sfs, 0));
  CheckCases<float, std::uint16_t>({{65535.4f, 65535}, {kNan, 0}}, With(ConvertAddHalfKernel_32f16u_Sfs, 0));
  // 8388609 is 2^23 + 1, where floats are whole numbers. Adding 0.5 to it in float would round to
  // 8388610.
  CheckCases<float, std::int32_t>({{8388609, 8388609}, {0x1p31f, high}, {-0x1p31f, low}, {kNan, high}, {-kNan, low}},
                                  With(ConvertAddHalfKernel_32f32s_Sfs, 0));
  CheckCases<double, std::int32_t>({{2147483646.5, high}, {-2.5, -3}, {-3e9, low}, {kNan, high}},
                                   With(ConvertAddHalfKernel_64f32s_Sfs, 0));
}

TEST(Convert, WidensAndNarrowsIntegers) {
  CheckCases<std::int8_t, float>({{-128, -128}, {127, 127}}, ConvertKernel_8s32f);
  CheckCases<std::uint8_t, float>({{128, 128}, {255, 255}}, ConvertKernel_8u32f);
  CheckCases<std::int16_t, float>({{-32768, -32768}, {32767, 32767}}, ConvertKernel_16s32f);
  CheckCases<std::uint16_t, float>({{32768, 32768}, {65535, 65535}}, ConvertKernel_16u32f);
  // Just above 2^24 a float holds only even numbers: 2^24 + 1 lies halfway and goes to 2^24, 2^24
  // + 3 goes to 2^24 + 4.
  CheckCases<std::int32_t, float>({{(1 << 24) + 1, 0x1p24f}, {(1 << 24) + 3, 0x1p24f + 4}, {INT32_MAX, 0x1p31f}},
                                  ConvertKernel_32s32f);
  CheckCases<std::int32_t, double>({{INT32_MIN, -0x1p31}, {INT32_MAX, 2147483647}}, ConvertKernel_32s64f);

  const std::int64_t one = 1;
  // Halves go away from zero: 5 / 2 gives 3 and -5 / 2 gives -3. The last two inputs would
  // overflow if the half were added in 64 bits first.
  CheckCases<std::int64_t, std::int32_t>({{5, 3},
                                          {-5, -3},
                                          {4, 2},
                                          {-4, -2},
                                          {one << 32, INT32_MAX},
                                          {-(one << 32) + 1, INT32_MIN},
                                          {INT64_MAX, INT32_MAX},
                                          {INT64_MIN, INT32_MIN}},
                                         With(ConvertKernel_64s32s_Sfs, 1));
  CheckCases<std::int64_t, std::int32_t>({{24, 2}, {-24, -2}, {23, 1}, {-25, -2}}, With(ConvertKernel_64s32s_Sfs, 4));
  CheckCases<std::int64_t, std::int32_t>({{one << 62, 1 << 30}, {-1, 0}, {one << 31, 1}, {INT64_MAX, INT32_MAX}},
                                         With(ConvertKernel_64s32s_Sfs, 32));

  // The length counts channel values, not pixels. The fourth value of each pixel is left as it
  // was, so 9 and 8 remain in place of 77 and 0.
  const std::int32_t pixels[] = {300, -300, 5, 77, INT32_MAX, INT32_MIN, -1, 0};
  std::int8_t bytes[] = {1, 2, 3, 9, 4, 5, 6, 8};
  ConvertKernel_32s8s_AC4(pixels, bytes, 8);
  EXPECT_EQ(std::vector(bytes, bytes + 8), (std::vector<std::int8_t>{127, -128, 5, 9, 127, -128, -1, 8}));
}
