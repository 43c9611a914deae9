// Copies between the pixels of an image.
#include "ryxcv/copy_subpix.h"

#include "workload.h"

// Copies an image displaced by 0.3 and 0.6 of a pixel, for three element types. The copied size is
// one less than the frame both ways, so each pixel still has a right and a lower neighbour in the
// source.
template <class T>
static auto Copy(Status(RYXCV_CALL* copy)(const T*, int, T*, int, ImageSize, float, float)) {
  return [=] {
    const int step = kFrame.width * static_cast<int>(sizeof(T));
    return [=, source = Pixels<T>(), result = Pixels<T>()]() mutable {
      copy(source.data(), step, result.data(), step, {kFrame.width - 1, kFrame.height - 1}, 0.3f, 0.6f);
    };
  };
}

static const Workload kWorkloads[] = {
    {"copy_subpix_8u", Copy(ryxiCopySubpix_8u_C1R)},
    {"copy_subpix_16u", Copy(ryxiCopySubpix_16u_C1R)},
    {"copy_subpix_32f", Copy(ryxiCopySubpix_32f_C1R)},
};
