// Means are made from sums of two steps. The sums of each row enter a sum down every column at the bottom of the window
// and leave it again at the top: a 3x3 mask holds those of two rows beside the running sum.
//
// The image is filtered in up to five blocks, each with sums of its own: the interior, whose windows lie inside the
// image, and a band along each side, whose windows are copied together with the border first.
#include "features/box/box_filter.h"

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <type_traits>

#include "border/border_index.h"
#include "border/copy_border.h"
#include "border/copy_image.h"
#include "border/source.h"
#include "core/check.h"
#include "core/lanes.h"
#include "core/memory.h"
#include "features/box/row_sums.h"

namespace ryxcv {
namespace {

struct Mask {
  int width, height;

  // How far a window reaches to each side of its pixel.
  int left() const { return (width - 1) / 2; }
  int right() const { return width / 2; }
  int above() const { return (height - 1) / 2; }
  int below() const { return height / 2; }
};

// Outputs and the windows that they read. `windows` is the first pixel of the first window.
struct Block {
  const float* windows;
  std::ptrdiff_t windowStep;
  float* out;
  std::ptrdiff_t outStep;
  int width, height;
};

constexpr std::ptrdiff_t kCachedBytes = 1 << 18;  // a block up to this size is likely to be in the cache

// `sums` has room for one row of the block for each row of the mask.
template <class Kernel>
void FilterBlock(const Kernel& kernel, const Block& block, Mask mask, bool inPlace, float* sums) {
  const float scale = 1.0f / (static_cast<float>(mask.width) * static_cast<float>(mask.height));
  const auto windowRow = [&](std::ptrdiff_t y) { return AddBytes(block.windows, y * block.windowStep); };
  const auto outRow = [&](std::ptrdiff_t y) { return AddBytes(block.out, y * block.outStep); };
  if (mask.height == 1) {
    for (std::ptrdiff_t y = 0; y < block.height; ++y) {
      ForRowSums(kernel, OneRow{windowRow(y)}, block.width, false,
                 [=](int x, auto sum) { StoreFloats(sum, sums + x); });
      float* const out = outRow(y);
      for (int x = 0; x < block.width; ++x) out[x] = sums[x] * scale;
    }
    return;
  }

  const int held = mask.height - 1;
  float* const running = sums;
  const auto heldRow = [&](std::ptrdiff_t y) { return sums + (1 + y % held) * block.width; };
  for (int y = 0; y < held; ++y)
    ForRowSums(kernel, OneRow{windowRow(y)}, block.width, false, [=, row = heldRow(y)]<class V>(int x, V sum) {
      StoreFloats(sum, row + x);
      StoreFloats(y == 0 ? sum : LoadAs<V>(running + x) + sum, running + x);
    });

  // Writes an output and returns the running sum for the next one, where the entering row replaces the leaving one.
  const auto output = [=]<class V>(V sum, V entering, float* leaving, float* out) {
    sum = sum + entering;
    StoreFloats(sum * scale, out);
    sum = sum - LoadAs<V>(leaving);
    StoreFloats(entering, leaving);
    return sum;
  };
  std::ptrdiff_t y = 0;
  if constexpr (std::is_base_of_v<Fours, Kernel>) {
    // Where each sum waits for the one before, two rows take little longer than one. In place, the lower of two output
    // rows must not lie on the upper of the rows that enter.
    const std::ptrdiff_t pairs = inPlace && mask.below() == 1 ? 0 : (block.height - 1) / 2;
    for (; y < 2 * pairs; y += 2)
      ForRowSums(kernel, TwoRows{windowRow(y + held), windowRow(y + held + 1)}, block.width, false,
                 [=, leaving = heldRow(y), leavingNext = heldRow(y + 1), out = outRow(y),
                  outNext = outRow(y + 1)]<class V>(int x, OfTwoRows<V> entering) {
                   const V sum = output(LoadAs<V>(running + x), entering.upper, leaving + x, out + x);
                   StoreFloats(output(sum, entering.lower, leavingNext + x, outNext + x), running + x);
                 });
  }
  for (; y < block.height; ++y)
    ForRowSums(kernel, OneRow{windowRow(y + held)}, block.width, y == block.height - 1,
               [=, leaving = heldRow(y), out = outRow(y)]<class V>(int x, V entering) {
                 StoreFloats(output(LoadAs<V>(running + x), entering, leaving + x, out + x), running + x);
               });
}

// The same for a mask of side * side pixels whose sums don't wait for those of the columns before: down a few columns
// at a time, with all sums in registers. This is faster if the block is in the cache, and slower if it is not.
template <int kSide, class Kernel>
void FilterColumns(const Kernel& kernel, const Block& block) {
  const auto filter = [=]<class V>(V, int x) {
    const auto rowSum = [=](std::ptrdiff_t y) {
      const auto p = OneRow{AddBytes(block.windows, y * block.windowStep)}.template Pixels<V>(x);
      const Column column = std::is_same_v<V, float> ? ColumnAt(x, block.width) : Column::InFours;
      const bool lastRow = y == block.height + kSide - 2;
      return kernel.Total(kernel.First(p, lastRow), p, column, lastRow);
    };
    V held[kSide - 1], running = held[0] = rowSum(0);
    for (int i = 1; i < kSide - 1; ++i) running = running + (held[i] = rowSum(i));
    for (std::ptrdiff_t y = 0; y < block.height; ++y) {
      const V entering = rowSum(y + kSide - 1);
      running = running + entering;
      StoreFloats(running * (1.0f / (kSide * kSide)), AddBytes(block.out, y * block.outStep) + x);
      running = running - held[0];
      for (int i = 1; i < kSide - 1; ++i) held[i - 1] = held[i];
      held[kSide - 2] = entering;
    }
  };
  int x = 0;
  for (; x + 8 <= block.width; x += 8) filter(EightFloats(), x);
  for (; x + 4 <= block.width; x += 4) filter(FourFloats(), x);
  for (; x < block.width; ++x) filter(0.0f, x);
}

void FilterBlock(const Block& block, Mask mask, float* sums) {
  const bool inPlace = block.out == AddBytes(block.windows, mask.above() * block.windowStep) + mask.left();
  const auto run = [&](const auto& kernel) { FilterBlock(kernel, block, mask, inPlace, sums); };
  if (mask.width == 1 && mask.height == 1) {
    if (!inPlace)
      CopyImageKernel(block.windows, block.windowStep, block.out, block.outStep, sizeof(float) * block.width,
                      block.height);
    return;
  }
  if (block.width <= 4 || block.height == 1 || mask.width == 1 || mask.height == 1)
    return run(BoxKernelGeneral_32f{mask.width, inPlace && mask.height == 1 && mask.width <= 8});
  if (!inPlace && mask.width == mask.height && block.height * block.windowStep <= kCachedBytes) {
    if (mask.width == 3) return FilterColumns<3>(BoxKernelWidth3_32f(), block);
    if (mask.width == 5) return FilterColumns<5>(BoxKernelWidth5_32f(), block);
  }
  if (mask.width == 3) return run(BoxKernelWidth3_32f());
  if (mask.width == 5) return run(BoxKernelWidth5_32f());
  if (mask.width == 7) return run(BoxKernelWidth7_32f());
  const Fours fours = {mask.width / 4 * 4};
  if (mask.width % 4 == 0) return run(BoxKernelWidth4k_32f{fours});
  if (mask.width % 4 == 1) return run(BoxKernelWidth4k1_32f{fours});
  if (mask.width % 4 == 2) return run(BoxKernelWidth4k2_32f{fours});
  return run(BoxKernelWidth4k3_32f{fours});
}

// The whole filter, by blocks of outputs.
class BoxFilter {
 public:
  BoxFilter(const Source<float>& source, float* dst, std::ptrdiff_t dstStep, Mask mask, float* buffer)
      : source_(source), dst_(dst), dstStep_(dstStep), mask_(mask), free_(buffer) {}

