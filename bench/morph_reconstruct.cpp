// Morphological reconstruction of a hilly picture with some noise.
#include "ryxcv/morph_reconstruct.h"

#include <cmath>

#include "workload.h"

// Times reconstruction, which spreads a marker image under the limit of a mask image and writes
// the result over the marker. `Hills` makes the mask, a small function derives the marker from it
// pixel by pixel, and `Spread` prepares both and runs the library function. Because the marker is
// overwritten, a clean one is kept aside and copied back before each call.
template <class T>
using Reconstruct = Status(RYXCV_CALL*)(const T*, int, T*, int, ImageSize, std::uint8_t*, NormCode);

// The waves lie between 68 and 188 and the noise adds 0 to 15, so values stay within 68 … 203.
// They fit 8 bits, and a marker 20 lower cannot wrap around below zero.
template <class T>
static std::vector<T> Hills() {
  std::vector<T> hills = Pixels<T>();
  for (int y = 0, i = 0; y < kFrame.height; ++y)
    for (int x = 0; x < kFrame.width; ++x, ++i) {
      // `Pixels` yields 0 … 255 for the element types used here, so the division leaves 0 … 15.
      const int noise = static_cast<int>(hills[i]) / 16;
      hills[i] = static_cast<T>(std::floor(128 + 60 * std::sin(x / 40.0) * std::cos(y / 30.0)) + noise);
    }
  return hills;
}

// `marker(pixel, atEdge)` makes the marker's pixel from the mask's.
template <class T, class Marker>
static auto Spread(DataType dataType, Reconstruct<T> reconstruct, NormCode norm, Marker marker) {
  return [=] {
    int size = 0;
    ryxiMorphReconstructGetBufferSize(kFrame, dataType, 1, &size);
    const std::vector<T> mask = Hills<T>();
    std::vector<T> start = mask;
    for (int y = 0, i = 0; y < kFrame.height; ++y)
      for (int x = 0; x < kFrame.width; ++x, ++i)
        start[i] = marker(mask[i], x == 0 || y == 0 || x == kFrame.width - 1 || y == kFrame.height - 1);
    return [=, result = start, buffer = std::vector<std::uint8_t>(size)]() mutable {
      // Without this copy the second run would start from a finished result and have little left
      // to spread. The copy is part of the measured time.
      std::copy(start.begin(), start.end(), result.begin());
      const int step = kFrame.width * static_cast<int>(sizeof(T));
      reconstruct(mask.data(), step, result.data(), step, kFrame, buffer.data(), norm);
    };
  };
}

// The marker is the mask lowered by 20, so it lies below the mask everywhere, as dilation
// requires. Spreading it cuts off peaks that rise less than 20 above their surroundings.
template <class T>
static auto Domes(DataType dataType, Reconstruct<T> reconstruct) {
  return Spread(dataType, reconstruct, NormCodeL1, [](T pixel, bool) { return static_cast<T>(pixel - 20); });
}

// For the holes the marker is 255 inside and equals the mask along the edge of the frame. It is
// nowhere below the mask, as erosion requires, and sinks inward from the edge, which leaves
// enclosed hollows filled.
static const Workload kWorkloads[] = {
    {"reconstruct_8u_domes", Domes<std::uint8_t>(DataType8u, ryxiMorphReconstructDilate_8u_C1IR)},
    {"reconstruct_16u_domes", Domes<std::uint16_t>(DataType16u, ryxiMorphReconstructDilate_16u_C1IR)},
    {"reconstruct_32f_domes", Domes<float>(DataType32f, ryxiMorphReconstructDilate_32f_C1IR)},
    {"reconstruct_64f_domes", Domes<double>(DataType64f, ryxiMorphReconstructDilate_64f_C1IR)},
    {"reconstruct_8u_holes",
     Spread<std::uint8_t>(DataType8u, ryxiMorphReconstructErode_8u_C1IR, NormCodeInf,
                          [](std::uint8_t pixel, bool atEdge) { return atEdge ? pixel : std::uint8_t{255}; })},
};
