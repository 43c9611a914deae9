// The derivative, gradient and box filters.
#include "features/derivative/derivative.h"

#include "features/box/box_filter.h"
#include "features/derivative/gradient.h"
#include "workload.h"

using namespace ryxcv;

// Src and Dst are deduced from the filter pointer, so a table entry names just the mask and the
// filter. The buffer size is asked for with the same frame and mask that the filter gets later;
// the two must stay in step.
template <class Src, class Dst>
static auto Derivative(MaskSize mask, DerivativeFilter<Src, Dst>* filter) {
  return [=] {
    int size = 0;
    // Tells the types apart by size alone: one byte means 8u to 16s, anything else counts as 32f
    // to 32f. Another source type, such as a 16-bit one, would need its own case here and in
    // Gradient.
    const DataType srcType = sizeof(Src) == 1 ? DataType8u : DataType32f;
    const DataType dstType = sizeof(Src) == 1 ? DataType16s : DataType32f;
    DerivFilterGetBufferSize(kFrame.width, kFrame.height, mask, srcType, dstType, 1, &size);
    // The buffer is allocated during set-up, so that the calls themselves spend no time on
    // allocation.
    return [=, source = Pixels<Src>(), result = Pixels<Dst>(), buffer = std::vector<std::uint8_t>(size)]() mutable {
      filter(source.data(), kFrame.width * sizeof(Src), result.data(), kFrame.width * sizeof(Dst), kFrame.width,
             kFrame.height, mask, BorderReplicate, 0, buffer.data());
    };
  };
}

// Both derivatives, without magnitude and angle.
template <class Src, class Dst>
static auto Gradient(MaskSize mask, GradientFilter<Src, Dst>* filter) {
  return [=] {
    int size = 0;
    GradientGetBufferSize(kFrame.width, kFrame.height, mask, sizeof(Src) == 1 ? DataType8u : DataType32f, 1, &size);
    return [=, source = Pixels<Src>(), gx = Pixels<Dst>(), gy = Pixels<Dst>(),
            buffer = std::vector<std::uint8_t>(size)]() mutable {
      const int step = kFrame.width * sizeof(Dst);
      // Null pointers with step 0 stand for the magnitude and angle that are not wanted; gx and gy
      // share one step because both hold Dst.
      filter(source.data(), kFrame.width * sizeof(Src), gx.data(), step, gy.data(), step, nullptr, 0, nullptr, 0,
             kFrame.width, kFrame.height, mask, NormFlagL2, BorderReplicate, 0, buffer.data());
    };
  };
}

// Takes the side as a run-time number and uses it for both width and height, in the size query as
// in the filter.
static auto Box(int side) {
  return [=] {
    int size = 0;
    BoxFilterBorderGetBufferSize(kFrame.width, kFrame.height, side, side, DataType32f, 1, &size);
    return [=, source = Pixels<float>(), result = Pixels<float>(), buffer = std::vector<std::uint8_t>(size)]() mutable {
      const int step = kFrame.width * sizeof(float);
      BoxFilterBorder_32f(source.data(), step, result.data(), step, kFrame.width, kFrame.height, side, side,
                          BorderReplicate, nullptr, buffer.data());
    };
  };
}

// The boxes of 3, 7 and 15 cover 9, 49 and 225 pixels, which shows whether the time grows with the
// area, with the side or not at all.
static const Workload kWorkloads[] = {
    {"scharr_8u16s_3x3", Derivative(MaskSize3x3, DerivScharrVertBorder_8u16s)},
    {"scharr_32f_3x3", Derivative(MaskSize3x3, DerivScharrVertBorder_32f)},
    {"sobel_8u16s_5x5", Derivative(MaskSize5x5, DerivSobelVertBorder_8u16s)},
    {"sobel_32f_5x5", Derivative(MaskSize5x5, DerivSobelVertBorder_32f)},
    {"gradient_8u16s_3x3", Gradient(MaskSize3x3, GradientSobel_8u16s)},
    {"gradient_8u16s_5x5", Gradient(MaskSize5x5, GradientSobel_8u16s)},
    {"gradient_32f_3x3", Gradient(MaskSize3x3, GradientSobel_32f)},
    {"box_32f_3x3", Box(3)},
    {"box_32f_7x7", Box(7)},
    {"box_32f_15x15", Box(15)},
};
