// The stages of filters with fixed weights: what each makes of a pixel and its neighbours, in the row or in the column.
//
// p(-2) … p(2) are the pixels around the output, r(-2) … r(2) the elements above and below it. Bytes give exact
// integers, so their sets are plain weights. Floats round after each operation, so their sets say in which order they
// add:
//
//   pixels 1e8, 1, -1e8 under 1 1 1:    Narrow (1e8 + 1) - 1e8 = 0    Wide (1e8 - 1e8) + 1 = 1
#pragma once

#include <utility>

namespace ryxcv {

enum class Order {
  Narrow,        // in rows of up to kNarrowWidth pixels
  Wide,          // in all others, except for
  BeforeMemory,  // the last output but one, if the border is a mirror but the pixels behind the row are in memory
  MirroredEnd,   // the last output of some rows, if the border is a mirror and they have more than 20 pixels
  RepeatedEnd,   // the last output, if the mirror repeats the last pixel
  MadeEdge       // derivatives at sides whose border is made
};
inline constexpr int kNarrowWidth = 10;

// An odd number of integer weights, the middle one on the output.
template <int... kWeights>
struct Weights {
  static constexpr int kRadius = sizeof...(kWeights) / 2;
  static constexpr int kTotal = (kWeights + ...);

  template <class Pixel>
  constexpr auto operator()(Pixel p, Order = Order::Wide) const {
    return Sum(p, std::make_integer_sequence<int, sizeof...(kWeights)>());
  }

 private:
  template <class Pixel, int... kI>
  static constexpr auto Sum(Pixel p, std::integer_sequence<int, kI...>) {
    return ((kWeights * p(kI - kRadius)) + ...);
  }
};

// ---- Along a row.

using FixedRowDiff3_8u16s = Weights<1, 0, -1>;
using FixedRowDiff5_8u16s = Weights<1, 2, 0, -2, -1>;
using FixedRowSecondDiff5_8u16s = Weights<1, 0, -2, 0, 1>;
using FixedRowSmooth5_8u16s = Weights<1, 4, 6, 4, 1>;
using FixedRowSum3_8u16s = Weights<1, 1, 1>;
using FixedRowSum5_8u16s = Weights<1, 1, 1, 1, 1>;
using FixedRowNeighbours_8u16s = Weights<1, 0, 1>;
using FixedRowCentre_8u16s = Weights<0, 8, 0>;

struct FixedRowDiff3_32f {
  static constexpr int kRadius = 1;
  static constexpr float kTotal = 0;
  template <class Pixel>
  auto operator()(Pixel p, Order order) const {
    return order == Order::MirroredEnd ? 0 : p(-1) - p(1);  // 0 even if the pixel is infinite
  }
};

struct FixedRowDiff5_32f {
  static constexpr int kRadius = 2;
  static constexpr float kTotal = 0;
  template <class Pixel>
  auto operator()(Pixel p, Order order) const {
    const auto outer = p(-2) - p(2), inner = p(-1) - p(1);
    return order == Order::MadeEdge ? (outer + inner) + inner : outer + 2 * inner;
  }
};

struct FixedRowSecondDiff5_32f {
  static constexpr int kRadius = 2;
  static constexpr float kTotal = 0;
  template <class Pixel>
  auto operator()(Pixel p, Order order) const {
    return order == Order::Narrow ? (p(-2) - 2 * p(0)) + p(2) : (p(-2) + p(2)) - 2 * p(0);
  }
};

struct FixedRowSmooth5_32f {
  static constexpr int kRadius = 2;
  static constexpr float kTotal = 16;
  template <class Pixel>
  auto operator()(Pixel p, Order order) const {
    switch (order) {
      case Order::Narrow:
        return ((p(-2) + 4 * (p(-1) + p(1))) + 6 * p(0)) + p(2);
      case Order::MadeEdge:
        return ((p(-2) + p(2)) + 4 * (p(-1) + p(1))) + 6 * p(0);
      default:
        return ((p(-2) + p(2)) + 6 * p(0)) + 4 * (p(-1) + p(1));
    }
  }
};

struct FixedRowSum3_32f {
  static constexpr int kRadius = 1;
  static constexpr float kTotal = 3;
  template <class Pixel>
  auto operator()(Pixel p, Order order) const {
    return order == Order::Narrow ? (p(-1) + p(0)) + p(1) : (p(-1) + p(1)) + p(0);
  }
};

struct FixedRowSum5_32f {
  static constexpr int kRadius = 2;
  static constexpr float kTotal = 5;
  template <class Pixel>
  auto operator()(Pixel p, Order order) const {
    switch (order) {
      case Order::Narrow:
        return (((p(-2) + p(-1)) + p(0)) + p(1)) + p(2);
      case Order::BeforeMemory:
        return ((p(-2) + p(0)) + p(2)) + (p(-1) + p(1));
      case Order::RepeatedEnd:
        return ((p(-2) + p(0)) + p(1)) + (p(-1) + p(2));
      default:
        return ((p(-2) + p(2)) + p(0)) + (p(-1) + p(1));
    }
  }
};

struct FixedRowNeighbours_32f {
  static constexpr int kRadius = 1;
  static constexpr float kTotal = 2;
  template <class Pixel>
  auto operator()(Pixel p, Order) const {
    return p(-1) + p(1);
  }
};

struct FixedRowCentre_32f {
  static constexpr int kRadius = 1;
  static constexpr float kTotal = 8;
  template <class Pixel>
  auto operator()(Pixel p, Order) const {
    return 8 * p(0);
  }
};

struct FixedRowScharr3_32f {
  static constexpr int kRadius = 1;
  template <class Pixel>
  auto operator()(Pixel p, Order) const {
    return 3 * (p(1) + p(-1)) + 10 * p(0);
  }
};

struct FixedRowCentralDiff3_32f {
  static constexpr int kRadius = 1;
  template <class Pixel>
  auto operator()(Pixel p, Order order) const {
    return order == Order::MirroredEnd ? 0 : p(1) - p(-1);
  }
};

struct FixedRowCentralDiff5_32f {
  static constexpr int kRadius = 2;
  template <class Pixel>
  auto operator()(Pixel p, Order order) const {
    return FixedRowDiff5_32f()([=](int i) { return p(-i); }, order);
  }
};

struct FixedRowSecondDiff3_32f {
  static constexpr int kRadius = 1;
  template <class Pixel>
  auto operator()(Pixel p, Order) const {
    return (p(1) + p(-1)) - 2 * p(0);
  }
};

struct FixedRowSmooth3_32f {
  static constexpr int kRadius = 1;
  template <class Pixel>
  auto operator()(Pixel p, Order) const {
    return (p(1) + p(-1)) + 2 * p(0);
  }
};

// ---- Down the columns: below minus above.

using FixedColumnDiff3_16s = Weights<-1, 0, 1>;
using FixedColumnDiff5_16s = Weights<-1, -2, 0, 2, 1>;
using FixedColumnSecondDiff5_16s = Weights<1, 0, -2, 0, 1>;

struct FixedColumnDiff3_32f {
  template <class Row>
  auto operator()(Row r) const {
    return r(1) - r(-1);
  }
};

struct FixedColumnDiff5_32f {
  template <class Row>
  auto operator()(Row r) const {
    return (r(2) - r(-2)) + 2.0f * (r(1) - r(-1));
  }
};

struct FixedColumnSecondDiff5_32f {
  template <class Row>
  auto operator()(Row r) const {
    return (r(-2) + r(2)) - 2.0f * r(0);
  }
};

}  // namespace ryxcv
