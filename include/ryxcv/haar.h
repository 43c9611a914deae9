/* Haar classifiers: find objects by cascades of simple tests on an integral image.
 *
 * A feature is a weighted sum of the pixels in a few rectangles. It is compared with its threshold times the local
 * contrast, and picks one of two values. A stage adds up these values and keeps the positions where the sum reaches the
 * threshold of the stage. A cascade runs one stage after the other on the positions that are left.
 *
 * A stage of one feature, a dark bar between bright ones: three times the middle of the window less the whole. The
 * threshold is negative, so that a flat area, where sum and contrast are 0, is no bar.
 *
 *   const ImageRect rects[] = {{0, 0, 9, 6}, {3, 0, 3, 6}};   // x, y, width, height in the window
 *   const float weights[] = {-1, 3};
 *   const float threshold = -40, below = 1, above = 0;
 *   const int rectCount = 2;
 *
 *   int bytes;
 *   ryxiHaarClassifierGetSize(DataType32f, size, &rectCount, 1, &bytes);
 *   HaarClassifierState* stage = malloc(bytes);
 *   ryxiHaarClassifierInit_32f(stage, rects, weights, &threshold, &below, &above, &rectCount, 1);
 *
 * With the integral images `sums` (32s) and `squares` (64f) of ryxiSqrIntegral_8u32s64f_C1R, two stages run like this:
 *
 *   ImageSize positions = {width + 1 - 9, height + 1 - 6};    // of a window of 9x6 pixels
 *   ryxiRectStdDev_32s32f_C1R(sums, sumStep, squares, sqrStep, norm, normStep, positions, rects[0]);
 *   memset(mask, 1, positions.width * positions.height);      // all positions are candidates
 *   int found;
 *   ryxiApplyHaarClassifier_32s32f_C1R(sums, sumStep, norm, normStep, mask, positions.width, positions, &found,
 *                                      0.5f, stage);
 *   ryxiApplyHaarClassifier_32s32f_C1R(sums, sumStep, norm, normStep, mask, positions.width, positions, &found,
 *                                      0.5f, secondStage);
 *
 * Now `mask` is 0 but at the positions of the `found` bars. Soft noise on a gray wall has thousands of them: for
 * photographs, raise `norm` to a least contrast first, such as 12.
 *
 * Evaluations only read a stage: any number of threads may scan with one at the same time, images of any width. */
#ifndef RYXCV_HAAR_H
#define RYXCV_HAAR_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* A stage. Only the library looks inside. */
typedef struct HaarClassifierState HaarClassifierState;

/* The bytes of a stage: pNum[i] is the number of rectangles of feature i, `length` the number of features. The data
 * type is DataType32f or DataType32s. The stage serves regions of any size, not only of roiSize. */
RYXCV_API Status RYXCV_CALL ryxiHaarClassifierGetSize(DataType dataType, ImageSize roiSize, const int* pNum, int length,
                                                      int* pSize);

/* Builds a stage. pFeature and pWeight hold the rectangles of feature 0, then those of feature 1, and so on; the other
 * arrays have one element for each feature. A feature picks pVal1 where its sum is below pThreshold times the norm,
 * else pVal2.
 *
 * Features with two rectangles are added up first, then those with three, then the others. */
RYXCV_API Status RYXCV_CALL ryxiHaarClassifierInit_32f(HaarClassifierState* pState, const ImageRect* pFeature,
                                                       const float* pWeight, const float* pThreshold,
                                                       const float* pVal1, const float* pVal2, const int* pNum,
                                                       int length);
RYXCV_API Status RYXCV_CALL ryxiHaarClassifierInit_32s(HaarClassifierState* pState, const ImageRect* pFeature,
                                                       const int32_t* pWeight, const int32_t* pThreshold,
                                                       const int32_t* pVal1, const int32_t* pVal2, const int* pNum,
                                                       int length);

/* The same with rectangles that are turned by 45 degrees: x and y are the top corner, `width` counts steps down and to
 * the right, `height` steps down and to the left. It is at most x + 1. The first pixels are those of row y + 1 in the
 * columns x and x + 1. Features keep their order. Only the Mixed functions below serve such a stage. */
RYXCV_API Status RYXCV_CALL ryxiTiltedHaarClassifierInit_32f(HaarClassifierState* pState, const ImageRect* pFeature,
                                                             const float* pWeight, const float* pThreshold,
                                                             const float* pVal1, const float* pVal2, const int* pNum,
                                                             int length);
