// The Harris response and the suppression of lines: what they make of the means, their argument checks, and the size of
// their work buffer.
#include <algorithm>
#include <initializer_list>
#include <type_traits>

#include "core/check.h"
#include "features/structure/means.h"
#include "ryxcv/corners.h"

namespace ryxcv {
namespace {

// Scharr and central differences exist here for 3x3 only, and 5x5 goes with Sobel alone. An
// unknown type is reported before the mask is looked at.
Status CheckFilter(DerivFilterType filterType, MaskSize mask) {
  if (filterType != DerivFilterSobel && filterType != DerivFilterScharr && filterType != DerivFilterCentral)
    return ErrFilterType;
  return mask == MaskSize3x3 || (mask == MaskSize5x5 && filterType == DerivFilterSobel) ? StatusOk : ErrMaskSize;
}

// Checks the arguments, then has StructureMeans call back with rows of means, and writes one
// response per pixel. The rows come unit by unit, not from top to bottom, so each callback finds
// its place in the result from x and y alone.
template <class Src>
Status HarrisCorner(const Src* pSrc, int srcStep, float* pDst, int dstStep, ImageSize roiSize,
                    DerivFilterType filterType, MaskSize filterMask, int avgWndSize, float k, float scale,
                    BorderType borderType, Src borderValue, std::uint8_t* pBuffer) {
  if (AnyNull(pSrc, pDst, pBuffer)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  if (StepSplitsElement(srcStep, sizeof(Src)) || StepSplitsElement(dstStep, sizeof(float))) return ErrStepMultiple;
  if (const Status status = CheckFilter(filterType, filterMask)) return status;
  if (!BorderAccepted(borderType)) return ErrBorder;
  if (avgWndSize < 1) return ErrSize;
  if (srcStep < 1 || dstStep < 0) return ErrStep;
  // Later units read pixels beside their own, which earlier units would have replaced by results.
  // Pointers to bytes and floats can't be compared, hence the test at compile time.
  if constexpr (std::is_same_v<Src, float>)
    if (pSrc == pDst) return ErrInPlace;

  // The sums over the window instead of the means, to the fourth power.
  const double square = static_cast<double>(avgWndSize) * avgWndSize;
  // The response is a product of two means, so each brings in the window's area once: a side of 3
  // gives 9 * 9 = 81 times scale. The product is made in double, since an int would overflow from
  // a side of 46341 on.
  const float factor = static_cast<float>(square * square * scale);
  StructureMeans(pSrc, srcStep, roiSize, filterType, filterMask, avgWndSize, borderType, borderValue, pBuffer)
      .ForRows([=](int x, int y, int width, MeansRow means) {
        float* const out = AddBytes(pDst, std::ptrdiff_t{y} * dstStep) + x;
        // A row of 10 pixels has 8 in the first loop and 2 in the second. The width is that of the
        // unit, so the tiling decides which pixels take which path.
        const int fours = width / 4 * 4;
#pragma GCC ivdep
        for (int i = 0; i < fours; ++i) {
          const float xx = means.xx[i], xy = means.xy[i], yy = means.yy[i], trace = xx + yy;
          // Determinant less k times the squared trace. With k = 0.04, means of 4, 0, 4 (xx, xy,
          // yy) give 16 - 2.56 = 13.44, while 4, 0, 0 give 0 - 0.64, so an edge in one direction
          // comes out negative.
          out[i] = ((xx * yy - xy * xy) - trace * (k * trace)) * factor;
        }
        // Subtracting in this order can round differently, so joining the loops could change the
        // last bits of up to three pixels in a unit's row.
        for (int i = fours; i < width; ++i) {  // the same in another order
          const float xx = means.xx[i], xy = means.xy[i], yy = means.yy[i], trace = xx + yy;
          out[i] = ((xx * yy - trace * (k * trace)) - xy * xy) * factor;
        }
      });
  return StatusOk;
}

// Size of the means of one unit, in 64 bits because a large window can push it past int. A
// bordered unit may need a widened copy of its products.
struct StructureUnit {
  std::int64_t width, height;
  bool bordered;
};

// The largest unit decides. The numbers are kept, since callers may have stored them; they exceed what is needed.
template <class Src>
Status StructureBufferSize(ImageSize roiSize, MaskSize mask, int avgWndSize, DataType dataType, int* pBufferSize) {
  const StructureReach reach(avgWndSize, mask);
  ByteCount largest = 0;
  // Raises `largest` to the need of each unit and stops at the first error. A maximum is enough
  // because units run one after another in the same buffer.
  const auto addUnits = [&](std::initializer_list<StructureUnit> units) -> Status {
    for (const auto& [width, height, bordered] : units) {
      // Products are needed wherever a window reaches: a tile of 96x88 with a window of 3 needs
      // 98x90. Sides whose border is made need fewer, so this is an upper bound there.
      const std::int64_t productsWidth = width + reach.windowBoth(), productsHeight = height + reach.windowBoth();
      // Must come before the casts to int below.
      if (std::max({width, height, productsWidth, productsHeight}) > INT32_MAX) return ErrSizeTooLarge;
      int derivatives = 0, means = 0;
      if (const Status status = GradientGetBufferSize(static_cast<int>(productsWidth), static_cast<int>(productsHeight),
                                                      mask, dataType, 1, &derivatives))
        return status;
      if (const Status status = BoxFilterBorderGetBufferSize(static_cast<int>(width), static_cast<int>(height),
                                                             avgWndSize, avgWndSize, DataType32f, 1, &means))
        return status;
      // Rows are padded as in StructureMeans::Plane: 98 floats take 392 bytes, rounded up to 416.
      const auto plane = [w = productsWidth, h = productsHeight](std::size_t elementBytes) {
        return RoundUp(ByteCount(w) * elementBytes, 32) * h;
      };
      const ByteCount products = plane(sizeof(float));
      // Derivatives are finished before averaging starts, so both can share this space. A bordered
      // unit adds one more plane of floats for the copy that CopyBorder fills.
      const ByteCount work = Larger(derivatives, bordered ? products + means : ByteCount(means));
      // Three planes of products, two of derivatives, the work space, and 64 bytes for aligning
      // the start of the buffer.
      largest =
          Larger(largest, products * 3 + plane(sizeof(typename StructureSource<Src>::Derivative)) * 2 + work + 64);
    }
    return StatusOk;
  };

  const int width = roiSize.width, height = roiSize.height;
  // ForRows takes its tile from the interior only. The whole region as limit can only give an
  // equal or larger tile, so the size still suffices.
  const ImageSize tile = StructureTile<Src>(roiSize, reach);
  // The same split as in ForRows: one unit if the sides leave no interior, else a tile and the
  // strips above, left, right and below. Left and right strips are counted at full height, though
  // they run shorter.
  const Status status = reach.Covers(roiSize) ? addUnits({{width, height, true}})
                                              : addUnits({{tile.width, tile.height, false},
                                                          {width, reach.before(), true},
                                                          {reach.before(), height, true},
                                                          {reach.after(), height, true},
                                                          {width, reach.after(), true}});
  return status != StatusOk ? status : StoreSize(largest, pBufferSize);
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// The filter type is not asked for, so 5x5 passes here even though the filters take it with Sobel
// only.
Status RYXCV_CALL ryxiHarrisCornerGetBufferSize(ImageSize roiSize, MaskSize filterMask, int avgWndSize,
                                                DataType dataType, int numChannels, int* pBufferSize) {
  if (AnyNull(pBufferSize)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  if (filterMask != MaskSize3x3 && filterMask != MaskSize5x5) return ErrMaskSize;
  if (dataType != DataType8u && dataType != DataType32f) return ErrDataType;
  if (numChannels != 1) return ErrChannels;
  if (avgWndSize == 0) return ErrSize;
  // The pixel type sets the size of derivative elements and of tiles, so the two queries can
  // differ for the same region.
  const auto query = dataType == DataType8u ? StructureBufferSize<std::uint8_t> : StructureBufferSize<float>;
  return query(roiSize, filterMask, avgWndSize, dataType, pBufferSize);
}

#define HARRIS_CORNER(name, Src)                                                                                \
  Status RYXCV_CALL name(const Src* pSrc, int srcStep, float* pDst, int dstStep, ImageSize roiSize,             \
                         DerivFilterType filterType, MaskSize filterMask, int avgWndSize, float k, float scale, \
                         BorderType borderType, Src borderValue, std::uint8_t* pBuffer) {                       \
    return HarrisCorner(pSrc, srcStep, pDst, dstStep, roiSize, filterType, filterMask, avgWndSize, k, scale,    \
                        borderType, borderValue, pBuffer);                                                      \
  }
HARRIS_CORNER(ryxiHarrisCorner_32f_C1R, float)
HARRIS_CORNER(ryxiHarrisCorner_8u32f_C1R, std::uint8_t)

Status RYXCV_CALL ryxiLineSuppressionGetBufferSize(ImageSize roiSize, MaskSize filterMask, int avgWndSize,
                                                   DataType dataType, int numChannels, int* pBufferSize) {
  // Both functions run the same StructureMeans units and write straight to the caller's image, so
  // their needs are equal.
  return ryxiHarrisCornerGetBufferSize(roiSize, filterMask, avgWndSize, dataType, numChannels, pBufferSize);
}

// Copies the feature image, with 0 wherever the structure around a pixel runs mainly in one
// direction.
Status RYXCV_CALL ryxiLineSuppression_8u_C1R(const std::uint8_t* pSrc, int srcStep, const std::uint8_t* pFeature,
                                             int featureStep, std::uint8_t* pDst, int dstStep, ImageSize roiSize,
                                             DerivFilterType filterType, MaskSize filterMask, int avgWndSize,
                                             float threshold, BorderType borderType, std::uint8_t borderValue,
                                             std::uint8_t* pBuffer) {
  if (AnyNull(pSrc, pFeature, pDst, pBuffer)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  if (const Status status = CheckFilter(filterType, filterMask)) return status;
  if (!BorderAccepted(borderType)) return ErrBorder;
  if (avgWndSize < 1) return ErrSize;
  if (srcStep < 1 || featureStep < 0 || dstStep < 0) return ErrStep;
  if (pFeature == pDst) return ErrInPlace;

  StructureMeans(pSrc, srcStep, roiSize, filterType, filterMask, avgWndSize, borderType, borderValue, pBuffer)
      .ForRows([=](int x, int y, int width, MeansRow means) {
        const std::uint8_t* const feature = AddBytes(pFeature, std::ptrdiff_t{y} * featureStep) + x;
        std::uint8_t* const out = AddBytes(pDst, std::ptrdiff_t{y} * dstStep) + x;
#pragma GCC ivdep
        for (int i = 0; i < width; ++i) {
          const float xx = means.xx[i], xy = means.xy[i], yy = means.yy[i], trace = xx + yy;
          // Both sides are quadratic in the means, so their scale cancels and no factor is needed
          // as for Harris. With a threshold of 10, means of 2, 0, 2 give 16 > 40 and keep the
          // feature; 4, 0, 0 give 16 > 0 and clear it. Where all means are 0, 0 > 0 fails and the
          // feature stays; a quotient would be undefined there.
          const bool onLine = trace * trace > (xx * yy - xy * xy) * threshold;
          out[i] = onLine ? 0 : feature[i];
        }
      });
  return StatusOk;
}
