/* Images that follow a video: sums, running averages, motion histories, and differences.
 *
 *   ryxiAddWeighted_8u32f_C1IR(frame, step, average, averageStep, size, 0.05f);  // learns what stands still
 *
 * Sums and averages are float images that are updated in place. Clear them before the first frame. Sums are exact up to
 * 2^24: for the squares of white bytes, that is 258 frames. The forms that end in _C1IMR update only the pixels whose
 * byte in the mask is not 0; the mask has one byte for each pixel. */
#ifndef RYXCV_ACCUMULATE_H
#define RYXCV_ACCUMULATE_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Adds an image. */
RYXCV_API Status RYXCV_CALL ryxiAdd_8u32f_C1IR(const uint8_t* pSrc, int srcStep, float* pSrcDst, int srcDstStep,
                                               ImageSize roiSize);
RYXCV_API Status RYXCV_CALL ryxiAdd_16u32f_C1IR(const uint16_t* pSrc, int srcStep, float* pSrcDst, int srcDstStep,
                                                ImageSize roiSize);
RYXCV_API Status RYXCV_CALL ryxiAdd_8u32f_C1IMR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                float* pSrcDst, int srcDstStep, ImageSize roiSize);
RYXCV_API Status RYXCV_CALL ryxiAdd_16u32f_C1IMR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                 float* pSrcDst, int srcDstStep, ImageSize roiSize);
RYXCV_API Status RYXCV_CALL ryxiAdd_32f_C1IMR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                              float* pSrcDst, int srcDstStep, ImageSize roiSize);

/* Adds the squares of an image's pixels. */
RYXCV_API Status RYXCV_CALL ryxiAddSquare_8u32f_C1IR(const uint8_t* pSrc, int srcStep, float* pSrcDst, int srcDstStep,
                                                     ImageSize roiSize);
RYXCV_API Status RYXCV_CALL ryxiAddSquare_16u32f_C1IR(const uint16_t* pSrc, int srcStep, float* pSrcDst, int srcDstStep,
                                                      ImageSize roiSize);
RYXCV_API Status RYXCV_CALL ryxiAddSquare_32f_C1IR(const float* pSrc, int srcStep, float* pSrcDst, int srcDstStep,
                                                   ImageSize roiSize);
RYXCV_API Status RYXCV_CALL ryxiAddSquare_8u32f_C1IMR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask,
                                                      int maskStep, float* pSrcDst, int srcDstStep, ImageSize roiSize);
RYXCV_API Status RYXCV_CALL ryxiAddSquare_16u32f_C1IMR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask,
                                                       int maskStep, float* pSrcDst, int srcDstStep, ImageSize roiSize);
RYXCV_API Status RYXCV_CALL ryxiAddSquare_32f_C1IMR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                    float* pSrcDst, int srcDstStep, ImageSize roiSize);

/* Adds the products of the pixels of two images. */
RYXCV_API Status RYXCV_CALL ryxiAddProduct_8u32f_C1IR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                      int src2Step, float* pSrcDst, int srcDstStep, ImageSize roiSize);
RYXCV_API Status RYXCV_CALL ryxiAddProduct_16u32f_C1IR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                       int src2Step, float* pSrcDst, int srcDstStep, ImageSize roiSize);
RYXCV_API Status RYXCV_CALL ryxiAddProduct_32f_C1IR(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step,
                                                    float* pSrcDst, int srcDstStep, ImageSize roiSize);
RYXCV_API Status RYXCV_CALL ryxiAddProduct_8u32f_C1IMR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                       int src2Step, const uint8_t* pMask, int maskStep, float* pSrcDst,
                                                       int srcDstStep, ImageSize roiSize);
RYXCV_API Status RYXCV_CALL ryxiAddProduct_16u32f_C1IMR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                        int src2Step, const uint8_t* pMask, int maskStep,
                                                        float* pSrcDst, int srcDstStep, ImageSize roiSize);
RYXCV_API Status RYXCV_CALL ryxiAddProduct_32f_C1IMR(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step,
                                                     const uint8_t* pMask, int maskStep, float* pSrcDst, int srcDstStep,
                                                     ImageSize roiSize);

