// Integral images, deviations under a moving rectangle, and classifier stages.
#include "ryxcv/haar.h"

#include "ryxcv/integral.h"
#include "workload.h"

// Images have the two more columns and rows of a tilted integral image. An upright one leaves the last ones alone.
template <class T>
struct Sums {
  // In bytes, and wider than the frame's own step: for 32-bit sums it is 4 * (kFrame.width + 2).
  static constexpr int kStep = (kFrame.width + 2) * static_cast<int>(sizeof(T));
  // Starts as zeros, which the deviations and the stage below read as they are, since nothing
  // fills their sums.
  std::vector<T> elements = std::vector<T>(std::size_t{kFrame.width + 2} * (kFrame.height + 2));
};

// Start collects whatever parameters follow the size, the starting values of the sums. There may
// be none, one or more.
template <class Src, class T, class... Start>
static auto Integral(Status(RYXCV_CALL* build)(const Src*, int, T*, int, ImageSize, Start...)) {
  return [=] {
    return [=, source = Pixels<Src>(), sums = Sums<T>()]() mutable {
      // Start{}... passes a zero for each of those parameters, so routines with different numbers
      // of them share this call.
      build(source.data(), kFrame.width * sizeof(Src), sums.elements.data(), sums.kStep, kFrame, Start{}...);
    };
  };
}

static const Workload kIntegrals[] = {
    {"integral_8u32s", Integral(ryxiIntegral_8u32s_C1R)},
    {"integral_8u32f", Integral(ryxiIntegral_8u32f_C1R)},
    {"integral_32f", Integral(ryxiIntegral_32f_C1R)},
    {"sqrintegral_8u32s64f",
     [] {
       // Written out because it fills two images, sums and squares, which the template above has
       // no room for.
       return [source = Pixels<std::uint8_t>(), sums = Sums<std::int32_t>(), squares = Sums<double>()]() mutable {
         ryxiSqrIntegral_8u32s64f_C1R(source.data(), kFrame.width, sums.elements.data(), sums.kStep,
                                      squares.elements.data(), squares.kStep, kFrame, 0, 0);
       };
     }},
    {"tilted_8u32s", Integral(ryxiTiltedIntegral_8u32s_C1R)},
    {"tilted_8u32f", Integral(ryxiTiltedIntegral_8u32f_C1R)},
};

template <class Sum>
static auto Deviations(Status(RYXCV_CALL* deviations)(const Sum*, int, const double*, int, float*, int, ImageSize,
                                                      ImageRect)) {
  return [=] {
    return [=, sums = Sums<Sum>(), squares = Sums<double>(), result = Pixels<float>()]() mutable {
      // With 24 fewer positions each way, the rectangle stays inside the sums: the last position,
      // kFrame.width - 25, plus 1 + 22 reaches column kFrame.width - 2.
      deviations(sums.elements.data(), sums.kStep, squares.elements.data(), squares.kStep, result.data(),
                 kFrame.width * sizeof(float), {kFrame.width - 24, kFrame.height - 24}, {1, 1, 22, 22});
    };
  };
}
static const Workload kDeviations[] = {{"rectstddev_32f", Deviations(ryxiRectStdDev_32f_C1R)},
                                       {"rectstddev_32s32f", Deviations(ryxiRectStdDev_32s32f_C1R)}};

// A stage of ten features with two rectangles each, which rejects nothing, on each `spacing`-th position.
constexpr int kRects = 20;
// A window of 24 pixels fits in width - 24 + 1 places, hence 23.
constexpr ImageSize kPositions = {kFrame.width - 23, kFrame.height - 23};
static auto Stage(int spacing) {
  return [=] {
    std::vector<ImageRect> rects;
    // Each round adds the two rectangles of one feature, all within a 24x24 window. The first
    // always ends at column 24, as i + (24 - i). The last round, i = 18, gives {18, 9, 6, 14} and
    // {19, 13, 2, 6}.
    for (int i = 0; i < kRects; i += 2) {
      rects.push_back({i, i / 2, 24 - i, 14});
      rects.push_back({i + 1, i / 2 + 4, 8 - i / 3, 6});
    }
    // Parentheses matter: this is ten counts of 2, where braces would make a vector of the two
    // numbers 10 and 2.
    const std::vector<int> counts(kRects / 2, 2);
    // The same ones serve as thresholds and as both outcomes of a feature. Whichever outcome is
    // picked, ten features add up to 10, above the stage's threshold of 0, so no position drops
    // out.
    const std::vector<float> weights(kRects, 1), values(counts.size(), 1);
    int size = 0;
    ryxiHaarClassifierGetSize(DataType32f, kPositions, counts.data(), 10, &size);
    std::vector<std::uint8_t> stage(size), mask(std::size_t{kPositions.width} * kPositions.height);
    ryxiHaarClassifierInit_32f(reinterpret_cast<HaarClassifierState*>(stage.data()), rects.data(), weights.data(),
                               values.data(), values.data(), values.data(), counts.data(), 10);
    // Counts through the whole mask without regard to rows, so with a spacing of 100 the marked
    // columns shift from row to row unless the width is a multiple of 100.
    for (std::size_t i = 0; i < mask.size(); i += spacing) mask[i] = 1;
    return [stage = std::move(stage), mask = std::move(mask), sums = Sums<float>(), norm = Pixels<float>()]() mutable {
      int positive = 0;
      ryxiApplyHaarClassifier_32f_C1R(sums.elements.data(), sums.kStep, norm.data(), kFrame.width * sizeof(float),
                                      mask.data(), kPositions.width, kPositions, &positive, 0,
                                      reinterpret_cast<const HaarClassifierState*>(stage.data()));
    };
  };
}
// Time for each candidate and rectangle.
constexpr double kCandidates = double{kPositions.width} * kPositions.height;
// The last number is the amount of work in one call: positions tried times 20 rectangles. The
// sparse stage tries one position in 100, so its count is divided likewise, which makes the two
// times comparable.
static const Workload kStages[] = {{"haar_32f_dense", Stage(1), kCandidates* kRects},
                                   {"haar_32f_sparse", Stage(100), kCandidates / 100 * kRects}};
