// Runs a row or column filter over many widths, anchors, borders and alignments, in guarded memory and with exactly the
// work buffer that its size query asks for. Each element of the result is compared with a plain function of what its
// taps meet:
//
//   CheckRowFilter<1>(ryxiFilterRowBorderPipeline_32f_C1R, ryxiFilterRowBorderPipelineGetBufferSize_32f_C1R,
//                     {1, 2, 1}, 1, [](const auto& at) { return at.elements[0] + 2 * at.elements[1] + at.elements[2];
//                     });
#pragma once

#include <gtest/gtest.h>

#include <cstdint>
#include <cstring>
#include <limits>
#include <type_traits>
#include <vector>

#include "ryxcv/filter_pipeline.h"
#include "support/image.h"

using BufferSizeQuery = Status(RYXCV_CALL*)(ImageSize, int, int*);

// One element of a result, and all that its value may depend on. The rows and the taps are there for their addresses.
template <class Source, class Result>
struct FilteredElement {
  int x, channel, y;                // a column filter does not tell channels apart: x counts elements, and channel is 0
  int width, height;                // x < width
  int anchor;                       // of a row filter
  BorderType border;                // of a row filter
  std::vector<Source> elements;     // elements[i] is what tap i meets
  std::vector<const Source*> rows;  // where these rows start; a row filter has one
  const Result* result;             // where row y of the result starts
  const Result* taps = nullptr;     // of a row filter
};

// Random elements, in every other image small ones, so that not all results saturate.
template <class T>
void FillWithElements(Image<T>& image, unsigned seed) {
  if constexpr (std::is_same_v<T, float>) {
    FillRandom(image, -1.0f, 1.0f, seed);
  } else {
    const int shift = seed % 2 == 0 ? 0 : 4 * sizeof(T);
    FillRandom(image, std::numeric_limits<T>::min() >> shift, std::numeric_limits<T>::max() >> shift, seed);
  }
}

// The element at a position that may lie outside the row.
template <int kChannels, class T>
T BorderedElement(const T* row, int width, int position, int channel, BorderType border, const T* borderValue) {
  const bool left = border & BorderInMemLeft, right = border & BorderInMemRight;
  while ((position < 0 && !left) || (position >= width && !right)) {
    if ((border & 0xF) == BorderConstant) return borderValue[channel];
    if ((border & 0xF) == BorderReplicate || (width == 1 && !left && !right))
      position = position < 0 ? 0 : width - 1;
    else
      position = position < 0 ? -position : 2 * (width - 1) - position;
  }
  return row[position * kChannels + channel];
}

template <int kChannels, class Source, class Result, class... Rest, class Expected>
void CheckRowFilter(Status(RYXCV_CALL* filter)(const Source*, int, Result* const*, Rest...), BufferSizeQuery bufferSize,
                    const std::vector<std::type_identity_t<Result>>& taps, int divisor, Expected expected) {
  const int kernelSize = static_cast<int>(taps.size());
  const Source borderValue[3] = {Source(77), Source(5), Source(200)};
  unsigned seed = 0;

  const auto check = [&](int width, int anchor, BorderType border) {
    SCOPED_TRACE(testing::Message() << kernelSize << " taps, divisor " << divisor << ", width " << width << ", anchor "
                                    << anchor << ", border " << border);
    const ImageSize size = {width, 2};
    const int before = border & BorderInMemLeft ? kernelSize : 0;
    const int after = border & BorderInMemRight ? kernelSize : 0;
    Image<Source> source(before + width + after, size.height, kChannels,
                         {.guard = ++seed % 2 ? Guard::Before : Guard::After});
    FillWithElements(source, seed);
    Image<Result> result(width, size.height, kChannels, {.slack = static_cast<int>(seed % 5 * sizeof(Result))});
    Result* const rows[] = {result.row(0), result.row(1)};
    int bytes = 0;
    ASSERT_EQ(bufferSize(size, kernelSize, &bytes), StatusOk);
    const WorkBuffer buffer(bytes);
    const GuardedMemory kernel(taps.size() * sizeof(Result), static_cast<int>(seed * sizeof(Result) % 16));
    // The taps and the border value may lie where they are overwritten.
    const bool overwritten = seed % 3 == 0 && kernelSize <= width * kChannels;
    Result* const pKernel = overwritten ? rows[1] : reinterpret_cast<Result*>(kernel.data());
    std::copy(taps.begin(), taps.end(), pKernel);
    if (kChannels == 3) std::memcpy(rows[0], borderValue, sizeof(borderValue));

    const auto call = [&](auto value, auto... rest) {
      return filter(&source(before, 0), source.step(), rows, size, pKernel, kernelSize, anchor, border, value, rest...);
    };
    const auto callWith = [&](auto value) {
      if constexpr (std::is_same_v<Source, float>)
        return call(value, buffer.data());
      else
        return call(value, divisor, buffer.data());
    };
    if constexpr (kChannels == 1)
      ASSERT_EQ(callWith(borderValue[0]), StatusOk);
    else
      ASSERT_EQ(callWith(reinterpret_cast<const Source*>(rows[0])), StatusOk);

    Image<Result> plain(width, size.height, kChannels);
    Fill(plain, [&](int x, int y, int channel) {
      const Source* const row = &source(before, y);
      FilteredElement<Source, Result> at{x,      channel, y,     width,   size.height, anchor,
                                         border, {},      {row}, rows[y], pKernel};
      for (int i = 0; i < kernelSize; ++i)
        at.elements.push_back(BorderedElement<kChannels>(row, width, x - anchor + i, channel, border, borderValue));
      return expected(at);
    });
    ExpectSame(result, plain);
  };

  // All borders matter where the row is narrow; further on there is one case in three.
  int number = 0;
  for (int width = 1; width < kernelSize + 40 && !testing::Test::HasFailure(); width += width < 50 ? 1 : 17)
    for (const int anchor : {0, kernelSize / 2, kernelSize - 1})
      for (const BorderType border : {0x01, 0x03, 0x06, 0xF0, 0x43, 0x83, 0x46, 0x81})
        if (width < kernelSize + 3 || ++number % 3 == 0) check(width, anchor, border);
}

