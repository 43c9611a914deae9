// The bytes of morphology's records and work buffers.
//
// Callers may have stored these numbers, so they are kept, although most of the memory is not needed.
#pragma once

#include <cstdint>

#include "core/check.h"
#include "ryxcv/types.h"

namespace ryxcv {

// The sides of a region or a mask. A region that is enlarged by a mask can be wider than an ImageSize tells.
struct Extent {
  std::int64_t width, height;

  constexpr Extent(std::int64_t w, std::int64_t h) : width(w), height(h) {}
  constexpr Extent(ImageSize size) : width(size.width), height(size.height) {}
};

// A mask with odd sides, as it is stored for images that are not made of bits.
constexpr Extent OddSides(Extent mask) { return {mask.width | 1, mask.height | 1}; }

constexpr int ElementBytes(DataType dataType) {
  return dataType == DataType32f ? 4 : dataType == DataType16u || dataType == DataType16s ? 2 : 1;
}
constexpr ByteCount PixelBytes(DataType dataType, int channels) { return ByteCount(ElementBytes(dataType)) * channels; }

// The pixels of the largest strip along a side of the region, together with its border; or those of the whole region.
constexpr ByteCount StripArea(Extent roi, Extent mask) {
  const std::int64_t width = roi.width + mask.width - 1, height = roi.height + mask.height - 1;
  if (mask.width >= roi.width || mask.height >= roi.height) return ByteCount(width) * height;
  return Larger(ByteCount(width) * (mask.height - 1 + mask.height / 2),
                ByteCount(height) * (mask.width - 1 + mask.width / 2));
}

// One row for each row of the mask.
constexpr ByteCount RingBufferSize(std::int64_t roiWidth, Extent mask, DataType dataType, int channels) {
  const ByteCount pixelBytes = PixelBytes(dataType, channels);
  return RoundUp(pixelBytes * roiWidth, 32) * mask.height + RoundUp(pixelBytes * mask.width, 32) +
         16 * ElementBytes(dataType);
}

// ---- Images of bytes, 16-bit numbers and floats.

constexpr ByteCount MorphologyBorderSpecSize(Extent maskSize) {
  const Extent mask = OddSides(maskSize);
  return (ByteCount(mask.width) * 5 + 4) * mask.height + 96;
}

constexpr ByteCount MorphologyBorderBufferSize(Extent roi, Extent maskSize, DataType dataType, int channels) {
  const Extent mask = OddSides(maskSize);
  return RoundUp(StripArea(roi, mask) * PixelBytes(dataType, channels), 32) +
         RingBufferSize(roi.width, mask, dataType, channels) + 64;
}

// ---- Images of bits. Their masks keep even sides.

// For images of all types, with a mask that keeps its sides.
constexpr Status MorphologyBufferSize(Extent roi, Extent mask, DataType dataType, int channels, ByteCount* pSize) {
  if (AnyNull(pSize)) return ErrNullPtr;
  if (roi.width < 1 || roi.height < 1) return ErrSize;
  if (mask.width < 1 || mask.height < 1) return ErrMaskSize;
  if (channels != 1 && channels != 3 && channels != 4) return ErrChannels;
  if (dataType != DataType8u && dataType != DataType16u && dataType != DataType16s && dataType != DataType32f)
    return ErrDataType;
  const ByteCount pixelBytes = PixelBytes(dataType, channels);
  *pSize = RoundUp(StripArea(roi, mask) * pixelBytes, 32) + RoundUp(pixelBytes * roi.width, 32) * mask.height +
           RoundUp(pixelBytes * mask.width, 32) + (dataType == DataType32f ? 96 : 32);
  return StatusOk;
}

constexpr ByteCount BitRowScratchSize(std::int64_t width, std::int64_t rows, std::int64_t rowsPerGroup,
                                      DataType dataType, int channels) {
  return (ByteCount(rows) * rowsPerGroup + 1) * (PixelBytes(dataType, channels) * width + 32) + ByteCount(rows) * 20 +
         36;
}

// What building the record of such a mask may use.
constexpr ByteCount MorphBinaryScratchSize(std::int64_t roiWidth, Extent mask) {
  ByteCount strip = 0;
  MorphologyBufferSize({roiWidth, 1}, mask, DataType8u, 1, &strip);
  return RoundUp(ByteCount(mask.width) * mask.height, 16) + RoundUp(ByteCount(mask.height) * 24, 16) +
         Larger(strip, BitRowScratchSize(roiWidth, mask.height, mask.height, DataType8u, 1)) +
         ByteCount(mask.height) * 16 + 48;
}

// The record.
constexpr ByteCount MorphBinaryStateSize(Extent mask) {
  return RoundUp(ByteCount(mask.width) * mask.height, 16) * 3 + 96;
}

// The work buffer. In a record for all types, the part for images of bits is as long.
constexpr ByteCount MorphBinarySizes(std::int64_t roiWidth, Extent mask) {
  return Larger(RoundUp(ByteCount(roiWidth + mask.width) * 8, 32) * mask.height + 16,
                MorphBinaryScratchSize(roiWidth, mask));
}

// ---- Records for all types, which the functions that end in _L take.

constexpr ByteCount MorphSpecSize_L(Extent roi, Extent mask) {
  return MorphologyBorderSpecSize(mask) + MorphBinarySizes(roi.width, mask) + 8;
}

constexpr ByteCount MorphBufferSize_L(Extent roi, Extent mask, DataType dataType, int channels) {
  return Larger(MorphologyBorderBufferSize(roi, mask, dataType, channels), MorphBinarySizes(roi.width, mask));
}

// What their size queries check behind their pointers.
constexpr Status CheckSizes_L(ImageSize roiSize, ImageSize maskSize, DataType dataType, int channels) {
  if (IsEmpty(roiSize) || IsEmpty(maskSize)) return ErrSize;
  if (dataType != DataType1u && dataType != DataType8u && dataType != DataType16u && dataType != DataType16s &&
      dataType != DataType32f)
    return ErrDataType;
  if (channels != 1 && channels != 3 && channels != 4) return ErrChannelCount;
  return StatusOk;
}

// ---- Operations of two passes.

// The region together with all that a mask reaches around it, once or twice.
constexpr Extent Enlarged(Extent roi, Extent maskSize, int times = 1) {
  const Extent mask = OddSides(maskSize);
  return {roi.width + times * (mask.width - 1), roi.height + times * (mask.height - 1)};
}

// Two records of one pass each.
constexpr ByteCount TwoPassStateSize(Extent maskSize, ByteCount passSize) {
  const Extent mask = OddSides(maskSize);
  return ByteCount(mask.width) * mask.height + 2 * passSize + 32;
}

// The image between the passes, and twice the buffer of a pass.
constexpr ByteCount TwoPassBufferSize(Extent between, DataType dataType, int channels, ByteCount passSize) {
  return RoundUp(PixelBytes(dataType, channels) * between.width, 32) * between.height + 2 * passSize;
}

}  // namespace ryxcv
