// Sums and running averages of images, kept as floats. Every step of the arithmetic is rounded, in the order in which
// it stands here.
#include "ryxcv/accumulate.h"

#include <type_traits>

#include "core/lanes.h"
#include "core/map.h"
#include "statistics/pixels.h"
#include "statistics/update.h"

namespace ryxcv {
namespace {

// Each works on single floats and on vectors.
constexpr auto kAdd = [](auto sum, auto a) { return sum + a; };
// The square is a float before it is added, so large ones are rounded already: 65535² = 4294836225
// becomes 4294836224.
constexpr auto kAddSquare = [](auto sum, auto a) { return sum + a * a; };
// Takes one element of each source, so it needs exactly two source planes behind the sum.
constexpr auto kAddProduct = [](auto sum, auto a, auto b) { return sum + a * b; };
// alpha is copied into the lambda, which therefore stays valid after this function has returned.
auto AddWeighted(float alpha) {
  // An average of 10, a pixel of 20 and an alpha of 0.25 give 10 * 0.25 + 10 = 12.5. The form
  // matters for rounding: with an alpha of 1, the result needn't be exactly a. An average of 1e8
  // and a pixel of 1 give 0, as the difference rounds to -1e8.
  return [alpha](auto average, auto a) { return (a - average) * alpha + average; };
}

// Sources of 16 bits are tested before the mask and the sum.
template <class... T>
Status WordsFirst(Status all, ImageSize size, Plane<const T>... sources) {
  // The sources get a check of their own only if every one of them has 16 bits. For other types,
  // the status of all planes is returned as it is.
  return (std::is_same_v<T, std::uint16_t> && ...) ? SourcesFirst(CheckPlanes(size, sources...), all) : all;
}

// Replaces each element of sum by update(old, pixels...), four floats at a time. The number of
// sources must fit the update: one for kAdd, kAddSquare and AddWeighted, two for kAddProduct.
template <class Update, class... T>
Status Accumulate(Update update, ImageSize size, Plane<float> sum, Plane<const T>... sources) {
  const Status status = WordsFirst(CheckPlanes(size, sources..., sum), size, sources...);
  if (status != StatusOk) return status;
  // LoadLanes turns the pixels of each source into float lanes, so one update serves all source
  // types. The pixels reach it in the order in which the sources are passed.
  UpdateImage([=](__m128 old, const auto*... pixels) { return update(old, LoadLanes(pixels)...); }, size, sum,
              sources...);
  return StatusOk;
}

// As Accumulate, but elements that the mask leaves out keep their old value.
template <class Update, class... T>
Status AccumulateSelected(Update update, ImageSize size, Plane<float> sum, Plane<const std::uint8_t> mask,
                          Plane<const T>... sources) {
  const Status status = WordsFirst(CheckPlanes(size, sources..., mask, sum), size, sources...);
  if (status != StatusOk) return status;
  // The mask pointer comes right after the old lanes because UpdateImage gets the mask before the
  // sources. The two orders must change together: with 8-bit sources, mask and pixels have the
  // same pointer type, and the compiler wouldn't notice a swap.
  const auto updateSelected = [=](__m128 old, const std::uint8_t* selected, const auto*... pixels) {
    // The update is computed for all four lanes, and then the old value is put back where the mask
    // doesn't select. Setting such pixels to 0 instead would do for sums but not for averages: 10
    // with an alpha of 0.25 would drop to 7.5.
    return Choose(Selected<float>(selected), update(old, LoadLanes(pixels)...), old);
  };
  UpdateImage(updateSelected, size, sum, mask, sources...);
  return StatusOk;
}

}  // namespace
}  // namespace ryxcv

using namespace ryxcv;

// The source is spelled out as Plane<const T> because T is deduced from it, and a bare braced list
// has no type to deduce from. The sum can do with braces, as its type is fixed.
#define ADD_C1IR(name, T, update)                                                                         \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, float* pSrcDst, int srcDstStep, ImageSize roiSize) { \
    return Accumulate(update, roiSize, {pSrcDst, srcDstStep}, Plane<const T>{pSrc, srcStep});             \
  }
// The mask, too, has a fixed type and can be given in braces. Only the sources need their type
// spelled out.
#define ADD_C1IMR(name, T, update)                                                                            \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, const std::uint8_t* pMask, int maskStep, float* pSrcDst, \
                         int srcDstStep, ImageSize roiSize) {                                                 \
    return AccumulateSelected(update, roiSize, {pSrcDst, srcDstStep}, {pMask, maskStep},                      \
                              Plane<const T>{pSrc, srcStep});                                                 \
  }
