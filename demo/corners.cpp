#include <algorithm>
#include <cmath>

#include "page.h"

// The gray picture in three channels, to draw on.
static Picture Canvas(const Picture& gray) {
  Picture canvas(gray.size, 3);
  for (std::size_t i = 0; i < canvas.pixels.size(); ++i) canvas.pixels[i] = gray.pixels[i / 3];
  return canvas;
}

static void Dot(Picture& canvas, int x, int y, int radius, const std::uint8_t (&colour)[3]) {
  for (int v = std::max(y - radius, 0); v <= std::min(y + radius, canvas.size.height - 1); ++v)
    for (int u = std::max(x - radius, 0); u <= std::min(x + radius, canvas.size.width - 1); ++u)
      std::copy_n(colour, 3, &canvas.pixels[(std::size_t(v) * canvas.size.width + u) * 3]);
}

static Picture Corners(const Picture& gray) {
  const int options = FastNCorners | FastNScore | FastNNonMaxSuppression;
  int specSize, bufferSize, count;
  Must(ryxiFastNGetSize(gray.size, 3, 9, 0, options, DataType8u, 1, &specSize));
  std::vector<std::uint8_t> spec(specSize);
  Must(ryxiFastNInit(gray.size, 3, 9, 0, options, 20, DataType8u, 1, spec.data()));
  Must(ryxiFastNGetBufferSize(spec.data(), gray.size, &bufferSize));
  std::vector<std::uint8_t> buffer(bufferSize);
  Picture corners(gray.size, 1), scores(gray.size, 1);
  Must(ryxiFastN_8u_C1R(gray.pixels.data(), gray.step(), corners.pixels.data(), corners.step(), scores.pixels.data(),
                        scores.step(), &count, {0, 0}, gray.size, spec.data(), buffer.data()));
  std::vector<FastNCornerRecord> list(count);
  if (count > 0)
    Must(ryxiFastN2DToVec_8u(corners.pixels.data(), corners.step(), scores.pixels.data(), scores.step(), list.data(),
                             gray.size, count, &count, spec.data()));
  Picture canvas = Canvas(gray);
  for (const FastNCornerRecord& corner : list) Dot(canvas, corner.x, corner.y, 1, {255, 60, 0});
  return canvas;
}

// The strongest lines through the edges of the picture.
static Picture Lines(const Picture& gray) {
  Picture edges(gray.size, 1);
  int bufferSize, count;
  Must(ryxiCannyBorderGetSize(gray.size, DerivFilterSobel, MaskSize3x3, DataType8u, &bufferSize));
  std::vector<std::uint8_t> buffer(bufferSize);
  Must(ryxiCannyBorder_8u_C1R(gray.pixels.data(), gray.step(), edges.pixels.data(), edges.step(), gray.size,
                              DerivFilterSobel, MaskSize3x3, BorderReplicate, 0, 120, 240, NormFlagL2, buffer.data()));
  const PolarPoint delta = {1, 3.14159f / 180};
  PolarPoint lines[10];
  Must(ryxiHoughLineGetSize_8u_C1R(gray.size, delta, 10, &bufferSize));
  buffer.resize(bufferSize);
  const Status status = ryxiHoughLine_8u32f_C1R(edges.pixels.data(), edges.step(), gray.size, delta,
                                                gray.size.height / 8, lines, 10, &count, buffer.data());
  if (status != WarnLinesTruncated) Must(status);

  Picture canvas = Canvas(gray);
  for (int i = 0; i < count; ++i) {
    const float across = std::cos(lines[i].theta), down = std::sin(lines[i].theta), rho = lines[i].rho;
    const int reach = gray.size.width + gray.size.height;
    for (int along = -reach; along <= reach; ++along)
      Dot(canvas, static_cast<int>(std::lround(rho * across - along * down)),
          static_cast<int>(std::lround(rho * down + along * across)), 0, {255, 60, 0});
  }
  return canvas;
}

void ShowCornersAndLines(const Picture& colour, Page& page) {
  page.Heading("Corners and lines");
  const Picture gray = Gray(colour);
  page.Add("Corners", "ryxiFastN_8u_C1R", Corners(gray));
  page.Add("The strongest lines among the edges", "ryxiHoughLine_8u32f_C1R", Lines(gray));
}