  void Run() {
    const Border& border = source_.border;
    const int width = source_.size.width, height = source_.size.height;
    const ImageRect all = {0, 0, width, height};
    if (border.above && border.below && border.left && border.right) return Filter(all, InMemory(all));
    if (width <= mask_.width || height <= mask_.height) return Filter(all, Copy(all));

    // A mirror shows the pixel beside the last one, so that the last bands are never narrower than two.
    const bool mirror = border.kind == BorderKind::Mirror;
    const int right = mirror && !border.right && mask_.width == 2 ? 2 : mask_.right();
    const int below = mirror && !border.below && mask_.height == 2 ? 2 : mask_.below();
    const bool inPlace = source_.pixels == dst_;
    ImageRect interior = {mask_.left(), mask_.above(), width - mask_.width + 1, height - mask_.height + 1};
    if (!inPlace) {
      interior.width = width - mask_.left() - right;
      interior.height = height - mask_.above() - below;
    }

    // Bands above and below take the corners where their border is made.
    const auto band = [&](int y, int rows, bool made) {
      return made ? ImageRect{0, y, width, rows} : ImageRect{interior.x, y, interior.width, rows};
    };
    const int top = border.above ? 0 : mask_.above(), bottom = height - (border.below ? 0 : below);
    const ImageRect bands[] = {band(0, mask_.above(), !border.above), band(height - below, below, !border.below),
                               ImageRect{0, top, mask_.left(), bottom - top},
                               ImageRect{width - right, top, right, bottom - top}};
    Windows windows[std::size(bands)];
    for (std::size_t i = 0; i < std::size(bands); ++i) windows[i] = Copy(bands[i]);
    const bool copyInterior = inPlace && (interior.width <= mask_.width || interior.height <= mask_.height);
    Filter(interior, copyInterior ? Copy(interior) : InMemory(interior));
    for (std::size_t i = 0; i < std::size(bands); ++i) Filter(bands[i], windows[i]);
  }

