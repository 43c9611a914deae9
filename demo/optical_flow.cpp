#include <algorithm>
#include <cmath>

#include "page.h"

namespace {

// The picture in four sizes, each half as large as the one before it.
struct Pyramid {
  static constexpr int kTopLevel = 3;

  std::vector<std::uint8_t> memory;
  std::vector<Picture> levels;
  PyramidRecord* record;

  explicit Pyramid(const Picture& picture) {
    int recordSize, bufferSize;
    Must(ryxiPyramidGetSize(&recordSize, &bufferSize, kTopLevel, picture.size, 2));
    memory.resize(recordSize);
    std::vector<std::uint8_t> buffer(bufferSize);
    Must(ryxiPyramidInit(&record, kTopLevel, picture.size, 2, memory.data(), buffer.data()));

    const std::int16_t kernel[5] = {1, 4, 6, 4, 1};
    int stateSize;
    Must(ryxiPyramidLayerDownGetSize_8u_C1R(picture.size, 2, 5, &stateSize, &bufferSize));
    std::vector<std::uint8_t> stateMemory(stateSize);
    buffer.resize(bufferSize);
    PyramidLayerDownState* state;
    Must(ryxiPyramidLayerDownInit_8u_C1R(&state, picture.size, 2, kernel, 5, 2, stateMemory.data(), buffer.data()));
    levels.push_back(picture);
    for (int i = 0; i <= record->topLevel; ++i) {
      if (i > 0) {
        const Picture& finer = levels[i - 1];
        Picture level(record->pSizes[i], 1);
        Must(ryxiPyramidLayerDown_8u_C1R(finer.pixels.data(), finer.step(), finer.size, level.pixels.data(),
                                         level.step(), level.size, state));
        levels.push_back(std::move(level));
      }
      record->pImages[i] = levels[i].pixels.data();
      record->pSteps[i] = levels[i].step();
    }
  }
};

// Moves a picture, and turns it round its middle.
Picture Moved(const Picture& picture) {
  Picture moved = picture;
  const float middleX = static_cast<float>(picture.size.width) / 2,
              middleY = static_cast<float>(picture.size.height) / 2;
  const float cosine = std::cos(0.04f), sine = std::sin(0.04f);
  for (int y = 0; y < picture.size.height; ++y)
    for (int x = 0; x < picture.size.width; ++x) {
      const float right = static_cast<float>(x) - middleX - 5, down = static_cast<float>(y) - middleY + 3;
      ImagePoint min, max;
      Must(ryxiCopySubpixIntersect_8u_C1R(
          picture.pixels.data(), picture.step(), picture.size,
          &moved.pixels[static_cast<std::size_t>(y) * picture.size.width + x], 1, {1, 1},
          {middleX + cosine * right + sine * down, middleY + cosine * down - sine * right}, &min, &max));
    }
  return moved;
}

void DrawLine(Picture& colour, ImagePoint32f from, ImagePoint32f to) {
  constexpr int kSteps = 100;
  for (int i = 0; i <= kSteps; ++i) {
    const float part = static_cast<float>(i) / kSteps;
    const int x = static_cast<int>(std::lround(from.x + part * (to.x - from.x)));
    const int y = static_cast<int>(std::lround(from.y + part * (to.y - from.y)));
    if (x < 0 || y < 0 || x >= colour.size.width || y >= colour.size.height) continue;
    std::uint8_t* const pixel = &colour.pixels[(static_cast<std::size_t>(y) * colour.size.width + x) * 3];
    pixel[0] = 255, pixel[1] = i == kSteps ? 255 : 0, pixel[2] = 0;
  }
}

}  // namespace

void ShowOpticalFlow(const Picture& colour, Page& page) {
  page.Heading("Optical flow");
  const int window = 15;
  const ImageSize bound = {1, 1};
  const Picture first = Gray(colour), second = Moved(first);
  const Pyramid before(first), after(second);

  std::vector<ImagePoint32f> points;
  const int distance = std::max(colour.size.width / 30, 1);
  for (int y = distance; y < colour.size.height - distance; y += distance)
    for (int x = distance; x < colour.size.width - distance; x += distance)
      points.push_back({static_cast<float>(x), static_cast<float>(y)});
  const int count = static_cast<int>(points.size());
  std::vector<ImagePoint32f> next = points;
  std::vector<std::int8_t> status(count);
  std::vector<float> error(count);

  int stateSize;
  Must(ryxiOpticalFlowPyrLKGetSize(window, bound, DataType8u, 0, &stateSize));
  std::vector<std::uint8_t> memory(stateSize);
  OpticalFlowPyrLKState* state;
  Must(ryxiOpticalFlowPyrLKInit_8u_C1R(&state, bound, window, 0, memory.data()));
  Must(ryxiOpticalFlowPyrLK_8u_C1R(before.record, after.record, points.data(), next.data(), status.data(), error.data(),
                                   count, window, before.record->topLevel, 30, 0.01f, state));

  Picture shown(colour.size, 3);
  for (std::size_t i = 0; i < second.pixels.size(); ++i) std::fill_n(&shown.pixels[3 * i], 3, second.pixels[i]);
  for (int i = 0; i < count; ++i)
    if (status[i] == 0) DrawLine(shown, points[i], next[i]);
  page.Add("The picture, moved and turned a little. From each point, a line leads to where it was found (yellow)",
           "ryxiOpticalFlowPyrLK_8u_C1R", shown);
}
