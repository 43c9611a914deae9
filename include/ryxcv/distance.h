/* Distances to the nearest zero pixel.
 */
#ifndef RYXCV_DISTANCE_H
#define RYXCV_DISTANCE_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

RYXCV_API Status RYXCV_CALL ryxiGetDistanceTransformMask_32f(int kerSize, NormCode norm, float* pMetrics);
RYXCV_API Status RYXCV_CALL ryxiGetDistanceTransformMask_32s(int kerSize, NormCode norm, int32_t* pMetrics);
RYXCV_API Status RYXCV_CALL ryxiGetDistanceTransformMask(int maskType, float* pMetrics);

RYXCV_API Status RYXCV_CALL ryxiDistanceTransform_3x3_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst,
                                                             int dstStep, ImageSize roiSize, const int32_t* pMetrics);
RYXCV_API Status RYXCV_CALL ryxiDistanceTransform_3x3_8u16u_C1R(const uint8_t* pSrc, int srcStep, uint16_t* pDst,
                                                                int dstStep, ImageSize roiSize,
                                                                const int32_t* pMetrics);
RYXCV_API Status RYXCV_CALL ryxiDistanceTransform_3x3_8u32f_C1R(const uint8_t* pSrc, int srcStep, float* pDst,
                                                                int dstStep, ImageSize roiSize, const float* pMetrics);
RYXCV_API Status RYXCV_CALL ryxiDistanceTransform_5x5_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst,
                                                             int dstStep, ImageSize roiSize, const int32_t* pMetrics);
RYXCV_API Status RYXCV_CALL ryxiDistanceTransform_5x5_8u16u_C1R(const uint8_t* pSrc, int srcStep, uint16_t* pDst,
                                                                int dstStep, ImageSize roiSize,
                                                                const int32_t* pMetrics);
RYXCV_API Status RYXCV_CALL ryxiDistanceTransform_5x5_8u32f_C1R(const uint8_t* pSrc, int srcStep, float* pDst,
                                                                int dstStep, ImageSize roiSize, const float* pMetrics);
RYXCV_API Status RYXCV_CALL ryxiDistanceTransform_3x3_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, ImageSize roiSize,
                                                              const int32_t* pMetrics);
RYXCV_API Status RYXCV_CALL ryxiDistanceTransform_5x5_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, ImageSize roiSize,
                                                              const int32_t* pMetrics);

RYXCV_API Status RYXCV_CALL ryxiTrueDistanceTransformGetBufferSize_8u32f_C1R(ImageSize roiSize, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiTrueDistanceTransform_8u32f_C1R(const uint8_t* pSrc, int srcStep, float* pDst,
                                                                int dstStep, ImageSize roiSize, uint8_t* pBuffer);

RYXCV_API Status RYXCV_CALL ryxiFastMarchingGetBufferSize_8u32f_C1R(ImageSize roiSize, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFastMarching_8u32f_C1R(const uint8_t* pSrc, int srcStep, float* pDst, int dstStep,
                                                       ImageSize roiSize, float radius, uint8_t* pBuffer);

#ifdef __cplusplus
}
#endif

#endif
