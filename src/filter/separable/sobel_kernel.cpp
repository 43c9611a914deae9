// The one-dimensional Sobel kernels. The taps are the coefficients of (z + 1)^smoothings (z - 1)^differences,
// multiplied out one factor at a time. The product stands at the end of the array and grows to the left:
//
//   0 0 1    times (z + 1)    0 1 1    times (z - 1)    -1 0 1
#include "core/check.h"
#include "ryxcv/filter_separable.h"

namespace ryxcv {

template <class Tap>
static Status GenSobelKernel(Tap* pDst, int kernelLength, int derivOrder, int sign) {
  if (AnyNull(pDst)) return ErrNullPtr;
  if (kernelLength < 1 || kernelLength % 2 == 0 || derivOrder < 0 || derivOrder >= kernelLength) return ErrSize;

  const int last = kernelLength - 1;
  for (int i = 0; i < last; ++i) pDst[i] = 0;
  pDst[last] = 1;

  // Integers wrap into 16 bits.
  const int smoothings = last - derivOrder;
  for (int first = last - 1; first >= last - smoothings; --first)
    for (int i = first; i < last; ++i) pDst[i] = static_cast<Tap>(pDst[i] + pDst[i + 1]);
  for (int first = derivOrder - 1; first >= 0; --first)
    for (int i = first; i < last; ++i) pDst[i] = static_cast<Tap>(pDst[i] - pDst[i + 1]);

  if (sign < 0)
    for (int i = 0; i < kernelLength; ++i) pDst[i] = static_cast<Tap>(-pDst[i]);
  return StatusOk;
}

}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiGenSobelKernel_16s(int16_t* pDst, int kernelLength, int derivOrder, int sign) {
  return GenSobelKernel(pDst, kernelLength, derivOrder, sign);
}

Status RYXCV_CALL ryxiGenSobelKernel_32f(float* pDst, int kernelLength, int derivOrder, int sign) {
  return GenSobelKernel(pDst, kernelLength, derivOrder, sign);
}
