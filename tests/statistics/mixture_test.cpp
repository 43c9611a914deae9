/*
 * Checks a background model that keeps a few weighted colours per pixel, learns from each frame
 * and answers with a mask. PlainMixture does the same for one pixel in simple steps; the first
 * test feeds random frames to both and compares mask and background after each. State owns the
 * library's memory and initialises it before any frame is shown, since each call builds on what
 * earlier ones left there. The remaining tests show single pixels in a chosen order, or check
 * sizes and argument errors.
 */
#include "statistics/mixture.h"

#include <gtest/gtest.h>

#include <memory>
#include <vector>

#include "support/image.h"

namespace {

const FgmmModel kModel = {20, 3, 15, 4, 75, 16, 0.9f, 9, 0.05f, 127, 1, 0.5f};

// A pixel's components, with all steps written out.
struct PlainMixture {
  struct Component {
    float weight, mean[3], variance;
  };
  std::vector<Component> components;

  // Returns the value of the mask.
  int Learn(const std::uint8_t* x, const FgmmModel& model, double learningRate) {
    const auto square = [](float a, float b, float c) { return a * a + b * b + c * c; };
    const float rate = static_cast<float>(learningRate), keep = 1 - rate;
    const float prune = static_cast<float>(model.complexityReduction * learningRate);
    if (components.size() > model.gaussiansInUse) components.resize(model.gaussiansInUse);

    bool fits = false, background = false;
    float sum = 0;
    std::size_t end = components.size();
    // A component whose weight falls below prune lowers end, but stays in the list with its colour
    // and may be matched again later. The last ones in the list then miss this round and the
    // scaling below.
    for (std::size_t k = 0; k < end; ++k) {
      Component c = components[k];
      c.weight = c.weight * keep - prune;
      const float away[] = {c.mean[0] - x[0], c.mean[1] - x[1], c.mean[2] - x[2]};
      const float distance = square(away[0], away[1], away[2]);
      // The weight before this frame decides whether the component has any, but sum holds the new
      // weights of those ahead. Components after the first fit aren't asked.
      if (!fits && components[k].weight > 0 && sum < model.backgroundRatio &&
          distance < model.backgroundThreshold * c.variance)
        background = true;
      if (!fits && distance < model.fitThreshold * c.variance) {
        fits = true;
        c.weight += rate;
        // With rate 0 and a weight of 0 the division would be 0 / 0, and the NaN would spread to
        // mean and variance.
        const float share = c.weight == 0 ? 0 : rate / c.weight;
        for (int i = 0; i < 3; ++i) c.mean[i] -= share * away[i];
        c.variance = std::clamp(c.variance + share * (distance - c.variance), model.minVariance, model.maxVariance);
        components[k] = c;
        // Moves up past weights no larger than its own. Those that slide back were visited
        // already, so going on with k + 1 misses none and visits none twice.
        for (std::size_t i = k; i > 0 && c.weight >= components[i - 1].weight; --i)
          std::swap(components[i - 1], components[i]);
        c.weight < prune ? void(--end) : void(sum += c.weight);
      } else {
        if (c.weight < prune) c.weight = 0, --end;
        components[k].weight = c.weight;
        sum += c.weight;
      }
    }
    for (std::size_t k = 0; k < end && sum != 0; ++k) components[k].weight /= sum;

    // A colour that fits nowhere starts a component of its own, in place of the last one if the
    // list is full. At rate 0 nothing is added, except that an empty list still takes its first
    // colour.
    if (!fits && (rate > 0 || components.empty())) {
      if (components.size() == model.gaussiansInUse) components.pop_back();
      // Makes room for the newcomer: at rate 0.1, weights that add up to 1 shrink to 0.9 and the
      // new one brings 0.1.
      for (Component& c : components) c.weight *= keep;
      components.push_back(
          {components.empty() ? 1 : rate, {float(x[0]), float(x[1]), float(x[2])}, model.initialVariance});
      for (std::size_t i = components.size() - 1; i > 0; --i)
        if (components[i - 1].weight <= rate) std::swap(components[i - 1], components[i]);
    }

    if (background) return 0;
    // What isn't background is a shadow or foreground. The search includes a component just added,
    // whose mean is the pixel itself.
    sum = 0;
    for (const Component& c : components) {
      const float* const m = c.mean;
      const float product = m[0] * x[0] + m[1] * x[1] + m[2] * x[2], length = square(m[0], m[1], m[2]);
      // A black mean has length 0 and can't be divided by. It ends the search instead of being
      // skipped, so later components aren't tried.
      if (model.detectShadows == 0 || length == 0) break;
      // The pixel's brightness along the mean's colour: for a mean of 200, 100, 50 the pixel 140,
      // 70, 35 gives 36750 / 52500 = 0.7. Above 1 the pixel is brighter than the mean, which is no
      // shadow.
      const float shade = product / length;
      if (product <= length && product >= model.shadowTau * length &&
          square(m[0] * shade - x[0], m[1] * shade - x[1], m[2] * shade - x[2]) <
              model.backgroundThreshold * c.variance * shade * shade)
        return model.shadowValue;
      sum += c.weight;
      if (sum > model.backgroundRatio) break;
    }
    return 255;
  }

