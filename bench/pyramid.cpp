// Pyramids: halving and doubling, and other rates.
#include "ryxcv/pyramid.h"

#include "workload.h"

// Times one step of an image pyramid, down at a given rate or up by two, with a kernel of the
// caller's choice. `Down` and `Up` both ask for the memory size, let the library build a state in
// that memory, and move the memory into the timed closure, which keeps the state's pointer valid.
// The macros `DOWN` and `UP` supply the three matching library functions for one pixel format.
template <class T, class Tap, class State>
static auto Down(int channels, float rate, std::vector<Tap> kernel,
                 Status(RYXCV_CALL* getSize)(ImageSize, float, int, int*, int*),
                 Status(RYXCV_CALL* init)(State**, ImageSize, float, const Tap*, int, int, std::uint8_t*,
                                          std::uint8_t*),
                 Status(RYXCV_CALL* layerDown)(const T*, int, ImageSize, T*, int, ImageSize, State*)) {
  return [=] {
    const int taps = static_cast<int>(kernel.size());
    int stateSize = 0, bufferSize = 0;
    getSize(kFrame, rate, taps, &stateSize, &bufferSize);
    std::vector<std::uint8_t> memory(stateSize), buffer(bufferSize);
    State* state = nullptr;
    init(&state, kFrame, rate, kernel.data(), taps, 2, memory.data(), buffer.data());
    ImageSize size;
    // The library decides the size of the smaller image. `result` is as large as the source, which
    // is enough for rates above 1, and its rows are packed at the smaller width.
    ryxiGetPyramidDownROI(kFrame, &size, rate);
    return [=, memory = std::move(memory), source = Pixels<T>(channels), result = Pixels<T>(channels)]() mutable {
      // Bytes per pixel with its channels: 3 for three channels of 8 bits, which makes a source
      // row 5760 bytes.
      const int pixel = channels * sizeof(T);
      layerDown(source.data(), kFrame.width * pixel, kFrame, result.data(), size.width * pixel, size, state);
    };
  };
}
template <class T, class Tap, class State>
static auto Up(std::vector<Tap> kernel, Status(RYXCV_CALL* getSize)(ImageSize, float, int, int*),
               Status(RYXCV_CALL* init)(State**, ImageSize, float, const Tap*, int, int, std::uint8_t*),
               Status(RYXCV_CALL* layerUp)(const T*, int, ImageSize, T*, int, ImageSize, State*)) {
  return [=] {
    // The state for going up is made for the larger image, 3840x2160, whereas `Down` passes the
    // size of its source.
    const ImageSize size = {2 * kFrame.width, 2 * kFrame.height};
    const int taps = static_cast<int>(kernel.size());
    int stateSize = 0;
    getSize(size, 2, taps, &stateSize);
    std::vector<std::uint8_t> memory(stateSize);
    State* state = nullptr;
    init(&state, size, 2, kernel.data(), taps, 2, memory.data());
    // The 4 is not a number of channels here: it makes room for four times the elements, as both
    // sides double. Time is still reported per pixel of the source.
    return [=, memory = std::move(memory), source = Pixels<T>(), result = Pixels<T>(4)]() mutable {
      layerUp(source.data(), kFrame.width * sizeof(T), kFrame, result.data(), size.width * sizeof(T), size, state);
    };
  };
}
// Expands to three arguments in the order that `Down` expects: size, initialization, operation.
#define DOWN(form) ryxiPyramidLayerDownGetSize_##form, ryxiPyramidLayerDownInit_##form, ryxiPyramidLayerDown_##form
#define UP(form) ryxiPyramidLayerUpGetSize_##form, ryxiPyramidLayerUpInit_##form, ryxiPyramidLayerUp_##form

// Must stand above the table. Objects of one file are initialized from top to bottom, and the
// table copies these taps while it is being built.
static const std::vector<std::int16_t> kBinomial = {1, 4, 6, 4, 1};
static const std::vector<float> kBinomial32f = {1, 4, 6, 4, 1};

// The type of the taps has to match the functions: 16-bit integers for the 8-bit and 16-bit
// images, floats for float images.
static const Workload kWorkloads[] = {
    {"pyrdown_8u", Down(1, 2, kBinomial, DOWN(8u_C1R))},
    {"pyrdown_8u_C3", Down(3, 2, kBinomial, DOWN(8u_C3R))},
    {"pyrdown_8u_rate1.5", Down(1, 1.5f, kBinomial, DOWN(8u_C1R))},
    {"pyrdown_16u", Down(1, 2, kBinomial, DOWN(16u_C1R))},
    {"pyrdown_32f", Down(1, 2, kBinomial32f, DOWN(32f_C1R))},
    {"pyrup_8u", Up(kBinomial, UP(8u_C1R))},
    {"pyrup_16u", Up(kBinomial, UP(16u_C1R))},
    {"pyrup_16u_7taps", Up(std::vector<std::int16_t>{1, 6, 15, 20, 15, 6, 1}, UP(16u_C1R))},
    {"pyrup_32f", Up(kBinomial32f, UP(32f_C1R))},
};
