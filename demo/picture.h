// An 8-bit picture with one or three channels, and the PNG files that it comes from and goes to. A fourth channel says
// how opaque a pixel is.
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
  const std::uint8_t* At(int x, int y) const { return &pixels[(std::size_t(y) * size.width + x) * channels]; }
  std::uint8_t* At(int x, int y) { return &pixels[(std::size_t(y) * size.width + x) * channels]; }
};

Picture LoadPng(const std::string& path);  // three channels, on white
void SavePng(const Picture& picture, const std::string& path);

Picture DrawBalloons();
Picture Gray(const Picture& colour);
Picture Canvas(const Picture& gray);  // in three channels, to draw on
Picture Brightened(Picture dark);     // until its brightest hundredth is white

// Lays an opaque picture on one of four channels. What reaches beyond it on the right or below is cut off.
void Paste(Picture& canvas, const Picture& picture, int left, int top);

// A pen as thick as it takes to be seen when the whole picture is shown small.
void Dot(Picture& canvas, ImagePoint middle, const std::uint8_t* colour);
void Line(Picture& canvas, ImagePoint from, ImagePoint to, const std::uint8_t* colour);
