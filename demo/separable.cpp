/*
 * Runs two separable filters, each a row kernel and a column kernel applied in turn: a Sobel slope
 * on the gray picture and a blur along the rows in colour. SeparableFilter asks for the sizes,
 * owns the memory and fills the specification, and the calls then borrow both.
 */
#include <algorithm>

#include "page.h"

using Kernel = std::vector<std::int16_t>;

// The memory for one filter on pictures of one size.
struct SeparableFilter {
  std::vector<std::uint8_t> record, buffer;

  // The picture size and channel count given here must suit the later filter call, as the buffer
  // is measured for them. The record gets its size before spec() is first used, because resizing
  // could move it.
  SeparableFilter(const Kernel& row, const Kernel& column, int divisor, ImageSize roiSize, int channels) {
    const ImageSize size = {static_cast<int>(row.size()), static_cast<int>(column.size())};
    int specSize, bufferSize;
    Must(ryxiFilterSeparableGetSpecSize(size, DataType16s, channels, &specSize));
    Must(ryxiFilterSeparableGetBufferSize(roiSize, size, DataType8u, DataType16s, channels, &bufferSize));
    record.resize(specSize);
    buffer.resize(bufferSize);
    Must(ryxiFilterSeparableInit_16s(row.data(), column.data(), size, divisor, 0, DataType8u, channels, spec()));
  }
  // Derived from the record at each call rather than stored, so it can't point to memory the
  // record has left.
  FilterSeparableSpec* spec() { return reinterpret_cast<FilterSeparableSpec*>(record.data()); }
};

void ShowSeparable(const Picture& colour, Page& page) {
  Kernel across(3), down(3);
  // The row kernel takes the first derivative and the column kernel, of order 0, smooths across
  // it.
  Must(ryxiGenSobelKernel_16s(across.data(), 3, 1, 1));
  Must(ryxiGenSobelKernel_16s(down.data(), 3, 0, 1));
  SeparableFilter sobel(across, down, 1, colour.size, 1);
  const Picture gray = Gray(colour);
  std::vector<std::int16_t> slopes(gray.pixels.size());
  // The slopes are 16-bit and signed, so their step in bytes is twice that of the gray picture.
  Must(ryxiFilterSeparable_8u16s_C1R(gray.pixels.data(), gray.step(), slopes.data(), 2 * gray.step(), gray.size,
                                     BorderReplicate, 0, sobel.spec(), sobel.buffer.data()));
  Picture shown(gray.size, 1);
  // Level ground becomes 128, a slope of -200 becomes 78. Slopes can reach 1020 either way, which
  // even after the division by 4 needs the clamp.
  std::transform(slopes.begin(), slopes.end(), shown.pixels.begin(),
                 [](int slope) { return static_cast<std::uint8_t>(std::clamp(128 + slope / 4, 0, 255)); });
  page.Add("Sobel slope from left to right; gray is level", "ryxiFilterSeparable_8u16s_C1R", shown);

  // The row pass averages 21 pixels. The column has a single tap of 21, which its division
  // cancels, so nothing is blurred from row to row.
  const Kernel along(21, 1), single = {21};  // each pass divides by 21
  SeparableFilter smear(along, single, 21, colour.size, 3);
  const std::uint8_t border[3] = {};
  Picture smeared(colour.size, 3);
  Must(ryxiFilterSeparable_8u_C3R(colour.pixels.data(), colour.step(), smeared.pixels.data(), smeared.step(),
                                  colour.size, BorderMirror, border, smear.spec(), smear.buffer.data()));
  page.Add("Blurred along the rows alone, as by a moving camera", "ryxiFilterSeparable_8u_C3R", smeared);
}
