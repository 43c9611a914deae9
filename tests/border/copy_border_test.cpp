/*
 * Checks the functions that copy an image into a larger one and fill the border around it, or fill
 * the border in place. A plain rule for each pixel gives the expected image, which the result must
 * match. Pixels are handled as runs of bytes, so one test body serves 8-bit, 16-bit and float
 * images. Bad arguments are often passed several at once, to fix which error wins.
 */
#include "border/copy_border.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <climits>

#include "support/image.h"

using namespace ryxcv;

namespace {

struct Geometry {
  int srcW, srcH, left, right, top, bottom;

  int dstW() const { return left + srcW + right; }
  int dstH() const { return top + srcH + bottom; }
};

// The region's row or column that stands at a position.
int Clamped(int position, int extent) { return std::clamp(position, 0, extent - 1); }
// The edge pixel is not doubled, so the pattern repeats every 2 * extent - 2 positions. With
// extent 4 the period is 6: position -1 has phase 5 and gives 1, position 4 has phase 4 and gives
// 2. The period is added because % leaves negative remainders. An extent of 1 would divide by 0,
// so it returns early.
int Mirrored(int position, int extent) {
  if (extent == 1) return 0;
  const int period = 2 * extent - 2, phase = (position % period + period) % period;
  return phase < extent ? phase : period - phase;
}

using Copy = decltype(CopyReplicateBorder_8u_C1);
using InPlace = decltype(CopyReplicateBorder_8u_C1I);
struct Member {
  // Channels times element size. The test images get this as their channel count.
  int pixelBytes;
  Copy replicate, mirror;
  InPlace replicateInPlace, mirrorInPlace;
};
const Member kMembers[] = {
    {1, CopyReplicateBorder_8u_C1, CopyMirrorBorder_8u_C1, CopyReplicateBorder_8u_C1I, CopyMirrorBorder_8u_C1I},
    {3, CopyReplicateBorder_8u_C3, CopyMirrorBorder_8u_C3, CopyReplicateBorder_8u_C3I, CopyMirrorBorder_8u_C3I},
    {4, CopyReplicateBorder_8u_C4, CopyMirrorBorder_8u_C4, CopyReplicateBorder_8u_C4I, CopyMirrorBorder_8u_C4I},
    {2, CopyReplicateBorder_16u_C1, CopyMirrorBorder_16u_C1, CopyReplicateBorder_16u_C1I, CopyMirrorBorder_16u_C1I},
    {6, CopyReplicateBorder_16u_C3, CopyMirrorBorder_16u_C3, CopyReplicateBorder_16u_C3I, CopyMirrorBorder_16u_C3I},
    {8, CopyReplicateBorder_16u_C4, CopyMirrorBorder_16u_C4, CopyReplicateBorder_16u_C4I, CopyMirrorBorder_16u_C4I},
    {4, CopyReplicateBorder_32f_C1, CopyMirrorBorder_32f_C1, CopyReplicateBorder_32f_C1I, CopyMirrorBorder_32f_C1I},
    {12, CopyReplicateBorder_32f_C3, CopyMirrorBorder_32f_C3, CopyReplicateBorder_32f_C3I, CopyMirrorBorder_32f_C3I},
    {16, CopyReplicateBorder_32f_C4, CopyMirrorBorder_32f_C4, CopyReplicateBorder_32f_C4I, CopyMirrorBorder_32f_C4I},
};

// Some borders are wider than the source, so the mirror turns more than once: 40 columns beside a
// source 9 wide span two and a half periods of 16. Others are missing on some sides, or on all.
const Geometry kGeometries[] = {{1, 1, 3, 2, 2, 1},  {2, 2, 5, 4, 3, 6}, {3, 4, 7, 0, 0, 5},
                                {70, 3, 1, 0, 1, 1}, {5, 2, 0, 0, 0, 0}, {9, 1, 40, 30, 0, 3}};

}  // namespace

TEST(CopyBorder, FollowsTheRuleOfItsKind) {
  for (const Member& member : kMembers)
    for (const Geometry& g : kGeometries)
      for (int slack : {0, 5})
        for (bool mirror : {false, true}) {
          const int bytes = member.pixelBytes;
          const auto index = mirror ? Mirrored : Clamped;
          Image<std::uint8_t> source(g.srcW, g.srcH, bytes, {.slack = slack}),
              copied(g.dstW(), g.dstH(), bytes, {slack}), filled(g.dstW(), g.dstH(), bytes, {slack}),
              expected(g.dstW(), g.dstH(), bytes);
          FillRandom(source, 0, 255);
          Fill(expected,
               [&](int x, int y, int c) { return source(index(x - g.left, g.srcW), index(y - g.top, g.srcH), c); });

          const Copy copy = mirror ? member.mirror : member.replicate;
          EXPECT_EQ(copy(source.data(), source.step(), g.srcW, g.srcH, copied.data(), copied.step(), g.dstW(), g.dstH(),
                         g.top, g.left),
                    StatusOk);
          ExpectSame(copied, expected);

          // The in-place functions expect the source inside the destination already, behind g.top
          // rows and g.left columns.
          for (int y = 0; y < g.srcH; ++y)
            for (int x = 0; x < g.srcW; ++x)
              for (int c = 0; c < bytes; ++c) filled(g.left + x, g.top + y, c) = source(x, y, c);
          // The pointer goes to the source's first pixel, not the destination's. The function has
          // to step back from it to reach the top and left borders.
          const InPlace fill = mirror ? member.mirrorInPlace : member.replicateInPlace;
          EXPECT_EQ(fill(&filled(g.left, g.top), filled.step(), g.srcW, g.srcH, g.dstW(), g.dstH(), g.top, g.left),
                    StatusOk);
          ExpectSame(filled, expected);
        }
}

