/*
 * Checks a pyramidal Lucas-Kanade point tracker against a slow model that must agree with it
 * exactly. Pyramid paints one function onto the levels of an image pyramid, and Track runs the
 * library on a pair of them. PlainTrack walks the same levels from coarse to fine, and PlainFollow
 * refines the guess on each by comparing windows of the two images. Since floats are compared with
 * EXPECT_EQ, the order of operations and the roundings in the model matter, not just its
 * mathematics. The remaining tests cover known movements, lost points, buffer sizes, refused
 * arguments and the image helpers.
 */
#include "ryxcv/optical_flow.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

#include "features/derivative/derivative.h"
#include "motion/flow/multiply_images.h"
#include "plain_pixel.h"
#include "ryxcv/copy_subpix.h"
#include "support/image.h"

using namespace ryxcv;

namespace {

// A pyramid whose images show value(x, y), in the coordinates of level 0.
template <class T>
struct Pyramid {
  // Init builds the record in this memory, and the levels of the record point to the pixels in
  // `images`. Both must live as long as `record` is in use.
  GuardedMemory memory;
  std::vector<std::unique_ptr<Image<T>>> images;
  PyramidRecord* record;

  template <class Value>
  Pyramid(ImageSize size, int topLevel, float rate, Value value) : memory(RecordSize(size, topLevel, rate), 8) {
    std::uint8_t buffer;
    ryxiPyramidInit(&record, topLevel, size, rate, memory.data(), &buffer);
    for (int i = 0; i <= record->topLevel; ++i) {
      const auto [width, height] = record->pSizes[i];
      images.push_back(std::make_unique<Image<T>>(width, height));
      // Dividing by the scale leads back to level 0: at a scale of 0.25, pixel 10 shows the value
      // at 40. Each level is sampled from the function itself, not shrunk from the level below.
      Fill(*images[i], [&](int x, int y, int) { return value(x / record->pScales[i], y / record->pScales[i]); });
      record->pImages[i] = images[i]->data();
      record->pSteps[i] = images[i]->step();
    }
  }
  // Static because it runs in the initialiser of `memory`, before the other members exist.
  static int RecordSize(ImageSize size, int topLevel, float rate) {
    int record = 0, buffer = 0;
    ryxiPyramidGetSize(&record, &buffer, topLevel, size, rate);
    return record;
  }
};

struct Tracked {
  ImagePoint32f point;
  // 0 if the point was found, else 1 plus the level on which it was lost. An int, so that a failed
  // check prints a number rather than a character.
  int status;
  float error;
};

template <class T>
struct Functions;
template <>
struct Functions<std::uint8_t> {
  static constexpr DataType type = DataType8u;
  static constexpr auto kInit = ryxiOpticalFlowPyrLKInit_8u_C1R;
  static constexpr auto kTrack = ryxiOpticalFlowPyrLK_8u_C1R;
  // The scale factor of -7 multiplies by 128: 255 becomes 32640, which fits 16 bits and leaves 7
  // bits for fractions.
  static constexpr auto kCopy = [](auto... arguments) {
    return ryxiCopySubpixIntersect_8u16u_C1R_Sfs(arguments..., -7);
  };
};
template <>
struct Functions<std::uint16_t> {
  static constexpr DataType type = DataType16u;
  static constexpr auto kInit = ryxiOpticalFlowPyrLKInit_16u_C1R;
  static constexpr auto kTrack = ryxiOpticalFlowPyrLK_16u_C1R;
  static constexpr auto kCopy = ryxiCopySubpixIntersect_16u32f_C1R;
};
template <>
struct Functions<float> {
  static constexpr DataType type = DataType32f;
  static constexpr auto kInit = ryxiOpticalFlowPyrLKInit_32f_C1R;
  static constexpr auto kTrack = ryxiOpticalFlowPyrLK_32f_C1R;
  static constexpr auto kCopy = ryxiCopySubpixIntersect_32f_C1R;
};

struct Settings {
  int window, maxLev;
  // Levels smaller than this in both directions get gradients of the whole level. No level is
  // smaller than 1 x 1, so the default leaves them all to gradients of the window.
  ImageSize bound = {1, 1};
  int maxIter = 30;
  // In pixels of the level being searched: a shorter step ends the search on that level. With 0,
  // no step is short enough.
  float threshold = 0.01f;
  bool inPlace = false;  // the guess is the point itself
};

// Tracks one point in a state of just the right size.
template <class T>
Tracked Track(const Pyramid<T>& first, const Pyramid<T>& second, ImagePoint32f from, ImagePoint32f guess,
              const Settings& settings) {
  using F = Functions<T>;
  int bytes = 0;
  EXPECT_EQ(ryxiOpticalFlowPyrLKGetSize(settings.window, settings.bound, F::type, 0, &bytes), StatusOk);
  const WorkBuffer buffer(bytes);
  // Scratch memory that is read before it is written would then spoil the numbers that the tests
  // compare.
  std::memset(buffer.data(), 0xFF, bytes);  // NaNs
  OpticalFlowPyrLKState* state = nullptr;
  EXPECT_EQ(F::kInit(&state, settings.bound, settings.window, 0, buffer.data()), StatusOk);
  // Neither value is a result for a found point, so an output that was not written stands out.
  std::int8_t status = 99;
  float error = -1;
  // `guess` is a copy, so the caller's point stays as it is. In place, one address serves as input
  // and output, and the tracker must have read the point before it stores the result.
  EXPECT_EQ(F::kTrack(first.record, second.record, settings.inPlace ? &guess : &from, &guess, &status, &error, 1,
                      settings.window, settings.maxLev, settings.maxIter, settings.threshold, state),
            StatusOk);
  return {guess, status, error};
}

// Waves in all directions, between 0 and 250.
double Waves(double x, double y) {
  return 125 + 50 * std::sin(0.21 * x + 0.07 * y) + 45 * std::cos(0.19 * y - 0.05 * x) + 30 * std::sin(0.13 * (x + y));
}

// ---- A plain reading of the tracking. Windows and gradients of bytes are integers that hold 128 times their values,
// all others are floats.

template <class T>
constexpr bool kBytes = std::is_same_v<T, std::uint8_t>;
template <class T>
using Value = std::conditional_t<kBytes<T>, int, float>;

template <class T>
struct PlainWindow {
  Image<std::conditional_t<kBytes<T>, std::uint16_t, float>> pixels;
  // The filled part of the window, both ends included, in coordinates of the window. It is smaller
  // than the window where that hangs over an edge of the image.
  ImagePoint min, max;

