/* ryxcv: computer-vision primitives on images in the caller's memory.
 *
 * Every function works only on the memory it is given, returns a Status, and gives the same bits every time. (A few
 * results also depend on where rows start, modulo 16 bytes, and those of row filters on where the taps do: floats in
 * their last bits, integers by one, or by more under large 16-bit taps.) Where a function needs a table or scratch
 * memory, it has companions: ...GetSize, ...GetSpecSize and ...GetBufferSize tell how many bytes to provide, ...Init
 * fills a specification once, and the function itself then takes both.
 *
 * This header is C99 and C++. Each family has a header of its own, which tells how the family is used. */
#ifndef RYXCV_H
#define RYXCV_H

#include "ryxcv/accumulate.h"
#include "ryxcv/background.h"
#include "ryxcv/copy_subpix.h"
#include "ryxcv/corners.h"
#include "ryxcv/distance.h"
#include "ryxcv/edges.h"
#include "ryxcv/filter_fixed.h"
#include "ryxcv/filter_gaussian.h"
#include "ryxcv/filter_pipeline.h"
#include "ryxcv/filter_separable.h"
#include "ryxcv/haar.h"
#include "ryxcv/inpaint.h"
#include "ryxcv/integral.h"
#include "ryxcv/lines.h"
#include "ryxcv/morph_compound.h"
#include "ryxcv/morph_gray.h"
#include "ryxcv/morph_reconstruct.h"
#include "ryxcv/morphology.h"
#include "ryxcv/optical_flow.h"
#include "ryxcv/pyramid.h"
#include "ryxcv/sample_line.h"
#include "ryxcv/segmentation.h"
#include "ryxcv/statistics.h"
#include "ryxcv/types.h"
#include "ryxcv/undistort.h"
#include "ryxcv/version.h"

#endif
