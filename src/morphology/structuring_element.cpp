#include "morphology/structuring_element.h"

#include <algorithm>
#include <utility>

#include "morphology/binary_state.h"
#include "morphology/sizes.h"

namespace ryxcv {
namespace {

// Calls take(column, top, rows) for each vertical run of elements, by columns from the left, until it refuses one.
// Returns whether it took them all.
template <class Take>
bool ForVerticalRuns(const MorphologyBorderSpec& spec, Take take) {
  for (std::int32_t column = 0; column < spec.maskWidth; ++column) {
    const auto isElement = [&](std::int32_t row) {
      return row < spec.maskHeight && spec.Mask()[std::ptrdiff_t{row} * spec.maskWidth + column] != 0;
    };
    for (std::int32_t row = 0; row < spec.maskHeight; ++row) {
      const std::int32_t top = row;
      while (isElement(row)) ++row;
      if (top < row && !take(column, top, row - top)) return false;
    }
  }
  return true;
}

// Stores the runs if they are few, and if folding them is less work than folding the elements: a run counts for each of
// its columns and, but for the first one, for two elements more. Only then do they fit into the record.
void StoreRuns(MorphologyBorderSpec& spec) {
  auto* const runs = const_cast<MorphRun*>(spec.Runs());
  std::int32_t count = 0, listed = 0;
  const auto find = [&](std::int32_t top, std::int32_t rows) {
    return std::find_if(runs, runs + count, [=](const MorphRun& run) { return run.top == top && run.rows == rows; });
  };
  const bool few = ForVerticalRuns(spec, [&](std::int32_t, std::int32_t top, std::int32_t rows) {
    MorphRun* const run = find(top, rows);
    if (run == runs + count) {
      if (count == (spec.maskHeight + 1) / 2) return false;
      runs[count++] = {top, rows, 0};
    }
    ++run->columnsEnd;
    ++listed;
    return true;
  });
  if (!few || spec.elements < listed + 2 * (count - 1)) return;

  // From the number of each run's columns to where they begin. Storing them moves that to where they end.
  std::int32_t begin = 0;
  for (MorphRun* run = runs; run < runs + count; ++run) begin += std::exchange(run->columnsEnd, begin);
  spec.runs = count;
  auto* const columns = const_cast<std::int32_t*>(spec.Columns());
  ForVerticalRuns(spec, [&](std::int32_t column, std::int32_t top, std::int32_t rows) {
    columns[find(top, rows)->columnsEnd++] = column;
    return true;
  });
}

}  // namespace

void AnalyzeMorphMask(const std::uint8_t* pMask, ImageSize maskSize, bool turned, MorphologyBorderSpec* pSpec) {
  const std::int32_t width = maskSize.width | 1, height = maskSize.height | 1;
  *pSpec = {width, height, width / 2, height / 2, 0, 0, 0, 0, 0, 0};

  auto* const mask = const_cast<std::uint8_t*>(pSpec->Mask());
  std::uint8_t* to = mask;
  // An even side gets its empty row or column at the top or left.
  for (std::ptrdiff_t y = maskSize.height - height; y < maskSize.height; ++y)
    for (std::ptrdiff_t x = maskSize.width - width; x < maskSize.width; ++x)
      *to++ = 0 <= y && 0 <= x && pMask[y * maskSize.width + x] != 0 ? 255 : 0;
  if (turned) std::reverse(mask, to);

  const std::uint8_t* element = mask;
  for (std::int32_t y = -pSpec->anchorY; y <= pSpec->anchorY; ++y)
    for (std::int32_t x = -pSpec->anchorX; x <= pSpec->anchorX; ++x) {
      if (*element++ == 0) continue;
      pSpec->left = std::max(pSpec->left, -x);
      pSpec->above = std::max(pSpec->above, -y);
      pSpec->right = std::max(pSpec->right, x);
      pSpec->below = std::max(pSpec->below, y);
      ++pSpec->elements;
    }
  StoreRuns(*pSpec);
}

void BuildMorphSpecL(const std::uint8_t* pMask, ImageSize maskSize, bool turned, MorphSpecL* pSpec) {
  const auto borderSpecSize = static_cast<std::uint32_t>(MorphologyBorderSpecSize(maskSize).value());
  *pSpec = {sizeof(MorphSpecL), static_cast<std::uint32_t>(sizeof(MorphSpecL) + borderSpecSize)};
  AnalyzeMorphMask(pMask, maskSize, turned,
                   reinterpret_cast<MorphologyBorderSpec*>(AddBytes(pSpec, pSpec->borderSpec)));
  BuildMorphBinaryState(pMask, maskSize, turned,
                        reinterpret_cast<MorphBinaryState*>(AddBytes(pSpec, pSpec->binaryState)));
}

}  // namespace ryxcv