 private:
  // The first pixel of the first window of some outputs.
  struct Windows {
    const float* first;
    std::ptrdiff_t step;
  };

  Windows InMemory(ImageRect outputs) const {
    return {
        AddBytes(source_.pixels, (std::ptrdiff_t{outputs.y} - mask_.above()) * source_.step) + outputs.x - mask_.left(),
        source_.step};
  }

  // Copies what the windows hold. A border is made from the pixels that are copied, not from all of the image.
  Windows Copy(ImageRect outputs) {
    if (outputs.width < 1 || outputs.height < 1) return {};
    const Border& border = source_.border;
    const int x = outputs.x - mask_.left(), y = outputs.y - mask_.above();
    const int width = outputs.width + mask_.width - 1, height = outputs.height + mask_.height - 1;
    const int firstX = border.left ? x : std::max(x, 0), firstY = border.above ? y : std::max(y, 0);
    const int endX = border.right ? x + width : std::min(x + width, source_.size.width);
    const int endY = border.below ? y + height : std::min(y + height, source_.size.height);
    float* const copy = free_;
    free_ += std::ptrdiff_t{width} * height;
    CopyBorder<sizeof(float)>(border.kind, AddBytes(source_.pixels, firstY * source_.step) + firstX,
                              static_cast<int>(source_.step), endX - firstX, endY - firstY, copy, 4 * width, width,
                              height, firstY - y, firstX - x, source_.borderPixel);
    return {copy, std::ptrdiff_t{4} * width};
  }

  void Filter(ImageRect outputs, Windows windows) const {
    if (outputs.width < 1 || outputs.height < 1) return;
    FilterBlock({windows.first, windows.step, AddBytes(dst_, outputs.y * dstStep_) + outputs.x, dstStep_, outputs.width,
                 outputs.height},
                mask_, free_);
  }

