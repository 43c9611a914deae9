// Where the pixels of an undistorted picture lie in the picture that a lens has distorted. With r as the distance from
// the optical centre, in focal lengths, a pixel moves away from the centre by the factor 1 + k1 r² + k2 r⁴.
#pragma once

namespace ryxcv {

struct LensPosition {
  float x, y;
};

// Not inlined, as Clang would make two of them in one vector, and divide 0 by 0 in its other lanes.
[[gnu::noinline]] inline float Reciprocal(float x) { return 1 / x; }

struct RadialLens {
  float cx, cy, k1, k2;
  float perFx2, perFy2, twiceK2;

  RadialLens(float fx, float fy, float centreX, float centreY, float coefficient1, float coefficient2)
      : cx(centreX),
        cy(centreY),
        k1(coefficient1),
        k2(coefficient2),
        perFx2(Reciprocal(fx * fx)),
        perFy2(Reciprocal(fy * fy)),
        twiceK2(k2 + k2) {}
};

// Floats round after each operation, so the order of the operations is part of the result.
enum class LensOrder {
  Direct,         // without a work buffer
  Buffered,       // with one
  BufferedFloats  // with one, for images of floats; also for maps
};

// A row of pixels.
template <LensOrder kOrder>
class RadialRow {
 public:
  RadialRow(const RadialLens& lens, float y) : lens_(lens), y_(y), dy_(y - lens.cy) {
    const float ry2 = kOrder == LensOrder::BufferedFloats ? dy_ * dy_ * lens.perFy2 : lens.perFy2 * dy_ * dy_;
    mixed_ = lens.twiceK2 * ry2;
    vertical_ = (lens.k2 * ry2 + lens.k1) * ry2;
  }

  LensPosition operator()(float x) const {
    const float dx = x - lens_.cx;
    const float rx2 = kOrder == LensOrder::Direct ? lens_.perFx2 * dx * dx : dx * dx * lens_.perFx2;
    const float horizontal = (lens_.k2 * rx2 + lens_.k1) * rx2;
    const float t = kOrder == LensOrder::BufferedFloats ? mixed_ * rx2 + (horizontal + vertical_)
                                                        : horizontal + (mixed_ * rx2 + vertical_);
    return {dx * t + x, dy_ * t + y_};
  }

 private:
  RadialLens lens_;  // a copy, which no store to an image can change
  float y_, dy_, mixed_, vertical_;
};

}  // namespace ryxcv
