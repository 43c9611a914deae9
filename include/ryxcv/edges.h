/* Edges of images, by Canny's method: thin lines of pixels with the value 255 where the image changes most. All other
 * pixels become 0.
 *
 *   int bufferSize;
 *   ryxiCannyBorderGetSize(size, DerivFilterSobel, MaskSize3x3, DataType8u, &bufferSize);
 *   uint8_t* buffer = malloc(bufferSize);
 *   ryxiCannyBorder_8u_C1R(image, step, edges, edgeStep, size, DerivFilterSobel, MaskSize3x3, BorderReplicate, 0,
 *                          40, 90, NormFlagL2, buffer);
 *
 * A pixel is on an edge if its gradient is larger than those of its neighbours uphill and downhill, and above the high
 * threshold; or above the low one, if other such pixels link it to an edge. The first threshold thus tells how far
 * edges are followed, the second where they start. 0 <= lowThresh <= highThresh.
 *
 * The length of a gradient is the sum of the absolute derivatives for NormFlagL1, and the root of the sum of their
 * squares for NormFlagL2. Derivatives are not scaled: across a step from 0 to 1, the 3x3 Sobel filter gives 4. */
#ifndef RYXCV_EDGES_H
#define RYXCV_EDGES_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Edges of an image. It isn't smoothed first, so blur away its noise. `filterType` is DerivFilterSobel, with either
 * mask, or DerivFilterScharr, with MaskSize3x3. The border is BorderReplicate or BorderConstant, with the flags of the
 * sides where the image goes on in memory, or BorderInMem. The edges may overwrite the image. The size query ignores
 * `filterType` and `dataType`.
 *
 * Edges are not followed from one tile to the next, so let tiles overlap. For most photographs, 64 pixels more on each
 * side are enough. */
RYXCV_API Status RYXCV_CALL ryxiCannyBorderGetSize(ImageSize roiSize, DerivFilterType filterType, MaskSize mask,
                                                   DataType dataType, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiCannyBorder_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                   ImageSize roiSize, DerivFilterType filterType, MaskSize mask,
                                                   BorderType borderType, uint8_t borderValue, float lowThresh,
                                                   float highThresh, NormFlag norm, uint8_t* pBuffer);

/* Edges from derivatives that the caller has computed: `pDx` across the columns, right minus left, and `pDy` down the
 * rows, below minus above. Functions without _L take NormFlagL1; ryxiCanny_32f8u_C1R alone also counts gradients that
 * equal the low threshold. */
RYXCV_API Status RYXCV_CALL ryxiCannyGetSize(ImageSize roiSize, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiCannyGetSize_L(ImageSize roiSize, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiCanny_16s8u_C1R(const int16_t* pDx, int dxStep, const int16_t* pDy, int dyStep,
                                                uint8_t* pDst, int dstStep, ImageSize roiSize, float lowThresh,
                                                float highThresh, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiCanny_32f8u_C1R(const float* pDx, int dxStep, const float* pDy, int dyStep,
                                                uint8_t* pDst, int dstStep, ImageSize roiSize, float lowThresh,
                                                float highThresh, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiCanny_16s8u_C1R_L(const int16_t* pDx, int dxStep, const int16_t* pDy, int dyStep,
                                                  uint8_t* pDst, int dstStep, ImageSize roiSize, float lowThresh,
                                                  float highThresh, NormFlag norm, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiCanny_32f8u_C1R_L(const float* pDx, int dxStep, const float* pDy, int dyStep,
                                                  uint8_t* pDst, int dstStep, ImageSize roiSize, float lowThresh,
                                                  float highThresh, NormFlag norm, uint8_t* pBuffer);

/* Makes one gradient of the three that a colour image has in each pixel. It does not convert colours to gray.
 *
 *   NormCodeInf   the largest; for floats, the largest magnitude
 *   NormCodeL1    the mean, rounded; 16u images get up to 4 less. For floats, the sum of the magnitudes
 *   NormCodeL2    the root of the mean square
 *
 * The result has no sign. It suits watersheds (see segmentation.h), but not ryxiCanny_*, which takes directions from
 * signs. */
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
