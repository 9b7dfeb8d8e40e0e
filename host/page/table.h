#pragma once
// A table zone's cells and the lines between them.
#include <vector>

#include "host/page/frame.h"

namespace tevk {

/// A line that parts rows or columns. Positions are relative to the table's zone.
struct TableSplitter {
  int position = 0;
  int from = 0;
  int to = 0;
};

struct CTable {
  std::vector<CELL_INFO> cells;
  std::vector<TableSplitter> h_splitters;  // position is a y
  std::vector<TableSplitter> v_splitters;  // position is an x
  double slope = 0;                        // of its rows, when the page lies aslant: pixels down for one to the right
};

/// Which rows and columns a cell covers.
struct CellPlace {
  int row;
  int column;
  int rows;
  int columns;
};

/// For each cell of a table.
std::vector<CellPlace> cell_places(const CTable& table);

}  // namespace tevk
