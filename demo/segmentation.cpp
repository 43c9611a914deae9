/*
 * Shows three ways to divide a picture into regions: a watershed grown from a grid of markers, a
 * flood fill from one point, and the connected components of the dark parts. Segments yields a
 * label for each pixel, which StainedGlass turns into mean colours, and Colours paints component
 * labels. Buffer provides scratch memory for the library calls.
 */
#include <algorithm>
#include <cstdlib>

#include "page.h"

// Serves the size queries that share this signature. Callers use the vector as a temporary, which
// lives until the end of the full call that takes its data pointer.
static std::vector<std::uint8_t> Buffer(Status(RYXCV_CALL* query)(ImageSize, int*), ImageSize size) {
  int bytes;
  Must(query(size, &bytes));
  return std::vector<std::uint8_t>(bytes);
}

// Markers grow up to the edges of the picture: the stronger an edge, the higher the ground. There is one in each cell
// of a grid, where the middle of the cell is flattest.
static std::vector<std::uint16_t> Segments(const Picture& colour) {
  const ImageSize size = colour.size;
  Picture edges(size, 1);
  // Starts in the second row, so that the pixel above exists; the top row keeps the edge strength
  // 0.
  for (std::size_t i = colour.step(); i < colour.pixels.size(); ++i)
    for (const int before : {3, colour.step()}) {
      const int change = std::abs(colour.pixels[i] - colour.pixels[i - before]);
      // Keeps the largest change over three channels and two directions. Rounding down to steps of
      // 8 levels out faint noise: 23 counts as 16, and 7 as 0.
      edges.pixels[i / 3] = static_cast<std::uint8_t>(std::max<int>(edges.pixels[i / 3], change / 8 * 8));
    }

  std::vector<std::uint16_t> segments(edges.pixels.size());
  std::uint16_t label = 0;
  // The longer side is split into about 24 cells, but a cell is never smaller than 12 pixels. A
  // side of 1200 gives cells of 50, each searched in a window of 25 that starts 12 pixels in.
  const int cell = std::max({size.width, size.height, 288}) / 24;
  for (int top = cell / 4; top + cell / 2 <= size.height; top += cell)
    for (int left = cell / 4; left + cell / 2 <= size.width; left += cell) {
      // The strict comparison below keeps the first of equally flat pixels. The loop conditions
      // hold the window inside the picture.
      ImagePoint flattest = {left, top};
      for (int y = top; y < top + cell / 2; ++y)
        for (int x = left; x < left + cell / 2; ++x)
          if (*edges.At(x, y) < *edges.At(flattest.x, flattest.y)) flattest = {x, y};
      // Labels count from 1, as 0 means a pixel without a marker. The grid keeps them far below
      // 65535, which StainedGlass reserves for the lines.
      segments[std::size_t(flattest.y) * size.width + flattest.x] = ++label;
    }
  // Steps are in bytes, hence twice the width for 16-bit labels. The markers are overwritten by
  // the finished segments.
  Must(ryxiSegmentWatershed_8u16u_C1IR(edges.pixels.data(), edges.step(), segments.data(), 2 * size.width, size,
                                       NormCodeL2, SegmentDistance | SegmentBorder4,
                                       Buffer(ryxiSegmentWatershedGetBufferSize_8u16u_C1R, size).data()));
  return segments;
}

// Each segment in the mean colour of its pixels, with dark lines between them.
static Picture StainedGlass(const Picture& colour, const std::vector<std::uint16_t>& segments) {
  struct Sum {
    int colour[3], count;
  };
  // One entry for every 16-bit label, all starting at zero, so a label can be the index without a
  // check.
  std::vector<Sum> sums(65536);
  for (std::size_t i = 0; i < segments.size(); ++i) {
    Sum& sum = sums[segments[i]];
    for (int c = 0; c < 3; ++c) sum.colour[c] += colour.pixels[3 * i + c];
    ++sum.count;
  }
  // Replaces whatever was summed for the lines. With a count of 1, the division below returns this
  // dark gray unchanged.
  sums[65535] = {{30, 30, 30}, 1};
  Picture glass(colour.size, 3);
  for (std::size_t i = 0; i < glass.pixels.size(); ++i) {
    // The count can't be 0 here, because each label looked up was counted in the first loop.
    const Sum& sum = sums[segments[i / 3]];
    glass.pixels[i] = static_cast<std::uint8_t>(sum.colour[i % 3] / sum.count);
  }
  return glass;
}

// A colour for each label. 0 is black.
static Picture Colours(const std::vector<std::int32_t>& labels, ImageSize size) {
  Picture picture(size, 3);
  // Each channel multiplies by its own factor and stays within 40 to 219, so no label looks black.
  // Label 1 gives 93, 119, 145; the colours repeat after 180 labels.
  for (std::size_t i = 0; i < labels.size(); ++i)
    for (int c = 0; c < 3; ++c) picture.pixels[3 * i + c] = labels[i] == 0 ? 0 : 40 + labels[i] * (53 + 26 * c) % 180;
  return picture;
}

void ShowSegmentation(const Picture& colour, Page& page) {
  page.Add("Segments that have grown from a grid of markers up to the edges", "ryxiSegmentWatershed_8u16u_C1IR",
           StainedGlass(colour, Segments(colour)));

  const ImageSize size = colour.size;
  Picture filled = colour;
  const std::uint8_t red[] = {220, 30, 60}, delta[] = {9, 9, 9};
  ConnectedComponent region;
  // Works in place, so filled starts as a copy and the original stays for the steps below.
  Must(ryxiFloodFill_Grad4Con_8u_C3IR(filled.pixels.data(), filled.step(), size, {size.width / 2, size.height / 16},
                                      red, delta, delta, &region, Buffer(ryxiFloodFillGetSize_Grad, size).data()));
  page.Add("Filled from one point, across small steps", "ryxiFloodFill_Grad4Con_8u_C3IR", filled);

  const Picture gray = Gray(colour);
  Picture smooth(size, 1);
  int bytes;
  Must(ryxiFilterLowpassGetBufferSize_8u_C1R(size, MaskSize5x5, &bytes));
  Must(ryxiFilterLowpassBorder_8u_C1R(gray.pixels.data(), gray.step(), smooth.pixels.data(), smooth.step(), size,
                                      MaskSize5x5, BorderReplicate, 0, std::vector<std::uint8_t>(bytes).data()));
  std::vector<std::uint8_t> dark(gray.pixels.size());
  // Smoothing first keeps single noisy pixels from becoming components of their own. A value of
  // 119 counts as dark, 120 does not.
  std::transform(smooth.pixels.begin(), smooth.pixels.end(), dark.begin(), [](int pixel) { return pixel < 120; });
  std::vector<std::int32_t> components(dark.size());
  int number;
  Must(ryxiLabelMarkers_8u32s_C1R(dark.data(), size.width, components.data(), 4 * size.width, size, 1, 1 << 20,
                                  NormCodeInf, &number, Buffer(ryxiLabelMarkersGetBufferSize_8u32s_C1R, size).data()));
  page.Add("The connected components of what is dark: " + std::to_string(number), "ryxiLabelMarkers_8u32s_C1R",
           Colours(components, size));
}
