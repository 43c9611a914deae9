/*
 * Compares an inpainting call, which fills masked pixels from their surroundings, with a slow
 * reference. March turns the mask into distances, and State sizes and builds the library's state
 * from both, after which its Fill can run on several images. For the reference, ExpectedFill sorts
 * the masked pixels by distance and has Plain estimate them in turn, so that later estimates read
 * earlier ones. The other tests cover odd distances, reported sizes and the order of argument
 * checks.
 */
#include "ryxcv/inpaint.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <utility>
#include <vector>

#include "ryxcv/distance.h"
#include "support/image.h"

namespace {

// A built state with its memory.
struct State {
  // The record and the buffer are allocated before init gets them. EXPECT is used because ASSERT
  // returns from its function, which a constructor doesn't allow.
  State(const Image<float>& distances, const Image<std::uint8_t>& mask, float radius, InpaintMethod method,
        int channels)
      : channels_(channels),
        record_(Sizes(mask, radius, method, channels).first),
        buffer_(Sizes(mask, radius, method, channels).second) {
    const auto init = channels == 1 ? ryxiInpaintInit_8u_C1R : ryxiInpaintInit_8u_C3R;
    EXPECT_EQ(init(&state_, distances.data(), distances.step(), mask.data(), mask.step(), mask.size(), radius, method,
                   record_.data(), buffer_.data()),
              StatusOk);
  }
  static std::pair<int, int> Sizes(const Image<std::uint8_t>& mask, float radius, InpaintMethod method, int channels) {
    std::pair<int, int> sizes;
    EXPECT_EQ(ryxiInpaintGetSize(mask.data(), mask.step(), mask.size(), radius, method, channels, &sizes.first,
                                 &sizes.second),
              StatusOk);
    return sizes;
  }
  void Fill(const Image<std::uint8_t>& source, Image<std::uint8_t>& result) {
    const auto inpaint = channels_ == 1 ? ryxiInpaint_8u_C1R : ryxiInpaint_8u_C3R;
    EXPECT_EQ(
        inpaint(source.data(), source.step(), result.data(), result.step(), source.size(), state_, buffer_.data()),
        StatusOk);
  }

  InpaintState* state_ = nullptr;
  int channels_;
  WorkBuffer record_, buffer_;
};

// Returns its argument so that the call can stand among the arguments of State, whose constructor
// then sees the finished distances.
Image<float>& March(const Image<std::uint8_t>& mask, Image<float>& distances) {
  int bytes = 0;
  ryxiFastMarchingGetBufferSize_8u32f_C1R(mask.size(), &bytes);
  const WorkBuffer buffer(bytes);
  ryxiFastMarching_8u32f_C1R(mask.data(), mask.step(), distances.data(), distances.step(), mask.size(), 3,
                             buffer.data());
  return distances;
}

// ---- A plain reading: every gradient is taken from the image and the pixels that are still missing.

struct Plain {
  const Image<float>& distances;
  Image<std::uint8_t>& image;
  std::vector<bool> missing;
  int left, top, right, bottom;  // the band: what is read around the mask
  float radius;
  InpaintMethod method;

  bool InBand(int x, int y) const { return left <= x && x < right && top <= y && y < bottom; }
  // The band stays within the image, so testing it first also keeps the index valid.
  bool Known(int x, int y) const { return InBand(x, y) && !missing[y * image.width() + x]; }

  // Takes differences only towards known neighbours; without one the result is 0. For 10, 20, 50
  // in a row, marching gives 2 * (10 + 30) = 80 and the isophote method 10 + 30 = 40. If the 50 is
  // missing, they give 10 and 20. Only marching keeps the sign.
  int Gradient(int x, int y, int c, int dx, int dy) const {
    const bool before = Known(x - dx, y - dy), after = Known(x + dx, y + dy), both = before && after;
    const int here = image(x, y, c);
    const int a = before ? here - image(x - dx, y - dy, c) : 0, b = after ? image(x + dx, y + dy, c) - here : 0;
    return method == InpaintMarching ? (both ? 2 : 1) * (a + b) : (both ? 1 : 2) * (std::abs(a) + std::abs(b));
  }
  // A slope in units of 1/4096, cut to an integer. At the rim of the band the pixel replaces its
  // absent neighbour, and the difference spans one pixel instead of two: a slope of 1 gives 2 *
  // 2048 or 1 * 4096.
  int DistanceGradient(int x, int y, int dx, int dy) const {
    const bool before = InBand(x - dx, y - dy), after = InBand(x + dx, y + dy);
    const float a = distances(before ? x - dx : x, before ? y - dy : y);
    const float b = distances(after ? x + dx : x, after ? y + dy : y);
    return static_cast<std::int16_t>(static_cast<int>((b - a) * (before && after ? 2048 : 4096)));
  }

