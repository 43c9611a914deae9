// The exported chamfer transforms: their argument checks, and which passes a metric takes.
#include <cmath>

#include "core/check.h"
#include "core/map.h"
#include "core/plane.h"
#include "distance/chamfer_passes.h"
#include "distance/relaxation.h"
#include "ryxcv/distance.h"

namespace ryxcv {
namespace {

// Costs as the caller gives them, and as they are compared and summed before they become distances.
template <class T>
using MetricElement = std::conditional_t<std::is_same_v<T, float>, float, std::int32_t>;
// Whole costs are summed in 64 bits, so that a + a or 3 * c of 32-bit metrics cannot overflow
// before ToDistance clamps them.
template <class T>
using Cost = std::conditional_t<std::is_same_v<T, float>, float, std::int64_t>;

template <class T>
T ToDistance(Cost<T> cost) {
  // Clamped before it is narrowed: for bytes, a cost of 300 becomes 255 instead of wrapping round
  // to 44.
  return static_cast<T>(Least<Cost<T>>(cost, kFar<T>));
}

template <class T>
struct Call {
  const std::uint8_t* source;
  std::ptrdiff_t sourceStep;
  DistanceImage<T> image;
};

// Forward must come first: it fills the image from the source, and Backward then only lowers what
// it finds there. Two-column costs left at kFar never shorten a way.
template <class Mask, class T>
void Pass(const Call<T>& call, StepCosts<T> costs, T twoColumnsForward = kFar<T>, T twoColumnsBackward = kFar<T>) {
  const ChamferPasses<Mask, T> passes(call.image, costs, twoColumnsForward, twoColumnsBackward);
  passes.Forward(call.source, call.sourceStep);
  passes.Backward();
}

template <class T>
void Transform3x3(const Call<T>& call, const MetricElement<T>* pMetrics) {
  const Cost<T> a = pMetrics[0], b = pMetrics[1];
  const StepCosts<T> costs = {ToDistance<T>(a), ToDistance<T>(b), kFar<T>};
  // A diagonal step that costs at least two straight ones never helps, so a = 1, b = 2 needs only
  // the cross. With a = 3, b = 1, two diagonal steps cross two columns for 2 rather than 6, so
  // both passes get b + b. In between, a + a costs no less than two straight steps.
  if (b >= a + a)
    Pass<CrossMask>(call, costs);
  else if (b < a)
    Pass<Mask3x3>(call, costs, ToDistance<T>(b + b), ToDistance<T>(b + b));
  else
    Pass<Mask3x3>(call, costs, ToDistance<T>(a + a));
}

// Whether a knight's move never beats a straight and a diagonal step, and whether two passes find the cheapest ways.
// Floats count as equal where they differ by less than 1e-7 of their size.
bool KnightIsUseless(std::int64_t a, std::int64_t b, std::int64_t c) { return a + b <= c; }
bool KnightIsUseless(float a, float b, float c) { return double{c - a - b} > -1e-7 * std::fabs(double{a + b}); }
// Two knight's moves, (2, 1) and (2, -1), go four columns for 2c against 4a, while (2, 1) and (1,
// 2) go three diagonals for 2c against 3b. Neither may be as cheap as the plain steps. Costs 5, 7,
// 11 pass: 7 > 5, 11 > 10, 22 > 21.
bool PassesSuffice(std::int64_t a, std::int64_t b, std::int64_t c) { return b > a && c > 2 * a && 2 * c > 3 * b; }
bool PassesSuffice(float a, float b, float c) {
  // Near ties count as exceeding, so they fail the test and lead to the relaxation.
  const auto exceeds = [](double difference, float size) { return difference > -1e-7 * std::fabs(double{size}); };
  return !exceeds(a - b, b) && !exceeds(a + a - c, c) && !exceeds(1.5 * double{b} - double{c}, c);
}

template <class T>
void Transform5x5(const Call<T>& call, const MetricElement<T>* pMetrics) {
  // Two straight steps make a diagonal one, so b counts for at most 2a. Transform3x3 still gets
  // the caller's own metrics and compares them itself.
  const Cost<T> a = pMetrics[0], b = Least<Cost<T>>(a + a, pMetrics[1]), c = pMetrics[2];
  if (KnightIsUseless(a, b, c)) return Transform3x3(call, pMetrics);

  const DistanceImage<T>& image = call.image;
  const bool isSmall = image.width < 4 || image.height < 4, passesSuffice = PassesSuffice(a, b, c);
  if (passesSuffice && !isSmall) return Pass<Mask5x5>(call, {ToDistance<T>(a), ToDistance<T>(b), ToDistance<T>(c)});

  // The passes take zero pixels from the source, but the relaxations get only the image, so it
  // needs its starting values first.
  MapImage<Layout::C1>(call.source, call.sourceStep, image.pixels, image.step, image.width, image.height,
                       [](std::uint8_t pixel, int) { return pixel == 0 ? T{0} : kFar<T>; });
  if (isSmall) {
    const WindowCosts<T> costs = {ToDistance<T>(a),     ToDistance<T>(b),     ToDistance<T>(c),
                                  ToDistance<T>(a + a), ToDistance<T>(b + b), ToDistance<T>(b)};
    const auto none = [](auto...) { return false; };
    if (passesSuffice)
      RelaxBothWays<Along::Rows>(image, costs, none);
    else if (image.width < 4)
      while (RelaxBothWays<Along::Rows>(image, costs, none)) {
      }
    else
      while (RelaxBothWays<Along::Columns>(image, costs, none)) {
      }
  } else {
    // A step may cost less as a way of several others.
    const Cost<T> straight = Least<Cost<T>>(a, 3 * c), diagonal = Least<Cost<T>>(b, c + c);
    // With a = b = 10 and c = 2, three knight's moves make a straight step for 6 and two make a
    // diagonal one for 4. Two columns straight across then cost 4, by (1, 2) and (1, -2), and two
    // diagonals cost 8.
    const Cost<T> twoStraight = Least<Cost<T>>(c + c, diagonal + diagonal, straight + straight);
    const Cost<T> twoDiagonal = Least<Cost<T>>(c + straight, diagonal + diagonal);
    RelaxImage<T>(image, {ToDistance<T>(straight), ToDistance<T>(diagonal), ToDistance<T>(c),
                          ToDistance<T>(twoStraight), ToDistance<T>(twoDiagonal), ToDistance<T>(b)});
  }
}

enum class Mask { Size3x3, Size5x5 };

template <Mask kMask, class T>
Status Transform(const std::uint8_t* pSrc, int srcStep, T* pDst, int dstStep, ImageSize roiSize,
                 const MetricElement<T>* pMetrics) {
  if (AnyNull(pMetrics)) return ErrNullPtr;
  if (const Status status = CheckPlanes(roiSize, Plane{pSrc, srcStep}, Plane{pDst, dstStep})) return status;
  // Only two metrics are read for 3x3, so that the caller's array need not hold a third.
  for (int i = 0; i < (kMask == Mask::Size3x3 ? 2 : 3); ++i)
    if (pMetrics[i] <= 0) return ErrMetric;
  const Call<T> call = {pSrc, srcStep, {pDst, dstStep, roiSize.width, roiSize.height}};
  kMask == Mask::Size3x3 ? Transform3x3(call, pMetrics) : Transform5x5(call, pMetrics);
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

#define TRANSFORM(size, form, T, Metric)                                                                               \
  Status RYXCV_CALL ryxiDistanceTransform_##size##_##form(const std::uint8_t* pSrc, int srcStep, T* pDst, int dstStep, \
                                                          ImageSize roiSize, const Metric* pMetrics) {                 \
    return Transform<Mask::Size##size>(pSrc, srcStep, pDst, dstStep, roiSize, pMetrics);                               \
  }
TRANSFORM(3x3, 8u_C1R, std::uint8_t, std::int32_t)
TRANSFORM(3x3, 8u16u_C1R, std::uint16_t, std::int32_t)
TRANSFORM(3x3, 8u32f_C1R, float, float)
TRANSFORM(5x5, 8u_C1R, std::uint8_t, std::int32_t)
TRANSFORM(5x5, 8u16u_C1R, std::uint16_t, std::int32_t)
TRANSFORM(5x5, 8u32f_C1R, float, float)

Status RYXCV_CALL ryxiDistanceTransform_3x3_8u_C1IR(std::uint8_t* pSrcDst, int srcDstStep, ImageSize roiSize,
                                                    const std::int32_t* pMetrics) {
  // Pixels and distances are both bytes here, so each distance takes the place of its own pixel.
  return ryxiDistanceTransform_3x3_8u_C1R(pSrcDst, srcDstStep, pSrcDst, srcDstStep, roiSize, pMetrics);
}
Status RYXCV_CALL ryxiDistanceTransform_5x5_8u_C1IR(std::uint8_t* pSrcDst, int srcDstStep, ImageSize roiSize,
                                                    const std::int32_t* pMetrics) {
  return ryxiDistanceTransform_5x5_8u_C1R(pSrcDst, srcDstStep, pSrcDst, srcDstStep, roiSize, pMetrics);
}
