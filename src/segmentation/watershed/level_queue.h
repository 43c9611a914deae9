// 256 queues of pixels, one for each level. A pixel waits in one queue at most, so all that a queue needs is the pixel
// behind each: one number for each pixel of the image.
#pragma once

#include <algorithm>

namespace ryxcv {

class LevelQueue {
 public:
  static constexpr int kLevels = 256;

  // next[i] belongs to pixel i.
  explicit LevelQueue(int* next) : next_(next) { std::fill_n(first_, kLevels, kNone); }

  void Append(int level, int pixel) {
    (first_[level] == kNone ? first_[level] : next_[last_[level]]) = pixel;
    last_[level] = pixel;
  }

  bool IsEmpty(int level) const { return first_[level] == kNone; }

  // The first pixel to come out of a queue that isn't empty.
  int Take(int level) {
    const int pixel = first_[level];
    first_[level] = pixel == last_[level] ? kNone : next_[pixel];
    return pixel;
  }

  // The lowest level from `level` up where a pixel waits, or kLevels.
  int Lowest(int level) const {
    while (level < kLevels && IsEmpty(level)) ++level;
    return level;
  }

 private:
  static constexpr int kNone = -1;
  int* next_;
  int first_[kLevels], last_[kLevels];
};

}  // namespace ryxcv
