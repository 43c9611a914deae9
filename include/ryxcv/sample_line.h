/* The pixels on a line between two points of an image, both included: one for each step along its longer side, from pt1
 * to pt2. pDst has room for max(|pt2.x - pt1.x|, |pt2.y - pt1.y|) + 1 pixels.
 *
 * Where the line passes halfway between two pixels, it takes the one towards pt1. The way back can therefore differ. */
#ifndef RYXCV_SAMPLE_LINE_H
#define RYXCV_SAMPLE_LINE_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

RYXCV_API Status RYXCV_CALL ryxiSampleLine_8u_C1R(const uint8_t* pSrc, int srcStep, ImageSize roiSize, uint8_t* pDst,
                                                  ImagePoint pt1, ImagePoint pt2);
RYXCV_API Status RYXCV_CALL ryxiSampleLine_8u_C3R(const uint8_t* pSrc, int srcStep, ImageSize roiSize, uint8_t* pDst,
                                                  ImagePoint pt1, ImagePoint pt2);
RYXCV_API Status RYXCV_CALL ryxiSampleLine_16u_C1R(const uint16_t* pSrc, int srcStep, ImageSize roiSize, uint16_t* pDst,
                                                   ImagePoint pt1, ImagePoint pt2);
RYXCV_API Status RYXCV_CALL ryxiSampleLine_16u_C3R(const uint16_t* pSrc, int srcStep, ImageSize roiSize, uint16_t* pDst,
                                                   ImagePoint pt1, ImagePoint pt2);
RYXCV_API Status RYXCV_CALL ryxiSampleLine_32f_C1R(const float* pSrc, int srcStep, ImageSize roiSize, float* pDst,
                                                   ImagePoint pt1, ImagePoint pt2);
RYXCV_API Status RYXCV_CALL ryxiSampleLine_32f_C3R(const float* pSrc, int srcStep, ImageSize roiSize, float* pDst,
                                                   ImagePoint pt1, ImagePoint pt2);

#ifdef __cplusplus
}
#endif

#endif
