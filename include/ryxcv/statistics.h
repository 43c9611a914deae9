/* Numbers that sum up an image: means, standard deviations, extremes with their positions, and norms.
 *
 *   double mean, deviation;
 *   ryxiMean_StdDev_8u_C1R(image, step, size, &mean, &deviation);
 *
 * The end of a name tells which pixels are taken:
 *
 *   C1R     all of an image with one channel
 *   C3CR    all, but one channel of three: `coi` is 1, 2 or 3
 *   C1MR    those whose byte in the mask is not 0; the mask has one byte for each pixel
 *   C3CMR   the same for one channel of three
 *
 * What isn't selected has no effect, not even a NaN. Sums of 8- and 16-bit pixels are exact, but for the L2 norms of
 * 16-bit images, which round like floats. Floats are added up in single precision in short runs. Their sums are good to
 * some 0.00001 of the mean, in very long rows and narrow columns to 0.001; smaller deviations mean nothing. Where the
 * rows start, modulo 16 bytes, can change the last bits of what ryxiMean_StdDev_32f_* tells, and of 16u L2 norms. */
#ifndef RYXCV_STATISTICS_H
#define RYXCV_STATISTICS_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The mean of the selected pixels. If there are none, it is 0. */
RYXCV_API Status RYXCV_CALL ryxiMean_8u_C1MR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                             ImageSize roiSize, double* pMean);
/* With three channels the mask still has one byte for each pixel, not one for each channel. For
   the pixels (10, 20, 30) and (40, 50, 60), a mask of 1, 0 and a coi of 2, the mean is 20. */
RYXCV_API Status RYXCV_CALL ryxiMean_8u_C3CMR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                              ImageSize roiSize, int coi, double* pMean);
/* The mask stays 8 bits deep, whatever the depth of the pixels. The mean isn't rounded to a pixel
   value: 1 and 2 give 1.5. */
RYXCV_API Status RYXCV_CALL ryxiMean_16u_C1MR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                              ImageSize roiSize, double* pMean);
RYXCV_API Status RYXCV_CALL ryxiMean_16u_C3CMR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                               ImageSize roiSize, int coi, double* pMean);
/* The result is a double, but it carries no more than the precision of the single-precision runs
   behind it. Unlike the search for extremes, nothing here promises to pass over a NaN that the
   mask selects. */
RYXCV_API Status RYXCV_CALL ryxiMean_32f_C1MR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                              ImageSize roiSize, double* pMean);
/* A NaN in one of the other two channels does no harm, even in a selected pixel, since only the
   channel of coi is taken. */
RYXCV_API Status RYXCV_CALL ryxiMean_32f_C3CMR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                               ImageSize roiSize, int coi, double* pMean);

/* The mean, and the standard deviation of all pixels taken: the root of the mean squared distance from the mean. Either
 * pointer may be null. */
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_8u_C1R(const uint8_t* pSrc, int srcStep, ImageSize roiSize, double* pMean,
                                                   double* pStdDev);
/* The squared distances are divided by the number of pixels, not by one less. For 2, 4, 4, 4, 5,
   5, 7, 9 the mean is 5, the squares add up to 32, and the root of 32 / 8 is 2. A single pixel
   thus has a deviation of 0. */
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_8u_C3CR(const uint8_t* pSrc, int srcStep, ImageSize roiSize, int coi,
                                                    double* pMean, double* pStdDev);
/* Both results are divided by the number of selected pixels, not by the area of the image. The
   pixels 1, 3, 200 with the mask 1, 255, 0 have a mean of 2 and a deviation of 1. Mask bytes don't
   weigh: 255 counts no more than 1. */
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_8u_C1MR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask,
                                                    int maskStep, ImageSize roiSize, double* pMean, double* pStdDev);
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_8u_C3CMR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask,
                                                     int maskStep, ImageSize roiSize, int coi, double* pMean,
                                                     double* pStdDev);
/* Exact sums of squares need more than 32 bits here from the second pixel on: 65535 squared is
   4294836225, which just fits, but twice that doesn't. */
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_16u_C1R(const uint16_t* pSrc, int srcStep, ImageSize roiSize, double* pMean,
                                                    double* pStdDev);
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_16u_C3CR(const uint16_t* pSrc, int srcStep, ImageSize roiSize, int coi,
                                                     double* pMean, double* pStdDev);
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_16u_C1MR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask,
                                                     int maskStep, ImageSize roiSize, double* pMean, double* pStdDev);
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_16u_C3CMR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask,
                                                      int maskStep, ImageSize roiSize, int coi, double* pMean,
                                                      double* pStdDev);
