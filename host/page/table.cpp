/*
 * Turns the pixel rectangles of a table's cells into places in a grid: the distinct sides of all
 * cells, sorted, number the rows and columns, and a cell's span is the difference between the
 * numbers of its two sides.
 */
#include "host/page/table.h"

#include <algorithm>

namespace tevk {
namespace {

/// Where rows or columns begin, and where the last one ends.
std::vector<int> sides_of(const CTable& table, int32_t tagRECT::*from, int32_t tagRECT::*to) {
  std::vector<int> sides;
  for (const CELL_INFO& cell : table.cells) sides.insert(sides.end(), {cell.rect.*from, cell.rect.*to});
  std::ranges::sort(sides);
  // Sides must match exactly to fall together.
  sides.erase(std::unique(sides.begin(), sides.end()), sides.end());
  return sides;
}

int number_of(const std::vector<int>& sides, int side) {
  return static_cast<int>(std::ranges::lower_bound(sides, side) - sides.begin());
}

}  // namespace

std::vector<CellPlace> cell_places(const CTable& table) {
  const std::vector<int> xs = sides_of(table, &tagRECT::left, &tagRECT::right);
  const std::vector<int> ys = sides_of(table, &tagRECT::top, &tagRECT::bottom);
  std::vector<CellPlace> places;
  for (const CELL_INFO& cell : table.cells) {
    const int row = number_of(ys, cell.rect.top), column = number_of(xs, cell.rect.left);
    // With sides at x 0, 50 and 100, a cell from 0 to 100 gets column 0 and spans 2.
    places.push_back({row, column, number_of(ys, cell.rect.bottom) - row, number_of(xs, cell.rect.right) - column});
  }
  return places;
}

}  // namespace tevk
