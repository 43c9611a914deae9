// Floods an image from labelled seeds, level by level: of all pixels at the edge of a segment, the darkest goes on
// first, and among equals the one that has waited longest. The neighbours that it reaches get their labels at once and
// wait for their own level, or join the current one if theirs is lower.
//
//   source   5 9 7 5
//   markers  1 0 0 2     result  1 1 2 2, or 1 1 # 2 with lines
#pragma once

#include <cstddef>
#include <cstdint>
#include <limits>

#include "border/copy_border.h"
#include "border/copy_image.h"
#include "core/scratch.h"
#include "ryxcv/segmentation.h"
#include "segmentation/watershed/level_queue.h"

namespace ryxcv {

// The flooded image. The markers stand in a frame of border pixels, and the source has rows of the same length, so that
// a pixel has one index everywhere and all its neighbours exist.
template <class Label>
class QueueFlooder {
 public:
  QueueFlooder(const std::uint8_t* source, Label* labels, int* next, ImageSize size)
      : source_(source), labels_(labels), size_(size), pitch_(size.width + 2), queue_(next) {}

  // kNeighbours are flooded from a pixel, 4 or 8. Lines keep labels apart that meet among kApart neighbours: 0 for no
  // lines, 4 or 8. Between seeds, both line flags together count as 8.
  template <int kNeighbours, int kApart>
  void Flood(bool seedsApart8) {
    const int around[] = {-1, 1, -pitch_, pitch_, -pitch_ - 1, -pitch_ + 1, pitch_ - 1, pitch_ + 1};
    for (int y = 0; y < size_.height; ++y)
      for (int i = y * pitch_; i < y * pitch_ + size_.width; ++i) {
        if (labels_[i] == 0) continue;
        if (std::any_of(around, around + kNeighbours, [&](int to) { return labels_[i + to] == 0; }))
          queue_.Append(source_[i], i);
        if (kApart != 0 && labels_[i] != kLine && std::any_of(around, around + (seedsApart8 ? 8 : 4), [&](int to) {
              const Label label = labels_[i + to];
              return IsLabel(label) && label != labels_[i];
            }))
          labels_[i] = kLine;
      }

    for (int level = 0; (level = queue_.Lowest(level)) < LevelQueue::kLevels;) {
      const int pixel = queue_.Take(level);
      for (int n = 0; n < kNeighbours; ++n) {
        const int i = pixel + around[n];
        if (labels_[i] != 0) continue;
        queue_.Append(std::max<int>(level, source_[i]), i);
        labels_[i] = kApart == 0 ? labels_[pixel] : OnlyLabel(labels_ + i, around, kApart);
      }
    }
  }

 private:
  static constexpr Label kLine = std::numeric_limits<Label>::max();
  static bool IsLabel(Label label) { return label != 0 && label != kLine; }

  // The one label among the neighbours of a pixel. A line, if there is none or more than one.
  static Label OnlyLabel(const Label* pixel, const int* around, int count) {
    Label only = kLine;
    for (int n = 0; n < count; ++n) {
      const Label label = pixel[around[n]];
      if (!IsLabel(label) || label == only) continue;
      if (only != kLine) return kLine;
      only = label;
    }
    return only;
  }

  const std::uint8_t* source_;
  Label* labels_;
  ImageSize size_;
  int pitch_;
  LevelQueue queue_;
};

template <class Label>
void QueueFlood(const std::uint8_t* src, int srcStep, Label* marker, int markerStep, ImageSize size, NormCode norm,
                SegmentFlags flag, Scratch scratch) {
  const int width = size.width, height = size.height, pitch = width + 2;
  const int labelStep = pitch * static_cast<int>(sizeof(Label));
  const std::int64_t rows = std::int64_t{height} * pitch;
  int* const next = scratch.Take<int>(rows);
  Label* const framed = scratch.Take<Label>(rows + 2 * pitch);
  std::uint8_t* const source = scratch.Take<std::uint8_t>(rows);
  Label* const labels = framed + pitch + 1;
  CopyConstBorder<sizeof(Label), Label>(marker, markerStep, width, height, framed, labelStep, pitch, height + 2, 1, 1,
                                        std::numeric_limits<Label>::max());
  CopyImage_8u_C1(src, srcStep, source, pitch, width, height);

  QueueFlooder<Label> flooder(source, labels, next, size);
  const bool apart8 = (flag & SegmentBorder8) != 0;
  const auto flood = [&]<int kNeighbours>() {
    if ((flag & SegmentBorder4) != 0)
      flooder.template Flood<kNeighbours, 4>(apart8);
    else if (apart8)
      flooder.template Flood<kNeighbours, 8>(apart8);
    else
      flooder.template Flood<kNeighbours, 0>(apart8);
  };
  if (norm == NormCodeL1)
    flood.template operator()<4>();
  else
    flood.template operator()<8>();
  CopyImage<sizeof(Label)>(labels, labelStep, marker, markerStep, width, height);
}

}  // namespace ryxcv
