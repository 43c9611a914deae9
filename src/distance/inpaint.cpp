// Fills the masked pixels of an image, one by one from the edge of the mask inwards. Each becomes a mean of the known
// pixels near it, and is then known itself.
//
// The weights are products of floats, whose order decides the last bits. It depends on whether the whole window of the
// pixel lies inside the band.
#include "ryxcv/inpaint.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>

#include "border/copy_image.h"
#include "core/check.h"
#include "core/memory.h"
#include "distance/inpaint_state.h"

namespace ryxcv {
namespace {

// What is summed over the known neighbours, for one channel.
struct Sums {
  // Not 0, so that Result can divide even where no known neighbour was found: 0 / 1e-30 is 0.
  float weight = 1e-30f, value = 0;
  float gradientX = 0, gradientY = 0;  // only for InpaintMarching
};

constexpr ImagePoint kNextTo[] = {{0, -1}, {-1, 0}, {1, 0}, {0, 1}};

// A view of one state and one image, owning neither. Run writes the progress and the gradients
// inside the state, so two runs must not share a state at the same time.
template <InpaintMethod kMethod, int kChannels>
class Filling {
 public:
  // The image pointer moves to the band's first pixel, so that one pair x, y serves the image and
  // the arrays of the band.
  Filling(const InpaintState& state, std::uint8_t* image, std::ptrdiff_t step)
      : state_(state),
        width_(state.band.width),
        height_(state.band.height),
        progress_(state.PixelProgress()),
        distances_(state.Distances()),
        gradients_(state.Gradients()),
        image_(AddBytes(image, state.band.y * step) + std::ptrdiff_t{state.band.x} * kChannels),
        step_(step) {}

  void Run() const {
    const InpaintKey* const keys = state_.Keys();
    // The cast keeps the low 32 bits of a key, which are the index. With a band 10 wide, index 23
    // is the pixel x = 3, y = 2.
    const auto index = [=](int i) { return static_cast<std::uint32_t>(keys[i]); };
    // Starting over here drops the gradients of an earlier run, so a state can be used again for
    // another image.
    std::fill_n(progress_, std::ptrdiff_t{width_} * height_, Progress::Known);
    for (int i = 0; i < state_.maskCount; ++i) progress_[index(i)] = Progress::Pending;

    const int reach = state_.reach;
    for (int i = 0; i < state_.maskCount; ++i) {
      const int x = static_cast<int>(index(i) % width_), y = static_cast<int>(index(i) / width_);
      // With a reach of 3 and a band 10 wide, x is inside from 3 to 6. The band ends at the
      // image's edges, so pixels near those take the slower form, which tests the place of each
      // neighbour.
      const bool inside = reach <= x && x < width_ - reach && reach <= y && y < height_ - reach;
      inside ? Fill<true>(x, y) : Fill<false>(x, y);
      progress_[index(i)] = Progress::Known;
      // A gradient made while this pixel was pending left it out. Setting the pixels beside it
      // back to Known has their gradients made again when next needed. Pending ones are passed
      // over, or they would count before they are filled.
      for (const auto [dx, dy] : kNextTo)
        if (IsKnown(x + dx, y + dy)) progress_[Index(x + dx, y + dy)] = Progress::Known;
    }
  }

 private:
  std::ptrdiff_t Index(int x, int y) const { return std::ptrdiff_t{y} * width_ + x; }
  std::uint8_t* Pixel(int x, int y) const { return image_ + y * step_ + std::ptrdiff_t{x} * kChannels; }
  bool IsKnown(int x, int y) const {
    return 0 <= x && x < width_ && 0 <= y && y < height_ && progress_[Index(x, y)] != Progress::Pending;
  }

  // Reads the image that is being filled, so pixels filled earlier take part. All channels are
  // made together, as one progress value stands for them all.
  [[gnu::noinline]] void MakeGradient(int x, int y) const {
    const bool left = IsKnown(x - 1, y), right = IsKnown(x + 1, y);
    const bool above = IsKnown(x, y - 1), below = IsKnown(x, y + 1);
    for (int c = 0; c < kChannels; ++c) {
      const std::uint8_t* const p = Pixel(x, y) + c;
      // An unknown side isn't read at all, since it may lie outside the image. The result is at
      // most 510 in size with either method, so it fits in 16 bits.
      const auto gradient = [&](std::ptrdiff_t stride, bool aKnown, bool bKnown) {
        return static_cast<std::int16_t>(
            AxisGradient<kMethod>(aKnown ? p[-stride] : 0, *p, bKnown ? p[stride] : 0, aKnown, bKnown));
      };
      gradients_[Index(x, y) * kChannels + c] = {gradient(kChannels, left, right), gradient(step_, above, below)};
    }
    progress_[Index(x, y)] = Progress::HasGradient;
  }