/* An example of the limits for floats: where the mean is about 1000, an error of 0.00001 of it is
   0.01, so a computed deviation of 0.002 can't be told from 0. In very long rows or narrow columns
   the same mean has an error of up to about 1. */
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_32f_C1R(const float* pSrc, int srcStep, ImageSize roiSize, double* pMean,
                                                    double* pStdDev);
/* Copying the same pixels to a buffer with another alignment can change the last bits, so compare
   these results with a tolerance and not for equality. */
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_32f_C3CR(const float* pSrc, int srcStep, ImageSize roiSize, int coi,
                                                     double* pMean, double* pStdDev);
/* A pixel that isn't selected has to be dropped or replaced, not multiplied by 0: a NaN times 0 is
   still a NaN and would spoil the whole sum. */
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_32f_C1MR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, double* pMean, double* pStdDev);
/* Here both the mask and coi keep values out: a NaN counts for nothing if its pixel is masked out
   or if it lies in another channel. */
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_32f_C3CMR(const float* pSrc, int srcStep, const uint8_t* pMask,
                                                      int maskStep, ImageSize roiSize, int coi, double* pMean,
                                                      double* pStdDev);

/* The smallest and the largest pixel, and the first position of each: in the highest row, and there the leftmost. NaNs
 * are passed over; where there is nothing else, positions are (-1, 0).
 *
 * Any pointer may be null, and less is searched then. But without a mask, the position of an extreme is only written
 * together with its value. The one exception is pMinIndex, which is also written if both values are null.
 *
 * If the mask selects nothing, the masked forms write zeros and return WarnEmptyMask. They also return it if all four
 * pointers are null. */
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_8u_C1R(const uint8_t* pSrc, int srcStep, ImageSize roiSize, float* pMinVal,
                                                  float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
/* For equal values the row decides before the column. With 7 2 2 above 2 9 9, the smallest is
   found at the second pixel of the upper row, not at the first pixel of the lower one, and the
   largest at the second pixel of the lower row. */
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_8u_C3CR(const uint8_t* pSrc, int srcStep, ImageSize roiSize, int coi,
                                                   float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex,
                                                   ImagePoint* pMaxIndex);
/* The zeros written for an empty mask look just like a black pixel found at (0, 0), so only the
   returned status tells them apart. With four null pointers, though, the same status says nothing
   about the mask. */
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_8u_C1MR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                   ImageSize roiSize, float* pMinVal, float* pMaxVal,
                                                   ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_8u_C3CMR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask,
                                                    int maskStep, ImageSize roiSize, int coi, float* pMinVal,
                                                    float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
/* Extremes are given as floats for each depth. This loses nothing for integer pixels, as a float
   holds whole numbers exactly up to 16777216, far above 65535. */
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_16u_C1R(const uint16_t* pSrc, int srcStep, ImageSize roiSize, float* pMinVal,
                                                   float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
/* An example of the rule for null pointers: with pMaxIndex but no pMaxVal, the position of the
   maximum is left as it was, so set it beforehand or pass both. pMinIndex without pMinVal is left
   alone if pMaxVal is given, but written if pMaxVal is null, too. */
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_16u_C3CR(const uint16_t* pSrc, int srcStep, ImageSize roiSize, int coi,
                                                    float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex,
                                                    ImagePoint* pMaxIndex);
/* The link between a position and its value is stated for the forms without a mask. Code that
   moves from one form to the other shouldn't count on the same pointers being written. */
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_16u_C1MR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask,
                                                    int maskStep, ImageSize roiSize, float* pMinVal, float* pMaxVal,
                                                    ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_16u_C3CMR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask,
                                                     int maskStep, ImageSize roiSize, int coi, float* pMinVal,
                                                     float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
/* An infinity isn't a NaN and takes part in the comparison like other values. In the row NaN, 4,
   NaN, -1 the smallest is -1 at the fourth pixel and the largest is 4 at the second. */
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_32f_C1R(const float* pSrc, int srcStep, ImageSize roiSize, float* pMinVal,
                                                   float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
/* A position of (-1, 0) means that the chosen channel holds nothing but NaNs. Test for it before
   using the position to address a pixel, as -1 lies outside the image. */
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_32f_C3CR(const float* pSrc, int srcStep, ImageSize roiSize, int coi,
                                                    float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex,
                                                    ImagePoint* pMaxIndex);
/* There are two ways to find nothing. A mask that selects no pixel gives zeros and WarnEmptyMask,
   while a mask that selects only NaNs gives positions of (-1, 0). A caller that needs a real pixel
   has to check for both. */
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_32f_C1MR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                    ImageSize roiSize, float* pMinVal, float* pMaxVal,
                                                    ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_32f_C3CMR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, int coi, float* pMinVal, float* pMaxVal,
                                                     ImagePoint* pMinIndex, ImagePoint* pMaxIndex);

/* Norms of the selected pixels of an image:
 *
 *   Inf   the largest magnitude
 *   L1    the sum of all magnitudes
 *   L2    the root of the sum of all squares */
RYXCV_API Status RYXCV_CALL ryxiNorm_Inf_8u_C1MR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                 ImageSize roiSize, double* pNorm);
/* As these pixels have no sign, the largest magnitude is simply the largest value selected in the
   channel. */
RYXCV_API Status RYXCV_CALL ryxiNorm_Inf_8u_C3CMR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                  ImageSize roiSize, int coi, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_Inf_16u_C1MR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                  ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_Inf_16u_C3CMR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask,
                                                   int maskStep, ImageSize roiSize, int coi, double* pNorm);
