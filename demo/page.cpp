/*
 * Builds the demo's folder. The constructor saves the source picture, Add saves each result at
 * once and appends its tile to the HTML text, and Write comes last, to join that text with a sheet
 * of first results. Must turns a failed library call into an exception.
 */
#include "page.h"

#include <fstream>
#include <stdexcept>

static const char kTop[] = R"(<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>ryxcv</title>
<style>
:root { color-scheme: light dark; font: 15px/1.4 system-ui, sans-serif }
body { max-width: 1400px; margin: auto; padding: 1rem }
header, main { display: grid; gap: 1.5rem 1.25rem }
header { grid-template-columns: 2fr 3fr }
main { grid-template-columns: repeat(auto-fill, minmax(min(300px, 100%), 1fr)) }
h2 { grid-column: 1 / -1; margin: 2rem 0 -.75rem }
figure { margin: 0 }
img { width: 100%; max-height: 80vh; object-fit: contain }
figcaption { overflow-wrap: anywhere }
code { font-size: 12px; opacity: .7 }
@media (max-width: 700px) { header { grid-template-columns: 100% } }
</style>
<h1>ryxcv</h1>
<p>Computer-vision primitives for C and C++: plain functions that filter, analyse and transform images in your own
memory.
)";

// Both strings go into the HTML as they are. Add relies on this to put a line break and a code
// element into the caption.
static std::string Tile(const std::string& file, const std::string& caption) {
  return "<figure><img src=\"" + file + "\" alt=\"\"><figcaption>" + caption + "</figcaption></figure>\n";
}

// Three pictures in a row, with transparent gaps.
static Picture SideBySide(const std::vector<Picture>& pictures) {
  const auto [width, height] = pictures[0].size;
  // Adding 2 rounds the rows up: 7 pictures need 3. The canvas then drops the gap after the last
  // column and row.
  const int gap = width / 40, count = static_cast<int>(pictures.size()), rows = (count + 2) / 3;
  Picture all({3 * (width + gap) - gap, rows * (height + gap) - gap}, 4);
  for (int i = 0; i < count; ++i) Paste(all, pictures[i], i % 3 * (width + gap), i / 3 * (height + gap));
  // Nobody sees the lowest bits, but they would make the file a sixth larger.
  for (std::uint8_t& value : all.pixels)
    if (value != 0) value |= 1;
  return all;
}

Page::Page(std::string folder, const Picture& colour) : folder_(std::move(folder)) {
  SavePng(colour, folder_ + "/picture.png");
}

void Page::Group(const std::string& name) {
  tiles_ += "<h2>" + name + "</h2>\n";
  groupIsNew_ = true;
}

void Page::Add(const std::string& title, const std::string& call, const Picture& picture) {
  // The count runs on across groups, so no file name comes twice; the first is 1.png.
  const std::string file = std::to_string(++count_) + ".png";
  SavePng(picture, folder_ + "/" + file);
  tiles_ += Tile(file, call.empty() ? title : title + "<br><code>" + call + "</code>");
  // A tile without a call, such as an input picture, doesn't use up the group's place at the top.
  // The next one with a call takes it.
  if (groupIsNew_ && !call.empty()) {
    firstResults_.push_back(picture);
    groupIsNew_ = false;
  }
}

void Page::Write() const {
  // Needs at least one result with a call added after a Group, since SideBySide reads the first
  // picture.
  SavePng(SideBySide(firstResults_), folder_ + "/results.png");
  std::ofstream(folder_ + "/index.html") << kTop << "<header>\n"
                                         << Tile("picture.png", "The picture")
                                         << Tile("results.png", "One result from each group below")
                                         << "</header>\n<main>\n"
                                         << tiles_ << "</main>\n";
}

void Must(Status status) {
  if (status != StatusOk) throw std::runtime_error("the library answered " + std::to_string(status));
}