  // How much a neighbour counts.
  template <bool kInside>
  float MarchingWeight(const InpaintNeighbour& q, Gradient towards, float distanceChange) const {
    // The lower limit keeps the weight above 0 for a neighbour at right angles to the gradient of
    // the distances. With towards = (4096, 0) and the offset (0, 2) the product is 0.
    const float direction = std::max(std::fabs(static_cast<float>(towards.x * q.dx + towards.y * q.dy)), 2.5e-25f);
    // Dividing by 4096 takes back the scale of the distance gradient. Neighbours whose distance is
    // close to that of the pixel count more.
    const float level = 1.0f / 4096 / (std::fabs(distanceChange) + 1);
    // Inside, the stored weight already holds 1 / (square * distance); elsewhere it is worked out
    // here. The two agree but for rounding.
    return (kInside ? level * q.weight : level / (std::sqrt(q.Square()) * q.Square())) * direction;
  }
  template <bool kInside>
  float IsophoteWeight(const InpaintNeighbour& q, Gradient gradient) const {
    // Largest where the offset runs at right angles to the gradient, so along a line of equal
    // brightness.
    const float across = std::fabs(static_cast<float>(gradient.x * q.dy - gradient.y * q.dx));
    const float square = static_cast<float>(gradient.x * gradient.x + gradient.y * gradient.y);
    // The test for 0 also avoids 0 / 0 where the gradient is 0. Inside, the offset's length is
    // left out of the root because the stored weight divides by it. For the gradient (0, 40) and
    // the offset (2, 0), inside gives 80 / 40 * 1 / 34 and the other form 80 / 80 / 17, both 1 /
    // 17.
    const float alignment = across == 0 ? 1e-6f : across / std::sqrt(kInside ? square : square * q.Square());
    if (kInside) return q.weight * alignment;
    const float falloff = q.Square() * q.Square() + 1;
    // Equal on paper, but the second form rounds twice, so merging them would change last bits.
    return kChannels == 1 ? alignment / falloff : alignment * (1 / falloff);
  }

  // Not inlined: its loop needs the registers for itself.
  template <bool kInside>
  [[gnu::noinline]] void Fill(int x, int y) const {
    const std::ptrdiff_t index = Index(x, y);
    std::uint8_t* const pixel = Pixel(x, y);
    Gradient towards = {};
    if (kMethod == InpaintMarching)
      towards = {InpaintDistanceGradient_32f(distances_ + index, 1, x, width_),
                 InpaintDistanceGradient_32f(distances_ + index, width_, y, height_)};

    Sums sums[kChannels];
    // The square of the whole reach, not of the radius. With a radius of 1.5 the list has diagonal
    // neighbours, whose square is 2, but here the limit is 1 and they are left out.
    const float limit = static_cast<float>(state_.reach * state_.reach);
    const InpaintNeighbour* const neighbours = state_.Neighbours();
    for (int i = 0; i < state_.neighbourCount; ++i) {
      const InpaintNeighbour& q = neighbours[i];
      // This must come before progress is read, because the place may lie outside the band.
      // Inside, the whole window fits and the test for Pending below is enough.
      if (!kInside && (q.Square() > limit || !IsKnown(x + q.dx, y + q.dy))) continue;
      const std::ptrdiff_t there = index + Index(q.dx, q.dy);
      if (progress_[there] != Progress::HasGradient) {
        if (progress_[there] == Progress::Pending) continue;
        MakeGradient(x + q.dx, y + q.dy);
      }
      const std::uint8_t* const values = pixel + q.dy * step_ + q.dx * kChannels;
      const Gradient* const gradients = gradients_ + there * kChannels;

      float weight = 0;
      // One weight serves all channels here, while InpaintIsophote needs one for each, from that
      // channel's gradient.
      if (kMethod == InpaintMarching)
        weight = MarchingWeight<kInside>(q, towards, distances_[there] - distances_[index]);
      for (int c = 0; c < kChannels; ++c) {
        if (kMethod == InpaintIsophote) weight = IsophoteWeight<kInside>(q, gradients[c]);
        sums[c].weight += weight;
        sums[c].value += static_cast<float>(values[c]) * weight;
        if (kMethod == InpaintIsophote) continue;
        sums[c].gradientX += static_cast<float>(gradients[c].x * q.dx) * weight;
        sums[c].gradientY += static_cast<float>(gradients[c].y * q.dy) * weight;
      }
    }
    for (int c = 0; c < kChannels; ++c) {
      if (1e-4f > sums[c].weight) TakeDirectNeighbours<kInside>(x, y, c, sums[c]);
      pixel[c] = Result(sums[c]);
    }
  }

