// What all row filters share: the arguments and their checks, and the one loop over the rows.
//
// A filter says how it sums, in a class with two functions:
//
//   Result End(const Source* window, int x) const
//       returns one channel of pixel x, whose window leaves the row. Tap i multiplies window[i * channels].
//   void Inner(const Source* row, Result* result, int count) const
//       writes `count` pixels whose windows lie in the row. The window of the first starts at `row`.
//
// In a row of 8 pixels under 5 taps with the anchor in the middle, pixels 0, 1, 6 and 7 are made by End and 2 … 5 by
// one call of Inner.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "core/check.h"
#include "core/memory.h"
#include "filter/pipeline/edge_pieces.h"
#include "filter/rows.h"
#include "filter/taps.h"

namespace ryxcv {

// The arguments of an exported function, in its order. Taps have the type of the result.
template <class Source, class Result>
struct RowCall {
  const Source* pSrc;
  int srcStep;
  Result* const* ppDst;
  ImageSize roiSize;
  const Result* pKernel;
  int kernelSize;
  int xAnchor;
  BorderType borderType;
  const Source* borderValue;  // one for each channel
  int divisor;                // 1 where there is none
  std::uint8_t* pBuffer;
};

// Which of the last two checks is answered first.
enum class First { Divisor, Border };

template <int kChannels, class Source, class Result>
Status CheckRowCall(const RowCall<Source, Result>& call, First first) {
  const bool divisorAccepted = std::is_unsigned_v<Result> ? call.divisor > 0 : call.divisor != 0;
  if (AnyNull(call.pSrc, call.ppDst, call.pKernel, call.pBuffer)) return ErrNullPtr;
  if (IsEmpty(call.roiSize)) return ErrSize;
  if (AnyRowNull(call.ppDst, call.roiSize.height) || AnyNull(call.borderValue)) return ErrNullPtr;
  if (call.kernelSize < 1) return ErrSize;
  if (call.xAnchor < 0 || call.xAnchor >= call.kernelSize) return ErrAnchor;
  if (StepTooShort(call.srcStep, call.roiSize.width, kChannels * sizeof(Source))) return ErrStep;
  if (StepSplitsElement(call.srcStep, sizeof(Source))) return ErrStepMultiple;
  if (first == First::Divisor && !divisorAccepted) return ErrBadArg;
  if (!BorderAccepted(call.borderType)) return ErrBorder;
  return divisorAccepted ? StatusOk : ErrBadArg;
}

// The taps as floats, each times `scale`. They stand in the work buffer, behind the edge pieces.
template <int kChannels, int kSize, class Source, class Result>
Taps<float, kSize> ScaledTaps(const RowCall<Source, Result>& call, float scale) {
  const std::size_t pieces = 3 * kChannels * sizeof(Source) * (call.kernelSize - std::size_t{1});
  auto* const floats = reinterpret_cast<float*>(AlignUp(AlignUp(call.pBuffer, 16) + pieces, 16));
  std::transform(call.pKernel, call.pKernel + call.kernelSize, floats,
                 [scale](Result tap) { return static_cast<float>(tap) * scale; });
  return {floats, call.kernelSize};
}

// Filters all rows. The edge pieces stand in the work buffer, from its first multiple of 16 bytes on.
template <int kChannels, class Source, class Result, class Sums>
Status FilterRows(const RowCall<Source, Result>& call, const Sums& sums) {
  const EdgePieces<kChannels, Source> pieces(
      {call.pSrc, call.srcStep, call.roiSize, kChannels, Border(call.borderType), call.borderValue}, call.kernelSize,
      call.xAnchor, reinterpret_cast<Source*>(AlignUp(call.pBuffer, 16)));
  const int width = call.roiSize.width;
  const int left = std::min(call.xAnchor, width);
  const int right = left + std::max(width - call.kernelSize + 1, 0);

  for (std::ptrdiff_t y = 0; y < call.roiSize.height; ++y) {
    const Source* const row = AddBytes(call.pSrc, y * call.srcStep);
    Result* const result = call.ppDst[y];
    const auto writeEnd = [&](const Source* window, std::ptrdiff_t x) {
      for (int c = 0; c < kChannels; ++c) result[x * kChannels + c] = sums.End(window + c, static_cast<int>(x));
    };

    pieces.Copy(row);
    for (int x = 0; x < left; ++x) writeEnd(pieces.Left(x), x);
    if (right > left) sums.Inner(row, result + std::ptrdiff_t{left} * kChannels, right - left);
    for (int x = right; x < width; ++x) writeEnd(pieces.Right(x - right), x);
  }
  return StatusOk;
}

// The work of an exported function: the checks, and filter(size) for its kernel size.
template <int kChannels, class Source, class Result, class Filter>
Status CheckAndFilter(const RowCall<Source, Result>& call, First first, Filter filter) {
  const Status status = CheckRowCall<kChannels>(call, first);
  return status == StatusOk ? WithSize<3, 5, 7, 9>(call.kernelSize, filter) : status;
}

}  // namespace ryxcv

// Defines an exported filter. Its file says how it filters, in Filter<channels, size>(call). `Value` is the type of the
// border value that the function takes, and `address` where the value lies. The last argument names the divisor, if
// there is one.
#define ROW_FILTER(name, Source, Result, channels, Value, address, first, ...)                                         \
  Status RYXCV_CALL name(const Source* pSrc, int srcStep, Result* const* ppDst, ImageSize roiSize,                     \
                         const Result* pKernel, int kernelSize, int xAnchor, BorderType borderType, Value borderValue, \
                         __VA_OPT__(int __VA_ARGS__, ) std::uint8_t* pBuffer) {                                        \
    const ryxcv::RowCall<Source, Result> call = {                                                                      \
        pSrc,       srcStep, ppDst,      roiSize, pKernel,                                                             \
        kernelSize, xAnchor, borderType, address, ryxcv::DivisorOrOne(__VA_ARGS__),                                    \
        pBuffer};                                                                                                      \
    return ryxcv::CheckAndFilter<channels>(call, ryxcv::First::first, [&](auto size) {                                 \
      return ryxcv::Filter<channels, size>(ryxcv::WithTapsInBuffer<size>(call));                                       \
    });                                                                                                                \
  }