RYXCV_API Status RYXCV_CALL ryxiTiltedHaarClassifierInit_32s(HaarClassifierState* pState, const ImageRect* pFeature,
                                                             const int32_t* pWeight, const int32_t* pThreshold,
                                                             const int32_t* pVal1, const int32_t* pVal2,
                                                             const int* pNum, int length);

/* Tilts those features of an upright stage whose byte in pMask is not 0. This can be done once. Each rectangle keeps
 * its x, y, width and height, and is read as above; with `flag` 0 it is turned about its lower left corner instead,
 * which becomes its lowest. ErrBadArg where a rectangle would leave the window by more than one row or column; then the
 * stage stays as it was. */
RYXCV_API Status RYXCV_CALL ryxiTiltHaarFeatures_32f(const uint8_t* pMask, int flag, HaarClassifierState* pState);
RYXCV_API Status RYXCV_CALL ryxiTiltHaarFeatures_32s(const uint8_t* pMask, int flag, HaarClassifierState* pState);

/* The window that the rectangles of a stage span. In an image of w x h pixels, a window of W x H has
 * (w + 1 - W) x (h + 1 - H) positions. */
RYXCV_API Status RYXCV_CALL ryxiGetHaarClassifierSize_32f(const HaarClassifierState* pState, ImageSize* pSize);
RYXCV_API Status RYXCV_CALL ryxiGetHaarClassifierSize_32s(const HaarClassifierState* pState, ImageSize* pSize);

/* Runs a stage at all positions whose byte in pMask is not 0. Where its sum is below `threshold`, that byte becomes 0.
 * *pPositive receives the number of positions that are left.
 *
 * pSrc is an integral image, for large pictures one of 32s sums (see integral.h). pNorm has one element for each
 * position. The window must lie in the image at all `roiSize` positions; nothing tests this.
 *
 * The _32s functions calculate with integers. They multiply the sum of a feature by 2^-scaleFactor before they compare
 * it; scaleFactor is 0 or negative. */
RYXCV_API Status RYXCV_CALL ryxiApplyHaarClassifier_32f_C1R(const float* pSrc, int srcStep, const float* pNorm,
                                                            int normStep, uint8_t* pMask, int maskStep,
                                                            ImageSize roiSize, int* pPositive, float threshold,
                                                            const HaarClassifierState* pState);
RYXCV_API Status RYXCV_CALL ryxiApplyHaarClassifier_32s32f_C1R(const int32_t* pSrc, int srcStep, const float* pNorm,
                                                               int normStep, uint8_t* pMask, int maskStep,
                                                               ImageSize roiSize, int* pPositive, float threshold,
                                                               const HaarClassifierState* pState);
RYXCV_API Status RYXCV_CALL ryxiApplyHaarClassifier_32s_C1RSfs(const int32_t* pSrc, int srcStep, const int32_t* pNorm,
                                                               int normStep, uint8_t* pMask, int maskStep,
                                                               ImageSize roiSize, int* pPositive, int32_t threshold,
                                                               const HaarClassifierState* pState, int scaleFactor);

/* The same for stages that may have tilted features. These read pTilt, the tilted integral image of the same pixels. */
RYXCV_API Status RYXCV_CALL ryxiApplyMixedHaarClassifier_32f_C1R(const float* pSrc, int srcStep, const float* pTilt,
                                                                 int tiltStep, const float* pNorm, int normStep,
                                                                 uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                                 int* pPositive, float threshold,
                                                                 const HaarClassifierState* pState);
RYXCV_API Status RYXCV_CALL ryxiApplyMixedHaarClassifier_32s32f_C1R(const int32_t* pSrc, int srcStep,
                                                                    const int32_t* pTilt, int tiltStep,
                                                                    const float* pNorm, int normStep, uint8_t* pMask,
                                                                    int maskStep, ImageSize roiSize, int* pPositive,
                                                                    float threshold, const HaarClassifierState* pState);
RYXCV_API Status RYXCV_CALL ryxiApplyMixedHaarClassifier_32s_C1RSfs(const int32_t* pSrc, int srcStep,
                                                                    const int32_t* pTilt, int tiltStep,
                                                                    const int32_t* pNorm, int normStep, uint8_t* pMask,
                                                                    int maskStep, ImageSize roiSize, int* pPositive,
                                                                    int32_t threshold,
                                                                    const HaarClassifierState* pState, int scaleFactor);

#ifdef __cplusplus
}
#endif

#endif
