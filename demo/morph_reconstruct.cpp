/*
 * Shows two uses of morphological reconstruction on the gray picture. Both hand Reconstructed a
 * mask and a marker: the eroding form fills dark holes, and the dilating form gives a base that is
 * subtracted to leave the bright domes.
 */
#include <algorithm>

#include "page.h"

using Reconstruct = decltype(&ryxiMorphReconstructDilate_8u_C1IR);

// The library works in place, so the marker comes by value and the caller's copy stays as it was.
static Picture Reconstructed(Reconstruct reconstruct, const Picture& mask, Picture marker) {
  int bytes;
  Must(ryxiMorphReconstructGetBufferSize(mask.size, DataType8u, 1, &bytes));
  std::vector<std::uint8_t> buffer(bytes);
  Must(reconstruct(mask.pixels.data(), mask.step(), marker.pixels.data(), marker.step(), mask.size, buffer.data(),
                   NormCodeInf));
  return marker;
}

void ShowMorphReconstruct(const Picture& colour, Page& page) {
  const Picture gray = Gray(colour);

  // Darkness enters from the edge alone.
  Picture marker = gray;
  for (int y = 1; y + 1 < gray.size.height; ++y)
    std::fill_n(&marker.pixels[std::size_t(y) * gray.size.width + 1], gray.size.width - 2, std::uint8_t{255});
  page.Add("Dark holes filled up, as rain fills hollows", "ryxiMorphReconstructErode_8u_C1IR",
           Reconstructed(ryxiMorphReconstructErode_8u_C1IR, gray, marker));

  const int height = 40;
  // Stopping at 0 keeps dark pixels from wrapping round: 100 becomes 60, but 25 becomes 0.
  std::transform(gray.pixels.begin(), gray.pixels.end(), marker.pixels.begin(),
                 [](int pixel) { return static_cast<std::uint8_t>(std::max(pixel - height, 0)); });
  Picture domes = Reconstructed(ryxiMorphReconstructDilate_8u_C1IR, gray, marker);
  // The base lies at most 40 below the picture and never above it, so the result fits a byte: a
  // rise of 20 gives 127.
  std::transform(gray.pixels.begin(), gray.pixels.end(), domes.pixels.begin(), domes.pixels.begin(),
                 [](int pixel, int base) { return static_cast<std::uint8_t>((pixel - base) * 255 / height); });
  page.Add("Bright domes: what rises above its surroundings", "ryxiMorphReconstructDilate_8u_C1IR", domes);
}
