/* Dilation and erosion with weights: each pixel becomes the largest or the smallest sum of a pixel around it and the
 * weight that lies on that pixel. Both add the weights:
 *
 *   pixels 10 10 50 10 10, weights -5 0 -5
 *   dilated                10 45 50 45 10
 *   eroded                  5  5  5  5  5
 *
 * Sums of bytes are held in 0 ... 255. A weight of 0 takes part like any other. Outside the region, its outermost
 * pixels are repeated: `borderType` is BorderReplicate.
 *
 *   const int32_t weights[] = {-5, 0, -5};
 *   const ImageSize maskSize = {3, 1};
 *   const ImagePoint anchor = {1, 0};
 *   int bytes;
 *   ryxiMorphGrayGetSize_8u_C1R(size, weights, maskSize, &bytes);
 *
 *   MorphGrayState* state = malloc(bytes);
 *   ryxiMorphGrayInit_8u_C1R(state, size, weights, maskSize, anchor);
 *   ryxiGrayDilateBorder_8u_C1R(image, step, result, step, size, BorderReplicate, state); */
#ifndef RYXCV_MORPH_GRAY_H
#define RYXCV_MORPH_GRAY_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Weights, prepared for regions up to a size. */
typedef struct MorphGrayState MorphGrayState;

RYXCV_API Status RYXCV_CALL ryxiMorphGrayGetSize_8u_C1R(ImageSize roiSize, const int32_t* pMask, ImageSize maskSize,
                                                        int* pSize);
RYXCV_API Status RYXCV_CALL ryxiMorphGrayGetSize_32f_C1R(ImageSize roiSize, const float* pMask, ImageSize maskSize,
                                                         int* pSize);

/* `anchor` is the weight that lies on the pixel itself. */
RYXCV_API Status RYXCV_CALL ryxiMorphGrayInit_8u_C1R(MorphGrayState* pState, ImageSize roiSize, const int32_t* pMask,
                                                     ImageSize maskSize, ImagePoint anchor);
RYXCV_API Status RYXCV_CALL ryxiMorphGrayInit_32f_C1R(MorphGrayState* pState, ImageSize roiSize, const float* pMask,
                                                      ImageSize maskSize, ImagePoint anchor);

/* The result is another image than the source. */
RYXCV_API Status RYXCV_CALL ryxiGrayDilateBorder_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const MorphGrayState* pState);
RYXCV_API Status RYXCV_CALL ryxiGrayDilateBorder_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                         ImageSize roiSize, BorderType borderType,
                                                         const MorphGrayState* pState);
RYXCV_API Status RYXCV_CALL ryxiGrayErodeBorder_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                       ImageSize roiSize, BorderType borderType,
                                                       const MorphGrayState* pState);
RYXCV_API Status RYXCV_CALL ryxiGrayErodeBorder_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const MorphGrayState* pState);

#ifdef __cplusplus
}
#endif

#endif
