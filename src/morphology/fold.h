// Folds rows into one: each element of the result is the extreme of the elements that stand there in the rows.
//
//   RowFold<Largest, std::uint8_t> fold(result, n);
//   fold.Add(row);                   3 1 4 1 5
//   fold.Add(row + 1);               1 4 1 5 .
//   fold.Finish();                   3 4 4 5 .    the larger of two neighbours
//
// The rows are taken in the order in which they are added, which counts for floats.
#pragma once

#include <cstddef>
#include <cstring>
#include <type_traits>

#include "core/memory.h"
#include "morphology/extreme.h"

namespace ryxcv {

// Neighbouring elements: one, one vector or four.
template <class T, std::size_t bytes>
struct Elements {
  static constexpr std::size_t kParts = (bytes + 15) / 16;
  using Part [[gnu::vector_size(bytes / kParts)]] = T;
  Part parts[kParts];

  explicit Elements(const T* p) { std::memcpy(parts, p, bytes); }
  void Store(T* p) const { std::memcpy(p, parts, bytes); }

  template <class Extreme>
  [[gnu::always_inline]] Elements FoldWith(Elements next) const {
    for (std::size_t i = 0; i < kParts; ++i) next.parts[i] = Extreme()(parts[i], next.parts[i]);
    return next;
  }
};

// Calls store(make(x, size), x) for n elements from x = 0 on, where `size` tells how many bytes to make at a time.
//
// The last vector ends with the row. It is made first, since the stores may change what it is made of.
template <class T, class Make, class Store>
[[gnu::always_inline]] inline void ForElements(std::ptrdiff_t n, Make make, Store store) {
  constexpr std::ptrdiff_t lanes = 16 / sizeof(T);
  const std::integral_constant<std::size_t, sizeof(T)> one;
  const std::integral_constant<std::size_t, 16> vector;
  const std::integral_constant<std::size_t, 64> fourVectors;
  std::ptrdiff_t x = 0;
  if (n < lanes) {
    for (; x < n; ++x) store(make(x, one), x);
    return;
  }
  const auto last = make(n - lanes, vector);
  for (; x + 4 * lanes <= n; x += 4 * lanes) store(make(x, fourVectors), x);
  for (; x + lanes < n; x += lanes) store(make(x, vector), x);
  store(last, n - lanes);
}

template <class Extreme, class T>
class RowFold {
 public:
  // The result has n elements and may be one of the rows. Without any row it stays as it is.
  RowFold(T* result, std::ptrdiff_t n) : result_(result), n_(n) { rows_[0] = result; }

  void Add(const T* row) {
    if (count_ == kMost) {
      Finish();
      rows_[0] = result_;
      count_ = 1;
    }
    rows_[count_++] = row;
  }

  void Finish() const {
    if (count_ == 3)
      FoldAll(std::integral_constant<int, 3>());
    else
      FoldAll(count_);
  }

  // Two results that share all rows but one: `first` stands in this one alone, `second` in the other.
  void FinishPair(const T* first, const T* second, T* secondResult) const {
    if (count_ == 0) {
      MemCopy(first, result_, n_ * sizeof(T));
      MemCopy(second, secondResult, n_ * sizeof(T));
    } else if (count_ == 2) {
      FoldPair(std::integral_constant<int, 2>(), first, second, secondResult);
    } else {
      FoldPair(count_, first, second, secondResult);
    }
  }

 private:
  static constexpr int kMost = 255;

  template <std::size_t size>
  [[gnu::always_inline]] static Elements<T, size> Shared(const T* const* rows, int count, std::ptrdiff_t x) {
    Elements<T, size> folded(rows[0] + x);
    for (int i = 1; i < count; ++i) folded = folded.template FoldWith<Extreme>(Elements<T, size>(rows[i] + x));
    return folded;
  }

  template <class Count>
  void FoldAll(Count count) const {
    T* const result = result_;
    ForElements<T>(
        n_, [=, rows = rows_](std::ptrdiff_t x, auto size) { return Shared<size>(rows, count, x); },
        [=](auto folded, std::ptrdiff_t x) { folded.Store(result + x); });
  }

  template <class Count>
  void FoldPair(Count count, const T* first, const T* second, T* secondResult) const {
    T* const result = result_;
    ForElements<T>(
        n_,
        [=, rows = rows_](std::ptrdiff_t x, auto size) {
          const auto shared = Shared<size>(rows, count, x);
          return Pair{shared.template FoldWith<Extreme>(Elements<T, size>(first + x)),
                      shared.template FoldWith<Extreme>(Elements<T, size>(second + x))};
        },
        [=](auto folded, std::ptrdiff_t x) {
          folded.first.Store(result + x);
          folded.second.Store(secondResult + x);
        });
  }

  template <class Folded>
  struct Pair {
    Folded first, second;
  };

  T* result_;
  std::ptrdiff_t n_;
  int count_ = 0;
  const T* rows_[kMost];
};

}  // namespace ryxcv
