// Morphology of more than one pass, of bits, and with weights.
#include <cstdint>
#include <vector>

#include "ryxcv/morphology.h"
#include "workload.h"

// Dilation of an image of bits by a full square.
static auto DilateBits(int side) {
  return [=] {
    constexpr int kStep = kFrame.width / 8;
    const std::vector<std::uint8_t> mask(side * side, 1);
    int specSize = 0, bufferSize = 0;
    ryxiMorphologyBorderGetSize_1u_C1R(kFrame, {side, side}, &specSize, &bufferSize);
    std::vector<std::uint8_t> record(specSize), buffer(bufferSize);
    ryxiMorphologyBorderInit_1u_C1R(kFrame, mask.data(), {side, side}, reinterpret_cast<MorphBinaryState*>(record.data()),
                                    buffer.data());
    return [=, source = Pixels<std::uint8_t>(), result = Pixels<std::uint8_t>()]() mutable {
      ryxiDilateBorder_1u_C1R(source.data(), kStep, 0, result.data(), kStep, 0, kFrame, BorderReplicate, 0,
                              reinterpret_cast<const MorphBinaryState*>(record.data()), buffer.data());
    };
  };
}

static const Workload kWorkloads[] = {
    {"dilate_1u_rect3", DilateBits(3)},
    {"dilate_1u_rect9", DilateBits(9)},
};
