#pragma once
// One value for each cell of an image: squares that are looked at as a whole.
#include <cstdint>
#include <vector>

namespace tevk {

struct CellValues {
  int columns = 0;
  int rows = 0;
  std::vector<uint8_t> values;

  CellValues(int width, int height) : columns(width), rows(height), values(static_cast<std::size_t>(width) * height) {}
  uint8_t* row(int y) { return values.data() + static_cast<std::size_t>(y) * columns; }
  const uint8_t* row(int y) const { return values.data() + static_cast<std::size_t>(y) * columns; }
};

// Of the square of cells that reaches `reach` cells to each side.
CellValues greatest_around(const CellValues& cells, int reach);
CellValues least_around(const CellValues& cells, int reach);
/// The greatest value around, then the least one: what lies in gaps between high cells becomes high as well.
CellValues with_gaps_closed(const CellValues& cells, int reach, int reach_back);

}  // namespace tevk