  // Where hardly anything counts, the mean of the four pixels next to this one does.
  template <bool kInside>
  void TakeDirectNeighbours(int x, int y, int channel, Sums& sums) const {
    // With these at 0, Result gives the plain mean for InpaintMarching too.
    sums.gradientX = sums.gradientY = 0;
    int known = 0, total = 0;
    for (const auto [dx, dy] : kNextTo) {
      if (!IsKnown(x + dx, y + dy)) continue;
      const int value = Pixel(x + dx, y + dy)[channel];
      ++known;
      total += value;
      if (!kInside) {
        sums.weight += 1;
        sums.value += static_cast<float>(value);
      }
    }
    // The factor 255 cancels out: the values 10 and 20 give 7650 / 510 = 15, as 30 / 2 does. It
    // only makes what was summed before weigh less.
    if (kInside) {
      sums.weight += static_cast<float>(255 * known);
      sums.value = static_cast<float>(255 * total);
    }
  }

  static std::uint8_t Result(const Sums& sums) {
    const float mean = sums.value / sums.weight;
    // A mean of bytes with positive weights stays within their range, so rounding needs no clamp.
    if (kMethod == InpaintIsophote) return static_cast<std::uint8_t>(mean + 0.5f);
    const double x = sums.gradientX, y = sums.gradientY;
    const double length = static_cast<float>(std::sqrt(x * x + y * y));
    // The gradients move the mean by at most the root of 2: sums of 3 and 4 give 7 / 5 = 1.4, so a
    // mean of 100 becomes 101. The 1e-20 avoids 0 / 0. As the shift can leave the range of a byte,
    // the value is clamped.
    const double value = double{sums.gradientX + sums.gradientY} / (length + 1e-20) + 0.5 + mean;
    return static_cast<std::uint8_t>(value > 0 ? std::min(value, 255.0) : 0);
  }

  const InpaintState& state_;
  int width_, height_;
  Progress* progress_;
  const float* distances_;
  Gradient* gradients_;
  std::uint8_t* image_;  // the band's first pixel
  std::ptrdiff_t step_;
};

template <int kChannels>
Status Inpaint(const std::uint8_t* pSrc, int srcStep, std::uint8_t* pDst, int dstStep, ImageSize roiSize,
               const InpaintState* pState, const std::uint8_t* pBuffer) {
  if (AnyNull(pSrc, pDst, pState)) return ErrNullPtr;
  // The band and the indices in the state belong to one image size, so another size would lead to
  // wrong pixels.
  if (IsEmpty(roiSize) || roiSize.width != pState->size.width || roiSize.height != pState->size.height) return ErrSize;
  if (pState->channels != kChannels) return ErrChannels;
  if (StepTooShort(srcStep, roiSize.width, kChannels) || StepTooShort(dstStep, roiSize.width, kChannels))
    return ErrStep;
  // The buffer is checked but not used for the filling.
  if (pState->maskCount > 0 && AnyNull(pBuffer)) return ErrNullPtr;

  // Filling works within pDst, so the known pixels must be there first. With equal pointers they
  // already are.
  if (pSrc != pDst)
    CopyImageKernel(pSrc, srcStep, pDst, dstStep, std::size_t{kChannels} * roiSize.width, roiSize.height);
  if (pState->maskCount > 0)
    pState->method == InpaintMarching ? Filling<InpaintMarching, kChannels>(*pState, pDst, dstStep).Run()
                                      : Filling<InpaintIsophote, kChannels>(*pState, pDst, dstStep).Run();
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

#define INPAINT(form, channels)                                                                                \
  Status RYXCV_CALL ryxiInpaint_##form(const std::uint8_t* pSrc, int srcStep, std::uint8_t* pDst, int dstStep, \
                                       ImageSize roiSize, InpaintState* pState, std::uint8_t* pBuffer) {       \
    return ryxcv::Inpaint<channels>(pSrc, srcStep, pDst, dstStep, roiSize, pState, pBuffer);                   \
  }
INPAINT(8u_C1R, 1)
INPAINT(8u_C3R, 3)
