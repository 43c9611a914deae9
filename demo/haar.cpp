#include <algorithm>
#include <cstdlib>

#include "page.h"

namespace {

// A square whose sides are upright, or turned by 45 degrees. Use gets each of its pixels, with how far it lies across
// and along from the middle.
template <class Use>
void ForSquare(Picture& picture, ImagePoint middle, int radius, bool turned, Use use) {
  for (int y = std::max(0, middle.y - 2 * radius); y < std::min(picture.size.height, middle.y + 2 * radius); ++y)
    for (int x = std::max(0, middle.x - 2 * radius); x < std::min(picture.size.width, middle.x + 2 * radius); ++x) {
      const int dx = x - middle.x, dy = y - middle.y;
      const int across = turned ? (dx + dy) * 5 / 7 : dx, along = turned ? (dx - dy) * 5 / 7 : dy;
      if (std::max(across, along) < radius && std::min(across, along) >= -radius)
        use(&picture.pixels[(std::size_t(y) * picture.size.width + x) * picture.channels], across, along);
    }
}

// The integral images of a gray picture, with `margin` columns and rows more than it has.
struct IntegralImages {
  int columns;
  std::vector<std::int32_t> sums;
  std::vector<double> squares;

  template <class Build>
  IntegralImages(const Picture& gray, int margin, Build build)
      : columns(gray.size.width + margin),
        sums(std::size_t(columns) * (gray.size.height + margin)),
        squares(sums.size()) {
    Must(build(gray.pixels.data(), gray.step(), sums.data(), sumStep(), squares.data(), squareStep(), gray.size, 0, 0));
  }
  int sumStep() const { return columns * static_cast<int>(sizeof(std::int32_t)); }
  int squareStep() const { return columns * static_cast<int>(sizeof(double)); }
};

// Features of two rectangles: dark pixels less bright ones. A stage keeps the positions where all of them are below
// their thresholds. These are negative, so that flat areas, where sum and contrast are 0, are not kept.
struct Feature {
  ImageRect bright, dark;
  float darkWeight, threshold;
};
std::vector<std::uint8_t> Stage(const std::vector<Feature>& features, bool turned) {
  std::vector<ImageRect> rects;
  std::vector<float> weights, thresholds;
  for (const Feature& feature : features) {
    rects.insert(rects.end(), {feature.bright, feature.dark});
    weights.insert(weights.end(), {-1, feature.darkWeight});
    thresholds.push_back(feature.threshold);
  }
  const int length = static_cast<int>(features.size());
  const std::vector<int> counts(length, 2);
  const std::vector<float> found(length, 1), missed(length, 0);
  int bytes;
  Must(ryxiHaarClassifierGetSize(DataType32f, {1, 1}, counts.data(), length, &bytes));
  std::vector<std::uint8_t> stage(bytes);
  const auto init = turned ? ryxiTiltedHaarClassifierInit_32f : ryxiHaarClassifierInit_32f;
  Must(init(reinterpret_cast<HaarClassifierState*>(stage.data()), rects.data(), weights.data(), thresholds.data(),
            found.data(), missed.data(), counts.data(), length));
  return stage;
}

const HaarClassifierState* State(const std::vector<std::uint8_t>& stage) {
  return reinterpret_cast<const HaarClassifierState*>(stage.data());
}

// The middles of the dark bars between bright ones.
std::vector<ImagePoint> FindBars(const IntegralImages& upright, const IntegralImages& tilted, ImageSize picture,
                                 bool turned) {
  // The window and its thirds. Sides count pixels, or the diagonal steps of a turned window, which hold two each.
  const ImageRect window = turned ? ImageRect{11, 0, 12, 12} : ImageRect{0, 0, 18, 18};
  const auto third = [=](int i) { return turned ? ImageRect{11 + 4 * i, 4 * i, 4, 12} : ImageRect{6 * i, 0, 6, 18}; };
  const float pixels = turned ? 2 * 12 * 12 : 18 * 18;
  // The first stage takes the whole less three times its middle. The second looks at both sides on their own.
  const std::vector<Feature> cascade[] = {
      {{window, third(1), 3, -pixels}},
      {{third(0), third(1), 1, -0.5f * pixels}, {third(2), third(1), 1, -0.5f * pixels}},
  };

  ImageSize size;
  Must(ryxiGetHaarClassifierSize_32f(State(Stage(cascade[0], turned)), &size));
  const ImageSize positions = {picture.width + 1 - size.width, picture.height + 1 - size.height};
  const int normStep = positions.width * static_cast<int>(sizeof(float));
  std::vector<float> norm(std::size_t(positions.width) * positions.height);
  std::vector<std::uint8_t> mask(norm.size(), 1);
  if (turned) {
    // A tilted window at (0, 0) hangs from column 12 of row 1.
    const int corner = tilted.columns + 12;
    Must(ryxiTiltedRectStdDev_32s32f_C1R(&tilted.sums[corner], tilted.sumStep(), &tilted.squares[corner],
                                         tilted.squareStep(), norm.data(), normStep, positions, {0, 0, 12, 12}));
  } else {
    Must(ryxiRectStdDev_32s32f_C1R(upright.sums.data(), upright.sumStep(), upright.squares.data(), upright.squareStep(),
                                   norm.data(), normStep, positions, window));
  }
  // The noise of a flat area is no bar.
  for (float& contrast : norm) contrast = std::max(contrast, 12.0f);
  for (const std::vector<Feature>& features : cascade) {
    int left;
    Must(ryxiApplyMixedHaarClassifier_32s32f_C1R(upright.sums.data(), upright.sumStep(), tilted.sums.data(),
                                                 tilted.sumStep(), norm.data(), normStep, mask.data(), positions.width,
                                                 positions, &left, static_cast<float>(features.size()),
                                                 State(Stage(features, turned))));
  }

  // Each bar is found at several neighbouring positions; their mean is its place.
  struct Bar {
    ImagePoint first, sum;
    int count;
  };
  std::vector<Bar> bars;
  for (int y = 0; y < positions.height; ++y)
    for (int x = 0; x < positions.width; ++x) {
      if (mask[std::size_t(y) * positions.width + x] == 0) continue;
      auto bar = std::find_if(bars.begin(), bars.end(), [=](const Bar& known) {
        return std::max(std::abs(x - known.first.x), std::abs(y - known.first.y)) < size.width;
      });
      if (bar == bars.end()) bar = bars.insert(bar, {{x, y}, {0, 0}, 0});
      *bar = {bar->first, {bar->sum.x + x, bar->sum.y + y}, bar->count + 1};
    }
  std::vector<ImagePoint> middles;
  for (const Bar& bar : bars)
    middles.push_back({bar.sum.x / bar.count + size.width / 2, bar.sum.y / bar.count + size.height / 2});
  return middles;
}

}  // namespace

