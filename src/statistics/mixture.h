// The colours that a pixel has shown, as a mixture of Gaussians, and how it learns one more. Say the weights are
//
//   0.7 red   0.3 blue
//
// and a blue pixel comes that counts a tenth. All weights are lowered to nine tenths, blue gets a tenth more, and its
// mean and variance move toward the pixel:
//
//   0.63 red   0.37 blue
//
// A green pixel would have become a third component. Heavy components come first.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <utility>

#include "core/lanes.h"
#include "core/load.h"
#include "core/memory.h"
#include "ryxcv/background.h"

namespace ryxcv {

using Gaussian = FourFloats;  // the means of the three channels, and the variance that they share

// What a frame does to the weights.
struct MixtureRates {
  float learn;  // goes to the component that the pixel fits
  float keep;   // 1 - learn: the part of each weight that is left
  float prune;  // is taken from each weight; what is lighter then gets weight 0
};

inline float SumOfThree(FourFloats v) { return v[0] + v[1] + v[2]; }

inline FourFloats LoadColour(const std::uint8_t* pixel) {
  const std::uint8_t lanes[4] = {pixel[0], pixel[1], pixel[2]};
  return LoadLanes(lanes);
}

// The components of one pixel.
struct Mixture {
  float* weights;
  Gaussian* gaussians;
  std::uint8_t* count;
  std::ptrdiff_t stride;  // from a component to the next; those of other pixels lie between them

  // The mixture of the pixel i places further on.
  Mixture operator+(std::ptrdiff_t i) const { return {weights + i, gaussians + i, count + i, stride}; }

  float& Weight(int k) const { return weights[k * stride]; }
  Gaussian& At(int k) const { return gaussians[k * stride]; }

  // Learns a colour. Returns whether it belongs to the background.
  bool Learn(FourFloats colour, const FgmmModel& model, const MixtureRates& rates) const {
    const int room = static_cast<int>(model.gaussiansInUse), held = std::min<int>(*count, room);
    float sum = 0;
    int end = held;  // for each component that is too light, one at the end is left as it is
    const auto fade = [&](int k) {
      float& weight = Weight(k);
      weight = weight * rates.keep - rates.prune;
      if (weight < rates.prune) {
        weight = 0;
        --end;
      }
      sum += weight;
    };

    bool background = false;
    FourFloats away = {};
    int k = 0;
    for (; k < end; ++k) {
      away = At(k) - colour;
      const float distance = SumOfThree(away * away), variance = At(k)[3];
      away[3] = variance - distance;
      if (sum < model.backgroundRatio && distance < model.backgroundThreshold * variance) background |= Weight(k) > 0;
      if (distance < model.fitThreshold * variance) break;
      fade(k);
    }
    const bool fits = k < end;
    if (fits) {
      const float weight = Weight(k) * rates.keep - rates.prune + rates.learn;
      // Frames that count nothing can leave a component without weight.
      At(k) -= (weight != 0 ? rates.learn / weight : 0) * away;
      At(k)[3] = std::min(std::max(At(k)[3], model.minVariance), model.maxVariance);
      Weight(k) = weight;
      MoveForward(k, weight, false);
      if (weight < rates.prune)
        --end;
      else
        sum += weight;
      for (++k; k < end; ++k) fade(k);
    }
    if (sum != 0)
      for (k = 0; k < end; ++k) Weight(k) /= sum;

    *count = static_cast<std::uint8_t>(held);
    // Frames that count nothing add no component, but for the first.
    if (!fits && (rates.learn > 0 || held == 0)) Add(std::min(held, room - 1), colour, model, rates);
    return background;
  }

  // Whether a colour is a darker shade of the background.
  bool IsShadow(FourFloats colour, const FgmmModel& model) const {
    float sum = 0;
    for (int k = 0; k < *count; ++k) {
      const Gaussian gaussian = At(k);
      const float product = SumOfThree(gaussian * colour), square = SumOfThree(gaussian * gaussian);
      if (square == 0) return false;
      if (product <= square && product >= model.shadowTau * square) {
        const float shade = product / square;
        const FourFloats away = gaussian * shade - colour;
        if (SumOfThree(away * away) < model.backgroundThreshold * gaussian[3] * shade * shade) return true;
      }
      sum += Weight(k);
      if (sum > model.backgroundRatio) return false;
    }
    return false;
  }

  // The mean colour of the background, in the first three lanes.
  FourFloats Background(float backgroundRatio) const {
    FourFloats colours = {};
    float sum = 0;
    for (int k = 0; k < *count; ++k) {
      colours += At(k) * Weight(k);
      sum += Weight(k);
      if (sum > backgroundRatio) break;
    }
    return colours / sum;
  }

 private:
  // Makes a colour the last component, with number k.
  void Add(int k, FourFloats colour, const FgmmModel& model, const MixtureRates& rates) const {
    for (int i = 0; i < k; ++i) Weight(i) *= rates.keep;
    Weight(k) = k == 0 ? 1 : rates.learn;
    At(k) = colour;
    At(k)[3] = model.initialVariance;
    *count = static_cast<std::uint8_t>(k + 1);
    MoveForward(k, rates.learn, true);
  }

  // Moves component k past those before it that aren't heavier than `weight`: up to the first that is heavier, or with
  // `all` also on from there.
  void MoveForward(int k, float weight, bool all) const {
    for (; k > 0; --k) {
      if (weight >= Weight(k - 1)) {
        std::swap(Weight(k - 1), Weight(k));
        std::swap(At(k - 1), At(k));
      } else if (!all) {
        return;
      }
    }
  }
};

}  // namespace ryxcv

// The components of all pixels follow: the first of each pixel, then the second ones, and so on, since most frames only
// change the first. Gaussians come before weights, and at the end the number of components of each pixel.
struct [[gnu::packed]] FgmmState {
  std::uint32_t frameCount;  // stops at its end
  std::int32_t capacity;     // the most components of a pixel
  std::int32_t pixels;
  FgmmModel model;

  // The mixture of the first pixel.
  ryxcv::Mixture First() const {
    const std::ptrdiff_t components = std::ptrdiff_t{pixels} * capacity;
    auto* const behind = reinterpret_cast<std::uint8_t*>(const_cast<FgmmState*>(this + 1));
    auto* const gaussians = reinterpret_cast<ryxcv::Gaussian*>(ryxcv::AlignUp(behind, 16));
    auto* const weights = reinterpret_cast<float*>(gaussians + components);
    return {weights, gaussians, reinterpret_cast<std::uint8_t*>(weights + components), pixels};
  }
};
