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
};

}  // namespace tevk
