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

static auto LabelTexture() {
  std::vector<std::uint8_t> markers = Texture();
  for (std::uint8_t& pixel : markers) pixel = pixel > 60;
  return [markers, labels = std::vector<std::int32_t>(markers.size()),
          buffer = Buffer(ryxiLabelMarkersGetBufferSize_8u32s_C1R)]() mutable {
    int number = 0;
    ryxiLabelMarkers_8u32s_C1R(markers.data(), kFrame.width, labels.data(), kFrame.width * 4, kFrame, 1, 1 << 30,
                               NormCodeInf, &number, buffer.data());
  };
}

// Squares whose values lie 40 apart, with a spot on one pixel in 256.
static auto MarkSpeckles() {
  std::vector<std::int16_t> steps = Pixels<std::int16_t>();
  for (int i = 0; i < static_cast<int>(steps.size()); ++i) {
    const int x = i % kFrame.width, y = i / kFrame.width;
    steps[i] = static_cast<std::int16_t>((x / 64 + y / 64) % 50 * 40 + (steps[i] == 0 ? 5000 : steps[i] % 16));
  }
  int size = 0;
  ryxiMarkSpecklesGetBufferSize(kFrame, DataType16s, 1, &size);
  return [steps, image = steps, buffer = std::vector<std::uint8_t>(size)]() mutable {
    std::memcpy(image.data(), steps.data(), steps.size() * sizeof(steps[0]));
    ryxiMarkSpeckles_16s_C1IR(image.data(), kFrame.width * 2, kFrame, -1, 100, 20, NormCodeL1, buffer.data());
  };
}

// One pixel in 3000 has a label.
template <class Label>
static std::vector<Label> Seeds() {
  std::vector<Label> seeds(std::size_t{1920} * 1080);
  std::uint32_t random = 1;
  for (std::size_t i = 0; i < seeds.size(); i += 1 + (random >> 8) % 6000) {
    random = random * 1664525 + 1013904223;
    seeds[i] = static_cast<Label>(1 + (random >> 16) % 250);
  }
  return seeds;
}

// Grows the seeds over the texture.
template <class Source, class Label>
static auto Segment(Status(RYXCV_CALL* query)(ImageSize, int*),
                    Status(RYXCV_CALL* segment)(const Source*, int, Label*, int, ImageSize, NormCode, SegmentFlags,
                                                std::uint8_t*),
                    NormCode norm, SegmentFlags flag) {
  return [=] {
    const std::vector<std::uint8_t> texture = Texture();
    return [=, source = std::vector<Source>(texture.begin(), texture.end()), seeds = Seeds<Label>(),
            labels = Seeds<Label>(), buffer = Buffer(query)]() mutable {
      std::memcpy(labels.data(), seeds.data(), seeds.size() * sizeof(Label));
      segment(source.data(), kFrame.width * sizeof(Source), labels.data(), kFrame.width * sizeof(Label), kFrame, norm,
              flag, buffer.data());
    };
  };
}
static auto Watershed8u(NormCode norm, SegmentFlags flag) {
  return Segment(ryxiSegmentWatershedGetBufferSize_8u_C1R, ryxiSegmentWatershed_8u_C1IR, norm, flag);
}
static auto Watershed32f16u(NormCode norm) {
  return Segment(ryxiSegmentWatershedGetBufferSize_32f16u_C1R, ryxiSegmentWatershed_32f16u_C1IR, norm, SegmentDistance);
}

static auto BoundSegments() {
  const std::vector<std::uint8_t> texture = Texture();
  std::vector<std::uint8_t> segments = Seeds<std::uint8_t>(), buffer = Buffer(ryxiSegmentWatershedGetBufferSize_8u_C1R);
  ryxiSegmentWatershed_8u_C1IR(texture.data(), kFrame.width, segments.data(), kFrame.width, kFrame, NormCodeL1,
                               SegmentQueue, buffer.data());
  return [segments, labels = segments]() mutable {
    std::memcpy(labels.data(), segments.data(), segments.size());
    ryxiBoundSegments_8u_C1IR(labels.data(), kFrame.width, kFrame, 255, NormCodeInf);
  };
}

static const Workload kWorkloads[] = {
    {"floodfill_8u_4con", FillBlank},
    {"floodfill_grad4con_8u", FillTexture},
    {"label_8u32s", LabelTexture},
    {"speckles_16s", MarkSpeckles},
    {"bound_segments_8u", BoundSegments},
    {"watershed_queue_8u", Watershed8u(NormCodeL1, SegmentQueue)},
    {"watershed_distance_8u_norm1", Watershed8u(NormCodeL1, SegmentDistance)},
    {"watershed_distance_8u_norm2", Watershed8u(NormCodeL2, SegmentDistance)},
    {"watershed_32f16u_norm1", Watershed32f16u(NormCodeL1)},
    {"watershed_32f16u_norm2", Watershed32f16u(NormCodeL2)},
    {"segment_gradient_8u",
     Segment(ryxiSegmentGradientGetBufferSize_8u_C1R, ryxiSegmentGradient_8u_C1IR, NormCodeL1, 0)},
};
