// Flood fills, labels and segments.
#include "ryxcv/segmentation.h"

#include <cstring>

#include "workload.h"

// Times functions that work on connected regions: flood fill, labelling, speckle removal,
// watershed and the drawing of bounds. `Buffer` asks one of the library's size functions how much
// work memory a frame needs and allocates it. Functions that write over their input get a pristine
// copy of it, restored at the start of each timed run, so that runs do equal work. That restoring
// counts in the measured time.
static std::vector<std::uint8_t> Buffer(Status(RYXCV_CALL* query)(ImageSize, int*)) {
  int size = 0;
  query(kFrame, &size);
  return std::vector<std::uint8_t>(size);
}

// This function is itself the set-up: the table names it without calling it, so the frame is
// allocated when the benchmark runs.
static auto FillBlank() {
  return [image = std::vector<std::uint8_t>(Pixels<std::uint8_t>().size()),
          buffer = Buffer(ryxiFloodFillGetSize)]() mutable {
    // The fill leaves ones behind. Cleared again, the frame is a single region, and the fill from
    // the middle has to reach all 1920 * 1080 pixels.
    std::memset(image.data(), 0, image.size());
    ConnectedComponent region;
    ryxiFloodFill_4Con_8u_C1IR(image.data(), kFrame.width, kFrame, {kFrame.width / 2, kFrame.height / 2}, 1, &region,
                               buffer.data());
  };
}

static auto FillTexture() {
  // `Texture` gives the same picture both times, one to keep and one to fill.
  return [texture = Texture(), image = Texture(), buffer = Buffer(ryxiFloodFillGetSize_Grad)]() mutable {
    std::memcpy(image.data(), texture.data(), image.size());
    ConnectedComponent region;
    ryxiFloodFill_Grad4Con_8u_C1IR(image.data(), kFrame.width, kFrame, {kFrame.width / 2, kFrame.height / 2}, 1, 40, 40,
                                   &region, buffer.data());
  };
}

// Labels the parts of a picture that are brighter than a threshold.
static auto Label(std::vector<std::uint8_t>(picture)(), int threshold) {
  return [=] {
    std::vector<std::uint8_t> markers = picture();
    // The comparison leaves 0 or 1: with a threshold of 60, a pixel of 60 becomes 0 and one of 61
    // becomes 1.
    for (std::uint8_t& pixel : markers) pixel = pixel > threshold;
    // Labels go to an image of their own with 4 bytes per element, so the markers need no
    // restoring.
    return [markers, labels = std::vector<std::int32_t>(markers.size()),
            buffer = Buffer(ryxiLabelMarkersGetBufferSize_8u32s_C1R)]() mutable {
      int number = 0;
      ryxiLabelMarkers_8u32s_C1R(markers.data(), kFrame.width, labels.data(), kFrame.width * 4, kFrame, 1, 1 << 30,
                                 NormCodeInf, &number, buffer.data());
    };
  };
}

// Overwrites regions of up to 100 pixels.
template <class T>
static auto MarkSpeckles(Status(RYXCV_CALL* mark)(T*, int, ImageSize, T, int, T, NormCode, std::uint8_t*),
                         DataType type, const std::vector<T>& picture, T maxDiff) {
  int size = 0;
  ryxiMarkSpecklesGetBufferSize(kFrame, type, 1, &size);
  // `picture` is a reference, but the capture copies the vector. The callers may therefore pass a
  // local or a temporary.
  return [=, image = picture, buffer = std::vector<std::uint8_t>(size)]() mutable {
    std::memcpy(image.data(), picture.data(), picture.size() * sizeof(T));
    // The new value is -1 in the type of the image: 255 for 8-bit pixels, -1 for signed 16-bit
    // ones.
    mark(image.data(), kFrame.width * sizeof(T), kFrame, static_cast<T>(-1), 100, maxDiff, NormCodeL1, buffer.data());
  };
}
static auto SpecklesOfMeadow() {
  return MarkSpeckles(ryxiMarkSpeckles_8u_C1IR, DataType8u, Meadow(), std::uint8_t{10});
}

// Squares whose values lie 40 apart, with a spot on one pixel in 256.
static auto SpecklesOnSquares() {
  std::vector<std::int16_t> steps = Pixels<std::int16_t>();
  for (int i = 0; i < static_cast<int>(steps.size()); ++i) {
    const int x = i % kFrame.width, y = i / kFrame.width;
    // The squares count from 0 to 29 + 16 = 45, so the remainder by 50 changes nothing and the
    // largest sum is 1800 + 5000. Noise is at most 15: pixels within a square differ by less than
    // the limit of 20, while those of adjoining squares differ by at least 40 - 15 = 25. The
    // squares therefore stay apart, and the spots stand out as speckles.
    steps[i] = static_cast<std::int16_t>((x / 64 + y / 64) % 50 * 40 + (steps[i] == 0 ? 5000 : steps[i] % 16));
  }
  return MarkSpeckles(ryxiMarkSpeckles_16s_C1IR, DataType16s, steps, std::int16_t{20});
}

