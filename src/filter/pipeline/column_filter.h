// What all column filters share: the arguments and their checks, and the loop over the rows.
//
// A filter says how it sums, in a class with one function:
//
//   void Row(const Source* const* rows, Result* result, int length, int y)
//       writes the `length` elements of row y of the result. Tap i multiplies rows[i][x].
#pragma once

#include <cstddef>
#include <cstdint>

#include "core/check.h"
#include "core/memory.h"
#include "filter/rows.h"
#include "filter/taps.h"

namespace ryxcv {

// The arguments of an exported function, in its order. Taps have the type of the source.
template <class Source, class Result>
struct ColumnCall {
  const Source* const* ppSrc;
  Result* pDst;
  int dstStep;
  ImageSize roiSize;
  const Source* pKernel;
  int kernelSize;
  int divisor;  // 1 where there is none
  std::uint8_t* pBuffer;
  int channels;
};

template <class Source, class Result>
Status CheckColumnCall(const ColumnCall<Source, Result>& call) {
  if (AnyNull(call.ppSrc, call.pDst, call.pKernel)) return ErrNullPtr;
  if (IsEmpty(call.roiSize)) return ErrSize;
  const std::int64_t rows = std::int64_t{call.roiSize.height} + call.kernelSize - 1;
  if (AnyRowNull(call.ppSrc, rows)) return ErrNullPtr;
  if (call.kernelSize < 1) return ErrSize;
  if (StepTooShort(call.dstStep, call.roiSize.width, call.channels * sizeof(Result))) return ErrStep;
  if (StepSplitsElement(call.dstStep, sizeof(Result))) return ErrStepMultiple;
  if (AnyNull(call.pBuffer)) return ErrNullPtr;
  return call.divisor == 0 ? ErrBadArg : StatusOk;
}

// Filters all rows, from the top. The sums may keep something from one row for the next.
template <class Source, class Result, class Sums>
Status FilterColumns(const ColumnCall<Source, Result>& call, Sums sums) {
  for (std::ptrdiff_t y = 0; y < call.roiSize.height; ++y)
    sums.Row(call.ppSrc + y, AddBytes(call.pDst, y * call.dstStep), call.roiSize.width * call.channels,
             static_cast<int>(y));
  return StatusOk;
}

// The work of an exported function: the checks, and filter(size) for its kernel size.
template <class Source, class Result, class Filter>
Status CheckAndFilter(const ColumnCall<Source, Result>& call, Filter filter) {
  const Status status = CheckColumnCall(call);
  return status == StatusOk ? WithSize<3, 5, 7, 9>(call.kernelSize, filter) : status;
}

}  // namespace ryxcv

// Defines an exported filter. Its file says how it filters, in Filter<size>(call). The last argument names the divisor,
// if there is one.
#define COLUMN_FILTER(name, Source, Result, channels, ...)                                                             \
  Status RYXCV_CALL name(const Source* const* ppSrc, Result* pDst, int dstStep, ImageSize roiSize,                     \
                         const Source* pKernel, int kernelSize, __VA_OPT__(int __VA_ARGS__, ) std::uint8_t* pBuffer) { \
    const ryxcv::ColumnCall<Source, Result> call = {                                                                   \
        ppSrc, pDst, dstStep, roiSize, pKernel, kernelSize, ryxcv::DivisorOrOne(__VA_ARGS__), pBuffer, channels};      \
    return ryxcv::CheckAndFilter(call, [&](auto size) { return ryxcv::Filter<size>(call); });                          \
  }
