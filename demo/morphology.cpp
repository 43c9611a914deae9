/*
 * Scatters specks over the picture and shows what dilation and erosion make of them. One lambda
 * runs the whole sequence of size query, initialisation and operation for each mask, and adds the
 * result as a tile.
 */
#include "page.h"

// A mask is drawn with one character for each element.
struct Mask {
  ImageSize size;
  std::vector<std::uint8_t> elements;

  // The first row sets the width, so there must be at least one row and all must be equally long.
  // Elements are stored row by row, 1 for '#' and 0 for anything else.
  explicit Mask(const std::vector<std::string>& rows)
      : size{static_cast<int>(rows[0].size()), static_cast<int>(rows.size())} {
    for (const std::string& row : rows)
      for (const char element : row) elements.push_back(element == '#');
  }
};

void ShowMorphology(const Picture& colour, Page& page) {
  Picture specks = colour;
  // A fixed start value gives the same specks on every run; the unsigned arithmetic wraps without
  // harm.
  std::uint32_t random = 1;
  for (int i = 0; i < 400; ++i) {
    random = random * 1664525 + 1013904223;
    const std::size_t pixel = random % (specks.pixels.size() / 3);
    // Even turns paint all three channels white, odd ones black, which makes up to 200 specks of
    // each kind.
    for (int c = 0; c < 3; ++c) specks.pixels[3 * pixel + c] = i % 2 == 0 ? 255 : 0;
  }
  page.Add("Bright and dark specks", "", specks);

  const auto show = [&](const char* title, const char* call, auto operation, const Mask& mask) {
    int specSize, bufferSize;
    Must(ryxiMorphologyBorderGetSize_8u_C3R(specks.size, mask.size, &specSize, &bufferSize));
    // The specification lives inside record, so both vectors must last until the operation has
    // run.
    std::vector<std::uint8_t> record(specSize), buffer(bufferSize);
    auto* const spec = reinterpret_cast<MorphologyBorderSpec*>(record.data());
    Must(ryxiMorphologyBorderInit_8u_C3R(specks.size, mask.elements.data(), mask.size, spec, buffer.data()));
    Picture result(specks.size, 3);
    Must(operation(specks.pixels.data(), specks.step(), result.pixels.data(), result.step(), specks.size,
                   BorderReplicate, nullptr, spec, buffer.data()));
    page.Add(title, call, result);
  };
  const Mask disc({"..#..", "#####", "#####", "#####", "..#.."});
  const Mask line({"......#", ".....#.", "....#..", "...#...", "..#....", ".#.....", "#......"});
  show("Dilated by a disc: bright specks grow, dark ones vanish", "ryxiDilateBorder_8u_C3R", ryxiDilateBorder_8u_C3R,
       disc);
  show("Eroded by a disc: dark specks grow, bright ones vanish", "ryxiErodeBorder_8u_C3R", ryxiErodeBorder_8u_C3R,
       disc);
  show("Dilated by a slanted line", "ryxiDilateBorder_8u_C3R", ryxiDilateBorder_8u_C3R, line);
}
