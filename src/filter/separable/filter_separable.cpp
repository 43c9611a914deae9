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
  DenormalExceptionMasked() : control_(GetMxcsr()) {
    if ((control_ & kMxcsrDenormalMask) == 0) LoadMxcsr(control_ | kMxcsrDenormalMask);
  }
  ~DenormalExceptionMasked() {
    if (((GetMxcsr() ^ control_) & (kMxcsrDenormalMask | kMxcsrDenormalSeen)) != 0) LoadMxcsr(control_);
  }
  DenormalExceptionMasked(const DenormalExceptionMasked&) = delete;
  DenormalExceptionMasked& operator=(const DenormalExceptionMasked&) = delete;

 private:
  std::uint32_t control_;
};

template <class Src, class Dst>
Status Filter(const RowOrders& rowOrders, const ColumnOrders& columnOrders, int channels, const Src* src, int srcStep,
              Dst* dst, int dstStep, ImageSize roiSize, BorderType borderType, const Src* borderValue,
              const FilterSeparableSpec* spec, std::uint8_t* buffer) {
  if (AnyNull(src, dst, buffer, spec)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  if (AnyNull(borderValue)) return ErrNullPtr;
  if (StepTooShort(srcStep, roiSize.width, channels * sizeof(Src))) return ErrStep;
  if (StepTooShort(dstStep, roiSize.width, channels * sizeof(Dst))) return ErrStep;
  if (StepSplitsElement(srcStep, sizeof(Src)) || StepSplitsElement(dstStep, sizeof(Dst))) return ErrStepMultiple;
  if (!BorderAccepted(borderType)) return ErrBorder;
  if (spec->kernelKind != kKernelKind<TapFor<Src>>) return ErrContextMismatch;

  const DenormalExceptionMasked masked;
  const Source<Src> source = {src, srcStep, roiSize, channels, Border(borderType), borderValue};
  const WorkArea work(buffer, *spec, roiSize.width, channels);
  const int length = roiSize.width * channels;
  if constexpr (std::is_same_v<Src, uint8_t>) {
    if (IntegerPassesServe(*spec)) {
      const IntegerRowPass rowPass(source, *spec, work);
      const IntegerColumnPass<Dst> columnPass(length, *spec, work, rowPass.bias());
      FilterThroughRing(source, spec->kernelHeight, rowPass, columnPass, dst, dstStep);
      return StatusOk;
    }
  }
  const FloatRowPass<Src> rowPass(source, *spec, work, rowOrders);
  const FloatColumnPass<Dst> columnPass(length, *spec, work, columnOrders);
  FilterThroughRing(source, spec->kernelHeight, rowPass, columnPass, dst, dstStep);
  return StatusOk;
}

template <class T>
const T* Pointer(const T& value) {
  return &value;
}
template <class T>
const T* Pointer(const T* const& values) {
  return values;
}

// What sets one filter apart from the others.
template <class SrcElement, class DstElement, int channels, const RowOrders& rowPass, const ColumnOrders& columnPass>
struct Driver {
  using Src = SrcElement;
  using Dst = DstElement;
  // One channel has its border value by value, more have theirs through a pointer.
  using BorderValue = std::conditional_t<channels == 1, Src, const Src*>;
  static constexpr int kChannels = channels;
  static constexpr const RowOrders& kRowOrders = rowPass;
  static constexpr const ColumnOrders& kColumnOrders = columnPass;
};

using FilterSeparableDriver_16s_C1 = Driver<int16_t, int16_t, 1, SeparableRowPass_16s_C1, SeparableColumnPass_16s>;
using FilterSeparableDriver_16s_C3 = Driver<int16_t, int16_t, 3, SeparableRowPass_16s_C3, SeparableColumnPass_16s>;
using FilterSeparableDriver_16s_C4 = Driver<int16_t, int16_t, 4, SeparableRowPass_16s_C4, SeparableColumnPass_16s>;
using FilterSeparableDriver_16u_C1 = Driver<uint16_t, uint16_t, 1, SeparableRowPass_16u_C1, SeparableColumnPass_16u>;
using FilterSeparableDriver_16u_C3 = Driver<uint16_t, uint16_t, 3, SeparableRowPass_16u_C3, SeparableColumnPass_16u>;
using FilterSeparableDriver_16u_C4 = Driver<uint16_t, uint16_t, 4, SeparableRowPass_16u_C4, SeparableColumnPass_16u>;
using FilterSeparableDriver_32f_C1 = Driver<float, float, 1, SeparableRowPass_32f_C1, SeparableColumnPass_32f>;
using FilterSeparableDriver_32f_C3 = Driver<float, float, 3, SeparableRowPass_32f_C3, SeparableColumnPass_32f>;
using FilterSeparableDriver_32f_C4 = Driver<float, float, 4, SeparableRowPass_32f_C4, SeparableColumnPass_32f>;
using FilterSeparableDriver_8u16s_C1 = Driver<uint8_t, int16_t, 1, SeparableRowPass_8u_C1, SeparableColumnPass_16s>;
using FilterSeparableDriver_8u16s_C3 = Driver<uint8_t, int16_t, 3, SeparableRowPass_8u_C3, SeparableColumnPass_16s>;
using FilterSeparableDriver_8u16s_C4 = Driver<uint8_t, int16_t, 4, SeparableRowPass_8u_C4, SeparableColumnPass_16s>;
using FilterSeparableDriver_8u_C1 = Driver<uint8_t, uint8_t, 1, SeparableRowPass_8u_C1, SeparableColumnPass_8u>;
using FilterSeparableDriver_8u_C3 = Driver<uint8_t, uint8_t, 3, SeparableRowPass_8u_C3, SeparableColumnPass_8u>;
using FilterSeparableDriver_8u_C4 = Driver<uint8_t, uint8_t, 4, SeparableRowPass_8u_C4, SeparableColumnPass_8u>;

}  // namespace

