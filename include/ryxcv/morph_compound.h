/* Openings and closings, and what they remove. An opening is an erosion and then a dilation, a closing the reverse,
 * with the mask turned for the second:
 *
 *   a row             5 5 9 5 5 1 5 9 9 9
 *   opened by 1 1 1   5 5 5 5 5 1 5 9 9 9
 *   its top-hat       0 0 4 0 0 0 0 0 0 0
 *   closed            5 5 9 5 5 5 5 9 9 9
 *
 * Prepare the mask once, with the functions of morphology.h:
 *
 *   int stateSize, bufferSize;
 *   ryxiMorphAdvGetSize_8u_C1R(size, maskSize, &stateSize, &bufferSize);
 *
 *   MorphTwoPassState* state = malloc(stateSize);
 *   uint8_t* buffer = malloc(bufferSize);
 *   ryxiMorphAdvInit_8u_C1R(size, mask, maskSize, state, buffer);
 *   ryxiMorphOpenBorder_8u_C1R(image, step, result, step, size, BorderReplicate, 0, state, buffer);
 *
 * Borders are those of morphology.h; images of bits have no BorderMirror. The functions that end in _L take states and
 * buffers of ryxiMorphGetSpecSize_L, ryxiMorphGetBufferSize_L and ryxiMorphInit_L, and can crash with others. They
 * treat sides that lie in memory in another way: the result is part of what the whole image would give. They read twice
 * as far beyond these sides, and heed the FirstPass flags, which most others ignore. Take them for tiles: between
 * those, plain openings, closings and hats leave seams.
 *
 * Openings and closings also work in place. The others end with a difference. A negative one becomes 0, but stays in
 * 16s images. With _L, it also stays in gradients of floats, but in top-hats and black-hats only with
 * MorphModeNoClamp. */
#ifndef RYXCV_MORPH_COMPOUND_H
#define RYXCV_MORPH_COMPOUND_H

#include "morphology.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Removes what is bright and smaller than the mask. */
RYXCV_API Status RYXCV_CALL ryxiMorphOpenBorder_1u_C1R(const uint8_t* pSrc, int srcStep, int srcBitOffset,
                                                       uint8_t* pDst, int dstStep, int dstBitOffset, ImageSize roiSize,
                                                       BorderType borderType, uint8_t borderValue,
                                                       const MorphTwoPassState* pState, uint8_t* pBuffer);
/* On the row at the top of this header, the erosion by 1 1 1 gives 5 5 5 5 1 1 1 5 9 9, and the
   dilation of that gives 5 5 5 5 5 1 5 9 9 9. The single 9 does not survive the first pass, so the
   second has nothing to grow it from; the run of three 9s keeps enough to come back whole. */
RYXCV_API Status RYXCV_CALL ryxiMorphOpenBorder_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                       ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                                       const MorphTwoPassState* pState, uint8_t* pBuffer);
/* A pixel takes three bytes, so a row of 640 pixels needs a step of at least 1920. The border
   value comes through a pointer to three values, one for each channel, where C1R takes the value
   itself. */
RYXCV_API Status RYXCV_CALL ryxiMorphOpenBorder_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                       ImageSize roiSize, BorderType borderType,
                                                       const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                       uint8_t* pBuffer);
/* pBorderValue points to four values here. An array made for C3R is one short, and the compiler
   does not notice, since both are const uint8_t*. */
RYXCV_API Status RYXCV_CALL ryxiMorphOpenBorder_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                       ImageSize roiSize, BorderType borderType,
                                                       const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                       uint8_t* pBuffer);
/* Steps count bytes, not elements: 640 pixels need at least 1280. As pSrc points to uint16_t, pSrc
   + srcStep lies two rows further on; to move by one row, add the step to a byte pointer. */
RYXCV_API Status RYXCV_CALL ryxiMorphOpenBorder_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType, uint16_t borderValue,
                                                        const MorphTwoPassState* pState, uint8_t* pBuffer);
/* Values are compared with their sign, so that -5 is darker than 3. The same bits read as uint16_t
   are 65531, nearly the brightest value: an image of signed pixels passed to the 16u function by a
   cast gives another result. */
RYXCV_API Status RYXCV_CALL ryxiMorphOpenBorder_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType, int16_t borderValue,
                                                        const MorphTwoPassState* pState, uint8_t* pBuffer);
/* Erosion and dilation pick one of the values under the mask and compute no new ones. The result
   is therefore not rounded, whatever the range of the pixels. */
