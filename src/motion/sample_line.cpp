// The pixels on a line between two points: one for each step along its longer side. From (0, 0) to (5, 2):
//
//   ##....
//   ..##..
//   ....##
#include "ryxcv/sample_line.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "core/check.h"
#include "core/memory.h"
#include "core/plane.h"

namespace ryxcv {
namespace {

// Writes max(|dx|, |dy|) + 1 pixels to pDst without gaps, from pt1 to pt2, both included. The
// caller must provide that room. Equal points give one pixel.
template <int kChannels, class T>
Status SampleLine(const T* pSrc, int srcStep, ImageSize roiSize, T* pDst, ImagePoint pt1, ImagePoint pt2) {
  constexpr int kPixelBytes = kChannels * sizeof(T);
  if (AnyNull(pDst)) return ErrNullPtr;
  if (const Status status = CheckPlanes(roiSize, Plane<const T, kChannels>{pSrc, srcStep})) return status;
  // With both ends inside the image, each pixel between them is inside too, so the loop needs no
  // tests of its own.
  for (const ImagePoint point : {pt1, pt2})
    if (point.x < 0 || point.y < 0 || point.x >= roiSize.width || point.y >= roiSize.height) return ErrOutOfRange;

  struct Side {
    // How many steps the line takes along this side, and the bytes from one pixel to the next in
    // its direction, negative towards the left or the top.
    std::int64_t length;
    std::ptrdiff_t step;
  };
  const int dx = pt2.x - pt1.x, dy = pt2.y - pt1.y;
  Side longer = {std::abs(dy), dy < 0 ? -srcStep : srcStep},
       shorter = {std::abs(dx), dx < 0 ? -kPixelBytes : kPixelBytes};
  // On a tie the rows stay the longer side. Each step then moves both ways, which gives a pure
  // diagonal.
  if (longer.length < shorter.length) std::swap(longer, shorter);

  // `left` falls by twice the shorter side at each pixel. Below 0, the line is nearer to the next row or column.
  const T* pixel = AddBytes(pSrc, pt1.y * std::ptrdiff_t{srcStep}) + std::ptrdiff_t{pt1.x} * kChannels;
  // Starting at half of what a sideways step gives back centres these steps on the line. From (0,
  // 0) to (5, 2), it starts at 5 and goes 1, 7, 3, 9, 5: the row changes before pixels 2 and 4.
  std::int64_t left = longer.length;
  for (std::int64_t i = 0; i <= longer.length; ++i) {
    std::copy_n(pixel, kChannels, pDst + i * kChannels);
    pixel = AddBytes(pixel, longer.step);
    left -= 2 * shorter.length;
    // Exactly 0 is halfway and stays, so the direction matters: (0, 0) to (2, 1) passes (1, 0),
    // but the way back passes (1, 1).
    if (left < 0) {
      pixel = AddBytes(pixel, shorter.step);
      left += 2 * longer.length;
    }
  }
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

#define SAMPLE_LINE(name, T, channels)                                                                             \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, ImageSize roiSize, T* pDst, ImagePoint pt1, ImagePoint pt2) { \
    return ryxcv::SampleLine<channels>(pSrc, srcStep, roiSize, pDst, pt1, pt2);                                    \
  }
SAMPLE_LINE(ryxiSampleLine_8u_C1R, std::uint8_t, 1)
SAMPLE_LINE(ryxiSampleLine_8u_C3R, std::uint8_t, 3)
SAMPLE_LINE(ryxiSampleLine_16u_C1R, std::uint16_t, 1)
SAMPLE_LINE(ryxiSampleLine_16u_C3R, std::uint16_t, 3)
SAMPLE_LINE(ryxiSampleLine_32f_C1R, float, 1)
SAMPLE_LINE(ryxiSampleLine_32f_C3R, float, 3)
