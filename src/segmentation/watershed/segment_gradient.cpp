// Grows labelled segments over an image where it changes least. Of all pixels beside a segment, the one that differs
// least from the neighbour that reached it goes first, and takes the label of the neighbour that it is most like:
//
//   source   10 10 12 30 31 31
//   markers   .  1  0  0  2  .      result  . 1 1 2 2 . , or . 1 # 2 2 . with lines
//
// The outermost pixels of the image take no part.
#include <algorithm>
#include <cstddef>
#include <cstdlib>

#include "border/copy_image.h"
#include "core/check.h"
#include "core/memory.h"
#include "core/plane.h"
#include "core/scratch.h"
#include "ryxcv/segmentation.h"
#include "segmentation/buffer_sizes.h"
#include "segmentation/watershed/level_queue.h"

namespace ryxcv {
namespace {

// Marker values beside 0, where a segment may grow, and the labels of segments.
constexpr std::uint8_t kLine = 254, kWall = 255;  // pixels that wait in the queue are walls, too

constexpr bool HasLabel(std::uint8_t marker) { return marker != 0 && marker != kWall; }

template <int kChannels>
class GradientSegmenter {
 public:
  // Source and markers have rows without gaps, so that a pixel has one index in both.
  GradientSegmenter(const std::uint8_t* source, std::uint8_t* markers, int* next, ImageSize size)
      : source_(source),
        markers_(markers),
        size_(size),
        around_{-1, 1, -size.width, size.width, -size.width - 1, -size.width + 1, size.width - 1, size.width + 1},
        queue_(next) {}

  // Takes 4 or 8 neighbours. Returns whether a segment can grow at all.
  template <int kNeighbours>
  bool QueueBesideSeeds() {
    bool any = false;
    for (int y = 1; y < size_.height - 1; ++y)
      for (int i = y * size_.width + 1; i < (y + 1) * size_.width - 1; ++i) {
        if (markers_[i] != 0) continue;
        int least = LevelQueue::kLevels;
        for (int n = 0; n < kNeighbours; ++n)
          if (HasLabel(markers_[i + around_[n]])) least = std::min(least, Difference(i, i + around_[n]));
        if (least == LevelQueue::kLevels) continue;
        queue_.Append(least, i);
        markers_[i] = kWall;
        any = true;
      }
    return any;
  }

  // Lines keep segments apart that meet among `apart` neighbours; 0 for no lines.
  template <int kNeighbours>
  void Grow(int apart) {
    for (int level = 0; (level = queue_.Lowest(level)) < LevelQueue::kLevels;) {
      const int pixel = queue_.Take(level);
      const std::uint8_t label = LabelOfMostAlike<kNeighbours>(pixel);
      const bool meets = std::any_of(around_, around_ + apart, [&](int to) {
        const std::uint8_t other = markers_[pixel + to];
        return HasLabel(other) && other != kLine && other != label;
      });
      markers_[pixel] = meets ? kLine : label;
      for (int n = 0; n < kNeighbours; ++n) {
        const int i = pixel + around_[n];
        if (markers_[i] != 0) continue;
        const int difference = Difference(pixel, i);
        queue_.Append(difference, i);
        markers_[i] = kWall;
        level = std::min(level, difference);
      }
    }
  }

 private:
  int Difference(int a, int b) const {
    int largest = 0;
    for (int c = 0; c < kChannels; ++c)
      largest = std::max(
          largest, std::abs(source_[std::ptrdiff_t{a} * kChannels + c] - source_[std::ptrdiff_t{b} * kChannels + c]));
    return largest;
  }

  // Among equals the last neighbour wins, but a line only where nothing else is as near.
  template <int kNeighbours>
  std::uint8_t LabelOfMostAlike(int pixel) const {
    std::uint8_t label = kWall;
    int least = LevelQueue::kLevels;
    for (int n = 0; n < kNeighbours; ++n) {
      const int i = pixel + around_[n];
      if (!HasLabel(markers_[i])) continue;
      const int difference = Difference(pixel, i);
      if (difference < least || (difference == least && markers_[i] != kLine)) {
        label = markers_[i];
        least = difference;
      }
    }
    return label;
  }

  const std::uint8_t* source_;
  std::uint8_t* markers_;
  ImageSize size_;
  int around_[8];
  LevelQueue queue_;
};

template <int kChannels>
Status SegmentGradient(const std::uint8_t* pSrc, int srcStep, std::uint8_t* pMarker, int markerStep, ImageSize roiSize,
                       NormCode norm, SegmentFlags flag, std::uint8_t* pBuffer) {
  if (AnyNull(pBuffer)) return ErrNullPtr;
  const Plane<const std::uint8_t, kChannels> colours = {pSrc, srcStep};
  if (const Status status = CheckPlanes(roiSize, colours, Plane{pMarker, markerStep})) return status;
  if (norm != NormCodeInf && norm != NormCodeL1) return ErrBadArg;
  if (!FitsInt(GradientSegmentBytes(roiSize))) return ErrSizeTooLarge;

  const int width = roiSize.width, height = roiSize.height, pixels = width * height;
  Scratch scratch(pBuffer);
  int* const next = scratch.Take<int>(pixels);
  std::uint8_t* const source = scratch.Take<std::uint8_t>(std::int64_t{pixels} * kChannels);
  std::uint8_t* const markers = scratch.Take<std::uint8_t>(pixels);
  CopyImage<kChannels>(pSrc, srcStep, source, width * kChannels, width, height);
  CopyImage_8u_C1(pMarker, markerStep, markers, width, width, height);
  std::fill_n(markers, width, kWall);
  std::fill_n(markers + pixels - width, width, kWall);
  for (int y = 0; y < height; ++y) markers[y * width] = markers[(y + 1) * width - 1] = kWall;

  GradientSegmenter<kChannels> segmenter(source, markers, next, roiSize);
  const int apart = (flag & SegmentBorder8) != 0 ? 8 : (flag & SegmentBorder4) != 0 ? 4 : 0;
  const auto grow = [&]<int kNeighbours>() {
    if (!segmenter.template QueueBesideSeeds<kNeighbours>()) return;
    segmenter.template Grow<kNeighbours>(apart);
    CopyImage_8u_C1(markers, width, pMarker, markerStep, width, height);
  };
  if (norm == NormCodeL1)
    grow.template operator()<4>();
  else
    grow.template operator()<8>();
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiSegmentGradientGetBufferSize_8u_C1R(ImageSize roiSize, int* pSize) {
  return AnswerSize(roiSize, pSize, GradientSegmentBytes);
}
Status RYXCV_CALL ryxiSegmentGradientGetBufferSize_8u_C3R(ImageSize roiSize, int* pSize) {
  return AnswerSize(roiSize, pSize, GradientSegmentBytes);
}
Status RYXCV_CALL ryxiSegmentGradient_8u_C1IR(const std::uint8_t* pSrc, int srcStep, std::uint8_t* pMarker,
                                              int markerStep, ImageSize roiSize, NormCode norm, SegmentFlags flag,
                                              std::uint8_t* pBuffer) {
  return SegmentGradient<1>(pSrc, srcStep, pMarker, markerStep, roiSize, norm, flag, pBuffer);
}
Status RYXCV_CALL ryxiSegmentGradient_8u_C3IR(const std::uint8_t* pSrc, int srcStep, std::uint8_t* pMarker,
                                              int markerStep, ImageSize roiSize, NormCode norm, SegmentFlags flag,
                                              std::uint8_t* pBuffer) {
  return SegmentGradient<3>(pSrc, srcStep, pMarker, markerStep, roiSize, norm, flag, pBuffer);
}
