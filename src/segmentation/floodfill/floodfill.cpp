// The exported fills. They differ only in how they tell where a region may grow. The image is painted when the region
// is complete, so that new values cannot disturb the growth.
#include <algorithm>
#include <cstring>
#include <type_traits>

#include "core/check.h"
#include "core/map.h"
#include "core/memory.h"
#include "core/plane.h"
#include "core/saturate.h"
#include "ryxcv/segmentation.h"
#include "segmentation/buffer_sizes.h"
#include "segmentation/floodfill/entries.h"
#include "segmentation/region.h"

namespace ryxcv {
namespace {

// Tells for each channel whether a region may step from one element to the next: no more than `down` below and `up`
// above it.
template <class T, Layout kLayout>
struct Slope {
  using Sum = std::conditional_t<sizeof(T) == 1, std::uint16_t, std::uint32_t>;  // narrow ones are faster
  Channels<T, kLayout> down, up;

  bool operator()(T from, T to, int c) const {
    // One unsigned comparison tests both bounds, since a rise below -down wraps round to a huge
    // number. With from 100, down 2 and up 5, the limit is 7: to = 98 gives 0 and 105 gives 7,
    // which pass; 106 gives 8, and 97 gives -1, which is 65535 in 16 bits, so both are refused.
    // Sum has to hold down + up without wrapping, at most 510 for bytes.
    return static_cast<Sum>(to - from + down[c]) <= static_cast<Sum>(down[c] + up[c]);
  }
};

// Floats do not wrap round, so each bound needs a comparison of its own.
template <Layout kLayout>
struct Slope<float, kLayout> {
  Channels<float, kLayout> down, up;

  bool operator()(float from, float to, int c) const {
    // Two neighbours of the same infinity rise by 0 and so may join. If either is not a number,
    // neither is the rise, and both comparisons below fail.
    const float rise = Rise(from, to);
    const bool reachesLow = -down[c] <= rise, reachesHigh = rise <= up[c];
    return reachesLow && reachesHigh;
  }
};

// A call of any fill.
template <class T, Layout kLayout>
struct Fill {
  using Argument = ChannelArgument<T, kLayout>;
  static constexpr int kChannels = Stored(kLayout);

  // The macros at the end initialise these by position, so their order must match there. The step
  // counts bytes, and the buffer must have the size that the matching GetSize function answers.
  T* image;
  int step;
  ImageSize size;
  ImagePoint seed;
  Argument newValue;
  ConnectedComponent* component;
  std::uint8_t* buffer;
  bool diagonal;

  // Grows over pixels that equal the seed in every channel, as an interval with both ends at the
  // seed's value.
  Status Plain() const {
    if (const Status status = Check(FillBytes)) return status;
    const Channels<T, kLayout> value(newValue), seedValue = SeedValue();
    // Nothing would change in the image, so neither the region nor the component is worked out;
    // the caller's component keeps its old contents.
    if (AllChannels<kLayout>([&](int c) { return seedValue[c] == value[c]; })) return StatusOk;
    return FillInterval(seedValue, seedValue);
  }

  // The bounds are fixed around the seed's value, however far the region grows. On a ramp 10, 12,
  // 14 from the seed 10 with deltas of 2, this takes 10 and 12, while Gradient takes all three.
  Status Range(Argument minDelta, Argument maxDelta) const {
    if (const Status status = Check(FillBytes, minDelta, maxDelta)) return status;
    const Channels<T, kLayout> down(minDelta), up(maxDelta);
    Channels<T, kLayout> low = SeedValue(), high = low;
    for (int c = 0; c < kChannels; ++c) {
      // Small integers are subtracted and added as int, so the result may leave T's range and must
      // be clamped, not cut off: for bytes, a seed of 3 less 10 gives 0, and 250 plus 10 gives
      // 255, not 4.
      low.values[c] = Saturate<T>(low[c] - down[c]);
      high.values[c] = Saturate<T>(high[c] + up[c]);
    }
    return FillInterval(low, high);
  }

  // Compares neighbours with each other instead of with the seed, so values may drift by any
  // amount along a path.
  Status Gradient(Argument minDelta, Argument maxDelta) const {
    if (const Status status = Check(GradientFillBytes, minDelta, maxDelta)) return status;
    const Slope<T, kLayout> slope{Channels<T, kLayout>(minDelta), Channels<T, kLayout>(maxDelta)};
    // Only floats can be negative here; the integer deltas that are exported are unsigned. This
    // has to follow Check, since with several channels the deltas are read through pointers.
    if constexpr (std::is_floating_point_v<T>)
      for (int c = 0; c < kChannels; ++c)
        if (slope.down[c] < 0 || slope.up[c] < 0) return ErrOutOfRange;
    const int from = diagonal ? Region::FromAnywhere : Region::FromSides;
    return Paint([&](int y, std::uint8_t* entries) {
      // OpenSteps only adds bits, so whatever the buffer held before must go first.
      MemZero(entries, size.width);
      // This reads the rows above and below y as well, one more reason why no pixel may be painted
      // before the growth ends.
      OpenSteps<kLayout>(image, step, size, y, from, slope, entries);
    });
  }

