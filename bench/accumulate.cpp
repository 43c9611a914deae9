// Updates of float images, and differences.
#include "ryxcv/accumulate.h"

#include "workload.h"

// Pairs the names of accumulation routines with set-up functions that allocate the images and
// return a lambda making one library call on the whole frame. That lambda owns its images and
// keeps them between calls, so a sum, an average or a history goes on from what the last call
// left. Steps count bytes, hence the separate one for rows of floats.
static constexpr int kStep = kFrame.width, kFloatStep = kFrame.width * sizeof(float);

// Each sets up an image, a mask and the floats that update(image, mask, floats) changes.
template <class Update>
static auto Updating(Update update) {
  // Calling Updating only stores the update; the images are created when this outer lambda runs.
  return [=] {
    // Mutable, since captured images would otherwise be const and data() could not give the
    // writable pointers that the updates need.
    return [=, image = Pixels<std::uint8_t>(), mask = Mask(), floats = Pixels<float>()]() mutable {
      update(image.data(), mask.data(), floats.data());
    };
  };
}

static const Workload kWorkloads[] = {
    {"absdiff_8u",
     [] {
       return [a = Pixels<std::uint8_t>(), b = Mask(), result = Pixels<std::uint8_t>()]() mutable {
         ryxiAbsDiff_8u_C1R(a.data(), kStep, b.data(), kStep, result.data(), kStep, kFrame);
       };
     }},
    {"absdiffc_8u",
     [] {
       return [image = Pixels<std::uint8_t>(), result = Pixels<std::uint8_t>()]() mutable {
         ryxiAbsDiffC_8u_C1R(image.data(), kStep, result.data(), kStep, kFrame, 100);
       };
     }},
    {"add_8u32f",
     Updating([](auto* image, auto*, float* sum) { ryxiAdd_8u32f_C1IR(image, kStep, sum, kFloatStep, kFrame); })},
    {"addweighted_8u32f", Updating([](auto* image, auto*, float* average) {
       ryxiAddWeighted_8u32f_C1IR(image, kStep, average, kFloatStep, kFrame, 0.05f);
     })},
    {"addweighted_8u32f_mask", Updating([](auto* image, auto* mask, float* average) {
       ryxiAddWeighted_8u32f_C1IMR(image, kStep, mask, kStep, average, kFloatStep, kFrame, 0.05f);
     })},
    {"motionhistory_8u32f", Updating([](auto*, auto* mask, float* history) {
       ryxiUpdateMotionHistory_8u32f_C1IR(mask, kStep, history, kFloatStep, kFrame, 200, 100);
     })},
};
