// The exported functions that make the next coarser level: sizes, states, argument checks, and which filter serves
// which image.
#include "pyramid/halve_8u.h"
#include "pyramid/shrink.h"

namespace ryxcv {
namespace {

// Both sides must exceed the kernel, so an image of 5 by 100 pixels does not pass under five taps.
// StateSize, GetSize, Init and Filter share this test. If they disagreed, a state could be counted
// for one kind of image and used for the other.
bool LargerThanKernel(ImageSize size, int kernelSize) { return size.width > kernelSize && size.height > kernelSize; }

// The bytes of a state. The filters need less; the numbers are kept, since callers may have stored them.
template <class T, int kChannels>
ByteCount StateSize(ImageSize size, float rate, int kernelSize) {
  constexpr bool kFloats = std::is_same_v<T, float>, kOne = kChannels == 1;
  const ByteCount taps = kernelSize, radius = kernelSize / 2;
  // For 8u images of one channel under five taps this is (5 + 2) * 2 = 14 bytes.
  const ByteCount strips = (taps + radius) * (2 * kChannels * sizeof(T));
  if (!LargerThanKernel(size, kernelSize)) {
    const ByteCount width = size.width, height = size.height, row = RoundUp(width * kChannels, kFloats ? 4 : 8);
    return taps * (row * 4 + strips + (kFloats ? 56 : 54)) + (height + taps) * (row + taps) * 4 +
           ByteCount(std::max(row.value(), height.value())) * (4 * kChannels) + 248;
  }
  // A side counts as at least twice the kernel: 6 pixels under five taps are charged as 10.
  const ByteCount width = std::max<std::int64_t>(size.width, std::int64_t{2} * kernelSize);
  const ByteCount height = std::max<std::int64_t>(size.height, std::int64_t{2} * kernelSize);
  const ByteCount row = RoundUp(width * kChannels, 4);
  const ByteCount image = sizeof(T) == 1 ? RoundUp(width * kChannels, 8) * height * 2 : row * height * 4;
  const int perTap = kFloats ? (kOne ? 108 : 92) : sizeof(T) == 2 ? (kOne ? 110 : 102) : (kOne ? 112 : 108);
  const ByteCount bytes = taps * (row * 4 + strips + perTap) + radius * (kFloats ? 112 : 96) + image +
                          ByteCount(std::max(row.value(), height.value())) * 4 + (kFloats ? 368 : 352);
  // The levels could only add to the count, so leaving them out does not bring it back within 32
  // bits.
  if (bytes.value() > INT32_MAX) return bytes;  // levels of such images can take long to count
  int levels = 0;
  // Counts the steps down to a single pixel, at 8 bytes each. The loop ends only if DownSize keeps
  // shrinking the sides, which is why both callers test the rate first.
  for (; size.width > 1 || size.height > 1; size = DownSize(size, rate)) ++levels;
  return bytes + ByteCount(levels) * 8;
}

template <class T, int kChannels>
Status GetSize(ImageSize srcRoi, float rate, int kernelSize, int* pStateSize, int* pBufSize) {
  // The first test that fails names the error: an empty image with a bad rate gives ErrSize.
  if (AnyNull(pStateSize, pBufSize)) return ErrNullPtr;
  if (IsEmpty(srcRoi)) return ErrSize;
  if (!RateAccepted(rate) || !KernelSizeAccepted(kernelSize)) return ErrBadArg;
  const ByteCount bytes = StateSize<T, kChannels>(srcRoi, rate, kernelSize);
  // For these images only the state size is stored and *pBufSize keeps its value. Init in turn
  // accepts a null pBuffer for them.
  if (!LargerThanKernel(srcRoi, kernelSize)) return StoreSize(bytes, pStateSize);
  // The buffer takes 8 bytes for each pixel of the longer side, so 640 by 480 pixels ask for 5120.
  return StoreSize(bytes, pStateSize, ByteCount(std::max(srcRoi.width, srcRoi.height)) * 8, pBufSize);
}

// Integers sum up to about 2^13 for 8u images, and to 2^12 for 16u images. ErrBadArg: a tap does not fit into 16 bits.
template <class T>
Status MakeDownKernel(const std::int16_t* taps, int size, std::int16_t* kernel) {
  const std::int64_t sum = SumOfKernel<std::int64_t>(taps, size);
  // The shift is the size of a pixel element: 1 for 8u, 2 for 16u. Taps 1 4 6 4 1 have the sum 16
  // and become 512 2048 3072 2048 512 for 8u, and half of that for 16u. Taps that sum to zero
  // cannot be scaled and stay as they are.
  const auto normalise = [=](std::int16_t tap) { return sum == 0 ? tap : tap * 16384 / sum >> sizeof(T); };
  // Taps 3 -5 3 have the sum 1, so for 8u the middle one would become -40960 and the kernel is
  // refused. For 16u it becomes -20480, which fits.
  return TapsFit(taps, size, normalise) ? MakeKernel(taps, size, kernel, normalise) : ErrBadArg;
}
template <class T>
Status MakeDownKernel(const float* taps, int size, float* kernel) {
  // Floats have no 16-bit range to keep to, hence no test of the fit. The type of the taps picks
  // between the two overloads, but T cannot be deduced and must be named in the call.
  return MakeKernel(taps, size, kernel);
}

template <class T, int kChannels>
Status Init(PyramidLayerDownState** ppState, ImageSize srcRoi, float rate, const PyramidTap<T>* pKernel, int kernelSize,
            int mode, std::uint8_t* pStateBuf, const std::uint8_t* pBuffer) {
  if (mode != 2) return ErrBadArg;
  if (AnyNull(ppState, pKernel, pStateBuf)) return ErrNullPtr;
  // Runs before the size and the kernel size are tested, which works because it only compares
  // them. The buffer is tested for null and not used further.
  if (LargerThanKernel(srcRoi, kernelSize) && AnyNull(pBuffer)) return ErrNullPtr;
  if (IsEmpty(srcRoi)) return ErrSize;
  if (!RateAccepted(rate) || !KernelSizeAccepted(kernelSize)) return ErrBadArg;
  std::int32_t bytes = 0;
  // Counted by the same function as in GetSize, so the state records the number that the caller
  // was told to allocate.
  if (const Status status = StoreSize(StateSize<T, kChannels>(srcRoi, rate, kernelSize), &bytes)) return status;

  auto* const state = reinterpret_cast<PyramidLayerDownState*>(pStateBuf);
  // The state lies at the start of the caller's buffer, which must outlive it. The taps are
  // written before the header, so a refused kernel leaves *ppState as it was.
  const Status status = MakeDownKernel<T>(pKernel, kernelSize, state->template Kernel<PyramidTap<T>>());
  if (status < StatusOk) return status;
  // Compares the caller's taps, not the normalised ones: 2 8 12 8 2 gives the same kernel but does
  // not set the flag.
  const bool binomial = kernelSize == 5 && pKernel[0] == 1 && pKernel[1] == 4 && pKernel[2] == 6;
  *state = {{bytes, kernelSize, rate, binomial}};
  *ppState = state;
  // Only statuses below StatusOk stopped the work above; one above it is passed on with a finished
  // state.
  return status;
}

// The filter for an image and its kernel. 8u images that are halved under five taps have filters of their own.
template <int kChannels, class T>
Status Filter(const LayerCall<T>& call) {
  const int taps = call.state.kernelSize;
  // Must come first. The halving filters are kept from small images this way: BinomialHalving
  // mirrors an index just once, which would still lie outside a row of one or two pixels.
  if (!LargerThanKernel(call.source.size, taps)) return Smooth<T, kChannels, kAnySize, true>(call);
  if constexpr (sizeof(T) == 1) {
    if (taps == 5 && Halves(call)) {
      if (call.state.binomial) return Halve_8u<BinomialHalving<kChannels>, kChannels>(call);
      // Serves proves that the 32-bit sums hold for any pixels. The kernel 512 2048 3072 2048 512
      // passes: its row sums reach 8160 and its column sums about 67 million. Kernels that fail,
      // and three channels without the binomial taps, go on to Smooth.
      if (kChannels == 1 && Halving::Serves(call.Kernel())) return Halve_8u<Halving>(call);
    }
  }
  // The size arrives as a constant that can be a template argument, so that Smooth is compiled for
  // three and for five taps separately.
  return WithSize<3, 5>(taps, [&](auto size) { return Smooth<T, kChannels, size>(call); });
}

template <class T, int kChannels>
Status LayerDown(const T* pSrc, int srcStep, ImageSize srcRoi, T* pDst, int dstStep, ImageSize dstRoi,
                 PyramidLayerDownState* pState) {
  return CheckLayers<kChannels>(
      pSrc, srcStep, srcRoi, pDst, dstStep, dstRoi, pState, [&](const LayerCall<T>& call) -> Status {
        // The rate is the one given to Init, and CheckLayers has tested it again before this runs.
        const ImageSize size = DownSize(srcRoi, call.state.rate);
        // Just one result size is accepted for a source, unlike in LayerUp, which takes a range.
        return dstRoi.width == size.width && dstRoi.height == size.height ? Filter<kChannels>(call) : ErrSize;
      });
}

}  // namespace
}  // namespace ryxcv

