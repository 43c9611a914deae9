// An 8-bit picture with one or three channels, and the PNG files that it comes from and goes to.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "ryxcv.h"

struct Picture {
  ImageSize size;
  int channels;
  std::vector<std::uint8_t> pixels;

  Picture(ImageSize imageSize, int channelCount)
      : size(imageSize),
        channels(channelCount),
        pixels(static_cast<std::size_t>(size.width) * size.height * channelCount) {}

  int step() const { return size.width * channels; }
};

Picture LoadPng(const std::string& path);  // always three channels
void SavePng(const Picture& picture, const std::string& path);

Picture DrawTestPicture();
Picture Gray(const Picture& colour);
Picture Brightened(Picture dark);  // until its brightest hundredth is white
