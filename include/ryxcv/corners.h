/* Corners of images: how much each pixel looks like one. */
#ifndef RYXCV_CORNERS_H
#define RYXCV_CORNERS_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

#ifdef __cplusplus
}
#endif

#endif
