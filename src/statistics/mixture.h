// The colours that a pixel has shown, as a mixture of Gaussians, and how it learns one more. Say the weights are
//
//   0.7 red   0.3 blue
//
// and a blue pixel comes, which counts a tenth. All weights are lowered to nine tenths, blue gets one tenth more, and
// its mean and variance move toward the pixel:
//
//   0.63 red   0.37 blue
//
// A green pixel would have become a third component, of weight 0.1. Heavy components come first. Sums are formed in the
// order in which they are written here.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <utility>

#include "core/lanes.h"
#include "core/load.h"
#include "ryxcv/background.h"

namespace ryxcv {

using Gaussian = FourFloats;  // the means of the three channels, and the variance that they share

// What one frame does to all weights.
struct MixtureRates {
  float learn;  // goes to the component that the pixel fits
  float keep;   // 1 - learn: what a weight is multiplied with
  float prune;  // is taken from each weight; what is lighter then is dropped
};

inline float SumOfThree(FourFloats v) { return v[0] + v[1] + v[2]; }

// A pixel as a Gaussian without variance.
inline FourFloats LoadColour(const std::uint8_t* pixel) {
  const std::uint8_t lanes[4] = {pixel[0], pixel[1], pixel[2]};
  return LoadLanes(lanes);
}

// The mixture of one pixel.
struct Mixture {
  float* weights;
  Gaussian* gaussians;  // that of component k lies at k * stride
  std::ptrdiff_t stride;
  std::uint8_t* count;

  Gaussian& At(int k) const { return gaussians[k * stride]; }

  // Moves component k forward, past those that aren't heavier than `weight`: up to the first heavier one, or with
  // `leap` also past that, to the next pair that is out of order.
  void MoveForward(int k, float weight, bool leap) const {
    for (; k > 0; --k) {
      if (weights[k - 1] <= weight) {
        std::swap(weights[k - 1], weights[k]);
        std::swap(At(k - 1), At(k));
      } else if (!leap) {
        return;
      }
    }
  }

  // Learns a colour. Returns whether the background had it already.
  bool Learn(FourFloats colour, const FgmmModel& model, const MixtureRates& rates) const {
    const int most = static_cast<int>(model.gaussiansInUse), held = std::min<int>(*count, most);
    bool fits = false, background = false;
    float sum = 0;
    int end = held;  // each dropped component ends the walk one earlier
    for (int k = 0; k < end; ++k) {
      float weight = weights[k] * rates.keep - rates.prune;
      if (!fits) {
        const Gaussian gaussian = At(k);
        FourFloats away = gaussian - colour;
        const float distance = SumOfThree(away * away), variance = gaussian[3];
        background |= sum < model.backgroundRatio && distance < model.backgroundThreshold * variance;
        fits = distance < model.fitThreshold * variance;
        if (fits) {
          weight += rates.learn;
          away[3] = variance - distance;
          // Without a learning rate, a component can have no weight at all.
          Gaussian learned = gaussian - (weight != 0 ? rates.learn / weight : 0) * away;
          learned[3] = std::min(std::max(learned[3], model.minVariance), model.maxVariance);
          At(k) = learned;
          weights[k] = weight;
          MoveForward(k, weight, false);
          weight < rates.prune ? void(--end) : void(sum += weight);
          continue;
        }
      }
      if (weight < rates.prune) {
        --end;
        weight = 0;
      }
      weights[k] = weight;
      sum += weight;
    }
    if (sum != 0)
      for (int k = 0; k < end; ++k) weights[k] /= sum;

    *count = static_cast<std::uint8_t>(fits ? held : Add(std::min(held, most - 1), colour, model, rates));
    return background;
  }

  // Makes a new component k, the last one. Returns how many there are.
  int Add(int k, FourFloats colour, const FgmmModel& model, const MixtureRates& rates) const {
    for (int i = 0; i < k; ++i) weights[i] *= rates.keep;
    weights[k] = k == 0 ? 1 : rates.learn;
    colour[3] = model.initialVariance;
    At(k) = colour;
    MoveForward(k, rates.learn, true);
    return k + 1;
  }

  // Whether the colour is a darker shade of the background.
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
      sum += weights[k];
      if (sum > model.backgroundRatio) return false;
    }
    return false;
  }

  // The mean of the background, in the first three lanes.
  FourFloats Background(float backgroundRatio) const {
    FourFloats colours = {};
    float sum = 0;
    for (int k = 0; k < *count; ++k) {
      sum += weights[k];
      colours += At(k) * weights[k];
      if (sum > backgroundRatio) break;
    }
    return colours / sum;
  }
};

}  // namespace ryxcv