void ShowHaar(const Picture& colour, Page& page) {
  Picture gray = Gray(colour);
  const int side = 9;
  const IntegralImages whole(gray, 1, ryxiSqrIntegral_8u32s64f_C1R);
  Picture contrast({gray.size.width + 1 - side, gray.size.height + 1 - side}, 1);
  std::vector<float> deviations(contrast.pixels.size());
  Must(ryxiRectStdDev_32s32f_C1R(whole.sums.data(), whole.sumStep(), whole.squares.data(), whole.squareStep(),
                                 deviations.data(), contrast.size.width * static_cast<int>(sizeof(float)),
                                 contrast.size, {0, 0, side, side}));
  std::transform(deviations.begin(), deviations.end(), contrast.pixels.begin(),
                 [](float deviation) { return static_cast<std::uint8_t>(std::min(3 * deviation, 255.0f)); });
  page.Add("Local contrast: the deviation of 9x9 pixels", "ryxiRectStdDev_32s32f_C1R", contrast);

  // Hides bars in the picture and finds them again.
  for (int i = 1; i < 8; ++i)
    ForSquare(gray, {gray.size.width * i / 8, gray.size.height * (1 + i * 3 % 7) / 9}, 9, i % 2 == 0,
              [i](std::uint8_t* pixel, int across, int) {
                *pixel = across >= -3 && across < 3 ? 90 - 10 * i : 140 + 15 * i;
              });
  const IntegralImages upright(gray, 1, ryxiSqrIntegral_8u32s64f_C1R);
  const IntegralImages tilted(gray, 2, ryxiTiltedSqrIntegral_8u32s64f_C1R);
  Picture marked = Canvas(gray);
  for (const bool turned : {false, true})
    for (const ImagePoint middle : FindBars(upright, tilted, gray.size, turned))
      ForSquare(marked, middle, 14, turned, [turned](std::uint8_t* pixel, int across, int along) {
        if (std::max(std::abs(across), std::abs(along)) < 12) return;
        pixel[0] = turned ? 0 : 255, pixel[1] = 80, pixel[2] = turned ? 255 : 0;
      });
  page.Add("Dark bars between bright ones, upright (red) and turned by 45 degrees (blue)",
           "ryxiApplyMixedHaarClassifier_32s32f_C1R", marked);
}
