// Morphology of more than one pass, of bits, and with weights.
#include "ryxcv/morph_compound.h"

#include <cstdint>
#include <vector>

#include "ryxcv/morph_gray.h"
#include "workload.h"

// Operations of two passes by a full square.
template <class T>
static auto Compound(int side, Status(RYXCV_CALL* getSize)(ImageSize, ImageSize, int*, int*),
                     Status(RYXCV_CALL* init)(ImageSize, const std::uint8_t*, ImageSize, MorphTwoPassState*,
                                              std::uint8_t*),
                     Status(RYXCV_CALL* operation)(const T*, int, T*, int, ImageSize, BorderType, T,
                                                   const MorphTwoPassState*, std::uint8_t*)) {
  // Two closures split the work. The table stores this outer one, which prepares mask, state and
  // images when the benchmark starts; the loop times the inner one. Building the table thus
  // allocates no frames.
  return [=] {
    const std::vector<std::uint8_t> mask(side * side, 1);
    int stateSize = 0, bufferSize = 0;
    // The sizes must be known before the two vectors are made, since the state and the work buffer
    // live in memory that this closure provides.
    getSize(kFrame, {side, side}, &stateSize, &bufferSize);
    std::vector<std::uint8_t> record(stateSize), buffer(bufferSize);
    auto* const state = reinterpret_cast<MorphTwoPassState*>(record.data());
    init(kFrame, mask.data(), {side, side}, state, buffer.data());
    // `state` points into the heap block of `record`. Moving the vector hands that block to the
    // closure, so the pointer stays valid; a copy would leave it pointing at memory freed when the
    // set-up returns. `buffer` may be copied, because its address is taken inside the call.
    return [=, record = std::move(record), source = Pixels<T>(), result = Pixels<T>()]() mutable {
      // Steps count bytes, not pixels: a row of 1920 takes 3840 bytes for 16-bit elements and 7680
      // for floats.
      constexpr int kStep = kFrame.width * sizeof(T);
      operation(source.data(), kStep, result.data(), kStep, kFrame, BorderReplicate, 0, state, buffer.data());
    };
  };
}
// Opening, top-hat and gradient share one signature, so the type of the opening stands for them
// all, and one pair of size and init functions serves the three.
static auto Compound8u(int side, decltype(&ryxiMorphOpenBorder_8u_C1R) operation) {
  return Compound(side, ryxiMorphAdvGetSize_8u_C1R, ryxiMorphAdvInit_8u_C1R, operation);
}

// Dilation of an image of bits by a full square.
static auto DilateBits(int side) {
  return [=] {
    // Eight pixels share a byte, so a row takes 1920 / 8 = 240 bytes; the width has to be a
    // multiple of 8. The mask below still spends a whole byte on each element.
    constexpr int kStep = kFrame.width / 8;
    const std::vector<std::uint8_t> mask(side * side, 1);
    int specSize = 0, bufferSize = 0;
    ryxiMorphologyBorderGetSize_1u_C1R(kFrame, {side, side}, &specSize, &bufferSize);
    std::vector<std::uint8_t> record(specSize), buffer(bufferSize);
    ryxiMorphologyBorderInit_1u_C1R(kFrame, mask.data(), {side, side},
                                    reinterpret_cast<MorphBinaryState*>(record.data()), buffer.data());
    // The closure holds its own copies of `record` and `buffer`, and the call takes their
    // addresses anew, since the locals are gone by then. The images have one byte per pixel, of
    // which the bits fill an eighth.
    return [=, source = Pixels<std::uint8_t>(), result = Pixels<std::uint8_t>()]() mutable {
      ryxiDilateBorder_1u_C1R(source.data(), kStep, 0, result.data(), kStep, 0, kFrame, BorderReplicate, 0,
                              reinterpret_cast<const MorphBinaryState*>(record.data()), buffer.data());
    };
  };
}

// Dilation with weights that fall off from the middle.
template <class T, class Number>
static auto GrayDilate(int side, Status(RYXCV_CALL* getSize)(ImageSize, const Number*, ImageSize, int*),
                       Status(RYXCV_CALL* init)(MorphGrayState*, ImageSize, const Number*, ImageSize, ImagePoint),
                       Status(RYXCV_CALL* dilate)(const T*, int, T*, int, ImageSize, BorderType,
                                                  const MorphGrayState*)) {
  return [=] {
    std::vector<Number> weights;
    // `side` must be odd. Division truncates toward zero, so 3 gives -1 … 1, three values, but 4
    // would give -2 … 2, five values, and the weights would no longer match the size passed on.
    // For 3 the rows are -2 -1 -2, -1 0 -1 and -2 -1 -2.
    for (int y = -side / 2; y <= side / 2; ++y)
      for (int x = -side / 2; x <= side / 2; ++x) weights.push_back(static_cast<Number>(-x * x - y * y));
    int size = 0;
    getSize(kFrame, weights.data(), {side, side}, &size);
    std::vector<std::uint8_t> record(size);
    auto* const state = reinterpret_cast<MorphGrayState*>(record.data());
    // The last argument is the anchor, {1, 1} for a side of 3 and {2, 2} for 5: the element whose
    // weight is 0.
    init(state, kFrame, weights.data(), {side, side}, {side / 2, side / 2});
    // As in `Compound`, the move keeps `state` valid. These functions take no work buffer.
    return [=, record = std::move(record), source = Pixels<T>(), result = Pixels<T>()]() mutable {
      constexpr int kStep = kFrame.width * sizeof(T);
      dilate(source.data(), kStep, result.data(), kStep, kFrame, BorderReplicate, state);
    };
  };
}
static auto GrayDilate8u(int side) {
  return GrayDilate(side, ryxiMorphGrayGetSize_8u_C1R, ryxiMorphGrayInit_8u_C1R, ryxiGrayDilateBorder_8u_C1R);
}
static auto GrayDilate32f(int side) {
  return GrayDilate(side, ryxiMorphGrayGetSize_32f_C1R, ryxiMorphGrayInit_32f_C1R, ryxiGrayDilateBorder_32f_C1R);
}

// The array exists for its constructors: building an element registers its benchmark before `main`
// runs. Entries that differ in the side alone show what a larger mask costs.
static const Workload kWorkloads[] = {
    {"open_8u_rect3", Compound8u(3, ryxiMorphOpenBorder_8u_C1R)},
    {"open_8u_rect9", Compound8u(9, ryxiMorphOpenBorder_8u_C1R)},
    {"tophat_8u_rect3", Compound8u(3, ryxiMorphTophatBorder_8u_C1R)},
    {"gradient_8u_rect3", Compound8u(3, ryxiMorphGradientBorder_8u_C1R)},
    {"open_16u_rect3", Compound(3, ryxiMorphAdvGetSize_16u_C1R, ryxiMorphAdvInit_16u_C1R, ryxiMorphOpenBorder_16u_C1R)},
    {"open_32f_rect3", Compound(3, ryxiMorphAdvGetSize_32f_C1R, ryxiMorphAdvInit_32f_C1R, ryxiMorphOpenBorder_32f_C1R)},
    {"dilate_1u_rect3", DilateBits(3)},
    {"dilate_1u_rect9", DilateBits(9)},
    {"graydilate_8u_3x3", GrayDilate8u(3)},
    {"graydilate_8u_5x5", GrayDilate8u(5)},
    {"graydilate_32f_5x5", GrayDilate32f(5)},
};
