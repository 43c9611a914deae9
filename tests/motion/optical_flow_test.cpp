#include "ryxcv/optical_flow.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

#include "motion/flow/multiply_images.h"
#include "ryxcv/copy_subpix.h"
#include "support/image.h"

using namespace ryxcv;

namespace {

// A pyramid whose images show value(x, y), in the coordinates of level 0.
template <class T>
struct Pyramid {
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
      Fill(*images[i], [&](int x, int y, int) { return value(x / record->pScales[i], y / record->pScales[i]); });
      record->pImages[i] = images[i]->data();
      record->pSteps[i] = images[i]->step();
    }
  }
  static int RecordSize(ImageSize size, int topLevel, float rate) {
    int record = 0, buffer = 0;
    ryxiPyramidGetSize(&record, &buffer, topLevel, size, rate);
    return record;
  }
};

struct Tracked {
  ImagePoint32f point;
  int status;
  float error;
};

template <class T>
struct Functions;
template <>
struct Functions<std::uint8_t> {
  static constexpr DataType type = DataType8u;
  static constexpr auto init = ryxiOpticalFlowPyrLKInit_8u_C1R;
  static constexpr auto track = ryxiOpticalFlowPyrLK_8u_C1R;
};
template <>
struct Functions<std::uint16_t> {
  static constexpr DataType type = DataType16u;
  static constexpr auto init = ryxiOpticalFlowPyrLKInit_16u_C1R;
  static constexpr auto track = ryxiOpticalFlowPyrLK_16u_C1R;
};
template <>
struct Functions<float> {
  static constexpr DataType type = DataType32f;
  static constexpr auto init = ryxiOpticalFlowPyrLKInit_32f_C1R;
  static constexpr auto track = ryxiOpticalFlowPyrLK_32f_C1R;
};

struct Settings {
  int window, maxLev;
  ImageSize bound = {1, 1};
  int maxIter = 30;
  float threshold = 0.01f;
};

// Tracks one point in a state of just the right size.
template <class T>
Tracked Track(const Pyramid<T>& first, const Pyramid<T>& second, ImagePoint32f from, ImagePoint32f guess,
              const Settings& settings) {
  using F = Functions<T>;
  int bytes = 0;
  EXPECT_EQ(ryxiOpticalFlowPyrLKGetSize(settings.window, settings.bound, F::type, 0, &bytes), StatusOk);
  const WorkBuffer buffer(bytes);
  std::memset(buffer.data(), 0xFF, bytes);  // NaNs
  OpticalFlowPyrLKState* state = nullptr;
  EXPECT_EQ(F::init(&state, settings.bound, settings.window, 0, buffer.data()), StatusOk);
  std::int8_t status = 99;
  float error = -1;
  EXPECT_EQ(F::track(first.record, second.record, &from, &guess, &status, &error, 1, settings.window, settings.maxLev,
                     settings.maxIter, settings.threshold, state),
            StatusOk);
  return {guess, status, error};
}

// Waves in all directions, between 0 and 250.
double Waves(double x, double y) {
  return 125 + 50 * std::sin(0.21 * x + 0.07 * y) + 45 * std::cos(0.19 * y - 0.05 * x) + 30 * std::sin(0.13 * (x + y));
}

// ---- A plain reading of the tracking of bytes. Windows hold 128 times their values.

struct PlainWindow {
  Image<std::uint16_t> pixels;
  ImagePoint min, max;

  PlainWindow(const Image<std::uint8_t>& image, ImagePoint32f centre, int size) : pixels(size, size) {
    ryxiCopySubpixIntersect_8u16u_C1R_Sfs(image.data(), image.step(), image.size(), pixels.data(), pixels.step(),
                                          pixels.size(), centre, &min, &max, -7);
  }
};

struct Gradient {
  double x, y;
};

// Scharr's sums round a pixel.
template <class Pixel>
Gradient Scharr(Pixel pixel) {
  const auto across = [&](int y) { return pixel(1, y) - pixel(-1, y); };
  const auto down = [&](int x) { return pixel(x, 1) - pixel(x, -1); };
  return {3.0 * across(-1) + 10 * across(0) + 3 * across(1), 3.0 * down(-1) + 10 * down(0) + 3 * down(1)};
}