RYXCV_API Status RYXCV_CALL ryxiMorphOpenBorder_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType, float borderValue,
                                                        const MorphTwoPassState* pState, uint8_t* pBuffer);
/* A pixel takes 12 bytes, so that a row of 640 needs a step of at least 7680. Adding a step to a
   float pointer moves it by four rows, not one. */
RYXCV_API Status RYXCV_CALL ryxiMorphOpenBorder_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const float* pBorderValue, const MorphTwoPassState* pState,
                                                        uint8_t* pBuffer);
/* pState is const, but pBuffer is written to. Calls that run at the same time therefore need a
   buffer each, even if they share the mask. */
RYXCV_API Status RYXCV_CALL ryxiMorphOpenBorder_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const float* pBorderValue, const MorphTwoPassState* pState,
                                                        uint8_t* pBuffer);

/* Removes what is dark and smaller than the mask. */
RYXCV_API Status RYXCV_CALL ryxiMorphCloseBorder_1u_C1R(const uint8_t* pSrc, int srcStep, int srcBitOffset,
                                                        uint8_t* pDst, int dstStep, int dstBitOffset, ImageSize roiSize,
                                                        BorderType borderType, uint8_t borderValue,
                                                        const MorphTwoPassState* pState, uint8_t* pBuffer);
/* On the row at the top, the dilation gives 5 9 9 9 5 5 9 9 9 9, and the erosion of that gives 5 5
   9 5 5 5 5 9 9 9. The 1 is filled up to the 5 of its neighbours, while the single 9, widened by
   the first pass, shrinks back to one pixel. */
RYXCV_API Status RYXCV_CALL ryxiMorphCloseBorder_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                                        const MorphTwoPassState* pState, uint8_t* pBuffer);
/* The arguments are those of the opening, in the same order and of the same types. Only the name
   tells the two apart, so a mix-up compiles and removes the bright marks instead of the dark ones. */
RYXCV_API Status RYXCV_CALL ryxiMorphCloseBorder_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                        uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphCloseBorder_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                        uint8_t* pBuffer);
/* Inverting an image, opening it and inverting it again also closes it: with 65535 - x for each
   pixel x, the minimum of one image is the maximum of the other. A constant border value has to be
   inverted too. */
RYXCV_API Status RYXCV_CALL ryxiMorphCloseBorder_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                         ImageSize roiSize, BorderType borderType, uint16_t borderValue,
                                                         const MorphTwoPassState* pState, uint8_t* pBuffer);
/* To turn a closing of signed pixels into an opening, invert them with -1 - x rather than -x:
   -32768 then becomes 32767, whereas 32768 does not fit into int16_t. */
RYXCV_API Status RYXCV_CALL ryxiMorphCloseBorder_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                         ImageSize roiSize, BorderType borderType, int16_t borderValue,
                                                         const MorphTwoPassState* pState, uint8_t* pBuffer);
/* For floats, a change of sign is enough to swap closing and opening, and it is exact: the
   negative of the opening of -x is the closing of x, if the value of a constant border changes its
   sign as well. */
RYXCV_API Status RYXCV_CALL ryxiMorphCloseBorder_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                         ImageSize roiSize, BorderType borderType, float borderValue,
                                                         const MorphTwoPassState* pState, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphCloseBorder_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                         ImageSize roiSize, BorderType borderType,
                                                         const float* pBorderValue, const MorphTwoPassState* pState,
                                                         uint8_t* pBuffer);
/* A pixel takes 16 bytes, so that a row of 640 needs a step of at least 10240. pBorderValue points
   to four floats. */
RYXCV_API Status RYXCV_CALL ryxiMorphCloseBorder_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                         ImageSize roiSize, BorderType borderType,
                                                         const float* pBorderValue, const MorphTwoPassState* pState,
                                                         uint8_t* pBuffer);

/* What an opening removes: the source less its opening. */
RYXCV_API Status RYXCV_CALL ryxiMorphTophatBorder_1u_C1R(const uint8_t* pSrc, int srcStep, int srcBitOffset,
                                                         uint8_t* pDst, int dstStep, int dstBitOffset,
                                                         ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                                         const MorphTwoPassState* pState, uint8_t* pBuffer);
/* The source is needed again after the opening, for the difference. Give pDst memory of its own:
   an opening written over the source would leave nothing to subtract it from. Opening and top-hat
   add up to the source where nothing was clamped, as 5 + 4 = 9 for the third pixel of the row at
   the top. */
