/*
 * Sends the gray picture through three 5x5 filters with one generic helper, run, which asks for
 * the buffer size, allocates and calls the filter. Signed 16-bit results go through show, which
 * wraps run and maps them to grays. The mean is already 8-bit, so it calls run directly and needs
 * no mapping.
 */
#include <algorithm>

#include "page.h"

// The filters come with their size queries: run(filter, bufferSize, result).
void ShowFixedFilters(const Picture& colour, Page& page) {
  const Picture gray = Gray(colour);
  const auto run = [&](auto filter, auto bufferSize, auto& result) {
    int bytes;
    Must(bufferSize(gray.size, MaskSize5x5, &bytes));
    std::vector<std::uint8_t> buffer(bytes);
    // The element type of the result decides its step in bytes: at a width of 480 it is 960 for 16
    // bits and 480 for 8. The result must already hold one element for each pixel.
    const int step = gray.size.width * static_cast<int>(sizeof(result[0]));
    Must(filter(gray.pixels.data(), gray.step(), result.data(), step, gray.size, MaskSize5x5, BorderMirror, 0,
                buffer.data()));
  };

  // Shows 0 as mid-gray.
  const auto show = [&](const char* title, const char* call, auto filter, auto bufferSize) {
    std::vector<std::int16_t> result(gray.pixels.size());
    run(filter, bufferSize, result);
    Picture shown(gray.size, 1);
    // Values from -15 to 15 divide to 0 and give 128. From 2032 up the tile is white, and from
    // -2048 down black.
    std::transform(result.begin(), result.end(), shown.pixels.begin(),
                   [](int value) { return static_cast<std::uint8_t>(std::clamp(128 + value / 16, 0, 255)); });
    page.Add(title, call, shown);
  };
  show("Laplacian: fine detail, with a light and a dark side to each edge", "ryxiFilterLaplacianBorder_8u16s_C1R",
       ryxiFilterLaplacianBorder_8u16s_C1R, ryxiFilterLaplacianGetBufferSize_8u16s_C1R);
  show("Cross derivative, 5x5: corners and slanted edges", "ryxiFilterSobelCrossBorder_8u16s_C1R",
       ryxiFilterSobelCrossBorder_8u16s_C1R, ryxiFilterSobelCrossGetBufferSize_8u16s_C1R);

  Picture mean(gray.size, 1);
  run(ryxiFilterLowpassBorder_8u_C1R, ryxiFilterLowpassGetBufferSize_8u_C1R, mean.pixels);
  page.Add("Mean of 5x5 pixels", "ryxiFilterLowpassBorder_8u_C1R", mean);
}
