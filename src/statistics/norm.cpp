// Norms of images and of differences. One pass adds up or compares the magnitudes; what remains is a root or a
// quotient.
#include <bit>
#include <cmath>
#include <limits>

#include "ryxcv/statistics.h"
#include "statistics/norm_sums.h"

namespace ryxcv {
namespace {

// Flattened, so that the compiler sees which parts are not used, and leaves them out.
template <NormCode kCode, NormOf kOf, class T, int kStored>
[[gnu::flatten]] Status Norm(const PixelRegion<T, kStored, true, kOf == NormOf::Image ? 1 : 2>& region, double* pNorm) {
  // The result pointer is not part of the region, so it is checked here and not by region.Check.
  if (AnyNull(pNorm)) return ErrNullPtr;
  // On a failed check, *pNorm is left as it was.
  if (const Status status = region.Check(kOf == NormOf::Image)) return status;
  NormParts parts;
  // kCode is a constant, so just one of these three kernels is compiled into each instance. This
  // one is not told kOf, and a difference and a relative norm have the same region type, so it
  // cannot tell them apart; for a difference, the reference is simply not read below.
  if constexpr (kCode == NormCodeInf) parts = NormKernelInf(region);
  if constexpr (kCode == NormCodeL1) parts = NormKernelL1<kOf>(region);
  if constexpr (kCode == NormCodeL2) parts = NormKernelL2<kOf>(region);

  // For L2 this is still the sum before the root, which is taken at the very end.
  double norm = parts.value;
  // Only a relative norm divides, so the other kinds ignore the reference. A value of 5 over 0
  // gives +infinity, and 0 over 0 gives a NaN. No root is needed for L2 here, since it would
  // change neither of them.
  if (kOf == NormOf::Relative && parts.reference == 0) {
    constexpr double kInfinity = std::numeric_limits<double>::infinity();
    // Written as bits because the sign bit is set, which the usual quiet NaN of numeric_limits
    // does not have. Callers that compare the bytes of results would see the difference.
    const double undefined = std::bit_cast<double>(0xFFF8000000000000);  // what the processor gives for 0 / 0
    *pNorm = norm == 0 ? undefined : norm > 0 ? kInfinity : -kInfinity;
    // A warning and not an error: the result has been stored, and callers may read it.
    return WarnDivByZero;
  }
  // Dividing before the root saves a second root. For L2, a value of 36 and a reference of 144
  // give 0.25, whose root 0.5 is the same as 6 / 12. For Inf and L1 the quotient is already the
  // result.
  if (kOf == NormOf::Relative) norm /= parts.reference;
  *pNorm = kCode == NormCodeL2 ? std::sqrt(norm) : norm;
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// The code is pasted onto NormCode, so the argument must be Inf, L1 or L2. The number of sources
// in the first braces must fit NormOf: one for an image, two for the other kinds. All norms in
// these macros take a mask.
#define NORM_C1MR(name, code, T)                                                                                 \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, const std::uint8_t* pMask, int maskStep, ImageSize roiSize, \
                         double* pNorm) {                                                                        \
    return Norm<NormCode##code, NormOf::Image, T, 1>({{pSrc}, {srcStep}, pMask, maskStep, roiSize}, pNorm);      \
  }
// Three stored channels, of which coi selects the one to measure. The result is a single number,
// not one for each channel.
#define NORM_C3CMR(name, code, T)                                                                                \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, const std::uint8_t* pMask, int maskStep, ImageSize roiSize, \
                         int coi, double* pNorm) {                                                               \
    return Norm<NormCode##code, NormOf::Image, T, 3>({{pSrc}, {srcStep}, pMask, maskStep, roiSize, coi}, pNorm); \
  }
// `kind` is Difference or Relative. Both take the same arguments and differ only in whether Norm
// divides by the reference. Each source has its own step, and the two lists must keep the same
// order.
#define NORM_OF_TWO_C1MR(name, kind, code, T)                                                                         \
  Status RYXCV_CALL name(const T* pSrc1, int src1Step, const T* pSrc2, int src2Step, const std::uint8_t* pMask,       \
                         int maskStep, ImageSize roiSize, double* pNorm) {                                            \
    return Norm<NormCode##code, NormOf::kind, T, 1>({{pSrc1, pSrc2}, {src1Step, src2Step}, pMask, maskStep, roiSize}, \
                                                    pNorm);                                                           \
  }
