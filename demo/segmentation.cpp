#include <algorithm>
#include <cstdlib>
#include <limits>

#include "page.h"

static std::vector<std::uint8_t> Buffer(Status(RYXCV_CALL* query)(ImageSize, int*), ImageSize size) {
  int bytes;
  Must(query(size, &bytes));
  return std::vector<std::uint8_t>(bytes);
}

// A colour for each label. 0 is black, and the largest white.
template <class Label>
static Picture Colours(const std::vector<Label>& labels, ImageSize size) {
  Picture picture(size, 3);
  for (std::size_t i = 0; i < labels.size(); ++i)
    for (int c = 0; c < 3; ++c)
      picture.pixels[3 * i + c] = labels[i] == 0 ? 0
                                  : labels[i] == std::numeric_limits<Label>::max()
                                      ? 255
                                      : 40 + labels[i] * (53 + 26 * c) % 180;
  return picture;
}

void ShowSegmentation(const Picture& colour, Page& page) {
  page.Heading("Fills, labels and segments");
  const ImageSize size = colour.size;

  Picture filled = colour;
  const std::uint8_t red[] = {220, 30, 60}, delta[] = {9, 9, 9};
  ConnectedComponent region;
  Must(ryxiFloodFill_Grad4Con_8u_C3IR(filled.pixels.data(), filled.step(), size, {size.width / 4, size.height / 4}, red,
                                      delta, delta, &region, Buffer(ryxiFloodFillGetSize_Grad, size).data()));
  page.Add("Filled from one point, across small steps", "ryxiFloodFill_Grad4Con_8u_C3IR", filled);

  // Markers on a grid grow over the edges of the smoothed picture: the stronger an edge, the higher the ground.
  const Picture gray = Gray(colour);
  Picture smooth(size, 1), edges(size, 1);
  int bytes;
  Must(ryxiFilterLowpassGetBufferSize_8u_C1R(size, MaskSize5x5, &bytes));
  Must(ryxiFilterLowpassBorder_8u_C1R(gray.pixels.data(), gray.step(), smooth.pixels.data(), smooth.step(), size,
                                      MaskSize5x5, BorderReplicate, 0, std::vector<std::uint8_t>(bytes).data()));
  for (std::size_t i = size.width; i < edges.pixels.size(); ++i) {
    const int pixel = smooth.pixels[i];
    const int change = std::abs(pixel - smooth.pixels[i - 1]) + std::abs(pixel - smooth.pixels[i - size.width]);
    edges.pixels[i] = static_cast<std::uint8_t>(std::min(255, change / 8 * 8));
  }
  std::vector<std::uint16_t> segments(gray.pixels.size());
  std::uint16_t label = 0;
  for (int y = 16; y < size.height; y += 32)
    for (int x = 16; x < size.width; x += 32) segments[static_cast<std::size_t>(y) * size.width + x] = ++label;
  Must(ryxiSegmentWatershed_8u16u_C1IR(edges.pixels.data(), edges.step(), segments.data(), 2 * size.width, size,
                                       NormCodeL2, SegmentDistance | SegmentBorder4,
                                       Buffer(ryxiSegmentWatershedGetBufferSize_8u16u_C1R, size).data()));
  page.Add("Segments that have grown from a grid of markers up to the edges", "ryxiSegmentWatershed_8u16u_C1IR",
           Colours(segments, size));

  std::vector<std::uint8_t> dark(gray.pixels.size());
  std::transform(smooth.pixels.begin(), smooth.pixels.end(), dark.begin(), [](int pixel) { return pixel < 120; });
  std::vector<std::int32_t> components(dark.size());
  int number;
  Must(ryxiLabelMarkers_8u32s_C1R(dark.data(), size.width, components.data(), 4 * size.width, size, 1, 1 << 20,
                                  NormCodeInf, &number, Buffer(ryxiLabelMarkersGetBufferSize_8u32s_C1R, size).data()));
  page.Add("The connected components of what is dark: " + std::to_string(number), "ryxiLabelMarkers_8u32s_C1R",
           Colours(components, size));
}
