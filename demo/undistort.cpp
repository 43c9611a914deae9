#include <algorithm>

#include "page.h"

void ShowUndistort(const Picture& colour, Page& page) {
  const float width = static_cast<float>(colour.size.width), height = static_cast<float>(colour.size.height);
  // With k2 = 1.5 k1^2, the lens with -k1 undoes what the one with k1 does, but for a tiny rest.
  const auto bend = [&](const Picture& picture, float k1) {
    Picture bent(picture.size, 3);
    Must(ryxiUndistortRadial_8u_C3R(picture.pixels.data(), picture.step(), bent.pixels.data(), bent.step(),
                                    picture.size, std::max(width, height), std::max(width, height), width / 2,
                                    height / 2, k1, 1.5f * k1 * k1, nullptr));
    return bent;
  };
  const Picture barrel = bend(colour, 0.5f);
  page.Add("As a barrel lens takes the picture", "", barrel);
  page.Add("Made straight again", "ryxiUndistortRadial_8u_C3R", bend(barrel, -0.5f));
}
