// The filters with fixed masks.
#include "ryxcv/filter_fixed.h"
#include "workload.h"

// Runs lowpass, Laplacian and cross derivative filters with masks of 3x3 and 5x5. Filter does the
// work for all of them: it takes a size query and a filter with matching signatures, allocates the
// buffer during set-up and returns a lambda that owns it with the images. The small functions
// below bind each query to its filter, which leaves just the mask for the table.
template <class Src, class Dst>
static auto Filter(MaskSize mask, Status(RYXCV_CALL* getBufferSize)(ImageSize, MaskSize, int*),
                   Status(RYXCV_CALL* filter)(const Src*, int, Dst*, int, ImageSize, MaskSize, BorderType, Src,
                                              std::uint8_t*)) {
  return [=] {
    int size = 0;
    // The mask given here must be the one passed to the filter, since the buffer is sized for it.
    getBufferSize(kFrame, mask, &size);
    return [=, source = Pixels<Src>(), result = Pixels<Dst>(), buffer = std::vector<std::uint8_t>(size)]() mutable {
      // Steps are in bytes and differ where the types do: from 8u to 16s, the result's step is
      // twice the source's. The 0 is the border value, which a replicated border does not use.
      filter(source.data(), kFrame.width * sizeof(Src), result.data(), kFrame.width * sizeof(Dst), kFrame, mask,
             BorderReplicate, 0, buffer.data());
    };
  };
}

// Keeps the query and the filter of one type together. The compiler would accept another type's
// query here, since the signatures of the queries do not show it.
static auto Lowpass8u(MaskSize mask) {
  return Filter(mask, ryxiFilterLowpassGetBufferSize_8u_C1R, ryxiFilterLowpassBorder_8u_C1R);
}
static auto Lowpass32f(MaskSize mask) {
  return Filter(mask, ryxiFilterLowpassGetBufferSize_32f_C1R, ryxiFilterLowpassBorder_32f_C1R);
}
static auto Laplacian8u16s(MaskSize mask) {
  return Filter(mask, ryxiFilterLaplacianGetBufferSize_8u16s_C1R, ryxiFilterLaplacianBorder_8u16s_C1R);
}
static auto Laplacian32f(MaskSize mask) {
  return Filter(mask, ryxiFilterLaplacianGetBufferSize_32f_C1R, ryxiFilterLaplacianBorder_32f_C1R);
}
static auto SobelCross8u16s(MaskSize mask) {
  return Filter(mask, ryxiFilterSobelCrossGetBufferSize_8u16s_C1R, ryxiFilterSobelCrossBorder_8u16s_C1R);
}
static auto SobelCross32f(MaskSize mask) {
  return Filter(mask, ryxiFilterSobelCrossGetBufferSize_32f_C1R, ryxiFilterSobelCrossBorder_32f_C1R);
}

static const Workload kWorkloads[] = {
    {"lowpass_8u_3x3", Lowpass8u(MaskSize3x3)},
    {"lowpass_8u_5x5", Lowpass8u(MaskSize5x5)},
    {"lowpass_32f_3x3", Lowpass32f(MaskSize3x3)},
    {"lowpass_32f_5x5", Lowpass32f(MaskSize5x5)},
    {"laplacian_8u16s_3x3", Laplacian8u16s(MaskSize3x3)},
    {"laplacian_8u16s_5x5", Laplacian8u16s(MaskSize5x5)},
    {"laplacian_32f_3x3", Laplacian32f(MaskSize3x3)},
    {"laplacian_32f_5x5", Laplacian32f(MaskSize5x5)},
    {"sobelcross_8u16s_3x3", SobelCross8u16s(MaskSize3x3)},
    {"sobelcross_8u16s_5x5", SobelCross8u16s(MaskSize5x5)},
    {"sobelcross_32f_3x3", SobelCross32f(MaskSize3x3)},
    {"sobelcross_32f_5x5", SobelCross32f(MaskSize5x5)},
};