/* For floats the sign matters: -7 and 3 have a norm of 7, though the largest value is 3. */
RYXCV_API Status RYXCV_CALL ryxiNorm_Inf_32f_C1MR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                  ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_Inf_32f_C3CMR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                   ImageSize roiSize, int coi, double* pNorm);

/* For pixels without a sign this is the sum that the masked mean divides by the number of selected
   pixels. A 32-bit total would be full after 16843009 pixels of 255, somewhat more than an image
   of 4104 x 4104, so an exact sum needs a wider one. */
RYXCV_API Status RYXCV_CALL ryxiNorm_L1_8u_C1MR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_L1_8u_C3CMR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                 ImageSize roiSize, int coi, double* pNorm);
/* With 16 bits, 65537 pixels of 65535 already fill a 32-bit total to its last value, 4294967295.
   That is one pixel more than an image of 256 x 256 has. */
RYXCV_API Status RYXCV_CALL ryxiNorm_L1_16u_C1MR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                 ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_L1_16u_C3CMR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                  ImageSize roiSize, int coi, double* pNorm);
/* Magnitudes don't cancel each other: -3 and 3 give 6, while their mean is 0. So for floats this
   norm can't be derived from the mean. */
RYXCV_API Status RYXCV_CALL ryxiNorm_L1_32f_C1MR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                 ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_L1_32f_C3CMR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                  ImageSize roiSize, int coi, double* pNorm);

/* The root is taken once, after all squares are added: 3 and 4 give 5. To join the norms of two
   parts of an image, add their squares and take the root again. L1 norms are joined by adding
   them, Inf norms by taking the larger. */
RYXCV_API Status RYXCV_CALL ryxiNorm_L2_8u_C1MR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                ImageSize roiSize, double* pNorm);
/* Squares fill 32 bits much sooner than plain sums do. 255 squared is 65025, and 66051 of these
   still fit, but not one more, so exact sums need a wider total. */
RYXCV_API Status RYXCV_CALL ryxiNorm_L2_8u_C3CMR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                 ImageSize roiSize, int coi, double* pNorm);
/* Of the norms of integer images, only L2 with 16 bits may round before the root. The same pixels
   can thus give slightly different results if their rows start elsewhere, and tests should allow
   for that. */
RYXCV_API Status RYXCV_CALL ryxiNorm_L2_16u_C1MR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                 ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_L2_16u_C3CMR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                  ImageSize roiSize, int coi, double* pNorm);
/* The norm isn't divided by the number of pixels, so it grows with the selected area. Divide it by
   the root of that number for a root mean square; the number has to be counted separately, as it
   isn't returned. */
RYXCV_API Status RYXCV_CALL ryxiNorm_L2_32f_C1MR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                 ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_L2_32f_C3CMR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                  ImageSize roiSize, int coi, double* pNorm);

/* Norms of the difference of two images. */
RYXCV_API Status RYXCV_CALL ryxiNormDiff_Inf_8u_C1MR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                     int src2Step, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, double* pNorm);
/* The difference has a sign before its magnitude is taken and must not wrap around in a byte: 10
   and 250 differ by 240, not by 16. */