  // The part of the weight that both methods compute before they see the image, and what the pixel's place makes of it.
  float Weight(int x, int y, int u, int v, int c, bool inside) const {
    // The offset from the known pixel (u, v) to the one being filled. The latter is still marked
    // as missing, so the two never coincide and length is above 0.
    const int bx = x - u, by = y - v;
    const float square = static_cast<float>(bx * bx + by * by), length = std::sqrt(square);
    if (method == InpaintMarching) {
      float along = static_cast<float>(DistanceGradient(x, y, 1, 0) * bx + DistanceGradient(x, y, 0, 1) * by);
      if (along == 0) along = 2.5e-25f;
      // 0.000244140625 is 1 / 4096 and undoes the scale of DistanceGradient. For equal distances
      // and a slope of 1 along x, the offset (1, 0) weighs 1 and (2, 0) weighs 2 / 8 = 0.25.
      const float level = 0.000244140625f / (std::fabs(distances(u, v) - distances(x, y)) + 1);
      // Both forms agree on paper but round in a different order, which can tip the final byte, so
      // keep them apart.
      return std::fabs(inside ? level * (1 / (square * length)) * along : level / (length * square) * along);
    }
    const int gx = Gradient(u, v, c, 1, 0), gy = Gradient(u, v, c, 0, 1);
    // The cross product of offset and gradient: 0 along the gradient, largest along a line of
    // equal brightness. In a flat spot sum is 0 too, and the 1e-6f branches below avoid 0 / 0.
    const float across = std::fabs(static_cast<float>(by * gx - bx * gy));
    const float sum = static_cast<float>(gx * gx + gy * gy), falloff = square * square + 1;
    // Matches the form below except when across is 0: here 1e-6f is also divided by length, there
    // it isn't.
    if (inside) return 1 / (length * falloff) * (across == 0 ? 1e-6f : across / std::sqrt(sum));
    const float share = across == 0 ? 1e-6f : across / std::sqrt(sum * square);
    return image.channels() == 1 ? share / falloff : share * (1 / falloff);
  }

