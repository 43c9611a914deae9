/* Morphological reconstruction: the values of a marker image spread to their neighbours, again and again, but nowhere
 * beyond the mask image. What the marker does not reach disappears. By dilation:
 *
 *   mask     1 5 6 5 1 1 7 1     two peaks
 *   marker   0 0 4 0 0 0 0 0     touches the first
 *   result   1 4 4 4 1 1 1 1     the second is gone
 *
 * To fill the dark holes of a picture, spread its edge inwards by erosion: the marker is the picture on the image's
 * edge and 255 elsewhere.
 *
 *   int bufferSize;
 *   ryxiMorphReconstructGetBufferSize(size, DataType8u, 1, &bufferSize);
 *   uint8_t* buffer = malloc(bufferSize);
 *   ryxiMorphReconstructErode_8u_C1IR(picture, step, marker, step, size, buffer, NormCodeInf);
 *
 * The result replaces the marker. `norm` tells which pixels are neighbours: NormCodeInf all eight, NormCodeL1 the four
 * beside, above and below. A NaN in the mask lets nothing pass; one in the marker counts as its mask element. The
 * buffer is scratch memory and holds nothing between calls. */
#ifndef RYXCV_MORPH_RECONSTRUCT_H
#define RYXCV_MORPH_RECONSTRUCT_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The bytes of the buffer for images of this size. `numChannels` is 1. */
RYXCV_API Status RYXCV_CALL ryxiMorphReconstructGetBufferSize(ImageSize roiSize, DataType dataType, int numChannels,
                                                              int* pBufferSize);

/* By dilation: no element rises above its mask element. */
RYXCV_API Status RYXCV_CALL ryxiMorphReconstructDilate_8u_C1IR(const uint8_t* pMask, int maskStep, uint8_t* pMarker,
                                                               int markerStep, ImageSize roiSize, uint8_t* pBuffer,
                                                               NormCode norm);
RYXCV_API Status RYXCV_CALL ryxiMorphReconstructDilate_16u_C1IR(const uint16_t* pMask, int maskStep, uint16_t* pMarker,
                                                                int markerStep, ImageSize roiSize, uint8_t* pBuffer,
                                                                NormCode norm);
RYXCV_API Status RYXCV_CALL ryxiMorphReconstructDilate_32f_C1IR(const float* pMask, int maskStep, float* pMarker,
                                                                int markerStep, ImageSize roiSize, uint8_t* pBuffer,
                                                                NormCode norm);
RYXCV_API Status RYXCV_CALL ryxiMorphReconstructDilate_64f_C1IR(const double* pMask, int maskStep, double* pMarker,
                                                                int markerStep, ImageSize roiSize, uint8_t* pBuffer,
                                                                NormCode norm);

/* By erosion: no element sinks below its mask element. */
RYXCV_API Status RYXCV_CALL ryxiMorphReconstructErode_8u_C1IR(const uint8_t* pMask, int maskStep, uint8_t* pMarker,
                                                              int markerStep, ImageSize roiSize, uint8_t* pBuffer,
                                                              NormCode norm);
RYXCV_API Status RYXCV_CALL ryxiMorphReconstructErode_16u_C1IR(const uint16_t* pMask, int maskStep, uint16_t* pMarker,
                                                               int markerStep, ImageSize roiSize, uint8_t* pBuffer,
                                                               NormCode norm);
RYXCV_API Status RYXCV_CALL ryxiMorphReconstructErode_32f_C1IR(const float* pMask, int maskStep, float* pMarker,
                                                               int markerStep, ImageSize roiSize, uint8_t* pBuffer,
                                                               NormCode norm);
RYXCV_API Status RYXCV_CALL ryxiMorphReconstructErode_64f_C1IR(const double* pMask, int maskStep, double* pMarker,
                                                               int markerStep, ImageSize roiSize, uint8_t* pBuffer,
                                                               NormCode norm);

#ifdef __cplusplus
}
#endif

#endif
