// The exact distance. First each pixel learns how far the next zero pixel in its own column is. Then, in each row,
// pixel x looks for the column q with the smallest (x - q)² + distance(q)²:
//
//   in the columns   3 2 1 0 1 2 -     squared and spread   5 2 1 0 1 2 5
//
// These sums are parabolas over x. Those that are smallest anywhere, and where, follow from the lower hull of the
// points (q, q² + distance(q)²), which whole numbers in doubles decide exactly.
#include <algorithm>
#include <bit>
#include <cmath>
#include <cstddef>
#include <cstdint>

#include "core/check.h"
#include "core/memory.h"
#include "core/plane.h"
#include "core/scratch.h"
#include "distance/distances.h"
#include "ryxcv/distance.h"

namespace ryxcv {
namespace {

// Callers may have stored this number, so it is kept, although less is needed.
ByteCount BufferSize(ImageSize size) {
  const ByteCount longest = std::max(size.width, size.height);
  return RoundUp(longest, 4) * 52 + ByteCount(size.height) * 12 + 84;
}

// A point of the hull: (column, height).
struct Vertex {
  double height;
  std::int32_t column;
};

// Stands for the distance in a column without zero pixels. Its square is larger than that of any other distance.
constexpr std::int32_t kNoZero = 1 << 30;

// The scratch memory of a row.
struct RowAreas {
  std::int32_t* above;    // how far the next zero pixel above is
  std::int32_t* nearest;  // … in the column, with an element more before it and four behind it
  std::int32_t* columns;  // those that are nearest to more than their own pixel
  Vertex* hull;
  float* squares;  // the smallest parabola at each pixel, with four elements more
};

// One step further from a zero pixel than the neighbour.
std::int32_t Next(std::uint8_t pixel, std::int32_t neighbour) {
  return pixel == 0 ? 0 : std::min(neighbour + 1, kNoZero);
}

float Square(std::int32_t x) { return static_cast<float>(x) * static_cast<float>(x); }

// Lists the columns that can be nearest to other pixels than their own: those with a neighbour that is farther by more
// than the step to it. Returns their number.
int FindColumns(const RowAreas& row, int width) {
  int count = 0;
  const auto four = [&](int x) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(row.nearest + x)); };
  for (int x = 0; x < width; x += 4) {
    const __m128i isFarther =
        _mm_cmpgt_epi32(_mm_max_epi32(four(x - 1), four(x + 1)), _mm_max_epi32(four(x), _mm_set1_epi32(1)));
    for (int found = _mm_movemask_ps(_mm_castsi128_ps(isFarther)); found != 0; found &= found - 1)
      row.columns[count++] = x + __builtin_ctz(found);
  }
  return count;
}

int BuildHull(const RowAreas& row, int columns) {
  int count = 0;
  for (int i = 0; i < columns; ++i) {
    const double q = row.columns[i], distance = row.nearest[row.columns[i]], height = q * q + distance * distance;
    const auto isAbove = [&](const Vertex& a, const Vertex& b) {
      return (b.height - a.height) * (q - b.column) >= (height - b.height) * (b.column - a.column);
    };
    while (count > 1 && isAbove(row.hull[count - 2], row.hull[count - 1])) --count;
    row.hull[count++] = {height, row.columns[i]};
  }
  return count;
}

// The first pixel at which the parabola of `b` is smaller than that of `a`.
int Crossing(const Vertex& a, const Vertex& b, int width) {
  const double x = (b.height - a.height) / (2.0 * (b.column - a.column));
  return x < 0 ? 0 : static_cast<int>(std::min<double>(x + 1, width));
}

void FillSquares(const RowAreas& row, int vertices, int width) {
  if (vertices == 0) std::fill_n(row.squares, width, kFar<float>);
  int begin = 0;
  for (int i = 0; i < vertices; ++i) {
    const Vertex& vertex = row.hull[i];
    const int end = i + 1 == vertices ? width : Crossing(vertex, row.hull[i + 1], width);
    // Four at a time. What is too much is overwritten by the next parabola.
    const __m128 square = _mm_set1_ps(Square(row.nearest[vertex.column]));
    __m128 x = _mm_cvtepi32_ps(_mm_add_epi32(_mm_set1_epi32(begin - vertex.column), _mm_setr_epi32(0, 1, 2, 3)));
    for (int to = begin; to < end; to += 4, x += _mm_set1_ps(4)) _mm_storeu_ps(row.squares + to, x * x + square);
    begin = end;
  }
}

void Transform(const std::uint8_t* source, std::ptrdiff_t sourceStep, float* result, std::ptrdiff_t resultStep,
               ImageSize size, const RowAreas& row) {
  const int width = size.width;
  // Up the columns. The distances wait in the result, as the bits of floats.
  std::fill_n(row.above, width, kNoZero);
  for (std::ptrdiff_t y = size.height - 1; y >= 0; --y) {
    const std::uint8_t* const pixels = AddBytes(source, y * sourceStep);
    float* const distances = AddBytes(result, y * resultStep);
#pragma GCC ivdep
    for (int x = 0; x < width; ++x) distances[x] = std::bit_cast<float>(row.above[x] = Next(pixels[x], row.above[x]));
  }

  if (std::all_of(row.above, row.above + width, [](std::int32_t distance) { return distance == kNoZero; })) {
    for (std::ptrdiff_t y = 0; y < size.height; ++y)
      std::fill_n(AddBytes(result, y * resultStep), width, std::sqrt(kFar<float>));
    return;
  }

  std::fill_n(row.above, width, kNoZero);
  row.nearest[-1] = 0;
  for (std::ptrdiff_t y = 0; y < size.height; ++y) {
    const std::uint8_t* const pixels = AddBytes(source, y * sourceStep);
    float* const distances = AddBytes(result, y * resultStep);
#pragma GCC ivdep
    for (int x = 0; x < width; ++x) {
      row.above[x] = Next(pixels[x], row.above[x]);
      row.nearest[x] = std::min(row.above[x], std::bit_cast<std::int32_t>(distances[x]));
    }
    std::fill_n(row.nearest + width, 4, row.nearest[width - 1]);
    FillSquares(row, BuildHull(row, FindColumns(row, width)), width);
#pragma GCC ivdep
    for (int x = 0; x < width; ++x) distances[x] = std::sqrt(Least(Square(row.nearest[x]), row.squares[x]));
  }
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiTrueDistanceTransformGetBufferSize_8u32f_C1R(ImageSize roiSize, int* pBufferSize) {
  if (AnyNull(pBufferSize)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  return StoreSize(BufferSize(roiSize), pBufferSize);
}

Status RYXCV_CALL ryxiTrueDistanceTransform_8u32f_C1R(const std::uint8_t* pSrc, int srcStep, float* pDst, int dstStep,
                                                      ImageSize roiSize, std::uint8_t* pBuffer) {
  if (AnyNull(pBuffer)) return ErrNullPtr;
  if (const Status status = CheckPlanes(roiSize, Plane{pSrc, srcStep}, Plane{pDst, dstStep})) return status;
  if (!FitsInt(BufferSize(roiSize))) return ErrSizeTooLarge;

  Scratch scratch(pBuffer);
  const std::int64_t width = roiSize.width;
  const RowAreas row = {scratch.Take<std::int32_t>(width), scratch.Take<std::int32_t>(width + 5) + 1,
                        scratch.Take<std::int32_t>(width), scratch.Take<Vertex>(width), scratch.Take<float>(width + 4)};
  Transform(pSrc, srcStep, pDst, dstStep, roiSize, row);
  return StatusOk;
}
