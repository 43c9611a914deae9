// A folder with one PNG for each picture and an index.html that shows them side by side.
#pragma once

#include <string>

#include "picture.h"

class Page {
 public:
  explicit Page(std::string folder) : folder_(std::move(folder)) {}

  // Starts a family: the tiles that follow stand below its name.
  void Heading(const std::string& family);
  // `call` names the function that made the picture.
  void Add(const std::string& title, const std::string& call, const Picture& picture);
  void Write() const;

 private:
  std::string folder_, tiles_;
  int count_ = 0;
};

// A call of the library that must not fail: Must(ryxiSomething(...)).
void Must(Status status);

// Half as wide and half as high.
Picture Halved(const Picture& colour);

// One function for each family, in a file of its own: adds a heading and tiles.
void ShowCornersAndLines(const Picture& colour, Page& page);
void ShowAccumulation(const Picture& colour, Page& page);
void ShowBackground(const Picture& colour, Page& page);
void ShowCompoundMorphology(const Picture& colour, Page& page);
void ShowDistances(const Picture& colour, Page& page);
void ShowEdges(const Picture& colour, Page& page);
void ShowFilterPipeline(const Picture& colour, Page& page);
void ShowFixedFilters(const Picture& colour, Page& page);
void ShowGaussian(const Picture& colour, Page& page);
void ShowPyramid(const Picture& colour, Page& page);
void ShowMorphology(const Picture& colour, Page& page);
void ShowHaar(const Picture& colour, Page& page);
void ShowMorphReconstruct(const Picture& colour, Page& page);
void ShowOpticalFlow(const Picture& colour, Page& page);
void ShowSegmentation(const Picture& colour, Page& page);
void ShowSeparable(const Picture& colour, Page& page);
void ShowUndistort(const Picture& colour, Page& page);
