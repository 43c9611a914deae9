/* Finds what moves in front of a still camera. Each pixel has a few Gaussians that tell which colours it has shown, how
 * often, and how much they vary. Colours that are there most of the time are the background.
 *
 *   const FgmmModel model = {
 *       .historyLength = 500, .gaussiansInUse = 5,
 *       .initialVariance = 15, .minVariance = 4, .maxVariance = 75,
 *       .backgroundThreshold = 16, .backgroundRatio = 0.9f, .fitThreshold = 9, .complexityReduction = 0.05f,
 *       .shadowValue = 127, .detectShadows = 1, .shadowTau = 0.5f};
 *
 *   int bytes;
 *   ryxiFGMMGetBufferSize_8u_C3R(size, 5, &bytes);
 *   FgmmState* state = malloc(bytes);
 *   ryxiFGMMInit_8u_C3R(size, 5, &model, state);
 *   while (NextFrame(frame))
 *     ryxiFGMMForeground_8u_C3R(frame, frameStep, mask, maskStep, size, state, NULL, -1);
 *   ryxiFGMMBackground_8u_C3R(image, imageStep, size, state);     // the scene without what moves
 *
 * The mask is 0 for the background, 255 for the foreground, and shadowValue for shadows on the background. The first
 * frame is all foreground or shadow. */
#ifndef RYXCV_BACKGROUND_H
#define RYXCV_BACKGROUND_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Variances are those of one channel, in squared gray levels. Distances between colours are squared, too: the sum over
 * the three channels. */
typedef struct FgmmModel {
  uint32_t historyLength; /* the frames over which the automatic learning rate sinks: 1/2, 1/4, 1/6 … 1/historyLength */
  uint32_t gaussiansInUse; /* for each pixel: from 1 to the number given to Init, which ignores this field */
  float initialVariance;   /* of a new Gaussian */
  float minVariance;       /* variances stay between these two */
  float maxVariance;
  float backgroundThreshold; /* background: the distance from a mean is below this many variances */
  float backgroundRatio;     /* the heaviest Gaussians are the background, until their weights exceed this sum */
  float fitThreshold;        /* a Gaussian learns a colour whose distance is below this many variances */
  float complexityReduction; /* each frame takes this times the learning rate from all weights; rare colours vanish */
  uint8_t shadowValue;       /* for shadows in the mask */
  uint8_t detectShadows;     /* 0: shadows are foreground */
  float shadowTau;           /* a shadow leaves at least this part of the brightness */
} FgmmModel;

/* The Gaussians of all pixels. Only the library looks inside. */
typedef struct FgmmState FgmmState;

/* The bytes of a state with up to nGauss Gaussians for each pixel, 1 to 255. */
RYXCV_API Status RYXCV_CALL ryxiFGMMGetBufferSize_8u_C3R(ImageSize roiSize, int nGauss, int* pBufSize);
/* Starts afresh: no pixel has been seen. */
RYXCV_API Status RYXCV_CALL ryxiFGMMInit_8u_C3R(ImageSize roiSize, int nGauss, const FgmmModel* pModel,
                                                FgmmState* pState);

/* Learns the next frame, and tells in the one-channel mask pDst what is foreground. The region is that of Init.
 *
 * pModel replaces the parameters, from this frame on; it may be null. learningRate is the weight of the frame, 0 to 1;
 * if it is negative, it follows from the number of frames seen. At 0, nothing is learned but the first frame. */
RYXCV_API Status RYXCV_CALL ryxiFGMMForeground_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                      ImageSize roiSize, FgmmState* pState, const FgmmModel* pModel,
                                                      double learningRate);

/* Draws the background: the mean of its Gaussians, by weight. Pixels that have not been seen are black. */
RYXCV_API Status RYXCV_CALL ryxiFGMMBackground_8u_C3R(uint8_t* pDst, int dstStep, ImageSize roiSize,
                                                      const FgmmState* pState);

#ifdef __cplusplus
}
#endif

#endif
