// The exported separable filters: their argument checks, and the list of passes that each one combines.
#include "core/check.h"
#include "core/processor.h"
#include "filter/separable/driver.h"
#include "filter/separable/float_passes.h"
#include "filter/separable/integer_passes.h"
#include "filter/separable/spec.h"
#include "filter/separable/work_area.h"

using namespace ryxcv;
using std::int16_t, std::uint16_t, std::uint8_t;

namespace {

// Masks the denormal exception of the SSE unit while a filter works, since a caller may have enabled it. If the filter
// meets a denormal, all exception flags are set back as well.
class DenormalExceptionMasked {
 public:
  // The register is kept whole, so that the destructor can compare it and put back what the caller
  // had. Loading it with just one more bit set leaves the rest, such as the rounding mode, as it
  // was.
  DenormalExceptionMasked() : control_(GetMxcsr()) {
    if ((control_ & kMxcsrDenormalMask) == 0) LoadMxcsr(control_ | kMxcsrDenormalMask);
  }
  // The exclusive or leaves the bits that have changed since construction. If the constructor set
  // the mask, that is such a change, so the register is restored and flags raised meanwhile, such
  // as inexact, are lost. If the mask was set before and the denormal flag is not new, nothing is
  // loaded and the other flags stay raised.
  ~DenormalExceptionMasked() {
    if (((GetMxcsr() ^ control_) & (kMxcsrDenormalMask | kMxcsrDenormalSeen)) != 0) LoadMxcsr(control_);
  }
  // A copy would load the saved register a second time, at the end of its own life.
  DenormalExceptionMasked(const DenormalExceptionMasked&) = delete;
  DenormalExceptionMasked& operator=(const DenormalExceptionMasked&) = delete;

 private:
  std::uint32_t control_;
};

// The first check that fails decides the status, so their order is part of the behaviour.
// `kernels` serves the float row pass alone; the float column pass picks its kernels by `Dst`.
template <class Src, class Dst>
Status Filter(const PassKernels<float>& kernels, int channels, const Src* src, int srcStep, Dst* dst, int dstStep,
              ImageSize roiSize, BorderType borderType, const Src* borderValue, const FilterSeparableSpec* spec,
              std::uint8_t* buffer) {
  if (AnyNull(src, dst, buffer, spec)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  // Tested after the size, so an empty image with a null border value gives ErrSize. The pointer
  // is required for every border type, not just for a constant border.
  if (AnyNull(borderValue)) return ErrNullPtr;
  // Pixel sizes can differ: with three channels from 8u to 16s, a source pixel takes 3 bytes and a
  // result pixel 6.
  if (StepTooShort(srcStep, roiSize.width, channels * sizeof(Src))) return ErrStep;
  if (StepTooShort(dstStep, roiSize.width, channels * sizeof(Dst))) return ErrStep;
  if (StepSplitsElement(srcStep, sizeof(Src)) || StepSplitsElement(dstStep, sizeof(Dst))) return ErrStepMultiple;
  if (!BorderAccepted(borderType)) return ErrBorder;
  // The passes read the kernels as arrays of a fixed tap type, so a spec of another kind has to be
  // turned down before they take pointers into it.
  if (spec->kernelKind != kKernelKind<TapFor<Src>>) return ErrContextMismatch;

  // Stands ahead of the passes because their constructors already compute with floats. It is
  // destroyed after them on either return.
  const DenormalExceptionMasked masked;
  // The passes keep references to `source` and `work`, so both must outlive them.
  const Source<Src> source = {src, srcStep, roiSize, channels, Border(borderType), borderValue};
  const WorkArea work(buffer, *spec, roiSize.width, channels);
  const int length = roiSize.width * channels;
  if constexpr (std::is_same_v<Src, uint8_t>) {
    // Taps 1 2 1 both ways with divisor 4 qualify: 4 is a power of two, the row magnitudes add up
    // to 4, and 255 * 4 * 4 = 4080 is below 2^24. With divisor 3 the float passes below take over.
    if (IntegerPassesServe(*spec)) {
      const IntegerRowPass rowPass(source, *spec, work);
      // The column pass needs the bias to cancel it. Without negative row taps it is 32768, so
      // column taps 1 2 1 call for adding 4 * 32768 = 131072 to each sum.
      const IntegerColumnPass<Dst> columnPass(length, *spec, work, rowPass.bias());
      FilterThroughRing(source, spec->kernelHeight, rowPass, columnPass, dst, dstStep);
      return StatusOk;
    }
  }
  const FloatRowPass<Src> rowPass(source, *spec, work, kernels);
  const FloatColumnPass<Dst> columnPass(length, *spec, work);
  FilterThroughRing(source, spec->kernelHeight, rowPass, columnPass, dst, dstStep);
  return StatusOk;
}

}  // namespace

// Defines a filter under both its names. `Value` is the type of the border value that it takes, and `address` where the
// value lies.
#define FILTER(name, Src, Dst, channels, Value, address, pass)                                                   \
  Status RYXCV_CALL name##_L(const Src* pSrc, int srcStep, Dst* pDst, int dstStep, ImageSize roiSize,            \
                             BorderType borderType, Value borderValue, const FilterSeparableSpec* pSpec,         \
                             uint8_t* pBuffer) {                                                                 \
    return Filter(SeparableRowPass_##pass, channels, pSrc, srcStep, pDst, dstStep, roiSize, borderType, address, \
                  pSpec, pBuffer);                                                                               \
  }                                                                                                              \
  Status RYXCV_CALL name(const Src* pSrc, int srcStep, Dst* pDst, int dstStep, ImageSize roiSize,                \
                         BorderType borderType, Value borderValue, const FilterSeparableSpec* pSpec,             \
                         uint8_t* pBuffer) {                                                                     \
    return name##_L(pSrc, srcStep, pDst, dstStep, roiSize, borderType, borderValue, pSpec, pBuffer);             \
  }

