// The size queries of the separable filter, and the functions that fill its specification.
#include "filter/separable/spec.h"

#include <cstring>

#include "core/check.h"

using namespace ryxcv;

// Init writes the row kernel at this distance from the record's start and stores the same number
// as its offset, so the two must change together.
static constexpr std::uint32_t kKernelsAt = 64;
// The ten 4-byte fields take 40 bytes. A record that grew past 64 would have its last fields
// overwritten when Init copies the row kernel in.
static_assert(sizeof(FilterSeparableSpec) <= kKernelsAt);

static bool KernelTypeAccepted(DataType type) { return type == DataType16s || type == DataType32f; }
static bool ChannelsAccepted(int channels) { return channels == 1 || channels == 3 || channels == 4; }
// Gives 4 for every type but 16s, so callers test KernelTypeAccepted first.
static int TapBytes(DataType kernelType) { return kernelType == DataType16s ? 2 : 4; }

// The width becomes a ByteCount before the addition, so the sum is not formed in int. A 5x3 kernel
// of 16-bit taps gives (5 + 3) * 2 = 16 bytes.
static ByteCount KernelBytes(ImageSize kernelSize, int tapBytes) {
  return (ByteCount(kernelSize.width) + kernelSize.height) * tapBytes;
}

Status RYXCV_CALL ryxiFilterSeparableGetSpecSize_L(ImageSize kernelSize, DataType kernelType, int channels,
                                                   int* pSpecSize) {
  // The size is tested before the pointer: an empty kernel together with a null pSpecSize gives
  // ErrSize.
  if (IsEmpty(kernelSize)) return ErrSize;
  if (AnyNull(pSpecSize)) return ErrNullPtr;
  if (!KernelTypeAccepted(kernelType)) return ErrDataType;
  if (!ChannelsAccepted(channels)) return ErrChannelCount;
  // A 5x3 kernel of 16-bit taps needs 16 + 64 + 63 = 143 bytes. Init uses pSpec as given, so the
  // 63 spare bytes let a caller move the start up to a 64-byte boundary.
  return StoreSize(KernelBytes(kernelSize, TapBytes(kernelType)) + (kKernelsAt + 63), pSpecSize);
}

Status RYXCV_CALL ryxiFilterSeparableGetSpecSize(ImageSize kernelSize, DataType kernelType, int channels,
                                                 int* pSpecSize) {
  // Tested ahead of the forwarded call so that a null pointer wins over an empty kernel, the
  // reverse of the _L variant.
  if (AnyNull(pSpecSize)) return ErrNullPtr;
  return ryxiFilterSeparableGetSpecSize_L(kernelSize, kernelType, channels, pSpecSize);
}

Status RYXCV_CALL ryxiFilterSeparableGetBufferSize_L(ImageSize roiSize, ImageSize kernelSize, DataType dataType,
                                                     DataType kernelType, int channels, int* pBufferSize) {
  if (IsEmpty(roiSize) || IsEmpty(kernelSize)) return ErrSize;
  if (AnyNull(pBufferSize)) return ErrNullPtr;
  // The data type is only checked; it does not enter the size, because the ring is counted in
  // 4-byte values for all four types.
  if (dataType != DataType8u && dataType != DataType16u && dataType != DataType16s && dataType != DataType32f)
    return ErrDataType;
  if (!KernelTypeAccepted(kernelType)) return ErrDataType;
  if (!ChannelsAccepted(channels)) return ErrChannelCount;

  // WorkArea needs less. The numbers are kept, since callers may have stored them.
  const ByteCount kW = kernelSize.width, kH = kernelSize.height;
  // One row for each column tap, each with room for the border pixels. A 640-pixel row under a 5x3
  // kernel with one channel takes (640 + 4) * 1 * 3 * 4 = 7728 bytes.
  const ByteCount ring = (ByteCount(roiSize.width) + (kernelSize.width - 1)) * channels * kH * 4;
  // For that example with 16-bit taps: 640 + 40 + 12 + 7728 = 8420 bytes. WorkArea uses at most 15
  // + 20 + 12 + 7728 = 7775 of them.
  return StoreSize(kW * 128 + kW * channels * TapBytes(kernelType) * 4 + kH * 4 + ring, pBufferSize);
}

Status RYXCV_CALL ryxiFilterSeparableGetBufferSize(ImageSize roiSize, ImageSize kernelSize, DataType dataType,
                                                   DataType kernelType, int channels, int* pBufferSize) {
  // As in the spec size query, null is reported before an empty size here.
  if (AnyNull(pBufferSize)) return ErrNullPtr;
  return ryxiFilterSeparableGetBufferSize_L(roiSize, kernelSize, dataType, kernelType, channels, pBufferSize);
}

