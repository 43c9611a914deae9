// Tracks points to a picture that has moved by (2.3, -1.6).
#include "ryxcv/optical_flow.h"

#include <memory>

#include "ryxcv/copy_subpix.h"
#include "workload.h"

namespace {

// Times the tracking of 1000 points between two pictures through image pyramids. Both pictures are
// cut from one texture at different offsets, then `Pyramid` builds levels 0 to 3 of each, outside
// the measured time. The timed closure initializes the tracker's state, resets the guesses and
// tracks. Time is reported per point, not per pixel.
constexpr int kPoints = 1000, kWindow = 15, kTopLevel = 3;
// The 8 pixels of margin leave room for both offsets within the texture. 1912x1072 also halves
// three times without remainder, down to 239x134, so the 2x2 blocks stay inside the finer level.
constexpr ImageSize kPicture = {kFrame.width - 8, kFrame.height - 8};

// Each level has the means of 2x2 pixels of the one before it.
template <class T>
struct Pyramid {
  std::vector<std::uint8_t> recordMemory;
  // The record keeps raw pointers to these vectors. A copied `Pyramid` would still refer to the
  // levels of the first one.
  std::vector<T> levels[kTopLevel + 1];
  PyramidRecord* record;

  explicit Pyramid(const std::vector<std::uint8_t>& picture) {
    int recordSize = 0, bufferSize = 0;
    ryxiPyramidGetSize(&recordSize, &bufferSize, kTopLevel, kPicture, 2);
    recordMemory.resize(recordSize);
    // The temporary buffer lives until the end of this statement, long enough for the
    // initialization.
    ryxiPyramidInit(&record, kTopLevel, kPicture, 2, recordMemory.data(), std::vector<std::uint8_t>(bufferSize).data());
    levels[0].assign(picture.begin(), picture.end());
    for (int i = 0; i <= kTopLevel; ++i) {
      const auto [width, height] = record->pSizes[i];
      if (i > 0) {
        const std::vector<T>& finer = levels[i - 1];
        const int finerWidth = record->pSizes[i - 1].width;
        for (int y = 0; y < height; ++y)
          for (int x = 0; x < width; ++x) {
            // Index of the upper left pixel of the block. For x = 3, y = 2 and a finer width of
            // 1912 it is 2 * 2 * 1912 + 6 = 7654.
            const std::size_t at = std::size_t{2} * y * finerWidth + 2 * x;
            // Small integers are promoted to `int`, so four of them cannot overflow. The division
            // then drops the fraction: 10, 11, 11 and 11 give 10.
            const auto sum = finer[at] + finer[at + 1] + finer[at + finerWidth] + finer[at + finerWidth + 1];
            levels[i].push_back(static_cast<T>(sum / 4));
          }
      }
      // The address is taken after the level is full, because `push_back` may move the elements
      // while it grows.
      record->pImages[i] = levels[i].data();
      record->pSteps[i] = width * static_cast<int>(sizeof(T));
    }
  }
};

// The parameter types come from the 8-bit functions, so the 16-bit and float forms must have the
// same signatures.
template <class T>
auto Track(decltype(ryxiOpticalFlowPyrLKInit_8u_C1R)* init, decltype(ryxiOpticalFlowPyrLK_8u_C1R)* track,
           DataType type) {
  return [=] {
    const std::vector<std::uint8_t> texture = Texture();
    std::vector<std::uint8_t> first(std::size_t{kPicture.width} * kPicture.height), second(first.size());
    const auto copy = [&](int x, int y, float dx, float dy, std::vector<std::uint8_t>& to) {
      ryxiCopySubpix_8u_C1R(&texture[std::size_t(y) * kFrame.width + x], kFrame.width, to.data(), kPicture.width,
                            kPicture, dx, dy);
    };
    copy(4, 4, 0, 0, first);
    // The cut starts at (1.7, 5.6) instead of (4, 4). What was at (u, v) in the first picture is
    // therefore at (u + 2.3, v - 1.6) in the second.
    copy(1, 5, 0.7f, 0.6f, second);

    int stateSize = 0;
    ryxiOpticalFlowPyrLKGetSize(kWindow, {1, 1}, type, 0, &stateSize);
    std::vector<ImagePoint32f> points;
    std::uint32_t random = 1;
    const auto below = [&](int limit) {
      // The fixed seed gives the same points in each run. The upper 24 bits fit a float exactly
      // and are scaled to 0 … `limit`: the first draw, 3967065 of 2^24, puts x near 452.
      random = random * 1664525 + 1013904223;
      return static_cast<float>(random >> 8) * static_cast<float>(limit) / (1 << 24);
    };
    for (int i = 0; i < kPoints; ++i) points.push_back({below(kPicture.width), below(kPicture.height)});
    // Shared pointers keep the pyramids at one address, whatever happens to the closure.
    return [=, pyramid1 = std::make_shared<Pyramid<T>>(first), pyramid2 = std::make_shared<Pyramid<T>>(second),
            memory = std::vector<std::uint8_t>(stateSize), next = points, status = std::vector<std::int8_t>(kPoints),
            error = std::vector<float>(kPoints)]() mutable {
      OpticalFlowPyrLKState* state;
      init(&state, {1, 1}, kWindow, 0, memory.data());
      // The tracker gets the old positions as its guess, that is, no motion. Without the reset,
      // later runs would start from the answers of the run before.
      std::copy(points.begin(), points.end(), next.begin());
      track(pyramid1->record, pyramid2->record, points.data(), next.data(), status.data(), error.data(), kPoints,
            kWindow, kTopLevel, 30, 0.01f, state);
    };
  };
}

const Workload kWorkloads[] = {
    {"opticalflow_8u_per_point",
     Track<std::uint8_t>(ryxiOpticalFlowPyrLKInit_8u_C1R, ryxiOpticalFlowPyrLK_8u_C1R, DataType8u), kPoints},
    {"opticalflow_16u_per_point",
     Track<std::uint16_t>(ryxiOpticalFlowPyrLKInit_16u_C1R, ryxiOpticalFlowPyrLK_16u_C1R, DataType16u), kPoints},
    {"opticalflow_32f_per_point",
     Track<float>(ryxiOpticalFlowPyrLKInit_32f_C1R, ryxiOpticalFlowPyrLK_32f_C1R, DataType32f), kPoints},
};

}  // namespace