// Defines a filter under both its names.
#define FILTER(name, Driver)                                                                                          \
  Status RYXCV_CALL name##_L(const Driver::Src* src, int srcStep, Driver::Dst* dst, int dstStep, ImageSize roiSize,   \
                             BorderType borderType, Driver::BorderValue borderValue, const FilterSeparableSpec* spec, \
                             uint8_t* buffer) {                                                                       \
    return Filter(Driver::kRowOrders, Driver::kColumnOrders, Driver::kChannels, src, srcStep, dst, dstStep, roiSize,  \
                  borderType, Pointer<Driver::Src>(borderValue), spec, buffer);                                       \
  }                                                                                                                   \
  Status RYXCV_CALL name(const Driver::Src* src, int srcStep, Driver::Dst* dst, int dstStep, ImageSize roiSize,       \
                         BorderType borderType, Driver::BorderValue borderValue, const FilterSeparableSpec* spec,     \
                         uint8_t* buffer) {                                                                           \
    return name##_L(src, srcStep, dst, dstStep, roiSize, borderType, borderValue, spec, buffer);                      \
  }

FILTER(ryxiFilterSeparable_16s_C1R, FilterSeparableDriver_16s_C1)
FILTER(ryxiFilterSeparable_16s_C3R, FilterSeparableDriver_16s_C3)
FILTER(ryxiFilterSeparable_16s_C4R, FilterSeparableDriver_16s_C4)
FILTER(ryxiFilterSeparable_16u_C1R, FilterSeparableDriver_16u_C1)
FILTER(ryxiFilterSeparable_16u_C3R, FilterSeparableDriver_16u_C3)
FILTER(ryxiFilterSeparable_16u_C4R, FilterSeparableDriver_16u_C4)
FILTER(ryxiFilterSeparable_32f_C1R, FilterSeparableDriver_32f_C1)
FILTER(ryxiFilterSeparable_32f_C3R, FilterSeparableDriver_32f_C3)
FILTER(ryxiFilterSeparable_32f_C4R, FilterSeparableDriver_32f_C4)
FILTER(ryxiFilterSeparable_8u16s_C1R, FilterSeparableDriver_8u16s_C1)
FILTER(ryxiFilterSeparable_8u16s_C3R, FilterSeparableDriver_8u16s_C3)
FILTER(ryxiFilterSeparable_8u16s_C4R, FilterSeparableDriver_8u16s_C4)
FILTER(ryxiFilterSeparable_8u_C1R, FilterSeparableDriver_8u_C1)
FILTER(ryxiFilterSeparable_8u_C3R, FilterSeparableDriver_8u_C3)
FILTER(ryxiFilterSeparable_8u_C4R, FilterSeparableDriver_8u_C4)
