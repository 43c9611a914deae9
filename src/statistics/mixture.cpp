// The background of a video: a mixture of Gaussians for each pixel.
#include "statistics/mixture.h"

#include "core/check.h"

namespace ryxcv {
namespace {

// Only the number of pixels is compared, not the shape. Mixtures are numbered in running order, so
// a region of another width is accepted but pairs its pixels with other mixtures. The product is
// taken in 64 bits: 50000 x 50000 would overflow an int.
bool HoldsRegion(const FgmmState& state, ImageSize size) {
  return !IsEmpty(size) && std::int64_t{size.width} * size.height <= state.pixels;
}

// How much the next frame counts: what the caller says, or 1/2, 1/4, 1/6 … 1/historyLength.
double LearningRate(double given, const FgmmState& state) {
  if (given >= 0) return given;
  // Widened before doubling, since frameCount can be as large as 32 bits allow.
  const std::uint64_t frames = 2 * std::uint64_t{state.frameCount} + 2;
  // With a historyLength of 100, the first frame counts 1/2, the 50th 1/100, and so do all later
  // ones. The lower bound of 1 prevents a division by zero.
  return 1.0 / static_cast<double>(std::clamp<std::uint64_t>(state.model.historyLength, 1, frames));
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// There is room for more than the state holds. Callers may have stored these numbers.
Status RYXCV_CALL ryxiFGMMGetBufferSize_8u_C3R(ImageSize roiSize, int nGauss, int* pBufSize) {
  if (AnyNull(pBufSize)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  // The number of components of a pixel is stored in one byte.
  if (nGauss < 1 || nGauss > UINT8_MAX) return ErrBadArg;
  const ByteCount pixels = ByteCount(roiSize.width) * roiSize.height, components = pixels * nGauss;
  return StoreSize(RoundUp(ByteCount(nGauss) * 4, 32) * 3 + RoundUp(pixels, 32) + RoundUp(components * 4, 32) * 2 +
                       RoundUp(components * 16, 32) + 384,
                   pBufSize);
}

Status RYXCV_CALL ryxiFGMMInit_8u_C3R(ImageSize roiSize, int nGauss, const FgmmModel* pModel, FgmmState* pState) {
  if (AnyNull(pModel, pState)) return ErrNullPtr;
  int size = 0;
  if (const Status status = ryxiFGMMGetBufferSize_8u_C3R(roiSize, nGauss, &size)) return status;
  // Clears as many bytes as the size function reports, so the caller must have allocated that
  // many. A count of 0 makes the first frame give each pixel its first component.
  MemZero(pState, size);
  *pState = {0, nGauss, roiSize.width * roiSize.height, *pModel};
  // Overrides what the caller's model says. A later model may use fewer components, but not more
  // than the capacity.
  pState->model.gaussiansInUse = nGauss;
  return StatusOk;
}

Status RYXCV_CALL ryxiFGMMForeground_8u_C3R(const std::uint8_t* pSrc, int srcStep, std::uint8_t* pDst, int dstStep,
                                            ImageSize roiSize, FgmmState* pState, const FgmmModel* pModel,
                                            double learningRate) {
  if (AnyNull(pSrc, pDst, pState)) return ErrNullPtr;
  if (srcStep < 1 || dstStep < 1) return ErrStep;
  if (!HoldsRegion(*pState, roiSize)) return ErrSize;
  if (pModel != nullptr) {
    if (pModel->gaussiansInUse < 1 || pModel->gaussiansInUse > static_cast<std::uint32_t>(pState->capacity))
      return ErrBadArg;
    // The new model stays in force for later calls that pass none.
    pState->model = *pModel;
  }

  const FgmmModel model = pState->model;
  const double rate = LearningRate(learningRate, *pState);
  const float learn = static_cast<float>(rate);
  const MixtureRates rates = {learn, 1 - learn, static_cast<float>(model.complexityReduction * rate)};
  // After LearningRate, which needs the number of frames before this one. The count stops at its
  // maximum, because wrapping to 0 would set the automatic rate back to 1/2.
  if (pState->frameCount < UINT32_MAX) ++pState->frameCount;

  const Mixture first = pState->First();
  std::ptrdiff_t i = 0;
  for (int y = 0; y < roiSize.height; ++y) {
    const std::uint8_t* const src = AddBytes(pSrc, std::ptrdiff_t{y} * srcStep);
    std::uint8_t* const dst = AddBytes(pDst, std::ptrdiff_t{y} * dstStep);
    for (std::ptrdiff_t x = 0; x < roiSize.width; ++x, ++i) {
      const Mixture mixture = first + i;
      const FourFloats colour = LoadColour(src + 3 * x);
      // Learn changes the mixture before IsShadow looks at it, so the order of the two calls
      // matters.
      if (mixture.Learn(colour, model, rates))
        dst[x] = 0;
      else
        dst[x] = model.detectShadows != 0 && mixture.IsShadow(colour, model) ? model.shadowValue : 255;
    }
  }
  return StatusOk;
}

Status RYXCV_CALL ryxiFGMMBackground_8u_C3R(std::uint8_t* pDst, int dstStep, ImageSize roiSize,
                                            const FgmmState* pState) {
  if (AnyNull(pDst, pState)) return ErrNullPtr;
  if (dstStep < 1) return ErrStep;
  if (!HoldsRegion(*pState, roiSize)) return ErrSize;
  const Mixture first = pState->First();
  std::ptrdiff_t i = 0;
  for (int y = 0; y < roiSize.height; ++y) {
    std::uint8_t* const dst = AddBytes(pDst, std::ptrdiff_t{y} * dstStep);
    for (std::ptrdiff_t x = 0; x < roiSize.width; ++x, ++i) {
      const FourFloats colour = (first + i).Background(pState->model.backgroundRatio);
      // The fourth lane comes from the variances and is not a colour.
      for (int c = 0; c < 3; ++c) dst[3 * x + c] = ToElement<std::uint8_t, Rounding::Nearest>(colour[c]);
    }
  }
  return StatusOk;
}