  PlainWindow(const Image<T>& image, ImagePoint32f centre, int size) : pixels(size, size) {
    Functions<T>::kCopy(image.data(), image.step(), image.size(), pixels.data(), pixels.step(), pixels.size(), centre,
                        &min, &max);
  }
};

// Pixel (x, y) of a window round `centre` that is filled from `min` to `max`. Floats are made in pairs of rows, unless
// there are many.
template <class T, class S>
Value<T> Between(const Image<S>& image, ImagePoint32f centre, int size, ImagePoint min, ImagePoint max, int x, int y,
                 float leastX) {
  // The window is centred between its outermost pixels. A size of 17 round 30 starts at 22 with no
  // fraction; a size of 8 has a half of 3.5 and starts at 26.5, so it is blended half and half.
  const float half = 0.5f * static_cast<float>(size - 1), left = centre.x - half, top = centre.y - half;
  const float column = std::floor(left), row = std::floor(top);
  Position at = {static_cast<int>(column) + x, static_cast<int>(row) + y, left - column, top - row};
  // Bytes take the fractions as they are and round the blend to an integer, halves to even in the
  // default rounding mode.
  if constexpr (kBytes<T>) return static_cast<int>(std::nearbyint(Blended(image, at)));
  const bool words = std::is_same_v<S, std::uint16_t>;
  at.fx = std::max(at.fx, leastX);
  // Blended divides by fy in the second row of a pair. With fy = 0 that would be infinity times
  // zero, a NaN, so a tiny fraction takes its place. It must be applied in the first row too, for
  // both rows to share their weights.
  at.fy = std::max(at.fy, words ? 1e-9f : 1e-6f);
  // Pairs are counted from the first filled row, not from row 0 of the window. Floats lose the
  // pairing once the filled part spans more than 64 columns or rows; words keep it at every size.
  at.secondOfPair = (y - min.y) % 2 == 1 && (words || (max.x - min.x < 64 && max.y - min.y < 64));
  return static_cast<Value<T>>(Blended(image, at));
}

// Of a level, beyond whose edges its outermost pixels go on.
struct LevelGradients {
  Image<float> x, y;

