/*
 * Tests how stages of Haar features are sized, built, tilted and run. Stage turns a list of
 * features into the flat arrays that the init functions take and builds the state in its own
 * buffer; the building tests then read the table inside that state. The evaluating tests compare
 * the apply functions with StageSum, a slow reading straight from the caller's features, over
 * random stages, images and masks. Sorted gives StageSum the order of the table, since float sums
 * depend on it. Tilting comes before running, as it changes the corners and the window that the
 * images must cover.
 */
#include "ryxcv/haar.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <vector>

#include "haar/classifier_state.h"
#include "support/image.h"

using namespace ryxcv;

namespace {

// A feature gives val1 if the weighted sum of its rectangles is below threshold times the norm,
// and val2 otherwise. Stage's constructor doesn't read `tilted`; TestStages passes it on through
// the mask of Tilt.
template <class Number>
struct Feature {
  struct Rect {
    ImageRect rect;
    Number weight;
  };
  std::vector<Rect> rects;
  Number threshold, val1, val2;
  bool tilted = false;
};
using FloatFeature = Feature<float>;
using IntFeature = Feature<std::int32_t>;

// A stage in a buffer of exactly the size that the query answers.
template <class Number>
class Stage {
 public:
  // The rectangles of all features lie end to end, and the counts tell them apart: counts of 2 and
  // 1 give the first two to feature 0 and the third to feature 1. The result of init goes to
  // `status` unchecked, so that a test can expect a refusal.
  explicit Stage(const std::vector<Feature<Number>>& features, bool tilted = false) : buffer_(Size(features)) {
    std::vector<ImageRect> rects;
    std::vector<Number> weights, thresholds, val1, val2;
    for (const Feature<Number>& feature : features) {
      for (const auto& [rect, weight] : feature.rects) {
        rects.push_back(rect);
        weights.push_back(weight);
      }
      thresholds.push_back(feature.threshold);
      val1.push_back(feature.val1);
      val2.push_back(feature.val2);
    }
    const std::vector<int> counts = Counts(features);
    const auto init = [&](auto upright, auto turned) {
      return (tilted ? turned : upright)(state(), rects.data(), weights.data(), thresholds.data(), val1.data(),
                                         val2.data(), counts.data(), static_cast<int>(counts.size()));
    };
    if constexpr (std::is_same_v<Number, float>)
      status = init(ryxiHaarClassifierInit_32f, ryxiTiltedHaarClassifierInit_32f);
    else
      status = init(ryxiHaarClassifierInit_32s, ryxiTiltedHaarClassifierInit_32s);
  }

  HaarClassifierState* state() const { return reinterpret_cast<HaarClassifierState*>(buffer_.data()); }
  // The mask has one byte per feature, in the order of the caller's array and not of the table.
  Status Tilt(const std::vector<std::uint8_t>& mask, int flag) {
    return (std::is_same_v<Number, float> ? ryxiTiltHaarFeatures_32f : ryxiTiltHaarFeatures_32s)(mask.data(), flag,
                                                                                                 state());
  }
  ImageSize window() const {
    ImageSize size = {-1, -1};
    EXPECT_EQ(ryxiGetHaarClassifierSize_32f(state(), &size), StatusOk);
    return size;
  }
  // The places of the features in the caller's arrays, and the corners of their rectangles, in the order of the table.
  std::vector<int> order() const {
    std::vector<int> places;
    // The index stands above the low byte, so 3 * 256 + 1 gives 3.
    for (int i = 0; i < state()->featureCount; ++i) places.push_back(entries()[i].indexAndTilt / 256);
    return places;
  }
  // `feature` is a place in the table, which after sorting can differ from the place in the
  // caller's array.
  Corners corners(int feature, int rect) const {
    return RecordAt<HaarRectRecord<Number>>(state(), entries()[feature].rects)[rect].corners;
  }

  Status status;