RYXCV_API Status RYXCV_CALL ryxiNormDiff_Inf_8u_C3CMR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                      int src2Step, const uint8_t* pMask, int maskStep,
                                                      ImageSize roiSize, int coi, double* pNorm);
/* Differences of 16-bit pixels run from -65535 to 65535, which is too much for a signed 16-bit
   integer. */
RYXCV_API Status RYXCV_CALL ryxiNormDiff_Inf_16u_C1MR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                      int src2Step, const uint8_t* pMask, int maskStep,
                                                      ImageSize roiSize, double* pNorm);
/* Each image has its own step, so the two may be laid out differently. The mask, the size and coi
   are shared: the same channel of both images is compared. */
RYXCV_API Status RYXCV_CALL ryxiNormDiff_Inf_16u_C3CMR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                       int src2Step, const uint8_t* pMask, int maskStep,
                                                       ImageSize roiSize, int coi, double* pNorm);
/* Where the mask is 0, a NaN in either image is without effect. */
RYXCV_API Status RYXCV_CALL ryxiNormDiff_Inf_32f_C1MR(const float* pSrc1, int src1Step, const float* pSrc2,
                                                      int src2Step, const uint8_t* pMask, int maskStep,
                                                      ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormDiff_Inf_32f_C3CMR(const float* pSrc1, int src1Step, const float* pSrc2,
                                                       int src2Step, const uint8_t* pMask, int maskStep,
                                                       ImageSize roiSize, int coi, double* pNorm);

/* The magnitude is taken for each pixel before adding. The pixels 10, 20 against 13, 16 differ by
   -3 and 4, which gives 7; adding first would give 1. */
RYXCV_API Status RYXCV_CALL ryxiNormDiff_L1_8u_C1MR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                    int src2Step, const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                    double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormDiff_L1_8u_C3CMR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                     int src2Step, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, int coi, double* pNorm);
/* Swapping the two images changes nothing here, as only the magnitudes of their differences count.
   This isn't so for the relative norms below. */
RYXCV_API Status RYXCV_CALL ryxiNormDiff_L1_16u_C1MR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                     int src2Step, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormDiff_L1_16u_C3CMR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                      int src2Step, const uint8_t* pMask, int maskStep,
                                                      ImageSize roiSize, int coi, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormDiff_L1_32f_C1MR(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step,
                                                     const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                     double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormDiff_L1_32f_C3CMR(const float* pSrc1, int src1Step, const float* pSrc2,
                                                      int src2Step, const uint8_t* pMask, int maskStep,
                                                      ImageSize roiSize, int coi, double* pNorm);

/* The same pixels 10, 20 and 13, 16 give 5, the root of 9 + 16, where Inf gives 4 and L1 gives 7.
   For the same pixels Inf is never the largest of the three and L1 never the smallest. */
RYXCV_API Status RYXCV_CALL ryxiNormDiff_L2_8u_C1MR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                    int src2Step, const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                    double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormDiff_L2_8u_C3CMR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                     int src2Step, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, int coi, double* pNorm);
/* Here, too, the squares of 16-bit values are summed with rounding, so the last bits may depend on
   where the rows start. */
RYXCV_API Status RYXCV_CALL ryxiNormDiff_L2_16u_C1MR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                     int src2Step, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormDiff_L2_16u_C3CMR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                      int src2Step, const uint8_t* pMask, int maskStep,
                                                      ImageSize roiSize, int coi, double* pNorm);
/* This isn't the same as the difference of the two L2 norms: 3, 4 and 4, 3 both have a norm of 5,
   yet the norm of their difference is the root of 2. */
RYXCV_API Status RYXCV_CALL ryxiNormDiff_L2_32f_C1MR(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step,
                                                     const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                     double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormDiff_L2_32f_C3CMR(const float* pSrc1, int src1Step, const float* pSrc2,
                                                      int src2Step, const uint8_t* pMask, int maskStep,
                                                      ImageSize roiSize, int coi, double* pNorm);

/* Norms of the difference, divided by those of the second image. If that is 0, the result is infinite, or a NaN where
 * the difference is 0, too, and WarnDivByZero is returned. */
RYXCV_API Status RYXCV_CALL ryxiNormRel_Inf_8u_C1MR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                    int src2Step, const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                    double* pNorm);
/* Only the second image is the reference, so the order matters: 110 against 100 gives 10 / 100 =
   0.1, but 100 against 110 gives about 0.091. */