  const Source<float> source_;
  float* const dst_;
  const std::ptrdiff_t dstStep_;
  const Mask mask_;
  float* free_;  // the rest of the work buffer
};

}  // namespace

Status BoxFilterBorder_32f(const float* pSrc, int srcStep, float* pDst, int dstStep, int roiWidth, int roiHeight,
                           int maskWidth, int maskHeight, BorderType border, const float* pBorderValue,
                           std::uint8_t* pBuffer) {
  if (AnyNull(pSrc, pDst, pBuffer)) return ErrNullPtr;
  if (srcStep < 1 || dstStep < 1) return ErrStep;
  if (IsEmpty({roiWidth, roiHeight})) return ErrSize;
  if (IsEmpty({maskWidth, maskHeight})) return ErrMaskSize;
  if (!BorderAccepted(border)) return ErrBorder;
  if ((border & 0xF) == BorderConstant && AnyNull(pBorderValue)) return ErrNullPtr;

  // In place, the destination step holds for both.
  const int step = pSrc == pDst ? dstStep : srcStep;
  const Source<float> source = {pSrc, step, {roiWidth, roiHeight}, 1, Border(border), pBorderValue};
  BoxFilter(source, pDst, dstStep, {maskWidth, maskHeight}, reinterpret_cast<float*>(AlignUp(pBuffer, 16))).Run();
  return StatusOk;
}

// The numbers are kept, since callers may have stored them.
Status BoxFilterBorderGetBufferSize(int roiWidth, int roiHeight, int maskWidth, int maskHeight, DataType dataType,
                                    int numChannels, int* pBufferSize) {
  if (AnyNull(pBufferSize)) return ErrNullPtr;
  if (IsEmpty({roiWidth, roiHeight})) return ErrSize;
  if (IsEmpty({maskWidth, maskHeight})) return ErrMaskSize;
  if (dataType != DataType8u && dataType != DataType16u && dataType != DataType16s && dataType != DataType32f)
    return ErrDataType;
  if (numChannels != 1 && numChannels != 3 && numChannels != 4) return ErrChannels;

  const Mask mask = {maskWidth, maskHeight};
  const bool words = dataType == DataType16u || dataType == DataType16s, oneChannel = numChannels == 1;
  const ByteCount width = roiWidth, height = roiHeight;
  const ByteCount allWidth = width + (maskWidth - 1), allHeight = height + (maskHeight - 1);  // with the border
  const ByteCount pixelBytes = ByteCount(numChannels) * (dataType == DataType8u ? 1 : words ? 2 : 4);

  const ByteCount bands = allWidth * ((maskHeight - 1 + ByteCount(mask.below())) * 2 + (maskHeight == 2)) +
                          allHeight * ((maskWidth - 1 + ByteCount(mask.right())) * 2 + (maskWidth == 2));
  ByteCount row = (width + maskWidth + 3) * (oneChannel ? 4 : 16);
  if (words && oneChannel) {
    const bool small = maskWidth == maskHeight && (maskWidth == 3 || maskWidth == 5);
    row = small ? RoundUp(width * 4, 32) * (maskWidth - 1) + 64 : row + (width + maskWidth) * 4 + 140;
  }
  const ByteCount rows = RoundUp(width * pixelBytes, 32) * (mask.above() + 1) + 64;
  const int rowTable = 4 * (mask.above() + 1);
  ByteCount interior = rows + rowTable;
  if (roiWidth / 2 < maskWidth || roiHeight / 2 < maskHeight)
    interior = Larger(rows, allWidth * allHeight * pixelBytes) + rowTable;
  else if (dataType == DataType32f && oneChannel)
    interior = RoundUp(width, 4) * maskHeight * 4 + 64;
  return StoreSize(bands * numChannels * 4 + row + interior, pBufferSize);
}

}  // namespace ryxcv
