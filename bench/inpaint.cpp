// Inpainting a square hole.
#include "ryxcv/inpaint.h"

#include "ryxcv/distance.h"
#include "workload.h"

// Fills a square hole of 61x61 pixels in a 200x200 image. Set-up draws the hole into a mask,
// marches distances from it, and builds the inpainting state from both; the returned lambda only
// paints. The radius of 5 is the same in all these steps.
constexpr int kSide = 61;

static auto Inpaint() {
  constexpr ImageSize kSize = {200, 200};
  std::vector<std::uint8_t> mask(kSize.width * kSize.height);
  // The hole covers 70 to 130 both ways, which leaves known pixels on all sides.
  for (int y = 0; y < kSide; ++y) std::fill_n(&mask[(70 + y) * kSize.width + 70], kSide, 255);
  std::vector<float> distances(mask.size());
  int bytes = 0, stateSize = 0;
  ryxiFastMarchingGetBufferSize_8u32f_C1R(kSize, &bytes);
  std::vector<std::uint8_t> buffer(bytes);
  ryxiFastMarching_8u32f_C1R(mask.data(), kSize.width, distances.data(), kSize.width * sizeof(float), kSize, 5,
                             buffer.data());

  ryxiInpaintGetSize(mask.data(), kSize.width, kSize, 5, InpaintMarching, 1, &stateSize, &bytes);
  std::vector<std::uint8_t> record(stateSize);
  // The buffer is used again with the size that inpainting asks for, which is possible because the
  // marching has finished with it.
  buffer.resize(bytes);
  InpaintState* state = nullptr;
  ryxiInpaintInit_8u_C1R(&state, distances.data(), kSize.width * sizeof(float), mask.data(), kSize.width, kSize, 5,
                         InpaintMarching, record.data(), buffer.data());
  // The source is a whole frame and keeps the frame's step, but only its top left 200x200 pixels
  // are processed.
  return [=, record = std::move(record), source = Texture(), result = Pixels<std::uint8_t>()]() mutable {
    ryxiInpaint_8u_C1R(source.data(), kFrame.width, result.data(), kFrame.width, kSize, state, buffer.data());
  };
}

// The work is counted as 61 * 61 = 3721 hole pixels, not as the whole image.
static const Workload kInpaint("inpaint_8u_per_hole_pixel", Inpaint, kSide* kSide);