 private:
  static std::vector<int> Counts(const std::vector<Feature<Number>>& features) {
    std::vector<int> counts;
    for (const Feature<Number>& feature : features) counts.push_back(static_cast<int>(feature.rects.size()));
    return counts;
  }
  static int Size(const std::vector<Feature<Number>>& features) {
    const std::vector<int> counts = Counts(features);
    int size = 0;
    EXPECT_EQ(ryxiHaarClassifierGetSize(std::is_same_v<Number, float> ? DataType32f : DataType32s, {1, 1},
                                        counts.data(), static_cast<int>(counts.size()), &size),
              StatusOk);
    return size;
  }
  const HaarFeatureEntry<Number>* entries() const {
    return RecordAt<const HaarFeatureEntry<Number>>(state(), state()->features);
  }

  WorkBuffer buffer_;
};

std::vector<int> Flat(const Corners& c) { return {c.a.x, c.a.y, c.b.x, c.b.y, c.c.x, c.c.y, c.d.x, c.d.y}; }

// ---- Building.

TEST(HaarClassifier, TellsSizes) {
  // The 0 in `wrong` matters only when two features are announced; with one, just the 3 is read.
  const int one[] = {1}, many[] = {82595525}, wrong[] = {3, 0};
  int size = 0;
  EXPECT_EQ(ryxiHaarClassifierGetSize(DataType32s, {1, 1}, one, 1, &size), StatusOk);
  EXPECT_EQ(size, 192);
  EXPECT_EQ(ryxiHaarClassifierGetSize(DataType32f, {1, 1}, one, 1, &size), StatusOk);
  EXPECT_EQ(size, 240);
  EXPECT_EQ(ryxiHaarClassifierGetSize(DataType32f, {5, 1}, wrong, 1, &size), StatusOk);
  EXPECT_EQ(size, 36 * 3 + 24 + 52 + 64 + 2 * 32 + 64);
  // In 32 bits these would wrap to 144 and 208.
  EXPECT_EQ(ryxiHaarClassifierGetSize(DataType32s, {1, 1}, many, 1, &size), ErrSizeTooLarge);
  EXPECT_EQ(ryxiHaarClassifierGetSize(DataType32f, {1 << 29, 1}, one, 1, &size), ErrSizeTooLarge);

  // The missing counts win over the zero sizes. None of the refusals touches `size`, which at the
  // end still holds the last good answer.
  EXPECT_EQ(ryxiHaarClassifierGetSize(0, {0, 0}, nullptr, 0, &size), ErrNullPtr);
  EXPECT_EQ(ryxiHaarClassifierGetSize(0, {1, 1}, one, 0, &size), ErrSize);
  EXPECT_EQ(ryxiHaarClassifierGetSize(0, {1, 0}, one, 1, &size), ErrSize);
  EXPECT_EQ(ryxiHaarClassifierGetSize(0, {1, 1}, wrong, 2, &size), ErrSize);
  EXPECT_EQ(ryxiHaarClassifierGetSize(DataType8u, {1, 1}, one, 1, &size), ErrDataType);
  EXPECT_EQ(size, 36 * 3 + 24 + 52 + 64 + 2 * 32 + 64);
}

TEST(HaarClassifier, SortsUprightFeatures) {
  const ImageRect r = {0, 0, 1, 1};
  const std::vector<IntFeature> features = {{{{r, 1}, {r, 1}, {r, 1}}, 0, 0, 0},
                                            {{{r, 1}, {r, 1}}, 0, 0, 0},
                                            {{{r, 1}}, 0, 0, 0},
                                            {{{r, 1}, {r, 1}}, 0, 0, 0}};
  const Stage<std::int32_t> upright(features), tilted(features, true);
  // Two rectangles come first (1 and 3), then three (0), then the rest (2), and within a group the
  // caller's order stays. twoThreeRectCount covers the first two groups together, 2 + 1. The
  // tilted stage isn't sorted.
  EXPECT_EQ(upright.order(), (std::vector{1, 3, 0, 2}));
  EXPECT_EQ(upright.state()->twoRectCount, 2);
  EXPECT_EQ(upright.state()->twoThreeRectCount, 3);
  EXPECT_EQ(tilted.order(), (std::vector{0, 1, 2, 3}));
}

TEST(HaarClassifier, RefusesRectanglesBeforeItWrites) {
  struct Case {
    ImageRect rect;
    Status upright, tilted;
  };
  // Upright corners reach x + width and y + height. Tilted ones also reach left to x - height,
  // where -1 is still allowed: 1 - 2 passes and 1 - 3 doesn't. A tilted window measures x + width
  // + 1 by y + width + height, so a place of INT32_MAX - 1 with sides of 1 fits upright only.
  for (const Case& c :
       {Case{{1, 0, 1, 2}, StatusOk, StatusOk}, Case{{1, 0, 1, 3}, StatusOk, ErrBadArg},
        Case{{-1, 0, 1, 1}, ErrBadArg, ErrBadArg}, Case{{0, -1, 1, 1}, ErrBadArg, ErrBadArg},
        Case{{0, 0, 0, 1}, ErrBadArg, ErrBadArg}, Case{{0, 0, 1, 0}, ErrBadArg, ErrBadArg},
        // windows that an int can't hold
        Case{{INT32_MAX, 0, 1, 1}, ErrBadArg, ErrBadArg}, Case{{0, INT32_MAX - 1, 1, 1}, StatusOk, ErrBadArg},
        Case{{INT32_MAX - 1, 0, 1, 1}, StatusOk, ErrBadArg}}) {
    SCOPED_TRACE(testing::Message() << c.rect.x << ", " << c.rect.y << ", " << c.rect.width << "x" << c.rect.height);
    // The good first rectangle shows that init checks them all before it writes.
    const std::vector<FloatFeature> features = {{{{{0, 0, 1, 1}, 1}, {c.rect, 1}}, 0, 0, 0}};
    const Stage<float> upright(features), tilted(features, true);
    EXPECT_EQ(upright.status, c.upright);
    EXPECT_EQ(tilted.status, c.tilted);
    // The buffer starts out filled with 0xCD bytes, so this value means that init left the field
    // alone.
    EXPECT_EQ(upright.state()->featureCount, c.upright == StatusOk ? 1 : static_cast<int>(0xCDCDCDCD));
  }
  const float number = 0;
  const ImageRect rect = {};
  // The arrays hold one element each, so init has to refuse these counts before it reads that far.
  const int wrong[] = {1, 0}, many[] = {1 << 26};
  WorkBuffer buffer(300);
  auto* const state = reinterpret_cast<HaarClassifierState*>(buffer.data());
  const auto init = ryxiHaarClassifierInit_32f;
  EXPECT_EQ(init(state, &rect, &number, &number, &number, nullptr, wrong, 0), ErrNullPtr);
  EXPECT_EQ(init(state, &rect, &number, &number, &number, &number, wrong, 0), ErrSize);
  EXPECT_EQ(init(state, &rect, &number, &number, &number, &number, wrong, 2), ErrSize);
  EXPECT_EQ(init(state, &rect, &number, &number, &number, &number, many, 1), ErrSizeTooLarge);
}

TEST(HaarClassifier, TiltsFeaturesOnce) {
  // The first feature stands behind the second in the table.
  const std::vector<FloatFeature> features = {{{{{2, 3, 4, 1}, 1}}, 0, 0, 0},
                                              {{{{0, 0, 4, 1}, 1}, {{0, 0, 4, 6}, 1}}, 0, 0, 0}};
  // For (2, 3, 4, 1), a is (x + width, y + height) = (6, 4), b is (x, y + height) = (2, 4), c is
  // (x + width, y) = (6, 3) and d is (2, 3).
  const std::vector<int> before = {6, 4, 2, 4, 6, 3, 2, 3};
  Stage<float> stage(features);
  EXPECT_EQ(Flat(stage.corners(1, 0)), before);
  // A mask of zeros succeeds, changes no corner and leaves the stage open to a later tilt.
  EXPECT_EQ(stage.Tilt({0, 0}, 1), StatusOk);
  EXPECT_EQ(stage.Tilt({1, 1}, 0), ErrBadArg);  // (0, 0, 4, 1) would reach four rows above the window
  // One refused feature keeps the whole call from changing anything, though the other could be
  // tilted.
  EXPECT_EQ(Flat(stage.corners(1, 0)), before);
  EXPECT_EQ(stage.window().width, 6);
  EXPECT_EQ(stage.window().height, 6);

  EXPECT_EQ(stage.Tilt({1, 0}, 1), StatusOk);
  // Flag 1 runs the width down to the right and the height down to the left: a = (x + width -
  // height, y + width + height) = (2 + 4 - 1, 3 + 4 + 1) = (5, 8), b = (x - height, y + height) =
  // (1, 4), c = (x + width, y + width) = (6, 7), and d stays (2, 3).
  EXPECT_EQ(Flat(stage.corners(1, 0)), (std::vector{5, 8, 1, 4, 6, 7, 2, 3}));
  EXPECT_EQ(Flat(stage.corners(0, 0)), (std::vector{4, 1, 0, 1, 4, 0, 0, 0}));
  // The tilted feature sets both sides, 2 + 4 + 1 = 7 and 3 + 4 + 1 = 8; the upright one needs
  // just 4 by 6.
  EXPECT_EQ(stage.window().width, 7);
  EXPECT_EQ(stage.window().height, 8);
  EXPECT_EQ(stage.Tilt({0, 1}, 1), ErrBadArg);

  Stage<float> second(features);
  EXPECT_EQ(second.Tilt({1, 0}, 0), StatusOk);
  // Flag 0 runs the width up to the right instead, which puts d at (2 + 4 - 1, 3 - 4) = (5, -1).
  // Row -1 is still accepted.
  EXPECT_EQ(Flat(second.corners(1, 0)), (std::vector{2, 4, 1, 3, 6, 0, 5, -1}));

  // The tilted init places the corners as flag 1 does. Such a stage refuses Tilt even with a mask
  // of zeros.
  Stage<float> tilted({features[0]}, true);
  EXPECT_EQ(Flat(tilted.corners(0, 0)), Flat(stage.corners(1, 0)));
  EXPECT_EQ(tilted.Tilt({0}, 1), ErrBadArg);
}

// ---- Evaluating.

float Signed(float sum) { return sum; }
// Differences of corners wrap as unsigned numbers; read as signed, 0xFFFFFFFF is -1 again.
std::int32_t Signed(std::uint32_t sum) { return static_cast<std::int32_t>(sum); }

// In the order of the table: first those with two rectangles, then those with three, then the others.
template <class Number>
std::vector<Feature<Number>> Sorted(const std::vector<Feature<Number>>& features) {
  std::vector<Feature<Number>> sorted;
  // Group 0 collects the features with one rectangle as well as those with four or more.
  for (const int group : {2, 3, 0})
    for (const Feature<Number>& feature : features) {
      const int count = static_cast<int>(feature.rects.size());
      if (group == (count == 2 || count == 3 ? count : 0)) sorted.push_back(feature);
    }
  return sorted;
}

// The sum of a stage at one position, read from the caller's features. element(tilted, x, y) counts from the position.
template <class Number, class At>
Number StageSum(const std::vector<Feature<Number>>& features, Number norm, int scaleFactor, At element) {
  // Integer totals are unsigned, so that adding the values wraps instead of overflowing.
  std::conditional_t<std::is_same_v<Number, float>, float, std::uint32_t> total = 0;
  for (const Feature<Number>& feature : Sorted(features)) {
    const auto rectSum = [&](ImageRect r) {
      const auto at = [&](int x, int y) { return element(feature.tilted, x, y); };
      // Both forms add the corners as a - b - c + d; in floats, another order could round
      // differently.
      return feature.tilted
                 ? at(r.x + r.width - r.height, r.y + r.width + r.height) - at(r.x - r.height, r.y + r.height) -
                       at(r.x + r.width, r.y + r.width) + at(r.x, r.y)
                 : at(r.x + r.width, r.y + r.height) - at(r.x, r.y + r.height) - at(r.x + r.width, r.y) + at(r.x, r.y);
    };
    bool below;
    if constexpr (std::is_same_v<Number, float>) {
      float sum = 0;
      for (const auto& [rect, weight] : feature.rects) sum += weight * Signed(rectSum(rect));
      // An equal sum or a NaN isn't below, and so picks val2.
      below = feature.threshold * norm > sum;
    } else {
      // A product of two 32-bit numbers fits into 64 bits, but the sum of several might not, so it
      // wraps as unsigned.
      std::uint64_t sum = 0;
      for (const auto& [rect, weight] : feature.rects) sum += std::int64_t{weight} * Signed(rectSum(rect));
      // A scale factor of -3 multiplies by 8. From -64 down no bit would be left and the shift
      // itself would be undefined, hence the 0; the test also keeps INT32_MIN from being negated.
      const std::int64_t scaled = scaleFactor > -64 ? sum << -scaleFactor : 0;
      below = scaled < std::int64_t{feature.threshold} * norm;
    }
    total += below ? feature.val1 : feature.val2;
  }
  return static_cast<Number>(total);
}

template <class Number>
std::vector<Feature<Number>> RandomFeatures(std::mt19937& random, double range) {
  // Maps a 32-bit random number to the range from -most to most.
  const auto number = [&](double most) { return static_cast<Number>(most * (random() / 2147483648.0 - 1)); };
  std::vector<Feature<Number>> features(1 + random() % 6);
  for (Feature<Number>& feature : features) {
    feature = {{}, number(range), number(100), number(100), random() % 2 == 0};
    // Makes one to four rectangles, so that each group of the table can occur.
    for (int i = random() % 4; i >= 0; --i) {
      const int x = random() % 5;
      // The height is at most x + 1, which keeps the left corner x - height at -1 or more, so that
      // flag 1 can tilt each of these rectangles.
      const ImageRect rect = {x, static_cast<int>(random() % 4), static_cast<int>(1 + random() % 3),
                              static_cast<int>(1 + random() % std::min(3, x + 1))};
      feature.rects.push_back({rect, number(range)});
    }
  }
  return features;
}

// Runs random stages at random positions. The images end where the window does at the last position. apply and mixed
// take the functions' arguments up to the state.
template <class Element, class Number, class Apply, class Mixed>
void TestStages(Element most, double range, int scaleFactor, Apply apply, Mixed mixed) {
  // The fixed seed brings the same stages and images each time.
  std::mt19937 random(7);
  int kept = 0, rejected = 0;
  for (int run = 0; run < 300; ++run) {
    const bool useTilted = run % 2 == 0, sparse = random() % 2 == 0;
    std::vector<Feature<Number>> features = RandomFeatures<Number>(random, range);
    Stage<Number> stage(features);
    std::vector<std::uint8_t> tilts;
    // Upright runs clear the flag here, so that StageSum reads the features as the state holds
    // them.
    for (Feature<Number>& feature : features) tilts.push_back(feature.tilted = useTilted && feature.tilted);
    ASSERT_EQ(stage.Tilt(tilts, 1), StatusOk);

    const ImageSize window = stage.window();
    const int width = 1 + random() % 70, height = 1 + random() % 3;
    const Placement place = {.slack = run % 3 == 0 ? 4 : 0, .misalignment = run % 5 == 0 ? 1 : -1};
    // The last position is width - 1 and the farthest corner lies window.width beyond it, so no
    // column is to spare. The tilted image has one more column and row, in front, for corners at
    // -1.
    Image<Element> upright(width + window.width, height + window.height, 1, place);
    Image<Element> tilted(width + window.width + 1, height + window.height + 1, 1, place);
    Image<Number> norm(width, height, 1, place);
    Image<std::uint8_t> mask(width, height, 1, place), expected(width, height);
    FillRandom(upright, -most, most, random());
    FillRandom(tilted, -most, most, random());
    FillRandom(norm, 0, 100, random());
    // A sparse mask leaves about one position in 40 to evaluate, a dense one about half.
    Fill(mask, [&](int, int, int) { return random() % (sparse ? 40 : 2) == 0 ? random() % 256 : 0; });

    const Number threshold = static_cast<Number>(random() % 100);
    // `positive` starts at the number of the run, so a function that added to it instead of
    // setting it would fail from the second run on.
    int count = 0, positive = run;
    Fill(expected, [&](int x, int y, int) {
      // Positions with a zero mask stay zero and don't count, whatever their sum would be.
      if (mask(x, y) == 0) return 0;
      const Number sum = StageSum(features, norm(x, y), scaleFactor, [&](bool tilt, int dx, int dy) {
        const Element element = tilt ? tilted(x + 1 + dx, y + 1 + dy) : upright(x + dx, y + dy);
        return static_cast<std::conditional_t<std::is_same_v<Element, float>, float, std::uint32_t>>(element);
      });
      ++(threshold > sum ? rejected : kept);
      count += threshold > sum ? 0 : 1;
      // A position that is kept retains its own mask byte instead of getting a fixed number.
      return threshold > sum ? 0 : int{mask(x, y)};
    });
    const Status status =
        useTilted ? mixed(upright.data(), upright.step(), tilted.data(), tilted.step(), norm.data(), norm.step(),
                          mask.data(), mask.step(), mask.size(), &positive, threshold, stage.state())
                  : apply(upright.data(), upright.step(), norm.data(), norm.step(), mask.data(), mask.step(),
                          mask.size(), &positive, threshold, stage.state());
    ASSERT_EQ(status, StatusOk);
    EXPECT_EQ(positive, count);
    ExpectSame(mask, expected);
    if (testing::Test::HasFailure()) return;
  }
  // Makes sure that both outcomes are common, as stages that nearly all decide one way would test
  // little.
  EXPECT_GT(std::min(kept, rejected), 500);
}

TEST(HaarClassifier, RunsStages) {
  TestStages<float, float>(100, 100, 0, ryxiApplyHaarClassifier_32f_C1R, ryxiApplyMixedHaarClassifier_32f_C1R);
  TestStages<std::int32_t, float>(INT32_MAX, 1e7, 0, ryxiApplyHaarClassifier_32s32f_C1R,
                                  ryxiApplyMixedHaarClassifier_32s32f_C1R);
  // The factors -64 and INT32_MIN shift the whole sum out, so features compare 0 with threshold
  // times norm. The functions take the factor after the state, where the arguments of TestStages
  // end, so the lambdas append it.
  for (const int scaleFactor : {0, -3, -64, INT32_MIN})
    TestStages<std::int32_t, std::int32_t>(
        INT32_MAX, INT32_MAX, scaleFactor,
        [=](auto... arguments) { return ryxiApplyHaarClassifier_32s_C1RSfs(arguments..., scaleFactor); },
        [=](auto... arguments) { return ryxiApplyMixedHaarClassifier_32s_C1RSfs(arguments..., scaleFactor); });
}

// Features that pick 2^24, -2^24 and 1, with 3, 1 and 2 rectangles: from the left 1, in the order of the table 0.
TEST(HaarClassifier, KeepsTies) {
  const ImageRect r = {0, 0, 1, 1};
  // All sums are 0 and no threshold is above them, which picks val2 throughout. The table adds 1,
  // 2^24 and -2^24; a float can't hold 2^24 + 1 and rounds it to 2^24, so the total is 0.
  const Stage<float> stage(
      {{{{r, 1}, {r, 1}, {r, 1}}, 0, 9, 0x1p24f}, {{{r, 1}}, 0, 9, -0x1p24f}, {{{r, 0}, {r, 0}}, 0, 9, 1}});
  const float sums[2][2] = {}, norm = 1;
  // 0 > 0 and NaN > 0 are both false and keep the position. 0.5 > 0 rejects it, which would not
  // happen if the total were 1.
  for (const auto& [threshold, expected] : {std::pair{0.0f, 7}, std::pair{0.5f, 0}, std::pair{NAN, 7}}) {
    std::uint8_t mask = 7;
    int positive = -1;
    EXPECT_EQ(
        ryxiApplyHaarClassifier_32f_C1R(sums[0], 8, &norm, 4, &mask, 1, {1, 1}, &positive, threshold, stage.state()),
        StatusOk);
    EXPECT_EQ(mask, expected);
    EXPECT_EQ(positive, expected == 7);
  }
}

TEST(HaarClassifier, ChecksArgumentsInOrder) {
  const Stage<std::int32_t> stage({{{{{0, 0, 1, 1}, 1}}, 0, 0, 0}});
  const std::int32_t sums[64] = {}, norm[8] = {};
  std::uint8_t mask[8] = {};
  struct Case {
    ImageSize size;
    int step, tiltStep, normStep, maskStep, scaleFactor;
    Status plain, mixed;
  };
  const auto run = [&](const Case& c, Status plain, Status mixed) {
    SCOPED_TRACE(testing::Message() << "steps " << c.step << ", " << c.tiltStep << ", " << c.normStep << ", "
                                    << c.maskStep << ", scale " << c.scaleFactor);
    int positive = -1;
    EXPECT_EQ(ryxiApplyHaarClassifier_32s_C1RSfs(sums, c.step, norm, c.normStep, mask, c.maskStep, c.size, &positive, 0,
                                                 stage.state(), c.scaleFactor),
              plain);
    // A refused call leaves the -1; a good one sets 0, as the mask is all zero.
    EXPECT_EQ(positive, plain == StatusOk ? 0 : -1);
    EXPECT_EQ(ryxiApplyMixedHaarClassifier_32s_C1RSfs(sums, c.step, sums, c.tiltStep, norm, c.normStep, mask,
                                                      c.maskStep, c.size, &positive, 0, stage.state(), c.scaleFactor),
              mixed);
  };
  // Several cases carry a later fault too, so the answer shows which check comes first: the size,
  // then the lengths of the steps, then their multiples of 4, then the scale factor. An upright
  // row needs (2 + 1) * 4 = 12 bytes. The plain function has no tiltStep and so passes where only
  // that is wrong.
  for (const Case& c : {
           Case{{2, 0}, 0, 0, 0, 0, 1, ErrSize, ErrSize},
           Case{{2, 1}, 7, 12, 8, 2, 1, ErrStep, ErrStep},
           Case{{2, 1}, 12, 7, 8, 2, 0, StatusOk, ErrStep},
           Case{{2, 1}, 13, 12, 7, 2, 1, ErrStep, ErrStep},
           Case{{2, 1}, 13, 12, 8, 1, 1, ErrStep, ErrStep},
           Case{{2, 1}, 13, 12, 8, 2, 1, ErrStepMultiple, ErrStepMultiple},
           Case{{2, 1}, 12, 13, 8, 2, 0, StatusOk, ErrStepMultiple},
           Case{{2, 1}, 12, 12, 9, 2, 1, ErrStepMultiple, ErrStepMultiple},
           Case{{2, 1}, 12, 12, 8, 2, 1, ErrBadArg, ErrBadArg},
       })
    run(c, c.plain, c.mixed);
  // A null pointer wins over the empty size, the zero steps and the scale factor.
  EXPECT_EQ(ryxiApplyHaarClassifier_32s_C1RSfs(sums, 0, norm, 0, mask, 0, {}, nullptr, 0, stage.state(), 1),
            ErrNullPtr);
  // The plain functions refuse a state without a scratch area.
  stage.state()->scratch = 0;
  run({{2, 1}, 12, 12, 8, 2, 0, {}, {}}, ErrNullPtr, StatusOk);
}

}  // namespace
