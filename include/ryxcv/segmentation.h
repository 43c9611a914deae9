/* Regions of images: fills from a seed, connected components, and segments that grow from markers.
 *
 * FLOOD FILLS paint the region around a seed pixel. They differ in what belongs to it:
 *
 *   FloodFill        pixels of the same value as the seed
 *   FloodFill_Range  pixels whose values lie from seed - minDelta to seed + maxDelta
 *   FloodFill_Grad   pixels that lie no more than minDelta below and maxDelta above a neighbour in the region, so that
 *                    it follows slow changes however far they lead
 *
 * Regions grow across the sides of pixels (4Con), or across sides and corners (8Con). Images of three channels have a
 * new value and two deltas for each, and all of them must agree.
 *
 *   const ImagePoint seed = {x, y};
 *   int size;
 *   ryxiFloodFillGetSize(roiSize, &size);
 *   uint8_t* buffer = malloc(size);
 *   ConnectedComponent region;
 *   ryxiFloodFill_Range4Con_8u_C1IR(image, step, roiSize, seed, 255, 10, 10, &region, buffer);
 *
 * paints all that is connected to the seed and differs from it by at most 10. `region` then tells how large the region
 * is and where it lies. Only FloodFill leaves it as it was where the seed already has the new value.
 *
 * Buffers are scratch memory and hold nothing between calls. */
#ifndef RYXCV_SEGMENTATION_H
#define RYXCV_SEGMENTATION_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* A region that was filled. */
typedef struct ConnectedComponent {
  double area;     /* in pixels */
  double value[3]; /* the new value of each channel; 0 for channels that the image doesn't have */
  ImageRect rect;  /* the smallest rectangle around the region */
} ConnectedComponent;

/* The bytes of the buffer, for images of all types. */
RYXCV_API Status RYXCV_CALL ryxiFloodFillGetSize(ImageSize roiSize, int* pSize);
RYXCV_API Status RYXCV_CALL ryxiFloodFillGetSize_Grad(ImageSize roiSize, int* pSize);