// The gradient at a place between the pixels of a level whose pixels all have one.
Gradient GradientOfLevel(const Image<std::uint8_t>& image, float left, float top, int x, int y) {
  const float wholeX = std::floor(left), wholeY = std::floor(top), fx = left - wholeX, fy = top - wholeY;
  const auto at = [&](int i, int j) {
    const int column = static_cast<int>(wholeX) + x + i, row = static_cast<int>(wholeY) + y + j;
    return Scharr([&](int u, int v) {
      return 4 * image(std::clamp(column + u, 0, image.width() - 1), std::clamp(row + v, 0, image.height() - 1));
    });
  };
  const auto blend = [&](double Gradient::*side) {
    const auto pixel = [&](int i, int j) { return static_cast<float>(at(i, j).*side); };
    return std::nearbyint((pixel(0, 0) * ((1 - fx) * (1 - fy)) + pixel(1, 0) * (fx * (1 - fy))) +
                          (pixel(0, 1) * ((1 - fx) * fy) + pixel(1, 1) * (fx * fy)));
  };
  return {blend(&Gradient::x), blend(&Gradient::y)};
}

// Follows a point on one level. Returns its error, or a negative number if it is lost.
double PlainFollow(const Image<std::uint8_t>& first, const Image<std::uint8_t>& second, ImagePoint32f point,
                   ImagePoint32f& guess, bool wholeLevel, const Settings& settings) {
  const int size = settings.window;
  const PlainWindow a(first, point, size + 2);
  double lastX = first.width() + first.height(), lastY = lastX, error = 0;
  for (int i = 0; i < settings.maxIter; ++i) {
    const PlainWindow b(second, guess, size);
    double xx = 0, xy = 0, yy = 0, bx = 0, by = 0, squares = 0, count = 0;
    for (int y = std::max(a.min.y - 1, b.min.y); y <= std::min(a.max.y - 1, b.max.y); ++y)
      for (int x = std::max(a.min.x - 1, b.min.x); x <= std::min(a.max.x - 1, b.max.x); ++x) {
        const float margin = static_cast<float>(size + 1) / 2;
        Gradient gradient = Scharr([&](int u, int v) { return a.pixels(x + 1 + u, y + 1 + v) / 32.0; });
        if (wholeLevel) gradient = GradientOfLevel(first, point.x - margin, point.y - margin, x + 1, y + 1);
        const double dx = std::nearbyint(gradient.x), dy = std::nearbyint(gradient.y);
        const double difference = a.pixels(x + 1, y + 1) - b.pixels(x, y);
        xx += dx * dx, xy += dx * dy, yy += dy * dy;
        bx += dx * difference, by += dy * difference;
        squares += difference * difference;
        ++count;
      }
    const double determinant = xx * yy - xy * xy;
    if (count == 0) return -2;
    if (determinant < 2.220446049250313e-16) return -1;
    error = std::sqrt(squares / count) / 128;
    const double dx = (yy * bx - xy * by) / determinant, dy = (xx * by - xy * bx) / determinant;
    guess = {static_cast<float>(guess.x + dx), static_cast<float>(guess.y + dy)};
    if (settings.threshold * settings.threshold > dx * dx + dy * dy) break;
    if (std::fabs(lastX + dx) < 3.4526698e-4f && std::fabs(lastY + dy) < 3.4526698e-4f) {
      guess = {static_cast<float>(guess.x - dx / 2), static_cast<float>(guess.y - dy / 2)};
      break;
    }
    lastX = dx, lastY = dy;
  }
  return error;
}

