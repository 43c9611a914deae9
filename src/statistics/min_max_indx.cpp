// The smallest and the largest pixel, and where they are first met.
//
// Rows are reduced in vectors whose lanes run on from row to row. After each row, a better value is kept together with
// its row. So only one row must be searched for the column.
#include <limits>
#include <type_traits>

#include "ryxcv/statistics.h"
#include "statistics/exact_sums.h"
#include "statistics/pixels.h"

namespace ryxcv {
namespace {

// What is searched for. No element is worse than kWorst, and none better than kBest.
template <class T>
struct Minimum {
  using Element = T;
  static constexpr bool kFloat = std::is_same_v<T, float>;
  // The neutral start of the search: 255 for 8 bits, 65535 for 16 bits, +infinity for float. The
  // largest finite float would not do, since a region that holds only +infinity would then report
  // a value it does not contain.
  static constexpr T kWorst = kFloat ? std::numeric_limits<T>::infinity() : std::numeric_limits<T>::max();
  // For float, numeric_limits::min() is the smallest positive normal number and not the lowest
  // one, so -infinity is named explicitly. For the unsigned types this is 0.
  static constexpr T kBest = kFloat ? -std::numeric_limits<T>::infinity() : std::numeric_limits<T>::min();

  // Strict, so that an equal value met later does not replace the earlier one. A comparison with a
  // NaN is false.
  static bool IsBetter(T a, T b) { return a < b; }
  // Where a or b is a NaN: b.
  static __m128i Better(__m128i a, __m128i b) {
    if constexpr (sizeof(T) == 1) return _mm_min_epu8(a, b);
    if constexpr (sizeof(T) == 2) return _mm_min_epu16(a, b);
    if constexpr (sizeof(T) == 4) return _mm_castps_si128(_mm_min_ps(_mm_castsi128_ps(a), _mm_castsi128_ps(b)));
  }
};
template <class T>
struct Maximum {
  using Element = T;
  // The two orders mirror each other: the maximum of 8-bit pixels starts at 0 and can stop at 255.
  static constexpr T kWorst = Minimum<T>::kBest;
  static constexpr T kBest = Minimum<T>::kWorst;

  static bool IsBetter(T a, T b) { return a > b; }
  // As in Minimum, the float instruction returns its second operand where either one is a NaN, so
  // the order of the arguments matters to callers.
  static __m128i Better(__m128i a, __m128i b) {
    if constexpr (sizeof(T) == 1) return _mm_max_epu8(a, b);
    if constexpr (sizeof(T) == 2) return _mm_max_epu16(a, b);
    if constexpr (sizeof(T) == 4) return _mm_castps_si128(_mm_max_ps(_mm_castsi128_ps(a), _mm_castsi128_ps(b)));
  }
};

// All ones in the lanes where a equals b.
template <class T>
__m128i Equal(__m128i a, __m128i b) {
  // Floats are compared as numbers and not as bits: 0 equals -0, and a NaN equals nothing, not
  // even itself.
  if constexpr (sizeof(T) == 1) return _mm_cmpeq_epi8(a, b);
  if constexpr (sizeof(T) == 2) return _mm_cmpeq_epi16(a, b);
  if constexpr (sizeof(T) == 4) return _mm_castps_si128(_mm_cmpeq_ps(_mm_castsi128_ps(a), _mm_castsi128_ps(b)));
}

// The best value so far, and the first row that has it.
template <class Order>
class Extreme {
  using T = typename Order::Element;

 public:
  template <class Lanes>
  void Take(int i, Lanes selected, __m128i pixels) {
    // Lanes that are not selected become kWorst, which cannot improve anything. The running lanes
    // must be the second argument: where a pixel is a NaN, Better then returns what was there
    // before, so lanes_ never holds a NaN.
    lanes_[i] = Order::Better(Choose(selected, pixels, Repeat(Order::kWorst)), lanes_[i]);
  }
  // Folds the running lanes into one value. They are not reset between rows, so the result is the
  // best of all rows up to y, and it improves only in a row that brings something better.
  void EndRow(std::ptrdiff_t y) {
    __m128i lanes = Order::Better(Order::Better(lanes_[0], lanes_[1]), Order::Better(lanes_[2], lanes_[3]));
    // Each fold halves the number of lanes that count: 16 bytes become 8, then 4, 2 and 1. The
    // shift brings in zeros at the top, but these never reach the lowest lane, the only one that
    // is read in the end.
    lanes = Order::Better(lanes, _mm_srli_si128(lanes, 8));
    lanes = Order::Better(lanes, _mm_srli_si128(lanes, 4));
    if (sizeof(T) <= 2) lanes = Order::Better(lanes, _mm_srli_si128(lanes, 2));
    if (sizeof(T) == 1) lanes = Order::Better(lanes, _mm_srli_si128(lanes, 1));
    T value;
    std::memcpy(&value, &lanes, sizeof(value));
    // A tie leaves row_ alone. If the rows have the minima 7, 3 and 3, row_ becomes 0, then 1, and
    // stays 1.
    if (!Order::IsBetter(value, value_)) return;
    value_ = value;
    row_ = y;
  }

