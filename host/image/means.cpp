#include "host/image/means.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "host/base/lanes.h"

namespace tevk {
namespace {

constexpr int kSide = 8;

/// The means of squares of kSide pixels a side, which begin `before` pixels to the left of each pixel and above it.
/// Beyond its sides an image goes on as at them.
CImage square_means(const CImage& grey, int before) {
  const int width = grey.x_size(), height = grey.y_size(), behind = kSide - 1 - before;
  CImage means(width, height, 8, grey.x_resolution(), grey.y_resolution());
  const int room = (width + kLaneCount - 1) / kLaneCount * kLaneCount;
  std::vector<uint8_t> pixels(room);
  std::vector<int16_t> sums(room + 2 * kSide);  // of columns, and room beyond the sides
  int16_t* const own = &sums[kSide];
  const auto change = [&](int y, auto add) {
    std::copy_n(grey.row(std::clamp(y, 0, height - 1)), width, pixels.begin());
    for (int x = 0; x < room; x += kLaneCount) {
      uint64_t word;
      std::memcpy(&word, &pixels[x], sizeof word);
      const Lanes changed = add(load_lanes(own + x), lanes_of_bytes(word));
      std::memcpy(own + x, &changed, sizeof changed);
    }
  };
  const auto plus = [](Lanes a, Lanes b) { return a + b; };
  const auto minus = [](Lanes a, Lanes b) { return a - b; };
  for (int y = -before; y < behind; ++y) change(y, plus);
  for (int y = 0; y < height; ++y) {
    change(y + behind, plus);
    std::fill_n(own - before, before, own[0]);
    std::fill_n(own + width, behind, own[width - 1]);
    for (int x = 0; x < room; x += kLaneCount) {
      Lanes sum = all_lanes(kSide * kSide / 2);
      for (int i = -before; i <= behind; ++i) sum += load_lanes(own + x + i);
      store_bytes(&pixels[x], sum >> 6);
    }
    std::copy_n(pixels.begin(), width, means.row(y));
    change(y - before, minus);
  }
  return means;
}

}  // namespace

CImage means_around(const CImage& grey) {
  static_assert(kSide * kSide == 1 << 6 && 255 * kSide * kSide <= INT16_MAX);
  // Squares of an even side lie beside their pixel: the second time on the other side.
  return square_means(square_means(grey, kSide / 2), kSide / 2 - 1);
}

}  // namespace tevk