  template <class T>
  explicit LevelGradients(const Image<T>& level) : x(level.width(), level.height()), y(level.width(), level.height()) {
    const auto [width, height] = level.size();
    Image<float> pixels(width, height);
    // The Scharr weights 3, 10, 3 across a distance of two pixels turn a slope of 1 into 32. A
    // factor of 1/32 brings that back to 1, and a factor of 4 makes it 128, the unit of bytes.
    Fill(pixels, [&](int i, int j, int) { return level(i, j) * (kBytes<T> ? 4 : 0.03125f); });
    int bytes = 0;
    DerivScharrGetBufferSize(width, height, MaskSize3x3, DataType32f, DataType32f, 1, &bytes);
    const WorkBuffer buffer(bytes);
    const auto derive = [&](auto filter, Image<float>& result) {
      filter(pixels.data(), pixels.step(), result.data(), result.step(), width, height, MaskSize3x3, BorderReplicate, 0,
             buffer.data());
    };
    // The filter for vertical edges differentiates along x, the one for horizontal edges along y.
    derive(DerivScharrVertBorder_32f, x);
    derive(DerivScharrHorizBorder_32f, y);
  }
};

template <class T>
struct Gradient {
  Value<T> x, y;
};

// From the pixels round a pixel of a window. All of this is exact for bytes, until it is rounded.
template <class T>
Gradient<T> Scharr(const PlainWindow<T>& window, int x, int y) {
  // These are 3/32 and 10/32. The three weights add up to 1/2 and the difference spans two pixels,
  // so a slope of 1 gives 1, in the same unit as LevelGradients. Reading a pixel on each side
  // means that x and y must keep off the outer ring of the window.
  const float side = 0.09375f, middle = 0.3125f;
  const auto pixel = [&](int i, int j) { return static_cast<float>(window.pixels(x + i, y + j)); };
  const auto across = [&](int j) { return pixel(1, j) - pixel(-1, j); };
  const auto smooth = [&](int j) { return middle * pixel(0, j) + side * pixel(-1, j) + side * pixel(1, j); };
  const float dx = side * across(-1) + middle * across(0) + side * across(1), dy = smooth(1) - smooth(-1);
  if constexpr (kBytes<T>) return {static_cast<int>(std::nearbyint(dx)), static_cast<int>(std::nearbyint(dy))};
  return {static_cast<Value<T>>(dx), static_cast<Value<T>>(dy)};
}

// Follows a point on one level. Returns its error, or a negative number if it is lost. Without `level`, the first
// window has gradients of its own.
template <class T>
double PlainFollow(const Image<T>& first, const Image<T>& second, ImagePoint32f point, ImagePoint32f& guess,
                   const LevelGradients* level, const Settings& settings) {
  // The first window is one pixel larger on each side, so that Scharr has neighbours at its rim.
  // Pixel (x, y) of the second window therefore matches (x + 1, y + 1) of the first.
  const int size = settings.window, withMargin = size + 2;
  const PlainWindow<T> a(first, point, withMargin);
  // Cuts the margin off again: with a window of 15, gradients exist at 1 to 15 of 0 to 16 at most.
  const ImagePoint min = {std::max(a.min.x, 1), std::max(a.min.y, 1)},
                   max = {std::min(a.max.x, size), std::min(a.max.y, size)};
  std::vector<Gradient<T>> gradients(withMargin * withMargin);
  for (int y = min.y; y <= max.y; ++y)
    for (int x = min.x; x <= max.x; ++x) {
      // Uses the trimmed `min`, so the pairs of rows start at the first row that has gradients.
      const auto between = [&](const auto& image) {
        return Between<T>(image, point, withMargin, min, max, x, y, 1e-6f);
      };
      gradients[y * withMargin + x] =
          level == nullptr ? Scharr(a, x, y) : Gradient<T>{between(level->x), between(level->y)};
    }

  // Far larger than a usual step, so that the first step is not taken for the reverse of one
  // before it.
  double lastX = first.width() + first.height(), lastY = lastX, error = 0;
  for (int i = 0; i < settings.maxIter; ++i) {
    const PlainWindow<T> b(second, guess, size);
    double xx = 0, xy = 0, yy = 0, bx = 0, by = 0, squares = 0, count = 0;
    // Only pixels filled in both windows count. This is worked out anew for each guess, as the
    // second window moves while the first stays.
    for (int y = std::max(min.y - 1, b.min.y); y <= std::min(max.y - 1, b.max.y); ++y)
      for (int x = std::max(min.x - 1, b.min.x); x <= std::min(max.x - 1, b.max.x); ++x) {
        const auto [dx, dy] = gradients[(y + 1) * withMargin + x + 1];
        // Bytes come from the copied window. Floats are blended again, because Between fixes the
        // order of the operations and with it the last bits.
        const Value<T> pixel = kBytes<T> ? b.pixels(x, y) : Between<T>(second, guess, size, b.min, b.max, x, y, 0);
        const double difference = a.pixels(x + 1, y + 1) - pixel;
        // The gradient of a byte is at most 16320, whose square, 266342400, fits an int. The sums
        // do not stay that small, which is why they are doubles.
        xx += dx * dx, xy += dx * dy, yy += dy * dy;
        bx += dx * difference, by += dy * difference;
        squares += difference * difference;
        ++count;
      }
    const double determinant = xx * yy - xy * xy;
    // Has to come before the test of the determinant, which is zero as well when nothing was
    // summed, and would report the wrong kind of loss.
    if (count == 0) return -2;
    // The gradients do not point in two directions, as on a flat patch, so the step has no single
    // solution. The limit is the machine epsilon of a double.
    if (determinant < 2.220446049250313e-16) return -1;
    // The root of the mean square for the guess before this step; the last step is not measured
    // again.
    error = std::sqrt(squares / count) / (kBytes<T> ? 128 : 1);
    // Solves the two equations by Cramer's rule. With xx = yy = 4, xy = 0, bx = 8 and by = 0, the
    // determinant is 16 and the step is 32 / 16 = 2 along x. The factor of 128 in bytes is squared
    // on both sides and cancels out.
    const double dx = (yy * bx - xy * by) / determinant, dy = (xx * by - xy * bx) / determinant;
    guess = {static_cast<float>(guess.x + dx), static_cast<float>(guess.y + dy)};
    // Tested after the guess has moved, so the short step still counts. A NaN on either side
    // compares false and the search goes on.
    if (settings.threshold * settings.threshold > dx * dx + dy * dy) break;
    // This step undoes the one before, so the guess swings between two places. Going back by half
    // a step settles in the middle: after +0.02 and -0.02 it ends 0.01 from either.
    if (std::fabs(lastX + dx) < 3.4526698e-4f && std::fabs(lastY + dy) < 3.4526698e-4f) {
      guess = {static_cast<float>(guess.x - dx / 2), static_cast<float>(guess.y - dy / 2)};
      break;
    }
    lastX = dx, lastY = dy;
  }
  return error;
}

template <class T>
Tracked PlainTrack(const Pyramid<T>& first, const Pyramid<T>& second, ImagePoint32f from, ImagePoint32f next,
                   const Settings& settings) {
  // Both helpers compute in double and round to float once. Merging two conversions into one would
  // change the last bits.
  const auto times = [](ImagePoint32f point, double factor) {
    return ImagePoint32f{static_cast<float>(point.x * factor), static_cast<float>(point.y * factor)};
  };
  const auto over = [](ImagePoint32f point, double divisor) {
    return ImagePoint32f{static_cast<float>(point.x / divisor), static_cast<float>(point.y / divisor)};
  };
  double error = 0;
  bool carried = false;  // from a large level, whose guess does not pass through `next`
  ImagePoint32f guess = {};
  // Each level overwrites `error`, so the one returned belongs to level 0.
  for (int level = settings.maxLev; level >= 0; --level) {
    const double scale = first.record->pScales[level];
    const ImageSize size = first.record->pSizes[level];
    // Once a level has used gradients of the window, `carried` stays true and the finer levels do
    // the same. The comparison is strict: a level of 70 x 50 is not whole under a bound of 70 x
    // 50.
    const bool wholeLevel = !carried && size.width < settings.bound.width && size.height < settings.bound.height;
    // A carried guess goes straight to the next finer level: with a scale of 0.5 on level 1, 10
    // becomes 20. Otherwise it starts from `next` in coordinates of level 0, and so is rounded by
    // different steps.
    guess = carried ? times(guess, 1 / first.record->pScales[1]) : times(next, scale);
    carried = !wholeLevel;
    const auto gradients = wholeLevel ? std::make_unique<LevelGradients>(*first.images[level]) : nullptr;
    error =
        PlainFollow(*first.images[level], *second.images[level], times(from, scale), guess, gradients.get(), settings);
    // Without an overlap, the point is where the guess had got to. Without a solution, it is
    // `next`: the caller's guess, or the result of the last whole level. Level 3 gives status 4,
    // and the error is 0 in both cases.
    if (error < 0) return {error == -2 ? over(guess, scale) : next, level + 1, 0};
    if (wholeLevel) next = over(guess, scale);
  }
  return {carried ? guess : next, 0, static_cast<float>(error)};
}

template <class T>
void TestExactly(double scale) {
  const auto waves = [=](double x, double y) { return scale * Waves(x, y); };
  // What the first image shows at (x, y) lies at (x + 2.3, y - 1.6) here.
  const auto moved = [=](double x, double y) { return scale * Waves(x - 2.3, y + 1.6); };
  int found = 0, lost = 0;
  for (const float rate : {2.0f, 1.7f}) {
    const Pyramid<T> first({70, 50}, 2, rate, waves), second({70, 50}, 2, rate, moved);
    // Even windows start between pixels, a window of 70 is beyond the limit for pairs of float
    // rows, and one of a single pixel has a determinant of zero but for rounding. Bounds of 70 x
    // 50 and 71 x 51 lie on either side of the strict comparison on level 0.
    for (const Settings& settings : {Settings{15, 2},
                                     {15, 2, {1000, 1000}},
                                     {8, 2, {45, 45}},
                                     {5, 1, {70, 50}, 3, 0},
                                     {1, 0},
                                     {21, 0, {71, 51}, 1},
                                     {70, 0},
                                     {16, 2, {60, 60}, 30, 0}})
      for (const ImagePoint32f point :
           {ImagePoint32f{30, 20}, {29.6f, 20}, {0, 0}, {2.5f, 47}, {68.9f, 25.2f}, {41.7f, -4}}) {
        SCOPED_TRACE(testing::Message() << "window " << settings.window << ", levels " << settings.maxLev << ", bound "
                                        << settings.bound.width << ", rate " << rate << ", point " << point.x << ", "
                                        << point.y);
        // Starts a little off the point, so that mixing up the point and the guess would show.
        const ImagePoint32f guess = {point.x + 0.4f, point.y};
        const Tracked tracked = Track(first, second, point, guess, settings);
        const Tracked expected = PlainTrack(first, second, point, guess, settings);
        EXPECT_EQ(tracked.status, expected.status);
        EXPECT_EQ(tracked.point.x, expected.point.x);
        EXPECT_EQ(tracked.point.y, expected.point.y);
        EXPECT_EQ(tracked.error, expected.error);
        (expected.status == 0 ? found : lost) += 1;
      }
  }
  // Of the 96 cases, enough must end each way; otherwise the comparison could pass while testing
  // only one outcome.
  EXPECT_GT(found, 30);
  EXPECT_GT(lost, 5);
}

TEST(OpticalFlow, TracksExactly) {
  TestExactly<std::uint8_t>(1);
  // The factors stretch the waves to 0 to 50000 for words, within 16 bits, and shrink them to 0 to
  // 2.5 for floats.
  TestExactly<std::uint16_t>(200);
  TestExactly<float>(0.01);
}

// ----

template <class T>
void TestMove(double scale) {
  const Pyramid<T> first({90, 70}, 2, 2, [=](double x, double y) { return scale * Waves(x, y); });
  const Pyramid<T> second({90, 70}, 2, 2, [=](double x, double y) { return scale * Waves(x - 2.3, y + 1.6); });
  // The bound of 91 x 71 just takes in level 0. The guess equals the point in each case, which is
  // what makes the run in place comparable.
  for (const Settings& settings : {Settings{15, 2},
                                   {15, 2, {91, 71}},
                                   {.window = 15, .maxLev = 2, .bound = {91, 71}, .inPlace = true},
                                   {70, 2, {46, 36}},
                                   {11, 1, {46, 36}}})
    for (const ImagePoint32f point : {ImagePoint32f{30, 20}, {45.3f, 51.8f}, {83, 10}}) {
      const Tracked tracked = Track(first, second, point, point, settings);
      EXPECT_EQ(tracked.status, 0);
      EXPECT_NEAR(tracked.point.x, point.x + 2.3, 0.04);
      EXPECT_NEAR(tracked.point.y, point.y - 1.6, 0.04);
      // The error is in units of the pixels, so it grows with the scale of the waves: less than 1
      // out of 250.
      EXPECT_LT(tracked.error, scale);
    }
}

TEST(OpticalFlow, FindsMovedPoints) {
  TestMove<std::uint8_t>(1);
  TestMove<std::uint16_t>(200);
  TestMove<float>(0.01);
}

TEST(OpticalFlow, TellsHowPointsAreLost) {
  const auto flat = [](double, double) { return 100; };
  const Pyramid<float> waves({64, 64}, 3, 2, Waves), plain({64, 64}, 3, 2, flat);
  // The first bound makes the tracker use gradients of the window, the second those of the whole
  // level on the small levels. Points must be lost in the same way with both.
  for (const ImageSize bound : {ImageSize{1, 1}, {20, 20}}) {
    const Settings settings = {7, 3, bound};
    const Tracked inFlat = Track(plain, waves, {30, 30}, {31, 32}, settings);
    // Lost on level 3, where the search starts, hence 3 + 1.
    EXPECT_EQ(inFlat.status, 4);
    EXPECT_EQ(inFlat.error, 0);
    EXPECT_EQ(inFlat.point.x, 31);  // the guess stays

    const Tracked outside = Track(waves, waves, {-300, 30}, {-300.3f, 30}, settings);
    EXPECT_EQ(outside.status, 4);
    EXPECT_EQ(outside.error, 0);
    EXPECT_EQ(outside.point.x, -300.3f);
  }
  // Texture on level 0 alone.
  Pyramid<float> onlyFine({64, 64}, 3, 2, flat);
  Fill(*onlyFine.images[0], [](int x, int y, int) { return Waves(x, y); });
  EXPECT_EQ(Track(onlyFine, onlyFine, {30, 30}, {30, 30}, {7, 0}).status, 0);
  // Level 1 is flat and is searched first, so the point is lost before level 0 could help.
  EXPECT_EQ(Track(onlyFine, onlyFine, {30, 30}, {30, 30}, {7, 1}).status, 2);

  // The last step leads to a place that is not a number.
  const Pyramid<float> damaged({64, 64}, 1, 2,
                               [](double x, double y) { return x == 30 && y == 30 ? NAN : Waves(x, y); });
  // The gradients come from the intact image, so there is a solution, but the differences hold a
  // NaN. With a single iteration, no later window could reveal it.
  const Tracked nowhere = Track(waves, damaged, {30, 30}, {30, 30}, {7, 0, {1, 1}, 1});
  EXPECT_EQ(nowhere.status, 1);
  EXPECT_EQ(nowhere.error, 0);
}

// Sums over a row of such stripes leave the range of an int.
TEST(OpticalFlow, FindsStrongStripes) {
  // Stripes two pixels wide that shift by one column every 8 rows. Without that slant there would
  // be no gradient along y and no solution. Where a row is unbroken, each |dx| is 16320, and 15
  // squares add up to 3995136000, more than an int holds.
  const auto stripes = [](double x, double y) {
    return (static_cast<int>(x) + static_cast<int>(y) / 8) / 2 % 2 == 0 ? 0 : 255;
  };
  const Pyramid<std::uint8_t> first({60, 60}, 1, 2, stripes),
      second({60, 60}, 1, 2, [=](double x, double y) { return stripes(x + 1, y); });
  EXPECT_EQ(Track(first, second, {30, 30}, {30, 30}, {15, 0}).status, 0);

  // The error is that of the guess before the last step: here, black against white.
  const Pyramid<std::uint8_t> inverted({60, 60}, 1, 2, [=](double x, double y) { return 255 - stripes(x, y); });
  EXPECT_NEAR(Track(first, inverted, {30, 30}, {30, 30}, {15, 0, {1, 1}, 1}).error, 255, 0.1);
}

TEST(OpticalFlow, TellsSizes) {
  int bytes = 0;
  const auto size = [&](int window, ImageSize bound, DataType type) {
    return ryxiOpticalFlowPyrLKGetSize(window, bound, type, 5, &bytes);
  };
  EXPECT_EQ(size(21, {64, 48}, DataType8u), StatusOk);
  // The sizes are exact, so a change to the layout of the state shows here even if the tracking
  // still works.
  EXPECT_EQ(bytes, 40 * 24 * 24 + 4 * 69 * 53 + 2 * 256 + 90);
  EXPECT_EQ(size(21, {64, 48}, DataType16u), StatusOk);
  // Words need 4 * 69 * 53 = 14628 bytes more than floats with the same window and bound.
  EXPECT_EQ(bytes, 48 * 24 * 24 + 12 * 69 * 53 + 4 * 2464 + 84);
  EXPECT_EQ(size(21, {64, 48}, DataType32f), StatusOk);
  EXPECT_EQ(bytes, 48 * 24 * 24 + 8 * 69 * 53 + 4 * 2464 + 84);
  // The type 99 is wrong as well: sizes are checked before types.
  EXPECT_EQ(size(0, {1, 1}, 99), ErrSize);
  EXPECT_EQ(size(1, {1, 0}, 99), ErrSize);
  EXPECT_EQ(size(1, {1, 1}, DataType16s), ErrDataType);
  EXPECT_EQ(ryxiOpticalFlowPyrLKGetSize(1, {1, 1}, DataType8u, 0, nullptr), ErrNullPtr);
  // At 40 bytes for each of 10000 x 10000 pixels, the total would pass 4000000000, which does not
  // fit the int that returns it.
  EXPECT_EQ(size(10000, {1, 1}, DataType8u), ErrSizeTooLarge);
  EXPECT_EQ(size(1, {100000000, 9}, DataType8u), ErrSizeTooLarge);
  EXPECT_EQ(size(1, {INT32_MAX, 1}, DataType32f), ErrSizeTooLarge);

  OpticalFlowPyrLKState* state;
  std::uint8_t buffer;
  // Both pointers are null too, yet the window of 0 is reported first.
  EXPECT_EQ(ryxiOpticalFlowPyrLKInit_8u_C1R(nullptr, {1, 1}, 0, 0, nullptr), ErrSize);
  EXPECT_EQ(ryxiOpticalFlowPyrLKInit_16u_C1R(&state, {1, 1}, 1, 0, nullptr), ErrNullPtr);
  EXPECT_EQ(ryxiOpticalFlowPyrLKInit_32f_C1R(nullptr, {1, 1}, 1, 0, &buffer), ErrNullPtr);
}

TEST(OpticalFlow, ChecksArguments) {
  Pyramid<std::uint16_t> first({40, 40}, 2, 2, Waves), second({40, 40}, 2, 2, Waves);
  // One pixel narrower or lower than the others, the least difference in size that must be
  // refused.
  const Pyramid<std::uint16_t> smaller({39, 40}, 2, 2, Waves), lower({40, 39}, 2, 2, Waves);
  int bytes = 0;
  ryxiOpticalFlowPyrLKGetSize(5, {9, 9}, DataType16u, 0, &bytes);
  const WorkBuffer buffer(bytes);
  OpticalFlowPyrLKState* state;
  ryxiOpticalFlowPyrLKInit_16u_C1R(&state, {9, 9}, 5, 0, buffer.data());

  const ImagePoint32f from = {9, 9};
  ImagePoint32f next = {8, 8};
  std::int8_t status = 99;
  float error = -1;
  const auto track = [&](const PyramidRecord* other, int count, int window, int maxLev, int maxIter, float threshold) {
    return ryxiOpticalFlowPyrLK_16u_C1R(first.record, other, &from, &next, &status, &error, count, window, maxLev,
                                        maxIter, threshold, state);
  };
  // Several calls hold more than one wrong argument and so pin the order of the checks: pointers,
  // then the count and the window, then the levels.
  EXPECT_EQ(track(nullptr, 0, 5, 2, 9, 0), ErrNullPtr);
  EXPECT_EQ(track(second.record, 0, 5, -1, 9, 0), ErrSize);
  EXPECT_EQ(track(second.record, 1, 6, -1, 9, 0), ErrSize);
  EXPECT_EQ(track(second.record, 1, 5, -1, 9, 0), ErrBadArg);
  EXPECT_EQ(track(second.record, 1, 5, 2, 0, 0), ErrBadArg);
  EXPECT_EQ(track(second.record, 1, 5, 2, 9, -1), ErrBadArg);
  EXPECT_EQ(track(second.record, 1, 5, 3, 9, 0), ErrBadArg);  // no such level
  // Lowers the top level of one pyramid at a time, as each must have the level asked for, and
  // restores it for the checks that follow.
  for (PyramidRecord* const pyramid : {first.record, second.record}) {
    pyramid->topLevel = 1;
    EXPECT_EQ(track(second.record, 1, 5, 2, 9, 0), ErrBadArg);
    pyramid->topLevel = 2;
  }
  EXPECT_EQ(track(smaller.record, 1, 5, 2, 9, 0), ErrSize);
  EXPECT_EQ(track(lower.record, 1, 5, 2, 9, 0), ErrSize);
  const auto withLevel = [&](void* image, int step) {
    // Copies the struct but not the arrays it points to. Writing through `saved` therefore changes
    // the second pyramid itself, and the old values have to be put back.
    const PyramidRecord saved = *second.record;
    void* const savedImage = saved.pImages[2];
    const int savedStep = saved.pSteps[2];
    saved.pImages[2] = image, saved.pSteps[2] = step;
    const Status result = track(second.record, 1, 5, 2, 9, 0);
    saved.pImages[2] = savedImage, saved.pSteps[2] = savedStep;
    return result;
  };
  EXPECT_EQ(withLevel(nullptr, 20), ErrNullPtr);
  EXPECT_EQ(withLevel(second.images[2]->data(), 0), ErrStep);
  // A row of 21 bytes cannot hold a whole number of two-byte pixels.
  EXPECT_EQ(withLevel(second.images[2]->data(), 21), ErrStepMultiple);
  EXPECT_EQ(
      ryxiOpticalFlowPyrLK_8u_C1R(first.record, second.record, &from, &next, &status, &error, 1, 5, 2, 9, 0, state),
      ErrContextMismatch);
  // None of the refused calls may have touched the outputs.
  EXPECT_EQ(next.x, 8);
  EXPECT_EQ(status, 99);
  EXPECT_EQ(error, -1);
  // NaN is not less than zero and passes the check for negative thresholds.
  EXPECT_EQ(track(second.record, 1, 5, 2, 9, NAN), StatusOk);
  EXPECT_EQ(status, 0);

  // A status could not name the levels of this one.
  const Pyramid<std::uint8_t> tall({300, 300}, 200, 1.01f, [](double, double) { return 0; });
  // Without a level 127, the ErrBadArg below could merely mean that there is no such level.
  ASSERT_GE(tall.record->topLevel, 127);
  // Takes over the buffer of the state for words, which must not be used from here on.
  ryxiOpticalFlowPyrLKInit_8u_C1R(&state, {9, 9}, 5, 0, buffer.data());
  const auto trackTall = [&](int maxLev) {
    return ryxiOpticalFlowPyrLK_8u_C1R(tall.record, tall.record, &from, &next, &status, &error, 1, 5, maxLev, 1, 0,
                                       state);
  };
  // Losing a point on level 127 would need status 128, and a signed byte ends at 127.
  EXPECT_EQ(trackTall(127), ErrBadArg);
  // The images are flat, so the point cannot be followed. That is told by its status, not by the
  // result of the call.
  EXPECT_EQ(trackTall(126), StatusOk);
}

TEST(OpticalFlow, MultipliesImages) {
  struct Case {
    std::int16_t pixel, value;
    int scaleFactor;
    std::int16_t product;
  };
  // The product is divided by 2 to the scale factor, rounded with halves to even, and limited to
  // 16 bits. So 3 / 2 gives 2 and 5 / 2 gives 2 as well. Factors of -99 are beyond a shift of an
  // int: zero must stay zero and 1 must end at the limit.
  for (const Case& c : {Case{3, 1, 0, 3},
                        {8192, 4, 0, 32767},
                        {-8192, 4, 0, -32768},
                        {-32768, -1, 0, 32767},
                        {1, 1, 1, 0},
                        {3, 1, 1, 2},
                        {5, 1, 1, 2},
                        {-3, 1, 1, -2},
                        {3, 2, 2, 2},
                        {-3, 2, 2, -2},
                        {-32768, -32768, 30, 1},
                        {-32768, -16384, 30, 0},
                        {-32768, -32768, 31, 0},
                        {20000, 1, -1, 32767},
                        {1, 1, -14, 16384},
                        {-2, 1, -14, -32768},
                        {-1, 1, -15, -32768},
                        {0, 5, -15, 0},
                        {7, 0, -99, 0},
                        {1, 1, -99, 32767}}) {
    std::int16_t product = 99;
    EXPECT_EQ(MulConstImage16sSfs(&c.pixel, 2, c.value, &product, 2, 1, 1, c.scaleFactor), StatusOk);
    EXPECT_EQ(product, c.product) << c.pixel << " * " << c.value << ", " << c.scaleFactor;
  }
  // As a signed word this would be -1, so the conversion must read it as unsigned. Its half is
  // exact in a float.
  const std::uint16_t word = 65535;
  float real = 0;
  EXPECT_EQ(ConvertImage16u32f(&word, 0, &real, 4, 1, 1), ErrStep);
  EXPECT_EQ(ConvertImage16u32f(&word, 2, &real, 4, 1, 1), StatusOk);
  EXPECT_EQ(MulConstImage32f(&real, 4, 0.5f, &real, 4, 1, 1), StatusOk);
  EXPECT_EQ(real, 32767.5f);
}

}  // namespace