  // The weighted mean of the leading components, up to and including the one that takes sum past
  // the ratio. In the default rounding mode nearbyint rounds halves to even, so 2.5 becomes 2.
  int Background(int channel, float backgroundRatio) const {
    float sum = 0, colour = 0;
    for (const Component& c : components) {
      sum += c.weight;
      colour += c.mean[channel] * c.weight;
      if (sum > backgroundRatio) break;
    }
    return sum == 0 ? 0 : static_cast<int>(std::clamp(std::nearbyint(colour / sum), 0.0f, 255.0f));
  }
};

// A state that has exactly the memory it asked for.
struct State {
  ImageSize size;
  std::unique_ptr<WorkBuffer> memory;

  State(ImageSize roi, int nGauss, const FgmmModel& model) : size(roi) {
    int bytes = 0;
    EXPECT_EQ(ryxiFGMMGetBufferSize_8u_C3R(size, nGauss, &bytes), StatusOk);
    memory = std::make_unique<WorkBuffer>(bytes);
    EXPECT_EQ(ryxiFGMMInit_8u_C3R(size, nGauss, &model, get()), StatusOk);
  }
  FgmmState* get() const { return reinterpret_cast<FgmmState*>(memory->data()); }

  // Shows a single pixel, and returns its mask.
  int Show(int red, int green, int blue, double rate, const FgmmModel* model = nullptr) const {
    const std::uint8_t colour[] = {std::uint8_t(red), std::uint8_t(green), std::uint8_t(blue)};
    std::uint8_t mask = 77;
    EXPECT_EQ(ryxiFGMMForeground_8u_C3R(colour, 3, &mask, 1, {1, 1}, get(), model, rate), StatusOk);
    return mask;
  }
  std::vector<int> Background() const {
    std::uint8_t colour[3] = {77, 77, 77};
    EXPECT_EQ(ryxiFGMMBackground_8u_C3R(colour, 3, {1, 1}, get()), StatusOk);
    return {colour[0], colour[1], colour[2]};
  }
};

TEST(Mixture, LearnsLikeAPlainOne) {
  std::mt19937 random(1);
  const auto pick = [&](auto... values) { return std::array{values...}[random() % sizeof...(values)]; };
  for (int video = 0; video < 300; ++video) {
    SCOPED_TRACE(testing::Message() << "video " << video);
    const ImageSize size = {static_cast<int>(1 + random() % 9), static_cast<int>(1 + random() % 4)};
    const int capacity = 1 + random() % 5;
    const auto model = [&] {
      FgmmModel m = kModel;
      m.historyLength = pick(0, 1, 5, 100);
      m.gaussiansInUse = 1 + random() % capacity;
      m.backgroundRatio = pick(-1.0f, 0.5f, 0.9f, 2.0f);
      m.complexityReduction = pick(0.0f, 0.05f, 0.3f, 3.0f);
      m.detectShadows = random() % 2;
      return m;
    };
    FgmmModel current = model();
    const State state(size, capacity, current);
    // Initialising puts the whole capacity to use, whatever gaussiansInUse the model asks for.
    // Only a model given with a frame changes that, and it stays in force for the frames after it.
    current.gaussiansInUse = capacity;
    std::vector<PlainMixture> plain(size.width * size.height);
    const double givenRate = pick(-1.0, 0.0, 0.1, 0.6);
    const Placement place = {.slack = video % 3};
    Image<std::uint8_t> image(size.width, size.height, 3, place), background(size.width, size.height, 3, place);
    Image<std::uint8_t> mask(size.width, size.height, 1, place), expected(size.width, size.height);
    for (int frame = 0; frame < 25; ++frame) {
      const bool change = frame % 10 == 9;
      if (change) current = model();
      // The history grows by two per frame until it reaches historyLength: for 5 the rates are
      // 1/2, 1/4, 1/5. A history of 0 counts as 1. The first frame uses this rate even if another
      // was given.
      const double automatic = 1.0 / std::clamp<int>(current.historyLength, 1, 2 * frame + 2);
      const double rate = frame == 0 || givenRate < 0 ? automatic : givenRate;

      // Four colours with some noise, often in a shadow.
      for (int y = 0; y < size.height; ++y)
        for (int x = 0; x < size.width; ++x) {
          const int colour = random() % 4, light = random() % 4 == 0 ? 6 : 10;
          // At most 3 * 80 + 8 = 248, so no channel overflows its byte.
          for (int c = 0; c < 3; ++c) image(x, y, c) = colour * (20 + 30 * c) * light / 10 + random() % 9;
          expected(x, y) = plain[y * size.width + x].Learn(&image(x, y), current, rate);
        }
      ASSERT_EQ(ryxiFGMMForeground_8u_C3R(image.data(), image.step(), mask.data(), mask.step(), size, state.get(),
                                          change ? &current : nullptr, givenRate),
                StatusOk);
      ExpectSame(mask, expected);
      ASSERT_EQ(ryxiFGMMBackground_8u_C3R(background.data(), background.step(), size, state.get()), StatusOk);
      // The frame has been learnt, so image is reused for the expected background.
      Fill(image,
           [&](int x, int y, int c) { return plain[y * size.width + x].Background(c, current.backgroundRatio); });
      ExpectSame(background, image);
      if (HasFailure()) return;
    }
  }
}

TEST(Mixture, TellsBackgroundShadowAndForeground) {
  const State state({1, 1}, 3, kModel);
  EXPECT_EQ(state.Background(), (std::vector{0, 0, 0}));
  EXPECT_EQ(state.Show(200, 100, 50, 0.1), 127);
  EXPECT_EQ(state.Background(), (std::vector{200, 100, 50}));
  EXPECT_EQ(state.Show(202, 99, 50, 0.1), 0);
  EXPECT_EQ(state.Show(140, 70, 35, 0.1), 127);
  EXPECT_EQ(state.Show(50, 100, 200, 0.1), 127) << "a new colour is a shade of itself";
  FgmmModel plain = kModel;
  plain.detectShadows = 0;
  EXPECT_EQ(state.Show(90, 90, 90, 0.1, &plain), 255);

  const State night({1, 1}, 3, kModel);
  night.Show(0, 0, 0, 0.1);
  EXPECT_EQ(night.Show(200, 100, 50, 0.1), 255) << "black has no shades, and ends the search for them";
}

// What isn't seen any more loses its weight. It is no background then, and rate 0 must not spoil its colour.
TEST(Mixture, KeepsColoursWithoutWeight) {
  FgmmModel model = kModel;
  model.backgroundRatio = 2;
  model.detectShadows = 0;
  const State state({1, 1}, 2, model);
  for (int i = 0; i < 99; ++i) state.Show(i == 0 ? 10 : 200, 100, 50, 0.1);
  EXPECT_EQ(state.Show(10, 100, 50, 0), 255);
  EXPECT_EQ(state.Background(), (std::vector{200, 100, 50}));
}

TEST(Mixture, LearnsForever) {
  FgmmModel model = kModel;
  model.complexityReduction = 0;
  const State state({1, 1}, 3, model);
  state.Show(100, 100, 100, -1);
  // Jumps close to the counter's limit. It has to stop there: wrapped around to 0, it would bring
  // back the large rates of the first frames.
  state.get()->frameCount = UINT32_MAX - 1;
  for (const double automatic : {-1.0, -1.0, -1.0, double{NAN}}) state.Show(102, 100, 100, automatic);
  EXPECT_EQ(state.get()->frameCount, UINT32_MAX);
  // The red distance of 2 shrinks by the factor 0.95 in each of the four frames, that is at rate
  // 1/20. So the NaN counts as a request for the automatic rate too.
  EXPECT_FLOAT_EQ(state.get()->First().At(0)[0], 102 - 2 * std::pow(0.95f, 4.0f));
}

TEST(Mixture, AnswersSizes) {
  const auto size = [](ImageSize roi, int nGauss) {
    int bytes = 77;
    const Status status = ryxiFGMMGetBufferSize_8u_C3R(roi, nGauss, &bytes);
    // bytes must be written if the call succeeds, and only then.
    EXPECT_EQ(bytes == 77, status != StatusOk);
    return status == StatusOk ? bytes : status;
  };
  EXPECT_EQ(size({1, 1}, 1), 608);
  EXPECT_EQ(size({4, 2}, 3), 1088);
  EXPECT_EQ(size({640, 480}, 5), 37171680);
  EXPECT_EQ(size({0, 1}, 0), ErrSize);
  EXPECT_EQ(size({1, 1}, 0), ErrBadArg);
  EXPECT_EQ(size({1, 1}, 256), ErrBadArg);
  // These are 201326592 components. At 20 bytes each, as in PlainMixture, they would take about
  // 4.0e9 bytes, more than an int holds.
  EXPECT_EQ(size({8192, 8192}, 3), ErrSizeTooLarge);
  EXPECT_EQ(ryxiFGMMGetBufferSize_8u_C3R({0, 0}, 0, nullptr), ErrNullPtr);
}

TEST(Mixture, ChecksArgumentsInOrder) {
  const State state({4, 2}, 2, kModel);
  FgmmState* const s = state.get();
  EXPECT_EQ(ryxiFGMMInit_8u_C3R({0, 0}, 0, nullptr, s), ErrNullPtr);
  EXPECT_EQ(ryxiFGMMInit_8u_C3R({0, 0}, 0, &kModel, s), ErrSize);
  EXPECT_EQ(ryxiFGMMInit_8u_C3R({4, 2}, 0, &kModel, s), ErrBadArg);
  EXPECT_EQ(ryxiFGMMInit_8u_C3R({8192, 8192}, 3, &kModel, s), ErrSizeTooLarge);

  std::uint8_t frame[3 * 4 * 3] = {}, mask[4 * 3] = {};
  FgmmModel model = kModel;
  const auto learn = [&](int srcStep, int dstStep, ImageSize size, unsigned gaussiansInUse) {
    model.gaussiansInUse = gaussiansInUse;
    return ryxiFGMMForeground_8u_C3R(frame, srcStep, mask, dstStep, size, s, &model, -1);
  };
  EXPECT_EQ(ryxiFGMMForeground_8u_C3R(frame, 0, nullptr, 0, {}, s, &model, -1), ErrNullPtr);
  // Steps are checked before the size here, and the size before the number of Gaussians.
  EXPECT_EQ(learn(0, 4, {}, 0), ErrStep);
  EXPECT_EQ(learn(12, 0, {}, 0), ErrStep);
  EXPECT_EQ(learn(12, 4, {0, 2}, 0), ErrSize);
  EXPECT_EQ(learn(12, 4, {3, 3}, 0), ErrSize) << "more pixels than the state has";
  EXPECT_EQ(learn(12, 4, {4, 2}, 0), ErrBadArg);
  EXPECT_EQ(learn(12, 4, {4, 2}, 3), ErrBadArg);
  EXPECT_EQ(s->frameCount, 0u);
  EXPECT_EQ(learn(12, 4, {4, 2}, 2), StatusOk);

  EXPECT_EQ(ryxiFGMMBackground_8u_C3R(frame, 0, {}, nullptr), ErrNullPtr);
  EXPECT_EQ(ryxiFGMMBackground_8u_C3R(frame, 0, {}, s), ErrStep);
  EXPECT_EQ(ryxiFGMMBackground_8u_C3R(frame, 12, {4, 0}, s), ErrSize);
  EXPECT_EQ(ryxiFGMMBackground_8u_C3R(frame, 12, {3, 3}, s), ErrSize);
}

}  // namespace
