/*
 * Fills the gaps of a layer in a single pass, in which each filled pixel can at once pass its
 * colour on to the next.
 */
#include "engine/colour/layers/layer_fill.h"

#include <array>

namespace tevk {

void fill_unknown_pixels(CImage& image, CImage& known) {
  constexpr uint8_t kMiddleGrey = 128;
  constexpr std::array<I2COORD, 4> kSides = {I2COORD{-1, 0}, {1, 0}, {0, -1}, {0, 1}};
  const int channels = image.bits_per_pixel() / 8;
  const int width = image.x_size();
  for (int y = 0; y < image.y_size(); ++y) {
    for (int step = 0; step < width; ++step) {
      // Turning at the end of each row lets colour travel both ways across the image.
      const int x = y % 2 == 0 ? step : width - 1 - step;
      if (known.GetPixel(x, y)) continue;
      std::array<int, 3> sum{};
      int count = 0;
      for (const I2COORD side : kSides) {
        if (!known.GetPixel(x + side.x, y + side.y)) continue;
        const uint8_t* near = image.row(y + side.y) + (x + side.x) * channels;
        for (int c = 0; c < channels; ++c) sum[c] += near[c];
        ++count;
      }
      uint8_t* pixel = image.row(y) + x * channels;
      for (int c = 0; c < channels; ++c) {
        // With no known neighbour the pixel becomes grey but stays unmarked, so the grey doesn't
        // mix into pixels filled later.
        pixel[c] = count == 0 ? kMiddleGrey : static_cast<uint8_t>((sum[c] + count / 2) / count);
      }
      if (count > 0) known.row(y)[x / 8] |= static_cast<uint8_t>(0x80 >> x % 8);
    }
  }
}

}  // namespace tevk
