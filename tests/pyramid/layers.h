// Layer states in memory of exactly the size that the query answers, and the images that the layer functions make.
#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <type_traits>
#include <vector>

#include "border/border_index.h"
#include "ryxcv/pyramid.h"
#include "support/image.h"

// Integer images take 16-bit integer weights, float images take float weights.
template <class T>
using Tap = std::conditional_t<std::is_same_v<T, float>, float, std::int16_t>;

// The functions of one form.
template <class T>
struct DownForm {
  int channels;
  Status(RYXCV_CALL* getSize)(ImageSize, float, int, int*, int*);
  Status(RYXCV_CALL* init)(PyramidLayerDownState**, ImageSize, float, const Tap<T>*, int, int, std::uint8_t*,
                           std::uint8_t*);
  Status(RYXCV_CALL* run)(const T*, int, ImageSize, T*, int, ImageSize, PyramidLayerDownState*);
};
template <class T>
struct UpForm {
  int channels;
  Status(RYXCV_CALL* getSize)(ImageSize, float, int, int*);
  Status(RYXCV_CALL* init)(PyramidLayerUpState**, ImageSize, float, const Tap<T>*, int, int, std::uint8_t*);
  Status(RYXCV_CALL* run)(const T*, int, ImageSize, T*, int, ImageSize, PyramidLayerUpState*);
};

#define DOWN_FORM(T, channels, form)                                                                           \
  DownForm<T> {                                                                                                \
    channels, ryxiPyramidLayerDownGetSize_##form, ryxiPyramidLayerDownInit_##form, ryxiPyramidLayerDown_##form \
  }
#define UP_FORM(T, channels, form) \
  UpForm<T> { channels, ryxiPyramidLayerUpGetSize_##form, ryxiPyramidLayerUpInit_##form, ryxiPyramidLayerUp_##form }

// Makes a state ready to run. The state lies inside `memory`, so the pointer is good only as long
// as this object lives.
template <class T>
struct DownState {
  std::unique_ptr<WorkBuffer> memory;
  PyramidLayerDownState* state = nullptr;

  DownState(const DownForm<T>& form, ImageSize size, float rate, const std::vector<Tap<T>>& kernel,
            Status expected = StatusOk) {
    const int taps = static_cast<int>(kernel.size());
    int stateSize = 0, bufferSize = 0;
    // Expectations rather than assertions, because ASSERT macros return from the function and
    // cannot stand in a constructor. After a failure the code therefore runs on.
    EXPECT_EQ(form.getSize(size, rate, taps, &stateSize, &bufferSize), StatusOk);
    memory = std::make_unique<WorkBuffer>(stateSize);
    // Needed by Init alone: it is gone once the constructor returns, so the state must not refer
    // to it.
    const WorkBuffer buffer(bufferSize);
    EXPECT_EQ(form.init(&state, size, rate, kernel.data(), taps, 2, memory->data(), buffer.data()), expected);
  }
};
// The counterpart for enlarging, where Init takes no work buffer. Pass `expected` when the kernel
// should cause a warning.
template <class T>
struct UpState {
  std::unique_ptr<WorkBuffer> memory;
  PyramidLayerUpState* state = nullptr;

  UpState(const UpForm<T>& form, ImageSize size, float rate, const std::vector<Tap<T>>& kernel,
          Status expected = StatusOk) {
    const int taps = static_cast<int>(kernel.size());
    int stateSize = 0;
    EXPECT_EQ(form.getSize(size, rate, taps, &stateSize), StatusOk);
    memory = std::make_unique<WorkBuffer>(stateSize);
    EXPECT_EQ(form.init(&state, size, rate, kernel.data(), taps, 2, memory->data()), expected);
  }
};

// The caller owns the image. In `ExpectSame(*Up(...), expected)` the temporary lives until the
// call has ended.
template <class T>
using NewImage = std::unique_ptr<Image<T>>;

// The result for `source`, with a state made for just this call.
template <class T>
NewImage<T> Down(const DownForm<T>& form, float rate, const std::vector<Tap<T>>& kernel, const Image<T>& source) {
  ImageSize size;
  // The size follows from the source and the rate: 99 pixels at rate 2 become 50.
  ryxiGetPyramidDownROI(source.size(), &size, rate);
  auto result = std::make_unique<Image<T>>(size.width, size.height, form.channels, Placement{.slack = sizeof(T)});
  // The state is made for the size of the source, the larger of the two images. Up makes it for
  // the size of the result, which is the larger one there.
  const DownState<T> state(form, source.size(), rate, kernel);
  EXPECT_EQ(form.run(source.data(), source.step(), source.size(), result->data(), result->step(), size, state.state),
            StatusOk);
  return result;
}
template <class T>
NewImage<T> Up(const UpForm<T>& form, float rate, const std::vector<Tap<T>>& kernel, const Image<T>& source,
               ImageSize size) {
  // The caller chooses the size because a rate allows several: 5 pixels at rate 2 may become 9 or
  // 10.
  auto result = std::make_unique<Image<T>>(size.width, size.height, form.channels, Placement{.slack = sizeof(T)});
  const UpState<T> state(form, size, rate, kernel);
  EXPECT_EQ(form.run(source.data(), source.step(), source.size(), result->data(), result->step(), size, state.state),
            StatusOk);
  return result;
}

// An image of some rows that are all the same.
template <class T>
NewImage<T> Rows(const std::vector<T>& row, int height = 1) {
  auto image = std::make_unique<Image<T>>(static_cast<int>(row.size()), height);
  Fill(*image, [&](int x, int, int) { return row[x]; });
  return image;
}
template <class T>
std::vector<T> Row(const Image<T>& image, int y) {
  // Takes width times channels elements, so three-channel rows come out interleaved and nothing
  // behind the last pixel is included.
  return {image.row(y), image.row(y) + image.width() * image.channels()};
}

// The pixel that stands at i beside n pixels.
inline int Mirrored(int i, int n) {
  // The edge pixel is not repeated: beside 2 pixels, index 2 stands for pixel 0.
  return static_cast<int>(ryxcv::BorderIndex(i, n, ryxcv::BorderKind::Mirror, false, false));
}