  bool IsBest() const { return value_ == Order::kBest; }
  // True also where pixels were seen but none beat the start value, such as an 8-bit minimum over
  // nothing but 255. Alone it does not prove that nothing was selected.
  bool IsWorst() const { return value_ == Order::kWorst; }

  // The position costs a second look at the pixels, so it is searched only if the caller wants it.
  // Each 8-bit or 16-bit value fits a float exactly.
  template <class Region>
  void Store(const Region& region, float* pValue, ImagePoint* pIndex) const {
    if (pValue != nullptr) *pValue = value_;
    if (pIndex != nullptr) *pIndex = Find(region);
  }

 private:
  // The first selected pixel with this value. Where all are NaNs: (-1, 0).
  template <class Region>
  ImagePoint Find(const Region& region) const {
    // The first match is normally in row_ itself. The loop goes further only if value_ is still
    // kWorst: then no row ever counted as better, row_ is still 0, and the first selected pixel
    // with that value may lie in a later row.
    for (std::ptrdiff_t y = row_; y < region.size.height; ++y) {
      std::ptrdiff_t x = 0, found = -1;
      region.Row(y).ForVectors([&](int, auto selected, __m128i pixels) {
        // Keep drops the matches outside the selection, since a pixel that is masked out may have
        // the same value.
        const int equal = _mm_movemask_epi8(Keep(Equal<T>(pixels, Repeat(value_)), selected));
        // The mask has one bit for each byte, so the bit number is divided by the element size.
        // For 16-bit pixels, a match in lane 3 sets bits 6 and 7; 6 / 2 = 3, and in the second
        // vector, where x is 8, the column is 11. Later vectors of the row still come by, so the
        // first match is protected by found < 0.
        if (equal != 0 && found < 0) found = x + __builtin_ctz(equal) / sizeof(T);
        x += 16 / sizeof(T);
      });
      if (found >= 0) return {static_cast<int>(found), static_cast<int>(y)};
    }
    return {-1, 0};
  }

