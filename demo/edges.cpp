/*
 * Makes three tiles from the gray picture: Canny edges and two measures of how much a spot looks
 * like a corner. One byte buffer is resized to what the next call asks for. The array of measures
 * is shared as well, and show draws whatever it holds, so each show must follow its own filter
 * before the next one overwrites the array.
 */
#include <algorithm>
#include <cmath>

#include "page.h"

void ShowEdges(const Picture& colour, Page& page) {
  const Picture gray = Gray(colour);
  const ImageSize size = gray.size;
  int bytes;
  Picture edges(size, 1);
  Must(ryxiCannyBorderGetSize(size, DerivFilterSobel, MaskSize3x3, DataType8u, &bytes));
  std::vector<std::uint8_t> buffer(bytes);
  // Gradients above 150 start an edge, and those above 60 continue one that has started.
  Must(ryxiCannyBorder_8u_C1R(gray.pixels.data(), gray.step(), edges.pixels.data(), edges.step(), size,
                              DerivFilterSobel, MaskSize3x3, BorderReplicate, 0, 60, 150, NormFlagL2, buffer.data()));
  page.Add("Canny edges", "ryxiCannyBorder_8u_C1R", edges);

  std::vector<float> measures(gray.pixels.size());
  const int step = size.width * static_cast<int>(sizeof(float));
  // White is the largest measure, and `zero` the gray of 0. The root brings out the small ones.
  const auto show = [&](const char* title, const char* call, int zero) {
    float largest = 0;
    for (const float measure : measures) largest = std::max(largest, std::fabs(measure));
    Picture shown(size, 1);
    std::transform(measures.begin(), measures.end(), shown.pixels.begin(), [=](float measure) {
      // A quarter of the largest measure has the root 0.5. With 0 at gray 128 it becomes 128 +
      // 63.5, cut to 191, and its negative becomes 64.
      const float shade = std::copysign(std::sqrt(std::fabs(measure) / largest), measure);
      // With 0 shown as black, negative measures would fall below the range of a byte, so they are
      // cut to 0.
      return static_cast<std::uint8_t>(std::max(0.0f, zero + (255 - zero) * shade));
    });
    page.Add(title, call, shown);
  };
  Must(ryxiHarrisCornerGetBufferSize(size, MaskSize3x3, 5, DataType8u, 1, &bytes));
  buffer.resize(bytes);
  Must(ryxiHarrisCorner_8u32f_C1R(gray.pixels.data(), gray.step(), measures.data(), step, size, DerivFilterSobel,
                                  MaskSize3x3, 5, 0.04f, 1, BorderReplicate, 0, buffer.data()));
  // The response has both signs, so 0 is put in the middle of the grays.
  show("Harris response: corners are light, edges dark", "ryxiHarrisCorner_8u32f_C1R", 128);

  Must(ryxiMinEigenValGetBufferSize_8u32f_C1R(size, 3, 5, &bytes));
  buffer.resize(bytes);
  Must(ryxiMinEigenVal_8u32f_C1R(gray.pixels.data(), gray.step(), measures.data(), step, size, EigenKernelSobel, 3, 5,
                                 buffer.data()));
  // In theory this eigenvalue is never negative, so the whole range can go to the positive side.
  show("The smaller eigenvalue: corners are light", "ryxiMinEigenVal_8u32f_C1R", 0);
}