 private:
  // Widened before multiplying, since row 50000 at a step of 50000 bytes lies beyond the range of
  // an int.
  T* Pixel(int x, int y) const { return AddBytes(image, std::ptrdiff_t{y} * step) + std::ptrdiff_t{x} * kChannels; }

  // Needs a seed inside the image, so call it only after Check has succeeded.
  Channels<T, kLayout> SeedValue() const {
    if constexpr (kLayout == Layout::C1)
      return Channels<T, kLayout>(*Pixel(seed.x, seed.y));
    else
      return Channels<T, kLayout>(Pixel(seed.x, seed.y));
  }

  // Runs before anything reads a pixel, an argument behind a pointer or the buffer. `bytes` must
  // be the function that the matching GetSize uses.
  template <class... Delta>
  Status Check(ByteCount (*bytes)(ImageSize), Delta... deltas) const {
    if (AnyNull(component, buffer)) return ErrNullPtr;
    // With one channel the arguments are plain values; otherwise they are pointers.
    if constexpr (kLayout != Layout::C1)
      if (AnyNull(newValue, deltas...)) return ErrNullPtr;
    if (const Status status = CheckPlanes(size, Plane<T, kChannels>{image, step})) return status;
    if (seed.x < 0 || seed.x >= size.width || seed.y < 0 || seed.y >= size.height) return ErrOutOfRange;
    // Sizes are handed out as int, so larger ones are refused: 20000 x 20000 pixels need
    // 2400000032 bytes by FillBytes.
    return FitsInt(bytes(size)) ? StatusOk : ErrSizeTooLarge;
  }

  Status FillInterval(const Channels<T, kLayout>& low, const Channels<T, kLayout>& high) const {
    return Paint(
        [&](int y, std::uint8_t* entries) { OpenInterval<kLayout>(Pixel(0, y), size.width, low, high, entries); });
  }

