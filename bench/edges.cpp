// Edges, and the corner measures that come from the same derivatives.
#include "ryxcv/edges.h"

#include "workload.h"

static const Workload kCanny("canny_8u", [] {
  int size = 0;
  ryxiCannyBorderGetSize(kFrame, DerivFilterSobel, MaskSize3x3, DataType8u, &size);
  return [source = Texture(), result = Pixels<std::uint8_t>(), buffer = std::vector<std::uint8_t>(size)]() mutable {
    ryxiCannyBorder_8u_C1R(source.data(), kFrame.width, result.data(), kFrame.width, kFrame, DerivFilterSobel,
                           MaskSize3x3, BorderReplicate, 0, 40, 90, NormFlagL2, buffer.data());
  };
});
