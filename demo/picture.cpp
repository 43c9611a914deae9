#include "picture.h"

#include <png.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>

Picture LoadPng(const std::string& path) {
  png_image file = {};
  file.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_file(&file, path.c_str())) throw std::runtime_error(path + ": " + file.message);
  file.format = PNG_FORMAT_RGB;
  Picture picture({static_cast<int>(file.width), static_cast<int>(file.height)}, 3);
  if (!png_image_finish_read(&file, nullptr, picture.pixels.data(), 0, nullptr))
    throw std::runtime_error(path + ": " + file.message);
  return picture;
}

void SavePng(const Picture& picture, const std::string& path) {
  png_image file = {};
  file.version = PNG_IMAGE_VERSION;
  file.width = picture.size.width;
  file.height = picture.size.height;
  file.format = picture.channels == 1 ? PNG_FORMAT_GRAY : PNG_FORMAT_RGB;
  if (!png_image_write_to_file(&file, path.c_str(), 0, picture.pixels.data(), 0, nullptr))
    throw std::runtime_error(path + ": " + file.message);
}

// A sky with a sun, hills, a fence and some grain: smooth areas, edges in all directions, and noise.
Picture DrawTestPicture() {
  Picture picture({480, 320}, 3);
  std::uint32_t random = 1;
  for (int y = 0; y < picture.size.height; ++y)
    for (int x = 0; x < picture.size.width; ++x) {
      float red = 90 + y * 0.4f, green = 140 + y * 0.25f, blue = 230 - y * 0.1f;
      if (std::hypot(x - 360.0f, y - 80.0f) < 42) red = 255, green = 225, blue = 120;
      if (y > 200 + 40 * std::sin(x * 0.02f)) red = 70, green = 130 + 0.1f * x, blue = 60;
      if (y > 250 + 12 * std::sin(x * 0.035f + 2)) red = 40, green = 85, blue = 45;
      if (y > 215 && y < 300 && (x % 40 < 7 || (y > 230 && y < 237) || (y > 270 && y < 277)))
        red = 205, green = 190, blue = 170;
      random = random * 1664525 + 1013904223;
      const float grain = static_cast<float>(random >> 24) / 16 - 8;
      std::uint8_t* const pixel = &picture.pixels[(static_cast<std::size_t>(y) * picture.size.width + x) * 3];
      const float colours[] = {red, green, blue};
      for (int c = 0; c < 3; ++c) pixel[c] = static_cast<std::uint8_t>(std::clamp(colours[c] + grain, 0.0f, 255.0f));
    }
  return picture;
}

Picture Gray(const Picture& colour) {
  Picture gray(colour.size, 1);
  for (std::size_t i = 0; i < gray.pixels.size(); ++i) {
    const std::uint8_t* const pixel = &colour.pixels[3 * i];
    gray.pixels[i] = static_cast<std::uint8_t>((77 * pixel[0] + 150 * pixel[1] + 29 * pixel[2]) >> 8);
  }
  return gray;
}

Picture Brightened(Picture dark) {
  std::vector<std::uint8_t> sorted = dark.pixels;
  const auto bright = sorted.end() - 1 - static_cast<std::ptrdiff_t>(sorted.size() / 100);
  std::nth_element(sorted.begin(), bright, sorted.end());
  const int white = std::max<int>(*bright, 1);
  for (std::uint8_t& pixel : dark.pixels) pixel = static_cast<std::uint8_t>(std::min(pixel * 255 / white, 255));
  return dark;
}
