// Numbers the connected components of a marker image, in two passes over its runs of markers. The first pass finds for
// each run an earlier one of the same component, or only itself. The second writes labels:
//
//   markers     runs        earlier runs                     labels
//   # . # .     1 . 2 .     2 -> 1, since 3 touches both     1 . 1 .
//   # # # .     3 3 3 .     3 -> 1                           1 1 1 .
//   . . . #     . . . 4     4 -> 4, or 1 across corners      . . . 2
//
// Rows are read as bits, in blocks, so that the first pass has work to do only where runs start.
#include <smmintrin.h>

#include <algorithm>
#include <array>
#include <bit>
#include <limits>
#include <type_traits>

#include "core/check.h"
#include "core/load.h"
#include "core/memory.h"
#include "core/plane.h"
#include "core/scratch.h"
#include "ryxcv/segmentation.h"
#include "segmentation/buffer_sizes.h"

namespace ryxcv {
namespace {

using Bits = std::size_t;  // one for each pixel of a block, the lowest for the first
constexpr int kBlock = 8 * sizeof(Bits);

struct Block {
  Bits markers, behind;  // and the pixels right behind a marker
  int last;              // the last run that starts in front of the block

  constexpr Bits Starts() const { return markers & ~behind; }
  // The run on pixel i, or else the last one in front of it.
  constexpr int RunAt(int i) const { return last + std::popcount(Starts() << (kBlock - 1 - i)); }
  // Runs of neighbouring rows touch where one of them starts within reach of the other.
  Bits Reach(bool diagonal) const { return diagonal ? markers | behind : markers; }
};

// Sixteen pixels as bytes, which are 0 where the pixels are.
inline __m128i LoadSixteen(const std::uint8_t* pixels) { return LoadAs<__m128i>(pixels); }
inline __m128i LoadSixteen(const std::uint16_t* pixels) {
  return _mm_packs_epi16(LoadAs<__m128i>(pixels), LoadAs<__m128i>(pixels + 8));
}

template <class T>
Block ReadBlock(const T* row, int x, int count, int last) {
  const T* const pixels = row + x;
  Bits markers = 0;
  int i = 0;
  for (; i + 16 <= count; i += 16) {
    const __m128i zeros = _mm_cmpeq_epi8(LoadSixteen(pixels + i), _mm_setzero_si128());
    markers |= Bits(_mm_movemask_epi8(zeros) ^ 0xFFFF) << i;
  }
  for (; i < count; ++i) markers |= Bits(pixels[i] != 0) << i;
  return {markers, markers << 1 | (x > 0 && pixels[-1] != 0), last};
}

// Calls f(x, count) for the blocks of a row. The count of a whole block is a constant, so that its loops are unrolled.
template <class F>
void ForEachBlock(int width, F f) {
  int x = 0;
  for (; x + kBlock <= width; x += kBlock) f(x, std::integral_constant<int, kBlock>());
  if (x < width) f(x, width - x);
}

// Calls f(i) for each bit i that is set.
template <class F>
void ForEachBit(Bits bits, F f) {
  for (; bits != 0; bits &= bits - 1) f(std::countr_zero(bits));
}

// Makes one component of those of two runs. The first run of a component is its own earlier one.
void Unite(int a, int b, int* earlier) {
  const auto first = [=](int run) {
    while (earlier[run] != run) run = earlier[run] = earlier[earlier[run]];  // the next search has half the way
    return run;
  };
  a = first(a);
  b = first(b);
  if (a != b) earlier[std::max(a, b)] = std::min(a, b);
}

// Finds the earlier runs, and returns the last run.
template <class T>
int JoinRuns(Plane<T> markers, ImageSize size, bool diagonal, int* earlier) {
  int last = 0, lastAbove = 0;
  for (int y = 0; y < size.height; ++y)
    ForEachBlock(size.width, [&](int x, auto count) {
      const Block above = y > 0 ? ReadBlock(markers.Row(y - 1), x, count, lastAbove) : Block{};
      const Block block = ReadBlock(markers.Row(y), x, count, last);
      // A new run joins the one above its first pixel, and then those that start above its other pixels.
      ForEachBit(block.Starts(), [&](int i) {
        ++last;
        earlier[last] = above.Reach(diagonal) >> i & 1 ? earlier[above.RunAt(i)] : last;
      });
      ForEachBit(above.Starts() & block.Reach(diagonal) & ~block.Starts(),
                 [&](int i) { Unite(above.RunAt(i), block.RunAt(i), earlier); });
      lastAbove = above.RunAt(kBlock - 1);
    });
  return last;
}

// Replaces the earlier runs by labels, and returns the number of components.
int LabelRuns(int* runs, int last, int minLabel, int maxLabel) {
  int components = 0, label = maxLabel;
  for (int run = 1; run <= last; ++run) {
    if (runs[run] == run) {
      ++components;
      runs[run] = label = label == maxLabel ? minLabel : label + 1;
    } else {
      runs[run] = runs[runs[run]];
    }
  }
  return components;
}

// Tells a shuffle where four pixels find the bytes of their labels, which lie side by side from that of the run at the
// first pixel on. There is an entry for each set of markers among the four; 128 gives a 0.
template <class Label>
constexpr auto kPlaces = [] {
  std::array<std::array<std::uint8_t, 16>, 16> places{};
  for (Bits markers = 0; markers < 16; ++markers)
    for (int i = 0; i < 4 * int{sizeof(Label)}; ++i) {
      const int pixel = i / sizeof(Label), run = Block{markers, markers << 1 | 1, 0}.RunAt(pixel);
      places[markers][i] = markers >> pixel & 1 ? run * sizeof(int) + i % sizeof(Label) : 128;
    }
  return places;
}();

template <class T, class Label>
void WriteLabels(Plane<T> markers, Plane<Label> image, ImageSize size, const int* labels) {
  int last = 0;
  for (int y = 0; y < size.height; ++y)
    ForEachBlock(size.width, [&](int x, auto count) {
      const Block block = ReadBlock(markers.Row(y), x, count, last);
      Label* const to = image.Row(y) + x;
      if (block.markers == block.behind) {  // no run starts or ends
        const Label label = static_cast<Label>(block.markers != 0 ? labels[last] : 0);
        FillRun<sizeof(Label)>(&label, to, count * sizeof(Label));
        return;
      }
      int i = 0;
      for (; i + 4 <= count; i += 4) {
        const __m128i four = _mm_shuffle_epi8(LoadAs<__m128i>(labels + block.RunAt(i)),
                                              LoadAs<__m128i>(&kPlaces<Label>[block.markers >> i & 15]));
        MemCopy(&four, to + i, 4 * sizeof(Label));
      }
      for (; i < count; ++i) to[i] = static_cast<Label>(block.markers >> i & 1 ? labels[block.RunAt(i)] : 0);
      last = block.RunAt(kBlock - 1);
    });
}

template <class T, class Label>
Status LabelMarkers(Plane<T> markers, Plane<Label> labels, ImageSize size, int minLabel, int maxLabel, NormCode norm,
                    int* pNumber, std::uint8_t* buffer) {
  if (minLabel < 1 || maxLabel >= std::int64_t{std::numeric_limits<Label>::max()} || minLabel > maxLabel)
    return ErrBadArg;
  if (norm != NormCodeInf && norm != NormCodeL1) return ErrBadArg;
  if (!FitsInt(FillBytes(size))) return ErrSizeTooLarge;

  // Runs count from 1, and their labels are read four at once.
  int* const runs = Scratch(buffer).Take<int>((size.width + 1) / 2 * size.height + 4);
  const int last = JoinRuns(markers, size, norm == NormCodeInf, runs);
  const int number = LabelRuns(runs, last, minLabel, maxLabel);
  WriteLabels(markers, labels, size, runs);
  *pNumber = number;
  return StatusOk;
}

template <class T>
Status LabelInPlace(T* pMarker, int markerStep, ImageSize roiSize, int minLabel, int maxLabel, NormCode norm,
                    int* pNumber, std::uint8_t* pBuffer) {
  if (AnyNull(pBuffer, pNumber)) return ErrNullPtr;
  if (const Status status = CheckPlanes(roiSize, Plane{pMarker, markerStep})) return status;
  return LabelMarkers(Plane{pMarker, markerStep}, Plane{pMarker, markerStep}, roiSize, minLabel, maxLabel, norm,
                      pNumber, pBuffer);
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiLabelMarkersGetBufferSize_8u_C1R(ImageSize roiSize, int* pSize) {
  return AnswerSize(roiSize, pSize, FillBytes);
}
Status RYXCV_CALL ryxiLabelMarkersGetBufferSize_16u_C1R(ImageSize roiSize, int* pSize) {
  return AnswerSize(roiSize, pSize, FillBytes);
}
Status RYXCV_CALL ryxiLabelMarkersGetBufferSize_8u32s_C1R(ImageSize roiSize, int* pSize) {
  return AnswerSize(roiSize, pSize, FillBytes);
}

Status RYXCV_CALL ryxiLabelMarkers_8u_C1IR(std::uint8_t* pMarker, int markerStep, ImageSize roiSize, int minLabel,
                                           int maxLabel, NormCode norm, int* pNumber, std::uint8_t* pBuffer) {
  return LabelInPlace(pMarker, markerStep, roiSize, minLabel, maxLabel, norm, pNumber, pBuffer);
}
Status RYXCV_CALL ryxiLabelMarkers_16u_C1IR(std::uint16_t* pMarker, int markerStep, ImageSize roiSize, int minLabel,
                                            int maxLabel, NormCode norm, int* pNumber, std::uint8_t* pBuffer) {
  return LabelInPlace(pMarker, markerStep, roiSize, minLabel, maxLabel, norm, pNumber, pBuffer);
}
Status RYXCV_CALL ryxiLabelMarkers_8u32s_C1R(const std::uint8_t* pSrc, int srcStep, std::int32_t* pDst, int dstStep,
                                             ImageSize roiSize, int minLabel, int maxLabel, NormCode norm, int* pNumber,
                                             std::uint8_t* pBuffer) {
  if (AnyNull(pBuffer, pNumber)) return ErrNullPtr;
  if (const Status status = CheckPlanes(roiSize, Plane{pSrc, srcStep}, Plane{pDst, dstStep})) return status;
  return LabelMarkers(Plane{pSrc, srcStep}, Plane{pDst, dstStep}, roiSize, minLabel, maxLabel, norm, pNumber, pBuffer);
}
