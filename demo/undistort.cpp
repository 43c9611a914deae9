#include "page.h"

// The picture has no distortion of its own, so this shows what the lens would have done to straight lines, turned
// round.
void ShowUndistort(const Picture& colour, Page& page) {
  page.Heading("Undistortion");
  const float width = static_cast<float>(colour.size.width), height = static_cast<float>(colour.size.height);
  Picture straight(colour.size, 3);
  Must(ryxiUndistortRadial_8u_C3R(colour.pixels.data(), colour.step(), straight.pixels.data(), straight.step(),
                                  colour.size, width, width, width / 2, height / 2, -0.5f, 0.1f, nullptr));
  page.Add("The distortion of a barrel lens removed", "ryxiUndistortRadial_8u_C3R", straight);
}
