// Gaussian filters with replicated borders.
#include "ryxcv/filter_gaussian.h"
#include "workload.h"

// Runs Gaussian filters of several sizes and types on whole frames. Set-up asks for the sizes,
// builds the specification once, and moves it with the buffer into the lambda, so that calls only
// filter. T has to be written out in the table, because the filter is deduced as a whole function
// type.
template <class T, class Filter>
static auto Gaussian(Filter* filter, DataType dataType, int channels, int kernelSize) {
  return [=] {
    int specSize = 0, initBufferSize = 0, bufferSize = 0;
    ryxiFilterGaussianGetSpecSize_L(kernelSize, dataType, channels, &specSize, &initBufferSize);
    ryxiFilterGaussianGetBufferSize_L(kFrame, kernelSize, dataType, BorderReplicate, channels, &bufferSize);
    std::vector<std::uint8_t> spec(specSize), buffer(bufferSize);
    // This pointer leads into the heap block of spec. Moving a vector hands that block over, so
    // the pointer stays good inside the lambda.
    auto* const kernel = reinterpret_cast<FilterGaussianSpec*>(spec.data());
    ryxiFilterGaussianInit_L(kFrame, kernelSize, 1.0f, BorderReplicate, dataType, channels, kernel, buffer.data());
    // Moved, not copied: the specification must stay where it was built.
    return [=, spec = std::move(spec), buffer = std::move(buffer), source = Pixels<T>(channels),
            result = Pixels<T>(channels)]() mutable {
      const int step = kFrame.width * channels * static_cast<int>(sizeof(T));
      filter(source.data(), step, result.data(), step, kFrame, BorderReplicate, nullptr, kernel, buffer.data());
    };
  };
}

// The compiler checks T against the filter, but not the data type and channel count. Those must be
// matched by hand: 8u_C3R goes with DataType8u and 3.
static const Workload kGaussians[] = {
    {"gaussian_8u_3x3", Gaussian<std::uint8_t>(ryxiFilterGaussian_8u_C1R_L, DataType8u, 1, 3)},
    {"gaussian_8u_5x5", Gaussian<std::uint8_t>(ryxiFilterGaussian_8u_C1R_L, DataType8u, 1, 5)},
    {"gaussian_8u_9x9", Gaussian<std::uint8_t>(ryxiFilterGaussian_8u_C1R_L, DataType8u, 1, 9)},
    {"gaussian_8u_C3_5x5", Gaussian<std::uint8_t>(ryxiFilterGaussian_8u_C3R_L, DataType8u, 3, 5)},
    {"gaussian_16s_5x5", Gaussian<std::int16_t>(ryxiFilterGaussian_16s_C1R_L, DataType16s, 1, 5)},
    {"gaussian_32f_5x5", Gaussian<float>(ryxiFilterGaussian_32f_C1R_L, DataType32f, 1, 5)},
};
