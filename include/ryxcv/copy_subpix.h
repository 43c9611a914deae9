/* Copies of windows that lie between the pixels of an image.
 *
 * A pixel between four others is their mean, each weighted by how near it is:
 *
 *   ryxiCopySubpix_8u_C1R(&image[y * step + x], step, window, 15, size, 0.25f, 0.5f);
 *
 * fills `window` with the 15x15 pixels from (x + 0.25, y + 0.5) on. The result can also be floats, or integers times
 * 2^-scaleFactor (_Sfs): -7 keeps 7 more bits of the means of bytes. Those are no exact copies where an offset is
 * whole, since the neighbours keep a tiny weight. Source and destination do not overlap. */
#ifndef RYXCV_COPY_SUBPIX_H
#define RYXCV_COPY_SUBPIX_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* From pSrc moved by (dx, dy) on. Only the fractions of the offsets count: -0.25 is the same as 0.75. Whole pixels are
 * moved by means of pSrc.
 *
 * Always reads one column and one row more than it writes, even where the offsets are whole. The step may be shorter
 * than such a row, but the pixel behind each row must be there. */
RYXCV_API Status RYXCV_CALL ryxiCopySubpix_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                  ImageSize roiSize, float dx, float dy);
RYXCV_API Status RYXCV_CALL ryxiCopySubpix_8u16u_C1R_Sfs(const uint8_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                         ImageSize roiSize, float dx, float dy, int scaleFactor);
RYXCV_API Status RYXCV_CALL ryxiCopySubpix_8u32f_C1R(const uint8_t* pSrc, int srcStep, float* pDst, int dstStep,
                                                     ImageSize roiSize, float dx, float dy);
RYXCV_API Status RYXCV_CALL ryxiCopySubpix_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                   ImageSize roiSize, float dx, float dy);
RYXCV_API Status RYXCV_CALL ryxiCopySubpix_16u32f_C1R(const uint16_t* pSrc, int srcStep, float* pDst, int dstStep,
                                                      ImageSize roiSize, float dx, float dy);
RYXCV_API Status RYXCV_CALL ryxiCopySubpix_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                   ImageSize roiSize, float dx, float dy);

/* Copies the window round a point of an image: its middle pixel, or the middle of the window if it has an even size.
 * Beyond the image its first and last rows and columns go on, and no pixel outside is read.
 *
 * pMin and pMax receive the first and the last pixel of the window, in its own columns and rows, that lies between four
 * pixels of the image. Where pMax is below pMin, there is none. */
RYXCV_API Status RYXCV_CALL ryxiCopySubpixIntersect_8u_C1R(const uint8_t* pSrc, int srcStep, ImageSize srcRoiSize,
                                                           uint8_t* pDst, int dstStep, ImageSize dstRoiSize,
                                                           ImagePoint32f point, ImagePoint* pMin, ImagePoint* pMax);
RYXCV_API Status RYXCV_CALL ryxiCopySubpixIntersect_8u16u_C1R_Sfs(const uint8_t* pSrc, int srcStep,
                                                                  ImageSize srcRoiSize, uint16_t* pDst, int dstStep,
                                                                  ImageSize dstRoiSize, ImagePoint32f point,
                                                                  ImagePoint* pMin, ImagePoint* pMax, int scaleFactor);
RYXCV_API Status RYXCV_CALL ryxiCopySubpixIntersect_8u32f_C1R(const uint8_t* pSrc, int srcStep, ImageSize srcRoiSize,
                                                              float* pDst, int dstStep, ImageSize dstRoiSize,
                                                              ImagePoint32f point, ImagePoint* pMin, ImagePoint* pMax);
RYXCV_API Status RYXCV_CALL ryxiCopySubpixIntersect_16u_C1R(const uint16_t* pSrc, int srcStep, ImageSize srcRoiSize,
                                                            uint16_t* pDst, int dstStep, ImageSize dstRoiSize,
                                                            ImagePoint32f point, ImagePoint* pMin, ImagePoint* pMax);
RYXCV_API Status RYXCV_CALL ryxiCopySubpixIntersect_16u32f_C1R(const uint16_t* pSrc, int srcStep, ImageSize srcRoiSize,
                                                               float* pDst, int dstStep, ImageSize dstRoiSize,
                                                               ImagePoint32f point, ImagePoint* pMin, ImagePoint* pMax);
RYXCV_API Status RYXCV_CALL ryxiCopySubpixIntersect_32f_C1R(const float* pSrc, int srcStep, ImageSize srcRoiSize,
                                                            float* pDst, int dstStep, ImageSize dstRoiSize,
                                                            ImagePoint32f point, ImagePoint* pMin, ImagePoint* pMax);

#ifdef __cplusplus
}
#endif

#endif
