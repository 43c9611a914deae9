/* Finds straight lines and segments among the pixels that are not 0, such as edges.
 *
 * A line is the pair (rho, theta) of x * cos(theta) + y * sin(theta) = rho: its distance from the first pixel, and the
 * angle of the way there. An upright line in column 5 is (5, 0), a level one in row 5 is (5, pi / 2).
 *
 *   ryxiHoughLine_*      whole lines, those with the most pixels first
 *   ryxiHoughProbLine_*  segments with two ends
 *
 * Angles go from 0 to pi in steps of delta.theta, distances in steps of delta.rho pixels:
 *
 *   const PolarPoint delta = {1, 3.14159f / 180};
 *   int bufferSize, count;
 *   ryxiHoughLineGetSize_8u_C1R(size, delta, 10, &bufferSize);
 *   uint8_t* buffer = malloc(bufferSize);
 *   PolarPoint lines[10];
 *   ryxiHoughLine_8u32f_C1R(edges, step, size, delta, 100, lines, 10, &count, buffer);
 *
 * gives up to ten lines of more than 100 pixels each. An upright line can be found twice, also near pi. */
#ifndef RYXCV_LINES_H
#define RYXCV_LINES_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct PolarPoint {
  float rho, theta;
} PolarPoint;

/* WarnSizeOverflow where more than 2^31-1 bytes would be needed. ErrBadArg for steps that are not above 0 or too fine:
 * this is so for all functions here. */
RYXCV_API Status RYXCV_CALL ryxiHoughLineGetSize_8u_C1R(ImageSize roiSize, PolarPoint delta, int maxLineCount,
                                                        int* pBufSize);

/* Each pixel votes for all lines through it. Found are lines with more than `threshold` votes, and more than their
 * neighbours in distance and angle have. WarnLinesTruncated if there were more than maxLineCount; pLine then holds the
 * strongest. delta.rho is at most width + height, delta.theta at most 3.14159.
 *
 * Long slanted lines get fewer votes than they have pixels. With steps of one degree, it is about half as many across
 * 640x480 pixels, and an eighth across 3840x2160: choose a lower threshold, or finer steps. */
RYXCV_API Status RYXCV_CALL ryxiHoughLine_8u32f_C1R(const uint8_t* pSrc, int srcStep, ImageSize roiSize,
                                                    PolarPoint delta, int threshold, PolarPoint* pLine,
                                                    int maxLineCount, int* pLineCount, uint8_t* pBuffer);

/* Finds only lines between dstRoi[0] and dstRoi[1], in distance and in angle. Their angles are brought into the range
 * from 0 to 3.14159. */
RYXCV_API Status RYXCV_CALL ryxiHoughLine_Region_8u32f_C1R(const uint8_t* pSrc, int srcStep, ImageSize roiSize,
                                                           PolarPoint* pLine, PolarPoint* dstRoi, int maxLineCount,
                                                           int* pLineCount, PolarPoint delta, int threshold,
                                                           uint8_t* pBuffer);

/* The record of a search for segments. Only the library looks inside. It may be copied, and serves images of all sizes
 * whose work buffer was sized for the same steps. */
typedef struct HoughProbSpec HoughProbSpec;

RYXCV_API Status RYXCV_CALL ryxiHoughProbLineGetSize_8u_C1R(ImageSize roiSize, PolarPoint delta, int* pSpecSize,
                                                            int* pBufSize);
/* Nothing reads `hint`. */
RYXCV_API Status RYXCV_CALL ryxiHoughProbLineInit_8u32f_C1R(ImageSize roiSize, PolarPoint delta, int hint,
                                                            HoughProbSpec* pSpec);

/* Pixels vote one after the other, in an order that looks random but is always the same. As soon as a line has
 * `threshold` votes, it is followed both ways over gaps of up to lineGap pixels, and its pixels are removed. It counts
 * if it is lineLength long, across or down. Thin slanted lines come in pieces; a lineGap of 10 and finer angles make
 * them longer.
 *
 * pLine receives the two ends of each segment. WarnLinesTruncated: one more was found than there is room for, and the
 * search ended there. */
RYXCV_API Status RYXCV_CALL ryxiHoughProbLine_8u32f_C1R(const uint8_t* pSrc, int srcStep, ImageSize roiSize,
                                                        int threshold, int lineLength, int lineGap, ImagePoint* pLine,
                                                        int maxLineCount, int* pLineCount, uint8_t* pBuffer,
                                                        const HoughProbSpec* pSpec);

#ifdef __cplusplus
}
#endif

#endif
