/*
 * Checks the functions that undo lens distortion against a slow scalar model. Distort tells where
 * a pixel of the result lies in the source, UndistortSlowly blends the four pixels around that
 * place, and Compare sets this beside the library for several lenses and sizes, with and without a
 * work buffer. Since floats are to agree exactly, the model repeats the order of operations and
 * the rounding mode, and Exact keeps the compiler from changing either.
 */
#include "ryxcv/undistort.h"

#include <gtest/gtest.h>

#include <cmath>
#include <type_traits>

#include "core/processor.h"
#include "support/image.h"

namespace {

constexpr std::uint32_t kInvalidSeen = 1;  // the flag of 0 / 0, which is a signal to some callers

// A float whose operations happen where they stand, in the rounding mode of that moment.
struct Exact {
  float value;
  // Implicit, so that plain numbers can stand in the formulas. An operation between two plain
  // floats escapes the control of Do, so one side has to be an Exact.
  Exact(float v) : value(v) {}
  friend Exact operator+(Exact a, Exact b) {
    return Do(a, b, [](float x, float y) { return x + y; });
  }
  friend Exact operator-(Exact a, Exact b) {
    return Do(a, b, [](float x, float y) { return x - y; });
  }
  friend Exact operator*(Exact a, Exact b) {
    return Do(a, b, [](float x, float y) { return x * y; });
  }

