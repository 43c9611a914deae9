// The exported openings, closings, top-hats, black-hats and gradients: their checks, in the order in which they are
// answered, and their work.
#include <cstdint>
#include <type_traits>

#include "core/check.h"
#include "morphology/compound/passes.h"
#include "morphology/compound/plan.h"
#include "morphology/sizes.h"
#include "morphology/two_pass.h"
#include "ryxcv/morph_compound.h"

namespace ryxcv {
namespace {

// Answers each exported call in two steps: an overload of Check finds the status, and Compound
// goes on only if that is StatusOk. Openings and closings run two passes with an image in
// `pBuffer` between them. Top-hats and black-hats do the same and then subtract, while gradients
// subtract an erosion from a dilation. The masks come from the caller's state, and the macros at
// the end turn each function into one call of Compound. A call with several bad arguments gets the
// status of the first test that fails, so moving a test changes what callers see.
template <Interface kInterface, Operation kOperation, class T>
Status Check(ElementPlane<const T> source, ElementPlane<T> result, ImageSize roiSize, BorderType borderType,
             const T* pBorderValue, const MorphTwoPassState* pState, const std::uint8_t* pBuffer) {
  constexpr bool kIsL = kInterface == Interface::L, kIsGradient = kOperation == Operation::Gradient;
  // These test the border value last, and some of them the border early.
  constexpr bool kIsFloatGradient = kIsL && kIsGradient && std::is_same_v<T, float>;
  // For top-hats, black-hats and gradients with _L, a side of INT32_MAX outranks even null
  // pointers. Openings and closings with _L report it only after the steps and the border word.
  if (kIsL && !IsOpenOrClose(kOperation) && HasLargestSide(roiSize)) return ErrSizeTooLarge;
  if (AnyNull(source.first, result.first, pState, pBuffer)) return ErrNullPtr;
  const bool lacksValue = LacksBorderValue(borderType, pBorderValue);
  if (!kIsFloatGradient && lacksValue) return ErrNullPtr;
  // With several channels, these gradients test the border word before the size, but by the rule
  // for openings, which looks only at the BorderInMem bits of a word without a known kind. The
  // gradient's own rule compares the whole low byte, so a word that passes here can still fail
  // below.
  if (kIsFloatGradient && source.channels > 1 && !Accepts<kInterface, Operation::Open>(borderType)) return ErrBorder;
  if (IsEmpty(roiSize)) return ErrSize;
  const std::size_t pixelBytes = source.channels * sizeof(T);
  if (StepTooShort(source.step, roiSize.width, pixelBytes) || StepTooShort(result.step, roiSize.width, pixelBytes))
    return ErrStep;
  if (StepSplitsElement(source.step, sizeof(T)) || StepSplitsElement(result.step, sizeof(T))) return ErrStepMultiple;
  if (!Accepts<kInterface, kOperation>(borderType)) return ErrBorder;
  // Only the float gradients with _L can still lack a value here; the others have returned above.
  if (lacksValue) return ErrNullPtr;
  if (kIsL) {
    // Only openings and closings can fail here, since the first test has answered for the other
    // operations.
    if (HasLargestSide(roiSize)) return ErrSizeTooLarge;
    // Each pass refuses the largest step in its own way. A gradient dilates into its result.
    constexpr MorphOp kFirst = FirstPass(kOperation), kLast = kIsGradient ? kFirst : Opposite(kFirst);
    // An opening of bytes in three channels erodes first and dilates last: the largest source step
    // gives ErrStep, the largest result step ErrSizeTooLarge.
    if (source.step == INT32_MAX) return RefusesPlainly<T>(kFirst, source.channels) ? ErrStep : ErrSizeTooLarge;
    if (result.step == INT32_MAX) return RefusesPlainly<T>(kLast, source.channels) ? ErrStep : ErrSizeTooLarge;
  }
  // Top-hats and black-hats read the source again once the result is written, and a gradient
  // dilates from the source straight into the result, so both need the two images apart. An
  // opening or a closing reads its source only in the first pass, which writes to the buffer.
  return !IsOpenOrClose(kOperation) && source.first == result.first ? ErrInPlace : StatusOk;
}

// For images of bits. The functions differ in when they test the places of the first pixels.
template <Interface kInterface, Operation kOperation>
Status Check(BitPlane<const std::uint8_t> source, BitPlane<std::uint8_t> result, ImageSize roiSize,
             BorderType borderType, const std::uint8_t* pBorderValue, const MorphTwoPassState* pState,
             const std::uint8_t* pBuffer) {
  constexpr bool kIsL = kInterface == Interface::L, kIsGradient = kOperation == Operation::Gradient;
  // A negative place is answered at one of three points. Gradients, and openings and top-hats
  // without _L, test it before the border value; closings and black-hats without _L after the
  // steps; the remaining functions with _L after the border word and the largest side.
  constexpr bool kEarly = kIsGradient || (!kIsL && FirstPass(kOperation) == MorphOp::Erosion);
  const bool isNegative = source.first < 0 || result.first < 0;
  if (kIsL && !IsOpenOrClose(kOperation) && HasLargestSide(roiSize)) return ErrSizeTooLarge;
  if (AnyNull(source.bytes, result.bytes, pState, pBuffer)) return ErrNullPtr;
  if (kEarly && isNegative) return ErrSize;
  if (LacksBorderValue(borderType, pBorderValue)) return ErrNullPtr;
  if (IsEmpty(roiSize)) return ErrSize;
  if (StepTooShort(source, roiSize.width) || StepTooShort(result, roiSize.width)) return ErrStep;
  if (!kIsL && isNegative) return ErrSize;
  if (!Accepts<kInterface, kOperation>(borderType)) return ErrBorder;
  if (kIsL && HasLargestSide(roiSize)) return ErrSizeTooLarge;
  if (isNegative) return ErrSize;
  // Accepts lets mirrored borders through, as it does for elements, so images of bits have to
  // refuse them here.
  if ((borderType & 0xF) == BorderMirror || (kIsGradient && !BitBorderAccepted(borderType))) return ErrBorder;
  // Only the bytes are compared: images that start in the same byte, but at different bits, count
  // as in place, too.
  return !IsOpenOrClose(kOperation) && source.bytes == result.bytes ? ErrInPlace : StatusOk;
}

template <Interface kInterface, Operation kOperation, class SourcePlane, class ResultPlane, class Value>
Status Compound(SourcePlane source, ResultPlane result, ImageSize roiSize, BorderType borderType,
                const Value* pBorderValue, const MorphTwoPassState* pState, std::uint8_t* pBuffer) {
  if (const Status status =
          Check<kInterface, kOperation>(source, result, roiSize, borderType, pBorderValue, pState, pBuffer))
    return status;
  // An ElementPlane comes back from At(0, 0) unchanged, so only a BitPlane can differ afterwards.
  // The checks above need the addresses and offsets as the caller gave them.
  source = source.At(0, 0);
  result = result.At(0, 0);

  constexpr bool kIsL = kInterface == Interface::L, kIsFloat = std::is_same_v<Value, float>;
  using Mask = std::conditional_t<kIsL, MorphSpecL, typename ResultPlane::Mask>;
  const Mask &first = pState->FirstPass<Mask>(), &second = pState->SecondPass<Mask>();
  if constexpr (kOperation == Operation::Gradient) {
    // The dilation takes the first mask. The erosion takes the second one with _L, and otherwise
    // the first again. Masking with 0xFF drops the flags of the first pass, since both passes read
    // the source itself and share one border word. Only floats without _L are clamped.
    MorphGradient(source, result, roiSize, borderType & 0xFF, pBorderValue, first, kIsL ? second : first,
                  !kIsL && kIsFloat, pBuffer);
    return StatusOk;
  } else {
    constexpr MorphOp kOp = FirstPass(kOperation);
    // Without _L, the flags of the first pass count only where it dilates bytes of one channel.
    const bool readsFlags = kIsL || (kOp == MorphOp::Dilation &&
                                     std::is_same_v<ResultPlane, ElementPlane<std::uint8_t>> && result.channels == 1);
    // Some results of floats depend on where their row starts, modulo 16 bytes. That is defined for the image between
    // the passes, too: it starts two buffers of a pass behind `pBuffer`.
    if constexpr (kIsL && kIsFloat) {
      // PlaneInBuffer starts the image exactly at `pBuffer`, so a shift of less than 16 bytes is
      // enough to give its first row the right remainder. For a pass size of 1004 bytes, 2008 % 16
      // moves it by 8.
      const MorphologyBorderSpec& mask = first;
      const ByteCount passSize =
          MorphBufferSize_L(roiSize, {mask.maskWidth, mask.maskHeight}, DataType32f, result.channels);
      pBuffer += 2 * passSize.value() % 16;
    }
    OpenOrClose<kOp>(source, result, roiSize, MakePlan<kInterface>(borderType, readsFlags), pBorderValue, first, second,
                     pBuffer);
    // This matters for signed elements and floats only: differences of unsigned ones stop at 0
    // anyway. Without _L, 16-bit signed results therefore keep their negative differences.
    const bool clamped = kIsL ? pState->noClamp == 0 : kIsFloat;
    // At this point the result holds the opening or the closing. Where the source is 9 and its
    // opening 4, the top-hat is 5; a black-hat subtracts the other way round.
    if (kOperation == Operation::Tophat) Subtract<Minuend::Source>(source, result, roiSize, clamped);
    if (kOperation == Operation::Blackhat) Subtract<Minuend::Result>(source, result, roiSize, clamped);
    return StatusOk;
  }
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// `Value` is the type of the border value: an element, or a pointer to one for each channel.
#define COMPOUND(name, interface, operation, T, channels, Value, pBorderValue)                                       \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize roiSize, BorderType borderType, \
                         Value borderValue, const MorphTwoPassState* pState, std::uint8_t* pBuffer) {                \
    return Compound<Interface::interface, Operation::operation>(ElementPlane<const T>{pSrc, srcStep, channels},      \
                                                                ElementPlane<T>{pDst, dstStep, channels}, roiSize,   \
                                                                borderType, pBorderValue, pState, pBuffer);          \
  }
// `channels` isn't used here. It is taken so that ALL can pass the same arguments to both macros.
#define COMPOUND_BITS(name, interface, operation, T, channels, Value, pBorderValue)                                    \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, int srcBitOffset, T* pDst, int dstStep, int dstBitOffset,         \
                         ImageSize roiSize, BorderType borderType, Value borderValue, const MorphTwoPassState* pState, \
                         std::uint8_t* pBuffer) {                                                                      \
    return Compound<Interface::interface, Operation::operation>(BitPlane<const T>{pSrc, srcStep, srcBitOffset},        \
                                                                BitPlane<T>{pDst, dstStep, dstBitOffset}, roiSize,     \
                                                                borderType, pBorderValue, pState, pBuffer);            \
  }

// Functions with _L take a pointer to the border value even for one channel, so `Value` and
// `pBorderValue` shape only the first five.
#define ALL(DEFINE, form, T, channels, Value, pBorderValue)                                  \
  DEFINE(ryxiMorphOpenBorder_##form, Border, Open, T, channels, Value, pBorderValue)         \
  DEFINE(ryxiMorphCloseBorder_##form, Border, Close, T, channels, Value, pBorderValue)       \
  DEFINE(ryxiMorphTophatBorder_##form, Border, Tophat, T, channels, Value, pBorderValue)     \
  DEFINE(ryxiMorphBlackhatBorder_##form, Border, Blackhat, T, channels, Value, pBorderValue) \
  DEFINE(ryxiMorphGradientBorder_##form, Border, Gradient, T, channels, Value, pBorderValue) \
  DEFINE(ryxiMorphOpen_##form##_L, L, Open, T, channels, const T*, borderValue)              \
  DEFINE(ryxiMorphClose_##form##_L, L, Close, T, channels, const T*, borderValue)            \
  DEFINE(ryxiMorphTophat_##form##_L, L, Tophat, T, channels, const T*, borderValue)          \
  DEFINE(ryxiMorphBlackhat_##form##_L, L, Blackhat, T, channels, const T*, borderValue)      \
  DEFINE(ryxiMorphGradient_##form##_L, L, Gradient, T, channels, const T*, borderValue)
// Where the value itself is passed, its address is that of a parameter and can't be null, so the
// tests for a lacking value can fail only for pointers from the caller.
ALL(COMPOUND_BITS, 1u_C1R, std::uint8_t, 1, std::uint8_t, &borderValue)
ALL(COMPOUND, 8u_C1R, std::uint8_t, 1, std::uint8_t, &borderValue)
ALL(COMPOUND, 8u_C3R, std::uint8_t, 3, const std::uint8_t*, borderValue)
ALL(COMPOUND, 8u_C4R, std::uint8_t, 4, const std::uint8_t*, borderValue)
ALL(COMPOUND, 16u_C1R, std::uint16_t, 1, std::uint16_t, &borderValue)
ALL(COMPOUND, 16s_C1R, std::int16_t, 1, std::int16_t, &borderValue)
ALL(COMPOUND, 32f_C1R, float, 1, float, &borderValue)
ALL(COMPOUND, 32f_C3R, float, 3, const float*, borderValue)
ALL(COMPOUND, 32f_C4R, float, 4, const float*, borderValue)
