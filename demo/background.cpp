/*
 * Draws 60 frames of a moving ball with a shadow and feeds them in order to an FGMM model, whose
 * state lives in one byte buffer. The state is set up once, changes with the frames, and is read
 * at the end to get the background. The mask is overwritten in each round, so its tile belongs to
 * the last frame, as does the frame tile.
 */
#include <algorithm>

#include "page.h"

// A ball rolls into the picture, with its shadow on the left.
void ShowBackground(const Picture& colour, Page& page) {
  const auto [width, height] = colour.size;
  const FgmmModel model = {100, 3, 15, 4, 75, 16, 0.7f, 9, 0.05f, 127, 1, 0.4f};
  int bytes;
  Must(ryxiFGMMGetBufferSize_8u_C3R(colour.size, 3, &bytes));
  std::vector<std::uint8_t> memory(bytes);
  auto* const state = reinterpret_cast<FgmmState*>(memory.data());
  Must(ryxiFGMMInit_8u_C3R(colour.size, 3, &model, state));

  Picture frame = colour, mask(colour.size, 1), background(colour.size, 3);
  const int frames = 60, radius = height / 6;
  for (int i = 0; i < frames; ++i) {
    // Starting from the clean picture keeps earlier balls and shadows from piling up.
    frame = colour;
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x) {
        // The middle of the ball moves from -3/4 of the width to nearly +3/4. At 480x320 it is at
        // 12 * i - 360 with radius 53, so frames 0 to 25 show the bare picture and give the model
        // time to learn it.
        const int dx = x - width * (2 * i - frames) * 3 / (4 * frames), dy = y - height / 2;
        const auto inside = [=](int shift) { return (dx + shift) * (dx + shift) + dy * dy < radius * radius; };
        std::uint8_t* const pixel = &frame.pixels[(std::size_t(y) * width + x) * 3];
        // The ball is tested first because it covers the part of the shadow that it overlaps.
        if (inside(0))
          pixel[0] = 250, pixel[1] = 90, pixel[2] = 30;
        else if (inside(radius))
          std::transform(pixel, pixel + 3, pixel, [](int value) { return static_cast<std::uint8_t>(value * 3 / 5); });
      }
    Must(ryxiFGMMForeground_8u_C3R(frame.pixels.data(), frame.step(), mask.pixels.data(), mask.step(), colour.size,
                                   state, nullptr, -1));
  }
  page.Add("The last of 60 frames: a ball rolls into the picture", "", frame);
  page.Add("What is new is white, its shadow gray", "ryxiFGMMForeground_8u_C3R", mask);
  Must(ryxiFGMMBackground_8u_C3R(background.pixels.data(), background.step(), colour.size, state));
  page.Add("The background that was learned", "ryxiFGMMBackground_8u_C3R", background);
}
