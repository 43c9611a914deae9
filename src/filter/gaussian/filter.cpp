// The exported Gaussian filters and their argument checks. The _L form does the work; the older form finds the half
// kernel in its own record first, and the Border form also takes the border type from there.
#include "core/cache.h"
#include "filter/gaussian/ring.h"

namespace ryxcv {
namespace {

// Filters images with a Gaussian kernel whose half is kept in a prepared record. Calls run down a
// chain: FilterBorder takes the border type from the record and calls Filter, which steps over the
// record's first part and calls Filter_L, which makes the full checks and hands the work to a
// GaussianRowRing in the caller's buffer. The exported functions enter this chain at one of the
// three places. Since each stage checks before it reads, the same mistake can give different
// statuses in different forms.
template <class T, int kChannels>
Status Filter_L(const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize roiSize, BorderType borderType,
                const T* pBorderValue, const FilterGaussianSpec* pSpec, std::uint8_t* pBuffer) {
  // pBorderValue is left out, since it may be null unless the border is constant; that is checked
  // once the border kind is known.
  if (AnyNull(pSrc, pDst, pSpec, pBuffer)) return ErrNullPtr;
  // A row needs width * channels * sizeof(T) bytes: 120 for ten pixels of three floats. This comes
  // before the check for an empty size, so a short step is reported first.
  for (const int step : {srcStep, dstStep})
    if (StepTooShort(step, roiSize.width, kChannels * sizeof(T))) return ErrStep;
  if (IsEmpty(roiSize)) return ErrSize;
  if (StepSplitsElement(srcStep, sizeof(T)) || StepSplitsElement(dstStep, sizeof(T))) return ErrStepMultiple;
  // The type is converted first, so that the check and the Border below both see the converted
  // one.
  borderType = GaussianBorder(borderType);
  if (!BorderAccepted(borderType)) return ErrBorder;
  const Border border(borderType);
  if (border.kind == BorderKind::Constant && AnyNull(pBorderValue)) return ErrNullPtr;
  if (!GaussianKernelSizeAccepted(pSpec->kernelSize)) return ErrBadArg;

  // The ring gets pBorderValue as a pointer, which has to stay valid until Filter returns.
  GaussianRowRing<T> ring({pSrc, srcStep, roiSize, kChannels, border, pBorderValue}, pSpec, pBuffer);
  // Bytes gain nothing from passing by the cache.
  const std::int64_t bytes = std::int64_t{roiSize.width} * roiSize.height * kChannels * 2 * sizeof(T);
  // The bytes of source and destination together: 4000 x 3000 pixels of three 16-bit channels make
  // 144,000,000. The product starts from a 64-bit width, as large images would overflow an int.
  const bool stream = sizeof(T) > 1 && ExceedsCache(bytes);
  ring.Filter(pDst, dstStep, stream);
  if (stream) _mm_sfence();  // other threads see the result before what the caller writes next
  return StatusOk;
}

// The older record has a part of its own in front, and the record that Filter_L reads lies right
// behind it. The steps are only checked for being positive here, so a 10 x 0 image of bytes with a
// step of 5 gives ErrSize, where Filter_L gives ErrStep.
template <class T, int kChannels>
Status Filter(const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize roiSize, BorderType borderType,
              const T* pBorderValue, const FilterGaussianSpec* pSpec, std::uint8_t* pBuffer) {
  if (AnyNull(pSrc, pDst, pSpec, pBuffer)) return ErrNullPtr;
  if (srcStep < 1 || dstStep < 1) return ErrStep;
  if (IsEmpty(roiSize)) return ErrSize;
  // Must precede the computation of the part's size, which depends on kernelSize and is taken with
  // value(). Filter_L checks the size in the second part again.
  if (!GaussianKernelSizeAccepted(pSpec->kernelSize)) return ErrBadArg;
  const FilterGaussianSpec* const secondPart =
      AddBytes(pSpec, GaussianLegacyPartSize(pSpec->dataType, pSpec->kernelSize).value());
  return Filter_L<T, kChannels>(pSrc, srcStep, pDst, dstStep, roiSize, borderType, pBorderValue, secondPart, pBuffer);
}

// The null check stands here, although Filter repeats it, because borderType is read from the
// record before Filter is called.
template <class T, int kChannels>
Status FilterBorder(const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize roiSize, const T* pBorderValue,
                    const FilterGaussianSpec* pSpec, std::uint8_t* pBuffer) {
  if (AnyNull(pSpec)) return ErrNullPtr;
  return Filter<T, kChannels>(pSrc, srcStep, pDst, dstStep, roiSize, pSpec->borderType, pBorderValue, pSpec, pBuffer);
}

}  // namespace
}  // namespace ryxcv

