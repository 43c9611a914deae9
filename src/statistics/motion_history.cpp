// The motion history: when something last moved at each pixel.
#include "core/lanes.h"
#include "ryxcv/accumulate.h"
#include "statistics/update.h"

namespace ryxcv {
namespace {

template <class T>
Status UpdateMotionHistory(Plane<const T> silhouette, Plane<float> history, ImageSize size, float timestamp,
                           float duration) {
  if (const Status status = CheckPlanes(size, silhouette, history)) return status;
  if (duration < 0) return ErrOutOfRange;
  // With a timestamp of 10 and a duration of 3, the oldest time that is kept is 7.
  const __m128 now = _mm_set1_ps(timestamp), oldest = _mm_set1_ps(timestamp - duration);
  const auto update = [=](__m128 time, const T* moving) {
    // Clears times before `oldest` to 0: 6.5 becomes 0, while exactly 7 stays.
    const __m128 remembered = _mm_andnot_ps(_mm_cmplt_ps(time, oldest), time);
    // Movement wins over whatever was remembered. Any silhouette value other than 0 counts, also a
    // NaN, since this comparison is true for unordered operands.
    return _mm_blendv_ps(remembered, now, _mm_cmpneq_ps(LoadLanes(moving), _mm_setzero_ps()));
  };
  // The history is both input and output: each old time is passed to `update` and replaced by its
  // result.
  UpdateImage(update, size, history, silhouette);
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

#define MOTION_HISTORY(name, T)                                                                               \
  Status RYXCV_CALL name(const T* pSilhouette, int silhStep, float* pMHI, int mhiStep, ImageSize roiSize,     \
                         float timestamp, float mhiDuration) {                                                \
    return UpdateMotionHistory<T>({pSilhouette, silhStep}, {pMHI, mhiStep}, roiSize, timestamp, mhiDuration); \
  }
MOTION_HISTORY(ryxiUpdateMotionHistory_8u32f_C1IR, std::uint8_t)
MOTION_HISTORY(ryxiUpdateMotionHistory_16u32f_C1IR, std::uint16_t)
MOTION_HISTORY(ryxiUpdateMotionHistory_32f_C1IR, float)
