/* How far each pixel is from the nearest pixel that is 0. All other values are the same:
 *
 *   7 7 0 9 9 9 9 0  ->  2 1 0 1 2 2 1 0
 *
 *   ryxiDistanceTransform_3x3_*, _5x5_*   the cheapest way there, in steps from pixel to pixel
 *   ryxiTrueDistanceTransform_*           the exact distance
 *   ryxiFastMarching_*                    the distance to the edge of a mask, on both sides of it
 *
 * Steps cost what a metric says: to a neighbour beside, above or below; to a diagonal one; and, with the 5x5 mask, a
 * knight's move. ryxiGetDistanceTransformMask_* suggests metrics:
 *
 *   float metric[3];
 *   ryxiGetDistanceTransformMask_32f(5, NormCodeL2, metric);  // 1, 1.4 and 2.1969: at most 2% off
 *   ryxiDistanceTransform_5x5_8u32f_C1R(image, step, distances, distanceStep, size, metric); */
#ifndef RYXCV_DISTANCE_H
#define RYXCV_DISTANCE_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Writes the two costs of a 3x3 mask, or the three of a 5x5 one. `kerSize` is 3 or 5, `norm` tells which distance they
 * approximate: the larger of both coordinates, their sum, or the Euclidean one. */
RYXCV_API Status RYXCV_CALL ryxiGetDistanceTransformMask_32f(int kerSize, NormCode norm, float* pMetrics);
/* Whole numbers for the results of type 8u and 16u. The Euclidean ones count a pixel as 2 (3x3) or 5 (5x5). */
RYXCV_API Status RYXCV_CALL ryxiGetDistanceTransformMask_32s(int kerSize, NormCode norm, int32_t* pMetrics);
/* The same floats for a `maskType` of 10 * kerSize + norm, such as 52. */
RYXCV_API Status RYXCV_CALL ryxiGetDistanceTransformMask(int maskType, float* pMetrics);

/* All costs are above 0. Without a zero pixel, all distances are the largest value that their type has; whole numbers
 * stop there, too. Functions that end in _C1IR write the distances over the image. */
RYXCV_API Status RYXCV_CALL ryxiDistanceTransform_3x3_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst,
                                                             int dstStep, ImageSize roiSize, const int32_t* pMetrics);
RYXCV_API Status RYXCV_CALL ryxiDistanceTransform_3x3_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, ImageSize roiSize,
                                                              const int32_t* pMetrics);
RYXCV_API Status RYXCV_CALL ryxiDistanceTransform_3x3_8u16u_C1R(const uint8_t* pSrc, int srcStep, uint16_t* pDst,
                                                                int dstStep, ImageSize roiSize,
                                                                const int32_t* pMetrics);
RYXCV_API Status RYXCV_CALL ryxiDistanceTransform_3x3_8u32f_C1R(const uint8_t* pSrc, int srcStep, float* pDst,
                                                                int dstStep, ImageSize roiSize, const float* pMetrics);
RYXCV_API Status RYXCV_CALL ryxiDistanceTransform_5x5_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst,
                                                             int dstStep, ImageSize roiSize, const int32_t* pMetrics);
RYXCV_API Status RYXCV_CALL ryxiDistanceTransform_5x5_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, ImageSize roiSize,
                                                              const int32_t* pMetrics);
RYXCV_API Status RYXCV_CALL ryxiDistanceTransform_5x5_8u16u_C1R(const uint8_t* pSrc, int srcStep, uint16_t* pDst,
                                                                int dstStep, ImageSize roiSize,
                                                                const int32_t* pMetrics);
RYXCV_API Status RYXCV_CALL ryxiDistanceTransform_5x5_8u32f_C1R(const uint8_t* pSrc, int srcStep, float* pDst,
                                                                int dstStep, ImageSize roiSize, const float* pMetrics);

/* Euclidean distances. Without a zero pixel, all are 1.8446743e19. */
RYXCV_API Status RYXCV_CALL ryxiTrueDistanceTransformGetBufferSize_8u32f_C1R(ImageSize roiSize, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiTrueDistanceTransform_8u32f_C1R(const uint8_t* pSrc, int srcStep, float* pDst,
                                                                int dstStep, ImageSize roiSize, uint8_t* pBuffer);

/* Distances as a front would measure them that leaves the edge of a mask at constant speed. They are positive inside,
 * where the source is not 0, and negative outside, down to -radius; beyond it, and everywhere outside for a radius of
 * 0, they are 0. Without a zero pixel, all are 999999 or more. With a radius of 2:
 *
 *   9 9 9 0 0 0 0  ->  3 2 1 -1e-10 -1 -2 0
 *
 * Inpainting takes such a map (see inpaint.h). */
RYXCV_API Status RYXCV_CALL ryxiFastMarchingGetBufferSize_8u32f_C1R(ImageSize roiSize, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFastMarching_8u32f_C1R(const uint8_t* pSrc, int srcStep, float* pDst, int dstStep,
                                                       ImageSize roiSize, float radius, uint8_t* pBuffer);

#ifdef __cplusplus
}
#endif

#endif