RYXCV_API Status RYXCV_CALL ryxiMorphTophatBorder_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                         ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                                         const MorphTwoPassState* pState, uint8_t* pBuffer);
/* Where the opening lies above the source, say 9 over 5, the result is 0 and not -4. Adding the
   opening back then gives 9 instead of 5, so the source cannot be restored there. */
RYXCV_API Status RYXCV_CALL ryxiMorphTophatBorder_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                         ImageSize roiSize, BorderType borderType,
                                                         const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                         uint8_t* pBuffer);
/* If the fourth channel holds an opacity of 255 throughout, the opening leaves it at 255 and the
   difference is 0. Such a result is transparent when it is shown as it is; set that channel anew
   first. */
RYXCV_API Status RYXCV_CALL ryxiMorphTophatBorder_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                         ImageSize roiSize, BorderType borderType,
                                                         const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                         uint8_t* pBuffer);
/* The difference of two values from 0 to 65535, with negative ones set to 0, fits into uint16_t
   whatever the pixels are. The 16s function has no such guarantee. */
RYXCV_API Status RYXCV_CALL ryxiMorphTophatBorder_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst,
                                                          int dstStep, ImageSize roiSize, BorderType borderType,
                                                          uint16_t borderValue, const MorphTwoPassState* pState,
                                                          uint8_t* pBuffer);
/* Negative differences are kept: 5 less an opening of 9 is -4. At the other end, 32767 less -32768
   is 65535, which int16_t cannot hold. Differences are exact as long as the brightest and the
   darkest value lie at most 32767 apart. */
RYXCV_API Status RYXCV_CALL ryxiMorphTophatBorder_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                          ImageSize roiSize, BorderType borderType, int16_t borderValue,
                                                          const MorphTwoPassState* pState, uint8_t* pBuffer);
/* Negative differences become 0, although a float could hold them. Unlike the opening, the
   difference is a new value and can be rounded: 16777216 less 0.5 stays 16777216. */
RYXCV_API Status RYXCV_CALL ryxiMorphTophatBorder_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                          ImageSize roiSize, BorderType borderType, float borderValue,
                                                          const MorphTwoPassState* pState, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphTophatBorder_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                          ImageSize roiSize, BorderType borderType,
                                                          const float* pBorderValue, const MorphTwoPassState* pState,
                                                          uint8_t* pBuffer);
/* The mask decides what counts as small. In the row 1 9 9 1, a mask of 1 1 1 removes both 9s, so
   the top-hat is 0 8 8 0. With 1 9 9 9 1, the run fits under the mask, the opening keeps it and
   the top-hat is 0 throughout. */
RYXCV_API Status RYXCV_CALL ryxiMorphTophatBorder_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                          ImageSize roiSize, BorderType borderType,
                                                          const float* pBorderValue, const MorphTwoPassState* pState,
                                                          uint8_t* pBuffer);

/* What a closing removes: the closing less its source. */
RYXCV_API Status RYXCV_CALL ryxiMorphBlackhatBorder_1u_C1R(const uint8_t* pSrc, int srcStep, int srcBitOffset,
                                                           uint8_t* pDst, int dstStep, int dstBitOffset,
                                                           ImageSize roiSize, BorderType borderType,
                                                           uint8_t borderValue, const MorphTwoPassState* pState,
                                                           uint8_t* pBuffer);
/* For the row at the top, the closing differs from the source only in the sixth pixel, where 5
   less 1 is 4. The result is 0 0 0 0 0 4 0 0 0 0: dark marks come out bright on a black ground. */
RYXCV_API Status RYXCV_CALL ryxiMorphBlackhatBorder_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                           ImageSize roiSize, BorderType borderType,
                                                           uint8_t borderValue, const MorphTwoPassState* pState,
                                                           uint8_t* pBuffer);
/* The operands are the other way round than in a top-hat, as a closing raises pixels where an
   opening lowers them. To restore the source, subtract this result from the closing instead of
   adding it: 5 - 4 = 1 for the sixth pixel of the row at the top. */
RYXCV_API Status RYXCV_CALL ryxiMorphBlackhatBorder_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                           ImageSize roiSize, BorderType borderType,
                                                           const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                           uint8_t* pBuffer);
/* As in the top-hat, a fourth channel of 255 throughout comes out as 0, because its closing equals
   its source. */
