/*
 * Checks a row's arguments once, then picks the kernel by rounding mode; the two exports differ
 * only in element type and in the kernel they hand in for ties away from zero.
 */
#include "core/convert.h"

#include "core/check.h"
#include "core/convert_kernels.h"

namespace ryxcv {
namespace {

template <class T>
Status ConvertRound(const float* src, T* dst, int n, int roundMode, int scaleFactor,
                    void (*awayFromZero)(const float*, T*, int, int)) {
  if (AnyNull(src, dst)) return ErrNullPtr;
  if (n < 1) return ErrSize;
  // The mode itself serves as ConvertScaled's roundNearest flag, so a 2 or -1 must not get there:
  // it would round ties to even.
  if (roundMode == 0 || roundMode == 1)
    ConvertScaled(src, dst, n, roundMode, scaleFactor);
  else
    awayFromZero(src, dst, n, scaleFactor);
  return StatusOk;
}

}  // namespace

Status ConvertRound_32f8u(const float* src, std::uint8_t* dst, int n, int roundMode, int scaleFactor) {
  return ConvertRound(src, dst, n, roundMode, scaleFactor, ConvertAddHalfKernel_32f8u_Sfs);
}
Status ConvertRound_32f16u(const float* src, std::uint16_t* dst, int n, int roundMode, int scaleFactor) {
  return ConvertRound(src, dst, n, roundMode, scaleFactor, ConvertAddHalfKernel_32f16u_Sfs);
}

}  // namespace ryxcv
