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
 * new value and two deltas for each, and all of them must agree. No fill enters a NaN.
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

/* The bytes of the buffer, for images of all types. FloodFill_Grad has a size of its own. */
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

/* CONNECTED COMPONENTS get numbers: each region of pixels that are not 0 gets the next label from minLabel to maxLabel,
 * then from minLabel again, in the order of their first pixels. `norm` is NormCodeL1 for regions that hang together
 * across sides, NormCodeInf for sides and corners. The markers 0 7 0 1 / 7 7 0 1 become 0 1 0 2 / 1 1 0 2.
 *
 * Labels end below the largest value of their type. *pNumber becomes the number of components. */
RYXCV_API Status RYXCV_CALL ryxiLabelMarkersGetBufferSize_8u_C1R(ImageSize roiSize, int* pSize);
RYXCV_API Status RYXCV_CALL ryxiLabelMarkersGetBufferSize_16u_C1R(ImageSize roiSize, int* pSize);
RYXCV_API Status RYXCV_CALL ryxiLabelMarkersGetBufferSize_8u32s_C1R(ImageSize roiSize, int* pSize);
RYXCV_API Status RYXCV_CALL ryxiLabelMarkers_8u_C1IR(uint8_t* pMarker, int markerStep, ImageSize roiSize, int minLabel,
                                                     int maxLabel, NormCode norm, int* pNumber, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiLabelMarkers_16u_C1IR(uint16_t* pMarker, int markerStep, ImageSize roiSize,
                                                      int minLabel, int maxLabel, NormCode norm, int* pNumber,
                                                      uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiLabelMarkers_8u32s_C1R(const uint8_t* pSrc, int srcStep, int32_t* pDst, int dstStep,
                                                       ImageSize roiSize, int minLabel, int maxLabel, NormCode norm,
                                                       int* pNumber, uint8_t* pBuffer);

/* SPECKLES are regions of no more than maxSpeckleSize pixels. All their pixels become speckleVal. A region goes on from
 * a pixel to those at its sides that differ from it by no more than maxDiff; pixels that are speckleVal already belong
 * to none. `norm` is NormCodeL1. The size query takes the type of the image, and one channel. */
RYXCV_API Status RYXCV_CALL ryxiMarkSpecklesGetBufferSize(ImageSize roiSize, DataType dataType, int numChannels,
                                                          int* pSize);
RYXCV_API Status RYXCV_CALL ryxiMarkSpeckles_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, ImageSize roiSize,
                                                     uint8_t speckleVal, int maxSpeckleSize, uint8_t maxDiff,
                                                     NormCode norm, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMarkSpeckles_16u_C1IR(uint16_t* pSrcDst, int srcDstStep, ImageSize roiSize,
                                                      uint16_t speckleVal, int maxSpeckleSize, uint16_t maxDiff,
                                                      NormCode norm, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMarkSpeckles_16s_C1IR(int16_t* pSrcDst, int srcDstStep, ImageSize roiSize,
                                                      int16_t speckleVal, int maxSpeckleSize, int16_t maxDiff,
                                                      NormCode norm, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMarkSpeckles_32f_C1IR(float* pSrcDst, int srcDstStep, ImageSize roiSize,
                                                      float speckleVal, int maxSpeckleSize, float maxDiff,
                                                      NormCode norm, uint8_t* pBuffer);

/* A WATERSHED grows labelled markers over the whole image. Take the source for a landscape that is flooded from the
 * markers: low ground fills first, and where two floods meet, the segments end. Markers that are not 0 are seeds; all
 * other pixels get the label of the flood that reaches them.
 *
 *   SegmentQueue      floods level by level. Takes NormCodeL1 (across sides) and NormCodeInf (and corners).
 *   SegmentDistance   divides level ground by distance, nearly evenly. Takes all norms: they tell how to measure.
 *
 * Choose one of them: SegmentQueue to part things that touch. By distance, ground above the pass between two floods can
 * go to either. Images of floats take SegmentDistance only.
 *
 * With SegmentBorder4 or SegmentBorder8, lines of the largest label (255 or 65535) separate segments that touch across
 * sides, or also across corners. Under SegmentQueue and SegmentBorder4, lines flood on: an area that is reached only
 * through one becomes line as a whole. For thin lines, set neither flag, and call ryxiBoundSegments_* afterwards. */
typedef int32_t SegmentFlags;
enum { SegmentQueue = 0x01, SegmentDistance = 0x02, SegmentBorder4 = 0x40, SegmentBorder8 = 0x80 };

/* A further norm for floods by distance. Over more than ten pixels, it comes nearest to what a ruler measures. */
enum { NormCodeEikonal = 3 };

RYXCV_API Status RYXCV_CALL ryxiSegmentWatershedGetBufferSize_8u_C1R(ImageSize roiSize, int* pSize);
RYXCV_API Status RYXCV_CALL ryxiSegmentWatershedGetBufferSize_8u16u_C1R(ImageSize roiSize, int* pSize);
RYXCV_API Status RYXCV_CALL ryxiSegmentWatershedGetBufferSize_32f16u_C1R(ImageSize roiSize, int* pSize);
RYXCV_API Status RYXCV_CALL ryxiSegmentWatershed_8u_C1IR(const uint8_t* pSrc, int srcStep, uint8_t* pMarker,
                                                         int markerStep, ImageSize roiSize, NormCode norm,
                                                         SegmentFlags flag, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiSegmentWatershed_8u16u_C1IR(const uint8_t* pSrc, int srcStep, uint16_t* pMarker,
                                                            int markerStep, ImageSize roiSize, NormCode norm,
                                                            SegmentFlags flag, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiSegmentWatershed_32f16u_C1IR(const float* pSrc, int srcStep, uint16_t* pMarker,
                                                             int markerStep, ImageSize roiSize, NormCode norm,
                                                             SegmentFlags flag, uint8_t* pBuffer);

/* Draws lines of borderVal between the segments of any image of labels. A pixel becomes part of a line where a
 * neighbour above or on its left has another label: across sides with NormCodeL1, also across corners with NormCodeInf.
 * A neighbour that is part of a line no longer counts: with 255, 1 2 3 4 5 becomes 1 255 3 255 5. */
RYXCV_API Status RYXCV_CALL ryxiBoundSegments_8u_C1IR(uint8_t* pMarker, int markerStep, ImageSize roiSize,
                                                      uint8_t borderVal, NormCode norm);
RYXCV_API Status RYXCV_CALL ryxiBoundSegments_16u_C1IR(uint16_t* pMarker, int markerStep, ImageSize roiSize,
                                                       uint16_t borderVal, NormCode norm);

/* GRADIENT SEGMENTATION also grows markers, but where the image changes least, so that segments meet at its edges.
 * `norm` is NormCodeL1 or NormCodeInf. Markers from 1 to 253 are labels and 255 is a wall. Of the flags, only those for
 * lines count; lines are 254. They grow like segments, also over whole areas: for thin ones, set no flag, and call
 * ryxiBoundSegments_8u_C1IR with 255 afterwards. The outermost pixels take no part and become 255. If no segment can
 * grow, all markers stay as they are. */
RYXCV_API Status RYXCV_CALL ryxiSegmentGradientGetBufferSize_8u_C1R(ImageSize roiSize, int* pSize);
RYXCV_API Status RYXCV_CALL ryxiSegmentGradientGetBufferSize_8u_C3R(ImageSize roiSize, int* pSize);
RYXCV_API Status RYXCV_CALL ryxiSegmentGradient_8u_C1IR(const uint8_t* pSrc, int srcStep, uint8_t* pMarker,
                                                        int markerStep, ImageSize roiSize, NormCode norm,
                                                        SegmentFlags flag, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiSegmentGradient_8u_C3IR(const uint8_t* pSrc, int srcStep, uint8_t* pMarker,
                                                        int markerStep, ImageSize roiSize, NormCode norm,
                                                        SegmentFlags flag, uint8_t* pBuffer);

#ifdef __cplusplus
}
#endif

#endif
