// Shows what the library makes of a picture: ryxcv_demo FOLDER [PICTURE.png]
//
// Each family of functions has a file here, with one function that adds a heading and its tiles to the page.
#include <algorithm>
#include <cstdio>
#include <exception>
#include <fstream>
#include <stdexcept>

#include "page.h"

void Page::Heading(const std::string& family) { tiles_ += "<h2>" + family + "</h2>\n"; }

void Page::Add(const std::string& title, const std::string& call, const Picture& picture) {
  const std::string file = std::to_string(++count_) + ".png";
  SavePng(picture, folder_ + "/" + file);
  tiles_ += "<figure><img src=\"" + file + "\"><figcaption>" + title + "<br><code>" + call +
            "</code></figcaption></figure>\n";
}

void Page::Write() const {
  std::ofstream(folder_ + "/index.html")
      << "<!doctype html><meta charset=\"utf-8\"><title>ryxcv</title>\n"
         "<style>body{font:15px sans-serif;margin:2em}figure{display:inline-block;margin:0 1.5em 1.5em 0}"
         "img{width:480px;display:block}figcaption{margin-top:.4em}</style>\n"
         "<h1>ryxcv</h1>\n<p>Computer-vision primitives for C and C++: plain functions that filter, analyse and "
         "transform images in your own memory.</p>\n"
      << tiles_;
}

void Must(Status status) {
  if (status != StatusOk) throw std::runtime_error("the library answered " + std::to_string(status));
}

int main(int count, char** arguments) try {
  if (count < 2) throw std::runtime_error("usage: ryxcv_demo FOLDER [PICTURE.png]");
  Picture colour = count > 2 ? LoadPng(arguments[2]) : DrawTestPicture();
  while (std::max(colour.size.width, colour.size.height) > 1000) colour = Halved(colour);
  Page page(arguments[1]);
  page.Add("The picture", "", colour);
  ShowFilterPipeline(colour, page);
  ShowGaussian(colour, page);
  ShowFixedFilters(colour, page);
  ShowSeparable(colour, page);
  ShowPyramid(colour, page);
  ShowMorphology(colour, page);
  ShowCompoundMorphology(colour, page);
  ShowMorphReconstruct(colour, page);
  ShowSegmentation(colour, page);
  ShowHaar(colour, page);
  ShowEdges(colour, page);
  ShowCornersAndLines(colour, page);
  ShowAccumulation(colour, page);
  ShowBackground(colour, page);
  ShowDistances(colour, page);
  ShowOpticalFlow(colour, page);
  ShowUndistort(colour, page);
  page.Write();
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
