// Shows what the library makes of a picture: ryxcv_demo FOLDER [PICTURE.png]
//
// Each family of functions has a file here, with one function that adds its tiles to the page.
#include <algorithm>
#include <cstdio>
#include <exception>
#include <stdexcept>

#include "page.h"

// Each group begins with the result that tells most about it.
static const struct {
  const char* name;
  std::vector<void (*)(const Picture& colour, Page& page)> families;
} kGroups[] = {
    {"Filters", {ShowGaussian, ShowSeparable, ShowFixedFilters, ShowFilterPipeline, ShowPyramid}},
    {"Morphology", {ShowCompoundMorphology, ShowMorphology, ShowMorphReconstruct}},
    {"Features", {ShowCornersAndLines, ShowEdges, ShowHaar}},
    {"Measures", {ShowAccumulation, ShowBackground}},
    {"Regions", {ShowSegmentation, ShowDistances}},
    {"Motion and geometry", {ShowOpticalFlow, ShowUndistort}},
};

int main(int count, char** arguments) try {
  if (count < 2) throw std::runtime_error("usage: ryxcv_demo FOLDER [PICTURE.png]");
  Picture colour = count > 2 ? LoadPng(arguments[2]) : DrawBalloons();
  while (std::max(colour.size.width, colour.size.height) > 640) colour = Halved(colour);
  if (std::min(colour.size.width, colour.size.height) < 24)
    throw std::runtime_error("the picture is too small or too narrow");
  Page page(arguments[1], colour);
  for (const auto& [name, families] : kGroups) {
    page.Group(name);
    for (const auto show : families) show(colour, page);
  }
  page.Write();
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
