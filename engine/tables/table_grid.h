#pragma once
#include <cstddef>
#include <vector>

namespace tevk {

/// Fields of a grid that make one cell. The ends lie behind it.
struct GridCell {
  int row;
  int column;
  int end_row;
  int end_column;

  GridCell joined(const GridCell& other) const;
  bool contains(const GridCell& other) const;
};

/// Rows and columns of a table, which of their fields are one cell, and what they are parted by.
class TableGrid {
 public:
  /// `xs` and `ys` tell the sides of columns and rows, from the first one to the last one.
  TableGrid(std::vector<int> xs, std::vector<int> ys);

  int rows() const { return static_cast<int>(ys_.size()) - 1; }
  int columns() const { return static_cast<int>(xs_.size()) - 1; }
  int x(int column) const { return xs_[column]; }
  int y(int row) const { return ys_[row]; }

  /// Makes one cell of two fields. Cells are rectangles: what the new one runs into joins it.
  void join(const GridCell& a, const GridCell& b);
  const GridCell& cell_of(int row, int column) const { return cells_[row * columns() + column]; }
  /// Row by row.
  std::vector<GridCell> cells() const;

 private:
  std::vector<int> xs_, ys_;
  std::vector<GridCell> cells_;  // of each field
};

}  // namespace tevk
