/*
 * Groups the colours of a palette by mean shift in L*u*v*. unite_colour_modes counts the pixels of
 * each entry, ModeSearch moves each used colour to the weighted centre of its surroundings, and
 * entries whose centres lie within one reach get one label. The labels then renumber the pixels,
 * and each entry still in use becomes the mean of its old colours in RGB. The histogram has to be
 * taken before the pixels change, as the weights refer to the old indices.
 */
#include "engine/colour/colour_modes.h"

#include <algorithm>
#include <cmath>
#include <random>

#include "host/image/measures.h"

namespace tevk {
namespace {

/// A colour in CIE L*u*v*, where equal distances look alike.
struct LUV {
  float l = 0;
  float u = 0;
  float v = 0;

  LUV operator-(const LUV& b) const { return {l - b.l, u - b.u, v - b.v}; }
  float square() const { return l * l + u * u + v * v; }
};

/// Whole numbers, halves away from zero, within a signed byte.
LUV rounded(const LUV& c) {
  const auto chroma = [](float value) {
    return std::clamp(std::trunc(value + (value > 0 ? 0.5f : -0.5f)), -127.f, 127.f);
  };
  return {std::trunc(c.l + 0.5f), chroma(c.u), chroma(c.v)};
}

LUV luv_of(RGB8 c) {
  const auto red = static_cast<float>(c.red), green = static_cast<float>(c.green), blue = static_cast<float>(c.blue);
  const float x = 0.412453f * red + 0.35758f * green + 0.180423f * blue;
  const float y = 0.212671f * red + 0.71516f * green + 0.072169f * blue;
  const float z = 0.019334f * red + 0.119193f * green + 0.950227f * blue;
  const float light = y / 255;
  const float l = light > 0.008856f ? static_cast<float>(116 * std::pow(static_cast<double>(light), 0.3333333) - 16)
                                    : 903.3f * light;
  const float sum = x + 15 * y + 3 * z;
  // Black would divide by 0; any u and v will do for it, as l is 0 and cancels both.
  const float u = sum == 0 ? 0.210526f : 4 * x / sum, v = sum == 0 ? 0.473684f : 9 * y / sum;
  return rounded({l, 13 * l * (u - 0.1978f), 13 * l * (v - 0.4683f)});
}

class ModeSearch {
 public:
  ModeSearch(const RgbPalette& palette, const IndexCounts& weights, float window) : weights_(weights) {
    LUV sum;
    float squares = 0, pixels = 0;
    for (int i = 0; i < 256; ++i) {
      if (weights[i] == 0) continue;
      colours_[i] = luv_of(palette[i]);
      const auto weight = static_cast<float>(weights[i]);
      add(sum, colours_[i], weight);
      squares += weight * colours_[i].square();
      pixels += weight;
    }
    if (pixels == 0) return;
    // The mean of the squares less the square of the mean. A single colour gives about 0, and
    // rounding may take it below, hence the test before the root.
    const float variance = squares / pixels - LUV{sum.l / pixels, sum.u / pixels, sum.v / pixels}.square();
    reach_ = variance > 0 ? window * std::sqrt(variance) : 0;
  }

  float reach() const { return reach_; }

  std::array<LUV, 256> modes() {
    std::array<LUV, 256> found = colours_;
    if (reach_ <= 0) return found;
    for (int i = 0; i < 256; ++i) {
      if (weights_[i] > 0) found[i] = rounded(mode_near(colours_[i]));
    }
    return found;
  }

 private:
  static void add(LUV& sum, const LUV& colour, float weight) {
    sum.l += weight * colour.l;
    sum.u += weight * colour.u;
    sum.v += weight * colour.v;
  }

