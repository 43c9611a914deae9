// Folds rows into one: each element of the result is the extreme of the elements that stand there in the rows.
//
//   RowFold<Largest, std::uint8_t> fold(result, n);
//   fold.Add(row);                   3 1 4 1 5
//   fold.Add(row + 1);               1 4 1 5 .
//   fold.Finish();                   3 4 4 5 .    the larger of two neighbours
//
// The rows are taken in the order in which they are added, which counts for floats. They may start anywhere.
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstring>
#include <type_traits>

#include "core/extreme.h"
#include "core/memory.h"

namespace ryxcv {

// So many bytes of neighbouring elements: one element, a vector, or several.
template <class T, std::size_t kBytes, bool kIsVector = kBytes <= 16>
struct Elements {
  Elements<T, kBytes / 2> low, high;

  explicit Elements(const T* p) : low(p), high(AddBytes(p, kBytes / 2)) {}
  void Store(T* p) const {
    low.Store(p);
    high.Store(AddBytes(p, kBytes / 2));
  }
  // Replaces each element by the extreme of itself and the one at its place in `next`.
  template <class Extreme>
  void FoldWith(Extreme extreme, Elements next) {
    low.FoldWith(extreme, next.low);
    high.FoldWith(extreme, next.high);
  }
};

template <class T, std::size_t kBytes>
struct Elements<T, kBytes, true> {
  using Vector [[gnu::vector_size(kBytes)]] = T;
  Vector vector;

  explicit Elements(const T* p) { std::memcpy(&vector, p, kBytes); }
  void Store(T* p) const { std::memcpy(p, &vector, kBytes); }
  template <class Extreme>
  void FoldWith(Extreme extreme, Elements next) {
    vector = extreme(vector, next.vector);
  }
};

// Calls store(make(x, size), x) for n elements from x = 0 on, where `size` tells how many bytes to make at a time.
//
// The last vector ends with the row. It is made first, since the stores may change what it is made of.
template <class T, class Make, class Store>
void ForElements(std::ptrdiff_t n, Make make, Store store) {
  constexpr std::ptrdiff_t kLanes = 16 / sizeof(T);
  const std::integral_constant<std::size_t, sizeof(T)> one;
  const std::integral_constant<std::size_t, 16> vector;
  const std::integral_constant<std::size_t, 64> fourVectors;
  std::ptrdiff_t x = 0;
  if (n < kLanes) {
    for (; x < n; ++x) store(make(x, one), x);
    return;
  }
  const auto last = make(n - kLanes, vector);
  for (; x + 4 * kLanes <= n; x += 4 * kLanes) store(make(x, fourVectors), x);
  for (; x + kLanes < n; x += kLanes) store(make(x, vector), x);
  store(last, n - kLanes);
}

template <class Extreme, class T>
class RowFold {
 public:
  // The result has n elements and may be one of the rows, or overlap rows that start further on. Without any row it
  // stays as it is.
  RowFold(T* result, std::ptrdiff_t n) : result_(result), n_(n) { rows_[0] = result; }

  void Add(const T* row) {
    if (count_ == kMost) {  // go on from the result so far
      Finish();
      count_ = 0;
      secondResult_ == nullptr ? Add(result_) : Split(result_, secondResult_, secondResult_);
    }
    rows_[count_++] = row;
  }

  // Folds a second result as well, which differs in one row. The other rows, added before and later, belong to both.
  void Split(const T* row, const T* rowOfSecond, T* secondResult) {
    before_ = count_;
    row_ = row;
    rowOfSecond_ = rowOfSecond;
    secondResult_ = secondResult;
  }

  void Finish() const {
    const std::integral_constant<int, 0> none;
    const std::integral_constant<int, 2> two;
    const std::integral_constant<int, 3> three;
    const int later = count_ - before_;
    if (secondResult_ == nullptr)
      count_ == 3 ? FoldOne(three) : FoldOne(count_);
    else if (later == 0)
      before_ == 2 ? FoldTwo(two, none) : FoldTwo(before_, none);
    else
      FoldTwo(before_, later);
  }

 private:
  static constexpr int kMost = 255;

  // The addresses of the rows. A constant number of them is held in registers, since stores could change rows_.
  template <int kCount>
  std::array<const T*, kCount> Rows(std::integral_constant<int, kCount>) const {
    std::array<const T*, kCount> rows;
    std::copy_n(rows_, kCount, rows.begin());
    return rows;
  }
  const T* const* Rows(int) const { return rows_; }

  template <std::size_t kSize, class Rows>
  static Elements<T, kSize> Folded(const Rows& rows, int count, std::ptrdiff_t x) {
    Elements<T, kSize> folded(rows[0] + x);
    for (int i = 1; i < count; ++i) folded.FoldWith(Extreme(), Elements<T, kSize>(rows[i] + x));
    return folded;
  }

  template <class Count>
  [[gnu::flatten]] void FoldOne(Count count) const {
    T* const result = result_;
    ForElements<T>(
        n_, [=, rows = Rows(count)](std::ptrdiff_t x, auto size) { return Folded<size>(rows, count, x); },
        [=](auto folded, std::ptrdiff_t x) { folded.Store(result + x); });
  }

  template <class Folded>
  struct Pair {
    Folded first, second;
  };

  template <class Before, class Later>
  [[gnu::flatten]] void FoldTwo(Before before, Later later) const {
    T *const result = result_, *const secondResult = secondResult_;
    const T *const row = row_, *const rowOfSecond = rowOfSecond_;
    ForElements<T>(
        n_,
        [=, rows = Rows(before)](std::ptrdiff_t x, auto size) {
          Elements<T, size> first(row + x), second(rowOfSecond + x);
          if (before > 0) {
            first = second = Folded<size>(rows, before, x);
            first.FoldWith(Extreme(), Elements<T, size>(row + x));
            second.FoldWith(Extreme(), Elements<T, size>(rowOfSecond + x));
          }
          for (int i = before; i < before + later; ++i) {
            first.FoldWith(Extreme(), Elements<T, size>(rows[i] + x));
            second.FoldWith(Extreme(), Elements<T, size>(rows[i] + x));
          }
          return Pair<Elements<T, size>>{first, second};
        },
        [=](auto folded, std::ptrdiff_t x) {
          folded.first.Store(result + x);
          folded.second.Store(secondResult + x);
        });
  }

  T *result_, *secondResult_ = nullptr;
  std::ptrdiff_t n_;
  int count_ = 0, before_ = 0;  // the rows, and those of them that were added before the split
  const T* rows_[kMost];
  const T *row_ = nullptr, *rowOfSecond_ = nullptr;
};

}  // namespace ryxcv