/* Moves an average towards an image: average += (image - average) * alpha. With an alpha of 0.05, the last 20 images
 * make up about two thirds of it. */
RYXCV_API Status RYXCV_CALL ryxiAddWeighted_8u32f_C1IR(const uint8_t* pSrc, int srcStep, float* pSrcDst, int srcDstStep,
                                                       ImageSize roiSize, float alpha);
RYXCV_API Status RYXCV_CALL ryxiAddWeighted_16u32f_C1IR(const uint16_t* pSrc, int srcStep, float* pSrcDst,
                                                        int srcDstStep, ImageSize roiSize, float alpha);
RYXCV_API Status RYXCV_CALL ryxiAddWeighted_32f_C1IR(const float* pSrc, int srcStep, float* pSrcDst, int srcDstStep,
                                                     ImageSize roiSize, float alpha);
RYXCV_API Status RYXCV_CALL ryxiAddWeighted_8u32f_C1IMR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask,
                                                        int maskStep, float* pSrcDst, int srcDstStep, ImageSize roiSize,
                                                        float alpha);
RYXCV_API Status RYXCV_CALL ryxiAddWeighted_16u32f_C1IMR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask,
                                                         int maskStep, float* pSrcDst, int srcDstStep,
                                                         ImageSize roiSize, float alpha);
RYXCV_API Status RYXCV_CALL ryxiAddWeighted_32f_C1IMR(const float* pSrc, int srcStep, const uint8_t* pMask,
                                                      int maskStep, float* pSrcDst, int srcDstStep, ImageSize roiSize,
                                                      float alpha);
/* The same with the average in pSrc2 and the new one in pDst. */
RYXCV_API Status RYXCV_CALL ryxiAddWeighted_32f_C1R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step,
                                                    float* pDst, int dstStep, ImageSize roiSize, float alpha);

/* Keeps the time when something last moved at each pixel. Where the silhouette is not 0, that is `timestamp`.
 * Elsewhere, times before timestamp - mhiDuration are forgotten: they become 0.
 *
 * Count seconds from the start of the video. As floats, those since 1970 advance in steps of 128. */
RYXCV_API Status RYXCV_CALL ryxiUpdateMotionHistory_8u32f_C1IR(const uint8_t* pSilhouette, int silhStep, float* pMHI,
                                                               int mhiStep, ImageSize roiSize, float timestamp,
                                                               float mhiDuration);
RYXCV_API Status RYXCV_CALL ryxiUpdateMotionHistory_16u32f_C1IR(const uint16_t* pSilhouette, int silhStep, float* pMHI,
                                                                int mhiStep, ImageSize roiSize, float timestamp,
                                                                float mhiDuration);
RYXCV_API Status RYXCV_CALL ryxiUpdateMotionHistory_32f_C1IR(const float* pSilhouette, int silhStep, float* pMHI,
                                                             int mhiStep, ImageSize roiSize, float timestamp,
                                                             float mhiDuration);

/* The distance of each pixel from that of another image. The result may replace either image. */
RYXCV_API Status RYXCV_CALL ryxiAbsDiff_8u_C1R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step,
                                               uint8_t* pDst, int dstStep, ImageSize roiSize);
RYXCV_API Status RYXCV_CALL ryxiAbsDiff_8u_C3R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step,
                                               uint8_t* pDst, int dstStep, ImageSize roiSize);
RYXCV_API Status RYXCV_CALL ryxiAbsDiff_16u_C1R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                int src2Step, uint16_t* pDst, int dstStep, ImageSize roiSize);
RYXCV_API Status RYXCV_CALL ryxiAbsDiff_32f_C1R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step,
                                                float* pDst, int dstStep, ImageSize roiSize);

/* The distance of each pixel from a value. If no 8- or 16-bit pixel can have the value, the nearest one is taken: 255
 * for 300. */
RYXCV_API Status RYXCV_CALL ryxiAbsDiffC_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                ImageSize roiSize, int value);
RYXCV_API Status RYXCV_CALL ryxiAbsDiffC_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                 ImageSize roiSize, int value);
RYXCV_API Status RYXCV_CALL ryxiAbsDiffC_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                 ImageSize roiSize, float value);

#ifdef __cplusplus
}
#endif

#endif
