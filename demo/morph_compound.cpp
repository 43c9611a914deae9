/*
 * Applies four compound morphology operations to colour pictures through one helper, run, which
 * builds a round mask and a fresh state for each call. The operations share one signature, so the
 * library function is passed as an argument. The top-hat gets a picture made for it, with a ramp
 * of light that it then removes.
 */
#include "page.h"

void ShowCompoundMorphology(const Picture& colour, Page& page) {
  // A mask of ones in a circle.
  const auto run = [](auto operation, int diameter, const Picture& picture) {
    std::vector<std::uint8_t> disc;
    for (int i = 0; i < diameter * diameter; ++i) {
      // Doubled coordinates count from the exact middle for odd and even diameters alike. For
      // diameter 3 they are -2, 0 and 2, and the corners give 8 <= 9, so that mask is a full
      // square; for 9 the corners give 128 > 81 and drop out.
      const int x = 2 * (i % diameter) + 1 - diameter, y = 2 * (i / diameter) + 1 - diameter;
      disc.push_back(x * x + y * y <= diameter * diameter);
    }
    int stateSize, bufferSize;
    Must(ryxiMorphAdvGetSize_8u_C3R(picture.size, {diameter, diameter}, &stateSize, &bufferSize));
    std::vector<std::uint8_t> record(stateSize), buffer(bufferSize);
    auto* const state = reinterpret_cast<MorphTwoPassState*>(record.data());
    Must(ryxiMorphAdvInit_8u_C3R(picture.size, disc.data(), {diameter, diameter}, state, buffer.data()));
    Picture result(picture.size, 3);
    Must(operation(picture.pixels.data(), picture.step(), result.pixels.data(), result.step(), picture.size,
                   BorderReplicate, nullptr, state, buffer.data()));
    return result;
  };
  page.Add("Gradient: the outlines", "ryxiMorphGradientBorder_8u_C3R",
           Brightened(run(ryxiMorphGradientBorder_8u_C3R, 3, colour)));

  const Picture gray = Gray(colour);
  Picture glare(colour.size, 3);
  for (std::size_t i = 0; i < glare.pixels.size(); ++i) {
    const int x = static_cast<int>(i / 3) % glare.size.width;
    // Half the gray is at most 127 and the ramp at most 126, so the sum fits a byte.
    glare.pixels[i] = static_cast<std::uint8_t>(gray.pixels[i / 3] / 2 + 127 * x / glare.size.width);
  }
  page.Add("With a glare on the right", "", glare);
  // A top-hat is the picture less its opening. At a width of 480 the ramp rises by only about 5
  // across the 21 pixels of the disc, so little of it is left.
  page.Add("Its top-hat: what is bright and narrow, without the glare", "ryxiMorphTophatBorder_8u_C3R",
           Brightened(run(ryxiMorphTophatBorder_8u_C3R, 21, glare)));

  // Opening removes bright spots that the disc of 9 pixels does not fit into; closing does the
  // same to dark ones.
  page.Add("Opened: bright details vanish", "ryxiMorphOpenBorder_8u_C3R", run(ryxiMorphOpenBorder_8u_C3R, 9, colour));
  page.Add("Closed: dark details vanish", "ryxiMorphCloseBorder_8u_C3R", run(ryxiMorphCloseBorder_8u_C3R, 9, colour));
}