 private:
  template <class Operation>
  static Exact Do(Exact a, Exact b, Operation operation) {
    // The volatile accesses pin the operation to its place. Without them the compiler could
    // compute it beforehand in the default rounding mode, or fuse a product and a sum into one
    // operation with a single rounding.
    volatile float x = a.value, y = b.value, result = operation(x, y);
    return {result};
  }
};

struct Lens {
  float fx, fy, cx, cy, k1, k2;
};

struct Place {
  Exact x, y;
};

// Where a pixel lies in the distorted picture.
Place Distort(const Lens& lens, int column, int row, Exact perFx2, Exact perFy2, bool buffered, bool floats) {
  const Exact x = static_cast<float>(column), y = static_cast<float>(row), dx = x - lens.cx, dy = y - lens.cy;
  const Exact k1 = lens.k1, k2 = lens.k2;
  // Both forms are the same square but may differ in the last bit. With a buffer dx is squared
  // first; the row part does so for floats only.
  const Exact rx2 = buffered ? (dx * dx) * perFx2 : (perFx2 * dx) * dx;
  const Exact ry2 = buffered && floats ? (dy * dy) * perFy2 : (perFy2 * dy) * dy;
  // Adds up to k1 * r2 + k2 * r2 * r2 with r2 = rx2 + ry2, where b * rx2 is the mixed term. For k1
  // = k2 = 1, rx2 = 1, ry2 = 2: a = 2, b * rx2 = 4, c = 6, and 12 = 3 + 9.
  const Exact a = (k2 * rx2 + k1) * rx2, b = (k2 + k2) * ry2, c = (k2 * ry2 + k1) * ry2;
  const Exact t = buffered && floats ? b * rx2 + (a + c) : a + (b * rx2 + c);
  return {dx * t + x, dy * t + y};
}

template <class T, int kChannels>
void UndistortSlowly(const Image<T>& source, Image<T>& result, const Lens& lens, bool buffered) {
  const bool floats = std::is_same_v<T, float>;
  // Has to stand before the scope: these two round in the mode of the caller, the arithmetic below
  // in the changed one.
  const Exact perFx2 = 1 / (lens.fx * lens.fx), perFy2 = 1 / (lens.fy * lens.fy);
  const ryxcv::MxcsrScope towardZero(ryxcv::kMxcsrRounding, ryxcv::kMxcsrRounding);
  for (int j = 0; j < result.height(); ++j)
    for (int i = 0; i < result.width(); ++i) {
      const auto [atX, atY] = Distort(lens, i, j, perFx2, perFy2, buffered, floats);
      // The blend also reads column + 1, so the last column is excluded, and a width of 1 leaves
      // no pixel. The negated form skips NaN too. Skipped pixels keep the 7 that Compare filled
      // in.
      if (!(0 <= atX.value && atX.value < static_cast<float>(source.width() - 1))) continue;
      if (!(0 <= atY.value && atY.value < static_cast<float>(source.height() - 1))) continue;

      const int column = static_cast<int>(atX.value), row = static_cast<int>(atY.value);
      const Exact one = 1, right = atX - static_cast<float>(column), below = atY - static_cast<float>(row);
      for (int channel = 0; channel < kChannels; ++channel) {
        const auto at = [&](int dx1, int dy1) {
          return Exact(static_cast<float>(source(column + dx1, row + dy1, channel)));
        };
        const Exact p00 = at(0, 0) * ((one - right) * (one - below)), p01 = at(1, 0) * (right * (one - below));
        const Exact p10 = at(0, 1) * ((one - right) * below), p11 = at(1, 1) * (right * below);
        T& out = result(i, j, channel);
        // Integers add 0.5 and cut off: 2.5 becomes 3. For floats the order of the sum counts:
        // with a buffer and three channels, the columns after the last whole four add one product
        // after the other, as 16 and 17 do at a width of 18.
        if (!floats)
          out = static_cast<T>(static_cast<int>((((p00 + p10) + (p01 + p11)) + 0.5f).value));
        else if (buffered && kChannels == 3 && i >= source.width() / 4 * 4)
          out = static_cast<T>((((p00 + p01) + p10) + p11).value);
        else
          out = static_cast<T>(((p00 + p01) + (p10 + p11)).value);
      }
    }
}

template <class T, int kChannels, class Function>
void Compare(Function undistort) {
  const Lens lenses[] = {{31, 27, 9.25f, 4.5f, 0.21f, -0.05f}, {40, 40, 70, 3, -0.3f, 0.04f}, {5, 5, 2, 2, 0, 0}};
  for (const Lens& lens : lenses)
    for (const ImageSize size : {ImageSize{1, 4}, ImageSize{3, 2}, ImageSize{18, 11}, ImageSize{261, 5}})
      for (const bool buffered : {false, true}) {
        Image<T> source(size.width, size.height, kChannels), result(size.width, size.height, kChannels),
            expected(size.width, size.height, kChannels);
        FillRandom(source, 0, 255);
        Fill(result, [](int, int, int) { return 7; });
        Fill(expected, [](int, int, int) { return 7; });
        UndistortSlowly<T, kChannels>(source, expected, lens, buffered);
        int bufferSize = 0;
        ASSERT_EQ(ryxiUndistortGetSize(size, &bufferSize), StatusOk);
        const WorkBuffer buffer(bufferSize);
        // Comes after the model, whose arithmetic sets flags in the same register that is checked
        // below.
        ryxcv::ResetMxcsr();
        ASSERT_EQ(undistort(source.data(), source.step(), result.data(), result.step(), size, lens.fx, lens.fy, lens.cx,
                            lens.cy, lens.k1, lens.k2, buffered ? buffer.data() : nullptr),
                  StatusOk);
        EXPECT_EQ(ryxcv::GetMxcsr() & (ryxcv::kMxcsrRounding | kInvalidSeen), 0);
        ExpectSame(result, expected);
        if (testing::Test::HasFailure()) return;
      }
}

}  // namespace

TEST(Undistort, FollowsTheLens) {
  Compare<std::uint8_t, 1>(ryxiUndistortRadial_8u_C1R);
  Compare<std::uint8_t, 3>(ryxiUndistortRadial_8u_C3R);
  Compare<std::uint16_t, 1>(ryxiUndistortRadial_16u_C1R);
  Compare<std::uint16_t, 3>(ryxiUndistortRadial_16u_C3R);
  Compare<float, 1>(ryxiUndistortRadial_32f_C1R);
  Compare<float, 3>(ryxiUndistortRadial_32f_C3R);
}