ADD_C1IR(ryxiAdd_8u32f_C1IR, std::uint8_t, kAdd)
ADD_C1IR(ryxiAdd_16u32f_C1IR, std::uint16_t, kAdd)
ADD_C1IMR(ryxiAdd_8u32f_C1IMR, std::uint8_t, kAdd)
ADD_C1IMR(ryxiAdd_16u32f_C1IMR, std::uint16_t, kAdd)
ADD_C1IMR(ryxiAdd_32f_C1IMR, float, kAdd)
ADD_C1IR(ryxiAddSquare_8u32f_C1IR, std::uint8_t, kAddSquare)
ADD_C1IR(ryxiAddSquare_16u32f_C1IR, std::uint16_t, kAddSquare)
ADD_C1IR(ryxiAddSquare_32f_C1IR, float, kAddSquare)
ADD_C1IMR(ryxiAddSquare_8u32f_C1IMR, std::uint8_t, kAddSquare)
ADD_C1IMR(ryxiAddSquare_16u32f_C1IMR, std::uint16_t, kAddSquare)
ADD_C1IMR(ryxiAddSquare_32f_C1IMR, float, kAddSquare)

#define ADD_PRODUCT_C1IR(name, T)                                                                                    \
  Status RYXCV_CALL name(const T* pSrc1, int src1Step, const T* pSrc2, int src2Step, float* pSrcDst, int srcDstStep, \
                         ImageSize roiSize) {                                                                        \
    return Accumulate(kAddProduct, roiSize, {pSrcDst, srcDstStep}, Plane<const T>{pSrc1, src1Step},                  \
                      Plane<const T>{pSrc2, src2Step});                                                              \
  }
#define ADD_PRODUCT_C1IMR(name, T)                                                                              \
  Status RYXCV_CALL name(const T* pSrc1, int src1Step, const T* pSrc2, int src2Step, const std::uint8_t* pMask, \
                         int maskStep, float* pSrcDst, int srcDstStep, ImageSize roiSize) {                     \
    return AccumulateSelected(kAddProduct, roiSize, {pSrcDst, srcDstStep}, {pMask, maskStep},                   \
                              Plane<const T>{pSrc1, src1Step}, Plane<const T>{pSrc2, src2Step});                \
  }
ADD_PRODUCT_C1IR(ryxiAddProduct_8u32f_C1IR, std::uint8_t)
ADD_PRODUCT_C1IR(ryxiAddProduct_16u32f_C1IR, std::uint16_t)
ADD_PRODUCT_C1IR(ryxiAddProduct_32f_C1IR, float)
ADD_PRODUCT_C1IMR(ryxiAddProduct_8u32f_C1IMR, std::uint8_t)
ADD_PRODUCT_C1IMR(ryxiAddProduct_16u32f_C1IMR, std::uint16_t)
ADD_PRODUCT_C1IMR(ryxiAddProduct_32f_C1IMR, float)

#define ADD_WEIGHTED_C1IR(name, T)                                                                                     \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, float* pSrcDst, int srcDstStep, ImageSize roiSize, float alpha) { \
    return Accumulate(AddWeighted(alpha), roiSize, {pSrcDst, srcDstStep}, Plane<const T>{pSrc, srcStep});              \
  }
#define ADD_WEIGHTED_C1IMR(name, T)                                                                           \
  Status RYXCV_CALL name(const T* pSrc, int srcStep, const std::uint8_t* pMask, int maskStep, float* pSrcDst, \
                         int srcDstStep, ImageSize roiSize, float alpha) {                                    \
    return AccumulateSelected(AddWeighted(alpha), roiSize, {pSrcDst, srcDstStep}, {pMask, maskStep},          \
                              Plane<const T>{pSrc, srcStep});                                                 \
  }
ADD_WEIGHTED_C1IR(ryxiAddWeighted_8u32f_C1IR, std::uint8_t)
ADD_WEIGHTED_C1IR(ryxiAddWeighted_16u32f_C1IR, std::uint16_t)
ADD_WEIGHTED_C1IR(ryxiAddWeighted_32f_C1IR, float)
ADD_WEIGHTED_C1IMR(ryxiAddWeighted_8u32f_C1IMR, std::uint8_t)
ADD_WEIGHTED_C1IMR(ryxiAddWeighted_16u32f_C1IMR, std::uint16_t)
ADD_WEIGHTED_C1IMR(ryxiAddWeighted_32f_C1IMR, float)

Status RYXCV_CALL ryxiAddWeighted_32f_C1R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step,
                                          float* pDst, int dstStep, ImageSize roiSize, float alpha) {
  // Here the old average is the second source, and the new image the first.
  const Plane<const float> a = {pSrc1, src1Step}, average = {pSrc2, src2Step};
  const Plane<float> result = {pDst, dstStep};
  // All three planes are checked together before the first row is written.
  if (const Status status = CheckPlanes(roiSize, a, average, result)) return status;
  // The average goes first, as the lambda of AddWeighted takes it as its first parameter. Swapped,
  // the weights would change places: an average of 10, a pixel of 20 and an alpha of 0.25 would
  // give 17.5 instead of 12.5. The result goes to a plane of its own, so this needs Map and not
  // UpdateImage.
  for (std::ptrdiff_t y = 0; y < roiSize.height; ++y)
    Map(average.Row(y), a.Row(y), result.Row(y), roiSize.width, AddWeighted(alpha));
  return StatusOk;
}
