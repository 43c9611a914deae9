// One line per workload: its name, and a function that sets up the data and returns what is timed.
//
//   const Workload kCopy("memcpy_8u", [] {
//     return [source = Pixels<std::uint8_t>(), result = Pixels<std::uint8_t>()]() mutable {
//       std::memcpy(result.data(), source.data(), result.size());
//     };
//   });
//
// Images are 1920x1080. The counter `ns/px` is the time for one pixel, on one thread.
#pragma once

#include <benchmark/benchmark.h>

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "ryxcv/types.h"

inline constexpr ImageSize kFrame = {1920, 1080};

// The elements of one image with some content that repeats nowhere near.
template <class T>
std::vector<T> Pixels(int channels = 1) {
  std::vector<T> pixels(static_cast<std::size_t>(kFrame.width) * kFrame.height * channels);
  std::uint32_t random = 1;
  for (T& pixel : pixels) pixel = static_cast<T>((random = random * 1664525 + 1013904223) >> 24);
  return pixels;
}

struct Workload {
  template <class SetUp>
  Workload(const char* name, SetUp setUp) {
    benchmark::RegisterBenchmark(name, [setUp](benchmark::State& state) {
      auto timed = setUp();
      const auto start = std::chrono::steady_clock::now();
      for (auto _ : state) {
        timed();
        benchmark::ClobberMemory();
      }
      const std::chrono::duration<double, std::nano> elapsed = std::chrono::steady_clock::now() - start;
      state.counters["ns/px"] = elapsed.count() / (double(state.iterations()) * kFrame.width * kFrame.height);
    });
  }
};
