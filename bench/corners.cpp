// Corners and lines.
#include "ryxcv/corners.h"

#include "ryxcv/edges.h"
#include "ryxcv/lines.h"
#include "workload.h"

// Sets up a corner detector and a line detector so that only the detection itself is left to the
// returned lambda. Both follow the same order: ask for sizes, allocate, prepare, then hand the
// buffers to the lambda that owns them. For corners the preparation is a specification, built with
// the arguments that its size was asked for; for lines it is an edge image, computed once and then
// only searched.
static auto Fast9() {
  return [] {
    const int options = FastNCorners | FastNScore | FastNNonMaxSuppression;
    int specSize = 0, bufferSize = 0;
    ryxiFastNGetSize(kFrame, 3, 9, 0, options, DataType8u, 1, &specSize);
    std::vector<std::uint8_t> spec(specSize);
    ryxiFastNInit(kFrame, 3, 9, 0, options, 20, DataType8u, 1, spec.data());
    ryxiFastNGetBufferSize(spec.data(), kFrame, &bufferSize);
    return [spec = std::move(spec), buffer = std::vector<std::uint8_t>(bufferSize), image = Texture(),
            corners = Pixels<std::uint8_t>(), scores = Pixels<std::uint8_t>()]() mutable {
      int count;
      ryxiFastN_8u_C1R(image.data(), kFrame.width, corners.data(), kFrame.width, scores.data(), kFrame.width, &count,
                       {0, 0}, kFrame, spec.data(), buffer.data());
    };
  };
}

// Lines among the edges of a picture: those with more votes than the threshold.
static auto HoughLines(std::vector<std::uint8_t>(picture)(), int threshold, int capacity) {
  return [=] {
    // Lines are told apart by 1 pixel in distance and one degree in angle, pi / 180 in radians.
    const PolarPoint delta = {1, 3.14159f / 180};
    int bufferSize = 0;
    ryxiHoughLineGetSize_8u_C1R(kFrame, delta, capacity, &bufferSize);
    // The Hough buffer must be allocated here, before bufferSize is overwritten with the size that
    // Canny needs.
    std::vector<std::uint8_t> edges = picture(), buffer(bufferSize);
    ryxiCannyBorderGetSize(kFrame, DerivFilterSobel, MaskSize3x3, DataType8u, &bufferSize);
    std::vector<std::uint8_t> cannyBuffer(bufferSize);
    // Works in place: the picture is replaced by its edges, which are all that the line search
    // reads.
    ryxiCannyBorder_8u_C1R(edges.data(), kFrame.width, edges.data(), kFrame.width, kFrame, DerivFilterSobel,
                           MaskSize3x3, BorderReplicate, 0, 120, 240, NormFlagL2, cannyBuffer.data());
    return [=, lines = std::vector<PolarPoint>(capacity)]() mutable {
      int count;
      ryxiHoughLine_8u32f_C1R(edges.data(), kFrame.width, kFrame, delta, threshold, lines.data(), capacity, &count,
                              buffer.data());
    };
  };
}

// The meadow has a low threshold of 50 and room for 50000 lines, against 400 and 100 for the
// texture, so it also exercises the handling of many results.
static const Workload kWorkloads[] = {{"fast9_8u", Fast9()},
                                      {"hough_8u", HoughLines(Texture, 400, 100)},
                                      {"hough_8u_meadow", HoughLines(Meadow, 50, 50000)}};