// `value` is what the member takes: the constant itself, or a pointer to one for each channel.
template <class Member, class Value>
static void ExpectConstant(Member copy, Value value, const void* pixel, int pixelBytes) {
  for (const Geometry& g : kGeometries) {
    Image<std::uint8_t> source(g.srcW, g.srcH, pixelBytes), copied(g.dstW(), g.dstH(), pixelBytes, {.slack = 3}),
        expected(g.dstW(), g.dstH(), pixelBytes);
    FillRandom(source, 0, 255);
    Fill(expected, [&](int x, int y, int c) {
      const bool inside = x >= g.left && x < g.left + g.srcW && y >= g.top && y < g.top + g.srcH;
      // The constant is taken as bytes, not as a number, so that even a NaN can be compared.
      return inside ? source(x - g.left, y - g.top, c) : static_cast<const std::uint8_t*>(pixel)[c];
    });
    EXPECT_EQ(copy(source.data(), source.step(), g.srcW, g.srcH, copied.data(), copied.step(), g.dstW(), g.dstH(),
                   g.top, g.left, value),
              StatusOk);
    ExpectSame(copied, expected);
  }
}

TEST(CopyBorder, SurroundsWithAConstant) {
  const std::uint8_t byte = 200;
  const std::uint16_t word = 0x8001;
  // Bit 22 is clear, which makes this NaN signalling. Arithmetic on it would set the bit and give
  // 0x7FE00001, so the constant must be moved as it is.
  const std::uint32_t signallingNaN = 0x7FA00001;
  float number;
  std::memcpy(&number, &signallingNaN, sizeof(number));
  ExpectConstant(CopyConstBorder_8u_C1, byte, &byte, 1);
  ExpectConstant(CopyConstBorder_16u_C1, word, &word, 2);
  ExpectConstant(CopyConstBorder_32f_C1, number, &signallingNaN, 4);

  const std::uint8_t pixel[16] = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16};
  ExpectConstant(CopyConstBorder_8u_C3, pixel, pixel, 3);
  ExpectConstant(CopyConstBorder_8u_C4, pixel, pixel, 4);
  ExpectConstant(CopyConstBorder_16u_C3, pixel, pixel, 6);
  ExpectConstant(CopyConstBorder_16u_C4, pixel, pixel, 8);
  ExpectConstant(CopyConstBorder_32f_C3, pixel, pixel, 12);
  ExpectConstant(CopyConstBorder_32f_C4, pixel, pixel, 16);
}

TEST(CopyBorder, IsChosenByTypeAndChannels) {
  const struct {
    DataType type;
    int channels, pixelBytes;
  } cases[] = {{DataType8u, 1, 1},  {DataType8u, 3, 3},  {DataType8u, 4, 4},   {DataType16u, 1, 2}, {DataType16s, 3, 6},
               {DataType16s, 4, 8}, {DataType32f, 1, 4}, {DataType32f, 3, 12}, {DataType32f, 4, 16}};
  for (const auto& [type, channels, pixelBytes] : cases) {
    Image<std::uint8_t> pixel(1, 1, pixelBytes), copied(2, 1, pixelBytes), expected(2, 1, pixelBytes);
    FillRandom(pixel, 0, 255);
    Fill(expected, [&](int, int, int c) { return pixel(0, 0, c); });
    // The second column is all border. An entry for another pixel size would fill it with the
    // wrong bytes. Replicating needs no constant, hence the null pointer.
    kCopyBorder[BorderCopyLayout(type, channels)](BorderKind::Replicate, pixel.data(), pixel.step(), 1, 1,
                                                  copied.data(), copied.step(), 2, 1, 0, 0, nullptr);
    ExpectSame(copied, expected);
  }
}

TEST(CopyBorder, RefusesBadArgumentsInOrder) {
  std::uint8_t src[4] = {}, dst[4] = {7, 7, 7, 7};
  const auto copy = [&](const void* pSrc, int srcStep, int srcW, int dstW, int left, const void* pValue) {
    return CopyConstBorder_8u_C3(pSrc, srcStep, srcW, 1, dst, 4, dstW, 1, 0, left, pValue);
  };
  // The null image comes before its step of 0, that step before the width of 0, and the size
  // before the missing constant.
  EXPECT_EQ(copy(nullptr, 0, 1, 1, 0, src), ErrNullPtr);
  EXPECT_EQ(copy(src, 0, 0, 1, 0, src), ErrStep);
  EXPECT_EQ(copy(src, 4, 0, 1, 0, nullptr), ErrSize);
  EXPECT_EQ(copy(src, 4, 1, 1, -1, src), ErrSize);
  // Here left + srcW is INT_MAX + 4, which an int can't hold, so a sum of ints can't tell whether
  // the source fits.
  EXPECT_EQ(copy(src, 4, 5, 9, INT_MAX - 1, src), ErrSize);
  EXPECT_EQ(copy(src, 4, 1, 1, 0, nullptr), ErrNullPtr);
  EXPECT_EQ(CopyMirrorBorder_8u_C1(nullptr, 1, 1, 1, nullptr, 1, 1, 1, 0, 0), ErrNullPtr);
  EXPECT_EQ(CopyMirrorBorder_8u_C1(dst, 0, 1, 1, dst, 0, 1, 1, 0, 0), ErrStep);
  EXPECT_EQ(CopyMirrorBorder_8u_C1(dst, 0, 1, 1, dst, 4, 1, 1, 0, 0), StatusOk);  // in place: srcStep is ignored
  // This holds after the successful call too: its single pixel is source and destination at once,
  // and has no border.
  for (std::uint8_t byte : dst) EXPECT_EQ(byte, 7);
}
