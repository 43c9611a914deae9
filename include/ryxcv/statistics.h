/* Statistics. */
#ifndef RYXCV_STATISTICS_H
#define RYXCV_STATISTICS_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_8u_C1R(const uint8_t* pSrc, int srcStep, ImageSize roiSize, double* pMean,
                                                   double* pStdDev);
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_8u_C3CR(const uint8_t* pSrc, int srcStep, ImageSize roiSize, int coi,
                                                    double* pMean, double* pStdDev);
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_8u_C1MR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask,
                                                    int maskStep, ImageSize roiSize, double* pMean, double* pStdDev);
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_8u_C3CMR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask,
                                                     int maskStep, ImageSize roiSize, int coi, double* pMean,
                                                     double* pStdDev);
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_16u_C1R(const uint16_t* pSrc, int srcStep, ImageSize roiSize, double* pMean,
                                                    double* pStdDev);
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_16u_C3CR(const uint16_t* pSrc, int srcStep, ImageSize roiSize, int coi,
                                                     double* pMean, double* pStdDev);
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_16u_C1MR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask,
                                                     int maskStep, ImageSize roiSize, double* pMean, double* pStdDev);
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_16u_C3CMR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask,
                                                      int maskStep, ImageSize roiSize, int coi, double* pMean,
                                                      double* pStdDev);

#ifdef __cplusplus
}
#endif

#endif
