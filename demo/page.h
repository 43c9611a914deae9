// A folder with one PNG for each picture and an index.html that shows them in groups.
#pragma once

#include <string>

#include "picture.h"

class Page {
 public:
  // Begins with the picture that all results are made from.
  Page(std::string folder, const Picture& colour);

  // The tiles that follow stand below this name.
  void Group(const std::string& name);
  // `call` names the function that made the picture. The first result of a group also stands at the top of the page.
  void Add(const std::string& title, const std::string& call, const Picture& picture);
  void Write() const;

 private:
  std::string folder_, tiles_;
  std::vector<Picture> firstResults_;
  bool groupIsNew_ = false;
  int count_ = 0;
};

// A call of the library that must not fail: Must(ryxiSomething(...)).
void Must(Status status);

// Half as wide and half as high.
Picture Halved(const Picture& colour);
std::vector<FastNCornerRecord> FindCorners(const Picture& gray);

// One function for each family, in a file of its own: adds the family's tiles.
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