Tracked PlainTrack(const Pyramid<std::uint8_t>& first, const Pyramid<std::uint8_t>& second, ImagePoint32f from,
                   ImagePoint32f next, const Settings& settings) {
  const auto times = [](ImagePoint32f point, double factor) {
    return ImagePoint32f{static_cast<float>(point.x * factor), static_cast<float>(point.y * factor)};
  };
  const auto over = [](ImagePoint32f point, double divisor) {
    return ImagePoint32f{static_cast<float>(point.x / divisor), static_cast<float>(point.y / divisor)};
  };
  double error = 0;
  bool carried = false;  // from a large level, whose guess does not pass through `next`
  ImagePoint32f guess = {};
  for (int level = settings.maxLev; level >= 0; --level) {
    const double scale = first.record->pScales[level];
    const ImageSize size = first.record->pSizes[level];
    const bool wholeLevel = !carried && size.width < settings.bound.width && size.height < settings.bound.height;
    guess = carried ? times(guess, 1 / first.record->pScales[1]) : times(next, scale);
    carried = !wholeLevel;
    error = PlainFollow(*first.images[level], *second.images[level], times(from, scale), guess, wholeLevel, settings);
    if (error < 0) return {error == -2 ? over(guess, scale) : next, level + 1, 0};
    if (wholeLevel) next = over(guess, scale);
  }
  return {carried ? guess : next, 0, static_cast<float>(error)};
}

