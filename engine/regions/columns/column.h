#pragma once
// What the columns of a page are made of while they are looked for.
#include <cstdint>
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

/// A stretch of a text line without wide gaps.
struct ColumnPiece {
  I2BOX box;
  int line_height = 0;

  int64_t area() const { return int64_t{box.width()} * box.height(); }
};

struct COLUMN {
  I2BOX box;
  int height_sum = 0;  // of the columns that were joined to it; above its height when they stood side by side
  int64_t ink_area = 0;
  int line_count = 0;
  int line_height = 0;
  int line_gap = 0;
  bool part_of_table = false;
};

using ColumnPieces = std::vector<ColumnPiece>;
using Columns = std::vector<COLUMN>;

}  // namespace tevk
