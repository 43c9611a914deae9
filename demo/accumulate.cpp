#include <algorithm>
#include <cmath>

#include "page.h"

// The picture at some time between 0 and 1, while a chequered patch flies across it.
static Picture Frame(const Picture& gray, float time) {
  Picture frame = gray;
  const auto [width, height] = gray.size;
  const int side = height / 4, left = static_cast<int>((width - side) * time);
  const int top = static_cast<int>((height - side) * (0.5f + 0.4f * std::sin(7 * time)));
  for (int y = 0; y < side; ++y)
    for (int x = 0; x < side && x < width; ++x)
      frame.pixels[std::size_t(top + y) * width + left + x] = (x * 4 / side + y * 4 / side) % 2 == 0 ? 250 : 20;
  return frame;
}

void ShowAccumulation(const Picture& colour, Page& page) {
  page.Heading("Averages of a video, and what moves in it");
  const Picture gray = Gray(colour);
  const ImageSize size = gray.size;
  const int floatStep = size.width * static_cast<int>(sizeof(float));
  std::vector<float> average(gray.pixels.begin(), gray.pixels.end()), history(average.size());
  Picture frame = gray, difference = gray, silhouette = gray, shown = gray;

  const int frames = 60;
  for (int i = 1; i <= frames; ++i) {
    frame = Frame(gray, 0.9f * i / frames);
    std::transform(average.begin(), average.end(), shown.pixels.begin(),
                   [](float value) { return static_cast<std::uint8_t>(value + 0.5f); });
    Must(ryxiAbsDiff_8u_C1R(frame.pixels.data(), frame.step(), shown.pixels.data(), shown.step(),
                            difference.pixels.data(), difference.step(), size));
    std::transform(difference.pixels.begin(), difference.pixels.end(), silhouette.pixels.begin(),
                   [](std::uint8_t value) { return value > 60; });
    Must(ryxiUpdateMotionHistory_8u32f_C1IR(silhouette.pixels.data(), silhouette.step(), history.data(), floatStep,
                                            size, static_cast<float>(i), 40));
    Must(ryxiAddWeighted_8u32f_C1IR(frame.pixels.data(), frame.step(), average.data(), floatStep, size, 0.05f));
  }
  page.Add("A frame of a video: a patch flies across the picture", "", frame);
  page.Add("Its difference from the running average", "ryxiAddWeighted_8u32f_C1IR, ryxiAbsDiff_8u_C1R",
           Brightened(difference));
  std::transform(history.begin(), history.end(), shown.pixels.begin(),
                 [](float time) { return static_cast<std::uint8_t>(time == 0 ? 0 : 255 - 6 * (frames - time)); });
  page.Add("When something last moved: the brighter, the later", "ryxiUpdateMotionHistory_8u32f_C1IR", shown);
}
