/* Separable filters: a row kernel applied along the rows, then a column kernel down the columns, in one call.
 *
 * Size the specification and fill it once; size the work buffer for the width of your images; then filter any number of
 * regions with both:
 *
 *   const int16_t binomial[] = {1, 4, 6, 4, 1};
 *   const ImageSize kernelSize = {5, 5};
 *   int specSize, bufferSize;
 *   ryxiFilterSeparableGetSpecSize(kernelSize, DataType16s, 1, &specSize);
 *   ryxiFilterSeparableGetBufferSize(size, kernelSize, DataType8u, DataType16s, 1, &bufferSize);
 *   FilterSeparableSpec* spec = malloc(specSize);
 *   uint8_t* buffer = malloc(bufferSize);
 *   ryxiFilterSeparableInit_16s(binomial, binomial, kernelSize, 16, 0, DataType8u, 1, spec);
 *   ryxiFilterSeparable_8u_C1R(image, step, result, step, size, BorderMirror, 0, spec, buffer);
 *
 * Element 0 of a kernel weights the leftmost pixel, or the topmost; the anchor is element (length - 1) / 2. 8u and 16s
 * images take 16-bit kernels. Their divisor applies to each pass, so the sum of both is divided by its square. 16u and
 * 32f images take float kernels. Integer results are clamped and truncated. 8u images are filtered fastest with small
 * taps and a power of two for a divisor, as above.
 *
 * `borderType` tells what stands outside the region: BorderReplicate, BorderMirror or BorderConstant, with the flags of
 * the sides where the image goes on in memory, or BorderInMem. There, pixels beside the region are read, as far as half
 * the kernel's length. `borderValue` is the constant; for several channels, `pBorderValue` points to one for each, and
 * must not be null even where it is not used. The destination must not overlap the source. The buffer holds as many
 * filtered rows as the column kernel has taps, and nothing between calls.
 *
 * A picture can also be filtered in strips. With BorderMirror, the first and the last must be higher than half the
 * kernel, or their outer rows differ from those of the whole picture.
 *
 * Functions whose names end in _L do the same as those without. */
#ifndef RYXCV_FILTER_SEPARABLE_H
#define RYXCV_FILTER_SEPARABLE_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct FilterSeparableSpec FilterSeparableSpec;

/* The size of a specification. kernelType is DataType16s or DataType32f; channels is 1, 3 or 4. */
RYXCV_API Status RYXCV_CALL ryxiFilterSeparableGetSpecSize(ImageSize kernelSize, DataType kernelType, int channels,
                                                           int* pSpecSize);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparableGetSpecSize_L(ImageSize kernelSize, DataType kernelType, int channels,
                                                             int* pSpecSize);

/* Fill a specification with copies of the kernels. dataType is that of the images; `reserved` is not used. */
RYXCV_API Status RYXCV_CALL ryxiFilterSeparableInit_16s(const int16_t* pRowKernel, const int16_t* pColumnKernel,
                                                        ImageSize kernelSize, int divisor, int reserved,
                                                        DataType dataType, int channels, FilterSeparableSpec* pSpec);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparableInit_16s_L(const int16_t* pRowKernel, const int16_t* pColumnKernel,
                                                          ImageSize kernelSize, int divisor, int reserved,
                                                          DataType dataType, int channels, FilterSeparableSpec* pSpec);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparableInit_32f(const float* pRowKernel, const float* pColumnKernel,
                                                        ImageSize kernelSize, DataType dataType, int channels,
                                                        FilterSeparableSpec* pSpec);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparableInit_32f_L(const float* pRowKernel, const float* pColumnKernel,
                                                          ImageSize kernelSize, DataType dataType, int channels,
                                                          FilterSeparableSpec* pSpec);

