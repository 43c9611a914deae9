/*
 * Blurs the colour picture in the order the library calls build on each other: sizes, spec,
 * filter. Kernel size, border and channel count must agree between these calls.
 */
#include "page.h"

void ShowGaussian(const Picture& colour, Page& page) {
  const int kernelSize = 15;
  const BorderType border = BorderMirror;
  int specSize, initBufferSize, bufferSize;
  Must(ryxiFilterGaussianGetSpecSize_L(kernelSize, DataType8u, 3, &specSize, &initBufferSize));
  Must(ryxiFilterGaussianGetBufferSize_L(colour.size, kernelSize, DataType8u, border, 3, &bufferSize));

  std::vector<std::uint8_t> record(specSize), buffer(bufferSize);
  // The spec is a view into the record, which must not be resized or destroyed before the filter
  // has run.
  auto* const spec = reinterpret_cast<FilterGaussianSpec*>(record.data());
  Must(ryxiFilterGaussianInit_L(colour.size, kernelSize, 3.0f, border, DataType8u, 3, spec, buffer.data()));
  Picture blurred(colour.size, 3);
  Must(ryxiFilterGaussian_8u_C3R_L(colour.pixels.data(), colour.step(), blurred.pixels.data(), blurred.step(),
                                   colour.size, border, nullptr, spec, buffer.data()));
  page.Add("Gaussian blur, 15x15, standard deviation 3", "ryxiFilterGaussian_8u_C3R_L", blurred);
}