// One pixel in `area` has a label.
template <class Label>
static std::vector<Label> Seeds(int area) {
  std::vector<Label> seeds(std::size_t{1920} * 1080);
  std::uint32_t random = 1;
  // The step is 1 to 2 * `area`, so its mean is close to `area`: 3000 gives roughly 690 seeds in a
  // frame. The body draws the random number before the step uses it.
  for (std::size_t i = 0; i < seeds.size(); i += 1 + (random >> 8) % (2 * area)) {
    random = random * 1664525 + 1013904223;
    // Labels run from 1 to 250. They fit 8 bits, cannot be 0, which stands for no label, and leave
    // 255 free for the bounds in `BoundSegments`. Distant seeds may share a label.
    seeds[i] = static_cast<Label>(1 + (random >> 16) % 250);
  }
  return seeds;
}

// Grows seeds over a picture.
template <class Source, class Label>
static auto Segment(Status(RYXCV_CALL* query)(ImageSize, int*),
                    Status(RYXCV_CALL* segment)(const Source*, int, Label*, int, ImageSize, NormCode, SegmentFlags,
                                                std::uint8_t*),
                    NormCode norm, SegmentFlags flag, std::vector<std::uint8_t>(picture)() = Texture, int area = 3000) {
  return [=] {
    const std::vector<std::uint8_t> pixels = picture();
    const std::vector<Label> seeds = Seeds<Label>(area);
    return [=, source = std::vector<Source>(pixels.begin(), pixels.end()), labels = seeds,
            buffer = Buffer(query)]() mutable {
      // The segmentation grows the labels in place. Without fresh seeds, the second run would find
      // the frame already filled.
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

// One seed in 40000 pixels, about 50 in the frame, makes the regions far larger than in the other
// watersheds.
static auto WatershedOfMeadow(NormCode norm) {
  return Segment(ryxiSegmentWatershedGetBufferSize_32f16u_C1R, ryxiSegmentWatershed_32f16u_C1IR, norm, SegmentDistance,
                 Meadow, 40000);
}

static auto BoundSegments() {
  const std::vector<std::uint8_t> texture = Texture();
  std::vector<std::uint8_t> segments = Seeds<std::uint8_t>(3000),
                            buffer = Buffer(ryxiSegmentWatershedGetBufferSize_8u_C1R);
  // Runs once, outside the measured time, to turn the seeds into whole segments whose bounds can
  // then be drawn.
  ryxiSegmentWatershed_8u_C1IR(texture.data(), kFrame.width, segments.data(), kFrame.width, kFrame, NormCodeL1,
                               SegmentQueue, buffer.data());
  return [segments, labels = segments]() mutable {
    // The bounds are drawn into the labels with the value 255, so the segments have to be restored
    // first.
    std::memcpy(labels.data(), segments.data(), segments.size());
    ryxiBoundSegments_8u_C1IR(labels.data(), kFrame.width, kFrame, 255, NormCodeInf);
  };
}

// Names without parentheses are set-up functions themselves; the calls return one. Both forms put
// off the work until the benchmark runs.
static const Workload kWorkloads[] = {
    {"floodfill_8u_4con", FillBlank},
    {"floodfill_grad4con_8u", FillTexture},
    {"label_8u32s", Label(Texture, 60)},
    {"label_8u32s_meadow", Label(Meadow, 150)},
    {"speckles_16s", SpecklesOnSquares},
    {"speckles_8u_meadow", SpecklesOfMeadow},
    {"bound_segments_8u", BoundSegments},
    {"watershed_queue_8u", Watershed8u(NormCodeL1, SegmentQueue)},
    {"watershed_distance_8u_norm1", Watershed8u(NormCodeL1, SegmentDistance)},
    {"watershed_distance_8u_norm2", Watershed8u(NormCodeL2, SegmentDistance)},
    {"watershed_32f16u_norm1", Watershed32f16u(NormCodeL1)},
    {"watershed_32f16u_norm2", Watershed32f16u(NormCodeL2)},
    {"watershed_32f16u_inf_meadow", WatershedOfMeadow(NormCodeInf)},
    {"watershed_32f16u_norm1_meadow", WatershedOfMeadow(NormCodeL1)},
    {"segment_gradient_8u",
     Segment(ryxiSegmentGradientGetBufferSize_8u_C1R, ryxiSegmentGradient_8u_C1IR, NormCodeL1, 0)},
};
