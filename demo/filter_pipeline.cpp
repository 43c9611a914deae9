/*
 * Adds grain to the picture and blurs it away in two passes that share an array of row pointers.
 * The row pass writes unscaled 16-bit sums through these pointers; the column pass reads them and
 * divides once at the end. Rounding is thus left to the last step.
 */
#include <algorithm>

#include "page.h"

// Rows blurred to 16 bits, then columns back to 8.
void ShowFilterPipeline(const Picture& colour, Page& page) {
  Picture grainy = colour;
  std::uint32_t random = 1;
  for (std::uint8_t& pixel : grainy.pixels) {
    // The unsigned product wraps around, which is well defined, and the fixed start gives the same
    // grain in each run.
    random = random * 1664525 + 1013904223;
    // The top six bits give 0 to 63, so the grain is -32 to 31. Clamping keeps 250 + 31 from
    // wrapping to a dark value.
    pixel = static_cast<std::uint8_t>(std::clamp(pixel + static_cast<int>(random >> 26) - 32, 0, 255));
  }
  page.Add("With grain", "", grainy);

  const std::vector<std::int16_t> taps = {4, 8, 12, 16, 12, 8, 4};  // they add up to 64
  const int kernelSize = static_cast<int>(taps.size()), anchor = kernelSize / 2;
  const ImageSize size = colour.size;
  int rowBytes, columnBytes;
  Must(ryxiFilterRowBorderPipelineGetBufferSize_8u16s_C3R(size, kernelSize, &rowBytes));
  Must(ryxiFilterColumnPipelineGetBufferSize_16s8u_C3R(size, kernelSize, &columnBytes));
  // The passes run one after the other, so the larger size serves both.
  std::vector<std::uint8_t> buffer(std::max(rowBytes, columnBytes));

  // The array of rows goes on above and below the picture with its first and last row.
  std::vector<std::int16_t> between(colour.pixels.size());
  std::vector<std::int16_t*> rows;
  for (int y = -anchor; y < size.height + anchor; ++y)
    rows.push_back(between.data() + std::ptrdiff_t{std::clamp(y, 0, size.height - 1)} * colour.step());

  Picture blurred(size, 3);
  // Skipping the extra pointers at the front makes the output start at the picture's first row.
  Must(ryxiFilterRowBorderPipeline_8u16s_C3R(grainy.pixels.data(), grainy.step(), rows.data() + anchor, size,
                                             taps.data(), kernelSize, anchor, BorderReplicate, grainy.pixels.data(), 1,
                                             buffer.data()));
  // Both passes multiply by 64 in total, hence the divisor 64 * 64. A flat 100 becomes 6400, then
  // 409600, then 100 again. The largest row sum, 255 * 64 = 16320, still fits 16 bits.
  Must(ryxiFilterColumnPipeline_16s8u_C3R(rows.data(), blurred.pixels.data(), blurred.step(), size, taps.data(),
                                          kernelSize, 64 * 64, buffer.data()));
  page.Add("The grain smoothed away: first along the rows, then along the columns",
           "ryxiFilterRowBorderPipeline_8u16s_C3R, ryxiFilterColumnPipeline_16s8u_C3R", blurred);
}
