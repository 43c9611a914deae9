// Maps of a lens: for each pixel of the undistorted picture its place in the distorted one.
#include <cstddef>

#include "core/check.h"
#include "core/memory.h"
#include "core/plane.h"
#include "motion/lens.h"
#include "ryxcv/undistort.h"

namespace ryxcv {
namespace {

// A lens that is not quite parallel to the sensor also shifts pixels sideways.
struct TiltedLens {
  float cx, cy, k1, k2;
  // Reciprocals and products that are the same for the whole picture, computed once so that the
  // loop over pixels neither divides nor repeats them.
  float perFx, perFy, twiceP1, twiceP2, fxP2, fyP1;
};
class TiltedRow {
 public:
  // Prepares what stays constant along a row. The members are initialized in the order of their
  // declaration, so dy_ has to stay declared before yn2_, which is computed from it.
  TiltedRow(const TiltedLens& lens, float y)
      : lens_(lens), y_(y), dy_(y - lens.cy), yn2_(dy_ * lens.perFy * (dy_ * lens.perFy)) {
    sideways_ = dy_ * lens.perFy * lens.twiceP1;
  }

  // Both coordinates share the factor m; what remains of the sideways shift grows with r2. With fx
  // = fy = 100, a centre of (0, 0), p1 = 0.01 and all other coefficients 0, the pixel (100, 0) has
  // r2 = 1 and m = 0, and goes to (100, 1).
  LensPosition operator()(float x) const {
    const float dx = x - lens_.cx, xn = dx * lens_.perFx;
    const float r2 = xn * xn + yn2_, radial = (r2 * lens_.k2 + lens_.k1) * r2;
    const float m = (radial + xn * lens_.twiceP2) + sideways_;
    return {m * dx + (r2 * lens_.fxP2 + x), m * dy_ + (r2 * lens_.fyP1 + y_)};
  }

 private:
  TiltedLens lens_;
  float y_, dy_, yn2_, sideways_;
};

template <class Row, class Lens>
void FillMaps(const Lens& lens, float* xMap, std::ptrdiff_t xStep, float* yMap, std::ptrdiff_t yStep, ImageSize size) {
  for (std::ptrdiff_t y = 0; y < size.height; ++y) {
    const Row position(lens, static_cast<float>(y));
    float *const columns = AddBytes(xMap, y * xStep), *const rows = AddBytes(yMap, y * yStep);
#pragma GCC ivdep
    for (int x = 0; x < size.width; ++x) {
      const LensPosition at = position(static_cast<float>(x));
      columns[x] = at.x;
      rows[x] = at.y;
    }
  }
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiCreateMapCameraUndistort_32f_C1R(float* pxMap, int xStep, float* pyMap, int yStep,
                                                       ImageSize roiSize, float fx, float fy, float cx, float cy,
                                                       float k1, float k2, float p1, float p2, uint8_t*) {
  if (const Status status = CheckPlanes(roiSize, Plane{pxMap, xStep}, Plane{pyMap, yStep})) return status;
  // Both are divided by later, so zero is refused here; negative values pass.
  if (fx == 0 || fy == 0) return ErrBadArg;

  // Without sideways terms the simpler radial row is enough.
  if (p1 == 0 && p2 == 0)
    FillMaps<RadialRow<LensOrder::BufferedFloats>>(RadialLens(fx, fy, cx, cy, k1, k2), pxMap, xStep, pyMap, yStep,
                                                   roiSize);
  else
    FillMaps<TiltedRow>(TiltedLens{cx, cy, k1, k2, Reciprocal(fx), Reciprocal(fy), p1 + p1, p2 + p2, fx * p2, fy * p1},
                        pxMap, xStep, pyMap, yStep, roiSize);
  return StatusOk;
}
