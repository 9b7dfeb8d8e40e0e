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

/// Ink of one row, both ends included; page pixels.
struct FWX_RUN {
  int16_t row;
  int16_t first;
  int16_t last;
};

FWX_BITMAP fwx_bitmap_of_runs(const std::vector<FWX_RUN>& runs, const I2BOX& box);

/// Cuts the white off; empty when all is white.
FWX_BITMAP fwx_bitmap_crop(const FWX_BITMAP& bitmap);

/// A pixel of the answer is black when enough of what it covers is: the more, the blacker the whole bitmap is, so that
/// neither thin strokes nor small holes are lost.
FWX_BITMAP fwx_bitmap_scale(const FWX_BITMAP& bitmap, int width, int height);

}  // namespace tevk
