#include "host/image/means.h"

#include <algorithm>
#include <vector>

namespace tevk {
namespace {

constexpr int kSide = 8;

/// The means of squares of kSide pixels a side, which begin `before` pixels to the left of each pixel and above it.
/// Beyond its sides an image goes on as at them.
#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v3", "default")]]
#endif
CImage
square_means(const CImage& grey, int before) {
  const int width = grey.x_size(), height = grey.y_size(), behind = kSide - 1 - before;
  CImage means = CImage::unwritten(width, height, 8, grey.x_resolution(), grey.y_resolution());
  std::vector<uint16_t> sums(before + width + behind);  // of columns
  uint16_t* const own = &sums[before];
  const auto row = [&](int y) { return grey.row(std::clamp(y, 0, height - 1)); };
  for (int y = -before - 1; y < behind; ++y) {
    const uint8_t* const pixels = row(y);
    for (int x = 0; x < width; ++x) own[x] += pixels[x];
  }
  for (int y = 0; y < height; ++y) {
    const uint8_t *const next = row(y + behind), *const last = row(y - before - 1);
    for (int x = 0; x < width; ++x) own[x] += next[x] - last[x];
    std::fill_n(own - before, before, own[0]);
    std::fill_n(own + width, behind, own[width - 1]);
    uint8_t* const to = means.row(y);
    for (int x = 0; x < width; ++x) {
      uint16_t sum = kSide * kSide / 2;
      for (int i = 0; i < kSide; ++i) sum += sums[x + i];
      to[x] = sum / (kSide * kSide);
    }
  }
  return means;
}

}  // namespace

CImage means_around(const CImage& grey) {
  static_assert(256 * kSide * kSide <= UINT16_MAX);
  // Squares of an even side lie beside their pixel: the second time on the other side.
  return square_means(square_means(grey, kSide / 2), kSide / 2 - 1);
}

}  // namespace tevk