RYXCV_API Status RYXCV_CALL ryxiMorphBlackhatBorder_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                           ImageSize roiSize, BorderType borderType,
                                                           const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                           uint8_t* pBuffer);
/* A mark must be narrower than the mask to be found. In 9 9 1 1 1 9 9, a mask of three ones leaves
   the dark run as it is, and the result is 0 throughout. A mask of five fills the run with 9,
   which gives 0 0 8 8 8 0 0. */
RYXCV_API Status RYXCV_CALL ryxiMorphBlackhatBorder_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst,
                                                            int dstStep, ImageSize roiSize, BorderType borderType,
                                                            uint16_t borderValue, const MorphTwoPassState* pState,
                                                            uint8_t* pBuffer);
/* A closing of 100 over a source of -50 gives 150. As in the top-hat, values that lie more than
   32767 apart have a difference that int16_t cannot hold. */
RYXCV_API Status RYXCV_CALL ryxiMorphBlackhatBorder_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst,
                                                            int dstStep, ImageSize roiSize, BorderType borderType,
                                                            int16_t borderValue, const MorphTwoPassState* pState,
                                                            uint8_t* pBuffer);
/* The closing picks values that are there, so only the final subtraction rounds. Pixels that the
   closing leaves alone give exactly 0 and can be told from marks by comparing with 0. */
RYXCV_API Status RYXCV_CALL ryxiMorphBlackhatBorder_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                            ImageSize roiSize, BorderType borderType, float borderValue,
                                                            const MorphTwoPassState* pState, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphBlackhatBorder_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                            ImageSize roiSize, BorderType borderType,
                                                            const float* pBorderValue, const MorphTwoPassState* pState,
                                                            uint8_t* pBuffer);
/* The source is read once for the closing and again for the difference, so it must keep its values
   until the call returns. That rules out another thread that writes to it meanwhile. */
RYXCV_API Status RYXCV_CALL ryxiMorphBlackhatBorder_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                            ImageSize roiSize, BorderType borderType,
                                                            const float* pBorderValue, const MorphTwoPassState* pState,
                                                            uint8_t* pBuffer);

/* The outlines: dilation less erosion. Here, a border is never BorderDefault, and both take the mask as it is. */
RYXCV_API Status RYXCV_CALL ryxiMorphGradientBorder_1u_C1R(const uint8_t* pSrc, int srcStep, int srcBitOffset,
                                                           uint8_t* pDst, int dstStep, int dstBitOffset,
                                                           ImageSize roiSize, BorderType borderType,
                                                           uint8_t borderValue, const MorphTwoPassState* pState,
                                                           uint8_t* pBuffer);
/* For the row at the top with 1 1 1 and BorderReplicate, the dilation is 5 9 9 9 5 5 9 9 9 9 and
   the erosion 5 5 5 5 1 1 1 5 9 9. The result is 0 4 4 4 4 4 8 4 0 0: it tells how far the values
   under the mask lie apart. */
RYXCV_API Status RYXCV_CALL ryxiMorphGradientBorder_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                           ImageSize roiSize, BorderType borderType,
                                                           uint8_t borderValue, const MorphTwoPassState* pState,
                                                           uint8_t* pBuffer);
/* Both passes look at the same pixels, since neither turns the mask. The maximum of these is at
   least their minimum, so there is no negative difference to clamp here. */
RYXCV_API Status RYXCV_CALL ryxiMorphGradientBorder_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                           ImageSize roiSize, BorderType borderType,
                                                           const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                           uint8_t* pBuffer);
/* An outline covers both sides of an edge. For 1 1 1 9 9 9, a mask of 1 1 1 gives 0 0 8 8 0 0, two
   pixels wide; a mask of five ones makes it four wide. */
RYXCV_API Status RYXCV_CALL ryxiMorphGradientBorder_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                           ImageSize roiSize, BorderType borderType,
                                                           const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                           uint8_t* pBuffer);
/* The largest difference, between 65535 and 0 under the same mask, is 65535 and still fits. */
RYXCV_API Status RYXCV_CALL ryxiMorphGradientBorder_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst,
                                                            int dstStep, ImageSize roiSize, BorderType borderType,
                                                            uint16_t borderValue, const MorphTwoPassState* pState,
                                                            uint8_t* pBuffer);
/* A difference can be twice as large as the largest int16_t: -32768 and 32767 under the same mask
   lie 65535 apart. It is exact while the values under the mask lie at most 32767 apart. */
