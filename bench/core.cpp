// Routines of src/core on whole images: fills, roots and conversions. And a threshold of src/spare.
#include "core/convert.h"
#include "core/fill.h"
#include "core/magnitude.h"
#include "core/vector.h"
#include "spare/threshold.h"
#include "workload.h"

using namespace ryxcv;

// Rows follow each other without padding, so the vector routines below can take the whole frame as
// one run of this many elements.
static constexpr int kPixels = kFrame.width * kFrame.height;

static const Workload kFill("fill_8u", [] {
  return [image = Pixels<std::uint8_t>()]() mutable { FillImage_8u(7, image.data(), kFrame.width, kFrame); };
});

static const Workload kFill32("set_32s", [] {
  return [image = Pixels<std::int32_t>()]() mutable { SetVector_32s(7, image.data(), kPixels); };
});

// The result goes to a second image, so that each call meets the same source; in place, later
// calls would find pixels already replaced.
static const Workload kThreshold("threshold_8u", [] {
  return [source = Pixels<std::uint8_t>(), result = Pixels<std::uint8_t>()]() mutable {
    ThresholdToValue_8u(source.data(), kFrame.width, result.data(), kFrame.width, kFrame, 99, 255);
  };
});

// Kept out of place for the same reason: repeated roots in one buffer would drift towards 1, as
// 256 goes to 16, 4 and 2.
static const Workload kSqrt("sqrt_32f", [] {
  return [source = Pixels<float>(), result = Pixels<float>()]() mutable {
    SqrtVector_32f(source.data(), result.data(), kPixels);
  };
});

static const Workload kMagnitude("magnitude_16s", [] {
  return [x = Pixels<std::int16_t>(), y = Pixels<std::int16_t>(), result = Pixels<std::int16_t>()]() mutable {
    MagnitudeKernel_16s_Sfs(x.data(), y.data(), result.data(), kPixels, 0);
  };
});

// Source and result differ in element size, but the count is in elements, so kPixels serves for
// both.
static const Workload kConvert("convert_32f8u", [] {
  return [source = Pixels<float>(), result = Pixels<std::uint8_t>()]() mutable {
    ConvertRound_32f8u(source.data(), result.data(), kPixels, 1, 0);
  };
});