#define GET_SIZE(name, T, channels)                                                                      \
  Status RYXCV_CALL name(ImageSize srcRoi, float rate, int kernelSize, int* pStateSize, int* pBufSize) { \
    return ryxcv::GetSize<T, channels>(srcRoi, rate, kernelSize, pStateSize, pBufSize);                  \
  }
// Tap must be the type that PyramidTap gives for T, or the call does not compile: int16_t for both
// integer types, float for floats.
#define INIT(name, T, channels, Tap)                                                                        \
  Status RYXCV_CALL name(PyramidLayerDownState** ppState, ImageSize srcRoi, float rate, const Tap* pKernel, \
                         int kernelSize, int mode, uint8_t* pStateBuf, uint8_t* pBuffer) {                  \
    return ryxcv::Init<T, channels>(ppState, srcRoi, rate, pKernel, kernelSize, mode, pStateBuf, pBuffer);  \
  }
#define LAYER_DOWN(name, T, channels)                                                                          \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, ImageSize srcRoi, T* pDst, int dstStep, ImageSize dstRoi, \
                         PyramidLayerDownState* pState) {                                                      \
    return ryxcv::LayerDown<T, channels>(pSrc, srcStep, srcRoi, pDst, dstStep, dstRoi, pState);                \
  }
// The names ending in _L call the same instantiations as those without it, so a change to one
// reaches both.
GET_SIZE(ryxiPyramidLayerDownGetSize_8u_C1R, uint8_t, 1)
GET_SIZE(ryxiPyramidLayerDownGetSize_8u_C3R, uint8_t, 3)
GET_SIZE(ryxiPyramidLayerDownGetSize_16u_C1R, uint16_t, 1)
GET_SIZE(ryxiPyramidLayerDownGetSize_16u_C3R, uint16_t, 3)
GET_SIZE(ryxiPyramidLayerDownGetSize_32f_C1R, float, 1)
GET_SIZE(ryxiPyramidLayerDownGetSize_32f_C1R_L, float, 1)
GET_SIZE(ryxiPyramidLayerDownGetSize_32f_C3R, float, 3)

