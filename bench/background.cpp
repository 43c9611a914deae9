// A camera's view with noise, in front of which a square moves.
#include "ryxcv/background.h"

#include "workload.h"

namespace {

constexpr FgmmModel kModel = {500, 5, 15, 4, 75, 16, 0.9f, 9, 0.05f, 127, 1, 0.5f};

std::vector<std::vector<std::uint8_t>> Video() {
  const std::vector<std::uint8_t> scene = Texture();
  std::vector<std::vector<std::uint8_t>> frames(8, Pixels<std::uint8_t>(3));
  for (int i = 0; i < 8; ++i) {
    // The square moves 200 right and 100 down per frame, up to left = 1400, top = 700. Parts
    // beyond the frame are not drawn, because x and y stop at its edges.
    const int left = 200 * i, top = 100 * i;
    for (int y = 0; y < kFrame.height; ++y)
      for (int x = 0; x < kFrame.width; ++x) {
        const std::size_t pixel = std::size_t(y) * kFrame.width + x;
        const bool covered = x >= left && x < left + 300 && y >= top && y < top + 300;
        for (int c = 0; c < 3; ++c) {
          std::uint8_t& value = frames[i][3 * pixel + c];
          // Noise from -4 to 4, taken from the value that Pixels put here. As 37 % 9 is 1, it
          // rises by one each frame and wraps: a value of 10 gives -3, then -2.
          const int noise = (value + 37 * i) % 9 - 4;
          // Clamped before narrowing: a scene value of 2 with noise -4 becomes 0, where the cast
          // alone would give 254.
          value = static_cast<std::uint8_t>(std::clamp((covered ? 60 * (c + 1) : scene[pixel]) + noise, 0, 255));
        }
      }
  }
  return frames;
}

const Workload kForeground("fgmm_foreground", [] {
  int bytes = 0;
  ryxiFGMMGetBufferSize_8u_C3R(kFrame, kModel.gaussiansInUse, &bytes);
  std::vector<std::uint8_t> state(bytes);
  ryxiFGMMInit_8u_C3R(kFrame, kModel.gaussiansInUse, &kModel, reinterpret_cast<FgmmState*>(state.data()));
  auto next = [state = std::move(state), video = Video(), mask = Pixels<std::uint8_t>(), i = 0]() mutable {
    ryxiFGMMForeground_8u_C3R(video[i++ % 8].data(), 3 * kFrame.width, mask.data(), kFrame.width, kFrame,
                              reinterpret_cast<FgmmState*>(state.data()), nullptr, -1);
  };
  // 24 calls are three rounds of the eight frames, so the returned lambda goes on with frame 0 and
  // the state learnt so far.
  for (int i = 0; i < 24; ++i) next();  // until the scene is known
  return next;
});

}  // namespace
