/* Inpainting: removes scratches, captions and the like from a picture. The pixels that a mask marks are filled from
 * those around them, from the edge of the mask inwards.
 *
 * In this example, `mask` is not 0 where `image` is to be repaired. The order in which pixels are filled comes from a
 * map of their distances to the edge of the mask. InpaintMarching also weighs the pixels around the mask by theirs, so
 * the map has the radius of the inpainting, 5:
 *
 *   int bufferSize, stateSize;
 *   ryxiFastMarchingGetBufferSize_8u32f_C1R(size, &bufferSize);
 *   uint8_t* buffer = malloc(bufferSize);
 *   float* distances = malloc(size.width * size.height * sizeof(float));
 *   const int distanceStep = size.width * sizeof(float);
 *   ryxiFastMarching_8u32f_C1R(mask, maskStep, distances, distanceStep, size, 5, buffer);
 *
 *   ryxiInpaintGetSize(mask, maskStep, size, 5, InpaintMarching, 3, &stateSize, &bufferSize);
 *   buffer = realloc(buffer, bufferSize);
 *   InpaintState* state;
 *   ryxiInpaintInit_8u_C3R(&state, distances, distanceStep, mask, maskStep, size, 5, InpaintMarching,
 *                          malloc(stateSize), buffer);
 *   ryxiInpaint_8u_C3R(image, step, image, step, size, state, buffer);  // in place, or to another image
 *
 * A state serves any number of images of its size, one at a time, and stays where it was built. The memory that it
 * takes depends on the mask. */
#ifndef RYXCV_INPAINT_H
#define RYXCV_INPAINT_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef int32_t InpaintMethod;
enum {
  InpaintMarching = 0, /* continues what leads into the mask; smooth */
  InpaintIsophote = 1  /* continues lines of equal brightness; keeps edges sharper */
};

/* Only the library looks inside. */
typedef struct InpaintState InpaintState;

/* The bytes of the state, and of the buffer for the other functions. `radius` tells from how far away pixels are taken;
 * it is at least 1. `channels` is 1 or 3. */
RYXCV_API Status RYXCV_CALL ryxiInpaintGetSize(const uint8_t* pMask, int maskStep, ImageSize roiSize, float radius,
                                               InpaintMethod method, int channels, int* pStateSize, int* pBufferSize);

/* Builds the state in pStateBuffer and points *ppState to it. All arguments are those of the size query. Pixels with
 * smaller distances are filled first; InpaintMarching also weighs by the distances. Where the mask is not 0, they
 * should be above 0. */
RYXCV_API Status RYXCV_CALL ryxiInpaintInit_8u_C1R(InpaintState** ppState, const float* pDist, int distStep,
                                                   const uint8_t* pMask, int maskStep, ImageSize roiSize, float radius,
                                                   InpaintMethod method, uint8_t* pStateBuffer, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiInpaintInit_8u_C3R(InpaintState** ppState, const float* pDist, int distStep,
                                                   const uint8_t* pMask, int maskStep, ImageSize roiSize, float radius,
                                                   InpaintMethod method, uint8_t* pStateBuffer, uint8_t* pBuffer);

/* Copies the image and fills the masked pixels of the copy. Where no pixel around a hole is known, it turns black. */
RYXCV_API Status RYXCV_CALL ryxiInpaint_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                               ImageSize roiSize, InpaintState* pState, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiInpaint_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                               ImageSize roiSize, InpaintState* pState, uint8_t* pBuffer);

#ifdef __cplusplus
}
#endif

#endif