  // openRow(y, entries) prepares a row of the region's bytes.
  template <class OpenRow>
  Status Paint(OpenRow openRow) const {
    Region region(size, diagonal, buffer);
    // All reading of the image happens in here; from the next step on it may be overwritten.
    region.Grow(seed, [&](int y) { openRow(y, region.Entries(y)); });

    const Channels<T, kLayout> value(newValue);
    // Zeroed, so that the area counts from 0 and the values of channels the image lacks are 0.
    ConnectedComponent result = {};
    std::copy_n(value.values, kChannels, result.value);
    // The box starts as the seed's own pixel and can only widen.
    int left = seed.x, right = seed.x, top = seed.y, bottom = seed.y;
    region.ForEachRun([&](int y, int first, int last) {
      // `last` belongs to the run: 3 to 5 are three pixels.
      const int count = last - first + 1;
      // Repeats the bytes of `value`, which therefore must hold exactly one pixel, without
      // padding.
      FillRun<sizeof(value)>(&value, Pixel(first, y), count * sizeof(value));
      result.area += count;
      left = std::min(left, first), right = std::max(right, last);
      top = std::min(top, y), bottom = std::max(bottom, y);
    });
    result.rect = {left, top, right - left + 1, bottom - top + 1};
    // Copied bytewise, so the caller's component may lie at any address. It is written only here,
    // so a call that fails leaves it alone.
    std::memcpy(component, &result, sizeof(result));
    return StatusOk;
  }
};

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// Serves Plain and Range for every type and channel count, as only the number of pixels matters:
// 10 x 10 gives 632.
Status RYXCV_CALL ryxiFloodFillGetSize(ImageSize roiSize, int* pSize) { return AnswerSize(roiSize, pSize, FillBytes); }
Status RYXCV_CALL ryxiFloodFillGetSize_Grad(ImageSize roiSize, int* pSize) {
  // Larger than FillBytes for the same image, 1808 against 632 for 10 x 10, so the buffers of the
  // other fills are too small by this measure.
  return AnswerSize(roiSize, pSize, GradientFillBytes);
}

// `diagonal` is false for the 4Con names and true for the 8Con ones.
#define PLAIN_FILL(name, T, layout, diagonal)                                                                     \
  Status RYXCV_CALL name(T* pImage, int imageStep, ImageSize roiSize, ImagePoint seed,                            \
                         ChannelArgument<T, Layout::layout> newVal, ConnectedComponent* pRegion,                  \
                         std::uint8_t* pBuffer) {                                                                 \
    return Fill<T, Layout::layout>{pImage, imageStep, roiSize, seed, newVal, pRegion, pBuffer, diagonal}.Plain(); \
  }
// `kind` is Range or Gradient.
#define DELTA_FILL(name, kind, T, layout, diagonal)                                                              \
  Status RYXCV_CALL name(T* pImage, int imageStep, ImageSize roiSize, ImagePoint seed,                           \
                         ChannelArgument<T, Layout::layout> newVal, ChannelArgument<T, Layout::layout> minDelta, \
                         ChannelArgument<T, Layout::layout> maxDelta, ConnectedComponent* pRegion,               \
                         std::uint8_t* pBuffer) {                                                                \
    return Fill<T, Layout::layout>{pImage, imageStep, roiSize, seed, newVal, pRegion, pBuffer, diagonal}.kind(   \
        minDelta, maxDelta);                                                                                     \
  }

// 32s exists only as a plain fill, which just compares. Range and Slope calculate in int, where
// sums and differences of such pixels could overflow, so delta fills for them would need wider
// arithmetic first.
PLAIN_FILL(ryxiFloodFill_4Con_8u_C1IR, std::uint8_t, C1, false)
PLAIN_FILL(ryxiFloodFill_4Con_8u_C3IR, std::uint8_t, C3, false)
PLAIN_FILL(ryxiFloodFill_4Con_16u_C1IR, std::uint16_t, C1, false)
PLAIN_FILL(ryxiFloodFill_4Con_16u_C3IR, std::uint16_t, C3, false)
PLAIN_FILL(ryxiFloodFill_4Con_32s_C1IR, std::int32_t, C1, false)
PLAIN_FILL(ryxiFloodFill_4Con_32f_C1IR, float, C1, false)
PLAIN_FILL(ryxiFloodFill_4Con_32f_C3IR, float, C3, false)
PLAIN_FILL(ryxiFloodFill_8Con_8u_C1IR, std::uint8_t, C1, true)
PLAIN_FILL(ryxiFloodFill_8Con_8u_C3IR, std::uint8_t, C3, true)
PLAIN_FILL(ryxiFloodFill_8Con_16u_C1IR, std::uint16_t, C1, true)
PLAIN_FILL(ryxiFloodFill_8Con_16u_C3IR, std::uint16_t, C3, true)
PLAIN_FILL(ryxiFloodFill_8Con_32s_C1IR, std::int32_t, C1, true)
PLAIN_FILL(ryxiFloodFill_8Con_32f_C1IR, float, C1, true)
PLAIN_FILL(ryxiFloodFill_8Con_32f_C3IR, float, C3, true)

DELTA_FILL(ryxiFloodFill_Range4Con_8u_C1IR, Range, std::uint8_t, C1, false)
DELTA_FILL(ryxiFloodFill_Range4Con_8u_C3IR, Range, std::uint8_t, C3, false)
DELTA_FILL(ryxiFloodFill_Range4Con_16u_C1IR, Range, std::uint16_t, C1, false)
DELTA_FILL(ryxiFloodFill_Range4Con_16u_C3IR, Range, std::uint16_t, C3, false)
DELTA_FILL(ryxiFloodFill_Range4Con_32f_C1IR, Range, float, C1, false)
DELTA_FILL(ryxiFloodFill_Range4Con_32f_C3IR, Range, float, C3, false)
DELTA_FILL(ryxiFloodFill_Range8Con_8u_C1IR, Range, std::uint8_t, C1, true)
DELTA_FILL(ryxiFloodFill_Range8Con_8u_C3IR, Range, std::uint8_t, C3, true)
DELTA_FILL(ryxiFloodFill_Range8Con_16u_C1IR, Range, std::uint16_t, C1, true)
DELTA_FILL(ryxiFloodFill_Range8Con_16u_C3IR, Range, std::uint16_t, C3, true)
DELTA_FILL(ryxiFloodFill_Range8Con_32f_C1IR, Range, float, C1, true)
DELTA_FILL(ryxiFloodFill_Range8Con_32f_C3IR, Range, float, C3, true)

DELTA_FILL(ryxiFloodFill_Grad4Con_8u_C1IR, Gradient, std::uint8_t, C1, false)
DELTA_FILL(ryxiFloodFill_Grad4Con_8u_C3IR, Gradient, std::uint8_t, C3, false)
DELTA_FILL(ryxiFloodFill_Grad4Con_16u_C1IR, Gradient, std::uint16_t, C1, false)
DELTA_FILL(ryxiFloodFill_Grad4Con_16u_C3IR, Gradient, std::uint16_t, C3, false)
DELTA_FILL(ryxiFloodFill_Grad4Con_32f_C1IR, Gradient, float, C1, false)
DELTA_FILL(ryxiFloodFill_Grad4Con_32f_C3IR, Gradient, float, C3, false)
DELTA_FILL(ryxiFloodFill_Grad8Con_8u_C1IR, Gradient, std::uint8_t, C1, true)
DELTA_FILL(ryxiFloodFill_Grad8Con_8u_C3IR, Gradient, std::uint8_t, C3, true)
DELTA_FILL(ryxiFloodFill_Grad8Con_16u_C1IR, Gradient, std::uint16_t, C1, true)
DELTA_FILL(ryxiFloodFill_Grad8Con_16u_C3IR, Gradient, std::uint16_t, C3, true)
DELTA_FILL(ryxiFloodFill_Grad8Con_32f_C1IR, Gradient, float, C1, true)
DELTA_FILL(ryxiFloodFill_Grad8Con_32f_C3IR, Gradient, float, C3, true)
