/*
 * Draws scribbles over the picture, shows how far each pixel is from them, and then fills them in
 * by two methods. The mask is 255 on the scribbles, and the marching and repair calls take it as
 * it is, while the distance transform gets its inverse. The array of distances is used twice: the
 * transform fills it for a tile, then fast marching overwrites it with what both repairs need. So
 * the marching must come after that tile and before the repairs.
 */
#include <algorithm>
#include <cmath>

#include "page.h"

// 255 where a few wavy lines cross the picture.
static Picture Scribbles(ImageSize size) {
  Picture mask(size, 1);
  const int width = size.width, height = size.height;
  const std::uint8_t white = 255;
  // Four points for each column of the picture make the dots join. At 480x320 a step moves about
  // 0.2 pixels across and at most a third of a pixel down.
  for (int line = 0; line < 3; ++line)
    for (int i = 0; i < 4 * width; ++i) {
      const double t = i / (4.0 * width);
      const int x = static_cast<int>(width * (0.08 + 0.84 * t));
      // The lines swing by a tenth of the height around 1/4, 1/2 and 3/4 of it, so they stay
      // inside the picture.
      const int y = static_cast<int>(height * (0.25 + 0.25 * line + 0.1 * std::sin(20 * t + 2 * line)));
      Dot(mask, {x, y}, &white);
    }
  return mask;
}

// Shows distances in pixels as gray.
static Picture Shown(const std::vector<float>& distances, ImageSize size) {
  Picture shown(size, 1);
  // Four grays a pixel make distances from 64 on white. The limit is needed because a larger float
  // does not fit a byte.
  std::transform(distances.begin(), distances.end(), shown.pixels.begin(),
                 [](float distance) { return static_cast<std::uint8_t>(std::min(distance * 4, 255.0f)); });
  return shown;
}

void ShowDistances(const Picture& colour, Page& page) {
  const ImageSize size = colour.size;
  const int distanceStep = size.width * static_cast<int>(sizeof(float));
  const Picture mask = Scribbles(size);
  Picture damaged = colour, outside(size, 1);
  for (std::size_t i = 0; i < mask.pixels.size(); ++i) {
    // The transform measures the way to the nearest 0, so the scribbles have to be 0 here.
    outside.pixels[i] = 255 - mask.pixels[i];
    if (mask.pixels[i] != 0) std::fill_n(&damaged.pixels[3 * i], 3, 255);
  }
  page.Add("The picture with scribbles", "", damaged);

  int stateSize, bufferSize;
  std::vector<float> distances(mask.pixels.size());
  Must(ryxiTrueDistanceTransformGetBufferSize_8u32f_C1R(size, &bufferSize));
  std::vector<std::uint8_t> buffer(bufferSize);
  Must(ryxiTrueDistanceTransform_8u32f_C1R(outside.pixels.data(), outside.step(), distances.data(), distanceStep, size,
                                           buffer.data()));
  page.Add("How far the next scribble is", "ryxiTrueDistanceTransform_8u32f_C1R", Shown(distances, size));

  const float radius = 5;
  Must(ryxiFastMarchingGetBufferSize_8u32f_C1R(size, &bufferSize));
  buffer.resize(bufferSize);
  Must(ryxiFastMarching_8u32f_C1R(mask.pixels.data(), mask.step(), distances.data(), distanceStep, size, radius,
                                  buffer.data()));
  // Sizes are asked for again with each method, as the query takes it. The record must live until
  // the repair is done, because the state is set up with its memory. Both runs start from the
  // damaged picture, not from each other's result.
  const auto repair = [&](const char* title, InpaintMethod method) {
    Must(ryxiInpaintGetSize(mask.pixels.data(), mask.step(), size, radius, method, 3, &stateSize, &bufferSize));
    std::vector<std::uint8_t> record(stateSize);
    buffer.resize(bufferSize);
    InpaintState* state;
    Must(ryxiInpaintInit_8u_C3R(&state, distances.data(), distanceStep, mask.pixels.data(), mask.step(), size, radius,
                                method, record.data(), buffer.data()));
    Picture repaired(size, 3);
    Must(ryxiInpaint_8u_C3R(damaged.pixels.data(), damaged.step(), repaired.pixels.data(), repaired.step(), size, state,
                            buffer.data()));
    page.Add(title, "ryxiInpaint_8u_C3R", repaired);
  };
  repair("Repaired: InpaintMarching", InpaintMarching);
  repair("Repaired: InpaintIsophote", InpaintIsophote);
}