// `form` is Filter or Filter_L, which take the same parameters, so one macro serves both.
#define FILTER(name, T, channels, form)                                                                               \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize roiSize, BorderType borderType,  \
                         const T* pBorderValue, const FilterGaussianSpec* pSpec, uint8_t* pBuffer) {                  \
    return ryxcv::form<T, channels>(pSrc, srcStep, pDst, dstStep, roiSize, borderType, pBorderValue, pSpec, pBuffer); \
  }
// `value` is what the function takes as its border value, `address` where that lies.
#define FILTER_BORDER(name, T, channels, value, address)                                                     \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize roiSize, value,         \
                         const FilterGaussianSpec* pSpec, uint8_t* pBuffer) {                                \
    return ryxcv::FilterBorder<T, channels>(pSrc, srcStep, pDst, dstStep, roiSize, address, pSpec, pBuffer); \
  }

// Records are not interchangeable between the forms: the _L functions read theirs where pSpec
// points, the others skip a first part. The one-channel Border functions take the border value
// itself and pass the address of their parameter, which is never null and lives until the filter
// is done; those for three channels pass on the caller's pointer.
FILTER(ryxiFilterGaussian_8u_C1R_L, uint8_t, 1, Filter_L)
FILTER(ryxiFilterGaussian_8u_C3R_L, uint8_t, 3, Filter_L)
FILTER(ryxiFilterGaussian_16u_C1R_L, uint16_t, 1, Filter_L)
FILTER(ryxiFilterGaussian_16u_C3R_L, uint16_t, 3, Filter_L)
FILTER(ryxiFilterGaussian_16s_C1R_L, int16_t, 1, Filter_L)
FILTER(ryxiFilterGaussian_16s_C3R_L, int16_t, 3, Filter_L)
FILTER(ryxiFilterGaussian_32f_C1R_L, float, 1, Filter_L)
FILTER(ryxiFilterGaussian_32f_C3R_L, float, 3, Filter_L)

FILTER(ryxiFilterGaussian_8u_C1R, uint8_t, 1, Filter)
FILTER(ryxiFilterGaussian_8u_C3R, uint8_t, 3, Filter)
FILTER(ryxiFilterGaussian_16u_C1R, uint16_t, 1, Filter)
FILTER(ryxiFilterGaussian_16u_C3R, uint16_t, 3, Filter)
FILTER(ryxiFilterGaussian_16s_C1R, int16_t, 1, Filter)
FILTER(ryxiFilterGaussian_16s_C3R, int16_t, 3, Filter)
FILTER(ryxiFilterGaussian_32f_C1R, float, 1, Filter)
FILTER(ryxiFilterGaussian_32f_C3R, float, 3, Filter)

FILTER_BORDER(ryxiFilterGaussianBorder_8u_C1R, uint8_t, 1, uint8_t borderValue, &borderValue)
FILTER_BORDER(ryxiFilterGaussianBorder_8u_C3R, uint8_t, 3, const uint8_t* pBorderValue, pBorderValue)
FILTER_BORDER(ryxiFilterGaussianBorder_16u_C1R, uint16_t, 1, uint16_t borderValue, &borderValue)
FILTER_BORDER(ryxiFilterGaussianBorder_16u_C3R, uint16_t, 3, const uint16_t* pBorderValue, pBorderValue)
FILTER_BORDER(ryxiFilterGaussianBorder_16s_C1R, int16_t, 1, int16_t borderValue, &borderValue)
FILTER_BORDER(ryxiFilterGaussianBorder_16s_C3R, int16_t, 3, const int16_t* pBorderValue, pBorderValue)
FILTER_BORDER(ryxiFilterGaussianBorder_32f_C1R, float, 1, float borderValue, &borderValue)
FILTER_BORDER(ryxiFilterGaussianBorder_32f_C3R, float, 3, const float* pBorderValue, pBorderValue)
