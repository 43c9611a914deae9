// Statistics of whole frames.
#include "ryxcv/statistics.h"

#include "workload.h"

// Times mean with deviation, norms, and the search for the extremes over one frame. The images are
// made in the set-up and merely read afterwards, so nothing has to be restored between runs and
// most closures need no `mutable`. Results go to locals that are dropped. Two overloads share the
// name `MeanStdDev`, and the signature of the library function passed in selects the one with or
// without a mask.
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
    // The mask is the lowest bit of the same random sequence that fills the image, so it selects
    // the pixels with odd values. It has one byte per pixel whatever `T` is, hence its step of
    // `kFrame.width`. Time is still divided by the whole frame, not by the selected half.
    return [=, image = Pixels<T>(), mask = Mask()] {
      double mean, deviation;
      function(image.data(), kFrame.width * sizeof(T), mask.data(), kFrame.width, kFrame, &mean, &deviation);
    };
  };
}

// The L1, L2 and Inf norms share this signature, so one template serves the three.
template <class T>
static auto Norm(Status(RYXCV_CALL* function)(const T*, int, const std::uint8_t*, int, ImageSize, double*)) {
  return [=] {
    return [=, image = Pixels<T>(), mask = Mask()] {
      double norm;
      function(image.data(), kFrame.width * sizeof(T), mask.data(), kFrame.width, kFrame, &norm);
    };
  };
}

// Without the least and the greatest element: they would end the search in the first row.
template <class T>
static auto MinMaxIndx(Status(RYXCV_CALL* function)(const T*, int, ImageSize, float*, float*, ImagePoint*,
                                                    ImagePoint*)) {
  return [=] {
    std::vector<T> image = Pixels<T>();
    // 0 becomes 1 and 255 becomes 254. No 8-bit pixel then holds a limit of its type, beyond which
    // a search need not look. The wider types get the same values.
    for (T& pixel : image) pixel = std::clamp<T>(pixel, 1, 254);
    // Copies the prepared image into the closure, since the local one ends with the set-up.
    return [=] {
      float minimum, maximum;
      ImagePoint first, second;
      function(image.data(), kFrame.width * sizeof(T), kFrame, &minimum, &maximum, &first, &second);
    };
  };
}

// The names ending in C1MR take a mask and those in C1R do not, which decides between the
// overloads above.
static const Workload kWorkloads[] = {
    {"meanstddev_8u", MeanStdDev(ryxiMean_StdDev_8u_C1R)},
    {"meanstddev_8u_mask", MeanStdDev(ryxiMean_StdDev_8u_C1MR)},
    {"meanstddev_16u", MeanStdDev(ryxiMean_StdDev_16u_C1R)},
    {"meanstddev_16u_mask", MeanStdDev(ryxiMean_StdDev_16u_C1MR)},
    {"meanstddev_32f", MeanStdDev(ryxiMean_StdDev_32f_C1R)},
    {"meanstddev_32f_mask", MeanStdDev(ryxiMean_StdDev_32f_C1MR)},
    {"norm_l2_8u_mask", Norm(ryxiNorm_L2_8u_C1MR)},
    {"norm_l2_16u_mask", Norm(ryxiNorm_L2_16u_C1MR)},
    {"norm_l2_32f_mask", Norm(ryxiNorm_L2_32f_C1MR)},
    {"norm_l1_32f_mask", Norm(ryxiNorm_L1_32f_C1MR)},
    {"norm_inf_32f_mask", Norm(ryxiNorm_Inf_32f_C1MR)},
    {"minmaxindx_8u", MinMaxIndx(ryxiMinMaxIndx_8u_C1R)},
    {"minmaxindx_16u", MinMaxIndx(ryxiMinMaxIndx_16u_C1R)},
    {"minmaxindx_32f", MinMaxIndx(ryxiMinMaxIndx_32f_C1R)},
};
