// The gradients: their argument checks, and the loop that makes all outputs of a piece of a row together.
#include "features/derivative/gradient.h"

#include <algorithm>
#include <cmath>
#include <type_traits>

#include "core/check.h"
#include "core/map.h"
#include "features/derivative/kinds.h"
#include "features/derivative/polar.h"

namespace ryxcv {
namespace {

// Zero and negative steps give ErrStep. A positive one that is no multiple of the element, such as
// 6 for floats, gives ErrStepMultiple.
Status CheckStep(int step, std::size_t elementBytes) {
  if (step < 1) return ErrStep;
  return StepSplitsElement(step, elementBytes) ? ErrStepMultiple : StatusOk;
}

template <class T>
Status CheckOutput(const T* image, int step) {
  // A null output is one that the caller does not want, and its step may then be anything.
  return image == nullptr ? StatusOk : CheckStep(step, sizeof(T));
}

// Every flag but L1 means L2 here, so Gradient has to test it before. The pair (-3, 4) gives 7
// under L1 and 5 under L2.
template <class T>
void Magnitudes(const T* gx, const T* gy, T* magnitudes, int count, NormFlag normFlag) {
  if (normFlag == NormFlagL1)
    Map(gx, gy, magnitudes, count, [](T x, T y) { return static_cast<T>(std::abs(x) + std::abs(y)); });
  else if constexpr (std::is_same_v<T, float>)
    Magnitude32f(gx, gy, magnitudes, count);
  else
    Magnitude16sSfs(gx, gy, magnitudes, count, 0);
}

void Angles(const float* gy, const float* gx, float* angles, int count) { ArrayAtan2_32f(gy, gx, angles, count); }
// The arctangent takes floats, which hold every 16-bit number exactly. The count must not exceed
// kWindowColumns, the room in both arrays.
void Angles(const std::int16_t* gy, const std::int16_t* gx, float* angles, int count) {
  float y[kWindowColumns], x[kWindowColumns];
  std::copy_n(gy, count, y);
  std::copy_n(gx, count, x);
  ArrayAtan2_32f(y, x, angles, count);
}

// Element x of row y, or null in an output that is not wanted.
template <class T>
T* At(T* image, int step, std::ptrdiff_t x, std::ptrdiff_t y) {
  // The step counts bytes and x counts elements, so the row is found first. Null has to pass
  // through unchanged, since RunGradient takes it as the sign to skip an output.
  return image == nullptr ? nullptr : AddBytes(image, y * step) + x;
}

// Fills all wanted outputs of a piece before going on to the next, so that magnitudes and angles
// are made from derivatives just written. No output may share memory with the source, whose rows
// are read again for the rows below.
template <class Gx, class Gy, class Src, class Dst>
void RunGradient(const Source<Src>& source, Dst* pGx, int gxStep, Dst* pGy, int gyStep, Dst* pMag, int magStep,
                 float* pAngle, int angleStep, NormFlag normFlag) {
  // The windows are as large as Gx needs, so Gy must not have a larger radius.
  WindowRows<Src> windows(source, Gx::kRadius);
  for (std::ptrdiff_t y = 0; y < source.size.height; ++y)
    windows.ForColumns(y, [=](const Src* const* rows, int x, int count, bool) {
      // Magnitudes and angles need both derivatives. One that the caller does not want goes into
      // these arrays, which are overwritten with each piece. They start at the piece, as the
      // pointers from At do, so the code below need not tell them apart.
      Dst spareGx[kWindowColumns], spareGy[kWindowColumns];
      Dst* const gx = pGx == nullptr ? spareGx : At(pGx, gxStep, x, y);
      Dst* const gy = pGy == nullptr ? spareGy : At(pGy, gyStep, x, y);
      Gx::Fill(rows, gx, count, Pass::ColumnsFirst);
      Gy::Fill(rows, gy, count, Pass::ColumnsFirst);
      if (Dst* const magnitudes = At(pMag, magStep, x, y)) Magnitudes(gx, gy, magnitudes, count, normFlag);
      if (float* const angles = At(pAngle, angleStep, x, y)) Angles(gy, gx, angles, count);
    });
}

// The signs of Gx differ between the two sets. Pixels that grow by 1 from each column to the next
// give -8 under the 3x3 Sobel mask but 32 under Scharr, so their angles point in opposite
// directions. Gy is the row below minus the one above in both.
struct SobelGradient {
  using Gx3x3 = SobelVert3x3;
  using Gy3x3 = SobelHoriz3x3;
  using Gx5x5 = SobelVert5x5;
  using Gy5x5 = SobelHoriz5x5;
};
// The missing 5x5 names are what makes Gradient answer ErrMaskSize for that mask.
struct ScharrGradient {
  using Gx3x3 = ScharrVert3x3;
  using Gy3x3 = ScharrHoriz3x3;
};

// Tests the arguments, then turns the mask size into types, so that RunGradient is compiled once
// for each pair of masks. The order of the tests decides which status a call with several wrong
// arguments gets; the mask size comes last.
template <class Masks, class Src, class Dst>
Status Gradient(const Src* pSrc, int srcStep, Dst* pGx, int gxStep, Dst* pGy, int gyStep, Dst* pMag, int magStep,
                float* pAngle, int angleStep, int width, int height, MaskSize maskSize, NormFlag normFlag,
                BorderType borderType, Src borderValue, const std::uint8_t* pBuffer) {
  if (!BorderAccepted(borderType)) return ErrBorder;
  if (AnyNull(pSrc)) return ErrNullPtr;
  if (const Status status = CheckStep(srcStep, sizeof(Src))) return status;
  // The buffer must not be null, although nothing is read from it or written to it.
  if (AnyNull(pBuffer)) return ErrNullPtr;
  if (const Status status = CheckOutput(pGx, gxStep)) return status;
  if (const Status status = CheckOutput(pGy, gyStep)) return status;
  if (const Status status = CheckOutput(pMag, magStep)) return status;
  // The flag matters to magnitudes alone. Without them, any value passes.
  if (pMag != nullptr && normFlag != NormFlagL1 && normFlag != NormFlagL2) return ErrBadArg;
  if (const Status status = CheckOutput(pAngle, angleStep)) return status;
  if (IsEmpty({width, height})) return ErrSize;

  const Source<Src> source = {pSrc, srcStep, {width, height}, 1, Border(borderType), &borderValue};
  // The two arguments are empty objects that carry nothing but their types, from which Gx and Gy
  // are deduced.
  const auto run = [&]<class Gx, class Gy>(Gx, Gy) {
    RunGradient<Gx, Gy>(source, pGx, gxStep, pGy, gyStep, pMag, magStep, pAngle, angleStep, normFlag);
    return StatusOk;
  };
  if (maskSize == MaskSize3x3) return run(typename Masks::Gx3x3(), typename Masks::Gy3x3());
  // For a set without 5x5 masks the next line must not be compiled at all, since it names types
  // that do not exist there.
  if constexpr (requires { typename Masks::Gx5x5; })
    if (maskSize == MaskSize5x5) return run(typename Masks::Gx5x5(), typename Masks::Gy5x5());
  return ErrMaskSize;
}

// Plain differences of the two neighbours, not halved: in a row of 10, 20, 40 the middle pixel
// gets a gx of 30. Here gy is the row above minus the one below, opposite to the masks of
// RunGradient. Nothing is tested, and both outputs must be there.
template <class Src, class Dst>
void RunCentralDiff(const Source<Src>& source, Dst* pGx, int gxStep, Dst* pGy, int gyStep) {
  const int width = source.size.width, height = source.size.height;
  const Border& border = source.border;
  WindowRows<Src> windows(source, 1);
  for (std::ptrdiff_t y = 0; y < height; ++y) {
    Dst* const gx = At(pGx, gxStep, 0, y);
    Dst* const gy = At(pGy, gyStep, 0, y);
    windows.ForColumns(y, [=](const Src* const* rows, int x, int count, bool) {
#pragma GCC ivdep
      // At i = 0 and i = count - 1 this reads one column outside the piece, which the radius of 1
      // given to the windows allows for.
      for (int i = 0; i < count; ++i) gx[x + i] = static_cast<Dst>(rows[0][i + 1] - rows[0][i - 1]);
#pragma GCC ivdep
      for (int i = 0; i < count; ++i) gy[x + i] = static_cast<Dst>(rows[-1][i] - rows[1][i]);
    });
    // A mirrored pixel differs by 0 from itself even if it is infinite.
    if (border.kind != BorderKind::Mirror) continue;
    // At a mirrored edge both neighbours are the same pixel. Finite ones have given 0 already, but
    // infinity minus infinity is a NaN, which this replaces. Sides that are in memory have real
    // neighbours and keep their differences.
    if (!border.left) gx[0] = 0;
    if (!border.right) gx[width - 1] = 0;
    // Above the first row and below the last one, the same holds for gy in every column.
    if ((y == 0 && !border.above) || (y == height - 1 && !border.below)) std::fill_n(gy, width, Dst{0});
  }
}

}  // namespace

// The set of masks is given by name, while Src and Dst follow from the pointers.
#define GRADIENT_FILTER(name, Src, Dst, Masks)                                                                       \
  Status name(const Src* pSrc, int srcStep, Dst* pGx, int gxStep, Dst* pGy, int gyStep, Dst* pMag, int magStep,      \
              float* pAngle, int angleStep, int width, int height, MaskSize maskSize, NormFlag normFlag,             \
              BorderType borderType, Src borderValue, std::uint8_t* pBuffer) {                                       \
    return Gradient<Masks>(pSrc, srcStep, pGx, gxStep, pGy, gyStep, pMag, magStep, pAngle, angleStep, width, height, \
                           maskSize, normFlag, borderType, borderValue, pBuffer);                                    \
  }
GRADIENT_FILTER(GradientSobel_8u16s, std::uint8_t, std::int16_t, SobelGradient)
GRADIENT_FILTER(GradientScharr_8u16s, std::uint8_t, std::int16_t, ScharrGradient)
GRADIENT_FILTER(GradientSobel_32f, float, float, SobelGradient)
GRADIENT_FILTER(GradientScharr_32f, float, float, ScharrGradient)

// The gradients use no buffer. The numbers are kept, since callers may have stored them.
Status GradientGetBufferSize(int width, int height, MaskSize maskSize, DataType dataType, int channels, int* pSize) {
  if (AnyNull(pSize)) return ErrNullPtr;
  if (IsEmpty({width, height})) return ErrSize;
  if (maskSize != MaskSize3x3 && maskSize != MaskSize5x5) return ErrMaskSize;
  // The query accepts more than the filters above take: 16-bit sources and three channels as well.
  if (dataType != DataType8u && dataType != DataType16u && dataType != DataType16s && dataType != DataType32f)
    return ErrDataType;
  if (channels != 1 && channels != 3) return ErrChannels;

  const int radius = maskSize == MaskSize3x3 ? 1 : 2;
  const int elementBytes = dataType == DataType8u ? 1 : dataType == DataType32f ? 4 : 2;
  const int shorterSide = std::min(width, height);
  // The count of rows does not grow steadily with the image. Under a 5x5 mask, a shorter side of 7
  // gives 7 + 4 = 11 rows, but one of 8 gives 6.
  const int rows = shorterSide < 4 * radius ? shorterSide + 2 * radius : 3 * radius;
  const ByteCount copies = (ByteCount(std::max(width, height)) + 2 * radius) * (rows * channels * elementBytes);
  // For 640 x 480 bytes of one channel under a 3x3 mask, the copies take 642 * 3 = 1926 bytes, and
  // with 640 * 4 the answer is 4486.
  return StoreSize(copies + ByteCount(width) * (dataType == DataType8u ? 4 : 8), pSize);
}

// The source keeps the address of borderValue, which is good until this call returns. The caller
// must have tested the arguments, the border type among them.
void CentralDiffGradient8u16s(const std::uint8_t* pSrc, int srcStep, std::int16_t* pGx, int gxStep, std::int16_t* pGy,
                              int gyStep, int width, int height, BorderType borderType, std::uint8_t borderValue) {
  RunCentralDiff(Source<std::uint8_t>{pSrc, srcStep, {width, height}, 1, Border(borderType), &borderValue}, pGx, gxStep,
                 pGy, gyStep);
}
void CentralDiffGradient32f(const float* pSrc, int srcStep, float* pGx, int gxStep, float* pGy, int gyStep, int width,
                            int height, BorderType borderType, float borderValue) {
  RunCentralDiff(Source<float>{pSrc, srcStep, {width, height}, 1, Border(borderType), &borderValue}, pGx, gxStep, pGy,
                 gyStep);
}

}  // namespace ryxcv
