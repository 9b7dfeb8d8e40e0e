#pragma once
// A cell's pixels, a byte each.
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

/// A byte to a pixel, 1 for ink and 0 for white.
struct FWX_BITMAP {
  FWX_BITMAP() = default;
  FWX_BITMAP(int columns, int rows) : width(columns), height(rows), pixels(static_cast<std::size_t>(columns) * rows) {}

  bool empty() const { return pixels.empty(); }
  uint8_t* row(int y) { return pixels.data() + static_cast<std::size_t>(y) * width; }
  const uint8_t* row(int y) const { return pixels.data() + static_cast<std::size_t>(y) * width; }

  int width = 0;
  int height = 0;
  std::vector<uint8_t> pixels;
};

/// Cuts the white off; empty when all is white.
FWX_BITMAP fwx_bitmap_crop(const FWX_BITMAP& bitmap);
/// Sets a slanting shape upright and takes rows out of it, but for bars.
FWX_BITMAP fwx_bitmap_deslant(const FWX_BITMAP& bitmap);
/// What stands above a gap or waist in the upper half, as a dot or an accent; empty when there is nothing.
FWX_BITMAP fwx_bitmap_cut_top(const FWX_BITMAP& bitmap);

}  // namespace tevk