  /// Where it comes to rest, it is pushed once: a true centre draws it back.
  LUV mode_near(LUV centre) {
    constexpr int kMostSteps = 20;
    constexpr float kAtRest = 0.1f;
    bool was_pushed = false;
    for (int step = 0; step < kMostSteps; ++step) {
      const LUV mean = mean_around(centre);
      // Compares squares: a move shorter than about 0.32 counts as rest.
      if ((mean - centre).square() >= kAtRest) {
        centre = mean;
      } else if (was_pushed) {
        break;
      } else {
        centre = {mean.l + push(), mean.u + push(), mean.v + push()};
        was_pushed = true;
        // The loop raises this to 1, so at most 19 steps follow the push and a colour takes no
        // more than 39 in all.
        step = 0;
      }
    }
    return centre;
  }

  LUV mean_around(const LUV& centre) const {
    LUV sum;
    float pixels = 0;
    for (int i = 0; i < 256; ++i) {
      if (weights_[i] == 0) continue;
      if ((colours_[i] - centre).square() >= reach_ * reach_) continue;
      const auto weight = static_cast<float>(weights_[i]);
      add(sum, colours_[i], weight);
      pixels += weight;
    }
    // A pushed centre may have no colour within reach; staying put avoids a division by 0.
    return pixels == 0 ? centre : LUV{sum.l / pixels, sum.u / pixels, sum.v / pixels};
  }

  // At most 0.433 of the reach on each axis, thus 0.75 of it in all.
  float push() { return (std::uniform_real_distribution<float>()(random_) - 0.5f) * 1.7321f * reach_ * 0.5f; }

  // Only borrowed: the counts must outlive the search.
  const IndexCounts& weights_;
  std::array<LUV, 256> colours_{};
  float reach_ = 0;
  // A fixed seed, so the same image gets the same pushes in each run.
  std::minstd_rand random_{1105052799};
};

}  // namespace

void unite_colour_modes(CImage& indexed, RgbPalette& palette, float window, int most_merges) {
  const IndexCounts weights = ImageHistogram(indexed);
  ModeSearch search(palette, weights, window);
  const std::array<LUV, 256> modes = search.modes();
  std::array<uint8_t, 256> labels = identity_colour_map();
  int merges = 0;
  for (int a = 0; a < 256; ++a) {
    if (weights[a] == 0) continue;
    for (int b = a + 1; b < 256 && merges < most_merges; ++b) {
      // A reach of 0 passes over every pair, so nothing is united.
      if (weights[b] == 0 || (modes[b] - modes[a]).square() >= search.reach() * search.reach()) continue;
      ++merges;
      // Moves the whole group of b to the label of a. The braces make copies, because a reference
      // into the labels would change while they are rewritten.
      std::ranges::replace(labels, uint8_t{labels[b]}, uint8_t{labels[a]});
    }
  }
  number_labels(weights, labels);
  remap_image_indices(labels, PIXELS(&indexed));

  struct Sum {
    float pixels = 0, red = 0, green = 0, blue = 0;
  };
  // Gathered in full before the palette changes, since old colours are read from the array that
  // takes the new ones.
  std::array<Sum, 256> sums{};
  for (int i = 0; i < 256; ++i) {
    if (weights[i] == 0) continue;
    const auto weight = static_cast<float>(weights[i]);
    Sum& sum = sums[labels[i]];
    sum.pixels += weight;
    sum.red += weight * palette[i].red;
    sum.green += weight * palette[i].green;
    sum.blue += weight * palette[i].blue;
  }
  for (int i = 0; i < 256; ++i) {
    const Sum& sum = sums[i];
    if (sum.pixels == 0) continue;
    palette[i].red = static_cast<uint8_t>(sum.red / sum.pixels);
    palette[i].green = static_cast<uint8_t>(sum.green / sum.pixels);
    palette[i].blue = static_cast<uint8_t>(sum.blue / sum.pixels);
  }
}

bool luv_entries_close(const RgbPalette& palette, int i, int j) {
  return (luv_of(palette[i]) - luv_of(palette[j])).square() < kCloseEntries;
}

}  // namespace tevk
