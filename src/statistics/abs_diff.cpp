// Absolute differences of two images, and of an image and a constant.
#include <cmath>
#include <type_traits>

#include "core/map.h"
#include "core/saturate.h"
#include "ryxcv/accumulate.h"
#include "statistics/update.h"

namespace ryxcv {
namespace {

// Takes |a - b| element by element, for two images or for an image and a constant. The exported
// functions wrap each pointer and its step in a Plane and hand over to AbsDiff or AbsDiffC. These
// return a nonzero status of CheckPlanes at once; otherwise, Map runs Distance over one row after
// another.
template <class T>
T Distance(T a, T b) {
  if constexpr (std::is_floating_point_v<T>) {
    return std::fabs(a - b);
  } else {
    // Taking the smaller from the larger keeps unsigned elements from wrapping: 3 and 250 give 250
    // - 3 = 247, where 3 - 250 cut to 8 bits would be 9.
    const T larger = a > b ? a : b, smaller = a < b ? a : b;  // std::max and std::min make slower vector code
    return larger - smaller;
  }
}

template <class T, int kChannels = 1>
Status AbsDiff(Plane<const T, kChannels> a, Plane<const T, kChannels> b, Plane<T, kChannels> result, ImageSize size) {
  if (const Status status = CheckPlanes(size, a, b, result)) return status;
  // Map counts elements, not pixels: three channels and a width of 5 make 15. The product is taken
  // in ptrdiff_t.
  for (std::ptrdiff_t y = 0; y < size.height; ++y)
    Map(a.Row(y), b.Row(y), result.Row(y), std::ptrdiff_t{kChannels} * size.width, Distance<T>);
  return StatusOk;
}

// Value is int for integer images.
template <class T, class Value>
Status AbsDiffC(Plane<const T> image, Plane<T> result, ImageSize size, Value value) {
  if (const Status status = CheckPlanes(size, image, result)) return status;
  // The constant becomes a T once per row, when the lambda is built, so that Distance gets two
  // operands of one type.
  for (std::ptrdiff_t y = 0; y < size.height; ++y)
    Map(image.Row(y), result.Row(y), size.width, [b = Saturate<T>(value)](T a) { return Distance(a, b); });
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

#define ABS_DIFF(name, T, channels)                                                                        \
  Status RYXCV_CALL name(const T* pSrc1, int src1Step, const T* pSrc2, int src2Step, T* pDst, int dstStep, \
                         ImageSize roiSize) {                                                              \
    return AbsDiff<T, channels>({pSrc1, src1Step}, {pSrc2, src2Step}, {pDst, dstStep}, roiSize);           \
  }
ABS_DIFF(ryxiAbsDiff_8u_C1R, std::uint8_t, 1)
ABS_DIFF(ryxiAbsDiff_8u_C3R, std::uint8_t, 3)
ABS_DIFF(ryxiAbsDiff_16u_C1R, std::uint16_t, 1)
ABS_DIFF(ryxiAbsDiff_32f_C1R, float, 1)

#define ABS_DIFF_C(name, T, Value)                                                                           \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize roiSize, Value value) { \
    return AbsDiffC<T>({pSrc, srcStep}, {pDst, dstStep}, roiSize, value);                                    \
  }
ABS_DIFF_C(ryxiAbsDiffC_8u_C1R, std::uint8_t, int)
ABS_DIFF_C(ryxiAbsDiffC_16u_C1R, std::uint16_t, int)
ABS_DIFF_C(ryxiAbsDiffC_32f_C1R, float, float)
