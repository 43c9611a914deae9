/*
 * Shrinks the picture by halves and doubles the smallest one back to full size, to show what
 * detail is lost. Halved sets up its own state for each call, while the way up shares one state
 * among all levels. Both directions use the same kernel and rate.
 */
#include "page.h"

static const std::int16_t kKernel[5] = {1, 4, 6, 4, 1};
static const float kRate = 2;

Picture Halved(const Picture& colour) {
  ImageSize size;
  // The library decides how an odd size is rounded, so the target is made to its answer.
  Must(ryxiGetPyramidDownROI(colour.size, &size, kRate));
  int stateSize, bufferSize = 0;
  Must(ryxiPyramidLayerDownGetSize_8u_C3R(colour.size, kRate, 5, &stateSize, &bufferSize));
  std::vector<std::uint8_t> memory(stateSize), buffer(bufferSize);
  PyramidLayerDownState* state;
  Must(ryxiPyramidLayerDownInit_8u_C3R(&state, colour.size, kRate, kKernel, 5, 2, memory.data(), buffer.data()));
  Picture half(size, 3);
  Must(ryxiPyramidLayerDown_8u_C3R(colour.pixels.data(), colour.step(), colour.size, half.pixels.data(), half.step(),
                                   size, state));
  return half;
}

void ShowPyramid(const Picture& colour, Page& page) {
  std::vector<Picture> levels = {colour};
  for (int i = 0; i < 3; ++i) levels.push_back(Halved(levels.back()));

  // The picture on the left, the smaller ones below each other beside it.
  Picture mosaic({colour.size.width + (colour.size.width + 1) / 2, colour.size.height}, 4);
  int left = 0, top = 0;
  for (const Picture& level : levels) {
    Paste(mosaic, level, left, top);
    // The first level leaves top at 0 and moves left beside the full picture. From then on each
    // height is added: heights of 400, 200 and 100 start at 0, 400 and 600.
    top = left == 0 ? 0 : top + level.size.height;
    left = colour.size.width;
  }
  page.Add("Halved three times", "ryxiPyramidLayerDown_8u_C3R", mosaic);

  int stateSize;
  // The state is made for the full size, the largest that the loop below produces.
  Must(ryxiPyramidLayerUpGetSize_8u_C3R(colour.size, kRate, 5, &stateSize));
  std::vector<std::uint8_t> memory(stateSize);
  PyramidLayerUpState* state;
  Must(ryxiPyramidLayerUpInit_8u_C3R(&state, colour.size, kRate, kKernel, 5, 2, memory.data()));
  Picture doubled = levels.back();
  // Goes from the smallest level to the full picture. The target takes the recorded size of the
  // level above, because doubling alone can't restore an odd size: 75 and 76 may both come from
  // 38.
  for (std::size_t i = levels.size() - 1; i > 0; --i) {
    Picture larger(levels[i - 1].size, 3);
    Must(ryxiPyramidLayerUp_8u_C3R(doubled.pixels.data(), doubled.step(), doubled.size, larger.pixels.data(),
                                   larger.step(), larger.size, state));
    doubled = larger;
  }
  page.Add("The smallest of them, doubled to full size", "ryxiPyramidLayerUp_8u_C3R", doubled);
}