RYXCV_API Status RYXCV_CALL ryxiMorphGradientBorder_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst,
                                                            int dstStep, ImageSize roiSize, BorderType borderType,
                                                            int16_t borderValue, const MorphTwoPassState* pState,
                                                            uint8_t* pBuffer);
/* A mask with a single element gives 0 for finite pixels, wherever that element is: maximum and
   minimum are then the same pixel. At least two elements are needed to see an edge. */
RYXCV_API Status RYXCV_CALL ryxiMorphGradientBorder_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                            ImageSize roiSize, BorderType borderType, float borderValue,
                                                            const MorphTwoPassState* pState, uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphGradientBorder_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                            ImageSize roiSize, BorderType borderType,
                                                            const float* pBorderValue, const MorphTwoPassState* pState,
                                                            uint8_t* pBuffer);
/* The two passes do not follow each other as in an opening: the dilation and the erosion both
   start from the source. It must therefore stay as it is until both are done, and pDst must not
   overlap it. */
RYXCV_API Status RYXCV_CALL ryxiMorphGradientBorder_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                            ImageSize roiSize, BorderType borderType,
                                                            const float* pBorderValue, const MorphTwoPassState* pState,
                                                            uint8_t* pBuffer);

/* The same, with another treatment of sides that lie in memory. */
RYXCV_API Status RYXCV_CALL ryxiMorphOpen_1u_C1R_L(const uint8_t* pSrc, int srcStep, int srcBitOffset, uint8_t* pDst,
                                                   int dstStep, int dstBitOffset, ImageSize roiSize,
                                                   BorderType borderType, const uint8_t* pBorderValue,
                                                   const MorphTwoPassState* pState, uint8_t* pBuffer);
/* The border value is a pointer here even for one channel, unlike in ryxiMorphOpenBorder_8u_C1R. A
   call changed over from there with a plain 0 still compiles, but that 0 is then a null pointer
   and not a black border. */
RYXCV_API Status RYXCV_CALL ryxiMorphOpen_8u_C1R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                   ImageSize roiSize, BorderType borderType,
                                                   const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                   uint8_t* pBuffer);
/* Take a side in memory and a mask of 3x3 with its anchor in the middle. The dilation needs the
   erosion one pixel beyond the side, and that needs the source one pixel further. So two pixels, 6
   bytes, to the left of pSrc have to be readable. */
RYXCV_API Status RYXCV_CALL ryxiMorphOpen_8u_C3R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                   ImageSize roiSize, BorderType borderType,
                                                   const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                   uint8_t* pBuffer);
/* The same holds for rows: with a mask three rows high, anchored in the middle, and the upper side
   in memory, reading starts two rows above the image, 2 * srcStep bytes before pSrc. pSrc itself
   still points to the first pixel of the tile. */
RYXCV_API Status RYXCV_CALL ryxiMorphOpen_8u_C4R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                   ImageSize roiSize, BorderType borderType,
                                                   const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                   uint8_t* pBuffer);
/* In the row 1 1 9 9 9 1, cut after the fourth pixel, a mask of 1 1 1 keeps the three 9s. For the
   right tile to keep its 9, the dilation has to see the erosion at the fourth pixel, which is 9
   only because the third, fourth and fifth are. That is why this tile reads two pixels back. */
RYXCV_API Status RYXCV_CALL ryxiMorphOpen_16u_C1R_L(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                    ImageSize roiSize, BorderType borderType,
                                                    const uint16_t* pBorderValue, const MorphTwoPassState* pState,
                                                    uint8_t* pBuffer);
/* Tiles of one image should not be opened in place one after the other. The first would overwrite
   pixels that its neighbour still has to read beyond their common side, and the neighbour would
   then open some pixels twice. Write the tiles to a second image. */
RYXCV_API Status RYXCV_CALL ryxiMorphOpen_16s_C1R_L(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                    ImageSize roiSize, BorderType borderType,
                                                    const int16_t* pBorderValue, const MorphTwoPassState* pState,
                                                    uint8_t* pBuffer);
/* Mark only those sides as lying in memory that have pixels of the picture beyond them. Of a row
   of tiles, the first has none to its left and the last none to its right, so borderType differs
   from tile to tile. */
