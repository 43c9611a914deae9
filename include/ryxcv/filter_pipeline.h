/* Horizontal and vertical filters that exchange rows through arrays of row pointers, so that the rows between the two
 * may lie anywhere: in an image, or in a ring of a few rows that stays in the cache.
 *
 * Blur a 640x480 image with 1 4 6 4 1 in both directions:
 *
 *   const int16_t taps[5] = {1, 4, 6, 4, 1};
 *   const ImageSize size = {640, 480};
 *   int16_t* rows[2 + 480 + 2];
 *   for (int y = 0; y < 480; ++y) rows[2 + y] = malloc(640 * sizeof(int16_t));
 *
 *   ryxiFilterRowBorderPipeline_8u16s_C1R(image, step, rows + 2, size, taps, 5, 2, BorderReplicate, 0, 1, buffer);
 *   rows[0] = rows[1] = rows[2];
 *   rows[482] = rows[483] = rows[481];
 *   ryxiFilterColumnPipeline_16s8u_C1R((const int16_t* const*)rows, image, step, size, taps, 5, 256, buffer);
 *
 * `buffer` is scratch memory of the size that the companion function ...GetBufferSize... answers for the same size and
 * kernel: here, the larger of both answers. It holds nothing between calls. Results do not overlap the rows they are
 * made of.
 *
 * Results are the sum of tap times element, taps in the order given, divided by `divisor` and saturated. A divisor is
 * not 0, and above 0 for rows of 16u images. Integers are rounded to nearest, but some near the ends of a row are
 * truncated: 3 / 2 gives 2, or 1. The Low_16s forms are faster and wrap: they are for sums that fit in 16 bits. They
 * round down, and only powers of two up to 16384 divide exactly. Other divisors cost brightness, 0.5 % at 100 and 39 %
 * at 10000; above 16384, all results are 0.
 */
#ifndef RYXCV_FILTER_PIPELINE_H
#define RYXCV_FILTER_PIPELINE_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Rows. Filters row y of the source into ppDst[y], for roiSize.height rows. Tap `xAnchor` lies on the output pixel.
 *
 * `borderType` tells what stands to the left and right of a row: BorderReplicate, BorderMirror or BorderConstant
 * (`borderValue`; for three channels, `pBorderValue` points to three, and is never null), with BorderInMemLeft or
 * BorderInMemRight where the row goes on in memory, or BorderInMem. There, kernelSize - 1 pixels are enough for every
 * border and anchor. */
RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipelineGetBufferSize_16s_C1R(ImageSize roiSize, int kernelSize,
                                                                             int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipelineGetBufferSize_16s_C3R(ImageSize roiSize, int kernelSize,
                                                                             int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipelineGetBufferSize_16u_C1R(ImageSize roiSize, int kernelSize,
                                                                             int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipelineGetBufferSize_16u_C3R(ImageSize roiSize, int kernelSize,
                                                                             int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipelineGetBufferSize_32f_C1R(ImageSize roiSize, int kernelSize,
                                                                             int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipelineGetBufferSize_32f_C3R(ImageSize roiSize, int kernelSize,
                                                                             int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipelineGetBufferSize_8u16s_C1R(ImageSize roiSize, int kernelSize,
                                                                               int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipelineGetBufferSize_8u16s_C3R(ImageSize roiSize, int kernelSize,
                                                                               int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipelineGetBufferSize_Low_16s_C1R(ImageSize roiSize, int kernelSize,
                                                                                 int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipelineGetBufferSize_Low_16s_C3R(ImageSize roiSize, int kernelSize,
                                                                                 int* pBufferSize);

RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipeline_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* const* ppDst,
                                                                ImageSize roiSize, const int16_t* pKernel,
                                                                int kernelSize, int xAnchor, BorderType borderType,
                                                                int16_t borderValue, int divisor, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipeline_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* const* ppDst,
                                                                ImageSize roiSize, const int16_t* pKernel,
                                                                int kernelSize, int xAnchor, BorderType borderType,
                                                                const int16_t* pBorderValue, int divisor,
                                                                uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipeline_16u_C1R(const uint16_t* pSrc, int srcStep,
                                                                uint16_t* const* ppDst, ImageSize roiSize,
                                                                const uint16_t* pKernel, int kernelSize, int xAnchor,
                                                                BorderType borderType, uint16_t borderValue,
                                                                int divisor, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipeline_16u_C3R(const uint16_t* pSrc, int srcStep,
                                                                uint16_t* const* ppDst, ImageSize roiSize,
                                                                const uint16_t* pKernel, int kernelSize, int xAnchor,
                                                                BorderType borderType, const uint16_t* pBorderValue,
                                                                int divisor, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipeline_32f_C1R(const float* pSrc, int srcStep, float* const* ppDst,
                                                                ImageSize roiSize, const float* pKernel, int kernelSize,
                                                                int xAnchor, BorderType borderType, float borderValue,
                                                                uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipeline_32f_C3R(const float* pSrc, int srcStep, float* const* ppDst,
                                                                ImageSize roiSize, const float* pKernel, int kernelSize,
                                                                int xAnchor, BorderType borderType,
                                                                const float* pBorderValue, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipeline_8u16s_C1R(const uint8_t* pSrc, int srcStep,
                                                                  int16_t* const* ppDst, ImageSize roiSize,
                                                                  const int16_t* pKernel, int kernelSize, int xAnchor,
                                                                  BorderType borderType, uint8_t borderValue,
                                                                  int divisor, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipeline_8u16s_C3R(const uint8_t* pSrc, int srcStep,
                                                                  int16_t* const* ppDst, ImageSize roiSize,
                                                                  const int16_t* pKernel, int kernelSize, int xAnchor,
                                                                  BorderType borderType, const uint8_t* pBorderValue,
                                                                  int divisor, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipeline_Low_16s_C1R(const int16_t* pSrc, int srcStep,
                                                                    int16_t* const* ppDst, ImageSize roiSize,
                                                                    const int16_t* pKernel, int kernelSize, int xAnchor,
                                                                    BorderType borderType, int16_t borderValue,
                                                                    int divisor, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterRowBorderPipeline_Low_16s_C3R(const int16_t* pSrc, int srcStep,
                                                                    int16_t* const* ppDst, ImageSize roiSize,
                                                                    const int16_t* pKernel, int kernelSize, int xAnchor,
                                                                    BorderType borderType, const int16_t* pBorderValue,
                                                                    int divisor, uint8_t* pBuffer);

/* Columns. Row y of the result is the sum of tap i times the row ppSrc[y + i]. The array holds roiSize.height +
 * kernelSize - 1 rows; the caller fills in the borders above and below by naming rows twice. */
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipelineGetBufferSize_16s8s_C1R(ImageSize roiSize, int kernelSize,
                                                                            int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipelineGetBufferSize_16s8s_C3R(ImageSize roiSize, int kernelSize,
                                                                            int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipelineGetBufferSize_16s8u_C1R(ImageSize roiSize, int kernelSize,
                                                                            int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipelineGetBufferSize_16s8u_C3R(ImageSize roiSize, int kernelSize,
                                                                            int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipelineGetBufferSize_16s_C1R(ImageSize roiSize, int kernelSize,
                                                                          int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipelineGetBufferSize_16s_C3R(ImageSize roiSize, int kernelSize,
                                                                          int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipelineGetBufferSize_16u_C1R(ImageSize roiSize, int kernelSize,
                                                                          int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipelineGetBufferSize_16u_C3R(ImageSize roiSize, int kernelSize,
                                                                          int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipelineGetBufferSize_32f_C1R(ImageSize roiSize, int kernelSize,
                                                                          int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipelineGetBufferSize_32f_C3R(ImageSize roiSize, int kernelSize,
                                                                          int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipelineGetBufferSize_Low_16s_C1R(ImageSize roiSize, int kernelSize,
                                                                              int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipelineGetBufferSize_Low_16s_C3R(ImageSize roiSize, int kernelSize,
                                                                              int* pBufferSize);

RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipeline_16s8s_C1R(const int16_t* const* ppSrc, int8_t* pDst, int dstStep,
                                                               ImageSize roiSize, const int16_t* pKernel,
                                                               int kernelSize, int divisor, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipeline_16s8s_C3R(const int16_t* const* ppSrc, int8_t* pDst, int dstStep,
                                                               ImageSize roiSize, const int16_t* pKernel,
                                                               int kernelSize, int divisor, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipeline_16s8u_C1R(const int16_t* const* ppSrc, uint8_t* pDst, int dstStep,
                                                               ImageSize roiSize, const int16_t* pKernel,
                                                               int kernelSize, int divisor, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipeline_16s8u_C3R(const int16_t* const* ppSrc, uint8_t* pDst, int dstStep,
                                                               ImageSize roiSize, const int16_t* pKernel,
                                                               int kernelSize, int divisor, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipeline_16s_C1R(const int16_t* const* ppSrc, int16_t* pDst, int dstStep,
                                                             ImageSize roiSize, const int16_t* pKernel, int kernelSize,
                                                             int divisor, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipeline_16s_C3R(const int16_t* const* ppSrc, int16_t* pDst, int dstStep,
                                                             ImageSize roiSize, const int16_t* pKernel, int kernelSize,
                                                             int divisor, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipeline_16u_C1R(const uint16_t* const* ppSrc, uint16_t* pDst, int dstStep,
                                                             ImageSize roiSize, const uint16_t* pKernel, int kernelSize,
                                                             int divisor, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipeline_16u_C3R(const uint16_t* const* ppSrc, uint16_t* pDst, int dstStep,
                                                             ImageSize roiSize, const uint16_t* pKernel, int kernelSize,
                                                             int divisor, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipeline_32f_C1R(const float* const* ppSrc, float* pDst, int dstStep,
                                                             ImageSize roiSize, const float* pKernel, int kernelSize,
                                                             uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipeline_32f_C3R(const float* const* ppSrc, float* pDst, int dstStep,
                                                             ImageSize roiSize, const float* pKernel, int kernelSize,
                                                             uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipeline_Low_16s_C1R(const int16_t* const* ppSrc, int16_t* pDst,
                                                                 int dstStep, ImageSize roiSize, const int16_t* pKernel,
                                                                 int kernelSize, int divisor, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterColumnPipeline_Low_16s_C3R(const int16_t* const* ppSrc, int16_t* pDst,
                                                                 int dstStep, ImageSize roiSize, const int16_t* pKernel,
                                                                 int kernelSize, int divisor, uint8_t* pBuffer);

#ifdef __cplusplus
}
#endif

#endif
