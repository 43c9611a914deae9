/* Filters with a fixed 3x3 or 5x5 mask, on images of one channel:
 *
 *   Lowpass      the mean of all pixels under the mask
 *   Laplacian    second derivatives: 0 on flat and evenly rising areas, large on spots and beside edges
 *   SobelCross   the mixed derivative, by x and by y: large at corners
 *
 * The 3x3 masks of the Laplacian and of SobelCross, and the 5x5 ones:
 *
 *    2  0  2      -1  0  1       2  4   4  4  2      -1 -2  0  2  1
 *    0 -8  0       0  0  0       4  0  -8  0  4      -2 -4  0  4  2
 *    2  0  2       1  0 -1       4 -8 -24 -8  4       0  0  0  0  0
 *                                4  0  -8  0  4       2  4  0 -4 -2
 *                                2  4   4  4  2       1  2  0 -2 -1
 *
 * Give each filter a work buffer of the size that its companion ...GetBufferSize... answers for the same region and
 * mask. It holds nothing between calls. Source and destination do not overlap.
 *
 * `mask` is MaskSize3x3 or MaskSize5x5. `borderType` tells what stands around the region: BorderReplicate, BorderMirror
 * or BorderConstant (`borderValue`), with BorderInMemTop, ...Bottom, ...Left and ...Right for the sides where the
 * image goes on in memory, or BorderInMem for all four.
 *
 * The 5x5 mean of bytes is sum * 2621 / 65536, rounded down. That is a little less than the mean: a flat 200 becomes
 * 199. */
#ifndef RYXCV_FILTER_FIXED_H
#define RYXCV_FILTER_FIXED_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

RYXCV_API Status RYXCV_CALL ryxiFilterLowpassGetBufferSize_8u_C1R(ImageSize roiSize, MaskSize mask, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterLowpassGetBufferSize_32f_C1R(ImageSize roiSize, MaskSize mask, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterLowpassBorder_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                           ImageSize roiSize, MaskSize mask, BorderType borderType,
                                                           uint8_t borderValue, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterLowpassBorder_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                            ImageSize roiSize, MaskSize mask, BorderType borderType,
                                                            float borderValue, uint8_t* pBuffer);

RYXCV_API Status RYXCV_CALL ryxiFilterLaplacianGetBufferSize_8u16s_C1R(ImageSize roiSize, MaskSize mask,
                                                                       int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterLaplacianGetBufferSize_32f_C1R(ImageSize roiSize, MaskSize mask,
                                                                     int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterLaplacianBorder_8u16s_C1R(const uint8_t* pSrc, int srcStep, int16_t* pDst,
                                                                int dstStep, ImageSize roiSize, MaskSize mask,
                                                                BorderType borderType, uint8_t borderValue,
                                                                uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterLaplacianBorder_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                              ImageSize roiSize, MaskSize mask, BorderType borderType,
                                                              float borderValue, uint8_t* pBuffer);

RYXCV_API Status RYXCV_CALL ryxiFilterSobelCrossGetBufferSize_8u16s_C1R(ImageSize roiSize, MaskSize mask,
                                                                        int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterSobelCrossGetBufferSize_32f_C1R(ImageSize roiSize, MaskSize mask,
                                                                      int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterSobelCrossBorder_8u16s_C1R(const uint8_t* pSrc, int srcStep, int16_t* pDst,
                                                                 int dstStep, ImageSize roiSize, MaskSize mask,
                                                                 BorderType borderType, uint8_t borderValue,
                                                                 uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSobelCrossBorder_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                               ImageSize roiSize, MaskSize mask, BorderType borderType,
                                                               float borderValue, uint8_t* pBuffer);

#ifdef __cplusplus
}
#endif

#endif
