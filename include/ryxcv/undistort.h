/* Removes the distortion of a lens, which bends straight lines. The lens is described by
 *
 *   fx, fy   its focal lengths in pixels
 *   cx, cy   the optical centre, in pixels of the region
 *   k1, k2   how much it distorts: what lies at the distance r from the centre, in focal lengths, is found at
 *            r (1 + k1 r^2 + k2 r^4)
 *
 *   ryxiUndistortRadial_8u_C1R(picture, step, result, step, size, 500, 500, 319.5f, 239.5f, -0.2f, 0.05f, NULL);
 *
 * The destination stays as it was where a pixel is found outside the source, or on its last row or column. Fill it
 * first if you want a defined border. Source and destination do not overlap. */
#ifndef RYXCV_UNDISTORT_H
#define RYXCV_UNDISTORT_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The buffer may be null. With one, the operations are done in another order, which can change the last bits of floats
 * and, rarely, an integer by one. */
RYXCV_API Status RYXCV_CALL ryxiUndistortGetSize(ImageSize roiSize, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiUndistortRadial_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                       ImageSize roiSize, float fx, float fy, float cx, float cy,
                                                       float k1, float k2, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiUndistortRadial_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                       ImageSize roiSize, float fx, float fy, float cx, float cy,
                                                       float k1, float k2, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiUndistortRadial_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                        ImageSize roiSize, float fx, float fy, float cx, float cy,
                                                        float k1, float k2, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiUndistortRadial_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                        ImageSize roiSize, float fx, float fy, float cx, float cy,
                                                        float k1, float k2, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiUndistortRadial_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                        ImageSize roiSize, float fx, float fy, float cx, float cy,
                                                        float k1, float k2, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiUndistortRadial_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                        ImageSize roiSize, float fx, float fy, float cx, float cy,
                                                        float k1, float k2, uint8_t* pBuffer);

/* Writes for each pixel of an undistorted picture in which column (pxMap) and row (pyMap) of the distorted one it lies,
 * for your own remapping. p1 and p2 describe a lens that is not parallel to the sensor; 0 otherwise. The buffer may be
 * null and changes nothing. */
RYXCV_API Status RYXCV_CALL ryxiCreateMapCameraUndistort_32f_C1R(float* pxMap, int xStep, float* pyMap, int yStep,
                                                                 ImageSize roiSize, float fx, float fy, float cx,
                                                                 float cy, float k1, float k2, float p1, float p2,
                                                                 uint8_t* pBuffer);

#ifdef __cplusplus
}
#endif

#endif
