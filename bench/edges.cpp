// Edges, and the corner measures that come from the same derivatives.
#include "ryxcv/edges.h"

#include "ryxcv/corners.h"
#include "workload.h"

// Runs Canny and two corner measures on whole frames. Each set-up asks for the size of the working
// buffer, then returns a lambda that owns the picture, the result and that buffer. The kernel and
// window sizes in the query must match those in the call, or the buffer would not fit the work.
// Sources are never written, so each call repeats the same task.
static auto Canny(std::vector<std::uint8_t>(picture)()) {
  return [=] {
    int size = 0;
    ryxiCannyBorderGetSize(kFrame, DerivFilterSobel, MaskSize3x3, DataType8u, &size);
    return [source = picture(), result = Pixels<std::uint8_t>(), buffer = std::vector<std::uint8_t>(size)]() mutable {
      // Gradients above 90 start an edge, and those between 40 and 90 count only where they
      // connect to one.
      ryxiCannyBorder_8u_C1R(source.data(), kFrame.width, result.data(), kFrame.width, kFrame, DerivFilterSobel,
                             MaskSize3x3, BorderReplicate, 0, 40, 90, NormFlagL2, buffer.data());
    };
  };
}
static const Workload kCanny[] = {{"canny_8u", Canny(Texture)}, {"canny_8u_meadow", Canny(Meadow)}};

static const Workload kHarris("harris_8u", [] {
  int size = 0;
  ryxiHarrisCornerGetBufferSize(kFrame, MaskSize3x3, 3, DataType8u, 1, &size);
  return [source = Texture(), result = Pixels<float>(), buffer = std::vector<std::uint8_t>(size)]() mutable {
    // 0.04 is the k of the Harris measure, det - k * trace^2. Before scaling, eigenvalues 10 and
    // 10 give 100 - 16 = 84, a corner, while 10 and 0 give -4, an edge.
    ryxiHarrisCorner_8u32f_C1R(source.data(), kFrame.width, result.data(), kFrame.width * sizeof(float), kFrame,
                               DerivFilterSobel, MaskSize3x3, 3, 0.04f, 1, BorderReplicate, 0, buffer.data());
  };
});

static const Workload kMinEigen("mineigen_8u", [] {
  int size = 0;
  ryxiMinEigenValGetBufferSize_8u32f_C1R(kFrame, 3, 3, &size);
  return [source = Texture(), result = Pixels<float>(), buffer = std::vector<std::uint8_t>(size)]() mutable {
    ryxiMinEigenVal_8u32f_C1R(source.data(), kFrame.width, result.data(), kFrame.width * sizeof(float), kFrame,
                              EigenKernelSobel, 3, 3, buffer.data());
  };
});
