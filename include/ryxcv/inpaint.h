/* Inpainting.
 */
#ifndef RYXCV_INPAINT_H
#define RYXCV_INPAINT_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef int32_t InpaintMethod;
enum { InpaintMarching = 0, InpaintIsophote = 1 };

typedef struct InpaintState InpaintState;

RYXCV_API Status RYXCV_CALL ryxiInpaintGetSize(const uint8_t* pMask, int maskStep, ImageSize roiSize, float radius,
                                               InpaintMethod method, int channels, int* pStateSize, int* pBufferSize);

RYXCV_API Status RYXCV_CALL ryxiInpaintInit_8u_C1R(InpaintState** ppState, const float* pDist, int distStep,
                                                   const uint8_t* pMask, int maskStep, ImageSize roiSize, float radius,
                                                   InpaintMethod method, uint8_t* pStateBuffer, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiInpaintInit_8u_C3R(InpaintState** ppState, const float* pDist, int distStep,
                                                   const uint8_t* pMask, int maskStep, ImageSize roiSize, float radius,
                                                   InpaintMethod method, uint8_t* pStateBuffer, uint8_t* pBuffer);

RYXCV_API Status RYXCV_CALL ryxiInpaint_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                               ImageSize roiSize, InpaintState* pState, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiInpaint_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                               ImageSize roiSize, InpaintState* pState, uint8_t* pBuffer);

#ifdef __cplusplus
}
#endif

#endif