// One channel takes its border value by value, and the address of that parameter holds until the
// call returns; more channels take a pointer to one value each. The row pass depends on the source
// type alone, so 8u and 8u16s name the same one.
FILTER(ryxiFilterSeparable_16s_C1R, int16_t, int16_t, 1, int16_t, &borderValue, 16s_C1)
FILTER(ryxiFilterSeparable_16s_C3R, int16_t, int16_t, 3, const int16_t*, borderValue, 16s_C3)
FILTER(ryxiFilterSeparable_16s_C4R, int16_t, int16_t, 4, const int16_t*, borderValue, C4)
FILTER(ryxiFilterSeparable_16u_C1R, uint16_t, uint16_t, 1, uint16_t, &borderValue, 16u_C1)
FILTER(ryxiFilterSeparable_16u_C3R, uint16_t, uint16_t, 3, const uint16_t*, borderValue, C3)
FILTER(ryxiFilterSeparable_16u_C4R, uint16_t, uint16_t, 4, const uint16_t*, borderValue, C4)
FILTER(ryxiFilterSeparable_32f_C1R, float, float, 1, float, &borderValue, 32f_C1)
FILTER(ryxiFilterSeparable_32f_C3R, float, float, 3, const float*, borderValue, C3)
FILTER(ryxiFilterSeparable_32f_C4R, float, float, 4, const float*, borderValue, C4)
FILTER(ryxiFilterSeparable_8u16s_C1R, uint8_t, int16_t, 1, uint8_t, &borderValue, 8u_C1)
FILTER(ryxiFilterSeparable_8u16s_C3R, uint8_t, int16_t, 3, const uint8_t*, borderValue, 8u_C3)
FILTER(ryxiFilterSeparable_8u16s_C4R, uint8_t, int16_t, 4, const uint8_t*, borderValue, 8u_C4)
FILTER(ryxiFilterSeparable_8u_C1R, uint8_t, uint8_t, 1, uint8_t, &borderValue, 8u_C1)
FILTER(ryxiFilterSeparable_8u_C3R, uint8_t, uint8_t, 3, const uint8_t*, borderValue, 8u_C3)
FILTER(ryxiFilterSeparable_8u_C4R, uint8_t, uint8_t, 4, const uint8_t*, borderValue, 8u_C4)
