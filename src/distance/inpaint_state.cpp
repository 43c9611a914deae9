// Sizes and builds the record of an inpainting.
#include "distance/inpaint_state.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "border/copy_image.h"
#include "core/check.h"
#include "core/scratch.h"
#include "ryxcv/morphology.h"

namespace ryxcv {
namespace {

// Counts the pixels that are not 0. `box` gets the smallest rectangle around them.
std::int64_t MaskBoundingBox8u(const std::uint8_t* mask, std::ptrdiff_t step, ImageSize size, ImageRect* box) {
  std::int64_t count = 0;
  // These starting values lie beyond the opposite edges, so the first row with a mask pixel
  // replaces them. For an empty mask the box means nothing, and callers must look at the count
  // first.
  int left = size.width, right = -1, top = -1, bottom = -1;
  for (int y = 0; y < size.height; ++y) {
    const std::uint8_t* const row = AddBytes(mask, y * step);
    const std::int64_t inRow = size.width - std::count(row, row + size.width, 0);
    if (inRow == 0) continue;
    count += inRow;
    if (top < 0) top = y;
    bottom = y;
    // Searches only to the left of the best column so far. If nothing is found there, the result
    // is that column again.
    left = static_cast<int>(std::find_if(row, row + left, [](std::uint8_t pixel) { return pixel != 0; }) - row);
    // Setting right to x also ends the loop. In a row of 8 with pixels at 2 and 5, left becomes 2
    // and right 5, so the box is 4 wide.
    for (int x = size.width - 1; x > right; --x)
      if (row[x] != 0) right = x;
  }
  *box = {left, top, right - left + 1, bottom - top + 1};
  return count;
}

// What follows from a mask that isn't empty.
struct Plan {
  int reach;  // the whole part of the radius
  ImageRect band;
  int stateSize, bufferSize;
};

// One side of the band: that of the bounding box, with what its pixels read and one pixel more, inside the image.
void Widen(std::int32_t& begin, std::int32_t& length, std::int64_t by, std::int32_t imageLength) {
  // In 64 bits, as the sum of begin, length and by may not fit in 32. The length is set before
  // begin, whose old value it needs. Begin 5, length 3 and by 4 in an image 20 wide give begin 1
  // and length 11.
  const std::int64_t first = std::max<std::int64_t>(begin - by, 0);
  length = static_cast<std::int32_t>(std::min<std::int64_t>(begin + length + by, imageLength) - first);
  begin = static_cast<std::int32_t>(first);
}

// The sizes have room for the masks of a dilation and for wider rows. None of it is needed, but callers may have stored
// these numbers.
Status MakePlan(std::int64_t maskCount, const ImageRect& box, ImageSize size, float radius, InpaintMethod method,
                int channels, Plan* plan) {
  // Below this limit, 2 * reach + 1 still fits in an int, here and in Init.
  if (radius >= 0x1p30f) return ErrSizeTooLarge;
  plan->reach = static_cast<int>(radius);
  ImageRect& band = plan->band;
  band = box;
  // The one pixel more is for the gradients: that of a neighbour at full reach also reads the
  // pixel beyond it.
  Widen(band.x, band.width, std::int64_t{plan->reach} + 1, size.width);
  Widen(band.y, band.height, std::int64_t{plan->reach} + 1, size.height);

  const int side = 2 * plan->reach + 1;
  int squareSpec, squareBuffer, plusSpec, plusBuffer;
  const ImageSize bandSize = {band.width, band.height};
  if (const Status status = ryxiMorphologyBorderGetSize_8u_C1R(bandSize, {side, side}, &squareSpec, &squareBuffer))
    return status;
  if (const Status status = ryxiMorphologyBorderGetSize_8u_C1R(bandSize, {3, 3}, &plusSpec, &plusBuffer)) return status;

  const ByteCount window = ByteCount(side) * side, width = band.width;
  const ByteCount specs = RoundUp(ByteCount(squareSpec), 16) + RoundUp(ByteCount(plusSpec), 16);
  const ByteCount row = RoundUp(width, 64) * 2 + RoundUp(width * 4, 64) * (method == InpaintMarching ? 2 : 1) +
                        RoundUp(width * 4 * channels, 64);
  // All areas that Init takes must fit in here: 12 bytes for a place in the window, 8 for a key,
  // and for a pixel of the band 1 of progress, 4 of distance and 4 for each channel's gradient. A
  // new area needs its own term.
  return StoreSize(RoundUp(specs + 104, 64) + RoundUp(window * 28, 64) + RoundUp(ByteCount(maskCount) * 8, 64) +
                       row * band.height + 64,
                   &plan->stateSize, ByteCount(squareBuffer) + plusBuffer + window, &plan->bufferSize);
}

bool MethodAccepted(InpaintMethod method) { return method == InpaintMarching || method == InpaintIsophote; }

// Writes the disc around a pixel, row by row, and returns the number of its pixels.
int FillNeighbours(float radius, int reach, InpaintMethod method, InpaintNeighbour* neighbours) {
  int count = 0;
  // Fill sums in this order, so changing it changes the last bits of the results.
  for (int dy = -reach; dy <= reach; ++dy)
    for (int dx = -reach; dx <= reach; ++dx) {
      const float square = InpaintNeighbour{dx, dy, 0}.Square(), distance = std::sqrt(square);
      // Leaves out the centre, which is the pixel to fill and would divide by 0. A radius of 1
      // leaves four neighbours, 1.5 leaves eight.
      if (square == 0 || square > radius * radius) continue;
      // For the offset (2, 0) this is 1 / 8 with InpaintMarching and 1 / (2 * 17) with
      // InpaintIsophote. IsophoteWeight relies on the extra division by the distance.
      neighbours[count++] = {dx, dy,
                             1 / (method == InpaintMarching ? square * distance : distance * (square * square + 1))};
    }
  return count;
}

// Lists the pixels to fill, nearest first. A distance that isn't above 0 counts as 0.
void CollectBandPixels32f(const std::uint8_t* mask, std::ptrdiff_t maskStep, const float* distances,
                          const ImageRect& band, InpaintKey* keys) {
  InpaintKey* end = keys;
  // Floats that aren't negative sort like their bits: 1.0 is 0x3F800000 and 2.0 is 0x40000000. A
  // negative one would sort last by its sign bit, so it becomes 0, and so does a NaN, for which
  // the comparison is false. The index counts masked and unmasked pixels alike, to match the other
  // arrays.
  for (std::uint32_t y = 0, index = 0; y < static_cast<std::uint32_t>(band.height); ++y)
    for (int x = 0; x < band.width; ++x, ++index)
      if (AddBytes(mask, y * maskStep)[x] != 0)
        *end++ = InpaintKey{std::bit_cast<std::uint32_t>(distances[index] > 0 ? distances[index] : 0)} << 32 | index;
  std::sort(keys, end);
}

template <int kChannels>
Status Init(InpaintState** ppState, const float* pDist, int distStep, const std::uint8_t* pMask, int maskStep,
            ImageSize roiSize, float radius, InpaintMethod method, std::uint8_t* pStateBuffer,
            const std::uint8_t* pBuffer) {
  if (AnyNull(pMask)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  if (StepTooShort(maskStep, roiSize.width, 1)) return ErrStep;
  if (AnyNull(pDist, ppState)) return ErrNullPtr;
  if (StepTooShort(distStep, roiSize.width, sizeof(float))) return ErrStep;
  if (StepSplitsElement(distStep, sizeof(float))) return ErrStepMultiple;
  if (AnyNull(pStateBuffer)) return ErrNullPtr;
  ImageRect box;
  const std::int64_t maskCount = MaskBoundingBox8u(pMask, maskStep, roiSize, &box);
  if (maskCount > 0 && AnyNull(pBuffer)) return ErrNullPtr;
  // Written as a negation so that a NaN radius is refused too.
  if (!(radius >= 1) || !MethodAccepted(method)) return ErrBadArg;

  // An empty mask needs no plan. The caller's pointer is set only after the last check, so a
  // failed call leaves it as it was.
  Plan plan = {};
  if (maskCount > 0)
    if (const Status status = MakePlan(maskCount, box, roiSize, radius, method, kChannels, &plan)) return status;

  *ppState = reinterpret_cast<InpaintState*>(pStateBuffer);
  InpaintState& state = **ppState;
  // Clears maskCount as well, which is how Inpaint sees that there is nothing to fill after an
  // empty mask.
  state = {};
  state.size = roiSize;
  state.channels = kChannels;
  state.method = method;
  if (maskCount == 0) return StatusOk;

  const ImageRect& band = plan.band;
  const std::int64_t side = 2 * plan.reach + 1, area = std::int64_t{band.width} * band.height;
  Scratch scratch(&state + 1);
  // Gives offsets from the record rather than pointers, which is what Area adds to the record's
  // address.
  const auto take = [&](std::int64_t bytes) {
    return static_cast<std::uint32_t>(scratch.Take<std::uint8_t>(bytes) - pStateBuffer);
  };
  // Room for the whole square, though the disc takes less: a radius of 3 has 49 places and 28
  // neighbours.
  state.neighbours = take(side * side * sizeof(InpaintNeighbour));
  state.keys = take(maskCount * sizeof(InpaintKey));
  state.progress = take(area * sizeof(Progress));
  state.distances = take(area * sizeof(float));
  // Gradients and progress get no values here. Run fills the progress, and MakeGradient writes a
  // gradient before Fill reads it.
  state.gradients = take(area * kChannels * sizeof(Gradient));

  state.reach = plan.reach;
  state.band = band;
  state.maskCount = static_cast<std::int32_t>(maskCount);
  state.neighbourCount = FillNeighbours(radius, plan.reach, method, state.Neighbours());
  // The copy has no gaps between rows, so one index serves the distances, the progress and the
  // keys.
  CopyImageKernel(AddBytes(pDist, std::ptrdiff_t{band.y} * distStep) + band.x, distStep, state.Distances(),
                  band.width * sizeof(float), band.width * sizeof(float), band.height);
  // Must follow the copy, since the keys are made from the copied distances. The band holds the
  // whole mask, so exactly maskCount keys are written.
  CollectBandPixels32f(AddBytes(pMask, std::ptrdiff_t{band.y} * maskStep) + band.x, maskStep, state.Distances(), band,
                       state.Keys());
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// The sizes depend on the mask's pixels as well as on the other arguments, so Init must get the
// same mask, size, radius, method and number of channels.
Status RYXCV_CALL ryxiInpaintGetSize(const std::uint8_t* pMask, int maskStep, ImageSize roiSize, float radius,
                                     InpaintMethod method, int channels, int* pStateSize, int* pBufferSize) {
  if (AnyNull(pMask)) return ErrNullPtr;
  if (StepTooShort(maskStep, roiSize.width, 1)) return ErrStep;
  if (IsEmpty(roiSize)) return ErrSize;
  if (AnyNull(pStateSize, pBufferSize)) return ErrNullPtr;
  if (!(radius >= 1) || !MethodAccepted(method)) return ErrBadArg;
  if (channels != 1 && channels != 3) return ErrChannelCount;

  ImageRect box;
  const std::int64_t maskCount = MaskBoundingBox8u(pMask, maskStep, roiSize, &box);
  // Room for the record alone. No buffer is needed, and Init accepts a null one for such a mask.
  if (maskCount == 0) return StoreSize(128, pStateSize, 0, pBufferSize);
  Plan plan;
  if (const Status status = MakePlan(maskCount, box, roiSize, radius, method, channels, &plan)) return status;
  return StoreSize(plan.stateSize, pStateSize, plan.bufferSize, pBufferSize);
}

// The number of channels comes from the form and is kept in the state, where Inpaint compares it
// with its own.
#define INPAINT_INIT(form, channels)                                                                                  \
  Status RYXCV_CALL ryxiInpaintInit_##form(InpaintState** ppState, const float* pDist, int distStep,                  \
                                           const std::uint8_t* pMask, int maskStep, ImageSize roiSize, float radius,  \
                                           InpaintMethod method, std::uint8_t* pStateBuffer, std::uint8_t* pBuffer) { \
    return Init<channels>(ppState, pDist, distStep, pMask, maskStep, roiSize, radius, method, pStateBuffer, pBuffer); \
  }
INPAINT_INIT(8u_C1R, 1)
INPAINT_INIT(8u_C3R, 3)
