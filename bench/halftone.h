#pragma once
// What the benches draw where dots matter more than text.
#include "host/image/image.h"

/// Round dots of growing size, in rows that are set off against each other.
inline tevk::CImage halftone(int columns, int rows) {
  constexpr int kPitch = 8;
  tevk::CImage page(columns * kPitch + kPitch, rows * kPitch, 1);
  for (int row = 0; row < rows; ++row) {
    for (int column = 0; column < columns; ++column) {
      const int x = column * kPitch + row % 2 * kPitch / 2, y = row * kPitch;
      const int size = 2 + column * 4 / columns;
      page.SetRect(tevk::tagRECT{x + 1, y, x + size, y + size + 1});
      page.SetRect(tevk::tagRECT{x, y + 1, x + size + 1, y + size});
    }
  }
  return page;
}
