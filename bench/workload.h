// One line per workload: its name, and a function that sets up the data and returns what is timed.
//
//   const Workload kCopy("memcpy_8u", [] {
//     return [source = Pixels<std::uint8_t>(), result = Pixels<std::uint8_t>()]() mutable {
//       std::memcpy(result.data(), source.data(), result.size());
//     };
//   });
//
// Images are 1920x1080. The counter `each` is the processor time for one pixel. Workloads that count something else
// than pixels say how many there are: {"track", setUp, 1000}.
#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "ryxcv/filter_gaussian.h"

inline constexpr ImageSize kFrame = {1920, 1080};

// The elements of one image with some content that repeats nowhere near.
template <class T>
std::vector<T> Pixels(int channels = 1) {
  std::vector<T> pixels(static_cast<std::size_t>(kFrame.width) * kFrame.height * channels);
  std::uint32_t random = 1;
  for (T& pixel : pixels) pixel = static_cast<T>((random = random * 1664525 + 1013904223) >> 24);
  return pixels;
}

// A mask that selects about half of the pixels.
inline std::vector<std::uint8_t> Mask() {
  std::vector<std::uint8_t> mask = Pixels<std::uint8_t>();
  for (std::uint8_t& pixel : mask) pixel &= 1;
  return mask;
}

// Spots of all sizes between black and white: noise, blurred with 9x9 taps and stretched to 0 … 255.
inline std::vector<std::uint8_t> Texture() {
  const std::vector<std::uint8_t> noise = Pixels<std::uint8_t>();
  std::vector<std::uint8_t> texture(noise.size());
  int specSize = 0, bufferSize = 0;
  ryxiFilterGaussianGetBufferSize(kFrame, 9, DataType8u, 1, &specSize, &bufferSize);
  std::vector<std::uint8_t> record(specSize), buffer(bufferSize);
  auto* const spec = reinterpret_cast<FilterGaussianSpec*>(record.data());
  ryxiFilterGaussianInit(kFrame, 9, 2, BorderReplicate, DataType8u, 1, spec, buffer.data());
  ryxiFilterGaussianBorder_8u_C1R(noise.data(), kFrame.width, texture.data(), kFrame.width, kFrame, 0, spec,
                                  buffer.data());

  const auto [low, high] = std::minmax_element(texture.begin(), texture.end());
  const int lowest = *low, range = *high - *low;
  for (std::uint8_t& pixel : texture) pixel = static_cast<std::uint8_t>((pixel - lowest) * 255 / range);
  return texture;
}

// As photographs are: flat parts beside fine ones. A sky that gets brighter toward the horizon, and grass below it.
inline std::vector<std::uint8_t> Meadow() {
  std::vector<std::uint8_t> pixels = Pixels<std::uint8_t>();
  const int horizon = kFrame.width * kFrame.height / 2;
  for (int i = 0; i < horizon; ++i) pixels[i] = static_cast<std::uint8_t>(160 + i / kFrame.width / 8 + pixels[i] / 128);
  for (int i = horizon; i + 1 < kFrame.width * kFrame.height; ++i)
    pixels[i] = static_cast<std::uint8_t>((pixels[i] + pixels[i + 1]) / 2);
  return pixels;
}

struct Workload {
  template <class SetUp>
  Workload(const char* name, SetUp setUp, double count = double(kFrame.width) * kFrame.height) {
    benchmark::RegisterBenchmark(name, [setUp, count](benchmark::State& state) {
      auto timed = setUp();
      for (auto _ : state) {
        timed();
        benchmark::ClobberMemory();
      }
      using benchmark::Counter;
      state.counters["each"] = Counter(count, Counter::kIsIterationInvariantRate | Counter::kInvert);
    });
  }
};
