// The metrics that the library suggests.
#include <algorithm>

#include "core/check.h"
#include "ryxcv/distance.h"

namespace ryxcv {
namespace {

// By norm: largest of both distances, their sum, Euclidean.
template <class T>
struct Metrics {
  // The costs of a straight and a diagonal step and, for 5x5, of a knight's move.
  T mask3x3[3][2], mask5x5[3][3];
};
constexpr Metrics<float> kFloats = {{{1, 1}, {1, 2}, {0.955f, 1.3693f}}, {{1, 1, 2}, {1, 2, 3}, {1, 1.4f, 2.1969f}}};
// The Euclidean ones are scaled, by 2 for 3x3 and by 5 for 5x5: 7 / 5 is 1.4. Distances come out
// larger by that factor.
constexpr Metrics<std::int32_t> kIntegers = {{{1, 1}, {1, 2}, {2, 3}}, {{1, 1, 2}, {1, 2, 3}, {5, 7, 11}}};

template <class T>
Status GetMetric(const Metrics<T>& metrics, int kerSize, NormCode norm, T* pMetrics) {
  if (AnyNull(pMetrics)) return ErrNullPtr;
  if (kerSize != 3 && kerSize != 5) return ErrSize;
  // The norm picks the row of the table, so it must be checked before the copy.
  if (norm != NormCodeInf && norm != NormCodeL1 && norm != NormCodeL2) return ErrBadArg;
  if (kerSize == 3)
    std::copy_n(metrics.mask3x3[norm], 2, pMetrics);
  else
    std::copy_n(metrics.mask5x5[norm], 3, pMetrics);
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

Status RYXCV_CALL ryxiGetDistanceTransformMask_32f(int kerSize, NormCode norm, float* pMetrics) {
  return ryxcv::GetMetric(ryxcv::kFloats, kerSize, norm, pMetrics);
}
Status RYXCV_CALL ryxiGetDistanceTransformMask_32s(int kerSize, NormCode norm, std::int32_t* pMetrics) {
  return ryxcv::GetMetric(ryxcv::kIntegers, kerSize, norm, pMetrics);
}
Status RYXCV_CALL ryxiGetDistanceTransformMask(int maskType, float* pMetrics) {
  // The last digit is the norm, the rest the window: 52 means norm 2 in 5x5. A negative remainder,
  // as from -1, is refused below.
  const NormCode norm = maskType % 10;
  if (norm < 0 || norm > 2) return ErrBadArg;
  return ryxiGetDistanceTransformMask_32f(maskType / 10, norm, pMetrics);
}