  std::uint8_t Estimate(int x, int y, int c) const {
    const int reach = static_cast<int>(radius);
    const bool inside = InBand(x - reach, y - reach) && InBand(x + reach, y + reach);
    // Radius 2.7 has a reach of 2. With the whole window in the band the limit is 7.29, and the
    // offset (2, 1), square 5, counts. At the rim the limit is 4, and it doesn't.
    const float limit = inside ? radius * radius : static_cast<float>(reach * reach);
    // Starting above 0 keeps values / weights defined when nothing around is known; the pixel then
    // becomes 0, as in a masked 1x1 image.
    float weights = 1e-30f, values = 0, gradientX = 0, gradientY = 0;
    for (int v = y - reach; v <= y + reach; ++v)
      for (int u = x - reach; u <= x + reach; ++u) {
        if (!Known(u, v) || static_cast<float>((u - x) * (u - x) + (v - y) * (v - y)) > limit) continue;
        const float weight = Weight(x, y, u, v, c, inside);
        weights += weight;
        values += static_cast<float>(image(u, v, c)) * weight;
        gradientX -= static_cast<float>(Gradient(u, v, c, 1, 0) * (x - u)) * weight;
        gradientY -= static_cast<float>(Gradient(u, v, c, 0, 1) * (y - v)) * weight;
      }
    // With next to no weight, the mean of the known direct neighbours takes over: 10 and 20 give
    // 255 * 30 / 510 = 15. At the rim the tiny sums gathered so far stay in.
    if (weights < 1e-4f) {
      const float scale = inside ? 255 : 1;
      gradientX = gradientY = 0;
      if (inside) values = 0;
      float known = 0;
      for (const auto [u, v] : {ImagePoint{x, y - 1}, {x - 1, y}, {x + 1, y}, {x, y + 1}})
        if (Known(u, v)) known += scale, values += scale * image(u, v, c);
      weights += known;
    }
    if (method == InpaintIsophote) return static_cast<std::uint8_t>(values / weights + 0.5f);
    const float length = static_cast<float>(std::sqrt(double{gradientX} * gradientX + double{gradientY} * gradientY));
    // The gradient adds only its direction, a shift of at most about 1.41 either way. The clamp is
    // needed because a mean of 255 can end above 256; 1e-20 prevents 0 / 0.
    const double value = double{gradientX + gradientY} / (length + 1e-20) + 0.5 + double{values / weights};
    return static_cast<std::uint8_t>(std::clamp(value, 0.0, 255.0));
  }
};

void ExpectedFill(const Image<float>& distances, const Image<std::uint8_t>& mask, float radius, InpaintMethod method,
                  Image<std::uint8_t>& image) {
  // An estimate reads pixels up to its reach, and the gradient there reads one further, hence the
  // 1.
  const int width = mask.width(), height = mask.height(), margin = static_cast<int>(radius) + 1;
  // The band starts inside out, so the first masked pixel sets all sides. At width 30, x = 10 with
  // margin 3 gives 7 up to, but not including, 14.
  Plain plain = {distances, image, std::vector<bool>(width * height), width, height, 0, 0, radius, method};
  std::vector<int> order;
  for (int i = 0; i < width * height; ++i) {
    const int x = i % width, y = i / width;
    if (mask(x, y) == 0) continue;
    order.push_back(i);
    plain.missing[i] = true;
    plain.left = std::min(plain.left, std::max(x - margin, 0));
    plain.top = std::min(plain.top, std::max(y - margin, 0));
    plain.right = std::max(plain.right, std::min(x + margin + 1, width));
    plain.bottom = std::max(plain.bottom, std::min(y + margin + 1, height));
  }
  const auto distance = [&](int i) { return std::max(distances(i % width, i / width), 0.0f); };
  // The index breaks ties, so equal distances are filled row by row. The distances must not be
  // NaN, which passes through std::max and can leave the sort without a consistent order.
  std::sort(order.begin(), order.end(),
            [&](int a, int b) { return std::pair(distance(a), a) < std::pair(distance(b), b); });
  for (const int i : order) {
    for (int c = 0; c < image.channels(); ++c) image(i % width, i / width, c) = plain.Estimate(i % width, i / width, c);
    // Cleared after the last channel, or the pixel would count as a known source for its own
    // remaining channels.
    plain.missing[i] = false;
  }
}

void CopyPixels(const Image<std::uint8_t>& from, Image<std::uint8_t>& to) {
  Fill(to, [&](int x, int y, int c) { return from(x, y, c); });
}

TEST(Inpaint, FillsFromTheEdgeInwards) {
  unsigned seed = 0;
  for (const InpaintMethod method : {InpaintMarching, InpaintIsophote})
    for (const int channels : {1, 3})
      for (const float radius : {1.0f, 1.5f, 2.7f, 4.0f})
        for (const ImageSize size : {ImageSize{1, 1}, {1, 9}, {7, 2}, {12, 10}, {30, 24}}) {
          SCOPED_TRACE(testing::Message() << size.width << "x" << size.height << ", " << channels
                                          << " channels, method " << method << ", radius " << radius);
          std::mt19937 random(++seed);
          Image<std::uint8_t> mask(size.width, size.height, 1, {.slack = 1});
          // A block and a few single pixels.
          const int side = size.width / 3 + 1, from = seed % 2 * size.width / 3;
          // Even seeds put the block in the corner, where windows cross the image border. At width
          // 30 it covers 0 to 10, or 10 to 20 for odd seeds.
          Fill(mask, [&](int x, int y, int) {
            return (from <= x && x < from + side && from <= y && y < from + side) || random() % 16 == 0 ? 9 : 0;
          });
          Image<float> distances(size.width, size.height);
          State state(March(mask, distances), mask, radius, method, channels);

          Image<std::uint8_t> source(size.width, size.height, channels, {.slack = 2});
          Image<std::uint8_t> result(size.width, size.height, channels, {.slack = 5});
          Image<std::uint8_t> expected(size.width, size.height, channels);
          // One state serves both sources and the call in place below, since it is built from mask
          // and distances alone.
          for (int repeat = 0; repeat < 2; ++repeat) {
            FillRandom(source, repeat == 0 ? 0 : 90, repeat == 0 ? 255 : 95, seed);
            state.Fill(source, result);
            CopyPixels(source, expected);
            ExpectedFill(distances, mask, radius, method, expected);
            ExpectSame(result, expected);
          }
          state.Fill(source, source);  // in place
          ExpectSame(source, expected);
          if (testing::Test::HasFailure()) return;
        }
}

// Distances that don't fit the mask decide only the order.
TEST(Inpaint, FillsJustTheMaskWhateverTheDistances) {
  Image<std::uint8_t> mask(9, 9), source(9, 9), result(9, 9), expected(9, 9);
  Fill(mask, [](int x, int y, int) { return x / 3 == 1 && y / 3 == 1; });
  FillRandom(source, 0, 255);
  const float nan = std::numeric_limits<float>::quiet_NaN(), infinity = std::numeric_limits<float>::infinity();
  for (const float distance : {0.0f, -1.0f, 1.0f, nan, infinity}) {
    SCOPED_TRACE(distance);
    Image<float> distances(9, 9);
    Fill(distances, [=](int, int, int) { return distance; });
    State(distances, mask, 2, InpaintIsophote, 1).Fill(source, result);
    CopyPixels(source, expected);
    // The reference needs distances that can be sorted, and equal ones give row order whatever
    // their value. The image made from the odd distances is already finished.
    Fill(distances, [](int, int, int) { return 1; });
    ExpectedFill(distances, mask, 2, InpaintIsophote, expected);
    ExpectSame(result, expected);
  }
}

TEST(Inpaint, TellsSizes) {
  Image<std::uint8_t> mask(100, 100);
  Fill(mask, [](int, int, int) { return 0; });
  EXPECT_EQ(State::Sizes(mask, 2, 0, 1), std::pair(128, 0));
  mask(10, 10) = 1;
  // A single masked pixel raises both sizes; method and channel count change the state's size as
  // well.
  EXPECT_EQ(State::Sizes(mask, 2, InpaintMarching, 1), std::pair(3648, 633));
  EXPECT_EQ(State::Sizes(mask, 2, InpaintIsophote, 1).first, 3200);
  EXPECT_EQ(State::Sizes(mask, 2, InpaintMarching, 3).first, 4096);
}

TEST(Inpaint, ChecksArgumentsInOrder) {
  Image<std::uint8_t> mask(10, 4), image(10, 4, 3);
  Image<float> distances(10, 4);
  Fill(mask, [](int x, int y, int) { return x == 5 && y == 2; });
  Fill(distances, [](int, int, int) { return 1; });
  const float nan = std::numeric_limits<float>::quiet_NaN(), infinity = std::numeric_limits<float>::infinity();
  int stateSize = -1, bufferSize = -1;

  struct SizeCase {
    ImageSize size;
    int step;
    float radius;
    int method, channels;
    Status status;
  };
  // Cases with several faults show the order: step, size, radius and method, channels, then the
  // total size. NaN must be refused although it doesn't compare as less than 1.
  for (const SizeCase& c : {
           SizeCase{{0, 4}, -1, 0, 2, 2, ErrStep},
           SizeCase{{10, 4}, 9, 0, 2, 2, ErrStep},
           SizeCase{{0, 4}, 10, 0, 2, 2, ErrSize},
           SizeCase{{10, 4}, 10, 0.99f, 0, 2, ErrBadArg},
           SizeCase{{10, 4}, 10, nan, 0, 2, ErrBadArg},
           SizeCase{{10, 4}, 10, 1, 2, 2, ErrBadArg},
           SizeCase{{10, 4}, 10, 1, 1, 2, ErrChannelCount},
           SizeCase{{10, 4}, 10, infinity, 1, 1, ErrSizeTooLarge},
           SizeCase{{10, 4}, 10, 1e5f, 1, 1, ErrSizeTooLarge},
       })
    EXPECT_EQ(ryxiInpaintGetSize(mask.data(), c.step, c.size, c.radius, c.method, c.channels, &stateSize, &bufferSize),
              c.status);
  EXPECT_EQ(ryxiInpaintGetSize(nullptr, 0, {}, 0, 2, 2, &stateSize, &bufferSize), ErrNullPtr);
  EXPECT_EQ(ryxiInpaintGetSize(mask.data(), 10, {10, 4}, 0, 2, 2, &stateSize, nullptr), ErrNullPtr);
  EXPECT_EQ(stateSize, -1);
  EXPECT_EQ(bufferSize, -1);

  struct InitCase {
    ImageSize size;
    int maskStep, distStep;
    bool hasBuffer;
    float radius;
    int method;
    Status status;
  };
  State state(distances, mask, 2, InpaintMarching, 1);
  InpaintState* built = nullptr;
  // Here the size comes before the steps, and the missing buffer before radius and method. The
  // record belongs to state, which the fill cases below still use, so a refused init must leave it
  // intact.
  for (const InitCase& c : {
           InitCase{{0, 4}, -1, 0, false, 0, 2, ErrSize},
           InitCase{{10, 4}, 9, 0, false, 0, 2, ErrStep},
           InitCase{{10, 4}, 10, 36, false, 0, 2, ErrStep},
           InitCase{{10, 4}, 10, 42, false, 0, 2, ErrStepMultiple},
           InitCase{{10, 4}, 10, 40, false, 0, 2, ErrNullPtr},
           InitCase{{10, 4}, 10, 40, true, nan, 0, ErrBadArg},
           InitCase{{10, 4}, 10, 40, true, 1, -1, ErrBadArg},
           InitCase{{10, 4}, 10, 40, true, infinity, 0, ErrSizeTooLarge},
       })
    EXPECT_EQ(ryxiInpaintInit_8u_C1R(&built, distances.data(), c.distStep, mask.data(), c.maskStep, c.size, c.radius,
                                     c.method, state.record_.data(), c.hasBuffer ? state.buffer_.data() : nullptr),
              c.status);
  EXPECT_EQ(built, nullptr);

  struct FillCase {
    ImageSize size;
    int srcStep, dstStep;
    bool hasBuffer;
    Status one, three;
  };
  // The state is for 10x4 and one channel. Both functions check the size first; the three-channel
  // one then stops at the channel count, whatever the steps and the buffer.
  for (const FillCase& c : {
           FillCase{{0, 4}, 0, 0, false, ErrSize, ErrSize},
           FillCase{{10, 3}, 0, 0, false, ErrSize, ErrSize},
           FillCase{{9, 4}, 0, 0, false, ErrSize, ErrSize},
           FillCase{{10, 4}, 9, 30, false, ErrStep, ErrChannels},
           FillCase{{10, 4}, 30, 9, false, ErrStep, ErrChannels},
           FillCase{{10, 4}, 30, 30, false, ErrNullPtr, ErrChannels},
           FillCase{{10, 4}, 30, 30, true, StatusOk, ErrChannels},
       }) {
    std::uint8_t* const buffer = c.hasBuffer ? state.buffer_.data() : nullptr;
    EXPECT_EQ(ryxiInpaint_8u_C1R(image.data(), c.srcStep, image.data(), c.dstStep, c.size, state.state_, buffer),
              c.one);
    EXPECT_EQ(ryxiInpaint_8u_C3R(image.data(), c.srcStep, image.data(), c.dstStep, c.size, state.state_, buffer),
              c.three);
  }

  // An empty mask needs no buffer.
  Fill(mask, [](int, int, int) { return 0; });
  const WorkBuffer record(128);
  EXPECT_EQ(
      ryxiInpaintInit_8u_C1R(&built, distances.data(), 40, mask.data(), 10, {10, 4}, 1, 0, record.data(), nullptr),
      StatusOk);
  // With nothing to fill, the pixels are copied, so the zeros of mask arrive in image.
  EXPECT_EQ(ryxiInpaint_8u_C1R(mask.data(), 10, image.data(), 30, {10, 4}, built, nullptr), StatusOk);
  EXPECT_EQ(image(3, 3), 0);
}

}  // namespace
