// The pyramid record and the arrays that follow it in the caller's memory:
//
//   record | sizes | image pointers | scales | steps
#include <algorithm>
#include <cstring>

#include "core/check.h"
#include "core/memory.h"
#include "pyramid/level_sizes.h"
#include "ryxcv/pyramid.h"

namespace ryxcv {
namespace {

// Calls level(i, size) for the levels 0 … `highest`, or up to that of 1x1. Returns the last one's number.
template <class Level>
int ForLevels(int highest, ImageSize size, float rate, Level level) {
  // A side that has reached 1 stays there while the other shrinks: 5x3 at rate 2 gives 3x2, 2x1
  // and 1x1, so the result is at most 3.
  for (int i = 0;; ++i, size = DownSize(size, rate)) {
    level(i, size);
    if (i == highest || (size.width == 1 && size.height == 1)) return i;
  }
}

Status GetRecordSize(int* pPyrSize, int* pBufSize, int level, ImageSize roi, float rate) {
  if (AnyNull(pPyrSize, pBufSize)) return ErrNullPtr;
  if (IsEmpty(roi)) return ErrSize;
  if (level < 1 || !RateAccepted(rate)) return ErrBadArg;
  // Only counts, by the same walk that InitRecord takes. Both need the same level, roi and rate,
  // as InitRecord cannot tell how large its memory is.
  const int topLevel = ForLevels(level, roi, rate, [](int, ImageSize) {});
  // No buffer is needed. Its size is kept, since callers may have stored it.
  return StoreSize(ByteCount(topLevel) * 44 + 112, pPyrSize, ByteCount(std::max(roi.width, roi.height)) * 8, pBufSize);
}

Status InitRecord(PyramidRecord** ppPyr, int level, ImageSize roi, float rate, std::uint8_t* pPyrBuffer,
                  const std::uint8_t* pBuffer) {
  if (AnyNull(ppPyr, pPyrBuffer, pBuffer)) return ErrNullPtr;
  if (IsEmpty(roi)) return ErrSize;
  if (level < 1 || !RateAccepted(rate)) return ErrBadArg;

  PyramidRecord record = {};
  record.pSizes = reinterpret_cast<ImageSize*>(AlignUp(pPyrBuffer, 8) + sizeof(PyramidRecord));
  // The sizes are stored before the number of levels is known. They therefore come first, and the
  // other arrays are placed behind the last size.
  record.topLevel = ForLevels(level, roi, rate, [&](int i, ImageSize size) { record.pSizes[i] = size; });
  const int levels = record.topLevel + 1;
  record.pImages = reinterpret_cast<void**>(AddBytes(record.pSizes + levels, 8));
  // Starts from the last image pointer, not from the end of the array, so the 8 bytes added step
  // over that pointer.
  record.pScales = reinterpret_cast<double*>(AddBytes(AlignUp(record.pImages + record.topLevel, 8), 8));
  record.pSteps = reinterpret_cast<std::int32_t*>(AddBytes(record.pScales + levels, 8));
  std::fill_n(record.pImages, levels, nullptr);
  std::fill_n(record.pSteps, levels, 0);
  double scale = 1;
  // Powers of 1 / rate, not ratios of the rounded sizes: at rate 2, level 1 has 0.5 even where a
  // width went from 5 to 3.
  for (int i = 0; i < levels; ++i, scale *= 1.0 / rate) record.pScales[i] = scale;

  // The record goes to the very start of the memory, aligned or not; only the arrays are placed
  // from the aligned address. It points into this memory, which must therefore stay where it is.
  std::memcpy(pPyrBuffer, &record, sizeof(record));
  *ppPyr = reinterpret_cast<PyramidRecord*>(pPyrBuffer);
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

#define GET_SIZE(name)                                                                         \
  Status RYXCV_CALL name(int* pPyrSize, int* pBufSize, int level, ImageSize roi, float rate) { \
    return ryxcv::GetRecordSize(pPyrSize, pBufSize, level, roi, rate);                         \
  }
#define INIT(name)                                                                                              \
  Status RYXCV_CALL name(PyramidRecord** ppPyr, int level, ImageSize roi, float rate, std::uint8_t* pPyrBuffer, \
                         std::uint8_t* pBuffer) {                                                               \
    return ryxcv::InitRecord(ppPyr, level, roi, rate, pPyrBuffer, pBuffer);                                     \
  }
GET_SIZE(ryxiPyramidGetSize)
GET_SIZE(ryxiPyramidGetSize_L)
INIT(ryxiPyramidInit)
INIT(ryxiPyramidInit_L)
