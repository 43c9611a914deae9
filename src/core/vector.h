// Operations on vectors of n elements that check their arguments: ErrNullPtr for a null pointer, ErrSize for n < 1.
//
// The 32s routines serve floats, too: they move bits, and pass through no int.
#pragma once

#include <cstdint>

#include "ryxcv/types.h"

namespace ryxcv {

Status ZeroVector_8u(void* dst, int n);
Status ZeroVector_16s(void* dst, int n);
Status ZeroVector_32s(void* dst, int n);

// The vectors do not overlap.
Status CopyVector_8u(const void* src, void* dst, int n);
Status CopyVector_16s(const void* src, void* dst, int n);
Status CopyVector_32s(const void* src, void* dst, int n);

Status SetVector_8u(std::uint8_t value, void* dst, int n);
Status SetVector_32s(std::uint32_t bits, void* dst, int n);

// Multiplies by the rounded reciprocal of c: 5 by 3 gives 1.66666675, not 1.66666663. ErrDivByZero for c = 0.
Status DivideByConstant_32f(float c, float* srcDst, int n);
// c = 0 clears every element, also negative ones and NaNs, to +0.
Status MulByConstant_32f(float c, float* srcDst, int n);
void MulByConstantKernel_32f(float c, float* srcDst, int n);

// WarnSqrtNegative where an element was below 0. That element becomes a NaN.
Status SqrtVector_32f(const float* src, float* dst, int n);
Status SqrtVectorInPlace_32f(float* srcDst, int n);

// Ascending, with NaNs at the end.
Status SortAscend_64f(double* p, int n);

}  // namespace ryxcv
