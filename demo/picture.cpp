/*
 * Reads and writes PNG files through libpng's simplified interface, and holds the pixel work that
 * the demos share: conversion between gray and colour, brightening, pasting and drawing. Pixels
 * lie in rows without padding, so many loops run over the flat array.
 */
#include "picture.h"

#include <png.h>

#include <algorithm>
#include <cstdlib>
#include <stdexcept>

Picture LoadPng(const std::string& path) {
  png_image file = {};
  // libpng checks the version, so it must be set before the first call.
  file.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_file(&file, path.c_str())) throw std::runtime_error(path + ": " + file.message);
  // The size is known only after the header has been read. Setting the format now makes libpng
  // convert whatever the file holds to three channels, with transparent parts laid on white.
  file.format = PNG_FORMAT_RGB;
  Picture picture({static_cast<int>(file.width), static_cast<int>(file.height)}, 3);
  const png_color white = {255, 255, 255};
  if (!png_image_finish_read(&file, &white, picture.pixels.data(), 0, nullptr))
    throw std::runtime_error(path + ": " + file.message);
  return picture;
}

void SavePng(const Picture& picture, const std::string& path) {
  png_image file = {};
  file.version = PNG_IMAGE_VERSION;
  file.width = picture.size.width;
  file.height = picture.size.height;
  file.format = picture.channels == 1 ? PNG_FORMAT_GRAY : picture.channels == 3 ? PNG_FORMAT_RGB : PNG_FORMAT_RGBA;
  if (!png_image_write_to_file(&file, path.c_str(), 0, picture.pixels.data(), 0, nullptr))
    throw std::runtime_error(path + ": " + file.message);
}

Picture Gray(const Picture& colour) {
  Picture gray(colour.size, 1);
  for (std::size_t i = 0; i < gray.pixels.size(); ++i) {
    const std::uint8_t* const pixel = &colour.pixels[3 * i];
    // The weights add up to 256, so the shift by 8 divides by their sum and white stays 255.
    gray.pixels[i] = static_cast<std::uint8_t>((77 * pixel[0] + 150 * pixel[1] + 29 * pixel[2]) >> 8);
  }
  return gray;
}

Picture Canvas(const Picture& gray) {
  Picture canvas(gray.size, 3);
  for (std::size_t i = 0; i < canvas.pixels.size(); ++i) canvas.pixels[i] = gray.pixels[i / 3];
  return canvas;
}

Picture Brightened(Picture dark) {
  std::vector<std::uint8_t> sorted = dark.pixels;
  // Picks the value that about a hundredth of the samples reach or exceed: index 989 of 1000.
  // nth_element puts it there without a full sort, on a copy, because it reorders the samples. The
  // picture must not be empty.
  const auto bright = sorted.end() - 1 - static_cast<std::ptrdiff_t>(sorted.size() / 100);
  std::nth_element(sorted.begin(), bright, sorted.end());
  // At least 1, so that a black picture doesn't cause a division by zero.
  const int white = std::max<int>(*bright, 1);
  for (std::uint8_t& pixel : dark.pixels) pixel = static_cast<std::uint8_t>(std::min(pixel * 255 / white, 255));
  return dark;
}

// The canvas must have four channels, and left and top must not be negative, since only the far
// sides are clipped. The remainder in the inner loop repeats a gray picture's single channel three
// times.
void Paste(Picture& canvas, const Picture& picture, int left, int top) {
  for (int y = 0; y < std::min(picture.size.height, canvas.size.height - top); ++y)
    for (int x = 0; x < std::min(picture.size.width, canvas.size.width - left); ++x) {
      std::uint8_t* const pixel = canvas.At(left + x, top + y);
      for (int c = 0; c < 3; ++c) pixel[c] = picture.At(x, y)[c % picture.channels];
      pixel[3] = 255;
    }
}

void Dot(Picture& canvas, ImagePoint middle, const std::uint8_t* colour) {
  // A square pen: 1200 pixels give a radius of 5 and a dot 11 wide, while below 240 it is a single
  // pixel.
  const int radius = std::max(canvas.size.width, canvas.size.height) / 240;
  for (int y = std::max(middle.y - radius, 0); y <= std::min(middle.y + radius, canvas.size.height - 1); ++y)
    for (int x = std::max(middle.x - radius, 0); x <= std::min(middle.x + radius, canvas.size.width - 1); ++x)
      std::copy_n(colour, canvas.channels, canvas.At(x, y));
}

void Line(Picture& canvas, ImagePoint from, ImagePoint to, const std::uint8_t* colour) {
  // One step for each pixel of the longer direction leaves no holes. The 1 avoids a division by
  // zero when both ends are the same, and the loop includes both ends.
  const int steps = std::max({std::abs(to.x - from.x), std::abs(to.y - from.y), 1});
  for (int i = 0; i <= steps; ++i)
    Dot(canvas, {from.x + (to.x - from.x) * i / steps, from.y + (to.y - from.y) * i / steps}, colour);
}
