/*
 * Blurs an image with bell-shaped weights in two passes, along the rows and then down the columns,
 * which takes far fewer sums than weighting a whole square around each pixel. The rows are split
 * into bands, and each band has a Smoother of its own, so none needs numbers from another. It
 * widens a row by mirrored pixels, smooths it across into a ring of float rows, and weights that
 * ring downwards into the result.
 */
#include "host/image/gauss.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <span>
#include <stdexcept>
#include <vector>

#include "host/image/bands.h"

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

constexpr int kAtOnce = 16;

/// Sums of numbers side by side, which lie in several rows, each row with a weight of its own; rounded.
#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v3", "default")]]
#endif
void add_weighted(std::span<const float* const> rows, std::span<const float> weights, std::span<float> sums) {
  using Floats = float __attribute__((vector_size(32)));
  using Whole = int32_t __attribute__((vector_size(32)));
  // Adding a half before the cut rounds properly from zero up, which is all that levels and
  // positive weights give.
  const auto round = [](Floats& sum) {
    sum = __builtin_convertvector(__builtin_convertvector(sum + 0.5F, Whole), Floats);
  };
  // Sixteen numbers are read and written at a time, so the length of `sums` must be a multiple of
  // that and every row must reach as far.
  for (std::size_t x = 0; x < sums.size(); x += kAtOnce) {
    Floats first{}, second{};
    for (std::size_t i = 0; i < rows.size(); ++i) {
      Floats numbers, others;
      std::memcpy(&numbers, rows[i] + x, sizeof numbers);
      std::memcpy(&others, rows[i] + x + kAtOnce / 2, sizeof others);
      first += numbers * weights[i];
      second += others * weights[i];
    }
    round(first), round(second);
    std::memcpy(&sums[x], &first, sizeof first);
    std::memcpy(&sums[x + kAtOnce / 2], &second, sizeof second);
  }
}

class Smoother {
 public:
  // A 24-bit row of 10 pixels has 30 bytes, so size_ is 32; the margins come on top, so that even
  // the row shifted by 2 * reach pixels can be read to its end. With a fineness of 1000 a flat
  // level of 200 is held as 200000 between the passes and comes out as 200.
  Smoother(const CImage& image, int reach, double spread, float fineness)
      : image_(image),
        reach_(reach),
        channels_(image.bits_per_pixel() / 8),
        size_((image.bytes_per_line() + kAtOnce - 1) / kAtOnce * kAtOnce),
        across_(bell_of_weights(reach, spread, fineness)),
        down_(bell_of_weights(reach, spread, 1 / fineness)),
        pixels_(size_ + 2 * reach * channels_),
        levels_(pixels_.size()),
        rows_(2 * reach + 1, std::vector<float>(size_)) {}

  void smooth(int first, int end, CImage& result) {
    std::vector<const float*> rows(down_.size());
    std::vector<float> sums(size_);
    // After this the first sum lacks just its lowest row, which the loop below adds.
    for (int y = first - reach_; y < first + reach_; ++y) smooth_across(y);
    for (int y = first; y < end; ++y) {
      smooth_across(y + reach_);
      for (int i = 0; i < std::ssize(rows); ++i) rows[i] = row(y - reach_ + i).data();
      add_weighted(rows, down_, sums);
      uint8_t* const to = result.row(y);
      for (int x = 0; x < image_.bytes_per_line(); ++x) to[x] = static_cast<uint8_t>(static_cast<int>(sums[x]));
    }
  }

 private:
  // With a reach of 1 there are three places: row 2 takes that of row -1, which the sum for row 1
  // no longer needs. Adding reach_ keeps the index from falling below zero.
  std::vector<float>& row(int y) { return rows_[(y + reach_) % rows_.size()]; }

  void smooth_across(int y) {
    read_row(image_.row(mirrored(y, image_.y_size())));
    std::vector<const float*> shifted;
    for (int i = 0; i <= 2 * reach_; ++i) shifted.push_back(&levels_[i * channels_]);
    add_weighted(shifted, across_, row(y));
  }

  void read_row(const uint8_t* from) {
    const int width = image_.x_size();
    std::copy_n(from, image_.bytes_per_line(), &pixels_[reach_ * channels_]);
    for (int i = 1; i <= reach_; ++i) {
      for (const int x : {-i, width - 1 + i})
        std::copy_n(from + mirrored(x, width) * channels_, channels_, &pixels_[(x + reach_) * channels_]);
    }
    std::ranges::copy(pixels_, levels_.begin());
  }

  const CImage& image_;
  int reach_, channels_;
  int size_;  // of a row, in whole steps
  std::vector<float> across_, down_;
  std::vector<uint8_t> pixels_;           // of a row, with what lies beyond its sides
  std::vector<float> levels_;             // the same
  std::vector<std::vector<float>> rows_;  // the last ones, smoothed across
};

}  // namespace

CImage Gauss(const CImage& image, int size, double spread, int fineness) {
  if (image.bits_per_pixel() == 1 || image.IsPalette()) throw std::invalid_argument("only grey and colours blend");
  CImage result = CImage::unwritten(image.x_size(), image.y_size(), image.bits_per_pixel(), image.x_resolution(),
                                    image.y_resolution());
  for_bands(image.y_size(), [&](int first, int end) {
    // At least 1, as its reciprocal is needed, and at most a million, so that 255 times it still
    // fits the 32-bit whole numbers of the rounding.
    Smoother smoother(image, size / 2, spread, static_cast<float>(std::clamp(fineness, 1, 1'000'000)));
    smoother.smooth(first, end, result);
  });
  return result;
}

}  // namespace tevk
