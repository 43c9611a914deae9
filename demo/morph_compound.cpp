#include "page.h"

void ShowCompoundMorphology(const Picture& colour, Page& page) {
  page.Heading("Openings, closings and what they remove");
  // A mask of ones in a circle.
  const auto show = [&page](const char* title, const char* call, auto operation, int diameter, const Picture& picture) {
    std::vector<std::uint8_t> disc;
    for (int i = 0; i < diameter * diameter; ++i) {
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
    page.Add(title, call, result);
  };
  show("Opened: bright details vanish", "ryxiMorphOpenBorder_8u_C3R", ryxiMorphOpenBorder_8u_C3R, 9, colour);
  show("Closed: dark details vanish", "ryxiMorphCloseBorder_8u_C3R", ryxiMorphCloseBorder_8u_C3R, 9, colour);
  show("Gradient: the outlines", "ryxiMorphGradientBorder_8u_C3R", ryxiMorphGradientBorder_8u_C3R, 3, colour);

  Picture glare = colour;
  for (std::size_t i = 0; i < glare.pixels.size(); ++i) {
    const int x = static_cast<int>(i / 3) % glare.size.width;
    glare.pixels[i] = static_cast<std::uint8_t>(glare.pixels[i] / 2 + 127 * x / glare.size.width);
  }
  page.Add("With a glare on the right", "", glare);
  show("Its top-hat by a large disc: what is bright and small, in even light", "ryxiMorphTophatBorder_8u_C3R",
       ryxiMorphTophatBorder_8u_C3R, 61, glare);
}
