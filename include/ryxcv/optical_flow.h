/* Optical flow: where the points of a picture are in the next one.
 *
 * Both pictures come as pyramids (see pyramid.h): on the coarse levels a point is found over long distances, on the
 * fine ones precisely. Around each point a window of winSize x winSize pixels is compared, 15x15 for example. Choose an
 * odd size: with an even one, points in grainy textures can jump by up to a pixel.
 *
 *   int bytes;
 *   ryxiOpticalFlowPyrLKGetSize(15, (ImageSize){1, 1}, DataType8u, 0, &bytes);
 *   OpticalFlowPyrLKState* state;
 *   ryxiOpticalFlowPyrLKInit_8u_C1R(&state, (ImageSize){1, 1}, 15, 0, malloc(bytes));
 *
 *   memcpy(next, points, count * sizeof(ImagePoint32f));   // the first guess: they haven't moved
 *   ryxiOpticalFlowPyrLK_8u_C1R(pyramid1, pyramid2, points, next, status, error, count, 15, 3, 30, 0.01f, state);
 *
 * Where status[i] is 0, next[i] is the place of points[i] in the second picture. That can be outside, by half a window
 * or more: test it before you read pixels there. Choose corners (see corners.h): on a straight edge, a point can slide
 * along it and still count as found. */
#ifndef RYXCV_OPTICAL_FLOW_H
#define RYXCV_OPTICAL_FLOW_H

#include "pyramid.h"
#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The memory in which points are tracked. Only the library looks inside. It serves one call at a time. */
typedef struct OpticalFlowPyrLKState OpticalFlowPyrLKState;

/* The bytes of a state. Levels that are both narrower and lower than roiSize are differentiated as a whole. That is a
 * few percent faster for thousands of points, but slower in 8u pictures; {1, 1} does without. The data type is
 * DataType8u, DataType16u or DataType32f. `hint` has no effect. */
RYXCV_API Status RYXCV_CALL ryxiOpticalFlowPyrLKGetSize(int winSize, ImageSize roiSize, DataType dataType, int hint,
                                                        int* pStateSize);
RYXCV_API Status RYXCV_CALL ryxiOpticalFlowPyrLKInit_8u_C1R(OpticalFlowPyrLKState** ppState, ImageSize roiSize,
                                                            int winSize, int hint, uint8_t* pStateBuf);
RYXCV_API Status RYXCV_CALL ryxiOpticalFlowPyrLKInit_16u_C1R(OpticalFlowPyrLKState** ppState, ImageSize roiSize,
                                                             int winSize, int hint, uint8_t* pStateBuf);
RYXCV_API Status RYXCV_CALL ryxiOpticalFlowPyrLKInit_32f_C1R(OpticalFlowPyrLKState** ppState, ImageSize roiSize,
                                                             int winSize, int hint, uint8_t* pStateBuf);

/* Tracks numFeat points from pPyr1 to pPyr2, on the levels maxLev … 0. The pyramids have the same sizes and rates;
 * maxLev is at most their topLevel, and 126. Leave out levels of less than 4x4 pixels, since points get lost there.
 * winSize is that of the state.
 *
 * On each level a point is moved until a step is shorter than `threshold` pixels, at most maxIter times.
 *
 * pNext    comes with a guess of where each point is, and goes with where it was found; means nothing for a lost point.
 *          It can be pPrev: the points are then tracked in place
 * pStatus  0 for a point that was found, k + 1 for one that was lost on level k: it left the pictures, or its window is
 *          too flat to be recognised
 * pError   the root mean square difference of the two windows; 0 for a lost point */
RYXCV_API Status RYXCV_CALL ryxiOpticalFlowPyrLK_8u_C1R(const PyramidRecord* pPyr1, const PyramidRecord* pPyr2,
                                                        const ImagePoint32f* pPrev, ImagePoint32f* pNext,
                                                        int8_t* pStatus, float* pError, int numFeat, int winSize,
                                                        int maxLev, int maxIter, float threshold,
                                                        OpticalFlowPyrLKState* pState);
RYXCV_API Status RYXCV_CALL ryxiOpticalFlowPyrLK_16u_C1R(const PyramidRecord* pPyr1, const PyramidRecord* pPyr2,
                                                         const ImagePoint32f* pPrev, ImagePoint32f* pNext,
                                                         int8_t* pStatus, float* pError, int numFeat, int winSize,
                                                         int maxLev, int maxIter, float threshold,
                                                         OpticalFlowPyrLKState* pState);
RYXCV_API Status RYXCV_CALL ryxiOpticalFlowPyrLK_32f_C1R(const PyramidRecord* pPyr1, const PyramidRecord* pPyr2,
                                                         const ImagePoint32f* pPrev, ImagePoint32f* pNext,
                                                         int8_t* pStatus, float* pError, int numFeat, int winSize,
                                                         int maxLev, int maxIter, float threshold,
                                                         OpticalFlowPyrLKState* pState);

#ifdef __cplusplus
}
#endif

#endif