RYXCV_API Status RYXCV_CALL ryxiMorphOpen_32f_C1R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                    ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                                    const MorphTwoPassState* pState, uint8_t* pBuffer);
/* With the 3x3 mask of the 8u functions above, the two pixels beyond the left side are 24 bytes,
   or 6 floats, before pSrc. */
RYXCV_API Status RYXCV_CALL ryxiMorphOpen_32f_C3R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                    ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                                    const MorphTwoPassState* pState, uint8_t* pBuffer);
/* The state has the same type as that of ryxiMorphOpenBorder_32f_C4R, although it was built by
   another function. The compiler accepts either one, so keep the states of the two families apart
   by name. */
RYXCV_API Status RYXCV_CALL ryxiMorphOpen_32f_C4R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                    ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                                    const MorphTwoPassState* pState, uint8_t* pBuffer);

/* For bits, a closing fills gaps. With 1 1 1, the row 1 1 0 0 1 1 becomes all ones, since the
   dilation already closes the gap. In 1 1 0 0 0 1 1, the dilation leaves the middle 0, from which
   the erosion opens the gap to its full width again. */
RYXCV_API Status RYXCV_CALL ryxiMorphClose_1u_C1R_L(const uint8_t* pSrc, int srcStep, int srcBitOffset, uint8_t* pDst,
                                                    int dstStep, int dstBitOffset, ImageSize roiSize,
                                                    BorderType borderType, const uint8_t* pBorderValue,
                                                    const MorphTwoPassState* pState, uint8_t* pBuffer);
/* A larger mask reaches further: with five columns and the anchor in the middle, each pass reaches
   two pixels to either side, so four pixels beyond a side in memory take part in the result. */
RYXCV_API Status RYXCV_CALL ryxiMorphClose_8u_C1R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                    ImageSize roiSize, BorderType borderType,
                                                    const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                    uint8_t* pBuffer);
/* To start at column x of an image, pSrc moves by 3 * x bytes, and pDst by as many in its own
   image. The two steps stay those of the whole images, not of the tile. */
RYXCV_API Status RYXCV_CALL ryxiMorphClose_8u_C3R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                    ImageSize roiSize, BorderType borderType,
                                                    const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                    uint8_t* pBuffer);
/* srcStep and dstStep are separate, so the tile can come from a large image and go to a small one
   that holds just the tile. Only the source is read beyond its sides; the result needs no margin. */
RYXCV_API Status RYXCV_CALL ryxiMorphClose_8u_C4R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                    ImageSize roiSize, BorderType borderType,
                                                    const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                    uint8_t* pBuffer);
/* A tile that starts in column x begins at pSrc + x, since the pointer counts pixels here, but y
   rows down is y * srcStep bytes. Mixing the two up lands in another row without any message. */
RYXCV_API Status RYXCV_CALL ryxiMorphClose_16u_C1R_L(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                     ImageSize roiSize, BorderType borderType,
                                                     const uint16_t* pBorderValue, const MorphTwoPassState* pState,
                                                     uint8_t* pBuffer);
/* In the row 9 9 1 1 1 9, cut after the fourth pixel, the dark run is as wide as 1 1 1 and must
   stay. The right tile knows this only from the dilation at the fourth pixel, which is 1; without
   it, its first pixel would be filled with 9. */
RYXCV_API Status RYXCV_CALL ryxiMorphClose_16s_C1R_L(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                     ImageSize roiSize, BorderType borderType,
                                                     const int16_t* pBorderValue, const MorphTwoPassState* pState,
                                                     uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphClose_32f_C1R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                     ImageSize roiSize, BorderType borderType,
                                                     const float* pBorderValue, const MorphTwoPassState* pState,
                                                     uint8_t* pBuffer);
/* If pDst is pSrc, both steps must be the same too. With different steps, rows of the result would
   land on rows of the source that are still to be read. */
RYXCV_API Status RYXCV_CALL ryxiMorphClose_32f_C3R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                     ImageSize roiSize, BorderType borderType,
                                                     const float* pBorderValue, const MorphTwoPassState* pState,
                                                     uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphClose_32f_C4R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                     ImageSize roiSize, BorderType borderType,
                                                     const float* pBorderValue, const MorphTwoPassState* pState,
                                                     uint8_t* pBuffer);

/* For bits, the difference keeps the ones that the opening clears. With 1 1 1, the row 0 1 0 1 1 1
   0 is opened to 0 0 0 1 1 1 0, so its top-hat is 0 1 0 0 0 0 0. */
