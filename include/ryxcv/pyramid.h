/* Image pyramids: a picture in ever smaller sizes.
 *
 * Level 0 is the picture itself. Each further level is smaller by the rate, a number above 1 and up to 10; at rate 2 it
 * has half the width and half the height, rounded up:
 *
 *   level   0        1        2        3       4 …
 *           640x480  320x240  160x120  80x60   40x30
 *
 * Functions whose names end in _L do the same as those without. */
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
 *   uint8_t* buffer = malloc(bufferSize);
 *   ryxiPyramidInit(&pyramid, 3, size, 2.0f, malloc(recordSize), buffer);
 *   for (int i = 0; i <= pyramid->topLevel; ++i) {
 *     pyramid->pSteps[i] = pyramid->pSizes[i].width;
 *     pyramid->pImages[i] = malloc((size_t)pyramid->pSteps[i] * pyramid->pSizes[i].height);
 *   }
 *
 * The record has no images of its own: the caller sets their addresses and steps. It lies at the start of its memory
 * and stays there. The buffer can be freed after the call. */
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

/* The next coarser level of an image: smoothed with a symmetric kernel, then shrunk by the rate.
 *
 *   const int16_t kernel[5] = {1, 4, 6, 4, 1};
 *   int downSize, scratchSize = 0;
 *   ryxiPyramidLayerDownGetSize_8u_C1R(size, 2.0f, 5, &downSize, &scratchSize);
 *   PyramidLayerDownState* down;
 *   uint8_t* scratch = malloc(scratchSize);
 *   ryxiPyramidLayerDownInit_8u_C1R(&down, size, 2.0f, kernel, 5, 2, malloc(downSize), scratch);
 *   free(scratch);
 *   for (int i = 0; i < pyramid->topLevel; ++i)
 *     ryxiPyramidLayerDown_8u_C1R(pyramid->pImages[i], pyramid->pSteps[i], pyramid->pSizes[i], pyramid->pImages[i + 1],
 *                                 pyramid->pSteps[i + 1], pyramid->pSizes[i + 1], down);
 *
 * A state is made for the largest level and serves all that are smaller. It stays at its address, and works on one call
 * at a time. Pixels outside the image are mirrored.
 *
 * Kernels have an odd number of taps, at least 3, of any sum: they are normalised. Only the left half and the centre
 * count; WarnAsymmetricKernel tells that the right half differs. No tap may reach 4 times the sum for 8u images, or 8
 * times for 16u images (ErrBadArg). Where the sum is no power of two, 16u images get a little darker. `mode` is 2. */
typedef struct PyramidLayerDownState PyramidLayerDownState;

/* Images that are not larger than the kernel need no buffer for Init; *pBufSize then stays as it is. */
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDownGetSize_8u_C1R(ImageSize srcRoi, float rate, int kernelSize,
                                                               int* pStateSize, int* pBufSize);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDownGetSize_8u_C3R(ImageSize srcRoi, float rate, int kernelSize,
                                                               int* pStateSize, int* pBufSize);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDownGetSize_16u_C1R(ImageSize srcRoi, float rate, int kernelSize,
                                                                int* pStateSize, int* pBufSize);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDownGetSize_16u_C3R(ImageSize srcRoi, float rate, int kernelSize,
                                                                int* pStateSize, int* pBufSize);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDownGetSize_32f_C1R(ImageSize srcRoi, float rate, int kernelSize,
                                                                int* pStateSize, int* pBufSize);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDownGetSize_32f_C1R_L(ImageSize srcRoi, float rate, int kernelSize,
                                                                  int* pStateSize, int* pBufSize);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDownGetSize_32f_C3R(ImageSize srcRoi, float rate, int kernelSize,
                                                                int* pStateSize, int* pBufSize);

RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDownInit_8u_C1R(PyramidLayerDownState** ppState, ImageSize srcRoi,
                                                            float rate, const int16_t* pKernel, int kernelSize,
                                                            int mode, uint8_t* pStateBuf, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDownInit_8u_C3R(PyramidLayerDownState** ppState, ImageSize srcRoi,
                                                            float rate, const int16_t* pKernel, int kernelSize,
                                                            int mode, uint8_t* pStateBuf, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDownInit_16u_C1R(PyramidLayerDownState** ppState, ImageSize srcRoi,
                                                             float rate, const int16_t* pKernel, int kernelSize,
                                                             int mode, uint8_t* pStateBuf, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDownInit_16u_C3R(PyramidLayerDownState** ppState, ImageSize srcRoi,
                                                             float rate, const int16_t* pKernel, int kernelSize,
                                                             int mode, uint8_t* pStateBuf, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDownInit_32f_C1R(PyramidLayerDownState** ppState, ImageSize srcRoi,
                                                             float rate, const float* pKernel, int kernelSize, int mode,
                                                             uint8_t* pStateBuf, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDownInit_32f_C1R_L(PyramidLayerDownState** ppState, ImageSize srcRoi,
                                                               float rate, const float* pKernel, int kernelSize,
                                                               int mode, uint8_t* pStateBuf, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDownInit_32f_C3R(PyramidLayerDownState** ppState, ImageSize srcRoi,
                                                             float rate, const float* pKernel, int kernelSize, int mode,
                                                             uint8_t* pStateBuf, uint8_t* pBuffer);

/* `dstRoi` is the size that ryxiGetPyramidDownROI tells. An image can be shrunk in place, with one step for both. */
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDown_8u_C1R(const uint8_t* pSrc, int srcStep, ImageSize srcRoi,
                                                        uint8_t* pDst, int dstStep, ImageSize dstRoi,
                                                        PyramidLayerDownState* pState);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDown_8u_C3R(const uint8_t* pSrc, int srcStep, ImageSize srcRoi,
                                                        uint8_t* pDst, int dstStep, ImageSize dstRoi,
                                                        PyramidLayerDownState* pState);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDown_16u_C1R(const uint16_t* pSrc, int srcStep, ImageSize srcRoi,
                                                         uint16_t* pDst, int dstStep, ImageSize dstRoi,
                                                         PyramidLayerDownState* pState);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDown_16u_C3R(const uint16_t* pSrc, int srcStep, ImageSize srcRoi,
                                                         uint16_t* pDst, int dstStep, ImageSize dstRoi,
                                                         PyramidLayerDownState* pState);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDown_32f_C1R(const float* pSrc, int srcStep, ImageSize srcRoi, float* pDst,
                                                         int dstStep, ImageSize dstRoi, PyramidLayerDownState* pState);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDown_32f_C1R_L(const float* pSrc, int srcStep, ImageSize srcRoi,
                                                           float* pDst, int dstStep, ImageSize dstRoi,
                                                           PyramidLayerDownState* pState);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerDown_32f_C3R(const float* pSrc, int srcStep, ImageSize srcRoi, float* pDst,
                                                         int dstStep, ImageSize dstRoi, PyramidLayerDownState* pState);

/* The next finer level of an image: enlarged by the rate and smoothed at once. Used like ryxiPyramidLayerDown, but
 * without a buffer for Init, with a state that is made for the largest result, and with taps of any size.
 *
 *   int upSize;
 *   ryxiPyramidLayerUpGetSize_8u_C1R(size, 2.0f, 5, &upSize);
 *   PyramidLayerUpState* up;
 *   ryxiPyramidLayerUpInit_8u_C1R(&up, size, 2.0f, kernel, 5, 2, malloc(upSize));
 *   ryxiPyramidLayerUp_8u_C1R(pyramid->pImages[1], pyramid->pSteps[1], pyramid->pSizes[1], result, step, size, up);
 *
 * A kernel needs one tap more than the rate, or pixels in between can stay 0; at whole rates, as many are enough. At
 * other rates, pixels can also stay 0 where negative taps cancel the others. Only ryxiPyramidLayerUp_8u_C1R at rate 2
 * with 1 4 6 4 1 doesn't mirror the image at its right and lower edge: it repeats the last pixels. */
typedef struct PyramidLayerUpState PyramidLayerUpState;

RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUpGetSize_8u_C1R(ImageSize roi, float rate, int kernelSize,
                                                             int* pStateSize);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUpGetSize_8u_C3R(ImageSize roi, float rate, int kernelSize,
                                                             int* pStateSize);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUpGetSize_16u_C1R(ImageSize roi, float rate, int kernelSize,
                                                              int* pStateSize);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUpGetSize_16u_C3R(ImageSize roi, float rate, int kernelSize,
                                                              int* pStateSize);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUpGetSize_32f_C1R(ImageSize roi, float rate, int kernelSize,
                                                              int* pStateSize);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUpGetSize_32f_C1R_L(ImageSize roi, float rate, int kernelSize,
                                                                int* pStateSize);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUpGetSize_32f_C3R(ImageSize roi, float rate, int kernelSize,
                                                              int* pStateSize);

RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUpInit_8u_C1R(PyramidLayerUpState** ppState, ImageSize roi, float rate,
                                                          const int16_t* pKernel, int kernelSize, int mode,
                                                          uint8_t* pStateBuffer);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUpInit_8u_C3R(PyramidLayerUpState** ppState, ImageSize roi, float rate,
                                                          const int16_t* pKernel, int kernelSize, int mode,
                                                          uint8_t* pStateBuffer);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUpInit_16u_C1R(PyramidLayerUpState** ppState, ImageSize roi, float rate,
                                                           const int16_t* pKernel, int kernelSize, int mode,
                                                           uint8_t* pStateBuffer);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUpInit_16u_C3R(PyramidLayerUpState** ppState, ImageSize roi, float rate,
                                                           const int16_t* pKernel, int kernelSize, int mode,
                                                           uint8_t* pStateBuffer);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUpInit_32f_C1R(PyramidLayerUpState** ppState, ImageSize roi, float rate,
                                                           const float* pKernel, int kernelSize, int mode,
                                                           uint8_t* pStateBuffer);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUpInit_32f_C1R_L(PyramidLayerUpState** ppState, ImageSize roi, float rate,
                                                             const float* pKernel, int kernelSize, int mode,
                                                             uint8_t* pStateBuffer);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUpInit_32f_C3R(PyramidLayerUpState** ppState, ImageSize roi, float rate,
                                                           const float* pKernel, int kernelSize, int mode,
                                                           uint8_t* pStateBuffer);

/* `dstRoi` lies in the range that ryxiGetPyramidUpROI tells. */
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUp_8u_C1R(const uint8_t* pSrc, int srcStep, ImageSize srcRoi, uint8_t* pDst,
                                                      int dstStep, ImageSize dstRoi, PyramidLayerUpState* pState);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUp_8u_C3R(const uint8_t* pSrc, int srcStep, ImageSize srcRoi, uint8_t* pDst,
                                                      int dstStep, ImageSize dstRoi, PyramidLayerUpState* pState);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUp_16u_C1R(const uint16_t* pSrc, int srcStep, ImageSize srcRoi,
                                                       uint16_t* pDst, int dstStep, ImageSize dstRoi,
                                                       PyramidLayerUpState* pState);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUp_16u_C3R(const uint16_t* pSrc, int srcStep, ImageSize srcRoi,
                                                       uint16_t* pDst, int dstStep, ImageSize dstRoi,
                                                       PyramidLayerUpState* pState);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUp_32f_C1R(const float* pSrc, int srcStep, ImageSize srcRoi, float* pDst,
                                                       int dstStep, ImageSize dstRoi, PyramidLayerUpState* pState);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUp_32f_C1R_L(const float* pSrc, int srcStep, ImageSize srcRoi, float* pDst,
                                                         int dstStep, ImageSize dstRoi, PyramidLayerUpState* pState);
RYXCV_API Status RYXCV_CALL ryxiPyramidLayerUp_32f_C3R(const float* pSrc, int srcStep, ImageSize srcRoi, float* pDst,
                                                       int dstStep, ImageSize dstRoi, PyramidLayerUpState* pState);

#ifdef __cplusplus
}
#endif

#endif
