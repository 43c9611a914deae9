/* Separable filters.
 *
 * ryxiGenSobelKernel writes the one-dimensional kernels of a Sobel operator: kernelLength taps (an odd number) that
 * take the difference of order derivOrder and smooth with the rest. With a negative sign every tap is negated.
 *
 *   int16_t smooth[3], difference[3];
 *   ryxiGenSobelKernel_16s(smooth, 3, 0, 1);      // 1 2 1
 *   ryxiGenSobelKernel_16s(difference, 3, 1, 1);  // -1 0 1: right minus left, or below minus above
 *
 * 16s taps are exact up to length 17 and wrap beyond; 32f taps are exact up to length 27 and round beyond. */
#ifndef RYXCV_FILTER_SEPARABLE_H
#define RYXCV_FILTER_SEPARABLE_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

RYXCV_API Status RYXCV_CALL ryxiGenSobelKernel_16s(int16_t* pDst, int kernelLength, int derivOrder, int sign);
RYXCV_API Status RYXCV_CALL ryxiGenSobelKernel_32f(float* pDst, int kernelLength, int derivOrder, int sign);

#ifdef __cplusplus
}
#endif

#endif