/* The size of the work buffer. It depends on the width of the region, not on its height. */
RYXCV_API Status RYXCV_CALL ryxiFilterSeparableGetBufferSize(ImageSize roiSize, ImageSize kernelSize, DataType dataType,
                                                             DataType kernelType, int channels, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparableGetBufferSize_L(ImageSize roiSize, ImageSize kernelSize,
                                                               DataType dataType, DataType kernelType, int channels,
                                                               int* pBufferSize);

RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType, int16_t borderValue,
                                                        const FilterSeparableSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_16s_C1R_L(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                          ImageSize roiSize, BorderType borderType, int16_t borderValue,
                                                          const FilterSeparableSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const int16_t* pBorderValue, const FilterSeparableSpec* pSpec,
                                                        uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_16s_C3R_L(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                          ImageSize roiSize, BorderType borderType,
                                                          const int16_t* pBorderValue, const FilterSeparableSpec* pSpec,
                                                          uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_16s_C4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const int16_t* pBorderValue, const FilterSeparableSpec* pSpec,
                                                        uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_16s_C4R_L(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                          ImageSize roiSize, BorderType borderType,
                                                          const int16_t* pBorderValue, const FilterSeparableSpec* pSpec,
                                                          uint8_t* pBuffer);

RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType, uint16_t borderValue,
                                                        const FilterSeparableSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_16u_C1R_L(const uint16_t* pSrc, int srcStep, uint16_t* pDst,
                                                          int dstStep, ImageSize roiSize, BorderType borderType,
                                                          uint16_t borderValue, const FilterSeparableSpec* pSpec,
                                                          uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const uint16_t* pBorderValue, const FilterSeparableSpec* pSpec,
                                                        uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_16u_C3R_L(const uint16_t* pSrc, int srcStep, uint16_t* pDst,
                                                          int dstStep, ImageSize roiSize, BorderType borderType,
                                                          const uint16_t* pBorderValue,
                                                          const FilterSeparableSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_16u_C4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const uint16_t* pBorderValue, const FilterSeparableSpec* pSpec,
                                                        uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_16u_C4R_L(const uint16_t* pSrc, int srcStep, uint16_t* pDst,
                                                          int dstStep, ImageSize roiSize, BorderType borderType,
                                                          const uint16_t* pBorderValue,
                                                          const FilterSeparableSpec* pSpec, uint8_t* pBuffer);

RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType, float borderValue,
                                                        const FilterSeparableSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_32f_C1R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                          ImageSize roiSize, BorderType borderType, float borderValue,
                                                          const FilterSeparableSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const float* pBorderValue, const FilterSeparableSpec* pSpec,
                                                        uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_32f_C3R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                          ImageSize roiSize, BorderType borderType,
                                                          const float* pBorderValue, const FilterSeparableSpec* pSpec,
                                                          uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const float* pBorderValue, const FilterSeparableSpec* pSpec,
                                                        uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_32f_C4R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                          ImageSize roiSize, BorderType borderType,
                                                          const float* pBorderValue, const FilterSeparableSpec* pSpec,
                                                          uint8_t* pBuffer);

RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_8u16s_C1R(const uint8_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                          ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                                          const FilterSeparableSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_8u16s_C1R_L(const uint8_t* pSrc, int srcStep, int16_t* pDst,
                                                            int dstStep, ImageSize roiSize, BorderType borderType,
                                                            uint8_t borderValue, const FilterSeparableSpec* pSpec,
                                                            uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_8u16s_C3R(const uint8_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                          ImageSize roiSize, BorderType borderType,
                                                          const uint8_t* pBorderValue, const FilterSeparableSpec* pSpec,
                                                          uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_8u16s_C3R_L(const uint8_t* pSrc, int srcStep, int16_t* pDst,
                                                            int dstStep, ImageSize roiSize, BorderType borderType,
                                                            const uint8_t* pBorderValue,
                                                            const FilterSeparableSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_8u16s_C4R(const uint8_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                          ImageSize roiSize, BorderType borderType,
                                                          const uint8_t* pBorderValue, const FilterSeparableSpec* pSpec,
                                                          uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_8u16s_C4R_L(const uint8_t* pSrc, int srcStep, int16_t* pDst,
                                                            int dstStep, ImageSize roiSize, BorderType borderType,
                                                            const uint8_t* pBorderValue,
                                                            const FilterSeparableSpec* pSpec, uint8_t* pBuffer);

RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                       ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                                       const FilterSeparableSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_8u_C1R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                         ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                                         const FilterSeparableSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                       ImageSize roiSize, BorderType borderType,
                                                       const uint8_t* pBorderValue, const FilterSeparableSpec* pSpec,
                                                       uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_8u_C3R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                         ImageSize roiSize, BorderType borderType,
                                                         const uint8_t* pBorderValue, const FilterSeparableSpec* pSpec,
                                                         uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                       ImageSize roiSize, BorderType borderType,
                                                       const uint8_t* pBorderValue, const FilterSeparableSpec* pSpec,
                                                       uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiFilterSeparable_8u_C4R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                         ImageSize roiSize, BorderType borderType,
                                                         const uint8_t* pBorderValue, const FilterSeparableSpec* pSpec,
                                                         uint8_t* pBuffer);

/* Write the one-dimensional kernels of a Sobel operator: kernelLength taps (an odd number) that take the difference of
 * order derivOrder and smooth with the rest. With a negative sign every tap is negated.
 *
 *   int16_t smooth[3], difference[3];
 *   ryxiGenSobelKernel_16s(smooth, 3, 0, 1);      // 1 2 1
 *   ryxiGenSobelKernel_16s(difference, 3, 1, 1);  // -1 0 1: right minus left, or below minus above
 *
 * 16s taps are exact up to length 17 and wrap beyond; 32f taps are exact up to length 27 and round beyond. */
RYXCV_API Status RYXCV_CALL ryxiGenSobelKernel_16s(int16_t* pDst, int kernelLength, int derivOrder, int sign);
RYXCV_API Status RYXCV_CALL ryxiGenSobelKernel_32f(float* pDst, int kernelLength, int derivOrder, int sign);

#ifdef __cplusplus
}
#endif

#endif
