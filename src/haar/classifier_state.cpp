// Classifier stages: how much memory they take, how they are built and tilted, and how large their window is.
#include "haar/classifier_state.h"

#include <algorithm>

#include "core/check.h"

namespace ryxcv {
namespace {

bool CountsAccepted(const int* counts, int length) {
  return length >= 1 && std::all_of(counts, counts + length, [](int count) { return count >= 1; });
}

ByteCount Sum(const int* counts, int length) {
  ByteCount sum = 0;
  for (int i = 0; i < length; ++i) sum = sum + counts[i];
  return sum;
}

// The header, the features and the rectangles.
ByteCount RecordsSize(ByteCount rectCount, int length) {
  return rectCount * sizeof(HaarRectRecord<float>) + ByteCount(length) * sizeof(HaarFeatureEntry<float>) +
         sizeof(HaarClassifierState);
}

// Whether an int can hold the size of the window, and no corner lies further than a column to the left of it or a row
// above it. Those are still there: a tilted integral image has one column and one row more than an upright one.
bool InWindow(ImageRect r, bool tilted) {
  const std::int64_t x = r.x, y = r.y, left = tilted ? x - r.height : x, bottom = y + r.height + (tilted ? r.width : 0);
  return std::min(left, y) >= -1 && std::max(x + r.width + tilted, bottom) <= INT32_MAX;
}

template <class Number>
Status Init(bool tilted, HaarClassifierState* pState, const ImageRect* pFeature, const Number* pWeight,
            const Number* pThreshold, const Number* pVal1, const Number* pVal2, const int* pNum, int length) {
  if (AnyNull(pState, pFeature, pWeight, pThreshold, pVal1, pVal2, pNum)) return ErrNullPtr;
  if (!CountsAccepted(pNum, length)) return ErrSize;
  const ByteCount rectCount = Sum(pNum, length);
  int recordsEnd = 0;
  if (const Status status = StoreSize(RecordsSize(rectCount, length), &recordsEnd)) return status;
  if (!std::all_of(pFeature, pFeature + rectCount.value(), [=](ImageRect r) {
        return r.x >= 0 && r.y >= 0 && r.width >= 1 && r.height >= 1 && InWindow(r, tilted);
      }))
    return ErrBadArg;

  constexpr std::int32_t kFeatures = sizeof(HaarClassifierState);
  *pState = {length, static_cast<std::int32_t>(rectCount.value()), kFeatures, tilted, 0, 0, recordsEnd, {}};

  std::int32_t featureCount = 0, rects = kFeatures + length * sizeof(HaarFeatureEntry<Number>);
  auto* const features = RecordAt<HaarFeatureEntry<Number>>(pState, kFeatures);
  // Appends the features whose number of rectangles is accepted, and returns how many there are by then.
  const auto append = [&](auto accepted) {
    const ImageRect* rect = pFeature;
    const Number* weight = pWeight;
    for (int i = 0; i < length; rect += pNum[i], weight += pNum[i], ++i) {
      if (!accepted(pNum[i])) continue;
      features[featureCount++] = {pNum[i], rects, pThreshold[i], pVal1[i], pVal2[i], i * 256u + tilted};
      for (int j = 0; j < pNum[i]; ++j, rects += sizeof(HaarRectRecord<Number>))
        *RecordAt<HaarRectRecord<Number>>(pState, rects) = {tilted ? TiltedCorners(rect[j]) : UprightCorners(rect[j]),
                                                            weight[j]};
    }
    return featureCount;
  };
  if (tilted) {
    append([](int) { return true; });
  } else {
    pState->twoRectCount = append([](int count) { return count == 2; });
    pState->twoThreeRectCount = append([](int count) { return count == 3; });
    append([](int count) { return count != 2 && count != 3; });
  }
  return StatusOk;
}

// The rectangle that an upright one becomes: one of the same corner and sides, or with `flag` 0 one that rests on its
// lower left corner, with the sides exchanged.
ImageRect TiltedRect(const Corners& upright, int flag) {
  const auto [x, y] = upright.d;
  const int width = upright.a.x - x, height = upright.a.y - y;
  return flag != 0 ? ImageRect{x, y, width, height} : ImageRect{x + width - height, y - width, height, width};
}

template <class Number>
Status TiltFeatures(const std::uint8_t* pMask, int flag, HaarClassifierState* pState) {
  if (AnyNull(pState, pMask)) return ErrNullPtr;
  if ((pState->tiltFlags & 1) != 0) return ErrBadArg;
  auto* const features = RecordAt<HaarFeatureEntry<Number>>(pState, pState->features);
  // The first pass only looks, so that a refused rectangle changes nothing.
  for (const bool change : {false, true})
    for (std::int32_t i = 0; i < pState->featureCount; ++i) {
      if (pMask[features[i].indexAndTilt / 256] == 0) continue;
      auto* const rects = RecordAt<HaarRectRecord<Number>>(pState, features[i].rects);
      for (std::int32_t j = 0; j < features[i].rectCount; ++j) {
        const ImageRect tilted = TiltedRect(rects[j].corners, flag);
        if (!InWindow(tilted, true)) return ErrBadArg;
        if (change) rects[j].corners = TiltedCorners(tilted);
      }
      if (!change) continue;
      features[i].indexAndTilt |= 1;
      pState->tiltFlags |= 1;
    }
  return StatusOk;
}

// Serves both number types: the corners lie at the same places.
Status WindowSize(const HaarClassifierState* pState, ImageSize* pSize) {
  if (AnyNull(pState, pSize)) return ErrNullPtr;
  ImageSize size = {0, 0};
  const auto* const features = RecordAt<const HaarFeatureEntry<float>>(pState, pState->features);
  for (std::int32_t i = 0; i < pState->featureCount; ++i) {
    const auto* const rects = RecordAt<const HaarRectRecord<float>>(pState, features[i].rects);
    for (std::int32_t j = 0; j < features[i].rectCount; ++j) {
      const Corners corners = rects[j].corners;
      // The pixels of a tilted rectangle reach a column further than its corners.
      const int right = corners.c.x + static_cast<int>(features[i].indexAndTilt & 1);
      size = {std::max(size.width, right), std::max(size.height, corners.a.y)};
    }
  }
  *pSize = size;
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiHaarClassifierGetSize(DataType dataType, ImageSize roiSize, const int* pNum, int length,
                                            int* pSize) {
  if (AnyNull(pNum, pSize)) return ErrNullPtr;
  if (IsEmpty(roiSize) || !CountsAccepted(pNum, length)) return ErrSize;
  if (dataType != DataType32s && dataType != DataType32f) return ErrDataType;
  const ByteCount rectCount = Sum(pNum, length);
  const ByteCount rows =
      dataType == DataType32f ? RoundUp(ByteCount(roiSize.width) * sizeof(float), 16) * 2 + 16 : ByteCount(0);
  return StoreSize(RecordsSize(rectCount, length) + rectCount * 16 + rows + 64, pSize);
}

#define INIT(name, Number, tilted)                                                                            \
  Status RYXCV_CALL name(HaarClassifierState* pState, const ImageRect* pFeature, const Number* pWeight,       \
                         const Number* pThreshold, const Number* pVal1, const Number* pVal2, const int* pNum, \
                         int length) {                                                                        \
    return Init(tilted, pState, pFeature, pWeight, pThreshold, pVal1, pVal2, pNum, length);                   \
  }
INIT(ryxiHaarClassifierInit_32f, float, false)
INIT(ryxiHaarClassifierInit_32s, int32_t, false)
INIT(ryxiTiltedHaarClassifierInit_32f, float, true)
INIT(ryxiTiltedHaarClassifierInit_32s, int32_t, true)

Status RYXCV_CALL ryxiTiltHaarFeatures_32f(const uint8_t* pMask, int flag, HaarClassifierState* pState) {
  return TiltFeatures<float>(pMask, flag, pState);
}
Status RYXCV_CALL ryxiTiltHaarFeatures_32s(const uint8_t* pMask, int flag, HaarClassifierState* pState) {
  return TiltFeatures<int32_t>(pMask, flag, pState);
}

Status RYXCV_CALL ryxiGetHaarClassifierSize_32f(const HaarClassifierState* pState, ImageSize* pSize) {
  return WindowSize(pState, pSize);
}
Status RYXCV_CALL ryxiGetHaarClassifierSize_32s(const HaarClassifierState* pState, ImageSize* pSize) {
  return WindowSize(pState, pSize);
}