// The same for one channel of three. Both sources share coi and the mask, so the same channel and
// the same pixels are compared in each.
#define NORM_OF_TWO_C3CMR(name, kind, code, T)                                                                  \
  Status RYXCV_CALL name(const T* pSrc1, int src1Step, const T* pSrc2, int src2Step, const std::uint8_t* pMask, \
                         int maskStep, ImageSize roiSize, int coi, double* pNorm) {                             \
    return Norm<NormCode##code, NormOf::kind, T, 3>(                                                            \
        {{pSrc1, pSrc2}, {src1Step, src2Step}, pMask, maskStep, roiSize, coi}, pNorm);                          \
  }

// The names follow a grid: three kinds of norm, three codes, three element types and two layouts,
// which makes 54 functions. The name and the macro arguments are written separately, so a new line
// must have them agree by hand; the compiler does not notice if L1 in a name is paired with L2.
NORM_C1MR(ryxiNorm_Inf_8u_C1MR, Inf, std::uint8_t)
NORM_C1MR(ryxiNorm_Inf_16u_C1MR, Inf, std::uint16_t)
NORM_C1MR(ryxiNorm_Inf_32f_C1MR, Inf, float)
NORM_C3CMR(ryxiNorm_Inf_8u_C3CMR, Inf, std::uint8_t)
NORM_C3CMR(ryxiNorm_Inf_16u_C3CMR, Inf, std::uint16_t)
NORM_C3CMR(ryxiNorm_Inf_32f_C3CMR, Inf, float)
NORM_C1MR(ryxiNorm_L1_8u_C1MR, L1, std::uint8_t)
NORM_C1MR(ryxiNorm_L1_16u_C1MR, L1, std::uint16_t)
NORM_C1MR(ryxiNorm_L1_32f_C1MR, L1, float)
NORM_C3CMR(ryxiNorm_L1_8u_C3CMR, L1, std::uint8_t)
NORM_C3CMR(ryxiNorm_L1_16u_C3CMR, L1, std::uint16_t)
NORM_C3CMR(ryxiNorm_L1_32f_C3CMR, L1, float)
NORM_C1MR(ryxiNorm_L2_8u_C1MR, L2, std::uint8_t)
NORM_C1MR(ryxiNorm_L2_16u_C1MR, L2, std::uint16_t)
NORM_C1MR(ryxiNorm_L2_32f_C1MR, L2, float)
NORM_C3CMR(ryxiNorm_L2_8u_C3CMR, L2, std::uint8_t)
NORM_C3CMR(ryxiNorm_L2_16u_C3CMR, L2, std::uint16_t)
NORM_C3CMR(ryxiNorm_L2_32f_C3CMR, L2, float)

