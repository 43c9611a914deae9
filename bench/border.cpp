// Images copied with a margin, as filters with a 5x5 kernel need it.
#include "border/copy_border.h"
#include "workload.h"

static const Workload kReplicate8u("border_replicate_8u", [] {
  constexpr int kMargin = 2, kWidth = kFrame.width + 2 * kMargin, kHeight = kFrame.height + 2 * kMargin;
  return [source = Pixels<std::uint8_t>(), result = std::vector<std::uint8_t>(kWidth * kHeight)]() mutable {
    ryxcv::CopyReplicateBorder_8u_C1(source.data(), kFrame.width, kFrame.width, kFrame.height, result.data(), kWidth,
                                     kWidth, kHeight, kMargin, kMargin);
  };
});