  __m128i lanes_[kResults] = {Repeat(Order::kWorst), Repeat(Order::kWorst), Repeat(Order::kWorst),
                              Repeat(Order::kWorst)};
  // Starting at kWorst means that pixels of exactly this value never move row_. Find relies on
  // row_ being 0 in that case.
  T value_ = Order::kWorst;
  std::ptrdiff_t row_ = 0;
};

// Until no row can be better.
template <class Region, class... Extremes>
void Search(const Region& region, Extremes&... extremes) {
  for (std::ptrdiff_t y = 0; y < region.size.height; ++y) {
    region.Row(y).ForVectors([&](int i, auto selected, __m128i pixels) { (extremes.Take(i, selected, pixels), ...); });
    (extremes.EndRow(y), ...);
    // Checked after EndRow, which brings value_ up to date. With two extremes, both must be at
    // their limit: an 8-bit search stops after the row by which 0 and 255 have both been seen.
    if ((extremes.IsBest() && ...)) return;
  }
}

template <class T, int kStored, bool kMasked>
Status MinMaxIndx(const PixelRegion<T, kStored, kMasked>& region, float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex,
                  ImagePoint* pMaxIndex) {
  if (const Status status = region.Check()) return status;
  Extreme<Minimum<T>> minimum;
  Extreme<Maximum<T>> maximum;
  if constexpr (kMasked) {
    // With no result wanted, the masked functions return this warning without reading the mask.
    if (pMinVal == nullptr && pMaxVal == nullptr && pMinIndex == nullptr && pMaxIndex == nullptr) return WarnEmptyMask;
    Search(region, minimum, maximum);
    // IsWorst is the cheap test: a selected pixel below kWorst proves that the mask is not empty.
    // Only otherwise are the pixels counted, to tell an empty mask from selected pixels that are
    // all 255, say, or all NaN.
    if (minimum.IsWorst() && CountPixels(region) == 0) {
      if (pMinVal != nullptr) *pMinVal = 0;
      if (pMaxVal != nullptr) *pMaxVal = 0;
      if (pMinIndex != nullptr) *pMinIndex = {0, 0};
      if (pMaxIndex != nullptr) *pMaxIndex = {0, 0};
      return WarnEmptyMask;
    }
  } else if (pMaxVal == nullptr) {  // a position alone is that of the minimum
    Search(region, minimum);
    // The maximum was not searched and still holds kWorst. Without this, Store would look for that
    // value and report a meaningless position.
    pMaxIndex = nullptr;
  } else if (pMinVal == nullptr) {
    Search(region, maximum);
    // Likewise for the minimum, which was not searched here.
    pMinIndex = nullptr;
  } else {
    Search(region, minimum, maximum);
  }
  minimum.Store(region, pMinVal, pMinIndex);
  maximum.Store(region, pMaxVal, pMaxIndex);
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// Without a mask, the region gets a null mask pointer and a mask step of 0, and kMasked = false
// leaves out the handling of an empty mask.
#define MIN_MAX_INDX_C1R(name, T)                                                                                     \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, ImageSize roiSize, float* pMinVal, float* pMaxVal,               \
                         ImagePoint* pMinIndex, ImagePoint* pMaxIndex) {                                              \
    return MinMaxIndx<T, 1, false>({{pSrc}, {srcStep}, nullptr, 0, roiSize}, pMinVal, pMaxVal, pMinIndex, pMaxIndex); \
  }
// Three stored channels, of which coi names the one to search.
#define MIN_MAX_INDX_C3CR(name, T)                                                                               \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, ImageSize roiSize, int coi, float* pMinVal, float* pMaxVal, \
                         ImagePoint* pMinIndex, ImagePoint* pMaxIndex) {                                         \
    return MinMaxIndx<T, 3, false>({{pSrc}, {srcStep}, nullptr, 0, roiSize, coi}, pMinVal, pMaxVal, pMinIndex,   \
                                   pMaxIndex);                                                                   \
  }
#define MIN_MAX_INDX_C1MR(name, T)                                                                               \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, const std::uint8_t* pMask, int maskStep, ImageSize roiSize, \
                         float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex) {         \
    return MinMaxIndx<T, 1, true>({{pSrc}, {srcStep}, pMask, maskStep, roiSize}, pMinVal, pMaxVal, pMinIndex,    \
                                  pMaxIndex);                                                                    \
  }
#define MIN_MAX_INDX_C3CMR(name, T)                                                                                \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, const std::uint8_t* pMask, int maskStep, ImageSize roiSize,   \
                         int coi, float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex) {  \
    return MinMaxIndx<T, 3, true>({{pSrc}, {srcStep}, pMask, maskStep, roiSize, coi}, pMinVal, pMaxVal, pMinIndex, \
                                  pMaxIndex);                                                                      \
  }
MIN_MAX_INDX_C1R(ryxiMinMaxIndx_8u_C1R, std::uint8_t)
MIN_MAX_INDX_C1R(ryxiMinMaxIndx_16u_C1R, std::uint16_t)
MIN_MAX_INDX_C1R(ryxiMinMaxIndx_32f_C1R, float)
MIN_MAX_INDX_C3CR(ryxiMinMaxIndx_8u_C3CR, std::uint8_t)
MIN_MAX_INDX_C3CR(ryxiMinMaxIndx_16u_C3CR, std::uint16_t)
MIN_MAX_INDX_C3CR(ryxiMinMaxIndx_32f_C3CR, float)
MIN_MAX_INDX_C1MR(ryxiMinMaxIndx_8u_C1MR, std::uint8_t)
MIN_MAX_INDX_C1MR(ryxiMinMaxIndx_16u_C1MR, std::uint16_t)
MIN_MAX_INDX_C1MR(ryxiMinMaxIndx_32f_C1MR, float)
MIN_MAX_INDX_C3CMR(ryxiMinMaxIndx_8u_C3CMR, std::uint8_t)
MIN_MAX_INDX_C3CMR(ryxiMinMaxIndx_16u_C3CMR, std::uint16_t)
MIN_MAX_INDX_C3CMR(ryxiMinMaxIndx_32f_C3CMR, float)
