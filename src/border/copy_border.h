// Copies an image region into a larger image and makes the pixels around it, so that a filter can read past the edges
// of its image without tests of its own. The region lands at row `top`, column `left`; what remains of the larger image
// to the right and below is margin, too:
//
//   CopyMirrorBorder_8u_C1(pSrc, srcStep, 3, 2, pDst, dstStep, 6, 4, 1, 2);
//
//                f e d e f e
//     a b c      c b a b c b
//     d e f      f e d e f e
//                c b a b c b
//
// Margins may be wider than the region. Pixels move as bits: the 16u functions also serve 16s images, and NaNs arrive
// unchanged. Pointers and steps need no alignment.
//
// In place: when pSrc equals pDst, a replicate or mirror copy only writes the margins. Both then point to the region
// inside the larger image, not to the first pixel of that image, and srcStep is ignored.
//
// Answers, tested in this order: ErrNullPtr; ErrStep for a step below 1; ErrSize where the region does not fit;
// ErrNullPtr for the constant. A step that is too short for its row is not noticed.
#pragma once

#include <cstdint>
#include <type_traits>

#include "border/border_index.h"
#include "ryxcv/types.h"

namespace ryxcv {

// For pixels of 1, 2, 3, 4, 6, 8, 12 or 16 bytes. `pValue` is the pixel of a constant border; other kinds ignore it.
template <int kPixelBytes>
Status CopyBorder(BorderKind kind, const void* pSrc, int srcStep, int srcW, int srcH, void* pDst, int dstStep, int dstW,
                  int dstH, int top, int left, const void* pValue);

// For an image whose type is known only at run time: kCopyBorder[BorderCopyLayout(type, channels)](kind, pSrc, ...).
constexpr int BorderCopyLayout(DataType type, int channels) {
  const int elementClass = type == DataType8u ? 0 : type == DataType32f ? 6 : 3;
  return elementClass + (channels == 1 ? 0 : channels - 2);
}
inline constexpr decltype(&CopyBorder<1>) kCopyBorder[] = {
    CopyBorder<1>, CopyBorder<3>,  CopyBorder<4>,   // 8u: C1, C3, C4
    CopyBorder<2>, CopyBorder<6>,  CopyBorder<8>,   // 16u and 16s
    CopyBorder<4>, CopyBorder<12>, CopyBorder<16>,  // 32f
};

// The members with the kind and the layout in their names.

// `value` is the element itself, or a pointer to one element for each channel.
template <int kPixelBytes, class Value = const void*>
Status CopyConstBorder(const void* pSrc, int srcStep, int srcW, int srcH, void* pDst, int dstStep, int dstW, int dstH,
                       int top, int left, Value value) {
  const void* pValue = &value;
  if constexpr (std::is_pointer_v<Value>) pValue = value;
  return CopyBorder<kPixelBytes>(BorderKind::Constant, pSrc, srcStep, srcW, srcH, pDst, dstStep, dstW, dstH, top, left,
                                 pValue);
}

template <BorderKind kKind, int kPixelBytes>
Status CopyBorderOf(const void* pSrc, int srcStep, int srcW, int srcH, void* pDst, int dstStep, int dstW, int dstH,
                    int top, int left) {
  return CopyBorder<kPixelBytes>(kKind, pSrc, srcStep, srcW, srcH, pDst, dstStep, dstW, dstH, top, left, nullptr);
}

template <BorderKind kKind, int kPixelBytes>
Status FillBorderOf(void* p, int step, int srcW, int srcH, int dstW, int dstH, int top, int left) {
  return CopyBorder<kPixelBytes>(kKind, p, step, srcW, srcH, p, step, dstW, dstH, top, left, nullptr);
}

inline constexpr auto CopyConstBorder_8u_C1 = CopyConstBorder<1, std::uint8_t>;
inline constexpr auto CopyConstBorder_8u_C3 = CopyConstBorder<3>;
inline constexpr auto CopyConstBorder_8u_C4 = CopyConstBorder<4>;
inline constexpr auto CopyConstBorder_16u_C1 = CopyConstBorder<2, std::uint16_t>;
inline constexpr auto CopyConstBorder_16u_C3 = CopyConstBorder<6>;
inline constexpr auto CopyConstBorder_16u_C4 = CopyConstBorder<8>;
inline constexpr auto CopyConstBorder_32f_C1 = CopyConstBorder<4, float>;
inline constexpr auto CopyConstBorder_32f_C3 = CopyConstBorder<12>;
inline constexpr auto CopyConstBorder_32f_C4 = CopyConstBorder<16>;

inline constexpr auto CopyReplicateBorder_8u_C1 = CopyBorderOf<BorderKind::Replicate, 1>;
inline constexpr auto CopyReplicateBorder_8u_C3 = CopyBorderOf<BorderKind::Replicate, 3>;
inline constexpr auto CopyReplicateBorder_8u_C4 = CopyBorderOf<BorderKind::Replicate, 4>;
inline constexpr auto CopyReplicateBorder_16u_C1 = CopyBorderOf<BorderKind::Replicate, 2>;
inline constexpr auto CopyReplicateBorder_16u_C3 = CopyBorderOf<BorderKind::Replicate, 6>;
inline constexpr auto CopyReplicateBorder_16u_C4 = CopyBorderOf<BorderKind::Replicate, 8>;
inline constexpr auto CopyReplicateBorder_32f_C1 = CopyBorderOf<BorderKind::Replicate, 4>;
inline constexpr auto CopyReplicateBorder_32f_C3 = CopyBorderOf<BorderKind::Replicate, 12>;
inline constexpr auto CopyReplicateBorder_32f_C4 = CopyBorderOf<BorderKind::Replicate, 16>;

inline constexpr auto CopyMirrorBorder_8u_C1 = CopyBorderOf<BorderKind::Mirror, 1>;
inline constexpr auto CopyMirrorBorder_8u_C3 = CopyBorderOf<BorderKind::Mirror, 3>;
inline constexpr auto CopyMirrorBorder_8u_C4 = CopyBorderOf<BorderKind::Mirror, 4>;
inline constexpr auto CopyMirrorBorder_16u_C1 = CopyBorderOf<BorderKind::Mirror, 2>;
inline constexpr auto CopyMirrorBorder_16u_C3 = CopyBorderOf<BorderKind::Mirror, 6>;
inline constexpr auto CopyMirrorBorder_16u_C4 = CopyBorderOf<BorderKind::Mirror, 8>;
inline constexpr auto CopyMirrorBorder_32f_C1 = CopyBorderOf<BorderKind::Mirror, 4>;
inline constexpr auto CopyMirrorBorder_32f_C3 = CopyBorderOf<BorderKind::Mirror, 12>;
inline constexpr auto CopyMirrorBorder_32f_C4 = CopyBorderOf<BorderKind::Mirror, 16>;

// In place.
inline constexpr auto CopyReplicateBorder_8u_C1I = FillBorderOf<BorderKind::Replicate, 1>;
inline constexpr auto CopyReplicateBorder_8u_C3I = FillBorderOf<BorderKind::Replicate, 3>;
inline constexpr auto CopyReplicateBorder_8u_C4I = FillBorderOf<BorderKind::Replicate, 4>;
inline constexpr auto CopyReplicateBorder_16u_C1I = FillBorderOf<BorderKind::Replicate, 2>;
inline constexpr auto CopyReplicateBorder_16u_C3I = FillBorderOf<BorderKind::Replicate, 6>;
inline constexpr auto CopyReplicateBorder_16u_C4I = FillBorderOf<BorderKind::Replicate, 8>;
inline constexpr auto CopyReplicateBorder_32f_C1I = FillBorderOf<BorderKind::Replicate, 4>;
inline constexpr auto CopyReplicateBorder_32f_C3I = FillBorderOf<BorderKind::Replicate, 12>;
inline constexpr auto CopyReplicateBorder_32f_C4I = FillBorderOf<BorderKind::Replicate, 16>;

inline constexpr auto CopyMirrorBorder_8u_C1I = FillBorderOf<BorderKind::Mirror, 1>;
inline constexpr auto CopyMirrorBorder_8u_C3I = FillBorderOf<BorderKind::Mirror, 3>;
inline constexpr auto CopyMirrorBorder_8u_C4I = FillBorderOf<BorderKind::Mirror, 4>;
inline constexpr auto CopyMirrorBorder_16u_C1I = FillBorderOf<BorderKind::Mirror, 2>;
inline constexpr auto CopyMirrorBorder_16u_C3I = FillBorderOf<BorderKind::Mirror, 6>;
inline constexpr auto CopyMirrorBorder_16u_C4I = FillBorderOf<BorderKind::Mirror, 8>;
inline constexpr auto CopyMirrorBorder_32f_C1I = FillBorderOf<BorderKind::Mirror, 4>;
inline constexpr auto CopyMirrorBorder_32f_C3I = FillBorderOf<BorderKind::Mirror, 12>;
inline constexpr auto CopyMirrorBorder_32f_C4I = FillBorderOf<BorderKind::Mirror, 16>;

}  // namespace ryxcv
