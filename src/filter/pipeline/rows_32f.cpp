// Rows of floats. The order in which an output adds its products is part of the results. It depends on the number of
// taps and of channels and on the place in the row, and for long kernels also on an address modulo 16.
#include <algorithm>

#include "filter/pipeline/float_sums.h"
#include "filter/pipeline/row_filter.h"
#include "ryxcv/filter_pipeline.h"

namespace ryxcv {
namespace {

using Call = RowCall<float, float>;

template <int kChannels, int kSize>
class Sums {
 public:
  explicit Sums(const Call& call)
      : taps_(call.pKernel, call.kernelSize), width_(call.roiSize.width), anchor_(call.xAnchor) {}

  [[gnu::noinline]] float End(const float* window, int) const {
    const Products products{WindowElements{window}, taps_};
    if constexpr (kSize == 3)
      return kAscending(products);
    else if constexpr (kSize == 5)
      return kChannels == 1 && anchor_ == 2 ? kSplit(products) : kPaired(products);
    else
      return InLanes(window);
  }

  [[gnu::flatten]] void Inner(const float* row, float* result, int count) const {
    const std::ptrdiff_t end = std::ptrdiff_t{count} * kChannels;
    const auto write = [=, this](std::ptrdiff_t from, std::ptrdiff_t to, auto order) {
      WriteSums(MovedRow<float>{row, kChannels}, taps_, result, from, to, order);
    };
    const auto writeInLanes = [=, this](std::ptrdiff_t from, std::ptrdiff_t to) {
      for (std::ptrdiff_t x = from; x < to; ++x) result[x] = InLanes(row + x);
    };

    if constexpr (kSize == 3) {
      write(0, end, kAscending);
    } else if constexpr (kSize == 5 && kChannels == 1) {
      write(0, end, kSplit);
    } else if constexpr (kSize == 5) {
      // Groups of eight elements are added in order, but not the pixel that their end cuts.
      const std::ptrdiff_t inOrder = width_ < 11 ? 0 : (std::ptrdiff_t{width_} * 3 - 17) / 8 * 8 / 3 * 3;
      write(0, inOrder, kAscending);
      write(inOrder, end, kPaired);
    } else if constexpr (kChannels == 1) {
      if (width_ < 33 || taps_.size() >= width_)
        writeInLanes(0, end);
      else
        RowPipelineRowKernelGeneral_32f_C1(row, result, count);
    } else {
      // Groups of four pixels that start at a multiple of 16 bytes are added in order, but never the last pixel.
      const std::ptrdiff_t first = FirstAligned16(result, 3 * sizeof(float), count);
      const std::ptrdiff_t last = first + std::max<std::ptrdiff_t>(count - 1 - first, 0) / 4 * 4;
      writeInLanes(0, first * kChannels);
      write(first * kChannels, last * kChannels, kAscending);
      writeInLanes(last * kChannels, end);
    }
  }

 private:
  // Groups of eight outputs, and the few behind them. Fewer than eight are a group of their own.
  void RowPipelineRowKernelGeneral_32f_C1(const float* row, float* result, int count) const {
    const int grouped = count < 8 ? count : count & ~7;
    const MovedRow<float> rows{row, 1};
    WriteSums(rows, taps_, result, 0, grouped, [](auto products) { return InSixes(products); });
    WriteSums(rows, taps_, result, grouped, count, kByThrees);
  }

  struct WindowElements {
    const float* window;
    float operator()(int i) const { return window[i * kChannels]; }
  };

  // Taps are added in groups of six. Of eight outputs, the first four have another order than the last four.
  template <class Taps>
  static EightFloats InSixes(const Products<EightElements<MovedRow<float>>, Taps>& products) {
    return AddGroups<6>(products, [](EightFloats sum, auto p) {
      return EightFloats{AddPairsFirst(sum.low, [&](int i) { return p(i).low; }),
                         AddLastPairFirst(sum.high, [&](int i) { return p(i).high; })};
    });
  }
  template <class Taps>
  static float InSixes(const Products<OneElement<MovedRow<float>>, Taps>& products) {
    return AddGroups<6>(products, [x = products.element.x](float sum, auto p) {
      return x < 4 ? AddPairsFirst(sum, p) : AddLastPairFirst(sum, p);
    });
  }
  template <class V, class Product>
  static V AddPairsFirst(V sum, Product p) {
    return (((sum + (p(0) + p(1))) + (p(2) + p(3))) + p(4)) + p(5);
  }
  template <class V, class Product>
  static V AddLastPairFirst(V sum, Product p) {
    return (sum + (p(4) + p(5))) + ((p(0) + p(1)) + (p(2) + p(3)));
  }

  // One output under any number of taps. With one channel, the lanes begin with the first element that stands at a
  // multiple of 16 bytes.
  [[gnu::noinline]] float InLanes(const float* window) const {
    const Products products{WindowElements{window}, taps_};
    const int size = taps_.size();
    constexpr int kLanes = kChannels == 1 ? 8 : 4;
    const int first = kChannels == 1 && size >= 8 ? FirstAligned16(window, sizeof(float), size) : 0;
    return LanesFrom<kLanes>(first, products);
  }

  Taps<float, kSize> taps_;
  int width_, anchor_;
};

template <int kChannels, int kSize>
Status Filter(const Call& call) {
  return FilterRows<kChannels>(call, Sums<kChannels, kSize>(call));
}

}  // namespace
}  // namespace ryxcv

ROW_FILTER(ryxiFilterRowBorderPipeline_32f_C1R, float, float, 1, float, &borderValue, Border)
ROW_FILTER(ryxiFilterRowBorderPipeline_32f_C3R, float, float, 3, const float*, borderValue, Border)
