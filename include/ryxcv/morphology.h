/* Dilation and erosion: each pixel becomes the largest or the smallest of the pixels that a mask selects around it.
 * Dilation grows what is bright, erosion what is dark:
 *
 *   . . . . .                      . . . . .
 *   . . . . .     0 1 0            . . 9 . .
 *   . . 9 . .     1 1 1 , dilated  . 9 9 9 .
 *   . . . . .     0 1 0            . . 9 . .
 *   . . . . .                      . . . . .
 *
 * Prepare the mask once, then use it on any number of images:
 *
 *   const uint8_t plus[] = {0, 1, 0, 1, 1, 1, 0, 1, 0};
 *   const ImageSize maskSize = {3, 3};
 *   int specSize, bufferSize;
 *   ryxiMorphologyBorderGetSize_8u_C1R(size, maskSize, &specSize, &bufferSize);
 *
 *   MorphologyBorderSpec* spec = malloc(specSize);
 *   uint8_t* buffer = malloc(bufferSize);
 *   ryxiMorphologyBorderInit_8u_C1R(size, plus, maskSize, spec, buffer);
 *   ryxiDilateBorder_8u_C1R(image, step, result, step, size, BorderReplicate, 0, spec, buffer);
 *
 * A mask has one byte for each element; those that are not 0 take part. It is laid on the image as it is, for dilation,
 * too, with element (side - 1) / 2 on the pixel: that is the middle one, or the one before the middle of an even side.
 * Full rectangles are fastest. A mask without elements copies the image.
 *
 * `borderType` tells what stands outside the region: BorderReplicate, BorderMirror, BorderConstant (the border value,
 * one for each channel) or BorderDefault, which changes no result, with the flags of the sides where the image goes on
 * in memory, or BorderInMem. There, the pixels under the mask are read. The destination must not overlap the source.
 *
 * Fill the NaNs of an image first. Near one, the extreme forgets what it had found before: a closing would move the
 * holes of a depth picture, but fills them where they are 0.
 *
 * A specification serves regions of any size and any number of threads at once, and stays at the address where it was
 * built. The buffer is scratch memory for regions of the size that it was asked for. */
#ifndef RYXCV_MORPHOLOGY_H
#define RYXCV_MORPHOLOGY_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Masks for images of bytes, 16-bit numbers and floats, for images of bits, and for the functions that end in _L. */
typedef struct MorphologyBorderSpec MorphologyBorderSpec;
typedef struct MorphBinaryState MorphBinaryState;
typedef struct MorphSpecL MorphSpecL;

