/* Integral images: sums over rectangles of any size for the price of four reads.
 *
 * The integral image of w x h pixels has w + 1 columns and h + 1 rows. Its element in row y, column x is the sum of all
 * pixels above and to the left, so that the first row and the first column hold 0:
 *
 *                      0  0  0  0
 *     1 2 3            0  1  3  6
 *     4 5 6            0  5 12 21
 *
 *   int32_t* sums = malloc((w + 1) * (h + 1) * sizeof(int32_t));
 *   const int row = w + 1;
 *   ryxiIntegral_8u32s_C1R(image, step, sums, row * sizeof(int32_t), size, 0);
 *
 *   // the sum of the pixels left ... right-1 in the rows top ... bottom-1
 *   sums[bottom * row + right] - sums[top * row + right] - sums[bottom * row + left] + sums[top * row + left]
 *
 * The SqrIntegral functions also write the sums of the squares. `val` and `valSqr` are added to all elements; they
 * cancel in the sum of a rectangle.
 *
 * Tilted integral images serve rectangles that are turned by 45 degrees. They have w + 2 columns and h + 2 rows. Such a
 * rectangle hangs from its top corner, `a` steps down and to the right by `b` steps down and to the left. Each step
 * adds two pixels: with the corner in row r, column c of the integral image, the first are those of row r at the
 * columns c - 1 and c. The sum of all 2ab pixels is
 *
 *   T(r + a + b, c + a - b) - T(r + b, c - b) - T(r + a, c + a) + T(r, c)
 *
 * 32s sums wrap around beyond 32 bits, which does no harm where the sum of the rectangle itself fits. 32f sums are
 * exact up to 2^24, as in a white picture of 256x256 pixels; larger ones need 32s sums for deviations and classifiers.
 * Source and results do not overlap. */
#ifndef RYXCV_INTEGRAL_H
#define RYXCV_INTEGRAL_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

RYXCV_API Status RYXCV_CALL ryxiIntegral_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                 ImageSize roiSize);
RYXCV_API Status RYXCV_CALL ryxiIntegral_8u32f_C1R(const uint8_t* pSrc, int srcStep, float* pDst, int dstStep,
                                                   ImageSize roiSize, float val);
RYXCV_API Status RYXCV_CALL ryxiIntegral_8u32s_C1R(const uint8_t* pSrc, int srcStep, int32_t* pDst, int dstStep,
                                                   ImageSize roiSize, int32_t val);
RYXCV_API Status RYXCV_CALL ryxiSqrIntegral_8u32f64f_C1R(const uint8_t* pSrc, int srcStep, float* pDst, int dstStep,
                                                         double* pSqr, int sqrStep, ImageSize roiSize, float val,
                                                         double valSqr);
RYXCV_API Status RYXCV_CALL ryxiSqrIntegral_8u32s64f_C1R(const uint8_t* pSrc, int srcStep, int32_t* pDst, int dstStep,
                                                         double* pSqr, int sqrStep, ImageSize roiSize, int32_t val,
                                                         double valSqr);
RYXCV_API Status RYXCV_CALL ryxiSqrIntegral_8u32s_C1R(const uint8_t* pSrc, int srcStep, int32_t* pDst, int dstStep,
                                                      int32_t* pSqr, int sqrStep, ImageSize roiSize, int32_t val,
                                                      int32_t valSqr);

RYXCV_API Status RYXCV_CALL ryxiTiltedIntegral_8u32f_C1R(const uint8_t* pSrc, int srcStep, float* pDst, int dstStep,
                                                         ImageSize roiSize, float val);
RYXCV_API Status RYXCV_CALL ryxiTiltedIntegral_8u32s_C1R(const uint8_t* pSrc, int srcStep, int32_t* pDst, int dstStep,
                                                         ImageSize roiSize, int32_t val);
