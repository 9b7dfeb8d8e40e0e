#pragma once
#include <algorithm>
#include <string>
#include <vector>

#include "engine/fwx/cell_bitmap.h"

namespace tevk {

/// A row of the bitmap for each string, with '#' for ink.
inline FWX_BITMAP drawn(const std::vector<std::string>& rows) {
  FWX_BITMAP bitmap(static_cast<int>(rows[0].size()), static_cast<int>(rows.size()));
  for (int y = 0; y < bitmap.height; ++y) {
    std::ranges::transform(rows[y], bitmap.row(y), [](char pixel) { return pixel == '#'; });
  }
  return bitmap;
}

}  // namespace tevk
