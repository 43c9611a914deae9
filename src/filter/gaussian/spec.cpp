// Gaussian kernels: how much memory they and their filters need, and how they are built.
#include "filter/gaussian/spec.h"

#include <algorithm>
#include <cmath>

#include "core/vector.h"
#include "filter/gaussian/ring.h"
#include "ryxcv/filter_pipeline.h"

namespace ryxcv {
namespace {

// The first failing test decides the status: kernel size, then data type, then channels. Callers
// return whatever is not zero, so StatusOk has to be zero.
Status CheckKernel(int kernelSize, DataType dataType, int channels) {
  if (!GaussianKernelSizeAccepted(kernelSize)) return ErrBadArg;
  if (dataType != DataType8u && dataType != DataType16u && dataType != DataType16s && dataType != DataType32f)
    return ErrDataType;
  return channels == 1 || channels == 3 ? StatusOk : ErrChannelCount;
}

// An empty image is reported before any fault of the kernel.
Status CheckKernel(ImageSize roiSize, int kernelSize, DataType dataType, int channels) {
  return IsEmpty(roiSize) ? ErrSize : CheckKernel(kernelSize, dataType, channels);
}

// Room for the weights up to and including the middle one: 5 taps take 3 floats, so 12 + 128
// bytes. The 128 cover the header and the up to 63 bytes skipped to reach a 64-byte boundary. The
// LL keeps kernelSize + 1 from overflowing at the largest int, which is odd and so passes the
// check.
constexpr ByteCount HalfKernelPartSize(int kernelSize) { return ByteCount((kernelSize + 1LL) / 2) * 4 + 128; }

// The buffer of the older form also has room for that of a row filter and of a column filter.
struct PipelineQueries {
  DataType dataType;
  int channels;
  decltype(&ryxiFilterRowBorderPipelineGetBufferSize_32f_C1R) row, column;
};
// There is an entry for each pair of type and channel count that CheckKernel lets through. A pair
// accepted there but absent here would silently count both pipeline buffers as 0 bytes.
constexpr PipelineQueries kPipelineQueries[] = {
    {DataType8u, 1, ryxiFilterRowBorderPipelineGetBufferSize_8u16s_C1R,
     ryxiFilterColumnPipelineGetBufferSize_16s8u_C1R},
    {DataType8u, 3, ryxiFilterRowBorderPipelineGetBufferSize_8u16s_C3R,
     ryxiFilterColumnPipelineGetBufferSize_16s8u_C3R},
    {DataType16u, 1, ryxiFilterRowBorderPipelineGetBufferSize_16u_C1R, ryxiFilterColumnPipelineGetBufferSize_16u_C1R},
    {DataType16u, 3, ryxiFilterRowBorderPipelineGetBufferSize_16u_C3R, ryxiFilterColumnPipelineGetBufferSize_16u_C3R},
    {DataType16s, 1, ryxiFilterRowBorderPipelineGetBufferSize_16s_C1R, ryxiFilterColumnPipelineGetBufferSize_16s_C1R},
    {DataType16s, 3, ryxiFilterRowBorderPipelineGetBufferSize_16s_C3R, ryxiFilterColumnPipelineGetBufferSize_16s_C3R},
    {DataType32f, 1, ryxiFilterRowBorderPipelineGetBufferSize_32f_C1R, ryxiFilterColumnPipelineGetBufferSize_32f_C1R},
    {DataType32f, 3, ryxiFilterRowBorderPipelineGetBufferSize_32f_C3R, ryxiFilterColumnPipelineGetBufferSize_32f_C3R}};

// The sizes stay ByteCounts here; the caller narrows them to int with StoreSize. On an error
// neither is written.
Status GaussianLegacySizes(ImageSize roiSize, int kernelSize, DataType dataType, int channels, ByteCount* pPartSize,
                           ByteCount* pBufferSize) {
  if (const Status status = CheckKernel(roiSize, kernelSize, dataType, channels)) return status;
  // An image lower than the kernel needs no more rows than it has: with 5 taps, 2 rows for a
  // height of 2, but 5 for 480.
  const int rows = std::min(roiSize.height, kernelSize);
  int rowFilter = 0, columnFilter = 0;
  for (const PipelineQueries& query : kPipelineQueries)
    if (query.dataType == dataType && query.channels == channels) {
      if (const Status status = query.row({roiSize.width, rows}, kernelSize, &rowFilter)) return status;
      if (const Status status = query.column({roiSize.width, rows}, kernelSize, &columnFilter)) return status;
    }

  const bool floats = dataType == DataType32f;
  // As a ByteCount, so that the sums below are not computed in int, where taps plus width could
  // overflow.
  const ByteCount taps = kernelSize;
  // In elements, not bytes: 10 pixels of 3 channels with 5 taps give 15 * 3 = 45, rounded up to
  // 48.
  const ByteCount rowLength = RoundUp((taps + roiSize.width) * channels, 8);
  const ByteCount edge = rowLength * 2 * (floats ? kernelSize : kernelSize / 2) + 16;
  const ByteCount ring = rowLength * (floats ? 4 : 2) * (taps + rows) + 64;
  // For integers this part grows with the full height of the image, for floats only with the rows
  // counted above.
  const ByteCount pointers = (taps + (floats ? rows : roiSize.height)) * 4 + 32;
  *pPartSize = GaussianLegacyPartSize(dataType, kernelSize);
  *pBufferSize = edge + edge + ring + (ByteCount(32) + rowFilter) + (ByteCount(32) + columnFilter) + pointers;
  return StatusOk;
}

// The bell curve. It is 1 in its middle, also where the square of sigma is too small for a float.
float Bell(int distance, float sigma) {
  // Without this, a square of sigma that underflows to 0 would give 0 / 0, and the NaN would
  // spread through the sum to all taps. The other distances then divide by zero to minus infinity,
  // whose exponential is 0, so the kernel just copies the middle pixel.
  if (distance == 0) return 1;
  const float x = static_cast<float>(distance);
  return std::exp(-(x * x) / (sigma * (sigma + sigma)));
}

// With 3 taps and sigma 1 the weights start as 0.607 and 1, their full sum is 2.213, and the table
// ends as 0.274 and 0.452. The outer weight counts twice, so the taps add up to 1 and flat areas
// keep their value. The border type in the header is not set.
void BuildHalfKernel(int kernelSize, float sigma, DataType dataType, FilterGaussianSpec* pSpec) {
  // The place of the table follows from the address of the spec. A spec moved to an address with
  // another remainder by 64 would be read at the wrong place.
  float* const half = const_cast<float*>(GaussianHalfKernel(pSpec));
  const int radius = kernelSize / 2;
  float outer = 0;
  // From the outermost tap inwards, the order in which SymmetricSum pairs the taps.
  for (int i = 0; i < radius; ++i) {
    half[i] = Bell(radius - i, sigma);
    outer += half[i] + half[i];
  }
  half[radius] = 1;
  DivideByConstant_32f(1 + outer, half, radius + 1);

  pSpec->kernelSize = kernelSize;
  pSpec->layout = 64;
  pSpec->dataType = dataType;
  pSpec->shift = 0;
}

// Fixed-point taps, or floats four times each. No filter reads them.
void BuildFullKernel(int kernelSize, float sigma, BorderType borderType, DataType dataType, FilterGaussianSpec* pSpec) {
  // A middle tap of 1, as a tiny sigma gives, becomes 32768 at a shift of 15. That fits an
  // unsigned 16-bit word but not a signed one.
  const int shift = dataType == DataType32f ? 0 : dataType == DataType8u ? 12 : 15;
  const std::size_t tapBytes = dataType == DataType32f ? 4 * sizeof(float) : sizeof(std::uint16_t);

  std::uint8_t* const start = reinterpret_cast<std::uint8_t*>(pSpec);
  // With floats and 3 taps the part has 80 bytes and the table 48, so the table starts at byte 32
  // at the latest.
  std::uint8_t* const end = start + GaussianLegacyPartSize(dataType, kernelSize).value();
  // At some addresses the aligned table would reach into the part behind.
  std::uint8_t* tap = std::min(AlignUp(start + sizeof(*pSpec), 16), end - kernelSize * tapBytes);

  const int radius = kernelSize / 2;
  float sum = 0;
  for (int i = -radius; i <= radius; ++i) sum += Bell(i, sigma);
  // Each tap is rounded by itself, so fixed-point taps may miss 2^shift in total: 3 taps with
  // sigma 1 and a shift of 12 give 1123, 1851, 1123, which is 4097.
  for (int i = -radius; i <= radius; ++i, tap += tapBytes) {
    const float value = Bell(i, sigma) / sum;
    const float fourTimes[] = {value, value, value, value};
    const auto fixedPoint = static_cast<std::uint16_t>(static_cast<int>(value * static_cast<float>(1 << shift) + 0.5));
    // Copied as bytes, because a table moved forward to fit may start at an unaligned address.
    std::memcpy(tap, dataType == DataType32f ? static_cast<const void*>(fourTimes) : &fixedPoint, tapBytes);
  }
  *pSpec = {kernelSize, 20, dataType, borderType, shift};
}

Status GaussianLegacyInit(ImageSize roiSize, int kernelSize, float sigma, BorderType borderType, DataType dataType,
                          int channels, FilterGaussianSpec* pSpec, const std::uint8_t* pBuffer) {
  if (AnyNull(pSpec, pBuffer)) return ErrNullPtr;
  if (const Status status = CheckKernel(roiSize, kernelSize, dataType, channels)) return status;
  // Written as a negation so that a NaN fails too.
  if (!(sigma > 0)) return ErrBadArg;
  // Tested as given, without GaussianBorder, so the kind is not dropped here when all sides are in
  // memory.
  if (!BorderAccepted(borderType)) return ErrBorder;
  BuildFullKernel(kernelSize, sigma, borderType, dataType, pSpec);
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

Status RYXCV_CALL ryxiFilterGaussianGetSpecSize_L(int kernelSize, DataType dataType, int channels, int* pSpecSize,
                                                  int* pInitBufferSize) {
  if (AnyNull(pSpecSize, pInitBufferSize)) return ErrNullPtr;
  if (const Status status = CheckKernel(kernelSize, dataType, channels)) return status;
  // Stored first, so that a size that does not fit leaves the other output untouched.
  if (const Status status = StoreSize(HalfKernelPartSize(kernelSize), pSpecSize)) return status;
  *pInitBufferSize = 64;
  return StatusOk;
}

Status RYXCV_CALL ryxiFilterGaussianGetSpecSize(int kernelSize, DataType dataType, int channels, int* pSpecSize,
                                                int* pInitBufferSize) {
  return ryxiFilterGaussianGetSpecSize_L(kernelSize, dataType, channels, pSpecSize, pInitBufferSize);
}

Status RYXCV_CALL ryxiFilterGaussianGetBufferSize_L(ImageSize roiSize, int kernelSize, DataType dataType,
                                                    BorderType borderType, int channels, int* pBufferSize) {
  if (AnyNull(pBufferSize)) return ErrNullPtr;
  if (const Status status = CheckKernel(roiSize, kernelSize, dataType, channels)) return status;
  if (!BorderAccepted(GaussianBorder(borderType))) return ErrBorder;
  // The ring holds floats whatever the data type, and the height plays no part. 640 pixels of one
  // channel with 5 taps need 6 rows of 2560 bytes, plus 60 + 64.
  return StoreSize(GaussianRowRingSize(roiSize.width, channels, kernelSize), pBufferSize);
}

Status RYXCV_CALL ryxiFilterGaussianGetBufferSize(ImageSize roiSize, int kernelSize, DataType dataType, int channels,
                                                  int* pSpecSize, int* pBufferSize) {
  if (AnyNull(pSpecSize, pBufferSize)) return ErrNullPtr;
  ByteCount legacyPart = 0, legacyBuffer = 0;
  if (const Status status = GaussianLegacySizes(roiSize, kernelSize, dataType, channels, &legacyPart, &legacyBuffer))
    return status;
  const ByteCount buffer = GaussianRowRingSize(roiSize.width, channels, kernelSize);
  // The spec has room for both parts that ryxiFilterGaussianInit builds: for 8-bit data and 3
  // taps, 60 + 136 bytes. The buffer is the larger of the two needs, as the ring must fit as well.
  return StoreSize(legacyPart + HalfKernelPartSize(kernelSize), pSpecSize,
                   std::max(legacyBuffer.value(), buffer.value()), pBufferSize);
}

Status RYXCV_CALL ryxiFilterGaussianInit_L(ImageSize roiSize, int kernelSize, float sigma, BorderType borderType,
                                           DataType dataType, int channels, FilterGaussianSpec* pSpec,
                                           uint8_t* pBuffer) {
  if (AnyNull(pSpec, pBuffer)) return ErrNullPtr;
  if (const Status status = CheckKernel(roiSize, kernelSize, dataType, channels)) return status;
  if (sigma <= 0) return ErrBadArg;  // unlike the older form, accepts a NaN
  if (!BorderAccepted(GaussianBorder(borderType))) return ErrBorder;
  // The image size and border type were only checked; neither is kept in the spec.
  BuildHalfKernel(kernelSize, sigma, dataType, pSpec);
  return StatusOk;
}

Status RYXCV_CALL ryxiFilterGaussianInit(ImageSize roiSize, int kernelSize, float sigma, BorderType borderType,
                                         DataType dataType, int channels, FilterGaussianSpec* pSpec, uint8_t* pBuffer) {
  if (const Status status =
          GaussianLegacyInit(roiSize, kernelSize, sigma, borderType, dataType, channels, pSpec, pBuffer))
    return status;
  // The half kernel gets a header of its own directly behind the first part, at any alignment; the
  // header is packed and its table is aligned anew.
  return ryxiFilterGaussianInit_L(roiSize, kernelSize, sigma, borderType, dataType, channels,
                                  AddBytes(pSpec, GaussianLegacyPartSize(dataType, kernelSize).value()), pBuffer);
}
