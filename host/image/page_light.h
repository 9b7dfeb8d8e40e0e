#pragma once
// Inside of binarise.h: how light the paper is and how dark the ink, all over a page.
#include <cstdint>
#include <vector>

#include "host/image/image.h"

namespace tevk {

/// Side of the squares that the light is measured in, in pixels; about half the height of small print at 300 dpi.
constexpr int kCell = 8;

/// One value for each cell of the page.
struct LightMap {
  int columns = 0;
  int rows = 0;
  std::vector<uint8_t> values;

  LightMap(int width, int height) : columns(width), rows(height), values(static_cast<std::size_t>(width) * height) {}
  uint8_t* row(int y) { return values.data() + static_cast<std::size_t>(y) * columns; }
  const uint8_t* row(int y) const { return values.data() + static_cast<std::size_t>(y) * columns; }
};

struct PageLight {
  LightMap paper;
  LightMap ink;    // the darkest pixel near the cell, ink or not
  LightMap grain;  // how far the light and dark halves of even paper near the cell lie apart
};

/// Takes a grey image that is at least one cell wide and high.
PageLight measure_light(const CImage& grey);

}  // namespace tevk
