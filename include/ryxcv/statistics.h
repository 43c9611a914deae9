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
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_32f_C1R(const float* pSrc, int srcStep, ImageSize roiSize, double* pMean,
                                                    double* pStdDev);
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_32f_C3CR(const float* pSrc, int srcStep, ImageSize roiSize, int coi,
                                                     double* pMean, double* pStdDev);
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_32f_C1MR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, double* pMean, double* pStdDev);
RYXCV_API Status RYXCV_CALL ryxiMean_StdDev_32f_C3CMR(const float* pSrc, int srcStep, const uint8_t* pMask,
                                                      int maskStep, ImageSize roiSize, int coi, double* pMean,
                                                      double* pStdDev);

RYXCV_API Status RYXCV_CALL ryxiMean_8u_C1MR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                             ImageSize roiSize, double* pMean);
RYXCV_API Status RYXCV_CALL ryxiMean_8u_C3CMR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                              ImageSize roiSize, int coi, double* pMean);
RYXCV_API Status RYXCV_CALL ryxiMean_16u_C1MR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                              ImageSize roiSize, double* pMean);
RYXCV_API Status RYXCV_CALL ryxiMean_16u_C3CMR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                               ImageSize roiSize, int coi, double* pMean);
RYXCV_API Status RYXCV_CALL ryxiMean_32f_C1MR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                              ImageSize roiSize, double* pMean);
RYXCV_API Status RYXCV_CALL ryxiMean_32f_C3CMR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                               ImageSize roiSize, int coi, double* pMean);

RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_8u_C1R(const uint8_t* pSrc, int srcStep, ImageSize roiSize, float* pMinVal,
                                                  float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_8u_C3CR(const uint8_t* pSrc, int srcStep, ImageSize roiSize, int coi,
                                                   float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex,
                                                   ImagePoint* pMaxIndex);
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_8u_C1MR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                   ImageSize roiSize, float* pMinVal, float* pMaxVal,
                                                   ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_8u_C3CMR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask,
                                                    int maskStep, ImageSize roiSize, int coi, float* pMinVal,
                                                    float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_16u_C1R(const uint16_t* pSrc, int srcStep, ImageSize roiSize, float* pMinVal,
                                                   float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_16u_C3CR(const uint16_t* pSrc, int srcStep, ImageSize roiSize, int coi,
                                                    float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex,
                                                    ImagePoint* pMaxIndex);
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_16u_C1MR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask,
                                                    int maskStep, ImageSize roiSize, float* pMinVal, float* pMaxVal,
                                                    ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_16u_C3CMR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask,
                                                     int maskStep, ImageSize roiSize, int coi, float* pMinVal,
                                                     float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_32f_C1R(const float* pSrc, int srcStep, ImageSize roiSize, float* pMinVal,
                                                   float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_32f_C3CR(const float* pSrc, int srcStep, ImageSize roiSize, int coi,
                                                    float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex,
                                                    ImagePoint* pMaxIndex);
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_32f_C1MR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                    ImageSize roiSize, float* pMinVal, float* pMaxVal,
                                                    ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
RYXCV_API Status RYXCV_CALL ryxiMinMaxIndx_32f_C3CMR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, int coi, float* pMinVal, float* pMaxVal,
                                                     ImagePoint* pMinIndex, ImagePoint* pMaxIndex);

RYXCV_API Status RYXCV_CALL ryxiNorm_Inf_8u_C1MR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                 ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_Inf_8u_C3CMR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                  ImageSize roiSize, int coi, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_Inf_16u_C1MR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                  ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_Inf_16u_C3CMR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask,
                                                   int maskStep, ImageSize roiSize, int coi, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_Inf_32f_C1MR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                  ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_Inf_32f_C3CMR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                   ImageSize roiSize, int coi, double* pNorm);

RYXCV_API Status RYXCV_CALL ryxiNorm_L1_8u_C1MR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_L1_8u_C3CMR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                 ImageSize roiSize, int coi, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_L1_16u_C1MR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                 ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_L1_16u_C3CMR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                  ImageSize roiSize, int coi, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_L1_32f_C1MR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                 ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_L1_32f_C3CMR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                  ImageSize roiSize, int coi, double* pNorm);