// All checks come before the first write, so a failed call leaves the record as it was.
template <class Tap>
static Status Init(const Tap* rowKernel, const Tap* columnKernel, ImageSize kernelSize, int divisor, int reserved,
                   bool dataTypeAccepted, int channels, FilterSeparableSpec* spec) {
  if (AnyNull(rowKernel, spec, columnKernel)) return ErrNullPtr;
  if (IsEmpty(kernelSize)) return ErrSize;
  if (!dataTypeAccepted) return ErrDataType;
  if (!ChannelsAccepted(channels)) return ErrChannelCount;
  if (divisor == 0) return ErrDivisor;
  // Keeps the end of the column kernel within INT32_MAX bytes of the record's start, so the
  // narrowing of its offset to 32 bits below loses nothing.
  if (KernelBytes(kernelSize, sizeof(Tap)).value() > INT32_MAX - kKernelsAt) return ErrSizeTooLarge;

  const std::size_t rowBytes = kernelSize.width * sizeof(Tap), columnBytes = kernelSize.height * sizeof(Tap);
  // Five row taps put the column kernel at 64 + 10 = 74 for 16-bit taps and at 64 + 20 = 84 for
  // floats.
  const auto columnKernelAt = static_cast<std::uint32_t>(kKernelsAt + rowBytes);
  constexpr bool kIsFloat = kKernelKind<Tap> == KernelKind::Float;
  *spec = {.kernelKind = kKernelKind<Tap>,
           .kernelWidth = kernelSize.width,
           .kernelHeight = kernelSize.height,
           .divisor = divisor,
           .reserved = reserved,
           .rowKernel16s = kIsFloat ? 0 : kKernelsAt,
           .rowKernel32f = kIsFloat ? kKernelsAt : 0,
           .columnKernel16s = kIsFloat ? 0 : columnKernelAt,
           .columnKernel32f = kIsFloat ? columnKernelAt : 0,
           .channels = channels};
  // The caller's kernels may be those of this very record.
  auto* const kernels = reinterpret_cast<std::uint8_t*>(spec) + kKernelsAt;
  // Source and target may overlap, which memcpy does not allow.
  std::memmove(kernels, rowKernel, rowBytes);
  std::memmove(kernels + rowBytes, columnKernel, columnBytes);
  return StatusOk;
}

Status RYXCV_CALL ryxiFilterSeparableInit_16s_L(const std::int16_t* pRowKernel, const std::int16_t* pColumnKernel,
                                                ImageSize kernelSize, int divisor, int reserved, DataType dataType,
                                                int channels, FilterSeparableSpec* pSpec) {
  // The record has no field for the data type, so it is tested here and not kept.
  const bool accepted = dataType == DataType8u || dataType == DataType16s;
  return Init(pRowKernel, pColumnKernel, kernelSize, divisor, reserved, accepted, channels, pSpec);
}

Status RYXCV_CALL ryxiFilterSeparableInit_16s(const std::int16_t* pRowKernel, const std::int16_t* pColumnKernel,
                                              ImageSize kernelSize, int divisor, int reserved, DataType dataType,
                                              int channels, FilterSeparableSpec* pSpec) {
  // No null test is needed first, since Init itself tests the pointers before anything else.
  return ryxiFilterSeparableInit_16s_L(pRowKernel, pColumnKernel, kernelSize, divisor, reserved, dataType, channels,
                                       pSpec);
}

Status RYXCV_CALL ryxiFilterSeparableInit_32f_L(const float* pRowKernel, const float* pColumnKernel,
                                                ImageSize kernelSize, DataType dataType, int channels,
                                                FilterSeparableSpec* pSpec) {
  const bool accepted = dataType == DataType8u || dataType == DataType16u || dataType == DataType32f;
  // Float taps carry their own scale: the divisor is fixed at 1, so ErrDivisor cannot occur on
  // this path.
  return Init(pRowKernel, pColumnKernel, kernelSize, 1, 0, accepted, channels, pSpec);
}

Status RYXCV_CALL ryxiFilterSeparableInit_32f(const float* pRowKernel, const float* pColumnKernel, ImageSize kernelSize,
                                              DataType dataType, int channels, FilterSeparableSpec* pSpec) {
  return ryxiFilterSeparableInit_32f_L(pRowKernel, pColumnKernel, kernelSize, dataType, channels, pSpec);
}