INIT(ryxiPyramidLayerDownInit_8u_C1R, uint8_t, 1, int16_t)
INIT(ryxiPyramidLayerDownInit_8u_C3R, uint8_t, 3, int16_t)
INIT(ryxiPyramidLayerDownInit_16u_C1R, uint16_t, 1, int16_t)
INIT(ryxiPyramidLayerDownInit_16u_C3R, uint16_t, 3, int16_t)
INIT(ryxiPyramidLayerDownInit_32f_C1R, float, 1, float)
INIT(ryxiPyramidLayerDownInit_32f_C1R_L, float, 1, float)
INIT(ryxiPyramidLayerDownInit_32f_C3R, float, 3, float)

LAYER_DOWN(ryxiPyramidLayerDown_8u_C1R, uint8_t, 1)
LAYER_DOWN(ryxiPyramidLayerDown_8u_C3R, uint8_t, 3)
LAYER_DOWN(ryxiPyramidLayerDown_16u_C1R, uint16_t, 1)
LAYER_DOWN(ryxiPyramidLayerDown_16u_C3R, uint16_t, 3)
LAYER_DOWN(ryxiPyramidLayerDown_32f_C1R, float, 1)
LAYER_DOWN(ryxiPyramidLayerDown_32f_C1R_L, float, 1)
LAYER_DOWN(ryxiPyramidLayerDown_32f_C3R, float, 3)
