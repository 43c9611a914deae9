/* Gradients of colour images. */
#ifndef RYXCV_EDGES_H
#define RYXCV_EDGES_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Makes one gradient of the three that a colour image has in each pixel:
 *
 *   NormCodeInf   the largest; for floats, the largest magnitude
 *   NormCodeL1    the mean, rounded; 16u images get up to 4 less. For floats, the sum of the magnitudes
 *   NormCodeL2    the root of the mean square */
RYXCV_API Status RYXCV_CALL ryxiGradientColorToGray_8u_C3C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst,
                                                             int dstStep, ImageSize roiSize, NormCode norm);
RYXCV_API Status RYXCV_CALL ryxiGradientColorToGray_16u_C3C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst,
                                                              int dstStep, ImageSize roiSize, NormCode norm);
RYXCV_API Status RYXCV_CALL ryxiGradientColorToGray_32f_C3C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                              ImageSize roiSize, NormCode norm);

#ifdef __cplusplus
}
#endif

#endif
