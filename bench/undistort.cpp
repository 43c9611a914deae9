// Undistortion by a typical barrel lens, without a work buffer.
#include "ryxcv/undistort.h"

#include "workload.h"

// The centre is the middle of the 1920x1080 frame. Under the usual radial model, a corner has r² =
// 0.64² + 0.36² = 0.5392, and its distance is scaled by 1 - 0.12 r² + 0.02 r⁴, about 0.94.
constexpr float kFocalLength = 1500, kCentreX = 960, kCentreY = 540, kK1 = -0.12f, kK2 = 0.02f;

template <class T>
static auto Undistort(int channels, Status(RYXCV_CALL* undistort)(const T*, int, T*, int, ImageSize, float, float,
                                                                  float, float, float, float, std::uint8_t*)) {
  return [=] {
    return [=, source = Pixels<T>(channels), result = Pixels<T>(channels)]() mutable {
      // Channels count in the step: 1920 * 3 = 5760 bytes for three channels of 8 bits.
      const int step = kFrame.width * channels * static_cast<int>(sizeof(T));
      undistort(source.data(), step, result.data(), step, kFrame, kFocalLength, kFocalLength, kCentreX, kCentreY, kK1,
                kK2, nullptr);
    };
  };
}

static const Workload kWorkloads[] = {
    {"undistort_8u", Undistort(1, ryxiUndistortRadial_8u_C1R)},
    {"undistort_8u_C3", Undistort(3, ryxiUndistortRadial_8u_C3R)},
    {"undistort_32f", Undistort(1, ryxiUndistortRadial_32f_C1R)},
    {"camera_map",
     [] {
       // No picture is read here. `columns` and `rows` receive one float per pixel each, and
       // `Pixels` serves to allocate them; its values are overwritten.
       return [columns = Pixels<float>(), rows = Pixels<float>()]() mutable {
         const int step = kFrame.width * static_cast<int>(sizeof(float));
         ryxiCreateMapCameraUndistort_32f_C1R(columns.data(), step, rows.data(), step, kFrame, kFocalLength,
                                              kFocalLength, kCentreX, kCentreY, kK1, kK2, 0.001f, -0.002f, nullptr);
       };
     }},
};
