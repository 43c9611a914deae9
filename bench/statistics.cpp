// Statistics of whole frames.
#include "ryxcv/statistics.h"

#include "workload.h"

// A mask that selects about half of the pixels.
static std::vector<std::uint8_t> Mask() {
  std::vector<std::uint8_t> mask = Pixels<std::uint8_t>();
  for (std::uint8_t& pixel : mask) pixel &= 1;
  return mask;
}

template <class T>
static auto MeanStdDev(Status(RYXCV_CALL* function)(const T*, int, ImageSize, double*, double*)) {
  return [=] {
    return [=, image = Pixels<T>()] {
      double mean, deviation;
      function(image.data(), kFrame.width * sizeof(T), kFrame, &mean, &deviation);
    };
  };
}
template <class T>
static auto MeanStdDev(Status(RYXCV_CALL* function)(const T*, int, const std::uint8_t*, int, ImageSize, double*,
                                                    double*)) {
  return [=] {
    return [=, image = Pixels<T>(), mask = Mask()] {
      double mean, deviation;
      function(image.data(), kFrame.width * sizeof(T), mask.data(), kFrame.width, kFrame, &mean, &deviation);
    };
  };
}

static const Workload kWorkloads[] = {
    {"meanstddev_8u", MeanStdDev(ryxiMean_StdDev_8u_C1R)},
    {"meanstddev_8u_mask", MeanStdDev(ryxiMean_StdDev_8u_C1MR)},
    {"meanstddev_16u", MeanStdDev(ryxiMean_StdDev_16u_C1R)},
    {"meanstddev_16u_mask", MeanStdDev(ryxiMean_StdDev_16u_C1MR)},
};
