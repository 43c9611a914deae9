// Flood fills, labels and segments.
#include "ryxcv/segmentation.h"

#include <cstring>

#include "workload.h"

static std::vector<std::uint8_t> Buffer(Status(RYXCV_CALL* query)(ImageSize, int*)) {
  int size = 0;
  query(kFrame, &size);
  return std::vector<std::uint8_t>(size);
}

static auto FillBlank() {
  return [image = std::vector<std::uint8_t>(Pixels<std::uint8_t>().size()),
          buffer = Buffer(ryxiFloodFillGetSize)]() mutable {
    std::memset(image.data(), 0, image.size());
    ConnectedComponent region;
    ryxiFloodFill_4Con_8u_C1IR(image.data(), kFrame.width, kFrame, {kFrame.width / 2, kFrame.height / 2}, 1, &region,
                               buffer.data());
  };
}

static auto FillTexture() {
  return [texture = Texture(), image = Texture(), buffer = Buffer(ryxiFloodFillGetSize_Grad)]() mutable {
    std::memcpy(image.data(), texture.data(), image.size());
    ConnectedComponent region;
    ryxiFloodFill_Grad4Con_8u_C1IR(image.data(), kFrame.width, kFrame, {kFrame.width / 2, kFrame.height / 2}, 1, 40, 40,
                                   &region, buffer.data());
  };
}

static const Workload kWorkloads[] = {
    {"floodfill_8u_4con", FillBlank},
    {"floodfill_grad4con_8u", FillTexture},
};
