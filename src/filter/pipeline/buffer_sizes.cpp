// How many bytes of scratch memory the row and column filters ask for.
#include <algorithm>

#include "core/check.h"
#include "ryxcv/filter_pipeline.h"

namespace ryxcv {
namespace {

using SizeFormula = ByteCount (*)(ByteCount width, ByteCount taps);

// Each exported query ends here and differs only in its formula. The formula runs after both
// checks, so it never sees fewer than 1 tap.
Status AnswerBufferSize(ImageSize roiSize, int kernelSize, int* pBufferSize, SizeFormula formula) {
  // This comes before the size check: a null pointer together with 0 taps gives ErrNullPtr.
  if (AnyNull(pBufferSize)) return ErrNullPtr;
  // The height matters only here, since no formula takes it. On this return the caller's variable
  // keeps its old value.
  if (IsEmpty(roiSize) || kernelSize < 1) return ErrSize;
  return StoreSize(formula(roiSize.width, kernelSize), pBufferSize);
}

// The taps as floats, four times each, must fit behind the first 16-byte boundary, however narrow the row.
ByteCount ThreeChannelColumn16u(ByteCount width, ByteCount taps) {
  // For width 1, 3 elements round up to 4, and 4 * 36 + 32 gives 176 bytes. Ten taps need 176 too,
  // so from 11 taps on (192) the second term decides.
  return std::max((RoundUp(width * 3, 4) * 36 + 32).value(), (taps * 16 + 16).value());
}

}  // namespace
}  // namespace ryxcv

using ryxcv::ByteCount;

// The lambda must capture nothing, or it would not convert to the plain function pointer
// SizeFormula. So `bytes` can use only its two parameters and names from outside the function.
#define SIZE_QUERY(name, bytes)                                                                   \
  Status RYXCV_CALL name(ImageSize roiSize, int kernelSize, int* pBufferSize) {                   \
    return ryxcv::AnswerBufferSize(                                                               \
        roiSize, kernelSize, pBufferSize,                                                         \
        []([[maybe_unused]] ByteCount width, [[maybe_unused]] ByteCount taps) { return bytes; }); \
  }

// Row sizes ignore the width, because only the ends of a row are copied: 3 * (taps - 1) pixels.
// Column sizes of 16s sources grow with it, since three taps keep three rows of floats: width 5
// rounds up to 8 and gives 8 * 12 + 64 = 160 bytes, of which the floats take 60 and alignment at
// most 15.
SIZE_QUERY(ryxiFilterRowBorderPipelineGetBufferSize_16s_C1R, taps * 48 + 112)
SIZE_QUERY(ryxiFilterRowBorderPipelineGetBufferSize_16s_C3R, taps * 40 + 96)
SIZE_QUERY(ryxiFilterRowBorderPipelineGetBufferSize_16u_C1R, taps * 48 + 80)
SIZE_QUERY(ryxiFilterRowBorderPipelineGetBufferSize_16u_C3R, taps * 112 + 80)
SIZE_QUERY(ryxiFilterRowBorderPipelineGetBufferSize_32f_C1R, taps * 32 + 96)
SIZE_QUERY(ryxiFilterRowBorderPipelineGetBufferSize_32f_C3R, taps * 96 + 96)
SIZE_QUERY(ryxiFilterRowBorderPipelineGetBufferSize_8u16s_C1R, taps * 36 + 144)
SIZE_QUERY(ryxiFilterRowBorderPipelineGetBufferSize_8u16s_C3R, taps * 60 + 144)
SIZE_QUERY(ryxiFilterRowBorderPipelineGetBufferSize_Low_16s_C1R, taps * 24 + 96)
SIZE_QUERY(ryxiFilterRowBorderPipelineGetBufferSize_Low_16s_C3R, taps * 208 + 96)

SIZE_QUERY(ryxiFilterColumnPipelineGetBufferSize_16s8s_C1R, RoundUp(width, 4) * 12 + 64)
SIZE_QUERY(ryxiFilterColumnPipelineGetBufferSize_16s8s_C3R, RoundUp(width, 4) * 36 + 64)
SIZE_QUERY(ryxiFilterColumnPipelineGetBufferSize_16s8u_C1R, RoundUp(width, 4) * 12 + 64)
SIZE_QUERY(ryxiFilterColumnPipelineGetBufferSize_16s8u_C3R, RoundUp(width, 4) * 36 + 64)
SIZE_QUERY(ryxiFilterColumnPipelineGetBufferSize_16s_C1R, RoundUp(width, 4) * 12 + 64)
SIZE_QUERY(ryxiFilterColumnPipelineGetBufferSize_16s_C3R, RoundUp(width, 4) * 36 + 64)
SIZE_QUERY(ryxiFilterColumnPipelineGetBufferSize_16u_C1R, taps * 16 + 32)
SIZE_QUERY(ryxiFilterColumnPipelineGetBufferSize_16u_C3R, ryxcv::ThreeChannelColumn16u(width, taps))
SIZE_QUERY(ryxiFilterColumnPipelineGetBufferSize_32f_C1R, taps * 16 + 32)
SIZE_QUERY(ryxiFilterColumnPipelineGetBufferSize_32f_C3R, taps * 16 + 32)
SIZE_QUERY(ryxiFilterColumnPipelineGetBufferSize_Low_16s_C1R, RoundUp(width, 8) * 12 + 64)
SIZE_QUERY(ryxiFilterColumnPipelineGetBufferSize_Low_16s_C3R, RoundUp(width, 8) * 36 + 64)
