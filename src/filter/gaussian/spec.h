// The record that holds a Gaussian kernel, at whatever address the caller chose. It has no pointers: each table starts
// at the first aligned address behind its header.
//
//   ryxiFilterGaussianInit_L builds   header, half kernel
//   ryxiFilterGaussianInit builds     header, full kernel; header, half kernel
//
// The filters read the half kernel alone: 5 taps a b c b a are stored as a b c.
#pragma once

#include "core/check.h"
#include "core/memory.h"
#include "ryxcv/filter_gaussian.h"

struct [[gnu::packed]] FilterGaussianSpec {
  std::int32_t kernelSize;
  std::int32_t layout;  // 20 in front of a full kernel, 64 in front of a half kernel
  DataType dataType;
  BorderType borderType;  // set in front of a full kernel only
  std::int32_t shift;     // taps of the full kernel are multiplied by 2^shift
};

namespace ryxcv {

constexpr bool GaussianKernelSizeAccepted(int kernelSize) { return kernelSize >= 3 && kernelSize % 2 == 1; }

// With all four sides in memory the kind means nothing.
constexpr BorderType GaussianBorder(BorderType borderType) {
  return (borderType & ~0xF) == BorderInMem ? BorderType{BorderInMem} : borderType;
}

// The bytes of a header with its full kernel.
constexpr ByteCount GaussianLegacyPartSize(DataType dataType, int kernelSize) {
  return dataType == DataType32f ? ByteCount(kernelSize) * 16 + 32 : ByteCount(kernelSize) * 8 + 36;
}

inline const float* GaussianHalfKernel(const FilterGaussianSpec* pSpec) {
  return AlignUp(reinterpret_cast<const float*>(pSpec + 1), 64);
}

}  // namespace ryxcv
