/* Corners of images.
 *
 *   ryxiHarrisCorner_*, ryxiMinEigenVal_*, ryxiEigenValsVecs_*   how much each pixel looks like one
 *   ryxiFindPeaks3x3_*                                           the peaks of such a measure
 *   ryxiFastN_*                                                  corners in one go, found by a ring around each pixel
 *
 * The measures come from the derivatives in a window around the pixel. On a flat area both are small; on an edge, the
 * image changes in one direction only; on a corner, in two.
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
 * MaskSize3x3. `avgWndSize` is the side of the window; an even one reaches one pixel further to the right and down.
 * Source and destination do not overlap.
 *
 * A float that is hundreds of times as large as the others spoils the responses below it: clamp such images first. */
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
 * directions, and grows the more one direction prevails. The result overlaps neither image. The size query takes
 * DataType8u. */
RYXCV_API Status RYXCV_CALL ryxiLineSuppressionGetBufferSize(ImageSize roiSize, MaskSize filterMask, int avgWndSize,
                                                             DataType dataType, int numChannels, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiLineSuppression_8u_C1R(const uint8_t* pSrc, int srcStep, const uint8_t* pFeature,
                                                       int featureStep, uint8_t* pDst, int dstStep, ImageSize roiSize,
                                                       DerivFilterType filterType, MaskSize filterMask, int avgWndSize,
                                                       float threshold, BorderType borderType, uint8_t borderValue,
                                                       uint8_t* pBuffer);

/* ---- The eigenvalues of the same matrix, made of means over the window. Both are large on corners and one is on
 * edges, so the smaller one alone measures corners. They are divided by 4080 for an `apertureSize` of 3 and by 65280
 * for 5, and with EigenKernelScharr also multiplied by 0.6125.
 *
 * `apertureSize` is the side of the derivative filter, `avgWindow` that of the window: 3 or 5, but 3 for
 * EigenKernelScharr. Functions without Border in their names take BorderReplicate. Beyond sides that lie in memory,
 * only the derivatives read pixels, not the window: tiles show seams. Source and destination do not overlap, but the
 * smaller eigenvalues may replace an image of floats.
 *
 * With BorderConstant, the border value also surrounds the products of the derivatives. In pictures from 0 to 1, one
 * other than 0 makes the frame look like corners.
 *
 * The kernel is no DerivFilterType: DerivFilterSobel has the value of EigenKernelSobelNeg. */
typedef int32_t EigenKernelType;
enum {
  EigenKernelSobel = 0,
  EigenKernelScharr = 1,
  EigenKernelSobelNeg = 2 /* the horizontal derivative with the other sign, which mirrors the vectors */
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
 * them. All six are 0 where the smaller eigenvalue is negligible, as on straight edges. Let floats range from 0 to 255:
 * from 0 to 1, nearly everything counts as flat. */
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

/* ---- FAST-N: corners are pixels that are clearly brighter or darker than most of a ring around them.
 *
 *   int specSize, bufferSize, count;
 *   const int options = FastNCorners | FastNScore | FastNNonMaxSuppression;
 *   ryxiFastNGetSize(size, 3, 9, 0, options, DataType8u, 1, &specSize);
 *   uint8_t* spec = malloc(specSize);
 *   ryxiFastNInit(size, 3, 9, 0, options, 20, DataType8u, 1, spec);       // 9 of 16 points differ by more than 20
 *   ryxiFastNGetBufferSize(spec, size, &bufferSize);
 *   uint8_t* buffer = malloc(bufferSize);
 *   ryxiFastN_8u_C1R(image, step, corners, width, scores, width, &count, (ImagePoint){0, 0}, size, spec, buffer);
 *
 * Now `corners` and `scores` are 0 but at the `count` corners. ryxiFastN2DToVec_8u lists them. One record serves all
 * images of its size, also at the same time. */

/* What a FAST-N detector does. FastNCorners is always set, and FastNNonMaxSuppression needs FastNScore. */
enum {
  FastNOrientation = 1,       /* tell which way each corner points */
  FastNNonMaxSuppression = 2, /* keep a corner only where no neighbour has a higher score */
  FastNCorners = 4,
  FastNScore = 32 /* write how clear each corner is */
};

/* The bytes of a record. The ring has 8, 12, 16, 28, 40 or 52 points for a `radius` of 1, 2, 3, 5, 7 or 9. `n`
 * neighbouring ones make a corner: more than half of them. With FastNOrientation, directions fall into 1 to 64 bins. */
RYXCV_API Status RYXCV_CALL ryxiFastNGetSize(ImageSize srcSize, int radius, int n, int orientationBins, int options,
                                             DataType dataType, int nChannels, int* pSpecSize);

/* Builds a record. All n points differ from a corner by more than the whole part of `threshold`. */
RYXCV_API Status RYXCV_CALL ryxiFastNInit(ImageSize srcSize, int radius, int n, int orientationBins, int options,
                                          float threshold, DataType dataType, int nChannels, uint8_t* pSpec);

/* The bytes that the detection in a region needs. */
RYXCV_API Status RYXCV_CALL ryxiFastNGetBufferSize(const uint8_t* pSpec, ImageSize roiSize, int* pBufferSize);

/* Finds the corners in a region of an image. pSrc is the first pixel of the whole image; the results have the size of
 * the region. *pNumCorner receives the number of corners.
 *
 * A corner's byte in pDst is 0x40 if the ring is brighter there, 0x80 if it is darker. Its lower six bits hold the bin
 * of the direction in which the ring gets brighter: bin 0 starts at the left, and the next ones follow by way of the
 * bottom. The byte in pScore is the smallest difference to the n points; pScore may be null without FastNScore.
 *
 * WarnRegionTrimmed: the region reaches over the edges of the image, and the results start with its first pixel inside.
 * If there is none, nothing was written, not even the number of corners. */
RYXCV_API Status RYXCV_CALL ryxiFastN_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                             uint8_t* pScore, int scoreStep, int* pNumCorner, ImagePoint roiOffset,
                                             ImageSize roiSize, const uint8_t* pSpec, uint8_t* pBuffer);

/* A corner in a list. What the options of the record leave out is -1. */
typedef struct FastNCornerRecord {
  int32_t x, y;           /* in the region */
  int32_t cornerType;     /* 0: its ring is brighter, 1: it is darker */
  int32_t orientationBin; /* as above */
  float angle;            /* where that bin starts, in degrees */
  float score;
} FastNCornerRecord;

/* Lists the corners that ryxiFastN_8u_C1R has found, row by row. At most maxLen are written, but *pNumCorner receives
 * the number of all. */
RYXCV_API Status RYXCV_CALL ryxiFastN2DToVec_8u(const uint8_t* pCorner, int cornerStep, const uint8_t* pScore,
                                                int scoreStep, FastNCornerRecord* pDst, ImageSize roiSize, int maxLen,
                                                int* pNumCorner, const uint8_t* pSpec);

/* ---- Peaks of any image, such as a corner response. They are listed row by row, until there are maxPeakCount. A peak
 * is a positive pixel that is the largest of its neighbourhood, or another one that is the smallest, if its magnitude
 * exceeds the threshold. Equal neighbours are all peaks. The neighbourhood is the square of 3x3 pixels for NormCodeInf,
 * and the pixel with the four beside, above and below it for NormCodeL1. Skip the negative peaks of a Harris response:
 * they are edges.
 *
 * A frame of borderWidth pixels, at least 1, is not searched. The buffer's size depends on the width alone. */
RYXCV_API Status RYXCV_CALL ryxiFindPeaks3x3GetBufferSize_32f_C1R(int roiWidth, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFindPeaks3x3GetBufferSize_32s_C1R(int roiWidth, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFindPeaks3x3_32f_C1R(const float* pSrc, int srcStep, ImageSize roiSize, float threshold,
                                                     ImagePoint* pPeak, int maxPeakCount, int* pPeakCount,
                                                     NormCode norm, int borderWidth, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFindPeaks3x3_32s_C1R(const int32_t* pSrc, int srcStep, ImageSize roiSize,
                                                     int32_t threshold, ImagePoint* pPeak, int maxPeakCount,
                                                     int* pPeakCount, NormCode norm, int borderWidth, uint8_t* pBuffer);

#ifdef __cplusplus
}
#endif

#endif
