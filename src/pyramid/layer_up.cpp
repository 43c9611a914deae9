// The exported functions that make the next finer level: sizes, states, argument checks, and which way leads there.
#include "pyramid/double.h"
#include "pyramid/spread.h"

namespace ryxcv {
namespace {

// The bytes of a state. The functions need less; the numbers are kept, since callers may have stored them.
template <class T, int kChannels>
ByteCount StateSize(ImageSize size, int kernelSize) {
  constexpr bool kFloats = std::is_same_v<T, float>;
  // Five taps add 4 to each side, two pixels at either end.
  const ByteCount border = kernelSize - 1, width = size.width, height = size.height;
  const ByteCount longer = std::max(size.width, size.height);
  const int perPixel = (sizeof(T) == 1 ? 10 : kFloats ? 12 : 9) * kChannels;
  // For 100 by 50 pixels of 8u, one channel and five taps: 104 * 54 * 10 + 104 * 16 + 5 * 4 + 264
  // = 58108 bytes. The rate plays no part, so a state takes the same room at every rate.
  return (width + border) * (height + border) * perPixel + (longer + border) * ((kFloats ? 8 : 16) * kChannels) +
         ByteCount(kernelSize) * (kFloats ? 8 : 4) + 264;
}

// Shared by GetSize and Init, so that both accept the same arguments. The rate must be above 1 and
// at most 10.
Status CheckSizes(ImageSize roi, float rate, int kernelSize) {
  if (IsEmpty(roi)) return ErrSize;
  // A NaN is refused by the operation.
  return rate <= 1 || rate > 10 || !KernelSizeAccepted(kernelSize) ? ErrBadArg : StatusOk;
}

template <class T, int kChannels>
Status GetSize(ImageSize roi, float rate, int kernelSize, int* pStateSize) {
  // Sizes are tested before pointers here, so an empty image with a null pStateSize gives ErrSize.
  if (const Status status = CheckSizes(roi, rate, kernelSize)) return status;
  if (AnyNull(pStateSize)) return ErrNullPtr;
  return StoreSize(StateSize<T, kChannels>(roi, kernelSize), pStateSize);
}

// Integers sum up to about 2^13, or to a half, a quarter … of that if the largest would not fit into 16 bits.
Status MakeUpKernel(const std::int16_t* taps, int size, std::int16_t* kernel) {
  const float sum = SumOfKernel<float>(taps, size);
  int spareBits = 1;
  // Captures by reference, since the loop below changes spareBits between calls. With the sum 16,
  // tap 6 becomes 2 * 6 / 16 * 8192 = 6144, and shifted by one bit 3072. If the sum is zero the
  // tap itself is returned, which fits already, so the loop ends at once.
  const auto normalise = [&](std::int16_t tap) {
    return sum == 0 ? tap : static_cast<int>(2.0f * tap / sum * 8192 + 0.5f) >> spareBits;
  };
  while (!TapsFit(taps, size, normalise)) ++spareBits;
  // Taps 3 -5 3 would give -40960 in the middle at one bit. At two bits they become 12288 -20480
  // 12288, which fit and sum up to 4096 instead of 8192. Where MakeDownKernel refuses a kernel,
  // this one gives up precision.
  return MakeKernel(taps, size, kernel, normalise);
}
// Floats need no spare bits. Init calls both overloads alike, and the type of the taps chooses.
Status MakeUpKernel(const float* taps, int size, float* kernel) { return MakeKernel(taps, size, kernel); }

template <class T, int kChannels>
Status Init(PyramidLayerUpState** ppState, ImageSize roi, float rate, const PyramidTap<T>* pKernel, int kernelSize,
            int mode, std::uint8_t* pStateBuffer) {
  if (const Status status = CheckSizes(roi, rate, kernelSize)) return status;
  if (AnyNull(ppState, pKernel, pStateBuffer)) return ErrNullPtr;
  // The mode is tested last here, but first in the Init for the coarser level, so the same wrong
  // arguments can give different errors.
  if (mode != 2) return ErrBadArg;
  std::int32_t bytes = 0;
  if (const Status status = StoreSize(StateSize<T, kChannels>(roi, kernelSize), &bytes)) return status;

  // The header is written and *ppState set before the taps are normalised. Callers must therefore
  // go by the status and not by the pointer.
  auto* const state = reinterpret_cast<PyramidLayerUpState*>(pStateBuffer);
  *state = {{bytes, kernelSize, rate, false}};
  *ppState = state;
  auto* const kernel = state->template Kernel<PyramidTap<T>>();
  const Status status = MakeUpKernel(pKernel, kernelSize, kernel);
  // Integers must be these very taps, floats may be multiples of them.
  constexpr PyramidTap<T> kUnit = std::is_same_v<T, float> ? 0.0625f : 1;
  // Floats are read back from the state, so this has to follow MakeUpKernel. Integers are read as
  // the caller gave them: 2 8 12 8 2 sets the flag for floats only.
  const PyramidTap<T>* const taps = std::is_same_v<T, float> ? kernel : pKernel;
  constexpr int kBinomial[] = {1, 4, 6, 4, 1};
  // The size is tested first, which keeps the comparison from reading five taps where there are
  // three. Equality is exact; a kernel that is merely close is left to Spread.
  state->binomial =
      kernelSize == 5 && std::equal(taps, taps + 5, kBinomial, [](auto tap, int b) { return tap == b * kUnit; });
  return status;
}

template <class T, int kChannels>
Status LayerUp(const T* pSrc, int srcStep, ImageSize srcRoi, T* pDst, int dstStep, ImageSize dstRoi,
               PyramidLayerUpState* pState) {
  return CheckLayers<kChannels>(
      pSrc, srcStep, srcRoi, pDst, dstStep, dstRoi, pState, [&](const LayerCall<T>& call) -> Status {
        const float rate = call.state.rate;
        // Several result sizes can pass for one source. DoubleImage depends on this test, since
        // its rows of sums hold twice the source width and no more.
        if (!UpRange(srcRoi.width, rate).Holds(dstRoi.width) || !UpRange(srcRoi.height, rate).Holds(dstRoi.height))
          return ErrSize;
        // The doubling functions have the taps 1 4 6 4 1 and the rate 2 written into their
        // arithmetic and never read the kernel, so both conditions must hold exactly.
        if (rate != 2 || !call.state.binomial) return Spread<T, kChannels>(call);
        // DoubleLine takes floats alone, so the branch must vanish at compile time for other
        // types. It repeats the last pixel where DoubleImage would mirror, so the two are not
        // interchangeable.
        if constexpr (std::is_same_v<T, float> && kChannels == 1)
          if (srcRoi.width == 1 || srcRoi.height == 1) return DoubleLine(call);
        return DoubleImage<T, kChannels>(call);
      });
}

}  // namespace
}  // namespace ryxcv