RYXCV_API Status RYXCV_CALL ryxiMorphTophat_1u_C1R_L(const uint8_t* pSrc, int srcStep, int srcBitOffset, uint8_t* pDst,
                                                     int dstStep, int dstBitOffset, ImageSize roiSize,
                                                     BorderType borderType, const uint8_t* pBorderValue,
                                                     const MorphTwoPassState* pState, uint8_t* pBuffer);
/* The pixels beyond a side in memory matter for the opening only. The difference pairs each pixel
   of the tile with its own opening, so tiles fit together in the top-hat as soon as they do in the
   opening. */
RYXCV_API Status RYXCV_CALL ryxiMorphTophat_8u_C1R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                     ImageSize roiSize, BorderType borderType,
                                                     const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                     uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphTophat_8u_C3R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                     ImageSize roiSize, BorderType borderType,
                                                     const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                     uint8_t* pBuffer);
/* As in the function without _L, an opacity of 255 throughout becomes 0, provided that the pixels
   beyond the tile and the border value are 255 as well. */
RYXCV_API Status RYXCV_CALL ryxiMorphTophat_8u_C4R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                     ImageSize roiSize, BorderType borderType,
                                                     const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                     uint8_t* pBuffer);
/* pBorderValue points to a uint16_t. The address of a uint8_t that served an 8u call has to be
   cast to get here, and two bytes would then be read where only one belongs to it. */
RYXCV_API Status RYXCV_CALL ryxiMorphTophat_16u_C1R_L(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                      ImageSize roiSize, BorderType borderType,
                                                      const uint16_t* pBorderValue, const MorphTwoPassState* pState,
                                                      uint8_t* pBuffer);
/* Whether negative differences are kept does not depend on MorphModeNoClamp here: 16s images keep
   them in any case. It is for floats that the mode makes a difference. */
RYXCV_API Status RYXCV_CALL ryxiMorphTophat_16s_C1R_L(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                      ImageSize roiSize, BorderType borderType,
                                                      const int16_t* pBorderValue, const MorphTwoPassState* pState,
                                                      uint8_t* pBuffer);
/* A source of 0.25 under an opening of 0.5 gives 0, or -0.25 with MorphModeNoClamp. Choose the
   mode if opening and top-hat are to add up to the source again, apart from rounding. */
RYXCV_API Status RYXCV_CALL ryxiMorphTophat_32f_C1R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                      ImageSize roiSize, BorderType borderType,
                                                      const float* pBorderValue, const MorphTwoPassState* pState,
                                                      uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphTophat_32f_C3R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                      ImageSize roiSize, BorderType borderType,
                                                      const float* pBorderValue, const MorphTwoPassState* pState,
                                                      uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphTophat_32f_C4R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                      ImageSize roiSize, BorderType borderType,
                                                      const float* pBorderValue, const MorphTwoPassState* pState,
                                                      uint8_t* pBuffer);

/* For bits, the result marks the gaps that the closing fills. With 1 1 1, the row 1 1 0 1 1 is
   closed to all ones, which gives 0 0 1 0 0. */
RYXCV_API Status RYXCV_CALL ryxiMorphBlackhat_1u_C1R_L(const uint8_t* pSrc, int srcStep, int srcBitOffset,
                                                       uint8_t* pDst, int dstStep, int dstBitOffset, ImageSize roiSize,
                                                       BorderType borderType, const uint8_t* pBorderValue,
                                                       const MorphTwoPassState* pState, uint8_t* pBuffer);
/* To find dark writing on an uneven ground, the mask has to be wider than the strokes, and for
   tiles the margin grows with it: a mask of 15 columns with its anchor in the middle reaches 7
   pixels in each pass, 14 in all. */
RYXCV_API Status RYXCV_CALL ryxiMorphBlackhat_8u_C1R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                       ImageSize roiSize, BorderType borderType,
                                                       const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                       uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphBlackhat_8u_C3R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                       ImageSize roiSize, BorderType borderType,
                                                       const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                       uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphBlackhat_8u_C4R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                       ImageSize roiSize, BorderType borderType,
                                                       const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                       uint8_t* pBuffer);
/* Closing less source lies between 0 and 65535 once negative values are clamped, so it fits
   without scaling. */
RYXCV_API Status RYXCV_CALL ryxiMorphBlackhat_16u_C1R_L(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const uint16_t* pBorderValue, const MorphTwoPassState* pState,
                                                        uint8_t* pBuffer);
