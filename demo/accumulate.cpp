/*
 * Simulates a video of 60 frames and keeps two running states over it: a float average of the
 * frames and a history of when each pixel last moved. Each round compares the new frame with the
 * average of the earlier ones, cuts the difference to a silhouette, stamps the history, and then
 * blends the frame into the average. That order matters, since a frame blended in first would
 * partly cancel itself. The tiles show what the last round left behind.
 */
#include <algorithm>
#include <cmath>

#include "page.h"

// The picture at some time between 0 and 1, while a chequered ball flies across it.
static Picture Frame(const Picture& gray, float time) {
  Picture frame = gray;
  const auto [width, height] = gray.size;
  // The ball's square stays inside the picture for times from 0 to 1, so At gets no pixel outside.
  // With 480x320 the side is 80, and at time 0.5 the left edge is at 200.
  const int side = std::min(width, height) / 4, left = static_cast<int>((width - side) * time);
  // The factor swings between 0.1 and 0.9, which keeps the square off the top and bottom.
  const int top = static_cast<int>((height - side) * (0.5f + 0.4f * std::sin(7 * time)));
  for (int y = 0; y < side; ++y)
    for (int x = 0; x < side; ++x)
      if (std::hypot(2 * x - side, 2 * y - side) < side)
        *frame.At(left + x, top + y) = (x * 4 / side + y * 4 / side) % 2 == 0 ? 250 : 20;
  return frame;
}

void ShowAccumulation(const Picture& colour, Page& page) {
  const Picture gray = Gray(colour);
  const ImageSize size = gray.size;
  const int floatStep = size.width * static_cast<int>(sizeof(float));
  std::vector<float> average(gray.pixels.begin(), gray.pixels.end()), history(average.size());
  Picture frame = gray, difference = gray, silhouette = gray, shown = gray;

  const int frames = 60;
  for (int i = 1; i <= frames; ++i) {
    frame = Frame(gray, 0.95f * i / frames);
    // Adding 0.5 rounds to the nearest gray, as the conversion itself cuts off the fraction.
    std::transform(average.begin(), average.end(), shown.pixels.begin(),
                   [](float value) { return static_cast<std::uint8_t>(value + 0.5f); });
    Must(ryxiAbsDiff_8u_C1R(frame.pixels.data(), frame.step(), shown.pixels.data(), shown.step(),
                            difference.pixels.data(), difference.step(), size));
    std::transform(difference.pixels.begin(), difference.pixels.end(), silhouette.pixels.begin(),
                   [](std::uint8_t value) { return value > 40; });
    // Time stamps start at 1, so that 0 in the history can mean that nothing moved there.
    Must(ryxiUpdateMotionHistory_8u32f_C1IR(silhouette.pixels.data(), silhouette.step(), history.data(), floatStep,
                                            size, static_cast<float>(i), 40));
    Must(ryxiAddWeighted_8u32f_C1IR(frame.pixels.data(), frame.step(), average.data(), floatStep, size, 0.05f));
  }
  page.Add("A frame of a video: a ball flies across the picture", "", frame);

  // The later something moved, the more it glows.
  const float light[] = {255, 140, 0};
  Picture trail = Canvas(frame);
  for (std::size_t i = 0; i < trail.pixels.size(); ++i) {
    // Stamp 60 gives a glow of 0.8 and stamp 20 gives 0.8 - 40 / 50 = 0, so the trail fades out
    // over the same 40 frames that the history call is given.
    const float time = history[i / 3], glow = time == 0 ? 0 : 0.8f - (frames - time) / 50;
    trail.pixels[i] = static_cast<std::uint8_t>(trail.pixels[i] * (1 - glow) * 0.6f + light[i % 3] * glow);
  }
  page.Add("When something last moved: the brighter, the later", "ryxiUpdateMotionHistory_8u32f_C1IR", trail);
  page.Add("The difference of the frame from the running average", "ryxiAddWeighted_8u32f_C1IR, ryxiAbsDiff_8u_C1R",
           Brightened(difference));
}
