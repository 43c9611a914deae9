/* Optical flow: where the points of a picture are in the next one.
 *
 * Both pictures come as pyramids (see pyramid.h): on the coarse levels a point is found over long distances, on the
 * fine ones precisely. Around each point a window of winSize x winSize pixels is compared, 15x15 for example.
 *
 *   int bytes;
 *   ryxiOpticalFlowPyrLKGetSize(15, levelBound, DataType8u, 0, &bytes);
 *   OpticalFlowPyrLKState* state;
 *   ryxiOpticalFlowPyrLKInit_8u_C1R(&state, levelBound, 15, 0, malloc(bytes));
 *
 *   memcpy(next, points, count * sizeof(ImagePoint32f));   // the first guess: they haven't moved
 *   ryxiOpticalFlowPyrLK_8u_C1R(pyramid1, pyramid2, points, next, status, error, count, 15, 3, 30, 0.01f, state);
 *
 * Where status[i] is 0, next[i] is the place of points[i] in the second picture. Choose corners (see corners.h): on a
 * straight edge, a point can slide along it and still count as found. */
#ifndef RYXCV_OPTICAL_FLOW_H
#define RYXCV_OPTICAL_FLOW_H

#include "pyramid.h"
#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The memory in which points are tracked. Only the library looks inside. It serves one call at a time. */
typedef struct OpticalFlowPyrLKState OpticalFlowPyrLKState;

/* The bytes of a state. Levels that are both narrower and lower than roiSize are differentiated as a whole, which pays
 * for many points; {1, 1} does without. The data type is DataType8u, DataType16u or DataType32f. `hint` has no
 * effect. */
RYXCV_API Status RYXCV_CALL ryxiOpticalFlowPyrLKGetSize(int winSize, ImageSize roiSize, DataType dataType, int hint,
                                                        int* pStateSize);
RYXCV_API Status RYXCV_CALL ryxiOpticalFlowPyrLKInit_8u_C1R(OpticalFlowPyrLKState** ppState, ImageSize roiSize,
                                                            int winSize, int hint, uint8_t* pStateBuf);
RYXCV_API Status RYXCV_CALL ryxiOpticalFlowPyrLKInit_16u_C1R(OpticalFlowPyrLKState** ppState, ImageSize roiSize,
                                                             int winSize, int hint, uint8_t* pStateBuf);
RYXCV_API Status RYXCV_CALL ryxiOpticalFlowPyrLKInit_32f_C1R(OpticalFlowPyrLKState** ppState, ImageSize roiSize,
                                                             int winSize, int hint, uint8_t* pStateBuf);

/* Tracks numFeat points from pPyr1 to pPyr2, on the levels maxLev … 0. The pyramids have the same sizes and rates;
 * maxLev is at most their topLevel, and 126. winSize is that of the state.
 *
 * On each level a point is moved until a step is shorter than `threshold` pixels, at most maxIter times.
 *
 * pNext    comes with a guess of where each point is, and goes with where it was found; means nothing for a lost point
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
