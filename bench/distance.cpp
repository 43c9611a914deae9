// Distance transforms.
#include "ryxcv/distance.h"

#include "workload.h"

// Zero in the dark spots of a texture.
static std::vector<std::uint8_t> Spots() {
  std::vector<std::uint8_t> image = Texture();
  // Values of 60 and below become zero, the targets from which distances are measured; brighter
  // pixels keep their value, since being nonzero is enough.
  for (std::uint8_t& pixel : image) pixel = pixel <= 60 ? 0 : pixel;
  return image;
}

// Zero outside two discs.
static std::vector<std::uint8_t> Discs() {
  std::vector<std::uint8_t> image;
  for (int y = 0; y < kFrame.height; ++y)
    for (int x = 0; x < kFrame.width; ++x) {
      // Compares squares, which needs no root and keeps to integers. The rim belongs to the disc:
      // (600, 800) gives 90000 <= 90000, while (600, 801) gives 90601 and is outside.
      const auto isNear = [=](int centreX, int centreY, int radius) {
        return (x - centreX) * (x - centreX) + (y - centreY) * (y - centreY) <= radius * radius;
      };
      // Pushed row by row, so the image has no padding and its step is kFrame.width. The discs do
      // not touch: their centres are about 806 apart and their radii add up to 550.
      image.push_back(isNear(600, 500, 300) || isNear(1400, 600, 250) ? 255 : 0);
    }
  return image;
}

// Metric is deduced from both functions, so a transform can only be paired with a getter of the
// same weight type: in the table, 32s for integer results and 32f for float ones.
template <class T, class Metric>
static auto Chamfer(Status(RYXCV_CALL* transform)(const std::uint8_t*, int, T*, int, ImageSize, const Metric*),
                    Status(RYXCV_CALL* getMetric)(int, NormCode, Metric*), int kerSize) {
  return [=] {
    // A 3x3 mask needs two weights, for straight and diagonal steps, and a 5x5 mask a third for
    // knight's moves, so three entries hold either.
    std::vector<Metric> metric(3);
    getMetric(kerSize, NormCodeL2, metric.data());
    return [=, source = Spots(), result = Pixels<T>()]() mutable {
      transform(source.data(), kFrame.width, result.data(), kFrame.width * sizeof(T), kFrame, metric.data());
    };
  };
}

// Takes the function that makes the image, not the image, so that it is built only during set-up
// and one transform can run on both scattered spots and large areas.
static auto True(std::vector<std::uint8_t> (*image)()) {
  return [=] {
    int size = 0;
    ryxiTrueDistanceTransformGetBufferSize_8u32f_C1R(kFrame, &size);
    return [source = image(), result = Pixels<float>(), buffer = std::vector<std::uint8_t>(size)]() mutable {
      ryxiTrueDistanceTransform_8u32f_C1R(source.data(), kFrame.width, result.data(), kFrame.width * sizeof(float),
                                          kFrame, buffer.data());
    };
  };
}

static auto March() {
  return [] {
    int size = 0;
    ryxiFastMarchingGetBufferSize_8u32f_C1R(kFrame, &size);
    return [=, source = Discs(), result = Pixels<float>(), buffer = std::vector<std::uint8_t>(size)]() mutable {
      ryxiFastMarching_8u32f_C1R(source.data(), kFrame.width, result.data(), kFrame.width * sizeof(float), kFrame, 0,
                                 buffer.data());
    };
  };
}

static const Workload kWorkloads[] = {
    {"distance_3x3_8u", Chamfer(ryxiDistanceTransform_3x3_8u_C1R, ryxiGetDistanceTransformMask_32s, 3)},
    {"distance_3x3_8u32f", Chamfer(ryxiDistanceTransform_3x3_8u32f_C1R, ryxiGetDistanceTransformMask_32f, 3)},
    {"distance_5x5_8u16u", Chamfer(ryxiDistanceTransform_5x5_8u16u_C1R, ryxiGetDistanceTransformMask_32s, 5)},
    {"distance_5x5_8u32f", Chamfer(ryxiDistanceTransform_5x5_8u32f_C1R, ryxiGetDistanceTransformMask_32f, 5)},
    {"distance_true_8u32f", True(Spots)},
    {"distance_true_discs", True(Discs)},
    {"fastmarching_discs", March()},
};
