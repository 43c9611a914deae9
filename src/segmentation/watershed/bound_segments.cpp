// Draws lines into images of labels. In reading order, a pixel becomes a border pixel where one of the neighbours
// before it has another label:
//
//   1 1 2 2      1 1 # 2
//   1 3 3 2      1 # 3 #      across sides
//
// A neighbour that has become a border pixel itself has no label any more.
#include <emmintrin.h>

#include <type_traits>

#include "core/check.h"
#include "core/memory.h"
#include "core/plane.h"
#include "ryxcv/segmentation.h"

namespace ryxcv {
namespace {

// One bit for each of 16 pixels, set where its neighbour has another label.
inline unsigned Differing(const std::uint8_t* labels, const std::uint8_t* neighbours, std::uint8_t border) {
  const __m128i label = _mm_loadu_si128(reinterpret_cast<const __m128i*>(labels));
  const __m128i neighbour = _mm_loadu_si128(reinterpret_cast<const __m128i*>(neighbours));
  const __m128i borders = _mm_cmpeq_epi8(neighbour, _mm_set1_epi8(static_cast<char>(border)));
  return _mm_movemask_epi8(_mm_or_si128(borders, _mm_cmpeq_epi8(neighbour, label))) ^ 0xFFFF;
}
inline unsigned Differing(const std::uint16_t* labels, const std::uint16_t* neighbours, std::uint16_t border) {
  const auto same = [=](int i) {
    const __m128i label = _mm_loadu_si128(reinterpret_cast<const __m128i*>(labels + i));
    const __m128i neighbour = _mm_loadu_si128(reinterpret_cast<const __m128i*>(neighbours + i));
    const __m128i borders = _mm_cmpeq_epi16(neighbour, _mm_set1_epi16(static_cast<short>(border)));
    return _mm_or_si128(borders, _mm_cmpeq_epi16(neighbour, label));
  };
  return _mm_movemask_epi8(_mm_packs_epi16(same(0), same(8))) ^ 0xFFFF;
}

// `above` is the finished row above, or null.
template <class Label>
void BoundRow(const Label* above, Label* labels, int width, Label border, bool diagonal) {
  const auto visit = [=](int x) {
    const auto differs = [=](const Label* row, int neighbour) {
      return row != nullptr && neighbour >= 0 && neighbour < width && row[neighbour] != border &&
             row[neighbour] != labels[x];
    };
    if (differs(labels, x - 1) || differs(above, x) || (diagonal && (differs(above, x - 1) || differs(above, x + 1))))
      labels[x] = border;
  };

  visit(0);
  int x = 1;
  for (; width - x > 16; x += 16) {
    unsigned borders = 0;
    if (above != nullptr) borders = Differing(labels + x, above + x, border);
    if (above != nullptr && diagonal)
      borders |= Differing(labels + x, above + x - 1, border) | Differing(labels + x, above + x + 1, border);
    // The left neighbours are settled one after another, since each may just have become a border pixel.
    for (unsigned left = Differing(labels + x, labels + x - 1, border); left != 0; left &= left - 1) {
      const unsigned pixel = left & -left;
      if ((borders & pixel >> 1) == 0) borders |= pixel;
    }
    for (; borders != 0; borders &= borders - 1) labels[x + __builtin_ctz(borders)] = border;
  }
  for (; x < width; ++x) visit(x);
}

template <class Label>
Status BoundSegments(Label* pMarker, int markerStep, ImageSize roiSize, Label borderVal, NormCode norm) {
  if (const Status status = CheckPlanes(roiSize, Plane{pMarker, markerStep})) return status;
  if (norm != NormCodeInf && norm != NormCodeL1) return ErrBadArg;
  const Label* above = nullptr;
  for (std::ptrdiff_t y = 0; y < roiSize.height; ++y) {
    Label* const row = AddBytes(pMarker, y * markerStep);
    BoundRow(above, row, roiSize.width, borderVal, norm == NormCodeInf);
    above = row;
  }
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiBoundSegments_8u_C1IR(std::uint8_t* pMarker, int markerStep, ImageSize roiSize,
                                            std::uint8_t borderVal, NormCode norm) {
  return BoundSegments(pMarker, markerStep, roiSize, borderVal, norm);
}
Status RYXCV_CALL ryxiBoundSegments_16u_C1IR(std::uint16_t* pMarker, int markerStep, ImageSize roiSize,
                                             std::uint16_t borderVal, NormCode norm) {
  return BoundSegments(pMarker, markerStep, roiSize, borderVal, norm);
}
