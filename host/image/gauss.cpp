#include "host/image/gauss.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <stdexcept>
#include <vector>

#include "host/base/lanes.h"

namespace tevk {
namespace {

/// Weights around the middle one, which add up to `sum`.
std::vector<float> bell_of_weights(int reach, double spread, float sum) {
  std::vector<float> weights;
  float all = 0;
  for (int i = -reach; i <= reach; ++i)
    all += weights.emplace_back(std::exp(static_cast<float>(-i * i / (2 * spread * spread))));
  for (float& weight : weights) weight *= sum / all;
  return weights;
}

/// Beyond its sides an image goes on as in a mirror.
int mirrored(int i, int size) { return std::clamp(i < 0 ? -1 - i : i < size ? i : 2 * size - 1 - i, 0, size - 1); }

class Smoother {
 public:
  Smoother(const CImage& image, int reach, double spread)
      : image_(image),
        reach_(reach),
        channels_(image.bits_per_pixel() / 8),
        size_((image.bytes_per_line() + kLaneCount - 1) / kLaneCount * kLaneCount),
        across_(bell_of_weights(reach, spread, kFineness)),
        down_(bell_of_weights(reach, spread, 1 / kFineness)),
        pixels_(size_ + 2 * reach * channels_ + kLaneCount),
        levels_(pixels_.size()),
        rows_(2 * reach + 1, std::vector<float>(size_)) {}

  CImage smooth() {
    CImage result(image_.x_size(), image_.y_size(), image_.bits_per_pixel(), image_.x_resolution(),
                  image_.y_resolution());
    std::vector<const float*> rows(down_.size());
    std::vector<uint8_t> sums(size_);
    for (int y = -reach_; y < reach_; ++y) smooth_across(y);
    for (int y = 0; y < image_.y_size(); ++y) {
      smooth_across(y + reach_);
      for (int i = 0; i < std::ssize(rows); ++i) rows[i] = row(y - reach_ + i).data();
      for (int x = 0; x < size_; x += kLaneCount) {
        const WideLanes first = weighted_sum(rows, down_, x), second = weighted_sum(rows, down_, x + kWideLaneCount);
        store_bytes(&sums[x], joined(first, second));
      }
      std::copy_n(sums.begin(), image_.bytes_per_line(), result.row(y));
    }
    return result;
  }

 private:
  /// Between the two ways levels are kept in whole thousandths.
  static constexpr float kFineness = 1000;

  static WideLanes weighted_sum(const std::vector<const float*>& numbers, const std::vector<float>& weights,
                                int place) {
    FloatLanes sum{};
    for (std::size_t i = 0; i < weights.size(); ++i) sum += load_lanes(numbers[i] + place) * weights[i];
    return __builtin_convertvector(sum + 0.5F, WideLanes);
  }
  static Lanes joined(WideLanes first, WideLanes second) {
    return __builtin_shufflevector(std::bit_cast<Lanes>(first), std::bit_cast<Lanes>(second), 0, 2, 4, 6, 8, 10, 12,
                                   14);
  }

  std::vector<float>& row(int y) { return rows_[(y + reach_) % rows_.size()]; }

  void smooth_across(int y) {
    read_row(image_.row(mirrored(y, image_.y_size())));
    std::vector<const float*> shifted;
    for (int i = 0; i <= 2 * reach_; ++i) shifted.push_back(&levels_[i * channels_]);
    float* const to = row(y).data();
    for (int x = 0; x < size_; x += kWideLaneCount)
      store_lanes(to + x, __builtin_convertvector(weighted_sum(shifted, across_, x), FloatLanes));
  }

  void read_row(const uint8_t* from) {
    const int width = image_.x_size();
    std::copy_n(from, image_.bytes_per_line(), &pixels_[reach_ * channels_]);
    for (int i = 1; i <= reach_; ++i) {
      for (const int x : {-i, width - 1 + i})
        std::copy_n(from + mirrored(x, width) * channels_, channels_, &pixels_[(x + reach_) * channels_]);
    }
    for (std::size_t x = 0; x + kLaneCount <= pixels_.size(); x += kLaneCount) {
      uint64_t word;
      std::memcpy(&word, &pixels_[x], sizeof word);
      const Lanes lanes = lanes_of_bytes(word);
      store_lanes(&levels_[x], __builtin_convertvector(__builtin_shufflevector(lanes, lanes, 0, 1, 2, 3), FloatLanes));
      store_lanes(&levels_[x + 4],
                  __builtin_convertvector(__builtin_shufflevector(lanes, lanes, 4, 5, 6, 7), FloatLanes));
    }
  }

  const CImage& image_;
  int reach_, channels_;
  int size_;  // of a row, in whole lanes
  std::vector<float> across_, down_;
  std::vector<uint8_t> pixels_;           // of a row, with what lies beyond its sides
  std::vector<float> levels_;             // the same
  std::vector<std::vector<float>> rows_;  // the last ones, smoothed across
};

}  // namespace

CImage Gauss(const CImage& image, int size, double spread) {
  if (image.bits_per_pixel() == 1 || image.IsPalette()) throw std::invalid_argument("only grey and colours blend");
  return Smoother(image, size / 2, spread).smooth();
}

}  // namespace tevk