RYXCV_API Status RYXCV_CALL ryxiFloodFill_4Con_8u_C1IR(uint8_t* pImage, int imageStep, ImageSize roiSize,
                                                       ImagePoint seed, uint8_t newVal, ConnectedComponent* pRegion,
                                                       uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_4Con_8u_C3IR(uint8_t* pImage, int imageStep, ImageSize roiSize,
                                                       ImagePoint seed, const uint8_t* pNewVal,
                                                       ConnectedComponent* pRegion, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_4Con_16u_C1IR(uint16_t* pImage, int imageStep, ImageSize roiSize,
                                                        ImagePoint seed, uint16_t newVal, ConnectedComponent* pRegion,
                                                        uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_4Con_16u_C3IR(uint16_t* pImage, int imageStep, ImageSize roiSize,
                                                        ImagePoint seed, const uint16_t* pNewVal,
                                                        ConnectedComponent* pRegion, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_4Con_32s_C1IR(int32_t* pImage, int imageStep, ImageSize roiSize,
                                                        ImagePoint seed, int32_t newVal, ConnectedComponent* pRegion,
                                                        uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_4Con_32f_C1IR(float* pImage, int imageStep, ImageSize roiSize,
                                                        ImagePoint seed, float newVal, ConnectedComponent* pRegion,
                                                        uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_4Con_32f_C3IR(float* pImage, int imageStep, ImageSize roiSize,
                                                        ImagePoint seed, const float* pNewVal,
                                                        ConnectedComponent* pRegion, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_8Con_8u_C1IR(uint8_t* pImage, int imageStep, ImageSize roiSize,
                                                       ImagePoint seed, uint8_t newVal, ConnectedComponent* pRegion,
                                                       uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_8Con_8u_C3IR(uint8_t* pImage, int imageStep, ImageSize roiSize,
                                                       ImagePoint seed, const uint8_t* pNewVal,
                                                       ConnectedComponent* pRegion, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_8Con_16u_C1IR(uint16_t* pImage, int imageStep, ImageSize roiSize,
                                                        ImagePoint seed, uint16_t newVal, ConnectedComponent* pRegion,
                                                        uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_8Con_16u_C3IR(uint16_t* pImage, int imageStep, ImageSize roiSize,
                                                        ImagePoint seed, const uint16_t* pNewVal,
                                                        ConnectedComponent* pRegion, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_8Con_32s_C1IR(int32_t* pImage, int imageStep, ImageSize roiSize,
                                                        ImagePoint seed, int32_t newVal, ConnectedComponent* pRegion,
                                                        uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_8Con_32f_C1IR(float* pImage, int imageStep, ImageSize roiSize,
                                                        ImagePoint seed, float newVal, ConnectedComponent* pRegion,
                                                        uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_8Con_32f_C3IR(float* pImage, int imageStep, ImageSize roiSize,
                                                        ImagePoint seed, const float* pNewVal,
                                                        ConnectedComponent* pRegion, uint8_t* pBuffer);

RYXCV_API Status RYXCV_CALL ryxiFloodFill_Range4Con_8u_C1IR(uint8_t* pImage, int imageStep, ImageSize roiSize,
                                                            ImagePoint seed, uint8_t newVal, uint8_t minDelta,
                                                            uint8_t maxDelta, ConnectedComponent* pRegion,
                                                            uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Range4Con_8u_C3IR(uint8_t* pImage, int imageStep, ImageSize roiSize,
                                                            ImagePoint seed, const uint8_t* pNewVal,
                                                            const uint8_t* pMinDelta, const uint8_t* pMaxDelta,
                                                            ConnectedComponent* pRegion, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Range4Con_16u_C1IR(uint16_t* pImage, int imageStep, ImageSize roiSize,
                                                             ImagePoint seed, uint16_t newVal, uint16_t minDelta,
                                                             uint16_t maxDelta, ConnectedComponent* pRegion,
                                                             uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Range4Con_16u_C3IR(uint16_t* pImage, int imageStep, ImageSize roiSize,
                                                             ImagePoint seed, const uint16_t* pNewVal,
                                                             const uint16_t* pMinDelta, const uint16_t* pMaxDelta,
                                                             ConnectedComponent* pRegion, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Range4Con_32f_C1IR(float* pImage, int imageStep, ImageSize roiSize,
                                                             ImagePoint seed, float newVal, float minDelta,
                                                             float maxDelta, ConnectedComponent* pRegion,
                                                             uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Range4Con_32f_C3IR(float* pImage, int imageStep, ImageSize roiSize,
                                                             ImagePoint seed, const float* pNewVal,
                                                             const float* pMinDelta, const float* pMaxDelta,
                                                             ConnectedComponent* pRegion, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Range8Con_8u_C1IR(uint8_t* pImage, int imageStep, ImageSize roiSize,
                                                            ImagePoint seed, uint8_t newVal, uint8_t minDelta,
                                                            uint8_t maxDelta, ConnectedComponent* pRegion,
                                                            uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Range8Con_8u_C3IR(uint8_t* pImage, int imageStep, ImageSize roiSize,
                                                            ImagePoint seed, const uint8_t* pNewVal,
                                                            const uint8_t* pMinDelta, const uint8_t* pMaxDelta,
                                                            ConnectedComponent* pRegion, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Range8Con_16u_C1IR(uint16_t* pImage, int imageStep, ImageSize roiSize,
                                                             ImagePoint seed, uint16_t newVal, uint16_t minDelta,
                                                             uint16_t maxDelta, ConnectedComponent* pRegion,
                                                             uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Range8Con_16u_C3IR(uint16_t* pImage, int imageStep, ImageSize roiSize,
                                                             ImagePoint seed, const uint16_t* pNewVal,
                                                             const uint16_t* pMinDelta, const uint16_t* pMaxDelta,
                                                             ConnectedComponent* pRegion, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Range8Con_32f_C1IR(float* pImage, int imageStep, ImageSize roiSize,
                                                             ImagePoint seed, float newVal, float minDelta,
                                                             float maxDelta, ConnectedComponent* pRegion,
                                                             uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Range8Con_32f_C3IR(float* pImage, int imageStep, ImageSize roiSize,
                                                             ImagePoint seed, const float* pNewVal,
                                                             const float* pMinDelta, const float* pMaxDelta,
                                                             ConnectedComponent* pRegion, uint8_t* pBuffer);

/* Here, floats below 0 are no deltas: ErrOutOfRange. */
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Grad4Con_8u_C1IR(uint8_t* pImage, int imageStep, ImageSize roiSize,
                                                           ImagePoint seed, uint8_t newVal, uint8_t minDelta,
                                                           uint8_t maxDelta, ConnectedComponent* pRegion,
                                                           uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Grad4Con_8u_C3IR(uint8_t* pImage, int imageStep, ImageSize roiSize,
                                                           ImagePoint seed, const uint8_t* pNewVal,
                                                           const uint8_t* pMinDelta, const uint8_t* pMaxDelta,
                                                           ConnectedComponent* pRegion, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Grad4Con_16u_C1IR(uint16_t* pImage, int imageStep, ImageSize roiSize,
                                                            ImagePoint seed, uint16_t newVal, uint16_t minDelta,
                                                            uint16_t maxDelta, ConnectedComponent* pRegion,
                                                            uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Grad4Con_16u_C3IR(uint16_t* pImage, int imageStep, ImageSize roiSize,
                                                            ImagePoint seed, const uint16_t* pNewVal,
                                                            const uint16_t* pMinDelta, const uint16_t* pMaxDelta,
                                                            ConnectedComponent* pRegion, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Grad4Con_32f_C1IR(float* pImage, int imageStep, ImageSize roiSize,
                                                            ImagePoint seed, float newVal, float minDelta,
                                                            float maxDelta, ConnectedComponent* pRegion,
                                                            uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Grad4Con_32f_C3IR(float* pImage, int imageStep, ImageSize roiSize,
                                                            ImagePoint seed, const float* pNewVal,
                                                            const float* pMinDelta, const float* pMaxDelta,
                                                            ConnectedComponent* pRegion, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Grad8Con_8u_C1IR(uint8_t* pImage, int imageStep, ImageSize roiSize,
                                                           ImagePoint seed, uint8_t newVal, uint8_t minDelta,
                                                           uint8_t maxDelta, ConnectedComponent* pRegion,
                                                           uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Grad8Con_8u_C3IR(uint8_t* pImage, int imageStep, ImageSize roiSize,
                                                           ImagePoint seed, const uint8_t* pNewVal,
                                                           const uint8_t* pMinDelta, const uint8_t* pMaxDelta,
                                                           ConnectedComponent* pRegion, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Grad8Con_16u_C1IR(uint16_t* pImage, int imageStep, ImageSize roiSize,
                                                            ImagePoint seed, uint16_t newVal, uint16_t minDelta,
                                                            uint16_t maxDelta, ConnectedComponent* pRegion,
                                                            uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Grad8Con_16u_C3IR(uint16_t* pImage, int imageStep, ImageSize roiSize,
                                                            ImagePoint seed, const uint16_t* pNewVal,
                                                            const uint16_t* pMinDelta, const uint16_t* pMaxDelta,
                                                            ConnectedComponent* pRegion, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Grad8Con_32f_C1IR(float* pImage, int imageStep, ImageSize roiSize,
                                                            ImagePoint seed, float newVal, float minDelta,
                                                            float maxDelta, ConnectedComponent* pRegion,
                                                            uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFloodFill_Grad8Con_32f_C3IR(float* pImage, int imageStep, ImageSize roiSize,
                                                            ImagePoint seed, const float* pNewVal,
                                                            const float* pMinDelta, const float* pMaxDelta,
                                                            ConnectedComponent* pRegion, uint8_t* pBuffer);

#ifdef __cplusplus
}
#endif

#endif
