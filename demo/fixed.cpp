#include <algorithm>

#include "page.h"

void ShowFixedFilters(const Picture& colour, Page& page) {
  const Picture gray = Gray(colour);
  int bufferSize;
  Must(ryxiFilterLaplacianGetBufferSize_8u16s_C1R(gray.size, MaskSize5x5, &bufferSize));
  std::vector<std::uint8_t> buffer(bufferSize);
  std::vector<std::int16_t> laplacian(gray.pixels.size());
  Must(ryxiFilterLaplacianBorder_8u16s_C1R(gray.pixels.data(), gray.step(), laplacian.data(), 2 * gray.size.width,
                                           gray.size, MaskSize5x5, BorderMirror, 0, buffer.data()));
  Picture shown(gray.size, 1);  // 0 as mid-gray
  std::transform(laplacian.begin(), laplacian.end(), shown.pixels.begin(),
                 [](int value) { return static_cast<std::uint8_t>(std::clamp(128 + value / 16, 0, 255)); });
  page.Add("Laplacian, 5x5", "ryxiFilterLaplacianBorder_8u16s_C1R", shown);
}