/* A source of 9 above a closing of 5 gives -4 here, where the 8u and 16u functions give 0. Code
   that takes the result for a mask should test for values above 0 rather than for values other
   than 0. */
RYXCV_API Status RYXCV_CALL ryxiMorphBlackhat_16s_C1R_L(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const int16_t* pBorderValue, const MorphTwoPassState* pState,
                                                        uint8_t* pBuffer);
/* Clamping follows the same rule as in the top-hat: a closing of 0.25 less a source of 0.5 is 0,
   unless MorphModeNoClamp is set. */
RYXCV_API Status RYXCV_CALL ryxiMorphBlackhat_32f_C1R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const float* pBorderValue, const MorphTwoPassState* pState,
                                                        uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphBlackhat_32f_C3R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const float* pBorderValue, const MorphTwoPassState* pState,
                                                        uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphBlackhat_32f_C4R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const float* pBorderValue, const MorphTwoPassState* pState,
                                                        uint8_t* pBuffer);

/* The erosion takes the turned mask. */
RYXCV_API Status RYXCV_CALL ryxiMorphGradient_1u_C1R_L(const uint8_t* pSrc, int srcStep, int srcBitOffset,
                                                       uint8_t* pDst, int dstStep, int dstBitOffset, ImageSize roiSize,
                                                       BorderType borderType, const uint8_t* pBorderValue,
                                                       const MorphTwoPassState* pState, uint8_t* pBuffer);
/* With a mask that looks the same when turned, such as 1 1 1, this matches
   ryxiMorphGradientBorder_8u_C1R, borders aside. With others, the two passes see different pixels,
   so that the maximum of one can lie below the minimum of the other. Such a difference becomes 0. */
RYXCV_API Status RYXCV_CALL ryxiMorphGradient_8u_C1R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                       ImageSize roiSize, BorderType borderType,
                                                       const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                       uint8_t* pBuffer);
/* A mask of 0 0 1 shows the effect of turning: one pass takes the neighbour on one side, the other
   pass the one on the opposite side. The result is the difference of the two neighbours, where the
   function without _L gives 0. */
RYXCV_API Status RYXCV_CALL ryxiMorphGradient_8u_C3R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                       ImageSize roiSize, BorderType borderType,
                                                       const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                       uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphGradient_8u_C4R_L(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep,
                                                       ImageSize roiSize, BorderType borderType,
                                                       const uint8_t* pBorderValue, const MorphTwoPassState* pState,
                                                       uint8_t* pBuffer);
/* On a slope, the mask 0 0 1 gives a difference whose sign depends on the direction of the slope.
   Unsigned images lose one of the two directions to clamping; take 16s or 32f to see both. */
RYXCV_API Status RYXCV_CALL ryxiMorphGradient_16u_C1R_L(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const uint16_t* pBorderValue, const MorphTwoPassState* pState,
                                                        uint8_t* pBuffer);
/* Negative values are kept and carry the direction of the slope for lopsided masks. If only the
   strength counts, take the absolute value afterwards, in a wider type: that of -32768 does not
   fit into int16_t. */
RYXCV_API Status RYXCV_CALL ryxiMorphGradient_16s_C1R_L(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const int16_t* pBorderValue, const MorphTwoPassState* pState,
                                                        uint8_t* pBuffer);
/* Here negative values stay without MorphModeNoClamp, in contrast to the top-hat and black-hat of
   floats. Code that takes a square root or a logarithm of the result must allow for them unless
   the mask is symmetric. */
RYXCV_API Status RYXCV_CALL ryxiMorphGradient_32f_C1R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const float* pBorderValue, const MorphTwoPassState* pState,
                                                        uint8_t* pBuffer);
RYXCV_API Status RYXCV_CALL ryxiMorphGradient_32f_C3R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const float* pBorderValue, const MorphTwoPassState* pState,
                                                        uint8_t* pBuffer);
/* As both passes start from the source, pDst needs memory of its own here too. A row of 640 pixels
   takes 10240 bytes in each of the two images. */
RYXCV_API Status RYXCV_CALL ryxiMorphGradient_32f_C4R_L(const float* pSrc, int srcStep, float* pDst, int dstStep,
                                                        ImageSize roiSize, BorderType borderType,
                                                        const float* pBorderValue, const MorphTwoPassState* pState,
                                                        uint8_t* pBuffer);

#ifdef __cplusplus
}
#endif

#endif