RYXCV_API Status RYXCV_CALL ryxiNormRel_Inf_8u_C3CMR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                     int src2Step, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, int coi, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_Inf_16u_C1MR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                     int src2Step, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, double* pNorm);
/* The two maxima are found independently and may come from different pixels. For 12, 100 against
   10, 100 the largest difference is 2 and the largest reference 100, so the result is 0.02,
   although the first pixel alone is off by 0.2. */
RYXCV_API Status RYXCV_CALL ryxiNormRel_Inf_16u_C3CMR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                      int src2Step, const uint8_t* pMask, int maskStep,
                                                      ImageSize roiSize, int coi, double* pNorm);
/* The result isn't limited to 1: 5 against 1 gives 4. Code that shows it as a percentage has to
   expect more than 100. */
RYXCV_API Status RYXCV_CALL ryxiNormRel_Inf_32f_C1MR(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step,
                                                     const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                     double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_Inf_32f_C3CMR(const float* pSrc1, int src1Step, const float* pSrc2,
                                                      int src2Step, const uint8_t* pMask, int maskStep,
                                                      ImageSize roiSize, int coi, double* pNorm);

/* A mask that selects nothing leaves both sums at 0, which is the case that gives a NaN and
   WarnDivByZero. */
RYXCV_API Status RYXCV_CALL ryxiNormRel_L1_8u_C1MR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                   int src2Step, const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                   double* pNorm);
/* Look at the status before comparing the result with a limit. Every ordered comparison with a NaN
   is false, so neither "below the limit" nor "above the limit" would hold. */
RYXCV_API Status RYXCV_CALL ryxiNormRel_L1_8u_C3CMR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                    int src2Step, const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                    int coi, double* pNorm);
/* This is one ratio of two sums, not the mean of a ratio for each pixel. For 12, 100 against 10,
   100 it is 2 / 110, about 0.018, while the mean of 0.2 and 0 would be 0.1. Dark pixels thus weigh
   little. */
RYXCV_API Status RYXCV_CALL ryxiNormRel_L1_16u_C1MR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                    int src2Step, const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                    double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_L1_16u_C3CMR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                     int src2Step, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, int coi, double* pNorm);
/* Positive and negative floats don't cancel in the divisor, as it sums magnitudes. A reference of
   -3 and 3 has a norm of 6 and causes no division by 0, though its mean is 0. */
RYXCV_API Status RYXCV_CALL ryxiNormRel_L1_32f_C1MR(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step,
                                                    const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                    double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_L1_32f_C3CMR(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step,
                                                     const uint8_t* pMask, int maskStep, ImageSize roiSize, int coi,
                                                     double* pNorm);

/* For 12, 100 against 10, 100 the divisor is the root of 100 + 10000, about 100.5, and the result
   about 0.0199. Dividing the sums of squares first and then taking one root gives the same, apart
   from rounding. */
RYXCV_API Status RYXCV_CALL ryxiNormRel_L2_8u_C1MR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                   int src2Step, const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                   double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_L2_8u_C3CMR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                    int src2Step, const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                    int coi, double* pNorm);
/* Both the difference and the reference are L2 norms of 16-bit pixels, so either may be rounded,
   and the ratio shouldn't be compared for equality. */
RYXCV_API Status RYXCV_CALL ryxiNormRel_L2_16u_C1MR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                    int src2Step, const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                    double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_L2_16u_C3CMR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                     int src2Step, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, int coi, double* pNorm);
/* A common scale drops out, apart from rounding: if both images are doubled, the ratio stays the
   same. If the first is 1.1 times the second, the result is about 0.1, as with Inf and L1. */
RYXCV_API Status RYXCV_CALL ryxiNormRel_L2_32f_C1MR(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step,
                                                    const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                    double* pNorm);
/* A reference near 0 but not equal to it isn't the case that WarnDivByZero reports. The result is
   then merely very large, so a caller working with floats may want a limit of its own. */
RYXCV_API Status RYXCV_CALL ryxiNormRel_L2_32f_C3CMR(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step,
                                                     const uint8_t* pMask, int maskStep, ImageSize roiSize, int coi,
                                                     double* pNorm);

#ifdef __cplusplus
}
#endif

#endif
