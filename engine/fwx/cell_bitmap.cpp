#include "engine/fwx/cell_bitmap.h"

#include <algorithm>

namespace tevk {

FWX_BITMAP fwx_bitmap_crop(const FWX_BITMAP& bitmap) {
  int top = bitmap.height, bottom = 0, left = bitmap.width, right = 0;
  for (int y = 0; y < bitmap.height; ++y) {
    const uint8_t* row = bitmap.row(y);
    for (int x = 0; x < bitmap.width; ++x) {
      if (row[x] == 0) continue;
      top = std::min(top, y);
      bottom = y + 1;
      left = std::min(left, x);
      right = std::max(right, x + 1);
    }
  }
  if (top >= bottom) return {};
  FWX_BITMAP cropped(right - left, bottom - top);
  for (int y = top; y < bottom; ++y) std::copy(bitmap.row(y) + left, bitmap.row(y) + right, cropped.row(y - top));
  return cropped;
}

}  // namespace tevk