/* The bytes of a specification, and of the buffer for regions of this size and type. */
RYXCV_API Status RYXCV_CALL ryxiMorphologyBorderGetSize_8u_C1R(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,
                                                               int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiMorphologyBorderGetSize_8u_C3R(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,
                                                               int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiMorphologyBorderGetSize_8u_C4R(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,
                                                               int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiMorphologyBorderGetSize_16u_C1R(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,
                                                                int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiMorphologyBorderGetSize_16s_C1R(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,
                                                                int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiMorphologyBorderGetSize_32f_C1R(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,
                                                                int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiMorphologyBorderGetSize_32f_C3R(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,
                                                                int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiMorphologyBorderGetSize_32f_C4R(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,
                                                                int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiMorphologyBorderGetSize_1u_C1R(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,
                                                               int* pBufferSize);

/* The specifications of all types are the same, but for images of bits. */
RYXCV_API Status RYXCV_CALL ryxiMorphologyBorderInit_8u_C1R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                                            MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphologyBorderInit_8u_C3R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                                            MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphologyBorderInit_8u_C4R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                                            MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphologyBorderInit_16u_C1R(ImageSize roiSize, const uint8_t* pMask,
                                                             ImageSize maskSize, MorphologyBorderSpec* pSpec,
                                                             uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphologyBorderInit_16s_C1R(ImageSize roiSize, const uint8_t* pMask,
                                                             ImageSize maskSize, MorphologyBorderSpec* pSpec,
                                                             uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphologyBorderInit_32f_C1R(ImageSize roiSize, const uint8_t* pMask,
                                                             ImageSize maskSize, MorphologyBorderSpec* pSpec,
                                                             uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphologyBorderInit_32f_C3R(ImageSize roiSize, const uint8_t* pMask,
                                                             ImageSize maskSize, MorphologyBorderSpec* pSpec,
                                                             uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphologyBorderInit_32f_C4R(ImageSize roiSize, const uint8_t* pMask,
                                                             ImageSize maskSize, MorphologyBorderSpec* pSpec,
                                                             uint8_t* pBuffer);

RYXCV_API Status RYXCV_CALL ryxiDilateBorder_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                    ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                                    const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiDilateBorder_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                    ImageSize roiSize, BorderType borderType,
                                                    const uint8_t* pBorderValue, const MorphologyBorderSpec* pSpec,
                                                    uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiDilateBorder_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                    ImageSize roiSize, BorderType borderType,
                                                    const uint8_t* pBorderValue, const MorphologyBorderSpec* pSpec,
                                                    uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiDilateBorder_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                     ImageSize roiSize, BorderType borderType, uint16_t borderValue,
                                                     const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiDilateBorder_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                     ImageSize roiSize, BorderType borderType, int16_t borderValue,
                                                     const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiDilateBorder_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                     ImageSize roiSize, BorderType borderType, float borderValue,
                                                     const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiDilateBorder_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                     ImageSize roiSize, BorderType borderType,
                                                     const float* pBorderValue, const MorphologyBorderSpec* pSpec,
                                                     uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiDilateBorder_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                     ImageSize roiSize, BorderType borderType,
                                                     const float* pBorderValue, const MorphologyBorderSpec* pSpec,
                                                     uint8_t* pBuffer);

RYXCV_API Status RYXCV_CALL ryxiErodeBorder_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                   ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                                   const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiErodeBorder_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                   ImageSize roiSize, BorderType borderType,
                                                   const uint8_t* pBorderValue, const MorphologyBorderSpec* pSpec,
                                                   uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiErodeBorder_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                   ImageSize roiSize, BorderType borderType,
                                                   const uint8_t* pBorderValue, const MorphologyBorderSpec* pSpec,
                                                   uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiErodeBorder_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                    ImageSize roiSize, BorderType borderType, uint16_t borderValue,
                                                    const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiErodeBorder_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                    ImageSize roiSize, BorderType borderType, int16_t borderValue,
                                                    const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiErodeBorder_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                    ImageSize roiSize, BorderType borderType, float borderValue,
                                                    const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiErodeBorder_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                    ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                                    const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiErodeBorder_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                    ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                                    const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);

/* The same with a MorphSpecL, which serves all types, and for images of bits, too. `pBorderValue` may be null for all
 * kinds of border but BorderConstant. Here and in ryxiDilateBorder_8u_C1R, the FirstPass flags also tell that a side
 * lies in memory, but not for bits. */
RYXCV_API Status RYXCV_CALL ryxiDilate_8u_C1R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                                const MorphSpecL* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiDilate_8u_C3R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                                const MorphSpecL* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiDilate_8u_C4R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                                const MorphSpecL* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiDilate_16u_C1R_L(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                 ImageSize roiSize, BorderType borderType, const uint16_t* pBorderValue,
                                                 const MorphSpecL* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiDilate_16s_C1R_L(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                 ImageSize roiSize, BorderType borderType, const int16_t* pBorderValue,
                                                 const MorphSpecL* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiDilate_32f_C1R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                 ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                                 const MorphSpecL* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiDilate_32f_C3R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                 ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                                 const MorphSpecL* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiDilate_32f_C4R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                 ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                                 const MorphSpecL* pSpec, uint8_t* pBuffer);

RYXCV_API Status RYXCV_CALL ryxiErode_8u_C1R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                               ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                               const MorphSpecL* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiErode_8u_C3R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                               ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                               const MorphSpecL* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiErode_8u_C4R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                               ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                               const MorphSpecL* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiErode_16u_C1R_L(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                ImageSize roiSize, BorderType borderType, const uint16_t* pBorderValue,
                                                const MorphSpecL* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiErode_16s_C1R_L(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                ImageSize roiSize, BorderType borderType, const int16_t* pBorderValue,
                                                const MorphSpecL* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiErode_32f_C1R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                                const MorphSpecL* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiErode_32f_C3R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                                const MorphSpecL* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiErode_32f_C4R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                                const MorphSpecL* pSpec, uint8_t* pBuffer);

/* Images of bits have eight pixels in a byte, the first in its lowest bit. The region's first pixel stands
 * `srcBitOffset` or `dstBitOffset` bits behind the lowest bit of the first byte. Any border value but 0 is a 1.
 * BorderMirror is not accepted. */
RYXCV_API Status RYXCV_CALL ryxiMorphologyBorderInit_1u_C1R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                                            MorphBinaryState* pState, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiDilateBorder_1u_C1R(const uint8_t* pSrc, int srcStep, int srcBitOffset, uint8_t* pDst,
                                                    int dstStep, int dstBitOffset, ImageSize roiSize,
                                                    BorderType borderType, uint8_t borderValue,
                                                    const MorphBinaryState* pState, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiErodeBorder_1u_C1R(const uint8_t* pSrc, int srcStep, int srcBitOffset, uint8_t* pDst,
                                                   int dstStep, int dstBitOffset, ImageSize roiSize,
                                                   BorderType borderType, uint8_t borderValue,
                                                   const MorphBinaryState* pState, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiDilate_1u_C1R_L(const uint8_t* pSrc, int srcStep, int srcBitOffset, uint8_t* pDst,
                                                int dstStep, int dstBitOffset, ImageSize roiSize, BorderType borderType,
                                                const uint8_t* pBorderValue, const MorphSpecL* pSpec, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiErode_1u_C1R_L(const uint8_t* pSrc, int srcStep, int srcBitOffset, uint8_t* pDst,
                                               int dstStep, int dstBitOffset, ImageSize roiSize, BorderType borderType,
                                               const uint8_t* pBorderValue, const MorphSpecL* pSpec, uint8_t* pBuffer);

/* Specifications for the functions that end in _L. One serves images of all types, for dilation and erosion; the buffer
 * is for one type. */
RYXCV_API Status RYXCV_CALL ryxiDilateGetSpecSize_L(ImageSize roiSize, ImageSize maskSize, int* pSpecSize);
RYXCV_API Status RYXCV_CALL ryxiDilateGetBufferSize_L(ImageSize roiSize, ImageSize maskSize, DataType dataType,
                                                      int numChannels, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiDilateInit_L(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                             MorphSpecL* pSpec);
RYXCV_API Status RYXCV_CALL ryxiErodeGetSpecSize_L(ImageSize roiSize, ImageSize maskSize, int* pSpecSize);
RYXCV_API Status RYXCV_CALL ryxiErodeGetBufferSize_L(ImageSize roiSize, ImageSize maskSize, DataType dataType,
                                                     int numChannels, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiErodeInit_L(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                            MorphSpecL* pSpec);

/* Operations that take two passes, such as an opening, are prepared in the same way; morph_compound.h has them. The
 * second pass takes the mask turned by 180 degrees.
 *
 * There are three kinds of states: for images of bits, for those of all other types, and for the functions that end in
 * _L. A function does not recognise a state of another kind, and can crash. */
typedef struct MorphTwoPassState MorphTwoPassState;

RYXCV_API Status RYXCV_CALL ryxiMorphAdvGetSize_8u_C1R(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,
                                                       int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiMorphAdvGetSize_8u_C3R(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,
                                                       int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiMorphAdvGetSize_8u_C4R(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,
                                                       int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiMorphAdvGetSize_16u_C1R(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,
                                                        int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiMorphAdvGetSize_16s_C1R(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,
                                                        int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiMorphAdvGetSize_32f_C1R(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,
                                                        int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiMorphAdvGetSize_32f_C3R(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,
                                                        int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiMorphAdvGetSize_32f_C4R(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,
                                                        int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiMorphAdvGetSize_1u_C1R(ImageSize roiSize, ImageSize maskSize, int* pSpecSize,
                                                       int* pBufferSize);

RYXCV_API Status RYXCV_CALL ryxiMorphAdvInit_8u_C1R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                                    MorphTwoPassState* pState, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphAdvInit_8u_C3R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                                    MorphTwoPassState* pState, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphAdvInit_8u_C4R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                                    MorphTwoPassState* pState, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphAdvInit_16u_C1R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                                     MorphTwoPassState* pState, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphAdvInit_16s_C1R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                                     MorphTwoPassState* pState, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphAdvInit_32f_C1R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                                     MorphTwoPassState* pState, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphAdvInit_32f_C3R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                                     MorphTwoPassState* pState, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphAdvInit_32f_C4R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                                     MorphTwoPassState* pState, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphAdvInit_1u_C1R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                                    MorphTwoPassState* pState, uint8_t* pBuffer);

/* For the functions that end in _L. One state serves images of all types. */
RYXCV_API Status RYXCV_CALL ryxiMorphGetSpecSize_L(ImageSize roiSize, ImageSize maskSize, DataType dataType,
                                                   int numChannels, int* pSpecSize);
RYXCV_API Status RYXCV_CALL ryxiMorphGetBufferSize_L(ImageSize roiSize, ImageSize maskSize, DataType dataType,
                                                     int numChannels, int* pBufferSize);
RYXCV_API Status RYXCV_CALL ryxiMorphInit_L(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                            DataType dataType, int numChannels, MorphTwoPassState* pState);

/* Changes a state that has been prepared. `mode` is 0 or a sum of these. */
enum {
  MorphModeSameMask = 1, /* the second pass takes the mask as it is */
  MorphModeNoClamp = 4   /* top-hats and black-hats that end in _L keep negative differences */
};
RYXCV_API Status RYXCV_CALL ryxiMorphSetMode(int mode, MorphTwoPassState* pState);
RYXCV_API Status RYXCV_CALL ryxiMorphSetMode_L(int mode, MorphTwoPassState* pState);

#ifdef __cplusplus
}
#endif

#endif
