// Dilation and erosion by rectangles and discs. A mask is given by the widths of its rows, each in the middle.
#include "ryxcv/morphology.h"

#include <cstdlib>

#include "workload.h"

// Times dilation and erosion with a square mask built from a list of row widths. The set-up draws
// the mask, asks for the sizes of specification and buffer, and initializes both; the inner
// closure then runs the operation on one frame. `rows` refers to a temporary in the table, but the
// capture copies the vector itself, so it is still there when the benchmark starts.
template <class T, class GetSize, class Init, class Operation>
static auto Morph(const std::vector<int>& rows, GetSize getSize, Init init, Operation operation) {
  return [=] {
    const int side = static_cast<int>(rows.size());
    std::vector<std::uint8_t> mask;
    for (const int width : rows)
      for (int x = 0; x < side; ++x) mask.push_back(std::abs(2 * x - (side - 1)) < width);
    int specSize = 0, bufferSize = 0;
    getSize(kFrame, {side, side}, &specSize, &bufferSize);
    std::vector<std::uint8_t> record(specSize), buffer(bufferSize);
    init(kFrame, mask.data(), {side, side}, reinterpret_cast<MorphologyBorderSpec*>(record.data()), buffer.data());
    // `record` is copied, so its address is taken again inside the call.
    return [=, source = Pixels<T>(), result = Pixels<T>()]() mutable {
      const int step = kFrame.width * sizeof(T);
      operation(source.data(), step, result.data(), step, kFrame, BorderReplicate, 0,
                reinterpret_cast<MorphologyBorderSpec*>(record.data()), buffer.data());
    };
  };
}

static auto Dilate8u(const std::vector<int>& rows) {
  return Morph<std::uint8_t>(rows, ryxiMorphologyBorderGetSize_8u_C1R, ryxiMorphologyBorderInit_8u_C1R,
                             ryxiDilateBorder_8u_C1R);
}
static auto Erode32f(const std::vector<int>& rows) {
  return Morph<float>(rows, ryxiMorphologyBorderGetSize_32f_C1R, ryxiMorphologyBorderInit_32f_C1R,
                      ryxiErodeBorder_32f_C1R);
}

// `std::vector(9, 9)` needs its parentheses: it means nine rows of width 9, while braces would
// mean two rows. The discs cover 17 of 25 and 57 of 81 elements.
static const Workload kWorkloads[] = {
    {"dilate_8u_rect3", Dilate8u({3, 3, 3})},          {"dilate_8u_rect9", Dilate8u(std::vector(9, 9))},
    {"dilate_8u_ellipse5", Dilate8u({1, 5, 5, 5, 1})}, {"dilate_8u_ellipse9", Dilate8u({1, 7, 7, 9, 9, 9, 7, 7, 1})},
    {"erode_32f_rect9", Erode32f(std::vector(9, 9))},
};
