/* Corners of images: how much each pixel looks like one.
 *
 * All measures here come from the derivatives in a window around the pixel. On a flat area both are small; on an edge,
 * the image changes in one direction only; on a corner, in two.
 *
 *   int bufferSize;
 *   ryxiHarrisCornerGetBufferSize(size, MaskSize3x3, 3, DataType8u, 1, &bufferSize);
 *   uint8_t* buffer = malloc(bufferSize);
 *   ryxiHarrisCorner_8u32f_C1R(image, step, response, responseStep, size, DerivFilterSobel, MaskSize3x3, 3, 0.04f, 1,
 *                              BorderReplicate, 0, buffer);
 *
 * `borderType` tells what stands around the image: BorderReplicate, BorderMirror or BorderConstant (`borderValue`),
 * with the flags of the sides where the image goes on in memory, or BorderInMem for all four. */
#ifndef RYXCV_CORNERS_H
#define RYXCV_CORNERS_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- The Harris response: det - k * trace² of the matrix that holds the sums of the derivatives' squares and products
 * over the window, times `scale`. It is positive on corners, negative on edges and about 0 elsewhere. 0.04 is a common
 * k.
 *
 * The derivatives are those of DerivFilterSobel, with either mask, or of DerivFilterScharr or DerivFilterCentral, with
 * MaskSize3x3. `avgWndSize` is the side of the window. Source and destination do not overlap. */
RYXCV_API Status RYXCV_CALL ryxiHarrisCornerGetBufferSize(ImageSize roiSize, MaskSize filterMask, int avgWndSize,
                                                          DataType dataType, int numChannels, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiHarrisCorner_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                     ImageSize roiSize, DerivFilterType filterType, MaskSize filterMask,
                                                     int avgWndSize, float k, float scale, BorderType borderType,
                                                     float borderValue, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiHarrisCorner_8u32f_C1R(const uint8_t* pSrc, int srcStep, float* pDst, int dstStep,
                                                       ImageSize roiSize, DerivFilterType filterType,
                                                       MaskSize filterMask, int avgWndSize, float k, float scale,
                                                       BorderType borderType, uint8_t borderValue, uint8_t* pBuffer);

/* Copies the feature image, but clears the pixels that lie on edges and lines of the source: those where trace² exceeds
 * `threshold` times the determinant of the same matrix. That ratio is 4 where the image changes alike in all
 * directions, and grows the more one direction prevails. The size query takes DataType8u. */
RYXCV_API Status RYXCV_CALL ryxiLineSuppressionGetBufferSize(ImageSize roiSize, MaskSize filterMask, int avgWndSize,
                                                             DataType dataType, int numChannels, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiLineSuppression_8u_C1R(const uint8_t* pSrc, int srcStep, const uint8_t* pFeature,
                                                       int featureStep, uint8_t* pDst, int dstStep, ImageSize roiSize,
                                                       DerivFilterType filterType, MaskSize filterMask, int avgWndSize,
                                                       float threshold, BorderType borderType, uint8_t borderValue,
                                                       uint8_t* pBuffer);

/* ---- The eigenvalues of the same matrix, made of means over the window. Both are large on corners and one is on
 * edges, so the smaller one alone measures corners.
 *
 * `apertureSize` is the side of the derivative filter, `avgWindow` that of the window: 3 or 5, but 3 for
 * EigenKernelScharr. Functions without Border in their names take BorderReplicate. Source and destination do not
 * overlap. */
typedef int32_t EigenKernelType;
enum {
  EigenKernelSobel = 0,
  EigenKernelScharr = 1,
  EigenKernelSobelNeg = 2 /* the horizontal derivative with the other sign */
};

RYXCV_API Status RYXCV_CALL ryxiMinEigenValGetBufferSize_32f_C1R(ImageSize roiSize, int apertureSize, int avgWindow,
                                                                 int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiMinEigenValGetBufferSize_8u32f_C1R(ImageSize roiSize, int apertureSize, int avgWindow,
                                                                   int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiMinEigenVal_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                    ImageSize roiSize, EigenKernelType kernType, int apertureSize,
                                                    int avgWindow, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMinEigenValBorder_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                          ImageSize roiSize, EigenKernelType kernType, int apertureSize,
                                                          int avgWindow, BorderType borderType, float borderValue,
                                                          uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMinEigenVal_8u32f_C1R(const uint8_t* pSrc, int srcStep, float* pDst, int dstStep,
                                                      ImageSize roiSize, EigenKernelType kernType, int apertureSize,
                                                      int avgWindow, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMinEigenValBorder_8u32f_C1R(const uint8_t* pSrc, int srcStep, float* pDst, int dstStep,
                                                            ImageSize roiSize, EigenKernelType kernType,
                                                            int apertureSize, int avgWindow, BorderType borderType,
                                                            uint8_t borderValue, uint8_t* pBuffer);

/* Six floats for each pixel: the larger eigenvalue, the smaller one, and x and y of the unit vectors that belong to
 * them. All six are 0 where the smaller eigenvalue is negligible, as on straight edges. */
RYXCV_API Status RYXCV_CALL ryxiEigenValsVecsGetBufferSize_32f_C1R(ImageSize roiSize, int apertureSize, int avgWindow,
                                                                   int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiEigenValsVecsGetBufferSize_8u32f_C1R(ImageSize roiSize, int apertureSize, int avgWindow,
                                                                     int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiEigenValsVecs_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                      ImageSize roiSize, EigenKernelType kernType, int apertureSize,
                                                      int avgWindow, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiEigenValsVecsBorder_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                            ImageSize roiSize, EigenKernelType kernType,
                                                            int apertureSize, int avgWindow, BorderType borderType,
                                                            float borderValue, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiEigenValsVecs_8u32f_C1R(const uint8_t* pSrc, int srcStep, float* pDst, int dstStep,
                                                        ImageSize roiSize, EigenKernelType kernType, int apertureSize,
                                                        int avgWindow, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiEigenValsVecsBorder_8u32f_C1R(const uint8_t* pSrc, int srcStep, float* pDst,
                                                              int dstStep, ImageSize roiSize, EigenKernelType kernType,
                                                              int apertureSize, int avgWindow, BorderType borderType,
                                                              uint8_t borderValue, uint8_t* pBuffer);

#ifdef __cplusplus
}
#endif

#endif
