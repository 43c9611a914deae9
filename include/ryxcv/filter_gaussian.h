/* Gaussian blur.
 *
 *   int specSize, initBufferSize, bufferSize;
 *   ryxiFilterGaussianGetSpecSize_L(5, DataType8u, 1, &specSize, &initBufferSize);
 *   ryxiFilterGaussianGetBufferSize_L(size, 5, DataType8u, BorderReplicate, 1, &bufferSize);
 *
 *   FilterGaussianSpec* spec = malloc(specSize);
 *   uint8_t* buffer = malloc(bufferSize);  // also large enough for Init
 *   ryxiFilterGaussianInit_L(size, 5, 1.0f, BorderReplicate, DataType8u, 1, spec, buffer);
 *   ryxiFilterGaussian_8u_C1R_L(image, step, result, step, size, BorderReplicate, 0, spec, buffer);
 *
 * The kernel size is odd and at least 3; the standard deviation is positive. A specification serves images of any size
 * and any number of threads at once, and stays at the address where it was built. The buffer is scratch memory. The
 * result may replace the image.
 *
 * `borderType` tells what stands outside the image: BorderReplicate, BorderMirror or BorderConstant, with the flags of
 * the sides where the image goes on in memory. There, kernelSize / 2 rows or pixels are read beyond the edge.
 * `pBorderValue` points to the constant, one value for each channel; it may be null for the other kinds.
 *
 * Functions without _L are an older form. Their sizes come from ryxiFilterGaussianGetBufferSize, their specifications
 * from ryxiFilterGaussianInit; neither mixes with those of the _L form. */
#ifndef RYXCV_FILTER_GAUSSIAN_H
#define RYXCV_FILTER_GAUSSIAN_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* A kernel. Only the library looks inside. */
typedef struct FilterGaussianSpec FilterGaussianSpec;

/* For ryxiFilterGaussianInit_L: the bytes of the specification, and of the buffer that Init takes. */
RYXCV_API Status RYXCV_CALL ryxiFilterGaussianGetSpecSize_L(int kernelSize, DataType dataType, int channels,
                                                            int* pSpecSize, int* pInitBufferSize);
/* For the filters that end in _L: the bytes of their buffer. */
RYXCV_API Status RYXCV_CALL ryxiFilterGaussianGetBufferSize_L(ImageSize roiSize, int kernelSize, DataType dataType,
                                                              BorderType borderType, int channels, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussianInit_L(ImageSize roiSize, int kernelSize, float sigma,
                                                     BorderType borderType, DataType dataType, int channels,
                                                     FilterGaussianSpec* pSpec, uint8_t* pBuffer);

/* For ryxiFilterGaussianInit and the filters that do not end in _L: the bytes of the specification and of the buffer,
 * which serves both. */
RYXCV_API Status RYXCV_CALL ryxiFilterGaussianGetBufferSize(ImageSize roiSize, int kernelSize, DataType dataType,
                                                            int channels, int* pSpecSize, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussianInit(ImageSize roiSize, int kernelSize, float sigma,
                                                   BorderType borderType, DataType dataType, int channels,
                                                   FilterGaussianSpec* pSpec, uint8_t* pBuffer);
/* The same as ryxiFilterGaussianGetSpecSize_L. Too small for ryxiFilterGaussianInit! */
RYXCV_API Status RYXCV_CALL ryxiFilterGaussianGetSpecSize(int kernelSize, DataType dataType, int channels,
                                                          int* pSpecSize, int* pInitBufferSize);

RYXCV_API Status RYXCV_CALL ryxiFilterGaussian_8u_C1R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const uint8_t* pBorderValue, const FilterGaussianSpec* pSpec,
                                                        uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussian_8u_C3R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const uint8_t* pBorderValue, const FilterGaussianSpec* pSpec,
                                                        uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussian_16u_C1R_L(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                         ImageSize roiSize, BorderType borderType,
                                                         const uint16_t* pBorderValue, const FilterGaussianSpec* pSpec,
                                                         uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussian_16u_C3R_L(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                         ImageSize roiSize, BorderType borderType,
                                                         const uint16_t* pBorderValue, const FilterGaussianSpec* pSpec,
                                                         uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussian_16s_C1R_L(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                         ImageSize roiSize, BorderType borderType,
                                                         const int16_t* pBorderValue, const FilterGaussianSpec* pSpec,
                                                         uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussian_16s_C3R_L(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                         ImageSize roiSize, BorderType borderType,
                                                         const int16_t* pBorderValue, const FilterGaussianSpec* pSpec,
                                                         uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussian_32f_C1R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                         ImageSize roiSize, BorderType borderType,
                                                         const float* pBorderValue, const FilterGaussianSpec* pSpec,
                                                         uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussian_32f_C3R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                         ImageSize roiSize, BorderType borderType,
                                                         const float* pBorderValue, const FilterGaussianSpec* pSpec,
                                                         uint8_t* pBuffer);

RYXCV_API Status RYXCV_CALL ryxiFilterGaussian_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                      ImageSize roiSize, BorderType borderType,
                                                      const uint8_t* pBorderValue, const FilterGaussianSpec* pSpec,
                                                      uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussian_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                      ImageSize roiSize, BorderType borderType,
                                                      const uint8_t* pBorderValue, const FilterGaussianSpec* pSpec,
                                                      uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussian_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                       ImageSize roiSize, BorderType borderType,
                                                       const uint16_t* pBorderValue, const FilterGaussianSpec* pSpec,
                                                       uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussian_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                       ImageSize roiSize, BorderType borderType,
                                                       const uint16_t* pBorderValue, const FilterGaussianSpec* pSpec,
                                                       uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussian_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                       ImageSize roiSize, BorderType borderType,
                                                       const int16_t* pBorderValue, const FilterGaussianSpec* pSpec,
                                                       uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussian_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                       ImageSize roiSize, BorderType borderType,
                                                       const int16_t* pBorderValue, const FilterGaussianSpec* pSpec,
                                                       uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussian_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                       ImageSize roiSize, BorderType borderType,
                                                       const float* pBorderValue, const FilterGaussianSpec* pSpec,
                                                       uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussian_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                       ImageSize roiSize, BorderType borderType,
                                                       const float* pBorderValue, const FilterGaussianSpec* pSpec,
                                                       uint8_t* pBuffer);

/* With the border type that the specification was built for. */
RYXCV_API Status RYXCV_CALL ryxiFilterGaussianBorder_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst,
                                                            int dstStep, ImageSize roiSize, uint8_t borderValue,
                                                            const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussianBorder_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst,
                                                            int dstStep, ImageSize roiSize, const uint8_t* pBorderValue,
                                                            const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussianBorder_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst,
                                                             int dstStep, ImageSize roiSize, uint16_t borderValue,
                                                             const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussianBorder_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst,
                                                             int dstStep, ImageSize roiSize,
                                                             const uint16_t* pBorderValue,
                                                             const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussianBorder_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst,
                                                             int dstStep, ImageSize roiSize, int16_t borderValue,
                                                             const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussianBorder_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst,
                                                             int dstStep, ImageSize roiSize,
                                                             const int16_t* pBorderValue,
                                                             const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussianBorder_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                             ImageSize roiSize, float borderValue,
                                                             const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterGaussianBorder_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                             ImageSize roiSize, const float* pBorderValue,
                                                             const FilterGaussianSpec* pSpec, uint8_t* pBuffer);

#ifdef __cplusplus
}
#endif

#endif
