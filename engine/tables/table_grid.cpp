/*
 * Keeps a table's fields and merges them into rectangular cells. Each field holds a copy of the
 * cell it belongs to, so a lookup is direct, but a join has to rewrite every field it covers.
 */
#include "engine/tables/table_grid.h"

#include <algorithm>

namespace tevk {

GridCell GridCell::joined(const GridCell& other) const {
  return {std::min(row, other.row), std::min(column, other.column), std::max(end_row, other.end_row),
          std::max(end_column, other.end_column)};
}

bool GridCell::contains(const GridCell& other) const {
  return row <= other.row && column <= other.column && end_row >= other.end_row && end_column >= other.end_column;
}

TableGrid::TableGrid(std::vector<int> xs, std::vector<int> ys) : xs_(std::move(xs)), ys_(std::move(ys)) {
  for (int row = 0; row < rows(); ++row) {
    // n sides make n - 1 columns: 0, 50 and 120 give two.
    for (int column = 0; column < columns(); ++column) cells_.push_back({row, column, row + 1, column + 1});
  }
}

void TableGrid::join(const GridCell& a, const GridCell& b) {
  GridCell whole = a.joined(b);
  const auto for_each_field = [&](auto action) {
    const GridCell fields = whole;
    for (int row = fields.row; row < fields.end_row; ++row) {
      for (int column = fields.column; column < fields.end_column; ++column) action(cells_[row * columns() + column]);
    }
  };
  // Widens until no cell sticks out. Joining fields (0, 0) and (1, 1) when the latter's cell also
  // covers (1, 2) first spans two columns, then three.
  for (bool grows = true; grows;) {
    const GridCell before = whole;
    for_each_field([&](const GridCell& cell) { whole = whole.joined(cell); });
    grows = !before.contains(whole);
  }
  for_each_field([&](GridCell& cell) { cell = whole; });
}

std::vector<GridCell> TableGrid::cells() const {
  std::vector<GridCell> cells;
  for (int row = 0; row < rows(); ++row) {
    for (int column = 0; column < columns(); ++column) {
      const GridCell& cell = cell_of(row, column);
      // A merged cell is listed once, at its top left field.
      if (cell.row == row && cell.column == column) cells.push_back(cell);
    }
  }
  return cells;
}

}  // namespace tevk