TEST(Undistort, MapsTheCamera) {
  const int width = 13, height = 6;
  const float fx = 11, fy = 9, cx = 5.5f, cy = 2.25f, k1 = 0.3f, k2 = -0.1f;
  const Exact perFx = 1 / fx, perFy = 1 / fy;
  for (const float p1 : {0.0f, -0.0f, 0.02f})
    for (const float p2 : {0.0f, -0.01f}) {
      Image<float> columns(width, height, 1, {.slack = 4}), rows(width, height);
      ryxcv::ResetMxcsr();
      ASSERT_EQ(ryxiCreateMapCameraUndistort_32f_C1R(columns.data(), columns.step(), rows.data(), rows.step(),
                                                     {width, height}, fx, fy, cx, cy, k1, k2, p1, p2, nullptr),
                StatusOk);
      EXPECT_EQ(ryxcv::GetMxcsr() & kInvalidSeen, 0);
      for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
          Place at = Distort({fx, fy, cx, cy, k1, k2}, x, y, 1 / (fx * fx), 1 / (fy * fy), true, true);
          // -0.0 compares equal to zero and so keeps the purely radial form.
          if (p1 != 0 || p2 != 0) {
            const Exact dx = x - cx, dy = y - cy, u = dx * perFx, v = dy * perFy, r2 = u * u + v * v;
            // Pixel (0, 0) has u = -0.5 and v = -0.25, so r2 = 0.3125 and the radial part is about
            // 0.084. With p1 = 0.02 and p2 = 0, the last term takes 0.01 off.
            const Exact factor = ((r2 * k2 + k1) * r2 + u * (2 * p2)) + v * (2 * p1);
            at = {factor * dx + (r2 * (fx * p2) + x), factor * dy + (r2 * (fy * p1) + y)};
          }
          EXPECT_EQ(columns(x, y), at.x.value);
          EXPECT_EQ(rows(x, y), at.y.value);
        }
    }
}

TEST(Undistort, ChecksArgumentsInOrder) {
  float image[16] = {};
  const auto call = [&](float* dst, int srcStep, int dstStep, int width, float fy, float fx = 1) {
    return ryxiUndistortRadial_32f_C3R(image, srcStep, dst, dstStep, {width, 2}, fx, fy, 0, 0, 0, 0, nullptr);
  };
  // The first four calls break later rules as well, so their answers show the order. A row of two
  // pixels takes 2 * 3 * 4 = 24 bytes.
  EXPECT_EQ(call(nullptr, 0, 0, 0, 0), ErrNullPtr);
  EXPECT_EQ(call(image, 0, 0, 0, 0), ErrSize);
  EXPECT_EQ(call(image, 25, 23, 2, 0), ErrStep);
  EXPECT_EQ(call(image, 24, 25, 2, 0), ErrStepMultiple);
  EXPECT_EQ(call(image, 24, 24, 2, -0.0f), ErrBadArg);
  EXPECT_EQ(call(image, 24, 24, 2, 1, 0), ErrBadArg);
  EXPECT_EQ(call(image, 24, 24, 2, NAN), StatusOk);
  const auto map = [&](int xStep, int yStep, float fx, float fy = 1) {
    return ryxiCreateMapCameraUndistort_32f_C1R(image, xStep, image, yStep, {2, 2}, fx, fy, 0, 0, 0, 0, 0, 0, nullptr);
  };
  EXPECT_EQ(map(9, 7, 0), ErrStep);
  EXPECT_EQ(map(8, 9, 0), ErrStepMultiple);
  EXPECT_EQ(map(8, 8, 0), ErrBadArg);
  EXPECT_EQ(map(8, 8, 1, 0), ErrBadArg);

  int size = 7;
  EXPECT_EQ(ryxiUndistortGetSize({1 << 30, 1}, &size), ErrSizeTooLarge);
  // A refused call leaves the output as it was.
  EXPECT_EQ(size, 7);
  EXPECT_EQ(ryxiUndistortGetSize({5, 9}, &size), StatusOk);
  EXPECT_EQ(size, 224);
}