NORM_OF_TWO_C1MR(ryxiNormDiff_Inf_8u_C1MR, Difference, Inf, std::uint8_t)
NORM_OF_TWO_C1MR(ryxiNormDiff_Inf_16u_C1MR, Difference, Inf, std::uint16_t)
NORM_OF_TWO_C1MR(ryxiNormDiff_Inf_32f_C1MR, Difference, Inf, float)
NORM_OF_TWO_C3CMR(ryxiNormDiff_Inf_8u_C3CMR, Difference, Inf, std::uint8_t)
NORM_OF_TWO_C3CMR(ryxiNormDiff_Inf_16u_C3CMR, Difference, Inf, std::uint16_t)
NORM_OF_TWO_C3CMR(ryxiNormDiff_Inf_32f_C3CMR, Difference, Inf, float)
NORM_OF_TWO_C1MR(ryxiNormDiff_L1_8u_C1MR, Difference, L1, std::uint8_t)
NORM_OF_TWO_C1MR(ryxiNormDiff_L1_16u_C1MR, Difference, L1, std::uint16_t)
NORM_OF_TWO_C1MR(ryxiNormDiff_L1_32f_C1MR, Difference, L1, float)
NORM_OF_TWO_C3CMR(ryxiNormDiff_L1_8u_C3CMR, Difference, L1, std::uint8_t)
NORM_OF_TWO_C3CMR(ryxiNormDiff_L1_16u_C3CMR, Difference, L1, std::uint16_t)
NORM_OF_TWO_C3CMR(ryxiNormDiff_L1_32f_C3CMR, Difference, L1, float)
NORM_OF_TWO_C1MR(ryxiNormDiff_L2_8u_C1MR, Difference, L2, std::uint8_t)
NORM_OF_TWO_C1MR(ryxiNormDiff_L2_16u_C1MR, Difference, L2, std::uint16_t)
NORM_OF_TWO_C1MR(ryxiNormDiff_L2_32f_C1MR, Difference, L2, float)
NORM_OF_TWO_C3CMR(ryxiNormDiff_L2_8u_C3CMR, Difference, L2, std::uint8_t)
NORM_OF_TWO_C3CMR(ryxiNormDiff_L2_16u_C3CMR, Difference, L2, std::uint16_t)
NORM_OF_TWO_C3CMR(ryxiNormDiff_L2_32f_C3CMR, Difference, L2, float)

NORM_OF_TWO_C1MR(ryxiNormRel_Inf_8u_C1MR, Relative, Inf, std::uint8_t)
NORM_OF_TWO_C1MR(ryxiNormRel_Inf_16u_C1MR, Relative, Inf, std::uint16_t)
NORM_OF_TWO_C1MR(ryxiNormRel_Inf_32f_C1MR, Relative, Inf, float)
NORM_OF_TWO_C3CMR(ryxiNormRel_Inf_8u_C3CMR, Relative, Inf, std::uint8_t)
NORM_OF_TWO_C3CMR(ryxiNormRel_Inf_16u_C3CMR, Relative, Inf, std::uint16_t)
NORM_OF_TWO_C3CMR(ryxiNormRel_Inf_32f_C3CMR, Relative, Inf, float)
NORM_OF_TWO_C1MR(ryxiNormRel_L1_8u_C1MR, Relative, L1, std::uint8_t)
NORM_OF_TWO_C1MR(ryxiNormRel_L1_16u_C1MR, Relative, L1, std::uint16_t)
NORM_OF_TWO_C1MR(ryxiNormRel_L1_32f_C1MR, Relative, L1, float)
NORM_OF_TWO_C3CMR(ryxiNormRel_L1_8u_C3CMR, Relative, L1, std::uint8_t)
NORM_OF_TWO_C3CMR(ryxiNormRel_L1_16u_C3CMR, Relative, L1, std::uint16_t)
NORM_OF_TWO_C3CMR(ryxiNormRel_L1_32f_C3CMR, Relative, L1, float)
NORM_OF_TWO_C1MR(ryxiNormRel_L2_8u_C1MR, Relative, L2, std::uint8_t)
NORM_OF_TWO_C1MR(ryxiNormRel_L2_16u_C1MR, Relative, L2, std::uint16_t)
NORM_OF_TWO_C1MR(ryxiNormRel_L2_32f_C1MR, Relative, L2, float)
NORM_OF_TWO_C3CMR(ryxiNormRel_L2_8u_C3CMR, Relative, L2, std::uint8_t)
NORM_OF_TWO_C3CMR(ryxiNormRel_L2_16u_C3CMR, Relative, L2, std::uint16_t)
NORM_OF_TWO_C3CMR(ryxiNormRel_L2_32f_C3CMR, Relative, L2, float)
