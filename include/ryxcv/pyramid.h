/* Image pyramids: a picture in ever smaller sizes.
 *
 * Level 0 is the picture itself. Each further level is smaller by the rate, a number above 1 and up to 10; at rate 2 it
 * has half the width and half the height, rounded up:
 *
 *   level   0        1        2        3       4 …
 *           640x480  320x240  160x120  80x60   40x30 */
#ifndef RYXCV_PYRAMID_H
#define RYXCV_PYRAMID_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The size of the next coarser level. */
RYXCV_API Status RYXCV_CALL ryxiGetPyramidDownROI(ImageSize srcRoi, ImageSize* pDstRoi, float rate);
RYXCV_API Status RYXCV_CALL ryxiGetPyramidDownROI_L(ImageSize srcRoi, ImageSize* pDstRoi, float rate);
/* The smallest and the largest size of the next finer level: those whose next coarser level has this size. */
RYXCV_API Status RYXCV_CALL ryxiGetPyramidUpROI(ImageSize srcRoi, ImageSize* pDstRoiMin, ImageSize* pDstRoiMax,
                                                float rate);
RYXCV_API Status RYXCV_CALL ryxiGetPyramidUpROI_L(ImageSize srcRoi, ImageSize* pDstRoiMin, ImageSize* pDstRoiMax,
                                                  float rate);

/* The levels of a pyramid, for functions that read several of them, such as the optical flow. Each array has one entry
 * for each of the levels 0 … topLevel.
 *
 *   int recordSize, bufferSize;
 *   ryxiPyramidGetSize(&recordSize, &bufferSize, 3, size, 2.0f);
 *   PyramidRecord* pyramid;
 *   ryxiPyramidInit(&pyramid, 3, size, 2.0f, malloc(recordSize), buffer);
 *   for (int i = 0; i <= pyramid->topLevel; ++i) {
 *     pyramid->pSteps[i] = pyramid->pSizes[i].width;
 *     pyramid->pImages[i] = malloc(pyramid->pSteps[i] * pyramid->pSizes[i].height);
 *   }
 *
 * The record has no images of its own: the caller sets their addresses and steps. It lies at the start of its memory
 * and stays there. The buffer is free again after the call. */
typedef struct PyramidRecord {
  void** pImages;    /* the first pixel of each level */
  ImageSize* pSizes; /* its size in pixels */
  double* pScales;   /* its scale: 1, 1 / rate, 1 / rate^2 … */
  int32_t* pSteps;   /* the bytes from one of its rows to the next */
  void* pReserved;
  int32_t topLevel; /* lower than asked for where the levels reach 1x1 earlier */
} PyramidRecord;

/* `level` is the highest level wanted, at least 1. */
RYXCV_API Status RYXCV_CALL ryxiPyramidGetSize(int* pPyrSize, int* pBufSize, int level, ImageSize roi, float rate);
RYXCV_API Status RYXCV_CALL ryxiPyramidGetSize_L(int* pPyrSize, int* pBufSize, int level, ImageSize roi, float rate);
RYXCV_API Status RYXCV_CALL ryxiPyramidInit(PyramidRecord** ppPyr, int level, ImageSize roi, float rate,
                                            uint8_t* pPyrBuffer, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiPyramidInit_L(PyramidRecord** ppPyr, int level, ImageSize roi, float rate,
                                              uint8_t* pPyrBuffer, uint8_t* pBuffer);

#ifdef __cplusplus
}
#endif

#endif
