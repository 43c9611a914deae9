/*
 * Marks corners and straight edge pieces on canvases made from the gray picture. Both searches ask
 * the library for sizes, allocate byte vectors, set up a spec in one of them and then run.
 * Segments has a step more, as its line search works on a Canny edge picture rather than on the
 * gray one.
 */
#include "page.h"

static const std::uint8_t kMark[] = {255, 60, 0};

std::vector<FastNCornerRecord> FindCorners(const Picture& gray) {
  // The size query and the init must get the same options, since the spec is allocated for what
  // the query was told. Scores are requested because the conversion to a list reads them.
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
  // Without corners the list is empty and has no storage to pass on, so the conversion is skipped.
  if (count > 0)
    Must(ryxiFastN2DToVec_8u(corners.pixels.data(), corners.step(), scores.pixels.data(), scores.step(), list.data(),
                             gray.size, count, &count, spec.data()));
  return list;
}

// The straight pieces among the edges of the picture.
static Picture Segments(const Picture& gray) {
  Picture edges(gray.size, 1);
  int specSize, bufferSize, count;
  Must(ryxiCannyBorderGetSize(gray.size, DerivFilterSobel, MaskSize5x5, DataType8u, &bufferSize));
  std::vector<std::uint8_t> buffer(bufferSize);
  // The thresholds are about 12 times those that suit a 3x3 mask, because a 5x5 Sobel mask answers
  // a step of 1 with 48 instead of 4.
  Must(ryxiCannyBorder_8u_C1R(gray.pixels.data(), gray.step(), edges.pixels.data(), edges.step(), gray.size,
                              DerivFilterSobel, MaskSize5x5, BorderReplicate, 0, 700, 1800, NormFlagL2, buffer.data()));
  // Lines are sought in steps of one pixel in distance and one degree in angle.
  const PolarPoint delta = {1, 3.14159f / 180};
  Must(ryxiHoughProbLineGetSize_8u_C1R(gray.size, delta, &specSize, &bufferSize));
  std::vector<std::uint8_t> record(specSize);
  // The edges are finished, so the buffer can be reused and its contents lost.
  buffer.resize(bufferSize);
  auto* const spec = reinterpret_cast<HoughProbSpec*>(record.data());
  Must(ryxiHoughProbLineInit_8u32f_C1R(gray.size, delta, 0, spec));
  // The length grows with the picture: a height of 320 gives 20.
  const int length = gray.size.height / 16;
  ImagePoint ends[2 * 200];
  const Status status = ryxiHoughProbLine_8u32f_C1R(edges.pixels.data(), edges.step(), gray.size, length, length, 8,
                                                    ends, 200, &count, buffer.data(), spec);
  // Running out of room for lines is acceptable here, as those found are still drawn. Other
  // results go through Must.
  if (status != WarnLinesTruncated) Must(status);

  Picture canvas = Canvas(gray);
  for (int i = 0; i < count; ++i) Line(canvas, ends[2 * i], ends[2 * i + 1], kMark);
  return canvas;
}

void ShowCornersAndLines(const Picture& colour, Page& page) {
  const Picture gray = Gray(colour);
  Picture canvas = Canvas(gray);
  for (const FastNCornerRecord& corner : FindCorners(gray)) Dot(canvas, {corner.x, corner.y}, kMark);
  page.Add("Corners", "ryxiFastN_8u_C1R", canvas);
  page.Add("Straight lines among the edges", "ryxiHoughProbLine_8u32f_C1R", Segments(gray));
}