TEST(OpticalFlow, TracksBytesExactly) {
  const auto moved = [](double x, double y) { return Waves(x - 2.3, y + 1.6); };
  int found = 0, lost = 0;
  for (const float rate : {2.0f, 1.7f}) {
    const Pyramid<std::uint8_t> first({70, 50}, 2, rate, Waves), second({70, 50}, 2, rate, moved);
    for (const Settings& settings : {Settings{15, 2},
                                     {15, 2, {1000, 1000}},
                                     {8, 2, {45, 45}},
                                     {5, 1, {70, 50}, 3, 0},
                                     {1, 0},
                                     {21, 0, {71, 51}, 1},
                                     {16, 2, {60, 60}, 30, 0}})
      for (const ImagePoint32f point : {ImagePoint32f{30, 20}, {0, 0}, {2.5f, 47}, {68.9f, 25.2f}, {41.7f, -4}}) {
        SCOPED_TRACE(testing::Message() << "window " << settings.window << ", levels " << settings.maxLev << ", bound "
                                        << settings.bound.width << ", rate " << rate << ", point " << point.x << ", "
                                        << point.y);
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
  EXPECT_GT(found, 30);
  EXPECT_GT(lost, 5);
}

// ----

template <class T>
void TestMove(double scale) {
  const Pyramid<T> first({90, 70}, 2, 2, [=](double x, double y) { return scale * Waves(x, y); });
  const Pyramid<T> second({90, 70}, 2, 2, [=](double x, double y) { return scale * Waves(x - 2.3, y + 1.6); });
  for (const Settings& settings : {Settings{15, 2}, {15, 2, {91, 71}}, {70, 2, {46, 36}}, {11, 1, {46, 36}}})
    for (const ImagePoint32f point : {ImagePoint32f{30, 20}, {45.3f, 51.8f}, {83, 10}}) {
      const Tracked tracked = Track(first, second, point, point, settings);
      EXPECT_EQ(tracked.status, 0);
      EXPECT_NEAR(tracked.point.x, point.x + 2.3, 0.04);
      EXPECT_NEAR(tracked.point.y, point.y - 1.6, 0.04);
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
  for (const ImageSize bound : {ImageSize{1, 1}, {20, 20}}) {
    const Settings settings = {7, 3, bound};
    const Tracked inFlat = Track(plain, waves, {30, 30}, {31, 32}, settings);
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
  EXPECT_EQ(Track(onlyFine, onlyFine, {30, 30}, {30, 30}, {7, 1}).status, 2);
}

// Sums over a row of such stripes leave the range of an int.
TEST(OpticalFlow, FindsStrongStripes) {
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
  EXPECT_EQ(bytes, 40 * 24 * 24 + 4 * 69 * 53 + 2 * 256 + 90);
  EXPECT_EQ(size(21, {64, 48}, DataType16u), StatusOk);
  EXPECT_EQ(bytes, 48 * 24 * 24 + 12 * 69 * 53 + 4 * 2464 + 84);
  EXPECT_EQ(size(21, {64, 48}, DataType32f), StatusOk);
  EXPECT_EQ(bytes, 48 * 24 * 24 + 8 * 69 * 53 + 4 * 2464 + 84);
  EXPECT_EQ(size(0, {1, 1}, 99), ErrSize);
  EXPECT_EQ(size(1, {1, 0}, 99), ErrSize);
  EXPECT_EQ(size(1, {1, 1}, DataType16s), ErrDataType);
  EXPECT_EQ(ryxiOpticalFlowPyrLKGetSize(1, {1, 1}, DataType8u, 0, nullptr), ErrNullPtr);
  EXPECT_EQ(size(10000, {1, 1}, DataType8u), ErrSizeTooLarge);
  EXPECT_EQ(size(1, {100000000, 9}, DataType8u), ErrSizeTooLarge);
  EXPECT_EQ(size(1, {INT32_MAX, 1}, DataType32f), ErrSizeTooLarge);

  OpticalFlowPyrLKState* state;
  std::uint8_t buffer;
  EXPECT_EQ(ryxiOpticalFlowPyrLKInit_8u_C1R(nullptr, {1, 1}, 0, 0, nullptr), ErrSize);
  EXPECT_EQ(ryxiOpticalFlowPyrLKInit_16u_C1R(&state, {1, 1}, 1, 0, nullptr), ErrNullPtr);
  EXPECT_EQ(ryxiOpticalFlowPyrLKInit_32f_C1R(nullptr, {1, 1}, 1, 0, &buffer), ErrNullPtr);
}

TEST(OpticalFlow, ChecksArguments) {
  Pyramid<std::uint16_t> first({40, 40}, 2, 2, Waves), second({40, 40}, 2, 2, Waves);
  const Pyramid<std::uint16_t> smaller({39, 40}, 2, 2, Waves);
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
  EXPECT_EQ(track(nullptr, 0, 5, 2, 9, 0), ErrNullPtr);
  EXPECT_EQ(track(second.record, 0, 5, -1, 9, 0), ErrSize);
  EXPECT_EQ(track(second.record, 1, 6, -1, 9, 0), ErrSize);
  EXPECT_EQ(track(second.record, 1, 5, -1, 9, 0), ErrBadArg);
  EXPECT_EQ(track(second.record, 1, 5, 2, 0, 0), ErrBadArg);
  EXPECT_EQ(track(second.record, 1, 5, 2, 9, -1), ErrBadArg);
  EXPECT_EQ(track(second.record, 1, 5, 3, 9, 0), ErrBadArg);  // no such level
  EXPECT_EQ(track(smaller.record, 1, 5, 2, 9, 0), ErrSize);
  const auto withLevel = [&](void* image, int step) {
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
  EXPECT_EQ(withLevel(second.images[2]->data(), 21), ErrStepMultiple);
  EXPECT_EQ(
      ryxiOpticalFlowPyrLK_8u_C1R(first.record, second.record, &from, &next, &status, &error, 1, 5, 2, 9, 0, state),
      ErrContextMismatch);
  EXPECT_EQ(next.x, 8);
  EXPECT_EQ(status, 99);
  EXPECT_EQ(error, -1);
  EXPECT_EQ(track(second.record, 1, 5, 2, 9, NAN), StatusOk);
  EXPECT_EQ(status, 0);

  // A status could not name the levels of this one.
  const Pyramid<std::uint8_t> tall({300, 300}, 200, 1.01f, Waves);
  ASSERT_GE(tall.record->topLevel, 127);
  ryxiOpticalFlowPyrLKInit_8u_C1R(&state, {9, 9}, 5, 0, buffer.data());
  const auto trackTall = [&](int maxLev) {
    return ryxiOpticalFlowPyrLK_8u_C1R(tall.record, tall.record, &from, &next, &status, &error, 1, 5, maxLev, 1, 0,
                                       state);
  };
  EXPECT_EQ(trackTall(127), ErrBadArg);
  EXPECT_EQ(trackTall(126), StatusOk);
}

TEST(OpticalFlow, MultipliesImages) {
  struct Case {
    std::int16_t pixel, value;
    int scaleFactor;
    std::int16_t product;
  };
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
  const std::uint16_t word = 65535;
  float real = 0;
  EXPECT_EQ(ConvertImage16u32f(&word, 0, &real, 4, 1, 1), ErrStep);
  EXPECT_EQ(ConvertImage16u32f(&word, 2, &real, 4, 1, 1), StatusOk);
  EXPECT_EQ(MulConstImage32f(&real, 4, 0.5f, &real, 4, 1, 1), StatusOk);
  EXPECT_EQ(real, 32767.5f);
}

}  // namespace
