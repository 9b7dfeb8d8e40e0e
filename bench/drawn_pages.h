#pragma once
// What the benches draw: pages full of small outlines, and pages that no scanner makes.
#include <algorithm>
#include <random>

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

/// Each pixel by itself is ink or paper.
inline tevk::CImage noise(int side, double ink_share) {
  tevk::CImage page(side, side, 1);
  std::minstd_rand random(1);
  for (int y = 0; y < side; ++y) {
    for (int x = 0; x < side; ++x) {
      if (random() < ink_share * random.max()) page.SetRect(tevk::tagRECT{x, y, x + 1, y + 1});
    }
  }
  return page;
}

/// Rings of one pixel inside each other, with paper as wide between them: as many outlines as `depth`, a multiple of 8.
inline tevk::CImage nested_rings(int depth) {
  const int side = 2 * depth;
  tevk::CImage page(side, side, 1);
  for (int y = 0; y < side; ++y) {
    const int ring = std::min(y, side - 1 - y);
    std::fill_n(page.row(y), side / 16, uint8_t{0xAA});
    std::fill_n(page.row(y) + side / 16, side / 16, uint8_t{0x55});
    const tevk::tagRECT middle{ring, y, side - ring, y + 1};
    ring % 2 == 0 ? page.SetRect(middle) : page.ClearRect(middle);
  }
  return page;
}

inline tevk::CImage black(int width, int height) {
  tevk::CImage page(width, height, 1);
  page.SetRect();
  return page;
}
