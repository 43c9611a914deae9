// The record that holds a structuring element: the mask whose elements select the pixels around the anchor.
//
// Its sides are made odd, so that the anchor is the centre. A mask of 4x2 ones is stored as on the left, and turned by
// 180 degrees as on the right:
//
//   0 0 0 0 0      1 1 1 1 0
//   0 1 1 1 1      1 1 1 1 0
//   0 1 1 1 1      0 0 0 0 0
//
// Masks with few different columns are stored a second time, as vertical runs. This one has two:
//
//   0 0 1 0 0
//   1 1 1 1 1      3 rows from row 1 on, in columns 0 1 3 4
//   1 1 1 1 1      5 rows from row 0 on, in column 2
//   1 1 1 1 1
//   0 0 1 0 0
#pragma once

#include <cstddef>
#include <cstdint>

#include "core/memory.h"
#include "ryxcv/morphology.h"

namespace ryxcv {

// The columns of a run stand between those of the run before it and `columnsEnd`.
struct MorphRun {
  std::int32_t top, rows, columnsEnd;
};

}  // namespace ryxcv

// The mask follows, then the runs, then their columns.
struct MorphologyBorderSpec {
  std::int32_t maskWidth, maskHeight;  // odd
  std::int32_t anchorX, anchorY;
  std::int32_t left, above, right, below;  // how far elements stand from the anchor
  std::int32_t elements;
  std::int32_t runs;  // 0 where the mask has too many

  bool IsRectangle() const { return elements == maskWidth * maskHeight; }
  // An empty mask copies the source, and so does a mask of one pixel, whatever its element.
  bool CopiesSource() const { return elements == 0 || maskWidth * maskHeight == 1; }

  // Row by row, 255 for an element and 0 for none.
  const std::uint8_t* Mask() const { return reinterpret_cast<const std::uint8_t*>(this + 1); }
  const ryxcv::MorphRun* Runs() const {
    return reinterpret_cast<const ryxcv::MorphRun*>(Mask() + std::ptrdiff_t{maskWidth} * maskHeight);
  }
  const std::int32_t* Columns() const { return reinterpret_cast<const std::int32_t*>(Runs() + runs); }
};

// One record for every type of image. The other two follow it, and it is taken wherever one of them is.
struct MorphSpecL {
  std::uint32_t borderSpec, binaryState;  // where they begin, in bytes from the start of this one

  operator const MorphologyBorderSpec&() const {
    return *reinterpret_cast<const MorphologyBorderSpec*>(ryxcv::AddBytes(this, borderSpec));
  }
  operator const MorphBinaryState&() const {
    return *reinterpret_cast<const MorphBinaryState*>(ryxcv::AddBytes(this, binaryState));
  }
};

namespace ryxcv {

// Builds the record of a mask, or of the same mask turned by 180 degrees. It takes MorphologyBorderSpecSize(maskSize).
void AnalyzeMorphMask(const std::uint8_t* pMask, ImageSize maskSize, bool turned, MorphologyBorderSpec* pSpec);

// The same for all types. It takes no more than MorphSpecSize_L(roiSize, maskSize), whatever the region.
void BuildMorphSpecL(const std::uint8_t* pMask, ImageSize maskSize, bool turned, MorphSpecL* pSpec);

}  // namespace ryxcv