RYXCV_API Status RYXCV_CALL ryxiTiltedSqrIntegral_8u32f64f_C1R(const uint8_t* pSrc, int srcStep, float* pDst,
                                                               int dstStep, double* pSqr, int sqrStep,
                                                               ImageSize roiSize, float val, double valSqr);
RYXCV_API Status RYXCV_CALL ryxiTiltedSqrIntegral_8u32s64f_C1R(const uint8_t* pSrc, int srcStep, int32_t* pDst,
                                                               int dstStep, double* pSqr, int sqrStep,
                                                               ImageSize roiSize, int32_t val, double valSqr);
RYXCV_API Status RYXCV_CALL ryxiTiltedSqrIntegral_8u32s_C1R(const uint8_t* pSrc, int srcStep, int32_t* pDst,
                                                            int dstStep, int32_t* pSqr, int sqrStep, ImageSize roiSize,
                                                            int32_t val, int32_t valSqr);

/* The standard deviation of the pixels under a rectangle that moves over the image. For the position (px, py), element
 * [py][px] of the result, it covers the columns px + rect.x ... and the rows py + rect.y ... of the image.
 *
 * pSrc and pSqr are what a SqrIntegral function wrote. An image of w x h pixels has (w + 1 - rect.x - rect.width) x
 * (h + 1 - rect.y - rect.height) positions; a larger region reads outside the integral images, which nothing tests.
 *
 * The _32s functions multiply the result by 2^-scaleFactor and round halves up. The squares of the pixels under the
 * rectangle must add up to less than 2^32, as those of 257x257 white ones do. */
RYXCV_API Status RYXCV_CALL ryxiRectStdDev_32f_C1R(const float* pSrc, int srcStep, const double* pSqr, int sqrStep,
                                                   float* pDst, int dstStep, ImageSize roiSize, ImageRect rect);
RYXCV_API Status RYXCV_CALL ryxiRectStdDev_32s32f_C1R(const int32_t* pSrc, int srcStep, const double* pSqr, int sqrStep,
                                                      float* pDst, int dstStep, ImageSize roiSize, ImageRect rect);
RYXCV_API Status RYXCV_CALL ryxiRectStdDev_32s_C1RSfs(const int32_t* pSrc, int srcStep, const int32_t* pSqr,
                                                      int sqrStep, int32_t* pDst, int dstStep, ImageSize roiSize,
                                                      ImageRect rect, int scaleFactor);

/* The same for a rectangle turned by 45 degrees, from what a TiltedSqrIntegral function wrote. Its top corner is found
 * in the tilted images: from element (px, py), rect.x steps down and to the right, then rect.y steps down and to the
 * left. From there rect.width and rect.height count steps in the same directions.
 *
 * Of the tilted images, the columns px + rect.x - rect.y - rect.height ... px + rect.x - rect.y + rect.width and the
 * rows py + rect.x + rect.y ... py + rect.x + rect.y + rect.width + rect.height are read. Where the first column is
 * negative, pass pointers into the images that are as many columns further on. Their steps must hold
 * roiSize.width + rect.x + rect.y + rect.width + rect.height - 1 elements, even where fewer are read. */
RYXCV_API Status RYXCV_CALL ryxiTiltedRectStdDev_32f_C1R(const float* pSrc, int srcStep, const double* pSqr,
                                                         int sqrStep, float* pDst, int dstStep, ImageSize roiSize,
                                                         ImageRect rect);
RYXCV_API Status RYXCV_CALL ryxiTiltedRectStdDev_32s32f_C1R(const int32_t* pSrc, int srcStep, const double* pSqr,
                                                            int sqrStep, float* pDst, int dstStep, ImageSize roiSize,
                                                            ImageRect rect);
RYXCV_API Status RYXCV_CALL ryxiTiltedRectStdDev_32s_C1RSfs(const int32_t* pSrc, int srcStep, const int32_t* pSqr,
                                                            int sqrStep, int32_t* pDst, int dstStep, ImageSize roiSize,
                                                            ImageRect rect, int scaleFactor);

#ifdef __cplusplus
}
#endif

#endif