RYXCV_API Status RYXCV_CALL ryxiNorm_L2_8u_C1MR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_L2_8u_C3CMR(const uint8_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                 ImageSize roiSize, int coi, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_L2_16u_C1MR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                 ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_L2_16u_C3CMR(const uint16_t* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                  ImageSize roiSize, int coi, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_L2_32f_C1MR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                 ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNorm_L2_32f_C3CMR(const float* pSrc, int srcStep, const uint8_t* pMask, int maskStep,
                                                  ImageSize roiSize, int coi, double* pNorm);

RYXCV_API Status RYXCV_CALL ryxiNormDiff_Inf_8u_C1MR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                     int src2Step, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormDiff_Inf_8u_C3CMR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                      int src2Step, const uint8_t* pMask, int maskStep,
                                                      ImageSize roiSize, int coi, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormDiff_Inf_16u_C1MR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                      int src2Step, const uint8_t* pMask, int maskStep,
                                                      ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormDiff_Inf_16u_C3CMR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                       int src2Step, const uint8_t* pMask, int maskStep,
                                                       ImageSize roiSize, int coi, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormDiff_Inf_32f_C1MR(const float* pSrc1, int src1Step, const float* pSrc2,
                                                      int src2Step, const uint8_t* pMask, int maskStep,
                                                      ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormDiff_Inf_32f_C3CMR(const float* pSrc1, int src1Step, const float* pSrc2,
                                                       int src2Step, const uint8_t* pMask, int maskStep,
                                                       ImageSize roiSize, int coi, double* pNorm);

RYXCV_API Status RYXCV_CALL ryxiNormDiff_L1_8u_C1MR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                    int src2Step, const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                    double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormDiff_L1_8u_C3CMR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                     int src2Step, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, int coi, double* pNorm);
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

RYXCV_API Status RYXCV_CALL ryxiNormDiff_L2_8u_C1MR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                    int src2Step, const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                    double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormDiff_L2_8u_C3CMR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                     int src2Step, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, int coi, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormDiff_L2_16u_C1MR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                     int src2Step, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormDiff_L2_16u_C3CMR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                      int src2Step, const uint8_t* pMask, int maskStep,
                                                      ImageSize roiSize, int coi, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormDiff_L2_32f_C1MR(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step,
                                                     const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                     double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormDiff_L2_32f_C3CMR(const float* pSrc1, int src1Step, const float* pSrc2,
                                                      int src2Step, const uint8_t* pMask, int maskStep,
                                                      ImageSize roiSize, int coi, double* pNorm);

RYXCV_API Status RYXCV_CALL ryxiNormRel_Inf_8u_C1MR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                    int src2Step, const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                    double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_Inf_8u_C3CMR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                     int src2Step, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, int coi, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_Inf_16u_C1MR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                     int src2Step, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_Inf_16u_C3CMR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                      int src2Step, const uint8_t* pMask, int maskStep,
                                                      ImageSize roiSize, int coi, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_Inf_32f_C1MR(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step,
                                                     const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                     double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_Inf_32f_C3CMR(const float* pSrc1, int src1Step, const float* pSrc2,
                                                      int src2Step, const uint8_t* pMask, int maskStep,
                                                      ImageSize roiSize, int coi, double* pNorm);

RYXCV_API Status RYXCV_CALL ryxiNormRel_L1_8u_C1MR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                   int src2Step, const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                   double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_L1_8u_C3CMR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                    int src2Step, const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                    int coi, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_L1_16u_C1MR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                    int src2Step, const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                    double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_L1_16u_C3CMR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                     int src2Step, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, int coi, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_L1_32f_C1MR(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step,
                                                    const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                    double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_L1_32f_C3CMR(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step,
                                                     const uint8_t* pMask, int maskStep, ImageSize roiSize, int coi,
                                                     double* pNorm);

RYXCV_API Status RYXCV_CALL ryxiNormRel_L2_8u_C1MR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                   int src2Step, const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                   double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_L2_8u_C3CMR(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2,
                                                    int src2Step, const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                    int coi, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_L2_16u_C1MR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                    int src2Step, const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                    double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_L2_16u_C3CMR(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2,
                                                     int src2Step, const uint8_t* pMask, int maskStep,
                                                     ImageSize roiSize, int coi, double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_L2_32f_C1MR(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step,
                                                    const uint8_t* pMask, int maskStep, ImageSize roiSize,
                                                    double* pNorm);
RYXCV_API Status RYXCV_CALL ryxiNormRel_L2_32f_C3CMR(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step,
                                                     const uint8_t* pMask, int maskStep, ImageSize roiSize, int coi,
                                                     double* pNorm);

#ifdef __cplusplus
}
#endif

#endif