// There is no size of a buffer here, as the functions for the finer level work with the state
// alone.
#define GET_SIZE(name, T, channels)                                                    \
  Status RYXCV_CALL name(ImageSize roi, float rate, int kernelSize, int* pStateSize) { \
    return ryxcv::GetSize<T, channels>(roi, rate, kernelSize, pStateSize);             \
  }
#define INIT(name, T, channels, Tap)                                                                                   \
  Status RYXCV_CALL name(PyramidLayerUpState** ppState, ImageSize roi, float rate, const Tap* pKernel, int kernelSize, \
                         int mode, uint8_t* pStateBuffer) {                                                            \
    return ryxcv::Init<T, channels>(ppState, roi, rate, pKernel, kernelSize, mode, pStateBuffer);                      \
  }
// The templates above have internal linkage, so these functions are what other files can link to.
#define LAYER_UP(name, T, channels)                                                                            \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, ImageSize srcRoi, T* pDst, int dstStep, ImageSize dstRoi, \
                         PyramidLayerUpState* pState) {                                                        \
    return ryxcv::LayerUp<T, channels>(pSrc, srcStep, srcRoi, pDst, dstStep, dstRoi, pState);                  \
  }
// As for the coarser level, the _L names share their instantiations with the plain ones.
GET_SIZE(ryxiPyramidLayerUpGetSize_8u_C1R, uint8_t, 1)
GET_SIZE(ryxiPyramidLayerUpGetSize_8u_C3R, uint8_t, 3)
GET_SIZE(ryxiPyramidLayerUpGetSize_16u_C1R, uint16_t, 1)
GET_SIZE(ryxiPyramidLayerUpGetSize_16u_C3R, uint16_t, 3)
GET_SIZE(ryxiPyramidLayerUpGetSize_32f_C1R, float, 1)
GET_SIZE(ryxiPyramidLayerUpGetSize_32f_C1R_L, float, 1)
GET_SIZE(ryxiPyramidLayerUpGetSize_32f_C3R, float, 3)

INIT(ryxiPyramidLayerUpInit_8u_C1R, uint8_t, 1, int16_t)
INIT(ryxiPyramidLayerUpInit_8u_C3R, uint8_t, 3, int16_t)
INIT(ryxiPyramidLayerUpInit_16u_C1R, uint16_t, 1, int16_t)
INIT(ryxiPyramidLayerUpInit_16u_C3R, uint16_t, 3, int16_t)
INIT(ryxiPyramidLayerUpInit_32f_C1R, float, 1, float)
INIT(ryxiPyramidLayerUpInit_32f_C1R_L, float, 1, float)
INIT(ryxiPyramidLayerUpInit_32f_C3R, float, 3, float)

LAYER_UP(ryxiPyramidLayerUp_8u_C1R, uint8_t, 1)
LAYER_UP(ryxiPyramidLayerUp_8u_C3R, uint8_t, 3)
LAYER_UP(ryxiPyramidLayerUp_16u_C1R, uint16_t, 1)
LAYER_UP(ryxiPyramidLayerUp_16u_C3R, uint16_t, 3)
LAYER_UP(ryxiPyramidLayerUp_32f_C1R, float, 1)
LAYER_UP(ryxiPyramidLayerUp_32f_C1R_L, float, 1)
LAYER_UP(ryxiPyramidLayerUp_32f_C3R, float, 3)