template <int kChannels, class Source, class Result, class... Rest, class Expected>
void CheckColumnFilter(Status(RYXCV_CALL* filter)(const Source* const*, Result*, int, Rest...),
                       BufferSizeQuery bufferSize, const std::vector<std::type_identity_t<Source>>& taps, int divisor,
                       Expected expected) {
  const int kernelSize = static_cast<int>(taps.size());
  unsigned seed = 0;

  // Which rows start at multiples of 16 bytes: none of them, those of the source, or all.
  enum class Aligned { None, Rows, All };
  const auto check = [&](int width, int height, Aligned alignment) {
    SCOPED_TRACE(testing::Message() << kernelSize << " taps, divisor " << divisor << ", width " << width << ", height "
                                    << height << ", alignment " << static_cast<int>(alignment));
    const auto place = [&](bool aligned, std::size_t elementBytes) {
      const int rowBytes = width * kChannels * static_cast<int>(elementBytes);
      return aligned ? Placement{.slack = -rowBytes & 15, .misalignment = 0} : Placement{};
    };
    Image<Source> source(width, height + kernelSize - 1, kChannels, place(alignment != Aligned::None, sizeof(Source)));
    FillWithElements(source, ++seed);
    std::vector<const Source*> rows;
    for (int y = 0; y < source.height(); ++y) rows.push_back(source.row(y));
    Image<Result> result(width, height, kChannels, place(alignment == Aligned::All, sizeof(Result)));
    int bytes = 0;
    ASSERT_EQ(bufferSize(result.size(), kernelSize, &bytes), StatusOk);
    const WorkBuffer buffer(bytes);
    const Source* pKernel = taps.data();
    if constexpr (std::is_same_v<Source, Result> && !std::is_same_v<Source, std::int16_t>)
      if (kernelSize <= width * kChannels)  // the taps may lie where they are overwritten
        pKernel = std::copy_n(pKernel, kernelSize, result.data()) - kernelSize;

    const auto call = [&](auto... rest) {
      return filter(rows.data(), result.data(), result.step(), result.size(), pKernel, kernelSize, rest...);
    };
    if constexpr (std::is_same_v<Source, float>)
      ASSERT_EQ(call(buffer.data()), StatusOk);
    else
      ASSERT_EQ(call(divisor, buffer.data()), StatusOk);

    Image<Result> plain(width * kChannels, height);
    Fill(plain, [&](int x, int y, int) {
      FilteredElement<Source, Result> at{x, 0, y, plain.width(), height, 0, 0, {}, {}, result.row(y)};
      at.rows.assign(rows.begin() + y, rows.begin() + y + kernelSize);
      for (const Source* row : at.rows) at.elements.push_back(row[x]);
      return expected(at);
    });
    Image<Result> actual(plain.width(), height);
    Fill(actual, [&](int x, int y, int) { return result.row(y)[x]; });
    ExpectSame(actual, plain);
  };

  for (int width = 1; width < 40 && !testing::Test::HasFailure(); ++width)
    for (const int height : {1, 5})
      for (const Aligned alignment : {Aligned::None, Aligned::Rows, Aligned::All}) check(width, height, alignment);
}
