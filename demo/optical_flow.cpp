/*
 * Moves and turns the gray picture, then tracks corners from the first version to the second and
 * draws a line for each that was found again. Each version becomes a Pyramid, whose record the
 * tracker reads. Points, results, status and error are parallel arrays that share one index.
 */
#include <algorithm>
#include <cmath>

#include "page.h"

namespace {

// The picture in four sizes, each half as large as the one before it.
struct Pyramid {
  static constexpr int kTopLevel = 3;

  // The record is laid out in memory and points to the pixels in levels, so the tracker may use it
  // only while this object lives.
  std::vector<std::uint8_t> memory;
  std::vector<Picture> levels;
  PyramidRecord* record;

  explicit Pyramid(const Picture& picture) {
    int recordSize, bufferSize;
    Must(ryxiPyramidGetSize(&recordSize, &bufferSize, kTopLevel, picture.size, 2));
    // The record's memory must have its full size before the initialisation, because resizing it
    // later could move it away from the pointer.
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
    // topLevel is an index, not a count, hence the <=: a top level of 3 means four pictures, 0 to
    // 3. Level 0 is the picture itself, and each later one is made from the level before it.
    for (int i = 0; i <= record->topLevel; ++i) {
      if (i > 0) {
        const Picture& finer = levels[i - 1];
        Picture level(record->pSizes[i], 1);
        Must(ryxiPyramidLayerDown_8u_C1R(finer.pixels.data(), finer.step(), finer.size, level.pixels.data(),
                                         level.step(), level.size, state));
        // The reference to the finer level may dangle after this, since the vector can move its
        // elements when it grows.
        levels.push_back(std::move(level));
      }
      // These pointers stay valid while levels grows, because moving a Picture hands over its
      // pixel block without copying it.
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
  const float cosine = std::cos(0.1f), sine = std::sin(0.1f);
  for (int y = 0; y < picture.size.height; ++y)
    for (int x = 0; x < picture.size.width; ++x) {
      // Works backwards, from each target pixel to the place in the source that it shows. The
      // target 5 right of the middle and 3 above it gives 0 and 0, so it shows the source's
      // middle: the picture moves right and up, and turns by 0.1 radians.
      const float right = static_cast<float>(x) - middleX - 5, down = static_cast<float>(y) - middleY + 3;
      ImagePoint min, max;
      // Copies a patch of one pixel, because under a rotation each pixel has its own position
      // between the source pixels.
      Must(ryxiCopySubpixIntersect_8u_C1R(
          picture.pixels.data(), picture.step(), picture.size,
          &moved.pixels[static_cast<std::size_t>(y) * picture.size.width + x], 1, {1, 1},
          {middleX + cosine * right + sine * down, middleY + cosine * down - sine * right}, &min, &max));
    }
  return moved;
}

}  // namespace

void ShowOpticalFlow(const Picture& colour, Page& page) {
  const int window = 15;
  const ImageSize bound = {1, 1};
  const Picture first = Gray(colour), second = Moved(first);
  const Pyramid before(first), after(second);

  // Corners that are not too close to each other.
  std::vector<ImagePoint32f> points;
  const float distance = static_cast<float>(colour.size.width) / 30;
  for (const FastNCornerRecord& corner : FindCorners(first)) {
    const ImagePoint32f point = {static_cast<float>(corner.x), static_cast<float>(corner.y)};
    // A corner is kept only if no corner kept before it is too close, so the order of FindCorners
    // decides who wins. In a picture 1200 wide, the distance is 40 pixels.
    if (std::none_of(points.begin(), points.end(),
                     [=](ImagePoint32f other) { return std::hypot(other.x - point.x, other.y - point.y) < distance; }))
      points.push_back(point);
  }
  const int count = static_cast<int>(points.size());
  std::vector<ImagePoint32f> next = points;
  std::vector<std::int8_t> status(count);
  std::vector<float> error(count);

  int stateSize;
  Must(ryxiOpticalFlowPyrLKGetSize(window, bound, DataType8u, 0, &stateSize));
  std::vector<std::uint8_t> memory(stateSize);
  OpticalFlowPyrLKState* state;
  Must(ryxiOpticalFlowPyrLKInit_8u_C1R(&state, bound, window, 0, memory.data()));
  // Without corners there is nothing to track, and the vectors' data pointers may be null. The
  // loop below then draws nothing.
  if (count > 0)
    Must(ryxiOpticalFlowPyrLK_8u_C1R(before.record, after.record, points.data(), next.data(), status.data(),
                                     error.data(), count, window, before.record->topLevel, 30, 0.01f, state));

  // On the faded picture, each direction has its colour. Corners are left out if they look different where they were
  // found.
  Picture shown = Canvas(second);
  // Maps 0 to 170 and 255 to exactly 255, so nothing overflows and the lines stand out.
  for (std::uint8_t& pixel : shown.pixels) pixel = 170 + pixel / 3;
  const auto nearest = [](ImagePoint32f point) {
    return ImagePoint{static_cast<int>(std::lround(point.x)), static_cast<int>(std::lround(point.y))};
  };
  for (int i = 0; i < count; ++i) {
    if (status[i] != 0 || error[i] > 30) continue;
    const float direction = std::atan2(next[i].y - points[i].y, next[i].x - points[i].x);
    std::uint8_t hue[3];
    // The channels are about a third of a turn apart and stay within 0 to 240. A move straight to
    // the right has direction 0 and gives 240, 59, 61: red.
    for (int c = 0; c < 3; ++c) hue[c] = static_cast<std::uint8_t>(120 + 120 * std::cos(direction + 2.1f * c));
    Line(shown, nearest(points[i]), nearest(next[i]), hue);
  }
  page.Add("The picture, moved and turned a little: a line for the way of each corner that was found again",
           "ryxiOpticalFlowPyrLK_8u_C1R", shown);
}
