/*
 * Checks the arguments of simple vector operations, then leaves the work to the memory routines,
 * Map, the square root kernel or std::sort. Zero and Copy take the element size, so one body
 * serves all widths. Scaling runs from DivideByConstant_32f through MulByConstant_32f to its
 * kernel, and each public step tests its arguments itself.
 */
#include "core/vector.h"

#include <algorithm>

#include "core/check.h"
#include "core/map.h"
#include "core/memory.h"
#include "core/root.h"

namespace ryxcv {
namespace {

Status Zero(void* dst, int n, std::size_t elementBytes) {
  if (AnyNull(dst)) return ErrNullPtr;
  if (n < 1) return ErrSize;
  // The product is formed in std::size_t and can't overflow an int. A negative n would become huge
  // there, so the size test comes first.
  MemZero(dst, n * elementBytes);
  return StatusOk;
}

Status Copy(const void* src, void* dst, int n, std::size_t elementBytes) {
  if (AnyNull(src, dst)) return ErrNullPtr;
  if (n < 1) return ErrSize;
  MemCopy(src, dst, n * elementBytes);
  return StatusOk;
}

}  // namespace

Status ZeroVector_8u(void* dst, int n) { return Zero(dst, n, 1); }
Status ZeroVector_16s(void* dst, int n) { return Zero(dst, n, 2); }
Status ZeroVector_32s(void* dst, int n) { return Zero(dst, n, 4); }

Status CopyVector_8u(const void* src, void* dst, int n) { return Copy(src, dst, n, 1); }
Status CopyVector_16s(const void* src, void* dst, int n) { return Copy(src, dst, n, 2); }
Status CopyVector_32s(const void* src, void* dst, int n) { return Copy(src, dst, n, 4); }

Status SetVector_8u(std::uint8_t value, void* dst, int n) {
  if (AnyNull(dst)) return ErrNullPtr;
  if (n < 1) return ErrSize;
  MemSet8(value, dst, n);
  return StatusOk;
}

Status SetVector_32s(std::uint32_t bits, void* dst, int n) {
  if (AnyNull(dst)) return ErrNullPtr;
  if (n < 1) return ErrSize;
  MemSet32(bits, dst, n);
  return StatusOk;
}

Status DivideByConstant_32f(float c, float* srcDst, int n) {
  if (AnyNull(srcDst)) return ErrNullPtr;
  if (n < 1) return ErrSize;
  // -0 compares equal to 0 and is refused, too. An infinite c passes: its reciprocal is 0, which
  // clears the vector.
  if (c == 0) return ErrDivByZero;
  return MulByConstant_32f(1 / c, srcDst, n);
}

Status MulByConstant_32f(float c, float* srcDst, int n) {
  if (AnyNull(srcDst)) return ErrNullPtr;
  if (n < 1) return ErrSize;
  // Nothing is read or written for a factor of 1.
  if (c == 1) return StatusOk;
  if (c == 0) return ZeroVector_32s(srcDst, n);
  MulByConstantKernel_32f(c, srcDst, n);
  return StatusOk;
}

void MulByConstantKernel_32f(float c, float* srcDst, int n) {
  Map(srcDst, srcDst, n, [c](float x) { return x * c; });
}

Status SqrtVector_32f(const float* src, float* dst, int n) {
  if (AnyNull(src, dst)) return ErrNullPtr;
  if (n < 1) return ErrSize;
  // The warning comes after the whole vector has been written.
  return SqrtKernel_32f(src, dst, n) != 0 ? WarnSqrtNegative : StatusOk;
}

Status SqrtVectorInPlace_32f(float* srcDst, int n) { return SqrtVector_32f(srcDst, srcDst, n); }

// NaNs rank behind every number and equal among themselves: {NaN, 2, 1} becomes {1, 2, NaN}. Zeros
// of either sign are equal, so their order is open.
Status SortAscend_64f(double* p, int n) {
  if (AnyNull(p)) return ErrNullPtr;
  if (n < 1) return ErrSize;
  // `<` is no order for NaNs, and std::sort may leave the array where there is none.
  std::sort(p, p + n, [](double a, double b) { return a < b || (a == a && b != b); });
  return StatusOk;
}

}  // namespace ryxcv
